#include "Game/Chance/Matches.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Chance/Sports.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

using namespace Engine;

namespace Game {
namespace {

constexpr int32_t MostMatches = 10;  // that are not over
constexpr double KeptAfterEnd = 900, KeptBets = 3600;
constexpr size_t ManyBets = 80;
constexpr float BetsUntil = 0.85f;
constexpr float HomeAdvantage = 1.12f;

// A team is as strong as it is, always and on every phone.
float TeamPower(int32_t sport, int32_t team) {
    Random chance(sport * 101 + team * 7);
    return static_cast<float>(chance.Sample()) * 0.8f + 0.6f;
}

const std::string& Team(int32_t sport, int32_t team) { return Data::At(Data::At(Teams(), sport), team); }

std::string Versus(const Match& match) {
    return Strings::Format("{0} {1}:{2} {3}", {HomeTeam(match), std::to_string(match.sh),
                                               std::to_string(match.sa), AwayTeam(match)});
}

// Playing ---------------------------------------------------------------------------------------------------

int32_t MinuteAt(const Match& match, double time) {
    const auto& rules = SportOf(match);
    const auto minute = static_cast<int32_t>((time - match.starts) / rules.length * rules.minutes) + 1;
    return std::clamp(minute, 1, rules.minutes);
}

int64_t StakedOn(const Match& match) {
    int64_t sum = 0;
    for (auto& bet : S->bets)
        if (!bet->settled && bet->match == match.id) sum += bet->stake;
    return sum;
}

// What has happened is on the disk before anybody can take it back by ending the program.
void KeepResult(const Match& match) {
    if (StakedOn(match) > 0) saveSoon = true;
}

void Score(Match& match, double time) {
    KeepResult(match);
    const bool home = R.Sample() < match.hp;
    const int32_t points = SportOf(match).draws ? 1 : R.Sample() < 0.5 ? 3 : 2;
    (home ? match.sh : match.sa) += points;
    if (!SportOf(match).draws) return;
    (home ? match.shotsH : match.shotsA)++;
    if (!match.log.empty()) match.log += ";";
    match.log += Strings::Format("{0}:{1}:{2}:{3}", {std::to_string(MinuteAt(match, time)), home ? "0" : "1",
                                                     std::to_string(match.sh), std::to_string(match.sa)});
}

// What happens in so many seconds, up to `time`
void Play(Match& match, double seconds, double time) {
    const double rate = seconds * SportOf(match).eventRate;
    match.poss += (match.hp - match.poss) * 0.05f + (static_cast<float>(R.Sample()) - 0.5f) * 0.04f;
    match.poss = std::clamp(match.poss, 0.25f, 0.75f);
    if (SportOf(match).draws && R.Sample() < rate * 4.5)
        (R.Sample() < match.poss ? match.shotsH : match.shotsA)++;
    if (R.Sample() < rate) Score(match, time);
}

// A record of the first version knew only the chances of the outcomes.
void Renew(Match& match) {
    if (match.v > 1) return;
    match.v = 2;
    match.hp = std::clamp(match.pH + match.pD * 0.5f, 0.1f, 0.9f);
    if (match.line <= 0) match.line = SportOf(match).draws ? SportOf(match).line : 170.5f;
}

// Bets ------------------------------------------------------------------------------------------------------

bool Won(const Bet& bet, const Match& match) {
    const int32_t ahead = match.sh - match.sa;
    const auto points = static_cast<float>(match.sh + match.sa);
    const float line = bet.line > 0 ? bet.line : match.line;
    const bool both = match.sh >= 1 && match.sa >= 1;
    switch (bet.market) {
        case Outcome:
            return bet.pick == 0 ? ahead > 0 : bet.pick == 1 ? ahead == 0 : ahead < 0;
        case DoubleChance:
            return bet.pick == 0 ? ahead >= 0 : bet.pick == 1 ? ahead != 0 : ahead <= 0;
        case Total:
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
    Earn(payout, "Выигрыш ставки");
    S->betWon += payout - bet.stake;
    Notify(AppId::Bet, "Ставка сыграла!", what + " · +" + Fmt::Rub(payout));
}

void SettleBets(const Match& match, double now) {
    for (auto& bet : List<Bet>(S->bets))
        if (!bet->settled && bet->match == match.id) Settle(*bet, match);
    if (S->bets.size() > ManyBets)
        std::erase_if(S->bets, [&](auto& bet) { return bet->settled && now - bet->time > KeptBets; });
}

void End(Match& match, double now) {
    if (!SportOf(match).draws && match.sh == match.sa) (R.Sample() < match.hp ? match.sh : match.sa) += 2;
    match.done = true;
    match.ends = now;  // news from now on, also when it was played while the phone was off
    KeepResult(match);
    SettleBets(match, now);
    MarkChanged();
}

// Time without a tick is played second by second, as the odds have it.
void Advance(Match& match, double now) {
    if (now < match.starts) return;
    if (match.ends == 0) {
        match.ends = match.starts + MatchLength(match.sport);
        MarkChanged();
    }
    const double until = std::min(now, match.ends);
    for (double time = std::max({S->lastTick, match.starts, match.ends - MatchLength(match.sport)});
         time < until;) {
        const double step = std::min(1.0, until - time);
        time += step;
        Play(match, step, time);
    }
    if (now >= match.ends) End(match, now);
}

}  // namespace

double MatchLength(int32_t sport) { return SportOf(sport).length; }
bool Live(const Match& match) { return !match.done && Now() >= match.starts; }
float Progress(const Match& match) {
    if (match.done) return 1;
    return static_cast<float>(std::clamp((Now() - match.starts) / MatchLength(match.sport), 0.0, 1.0));
}
int32_t Minute(const Match& match) {
    if (match.done) return SportOf(match).minutes;
    return Now() < match.starts ? 0 : MinuteAt(match, Now());
}
bool BetsOpen(const Match& match) { return !match.done && Progress(match) < BetsUntil; }

const std::string& HomeTeam(const Match& match) { return Team(match.sport, match.home); }
const std::string& AwayTeam(const Match& match) { return Team(match.sport, match.away); }

int64_t MaxStake() { return std::max<int64_t>(5000, int64_t{S->level} * 50'000); }
int64_t Payout(const Bet& bet) { return static_cast<int64_t>(bet.odds * static_cast<float>(bet.stake)); }

Refusal PlaceBet(const Match& match, int32_t market, int32_t pick, int64_t stake) {
    if (!BetsOpen(match)) return "Приём ставок закрыт";
    if (stake <= 99) return "Минимальная ставка 100 ₽";
    if (stake > MaxStake()) return "Максимальная ставка на вашем уровне — " + Fmt::Rub(MaxStake());
    const float odds = OddsFor(match, market, pick);
    if (odds <= 1) return "Линия на этот исход закрыта";
    if (StakedOn(match) + stake > 3 * MaxStake())
        return "Лимит ставок на один матч — " + Fmt::Rub(3 * MaxStake());
    if (!Pay(stake, "Ставка: " + HomeTeam(match) + " — " + AwayTeam(match))) return "Недостаточно средств";
    auto bet = std::make_shared<Bet>();
    bet->id = NextId();
    bet->match = match.id;
    bet->pick = pick;
    bet->market = market;
    bet->stake = stake;
    bet->odds = odds;
    bet->line = match.line;
    bet->live = Live(match);
    bet->time = Now();
    S->bets.push_back(bet);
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
    match->sport = R.Sample() < 0.55 ? Football : R.Sample() < 0.6 ? Hockey : Basketball;
    const auto teams = static_cast<int32_t>(Data::At(Teams(), match->sport).size());
    match->home = R.Next(teams);
    match->away = (match->home + R.Next(teams - 1) + 1) % teams;
    const float home = TeamPower(match->sport, match->home) * HomeAdvantage,
                away = TeamPower(match->sport, match->away);
    match->hp = home / (home + away);
    match->id = NextId();
    match->starts = now + U(60, 240);
    match->line = SportOf(*match).line;
    const auto chances = Probs(*match);
    match->pH = chances.home;
    match->pD = chances.draw;
    match->pA = chances.away;
    S->matches.push_back(match);
    MarkChanged();
}

void TickMatches(double now) {
    if (now >= S->matchesNext) {
        S->matchesNext = now + U(25, 50);
        if (std::ranges::count(S->matches, false, [](auto& match) { return match->done; }) < MostMatches)
            GenMatch(now);
    }
    std::erase_if(S->matches, [&](auto& match) { return match->done && now - match->ends > KeptAfterEnd; });
    for (auto& match : List<Match>(S->matches)) {
        if (match->done) continue;
        Renew(*match);
        Advance(*match, now);
    }
}

}  // namespace Game
