// Great wins light up every phone; made-up ones light up nothing.
#include "Game/Cars/CarFacts.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Boxes.h"
#include "UI/Chat/TgChat.h"
#include "UI/Shows/Celebration.h"
#include "phone_here.h"

using namespace Game;

// Sets off great wins and checks when a layer named Salute appears over the driven phone and when
// it must not. Arrived delivers a container bought for a tenth of its worth and lets it arrive at
// once, so that opening it is a jackpot, and keeps the price for a repeated report. Anna stands
// for the other phones: what she hears was passed on by the server, and her silence means that it
// refused.
class Celebrations : public PhoneHere {
  protected:
    // A container for a tenth of what is inside has arrived.
    std::shared_ptr<CargoBox> Arrived() {
        CargoBox box{.id = 5, .origin = 1, .size = 20, .ship = "ZIM Volga", .port = "Роттердам"};
        FillBox(box, R);
        // FillBox has to run before this, since the price is worked out from the model and year
        // that it puts into the box.
        price = GoodPrice(box.model, box.year) / 10;
        Deliver("box", "Контейнер с торгов", price, Engine::Json::Write(box), 5);
        // The delivery makes the game's own box, so that one is looked up and changed, not the
        // local one. Null means that none came, and the caller checks for it.
        const auto won = std::ranges::find_if(S->boxes, [](auto& b) { return b->won; });
        if (won == S->boxes.end()) return nullptr;
        (*won)->arrives = Now();
        return *won;
    }
    static bool Burning() { return bool(Phone::I->TopLayer()->Find("Salute")); }
    int64_t price = 0;
};

TEST_F(Celebrations, AJackpotLightsUpEveryPhoneOnce) {
    anna.Listen();
    const auto box = Arrived();
    ASSERT_TRUE(box);
    const auto car = OpenBox(box);
    ASSERT_TRUE(car);
    ASSERT_TRUE(Soon(Burning));
    EXPECT_TRUE(Sees("🎉 ДЖЕКПОТ В КОНТЕЙНЕРЕ"));
    const auto message = *anna.Hear().msg;
    EXPECT_EQ(message.fx, "box");
    EXPECT_EQ(message.cr, player);
    EXPECT_EQ(message.cm, car->model);
    Shot("salute");

    // The first salute has to be gone, or Burning could not tell a second one from it.
    auto burnt = [] { return !Burning(); };
    EXPECT_TRUE(Soon(burnt)) << "it takes itself away";
    Celebration::Report({.kind = "box", .model = car->model, .year = car->year, .paid = price}, 0);
    driver.Wait(2);
    EXPECT_FALSE(Burning()) << "the same container again";
}

TEST_F(Celebrations, ANewVipLightsUpTheOthersWhoeverHadItNot) {
    anna.Listen();
    Order({"vip", std::to_string(anna.id), "30"});
    EXPECT_TRUE(Sees("⭐ НОВЫЙ VIP"));
    EXPECT_TRUE(Soon([] { return !Burning(); }));
    Order({"vip", std::to_string(anna.id), "30"});
    driver.Wait(2);
    EXPECT_FALSE(Burning()) << "he was one already";
}

TEST_F(Celebrations, NothingIsBelievedOfAPhone) {
    anna.Listen();
    // Anna was given neither a container nor VIP, so the server knows of nothing behind the first
    // two; the third has a negative model.
    const NCelebrateReq wins[] = {
        {.kind = "box", .model = 257, .year = 2018, .value = 1'000'000'000, .paid = 1},
        {.kind = "vip", .paid = 1},
        {.kind = "box", .model = -1, .paid = 0},
    };
    for (auto& win : wins) EXPECT_FALSE(anna.Post("/api/celebrate", win).ok) << win.kind << win.paid;
    EXPECT_TRUE(anna.Silent());
}

TEST_F(Celebrations, WhatIsOldOrTooSoonIsNotShown) {
    // At 91 seconds the message is too old. Passing it over must not mark id 77 as shown, since
    // the same message with the present time has to burn next.
    NMsg message{.id = 77, .time = int64_t(Now()) - 91, .channel = "global", .cp = "Анна", .fx = "vip"};
    Celebration::Live(message);
    EXPECT_FALSE(Burning());
    message.time = int64_t(Now());
    Celebration::Live(message);
    EXPECT_TRUE(Burning());
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Анна стал VIP-игроком"));
    driver.Wait(0.7);
    Celebration::Live(message);
    int salutes = 0;
    // Counts the layers one by one, because Burning is just as true for two salutes as for one.
    for (auto& child : Phone::I->TopLayer()->Children()) salutes += child->Name() == "Salute";
    EXPECT_EQ(salutes, 1);
    driver.Tap("Анна стал VIP-игроком");
    EXPECT_FALSE(Burning());
    EXPECT_EQ(TgChat::Channel(), "global");
}
