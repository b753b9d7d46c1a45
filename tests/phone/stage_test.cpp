// Pages over the whole phone: what may lie above them, who gets Back, and how they end.
#include "UI/Stage/Stage.h"

#include "UI/Online/Ads.h"
#include "UI/Phone/Hooks.h"
#include "phone_in_hand.h"

namespace {

// Opens pages over the phone and checks how they share it with sheets, alerts, apps, the jail and
// adverts. Stage::Open puts a page on top, and Stage::Top names the highest one left. The
// references returned turn false once their page is closed, which is how the tests see that a page
// has ended. Adverts are such pages too, unless Ads::Network is set and takes over the showing.
constexpr Engine::Color Ground{0, 0, 0, 1};

class StagePage : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
    }
};

// A plain Stage keeps its place when Back is pressed; this one gives way, so both answers can be
// tested in one pile.
class Closing : public Stage {
  public:
    void OnBack() override { Close(); }
};

TEST_F(StagePage, StandsStillOnlyUnderWhatTakesTheTouches) {
    auto page = Stage::Open("Game", Ground);
    driver.Wait(0.1);
    EXPECT_FALSE(page->Covered());
    Phone::I->Toast("Сохранено");
    Phone::I->ShowBanner(AppId::Garage, "Готово", "Машина в боксе");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Сохранено"));
    EXPECT_FALSE(page->Covered());
    Phone::I->Alert("Продать?", "");
    driver.Wait(0.5);
    EXPECT_TRUE(page->Covered());
    driver.Tap("OK");
    driver.Wait(0.5);
    EXPECT_FALSE(page->Covered());
    auto above = Stage::Open("Ad", Ground);
    driver.Wait(0.1);
    EXPECT_TRUE(page->Covered());
    EXPECT_FALSE(above->Covered());
    above->Close();
    EXPECT_EQ(Stage::Top(), page);
}

TEST_F(StagePage, BackAsksWhatLiesOnTop) {
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(0.6);
    // The pile from below: app, sheet, lower page, upper page, sheet. Each Back may reach only the
    // topmost of them.
    Phone::I->Sheet("Под страницей", [](Ui& ui) { ui.Label("Ниже"); });
    driver.Wait(0.6);
    auto lower = Stage::Open("Game", Ground);
    auto upper = Stage::Open<Closing>("Show", Ground);
    Phone::I->Sheet("Над страницей", [](Ui& ui) { ui.Label("Выше"); });
    driver.Wait(0.6);
    Phone::I->Back();
    driver.Wait(0.6);
    EXPECT_FALSE(driver.Sees("Над страницей"));
    EXPECT_TRUE(upper);
    Phone::I->Back();
    EXPECT_FALSE(upper);
    for (int i = 0; i < 3; i++) Phone::I->Back();  // this one keeps it
    EXPECT_TRUE(lower);
    // The sheet beneath is still there: the lower page took all three presses and passed none on.
    EXPECT_EQ(Phone::I->OpenSheets().size(), 1u);
    lower->Close();
    Phone::I->Back();
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
    EXPECT_TRUE(Phone::I->OpenedApp());
    Phone::I->Back();
    EXPECT_FALSE(Phone::I->OpenedApp());
}

TEST_F(StagePage, OnTheOverlayLeavesTheClockAboveIt) {
    auto page = Stage::Open("Map", Ground, Phone::I->overlay);
    EXPECT_EQ(Stage::Top(), page);
    EXPECT_EQ(Phone::I->DialogLayer(), Phone::I->overlay) << "its sheets lie above it";
    auto show = Stage::Open("Show", Ground);
    EXPECT_EQ(Stage::Top(), show);
    show->Close();
    // A page on the overlay ends when an app opens.
    Phone::I->OpenApp(AppId::Bank);  // as a note does
    EXPECT_FALSE(page) << "it would hide the app";
}

TEST_F(StagePage, GoesWithThePlayer) {
    auto page = Stage::Open("Game", Ground);
    Phone::I->Restart();
    EXPECT_FALSE(page);
    EXPECT_FALSE(Stage::Top());
}

