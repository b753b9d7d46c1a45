// Somebody who plays the chase well, for tests that have to get away.
#pragma once
#include <cmath>

#include "Game/Street/Chase.h"

// A player with good eyes: he tries every way for the next crossings in his mind and takes the safest.
struct Eyes {
    static constexpr Chase::Node Ways[] = {Chase::Up, Chase::Down, Chase::Left, Chase::Right};
    static constexpr int Ahead = 3;  // crossings
    static constexpr float Crossing = 0.25f;

    static Chase::Node Choose(const Chase& chase) {
        Chase::Node way;
        Best(chase, Ahead, &way);
        return way;
    }

    static void Drive(Chase& chase, Chase::Node way) {
        chase.Steer(way);
        for (float t = 0; t < Crossing; t += 0.05f) chase.Step(0.05f);
    }
    static float Safety(const Chase& chase) {
        if (chase.Now() == Chase::State::Caught) return -1000;
        if (chase.Now() == Chase::State::Escaped) return 1000;
        float nearest = 1e9f;
        const auto player = chase.Player();
        for (auto patrol : chase.Patrols())
            nearest = std::min(nearest, std::hypot(patrol.x - player.x, patrol.y - player.y));
        return nearest - 0.3f * std::hypot(player.x - 203, player.y - 213);  // corners are traps
    }
    static float Best(const Chase& chase, int ahead, Chase::Node* choice = nullptr) {
        if (ahead == 0 || chase.Over()) return Safety(chase);
        float best = -1e9f;
        for (auto way : Ways) {
            auto next = chase;
            Drive(next, way);
            if (const float safety = Best(next, ahead - 1); safety > best) {
                best = safety;
                if (choice) *choice = way;
            }
        }
        return best;
    }
};
