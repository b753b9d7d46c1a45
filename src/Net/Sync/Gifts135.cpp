/*
 * Asks the server which of two gift cars the record is due and puts them into the garage. Tick
 * sends the request once syncing has stayed allowed for a while, and its reply goes to Give, which
 * marks the record, adds the cars, saves and tells the player. That mark ends the asking.
 */
#include "Net/Sync/Gifts135.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Screen.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"

using Engine::Clock::Real;

namespace Gifts135 {
namespace {

constexpr float Wait = 15, Retry = 60;  // seconds
constexpr int32_t Year = 2026, Silver = 2, Gold = 8;

// -1 means syncing is not allowed; -999 lets the first request go without the Retry pause.
float readySince = -1, triedAt = -999;
bool busy = false;

// Its name, or "" when this game has no such model.
std::string Add(const std::string& name, int32_t color) {
    const auto& models = Data::Cars();
    const auto model = std::ranges::find(models, name, &CarModel::name);
    if (model == models.end()) return "";
    const auto car = NetGame::GiveCar(static_cast<int32_t>(model - models.begin()), Year, color,
                                      "Лимитированная серия · подарок к обновлению 1.3.5");
    NetGame::Event("Получил подарок: " + name, Game::Value(*car));
    return name;
}

}  // namespace

void Tick() {
    if (!CloudSave::MaySync()) {
        // Each interruption starts the wait from zero.
        readySince = -1;
        return;
    }
    if (Game::S->gift135 || busy) return;
    const float now = Real();
    if (readySince < 0) readySince = now;
    if (now - readySince < Wait || now - triedAt < Retry) return;
    triedAt = now;
    busy = true;
    // A failed reply leaves the record unmarked: sent at 100 s, it is sent again from 160 s on.
    Net::Post<NGiftRes>("/api/gifts/niva", NEmpty(), [same = Game::SameRecord()](auto reply) {
        busy = false;
        if (reply->ok && same) Give(reply->silver, reply->gold);
    });
}

void Give(bool silver, bool gold) {
    // Set even if both are false, so a plain no also ends the asking.
    Game::S->gift135 = true;
    std::string names;
    if (silver) names = Add(Data::NivaSilverName, Silver);
    if (gold) {
        const auto second = Add(Data::NivaGoldName, Gold);
        // The joining word needs both names, as either model may be unknown here.
        names += (names.empty() || second.empty() ? "" : " и ") + second;
    }
    Game::Save();
    if (names.empty()) return;
    CloudSave::Soon();
    Game::Notify(AppId::Garage, "Подарок к обновлению 1.3.5", names + " — уже в вашем гараже");
    Game::saveSoon = true;  // the note as well
    Game::MarkChanged();
    Screen::Win();
    Screen::Alert("Подарок от «Вендаро Diza»",
                  "Спасибо, что играете с нами! В ваш гараж добавлена " + names +
                      ". Лимитированная серия — такую больше не получить.",
                  {{"Супер!"}});
}

void Install() {
    Net::Begun.Add([] {
        // triedAt stays, so the Retry pause outlasts a new beginning.
        busy = false;
        readySince = -1;
    });
}

}  // namespace Gifts135
