/*
 * Builds the page for drawing number plates, from the stage with the drum down to the log of
 * recent draws. The stage, the button and the quick actions are built first by their own methods;
 * the figures, the odds and the log follow from the player's record. The log is parsed once per
 * build and shared by the parts that need it. Any roll still in progress has to be forgotten
 * before the rest is drawn.
 */
#include "Apps/Plates/PlatesApp.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Dashboard.h"

using namespace Engine;

// The second accent is set after Make, so the theme is prepared in a function and then stored as a
// constant.
static ::Theme Colors() {
    auto theme = ::Theme::Make("#FF9F0A", "#3A1A05", "#000000", "#000000", "#1C1C1E");
    theme.accent2 = U::Hex("#FFB340");
    return theme;
}
const Theme PlatesApp::th = Colors();
const Color PlatesApp::Orange = U::Hex("#FF9F0A"), PlatesApp::Rose = U::Hex("#FF375F");

namespace {

constexpr size_t MostDrawn = 8;  // of the log
// The chance that fills a bar completely. Bars are drawn against 70 and not 100, so a chance of 35
// fills half of one.
constexpr float FullBar = 70;    // percent

struct Drawn {
    std::string num, reg;
    int32_t score = 0;
    int32_t Tier() const { return Plates::Tier(score); }
};

// The newest first
std::vector<Drawn> SpinLog() {
    std::vector<Drawn> log;
    for (auto& line : Game::S->spinLog) {
        // A line holds the number and the region with a space between them. A line without both
        // parts is skipped, and the score is worked out here from the two.
        const auto parts = Strings::Split(line, " ");
        if (parts.size() > 1) log.push_back({parts[0], parts[1], Plates::Score(parts[0], parts[1])});
    }
    return log;
}

std::string TierName(int32_t tier) { return Data::At(Plates::TierNames(), tier); }

void Figures(Ui& ui, const std::vector<Drawn>& log) {
    // Among equal scores the first one wins, which is the newest draw. An empty log gives end(),
    // so best may be read only where none is false.
    const auto best = std::ranges::max_element(log, {}, &Drawn::score);
    const bool none = best == log.end();
    Kit::Kpis(
        ui,
        {{Fmt::Plural(Game::S->plateSpins, "крутка", "крутки", "круток"), std::to_string(Game::S->plateSpins),
          PlatesApp::Orange},
         {"в резерве", std::to_string(Game::S->plates.size()) + "/" + std::to_string(Game::PlateReserveMax),
          U::Hex("#64D2FF")},
         {"лучший", none ? "—" : TierName(best->Tier()), none ? ui.T.sub : Plates::TierColor(best->Tier())}});
}

std::string Percent(float chance) {
    // Small chances keep two decimals, larger ones a single one. Below 10 a whole number also gets
    // ",0", so 5 reads "5,0%" while 12 stays "12%".
    auto text = Fmt::UpTo(chance, chance < 10 ? 2 : 1);
    if (chance < 10 && !Strings::Contains(text, ",")) text += ",0";
    return text + "%";
}

void Chances(Ui& ui) {
    Kit::Head(ui, "Шансы", ui.T.accent);
    Ui card = ui.In(ui.Card());
    const auto& odds = Game::SpinOdds();
    // From the rarest tier down to the plainest. The tier is also the index into the odds, so the
    // table needs an entry for each of 0 to 4.
    for (int32_t tier = 4; tier >= 0; tier--) {
        const auto color = Plates::TierColor(tier);
        const float chance = odds[static_cast<size_t>(tier)];
        Ui row = card.In(card.Row(22));
        U::LE(U::Img(row.Root, color, 5, "Dot"), {.h = 10, .w = 10, .flexW = 0});
        row.FlexText(TierName(tier));
        row.Fixed(Percent(chance), 15, color, 64, Align::MiddleRight, FontStyle::Bold);
        Kit::Bar(card, chance / FullBar, color, 4);
    }
    card.W("Номер любого региона после фильтра ГИБДД. Иногда выпадают «золотые» — вида А777АА.", 12,
           U::Wt::Regular, ui.T.sub);
}

void LastDrawn(Ui& ui, const std::vector<Drawn>& log) {
    if (log.empty()) return;
    Kit::Head(ui, "Последние выбивы", ui.T.accent);
    Ui card = ui.In(ui.Card(14, 8));
    for (size_t i = 0; i < std::min(log.size(), MostDrawn); i++) {
        auto& drawn = log[i];
        Ui row = card.In(card.Row(40));
        row.Plate(drawn.num, drawn.reg, 150, 0, false);
        row.FlexText(TierName(drawn.Tier()), 14, Plates::TierColor(drawn.Tier()), FontStyle::Bold);
        row.Fixed(Fmt::Short(Plates::Value(drawn.num, drawn.reg)), 14, ui.T.text, 90, Align::MiddleRight,
                  FontStyle::Bold);
    }
}

}  // namespace

void PlatesApp::Build(Ui& ui) {
    // This comes first because SpinButton paints itself by the rolling flag. A flag left over from
    // the old page would show a drum turning that no longer exists.
    ForgetRoll();
    Stage(ui);
    SpinButton(ui);
    QuickActions(ui);
    const auto log = SpinLog();
    Figures(ui, log);
    Chances(ui);
    LastDrawn(ui, log);
}
