// Cars that are let, and how they come back.
#include <cmath>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/CarRent.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

// A self-employed owner whose balance starts at zero, so the account later shows just what the
// rents have brought in. Form 1 is enough, since letting cars needs no company.
class CarRentTest : public World {
  protected:
    CarRentTest() {
        S->bizForm = 1;
        S->cards.clear();     // no cashback
        S->notify138 = true;  // notes of all apps are shown
        S->account = 0;
    }

    // Every call puts one more car into S->cars. The policy is kept as the moment it ends, not as
    // a length, so it has to lie beyond any leap of the clock that a test makes.
    std::shared_ptr<Car> Ready() {
        auto car = AddCar(93);
        car->registered = true;
        car->plateNum = "А001АА";
        car->plateReg = "77";
        car->osagoUntil = now + 1e6;
        return car;
    }
    // Lets the car for three minutes and waits for its return. The note's title.
    std::string Let(const std::shared_ptr<Car>& car, float rating) {
        // The clock is moved by hand to the very end of the rent, 3 × 60 = 180 seconds, and
        // FinishRent is called directly instead of through Tick. The title is that of notes[0], so
        // a test that tells the ends apart must empty the notes first, or it may read an older
        // one.
        Renter renter{.name = "Иван Петров", .rating = rating, .perMin = 1000, .minutes = 3};
        EXPECT_EQ(StartRent(*car, renter), "");
        EXPECT_EQ(car->busyUntil, now + 180);
        now += 180;
        FinishRent(*car);
        return S->notes.empty() ? "" : S->notes[0]->title;
    }
};

