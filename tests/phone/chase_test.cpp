// The chase as the player drives it, and what may happen to the phone meanwhile.
#include "Engine/App.h"
#include "Engine/Input.h"
#include "Game/Hooks.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Street/Crimes.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone/Hooks.h"
#include "UI/Street/ChaseGame.h"
#include "game/chase_eyes.h"
#include "phone_in_hand.h"

namespace {

using Engine::Key;

class ChaseInHand : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
    }
    void Noticed() {
        Game::S->crime = 0;
        Game::S->chaseAt = Game::Now();
        driver.Wait(0.1);
    }
    static Ref<ChaseGame> Game_() { return Stage::Top() ? Stage::Top()->object().Get<ChaseGame>() : nullptr; }
    static Key KeyFor(Chase::Node way) {
        return way == Chase::Up     ? Key::Up
               : way == Chase::Down ? Key::S
               : way == Chase::Left ? Key::A
                                    : Key::Right;
    }
    void Escape() {
        while (Game_() && !Game_()->Model().Over()) {
            driver.Key(KeyFor(Eyes::Choose(Game_()->Model())));
            driver.Wait(Eyes::Crossing - 0.017);
        }
    }
    static Engine::Vec2 Car() { return Game_()->Model().Player(); }
};

TEST_F(ChaseInHand, IsWonOnTheKeyboardAndPaysOnce) {
    Noticed();
    ASSERT_TRUE(Game_());
    const int64_t before = Game::S->cash;
    Escape();
    EXPECT_TRUE(driver.Sees("Ушёл!"));
    const int64_t won = Game::S->cash;
    EXPECT_GT(won, before);  // though the program may end while he still reads it
    driver.Wait(2.5);
    EXPECT_FALSE(Game_());
    EXPECT_EQ(Game::S->cash, won);
    EXPECT_EQ(Game::S->statEscapes, 1);
}

TEST_F(ChaseInHand, TurnsOnTheNextFrame) {
    Noticed();
    driver.Wait(1.5);
    const auto start = Car();
    driver.Key(Key::Left);
    driver.Wait(0);
    EXPECT_LT(Car().x, start.x);
    driver.Wait(0.4);
    const auto crossing = Car();
    driver.Swipe({200, 500}, {200, 400}, 0.05);
    driver.Wait(0.02);
    EXPECT_GT(Car().y, crossing.y);
}

// One thumb drives: it slides over the pad, and its way goes on while it stays.
TEST_F(ChaseInHand, FollowsAThumbThatSlides) {
    Noticed();
    driver.Wait(1.5);
    const auto start = Car();
    driver.Do("down 285 633");  // right
    driver.Wait(0.6);
    const auto right = Car();
    EXPECT_GT(right.x, start.x + 60);  // more than one crossing
    EXPECT_EQ(right.y, start.y);
    driver.Do("up");
    driver.Swipe({285, 633}, {215, 575}, 0.1);  // and up, without lifting
    driver.Wait(0.8);
    EXPECT_GT(Car().y, start.y);
    const auto rest = Car();
    driver.Wait(0.3);
    EXPECT_EQ(Car(), rest);
}

// Of two keys that are down the later one counts, not only for one crossing.
TEST_F(ChaseInHand, FollowsTheLatestKey) {
    Noticed();
    driver.Wait(1.5);
    const auto start = Car();
    Engine::Input::FeedKey(Key::Right, true);
    driver.Wait(0.1);
    Engine::Input::FeedKey(Key::Up, true);
    driver.Wait(0.8);
    const auto top = Car();
    EXPECT_GT(top.y, start.y + 120);  // two crossings
    Engine::Input::FeedKey(Key::Up, false);
    driver.Wait(0.3);
    EXPECT_GT(Car().x, top.x + 30);
    Engine::Input::FeedKey(Key::Right, false);
}

TEST_F(ChaseInHand, WhoStandsStillGoesToJail) {
    Noticed();
    driver.Wait(20);
    EXPECT_TRUE(Game::Jailed());
    EXPECT_FALSE(Game_());
    EXPECT_TRUE(driver.Sees("СИЗО № 1"));
    EXPECT_TRUE(driver.Sees("Статья: Слить бензин"));
}

