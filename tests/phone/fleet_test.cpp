// The depot's app: its dispatcher, its lines and trips, and the vehicles that it sells.
#include "Apps/VodivOvod/LogisticApp.h"
#include "Engine/Json.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Lines.h"
#include "Game/Transport/Trips.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

class FleetScreens : public PhoneInHand {
  protected:
    // Money, form and depot are given, so that none of them is the reason for a refusal. The
    // dispatcher is off, or he would send vehicles out before a test does.
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->account = 1'000'000'000;
        Game::S->bizForm = Game::LimitedCompany;
        Game::S->depots = {2};
        Game::S->autoTrips = false;
        Unlock();
    }
    // Fit for work in every respect that is set here: good condition, plates, and an insurance
    // without a near end. A test then spoils the one thing it is about.
    static std::shared_ptr<Car> Vehicle(const std::string& model, const std::string& plate) {
        return ::AddCar({.model = Game::ModelByName(model),
                         .year = 2020,
                         .cond = 90,
                         .registered = true,
                         .plateNum = plate,
                         .plateReg = "77",
                         .osagoUntil = 1e10});
    }
    // Logistic is opened on purpose: it must lead to the window of VodivOvod, whose tabs are then
    // chosen by number.
    void OpenTab(int tab) {
        Phone::I->OpenApp(AppId::Logistic);  // has no window of its own
        driver.Wait(0.8);
        EXPECT_EQ(Phone::I->OpenedApp()->Id(), AppId::VodivOvod);
        Phone::I->OpenTab(tab);
        driver.Wait(0.8);
    }
};

// A sheet keeps showing what was true when it was opened. Each button must therefore check anew,
// and both vehicles have to end idle.
TEST_F(FleetScreens, WhatIsSoldUnderAnOpenSheetIsNotSentToWork) {
    auto bus = Vehicle("МАЗ-203", "А123ВС"), tractor = Vehicle("Volvo FH", "А124ВС");
    Game::RefreshContracts(Game::Now());
    // A shared pointer of its own: the order is taken off the list below, and the sheet is still
    // open for it.
    const auto contract = Game::S->contracts[0];
    OpenTab(0);
    LogisticApp::LinePick(bus->id);
    driver.Wait(0.6);
    Game::RemoveCar(*bus);
    driver.Tap("Выпустить");
    driver.Wait(0.2);
    EXPECT_TRUE(driver.Sees(Game::NoCar));
    // Rebuilds the open sheet although its bus is no longer owned, which it has to survive.
    Phone::I->RefreshNow();
    driver.Wait(4);
    EXPECT_EQ(bus->state, CarState::Idle);

    LogisticApp::AssignTrip(*contract);
    driver.Wait(0.6);
    Game::SetOffered(tractor->id, true);
    driver.Tap("Отправить в рейс");
    driver.Wait(0.2);
    EXPECT_TRUE(driver.Sees(Game::OfferedWhy));
    Game::SetOffered(tractor->id, false);
    Game::Remove(Game::S->contracts, *contract);
    // Lets the first refusal fade before the button is tried for the other reason, that the order
    // is gone.
    driver.Wait(4);
    driver.Tap("Отправить в рейс");
    driver.Wait(0.2);
    EXPECT_TRUE(driver.Sees("Заказ уже забрали"));
    EXPECT_EQ(tractor->state, CarState::Idle);
}

TEST_F(FleetScreens, AVehicleThatCannotWorkSaysWhy) {
    auto bus = Vehicle("МАЗ-203", "А123ВС");
    // Long past, so the insurance has run out.
    bus->osagoUntil = 1;
    OpenTab(0);
    driver.Tap("МАЗ-203, 2020");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Нет действующего ОСАГО"));
    bus->osagoUntil = 1e10;
    // Nothing is refreshed by hand here: the open sheet must notice the new policy by itself
    // within this time.
    driver.Wait(1.5);
    EXPECT_FALSE(driver.Sees("Нет действующего ОСАГО"));
}

// The dispatcher sends out all others by himself.
TEST_F(FleetScreens, WhoCallsABusBackReadsThatItWaitsForHim) {
    auto bus = Vehicle("МАЗ-203", "А123ВС");
    // Sent by hand, and before the dispatcher is switched on, so that it is the player who has it
    // out. An empty string means that nothing stood in the way.
    ASSERT_EQ(Game::StartBus(*bus, 0), "");
    Game::S->autoTrips = true;
    OpenTab(0);
    LogisticApp::VehicleSheet(bus->id);
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("только когда вы её отправите"));
    driver.Tap("Вернуть на базу");
    // Long enough for the bus to come home and for the dispatcher to have had his chance to send
    // it out again. It must still be idle.
    driver.Wait(16);
    EXPECT_EQ(bus->state, CarState::Idle);
}

