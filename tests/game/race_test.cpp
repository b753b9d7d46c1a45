// What decides a race, and what it pays.
#include <gtest/gtest.h>

#include "Game/Race/Tracks.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"

// The expected sums fit 85% of the first number times the second: 333'333 × 3 = 999'999, of which
// 85% is 849'999.15, so 849'999 is paid.
TEST(RaceRules, TheWinnersShareIsRoundedToWholeRoubles) {
    EXPECT_EQ(Race::Prize(100'000, 2), 170'000);
    EXPECT_EQ(Race::Prize(333'333, 3), 849'999);
    EXPECT_EQ(Race::Prize(10'010, 1), 8508);  // 8508.5: the even one
    EXPECT_EQ(Race::Prize(10'030, 1), 8526);  // 8525.5
}

TEST(RaceRules, EachTrackFavoursItsCars) {
    const Perf plain{.hp = 150, .accel = 9, .top = 190, .handling = 50, .weight = 1400};
    Perf strong = plain, nimble = plain, fast = plain;
    strong.accel = 7;
    nimble.handling = 65;
    fast.top = 240;
    // The time of a is taken with luck 1 and that of b with luck -1, and the lower time wins. The
    // lead must therefore outweigh the whole distance between these two ends.
    const auto beats = [](const Perf& a, const Perf& b, int32_t track) {  // whatever the luck
        return Race::TimeOf(a, track, 1) < Race::TimeOf(b, track, -1);
    };
    EXPECT_TRUE(beats(strong, nimble, 0));
    EXPECT_TRUE(beats(fast, nimble, 1));
    EXPECT_TRUE(beats(nimble, strong, 2));
    EXPECT_FALSE(beats(nimble, plain, 5)) << "on ice luck decides as well";
}

TEST(RaceRules, NoCarIsBetterThanItsModelCanBe) {
    for (int32_t model = 0; model < int32_t(Data::Cars().size()); model++) {
        const Perf best = Race::BestOf(model);
        // Two cars are measured for each model, as BestOf has to bound both the plain model and
        // one in full condition with tEng at 5.
        for (const Perf& car :
             {Game::BasePerf(model), Game::RacePerf(Car{.model = model, .cond = 100, .tEng = 5})}) {
            // Acceleration is a time, so the best is the smallest. Gold models are left out of
            // this line only; their top speed and handling are still checked.
            if (!Data::IsGold(model)) EXPECT_LE(best.accel, car.accel) << model;
            EXPECT_GE(best.top, car.top) << model;
            EXPECT_GE(best.handling, car.handling) << model;
        }
    }
}
