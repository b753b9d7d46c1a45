// Matches: simulated sport that is played in server time, a few minutes each, and bets on it before and
// during play.
//
//     for (auto& match : S->matches)
//         if (BetsOpen(*match)) Show(PickName(*match, Outcome, 0), OddsFor(*match, Outcome, 0));
//     const Refusal why = PlaceBet(*match, Outcome, 0, 1000);
//
// What happens while the phone is off is played when it is on again, second by second. A match with a bet stands
// still until the server's copy of the record has the bet, then catches up: its clock counts the seconds played.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "Game/Model.h"

namespace Game {

enum Sport : int32_t { Football, Hockey, Basketball };
enum Market : int32_t { Outcome, DoubleChance, Total, BothScore };

// The match's clock
double MatchLength(int32_t sport);  // seconds
bool Live(const Match& match);
float Progress(const Match& match);  // from 0 to 1
int32_t Minute(const Match& match);  // as the sport counts them; 0 before the start
bool BetsOpen(const Match& match);   // until shortly before the end

const std::string& HomeTeam(const Match& match);
const std::string& AwayTeam(const Match& match);

// How likely each end is from the present score on
struct Chances {
    float home = 0, draw = 0, away = 0, over = 0, both = 0;
};
Chances Probs(const Match& match);
std::optional<float> PickProb(const Match& match, int32_t market, int32_t pick, const Chances& chances);
float Odds(std::optional<float> chance);  // 0 = no bets are taken on that
float OddsFor(const Match& match, int32_t market, int32_t pick, const Chances& chances);
float OddsFor(const Match& match, int32_t market, int32_t pick);
std::string PickShort(int32_t market, int32_t pick, float line);         // "П1", "ТБ 2.5"
std::string PickName(const Match& match, int32_t market, int32_t pick);  // "П1 · Сокол"
std::string LineOf(float line);                                          // of the total: "2.5"

int64_t MaxStake();
Refusal PlaceBet(Match& match, int32_t market, int32_t pick, int64_t stake);
int64_t Payout(float odds, int64_t stake);  // if it wins
int64_t Payout(const Bet& bet);
bool PayoutsDue();  // bets are open on a match whose time is over

struct Goal {
    int32_t minute = 0;
    bool away = false;
    std::string score;  // after it
};
std::vector<Goal> Events(const Match& match);

// The chance that new seeds come from: the machine's entropy, which nothing that was seen before tells. Tests
// have their own.
inline std::function<Engine::Random()> Unforeseen = [] { return Engine::Random(); };

void GenMatch(double now);
void TickMatches(double now);

}  // namespace Game
