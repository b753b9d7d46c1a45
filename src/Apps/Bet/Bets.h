// What the pages of the bookmaker share. Figures that change while one looks are written anew in place, so
// that a page is built once: a Refresh does that for its part of the page.
#pragma once
#include <memory>
#include <string>

#include "Game/Chance/Matches.h"
#include "UI/Ui.h"

namespace Bets {

using MatchPtr = std::shared_ptr<Match>;
using Refresh = Action;

inline constexpr Color Green = Signal::Green, Red = Signal::Red, Amber = Signal::Amber,
                       OddBg = U::Hex("#16231B");
inline constexpr float Often = 0.5f;  // seconds between looks

// Teams
Color TeamColor(int32_t sport, int32_t team);
void Badge(ObjectArg parent, const Match& match, bool away, float size);

// A match
std::string League(const Match& match);
std::string Status(const Match& match);
Color StatusColor(const Match& match, Color over);
std::string Teams(const Match& match);
Action ShowMatch(const Ui& page, const Match& match);
Refresh OddsRow(Ui& ui, const MatchPtr& match, int32_t market, float height);  // none: nothing to bet on
void MatchCard(Ui& ui, const MatchPtr& match);
void MatchPage(Ui& ui, int32_t id);

// The player's bets
void Balance(Ui& ui);
void Row(ListUi& list, const Bet& bet, const MatchPtr& match);  // none when it is no longer listed
void Mine(Ui& ui);
void Slip(const MatchPtr& match, int32_t market, int32_t pick);

std::string Figure(float odds);  // "1.87"

}  // namespace Bets
