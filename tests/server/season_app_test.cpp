// The newcomer's tasks, the seasonal pass and the figures of «Статика», on a phone with a server behind it.
#include <algorithm>

#include "Apps/Mandarin/MandarinApp.h"
#include "Apps/Stats/StatsApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Player/Possessions.h"
#include "Net/Sync/Social.h"
#include "Net/Wire/WirePromo.h"
#include "UI/Ideas.h"
#include "UI/Referral.h"
#include "phone_here.h"
#include "season_runs.h"
#include "staff_here.h"

// Gives the tests of the season short ways to open an app, to hand out points through the server's
// orders and to count the claims in its database.
class SeasonOnPhone : public PhoneHere {
  protected:
    void Open(AppId app) {
        Phone::I->OpenApp(app);
        driver.Wait(1);
    }
    // The points are added to those the player has: two calls with 100 bring the second level.
    void Points(int64_t points) { Order({"pass", std::to_string(player), std::to_string(points)}); }
    int64_t Claims() {
        return server.Data().Find("SELECT count(*) FROM pass_claims WHERE player = ?", player).Number(0);
    }
};

TEST_F(SeasonOnPhone, ANewcomerReadsWhatToDoAndIsPaidForIt) {
    Open(AppId::Settings);
    driver.Tap("Задания новичка");
    ASSERT_TRUE(Sees("Выполнено 0 из 7"));
    Shot("tasks");
    EXPECT_FALSE(driver.Sees("Забрать"));
    EXPECT_EQ(Phone::BadgeCount(AppId::Settings), 0);
    // Merely opening this app fulfils one of the tasks, and the badge on the settings is the first
    // to tell.
    Open(AppId::Biz);
    EXPECT_EQ(Phone::BadgeCount(AppId::Settings), 1);
    Open(AppId::Settings);
    driver.Tap("Задания новичка");
    ASSERT_TRUE(Sees("Забрать"));
    Shot("task_done");
    const auto money = Game::S->account;
    driver.Tap("Забрать");
    ASSERT_TRUE(Sees("Выполнено 1 из 7"));
    // The money comes separately from the answer that changes the list, so it is waited for before
    // the exact sum is compared.
    ASSERT_TRUE(Soon([&] { return Game::S->account > money; }));
    EXPECT_EQ(Game::S->account, money + 25'000);
    EXPECT_FALSE(driver.Sees("Забрать"));
    EXPECT_EQ(Phone::BadgeCount(AppId::Settings), 0);
}

TEST_F(SeasonOnPhone, TheHomeScreenShowsWhatWaitsAndWhatTheDayAsksFor) {
    NeedSeason(server);
    const auto told = [] {
        return std::ranges::count(Game::S->notes, "Задание пропуска", [](auto& note) { return note->title; });
    };
    ASSERT_EQ(told(), 0) << "a player of level 20 knows the pass";
    // Only the level changes here, and the server sends nothing new: the note has to come out of
    // the answer that the phone already holds.
    Game::S->level = 5;
    ASSERT_TRUE(Soon([&] { return told() == 1; })) << "as when his lessons end: the answer came long before";
    // Each 100 points reach one more level with a reward waiting, so the badge goes to 1 and then
    // to 2, while the note about the day's task is not repeated.
    for (int level = 1; level < 3; level++) {
        Points(100);
        ASSERT_TRUE(Soon([&] { return Phone::BadgeCount(AppId::Mandarin) == level; }));
        EXPECT_EQ(told(), 1) << "once a day";
    }
    Open(AppId::Mandarin);
    Phone::I->OpenTab(1);
    ASSERT_TRUE(Sees("Забрать награды · 2"));
    driver.Tap("Отработайте 5 смен");
    EXPECT_TRUE(Soon([] { return Phone::CurrentApp() == AppId::Jobs; }));
}

TEST_F(SeasonOnPhone, ALevelOfThePassIsClaimedOnce) {
    // At 100 points a level this makes two whole levels and half of the third: hence two rewards,
    // and "До 3 уровня" once they are taken.
    Points(250);
    Open(AppId::Mandarin);
    ASSERT_TRUE(Sees("Забрать награды · 2"));
    Shot("pass");
    const auto money = Game::S->account;
    // The 0 takes all that waits, not one level. Both calls go out before an answer can mark the
    // rewards as taken, yet only two claims, one for each level, may be recorded.
    for (int tap = 0; tap < 2; tap++) MandarinApp::Claim(0, false);  // before the answer can be there
    ASSERT_TRUE(Sees("До 3 уровня"));
    ASSERT_TRUE(Soon([&] { return Game::S->account > money; }));
    EXPECT_EQ(Claims(), 2);
    EXPECT_FALSE(driver.Sees("Забрать награды"));

    // VIP days begin at once, and open the golden line.
    Order({"vip", std::to_string(player), "1"});
    ASSERT_TRUE(Soon([] { return Net::IsVip(); }));
    ASSERT_TRUE(Sees("Золотая VIP-линия открыта"));
    // The same two levels again: their ordinary rewards are taken, but those of the golden line
    // have just become available.
    ASSERT_TRUE(Sees("Забрать награды · 2"));
}

TEST_F(SeasonOnPhone, UnderArrestARewardTellsWhatTheBailiffsLeave) {
    // The overdue loan and the arrest are set before the app is opened, so that the reward is
    // already shown reduced.
    Game::S->loans = {
        std::make_shared<Loan>(Loan{.remaining = 900'000, .overdue = 900'000, .overdueDays = 9})};
    Game::S->arrested = true;
    Points(100);
    Open(AppId::Mandarin);
    ASSERT_TRUE(Sees("+9 250 ₽"));
    const int64_t before = Game::S->cash;
    MandarinApp::Claim(1, false);
    // The cash must grow by just the sum the pass showed, so the phone's forecast and the real
    // payment have to be worked out alike.
    EXPECT_TRUE(Soon([&] { return Game::S->cash - before == 9'250; }));
}

TEST_F(SeasonOnPhone, AGiftFindsTheOtherPlayer) {
    NeedSeason(server);
    Open(AppId::Mandarin);
    ASSERT_TRUE(Sees("Новогодний пропуск"));
    Phone::I->OpenTab(2);
    ASSERT_TRUE(Sees("Сумму выберет случай"));
    driver.Tap("Подарить");
    EXPECT_TRUE(Sees("Введите ник игрока"));
    // The spaces and the @ are there on purpose: the name has to be found in spite of them.
    MandarinApp::choice->nick = " @Анна Орлов ";
    driver.Tap("Подарить");
    // Leaves time for the question to appear, as its button has the same words as the one just
    // tapped.
    driver.Wait(0.6);
    driver.Tap("Подарить");  // of the question
    ASSERT_TRUE(Sees("Новый подарок через"));
    Shot("gift_given");
    const auto gift = server.Data().Find("SELECT amount FROM inbox WHERE owner = ?", anna.id).Number(0);
    // Chance picks the sum, so only its limits can be checked.
    EXPECT_TRUE(gift >= 100'000 && gift <= 450'000) << gift;
    EXPECT_EQ(MandarinApp::choice->nick, "");
}

TEST_F(SeasonOnPhone, ARefusingServerIsNotFlooded) {
    // With its table renamed the server cannot answer about the pass, though its other requests
    // still work. The name is put back further down, to show that the phone recovers by
    // "Обновить".
    server.Data().Script("ALTER TABLE pass_points RENAME TO gone");
    Game::recordNumber++;  // the phone forgets what it was told already
    Open(AppId::Mandarin);
    ASSERT_TRUE(Sees("Пропуск не загрузился"));
    driver.Wait(30);  // with a question for each picture the server would answer nothing any more
    bool answered = false;
    // An ordinary request serves as the probe: it is answered only if the failing screen has not
    // used up what the server allows this phone.
    Net::Get<NInboxRes>("/api/inbox", [&](auto reply) { answered = reply->ok; });
    EXPECT_TRUE(Soon([&] { return answered; }));
    server.Data().Script("ALTER TABLE gone RENAME TO pass_points");
    driver.Tap("Обновить");
    ASSERT_TRUE(Sees("Награды пропуска"));
}

TEST_F(SeasonOnPhone, CodesAndInvitationsAreRewarded) {
    // The code is worth 700 roubles and can be used 5 times. It is typed in small letters below,
    // so the case must not matter.
    Order({"promo", "ZIMA", "700", "0", "5", "7"});
    Open(AppId::Settings);
    driver.Tap("Промокод");
    driver.Wait(0.6);
    driver.Tap("Введите промокод");
    driver.Type("zima");
    driver.Tap("Готово");
    driver.Wait(0.5);
    const auto money = Game::S->account;
    driver.Tap("Активировать");
    ASSERT_TRUE(Sees("Промокод активирован: +700 ₽"));
    Shot("promo");
    ASSERT_TRUE(Soon([&] { return Game::S->account == money + 700; }));

    Referral::Sheet();
    ASSERT_TRUE(Sees("ВАШ КОД ПРИГЛАШЕНИЯ"));
    Shot("invitations");
    Appoint(server, player, 7);
    bool signedIn = false;
    // The appointment alone is not enough for the owner's sheet: the phone has to sign in with the
    // password, and the answer is waited for before the sheet is opened.
    Net::Post<NQelMeRes>("/api/qel/login", NQelLoginReq{StaffPassword},
                         [&](auto reply) { signedIn = reply->ok; });
    ASSERT_TRUE(Soon([&] { return signedIn; }));
    Ideas::PromoAdminSheet(Theme::Default());
    // The one activation is the player's own from the first half of the test.
    ASSERT_TRUE(Sees("активаций 1 из 5"));
    Shot("promo_owner");
    Referral::CodeSheet(anna.id, "Анна");
    driver.Wait(0.6);
    Shot("blogger");
    Order({"idea", std::to_string(anna.id), "Снег на главном экране"});
    Ideas::FameSheet();
    ASSERT_TRUE(Sees("Снег на главном экране"));
    Shot("fame");
}

TEST_F(SeasonOnPhone, StatisticsTellTheSumsOfBankAndGarage) {
    auto& s = *Game::S;
    s.cars.push_back(Game::NewCar(7, 2012, 3, 50'000, 60));
    // Near five thousand million neighbouring floats are 512 apart, so a sum that passed through
    // one would show wrong roubles.
    s.savings = 5'000'000'000;  // where floats have no single roubles any more
    // Comes after the car and the savings, as both count towards the net worth. One earlier entry,
    // 7 roubles lower, gives the "+7 ₽" below.
    s.wealthHist = {Game::NetWorth() - 7};
    Open(AppId::Stats);
    // The formatted sums hold special spaces, which are replaced by plain ones before the text is
    // looked for.
    for (int64_t sum : {s.account, s.cash, Game::CarsValue(), Game::NetWorth()})
        EXPECT_TRUE(driver.Sees(Engine::Strings::Replace(Fmt::Rub(sum), Fmt::NB, " "))) << sum;
    EXPECT_TRUE(driver.Sees("за сессию +7 ₽"));
    ASSERT_TRUE(Sees("#1 в рейтинге") || Sees("#2 в рейтинге"));
    Shot("stats");
    // Several titles begin alike but belong apart: "Аренда: Lada" is a car and "Аренда
    // недвижимости" is not, and "КАСКО: номер" goes to the plates while "КАСКО: Lada" goes to
    // insurance.
    const std::pair<const char*, const char*> sources[] = {
        {"Аренда: Lada", "Аренда авто"},
        {"Аренда (частично): Lada", "Аренда авто"},
        {"Аренда недвижимости", "Аренда недвижимости"},
        {"Продажа: Lada", "Продажа машин"},
        {"Рейс Москва → Тверь", "Логистика"},
        {"Доход линий: автобусы и грузовики", "Логистика"},
        {"Скупка номеров", "Номера"},
        {"КАСКО: номер", "Номера"},
        {"КАСКО: Lada", "Страховка"},
        {"Кешбэк бонусами", "Прочее"},
    };
    for (auto& [title, source] : sources) EXPECT_EQ(StatsApp::Source(title), source) << title;
    // The lone 9 vanishes and both ends keep their values. The 2 is what a median of three, giving
    // 1, 1, 1, 1, 5, and then weights of 1, 2, 1 would yield: (1 + 2 + 5) / 4.
    EXPECT_EQ(StatsApp::Smooth({1, 9, 1, 1, 5}), (std::vector<float>{1, 1, 1, 2, 5}));
}
