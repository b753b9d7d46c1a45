// The player on the road, his cars on carriers, and his home in another city.
#include "Game/Transport/Travel.h"

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Street/Crimes.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/Tick.h"
#include "Game/Transport/Transit.h"
#include "world.h"

using namespace Game;

namespace {

constexpr int32_t Moscow = 0, Kazan = 6;

class Road : public World {
  protected:
    Road() {
        S->lastTick = now;
        S->account = 1'000'000;
        S->region = Moscow;
    }
    void Pass(double seconds) {
        // The time is split so that a second tick follows shortly after the first: Pass(29) ticks
        // at 28.7 and at 29. `seconds` must be more than 0.3, or the first step would not move the
        // clock forward.
        for (double step : {seconds - 0.3, 0.3}) {  // a tick at a moment that had one does nothing
            now += step;
            Tick();
        }
    }
    std::shared_ptr<Car> AddRoadworthy() {
        auto car = AddCar(7);
        car->registered = true;
        car->plateNum = "А001АА";
        car->plateReg = "77";
        car->osagoUntil = now + 1e6;
        return car;
    }
};

TEST_F(Road, DistancesTakeTimeAndMoney) {
    EXPECT_DOUBLE_EQ(TravelSeconds(5, ByCar), 20);
    EXPECT_DOUBLE_EQ(TravelSeconds(1240, ByCar), 120);
    EXPECT_NEAR(TravelSeconds(1240, ByTaxi), 109.4, 0.05);
    S->region = 0;
    // The fares below are for a region with a coefficient of 1; if several have it, the last is
    // taken.
    for (size_t i = 0; i < Data::Regions().size(); i++)
        if (Data::Regions()[i].coef == 1) S->region = static_cast<int32_t>(i);
    EXPECT_EQ(TaxiFare(500, 0), 8'300);
    EXPECT_EQ(TaxiFare(500, 2), 22'300);
}

TEST_F(Road, ACarTakesHimThereAndBack) {
    auto car = AddRoadworthy();
    // Good enough for the way to Kazan but, after its wear, not for the way back, which is refused
    // further down.
    const float cond = car->cond = 25;
    const int32_t km = TravelKm(Kazan), before = car->mileage;
    ASSERT_EQ(StartTravel(Kazan, ByCar, car, 0), "");
    EXPECT_EQ(StartTravel(Moscow, ByTaxi, nullptr, 0), "Вы уже в пути");
    // Stops one second short, so he is still in Moscow; the next 1.5 seconds bring him half a
    // second past the arrival.
    Pass(TravelSeconds(km, ByCar) - 1);
    EXPECT_EQ(Location(), Moscow);
    EXPECT_EQ(car->state, CarState::Transit);
    EXPECT_TRUE(Drives(*car));
    Pass(1.5);
    EXPECT_FALSE(Drives(*car));
    EXPECT_EQ(Location(), Kazan);
    EXPECT_TRUE(Engine::Strings::Contains(StaysAway(car->model), "останется в городе Казань"));
    EXPECT_TRUE(car->state == CarState::Idle && car->region == Kazan && car->mileage == before + km);
    EXPECT_LT(car->cond, cond);
    EXPECT_EQ(StartTravel(Moscow, ByCar, car, 0), "Машина не доедет — нужен ремонт");
    ASSERT_EQ(StartTravel(Moscow, ByTaxi, nullptr, 2), "");
    Pass(5000);  // the phone was off
    // Much more time than the ride takes has passed at once, and the journey must still be
    // settled. A location of -1 means that he is in his home city.
    EXPECT_EQ(S->location, -1);
    EXPECT_EQ(StaysAway(car->model), "");
    EXPECT_EQ(S->statTrips, 2);
    EXPECT_EQ(TravelCarCheck(*car), "Машина в другом городе (Казань)");
}

TEST_F(Road, ARefusedJourneyCostsNothing) {
    // 200 in all, too little for petrol or a taxi; the last check proves that no refusal took any
    // of it or left the car on the road.
    S->account = S->cash = 100;
    auto car = AddRoadworthy();
    EXPECT_EQ(StartTravel(Moscow, ByTaxi, nullptr, 0), "Вы уже здесь");
    EXPECT_EQ(StartTravel(Kazan, ByCar, nullptr, 0), "Выберите машину");
    EXPECT_EQ(StartTravel(Kazan, ByCar, car, 0), "Не хватает денег на бензин");
    EXPECT_EQ(StartTravel(Kazan, ByTaxi, nullptr, 0), "Недостаточно средств");
    EXPECT_TRUE(Money() == 200 && !Traveling() && car->state == CarState::Idle);
}

// Journeys, jobs, crimes and arrests.
TEST_F(Road, OneThingAtATime) {
    S->crimeTools = {0};
    ASSERT_EQ(StartCrime(0), "");
    EXPECT_EQ(StartTravel(Kazan, ByTaxi, nullptr, 0), "Сначала закончите текущее дело");
    // The crime is cut short by hand. A job, unlike a crime, does not hold him back: the journey
    // starts and the job is dropped.
    S->crime = -1;
    S->crimeCdUntil = 0;
    ASSERT_EQ(StartJob(0), "");
    ASSERT_EQ(StartTravel(Kazan, ByTaxi, nullptr, 0), "");
    EXPECT_LT(S->job, 0);  // left without pay
    EXPECT_EQ(StartCrime(0), "Вы в дороге");
    EXPECT_EQ(StartJob(0), "Вы в дороге — подработка недоступна");

    Detain("Проба");  // the taxi goes on
    EXPECT_TRUE(Traveling());
    EXPECT_EQ(Location(), Moscow);
    Pass(300);
    EXPECT_EQ(Location(), Kazan);
    EXPECT_EQ(StartTravel(Moscow, ByTaxi, nullptr, 0), "Вы под стражей");
}

// A VIP keeps his car, which comes home from the road by itself.
TEST_F(Road, AnArrestOnTheRoadLeavesTheCarToArrive) {
    vip = true;
    auto car = AddRoadworthy();
    ASSERT_EQ(StartTravel(Kazan, ByCar, car, 0), "");
    Detain("Проба");
    // Driving himself, he is off the road at once, unlike in a taxi, while the car goes on to
    // Kazan without him.
    EXPECT_FALSE(Traveling());
    Pass(300);
    EXPECT_EQ(car->state, CarState::Idle);
    EXPECT_EQ(car->region, Kazan);
    EXPECT_EQ(car->job, "");
    EXPECT_EQ(Location(), Moscow);
}

TEST_F(Road, CarriersBringCars) {
    auto car = AddRoadworthy();
    // Asked before the carrier starts, since the car's `invested` must then show just this sum.
    const int64_t cost = TransitCost(*car, Kazan);
    EXPECT_GE(cost, 5'000);
    EXPECT_EQ(StartTransit(*car, Moscow), "Машина уже в этом регионе");
    ASSERT_EQ(StartTransit(*car, Kazan), "");
    EXPECT_EQ(car->invested, cost);
    EXPECT_EQ(StartTransit(*car, Moscow), "Машина занята");
    Pass(29);
    EXPECT_EQ(car->state, CarState::Transit);
    Pass(300);
    EXPECT_TRUE(car->state == CarState::Idle && car->region == Kazan);
    ASSERT_EQ(StartTransit(*car, Moscow), "");
    EXPECT_EQ(StateName(*car), "В пути в Москву");
}

TEST_F(Road, HomeMovesOnceAWeekOrToAHomeOfHisOwn) {
    auto car = AddCar();
    EXPECT_EQ(MoveHome(Kazan), "Нужна своя квартира или дом в этом городе");
    S->props.push_back(std::make_shared<Prop>(Prop{.id = NextId(), .type = 0, .region = Kazan}));
    ASSERT_EQ(MoveHome(Kazan), "");
    EXPECT_EQ(CarRegion(*car), Moscow);
    // With no region of its own the car counts as being in his home city, so it goes with him to
    // city 2.
    car->region = -1;
    ASSERT_EQ(ChangeCity(2), "");
    EXPECT_EQ(CarRegion(*car), 2);
    EXPECT_EQ(ChangeCity(2), "Вы уже живёте здесь");
    now += 6 * 86400;
    EXPECT_TRUE(ChangeCity(Moscow).starts_with("Сменить город можно раз в 7 дней — следующий раз "));
    // Six days and 86,401 seconds make 604,801, one second over the seven days.
    now += 86401;
    auto repaired = AddCar(), let = AddCar();
    // The cars under repair or at work follow him to Moscow, while the one that is let stays in
    // city 2.
    car->state = CarState::Sto;
    repaired->state = CarState::Work;
    let->state = CarState::Rent;
    EXPECT_EQ(ChangeCity(Moscow), "");
    EXPECT_EQ(CarRegion(*car), Moscow) << "its repair goes on there";
    EXPECT_EQ(CarRegion(*repaired), Moscow);
    EXPECT_EQ(CarRegion(*let), 2);
    EXPECT_EQ(ChangeCity(-1), "Нет такого города");
}

}  // namespace
