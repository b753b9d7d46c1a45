// The player's money on matches: the coupon, and his bets by match.
#include <algorithm>

#include "Apps/Bet/BetApp.h"
#include "Apps/Bet/Bets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Bets {
namespace {

void Mini(Ui& row, std::string_view label, int64_t sum, Color color) {
    auto tile = U::Img(row.Root, Black.WithAlpha(0.3f), 12, "Mini");
    // Zero width and equal flex divide the row evenly among the three tiles; a long sum shrinks
    // its text instead of widening its tile.
    U::LE(tile, {.h = 46, .w = 0, .flexW = 1, .minW = 0});
    auto value = U::TxtW(tile, Fmt::Short(sum), 15, color, Align::MiddleCenter, U::Wt::Bold);
    value->SetBestFit(10, 15);
    U::Stretch(value, 6, 5, 6, 20);
    U::Stretch(U::TxtW(tile, label, 10, White.WithAlpha(0.55f), Align::MiddleCenter, U::Wt::Medium), 4, 27, 4,
               5);
}

std::string Score(const Match& match) { return std::to_string(match.sh) + ":" + std::to_string(match.sa); }

// A finished match gives "2:1", a live one "2:1 · 57'", and one still to come only the time left,
// as it has no score yet.
std::string ShortStatus(const Match& match) {
    if (match.done) return Score(match);
    if (Game::Live(match)) return Score(match) + " · " + std::to_string(Game::Minute(match)) + "'";
    return Game::TimeLeft(match.starts);
}

void MatchHead(Ui& ui, const MatchPtr& match) {
    auto root = ui.Row(26, 8);
    Ui row = ui.In(root);
    Badge(root, *match, false, 22);
    Badge(root, *match, true, 22);
    auto teams = row.W(Teams(*match), 13, U::Wt::SemiBold, {}, Align::MiddleLeft);
    teams->SetBestFit(10, 13);
    U::LE(teams, {.w = 0, .flexW = 1, .minW = 0});
    auto status = row.W("", 12, U::Wt::Bold, Amber, Align::MiddleRight);
    U::LE(status, {.w = 90, .flexW = 0});
    // Status text and colour go together, as both change when a match starts or ends. It is called
    // once by hand so that the row isn't blank until the first Live pass.
    auto refresh = [=, sub = ui.T.sub] {
        status->SetText(ShortStatus(*match));
        status->SetColor(StatusColor(*match, sub));
    };
    refresh();
    row.Live(refresh, Often);
    U::Clickable(root, ShowMatch(ui, *match));
}

// Open ones first, then the newest
List<Bet> InOrder() {
    // A copy, because the list is sorted here and Mine later empties it; the game's own list must
    // keep its order and its bets.
    List<Bet> bets = Game::S->bets;
    std::ranges::stable_sort(bets, [](auto& a, auto& b) {
        // False sorts before true, which puts open bets first, and the negated time puts later
        // ones ahead. Open bets at 100 and 200 and a settled one at 300 come out as 200, 100, 300.
        return std::pair(a->settled, -a->time) < std::pair(b->settled, -b->time);
    });
    return bets;
}

}  // namespace

void Balance(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#14532D"), U::Hex("#04130A"), 16));
    Ui row = hero.In(hero.Row(44, 12));
    row.IconBadge(Ic::Wallet, Green, 40);
    row.TwoLine(Fmt::Rub(Game::S->account), "на счёте · макс. ставка " + Fmt::Short(Game::MaxStake()), 18,
                White, White.WithAlpha(0.65f));
    row.Chip("18+", Red);
    // The money in play is summed from the open bets at each build, while the won and lost totals
    // are kept by the game.
    int64_t open = 0;
    for (auto& bet : Game::S->bets)
        if (!bet->settled) open += bet->stake;
    Ui tiles = hero.In(hero.Row(46, 8));
    Mini(tiles, "В игре", open, Amber);
    Mini(tiles, "Выиграно", Game::S->betWon, Green);
    Mini(tiles, "Проиграно", Game::S->betLost, Red);
}

