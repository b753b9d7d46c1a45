// What a match may still become, and what a bet on it pays. Goals of football and hockey come one by one at
// an even rate; basketball scores so often that its points follow the normal distribution.
#include <algorithm>
#include <array>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Chance/Matches.h"
#include "Game/Chance/Sports.h"

namespace Game {
namespace {

constexpr int MostGoals = 12;  // still to come, of one side
// A chance outside LeastChance to MostChance gets no odds at all. Margin shortens the odds in the
// house's favour, and LeastOdds keeps a winning bet from paying less than was staked.
constexpr float LeastChance = 0.03f, MostChance = 0.96f, Margin = 1.07f, LeastOdds = 1.02f;

// Each term comes from the one before it, which spares the factorials. With a lambda of 0 the
// first term is 1 and the others are 0, so a match with no time left can only keep its present
// score.
std::array<double, MostGoals + 1> Poisson(double lambda) {
    std::array<double, MostGoals + 1> terms;
    terms[0] = std::exp(-lambda);
    for (size_t k = 1; k < terms.size(); k++) terms[k] = terms[k - 1] * lambda / static_cast<double>(k);
    return terms;
}

// The normal distribution
double Phi(double x) {
    // A polynomial gives the tail beyond |x|. The symmetry of the curve then covers both signs, so
    // a negative x needs no formula of its own.
    const double t = 1 / (1 + 0.2316419 * std::abs(x));
    const double tail = 0.3989423 * std::exp(-x * x / 2) * t *
                        (0.3193815 + t * (-0.3565638 + t * (1.781478 + t * (-1.821256 + t * 1.330274))));
    return x > 0 ? 1 - tail : tail;
}

double TimeLeft(const Match& match) {
    // Time played beyond the length counts as none left, since a negative rate would spoil the
    // distributions.
    return match.done ? 0 : std::max(0.0, MatchLength(match.sport) - match.played);
}

Chances BasketballChances(const Match& match, double events, double home) {
    const double ahead = match.sh - match.sa, points = match.sh + match.sa;
    double wins, over;
    if (match.done) {
        wins = ahead > 0;
        over = points > match.line;
    } else {
        // Each score is worth 2.5 points on average. A whole match between equal sides expects 144
        // * 0.45 = 64.8 scores with a deviation of about 20.5 points in the lead, so 10 ahead
        // gives Phi(0.49), about 0.69. The tiny addend keeps the divisor above zero when time is
        // up but the match is not yet done.
        wins = Phi((events * (2 * home - 1) * 2.5 + ahead) / std::sqrt(events * 6.5 + 0.000001));
        // Before the start 64.8 scores promise 162 points. Against a line of 162.5 that leaves
        // "over" slightly below one half.
        over = 1 - Phi((match.line - (events * 2.5 + points)) /
                       std::sqrt(events * 0.25 + events * 0.55 * 6.25 + 0.000001));
    }
    return {static_cast<float>(wins), 0, static_cast<float>(1 - wins), static_cast<float>(over), 1};
}

Chances GoalChances(const Match& match, double goals, double home) {
    // Goals at an even rate, split by a fixed share, form two independent Poisson counts, so the
    // two chances may be multiplied below.
    const auto atHome = Poisson(home * goals), away = Poisson((1 - home) * goals);
    double wins = 0, draws = 0, losses = 0, over = 0, both = 0;
    for (int i = 0; i <= MostGoals; i++)
        for (int j = 0; j <= MostGoals; j++) {
            const double chance = atHome[static_cast<size_t>(i)] * away[static_cast<size_t>(j)];
            // Only goals still to come are random. Those already scored are added here, so the
            // sums follow the live score.
            const int h = match.sh + i, g = match.sa + j;
            (h > g ? wins : h < g ? losses : draws) += chance;
            // A total equal to the line does not count as over.
            if (static_cast<float>(h + g) > match.line) over += chance;
            if (h >= 1 && g >= 1) both += chance;
        }
    // The sum falls a little short of 1 because scores above MostGoals are left out. Dividing by
    // it makes the three outcomes add up to 1 again.
    const double all = wins + draws + losses;
    auto share = [all](double sum) { return static_cast<float>(sum / (all > 0 ? all : 1)); };
    return {share(wins), share(draws), share(losses), share(over), share(both)};
}

}  // namespace

Chances Probs(const Match& match) {
    const double home = match.hp > 0 ? match.hp : 0.5, events = TimeLeft(match) * SportOf(match).eventRate;
    return match.sport == Football || match.sport == Hockey ? GoalChances(match, events, home)
                                                            : BasketballChances(match, events, home);
}

// An empty result means that the bet is not on offer: a draw, a double chance or "both score" in a
// sport without draws, an unknown market, or a pick outside 0 to 2.
std::optional<float> PickProb(const Match& match, int32_t market, int32_t pick, const Chances& p) {
    const bool draws = SportOf(match).draws;
    using Row = std::array<std::optional<float>, 3>;
    Row row;
    if (market == Outcome) row = {p.home, draws ? std::optional(p.draw) : std::nullopt, p.away};
    if (market == DoubleChance && draws) row = {p.home + p.draw, p.home + p.away, p.draw + p.away};
    if (market == Total) row = {p.over, 1 - p.over, std::nullopt};
    if (market == BothScore && draws) row = {p.both, 1 - p.both, std::nullopt};
    return pick >= 0 && pick < 3 ? row[static_cast<size_t>(pick)] : std::nullopt;
}

// Returns 0 where no bet is taken. A chance of 0.5 gives 1 / 0.535 = 1.869, rounded to 1.87; one
// of 0.95 would give 0.98 and is raised to 1.02.
float Odds(std::optional<float> chance) {
    if (!chance || *chance < LeastChance || *chance > MostChance) return 0;
    const float fair = 1 / (*chance * Margin);
    return std::max(LeastOdds, static_cast<float>(std::nearbyint(static_cast<double>(fair) * 100) / 100));
}

// Takes chances that are already worked out, so that a caller pricing several picks of one match
// runs Probs once.
float OddsFor(const Match& match, int32_t market, int32_t pick, const Chances& chances) {
    return Odds(PickProb(match, market, pick, chances));
}
float OddsFor(const Match& match, int32_t market, int32_t pick) {
    return OddsFor(match, market, pick, Probs(match));
}

std::string LineOf(float line) {
    // Rounding to whole tenths first avoids float noise: 2.5 becomes 25 and prints as "2.5", 3
    // becomes 30 and prints as "3".
    const auto tenths = static_cast<int64_t>(std::nearbyint(static_cast<double>(line) * 10));
    return std::to_string(tenths / 10) + (tenths % 10 ? "." + std::to_string(tenths % 10) : "");
}

// A market that is none of the named cases is worded as "both score", here and in PickName.
std::string PickShort(int32_t market, int32_t pick, float line) {
    switch (market) {
        case Outcome:
            return pick == 0 ? "П1" : pick == 1 ? "X" : "П2";
        case DoubleChance:
            return pick == 0 ? "1X" : pick == 1 ? "12" : "X2";
        case Total:
            return (pick == 0 ? "ТБ " : "ТМ ") + LineOf(line);
        default:
            return pick == 0 ? "Обе забьют" : "Не забьёт хотя бы одна";
    }
}

std::string PickName(const Match& match, int32_t market, int32_t pick) {
    switch (market) {
        case Outcome:
            return pick == 0 ? "П1 · " + HomeTeam(match) : pick == 1 ? "Ничья" : "П2 · " + AwayTeam(match);
        case DoubleChance:
            return pick == 0   ? "1X · " + HomeTeam(match) + " не проиграет"
                   : pick == 1 ? "12 · без ничьей"
                               : "X2 · " + AwayTeam(match) + " не проиграет";
        case Total:
            return (pick == 0 ? "Тотал больше " : "Тотал меньше ") + LineOf(match.line);
        default:
            return pick == 0 ? "Обе команды забьют — да" : "Обе команды забьют — нет";
    }
}

}  // namespace Game
