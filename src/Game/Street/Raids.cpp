#include "Game/Street/Raids.h"

#include <algorithm>

#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Street/Crimes.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Time/Tick.h"

namespace Game {
namespace {

constexpr double RaidEvery = 60;
constexpr float Noticed = 35;            // attention below it brings nobody
constexpr int64_t PocketMoney = 30'000;  // dirty cash that passes

bool Owns(bool (*what)(const Car&)) {
    return std::ranges::any_of(S->cars, [=](auto& car) { return what(*car); });
}

std::string Evidence() {
    if (Owns([](auto& car) { return car.stolen; })) return "найдена угнанная машина";
    if (Owns([](auto& car) { return car.pts == Car::Forged; })) return "поддельный ПТС";
    return DirtyInHand() > PocketMoney ? "наличные неясного происхождения" : "";
}

}  // namespace

void TickRaids(double now) {
    if (now < S->raidNext || Jailed() || Fleeing()) return;  // nobody is searched while he runs
    S->raidNext = now + RaidEvery;
    if (catchUp.on) return;  // he comes back just now: he has not been there to hide anything
    if (S->heat < Noticed || R.Sample() > static_cast<double>((S->heat - 30) / 100 * 0.35f)) return;
    if (const auto evidence = Evidence(); !evidence.empty()) return Detain("Обыск: " + evidence);
    S->heat = std::max(0.0f, S->heat - 12);
    Notify(AppId::Crime, "Обыск", "Полиция пришла с обыском, но ничего не нашла. Розыск немного снизился.");
    MarkChanged();
}

}  // namespace Game
