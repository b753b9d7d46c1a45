// Pass: the seasonal pass. Points come from tasks alone, each level of them has a reward for all and one for
// VIP players. A season ends on 31 January at midnight in Moscow; for three days more its rewards can be
// taken, then the next one begins.
#pragma once
#include <span>

#include "Net/Wire/WirePass.h"
#include "server/Routes.h"

namespace Server {

// PassSeason.cpp: seasons and points, pure reckoning
struct PassSeason {
    int64_t year = 0;              // in whose January it ends
    int64_t begins = 0, ends = 0;  // Unix seconds
    int64_t closes = 0;            // until then rewards can be taken
    bool Over(int64_t now) const { return now >= ends; }
};
PassSeason PassSeasonAt(int64_t time);

inline constexpr int32_t PassLevels = NBpRes::Levels;
int64_t PassNeed(int32_t level);  // points from that level to the next
struct PassProgress {
    int32_t level = 0;
    int64_t inside = 0, need = 0;  // points in the level under way
};
PassProgress PassProgressOf(int64_t points);
int64_t PassTotal();

// PassRewards.cpp
const std::vector<NBpRew>& PassRewards(bool vip);  // of level 1 first

// PassTasks.cpp
std::vector<NBpTask> PassTasksOf(Call& call, int64_t player);
// A player did something; what it finishes brings points. Called before it is written down.
void CountForPass(Call& call, int64_t player, const std::string& kind, int64_t amount);

// Pass.cpp
int64_t PassPoints(Call& call, int64_t player);
void AddPassPoints(Call& call, int64_t player, int64_t points);

}  // namespace Server
