/*
 * Offers state contracts in batches and carries them out. GovOffers drops stale offers and adds a
 * new batch, TakeGov takes one, and TickGov hands over each building whose time has come.
 * S->govJobs holds both open offers and buildings under way, told apart by `taken`. A supply
 * contract is done at once with the player's own vehicles and leaves the list, while a building
 * needs the permit, free brigades and money up front, and stays in the list until it is paid.
 */
#include "Game/Company/GovContracts.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Company/Forms.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Selling.h"

namespace Game {
namespace {

using Engine::Strings::Format;

// Seconds. An offer outlives the next batch, so offers of two batches can stand side by side.
constexpr double BatchEvery = 1200, OfferLasts = 2400;
constexpr int BuildingOffers = 3;
// Supply's refusal spells this number out as 70%, so the two have to change together.
constexpr float LeastCondition = 70;

std::string InCity(const GovJob& job) { return job.name + ", г. " + RegionOf(job.region).city; }
int64_t Ten000s(float amount) { return Data::RoundTo(static_cast<int64_t>(amount), 10'000); }
// Grows by 1 every 40 levels: level 20 gives 1.5, and from level 280 on it stays at 8.
float LevelFactor() { return std::clamp(static_cast<float>(S->level) / 40 + 1, 1.0f, 8.0f); }

// The offer is not in S->govJobs yet: the caller fills in the rest and adds it.
std::shared_ptr<GovJob> NewOffer(GovKind kind) {
    auto job = std::make_shared<GovJob>();
    job->id = NextId();
    job->kind = kind;
    job->region = Pick(UnlockedRegions());
    job->offerUntil = Now() + OfferLasts;
    return job;
}

void OfferBuilding() {
    auto job = NewOffer(GovBuilding);
    job->brigades = R.Range(1, 5);
    // With a coefficient of 1, a level factor of 1.5, a draw of 2 and 2 brigades this is 6
    // million.
    const float millions =
        RegCoef(job->region) * LevelFactor() * U(1.5f, 3.5f) * static_cast<float>(job->brigades);
    job->cost = Ten000s(millions * 1'000'000);
    job->name = Pick(BuildNames());
    // At least 1.25 of the cost, so even after the 15% that HandOver can withhold, about 1.06 of
    // it is paid.
    job->price = Ten000s(U(1.25f, 1.45f) * static_cast<float>(job->cost));
    // Until the contract is taken this is a length, 20 to 90 whole minutes in seconds;
    // StartBuilding turns it into a moment.
    job->ends = std::nearbyint(static_cast<double>(U(20, 90))) * 60;
    S->govJobs.push_back(job);
}

void OfferSupply() {
    auto job = NewOffer(GovSupply);
    job->vehKind = R.Range(1, 4);
    job->name = Data::At(SupplyNames(), job->vehKind);
    job->units = R.Range(2, 6);
    // A bonus for each vehicle, not the price of the whole contract: 450'000 at level 20.
    job->price = Ten000s(LevelFactor() * 300'000);
    S->govJobs.push_back(job);
}

Refusal Supply(const GovJob& job) {
    auto cars = SupplyCars(job);
    if (std::ssize(cars) < job.units)
        return Format("Нужно {0} шт. «{1}» без дела, с состоянием от 70% (есть {2})",
                      {Fmt::Plain(job.units), Kinds3(job.vehKind), Fmt::Plain(std::ssize(cars))});
    const auto how = HowPaid();
    // `sum` is what the state pays and goes into the log, `received` is what SellCar returned and
    // goes into the notification.
    int64_t sum = 0, received = 0;
    for (int32_t i = 0; i < job.units; i++) {
        const auto& car = *cars[static_cast<size_t>(i)];
        const int64_t pay = SupplyPay(car) + job.price;
        received += SellCar(car, pay, true, "Госзаказ");
        sum += pay;
    }
    // The job is still read below, so the caller must hold its pointer while it leaves the list.
    Remove(S->govJobs, job);
    RB(job.region).infl += 2 * static_cast<float>(job.units);
    AddXp(10 * job.units);
    BizLog(
        Format("Госзаказ «{0}» выполнен: {1} шт. за {2}", {job.name, Fmt::Plain(job.units), Fmt::Rub(sum)}));
    Notify(AppId::Biz, "Госзаказ выполнен",
           Format("{0}: {1} шт., {2}", {job.name, Fmt::Plain(job.units), Fmt::Rub(received) + how}));
    return {};
}

Refusal StartBuilding(GovJob& job) {
    if (!S->govSro) return "Нужен допуск СРО";
    if (BrigadesFree() < job.brigades)
        return Format("Нужно свободных бригад: {0} (свободно {1})",
                      {Fmt::Plain(job.brigades), Fmt::Plain(BrigadesFree())});
    // The last check, as it takes the money: a refusal up to here leaves the contract untouched.
    if (!Pay(job.cost, "Госконтракт: материалы и зарплаты — " + job.name))
        return "Нужно " + Fmt::Rub(job.cost);
    // Read before `ends` is overwritten: 2700 s taken at moment 10'000 ends at 12'700.
    const double buildTime = job.ends;
    job.taken = true;
    job.takenAt = Now();
    job.ends = Now() + buildTime;
    // Drawn now, but the player learns of it only when the building is handed over.
    job.checkFail = R.Sample() < 0.1;
    BizLog("Госконтракт взят: " + InCity(job) + " — сдача через " + Fmt::Timer(buildTime));
    return {};
}

void HandOver(const GovJob& job) {
    const bool flawed = job.checkFail;
    const int64_t pay = flawed ? job.price * 85 / 100 : job.price;
    const auto how = HowPaid();
    const int64_t received = Earn(pay, "Госконтракт: " + job.name + " — оплата");
    RB(job.region).infl += 3;
    AddXp(25);
    BizLog("Объект сдан: " + InCity(job) + " — " + Fmt::Rub(pay) +
           (flawed ? " (замечания проверки: −15%)" : ""));
    Notify(AppId::Biz, flawed ? "Объект сдан с замечаниями" : "Объект сдан",
           job.name + ": " + Fmt::Rub(received) + how +
               (flawed ? " — проверка нашла нарушения, удержано 15%" : ""));
    MarkChanged();
}

}  // namespace

List<GovJob> GovOffers() {
    // Buildings under way stay, whatever their offerUntil says.
    std::erase_if(S->govJobs, [](auto& job) { return !job->taken && job->offerUntil < Now(); });
    if (Now() >= S->govNext) {
        // Counted from now, so a long absence brings one batch, not one for every period missed.
        S->govNext = Now() + BatchEvery;
        for (int i = 0; i < BuildingOffers; i++) OfferBuilding();
        OfferSupply();
        KeepOutcome();
        MarkChanged();
    }
    auto offers = S->govJobs;
    std::erase_if(offers, [](auto& job) { return job->taken; });
    // Buildings come before supplies, and the dearer first within each kind.
    std::ranges::stable_sort(offers, {}, [](auto& job) { return std::pair(job->kind, -job->price); });
    return offers;
}

Refusal TakeGov(const GovJob& offer) {
    if (S->bizForm < LimitedCompany) return "Госконтракты — только для ООО";
    if (S->bizArrears > 0) return "Есть долги по взносам — к госзаказу не допускают";
    // The offer on the screen may be out of date, so the job is looked up again, and its time
    // checked, before anything is paid.
    const auto job = Held(S->govJobs, offer);
    if (!job || job->taken) return "Заказ уже недоступен";
    if (job->offerUntil < Now()) return "Срок заявки истёк";
    auto why = job->kind == GovBuilding ? StartBuilding(*job) : Supply(*job);
    if (why.empty()) MarkChanged();
    return why;
}

void TickGov(double now) {
    // Goes through a copy, because Remove changes S->govJobs; the copy also keeps the job alive
    // for HandOver.
    for (auto& job : List<GovJob>(S->govJobs)) {
        if (!job->taken || job->ends > now) continue;
        Remove(S->govJobs, *job);
        HandOver(*job);
    }
}

Refusal BuySro() {
    if (S->bizForm < LimitedCompany) return "Допуск СРО выдают только ООО";
    if (S->govSro) return "Допуск уже есть";
    if (!Pay(SroPrice, "Допуск СРО на строительство")) return "Нужно " + Fmt::Rub(SroPrice);
    S->govSro = true;
    AddXp(30);
    BizLog("Получен допуск СРО — компания участвует в строительных госконтрактах");
    MarkChanged();
    return {};
}

Refusal HireBrigade() {
    if (!S->govSro) return "Сначала допуск СРО";
    if (S->govBrigades >= BrigadeMax) return "Не больше " + Fmt::Plain(BrigadeMax) + " бригад";
    if (!Pay(BrigadePrice, "Строительная бригада: техника и люди")) return "Нужно " + Fmt::Rub(BrigadePrice);
    S->govBrigades++;
    BizLog("Нанята строительная бригада (всего " + Fmt::Plain(S->govBrigades) + ")");
    MarkChanged();
    return {};
}

int32_t BrigadesBusy() {
    int32_t busy = 0;
    // Supply contracts are never marked as taken, so only buildings count here.
    for (auto& job : S->govJobs)
        if (job->taken) busy += job->brigades;
    return busy;
}

int32_t BrigadesFree() { return std::max(0, S->govBrigades - BrigadesBusy()); }

List<Car> SupplyCars(const GovJob& offer) {
    auto cars = S->cars;
    // A vehicle is left out if DumpCheck has any objection to selling it.
    std::erase_if(cars, [&](auto& car) {
        return M(*car).kind != offer.vehKind || car->cond < LeastCondition || !DumpCheck(*car).empty();
    });
    std::ranges::stable_sort(cars, {}, [](auto& car) { return SupplyPay(*car); });
    return cars;
}

// The lower of two limits: a value of 5'000'000 gives 5'400'000, but with a HeavyCost of 4'500'000
// no more than 5'175'000 is paid.
int64_t SupplyPay(const Car& car) { return std::min(Value(car) * 108 / 100, HeavyCost(car) * 115 / 100); }

std::string Kinds3(int32_t vehicleKind) {
    return vehicleKind == CarModel::Bus            ? "автобусы"
           : vehicleKind == CarModel::TruckTractor ? "тягачи"
                                                   : "грузовики";
}

}  // namespace Game
