// A thief's way: from the tool to a car with clean papers.
#include "Game/Player/Life.h"
#include "Game/Street/Crimes.h"
#include "Game/Time/GameClock.h"
#include "UI/Street/ChaseGame.h"
#include "game/chase_eyes.h"
#include "phone_in_hand.h"

namespace {

class Thief : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
        Game::S->level = 5;
        Game::S->cash = 60'000;
        Game::S->account = 9'000'000;
        Phone::I->OpenApp(AppId::Crime);
        driver.Wait(1);
    }
    // Drives away from the police, if they have noticed him.
    void Escape() {
        using Engine::Key;
        driver.Wait(0.2);
        while (Stage::Top()) {
            const auto& chase = Stage::Top()->object().Get<ChaseGame>()->Model();
            const auto way = Eyes::Choose(chase);
            driver.Key(way == Chase::Up     ? Key::Up
                       : way == Chase::Down ? Key::Down
                       : way == Chase::Left ? Key::Left
                                            : Key::Right);
            driver.Wait(Eyes::Crossing - 0.017);
        }
    }
    // Chance is on his side for the next draws: nobody notices him.
    static void BeLucky() {
        constexpr int32_t most = 14;  // others draw too until the deed ends
        const double chance = static_cast<double>(Game::CrimeChance(Game::S->crime));
        for (int32_t seed = 1;; seed++) {
            Engine::Random draws(seed);
            int32_t lucky = 0;
            while (lucky < most && draws.Sample() > chance) lucky++;
            if (lucky < most) continue;
            Game::R = Engine::Random(seed);
            return;
        }
    }
    void Tap(const std::string& text) {
        driver.Tap(text);
        driver.Wait(0.6);
    }
};

TEST_F(Thief, StealsACarAndMakesItHisOwn) {
    EXPECT_TRUE(driver.Sees("Нужно: Набор отмычек"));
    Tap("Снаряга");
    Tap("14 тыс ₽");
    EXPECT_TRUE(driver.Sees("Куплено: Набор отмычек"));
    EXPECT_EQ(Game::S->cash, 46'000);
    Tap("Дела");
    Tap("На дело");
    ASSERT_EQ(Game::S->crime, 4);
    EXPECT_TRUE(driver.Sees("На деле: Угнать машину со двора"));
    BeLucky();
    Game::S->crimeUntil = Game::Now();
    Escape();
    ASSERT_EQ(Game::S->cars.size(), 1u);
    EXPECT_TRUE(driver.WaitFor([&] { return driver.Sees("Следующее дело через"); }, 4));

    Tap("Отмыв");
    EXPECT_TRUE(driver.Sees("В угоне · стоит"));
    Tap("Легализовать · ");
    EXPECT_TRUE(driver.Sees("Легализовать?"));
    Tap("Легализовать");
    EXPECT_TRUE(driver.Sees("Машина легализована"));
    EXPECT_FALSE(Game::S->cars[0]->stolen);
    EXPECT_TRUE(driver.Sees("Таких машин нет."));
    Tap("Журнал");
    EXPECT_TRUE(driver.Sees("1 зап."));
    EXPECT_TRUE(driver.Sees("Угнать машину со двора"));
}

}  // namespace
