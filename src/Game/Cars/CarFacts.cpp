/*
 * Puts a car's condition, place and worth into words and figures, using its fields, its model's
 * row and the shared game state S. StateName gives the long text, with the line, renter or
 * destination, and StateShort the brief one; both fall back on HomeWord for states they don't
 * list. On the money side GoodPrice is the base from which both Value and WearFor start.
 */
#include "Game/Cars/CarFacts.h"

#include <algorithm>
#include <span>

#include "Engine/Strings.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Travel.h"

namespace Game {

std::shared_ptr<Car> CarById(int32_t id) { return ById(S->cars, id); }
std::string CarName(const Car& car) { return M(car).name + ", " + std::to_string(car.year); }

std::string Serial(const Car& car) {
    // Numbers start at 1; anything lower means that none has been given yet.
    if (car.sn < 1) return "№CN — после сверки с сервером";
    const auto digits = std::to_string(car.sn);
    // Pads to seven digits: 42 becomes 0000042. Longer numbers stay whole, and the size check
    // keeps the unsigned subtraction from wrapping round to a huge count.
    return "№CN-" + std::string(digits.size() < 7 ? 7 - digits.size() : 0, '0') + digits;
}

// Car::job names the line as "bus:3", "cargo:1" or "trip…".
std::string LineName(const Car& car) {
    // The prefix is the length of the text before the number, 4 for "bus:" and 6 for "cargo:".
    // What doesn't read as a number gives row 0.
    auto row = [&](size_t prefix) { return Engine::Strings::ToInt(car.job.substr(prefix)).value_or(0); };
    if (car.job.starts_with("bus:")) return Data::At(Data::BusRoutes(), row(4)).name;
    if (car.job.starts_with("cargo:")) return Data::At(Data::CargoShifts(), row(6)).first;
    // Only the start of the text counts for a trip; both cities come from jobFrom and jobTo.
    if (car.job.starts_with("trip"))
        return "Рейс " + RegionOf(car.jobFrom).city + " → " + RegionOf(car.jobTo).city;
    return "В работе";
}

static std::string LineWord(int32_t kind) {
    if (kind == CarModel::Bus) return "На маршруте";
    return kind == CarModel::TruckTractor ? "В рейсе" : "На смене";
}

static std::string HomeWord(const Car& car) {
    return M(car).kind == CarModel::Ordinary ? "В гараже" : "На базе";
}

// How the names of the game's own people end after "у", "от" and "для"; any other name stays as it is.
struct Ending {
    std::string_view is, becomes;
};
// The first match wins, so longer endings must stand before the shorter ones they contain. With
// "л" first, "Павел" would become "Павела", and with "а" first, "Ольга" would become "Ольгы".
constexpr Ending firstNames[] = {{"Павел", "Павла"}, {"га", "ги"}, {"а", "ы"},  {"я", "и"},
                                 {"й", "я"},         {"г", "га"},  {"д", "да"}, {"л", "ла"},
                                 {"м", "ма"},        {"н", "на"},  {"р", "ра"}, {"т", "та"}};
// "Петрова" turns into "Петровой" by the first row, "Петров" into "Петрова" by the third.
constexpr Ending lastNames[] = {{"ва", "вой"}, {"на", "ной"}, {"в", "ва"}, {"н", "на"}};

static std::string Genitive(const std::string& word, std::span<const Ending> endings) {
    auto ending = std::ranges::find_if(endings, [&](auto& e) { return word.ends_with(e.is); });
    // An empty word also ends up here, as no listed ending is empty.
    if (ending == endings.end()) return word;
    return word.substr(0, word.size() - ending->is.size()) + std::string(ending->becomes);
}

// "Ивана Петрова"
static std::string OfPerson(const std::string& name) {
    auto words = Engine::Strings::Split(name, " ");
    // The first word is taken as the first name and each later one as a surname: "Ольга Иванова"
    // gives "Ольги Ивановой".
    for (size_t i = 0; i < words.size(); i++)
        words[i] = i == 0 ? Genitive(words[i], firstNames) : Genitive(words[i], lastNames);
    return Engine::Strings::Join(words, " ");
}

std::string StateName(const Car& car) {
    switch (car.state) {
        case CarState::Work:
            return "В работе: " + car.busyWhat;
        case CarState::Rent:
            return "В аренде у " + OfPerson(car.renter);
        case CarState::Taxi:
            return "Работает в такси";
        case CarState::Sto:
            return "На СТО: " + car.busyWhat;
        case CarState::Listed:
            return "Выставлена на продажу";
        case CarState::Transit:
            return "В пути " + IntoCity(car.jobTo);
        case CarState::Line:
            return LineName(car);
        default:
            return HomeWord(car);
    }
}

std::string StateShort(const Car& car) {
    switch (car.state) {
        case CarState::Work:
            return "В работе";
        case CarState::Rent:
            return "В аренде";
        case CarState::Taxi:
            return "На линии";
        case CarState::Sto:
            return "На СТО";
        case CarState::Listed:
            return "В продаже";
        case CarState::Transit:
            return "В пути";
        // Unlike StateName, this looks at the model's kind and not at Car::job, so the route
        // itself isn't named.
        case CarState::Line:
            return LineWord(M(car).kind);
        default:
            return HomeWord(car);
    }
}

// A special plate belongs to one number: with another one the car is ordinary again.
int32_t PlateKindOf(const Car& car) {
    const bool special = car.plateKind > 0 && car.registered && !car.plateNum.empty();
    // Key is computed from the number and region the car has now, so changing either without a new
    // plateKey turns the special kind off.
    return special && car.plateKey == Plates::Key(car.plateNum, car.plateReg) ? car.plateKind : 0;
}

int64_t GoodPrice(int32_t model, int32_t year, int32_t region) {
    const auto price = static_cast<float>(Data::At(Data::Cars(), model).PriceFor(year));
    // The cast drops the fraction; it doesn't round.
    return static_cast<int64_t>(price * RegCoef(region));
}

// A duplicate title takes 6 percent off the value and a missing one 38; any other value of pts
// leaves it whole.
double PtsK(int32_t pts) { return pts == Car::Duplicate ? 0.94 : pts == Car::NoTitle ? 0.62 : 1; }

int32_t TuneLevels(const Car& car) {
    return car.tEng + car.tTurbo + car.tTrans + car.tSusp + car.tTires + car.tLight;
}

// An unregistered car with a duplicate title, worth 2,000,000 after condition and without
// upgrades, comes to 2,000,000 * 0.96 * 0.94 = 1,804,800. A modsValue of 50,000 is then added in
// full, before rounding, because the factors apply to the car alone.
int64_t Value(const Car& car) {
    const float fair = static_cast<float>(GoodPrice(car.model, car.year, CarRegion(car)));
    const float inCondition = fair * Data::CondFactor(car.cond);
    double value = (1 + 0.05 * car.stage) * inCondition * (1 + 0.008 * TuneLevels(car));
    if (car.kit) value *= 1.03;
    if (!car.registered) value *= 0.96;
    value *= PtsK(car.pts);
    return Data::RoundTo(static_cast<int64_t>(value) + std::max<int64_t>(0, car.modsValue), 1000);
}

// Wear is the given share of the pay, measured against 0.8 percent of the car's price: at a price
// of 1,000,000, a pay of 4,000 and a share of 0.5 give 2,000 / 8,000 = 0.25. The price comes from
// GoodPrice, so poor condition doesn't speed up wear. Negative pay gives none, and the floor of 1
// prevents division by zero.
float WearFor(const Car& car, int64_t pay, float share) {
    const auto fair = static_cast<float>(GoodPrice(car.model, car.year, CarRegion(car)));
    return static_cast<float>(std::max<int64_t>(0, pay)) * share / std::max(1.0f, 0.008f * fair);
}

}  // namespace Game
