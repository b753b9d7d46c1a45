// The page of a match: its board, what the bookmaker thinks, statistics, all markets, the goals.
#include <algorithm>
#include <array>

#include "Apps/Bet/Bets.h"
#include "Engine/Strings.h"
#include "Game/Chance/Sports.h"
#include "Game/Fmt.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

using namespace Engine;

namespace Bets {
namespace {

constexpr Color DrawColor = U::Hex("#64748B");

// The done flag counts by itself, so a finished match is started whatever its start time says.
bool Started(const Match& match) { return match.done || match.starts <= Game::Now(); }
// Goes by whether the sport knows draws. MatchPage uses it to decide on statistics and the
// timeline.
bool HasGoals(const Match& match) { return Game::SportOf(match).draws; }
// The left side's part of the sum: 3 and 1 give 0.75. Nothing on either side gives an even half
// instead of a division by zero.
float Share(int32_t left, int32_t right) {
    return left + right == 0 ? 0.5f : static_cast<float>(left) / static_cast<float>(left + right);
}

// Both sides take equal flex around the fixed middle column of the board, which keeps the score
// centred whatever the length of the names.
void Side(Ui& row, const Match& match, bool away) {
    auto column = row.Group();
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui side = row.In(column);
    Ui face = side.In(side.Row(52, 0, Align::MiddleCenter));
    Badge(face.Root, match, away, 52);
    auto name = side.W(away ? Game::AwayTeam(match) : Game::HomeTeam(match), 13, U::Wt::SemiBold, White,
                       Align::MiddleCenter);
    name->SetBestFit(10, 13);
    U::LE(name, {.h = 34});
}

void Board(Ui& ui, const MatchPtr& match) {
    Ui hero =
        ui.In(ui.Hero(Lerp(TeamColor(match->sport, match->home), Black, 0.6f), U::Hex("#04130A"), 16, 8));
    hero.W(League(*match), 12, U::Wt::SemiBold, White.WithAlpha(0.7f), Align::MiddleCenter);
    Ui row = hero.In(hero.Row(96, 8, Align::MiddleCenter));
    Side(row, *match, false);
    auto middle = row.Group(4);
    U::LE(middle, {.w = 110, .flexW = 0});
    Ui centre = row.In(middle);
    auto score = centre.W("", 36, U::Wt::Bold, White, Align::MiddleCenter);
    auto status = centre.W("", 13, U::Wt::Bold, Amber, Align::MiddleCenter);
    Side(row, *match, true);
    auto bar = hero.Bar(Game::Progress(*match), Red, 5);

    // Score, status and bar are rewritten in place, so the board isn't rebuilt while the match
    // goes on. A score of 0:0 before the start would look like play, hence the dashes.
    auto refresh = [=] {
        score->SetText(Started(*match) ? std::to_string(match->sh) + " : " + std::to_string(match->sa)
                                       : "— : —");
        status->SetText(Status(*match));
        status->SetColor(StatusColor(*match, White.WithAlpha(0.6f)));
        Ui::SetBar(bar, Game::Progress(*match));
    };
    refresh();
    hero.Live(refresh, Often);
}

void ChanceBar(Ui& ui, const MatchPtr& match) {
    Ui card = ui.In(ui.Card(14, 6));
    card.W("ШАНСЫ ПО МНЕНИЮ КОНТОРЫ", 11, U::Wt::SemiBold, ui.T.sub);
    auto row = card.Row(20, 2);
    struct Piece {
        Ref<Image> bar;
        Ref<Text> label;
    };
    // Home, draw, away: the same order as the colours here and the chances in the refresh, since
    // all three are read by one index.
    std::array<Piece, 3> pieces;
    const Color colors[] = {TeamColor(match->sport, match->home), DrawColor,
                            TeamColor(match->sport, match->away)};
    for (size_t i = 0; i < pieces.size(); i++) {
        auto bar = U::Img(row, colors[i], 4, "Chance");
        auto label = U::TxtW(bar, "", 11, White, Align::MiddleCenter, U::Wt::Bold);
        U::Stretch(label);
        pieces[i] = {bar, label};
    }
    auto refresh = [=] {
        const auto now = Game::Probs(*match);
        const float chances[] = {now.home, now.draw, now.away};
        for (size_t i = 0; i < pieces.size(); i++) {
            const float p = chances[i];
            // Each bar's width follows its chance. At 0.5% or less it is hidden, which also covers
            // a sport without draws, and a label appears only from 10%, where there is room for
            // it. Chances of 0.62, 0.30 and 0.08 give three bars, the last without text.
            const bool seen = p > 0.005f;
            pieces[i].bar->object().SetActive(seen);
            U::LE(pieces[i].bar,
                  {.h = 20, .w = 0, .flexW = std::max(p, 0.0001f), .minW = seen ? 10.0f : 0.0f});
            pieces[i].label->SetText(p >= 0.1f ? Fmt::Pct(p * 100) : "");
        }
    };
    refresh();
    card.Live(refresh, 1);
}

// Two values with a bar between them: who has more of it
struct StatValue {
    std::string left, right;
    // The part that belongs to the left value, from 0 to 1.
    float share;
};
// Takes a function and not a value, because the figures are asked for again at each refresh. The
// match itself is needed only for the team colours while the line is built, so value must hold its
// own pointer to it.
void StatLine(Ui& card, const Match& match, std::string_view name, std::function<StatValue()> value) {
    Ui row = card.In(card.Row(18, 8));
    auto number = [&](Align align) {
        auto text = row.W("", 13, U::Wt::Bold, White, align);
        U::LE(text, {.w = 44, .flexW = 0});
        return text;
    };
    auto left = number(Align::MiddleLeft);
    auto what = row.W(name, 12, U::Wt::Medium, card.T.sub, Align::MiddleCenter);
    U::LE(what, {.w = 0, .flexW = 1, .minW = 0});
    auto right = number(Align::MiddleRight);
    auto bars = card.Row(6, 2);
    auto home = U::Img(bars, TeamColor(match.sport, match.home), 3, "Home"),
         away = U::Img(bars, TeamColor(match.sport, match.away), 3, "Away");
    auto refresh = [=, value = std::move(value)] {
        const auto now = value();
        left->SetText(now.left);
        right->SetText(now.right);
        // Keeps a sliver of the weaker side in view: shots of 5 and 0 give a share of 1, drawn as
        // 0.98 against 0.02.
        const float share = std::clamp(now.share, 0.02f, 0.98f);
        U::LE(home, {.h = 6, .w = 0, .flexW = share, .minW = 0});
        U::LE(away, {.h = 6, .w = 0, .flexW = 1 - share, .minW = 0});
    };
    refresh();
    card.Live(refresh, Often);
}

void Statistics(Ui& ui, const MatchPtr& match) {
    Ui card = ui.In(ui.Card(14, 6));
    card.W("СТАТИСТИКА", 11, U::Wt::SemiBold, ui.T.sub);
    StatLine(card, *match, "Владение", [=] {
        // Possession is stored for the home team only, and the away figure is the rest: 0.58 shows
        // 58% and 42%.
        return StatValue{Fmt::Pct(match->poss * 100), Fmt::Pct((1 - match->poss) * 100), match->poss};
    });
    StatLine(card, *match, "Удары", [=] {
        return StatValue{std::to_string(match->shotsH), std::to_string(match->shotsA),
                         Share(match->shotsH, match->shotsA)};
    });
    StatLine(card, *match, match->sport == Game::Football ? "Голы" : "Шайбы", [=] {
        return StatValue{std::to_string(match->sh), std::to_string(match->sa), Share(match->sh, match->sa)};
    });
}

void AllMarkets(Ui& ui, const MatchPtr& match) {
    ui.Section(Game::Live(*match) ? "Ставки по ходу матча" : "Рынки");
    if (Game::Live(*match))
        ui.Sub(
            "Коэффициенты меняются вместе со счётом и временем. Приём ставок закрывается за несколько минут "
            "до конца.",
            11);
    std::vector<Refresh> rows;
    const auto chances = Game::Probs(*match);
    for (int32_t market = 0; market < static_cast<int32_t>(Game::Markets().size()); market++) {
        // The first pick speaks for the market: without a probability there, caption and row are
        // both left out.
        if (!Game::PickProb(*match, market, 0, chances)) continue;
        ui.Caption(Game::Markets()[static_cast<size_t>(market)] +
                   (market == Game::Total ? " " + Game::LineOf(match->line) : ""));
        // Only rows that can be refreshed are collected. A single Live below then runs them all,
        // so every market on the page changes in the same pass.
        if (auto refresh = OddsRow(ui, match, market, 50)) rows.push_back(std::move(refresh));
    }
    ui.Live([rows] { std::ranges::for_each(rows, [](auto& refresh) { refresh(); }); }, Often);
}

void Goals(Ui& ui, const Match& match) {
    const auto goals = Game::Events(match);
    if (goals.empty()) {
        ui.Sub(match.done ? "Матч прошёл без голов." : "Пока без голов…", 12);
        return;
    }
    const bool football = match.sport == Game::Football;
    auto list = ui.List();
    // Goes through the events backwards, which puts the last one on top.
    for (auto goal = goals.rbegin(); goal != goals.rend(); ++goal)
        list.Item(
            football ? Ic::Globe : Ic::Shield, TeamColor(match.sport, goal->away ? match.away : match.home),
            (football ? "Гол! " : "Шайба! ") + (goal->away ? Game::AwayTeam(match) : Game::HomeTeam(match)),
            "счёт " + goal->score, std::to_string(goal->minute) + "'", {});
}

void Timeline(Ui& ui, const MatchPtr& match) {
    ui.Section("Хронология");
    Ui box = ui.In(ui.Group());
    Goals(box, *match);
    // What the list was last drawn from. The done flag belongs to it as well as the count: a match
    // ending without goals changes the text though no goal was added. It is shared so that the
    // refresh can alter it from one run to the next.
    auto known = std::make_shared<std::pair<size_t, bool>>(Game::Events(*match).size(), match->done);
    ui.Live(
        [=] {
            const std::pair now{Game::Events(*match).size(), match->done};
            // Most passes end here. Rebuilding only on a change avoids clearing and drawing the
            // list every half second.
            if (!box.Root || *known == now) return;
            *known = now;
            U::Clear(box.Root);
            // The captured box is const inside the lambda, and Goals needs a Ui it may change, so
            // it gets a copy that draws under the same root.
            Ui again = box;
            Goals(again, *match);
        },
        Often);
}

void OwnBets(Ui& ui, const MatchPtr& match) {
    List<Bet> own;
    std::ranges::copy_if(Game::S->bets, std::back_inserter(own),
                         [&](auto& bet) { return bet->match == match->id; });
    // Without bets on this match not even the heading appears. Otherwise the newest come first.
    if (own.empty()) return;
    std::ranges::stable_sort(own, std::greater{}, [](auto& bet) { return bet->time; });
    ui.Section("Мои ставки на матч");
    auto list = ui.List();
    for (auto& bet : own) Row(list, *bet, match);
}

}  // namespace

void MatchPage(Ui& ui, int32_t id) {
    // The page is opened by id, so the match may already have left the list; then only a note is
    // shown. Otherwise this pointer is copied into the refreshes, which keeps the match alive for
    // them.
    const auto match = Game::ById(Game::S->matches, id);
    if (!match)
        return ui.Empty(Ic::Trophy, "Матч завершён",
                        "Он уже убран из линии. Результат — во вкладке «Мои ставки».");
    Board(ui, match);
    ChanceBar(ui, match);
    // Asked once for both blocks, so statistics and timeline appear together or not at all.
    // Markets are offered only while the match isn't done.
    const bool goals = HasGoals(*match) && Started(*match);
    if (goals) Statistics(ui, match);
    if (!match->done) AllMarkets(ui, match);
    if (goals) Timeline(ui, match);
    OwnBets(ui, match);
}

}  // namespace Bets
