// The company's screens: 128 regions, tenders whose envelopes open, and a company that is closed once.
#include "Apps/Biz/BizApp.h"
#include "Apps/Gos/GosApp.h"
#include "Engine/Json.h"
#include "Game/Company/Forms.h"
#include "Game/Company/GovContracts.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Hooks.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

// Plays the owner of a rich limited company and checks its tabs against the state behind them.
// Tests set Game::S first, open a tab, which draws what it finds then, and afterwards tap buttons
// and compare the money. Several change the state behind an open page on purpose, to see that a
// button does no more than its text promised. The company's name holds a tag and quotation marks,
// so pages have to cope with such text.
class CompanyScreens : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->account = 100'000'000;
        Game::S->level = 20;
        Game::S->bizForm = Game::LimitedCompany;
        Game::S->bizName = "ООО «Рога <b>»";
        Unlock();
    }
    void OpenTab(int tab) {
        Phone::I->OpenApp(AppId::Biz);
        driver.Wait(0.8);
        Phone::I->OpenTab(tab);
        driver.Wait(0.8);
    }
    // And an order of the state that takes it
    static std::shared_ptr<Car> AddBusForTheState() {
        // AddCar wants a place in the table, not a record, so the first bus found is later turned
        // into its distance from the beginning.
        const auto bus = std::ranges::find(Data::Cars(), CarModel::Bus, &CarModel::kind);
        auto& s = *Game::S;
        // Puts the next batch of orders and the next company event far ahead, so that neither
        // disturbs the single order set here.
        s.govNext = s.bizNextEvent = Game::Now() + 1e6;
        s.govJobs = {std::make_shared<GovJob>(GovJob{.id = 1,
                                                     .kind = Game::GovSupply,
                                                     .name = "Автобусы",
                                                     .units = 1,
                                                     .vehKind = CarModel::Bus,
                                                     .price = 350'000,
                                                     .offerUntil = Game::Now() + 1e6})};
        return AddCar({.model = static_cast<int32_t>(bus - Data::Cars().begin()), .paid = 1'000'000});
    }
};

TEST_F(CompanyScreens, OfAllRegionsOnlyThoseNearTheScreenAreMade) {
    OpenTab(2);
    auto rows = Named("Rows");
    ASSERT_TRUE(rows);
    // Rows are made only around the visible part, so a small count here stands against the 128
    // regions of the whole list.
    EXPECT_LT(rows->ChildCount(), 20u);
    EXPECT_TRUE(driver.Sees("Москва"));
    const auto last = Data::Regions().back().city;
    EXPECT_FALSE(driver.Sees(last));
    // The scroll view sits three levels above the rows. If the layout between them changes, this
    // climb must change too, and the check below it stops the test when nothing is found.
    auto scroll = rows->Parent()->Parent()->Parent()->Get<Engine::ScrollView>();
    ASSERT_TRUE(scroll);
    // Zero is the lower end of the list, which is why the last city must now be seen.
    scroll->SetNormalized({0, 0});
    driver.Wait(0.1);
    EXPECT_TRUE(driver.Sees(last));
    Phone::I->RefreshNow();  // and they are there again in the same frame
    // A wait of zero gives one step without time passing, so rows that came back a frame late
    // would be noticed.
    driver.Wait(0);
    EXPECT_TRUE(driver.Sees(last));
    EXPECT_LT(Named("Rows")->ChildCount(), 30u);
}

TEST_F(CompanyScreens, AVipReadsThatHePaysNoTax) {
    Replace(Hooks::IsVip, [] { return true; });
    OpenTab(0);
    EXPECT_TRUE(driver.Sees("Налог 0%"));
}

