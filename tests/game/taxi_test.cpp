// The taxi park: papers, drivers, income, and the police on the road.
#include <set>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Map/City.h"
#include "Game/Money/KnownIncome.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/Tick.h"
#include "Game/Transport/RoadStops.h"
#include "Game/Transport/TaxiDrivers.h"
#include "Game/Transport/TaxiLicense.h"
#include "Game/Transport/TaxiPark.h"
#include "Game/Transport/TaxiZones.h"
#include "world.h"

using namespace Game;

namespace {

// Gives a sole trader with a million on the account. The helpers build on each other: Ready makes
// a car that lacks only its licence, OnLine adds that and a driver, and Stopped has the police
// hold such a car.
class Taxis : public World {
  protected:
    Taxis() {
        // The fixed seed makes police stops and bribes come out the same on each run.
        R = Engine::Random(1);
        S->bizForm = SoleTrader;
        S->cards.clear();     // no cashback
        S->notify138 = true;  // notes of all apps are shown
        S->account = 1'000'000;
    }

    static constexpr int32_t Lada = 7;  // cheap enough to be yellow
    std::shared_ptr<Car> Ready(int32_t color = Yellow) {
        auto car = AddCar(Lada);
        car->registered = true;
        // The last digit of the id goes into the plate, so cars made one after another have
        // different numbers.
        car->plateNum = "А00" + std::to_string(car->id % 10) + "АА";
        car->plateReg = "77";
        car->osagoUntil = now + 1e6;
        car->color = color;
        return car;
    }
    std::shared_ptr<Car> OnLine(float rating = 5) {
        auto car = Ready();
        // The licence is given and not bought, so the account still holds its round million.
        car->taxiLic = true;
        const Renter driver{.name = "Иван Петров", .rating = rating, .ava = 120};
        // EXPECT is used because ASSERT can only stand in a function that returns nothing.
        EXPECT_EQ(StartTaxi(*car, &driver), "");
        return car;
    }
    // The police find a reason at once.
    std::shared_ptr<TaxiStop> Stopped(Car& car, bool inZone = false) {
        EXPECT_TRUE(TaxiPolice(car, 1e6, inZone));
        return StopFor(car);
    }
    static void BuyPark(int32_t region = S->region) {
        // Finds the first property with effect 2; its position in the table is its type. The
        // property is added without payment, and the default region is read anew at each call.
        const auto park = std::ranges::find(Data::Props(), 2, &PropType::effect) - Data::Props().begin();
        S->props.push_back(std::make_shared<Prop>(
            Prop{.id = NextId(), .type = static_cast<int32_t>(park), .region = region}));
    }
    // Payments can draw on both, so a test of what something cost has to watch the sum.
    int64_t Balance() const { return S->account + S->cash; }
};

TEST_F(Taxis, TheBankKnowsWhatALargeParkEarnsAndNoAbsenceMakesItMore) {
    S->level = 20;
    const auto live = [&](double seconds) {
        // Plays second by second with a Tick each time, as opposed to the single long jumps
        // further down.
        for (double end = now + seconds; now < end;) now += 1, Tick();
    };
    BuyPark();
    live(60);
    for (int i = 0; i < 10; i++) OnLine()->model = Lada + i % 2;
    // Starting from the negative old total leaves only the difference once the new total is added:
    // 100 before and 700 after give 600.
    int64_t earned = -S->statEarned;
    live(3 * Data::DaySec);
    earned += S->statEarned;
    const auto aDay = static_cast<double>(earned) / 3;
    EXPECT_NEAR(static_cast<double>(AvgDailyIncome()), aDay, aDay * 0.1);
    const auto lines = std::ranges::count(S->txns, "Таксопарк", [](auto& txn) { return txn->title; });
    // Three days of ten taxis make about fifteen lines, or five a day, so the many small payments
    // must be gathered into few.
    EXPECT_NEAR(static_cast<double>(lines), 15, 2);

    // The absences run from three minutes to three days. The estimate is checked right after the
    // return and again after half a minute of play, since either could push it off.
    for (const double hours : {0.05, 0.25, 2.0, 8.0, 72.0}) {
        SCOPED_TRACE(hours);
        now += hours * 3600;
        Tick();
        EXPECT_NEAR(static_cast<double>(AvgDailyIncome()), aDay, aDay * 0.1);
        live(30);
        EXPECT_NEAR(static_cast<double>(AvgDailyIncome()), aDay, aDay * 0.1);
    }
}

TEST_F(Taxis, AreLicensedInTheColourOfTheirClass) {
    auto car = Ready(TaxiBlack);
    ASSERT_LT(TaxiClassOf(*car), 3);
    const auto why = TaxiLicenseCheck(*car);
    EXPECT_NE(why.find("машина должна быть жёлтой — сначала оклейка"), std::string::npos) << why;
    EXPECT_EQ(TaxiWrap(*car, 5), "Такой оклейки нет");
    // Both prices are read before anything is bought. The account below must be lower by exactly
    // one wrap and one licence, so the refused calls cost nothing.
    const int64_t wrap = TaxiWrapPrice(*car), license = TaxiLicensePrice(*car);
    EXPECT_EQ(TaxiWrap(*car, Yellow), "");
    EXPECT_EQ(TaxiWrap(*car, Yellow), "Машина уже такого цвета");
    EXPECT_NE(StartTaxi(*car).find("Нужна лицензия такси"), std::string::npos);
    EXPECT_EQ(BuyTaxiLicense(*car), "");
    EXPECT_EQ(BuyTaxiLicense(*car), "Лицензия уже есть");
    EXPECT_EQ(S->account, 1'000'000 - wrap - license);
    EXPECT_EQ(StartTaxi(*car), "");
    EXPECT_EQ(TaxiWrap(*car, TaxiBlack), "Машина занята");
    // StartTaxi was called without an applicant and still has to find a driver.
    EXPECT_FALSE(car->driver.empty());

    vip = true;
    EXPECT_EQ(TaxiLicensePrice(*car), 0);
    // VIP makes the licence free but not the wrap.
    EXPECT_GE(TaxiWrapPrice(*car), 40'000);
    const auto fits = [](int32_t cls) {
        std::string colors;
        // The range begins at -1 so that a colour that is no row is tried as well.
        for (int32_t color = -1; color < 14; color++)
            if (TaxiColorFits(cls, color)) colors += std::to_string(color) + " ";
        return colors;
    };
    EXPECT_EQ(fits(2), "12 ");
    EXPECT_EQ(fits(3), "0 1 ");
}

TEST_F(Taxis, WhyACarIsNotTaken) {
    auto car = Ready();
    auto why = [&](auto spoil) {
        // Keeps a copy, spoils one thing, asks and then restores the car, so that each answer has
        // a single cause.
        const Car was = *car;
        spoil(*car);
        auto text = TaxiCheck(*car);
        *car = was;
        return text;
    };
    EXPECT_EQ(TaxiCheck(*car), "");
    EXPECT_EQ(why([](Car& c) { c.model = Data::MotoFrom; }), "Таксопарк берёт только легковые машины");
    EXPECT_EQ(why([](Car& c) { c.state = CarState::Rent; }), "Машина занята");
    // 2009 and 59 are each one step below the limit, so a limit moved by one would show.
    EXPECT_EQ(why([](Car& c) { c.year = 2009; }), "Таксопарк берёт машины от 2010 года");
    EXPECT_EQ(why([](Car& c) { c.cond = 59; }), "Нужно хорошее состояние (от 60%)");
    EXPECT_NE(why([](Car& c) { c.osagoUntil = 0; }).find("ОСАГО"), std::string::npos);
    SetOffered(car->id, true);
    EXPECT_EQ(TaxiCheck(*car), OfferedWhy);
    EXPECT_EQ(TaxiWrap(*car, TaxiBlack), OfferedWhy);
    SetOffered(car->id, false);

    // The partner takes two in a region; with a site of one's own there is no limit, and it pays more.
    OnLine(), OnLine();
    // Two other cars are on the line by now, so this one would be the third.
    EXPECT_NE(TaxiCheck(*car).find("максимум 2 машины"), std::string::npos);
    const int64_t before = TaxiTariff(*car).perMin;
    BuyPark();
    EXPECT_EQ(TaxiCheck(*car), "");
    // The site raises the rate by a quarter; the tolerance of 2 is for rounding.
    EXPECT_NEAR(static_cast<double>(TaxiTariff(*car).perMin), static_cast<double>(before) * 1.25, 2);

    // A sheet may still hold what was sold.
    RemoveCar(*car);
    // With a licence in place, only the missing car is left as a reason to refuse.
    car->taxiLic = true;
    EXPECT_EQ(StartTaxi(*car), NoCar);
    EXPECT_EQ(BuyTaxiLicense(*car), NoCar);
    EXPECT_EQ(SendToZone(*car, {}), NoCar);
    EXPECT_EQ(car->state, CarState::Idle);
}

TEST_F(Taxis, EarnForTheTimeThatPassed) {
    auto car = OnLine();
    // Moves the clock, pays the taxi once and returns what that added. Stops are wiped afterwards,
    // together with the car's own mark, because a held taxi earns nothing in the next call.
    auto earned = [&](double seconds) {
        const int64_t before = S->bizRevTaxi;
        now += seconds;
        TickTaxi(*car, now);
        S->taxiStops.clear();  // the police are another test's
        car->taxiStopped = false;
        return S->bizRevTaxi - before;
    };
    const auto due = [&](double seconds) {
        // Repeats the game's whole-number arithmetic: the time is turned into money and cut, then
        // a fifth is added and cut again. At 30 a minute, 12 seconds give 6 and then 7.
        return static_cast<int64_t>(seconds * static_cast<double>(TaxiTariff(*car).perMin) / 60) * 6 / 5;
    };
    EXPECT_EQ(earned(9), 0);
    // The nine seconds that were too short to be paid are not lost: they are paid together with
    // these three.
    EXPECT_EQ(earned(3), due(12));
    // Of three hours away only two are paid.
    EXPECT_EQ(earned(10'800), due(7200));
    EXPECT_EQ(S->txns[0]->title.find("Таксопарк: " + M(*car).name), 0u);
    EXPECT_EQ(S->account, 1'000'000 + car->taxiEarned);

    // A zone lifts no more than its own three minutes of a long absence.
    ASSERT_EQ(SendToZone(*car, {.mult = 2.5f, .name = "Центр", .until = now + 9000}), "");
    EXPECT_EQ(TaxiRides(*car)[0].route, "→ Центр · спрос ×2,5");
    // The zone claims 9,000 seconds but counts for 180. Its factor of 2.5 adds 1.5 times those, so
    // 7,200 seconds are paid like 7,470.
    EXPECT_NEAR(static_cast<double>(earned(7200)), static_cast<double>(due(7200 + 1.5 * 180)), 2);
    // A minute wholly inside the zone is paid like 60 times 2.5, or 150 seconds.
    EXPECT_NEAR(static_cast<double>(earned(60)), static_cast<double>(due(150)), 2);
    for (int i = 0; i < 9; i++) earned(10);
    // More rides than this were made; the list keeps six, with the newest first.
    EXPECT_EQ(TaxiRides(*car).size(), 6u);
    EXPECT_EQ(TaxiRides(*car)[0].time, now);

    car->osagoUntil = now;
    // The limit of 99 rounds ends the loop if the taxi does not come back.
    for (int i = 0; i < 99 && car->state == CarState::Taxi; i++) earned(10);
    EXPECT_EQ(car->state, CarState::Idle);
    EXPECT_NE(LastNote().find("закончилось ОСАГО"), std::string::npos) << LastNote();
}

// What ends in an absence ends at its own time, not when the player comes back.
TEST_F(Taxis, AreNotPaidInTheNightForWhatHadEnded) {
    // Gives a fresh taxi an hour that begins at the same moment in each run, because now itself
    // stays put. The car is removed afterwards, as without a site only two may be on the line.
    const auto earned = [&](double zone, double osago) {
        auto car = OnLine();
        EXPECT_EQ(SendToZone(*car, {.mult = 2, .name = "Центр", .until = now + zone}), "");
        car->osagoUntil = now + osago;
        S->taxiStops.clear();
        TickTaxi(*car, now + 3600);
        const double income = static_cast<double>(car->taxiEarned);
        RemoveCar(*car);
        return income;
    };
    const double hour = earned(0, 1e6);
    // 120 seconds paid twice make 62 minutes' pay in an hour.
    EXPECT_NEAR(earned(120, 1e6), hour * 62 / 60, 5) << "the two minutes of its zone are paid twice";
    // The insurance covers 600 of the 3,600 seconds, which is one sixth.
    EXPECT_NEAR(earned(0, 600), hour / 6, 5) << "nobody drives without insurance";
}

TEST_F(Taxis, ComeBackWhenTheirOwnerIsNoTraderAnyMore) {
    const auto free = OnLine(), held = OnLine();
    const auto stop = Stopped(*held);
    AnnulByPolice();
    const int64_t before = Balance();
    // Ending the business calls the free taxi home without pay, while the held one has to wait. It
    // follows on the first tick after its fine is settled.
    for (auto& car : {free, held}) TickTaxi(*car, now += 60);
    EXPECT_EQ(free->state, CarState::Idle);
    EXPECT_EQ(held->state, CarState::Taxi) << "the police still have it";
    EXPECT_EQ(Balance(), before);
    EXPECT_EQ(StopPay(*stop), "");
    TickTaxi(*held, now += 60);
    EXPECT_EQ(held->state, CarState::Idle);
}

TEST_F(Taxis, WithoutItsSiteOnlyTwoGoOn) {
    const int32_t elsewhere = S->region + 1;
    BuyPark(elsewhere);
    BuyPark();
    List<Car> cars;
    for (int i = 0; i < 8; i++) {
        cars.push_back(OnLine());
        if (i < 3) cars.back()->region = elsewhere;
    }
    // Takes away the site bought last, the one in the home region; the other region keeps its own.
    S->props.pop_back();  // and then the phone lay for a night
    now += 9 * 3600;
    std::vector<bool> home;
    for (auto& car : cars) {
        TickTaxi(*car, now);
        home.push_back(car->state == CarState::Idle);
        EXPECT_EQ(car->taxiEarned > 0, !home.back());
    }
    // Cars 0 to 2 still have their site. Five are left at home, and each one that leaves lowers
    // the count for the next: cars 3, 4 and 5 go, and then 6 and 7 are the two allowed.
    EXPECT_EQ(home, (std::vector<bool>{false, false, false, true, true, true, false, false}));
    EXPECT_TRUE(std::ranges::any_of(S->notes, [](auto& note) {
        return note->text.ends_with("без своей площадки работают не больше 2 машин. Заработано " +
                                    Fmt::Rub(0));
    }));
}

TEST_F(Taxis, ANightAwayBringsMoneyAndNotThePolice) {
    BuyPark();
    List<Car> cars;
    for (int i = 0; i < 60; i++) {
        cars.push_back(Ready());
        // The cars are put on the line by hand, so their last pay must be set too: the night is
        // counted from there.
        cars.back()->state = CarState::Taxi;
        cars.back()->taxiLastPay = now;
        cars.back()->driverRating = 3;
    }
    S->notes.clear();
    now += 30'000;
    for (auto& car : cars) TickTaxi(*car, now);
    for (auto& car : cars) EXPECT_GT(car->taxiEarned, 0);
    // Sixty taxis are away for over eight hours, yet few may be stopped, because the player was
    // not there to decide.
    EXPECT_LT(S->taxiStops.size(), 6u);
    EXPECT_LT(S->notes.size(), 12u);
}

TEST_F(Taxis, DriversApplyAndAnswer) {
    auto car = Ready();
    std::set<std::string> names;
    // Two minutes pass between the lists, so that new people apply.
    for (int i = 0; i < 50; i++, now += 120) {
        const auto people = TaxiApplicants(*car);
        ASSERT_EQ(people.size(), 4u);
        EXPECT_GE(people[0].rating, 4.6f);
        // The list is sorted with the best rating first.
        for (size_t k = 1; k < 4; k++) EXPECT_GE(people[k - 1].rating, people[k].rating);
        EXPECT_GE(people[3].rating, 2.2f);
        names.insert(people[0].name);
    }
    EXPECT_GT(names.size(), 20u);
    // Asking twice at the same moment must give the same people, or the one chosen from the list
    // would not be the one hired.
    EXPECT_EQ(TaxiApplicants(*car)[2].name, TaxiApplicants(*car)[2].name);

    const Renter good{.rating = 4.2f, .minutes = 6, .trips = 900}, middle{.rating = 3.3f, .minutes = 2};
    // The years come from minutes: 6 gives 10 here and 17 gives 21 below. The cases also cover the
    // Russian endings, as in "10 лет", "3 года" and "21 год".
    EXPECT_EQ(DriverAnswer(good, 0), "10 лет за рулём, 900 поездок в такси.");
    EXPECT_EQ(DriverAnswer(middle, 0), "Права 3 года, в такси полгода.");
    EXPECT_EQ(DriverAnswer({.rating = 5, .minutes = 17, .trips = 8341}, 0),
              "21 год за рулём, 8341 поездка в такси.");
    EXPECT_EQ(DriverAnswer({.rating = 3}, 7), "Там начальник был злой, машину забрал из-за мелочи.");
    std::set<std::string> evasive;
    for (int32_t seed = 0; seed < 20; seed++) evasive.insert(DriverAnswer({.rating = 3, .seed = seed}, 1));
    // The seed chooses between two answers to this question.
    EXPECT_EQ(evasive.size(), 2u);
}

TEST_F(Taxis, ZonesAreTheSameForEverybodyForThreeMinutes) {
    // This is a whole multiple of 180, so each round begins exactly where a window does. Only then
    // does a zone end at now + ZonePeriod.
    now = 1.8e9;
    std::set<std::string> seen;
    for (int32_t window = 0; window < 200; window++, now += ZonePeriod) {
        const int32_t region = window % 128;
        const auto zones = Zones(region);
        ASSERT_TRUE(!zones.empty() && zones.size() <= 3);
        std::set<std::pair<int32_t, int32_t>> places;
        std::set<std::string> names;
        for (auto& zone : zones) {
            names.insert(zone.name);
            places.emplace(zone.i, zone.j);
            EXPECT_TRUE(zone.i >= 1 && zone.i <= 5 && zone.j >= 1 && zone.j <= 4);
            EXPECT_TRUE(zone.mult == 2.5f || (zone.mult >= 1.3f && zone.mult <= 2.1f)) << zone.mult;
            EXPECT_EQ(zone.until, now + ZonePeriod);
            seen.insert(zone.name);
        }
        EXPECT_EQ(places.size(), zones.size());
        EXPECT_EQ(names.size(), zones.size()) << "two zones look like one";
        // The last second of the window must still show the same zones. The clock then goes back,
        // so that the next round starts on a boundary again.
        now += 179;
        EXPECT_EQ(Zones(region)[0].name, zones[0].name);
        now -= 179;
    }
    EXPECT_EQ(seen.size(), ZoneNames().size());
}

// Police

TEST_F(Taxis, AFineIsPaidOnceHoweverOftenOneTaps) {
    auto car = OnLine();
    const auto stop = Stopped(*car);
    EXPECT_EQ(LastNote(), "ДПС остановили водителя: Иван Петров на " + CarName(*car) +
                              ": Проверка документов. Решите за 3 минуты — иначе заплатим штраф.");
    EXPECT_EQ(SendToZone(*car, {}), "Водителя остановили ДПС");
    // A car that is already held cannot be stopped a second time.
    EXPECT_FALSE(TaxiPolice(*car, 1e6, false));
    now += 60;
    TickTaxi(*car, now);
    EXPECT_EQ(car->taxiEarned, 0) << "held by the police";

    const int64_t before = Balance();
    S->account = S->cash = 0;
    EXPECT_EQ(StopPay(*stop), "Недостаточно средств");
    // All the money goes back to the account, so Balance() is the same as before.
    S->account = before;
    EXPECT_EQ(StopPay(*stop), "");
    EXPECT_EQ(Balance(), before - stop->fine);
    EXPECT_FALSE(car->taxiStopped);

    // It is settled: nothing costs anything, and the car stays on the line.
    const int64_t paid = Balance();
    // Starts as true to show that the call itself sets it to false.
    bool taken = true;
    EXPECT_EQ(StopPay(*stop) + StopBribe(*stop, taken) + StopChase(*stop, false), "");
    EXPECT_FALSE(taken);
    EXPECT_EQ(Balance(), paid);
    EXPECT_EQ(car->state, CarState::Taxi);
    EXPECT_TRUE(S->fines.empty());
}

TEST_F(Taxis, AStopSettlesItselfUnlessTheDriverIsFleeing) {
    auto car = OnLine();
    auto stop = Stopped(*car, true);
    EXPECT_EQ(stop->reason, "Превышение скорости");
    const int64_t before = Balance();
    fleeingStop = {};
    *fleeingStop = stop->id;
    // The three minutes are over, but the stop named in fleeingStop must stay open until the chase
    // ends.
    now += 200;
    TickStops(now);
    EXPECT_EQ(Balance(), before);
    EXPECT_EQ(StopFor(*car), stop);
    *fleeingStop = 0;
    TickStops(now);
    // The time ran out during the flight, so the first tick after it takes the fine.
    EXPECT_EQ(Balance(), before - stop->fine);
    EXPECT_EQ(StopFor(*car), nullptr);
    EXPECT_EQ(car->state, CarState::Taxi);

    // Without money the car is towed away, and the fine waits for its plate: nobody asked him about his card.
    Stopped(*car);
    S->account = S->cash = 0;
    const auto card = std::make_shared<BankCard>();
    card->type = BankCard::Credit;
    card->limit = 1'000'000;
    // The card has ample credit, but a fine taken without asking must not use it.
    S->cards.push_back(card);
    // At 179 seconds nothing happens yet; the next second is the limit.
    now += 179;
    TickStops(now);
    EXPECT_EQ(car->state, CarState::Taxi);
    now += 1;
    TickStops(now);
    EXPECT_EQ(car->state, CarState::Idle);
    ASSERT_EQ(S->fines.size(), 1u);
    EXPECT_EQ(card->debt, 0);
    EXPECT_NE(TaxiCheck(*car).find("Неоплаченные штрафы"), std::string::npos) << TaxiCheck(*car);

    // A VIP player is not fined, nor told so.
    S->fines.clear();
    vip = true;
    auto favoured = OnLine();
    // VIP spares the fine but not the car, so a second taxi is needed below.
    EXPECT_EQ(StopChase(*Stopped(*favoured), false), "Машина на штрафстоянке");
    EXPECT_TRUE(S->fines.empty());
    S->account = 1'000'000;
    favoured = OnLine();
    EXPECT_EQ(StopPay(*Stopped(*favoured)), "");
    Stopped(*favoured);
    EXPECT_TRUE(LastNote().ends_with("Вы VIP — штрафа нет, через 3 минуты водителя отпустят.")) << LastNote();
    S->notes.clear();
    // Passing a later time lets the stop run out while the clock stays where it is.
    TickStops(now + 180);
    EXPECT_EQ(S->account, 1'000'000) << "neither by his own tap nor by itself";
    EXPECT_TRUE(S->notes.empty());
    EXPECT_EQ(StopFor(*favoured), nullptr);
    vip = false;

    // What left the line by other means is not held any more.
    S->fines.clear();
    auto other = OnLine();
    Stopped(*other);
    // The stop is left behind on purpose: TickStops has to drop it and free the car.
    StopTaxi(*other);
    TickStops(now);
    EXPECT_TRUE(S->taxiStops.empty() && !other->taxiStopped);
}

TEST_F(Taxis, ABribeIsLostWhenItIsRefused) {
    int honest = 0;
    for (int i = 0; i < 60; i++) {
        S->heat = 0;
        S->fines.clear();
        S->account = 1'000'000;
        auto car = OnLine();
        const auto stop = Stopped(*car);
        bool taken = false;
        const auto text = StopBribe(*stop, taken);
        EXPECT_EQ(S->account, 1'000'000 - BribeCost(*stop));
        // A bribe adds 3 to the heat when it is taken and 15 when it is refused.
        EXPECT_EQ(S->heat, taken ? 3 : 15);
        EXPECT_EQ(text.empty(), taken);
        EXPECT_EQ(car->state, taken ? CarState::Taxi : CarState::Idle);
        if (!taken) {
            honest++;
            // A refused bribe doubles the fine and adds 5,000: 1,500 would become 8,000.
            EXPECT_EQ(S->fines.at(0)->amount, 2 * stop->fine + 5000);
        }
        // A car whose bribe was taken is still on the line and would soon fill the two places.
        RemoveCar(*car);
    }
    // 15 of 100 makes 9 of 60. The deviation is about 2.8, so a band of 7 is wide enough for
    // chance.
    EXPECT_NEAR(honest, 9, 7);  // 15 of 100
}

TEST_F(Taxis, AWantedCarIsTakenAwayWithAllThatHangsOnIt) {
    auto car = OnLine();
    car->stolen = true;
    auto stop = Stopped(*car, true);
    EXPECT_EQ(stop->kind, WantedCar);
    EXPECT_TRUE(LastNote().ends_with("Машина в розыске. Решите за 3 минуты — иначе машину изымут."))
        << LastNote();
    EXPECT_EQ(BribeCost(*stop), 4 * stop->fine);
    const int64_t before = Balance();
    EXPECT_EQ(StopPay(*stop), "Машину изъяли: она в розыске");
    // The car is lost, but no fine is taken on top of that.
    EXPECT_EQ(Balance(), before);
    EXPECT_FALSE(Has(S->cars, *car));
    EXPECT_TRUE(S->taxiStops.empty());
    EXPECT_TRUE(HasPlate(car->plateNum, car->plateReg)) << "the number is not wanted";
    EXPECT_EQ(S->heat, 20);

    auto lucky = OnLine();
    // A forged title makes a car wanted just as theft does.
    lucky->pts = Car::Forged;
    const float rating = lucky->driverRating, cond = lucky->cond;
    stop = Stopped(*lucky);
    EXPECT_EQ(StopChase(*stop, true), "");
    EXPECT_EQ(lucky->state, CarState::Taxi);
    // Escaping has its price: 0.05 of the driver's rating and 4 points of the car's condition.
    EXPECT_FLOAT_EQ(lucky->driverRating, rating - 0.05f);
    EXPECT_EQ(lucky->cond, cond - 4);
    EXPECT_EQ(S->statTaxiEscapes, 1);
    EXPECT_EQ(StopChase(*Stopped(*lucky), false), "Машину изъяли: она в розыске");
}

TEST_F(Taxis, TheNoteThatAsksForADecisionIsNoFine) {
    // Notes of fines are switched off, yet this one must come through, because the player has only
    // three minutes to decide.
    S->notifyFines = false;
    auto car = OnLine();
    Stopped(*car);
    EXPECT_EQ(LastNote().find("ДПС остановили водителя"), 0u) << LastNote();
}

}  // namespace
