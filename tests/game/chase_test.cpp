// The flight from the police.
#include <gtest/gtest.h>

#include <cmath>

#include "chase_eyes.h"

namespace {

using State = Chase::State;

constexpr float Frame = 1 / 60.0f;
// Streets as fractions of the map: seven columns and six rows. A crossing is {column, row} counted
// from zero, with row 5 at the top, and the player starts at {3, 3}.
const std::vector<float> xs{0.06f, 0.2f, 0.36f, 0.48f, 0.64f, 0.78f, 0.91f};
const std::vector<float> ys{0.09f, 0.23f, 0.42f, 0.56f, 0.73f, 0.91f};

Chase Make(Chase::Rules rules = {60, 0.5f, 1}, int32_t seed = 1) {
    return {xs, ys, rules, Engine::Random(seed)};
}
// Uses up the countdown, so that what a test measures afterwards, places or seconds, begins with
// the chase itself.
void Start(Chase& chase) {
    while (chase.Now() == State::Countdown) chase.Step(Frame);
}

TEST(ChaseRules, GrowWithTheAttentionOfThePolice) {
    struct Case {
        float heat;
        std::vector<int32_t> tools;
        std::optional<float> ease;
        float seconds, step;
        int32_t patrols;
    };
    // Seconds are 26 + 0.35 × heat: 10 gives 29.5 and 100 gives 61. The patrol's step is 0.56 -
    // 0.003 × heat, but not below 0.28, which is why 100 gives no 0.26. Tool 8 adds 0.1 to the
    // step; tool 6 lowers the patrols in the case of 50 but not in that of 100; an ease of 1 takes
    // off two seconds and adds 0.05.
    const Case cases[] = {
        {0, {}, {}, 26, 0.56f, 1},      {100, {}, {}, 61, 0.28f, 5},   {100, {8}, {}, 61, 0.38f, 5},
        {100, {6}, {}, 61, 0.28f, 5},   {10, {}, {}, 29.5f, 0.53f, 1}, {30, {}, {}, 36.5f, 0.47f, 3},
        {50, {6}, {}, 43.5f, 0.41f, 2}, {0, {6}, {}, 26, 0.56f, 1},    {0, {}, 1, 24, 0.61f, 1},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.heat);
        const auto rules = Chase::RulesFor(c.heat, c.tools, c.ease);
        EXPECT_FLOAT_EQ(rules.seconds, c.seconds);
        EXPECT_NEAR(rules.patrolStep, c.step, 1e-5f);
        EXPECT_EQ(rules.patrols, c.patrols);
    }
}

TEST(ChaseDriving, TurnsAtOnceOrAtTheNextCrossing) {
    auto chase = Make();
    Start(chase);
    const auto start = chase.Player();
    chase.Steer(Chase::Left);
    chase.Step(Frame);
    EXPECT_LT(chase.Player().x, start.x);
    chase.Steer(Chase::Right);
    // Between crossings a turn is only remembered, and the later order replaces the earlier. Had
    // Right been kept, he would have turned back and never come to {2, 3}.
    chase.Steer(Chase::Down);  // the last one counts
    for (int i = 0; i < 16; i++) chase.Step(Frame);
    EXPECT_NEAR(chase.Player().x, chase.PlaceOf({2, 3}).x, 0.1f);
    EXPECT_LT(chase.Player().y, start.y);
    for (int i = 0; i < 30; i++) chase.Step(Frame);
    EXPECT_NEAR(chase.Player().y, chase.PlaceOf({2, 2}).y, 0.1f);  // and stops there
}

TEST(ChaseDriving, ACrossingDoesNotHoldUpWhoGoesOn) {
    auto chase = Make({60, 1000, 0});
    Start(chase);
    chase.Hold(Chase::Left);
    const float end = chase.PlaceOf({0, 3}).x;
    for (int i = 0; i < 12; i++) chase.Step(Frame);  // it has gathered speed
    // The frame that passes {1, 3} is measured too: a halt at the crossing would show as a frame
    // with an advance of less than 2.
    while (chase.Player().x > chase.PlaceOf({1, 3}).x) {
        const float before = chase.Player().x;
        chase.Step(Frame);
        EXPECT_GT(before - chase.Player().x, 2) << before;
    }
    for (int i = 0; i < 30; i++) chase.Step(Frame);
    EXPECT_NEAR(chase.Player().x, end, 0.1f);
}

