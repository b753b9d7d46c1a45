/*
 * Creates simulated matches, plays them second by second and pays the bets on them. TickMatches
 * drives it: it adds a match now and then, drops old ones, and for the rest calls Renew and then
 * Advance, which plays the seconds due and, at full length, hands over to End and the settling of
 * bets. The state is all in the record S: each match carries its seed and the count of seconds
 * played, so the same record gives the same result. PlaceBet ties into this by changing the seed,
 * after which Advance waits until the bet is in the server's copy.
 */
#include "Game/Chance/Matches.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Chance/Sports.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

using namespace Engine;

namespace Game {
namespace {

constexpr int32_t MostMatches = 10;  // that are not over
// In seconds: the first counts from a match's end, the second from the time a bet was placed.
constexpr double KeptAfterEnd = 900, KeptBets = 3600;
constexpr size_t ManyBets = 80;
// A share of the seconds played: a match of 300 seconds would close its bets at the 255th.
constexpr float BetsUntil = 0.85f;
constexpr float HomeAdvantage = 1.12f;

// A team is as strong as it is, always and on every phone.
float TeamPower(int32_t sport, int32_t team) {
    // The seed depends on nothing but the two numbers, so changing this formula or the order of
    // the teams changes the strength of existing teams. The result runs from 0.6 to 1.4.
    Random chance(sport * 101 + team * 7);
    return static_cast<float>(chance.Sample()) * 0.8f + 0.6f;
}

const std::string& Team(int32_t sport, int32_t team) { return Data::At(Data::At(Teams(), sport), team); }

std::string Versus(const Match& match) {
    return Strings::Format("{0} {1}:{2} {3}", {HomeTeam(match), std::to_string(match.sh),
                                               std::to_string(match.sa), AwayTeam(match)});
}

int64_t StakedOn(const Match& match) {
    int64_t sum = 0;
    for (auto& bet : S->bets)
        if (!bet->settled && bet->match == match.id) sum += bet->stake;
    return sum;
}

// Playing ---------------------------------------------------------------------------------------------------

// Each second draws from a seed of its own and leaves the next one's. So every copy of the record plays the match
// alike, on any phone, watched or not: whoever has lost a bet loses it again.

int32_t SeedFrom(Random& chance) { return std::max(1, chance.Next()); }

// SeedFrom never gives less than 1, because Renew takes a seed of 0 to mean that the match has
// none.
int32_t NewSeed() {
    Random chance = Unforeseen();
    return SeedFrom(chance);
}

int32_t SecondsUntil(const Match& match, double time) {
    return static_cast<int32_t>(std::clamp(time - match.starts, 0.0, MatchLength(match.sport)));
}

int32_t MinutePlayed(const Match& match) {
    const auto& rules = SportOf(match);
    // Counted as the minute in progress: 150 of 300 seconds in a sport of 90 minutes is minute 46.
    // The cap keeps the last second from showing 91.
    return std::min(static_cast<int32_t>(match.played / rules.length * rules.minutes) + 1, rules.minutes);
}

// hp is the home side's share of the scores, not its chance to win the match. Sports without draws
// score 2 or 3 points at a time and keep no log and no shots.
void Score(Match& match, Random& chance) {
    const bool home = chance.Sample() < match.hp;
    const int32_t points = SportOf(match).draws ? 1 : chance.Sample() < 0.5 ? 3 : 2;
    (home ? match.sh : match.sa) += points;
    if (!SportOf(match).draws) return;
    (home ? match.shotsH : match.shotsA)++;
    if (!match.log.empty()) match.log += ";";
    // Minute, side (1 is away) and the score after it; Events reads this same layout back.
    match.log += Strings::Format("{0}:{1}:{2}:{3}", {std::to_string(MinutePlayed(match)), home ? "0" : "1",
                                                     std::to_string(match.sh), std::to_string(match.sa)});
}

// The number and order of the draws are part of the result: one more, one fewer or two swapped,
// and phones with different builds would play the same seed differently.
void PlaySecond(Match& match) {
    Random chance(match.seed);
    match.played++;
    const double rate = SportOf(match).eventRate;
    // Possession drifts a twentieth of the way towards hp each second, with noise of up to 0.02
    // either way: from 0.5 with hp 0.6 it goes to 0.505 before the noise.
    match.poss += (match.hp - match.poss) * 0.05f + (static_cast<float>(chance.Sample()) - 0.5f) * 0.04f;
    match.poss = std::clamp(match.poss, 0.25f, 0.75f);
    if (SportOf(match).draws && chance.Sample() < rate * 4.5)
        (chance.Sample() < match.poss ? match.shotsH : match.shotsA)++;
    if (chance.Sample() < rate) Score(match, chance);
    // Drawn last, so the next second starts from a seed that depends on all the draws of this one.
    match.seed = SeedFrom(chance);
}

// Older records have no seed, and those of the first version knew only the chances of the outcomes.
void Renew(Match& match) {
    if (match.seed == 0) {
        match.seed = NewSeed();
        // The time up to the last tick counts as played already, so the existing score stands and
        // just the rest is simulated.
        match.played = SecondsUntil(match, S->lastTick);
    }
    match.played = std::max(match.played, 0);  // a server may give back a record with anything in it
    if (match.v > 1) return;
    match.v = 2;
    // Half of the draw's chance goes to each side: 0.5 for home and 0.2 for a draw make 0.6.
    match.hp = std::clamp(match.pH + match.pD * 0.5f, 0.1f, 0.9f);
    if (match.line <= 0) match.line = SportOf(match).draws ? SportOf(match).line : 170.5f;
}

// Bets ------------------------------------------------------------------------------------------------------

bool Won(const Bet& bet, const Match& match) {
    const int32_t ahead = match.sh - match.sa;
    const auto points = static_cast<float>(match.sh + match.sa);
    // The line the bet was made on goes before the match's own, which serves bets that carry none.
    const float line = bet.line > 0 ? bet.line : match.line;
    const bool both = match.sh >= 1 && match.sa >= 1;
    switch (bet.market) {
        case Outcome:
            return bet.pick == 0 ? ahead > 0 : bet.pick == 1 ? ahead == 0 : ahead < 0;
        case DoubleChance:
            // Pick 0 wins on home or draw, 1 on any winner, and others on draw or away. At 1:1 the
            // middle one loses.
            return bet.pick == 0 ? ahead >= 0 : bet.pick == 1 ? ahead != 0 : ahead <= 0;
        case Total:
            // Both comparisons are strict, so a total exactly on the line would lose either way;
            // lines with a half cannot be hit.
            return bet.pick == 0 ? points > line : points < line;
        default:
            return bet.pick == 0 ? both : !both;
    }
}

void Settle(Bet& bet, const Match& match) {
    bet.settled = true;
    bet.won = Won(bet, match);
    const auto what = Versus(match) + " · " + PickShort(bet.market, bet.pick, bet.line);
    if (!bet.won) {
        S->betLost += bet.stake;
        return Notify(AppId::Bet, "Ставка не сыграла", what);
    }
    const int64_t payout = Payout(bet);
    const auto how = HowPaid();
    const int64_t received = Earn(payout, "Выигрыш ставки");
    // Counts the profit without the stake: 1000 at odds of 2.5 pays 2500 and adds 1500. The
    // message shows what Earn returned instead.
    S->betWon += payout - bet.stake;
    Notify(AppId::Bet, "Ставка сыграла!", what + " · +" + Fmt::Rub(received) + how);
}

void SettleBets(const Match& match, double now) {
    for (auto& bet : List<Bet>(S->bets))
        if (!bet->settled && bet->match == match.id) Settle(*bet, match);
    // Old bets are cleared out only when the list has grown past the limit, and open ones stay
    // whatever their age.
    if (S->bets.size() > ManyBets)
        std::erase_if(S->bets, [&](auto& bet) { return bet->settled && now - bet->time > KeptBets; });
}

void End(Match& match, double now) {
    Random chance(match.seed);
    // A tie is broken by one basket before the bets are settled, drawn from the match's seed so
    // that all copies agree on the winner.
    if (!SportOf(match).draws && match.sh == match.sa)
        (chance.Sample() < match.hp ? match.sh : match.sa) += 2;
    match.done = true;
    match.ends = now;  // news from now on, also when it was played while the phone was off
    SettleBets(match, now);
    MarkChanged();
}

// Nobody sees how his bet goes on before the server's copy has it: else another phone, which begins with that
// copy, would give the stake back.
bool BetsOnTheirWay(const Match& match) {
    return std::ranges::any_of(S->bets, [&](auto& bet) {
        return !bet->settled && bet->match == match.id && !Hooks::InCopy(bet->id);
    });
}

void Advance(Match& match, double now) {
    if (now < match.starts) return;
    // Sets the planned end once, at the start; End replaces it with the real one.
    if (match.ends == 0) {
        match.ends = match.starts + MatchLength(match.sport);
        MarkChanged();
    }
    // Has to stand before the loop: the count of seconds stays where it is and the missed ones are
    // played in one go later, 60 of them if 40 are played and 100 have passed.
    if (BetsOnTheirWay(match)) return;
    for (const int32_t until = SecondsUntil(match, now); match.played < until;) PlaySecond(match);
    // SecondsUntil cuts to whole seconds, so a sport's length must be a whole number for the count
    // to reach it.
    if (match.played >= MatchLength(match.sport)) End(match, now);
}

// A new bet plays the rest of the match anew. So it has to be the rest of the present moment: what another phone
// may have shown already must not be undone.
bool Behind(const Match& match) {
    constexpr int32_t betweenTicks = 1;
    // With 40 seconds played, a bet is taken at second 41 and refused at 42.
    return SecondsUntil(match, Now()) - match.played > betweenTicks;
}

}  // namespace

double MatchLength(int32_t sport) { return SportOf(sport).length; }
bool Live(const Match& match) { return !match.done && Now() >= match.starts; }
// Goes by the seconds played and not by the clock, so a match that waits for a bet's upload does
// not move on.
float Progress(const Match& match) {
    return match.done ? 1 : static_cast<float>(match.played / MatchLength(match.sport));
}
int32_t Minute(const Match& match) {
    if (match.done) return SportOf(match).minutes;
    return Now() < match.starts ? 0 : MinutePlayed(match);
}
bool BetsOpen(const Match& match) { return !match.done && Progress(match) < BetsUntil; }

const std::string& HomeTeam(const Match& match) { return Team(match.sport, match.home); }
const std::string& AwayTeam(const Match& match) { return Team(match.sport, match.away); }

// 50 000 for each level, so 100 000 at level 2. PlaceBet allows three times this on one match,
// counting the open bets already there.
int64_t MaxStake() { return std::max<int64_t>(5000, int64_t{S->level} * 50'000); }
int64_t Payout(float odds, int64_t stake) { return static_cast<int64_t>(odds * static_cast<float>(stake)); }
int64_t Payout(const Bet& bet) { return Payout(bet.odds, bet.stake); }
// Goes by the clock, so it is also true while the match still has seconds to catch up on.
bool PayoutsDue() {
    return std::ranges::any_of(S->matches, [](auto& match) {
        return !match->done && Now() >= match->starts + MatchLength(match->sport) && StakedOn(*match) > 0;
    });
}

Refusal PlaceBet(Match& match, int32_t market, int32_t pick, int64_t stake) {
    if (!BetsOpen(match)) return "Приём ставок закрыт";
    if (stake <= 99) return "Минимальная ставка 100 ₽";
    if (stake > MaxStake()) return "Максимальная ставка на вашем уровне — " + Fmt::Rub(MaxStake());
    const float odds = OddsFor(match, market, pick);
    if (odds <= 1) return "Линия на этот исход закрыта";
    if (StakedOn(match) + stake > 3 * MaxStake())
        return "Лимит ставок на один матч — " + Fmt::Rub(3 * MaxStake());
    if (auto why = Hooks::NeedOnline(); !why.empty()) return why;
    if (Behind(match)) return "Прошлая ставка ещё принимается — попробуйте через пару секунд";
    // Paying comes after the other checks, so a refused bet costs nothing.
    if (!Pay(stake, "Ставка: " + HomeTeam(match) + " — " + AwayTeam(match))) return "Недостаточно средств";
    auto bet = std::make_shared<Bet>();
    bet->id = NextId();
    bet->match = match.id;
    bet->pick = pick;
    bet->market = market;
    bet->stake = stake;
    // Odds and line are fixed at this moment; later goals do not change what the bet pays.
    bet->odds = odds;
    bet->line = match.line;
    bet->live = Live(match);
    bet->time = Now();
    S->bets.push_back(bet);
    match.seed = NewSeed();  // whatever was known of the old one
    saveSoon = true;
    // The match stands still until the server has this bet, so a late upload would hold up the
    // play.
    Hooks::UploadSoon();
    MarkChanged();
    return {};
}

std::vector<Goal> Events(const Match& match) {
    std::vector<Goal> goals;
    auto number = [](const std::string& text) {
        return static_cast<int32_t>(Strings::ToInt(text).value_or(0));
    };
    for (auto& entry : Strings::Split(match.log, ";"))
        if (const auto parts = Strings::Split(entry, ":"); parts.size() >= 4)
            goals.push_back({number(parts[0]), number(parts[1]) != 0, parts[2] + ":" + parts[3]});
    return goals;
}

void GenMatch(double now) {
    auto match = std::make_shared<Match>();
    // The second draw is made only when the first fails, so the shares are 55%, 27% and 18%.
    match->sport = R.Sample() < 0.55 ? Football : R.Sample() < 0.6 ? Hockey : Basketball;
    const auto teams = static_cast<int32_t>(Data::At(Teams(), match->sport).size());
    match->home = R.Next(teams);
    // Steps on by at least one and at most teams − 1 places, so a team never meets itself: home 3
    // of 5 teams with a draw of 2 gives 1. Each sport needs at least two teams.
    match->away = (match->home + R.Next(teams - 1) + 1) % teams;
    const float home = TeamPower(match->sport, match->home) * HomeAdvantage,
                away = TeamPower(match->sport, match->away);
    match->hp = home / (home + away);
    match->id = NextId();
    match->starts = now + U(60, 240);
    match->line = SportOf(*match).line;
    match->seed = NewSeed();
    // Probs looks at the match, so its strengths and line are filled in first.
    const auto chances = Probs(*match);
    match->pH = chances.home;
    match->pD = chances.draw;
    match->pA = chances.away;
    S->matches.push_back(match);
    MarkChanged();
}

void TickMatches(double now) {
    if (now >= S->matchesNext) {
        // Moved on even when there are enough matches and none is added, so the next try waits its
        // turn.
        S->matchesNext = now + U(25, 50);
        if (std::ranges::count(S->matches, false, [](auto& match) { return match->done; }) < MostMatches)
            GenMatch(now);
    }
    std::erase_if(S->matches, [&](auto& match) { return match->done && now - match->ends > KeptAfterEnd; });
    for (auto& match : List<Match>(S->matches)) {
        if (match->done) continue;
        // Before Advance, which needs a valid seed and count to play from.
        Renew(*match);
        Advance(*match, now);
    }
}

}  // namespace Game
