// Buses, lorries and tractor units: their depots, their market, their work.
#include <set>

#include "Engine/Clock.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Company/Shares.h"
#include "Game/Company/Tenders.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/Tick.h"
#include "Game/Transport/Depots.h"
#include "Game/Transport/Dispatch.h"
#include "Game/Transport/HeavyMarket.h"
#include "Game/Transport/Lines.h"
#include "Game/Transport/Trips.h"
#include "world.h"

using namespace Game;

namespace {

class Fleet : public World {
  protected:
    // A limited company with money and one depot can send vehicles out at once. The fixed seed
    // makes chance the same in each run.
    Fleet() {
        vip = true;  // no tax: what is earned arrives whole
        S->account = 1'000'000'000;
        S->bizForm = LimitedCompany;
        S->depots = {2};
        R = Engine::Random(5);
    }

    // Registered, with plates and insured for 1e6 seconds, so a vehicle is fit for work unless its
    // test spoils something. It doesn't go through a purchase, so a test may own more vehicles
    // than its depots hold.
    std::shared_ptr<Car> Vehicle(const std::string& model, float cond = 90) const {
        return ::AddCar({.model = ModelByName(model),
                         .cond = cond,
                         .registered = true,
                         .plateNum = "А123ВС",
                         .plateReg = "77",
                         .osagoUntil = now + 1e6});
    }
    std::shared_ptr<Car> Bus(float cond = 90) const { return Vehicle("МАЗ-203", cond); }
    std::shared_ptr<Car> SmallBus() const { return Vehicle("ГАЗель Next Citiline"); }
    std::shared_ptr<Car> Truck(float cond = 90) const { return Vehicle("КАМАЗ-65115", cond); }
    std::shared_ptr<Car> Tractor(float cond = 90) const { return Vehicle("КАМАЗ-54901", cond); }

    // Moves the time in one jump and ticks once: a long jump is an absence, while many short ones
    // are play.
    void Pass(double seconds) {
        now += seconds;
        Tick();
    }

