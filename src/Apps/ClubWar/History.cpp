// Past battles, and the clubs that have won most of them.
#include <algorithm>
#include <cmath>

#include "Apps/ClubWar/ClubWarApp.h"
#include "Core/Art.h"
#include "Game/Fmt.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/MoscowTime.h"

using namespace Engine;

namespace {

using App = ClubWarApp;

// A result stores its two clubs as parallel fields, and this gathers one half into the type that
// the drawing helpers take. Each choice must go by the same flag, or the logo of one club would
// end up beside the score of the other.
NWarSide SideOf(const NWarResult& r, bool first) {
    NWarSide side;
    side.club = first ? r.a : r.b;
    side.name = App::NameOnly(first ? r.aName : r.bName);
    side.tag = first ? r.aTag : r.bTag;
    side.color = first ? r.aColor : r.bColor;
    side.logo = first ? r.aLogo : r.bLogo;
    side.score = first ? r.scoreA : r.scoreB;
    side.defender = first ? r.aDef : r.bDef;
    return side;
}

// Who has won most ------------------------------------------------------------------------------------------

struct Conqueror {
    // Taken from the first battle in the list that the club won. Its score and defender flag
    // belong to that battle and are no totals; the card uses the name, the logo and the colour.
    NWarSide club;
    int64_t wins = 0;
};
// One pass over the battles, with a search among the clubs found so far. Winners x, y, none, y
// give y with 2 and x with 1; the draw is left out.
std::vector<Conqueror> Conquerors(const std::vector<NWarResult>& history) {
    std::vector<Conqueror> all;
    for (auto& battle : history) {
        if (battle.winner.empty()) continue;
        auto known = std::ranges::find(all, battle.winner, [](auto& c) { return c.club.club; });
        if (known == all.end()) {
            // The side supplies the looks, while the id and the name are then set from the winner
            // fields of the battle, so the search above finds the club again next time.
            auto club = SideOf(battle, battle.winner == battle.a);
            club.club = battle.winner;
            club.name = App::NameOnly(battle.winnerName);
            // Goes in with 0, as the line after the branch counts this battle for new and known
            // clubs alike. insert returns the place of the new entry, which stays valid for that.
            known = all.insert(all.end(), {club, 0});
        }
        known->wins++;
    }
    // Stable, so clubs with equal wins keep the order in which they first turned up as winners.
    std::ranges::stable_sort(all, std::greater(), &Conqueror::wins);
    return all;
}

void ConquerorCard(ObjectArg row, const Conqueror& conqueror, bool best) {
    const Color color = App::Col(conqueror.club.color);
    auto card =
        App::GradientBox(row, Lerp(color, Black, 0.65f), App::Panel2, 18, best ? 0.3f : 0.1f, "Conqueror");
    U::LE(card, 96, -1, 1);
    auto logo = U::Place(App::Logo(card, conqueror.club, 38, color), 0.5f, 1, 0, -10, 38, 38);
    // Hung on the corner of the logo and not on the card, so it stays with the logo if that is
    // moved.
    if (best) U::Place(App::IconCircle(logo, Ic::Trophy, App::Gold, 18), 1, 1, 7, 5, 18, 18);
    auto name =
        Ellipsis::Line(card, App::Esc(conqueror.club.name), 11, White, U::Wt::SemiBold, Align::MiddleCenter);
    name->SetBestFit(8, 11);
    U::TopStrip(name, 50, 18, 6, 6);
    const auto wins =
        std::to_string(conqueror.wins) + " " + Fmt::Plural(conqueror.wins, "победа", "победы", "побед");
    U::BottomStrip(U::TxtW(card, wins, 11, best ? App::Gold : App::Dim, Align::MiddleCenter, U::Wt::Bold), 8,
                   16);
}

// One battle ------------------------------------------------------------------------------------------------

enum class Fate { Won, Lost, Drew };

// Both clubs use this one drawing: right moves the block to the other edge and flips the sign of
// its inset. A draw gets the weak light of a loser, but without the fading.
void Side(ObjectArg card, const NWarSide& side, Color color, bool right, Fate fate) {
    const float light = fate == Fate::Won ? 0.55f : 0.25f;
    auto block = U::Place(U::New(right ? "B" : "A", card), right ? 1 : 0, 1, right ? -12 : 12, -38, 104, 82);
    // The group fades the whole block at once, logo, badge and name included.
    if (fate == Fate::Lost) block->GetOrAdd<Group>()->SetAlpha(0.5f);
    U::Place(U::Sprite(block, Art::Glow(), color.WithAlpha(light), "Glow", false), 0.5f, 1, 0, 14, 96, 80);
    auto frame =
        App::GradientBox(block, Lerp(color, White, 0.3f), Lerp(color, Black, 0.4f), 15, light, "Frame");
    U::Place(frame, 0.5f, 1, 0, 0, 48, 48);
    U::Place(App::Logo(frame, side, 40, color), 0.5f, 0.5f, 0, 0, 40, 40);
    if (fate == Fate::Won)
        U::Place(App::IconCircle(block, Ic::Trophy, App::Gold, 20), 0.5f, 1, 24, 6, 20, 20);
    // The shield sits 24 to the left of the middle and the trophy 24 to the right, so a defender
    // who won can show both.
    if (side.defender)
        U::Place(App::IconCircle(block, Ic::Shield, U::Hex("#64748B"), 18), 0.5f, 1, -24, 4, 18, 18);
    auto name = Ellipsis::Lines(block, App::Called(side.tag, side.name), 11,
                                fate == Fate::Won ? White : White.WithAlpha(0.8f),
                                fate == Fate::Won ? U::Wt::Bold : U::Wt::Medium, Align::UpperCenter);
    name->SetBestFit(8, 11);
    U::TopStrip(name, 52, 30);
}

void Ratio(ObjectArg card, const NWarSide& a, const NWarSide& b, Color colorA, Color colorB) {
    const int64_t sum = a.score + b.score;
    // The clamp leaves the weaker side a visible sliver: 900 to 100 gives 0.9, but 1000 to 0 gives
    // 0.97 and not 1. With no points at all the bar is split in half, which also avoids dividing
    // by zero.
    const float share =
        sum < 1 ? 0.5f : std::clamp(static_cast<float>(a.score) / static_cast<float>(sum), 0.03f, 0.97f);
    auto track = U::BottomStrip(U::Img(card, White.WithAlpha(0.06f), 3, "Ratio"), 46, 6, 14, 14);
    auto part = [&](Color color, float from, float to) {
        auto fill = U::Stretch(U::Img(track, color, 3, "Part"));
        // Set after Stretch, so the part keeps to its share of the track at any width. The two
        // parts meet exactly at share.
        fill->rect.SetAnchors({from, 0}, {to, 1});
    };
    part(colorA, 0, share);
    part(colorB, share, 1);
    // Without points there is no front line to mark, so the even halves stay without a spark.
    if (sum < 1) return;
    auto spark = U::Place(U::Sprite(track, Art::Glow(), Color{1, 0.9f, 0.7f, 0.9f}, "Spark", false), 0.5f,
                          0.5f, 0, 0, 18, 18);
    spark->rect.SetAnchors({share, 0.5f}, {share, 0.5f});
}

void Verdict(ObjectArg card, const NWarResult& r) {
    // An empty winner is the mark of a draw. first is of use for a won battle alone, so draw is
    // asked before it below.
    const bool draw = r.winner.empty(), first = r.winner == r.a;
    auto strip = U::BottomStrip(
        U::Img(card, draw ? White.WithAlpha(0.05f) : App::Gold.WithAlpha(0.12f), 12, "Verdict"), 8, 30, 10,
        10);
    if (!draw) Ui::Border(strip, 12, 0.15f);
    // defended looks at the winner: if he held the city he kept it, otherwise it changed hands.
    // owned asks whether anybody held it, which is what a draw needs to name the outcome.
    const bool defended = first ? r.aDef : r.bDef, owned = r.aDef || r.bDef;
    const auto text = draw ? (owned ? "Ничья — город остался у хозяина" : "Ничья — город остался свободным")
                           : "Победа " + App::Called(first ? r.aTag : r.bTag, App::NameOnly(r.winnerName)) +
                                 (defended ? " · город удержан" : " · город захвачен");
    const Color color = draw ? App::Dim : App::Gold;
    U::Place(U::Sprite(strip, Icons::Get(draw ? Ic::Swap : Ic::Trophy), color), 0, 0.5f, 10, 0, 15, 15);
    U::Stretch(App::Fit(strip, text, 9, 12, color, U::Wt::SemiBold), 32, 0, 10, 0);
}

// The inset of 118 on both sides keeps the words between the clubs: a side block ends at 12 + 104
// = 116.
void Middle(ObjectArg card, const NWarResult& r) {
    auto line = [&](const std::string& text, int least, int most, Color color, U::Wt weight, float top,
                    float height) {
        auto words = App::Fit(card, text, least, most, color, weight, Align::MiddleCenter);
        U::TopStrip(words, top, height, 118, 118);
    };
    line("VS", 11, 11, App::Red.WithAlpha(0.9f), U::Wt::Bold, 44, 16);
    line(App::Pts(r.scoreA) + " : " + App::Pts(r.scoreB), 11, 18, r.winner.empty() ? App::Dim : White,
         U::Wt::Bold, 62, 24);
    line("очки", 10, 10, App::Dim, U::Wt::Medium, 88, 14);
}

// The heights fit together within 172: the clubs reach from 38 to 120 below the top, the ratio bar
// takes the next 6, and the verdict fills 8 to 38 above the bottom. A change to one of them has to
// be matched in the others.
void HistoryCard(Ui& ui, const NWarResult& r) {
    const bool draw = r.winner.empty(), first = r.winner == r.a;
    auto card = App::Panel(ui.Root, 172, "Past", !draw);
    U::Place(U::Sprite(card, Icons::Get(Ic::Pin), App::Red), 0, 1, 14, -13, 15, 15);
    U::TopStrip(App::Fit(card, App::CityName(r.city), 11, 15, White, U::Wt::Bold), 10, 20, 34, 120);
    auto time =
        U::TxtW(card, QelUi::MskAt(r.time, "dd.MM · HH:mm"), 12, App::Dim, Align::MiddleRight, U::Wt::Medium);
    U::TopStrip(time, 10, 20, 200, 14);
    const auto a = SideOf(r, true), b = SideOf(r, false);
    const Color colorA = App::Col(a.color), colorB = App::ColB(a, b);
    // The draw is tested first, then the same flag is read in opposite ways for the two sides, so
    // one wins exactly when the other loses.
    Side(card, a, colorA, false, draw ? Fate::Drew : first ? Fate::Won : Fate::Lost);
    Side(card, b, colorB, true, draw ? Fate::Drew : first ? Fate::Lost : Fate::Won);
    Middle(card, r);
    Ratio(card, a, b, colorA, colorB);
    Verdict(card, r);
    // Keeps the number of the city alone, so the press does not depend on the result still being
    // there.
    U::Pressable(card, [city = r.city] { App::CitySheet(city); }, 0.98f);
}

}  // namespace

void ClubWarApp::HistoryTab(Ui& ui, const NWarView& war) {
    if (war.history.empty())
        return ui.Empty(Ic::History, "Битв ещё не было",
                        "Первая — в ближайшие 14:00, 18:00 или 20:00 по Москве." +
                            (war.nextWhy.empty() ? "" : " " + Esc(war.nextWhy)));
    // Can be empty although there are battles, namely when all of them were draws; the heading is
    // then left out too.
    if (const auto best = Conquerors(war.history); !best.empty()) {
        Head(ui, "Грозы городов", "по последним битвам");
        auto row = ui.Row(96, 8, Align::MiddleLeft, true);
        // At most three cards. The first gets the trophy even when the next has as many wins, so a
        // tie goes to the club found earlier in the history.
        for (size_t i = 0; i < std::min<size_t>(3, best.size()); i++) ConquerorCard(row, best[i], i == 0);
    }
    const auto count = static_cast<int64_t>(war.history.size());
    Head(ui, "Последние битвы", std::to_string(count) + " " + Fmt::Plural(count, "битва", "битвы", "битв"));
    // The cards keep the order of the history as it was received.
    for (auto& battle : war.history) HistoryCard(ui, battle);
}
