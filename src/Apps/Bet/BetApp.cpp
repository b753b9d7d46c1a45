/*
 * Draws the bookmaker's first two tabs and hands the third to Mine. Build picks the page by Tab;
 * Line and LiveTab both filter Game::S->matches through Matches and draw each result with
 * MatchCard. The sport picked in the filter is kept outside the pages, so both tabs share it and
 * it survives the refresh that a pick sets off.
 */
#include "Apps/Bet/BetApp.h"

#include <algorithm>

#include "Apps/Bet/Bets.h"
#include "Game/OfPlayer.h"
#include "Game/Time/GameClock.h"
#include "UI/Lux.h"
#include "UI/Phone.h"

using namespace Bets;

// The leading colons are needed: inside BetApp the name Theme finds the method, not the type.
const Theme BetApp::th = ::Theme::Make("#22C55E", "#0F3D22", "#04130A", "#060A07", "#111A14")
                             .Luxe(&LuxMetal::Emerald, "#0D1912", "#040805");

void BetApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#08140C", "#020403", {0.5f, 1, 0.6f, 0.09f}, {1, 1, 1, 0.04f}, Lux::Pattern::Diagonal,
              {0.6f, 1, 0.7f, 0.02f});
}

namespace {

constexpr size_t ShownResults = 8;
struct Choice {
    int32_t sport = -1;  // -1 = all
};
Game::OfPlayer<Choice> choice;

void SportFilter(Ui& ui) {
    // The segments start with "Все", one place ahead of the sports, hence the shift by one:
    // segment 0 stores -1, segment 1 stores sport 0.
    ui.Segments({"Все", "Футбол", "Хоккей", "Баскет"}, choice->sport + 1, [refresh = ui.Refresh](int picked) {
        choice->sport = picked - 1;
        refresh();
    });
}

// In the order of a time; -1 = of any sport
template <class Which>
List<Match> Matches(int32_t of, double Match::* time, Which which) {
    List<Match> found;
    std::ranges::copy_if(Game::S->matches, std::back_inserter(found),
                         [&](auto& match) { return (of < 0 || match->sport == of) && which(*match); });
    // Stable, so matches with the same time keep the order they have in the game's list.
    std::ranges::stable_sort(found, {}, [=](auto& match) { return (*match).*time; });
    return found;
}

void Line(Ui& ui) {
    Balance(ui);
    SportFilter(ui);
    // Counts live matches of every sport, whatever the filter says, and the button leads to tab 1,
    // the live one.
    if (const auto live =
            std::ranges::count_if(Game::S->matches, [](auto& match) { return Game::Live(*match); }))
        ui.Button("Сейчас идут матчи: " + std::to_string(live) + " — ставки по ходу игры",
                  [] { Phone::I->OpenTab(1); }, Btn::Glass, {.icon = Ic::Bolt, .h = 42, .textSize = 13});
    const auto coming = Matches(choice->sport, &Match::starts,
                                [](auto& match) { return !match.done && match.starts > Game::Now(); });
    if (coming.empty())
        return ui.Empty(Ic::Trophy, "Линия пуста", "Новые матчи появляются каждые полминуты.");
    ui.Section("Скоро начнутся");
    for (auto& match : coming) MatchCard(ui, match);
    ui.Sub(
        "Нажмите на матч — откроется экран с табло, статистикой и всеми рынками. Коэффициент фиксируется в "
        "момент ставки; маржа конторы ≈7%.",
        11);
}

void LiveTab(Ui& ui) {
    SportFilter(ui);
    const auto live = Matches(choice->sport, &Match::ends, [](auto& match) { return Game::Live(match); });
    ui.Section("Сейчас идут · " + std::to_string(live.size()));
    if (live.empty()) ui.Sub("Ни один матч не идёт. Загляните в «Линию» — ближайший начнётся скоро.");
    for (auto& match : live) MatchCard(ui, match);

    // Results ignore the filter too. They come sorted by their end, earliest first, so they must
    // be reversed before the cut, or the eight oldest would stay.
    auto over = Matches(-1, &Match::ends, [](auto& match) { return match.done; });
    if (over.empty()) return;
    ui.Section("Результаты");
    std::ranges::reverse(over);
    if (over.size() > ShownResults) over.resize(ShownResults);
    for (auto& match : over) MatchCard(ui, match);
}

}  // namespace

void BetApp::Build(Ui& ui) { Tab == 2 ? Mine(ui) : Tab == 1 ? LiveTab(ui) : Line(ui); }
