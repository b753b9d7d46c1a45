// Luck: the same in every run of a test, so that what passed once passes again. Whoever looks for rare faults
// tries others:
//
//     TEST_LUCK=7 ./test phone
#pragma once
#include <gtest/gtest.h>

#include <cstdlib>

#include "Engine/Random.h"
#include "Game/Chance/Matches.h"
#include "Game/Model.h"

class Luck : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        const char* wanted = std::getenv("TEST_LUCK");
        Game::R = Engine::Random::Shared() = Engine::Random(wanted ? std::atoi(wanted) : 1);
        Game::Unforeseen = [] { return Engine::Random(Game::R.Next()); };
    }
};
inline const bool luckIsKnown = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new Luck);
    return true;
}();
