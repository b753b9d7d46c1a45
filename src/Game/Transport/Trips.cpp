#include "Game/Transport/Trips.h"

#include <algorithm>
#include <cmath>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Lines.h"

namespace Game {
namespace {

constexpr double BoardLasts = 60, TellEvery = 20;  // seconds
constexpr int32_t FewestContracts = 6, MostContracts = 80;
constexpr float ShortestKm = 150, KmPerMinute = 260;
constexpr double WearPerMinute = 0.6;

// Trips that arrived since the last note
struct Arrivals {
    int32_t count = 0;
    int64_t sum = 0;
    std::string last;
    double toldAt = -999;
};
OfPlayer<Arrivals> arrivals;

std::string Way(const Car& car) { return RegionOf(car.jobFrom).city + " → " + RegionOf(car.jobTo).city; }

int32_t AnyRegion() { return R.Next(static_cast<int32_t>(Data::Regions().size())); }

std::shared_ptr<Contract> NewContract(double now) {
    auto contract = std::make_shared<Contract>();
    contract->id = NextId();
    contract->from = R.Sample() < 0.6 ? S->region : AnyRegion();
    float km = 0;
    while (km < ShortestKm) {
        contract->to = AnyRegion();
        km = contract->to == contract->from ? 0 : Data::Km(contract->from, contract->to);
    }
    contract->km = static_cast<int32_t>(std::nearbyint(km));
    contract->cargo = R.Next(static_cast<int32_t>(Data::CargoTypes().size()));
    const float price = U(95, 135) * km * Data::At(Data::CargoTypes(), contract->cargo).second;
    contract->pay = Data::RoundTo(static_cast<int64_t>(price), 1000);
    contract->minutes = TripMinutes(km);
    contract->expires = now + static_cast<double>(U(300, 600));
    return contract;
}

// What goes wrong on the road: the pay that is left, and a word about it
struct Mishap {
    double share = 1;
    const char* told = "";
};

Mishap OnTheRoad(const Car& car) {
    if (car.cond < 40 && R.Sample() < 0.35) return {0.7, " Поломка в пути — ремонт на трассе съел 30%."};
    if (R.Sample() < 0.1) return {0.9, " Опоздание — штраф 10% от заказчика."};
    return {};
}

void Remember(const std::string& what, int64_t net) {
    arrivals->count++;
    arrivals->sum += net;
    arrivals->last = what;
}

}  // namespace

void RefreshContracts(double now, int32_t wanted) {
    std::erase_if(S->contracts, [=](auto& contract) { return contract->expires < now; });
    const auto count = static_cast<size_t>(std::clamp(wanted, FewestContracts, MostContracts));
    while (S->contracts.size() < count) S->contracts.push_back(NewContract(now));
    S->contractsRefresh = now + BoardLasts;
}

int64_t ContractPayFor(const Contract& contract, int64_t tractorPrice) {
    const double tractor = static_cast<double>(tractorPrice) / 17'000'000 * 0.35 + 0.75;
    return static_cast<int64_t>(
        tractor * (static_cast<double>(contract.pay) * TransK) * static_cast<double>(RegCoef(S->region)) *
        static_cast<double>(RegionMult(contract.from)) * static_cast<double>(TenderMult(contract.from)));
}

float TripMinutes(float km) { return std::max(1.5f, km / KmPerMinute); }

int64_t ContractPay(const Car& car, const Contract& contract) { return ContractPayFor(contract, M(car).p1); }

Refusal StartContract(Car& car, const Contract& wanted) {
    if (auto why = LineCheck(car, CarModel::TruckTractor); !why.empty()) return why;
    const auto contract = Held(S->contracts, wanted);
    if (!contract) return "Заказ уже забрали";
    Remove(S->contracts, *contract);
    SetOff(car, "trip:" + std::to_string(contract->id));
    car.jobFrom = contract->from;
    car.jobTo = contract->to;
    car.jobPay = ContractPay(car, *contract);
    car.busyUntil = car.jobStart + static_cast<double>(contract->minutes) * 60;
    car.busyWhat = Data::At(Data::CargoTypes(), contract->cargo).first;
    MarkChanged();
    return {};
}

static void BringHome(Car& car) {
    car.state = CarState::Idle;
    car.job.clear();
    car.busyWhat.clear();
    car.busyUntil = 0;
    car.jobPay = 0;
}

void RecallTrips() {
    int64_t count = 0;
    for (auto& car : S->cars)
        if (OnTrip(*car)) BringHome(*car), count++;
    if (count > 0)
        Notify(AppId::Logistic, "Рейсы отменены",
               "Компании больше нет: " + std::to_string(count) + " " +
                   Fmt::Plural(count, "тягач вернулся", "тягача вернулись", "тягачей вернулись") +
                   " на базу без оплаты.");
}

Refusal RecallTrip(Car& car) {
    if (!Has(S->cars, car) || !OnTrip(car)) return "Тягач не в рейсе";
    BringHome(car);
    car.noAutoTrips = true;
    Notify(AppId::Logistic, "Тягач снят с рейса",
           CarName(car) +
               " вернулся на базу. Заказ отменён без оплаты, автоматический поиск заявок для него выключен.");
    MarkChanged();
    return {};
}

void FinishTrip(Car& car) {
    const double minutes = (car.busyUntil - car.jobStart) / 60;
    car.cond = std::max(2.0f, car.cond - static_cast<float>(WearPerMinute * minutes));
    car.state = CarState::Idle;
    car.job.clear();
    const auto [share, told] = OnTheRoad(car);
    const auto gross = static_cast<int64_t>(static_cast<double>(car.jobPay) * share);
    const int64_t net = BizEarn(gross, "Рейс " + Way(car), Revenue::Logistics);
    S->statLogistics += net;
    AddPassiveXp(20);
    Remember(CarName(car) + ": +" + Fmt::Rub(net) + "." + told, net);
    if (!OsagoOk(car)) TellReturn(car, NoInsurance, net);
    MarkChanged();
}

void TellTrips(double now) {
    if (arrivals->count < 1 || now - arrivals->toldAt < TellEvery) return;
    if (arrivals->count == 1)
        Notify(AppId::Logistic, "Рейс выполнен", arrivals->last);
    else
        Notify(AppId::Logistic, "Рейсов выполнено: " + std::to_string(arrivals->count),
               "Тягачи доставили грузы: +" + Fmt::Rub(arrivals->sum));
    *arrivals = {.toldAt = now};
}

}  // namespace Game