// Behind bars the phone still talks, but leads nowhere.
TEST_F(StagePage, QuestionsStandAboveTheJail) {
    auto game = Stage::Open("Game", Ground);
    // The hooks are shared by the whole program, so the old ones are kept and put back at the end;
    // otherwise later tests would start in jail.
    const auto jailed = std::exchange(PhoneHooks::Jailed, [] { return true; });
    const auto show = std::exchange(PhoneHooks::ShowJail, [](ObjectRef layer) {
        auto wall = U::Img(layer, Ground, 0, "Wall");
        // The wall takes touches, so the alert's button can be tapped only if the alert lies above
        // it.
        wall->SetTouchable(true);
        return U::Stretch(wall);
    });
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(0.6);
    EXPECT_FALSE(game) << "it would hide the cell";
    Phone::I->Alert("Точно?", "");
    driver.Wait(0.5);
    driver.Tap("OK");
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Точно?"));
    Phone::I->Toast("Слышно");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Слышно"));
    Phone::I->OpenApp(AppId::Bank);
    Phone::I->OpenCenter();
    for (int i = 0; i < 3; i++) Phone::I->Back();
    // Neither the other app, the centre nor Back has led away from the app that was open.
    EXPECT_EQ(Phone::CurrentApp(), AppId::Garage);
    EXPECT_EQ(Phone::I->center->ChildCount(), 0u);
    PhoneHooks::Jailed = jailed;
    PhoneHooks::ShowJail = show;
}

// Adverts

TEST_F(StagePage, AnAdvertPaysOnceAndOnlyAtItsEnd) {
    int rewards = 0;
    const auto watch = [&] { Ads::Show("sto_skip", [&] { rewards++; }); };
    watch();
    watch();  // the second tap of a double tap
    driver.Wait(0.1);
    EXPECT_EQ(Phone::I->fullscreen->ChildCount(), 1u);
    EXPECT_TRUE(driver.Sees("Награда через 5"));
    // 4.8 of the 5 seconds are over, so tapping the timer or pressing Back must neither close the
    // advert nor pay.
    driver.Wait(4.7);
    driver.TapName("Timer");
    Phone::I->Back();
    EXPECT_TRUE(driver.Sees("Награда через 1"));
    EXPECT_EQ(rewards, 0);
    driver.Wait(0.3);
    // Both taps come without a pause between them, yet the reward is given once.
    TapTwice("Закрыть  ×", 0);
    EXPECT_EQ(rewards, 1);
    EXPECT_FALSE(Stage::Top());
}

TEST_F(StagePage, AdvertsNeverStopForGood) {
    int rewards = 0;
    const auto watch = [&] { Ads::Show("sto_skip", [&] { rewards++; }); };
    watch();
    // The restart removes the page before its end; the next advert must still start, so the broken
    // one may not count as running.
    Phone::I->Restart();  // under a running advert
    watch();
    EXPECT_TRUE(Stage::Top());
    Stage::Top()->Close();

    Ads::Watched done;
    // This network only keeps the callback, so the test decides when an advert ends and with what
    // result.
    Ads::Network = [&](auto&, auto watched) { done = watched; };
    watch();
    const auto first = done;
    // Emptied so that the next check shows whether the network was asked a second time.
    done = {};
    watch();
    EXPECT_FALSE(done);  // one at a time
    driver.Wait(181);    // the network went silent
    watch();
    ASSERT_TRUE(done);
    // This callback belongs to the advert that was given up; only the current one may pay, and
    // only on its first call.
    first(true);  // too late
    EXPECT_EQ(rewards, 0);
    done(true);
    done(true);
    EXPECT_EQ(rewards, 1);
    watch();
    done(false);
    driver.Wait(0.3);
    EXPECT_EQ(rewards, 1);
    EXPECT_TRUE(driver.Sees("Досмотрите рекламу до конца"));
    // The lambda refers to locals of this test and must not outlive it.
    Ads::Network = {};
}

}  // namespace