TEST_F(FleetScreens, AVehicleIsFoundByItsNameItsPlateAndItsWork) {
    auto bus = Vehicle("МАЗ-203", "А123ВС"), truck = Vehicle("КАМАЗ-65115", "Е777КХ");
    // The line is part of what can be searched for: this one is found by the word "аэропорт".
    ASSERT_EQ(Game::StartBus(*bus, 1), "");
    OpenTab(0);
    EXPECT_TRUE(driver.Sees("Техника · 2"));
    auto finds = [&](const std::string& words, bool findsBus, bool findsTruck) {
        driver.TapName("Input");
        driver.Wait(0.4);
        // Deletes letter by letter what the last search left. Twenty is enough for the words used
        // here; a longer search needs more.
        for (int i = 0; i < 20; i++) driver.Key(Engine::Key::Backspace);
        driver.Type(words);
        driver.Key(Engine::Key::Enter);
        driver.Wait(0.8);
        EXPECT_EQ(driver.Sees("МАЗ-203, 2020"), findsBus) << words;
        EXPECT_EQ(driver.Sees("КАМАЗ-65115 самосвал, 2020"), findsTruck) << words;
    };
    finds("камаз", false, true);
    // Neither the spaces nor the small letters are in the plate, and both are ignored.
    finds("а 123 вс", true, false);
    finds("аэропорт", true, false);
    finds("пароход", false, false);
    EXPECT_TRUE(driver.Sees("Ничего не нашлось"));
    finds("", true, true);
}

// The sum and the time follow from the tables and from a company without any past, so a change of
// the rates changes this text.
TEST_F(FleetScreens, TheCatalogueSaysWhatATripReallyBrings) {
    OpenTab(3);
    driver.Tap("Тягачи");
    driver.Wait(0.8);
    // КАМАЗ-54901, of a new company in Moscow
    EXPECT_TRUE(driver.Sees("≈ 7 077 ₽ за рейс на 1 000 км (≈ 4 мин)"));
    EXPECT_TRUE(driver.Sees("Пока игра закрыта, новых рейсов нет"));
}

// A lorry costs millions, and three work on each of six shifts.
TEST_F(FleetScreens, TheCatalogueWarnsOfAVehicleThatWouldOnlyStand) {
    const std::string warning = "Будет стоять: грузовиков на все смены уже хватает";
    // Three lorries on six shifts make 18 places. With 17 one place is still free and the
    // catalogue names the pay; the eighteenth lorry fills it, and the warning takes the place of
    // the pay.
    for (int i = 0; i < 17; i++) Vehicle("КАМАЗ-65115", "А123ВС");
    OpenTab(3);
    driver.Tap("Грузовики");
    driver.Wait(0.8);
    EXPECT_TRUE(driver.Sees("/мин на городской смене"));
    EXPECT_FALSE(driver.Sees(warning));
    Vehicle("КАМАЗ-65115", "А123ВС");
    Phone::I->RefreshNow();
    driver.Wait(0.8);
    EXPECT_TRUE(driver.Sees(warning));
    EXPECT_FALSE(driver.Sees("/мин на городской смене"));
}

// The client pays the whole sum, the bailiffs take half of it.
TEST_F(FleetScreens, UnderArrestADepotAndATripAreWorthWhatTheBailiffsLeave) {
    // A depot bought for 1 000 000 sells for 600 000. The debt is far larger than the bailiffs'
    // half, so they take all of it and 300 000 remains. The cash starts at 0 and shows that sum
    // alone.
    Game::S->depotPaid = {1'000'000};
    Game::S->loans = {
        std::make_shared<Loan>(Loan{.remaining = 9'000'000, .overdue = 9'000'000, .overdueDays = 9})};
    Game::S->arrested = true;
    Game::S->cash = 0;
    OpenTab(4);
    driver.Tap("Продать · 600 000 ₽");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("После приставов останется 300 000 ₽"));
    driver.Tap("Продать");
    EXPECT_EQ(Game::S->cash, 300'000);

    // A trip put together by hand, with its end far enough away not to come during the test. Of
    // its pay of 100 000 the sheet may promise 50 000.
    const auto tractor = Vehicle("Volvo FH", "А124ВС");
    tractor->state = CarState::Line;
    tractor->job = "trip:1";
    tractor->jobPay = 100'000;
    tractor->busyUntil = Game::Now() + 1000;
    LogisticApp::VehicleSheet(tractor->id);
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("50 000 ₽"));
}

TEST_F(FleetScreens, LookingAtTheFleetWritesNothingIntoTheSave) {
    Vehicle("МАЗ-203", "А123ВС");
    Vehicle("Volvo FH", "А124ВС");
    // Must come before the first record: filling the board changes the save, and that would look
    // like the work of the tabs.
    OpenTab(1);  // fills the board of the exchange
    auto record = [] {
        Game::S->lastTick = 0;  // time itself goes on
        return Engine::Json::Write(*Game::S);
    };
    const auto before = record();
    // Each tab gets a frame to be built but hardly any time, so that the game itself has no cause
    // to change anything.
    for (int tab = 0; tab < 5; tab++) Phone::I->OpenTab(tab), driver.Wait(0);
    EXPECT_EQ(record(), before);
}
