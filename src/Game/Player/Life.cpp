/*
 * Answers questions about the player from the record S and builds the values that other rules
 * store in it: new cars and log lines. Room for vehicles is reckoned in two separate chains:
 * TypeOf, PropSlots and Slots lead to FreeSlots for ordinary cars, while DepotSlots is set against
 * HeavyCount for the others, and SlotError picks the chain by model. Functions that read S here
 * expect it to exist, except WallIdx and LevelWhy, which also answer without a record.
 */
#include "Game/Player/Life.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Core/Walls.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Loans.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

using Engine::Strings::Replace;
using Engine::Strings::Split;

// Homes and garages cost more in the two capitals.
float CityK(int32_t region) { return region == 0 || region == 2 ? 1.7f : 1.0f; }

}  // namespace

// A negative S->location means that he is at home, so the home region is returned.
int32_t Location() { return S->location >= 0 ? S->location : S->region; }
bool Jailed() { return S->jailUntil > Now(); }
bool Traveling() { return S->travelUntil > 0; }
// 0 means that no earlier move is on record and nothing has to be waited for.
double CityNextAt() { return S->cityAt > 0 ? S->cityAt + CityEvery : 0; }

// Two updates renumbered the wallpapers; each old record is taken through both, once.
int32_t WallIdx() {
    if (!S) return 0;
    // The flag is set even when the wallpaper is 0, so the shift can't happen on a later call.
    // Index 0 keeps its place, 4 becomes 5, and the last index stays the last.
    if (!std::exchange(S->wall135, true) && S->wallpaper != 0)
        S->wallpaper = std::min(S->wallpaper + 1, Art::WallCount - 1);
    // Runs after the shift and overwrites its result: a record with neither flag set ends at
    // WavesIdx. In the reverse order the shift could move it off that index.
    if (!std::exchange(S->wall143, true)) S->wallpaper = Art::WavesIdx;
    return S->wallpaper;
}

// An empty Refusal means that the level is enough. The player's own level is tested first, then
// the one that the server has confirmed.
Refusal LevelWhy(int32_t need, const std::string& what) {
    const int32_t level = S ? std::max(1, S->level) : 1;
    const auto gate = what + " — с " + std::to_string(need) + " уровня. ";
    if (level < need) return gate + "У вас " + std::to_string(level);
    const int32_t confirmed = Hooks::LevelConfirmed();
    // A confirmed level below 1 does not block, and the player's own level decides alone. With
    // need 5 and level 6, a confirmed 4 refuses, while 0 or 5 lets him through.
    if (confirmed < 1 || confirmed >= need) return {};
    return gate + "Сервер ещё подтверждает ваш уровень по времени в игре (нужно " + ProvenTime() +
           ") — поиграйте немного и попробуйте снова";
}

std::string ProvenTime() {
    return std::to_string(ProvenHours) + " " + Fmt::Plural(ProvenHours, "час", "часа", "часов");
}

const PropType& TypeOf(const Prop& prop) { return Data::At(Data::Props(), prop.type); }

// The factor of CityK comes on top of the region's own coefficient. The product is cut to a whole
// number before it is rounded in steps of 10000.
int64_t PropPrice(int32_t type, int32_t region) {
    const float base = static_cast<float>(Data::At(Data::Props(), type).price) * PropMult;
    const float price = CityK(region) * base * Data::At(Data::PropCoef(), region);
    return Data::RoundTo(static_cast<int64_t>(price), 10000);
}

int32_t PropSlots() {
    int32_t slots = 0;
    for (auto& prop : S->props) slots += TypeOf(*prop).slots;
    return slots;
}

bool HasShowroom(int32_t region) {
    return std::ranges::any_of(
        S->props, [&](auto& prop) { return prop->region == region && TypeOf(*prop).effect == 1; });
}

bool RemoveProp(const Prop& prop) {
    // Checked first, so that no pledge is released for a property that is not in the list.
    if (!Has(S->props, prop)) return false;
    // Must come before Remove: the list may hold the last pointer to the property, and the
    // reference would then be dead.
    ReleasePledge(prop);
    return Remove(S->props, prop);
}

