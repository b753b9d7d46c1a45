/*
 * Draws the tenders part of the page: the player's record, contracts in force, lots to bid for and
 * past results. Section sorts the company's cities once and passes the same lists to the figures
 * and the cards, so that they agree. All is read from the game's state while building; between
 * builds only the Live callbacks touch a label or a bar, and a countdown that runs out asks for a
 * rebuild. Times are seconds of Game::Now, and a press on an open lot leads on to TenderUi::Open.
 */
#include "Apps/Biz/Tenders.h"

#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Engine/Strings.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"

using namespace Engine;

using TenderUi::ChanceColor;

namespace {

constexpr size_t MostLots = 8, HistoryLines = 8, HistoryFields = 6;
// The full length of the bar in RunningContract; it has to match the length of a contract in the
// model.
constexpr double ContractLasts = 1200;  // seconds
// Stands in for the bonus of a market that has no positive tenderK.
constexpr float FullBonus = 0.35f;
constexpr Color Gold = U::Hex("#F7C948"), WonCard = U::Hex("#0F2A22");
constexpr const char* What = "Городские маршруты и госзаказ на логистику";

struct Lots {
    std::vector<int32_t> running, open;  // the first to end and the best chance first
};

// Each active city lands in exactly one list, by whether its contract ends later than now.
Lots LotsNow() {
    Lots lots;
    for (int32_t region : BizApp::ActiveRegions())
        (Game::RB(region).tenderUntil > Game::Now() ? lots.running : lots.open).push_back(region);
    std::ranges::stable_sort(lots.running, {}, [](int32_t region) { return Game::RB(region).tenderUntil; });
    // Compares pairs from the greatest down, so whether a bid is possible outweighs the chance: a
    // lot open to bids at 0.4 comes before a blocked one at 0.7.
    std::ranges::stable_sort(lots.open, std::greater(), [](int32_t region) {
        return std::pair(Game::TenderWhyNot(region).empty(), Game::TenderChance(region));
    });
    // Cut only after sorting, so the least promising lots fall away. The number in the heading of
    // open lots is therefore at most 8 too.
    if (lots.open.size() > MostLots) lots.open.resize(MostLots);
    return lots;
}

// Looks at all active cities, not just the lots listed, and skips those where a bid is refused.
// Zero means there is none, which Figures shows as a dash.
float BestChance() {
    float best = 0;
    for (int32_t region : BizApp::ActiveRegions())
        if (Game::TenderWhyNot(region).empty()) best = std::max(best, Game::TenderChance(region));
    return best;
}

void Figures(Ui& ui, const Lots& lots) {
    const auto& history = Game::S->tenderHist;
    // A line with fewer than three fields is no win, yet it still counts in the total that the
    // wins are set against.
    const auto wins = std::ranges::count_if(history, [](auto& line) {
        const auto fields = Strings::Split(line, "|");
        return fields.size() > 2 && fields[2] == "1";
    });
    const float best = BestChance();
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Trophy, "Побед",
              history.empty() ? "—" : std::to_string(wins) + " из " + std::to_string(history.size()), Gold);
    grid.Stat(Ic::Bolt, "Контрактов", std::to_string(lots.running.size()),
              lots.running.empty() ? ui.T.sub : BizApp::Green);
    grid.Stat(Ic::Percent, "Лучший шанс", best > 0 ? BizApp::Percent(best) : "—", ChanceColor(best));
}

void RunningContract(Ui& ui, int32_t region) {
    const auto& market = Game::RB(region);
    // Keeps the end time by value and works out the rest on each call. It stops at zero because
    // Live may still run once the contract is over.
    const auto left = [until = market.tenderUntil] { return std::max(0.0, until - Game::Now()); };
    // With 300 seconds left the bar stands at 300 / 1200 = 0.25.
    const auto part = [left] { return static_cast<float>(left() / ContractLasts); };
    Ui card = ui.In(ui.Card(14, 6, WonCard));
    card.Root->SetName("Contract" + std::to_string(region));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Trophy, Gold, 38, {.solid = true});
    row.TwoLine(Game::RegionOf(region).city, What, 14);
    row.Fixed("+" + TenderUi::Bonus(market), 16, BizApp::Green, 70, Align::MiddleRight, FontStyle::Bold);
    auto bar = card.Bar(part(), BizApp::Green, 6);
    auto line = card.W("", 12, U::Wt::Medium, ui.T.sub);
    card.Live(
        [=] {
            line->SetText("Доход логистики повышен ещё " + Fmt::Timer(left()));
            Ui::SetBar(bar, part());
        },
        0.5f);
}

void Chips(Ui& card, int32_t region) {
    const int64_t perMinute = Game::TenderLogisticsPerMin(region);
    Ui chips = card.In(card.Flow());
    chips.Chip("до +35% к логистике", BizApp::Green);
    chips.Chip("залог " + Fmt::Short(Game::TenderPrice(region)), card.T.sub);
    chips.Chip("соперников " + std::to_string(Game::TenderRivals(region).size()), BizApp::Red);
    // The estimate takes the full bonus: 0.35 of 20 minutes is 7 minutes of income, so 500 a
    // minute gives 3 500. The factor 7 must follow any change of FullBonus or of the contract's
    // length. With no income the chip says why instead.
    if (perMinute < 1)
        chips.Chip("нет техники в городе", BizApp::Amber);
    else
        chips.Chip("≈ +" + Fmt::Short(perMinute * 7) + " за контракт", BizApp::Green);  // 35% of 20 minutes
}

