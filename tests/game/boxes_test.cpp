/*
 * Checks the container auctions: what is drawn into a box, how a bid is placed, and how a box that
 * was won turns into a car. MakeBox draws a whole auction and FillBox only the contents for a
 * given origin, so the tests draw thousands of them and compare the shares with the chances the
 * game states. BidBox and OpenBox work on boxes in the shared state S and reach the outside
 * through Hooks, which the tests replace with their own functions.
 */
#include "Game/Trade/Boxes.h"

#include <map>

#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "world.h"

using namespace Game;

namespace {

class BoxesTest : public World {
  protected:
    BoxesTest() { S->account = 10'000'000; }
    // The hooks outlive a test, while some set here refer to its local variables. They are put
    // back even when a test stops early.
    ~BoxesTest() override {
        Hooks::NeedOnline = [] { return ""; };
        Hooks::Bid = [](auto, auto, auto) {};
        Hooks::Activity = [](auto&, auto) {};
    }
    // Returns the very box that lies in the state, so a test sees what the game changes in it.
    std::shared_ptr<CargoBox> AddBox(CargoBox box) {
        box.id = NextId();
        S->boxes.push_back(std::make_shared<CargoBox>(box));
        return S->boxes.back();
    }
    // A box with drawn contents that is already won and arrives in a minute. The price is set
    // after FillBox, so it is the one the test asked for.
    std::shared_ptr<CargoBox> AddWon(int64_t paid, int32_t origin = 1) {
        CargoBox box{.origin = origin};
        FillBox(box, R);
        box.current = paid;
        box.won = true;
        box.arrives = now + 60;
        return AddBox(box);
    }
};

TEST_F(BoxesTest, ContentsFollowTheOrigin) {
    std::map<int32_t, int> origins;
    int exclusive = 0;
    for (int i = 0; i < 4000; i++) {
        const auto box = MakeBox(now);
        const auto& model = Data::Cars()[size_t(box->model)];
        origins[box->origin]++;
        exclusive += model.excl > 0;
        EXPECT_EQ(model.kind, CarModel::Ordinary);
        // An ordinary model last built in 2019 can only come as a 2019 car; one still in
        // production comes from 2021 to 2026. Exclusive ones may be as old as the model itself.
        EXPECT_GE(box->year, model.excl > 0 ? model.y0 : std::min(2021, model.y1)) << model.name;
        EXPECT_LE(box->year, std::min(model.y1, 2026)) << model.name;
        if (model.excl < 1) {
            EXPECT_GE(model.y1, 2018) << model.name;
        }
        if (box->origin == 1) {
            EXPECT_EQ(model.origin, CarModel::Europe) << model.name;
            EXPECT_GE(model.p1, 1'500'000) << model.name;
        }
        const auto worth = double(BoxExpected(box->origin));
        // The start price lies between 45 and 60 percent of the expected worth, with 5000 to spare
        // for rounding.
        EXPECT_NEAR(double(box->start), 0.525 * worth, 0.075 * worth + 5000);
        EXPECT_EQ(box->step, Data::NiceStep(int64_t(worth)));
        // An auction lasts from 150 to 260 seconds.
        EXPECT_NEAR(box->ends - now, 205, 55);
    }
    // Out of 4000 boxes these are shares of about 12, 26, 34 and 28 percent. The margins are more
    // than four standard deviations wide, so chance alone hardly breaks them.
    EXPECT_NEAR(origins[0], 480, 90);
    EXPECT_NEAR(origins[1], 1056, 130);
    EXPECT_NEAR(origins[2], 1355, 140);
    EXPECT_NEAR(origins[3], 1109, 130);
    EXPECT_LT(exclusive, 50);
    for (int origin = 0; origin < 3; origin++) EXPECT_FALSE(ExclPool(origin).empty());
    // Origin 3 has no exclusive cars, which is why the loop above leaves it out.
    EXPECT_EQ(ExclChance(3), 0);
}

TEST_F(BoxesTest, HoldWhatIsToldBeforeTheBids) {
    constexpr int boxes = 40'000;
    for (int32_t origin = 0; origin < 4; origin++) {
        int moto = 0, exclusive = 0;
        for (int i = 0; i < boxes; i++) {
            CargoBox box{.origin = origin};
            FillBox(box, R);
            const auto& model = Data::Cars()[size_t(box.model)];
            exclusive += model.excl > 0;
            moto += model.Moto();
        }
        // With 40'000 boxes the margin is 600 motorcycles, and 80 exclusive cars in the next
        // check. Fewer boxes would need wider margins.
        EXPECT_NEAR(double(moto) / boxes, double(MotoShare(origin)), 0.015) << origin;
        EXPECT_NEAR(double(exclusive) / boxes, double(ExclChance(origin)), 0.002) << origin;
    }
}

TEST_F(BoxesTest, CheapCarsComeMoreOftenThanDearOnes) {
    int64_t sum = 0, plain = 0;
    const auto pool = BoxPool(1);
    // Each model of the pool counts once here, which gives the average price if all were equally
    // likely. The drawn average must stay below three quarters of it.
    for (int32_t model : pool) plain += Data::Cars()[size_t(model)].p1;
    CargoBox box{.origin = 1};
    for (int i = 0; i < 2000; i++) {
        FillBox(box, R);
        sum += Data::Cars()[size_t(box.model)].p1;
    }
    EXPECT_LT(sum / 2000, plain / int64_t(pool.size()) * 3 / 4);
}

TEST_F(BoxesTest, ABidIsOneStepAndIsSent) {
    auto box = AddBox({.current = 1'000'000, .step = 50'000, .ends = now + 100});
    int64_t sent = 0;
    // Any kind of message other than 1 leaves -1 here and fails the check of the sum below.
    Hooks::Bid = [&](int32_t, int32_t kind, int64_t amount) { sent = kind == 1 ? amount : -1; };
    Hooks::NeedOnline = [] { return "Нет связи с сервером"; };
    EXPECT_EQ(BidBox(*box), "Нет связи с сервером");
    Hooks::NeedOnline = [] { return ""; };
    S->account = 0;
    // The next bid is 1'000'000 and one step of 50'000, so this is one rouble short.
    S->cash = 1'049'999;
    EXPECT_EQ(BidBox(*box), "Не хватает денег для ставки");
    S->account = 1'050'000;
    // One car fills the garage. The money is there by now, so only the missing place can stop the
    // bid.
    AddCar();
    EXPECT_EQ(BidBox(*box), "Нет места в гараже для машины из контейнера");
    S->cars.clear();
    EXPECT_EQ(box->current, 1'000'000);
    EXPECT_EQ(BidBox(*box), "");
    EXPECT_EQ(sent, 1'050'000);
    EXPECT_EQ(box->current, 1'050'000);
    EXPECT_EQ(BidBox(*box), "Ваша ставка уже лидирует");
    now += 100;
    // With another leader the refusal for one's own lead cannot hide the one for time. At exactly
    // the end no bid is taken any more.
    box->leader = "Анна";
    EXPECT_EQ(BidBox(*box), "Торги окончены");
    EXPECT_EQ(S->account, 1'050'000) << "the winner pays, not the bidder";
}

TEST_F(BoxesTest, AnArrivedBoxBecomesOneCar) {
    auto box = AddWon(1'000);
    EXPECT_EQ(OpenBox(box), nullptr) << "it is at sea";
    now += 60;
    auto other = AddCar();
    // The box has arrived, but the garage is full. It has to stay in the list so that it can be
    // opened later.
    EXPECT_EQ(OpenBox(box), nullptr);
    EXPECT_EQ(LastNote(), "Нет места в гараже: Освободите место, чтобы забрать машину из контейнера");
    EXPECT_EQ(S->boxes.size(), 1u);
    std::erase(S->cars, other);

    std::string told;
    Hooks::Activity = [&](auto& text, auto) { told = text; };
    const auto car = OpenBox(box);
    ASSERT_TRUE(car);
    // The test still holds the box after it has left the list, as a screen would, and a second
    // opening must not give a second car.
    EXPECT_EQ(OpenBox(box), nullptr) << "a second tap";
    ASSERT_EQ(S->cars.size(), 1u);
    EXPECT_TRUE(S->boxes.empty());
    EXPECT_EQ(car->model, box->model);
    EXPECT_EQ(car->paid, 1'000);
    EXPECT_EQ(car->defects, "Из контейнера (Европа): новая, без пробега по РФ");
    EXPECT_TRUE(told.starts_with("Открыл контейнер (Европа): " + CarName(*car))) << told;
    // The best deal is the gain, the value of the car less the 1'000 paid for the box.
    EXPECT_EQ(S->bestDeal, Value(*car) - 1'000);
    EXPECT_EQ(S->bestDealName, CarName(*car) + " (контейнер)");
}

}  // namespace
