// RaceRun: how a race goes on the screen. The server has decided it; until the finish the cars fight all the
// same, in the same way on every phone.
#pragma once
#include <vector>

#include "Net/Wire/WireRace.h"

class RaceRun {
  public:
    struct Runner {
        NRacer z;
        float fin = 0;                 // seconds after the start: when it is at the finish
        float a1 = 0, a2 = 0, a3 = 0;  // how it falls behind and catches up on the way
    };
    explicit RaceRun(const NRaceRoom& room);

    static bool Decided(const NRaceRoom& room);       // else there is nothing to see
    float Dist(const Runner& runner, float t) const;  // 0..1 of the whole race
    // Who is in front, t seconds after the start; at the end that is the server's order.
    std::vector<size_t> Ranking(float t) const;
    bool Over(float t) const;

    std::vector<Runner> runners;  // by the players' ids
    float show = 0;
    int32_t laps = 1;
};
