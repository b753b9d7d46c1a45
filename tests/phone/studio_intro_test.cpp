// The film at the start of the program: it never holds the player up.
#include "Engine/Resources.h"
#include "UI/FirstRun/StudioIntro.h"
#include "UI/Phone/Hooks.h"
#include "phone_in_hand.h"
#include "source_file.h"

namespace {

// Each test gets a film in its own folder, and the resources are pointed at that folder. A test
// can call GiveFilm again to replace the film by something else.
class Intro : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        GiveFilm(*Engine::Files::Read(SourceFile("tests/engine/fixtures/film.webm")));  // of one second
    }
    void TearDown() override {
        // The resource folder is shared by the whole program, so it is reset for the tests that
        // follow.
        Engine::Resources::SetFolder("");
        PhoneInHand::TearDown();
    }
    void GiveFilm(const std::string& bytes) {
        Engine::Files::MakeFolder(TestFolder() + "/assets/VendaroBrand");
        Engine::Files::Write(TestFolder() + "/assets/VendaroBrand/lv_intro.webm", bytes);
        Engine::Resources::SetFolder(TestFolder() + "/assets");
    }
    static int Count() {
        int count = 0;
        // Each comparison adds 0 or 1, so a second film laid over the first would be counted.
        for (auto& root : Engine::App::Roots()) count += root->Name() == "StudioIntro";
        return count;
    }
};

}  // namespace

TEST_F(Intro, CoversThePhoneAndLeavesNothingBehind) {
    StudioIntro::Show();
    // A second call while the film runs must not open another one.
    StudioIntro::Show();
    driver.Wait(0.2);
    EXPECT_EQ(Count(), 1);
    EXPECT_TRUE(StudioIntro::Playing());
    EXPECT_FALSE(driver.Sees("Смахните вверх, чтобы открыть"));
    // Together with the wait above this makes 1.5 seconds, more than the film's one.
    driver.Wait(1.3);
    EXPECT_EQ(Count(), 0);
    EXPECT_FALSE(StudioIntro::Playing());
    EXPECT_TRUE(driver.Sees("Смахните вверх, чтобы открыть"));
}

TEST_F(Intro, GoesWithATapButNotWithTheOneThatStartedTheGame) {
    StudioIntro::Show();
    driver.Wait(0.1);
    // This tap comes too early and has no effect: 0.4 seconds later the film still plays.
    driver.Tap(Engine::Vec2{200, 500});
    driver.Wait(0.4);
    EXPECT_TRUE(StudioIntro::Playing());
    driver.Wait(0.1);
    driver.Tap(Engine::Vec2{200, 500});
    EXPECT_TRUE(StudioIntro::Playing());
    // The second tap lets the film go within 0.4 seconds. That is about 0.9 seconds after the
    // start, before the film would have ended by itself.
    driver.Wait(0.4);
    EXPECT_FALSE(StudioIntro::Playing());
    EXPECT_TRUE(Phone::I->IsLocked());  // no tap went through
}

TEST_F(Intro, IsLeftOutWhenTheFilmIsMissingOrBroken) {
    GiveFilm("no film");
    StudioIntro::Show();
    // A broken film gets half a second to be given up, while a missing one must not be playing
    // even right after Show.
    driver.Wait(0.5);
    EXPECT_FALSE(StudioIntro::Playing());
    Engine::Resources::SetFolder("/nowhere");
    StudioIntro::Show();
    EXPECT_FALSE(StudioIntro::Playing());
    EXPECT_EQ(Count(), 0);
}
