/*
 * Repairs the global record S in place, after Save.cpp has read it. FixNulls runs the steps:
 * single values and cars, level, gold cars, the next id and, for records below CurrentVersion, the
 * company. Steps without a version check run at every load, so they must leave a repaired record
 * alone. The cars come first because later steps go through them again.
 */
#include "Game/Save/Repair.h"

#include <algorithm>

#include "Engine/Json.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Cars/GoldCars.h"
#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Rides.h"

namespace Game {
namespace {

constexpr int32_t CurrentVersion = 4;

// The reader has made every missing list and text already; what is left are values with another meaning.
void FixRecords() {
    if (S->brightness <= 0.05f) S->brightness = 1;
    if (S->driverRating <= 0) S->driverRating = 4.8f;
    for (auto& lot : S->lots)
        if (lot->region < 0) lot->region = S->region;
    for (auto& car : S->cars) {
        CustomCars::Fix(*car);
        if (car->region < 0) car->region = S->region;
        if (car->defects.starts_with("Gold Edition")) car->gold = true;
        if (!car->stolen) DropStolenRemark(*car);  // older games left it there
        for (auto* level : {&car->tEng, &car->tTurbo, &car->tTrans, &car->tSusp, &car->tTires, &car->tLight})
            *level = std::clamp(*level, 0, TuneMax);
        EndShift(*car);  // the phone went off in the middle of it
    }
    // Staked cars hang on their spin, where the loop over S->cars does not reach them.
    for (auto& spin : S->spins)
        for (auto& car : spin->cars) CustomCars::Fix(*car);
}

void FixLevel() {
    S->level = std::max(S->level, 1);
    if (S->level > Data::MaxLevel) {
        // Built before the level is overwritten, since the text names the old one.
        Hooks::Activity("Уровень " + std::to_string(S->level) + " снижен до " +
                            std::to_string(Data::MaxLevel) + " (максимальный)",
                        0);
        S->level = Data::MaxLevel;
    }
    if (S->level > Data::HardFrom) S->xp = std::max(S->xp, Data::XpForLevel(S->level));
    if (S->level == Data::MaxLevel) S->xp = std::min(S->xp, Data::XpForLevel(Data::MaxLevel));
}

void FixGoldCars() {
    // The predicate does the upgrading: count_if calls it exactly once for each car, where any_of
    // would stop at the first success.
    const auto upgraded = std::ranges::count_if(S->cars, [](auto& car) { return GoldUpgrade(*car); });
    if (upgraded == 1)
        Notify(AppId::Garage, "Gold Edition обновлены",
               "Ваша Gold-машина стала новой золотой версией — с новым фото и ценой ×10.");
    if (upgraded > 1)
        Notify(AppId::Garage, "Gold Edition обновлены",
               "Ваши Gold-машины (" + std::to_string(upgraded) +
                   ") стали новыми золотыми версиями — с новыми фото и ценой ×10.");
}

// The company form that the business of an older record needs: 0 none … 3 a limited company.
int32_t ImpliedForm() {
    // Tested from the highest form down, so a record with one taxi and one rented car gets 2.
    auto any = [](auto test) { return std::ranges::any_of(S->cars, [&](auto& car) { return test(*car); }); };
    if (!S->depots.empty() || any([](const Car& car) { return M(car).kind > 0; })) return 3;
    if (any([](const Car& car) { return car.state == CarState::Taxi; })) return 2;
    return any([](const Car& car) { return car.state == CarState::Rent; }) ? 1 : 0;
}

// FNV-1a in 32 bits; the unsigned product wraps, and the wider return type keeps the result from
// going negative.
int64_t StableHash(const std::string& text) {
    uint32_t hash = 2166136261u;
    for (unsigned char c : text) hash = (hash ^ c) * 16777619u;
    return hash;
}

void FoundCompany() {
    const int32_t form = ImpliedForm();
    S->bizForm = std::max(S->bizForm, form);
    // A company that already has a name keeps it, its number and its date; only the form may have
    // risen.
    if (form == 0 || !S->bizName.empty()) return;
    const auto& name = S->lastName;
    S->bizName = form == 3 ? "ООО «" + name + "-Diza»" : (form == 2 ? "ИП " : "Самозанятый ") + name;
    // The remainder stays below 100,000,000, so the number has twelve digits: an empty name hashes
    // to 2166136261 and gives 770066136261.
    S->bizInn = std::to_string(770000000000 + StableHash(name) % 100000000);
    S->bizSince = Now();
}

}  // namespace

void FixNulls() {
    if (S->version < 3) S->location = S->travelCar = S->crime = -1;
    FixRecords();
    FixLevel();
    FixGoldCars();
    FixNextId();
    if (S->version < CurrentVersion) FoundCompany();
    // Comes last because the steps above ask for the old version; max leaves a higher number as it
    // is.
    S->version = std::max(S->version, CurrentVersion);
}

void FixNextId() {
    int32_t last = 0;
    auto see = [&](auto& records) {
        for (auto& record : records) last = std::max(last, record->id);
    };
    see(S->cars);
    for (auto& spin : S->spins) see(spin->cars);
    see(S->props);
    see(S->offers);
    // These cars exist only as JSON text; one that cannot be read is passed over.
    for (auto& held : S->netHeld)
        if (auto car = Engine::Json::Read<Car>(held->car)) last = std::max(last, car->id);
    // With 41 as the highest id, a nextId of 30 becomes 42 and one of 50 stays. At INT32_MAX the
    // sum would overflow.
    if (last >= S->nextId && last < INT32_MAX) S->nextId = last + 1;
}

}  // namespace Game
