// What the phone does while nobody looks: its frame rate, its sounds and its music.
#include <algorithm>
#include <cmath>

#include "Core/Notes.h"
#include "Engine/Audio.h"
#include "Engine/Device.h"
#include "UI/Phone/JailTune.h"
#include "UI/Phone/Sfx.h"
#include "phone_in_hand.h"

using Rhythm = PhoneInHand;
using Engine::Device::TargetRate;

// Checks the phone's idle behaviour by numbers: the target frame rate after a rest, the history of
// played sounds, and the samples of the rendered jail tune. The first two need the phone from the
// fixture, while the tune is computed without it.
TEST_F(Rhythm, RestsWithoutTouchesAndWakesAtTheFirst) {
    Unlock();
    int full = TargetRate();
    EXPECT_GE(full, 60);
    driver.Wait(4);
    EXPECT_EQ(TargetRate(), 30);
    driver.Tap(Engine::Vec2{200, 790});
    // Read with no wait after the tap: the full rate must be back at once.
    EXPECT_EQ(TargetRate(), full);
    Phone::I->OpenApp(AppId::LiveAuction);  // its content moves by itself
    driver.Wait(10);
    EXPECT_EQ(TargetRate(), full);
}

TEST_F(Rhythm, SoundsOnlyWhenThePlayerWantsThem) {
    auto played = [] { return Engine::Audio::History().size(); };
    size_t before = played();
    Game::S->sound = false;
    Sfx::Win();
    EXPECT_EQ(played(), before);
    Game::S->sound = true;
    Sfx::Win();
    ASSERT_EQ(played(), before + 1);
    EXPECT_EQ(Engine::Audio::History().back().clip, "win");
    EXPECT_FLOAT_EQ(Engine::Audio::History().back().volume, 0.8f);
    // 0.025 s at 44100 samples a second is 1102.5, cut to 1102 whole samples.
    EXPECT_NEAR(Sfx::Tone("click", {1800}, 0.025f, 0.25f, 60, false)->Length() * 44100, 1102, 0.01);
}

TEST(JailTune, IsInTuneAndFillsItsLoop) {
    EXPECT_DOUBLE_EQ(Notes::Hz("A4"), 440);
    EXPECT_NEAR(Notes::Hz("E2"), 82.4, 0.05);
    EXPECT_NEAR(Notes::Hz("C#5"), 554.4, 0.05);
    auto tune = JailTune::Render(JailTune::Rate);
    ASSERT_EQ(tune.size(), 407076u);
    auto louder = [](float a, float b) { return std::abs(a) < std::abs(b); };
    for (size_t bar = 0; bar < 16; ++bar) {  // every bar sounds, none is clipped
        // Multiplying before dividing keeps the bars from drifting: a bar is 25442.25 samples, so
        // bar 15 starts at 381633 and its 10000 samples still fit.
        auto first = tune.begin() + static_cast<long>(bar * tune.size() / 16);
        float peak = std::abs(*std::max_element(first, first + 10000, louder));
        EXPECT_GT(peak, 0.05f) << bar;
        EXPECT_LT(peak, 0.95f) << bar;
    }
}
