// The screens of businesses on a phone with a real server: an owner's pages, a shift, and a vacancy that is gone.
#include "Apps/Biz/Owner.h"
#include "Apps/Gos/GosApp.h"
#include "Apps/Jobs/Vacancies.h"
#include "Game/Company/Forms.h"
#include "Net/Trade/Works.h"
#include "UI/Kit/SimpleSlider.h"
#include "UI/Phone/AppView.h"
#include "phone_here.h"
#include "server/Works/WorkTypes.h"

namespace {

// Drives the pages of businesses on a phone and compares what they promise with what the server
// then does. A test puts a business into the server by an order, changes its books in the
// database, opens a page and taps. Money is checked on the phone, supplies and salaries in the
// server's table. Answers arrive later, so the tests wait for a text or a condition before they go
// on. Several set the same debt of 90,000, of which the bailiffs take half of any income until the
// debt is covered.
class WorksHere : public PhoneHere {
  protected:
    static constexpr int32_t Coffee = 2, Plant = 15;
    // Of the player's own business, with something else in its books
    void OpenPage(int32_t type = Coffee, const std::string& books = "{}") {
        Order({"business", std::to_string(player), std::to_string(type), "Зёрна"});
        // The patch replaces only the fields it names and needs no condition, as there is one
        // business so far. It comes before the app is opened, so the page loads the changed books.
        server.Data().Run("UPDATE works SET body = json_patch(body, ?)", books);
        Phone::I->OpenApp(AppId::Biz);
        driver.Wait(0.6);
        // The first business in a new database has the id 1, and the tests below rely on that too.
        Phone::I->View()->Push("Зёрна", [](Ui& ui) { WorksUi::OwnerPage(ui, 1); });
        ASSERT_TRUE(Sees("Состояние бизнеса"));
        driver.Wait(1);
    }
    // By the bailiffs, for a debt
    static void Arrest(int64_t debt) {
        // Changes only the state on the phone. The whole debt is overdue, so what the bailiffs may
        // take is limited by it alone.
        Game::S->loans = {std::make_shared<Loan>(Loan{.remaining = debt, .overdue = debt, .overdueDays = 9})};
        Game::S->arrested = true;
    }
    // One salary at its maximum is enough, because the test cannot tell which slider's button was
    // on the screen.
    bool HasHighestSalary() {
        const auto& type = Server::TypeOfWork(Coffee);
        const auto text = server.Data().Find("SELECT body->>'salaries' FROM works").Text(0);
        const auto salaries = Engine::Json::Read<std::vector<int64_t>>(text).value();
        for (size_t i = 0; i < salaries.size(); i++)
            if (salaries[i] == type.Most(i)) return true;
        return false;
    }
    int64_t Supplies() { return server.Data().Find("SELECT body->>'supplies' FROM works").Number(0); }
};

TEST_F(WorksHere, AChosenSalaryOutlastsTheRebuildsOfItsPage) {
    OpenPage();
    driver.Tap("Зарплаты за смену");  // brings it onto the screen
    driver.Wait(0.6);
    const auto sliders = Phone::I->object().GetInside<SimpleSlider>();
    ASSERT_EQ(sliders.size(), 3u);
    // Moves all three sliders to their upper end. The rebuild that follows must not set them back
    // to what the server has.
    for (auto& slider : sliders) slider->onChange(1);
    Phone::I->RefreshNow();
    driver.Wait(0.5);
    driver.Tap("Сохранить зарплату");  // of whichever is on the screen
    EXPECT_TRUE(Sees("Смена в убытке")) << "the server has the new one, and warns";
    EXPECT_TRUE(HasHighestSalary());
}

TEST_F(WorksHere, ASecondTapBuysNothing) {
    OpenPage();
    // 250 points are a quarter of the 1,000 that SupplyPrice pays for.
    const int64_t before = Game::S->account, price = Server::TypeOfWork(Coffee).SupplyPrice() / 4;
    for (int tap = 0; tap < 2; tap++)
        WorksUi::Manage(1, "supply", {.amount = 250}, "", {price, "Запасы: Зёрна"});
    // The second call comes before the first has been answered and is dropped. Two purchases would
    // give 500 points and take the price twice.
    ASSERT_TRUE(Soon([&] { return Supplies() == 250 && !WorksUi::acting; }));
    EXPECT_EQ(before - Game::S->account, price - price * 1 / 100) << "less the cashback";
}

TEST_F(WorksHere, APlantIsSoldForWhatIsToldBefore) {
    // Goods for 1,000,000 and a till of -50,000 are shown as 800,000, not 950,000. The sale must
    // then pay exactly that on top of half the price.
    OpenPage(Plant, R"({"stock": 1000000, "till": -50000})");
    driver.Tap("Продать бизнес");
    EXPECT_TRUE(Sees("баланс вместе с товаром 800 000 ₽"));
    const int64_t before = Game::S->account;
    driver.Tap("Продать");
    EXPECT_TRUE(
        Soon([&] { return Game::S->account - before == Server::TypeOfWork(Plant).Price() / 2 + 800'000; }));
}

TEST_F(WorksHere, WhoHiresAnAccountantForAPlantReadsThatItsProfitIsInItsGoods) {
    OpenPage(Plant);
    driver.Tap("Нанять · ");
    EXPECT_TRUE(Sees("Прибыль завода лежит на складе"));
    Shot("plant_accountant");
}

TEST_F(WorksHere, WhoeverClosesHisCompanyReadsOfTheDepositsThatHeLoses) {
    Order({"business", std::to_string(player), "15", "Вкусный цех"});
    // A running state order of 1,500,000, whose deposit is a tenth, 150,000. Its deadline lies so
    // far ahead that it cannot run out during the test.
    server.Data().Run(
        "INSERT INTO work_orders(work, cat, title, volume, hours, expires, status, deadline) "
        "VALUES(1, 'food', 'Школьные обеды', 1500000, 24, ?1, 1, ?1)",
        INT64_MAX / 2);
    Game::S->bizForm = Game::LimitedCompany;
    Game::S->bizName = "ООО «Ромашка»";
    // The list of one's businesses is fetched first, so that the phone knows of the order's owner
    // before the company page is opened.
    Works::Ask("/api/works", {});
    ASSERT_TRUE(Soon([] { return !Works::Mine().mine.empty(); }));
    Phone::I->OpenApp(AppId::Gos);
    driver.Wait(1);
    Phone::I->View()->Push("Бизнес", GosApp::BizPage);
    driver.Wait(1);
    driver.Tap("Закрыть ООО");
    EXPECT_TRUE(Sees("Госзаказы сорвутся, залог 150 000 ₽ не вернётся."));
    Shot("company_closes");
}

TEST_F(WorksHere, UnderArrestTheSaleOfABusinessTellsWhatTheBailiffsLeave) {
    Arrest(90'000);
    OpenPage();
    // Half of this price is 1,100,000, and less the debt of 90,000 it leaves 1,010,000. If the
    // price changes, this fails first and explains why.
    ASSERT_EQ(Server::TypeOfWork(Coffee).Price(), 2'200'000);
    driver.Tap("Продать бизнес");
    EXPECT_TRUE(Sees("После приставов останется 1 010 000 ₽"));
    const int64_t before = Game::S->cash;
    driver.Tap("Продать");
    EXPECT_TRUE(Soon([&] { return Game::S->cash - before == 1'010'000; }));
}

TEST_F(WorksHere, UnderArrestTheTillTellsWhatTheBailiffsLeave) {
    Arrest(90'000);
    OpenPage(Coffee, R"({"till": 50000})");
    const int64_t before = Game::S->cash;
    // Half of 50,000 is less than the debt, so the bailiffs take the full half and 25,000 is left,
    // paid in cash.
    driver.Tap("Забрать 25 000 ₽ наличными");
    EXPECT_TRUE(Soon([&] { return Game::S->cash - before == 25'000; }));
}

TEST_F(WorksHere, WhoOpensABusinessReadsWhenTheSystemSellsIt) {
    Game::S->level = 50;
    Game::S->bizForm = 1;
    Game::S->account = 1'000'000'000;
    Phone::I->OpenApp(AppId::Biz, 1);
    ASSERT_TRUE(Sees("Бизнесов пока нет"));
    driver.Wait(0.6);
    driver.Tap("Открыть бизнес");
    ASSERT_TRUE(Sees("Выручку приносит каждая смена"));
    driver.Wait(0.6);
    driver.Tap("Открыть за");
    EXPECT_TRUE(Sees("система продаёт за 40% вложений"));
    Shot("business_opens");
}

TEST_F(WorksHere, EachLevelTellsHowMuchMoreAShiftBringsThanNow) {
    Game::S->account = 1'000'000'000;
    OpenPage(Coffee, R"({"level": 9})");
    driver.Tap("Прокачать · 3,08 млн ₽ · +6% к выручке");
    EXPECT_TRUE(Sees("Каждая смена будет приносить на 6% больше"));
}

TEST_F(WorksHere, UnderArrestAShiftShowsWhatTheBailiffsLeave) {
    // The business belongs to Anna and not to the player, who comes to it as a worker. Of the
    // usual 3,900 for a shift he keeps half, 1,950.
    Order({"business", std::to_string(anna.id), std::to_string(Coffee), "Зёрна"});
    ASSERT_EQ(Server::TypeOfWork(Coffee).Usual(0), 3'900);
    Arrest(90'000);
    WorksUi::OpenVacancy(1);
    ASSERT_TRUE(Sees("Выйти на смену"));
    driver.Wait(0.6);
    Shot("vacancy_arrested");
    EXPECT_TRUE(driver.Sees("1 950 ₽"));
    driver.Tap("Выйти на смену");
    EXPECT_TRUE(Sees("+1 950 ₽ за смену наличными"));
}

TEST_F(WorksHere, AVacancyThatIsGoneSaysSo) {
    WorksUi::OpenVacancy(77);
    EXPECT_TRUE(Sees("Этого бизнеса больше нет"));
    // The page must also stop loading, and not just add the message under it.
    EXPECT_FALSE(driver.Sees("Загрузка…"));
}

}  // namespace