int32_t Slots() { return Data::At(Data::Garages(), S->garage).slots + PropSlots() + Hooks::ClubSlots(); }

// Only ordinary cars are counted, as the others never take a garage place.
int32_t FreeSlots() {
    auto cars = std::ranges::count_if(S->cars, [](auto& car) { return M(*car).kind == CarModel::Ordinary; });
    return Slots() - static_cast<int32_t>(cars);
}

int32_t DepotSlots() {
    int32_t slots = 0;
    for (auto depot : S->depots) slots += Data::At(Data::Depots(), depot).slots;
    return slots;
}

int32_t HeavyCount() {
    return static_cast<int32_t>(
        std::ranges::count_if(S->cars, [](auto& car) { return M(*car).kind != CarModel::Ordinary; }));
}

// An empty Refusal means that there is room. An index outside the table of cars is treated like an
// ordinary car and tested against the garage.
Refusal SlotError(int32_t model) {
    if (Data::Has(Data::Cars(), model) && Data::Cars()[model].kind != CarModel::Ordinary) {
        const int32_t slots = DepotSlots();
        // Strictly less, because room for one more is asked: 9 vehicles on 10 places pass, 10 do
        // not.
        if (HeavyCount() < slots) return {};
        return slots > 0 ? "Нет свободных мест на базах" : "Нужна база для техники (Моя Автобаза → «Базы»)";
    }
    if (FreeSlots() > 0) return {};
    return "Нет свободного места в гараже — продайте машину или купите гараж";
}

std::string Brand(const CarModel& model) {
    // The quotation marks go first, or a name that opens with one would match none of the prefixes
    // below.
    const auto name = Replace(Replace(model.name, "«", ""), "»", "");
    if (name.starts_with("ВАЗ")) return "Lada";
    if (name.starts_with("Mercedes-")) return "Mercedes-Benz";  // Mercedes-Maybach too
    // These brands contain a space or a hyphen themselves; the general rule below would cut "Land
    // Rover" to "Land".
    for (auto* brand : {"Land Rover", "Rolls-Royce", "Li Auto"})
        if (name.starts_with(brand)) return brand;
    // A name without a space or hyphen is returned whole, since substr accepts npos as a length.
    return name.substr(0, name.find_first_of(" -"));
}

// Index 0 is also a real model, the first in the table, so the result alone does not tell a match
// there from no match.
int32_t ModelByName(const std::string& start) {
    auto& cars = Data::Cars();
    auto found = std::ranges::find_if(cars, [&](auto& model) { return model.name.starts_with(start); });
    return found == cars.end() ? 0 : static_cast<int32_t>(found - cars.begin());
}

std::shared_ptr<Car> NewCar(int32_t model, int32_t year, int32_t color, int32_t mileage, float cond) {
    auto car = std::make_shared<Car>();
    car->id = NextId();
    car->model = model;
    car->year = year;
    car->color = color;
    car->mileage = car->realMileage = mileage;
    car->cond = cond;
    car->boughtAt = Now();
    return car;
}

std::shared_ptr<Car> NewFactoryCar(int32_t model, int32_t year, int32_t color) {
    auto car = NewCar(model, year, color, year >= Data::ThisYear ? R.Range(5, 30) : R.Range(10, 60), 100);
    car->region = Location();
    car->defects = "Новый автомобиль, заводская гарантия";
    return car;
}

void PrependLine(std::string& log, const std::string& what, size_t most) {
    auto lines = Split(log, "\n");
    // Empty pieces would otherwise count towards the limit and push out real entries.
    std::erase(lines, "");
    // Leaves room for the new line: with a limit of 25 and 25 lines, 24 stay and the last, the
    // oldest, goes. The limit must be at least 1, because the subtraction is unsigned.
    if (lines.size() >= most) lines.resize(most - 1);
    lines.insert(lines.begin(), what + "|" + Engine::Strings::FromDouble(Now()));
    log = Engine::Strings::Join(lines, "\n");
}

void BizLog(const std::string& text) { PrependLine(S->bizLog, text, 25); }

}  // namespace Game
