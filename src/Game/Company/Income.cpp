#include "Game/Company/Income.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/GovContracts.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {
namespace {

constexpr double TickEvery = 10, LongestTick = 600;  // of absence no more counts
constexpr double LongestPaid = PaidDays * Data::DaySec;
constexpr double RateWindow = 600, LatePay = MinutesOfRate * 60 - RateWindow;
constexpr int32_t MaxWarBonus = 30;  // percent
constexpr float DumpingLeaves = 0.85f;

int64_t& Counter(Revenue stream) {
    return stream == Revenue::Rent ? S->bizRevRent : stream == Revenue::Taxi ? S->bizRevTaxi : S->bizRevLog;
}

// The more cars work in a region, the better the company is known there.
void GrowByCars(float minutes) {
    std::vector<int32_t> working(Data::Regions().size());
    for (auto& car : S->cars)
        if (const int32_t region = CarRegion(*car); Earns(*car) && Data::Has(working, region))
            working[static_cast<size_t>(region)]++;
    for (int32_t region = 0; region < std::ssize(working); region++) {
        const int32_t cars = working[static_cast<size_t>(region)];
        if (cars < 1) continue;
        auto& market = RB(region);
        market.infl += static_cast<float>(cars) * 0.05f * minutes * (market.office ? 1.6f : 1);
    }
}

// An advert that has ended while the phone was off still lifts its own time. But the cars are paid for all of an
// absence at one price, right after this: so much of the advert stays until then that the company's share of the
// market is what it was on average.
float SpreadAdvert(const RegionBiz& market, double passed, double now) {
    const double ran = market.adUntil - (now - passed);
    const auto part = static_cast<float>(std::clamp(ran / std::min(passed, LongestPaid), 0.0, 1.0));
    const float others = std::max(1.0f, MyInfluence(market) / Share(market) - market.ad);
    return part * market.ad * others / (others + (1 - part) * market.ad);
}

void Drift(RegionBiz& market, float minutes, double passed, double now) {
    if (market.office) market.infl += 0.25f * minutes;
    market.infl = std::max(0.0f, market.infl - market.infl * 0.004f * minutes);
    if (market.ad > 0) {
        market.ad -= market.ad * 0.02f * minutes;
        if (market.adUntil < now) market.ad = SpreadAdvert(market, passed, now);  // 0 at the next tick
    }
    for (auto& rival : market.rivals) {
        const float change = (static_cast<float>(R.Sample()) - 0.5f) * 0.4f * minutes;
        rival->strength = std::clamp(rival->strength + change, 4.0f, 45.0f);
    }
}

}  // namespace

bool Earns(const Car& car) {
    return car.state == CarState::Rent || car.state == CarState::Taxi || car.state == CarState::Line;
}

float RegionMult(int32_t region) {
    if (!S) return 1;
    const auto& market = MarketOf(region);
    const float mult = Share(market) * 0.9f + 0.65f;
    return market.dumpUntil > Now() ? mult * DumpingLeaves : mult;
}

int64_t BizEarn(int64_t gross, const std::string& title, Revenue stream) {
    if (gross < 1) return 0;
    int64_t income = gross * 6 / 5;
    if (const int32_t war = Hooks::ClubWar(); war > 0) income += income * std::min(MaxWarBonus, war) / 100;
    Counter(stream) += income;
    S->bizWin += income;

    const float rate = BizTax(S->bizForm);
    const auto tax = static_cast<int64_t>(static_cast<float>(income) * rate);
    S->bizTax += tax;
    const int64_t dividends = std::max<int64_t>(0, Hooks::DividendShare(income - tax));
    S->divPending += dividends;

    auto line = title;
    if (tax >= 1) line += " (налог " + Engine::Strings::Fixed(rate * 100, 0) + "% удержан)";
    if (dividends >= 1) line += " (дивиденды акционерам " + Fmt::Short(dividends) + ")";
    return Earn(income - tax, line);
}

int64_t BizValue() {
    if (S->bizForm < SoleTrader) return 0;
    float influence = 0;
    for (auto& market : S->bizRegions) influence += MyInfluence(*market);
    const auto revenue = static_cast<double>(S->bizRevTaxi + S->bizRevLog + S->bizRevRent);
    return static_cast<int64_t>(revenue * 0.15 + static_cast<double>(influence) * 60'000 +
                                static_cast<double>(S->bizCapital));
}

void TickBiz(double now) {
    if (S->bizNextTick > now) return;
    const double passed = S->bizNextTick <= 0 ? TickEvery : now - S->bizNextTick + TickEvery;
    const auto minutes = static_cast<float>(std::min(passed, LongestTick) / 60);
    S->bizNextTick = now + TickEvery;
    TickGov(now);
    GrowByCars(minutes);
    for (auto& market : S->bizRegions) Drift(*market, minutes, passed, now);
    // After an absence it waits until the cars are paid: ten minutes of a rival's low prices would lower all of it.
    if (S->bizNextEvent > now || catchUp.on) return;
    S->bizNextEvent = now + static_cast<double>(U(90, 180));
    BizEvent();
}

int64_t DailyCosts() {
    if (S->bizForm < SoleTrader) return 0;
    int64_t costs = Data::At(BizDaily(), S->bizForm);
    for (int32_t region : OfficeRegions()) costs += OfficeDaily(region);
    return costs;
}

int64_t DividendsDue() { return std::min(S->divPending, std::max<int64_t>(0, S->account)); }

void BizDay() {
    const int64_t costs = PaidDay() ? DailyCosts() : 0;
    if (costs < 1) return;
    S->bizCosts += costs;
    const bool trader = S->bizForm == SoleTrader;
    if (!AutoDebit(costs, trader ? "Страховые взносы ИП" : "Бухгалтерия, взносы и аренда офисов"))
        S->bizArrears += costs;
    else if (S->bizArrears > 0 && AutoDebit(S->bizArrears, "Погашение долга по взносам"))
        S->bizArrears = 0;
}

void TickBizRate() {
    const double time = Engine::Clock::Now();
    // The clock of the device starts anew with the game, and another record brings another device's time. While
    // the device sleeps it stands still, and while something covers the game no tick runs, but the cars are paid for
    // all that time, the last of them a little later.
    static int32_t windowOf = -1;
    static double before = 0;
    const double onDevice = time - std::exchange(before, time);  // since the tick before this one
    const double passed = Now() - S->lastTick;
    const bool slept = passed > onDevice + TickEvery, away = passed > LongestTick;
    if (std::exchange(windowOf, recordNumber) != recordNumber || slept || away) S->bizWinAt = time + LatePay;
    if (time >= S->bizWinAt) {
        const double window = time - S->bizWinAt;
        if (window < RateWindow) return;
        const auto rate = static_cast<int64_t>(static_cast<double>(S->bizWin) * 3600 / window);
        const double smoothed = static_cast<double>(rate) * 0.4 + static_cast<double>(S->bizRate) * 0.6;
        S->bizRate = S->bizRate < 1 ? rate : static_cast<int64_t>(smoothed);
        S->bizWinAt = time;
    }
    S->bizWin = 0;
}

}  // namespace Game
