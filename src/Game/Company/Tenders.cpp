#include "Game/Company/Tenders.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Lines.h"

namespace Game {
namespace {

using Engine::Strings::Fixed;
using Engine::Strings::Format;

constexpr double TenderPause = 600, ContractLasts = 1200;
constexpr size_t Bidders = 3, HistoryLines = 12;
constexpr float MostCut = 0.2f;

float Draw() { return static_cast<float>(R.Sample()); }
float OneDecimal(float score) { return std::nearbyint(score * 10) / 10; }
std::string Percent(float part) { return Fixed(static_cast<double>(part) * 100, 0); }

TenderBid OwnBid(int32_t region, float cut) {
    const bool named = S->bizForm != PrivatePerson && !S->bizName.empty();
    return {.name = named ? S->bizName : "Ваша компания",
            .cut = cut,
            .score = OneDecimal(cut * 200 + Share(RB(region)) * 40 + 20),
            .me = true};
}

TenderBid BidOf(const Rival& rival, float strongest) {
    const float cut = std::nearbyint(Draw() * 4) * 0.05f;
    const float score = cut * 200 + rival.strength / std::max(1.0f, strongest) * 30 + Draw() * 12;
    return {.name = rival.name, .ava = rival.ava, .cut = cut, .score = OneDecimal(score)};
}

// Who wins was decided by chance before the envelopes were filled: the scores follow it. All are rounded before
// they are compared, and after: on the screen the winner is ahead, too.
TenderBid& Arrange(std::vector<TenderBid>& bids, bool won) {
    auto& own = bids.front();
    const auto rivals = std::ranges::subrange(bids.begin() + 1, bids.end());
    if (won) {
        for (auto& bid : rivals)
            if (bid.score >= own.score) bid.score = OneDecimal(std::max(1.0f, own.score - 2 - Draw() * 9));
        return own;
    }
    auto& best = *std::ranges::max_element(rivals, {}, &TenderBid::score);
    if (best.score <= own.score) best.score = OneDecimal(own.score + 2 + Draw() * 9);
    return best;
}

void WinContract(const TenderResult& result, float cut) {
    auto& market = RB(result.region);
    market.tenderUntil = Now() + ContractLasts;
    market.tenderK = result.bonus;
    market.infl += 6;
    const auto& city = RegionOf(result.region).city;
    BizLog(Format("Тендер выигран: г. {0}, снижение {1}%, логистика +{2}% на 20 минут",
                  {city, Percent(cut), Percent(result.bonus)}));
    Notify(AppId::Biz, "Тендер выигран!",
           city + ": городские маршруты и госзаказ — логистика +" + Percent(result.bonus) + "% на 20 минут");
}

// One line of the history: when|region|won|cut %|bonus %|winner
void Remember(const TenderResult& result, float cut, const std::string& winner) {
    const std::vector<std::string> fields = {Engine::Strings::FromDouble(Now()),
                                             std::to_string(result.region),
                                             result.win ? "1" : "0",
                                             Percent(cut),
                                             Percent(result.bonus),
                                             Engine::Strings::Replace(winner, "|", "/")};
    S->tenderHist.insert(S->tenderHist.begin(), Engine::Strings::Join(fields, "|"));
    if (S->tenderHist.size() > HistoryLines) S->tenderHist.resize(HistoryLines);
}

// A trip belongs to the region where it began, a line to the one where its vehicle stands.
double PerMinute(const Car& car, int32_t region) {
    if (!OnTrip(car)) return CarRegion(car) == region ? static_cast<double>(LineIncome(car)) : 0;
    if (car.jobFrom != region) return 0;
    return static_cast<double>(car.jobPay) / std::max(1.0, (car.busyUntil - car.jobStart) / 60);
}

}  // namespace

Refusal TenderWhyNot(int32_t region) {
    if (S->bizForm < LimitedCompany) return "Тендеры — только для ООО";
    if (S->bizArrears > 0) return "Есть долги по взносам — к тендерам не допускают";
    const auto& market = RB(region);
    if (market.tenderUntil > Now()) return "Контракт уже действует";
    if (market.tenderNext > Now()) return "Следующие торги через " + Fmt::Timer(market.tenderNext - Now());
    return {};
}

int64_t TenderPrice(int32_t region) {
    return Data::RoundTo(static_cast<int64_t>(RegCoef(region) * 120'000), 1000);
}

float TenderChance(int32_t region) { return std::clamp(Share(RB(region)) * 1.5f + 0.08f, 0.05f, 0.9f); }

float TenderChanceAt(int32_t region, float cut) {
    return std::clamp(cut * 1.2f + TenderChance(region), 0.05f, 0.95f);
}

float TenderBonusAt(float cut) { return std::max(0.1f, 0.35f - 1.2f * cut); }

int64_t TenderLogisticsPerMin(int32_t region) {
    double sum = 0;
    for (auto& car : S->cars) sum += PerMinute(*car, region);
    return static_cast<int64_t>(sum / static_cast<double>(std::max(1.0f, TenderMult(region))));
}

List<Rival> TenderRivals(int32_t region) {
    auto rivals = RB(region).rivals;
    std::ranges::stable_sort(rivals, std::greater(), [](auto& rival) { return rival->strength; });
    if (rivals.size() > Bidders) rivals.resize(Bidders);
    if (rivals.empty())
        rivals.push_back(std::make_shared<Rival>(
            Rival{.name = "ИП Verazov · местный перевозчик", .strength = 8, .ava = 3}));
    return rivals;
}

Refusal TenderBidRun(int32_t region, float wished, TenderResult& result) {
    if (auto why = TenderWhyNot(region); !why.empty()) return why;
    const float cut = std::clamp(wished, 0.0f, MostCut);
    const int64_t deposit = TenderPrice(region);
    if (Spendable() < deposit) return "Недостаточно средств";
    RB(region).tenderNext = Now() + TenderPause;
    KeepOutcome();
    result = {.win = R.Sample() < static_cast<double>(TenderChanceAt(region, cut)),
              .bonus = TenderBonusAt(cut),
              .deposit = deposit,
              .region = region};
    // It lies there only until the envelopes are opened: no money of his moves, and none becomes clean.
    AddTxn("Обеспечение заявки на тендер", -deposit, false);
    AddTxn("Возврат обеспечения заявки", deposit, false);

    const auto rivals = TenderRivals(region);  // the strongest first
    result.bids.push_back(OwnBid(region, cut));
    for (auto& rival : rivals) result.bids.push_back(BidOf(*rival, rivals.front()->strength));
    auto& winner = Arrange(result.bids, result.win);
    winner.win = true;

    if (result.win)
        WinContract(result, cut);
    else
        BizLog("Тендер в г. " + RegionOf(region).city + " проигран: победил " + winner.name);
    Remember(result, cut, winner.name);
    MarkChanged();
    return {};
}

}  // namespace Game
