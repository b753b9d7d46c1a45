#include "Game/Money/KnownIncome.h"

#include <algorithm>
#include <numeric>

#include "Game/Money/Titles.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr double Minute = 60;
constexpr auto Minutes = static_cast<size_t>(3 * Data::DaySec / Minute);

void BeginMinute(double at) {
    auto& sums = S->incomeMinutes;
    sums.insert(sums.begin(), 0);
    sums.resize(std::min(sums.size(), Minutes));
    S->incomeMinuteAt = at;
}

}  // namespace

// What the player moves between his own cash, savings and account is no income, or moving it to and fro would buy
// him any loan.
void KnowIncome(const std::string& title, int64_t amount) {
    if (amount < 1 || TitleIs(Title::OwnMoney, title)) return;
    if (S->incomeMinutes.empty()) BeginMinute(Now());
    if (Now() >= S->incomeMinuteAt) S->incomeMinutes.front() += amount;
}

// After an absence the minute in which he left begins anew, and not at once: what players have paid him meanwhile
// comes a moment after his return.
static void ComeBack(double now) {
    if (S->incomeMinutes.empty()) BeginMinute(now);
    S->incomeMinutes.front() = 0;
    S->incomeMinuteAt = now + Minute;
}

void TickKnownIncome(double now) {
    const double passed = now - S->incomeMinuteAt;
    if (passed > 2 * Minute || passed < -Minute) return ComeBack(now);  // or the clock went back
    if (passed >= Minute) BeginMinute(S->incomeMinuteAt + Minute);
}

int64_t AvgDailyIncome() {
    const auto& sums = S->incomeMinutes;
    if (sums.empty()) return 0;
    const double seconds =
        static_cast<double>(sums.size() - 1) * Minute + std::max(0.0, Now() - S->incomeMinuteAt);
    const auto sum = static_cast<double>(std::accumulate(sums.begin(), sums.end(), int64_t{0}));
    return static_cast<int64_t>(sum * Data::DaySec / std::max(Data::DaySec, seconds));
}

}  // namespace Game
