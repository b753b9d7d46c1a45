/*
 * Takes the player to another city by car or taxi, and moves his home. StartTravel checks, takes
 * the money and records the trip in S; TickTravel ends it once travelUntil has passed, moves the
 * player and parks the car that he drove. There are two ways to move home: MoveHome needs a flat
 * or house there and leaves the cars where they stand, while ChangeCity needs none but has a
 * waiting time and takes the free cars along. Both must settle the regions of the cars before
 * S->region changes.
 */
#include "Game/Transport/Travel.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Transit.h"

namespace Game {
namespace {

constexpr double CarPerMinute = 620, TaxiPerMinute = 680;  // kilometres
constexpr float WearPerKm = 0.0022f;

const std::string& City(int32_t region) { return RegionOf(region).city; }
std::string Way(int32_t to) { return City(Location()) + " → " + City(to); }
int32_t RoadKm(int32_t from, int32_t to) { return static_cast<int32_t>(std::nearbyint(Data::Km(from, to))); }

Refusal PayTaxi(int32_t to, int32_t km, int32_t tariff) {
    const auto title = "Такси «" + Data::At(TaxiTariffs(), tariff) + "»: " + Way(to);
    return Pay(TaxiFare(km, tariff), title) ? "" : "Недостаточно средств";
}

// Changes the car only after the fuel is paid, so a refusal leaves it as it was.
Refusal TakeCar(const std::shared_ptr<Car>& car, int32_t to, int32_t km) {
    if (!car) return "Выберите машину";
    if (!Has(S->cars, *car)) return NoCar;
    if (auto why = TravelCarCheck(*car); !why.empty()) return why;
    const MoneyFor money(*car);
    if (!Pay(FuelCost(*car, km), "АЗС: бензин " + Way(to))) return "Не хватает денег на бензин";
    car->job = OwnDrive;
    SendOff(*car, Location(), to, TravelSeconds(km, ByCar));
    return {};
}

// A taxi ride has no car to park and ends at the first check. For the others the distance goes
// onto both mileages, and 1,000 km cost 2.2 points of condition, which this wear never takes below
// 2.
void ParkAfterTrip(int32_t km) {
    auto car = CarById(S->travelCar);
    if (!car) return;
    car->state = CarState::Idle;
    car->region = S->travelTo;
    car->job.clear();
    car->mileage += km;
    car->realMileage += km;
    car->cond = std::max(2.0f, car->cond - WearPerKm * static_cast<float>(km));
}

// What stands at home without saying so stays where it is.
void PinToOldHome() {
    for (auto& car : S->cars) car->region = CarRegion(*car);
    for (auto& lot : S->lots)
        if (lot->region < 0) lot->region = S->region;
}

void TakeCarsAlong(int32_t region) {
    for (auto& car : S->cars) car->region = MovesAlong(*car) ? region : CarRegion(*car);
}

void LiveIn(int32_t region) {
    S->region = region;
    // -1 stands for being at home; TickTravel writes the same when a trip ends in S->region.
    S->location = -1;
}

}  // namespace

// Short ways are charged and timed as 5 km; the statistics and the mileage take the plain
// distance.
int32_t TravelKm(int32_t to) { return std::max(5, RoadKm(Location(), to)); }

double TravelSeconds(int32_t km, int32_t mode) {
    // By car 620 km take 60 seconds; below about 207 km the 20 seconds apply.
    return std::max(20.0, km / (mode == ByCar ? CarPerMinute : TaxiPerMinute) * 60);
}

int64_t FuelCost(const Car& car, int32_t km) {
    // A car of 120 hp has a factor of 1.0, so 100 km come to 527 before rounding; 520 hp double
    // that.
    const double thirst = static_cast<double>(M(car).hp) / 400 + 0.7;
    return Data::RoundTo(static_cast<int64_t>(km * 0.085 * 62 * thirst), 10);
}

int64_t TaxiFare(int32_t km, int32_t tariff) {
    const float fare = Data::At(taxiPerKm(), tariff) * static_cast<float>(km) + 300;
    // The region where the ride starts sets the price, so the fare has to be worked out before the
    // player's location changes.
    return Data::RoundTo(static_cast<int64_t>(fare * RegCoef(Location())), 10);
}

Refusal TravelCarCheck(const Car& car) {
    if (M(car).kind != CarModel::Ordinary) return "Только легковые машины";
    if (Busy(car)) return "Машина занята";
    if (CarRegion(car) != Location()) return "Машина в другом городе (" + City(CarRegion(car)) + ")";
    if (car.cond < 25) return "Машина не доедет — нужен ремонт";
    return UseCheck(car);
}

Refusal StartTravel(int32_t to, int32_t mode, const std::shared_ptr<Car>& car, int32_t tariff) {
    if (Jailed()) return "Вы под стражей";
    if (Traveling()) return "Вы уже в пути";
    if (to == Location()) return "Вы уже здесь";
    if (S->crime >= 0) return "Сначала закончите текущее дело";
    if (!Data::Has(Data::Regions(), to)) return "Нет такого города";
    const int32_t km = TravelKm(to);
    // The last step that can refuse. It has already taken the money, so everything below must
    // succeed. Any mode but ByCar is treated as a taxi.
    if (auto why = mode == ByCar ? TakeCar(car, to, km) : PayTaxi(to, km, tariff); !why.empty()) return why;
    // The car can't be null here, since TakeCar has refused that.
    S->travelCar = mode == ByCar ? car->id : -1;
    S->travelFrom = Location();
    S->travelTo = to;
    S->travelMode = mode;
    S->travelStart = Now();
    S->travelUntil = Now() + TravelSeconds(km, mode);
    S->job = -1;
    MarkChanged();
    return {};
}

bool Drives(const Car& car) { return Traveling() && S->travelCar == car.id; }

void TickTravel(double now) {
    if (!Traveling() || now < S->travelUntil) return;
    const int32_t km = RoadKm(S->travelFrom, S->travelTo);
    S->location = S->travelTo == S->region ? -1 : S->travelTo;
    S->travelUntil = 0;
    S->statTrips++;
    S->statKm += km;
    // Needs travelCar to find the car, so it runs before that is reset.
    ParkAfterTrip(km);
    S->travelCar = -1;
    Notify(AppId::Maps, "Вы прибыли",
           City(S->travelTo) + " · " + Fmt::Km(km) + " в пути" +
               (S->location < 0 ? "." : ". Сюда можно перегонять машины, пока вы здесь."));
    MarkChanged();
}

// Home

bool CanMoveHome(int32_t region) {
    constexpr int32_t house = 1;  // and 0, a flat: PropType::cat
    // Asking for the present home gives false as well, so MoveHome refuses it with the same words.
    return region != S->region && std::ranges::any_of(S->props, [=](auto& prop) {
               return prop->region == region && Data::At(Data::Props(), prop->type).cat <= house;
           });
}

Refusal MoveHome(int32_t region) {
    if (!CanMoveHome(region)) return "Нужна своя квартира или дом в этом городе";
    if (Traveling()) return "Вы в пути";
    // Comes before LiveIn: a lot without a region of its own means S->region, and would otherwise
    // move to the new city.
    PinToOldHome();
    LiveIn(region);
    Notify(AppId::Maps, "Новый дом",
           "Теперь вы живёте в городе " + City(region) + ". Подработка — здесь, машины — где стояли.");
    Hooks::Snapshot();
    MarkChanged();
    return {};
}

// Cars in any other state, such as those on the taxi line or in transit, stay behind, as do cars
// in other regions.
bool MovesAlong(const Car& car) {
    const bool free =
        car.state == CarState::Idle || car.state == CarState::Sto || car.state == CarState::Work;
    return free && CarRegion(car) == S->region;
}

// Values a copy of each car that would come along as if it stood in the new region. Losses and
// gains offset each other: 50,000 lost on one car and 20,000 gained on another give 30,000. An
// overall gain counts as 0.
int64_t CheaperIn(int32_t region) {
    int64_t less = 0;
    for (auto& car : S->cars) {
        if (!MovesAlong(*car)) continue;
        Car there = *car;
        there.region = region;
        less += Value(*car) - Value(there);
    }
    return std::max<int64_t>(0, less);
}

Refusal ChangeCity(int32_t region) {
    if (!Data::Has(Data::Regions(), region)) return "Нет такого города";
    if (region == S->region) return "Вы уже живёте здесь";
    if (Traveling()) return "Вы в пути — дождитесь приезда";
    if (S->arrested) return "Под арестом переезд невозможен";
    if (Now() < CityNextAt())
        return "Сменить город можно раз в 7 дней — следующий раз " +
               Engine::Clock::Format(CityNextAt(), "dd.MM HH:mm");
    // Comes before LiveIn, because MovesAlong compares each car with the old S->region. Cars that
    // stay get their present region written down.
    TakeCarsAlong(region);
    LiveIn(region);
    S->cityAt = Now();
    Notify(AppId::Maps, "Новый город",
           "Теперь вы живёте в городе " + City(region) + ". Гараж, подработка и рынок — здесь.");
    Hooks::Snapshot();
    MarkChanged();
    Save();
    return {};
}

std::string IntoCity(int32_t region) {
    auto city = City(region);
    // Puts the city into the accusative: "Москва" becomes "в Москву". The letter takes more than
    // one byte in UTF-8, hence the sizes instead of a single character.
    constexpr std::string_view ending = "а";  // no other one changes
    if (city.ends_with(ending)) city.replace(city.size() - ending.size(), ending.size(), "у");
    // "Владивосток" takes "во", as Russian needs before this pair of consonants.
    return (city.starts_with("Вл") ? "во " : "в ") + city;
}

}  // namespace Game