TEST_F(CompanyScreens, WhoseVipStatusEndsAdvertisesForNoMoreThanHeHasRead) {
    Replace(Hooks::IsVip, [] { return true; });
    // The advertisement is for regions with an office, so one is needed for the button to do
    // anything.
    Game::RB(0).office = true;
    OpenTab(2);
    Hooks::IsVip = [] { return false; };  // he is quicker than the page
    const int64_t before = Game::S->account;
    // The page was drawn at the VIP's price, and the hook now gives another. The first tap must
    // only report the change and leave the account alone. The second, made after the page has
    // caught up, is carried out.
    driver.Tap("Листовки и таргет во всех офисах");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Сумма изменилась"));
    EXPECT_EQ(Game::S->account, before);
    driver.Tap("Листовки и таргет во всех офисах");
    EXPECT_GT(Game::RB(0).ad, 0);
}

TEST_F(CompanyScreens, OnlyTheArrearsThatWereReadArePaid) {
    Game::S->accountant = false;  // who would pay them
    Game::S->bizArrears = 50'000;
    OpenTab(0);
    Game::S->bizArrears += 8'000;  // another day
    const int64_t before = Game::S->account;
    // The button still names 50 000 while 58 000 are owed. Neither sum may be taken by this tap,
    // and only after the wait does the page offer the new one.
    driver.Tap("Погасить долг 50 000 ₽");
    EXPECT_EQ(Game::S->account, before);
    driver.Wait(0.6);
    driver.Tap("Погасить долг 58 000 ₽");
    EXPECT_EQ(Game::S->bizArrears, 0);
}

TEST_F(CompanyScreens, UnderArrestTheStatesOrderTellsWhatTheBailiffsLeave) {
    AddBusForTheState();
    auto& s = *Game::S;
    s.loans = {std::make_shared<Loan>(Loan{.remaining = 300'000, .overdue = 300'000, .overdueDays = 9})};
    s.arrested = true;
    OpenTab(3);
    EXPECT_TRUE(driver.Sees("1 200 000 ₽"));  // 15 % above what the bus had cost, the bonus, less the debt
    driver.Tap("Поставить технику");
    driver.Wait(0.6);
    // Worked through: 1 000 000 paid for the bus plus 15 % is 1 150 000, the bonus of 350 000
    // makes 1 500 000, and the overdue 300 000 leaves 1 200 000.
    EXPECT_TRUE(driver.Sees("за 1 500 000 ₽. После приставов останется 1 200 000 ₽."));
    const int64_t before = s.cash;
    driver.Tap("Поставить");
    EXPECT_EQ(s.cash - before, 1'200'000);
}

TEST_F(CompanyScreens, UnderArrestABuildingForTheStateTellsWhatTheBailiffsLeave) {
    auto& s = *Game::S;
    s.loans = {std::make_shared<Loan>(Loan{.remaining = 300'000, .overdue = 300'000, .overdueDays = 9})};
    s.arrested = true;
    s.cash = 1'200'000;
    s.govSro = true;
    s.govBrigades = 1;
    s.govNext = s.bizNextEvent = Game::Now() + 1e6;
    // The price of 1 400 000 less the debt of 300 000 leaves 1 100 000, which is 100 000 under the
    // cost of 1 200 000. His cash covers that cost exactly, so the contract can still be taken.
    const auto job = std::make_shared<GovJob>(
        GovJob{.name = "Школа", .brigades = 1, .cost = 1'200'000, .price = 1'400'000, .ends = 5});
    job->offerUntil = Game::Now() + 1e6;
    s.govJobs = {job};
    OpenTab(3);
    EXPECT_TRUE(driver.Sees("−100 000 ₽")) << "he would lose by it";
    driver.Tap("Взять контракт");
    driver.Wait(0.6);
    ASSERT_TRUE(job->taken);
    EXPECT_TRUE(driver.Sees("1 100 000 ₽"));
    job->checkFail = false;  // the inspection is content
    // Read after the cost has been paid, so that the difference at the end is the payment alone.
    const int64_t before = s.cash;
    ASSERT_TRUE(driver.WaitFor([&] { return s.govJobs.empty(); }, 60));
    EXPECT_EQ(s.cash - before, 1'100'000);
}