// Neither free loot nor jail for whom something else has stopped.
TEST_F(ChaseInHand, WaitsWhileThePlayerCannotDrive) {
    driver.Wait(15);  // a program that has just started has more time to connect
    Noticed();
    driver.Wait(1.5);
    const auto usable = PhoneHooks::LinkUsable;
    Replace(PhoneHooks::LinkUsable, [] { return false; });
    driver.Wait(60);
    ASSERT_TRUE(Game_());
    EXPECT_GT(Game_()->Model().TimeLeft(), 20);
    EXPECT_FALSE(Game_()->Model().Over());
    PhoneHooks::LinkUsable = usable;
    driver.Wait(60);  // he has put the phone down
    ASSERT_TRUE(Game_());
    EXPECT_TRUE(driver.Sees("Коснитесь экрана, чтобы продолжить"));
    Escape();
    driver.Wait(2.5);
    EXPECT_EQ(Game::S->statEscapes, 1);
}

TEST_F(ChaseInHand, BeginsWithATouchOfWhoWasAtAnotherWindow) {
    Engine::App::focusChanged(false);
    Noticed();
    driver.Wait(60);
    Engine::App::focusChanged(true);
    for (bool held : {true, false}) {  // he has come with Ctrl+Alt+Right
        Engine::Input::FeedKey(Key::Control, held);
        driver.Wait(0.3);
    }
    driver.Wait(5);  // he still looks what has happened
    ASSERT_TRUE(Game_());
    EXPECT_EQ(Game_()->Model().Now(), Chase::State::Countdown);
    EXPECT_TRUE(driver.Sees("Коснитесь экрана, чтобы продолжить"));
    driver.Tap(Engine::Vec2{200, 400});
    driver.Wait(0.1);
    EXPECT_FALSE(driver.Sees("Коснитесь экрана, чтобы продолжить"));
    driver.Wait(20);
    EXPECT_TRUE(Game::Jailed()) << "now it runs, whether he drives or not";
}

TEST_F(ChaseInHand, StandsStillBehindALockedScreen) {
    Noticed();
    driver.Wait(2);
    ASSERT_TRUE(Game_());
    ASSERT_EQ(Game_()->Model().Now(), Chase::State::Running);
    Engine::Input::FeedKey(Key::Right, true);
    driver.Wait(0.1);
    Engine::App::focusChanged(false);
    driver.Wait(60);
    Engine::App::focusChanged(true);
    Engine::Input::FeedKey(Key::Right, false);  // only now the window learns that he has let go
    driver.Wait(20);
    EXPECT_FALSE(Game::Jailed());
    EXPECT_TRUE(driver.Sees("Коснитесь экрана, чтобы продолжить"));
    driver.Tap(Engine::Vec2{200, 400});
    driver.Wait(20);
    EXPECT_TRUE(Game::Jailed()) << "it goes on";
}

TEST_F(ChaseInHand, GoesOnAfterAKeyOfTheDesktop) {
    Noticed();
    driver.Wait(2);
    Engine::Input::FeedKey(Key::Right, true);
    driver.Wait(0.1);
    const auto before = Car();
    Engine::App::focusChanged(false);  // louder
    driver.Wait(0.2);
    Engine::App::focusChanged(true);
    driver.Wait(0.2);
    EXPECT_GT(Car().x, before.x);
    Engine::Input::FeedKey(Key::Right, false);
}

// The line was gone, the server was being repaired, or the administration had called him into its room.
TEST_F(ChaseInHand, BeginsWithATouchAfterSomethingCoveredTheGame) {
    bool online = true;
    Replace(Hooks::Online, [&] { return online; });
    const auto cover = [&] {
        online = false;
        driver.Wait(20);
        online = true;
        driver.Wait(1);
    };
    cover();
    Noticed();  // the theft has waited, too
    driver.Wait(60);
    ASSERT_TRUE(Game_());
    EXPECT_EQ(Game_()->Model().Now(), Chase::State::Countdown);
    Escape();
    EXPECT_EQ(Game::S->statEscapes, 1);
    driver.Wait(2.5);

    cover();
    driver.Tap(Engine::Vec2{200, 400});  // he is back before it opens
    driver.Wait(10);
    Noticed();
    driver.Wait(2);
    ASSERT_TRUE(Game_());
    EXPECT_EQ(Game_()->Model().Now(), Chase::State::Running);
}

TEST_F(ChaseInHand, BeginsWithATouchAfterTheMachineHasSlept) {
    const double begin = Game::Now() - Engine::Clock::Now();
    Replace(Hooks::ServerNow, [=] { return begin + Engine::Clock::Now(); });  // until the server has answered
    Engine::Clock::Sleep(600);
    driver.Wait(10);  // he logs in
    Noticed();
    driver.Wait(60);
    ASSERT_TRUE(Game_());
    EXPECT_EQ(Game_()->Model().Now(), Chase::State::Countdown);
}

