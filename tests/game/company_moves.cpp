// Moves of a random life: a company is founded, fights for its markets, works for the state and is closed.
#include "Game/Company/Forms.h"
#include "Game/Company/GovContracts.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Company/Tenders.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "random_life.h"

using namespace Game;

namespace {

// In a region that he has looked at: the first look makes its record.
template <class Act>
std::function<Refusal()> Somewhere(Act act) {
    // The regions are looked at when the move is made, not when the table is built. Without a
    // record there is nothing to pick from, so the move is refused.
    return [act] { return S->bizRegions.empty() ? "refused" : act(*Pick(S->bizRegions)); };
}

Refusal FoundSomething() {
    const std::vector<std::string> names = {"Рога и копыта", " ", "А|Б", "Я", "Вектор"};
    // Three times in four the next form up is tried, otherwise any number from 0 to 4. The ends of
    // that range, and a step above the limited company, are stopped here and never reach
    // RegisterBiz.
    const int32_t form = R.Next(4) ? S->bizForm + 1 : R.Next(5);
    return form < SelfEmployed || form > LimitedCompany ? "refused"
                                                        : RegisterBiz(form, Pick(names), AnySum());
}

// Skips registration, so that a random life gets to the state's orders, which need a permit, free
// brigades and no arrears. In one case of three the permit is missing, and the refusals are played
// too.
void InheritBuilders() {
    S->bizForm = LimitedCompany;
    S->bizName = "ООО «Наследство»";
    S->govSro = R.Next(3) > 0;
    S->govBrigades = 4;
    S->bizArrears = 0;
}

Refusal CloseCompany() {
    if (S->bizForm != LimitedCompany || R.Next(10)) return "refused";
    CloseLlc(AnySum());
    return {};
}

Refusal Bid(const RegionBiz& market) {
    // Offers a cut of 0 to 25% in steps of 5.
    static TenderResult result;
    return TenderBidRun(market.region, static_cast<float>(R.Next(6)) * 0.05f, result);
}

Refusal EarnAsCompany() {
    return BizEarn(AnySum(), "Рейс", static_cast<Revenue>(R.Next(3))) > 0 ? "" : "refused";
}

// On the exchange: a part of the profit is put aside, and leaves later.
Refusal EarnForShareholders() {
    // The hook is global, so the old one has to be put back, or every later income in this life
    // would set aside a fifth as well.
    const auto alone = std::exchange(Hooks::DividendShare, [](int64_t net) { return net / 5; });
    const auto why = EarnAsCompany();
    Hooks::DividendShare = alone;
    return why;
}
Refusal PayShareholders() {
    // With too little on the account a part is paid. The debt shrinks only after Pay has
    // succeeded, so a refused payment leaves it whole.
    const int64_t due = std::min(S->divPending, S->account);
    if (due < 1 || !Pay(due, "Онлайн-дивиденды акционерам РОМА")) return "refused";
    S->divPending -= due;
    return {};
}

// The moves that only change state end in a comma and an empty string, which counts as done. A
// manager of -1 is none at all.
const Moves company({
    {"look at the regions", [] { return RB(0), RB(1), RB(2), ""; }},
    {"look at the state's orders", [] { return GovOffers().empty() ? "refused" : ""; }, true},
    {"have the ban lifted", [] { return S->bizBanUntil = S->bankruptUntil = 0, ""; }},
    {"inherit a company of builders", [] { return R.Next(4) ? "refused" : (InheritBuilders(), ""); }},
    {"register a company", FoundSomething},
    {"give up a form", [] { return R.Next(6) ? "refused" : CloseBiz(); }},
    {"close the company", CloseCompany},
    {"earn as a company", EarnAsCompany},
    {"earn for shareholders", EarnForShareholders},
    {"pay the shareholders", PayShareholders},
    {"open an office", Somewhere([](auto& market) { return OpenOffice(market.region); })},
    {"advertise", Somewhere([](auto& market) { return RunAds(market.region, R.Next(3)); })},
    {"make friends in the administration", Somewhere([](auto& market) { return Lobby(market.region); })},
    {"buy out a rival", Somewhere([](auto& market) {
         // The price is asked for right before the purchase, in the same move, so it is that of
         // the market as it stands.
         const auto& rival = *Any(market.rivals);
         return Buyout(market.region, rival, BuyoutPrice(market.region, rival));
     })},
    {"let the manager advertise", [] { return ManagerRun(R.Next(3), R.Next(2)); }},
    {"hire or dismiss the manager", [] { return ManagerAuto(R.Range(-1, 3)), ""; }},
    {"buy the builders' permit", BuySro},
    {"hire a brigade", HireBrigade},
    {"work for the state", [] { return TakeGov(*Any(S->govJobs)); }},
    {"bid at a tender", Somewhere(Bid)},
});

}  // namespace
