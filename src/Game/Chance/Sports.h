// The three sports: how long their matches last and how often somebody scores.
#pragma once
#include <array>

#include "Game/Chance/Matches.h"

namespace Game {

struct SportRules {
    double length;     // seconds
    int32_t minutes;   // as the sport counts them
    double eventRate;  // scores a second, of both sides
    float line;        // of the total
    bool draws;        // with goals: shots are counted, and each goal is remembered
};
inline constexpr std::array<SportRules, 3> sportRules{{
    {180, 90, 0.015, 2.5f, true},
    {150, 60, 0.036, 5.5f, true},
    {144, 48, 0.45, 162.5f, false},
}};
inline const SportRules& SportOf(int32_t sport) {
    return sportRules[static_cast<size_t>(sport == Football || sport == Hockey ? sport
                                                                               : int32_t{Basketball})];
}
inline const SportRules& SportOf(const Match& match) { return SportOf(match.sport); }

}  // namespace Game
