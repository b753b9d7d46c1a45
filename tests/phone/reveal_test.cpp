// The show that opens a container.
#include "Game/Cars/CarFacts.h"
#include "Game/Tables/Data.h"
#include "UI/Phone/BackKey.h"
#include "UI/Reveal/Verdict.h"
#include "phone_in_hand.h"

using namespace Engine;

// Drives the container show as a player would: each fixture test starts on an unlocked phone, and
// Find makes the container that Show opens. Most tests then tap it and let time pass through the
// driver, since the show moves on in timed steps. What is checked is the tree under Root, the open
// state, and the verdict that Judge and Rarity give without any screen.
class Reveal : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
    }
    // Takes the first model whose excl matches; the search has no end of its own, so the table
    // must hold such a row. The price is set back from the value: a profit of -150'000 gives paid
    // = value + 150'000, while expected stays at the value.
    static BoxReveal::Found Find(int32_t excl = 0, int64_t profit = 0) {
        auto car = std::make_shared<Car>();
        while (Data::At(Data::Cars(), car->model).excl != excl) car->model++;
        car->year = Data::At(Data::Cars(), car->model).y1;
        car->cond = 100;
        const int64_t value = Game::Value(*car);
        return {.car = car, .paid = value - profit, .boxNo = "MSKU 482910-7", .size = 40, .expected = value};
    }
    // World y grows upwards and the driver's y downwards, hence the flip by the canvas height.
    void TapContainer() {
        auto target = Root()->Find("Tap");
        const Vec2 at = target->rect.CenterInWorld();
        driver.Tap(Vec2{at.x, U::RootCanvas(target)->Size().y - at.y});
    }
    static ObjectRef Root() { return Phone::I->onboard->Find("BoxReveal"); }
};

TEST_F(Reveal, ClosesAtAnyMomentAndLeavesNothing) {
    BoxReveal::Show(Find());  // pictures and fonts are made once
    driver.Wait(0.5);
    BoxReveal::Close();
    driver.Wait(5);
    // Counted only after a first show has come and gone, so that things made once do not look like
    // leftovers.
    const int before = App::LastFrame().objects;
    for (double moment : {0.0, 0.2, 0.7, 1.2, 2.1, 3.0, 3.4, 6.0}) {
        BoxReveal::Show(Find());
        driver.Wait(0.3);
        TapContainer();
        driver.Wait(moment);
        EXPECT_TRUE(BoxReveal::IsOpen());
        Phone::I->Back();
        EXPECT_FALSE(BoxReveal::IsOpen());
        // The key finds nothing more to close, so Back has ended the show at once, without a wait.
        EXPECT_FALSE(BackKey::Press());
        driver.Wait(6);  // whatever still runs finds nothing to move
        EXPECT_EQ(App::LastFrame().objects, before) << moment;
    }
}

TEST_F(Reveal, OpensOnceHoweverOftenItIsTapped) {
    BoxReveal::Show(Find());
    driver.Wait(0.1);  // still turning
    TapContainer();
    for (int i = 0; i < 5; i++) driver.Tap(Vec2{215, 400});
    EXPECT_TRUE(driver.WaitFor([&] { return bool(Root()->Find("Confetti")); }, 5));
    int bursts = 0;
    for (auto& child : Root()->Children()) bursts += child->Name() == "Confetti";
    EXPECT_EQ(bursts, 1);
    driver.Wait(1);
    driver.Tap("Забрать в гараж");
    driver.Wait(1);
    EXPECT_FALSE(BoxReveal::IsOpen());
    EXPECT_EQ(Phone::CurrentApp(), AppId::Garage);
}

TEST_F(Reveal, ASecondContainerTakesThePlaceOfTheFirst) {
    BoxReveal::Show(Find());
    driver.Wait(0.3);
    TapContainer();
    driver.Wait(1);
    auto next = Find();
    next.boxNo = "TEMU 000001-1";
    BoxReveal::Show(next);
    driver.Wait(8);
    EXPECT_TRUE(driver.Sees("КОНТЕЙНЕР TEMU 000001-1"));
    EXPECT_TRUE(driver.Sees("Нажмите, чтобы сорвать пломбу"));  // the first one's steps do not reach it
    BoxReveal::Close();
}

TEST_F(Reveal, TheCardTellsGainAndLoss) {
    // Breaking even counts as a gain: 0 shows "+0 ₽" and still brings confetti.
    for (int64_t profit : {-150'000, 0, 20'000}) {
        BoxReveal::Show(Find(0, profit));
        driver.Wait(0.3);
        TapContainer();
        driver.Wait(3.5);
        EXPECT_TRUE(driver.Sees(profit < 0 ? "−150 тыс ₽" : profit ? "+20 тыс ₽" : "+0 ₽")) << profit;
        EXPECT_EQ(bool(Root()->Find("Confetti")), profit >= 0);
    }
    BoxReveal::Close();
}

TEST_F(Reveal, RarityFollowsTheValue) {
    // A higher class needs a smaller ratio: 0.94 in class 0 gives rarity 0, but 0.86 in class 2
    // already gives 1. Even a ratio of 100 stops at 3.
    const struct {
        double ratio;
        int32_t cls, rarity;
    } cases[] = {{0.94, 0, 0}, {0.95, 0, 1}, {1.24, 1, 1}, {1.25, 0, 2}, {1.6, 0, 3},
                 {0.84, 2, 0}, {0.86, 2, 1}, {0.71, 3, 1}, {1.35, 3, 3}, {100, 0, 3}};
    for (auto& c : cases) EXPECT_EQ(BoxReveal::Rarity(c.ratio, c.cls), c.rarity) << c.ratio << " " << c.cls;

    auto found = Find();
    found.expected = 0;  // nothing is known: as expected
    EXPECT_EQ(BoxReveal::Judge(found).rarity,
              BoxReveal::Rarity(1, Data::At(Data::Cars(), found.car->model).cls));
    // These cars cost just what they are worth, so the ratio does not earn the 3 and 4; the
    // model's excl does.
    EXPECT_EQ(BoxReveal::Judge(Find(1)).rarity, 3);
    EXPECT_EQ(BoxReveal::Judge(Find(2)).rarity, 4);
    EXPECT_EQ(BoxReveal::Judge(Find(3)).rarity, 4);
}
