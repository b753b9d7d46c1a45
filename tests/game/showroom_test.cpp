// New cars from the factory: which are sold, what they cost, and the purchase.
#include "Game/Trade/Showroom.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Money/Econ.h"
#include "Game/Player/Life.h"
#include "world.h"

using namespace Game;

namespace {

class ShowroomTest : public World {
  protected:
    ShowroomTest() { S->cards.clear(); }  // no cashback
};

TEST_F(ShowroomTest, SellsTheLastYearsOfOrdinaryModels) {
    // The tests below walk this list, and an empty one would pass without checking anything.
    EXPECT_GT(ShowroomModels().size(), 100u);
    int fees = 0;
    for (int32_t index : ShowroomModels()) {
        const auto& model = Data::Cars()[size_t(index)];
        SCOPED_TRACE(model.name);
        EXPECT_TRUE(model.kind == CarModel::Ordinary && model.excl == 0);
        EXPECT_LE(OldestShowroomYear(index), NewestYear(index));
        EXPECT_EQ(OldestShowroomYear(index), std::max(2020, model.y0));
        EXPECT_LE(NewestYear(index), 2026);

        // Only cars pay by horsepower; a quad pays a flat sum and a motorcycle nothing.
        const int64_t fee = model.Atv() ? 60'000 : model.Moto() ? 0 : Econ::UtilFee(model.hp);
        // Weights by kind: a hundred cars make 400, while a list mostly of motorcycles would fall
        // short of the sum asked for below.
        fees += model.Atv() ? 1 : model.Moto() ? 2 : 4;
        const int64_t net = ShowroomNet(index, NewestYear(index));
        EXPECT_EQ(net % 10'000, 0);
        EXPECT_GT(net, GoodPrice(index, NewestYear(index)));
        // The same model is priced both ways. At a net price of 1'000'000 the tax is about
        // 220'000; a VIP saves that but still pays the fee.
        vip = false;
        EXPECT_NEAR(double(ShowroomVat(index, NewestYear(index))), 0.22 * double(net), 1000);
        EXPECT_EQ(ShowroomPrice(index, NewestYear(index)), net + ShowroomVat(index, NewestYear(index)) + fee);
        vip = true;
        EXPECT_EQ(ShowroomPrice(index, NewestYear(index)), net + fee) << "VIP players pay no VAT";
    }
    EXPECT_GT(fees, 4 * 100);
}

TEST_F(ShowroomTest, APurchaseCostsItsPriceAndNeedsAPlace) {
    const int32_t model = ShowroomModels()[0], year = NewestYear(model);
    const int64_t price = ShowroomPrice(model, year);
    S->cash = 0;
    // One rouble short, with no cash to help out: the purchase is refused and nothing is taken.
    S->account = price - 1;
    EXPECT_EQ(BuyShowroom(model, year, 3), "Недостаточно средств");
    EXPECT_EQ(S->account, price - 1);
    // The exact price is enough and leaves zero.
    S->account = price;
    EXPECT_EQ(BuyShowroom(model, year, 3), "");
    EXPECT_EQ(S->account, 0);
    ASSERT_EQ(S->cars.size(), 1u);
    const auto& car = *S->cars[0];
    EXPECT_TRUE(car.cond == 100 && car.color == 3 && car.year == year && car.paid == price &&
                !car.registered);
    EXPECT_LT(car.mileage, 60);

    // Money for many cars, so only the full garage can be the reason for the refusal.
    S->account = 100 * price;
    while (FreeSlots() > 0) AddCar();
    const auto cars = S->cars.size();
    EXPECT_EQ(BuyShowroom(model, year, 3), "Нет места в гараже");
    // The place has to be checked before the money is taken.
    EXPECT_TRUE(S->cars.size() == cars && S->account == 100 * price);
}

}  // namespace