TEST_F(ChaseInHand, StandsStillOnceTheLidWasClosed) {
    const struct {
        std::string locked;
        std::optional<bool> closing, waking, later;  // what the window then hears of its focus
    } table[] = {
        {"never", {}, {}, {}},
        {"as it closes, until a finger opens it", false, {}, true},
        {"as it closes, and no more as it wakes", false, true, {}},
        {"as it wakes", {}, false, true},
    };
    const auto hear = [](std::optional<bool> focus) {
        if (focus) Engine::App::focusChanged(*focus);
    };
    Noticed();
    driver.Wait(1.5);
    for (auto& [locked, closing, waking, later] : table) {
        driver.Tap(Engine::Vec2{200, 400});  // he still drives
        driver.Wait(0.1);
        ASSERT_EQ(Game_()->Model().Now(), Chase::State::Running);
        hear(closing);
        Engine::Clock::Sleep(600);
        hear(waking);
        driver.Wait(0.5);
        hear(later);
        driver.Wait(20);
        ASSERT_FALSE(Game::Jailed()) << "locked " << locked;
        EXPECT_TRUE(driver.Sees("Коснитесь экрана, чтобы продолжить")) << "locked " << locked;
    }
    driver.Tap(Engine::Vec2{200, 400});
    driver.Wait(20);
    EXPECT_TRUE(Game::Jailed()) << "it goes on";
}

// He watches, or has opened it himself, perhaps in a window that gets touches and no focus.
TEST_F(ChaseInHand, AsksNobodyForATouchWhoIsThere) {
    driver.Wait(60);
    bool online = false;  // the line flickers,
    double begin = Game::Now() - Engine::Clock::Now();
    Replace(Hooks::Online, [&] { return online; });
    Replace(Hooks::ServerNow, [&] { return begin + Engine::Clock::Now(); });
    driver.Wait(2);
    online = true;
    begin += 20;  // and the server's clock is learnt anew
    driver.Wait(0.5);
    Engine::App::focusChanged(false);  // so does the desktop
    Engine::App::focusChanged(true);
    Noticed();
    driver.Wait(2);
    ASSERT_TRUE(Game_());
    EXPECT_EQ(Game_()->Model().Now(), Chase::State::Running);
    Game_()->Close();
    Game::S->crime = -1;
    driver.Wait(0.1);

    Engine::App::focusChanged(false);
    ASSERT_TRUE(ChaseGame::OpenFor({.title = "ПОГОНЯ · ИВАН П."}, [](auto) {}));
    driver.Wait(2);
    EXPECT_EQ(Game_()->Model().Now(), Chase::State::Running);
}

TEST_F(ChaseInHand, BeginsAnewWhenThePhoneWasRestarted) {
    Noticed();
    driver.Wait(1.5);
    Phone::I->Restart();
    EXPECT_TRUE(Game::Fleeing());
    driver.Wait(0.1);
    ASSERT_TRUE(Game_());
    EXPECT_EQ(Game_()->Model().Now(), Chase::State::Countdown);
}

TEST_F(ChaseInHand, ClosesWithoutAResultWhenTheCrimeIsGone) {
    Noticed();
    Game::Jail(5, "Решение администрации");
    driver.Wait(0.1);
    EXPECT_FALSE(Game_());
    EXPECT_TRUE(driver.Sees("СИЗО № 1"));
    EXPECT_EQ(Game::S->statCaught + Game::S->statEscapes, 0);
}

TEST_F(ChaseInHand, TellsWhoAskedExactlyOnce) {
    std::vector<ChaseGame::End> ends;
    const auto open = [&] {
        return ChaseGame::OpenFor(
            {.title = "ПОГОНЯ · ИВАН П.", .win = "Оторвался", .lose = "Штраф", .ease = 1},
            [&](auto end) { ends.push_back(end); });
    };
    ASSERT_TRUE(open());
    EXPECT_FALSE(open());
    driver.Wait(15);
    EXPECT_EQ(ends, std::vector{ChaseGame::End::Caught});
    EXPECT_FALSE(Game::Jailed());

    ASSERT_TRUE(open());
    Phone::I->Restart();
    EXPECT_EQ(ends.back(), ChaseGame::End::Abandoned);
    Noticed();  // a crime's chase has nothing to do with it
    driver.Wait(20);
    EXPECT_EQ(ends.size(), 2u);
    EXPECT_TRUE(Game::Jailed());
}

}  // namespace