// Works from what was stored with the bet, odds and line included, so later changes of the match's
// odds don't alter the row.
void Row(ListUi& list, const Bet& bet, const MatchPtr& match) {
    const bool lost = bet.settled && !bet.won;
    const Color color = !bet.settled ? Amber : bet.won ? Green : Red;
    const auto title = (bet.live ? "LIVE · " : "") + Game::PickShort(bet.market, bet.pick, bet.line) +
                       " · кф " + Figure(bet.odds);
    // The pointer is tested first, since a match no longer listed comes as null; the row then goes
    // without a score.
    const bool started = match && (match->done || match->starts <= Game::Now());
    list.Item(!bet.settled ? Ic::Clock
              : bet.won    ? Ic::Check
                           : Ic::Cross,
              color, title, "ставка " + Fmt::Rub(bet.stake) + (started ? " · счёт " + Score(*match) : ""),
              lost ? "−" + Fmt::Short(bet.stake) : (bet.settled ? "+" : "") + Fmt::Short(Game::Payout(bet)),
              {}, color);
}

void Mine(Ui& ui) {
    Balance(ui);
    auto bets = InOrder();
    if (bets.empty())
        return ui.Empty(Ic::History, "Ставок нет",
                        "Выберите матч в «Линии» или «Лайве» и нажмите на коэффициент.");
    const auto settled = std::ranges::count(bets, true, [](auto& bet) { return bet->settled; }),
               won = std::ranges::count(bets, true, [](auto& bet) { return bet->won; });
    // Guards the division below, as open bets alone leave nothing settled. The percentage is cut
    // to a whole number: 3 of 7 gives 300 / 7 = 42.
    if (settled > 0)
        ui.Sub("Сыграло " + std::to_string(won) + " из " + std::to_string(settled) + " · " +
                   std::to_string(won * 100 / settled) + "%",
               12);
    // Each pass takes the match of the first remaining bet, draws all bets on it and removes them,
    // so the loop ends and each match gets one heading. As open bets lead the order, matches with
    // one come before those fully settled.
    while (!bets.empty()) {
        const int32_t id = bets.front()->match;
        const auto match = Game::ById(Game::S->matches, id);
        // MatchHead returns nothing, and both branches must have the same type, hence the cast.
        match ? MatchHead(ui, match) : static_cast<void>(ui.Caption("Матч завершён"));
        auto list = ui.List();
        for (auto& bet : bets)
            if (bet->match == id) Row(list, *bet, match);
        std::erase_if(bets, [id](auto& bet) { return bet->match == id; });
    }
}

// Why no bet is taken on it now, or nothing
static std::string Closed(const Match& match, int32_t market, int32_t pick) {
    // The match as a whole is asked first, then the single pick, whose odds of 1 or less mean it
    // is closed. An empty string means that a bet can be taken, and both callers test for that.
    if (!Game::BetsOpen(match)) return "Приём ставок закрыт";
    return Game::OddsFor(match, market, pick) <= 1 ? "Линия на этот исход закрыта" : "";
}

// The odds go on changing while he types.
static std::string PossibleWin(const Match& match, int32_t market, int32_t pick, int64_t stake) {
    // The pick may close while the sheet is open, so the reason then replaces the sum.
    if (auto why = Closed(match, market, pick); !why.empty()) return why;
    const float odds = Game::OddsFor(match, market, pick);
    return "Сейчас кф " + Figure(odds) + " · возможный выигрыш " + Fmt::Rub(Game::Payout(odds, stake));
}

void Slip(const MatchPtr& match, int32_t market, int32_t pick) {
    // A closed pick ends in a toast, before any sheet opens. Its tile can still be tapped, as
    // OddsRow keeps closed tiles clickable.
    if (auto why = Closed(*match, market, pick); !why.empty()) return Phone::I->Toast(why, true);
    const auto hint = Teams(*match) + "\n" + Game::PickName(*match, market, pick) + " · кф " +
                      Figure(Game::OddsFor(*match, market, pick)) + " · макс. " +
                      Fmt::Short(Game::MaxStake());
    Widgets::AmountSheet(
        Game::Live(*match) ? "Купон · LIVE" : "Купон", hint,
        std::min(Game::MaxStake(), std::max<int64_t>(0, Game::S->account)), 100,
        [=](int64_t stake) {
            // Read before the bet is placed, so the message tells the odds of that moment. The
            // hint's odds date from the opening of the sheet and may have changed since.
            const float now = Game::OddsFor(*match, market, pick);
            const auto why = Game::PlaceBet(*match, market, pick, stake);
            // An empty reason means the bet was taken, and only then does the sound play. Res gets
            // the reason along with the message for success.
            if (why.empty()) Sfx::Cash();
            Phone::I->Res(why, "Ставка принята · кф " + Figure(now) + " · возможный выигрыш " +
                                   Fmt::Rub(Game::Payout(now, stake)));
        },
        &BetApp::th, "", [=](int64_t stake) { return PossibleWin(*match, market, pick, stake); });
}

}  // namespace Bets
