// What happens on the company's markets every two or three minutes. The words of the log lines count: the
// company app marks those with "демпинг", "переманил", "Проверка" and "проигран" as warnings.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/TaxiDrivers.h"
#include "Game/Transport/TaxiPark.h"

namespace Game {
namespace {

using Engine::Strings::Fixed;
using Engine::Strings::Format;

// The messages below say 10 minutes and −15%: the minutes come from here, the percentage from
// DumpingLeaves in Income.cpp, and the words have to follow both.
constexpr double DumpingLasts = 600;
constexpr size_t MostRivals = 18;

// The market is a reference, so events change the company's own record; the share is measured
// before the event and doesn't follow it.
struct Place {
    RegionBiz& market;
    std::string city;
    float share;
};

void Tell(const std::string& title, const std::string& text) { Notify(AppId::Biz, title, text); }

// Needs at least one rival, which Happen checks, since the strongest is read without a test.
// Another dumping in the same region starts the ten minutes anew and doesn't add to them.
void RivalDumps(Place& place) {
    auto& rivals = place.market.rivals;
    const auto& name = (*std::ranges::max_element(rivals, {}, [](auto& r) { return r->strength; }))->name;
    place.market.dumpUntil = Now() + DumpingLasts;
    BizLog(name + " демпингует в г. " + place.city + ": ваш доход там −15% на 10 минут");
    Tell("Конкурент снизил цены",
         name + " (г. " + place.city + ") демпингует. Ваш доход в регионе −15% на 10 минут.");
}

// Only taxi cars of this region whose drivers are rated below LoyalDriver can be lost. With none
// of them, or no rival, the event passes without effect.
void DriverLeaves(Place& place) {
    List<Car> poachable;
    for (auto& car : S->cars)
        if (car->state == CarState::Taxi && CarRegion(*car) == place.market.region &&
            car->driverRating < LoyalDriver)
            poachable.push_back(car);
    if (poachable.empty() || place.market.rivals.empty()) return;
    auto& car = *Pick(poachable);
    const auto& rival = Pick(place.market.rivals)->name;
    StopTaxi(car, "водителя " + car.driver + " переманил " + rival);
    BizLog(rival + " переманил вашего водителя в г. " + place.city);
}

void Inspection(Place& place) {
    const auto visited = "ФНС проверила " + S->bizName + " в г. " + place.city + ". ";
    if (Vip()) {
        BizLog("Проверка ФНС в г. " + place.city + ": нарушений не выявлено (VIP)");
        return Tell("Выездная проверка", visited + "Нарушений нет — VIP не штрафуют.");
    }
    const int64_t fine = InspectionFine();
    // An unpaid fine joins the arrears, which keep the company from state contracts until BizDay
    // can collect them.
    if (!AutoDebit(fine, "Штраф по итогам проверки ФНС")) S->bizArrears += fine;
    BizLog("Проверка ФНС в г. " + place.city + ": штраф " + Fmt::Rub(fine));
    Tell("Выездная проверка", visited + "Штраф " + Fmt::Rub(fine) + ".");
}

void RivalGivesUp(Place& place) {
    auto& rivals = place.market.rivals;
    // A copy of the pointer, as the rival is still read after leaving the list. Happen asks for
    // two rivals, so one remains.
    const auto rival = *std::ranges::min_element(rivals, {}, [](auto& r) { return r->strength; });
    Remove(rivals, *rival);
    // The company inherits 30% of his strength: 20 gives 6 influence.
    const float gain = rival->strength * 0.3f;
    place.market.infl += gain;
    BizLog(rival->name + " ушёл с рынка г. " + place.city + " — часть клиентов перешла к вам");
    Tell("Конкурент закрылся", Format("{0} не выдержал конкуренции в г. {1}. Влияние +{2}.",
                                      {rival->name, place.city, Fixed(gain, 0)}));
}

void RivalEnters(Place& place) {
    auto rival = std::make_shared<Rival>();
    const auto number = R.Next(2) ? "-" + std::to_string(R.Range(1, 10)) : "";
    rival->name = "ООО «" + Pick(RivalNames()) + number + "»";
    rival->strength = U(6, 16);
    rival->kind = R.Next(3);
    rival->ava = 100 + R.Next(64);
    place.market.rivals.push_back(rival);
    BizLog("Новый игрок в г. " + place.city + ": " + rival->name);
}

void WordOfMouth(Place& place) {
    place.market.infl += 3;
    BizLog("Сарафанное радио в г. " + place.city + ": +3 влияния");
}

bool InspectorsCome(const Place& place) {
    const float lobby = place.market.lobby;  // stays after a bankruptcy, when there is nobody to inspect
    // Without a lobby only a limited company is visited, with a chance of 40%. Each point of lobby
    // adds 1%: 20 makes it 60%, and 60 makes it certain.
    return S->bizForm > PrivatePerson && (lobby > 0 || S->bizForm == LimitedCompany) &&
           R.Sample() < static_cast<double>(lobby) / 100 + 0.4;
}

// An event whose circumstances are missing leaves its chance to those after it.
void Happen(Place& place, double roll) {
    const size_t rivals = place.market.rivals.size();
    // The limits add up, so the order of the tests matters. With everything in place the chances
    // are 22, 16, 12, 18, 17 and 15%. A roll of 0.45 with no inspectors and a single rival falls
    // through to RivalEnters.
    if (roll < 0.22 && place.share > 0.25f && rivals > 0) return RivalDumps(place);
    if (roll < 0.38) return DriverLeaves(place);
    if (roll < 0.5 && InspectorsCome(place)) return Inspection(place);
    if (roll < 0.68 && rivals >= 2 && place.share > 0.3f) return RivalGivesUp(place);
    if (roll < 0.85 && rivals < MostRivals) return RivalEnters(place);
    WordOfMouth(place);
}

}  // namespace

int64_t InspectionFine() {
    // 1% of the revenue from taxis and logistics; rent is left out. 50 million gives 500'000,
    // anything under 2 million the least fine, and anything over 300 million the highest.
    const double due = static_cast<double>(S->bizRevTaxi + S->bizRevLog) * 0.01;
    return Data::RoundTo(static_cast<int64_t>(std::clamp(due, 20'000.0, 3'000'000.0)), 1000);
}

void BizEvent() {
    const auto regions = ActiveRegions();
    // A company with no active region has no event; TickBiz has already set the time of the next
    // one.
    if (regions.empty()) return;
    auto& market = RB(Pick(regions));
    Place place{market, RegionOf(market.region).city, Share(market)};
    Happen(place, R.Sample());
    MarkChanged();
}

}  // namespace Game