void OpenLot(Ui& ui, int32_t region) {
    const auto& market = Game::RB(region);
    const float chance = Game::TenderChance(region);
    Ui card = ui.In(ui.Card(14, 8));
    card.Root->SetName("Lot" + std::to_string(region));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Gavel, ui.T.accent, 40);
    row.TwoLine("Лот №" + std::to_string(TenderUi::LotNo(region)) + " · " + Game::RegionOf(region).city,
                std::string(What) + " · 20 минут", 14);
    row.Fixed(BizApp::Percent(chance), 18, ChanceColor(chance), 60, Align::MiddleRight, FontStyle::Bold);
    Chips(card, region);

    Ui against = card.In(card.Row(30, 6));
    for (auto& rival : Game::TenderRivals(region)) against.Avatar(rival->ava, BizApp::ShortName(*rival), 28);
    against.FlexText("против вас · доля рынка " + BizApp::Percent(Game::Share(market)), 12, ui.T.sub);
    card.Bar(chance, ChanceColor(chance), 6);

    // An empty reason gives a working button. Otherwise the reason becomes the label of a disabled
    // one, and if the next tender is still ahead, the countdown then writes over that label.
    const auto why = Game::TenderWhyNot(region);
    if (why.empty()) {
        card.Button("Участвовать в торгах", [region] { TenderUi::Open(region); },
                    {.icon = Ic::Gavel, .h = 42});
        return;
    }
    auto button = card.Button(why, {}, Btn::Glass, {.icon = Ic::Gavel, .enabled = false, .h = 42});
    if (market.tenderNext > Game::Now())
        TenderUi::CountDown(card, button, "Следующие торги через ", market.tenderNext);
}

void History(Ui& ui) {
    if (Game::S->tenderHist.empty()) return;
    ui.Section("История торгов");
    auto list = ui.List();
    size_t shown = 0;
    for (auto& line : Game::S->tenderHist) {
        // Counts before the line is checked, so a line skipped as too short still uses up one of
        // the eight places.
        if (shown++ == HistoryLines) return;
        // The fields in use are the time, the region, "1" for a win, the cut and the bonus in
        // percent, and the winner's name. The length check below is what makes reading fields[5]
        // possible.
        const auto fields = Strings::Split(line, "|");
        if (fields.size() < HistoryFields) continue;
        const bool won = fields[2] == "1";
        const auto& city = Game::RegionOf(static_cast<int32_t>(Strings::ToInt(fields[1]).value_or(0))).city;
        const auto cut = fields[3] == "0" ? std::string("без снижения") : "снижение " + fields[3] + "%";
        const double at = Strings::ToDouble(fields[0]).value_or(0);
        list.Item(won ? Ic::Trophy : Ic::Warn, won ? Gold : BizApp::Red,
                  city + (won ? " — победа" : " — победил " + Strings::Literal(fields[5])),
                  cut + (won ? " · логистика +" + fields[4] + "%" : " · залог вернулся"),
                  Fmt::Ago(Game::Now() - at), {});
    }
}

}  // namespace

namespace TenderUi {

// The bounds belong to the better colour: exactly 0.6 is green and exactly 0.35 amber.
Color ChanceColor(float chance) {
    return chance >= 0.6f ? BizApp::Green : chance >= 0.35f ? BizApp::Amber : BizApp::Red;
}

std::string Bonus(const RegionBiz& market) {
    return BizApp::Percent(market.tenderK > 0 ? market.tenderK : FullBonus);
}

// A new one after every bid, for that moves the time of the next.
int32_t LotNo(int32_t region) {
    // Region 3 with its next tender at 6000 gives 10 + 23 757 = 23 767, modulo 9000 is 5 767, so
    // lot 6767; ten minutes later it is 6768. Results stay within 1000 to 9999, and two cities may
    // share one, so it is a label and not a key. The product is 64-bit so that it cannot overflow.
    const auto number = static_cast<int64_t>(Game::RB(region).tenderNext / 600) + int64_t{region} * 7919;
    return static_cast<int32_t>(std::abs(number % 9000)) + 1000;
}

void CountDown(Ui& ui, Ref<Button> button, const std::string& text, double until) {
    if (!button) return;
    // Relies on the names of the objects inside a button; if those change, the label is no longer
    // found here.
    auto label = button->object().Find("Inner")->Find("Text")->Get<Text>();
    ui.Live(
        [=, refresh = ui.Refresh] {
            // Once the time is reached the page is rebuilt, and OpenLot then starts no new
            // countdown, as tenderNext is no longer ahead.
            if (until > Game::Now()) return label->SetText(text + Game::TimeLeft(until));
            if (refresh) refresh();
        },
        1);
}

void Section(Ui& ui) {
    const auto lots = LotsNow();
    ui.Section("Торги");
    Figures(ui, lots);
    ui.Sub(
        "Запечатанные заявки: компания предлагает снижение цены контракта. Глубже снижение — выше шанс, но контракт "
        "платит меньше. Комиссия смотрит на снижение и на вес компании в городе (доля рынка — офис, реклама, "
        "связи). Обеспечение возвращается всем участникам.",
        12);
    if (!lots.running.empty()) ui.Section("Контракты в силе");
    for (int32_t region : lots.running) RunningContract(ui, region);
    ui.Section("Открытые лоты · " + std::to_string(lots.open.size()));
    if (lots.open.empty())
        ui.Sub(
            "Во всех городах компании контракты уже действуют. Новые торги откроются, когда они закончатся.",
            12);
    for (int32_t region : lots.open) OpenLot(ui, region);
    History(ui);
}

}  // namespace TenderUi