TEST_F(CompanyScreens, TheStatesOrderTellsWhichPlatesGoAlong) {
    const auto bus = AddBusForTheState();
    bus->registered = true;
    bus->plateNum = "А777АА";
    bus->plateReg = "77";
    OpenTab(3);
    for (const bool fresh : {false, true}) {
        // A time ahead marks the plates as newly issued, and zero marks them as old. The question
        // is worded differently for each.
        bus->plateFresh = fresh ? static_cast<int64_t>(Game::Now()) + 3600 : 0;
        driver.Tap("Поставить технику");
        driver.Wait(0.6);
        EXPECT_TRUE(driver.Sees(fresh ? "вернутся в резерв, кроме выданных меньше 24 ч назад."
                                      : "Номера вернутся в резерв."));
        // Only the first question is cancelled. The second stays open, so the tap after the loop
        // confirms the sale with fresh plates, and these must not reach the reserve.
        if (!fresh) driver.Tap("Отмена");
        driver.Wait(0.6);
    }
    driver.Tap("Поставить");
    EXPECT_TRUE(Game::S->plates.empty());
}

TEST_F(CompanyScreens, WhoBuysARivalReadsThatHisInfluenceFades) {
    OpenTab(2);
    Phone::I->View()->Push("Москва", [](Ui& ui) { BizApp::RegionPage(ui, 0); });
    driver.Wait(0.8);
    driver.Tap("Купить");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("понемногу спадает"));
    driver.Tap("Купить");
    // The market is held by reference and follows the ticks, while the influence at the purchase
    // is copied to compare with.
    const auto& market = Game::RB(0);
    const float bought = market.infl;
    for (int i = 0; i < 20; i++) {  // of ten minutes each
        // Sets the next tick ten minutes into the past, so that each call has one due. Twenty of
        // them must bring the influence below 60 % of what was bought.
        Game::S->bizNextTick = Game::Now() - 600;
        Game::TickBiz(Game::Now());
    }
    EXPECT_LT(market.infl, bought * 0.6f);
}

TEST_F(CompanyScreens, LookingAtACompanyWritesNothingIntoTheSave) {
    // Both tabs fill in state on their first visit. They are opened before the first record is
    // taken, or that filling would count as a change.
    OpenTab(2);  // makes the records of the regions
    OpenTab(3);  // and a batch of orders
    auto record = [] {
        // These three fields are zeroed in the state itself before it is written, because they may
        // move while the pages are looked at. Any other difference in the text fails the test.
        Game::S->lastTick = Game::S->linePendAt = Game::S->bizWinAt = 0;  // time itself goes on
        return Engine::Json::Write(*Game::S);
    };
    const auto before = record();
    for (int tab : {0, 1, 2, 3, 4, 5}) Phone::I->OpenTab(tab), driver.Wait(0);
    Phone::I->View()->Push("Бизнес", GosApp::BizPage);
    Phone::I->View()->Push("Москва", [](Ui& ui) { BizApp::RegionPage(ui, 0); });
    EXPECT_EQ(record(), before);
}

TEST_F(CompanyScreens, EnvelopesOpenOneByOneAndTheDepositIsBack) {
    OpenTab(3);
    // Taken before the bid, so the equality further down shows that the deposit went out and came
    // back whole.
    const int64_t before = Game::S->account;
    driver.Tap("Участвовать в торгах");
    driver.Wait(0.8);
    driver.Tap("Подать заявку");
    driver.Wait(0.4);
    EXPECT_TRUE(driver.Sees("конверт запечатан…"));
    EXPECT_FALSE(driver.Sees("победитель"));
    // Long enough for the envelopes to open. Before it no winner may be named, and after it no
    // envelope may still be sealed.
    driver.Wait(5);
    EXPECT_FALSE(driver.Sees("конверт запечатан…"));
    EXPECT_TRUE(driver.Sees("победитель"));
    EXPECT_EQ(Game::S->account, before);
    EXPECT_EQ(Game::S->tenderHist.size(), 1u);
    driver.Tap("Понятно");
    driver.Wait(0.8);
    EXPECT_TRUE(driver.Sees("История торгов"));
}
