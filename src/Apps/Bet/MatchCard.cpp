// A match in a list, and the odds on it.
#include <array>

#include "Apps/Bet/Bets.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

using namespace Engine;

namespace Bets {
namespace {

// TeamColor works out a place in this table from team and sport, so reordering it recolours the
// teams.
constexpr std::array TeamColors = {U::Hex("#EF4444"), U::Hex("#3B82F6"), U::Hex("#22C55E"),
                                   U::Hex("#F59E0B"), U::Hex("#A855F7"), U::Hex("#06B6D4"),
                                   U::Hex("#E11D48"), U::Hex("#84CC16"), U::Hex("#F97316"),
                                   U::Hex("#0EA5E9"), U::Hex("#EAB308"), U::Hex("#14B8A6")};
constexpr std::array SportIcons = {Ic::Globe, Ic::Shield, Ic::Trophy};

// Takes the first letters of the first two words, with a hyphen parting words as a space does:
// "Север-Юг" gives "СЮ". A name of one word gives its first two letters, "Спартак" becoming "СП".
// Empty pieces from doubled spaces aren't counted as words.
std::string Initials(const std::string& name) {
    std::string letters;
    int words = 0;
    for (auto& word : Strings::Split(Strings::Replace(name, "-", " "), " "))
        if (!word.empty() && words++ < 2) letters += Strings::Part(word, 0, 1);
    return Strings::Upper(words > 1 ? letters : Strings::Part(name, 0, 2));
}

// One odds tile, and what it showed last: a change is told by its colour.
struct Tile {
    int32_t pick;
    Ref<Graphic> back;
    Ref<Text> text;
    // The last open odds, or 0 while none have been shown.
    float shown = 0;
};

// Odds of 1 or less stand for a closed pick: a dash on a dimmed tile. The last open odds are then
// kept, so a reopened pick is compared with what it showed before closing.
void ShowOdds(Tile& tile, float odds, Color closed) {
    constexpr float Change = 0.005f;
    // The first showing has nothing to compare with and stays white. Going from 1.87 to 1.95 gives
    // 0.08, above the threshold, so the text turns green; the next call with the same odds turns
    // it white again. As each call moves the base, a drift of less than 0.005 per call never shows
    // a colour.
    const float change = tile.shown > 0 ? odds - tile.shown : 0;
    tile.text->SetText(odds > 1 ? Figure(odds) : "—");
    tile.text->SetColor(odds <= 1 ? closed : change > Change ? Green : change < -Change ? Red : White);
    tile.back->SetColor(odds > 1 ? OddBg : OddBg.WithAlpha(0.5f));
    if (odds > 1) tile.shown = odds;
}

struct TeamRow {
    Ref<Text> score;
};
// The score is left blank and handed back, for the card's refresh to fill and colour.
TeamRow Team(Ui& card, const Match& match, bool away) {
    Ui row = card.In(card.Row(30));
    Badge(row.Root, match, away, 28);
    auto name = row.W(away ? Game::AwayTeam(match) : Game::HomeTeam(match), 15, U::Wt::SemiBold, {},
                      Align::MiddleLeft);
    U::LE(name, {.w = 0, .flexW = 1, .minW = 0});
    auto score = row.W("", 18, U::Wt::Bold, White, Align::MiddleRight);
    U::LE(score, {.w = 50, .flexW = 0});
    return {score};
}

}  // namespace

std::string Figure(float odds) { return Fmt::Rating(odds); }

Color TeamColor(int32_t sport, int32_t team) {
    // Since 5 and 12 share no divisor, twelve teams in a row within one sport get twelve different
    // colours. Sport 1, team 4 gives 20 + 3 = 23, and 23 % 12 = 11, the last colour.
    return TeamColors[static_cast<size_t>(team * 5 + sport * 3) % TeamColors.size()];
}

void Badge(ObjectArg parent, const Match& match, bool away, float size) {
    const Color color = TeamColor(match.sport, away ? match.away : match.home);
    auto disc = U::Sprite(parent, Art::CircleGradient(Lerp(color, White, 0.2f), Lerp(color, Black, 0.45f)),
                          {}, "Badge");
    // No flex and a minimum equal to the size keep the disc from being stretched or squeezed by
    // its row.
    U::LE(disc, {.h = size, .w = size, .flexW = 0, .minW = size});
    Ui::Border(disc, size / 2, 0.3f);
    U::Stretch(U::TxtW(disc, Initials(away ? Game::AwayTeam(match) : Game::HomeTeam(match)),
                       static_cast<int>(0.36f * size), White, Align::MiddleCenter, U::Wt::Bold));
}

std::string League(const Match& match) {
    return Data::At(Game::Sports(), match.sport) + " · " + Data::At(Game::Leagues(), match.sport);
}

std::string Status(const Match& match) {
    // Done is tested first, then live, so what remains is a match still waiting for its start.
    if (match.done) return "Завершён";
    if (Game::Live(match)) return "LIVE " + std::to_string(Game::Minute(match)) + "'";
    return "через " + Game::TimeLeft(match.starts);
}

// The caller gives the colour for a finished match, as it depends on the background the text
// stands on.
Color StatusColor(const Match& match, Color over) {
    return match.done ? over : Game::Live(match) ? Red : Amber;
}

std::string Teams(const Match& match) { return Game::HomeTeam(match) + " — " + Game::AwayTeam(match); }

Action ShowMatch(const Ui& page, const Match& match) {
    // Only the id is kept, and MatchPage looks the match up when it opens. A match dropped from
    // the list in the meantime is thus met there and not through a dangling reference. The title
    // is fixed when the action is made.
    return [page, title = Teams(match), id = match.id] {
        page.Push(title, [id](Ui& ui) { MatchPage(ui, id); });
    };
}

Refresh OddsRow(Ui& ui, const MatchPtr& match, int32_t market, float height) {
    if (match->done) return {};
    const auto chances = Game::Probs(*match);
    // Shared, because the refresh is copied about as an action while every copy must go on from
    // the same last shown odds.
    auto tiles = std::make_shared<std::vector<Tile>>();
    ObjectRef row;
    for (int32_t pick = 0; pick < 3; pick++) {
        // A pick without probability gets no tile. The row is made with the first tile, so a
        // market without any leaves no empty row behind, and the caller gets an empty Refresh.
        if (!Game::PickProb(*match, market, pick, chances)) continue;
        if (!row) row = ui.Row(height, 8, Align::MiddleCenter, true);
        auto tile = U::Img(row, OddBg, 12, "Odds");
        U::LE(tile, {.h = height, .w = 0, .flexW = 1, .minW = 0});
        Ui::Border(tile, 12, 0.1f);
        auto label = U::TxtW(tile, Game::PickShort(market, pick, match->line), 11, ui.T.sub,
                             Align::MiddleCenter, U::Wt::Medium);
        label->SetBestFit(8, 11);
        U::Stretch(label, 4, 6, 4, height / 2 + 1);
        auto odds = U::TxtW(tile, "", 17, Green, Align::MiddleCenter, U::Wt::Bold);
        U::Stretch(odds, 4, height / 2 - 3, 4, 4);
        U::Clickable(tile, [=] { Slip(match, market, pick); });
        tiles->push_back({pick, tile, odds});
    }
    if (tiles->empty()) return {};
    // Works on the tiles chosen above and never adds or removes one. When bets are closed it
    // passes 0 as the odds, which ShowOdds draws as a dash. It does nothing once the row is gone.
    Refresh refresh = [=, row = row, closed = ui.T.sub2] {
        if (!row) return;
        const bool open = Game::BetsOpen(*match);
        const auto now = Game::Probs(*match);
        for (auto& tile : *tiles)
            ShowOdds(tile, open ? Game::OddsFor(*match, market, tile.pick, now) : 0, closed);
    };
    refresh();
    return refresh;
}

void MatchCard(Ui& ui, const MatchPtr& match) {
    auto root = ui.Card(14, 8);
    Ui card = ui.In(root);
    Ui top = card.In(card.Row(18, 6));
    top.Icon(Icons::Get(Data::At(SportIcons, match->sport)), 13, ui.T.sub);
    top.FlexText(League(*match), 12, ui.T.sub);
    auto status = top.W("", 12, U::Wt::Bold, Amber, Align::MiddleRight);
    U::LE(status, {.w = 120, .flexW = 0});
    const auto home = Team(card, *match, false), away = Team(card, *match, true);
    auto bar = card.Bar(Game::Progress(*match), Red, 4);
    const auto odds = OddsRow(card, match, Game::Outcome, 46);

    // Runs once at build and then every Often seconds. It holds the match by shared pointer, so
    // the match lives as long as the card needs it.
    auto refresh = [=, sub = ui.T.sub] {
        status->SetText(Status(*match));
        status->SetColor(StatusColor(*match, sub));
        bar->Parent()->SetActive(Game::Live(*match));
        Ui::SetBar(bar, Game::Progress(*match));
        // Empty when OddsRow found nothing to offer.
        if (odds) odds();
        // The scores stay blank until the start. After the end the winner's score turns green and
        // the other grey: 2:1 gives green and grey, a draw grey on both sides.
        if (match->starts > Game::Now() && !match->done) return;
        home.score->SetText(std::to_string(match->sh));
        away.score->SetText(std::to_string(match->sa));
        if (!match->done) return;
        home.score->SetColor(match->sh > match->sa ? Green : sub);
        away.score->SetColor(match->sa > match->sh ? Green : sub);
    };
    refresh();
    card.Live(refresh, Often);
    U::Clickable(root, ShowMatch(ui, *match));
}

}  // namespace Bets
