/*
 * Matches waiting vehicles with work. Waiting lists them, dearest first, and DispatchAll gives
 * buses a route, tractor units a contract and the rest a cargo shift. AutoTrips repeats this on a
 * timer of real time, fills up the board of contracts beforehand and afterwards tells why some
 * still stand. TickLine and FlushFleet carry on with those already at work.
 */
#include "Game/Transport/Dispatch.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarState.h"
#include "Game/Hooks.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/Tick.h"
#include "Game/Transport/Lines.h"
#include "Game/Transport/Trips.h"

namespace Game {
namespace {

constexpr double SendEvery = 15, ExplainEvery = 600;  // seconds of real time
constexpr int32_t SpareContracts = 6;                 // that the player still finds on the board
constexpr size_t MostReasons = 3;

struct Rounds {
    // Far enough back that the first round and the first explanation are due at once, even with
    // the clock at 0.
    double sentAt = -99, explainedAt = -999;
};
OfPlayer<Rounds> rounds;

bool Tractor(const Car& car) { return M(car).kind == CarModel::TruckTractor; }

// Only an automatic round spares those with noAutoTrips. Vehicles of equal price keep their order
// in the garage.
List<Car> Waiting(bool automatic) {
    List<Car> cars;
    for (auto& car : S->cars)
        if (car->state == CarState::Idle && M(*car).kind != CarModel::Ordinary &&
            !(automatic && car->noAutoTrips) && !Offered(*car))
            cars.push_back(car);
    std::ranges::stable_sort(cars, std::greater(), [](auto& car) { return M(*car).p1; });
    return cars;
}

// The best row of a table of lines that still has a place for the vehicle; -1: none.
template <class Table, class Worth, class Free>
int32_t BestLine(const Table& lines, Worth worth, Free free) {
    // The worth is compared first, so `free`, which counts vehicles, is asked only for a row that
    // would win. Of worths 1.0, 1.4 and 1.4 the second row wins, or the third when the second is
    // full.
    int32_t best = -1;
    for (int32_t i = 0; i < std::ssize(lines); i++)
        if ((best < 0 || worth(Data::At(lines, i)) > worth(Data::At(lines, best))) && free(i)) best = i;
    return best;
}

bool SendBus(Car& car) {
    const auto& routes = Data::BusRoutes();
    const int32_t route = BestLine(
        routes, [](auto& route) { return route.mult; },
        [&](int32_t i) { return Serves(car, Data::At(routes, i)) && OnLine(BusJob(i)) < PerLine; });
    // An empty refusal means that it left. Only the best route is tried; if StartBus refuses, the
    // bus waits for another round.
    return route >= 0 && StartBus(car, route).empty();
}

bool SendTruck(Car& car) {
    const int32_t shift = BestLine(
        Data::CargoShifts(), [](auto& shift) { return shift.second; },
        [](int32_t i) { return OnLine(CargoJob(i)) < PerLine; });
    return shift >= 0 && StartCargo(car, shift).empty();
}

// The best contract last. Whatever pays most with one tractor unit pays most with each.
List<Contract> ContractsByPay() {
    std::vector<std::pair<int64_t, std::shared_ptr<Contract>>> priced;
    // One price for all contracts will do, as only their order matters; the real pay is not taken
    // from here.
    constexpr int64_t anyPrice = 17'000'000;
    for (auto& contract : S->contracts) priced.emplace_back(ContractPayFor(*contract, anyPrice), contract);
    // With A at 50, B at 80 and C at 80 the reversed list is C, B, A; sorted it is A, C, B, and B
    // is taken from the back first.
    std::ranges::reverse(priced);  // of equal ones the first on the board is taken first
    std::ranges::stable_sort(priced, {}, [](auto& one) { return one.first; });
    List<Contract> contracts;
    for (auto& [pay, contract] : priced) contracts.push_back(contract);
    return contracts;
}

bool SendTractor(Car& car, List<Contract>& contracts) {
    // A refused contract stays in the list for the next tractor unit.
    if (contracts.empty() || !StartContract(car, *contracts.back()).empty()) return false;
    contracts.pop_back();
    return true;
}

// What holds back the vehicle itself comes first; only when nothing does is the lack of work to
// blame.
std::string WhyIdle(const Car& car) {
    if (auto why = LineCheck(car, M(car).kind); !why.empty()) return why;
    return Tractor(car) ? "нет подходящих заказов" : "маршруты и смены заняты (до 3 машин на каждом)";
}

// The three reasons that hold back most of them.
void Explain(const List<Car>& idle) {
    std::vector<std::pair<std::string, int32_t>> reasons;
    for (auto& car : idle) {
        const auto why = WhyIdle(*car);
        auto known = std::ranges::find(reasons, why, [](auto& reason) { return reason.first; });
        // `find` returned the end, so a new reason is added last; the stable sort then keeps equal
        // counts in the order they were met.
        if (known == reasons.end()) known = reasons.insert(known, {why, 0});
        known->second++;
    }
    std::ranges::stable_sort(reasons, std::greater(), [](auto& reason) { return reason.second; });
    if (reasons.size() > MostReasons) reasons.resize(MostReasons);
    std::vector<std::string> parts;
    for (auto& [why, count] : reasons) parts.push_back(why + " — " + std::to_string(count));
    Notify(AppId::Logistic, "На базе стоят: " + std::to_string(idle.size()),
           Engine::Strings::Join(parts, "; "));
}

}  // namespace

int32_t DispatchAll(bool automatic) {
    // One list for the whole round: SendTractor removes what it has given away, so no two units
    // are sent to the same contract.
    auto contracts = ContractsByPay();
    int32_t sent = 0;
    for (auto& car : Waiting(automatic)) {
        const int32_t kind = M(*car).kind;
        const bool went = kind == CarModel::Bus ? SendBus(*car)
                          : Tractor(*car)       ? SendTractor(*car, contracts)
                                                : SendTruck(*car);
        if (went) sent++;
    }
    return sent;
}

Refusal WhyNoneCanGo() {
    Refusal why;
    // Stops at the first vehicle that nothing holds back. Otherwise the reason of the last one is
    // returned; with none waiting it is empty too.
    for (auto& car : Waiting(false))
        if (why = LineCheck(*car, M(*car).kind); why.empty()) break;
    return why;
}

void AutoTrips(double now) {
    if (catchUp.on) {  // whoever comes home now goes out at the next tick: the player may only look in
        rounds->sentAt = -SendEvery;
        return;
    }
    const double time = Engine::Clock::Now();
    if (time - rounds->sentAt < SendEvery) return;
    // Noted before the switch is looked at, so after turning autoTrips on the first round may take
    // up to 15 seconds.
    rounds->sentAt = time;
    if (!S->autoTrips) return;
    auto idle = Waiting(true);
    if (idle.empty()) return;

    const auto tractors = std::ranges::count_if(idle, [](auto& car) { return Tractor(*car); });
    // Three waiting tractor units ask for nine contracts.
    const auto wanted = static_cast<int32_t>(tractors) + SpareContracts;
    if (tractors > 0 && std::ssize(S->contracts) < wanted) RefreshContracts(now, wanted);
    if (const int32_t sent = DispatchAll(true); sent > 0)
        Notify(AppId::Logistic, "Техника вышла в работу",
               "Свободные тягачи, автобусы и грузовики вышли на линии и в рейсы: " + std::to_string(sent));

    // Asked again, because those just sent no longer wait.
    idle = Waiting(true);
    if (idle.empty() || time - rounds->explainedAt < ExplainEvery) return;
    rounds->explainedAt = time;
    Explain(idle);
}

// A trip ends by its time; a vehicle on a line has its work reckoned at each call.
void TickLine(Car& car, double now) {
    if (!OnTrip(car)) return WorkOnLine(car, now);
    if (now >= car.busyUntil) FinishTrip(car);
}

void FlushFleet(double now) {
    if (!Hooks::HasProfile()) return;
    PayLines(now);
    TellTrips(now);
}

}  // namespace Game
