/*
 * Takes stakes of money or cars, keeps them as open spins in S->spins, and settles them once the
 * outcome is handed in; nothing here draws that outcome. StakeMoney and StakeCars charge the
 * player at once and add the spin. EndSpin removes it and pays out or books the loss, while
 * TakeBack removes it without an outcome. Because both look the spin up in the record first, a
 * spin can be closed only once. MoneyCheck and CarCheck are not called by the stake functions, so
 * they have to come before them.
 */
#include "Game/Chance/Spins.h"

#include <algorithm>

#include "Core/Art.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Showroom.h"

using namespace Engine;

namespace Game {
namespace {

constexpr size_t MostTargets = 40, History = 40;

const CarModel& Model(int32_t index) { return Data::At(Data::Cars(), index); }

// Who builds or sells them has them for less than the wheel takes them for.
bool OfPlayers(const Car& car) { return !car.cm.empty() || FromDealer(car); }

int64_t ValueOf(const List<Car>& cars) {
    int64_t sum = 0;
    for (auto& car : cars) sum += UpgValue(*car);
    return sum;
}

// The newest spin goes to the front, so cutting the list to its limit drops the oldest.
void Remember(const UpgRec& spin) {
    S->upg.insert(S->upg.begin(), std::make_shared<UpgRec>(spin));
    if (S->upg.size() > History) S->upg.resize(History);
}

// Its plate stays the player's, whatever the outcome.
void KeepPlate(const Car& car) {
    if (car.registered && !car.plateNum.empty()) AddPlate({car.plateNum, car.plateReg});
}

// The stake was paid when the spin began, so a loss only books it. A stake of 1000 at x1.5 that
// wins earns 1500 but adds 500 to upgWon. The player is shown what Earn returned, while the
// history and the gain use the full prize.
SpinEnd EndMoney(const WheelSpin& spin, bool won, float chance) {
    const int64_t prize = SpinPrize(spin.stake, spin.mult);
    const auto how = HowPaid(" на счёте");  // the bailiffs may have come while it turned
    int64_t received = 0;
    if (won) {
        received = Earn(prize, "Divazida: выигрыш " + Times(spin.mult));
        S->upgWon += prize - spin.stake;
    } else {
        S->upgLost += spin.stake;
    }
    Remember({.time = Now(),
              .from = Fmt::Rub(spin.stake),
              .to = Fmt::Rub(prize),
              .stake = spin.stake,
              .prize = won ? prize : 0,
              .chance = chance,
              .won = won});
    return {.won = won,
            .chance = chance,
            .prize = won ? "+" + Fmt::Rub(received) : "−" + Fmt::Rub(spin.stake),
            .verdict = won ? "Ставка " + Times(spin.mult) + " сыграла — деньги" + how : "Ставка сгорела",
            .news = "Divazida " + Times(spin.mult) + ": " + (won ? "выиграл" : "проиграл") + " (ставка " +
                    Fmt::Rub(spin.stake) + ", шанс " + Fmt::Share(chance, 1) + ")",
            .gain = (won ? prize : 0) - spin.stake};
}

int32_t AnyColor() { return R.Next(static_cast<int32_t>(Art::CarColorHex.size())); }

// Shared by EndCars and PrizeAgain, so the won total and the best deal are kept in one place. The
// value staked becomes the price paid for the car.
void WinCar(int32_t model, int32_t color, int64_t staked, int64_t gain) {
    auto car = NewFactoryCar(model, NewestYear(model), color);
    car->paid = staked;
    car->defects = "Выигрыш в Divazida: новая, без пробега по РФ";
    car->src = Car::FromWheel;
    S->cars.push_back(car);
    S->upgWon += gain;
    // Only a strictly greater gain replaces the record, so the first of two equal deals keeps it.
    if (S->bestDeal >= gain) return;
    S->bestDeal = gain;
    S->bestDealName = CarName(*car) + " (Divazida)";
}

// Cars worth 500,000 with 100,000 on top, aimed at a car worth 900,000, gain 300,000 on a win and
// lose 600,000 otherwise.
SpinEnd EndCars(const WheelSpin& spin, bool won, float chance) {
    const auto name = StakeName(spin.cars), target = Model(spin.target).name;
    const bool several = spin.cars.size() > 1;
    const int64_t value = ValueOf(spin.cars), staked = value + spin.top, worth = TargetValue(spin.target);
    // Drawn on a loss too, because the history and the result show the car that was aimed at. The
    // won car must get this same colour.
    const int32_t color = AnyColor();
    for (auto& car : spin.cars) KeepPlate(*car);
    if (won) {
        WinCar(spin.target, color, staked, worth - staked);
        AddNote("Divazida: " + name + " → " + target, worth - staked);
    } else {
        S->upgLost += staked;
        // The note on a loss holds the cars' value alone, as the money on top was already charged
        // by StakeCars.
        AddNote("Divazida: " + name + " — " + (several ? "ставка сгорела" : "сгорела"), -value);
    }
    Remember({.time = Now(),
              .from = name,
              .to = target + ", " + std::to_string(NewestYear(spin.target)),
              .stake = staked,
              .prize = won ? worth : 0,
              .chance = chance,
              .won = won,
              .car = true,
              .model = spin.target,
              .color = color});
    return {.won = won,
            .chance = chance,
            .prize = won ? target : name,
            .verdict = won       ? "Новая машина уже в гараже"
                       : several ? "Машины сгорели"
                                 : "Машина сгорела",
            .color = color,
            .news = "Divazida: " + name + (spin.top >= 1 ? " + " + Fmt::Rub(spin.top) : "") + " → " + target +
                    ": " + (won ? "выиграл" : "проиграл") + " (шанс " + Fmt::Share(chance, 1) + ")",
            .gain = (won ? worth : 0) - staked};
}

}  // namespace

// Offers only ordinary cars that are idle, unpledged, neither gold nor part of a collection, and
// not from players' own brands or dealers.
List<Car> SpinCars() {
    List<Car> cars;
    std::ranges::copy_if(S->cars, std::back_inserter(cars), [](auto& car) {
        return M(*car).kind == CarModel::Ordinary && !Busy(*car) && !Pledged(*car) && !car->gold &&
               !car->coll && !OfPlayers(*car);
    });
    std::ranges::stable_sort(cars, std::greater{}, [](auto& car) { return UpgValue(*car); });
    return cars;
}

std::string StakeName(const List<Car>& cars) {
    if (cars.empty()) return {};
    if (cars.size() == 1) return CarName(*cars[0]);
    if (cars.size() == 2) return M(*cars[0]).name + " + " + M(*cars[1]).name;
    const auto count = static_cast<int64_t>(cars.size());
    return std::to_string(count) + " " + Fmt::Plural(count, "машина", "машины", "машин");
}

std::string Times(float mult) { return "x" + Fmt::UpTo(static_cast<double>(mult), 1); }

// The cut to MostTargets comes after the sort, so the dearest models are the ones left out.
std::vector<int32_t> SpinTargets(int64_t total) {
    std::vector<int32_t> targets;
    for (int32_t model = 0; model < static_cast<int32_t>(Data::Cars().size()); model++)
        if (CanBeWon(model) && InReach(total, TargetValue(model))) targets.push_back(model);
    std::ranges::stable_sort(targets, {}, TargetValue);
    if (targets.size() > MostTargets) targets.resize(MostTargets);
    return targets;
}

bool AdvertDue() { return static_cast<double>(S->upgAdAt) <= Now(); }

// An empty text means that the stake is accepted. Both limits are themselves allowed.
Refusal MoneyCheck(int64_t stake) {
    if (S->arrested) return "Под арестом Divazida недоступен";
    if (stake < LeastSpin) return "Минимальная ставка " + Fmt::Rub(LeastSpin);
    if (stake > MostSpin) return "Максимальная ставка " + Fmt::Short(MostSpin);
    return S->account < stake ? "На счёте не хватает денег" : "";
}

// Looks at each car again, since it may have been sold, pledged or put to use after SpinCars
// listed it. A top below 1 needs no money on the account.
Refusal CarCheck(const List<Car>& cars, int64_t top) {
    if (S->arrested) return "Под арестом Divazida недоступен";
    if (cars.empty()) return "Выберите машину";
    for (auto& car : cars) {
        if (!Has(S->cars, *car)) return "Машина не найдена";
        if (Busy(*car) || Pledged(*car) || car->gold) return CarName(*car) + " занята";
        if (OfPlayers(*car)) return "Машины от дилеров и марок игроков Divazida не принимает";
    }
    return top >= 1 && S->account < top ? "Не хватает денег на доплату" : "";
}

// Paying comes first: when it fails, nothing is recorded and the caller gets a null pointer.
std::shared_ptr<WheelSpin> StakeMoney(int64_t stake, float mult) {
    if (!Pay(stake, "Divazida: ставка " + Times(mult))) return nullptr;
    auto spin = std::make_shared<WheelSpin>();
    spin->stake = stake;
    spin->mult = mult;
    S->spins.push_back(spin);
    MarkChanged();
    return spin;
}

std::shared_ptr<WheelSpin> StakeCars(const List<Car>& cars, int32_t target, int64_t top) {
    // Charged before any car is handed over, so a failed payment leaves the garage as it was.
    if (!Pay(top, "Divazida: доплата к машине")) return nullptr;
    auto spin = std::make_shared<WheelSpin>();
    // The spin needs its own list of the cars: EndCars values them from it, and TakeBack returns
    // them from it.
    spin->cars = cars;
    spin->target = target;
    spin->top = top;
    for (auto& car : cars) HandOverCar(*car);
    S->spins.push_back(spin);
    MarkChanged();
    return spin;
}

// A spin that the record does not hold gives an empty SpinEnd and changes nothing, so a repeated
// answer cannot pay twice.
SpinEnd EndSpin(const WheelSpin& open, bool won, float chance) {
    const auto spin = Held(S->spins, open);
    if (!spin) return {};
    Remove(S->spins, *spin);
    // An empty list of cars is what marks a money stake.
    const auto end = spin->cars.empty() ? EndMoney(*spin, won, chance) : EndCars(*spin, won, chance);
    MarkChanged();
    return end;
}

// Pays without a spin to look up and charges no stake. No entry is added to the history.
SpinEnd PrizeAgain(int32_t model, int64_t prize, int64_t staked) {
    SpinEnd end{
        .won = true, .verdict = "Выигрыш вернулся — его не было в копии игры", .gain = prize - staked};
    if (model >= 0) {
        end.color = AnyColor();
        WinCar(model, end.color, staked, end.gain);
        end.prize = Model(model).name;
    } else {
        end.prize = "+" + Fmt::Rub(Earn(prize, "Divazida: выигрыш"));
        // Only the money branch adds the gain here, because WinCar has already added it for a car.
        S->upgWon += end.gain;
    }
    MarkChanged();
    return end;
}

void TakeBack(const WheelSpin& open) {
    const auto spin = Held(S->spins, open);
    if (!spin) return;
    Remove(S->spins, *spin);
    // A car whose id is already in the garage is skipped, so that it does not appear twice.
    for (auto& car : spin->cars)
        if (!CarById(car->id)) S->cars.push_back(car);
    MarkChanged();
}

}  // namespace Game