TEST_F(CarRentTest, AReliableManBringsTheCarAndTheMoney) {
    auto car = Ready();
    for (int i = 0; i < 100; i++) {
        car->cond = 85;
        car->osagoUntil = now + 1e6;
        Let(car, 5);
        ASSERT_EQ(car->state, CarState::Idle);
        ASSERT_LT(car->cond, 85);
        // Wear is at most 0.8 for a minute: three minutes leave at least 85 - 2.4 = 82.6, and 0.01
        // is room for rounding.
        ASSERT_GE(car->cond, 85 - 3 * 0.8f - 0.01f);
    }
    EXPECT_EQ(S->txns[0]->title.find("Аренда: " + CarName(*car)), 0u);
    EXPECT_GT(S->account, 100 * 2500);

    // The clock does it, however long the phone was off.
    EXPECT_EQ(StartRent(*car, {.name = "Иван Петров", .rating = 5, .perMin = 1000, .minutes = 3}), "");
    now += 100;
    Tick();
    EXPECT_EQ(car->state, CarState::Rent);
    const int64_t revenue = S->bizRevRent;
    // The first tick comes long after the end and books the rent; the second, one second later,
    // must book nothing more. 3 × 1000 rubles become a revenue of 3600, a factor of 1.2.
    for (double away : {100'000, 1}) {
        now += away;
        Tick();
    }
    EXPECT_EQ(car->state, CarState::Idle);
    EXPECT_EQ(S->bizRevRent - revenue, 3600);
}

TEST_F(CarRentTest, ABadOneCrashesStealsOrRunsOff) {
    std::map<std::string, int> ends;
    for (int32_t seed = 0; seed < 400; seed++) {
        R = Engine::Random(seed);
        S->cars.clear();
        S->notes.clear();
        auto car = Ready();
        car->gold = seed % 2;
        // Gold goes by seed % 2 and the casco policy by seed % 4, so each of the four combinations
        // gets 100 of the 400 seeds.
        car->kaskoUntil = seed % 4 < 2 ? now + 1e6 : 0;
        const int64_t value = Value(*car), account = S->account = 100'000;
        const auto end = Let(car, 1);
        ends[end]++;
        const int64_t gained = S->account - account;
        // A stolen car leaves S->cars, but the pointer here keeps it alive, so it can still be
        // shown that nobody can let it again. The thief pays no rent: the only gain is 80% of the
        // value, if there was a policy.
        if (end == "Угон!") {
            EXPECT_FALSE(car->gold);
            EXPECT_FALSE(Has(S->cars, *car));
            EXPECT_EQ(gained,
                      car->kaskoUntil > 0 ? static_cast<int64_t>(0.8 * static_cast<double>(value)) : 0);
            EXPECT_NE(StartRent(*car, {}), "");
        } else if (end == "Арендатор скрылся") {
            EXPECT_EQ(gained, -5000);
            EXPECT_EQ(car->cond, 70);
        } else if (end == "ДТП с арендованной машиной") {
            EXPECT_TRUE(car->cond >= 40 && car->cond <= 65) << car->cond;
            EXPECT_GE(gained, 1500);
        }
    }
    // More than a quarter ends badly; of that half in crashes. A gold car is never stolen.
    EXPECT_NEAR(ends["ДТП с арендованной машиной"], 55, 20);
    // A rating of 1 has a risk of 0.275, so 400 × 0.275 = 110 rents end badly and 55 of them are
    // no crash. Half of the cars are gold; if half of the other 27 or so are stolen, that makes
    // about 14 thefts and leaves 41 who ran off.
    EXPECT_NEAR(ends["Угон!"], 14, 10);
    EXPECT_NEAR(ends["Арендатор скрылся"], 41, 18);
}

// The phone was off, and the policy has ended since.
TEST_F(CarRentTest, TheInsuranceCountsThatHeldWhenTheCarWasStolen) {
    // The rent ends after 180 seconds, when a policy of 200 still holds and one of 100 does not.
    // FinishRent runs only eight hours later, with both expired, so looking at the present time
    // would pay in neither case.
    for (const double policy : {200, 100}) {
        int64_t paid = -1;
        // Minus one means that no car has been stolen yet. Zero can't mean that, for it is the
        // right answer for a theft without insurance. Seeds are tried until one gives a theft.
        for (int32_t seed = 0; paid < 0; seed++) {
            R = Engine::Random(seed);
            S->notes.clear();
            auto car = Ready();
            car->kaskoUntil = now + policy;
            ASSERT_EQ(StartRent(*car, {.name = "Иван Петров", .rating = 1, .perMin = 1000, .minutes = 3}),
                      "");
            const int64_t account = S->account;
            now += 8 * 3600;
            FinishRent(*car);
            if (LastNote().starts_with("Угон!")) paid = S->account - account;
            S->cars.clear();
        }
        EXPECT_EQ(paid > 0, policy > 180);
    }
}

TEST_F(CarRentTest, WhoWantsTheCar) {
    auto car = Ready();
    for (int i = 0; i < 50; i++) {
        const auto renters = GenRenters(*car);
        ASSERT_EQ(renters.size(), 4u);
        EXPECT_GE(renters.front().rating, 4.3f);
        EXPECT_LE(renters.back().rating, 2.6f);
        for (size_t k = 0; k < 4; k++) {
            auto& renter = renters[k];
            EXPECT_TRUE(k == 0 || renters[k - 1].rating >= renter.rating);
            EXPECT_TRUE(renter.minutes >= 3 && renter.minutes <= 8);
            EXPECT_TRUE(renter.perMin >= 100 && renter.perMin % 10 == 0);
        }
        // The worst renter offers more than the best: the higher price is what makes his risk
        // worth a thought.
        EXPECT_GT(renters.back().perMin, renters.front().perMin);
    }
    EXPECT_EQ(RentRisk(5), 0);
    EXPECT_FLOAT_EQ(RentRisk(1), 0.275f);
}

TEST_F(CarRentTest, WhyACarIsNotLet) {
    auto car = Ready();
    // The reasons pile up and none is taken away, so each new answer also shows which reason comes
    // first: insurance before condition, being busy before insurance, the form of business before
    // that. The kind of car and its absence are told even to an owner without a form.
    car->cond = 29;
    EXPECT_EQ(RentCheck(*car), "Слишком плохое состояние (от 30%)");
    car->osagoUntil = 0;
    EXPECT_NE(RentCheck(*car).find("ОСАГО"), std::string::npos);
    SetOffered(car->id, true);  // to other players: it is not idle, whatever its state says
    EXPECT_EQ(RentCheck(*car), "Машина занята");
    S->bizForm = 0;
    EXPECT_EQ(RentCheck(*car),
              "Сдавать машины в аренду можно только самозанятому — оформите в Госслуге → Бизнес");
    EXPECT_EQ(RentCheck(*AddCar(Data::MotoFrom)), "В аренду сдаются только легковые машины");
    EXPECT_EQ(RentCheck(Car()), NoCar);
}

}  // namespace