TEST(ChaseDriving, StaysOnTheMap) {
    auto chase = Make({60, 5, 1});
    Start(chase);
    for (int i = 0; i < 300; i++) {
        chase.Steer(Chase::Up);
        chase.Step(Frame);
    }
    EXPECT_EQ(chase.Player().y, chase.PlaceOf({3, 5}).y);
}

TEST(ChaseEnd, WhoStandsStillIsCaught) {
    // At heat 0 there is one patrol and 26 seconds. It must find a standing player within that
    // time, for otherwise the clock would free him.
    for (int32_t seed = 1; seed < 30; seed++) {
        auto chase = Make(Chase::RulesFor(0, {}), seed);
        while (!chase.Over()) chase.Step(Frame);
        EXPECT_EQ(chase.Now(), State::Caught) << seed;
    }
}

// A phone that was put aside for half a minute has not held out for half a minute.
TEST(ChaseEnd, ALongFrameWinsNothing) {
    auto chase = Make();
    Start(chase);
    // One call with an hour may take less than a tenth of a second off the 60, so a step has to
    // cut long frames short.
    chase.Step(3600);
    EXPECT_FALSE(chase.Over());
    EXPECT_GT(chase.TimeLeft(), 59.9f);
}

TEST(ChaseEnd, TimeFrees) {
    // The patrol's step of 20 is longer than the whole chase of 5 seconds, so only time can end
    // it.
    auto chase = Make({5, 20, 1});
    Start(chase);
    int frames = 0;
    for (; !chase.Over(); frames++) chase.Step(Frame);
    EXPECT_EQ(chase.Now(), State::Escaped);
    EXPECT_NEAR(static_cast<float>(frames) * Frame, 5, 0.1f);
}

TEST(ChaseEnd, AHideoutFreesUnlessAPatrolIsNear) {
    auto chase = Make({60, 1000, 0}, 5);  // nobody looks for him
    Start(chase);
    const auto hideout = chase.Hideouts().front();
    const auto goal = chase.PlaceOf(hideout);
    while (std::abs(chase.Player().x - goal.x) > 0.1f || std::abs(chase.Player().y - goal.y) > 0.1f) {
        const auto at = chase.Player();
        // First along the row, then along the column. The 20 frames after each order let him reach
        // a crossing before the next choice, and the margin of 0.1 keeps him from swinging to and
        // fro around the right column.
        chase.Steer(at.x < goal.x - 0.1f   ? Chase::Right
                    : at.x > goal.x + 0.1f ? Chase::Left
                    : at.y < goal.y        ? Chase::Up
                                           : Chase::Down);
        for (int i = 0; i < 20; i++) chase.Step(Frame);
    }
    EXPECT_EQ(chase.Now(), State::Hiding);
    // Four seconds in the hideout are too few and a fifth is enough. The 60 seconds of the chase
    // are far from over, so it is the hideout that frees him.
    for (int i = 0; i < 60 * 4; i++) chase.Step(Frame);
    EXPECT_EQ(chase.Now(), State::Hiding);
    for (int i = 0; i < 60; i++) chase.Step(Frame);
    EXPECT_EQ(chase.Now(), State::Escaped);
}

TEST(ChaseEnd, IsWonByWhoLooksAhead) {
    for (float heat : {4.0f, 45.0f, 60.0f}) {
        int escaped = 0;
        for (int32_t seed = 1; seed <= 10; seed++) {
            auto chase = Make(Chase::RulesFor(heat, {}), seed);
            while (!chase.Over()) Eyes::Drive(chase, Eyes::Choose(chase));
            escaped += chase.Now() == State::Escaped;
        }
        EXPECT_GT(escaped, 5) << heat;
    }
}

}  // namespace