    // With the phone off
    double Earned(Car& bus, double seconds) {
        // The bus starts afresh and unworn, so that results of several calls can be compared. The
        // difference of statLogistics is what was really paid out, not what is still pending.
        StopLine(bus);
        bus.cond = 100;
        EXPECT_EQ(StartBus(bus, 0), "");
        const int64_t before = S->statLogistics;
        Pass(seconds);
        return static_cast<double>(S->statLogistics - before);
    }
};

// The exchange counts a company's income up to this.
TEST_F(Fleet, NoVehicleEarnsMoreThanTheExchangeCounts) {
    int64_t best = 0;
    for (int32_t region = 0; region < std::ssize(Data::Regions()); region++)
        for (int32_t model = 0; model < std::ssize(Data::Cars()); model++) {
            if (Data::Cars()[size_t(model)].kind != CarModel::Bus) continue;
            Car bus;
            bus.model = model, bus.region = region;
            bus.cond = 100;
            // Dividing by the region's multiplier takes its own market out; the best case is put
            // back below as factors.
            for (int32_t route = 0; route < std::ssize(Data::BusRoutes()); route++)
                best = std::max(best, int64_t(double(BusIncome(bus, route)) / double(RegionMult(region))));
        }
    // The whole market, a tender won at the lowest price, and all that a club's war brings
    const double most = double(best) * 60 * 1.55 * 1.35 * 1.2 * 1.3;
    // The limit must lie above the best income, but by less than a factor of two. A new bus or
    // route that breaks either bound needs another limit.
    EXPECT_LT(most, Shares::MostIncomeHour / 400);
    EXPECT_GT(most, Shares::MostIncomeHour / 800);
}

// Models are looked up by name. Should a name lead to another kind, the tests below would check
// the wrong thing.
TEST_F(Fleet, VehiclesOfTheTestsAreWhatTheySay) {
    const std::pair<std::shared_ptr<Car>, int32_t> kinds[] = {{Bus(), CarModel::Bus},
                                                              {SmallBus(), CarModel::Bus},
                                                              {Truck(), CarModel::CityTruck},
                                                              {Tractor(), CarModel::TruckTractor}};
    for (auto& [car, kind] : kinds) EXPECT_EQ(M(*car).kind, kind) << M(*car).name;
}

// Depots

TEST_F(Fleet, ACompanyBuysDepotsAndSellsTheCheaperOneOfTwo) {
    // The price depends on the region where the player is. Of two depots of a kind the one with
    // the lower purchase price is sold, for 60% of it rounded to 10'000, so the 60'000'000 stay on
    // record.
    S->depots.clear();
    S->bizForm = SoleTrader;
    EXPECT_EQ(BuyDepot(0), "Базу для техники может купить только ООО");
    S->bizForm = LimitedCompany;
    EXPECT_EQ(DepotPrice(0), 60'000'000);  // in Moscow
    EXPECT_EQ(BuyDepot(0), "");
    S->region = 5;
    const int64_t cheaper = DepotPrice(0);
    ASSERT_LT(cheaper, 60'000'000);
    EXPECT_EQ(BuyDepot(0), "");
    EXPECT_EQ(DepotsOwned(0), 2);
    EXPECT_EQ(DepotSellPrice(0), Data::RoundTo(cheaper * 6 / 10, 10'000));
    const int64_t before = S->account;
    EXPECT_EQ(SellDepot(0), "");
    EXPECT_EQ(S->account - before, Data::RoundTo(cheaper * 6 / 10, 10'000));
    EXPECT_EQ(S->depotPaid, std::vector<int64_t>{60'000'000});

    // With one depot left, a single bus is enough to forbid its sale: no place would remain for
    // it.
    Bus();
    EXPECT_EQ(SellDepot(0), "На базах останется 0 мест, а техники у вас 1 — сначала продайте лишнюю технику");
    EXPECT_EQ(SellDepot(1), "Такой базы у вас нет");
}

// The fixture sets depots without depotPaid, as in such a record. The refund is then 60% of what
// the depot costs today.
TEST_F(Fleet, ADepotOfAnOldRecordSellsForTodaysPrice) {
    EXPECT_EQ(DepotSellPrice(2), DepotPrice(2) * 6 / 10);
    EXPECT_TRUE(S->depotPaid.empty()) << "looking at it changes nothing";
    EXPECT_EQ(SellDepot(2), "");
    EXPECT_TRUE(S->depots.empty() && S->depotPaid.empty());
}

TEST_F(Fleet, ADepotRepairsOnlyWhatStandsOnItAndIsWorn) {
    // The dispatcher is off, so the idle buses stay where they are. Repair begins below 80: 79 is
    // mended, 80 is not.
    S->autoTrips = false;
    auto worn = Bus(79), fine = Bus(80), busy = Bus(60), offered = Bus(60), car = AddCar();
    car->cond = 40;
    ASSERT_EQ(StartBus(*busy, 0), "");
    SetOffered(offered->id, true);
    worn->defects = "Изношена ходовая\nТребуется ТО";
    AutoRepairTick(now);
    EXPECT_EQ(worn->cond, 100);
    EXPECT_EQ(worn->defects, "Без существенных замечаний");
    EXPECT_EQ(fine->cond, 80);
    EXPECT_EQ(busy->cond, 60);
    EXPECT_EQ(offered->cond, 60);
    EXPECT_EQ(car->cond, 40);
    worn->cond = 50;
    // Repairs come at intervals, and five seconds after the last one the bus has to wait.
    AutoRepairTick(now + 5);
    EXPECT_EQ(worn->cond, 50) << "too early";
}

// Buying

TEST_F(Fleet, VehiclesNeedACompanyAPlaceAndMoney) {
    const auto lorry = NewHeavy(ModelByName("КАМАЗ-54901"));
    EXPECT_EQ(lorry.price, 17'210'000);
    S->depots.clear();
    EXPECT_EQ(BuyHeavy(lorry), "Нужна база для техники (вкладка «Базы»)");
    EXPECT_EQ(SlotError(lorry.model), "Нужна база для техники (Моя Автобаза → «Базы»)");
    S->depots = {0};
    // Depot 0 has three places, so the fourth purchase fails for want of a place although there is
    // money.
    for (int i = 0; i < 3; i++) EXPECT_EQ(BuyHeavy(lorry), "");
    EXPECT_EQ(BuyHeavy(lorry), "Нет свободных мест на базах");
    S->depots = {2};
    S->bizForm = SoleTrader;
    EXPECT_EQ(BuyHeavy(lorry), "Коммерческий транспорт оформляется на ООО — зарегистрируйте в Госслуге");
    S->bizForm = LimitedCompany;
    S->account = 1000;
    EXPECT_EQ(BuyHeavy(lorry), "Недостаточно средств");
    EXPECT_EQ(HeavyCount(), 3);
    EXPECT_EQ(LineCheck(*S->cars[0], CarModel::TruckTractor), "") << "it could go to work at once";
}

// Offers are made anew by every call, yet come out the same within their period, so the one at
// index 1 is still known as sold. After three days the same index holds another vehicle.
TEST_F(Fleet, AUsedVehicleIsSoldOnceAndItsOffersStayForThreeDays) {
    const int32_t model = ModelByName("ПАЗ");
    const auto offers = UsedOffers(model);
    ASSERT_EQ(offers.size(), 3u);
    for (auto& offer : offers) {
        EXPECT_TRUE(offer.cond >= 40 && offer.cond < 90 && offer.price > 0);
        EXPECT_TRUE(offer.seller.find("ООО") == std::string::npos) << offer.seller;
    }
    EXPECT_EQ(BuyHeavy(offers[1]), "");
    EXPECT_EQ(BuyHeavy(offers[1]), "Уже продано");
    EXPECT_TRUE(OfferSold(UsedOffers(model)[1]));
    now += 3 * Data::DaySec;
    EXPECT_FALSE(OfferSold(UsedOffers(model)[1]));
}

// Collects the numbers of 40 periods for all commercial models. A repeated number would make the
// set smaller than the count.
TEST_F(Fleet, NoTwoUsedVehiclesShareANumber) {
    std::set<int32_t> numbers;
    size_t offered = 0;
    for (int period = 0; period < 40; period++, now += 3 * Data::DaySec)
        for (int32_t model = 0; model < static_cast<int32_t>(Data::Cars().size()); model++) {
            if (Data::Cars()[static_cast<size_t>(model)].kind == CarModel::Ordinary) continue;
            for (auto& offer : UsedOffers(model)) numbers.insert(offer.id), offered++;
        }
    EXPECT_EQ(numbers.size(), offered);
    EXPECT_GE(*numbers.begin(), 100'000'000) << "property and stolen cars have lower ones";
}

// Lines

TEST_F(Fleet, ThreeVehiclesShareALineAndSmallBusesStayInTheirCity) {
    for (int i = 0; i < 3; i++) EXPECT_EQ(StartBus(*Bus(), 1), "");
    EXPECT_EQ(StartBus(*Bus(), 1), "На этом маршруте уже работают 3 автобуса");
    // Route 7 leads to another city, and the small bus is refused there although it is free.
    EXPECT_EQ(StartBus(*SmallBus(), 7), "Межгород — только большие автобусы");
    for (int i = 0; i < 3; i++) EXPECT_EQ(StartCargo(*Truck(), 4), "");
    EXPECT_EQ(StartCargo(*Truck(), 4), "На этой смене уже работают 3 грузовика");
    EXPECT_EQ(StartCargo(*Bus(), 1), "Не подходит тип техники");
}

TEST_F(Fleet, LinesAreLeftUntilEnoughVehiclesWorkThereOrWait) {
    S->depots = {2, 2};
    const Car large{.model = ModelByName("МАЗ-203")}, small{.model = ModelByName("ГАЗель Next Citiline")};
    // Three buses each fill routes 0 to 5. Routes 6 and 7 are left, with six places that the small
    // model may not take.
    for (int i = 0; i < 18; i++) ASSERT_EQ(StartBus(*Bus(), i / 3), "");
    EXPECT_TRUE(LineLeftFor(large)) << "two routes between cities";
    EXPECT_FALSE(LineLeftFor(small));
    // Waiting buses count against the free places: five leave one of the six, the next takes it.
    for (int i = 0; i < 5; i++) Bus();
    EXPECT_TRUE(LineLeftFor(large));
    Bus();
    EXPECT_FALSE(LineLeftFor(large)) << "six wait for six places";
}

// The faults add up, because nothing is mended between the rows. Each new one must be named before
// the older ones, so the rows also fix the order of the checks and can't be rearranged.
TEST_F(Fleet, WhatCannotWorkSaysWhy) {
    auto bus = Bus();
    const std::pair<std::function<void()>, std::string> reasons[] = {
        {[&] { bus->osagoUntil = now; }, "Нет действующего ОСАГО (Мои документы)"},
        {[&] { bus->cond = 34; }, "Сначала отремонтируйте (от 35%)"},
        {[&] { bus->state = CarState::Listed; }, "Техника занята"},
        {[&] { SetOffered(bus->id, true); }, OfferedWhy},
        {[&] { S->bizForm = SoleTrader; }, BizNeed(LimitedCompany)},
        {[&] { RemoveCar(*bus); }, NoCar}};
    for (auto& [spoil, why] : reasons) {
        spoil();
        EXPECT_EQ(StartBus(*bus, 0), why);
    }
}

// Three places let three of the four vehicles work. The fourth is refused though its route is
// free.
TEST_F(Fleet, WithTooFewPlacesOnlySoManyWork) {
    S->depots = {0};
    List<Car> buses;
    for (int i = 0; i < 4; i++) buses.push_back(Bus());
    for (int i = 0; i < 3; i++) EXPECT_EQ(StartBus(*buses[static_cast<size_t>(i)], i), "");
    EXPECT_EQ(StartBus(*buses[3], 3),
              "На базах 3 места, а техники 4: работают не больше 3. Продайте лишнюю или купите базу");
}

TEST_F(Fleet, TripsOfACompanyThatIsNoMoreAreNotPaid) {
    // Otherwise the dispatcher could send the tractor unit out before the test does.
    S->autoTrips = false;
    for (auto* end : {AnnulByPolice, LiquidateInBankruptcy}) {
        // The round before has ended the company, so it is founded again.
        S->bizForm = LimitedCompany;
        auto tractor = Tractor(100);
        RefreshContracts(now);
        ASSERT_EQ(StartContract(*tractor, *S->contracts[0]), "");
        end();
        EXPECT_EQ(tractor->state, CarState::Idle);
        Pass(9 * 3600);
        EXPECT_EQ(S->statLogistics, 0);
    }
}

TEST_F(Fleet, ABusAtWorkKeepsItsPlates) {
    auto bus = Bus();
    ASSERT_EQ(StartBus(*bus, 0), "");
    EXPECT_EQ(Deregister(*bus), "Машина сейчас работает");
    StopLine(*bus);
    EXPECT_EQ(Deregister(*bus), "");
}

TEST_F(Fleet, ANightAwayPaysTwoHoursOfALineAndTheOneTrip) {
    S->autoTrips = false;
    Pass(1);
    auto bus = Bus(100), truck = Truck(100), tractor = Tractor(100);
    RefreshContracts(now);
    ASSERT_EQ(StartBus(*bus, 1), "");
    ASSERT_EQ(StartCargo(*truck, 0), "");
    ASSERT_EQ(StartContract(*tractor, *S->contracts[0]), "");
    const auto pay = tractor->jobPay;
    // Puts taxes and fees far off, so that they don't mix with the income of the night.
    S->taxDay = S->feeDay = 1'000'000;
    Pass(9 * 3600);

    // The market may have moved while he was away; what it is now is what was paid by.
    auto income = [](const std::shared_ptr<Car>& car) {
        Car then = *car;
        then.cond = 100;
        // LineIncome is per minute, so two hours are 120 times that. The copy has the condition of
        // the start, since the vehicle is worn by now.
        return 7200 * LineIncome(then) / 60;
    };
    EXPECT_EQ(bus->taxiEarned, income(bus));
    EXPECT_EQ(truck->taxiEarned, income(truck));
    EXPECT_EQ(S->linePend, 0);  // it was there for what these days cost
    // Two hours cost the bus 30 points and the lorry 36, or 0.25 and 0.3 a minute. The seven hours
    // after that wear nothing.
    EXPECT_FLOAT_EQ(bus->cond, 70);
    EXPECT_FLOAT_EQ(truck->cond, 64);
    EXPECT_EQ(tractor->state, CarState::Idle);
    // Payouts carry a fifth on top, hence 6 / 5. What is left after both lines is the trip, paid
    // in full or with a tenth off for being late.
    const int64_t trip = S->statLogistics - (income(bus) + income(truck)) * 6 / 5;
    EXPECT_TRUE(trip == pay * 6 / 5 || trip == pay * 9 / 10 * 6 / 5) << trip << " of " << pay;

    // Else all lines are paid in one line of the ledger, after half a minute.
    const int64_t paid = S->statLogistics;
    Pass(29);
    EXPECT_EQ(S->statLogistics, paid);
    EXPECT_GT(S->linePend, 0);
    Pass(30);
    EXPECT_EQ(S->txns[0]->title, "Доход линий: автобусы и грузовики");
    EXPECT_GT(S->statLogistics, paid);
    EXPECT_EQ(S->linePend, 0);
}

// They are paid more often than that, and there would soon be nothing else.
TEST_F(Fleet, WhatAllLinesBringInAMinuteIsOneLineOfTheLedger) {
    ASSERT_EQ(StartBus(*Bus(100), 0), "");
    int64_t share = 0;  // its sum stands in the title: no two are alike
    // Every payout now has another share in its title, which would keep the entries apart if whole
    // titles were compared. The old hook is put back after the run.
    const auto none = std::exchange(Hooks::DividendShare, [&](auto) { return ++share; });
    for (int i = 0; i < 600; i++) Pass(1);
    Hooks::DividendShare = none;
    EXPECT_GT(share, 14);
    int64_t lines = 0, sum = 0;
    for (auto& txn : S->txns) {
        if (!txn->title.starts_with("Доход линий")) continue;
        lines++;
        sum += txn->amount;
    }
    // Ten minutes can touch eleven minutes of the ledger. The sum below shows that no payout is
    // lost when entries are joined.
    EXPECT_LE(lines, 11);  // minutes, the first and the last not whole
    EXPECT_EQ(sum, S->statLogistics);

    // Starts a new minute, so that the two entries join each other and not the earlier ones.
    now += 60;
    for (int i = 0; i < 2; i++) AddTxn("Доход линий: автобусы (дивиденды акционерам 885 ₽)", 5900, false);
    EXPECT_EQ(S->txns[0]->title, "Доход линий") << "885 is half of what they get";
    EXPECT_EQ(S->txns[0]->amount, 11'800);
}

// The bailiffs have their half of it when all lines are paid.
TEST_F(Fleet, UnderArrestABusTellsWhatItHasReallyBrought) {
    S->loans.push_back(std::make_shared<Loan>(Loan{.overdue = 1'000'000'000, .overdueDays = 5}));
    auto bus = Bus();
    ASSERT_EQ(StartBus(*bus, 0), "");
    S->arrested = true;
    // TickLine is called directly: a Tick could pay the pending income out, and there would be
    // nothing to compare.
    now += 600;
    TickLine(*bus, now);
    EXPECT_NEAR(static_cast<double>(bus->taxiEarned), static_cast<double>(S->linePend) / 2, 1);
}

TEST_F(Fleet, IncomeWaitsUntilTheServerKnowsThePlayer) {
    S->linePend = 5000;
    // The income has waited longer than the half minute, so the lack of a profile is what holds it
    // back. Then 5000 are paid as 6000, with the fifth on top.
    S->linePendAt = now - 100;
    Hooks::HasProfile = [] { return false; };
    Pass(1);
    EXPECT_EQ(S->linePend, 5000);
    Hooks::HasProfile = [] { return true; };
    Pass(1);
    EXPECT_EQ(S->linePend, 0);
    EXPECT_EQ(S->statLogistics, 6000);
}

TEST_F(Fleet, WornAndUninsuredVehiclesComeBack) {
    // A lorry loses about 0.3 in a minute, so 35.1 ends just under the 35 that work requires.
    auto worn = Truck(35.1f), uninsured = Truck();
    ASSERT_EQ(StartCargo(*worn, 0), "");
    ASSERT_EQ(StartCargo(*uninsured, 0), "");
    uninsured->osagoUntil = now + 50;
    now += 60;
    TickLine(*worn, now);
    EXPECT_EQ(worn->state, CarState::Idle);
    EXPECT_TRUE(LastNote().find("износ — нужен ремонт") != std::string::npos) << LastNote();
    TickLine(*uninsured, now);
    EXPECT_EQ(uninsured->state, CarState::Idle);
    EXPECT_TRUE(LastNote().find("закончилось ОСАГО") != std::string::npos) << LastNote();
    EXPECT_GT(S->linePend, 0) << "what they earned before is paid";
}

// Else they would stand there for good, and he would not know why.
TEST_F(Fleet, WhateverHappensOnTheWayThePlayerHearsThatTheInsuranceHasEnded) {
    auto tractor = Tractor(), worn = Truck(42);
    RefreshContracts(now);
    ASSERT_EQ(StartContract(*tractor, *S->contracts[0]), "");
    ASSERT_EQ(StartCargo(*worn, 0), "");
    // From 42 to 35 the lorry needs some 23 minutes, long before the 7000 seconds are over. Still
    // the insurance must be named, because a repair alone would not get it back to work.
    tractor->osagoUntil = worn->osagoUntil = now + 7000;  // the lorry breaks down before
    now += 7200;
    for (auto& vehicle : {tractor, worn}) {
        TickLine(*vehicle, now);
        EXPECT_EQ(vehicle->state, CarState::Idle);
        EXPECT_EQ(LastNote().find("Техника вернулась на базу: " + CarName(*vehicle) + ": закончилось ОСАГО"),
                  0u)
            << LastNote();
    }
}

// What ends in an absence ends at its own time, not when the player comes back.
TEST_F(Fleet, ALineIsPaidInTheNightAsLongAsItsInsuranceAndItsTenderHeld) {
    RB(0).tenderK = 0.5f;
    // Both arguments are seconds from now. The absence is two hours, so a vehicle stays on its
    // line if its insurance lasts longer than that.
    const auto earned = [&](double insured, double tender) {
        auto truck = Truck();
        EXPECT_EQ(StartCargo(*truck, 0), "");
        truck->osagoUntil = now + insured;
        RB(0).tenderUntil = now + tender;
        now += 7200;
        TickLine(*truck, now);
        EXPECT_EQ(truck->state == CarState::Line, insured > 7200);
        StopLine(*truck);
        return static_cast<double>(truck->taxiEarned);
    };
    // No tender runs here, which gives the plain income of a minute to measure the others by.
    const double perMinute = earned(1e6, 0) / 120;
    EXPECT_NEAR(earned(600, 0), perMinute * 10, perMinute / 2);
    // Twenty minutes at one and a half times the income and a hundred plain ones count as 30 + 100
    // = 130. A tender for the whole time gives 120 * 1.5 = 180.
    EXPECT_NEAR(earned(1e6, 1200), perMinute * 130, perMinute / 2);
    EXPECT_NEAR(earned(1e6, 9000), perMinute * 180, perMinute / 2);
}

TEST_F(Fleet, ATenderLiftsLinesAndTripsAndIsNotCountedTwice) {
    auto bus = Bus(), tractor = Tractor();
    ASSERT_EQ(StartBus(*bus, 0), "");
    RefreshContracts(now);
    const auto& contract = *S->contracts[0];
    const auto line = LineIncome(*bus), trip = ContractPay(*tractor, contract);
    const auto perMinute = TenderLogisticsPerMin(0);
    EXPECT_NEAR(static_cast<double>(perMinute), static_cast<double>(line), 1);
    // The bus is paid by its own region and the trip by the region it starts from, so both get the
    // tender.
    for (int32_t region : {0, contract.from}) {
        RB(region).tenderUntil = now + 100;
        RB(region).tenderK = 0.5f;
    }
    EXPECT_NEAR(static_cast<double>(LineIncome(*bus)), static_cast<double>(line) * 1.5, 2);
    EXPECT_NEAR(static_cast<double>(ContractPay(*tractor, contract)), static_cast<double>(trip) * 1.5, 2);
    // This sum is taken without the tender. If it rose with it, the lift would be counted on
    // itself.
    EXPECT_NEAR(static_cast<double>(TenderLogisticsPerMin(0)), static_cast<double>(perMinute), 2);
}

TEST_F(Fleet, AnAdvertLiftsItsHalfHourHoweverLongThePhoneIsOff) {
    auto bus = Bus();
    const auto gain = [&](double seconds) {
        double earned[2];
        for (bool advert : {false, true}) {
            // Both runs start from the same regions and the same chance, so the difference is the
            // advert's alone.
            S->bizRegions.clear();
            R = Engine::Random(5);  // the rivals do the same
            if (advert) {
                EXPECT_EQ(RunAds(0, 2), "");
            }
            earned[advert] = Earned(*bus, seconds);
        }
        return earned[1] - earned[0];
    };
    const double halfHour = gain(1800);
    EXPECT_GT(halfHour, 10'000);
    // Longer absences must gain the same as the half hour, within 5%. A lift over all the paid
    // time would give much more.
    for (double seconds : {2400, 7200, 8 * 3600})
        EXPECT_NEAR(gain(seconds), halfHour, halfHour / 20) << seconds;
}

TEST_F(Fleet, ARivalsTenMinutesOfLowPricesLowerNoWholeNight) {
    auto bus = Bus();
    std::vector<double> nights;
    for (int i = 0; i < 20; i++) {
        S->bizRegions.clear();
        RB(0).infl = 200;  // a company that he has to fear
        nights.push_back(Earned(*bus, 8 * 3600));
        // The event is overdue but waits until the night is paid at the old prices. The next short
        // tick lets it happen and sets a new time for it.
        EXPECT_LT(S->bizNextEvent, now) << "it comes once the night is paid";
        Pass(10);
        EXPECT_GT(S->bizNextEvent, now);
    }
    // The worst of twenty nights may lie at most 5% below the best, whatever the rivals did
    // between them.
    EXPECT_GT(std::ranges::min(nights), 0.95 * std::ranges::max(nights));
}

// Trips

TEST_F(Fleet, TheExchangeHasSixContractsWorthADrive) {
    RefreshContracts(now);
    EXPECT_EQ(S->contracts.size(), 6u);
    // The board grows with the demand but stops at 80.
    RefreshContracts(now, 500);
    EXPECT_EQ(S->contracts.size(), 80u);
    for (auto& contract : S->contracts) {
        EXPECT_NE(contract->from, contract->to);
        EXPECT_GE(contract->km, 150);
        EXPECT_GE(contract->minutes, 1.5f);
    }
    RefreshContracts(now + 601);
    EXPECT_EQ(S->contracts.size(), 6u) << "the old ones have lapsed";
    EXPECT_TRUE(S->bizRegions.empty()) << "their prices alone leave no record of the regions";
}

TEST_F(Fleet, AContractIsTakenOnceAndARecalledTripPaysNothing) {
    S->autoTrips = false;
    auto first = Tractor(), second = Tractor();
    RefreshContracts(now);
    // Keeps the contract alive, since taking it removes it from the board. After that contracts[0]
    // is another one, so the busy vehicle is the reason for the refusal below.
    const auto contract = S->contracts[0];
    EXPECT_EQ(StartContract(*first, *contract), "");
    EXPECT_EQ(StartContract(*second, *contract), "Заказ уже забрали");
    EXPECT_EQ(StartContract(*first, *S->contracts[0]), "Техника занята");
    EXPECT_EQ(LineName(*first),
              "Рейс " + RegionOf(contract->from).city + " → " + RegionOf(contract->to).city);

    EXPECT_EQ(RecallTrip(*first), "");
    EXPECT_EQ(RecallTrip(*first), "Тягач не в рейсе");
    Pass(3600);
    EXPECT_EQ(S->statLogistics, 0);
    // With true the dispatcher acts and takes the second one alone. With false it is the player's
    // own order, which also sends the recalled vehicle.
    EXPECT_EQ(DispatchAll(true), 1) << "the dispatcher leaves the recalled one alone";
    EXPECT_EQ(DispatchAll(false), 1) << "the player does not";
}

TEST_F(Fleet, AVehicleThatWasCalledBackGoesByItselfOnceItWasSentOutAgain) {
    Bus(), Truck();
    // An empty reason stands for the player's own call, and the dispatcher respects it. Any order
    // of his lifts this, and a return for a real reason doesn't bring it back.
    const auto back = [](const std::string& why) {
        for (auto& vehicle : S->cars) StopLine(*vehicle, why);
    };
    EXPECT_EQ(DispatchAll(true), 2);
    back("");
    EXPECT_EQ(DispatchAll(true), 0) << "the player wants them here";
    EXPECT_EQ(DispatchAll(false), 2);
    back("закончилось ОСАГО");
    EXPECT_EQ(DispatchAll(true), 2);
}

TEST_F(Fleet, WhoOnlyLooksInSendsOutAgainWhatTheNightHasWornOut) {
    auto bus = Bus(), tractor = Tractor();
    Pass(1);
    EXPECT_TRUE(bus->state == CarState::Line && OnTrip(*tractor));
    bus->cond = 50;
    // The first tick settles the night and brings both back. Repair and the next start come with
    // the second, so somebody who stays for a moment gets both.
    Pass(8 * 3600);
    EXPECT_TRUE(bus->state == CarState::Idle && tractor->state == CarState::Idle);
    Pass(1);
    EXPECT_TRUE(bus->state == CarState::Line && OnTrip(*tractor));
    EXPECT_EQ(bus->cond, 100);
}

TEST_F(Fleet, ThePlayerHearsOfABusThatWaitsForHim) {
    // The app is among the muted ones, and still the note must come when a bus waits for him.
    S->muted = {int32_t(AppId::Logistic)};
    const auto bus = Bus();
    const auto told = [&](const char* why) {
        S->notes.clear();
        EXPECT_EQ(StartBus(*bus, 0), "");
        // The company has to be gone before the bus stops. That is why this case comes last:
        // nothing could start after it.
        if (why == std::string("ООО закрыто")) S->bizForm = SoleTrader;
        StopLine(*bus, why);
        return S->notes.size();
    };
    EXPECT_EQ(told("износ"), 0u) << "the dispatcher sends it out again";
    S->autoTrips = false;
    EXPECT_EQ(told("износ"), 1u);
    EXPECT_EQ(told(""), 0u) << "he has called it back himself";
    EXPECT_EQ(told("ООО закрыто"), 0u) << "he can't send it";
}

TEST_F(Fleet, ARoadsideRepairEatsThirtyPercentOfOneTripInThree) {
    int broken = 0, late = 0;
    constexpr int trips = 2000;
    auto tractor = Tractor();
    // Builds a trip that ends just now, so one TickLine settles it without a drive. The condition
    // is set again each time because it may have changed.
    for (int i = 0; i < trips; i++) {
        tractor->cond = 36;
        tractor->state = CarState::Line;
        tractor->job = "trip:1";
        tractor->jobStart = now - 60;
        tractor->busyUntil = now;
        tractor->jobPay = 1000;
        const int64_t before = S->statLogistics;
        TickLine(*tractor, now);
        const int64_t net = S->statLogistics - before;
        // A full trip brings 1000 * 6 / 5 = 1200. A repair leaves 700 of the 1000 and so 840, a
        // delay leaves 900 and so 1080.
        if (net == 840) broken++;
        if (net == 1080) late++;
    }
    EXPECT_NEAR(broken, 0.35 * trips, 80);
    // 0.065 is a tenth of the 0.65 that have no breakdown. Both margins are nearly four standard
    // deviations, wide enough for chance.
    EXPECT_NEAR(late, 0.065 * trips, 45);
}

// The dispatcher

TEST_F(Fleet, OneOrderSendsAllToTheirBestWork) {
    List<Car> buses;
    for (int i = 0; i < 4; i++) buses.push_back(Bus());
    auto small = SmallBus(), truck = Truck(), tractor = Tractor(), broken = Truck(20);
    auto passenger = AddCar();
    RefreshContracts(now);
    int64_t best = 0;
    // Looked up before the order is given, because the contract taken leaves the board.
    for (auto& contract : S->contracts) best = std::max(best, ContractPay(*tractor, *contract));
    EXPECT_EQ(DispatchAll(false), 7);
    // Route 7 pays best and holds three buses, so the fourth gets route 6. The small bus may go to
    // neither and gets the best one within the city.
    for (size_t i = 0; i < 3; i++) EXPECT_EQ(buses[i]->job, "bus:7");
    EXPECT_EQ(buses[3]->job, "bus:6");
    EXPECT_EQ(small->job, "bus:1");
    EXPECT_EQ(truck->job, "cargo:0");
    EXPECT_EQ(tractor->jobPay, best);
    EXPECT_EQ(broken->state, CarState::Idle);
    EXPECT_EQ(passenger->state, CarState::Idle);
    EXPECT_EQ(DispatchAll(false), 0);
    // Of those at home one is a passenger car and doesn't count, so the worn lorry gives the
    // reason. A fit bus makes the answer empty.
    EXPECT_EQ(WhyNoneCanGo(), "Сначала отремонтируйте (от 35%)");
    Bus();
    EXPECT_EQ(WhyNoneCanGo(), "");
}

TEST_F(Fleet, TheDispatcherWorksByHimselfAndSaysWhatStands) {
    // The dispatcher's pause is measured by this clock and not by now, so the test moves it by
    // hand. The first long step makes him due at once.
    Engine::Clock::UseSteps(now);
    Engine::Clock::Step(1000);
    S->depots = {2, 2};
    std::vector<std::shared_ptr<Car>> tractors;
    // Twelve are more than the six contracts the board usually has.
    for (int i = 0; i < 12; i++) tractors.push_back(Tractor());
    auto byHand = Tractor(), uninsured = Truck();
    byHand->noAutoTrips = true;
    uninsured->osagoUntil = 0;
    AutoTrips(now);
    for (auto& tractor : tractors)
        EXPECT_EQ(tractor->state, CarState::Line) << "the board grows with the fleet";
    EXPECT_EQ(byHand->state, CarState::Idle);
    // The tractor unit kept for dispatch by hand stands there by the player's wish and isn't
    // reported.
    EXPECT_EQ(LastNote(), "На базе стоят: 1: Нет действующего ОСАГО (Мои документы) — 1");

    uninsured->osagoUntil = now + 1000;
    // The pause is 15 seconds: after 14 the newly insured lorry still stands, one more sends it.
    Engine::Clock::Step(14);
    AutoTrips(now);
    EXPECT_EQ(uninsured->state, CarState::Idle);
    Engine::Clock::Step(1);
    AutoTrips(now);
    EXPECT_EQ(uninsured->state, CarState::Line);
}

}  // namespace
