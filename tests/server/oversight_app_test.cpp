// The staff's pages about money, names and phones, with something on each of them.
#include "Apps/Qel/Activity.h"
#include "Apps/Qel/Economy.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Crypto.h"
#include "Engine/Texture.h"
#include "Net/Trade/Notary.h"
#include "Net/Wire/WireClubs.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WireShows.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/StaffRights.h"
#include "phone_here.h"
#include "staff_here.h"

namespace {

// Opens the staff's sheets in the app of a player who has been given rank 7, and checks what they
// show of a running server's data. Fake phones supply that data by paying, founding a club and
// trading, and some rows are written straight into the database. The tests call the QelUi
// functions that open a sheet, wait until a text is seen, tap, and close the sheets with Leave
// before going on to the next subject. The tests named OversightPages need neither phone nor
// server: they check the functions that prepare charts, filters and routes.
class OversightHere : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        Appoint(server, player, 7);
        ASSERT_TRUE(Soon([] { return Net::Ready(); }));
        Net::Post<NQelMeRes>("/api/qel/login", NQelLoginReq{StaffPassword},
                             [](auto reply) { QelUi::SetMe(*reply); });
        ASSERT_TRUE(Soon([] { return QelUi::Rank() == 7; }));
        driver.Wait(2);  // an appointment brings a new login
        ASSERT_TRUE(Soon([] { return Net::Ready(); }));
        for (auto* phone : {&anna, &boris})
            phone->Post("/api/me/snapshot", NSnapReq{.level = 40, .docs = "=", .garage = "="});
    }
    void Transfer(int64_t amount) {
        const NTransferReq request{.comment = "За гараж", .amount = amount, .to = boris.id};
        // ASSERT leaves only this helper, not the test that called it. The test goes on with a
        // failure noted.
        ASSERT_EQ(anna.Pay<NTransferRes>("/api/transfer", request, amount).error, "");
    }
    void Down(int times) {
        for (int i = 0; i < times; i++) driver.Swipe({215, 800}, {215, 200}, 0.2);
        driver.Wait(0.5);
    }
    // Sheets may lie on top of each other, so it goes back one at a time, with a second for each
    // to close, until none is open.
    void Leave() {
        while (!Phone::I->OpenSheets().empty()) {
            Phone::I->Back();
            driver.Wait(1);
        }
    }

    FakePhone boris{server, "Борис"};
};

}  // namespace

TEST_F(OversightHere, MoneyIsShownFromAllSides) {
    Transfer(6'000'000);
    Transfer(150'000);
    // The server keeps time in seconds, the clock gives milliseconds.
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    const NEventsReq lines{{{.time = now, .amount = -700, .text = "Тюнинг (Спойлер)"},
                            {.time = now, .amount = 900'000, .text = "Таксопарк: 3 поездки"}}};
    ASSERT_TRUE(anna.Post("/api/me/events", lines).ok);
    QelUi::ShowJournal(0);
    Phone::I->Sheet("Журнал", [](Ui& ui) { QelUi::Journal(ui); });
    EXPECT_TRUE(Sees("Анна Орлов → Борис Орлов"));
    Shot("journal");
    Leave();
    QelUi::ActivitySheet(anna.id, "Анна Орлов");
    ASSERT_TRUE(Sees("Тюнинг (Спойлер)"));
    EXPECT_FALSE(driver.Sees("Таксопарк: 3 поездки"));
    Shot("activity_sheet");
    // The filter is on when the sheet opens, which is why the taxi income was not seen above. This
    // tap turns it off.
    driver.Tap("Без пассивного дохода");
    EXPECT_TRUE(Sees("Таксопарк: 3 поездки"));
    Leave();
    QelUi::MoneySheet(boris.id, "Борис Орлов");
    EXPECT_TRUE(Sees("Перевод от Анна Орлов"));
    Shot("money");
    Leave();
    // Adds 60 hourly points before the newest one, so economy must already hold a row: max of an
    // empty table is null. Hours that exist are kept by OR IGNORE. The sums jump about, 1,019
    // million for i = 1 and 1,038 million for i = 2, and the last column is 1 for i = 24 and 48.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 60) "
        "INSERT OR IGNORE INTO economy SELECT (SELECT max(time) FROM economy) - i * 3600, 1000000000 + "
        "i * 7919 % 100 * 1000000, 5, 7, 9, 3, 3, i % 24 = 0 FROM n");
    QelUi::EconomySheet();
    EXPECT_TRUE(Sees("Деньги на счетах по часам"));
    Shot("economy");
    driver.Tap("60 дней");
    EXPECT_TRUE(Sees("Деньги на счетах по дням"));
    Leave();
    server.Data().Run(
        "INSERT INTO eco_flags(player, time, amount, kind, what) VALUES(?1, 1766000000, 5000, 'hold', "
        "'Доход без операций'), (?1, 1766000000, 7000, 'noop', 'Деньги без операции')",
        anna.id);
    QelUi::EcoSheet();
    EXPECT_TRUE(Sees("Удержано: "));
    Shot("marks");
    driver.Tap("Проверено");
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Проверено"); }));
}

TEST_F(OversightHere, EverybodyHearsWhatTheStaffSays) {
    QelUi::BroadcastSheet();
    EXPECT_TRUE(Sees("Отправить всем"));
    driver.Tap("Например: Технические работы");
    driver.Wait(0.5);
    driver.Type("Работы");
    IosKeyboard::Close();
    driver.Wait(1);
    // Only the title is filled in, so the message must be refused for want of a text.
    driver.Tap("Отправить всем");
    EXPECT_TRUE(Sees("Напишите текст"));
    driver.Tap("Что нужно сказать всем игрокам");
    driver.Wait(0.5);
    driver.Type("Сервер закроется в 20:00");
    IosKeyboard::Close();
    driver.Wait(1);
    driver.Tap("Отправить всем");
    ASSERT_TRUE(Sees("Отправить всем игрокам?"));
    driver.Tap("Отправить");
    EXPECT_TRUE(Sees("Последние"));
    // Exactly one: the refused attempt has left nothing behind.
    EXPECT_EQ(boris.Get<NBroadcastRes>("/api/broadcasts").items.size(), 1u);
    driver.Wait(4);
    Shot("broadcasts");
}

TEST_F(OversightHere, NamesAndCasesAreDecided) {
    server.Data().Run("UPDATE accounts SET level = 100 WHERE id = ?", anna.id);
    const NClubReq club{.name = "Плохие слова", .tag = "ПЛОХО", .desc = "Реклама чужой игры"};
    ASSERT_EQ(anna.Pay<NClubsRes>("/api/clubs", club, 100'000'000).error, "");
    QelUi::NamesSheet("");
    ASSERT_TRUE(Sees("[ПЛОХО] Плохие слова"));
    Shot("names");
    driver.Tap("Переименовать");
    ASSERT_TRUE(Sees("Удалить описание"));
    Shot("rename");
    Leave();

    // A grey square of 8 by 8 pixels with 4 bytes each, sent as a real JPEG in Base64.
    const NPhotoReq photo{Engine::Crypto::Base64(
        Engine::Pictures::EncodeJpeg(Engine::Pixels{8, 8, std::vector<uint8_t>(8 * 8 * 4, 200)}, 90))};
    ASSERT_EQ(anna.Post<NMeRes>("/api/me/photo", photo).error, "");
    // With # the search goes by the owner's number instead of by words.
    QelUi::NamesSheet("#" + std::to_string(anna.id));
    driver.Wait(1);
    driver.Tap("Фото");
    ASSERT_TRUE(Sees("Удалить фото"));
    Shot("photos");
    driver.Tap("Удалить фото");
    ASSERT_TRUE(Sees("Фото профиля игрока Анна Орлов"));
    Shot("delete_photo");
    Leave();

    std::vector<std::unique_ptr<FakePhone>> bots;
    for (int i = 0; i < 4; i++) {
        bots.push_back(std::make_unique<FakePhone>(server, "Бот"));
        // Set before Login, which tells it to the server. The shared value is what ties the four
        // bots together.
        bots.back()->hw = "farm";
        bots.back()->Login();
        NNotaryReq request{.to = bots.back()->id, .price = 2'000'000};
        request.car = NewCarJson();
        // Anna sells: she opens the deal and pays the fee, then the bot accepts it and pays the
        // price.
        const auto made = anna.Pay<NNotaryRes>("/api/notary", request, NetGame::NotaryFee(request.price));
        ASSERT_TRUE(made.ok) << made.error;
        bots.back()->Pay<NRes>("/api/notary/" + std::to_string(made.deal->id) + "/accept", NEmpty(),
                               request.price);
    }
    // Five are the four bots and Anna, to whom their money went. The search runs on its own, so
    // the test waits for it.
    ASSERT_TRUE(
        Soon([&] { return server.Data().Find("SELECT count(*) FROM intel_members").Number(0) == 5; }));
    QelUi::Intelligence();
    ASSERT_TRUE(Sees("4 аккаунта → Анна Орлов"));
    Shot("intel");
    Down(2);
    Shot("intel_below");
    driver.Tap("4 аккаунта → Анна Орлов");
    ASSERT_TRUE(Sees("Заблокировать всех"));
    Shot("case");
    driver.Tap("Заблокировать всех");
    ASSERT_TRUE(Sees("Причина (для журнала)"));
    driver.Wait(1);  // it slides in
    driver.Tap("Заблокировать");
    EXPECT_TRUE(Sees("заблокированы"));
    // Logs in again and again until it is refused, since the block may take a moment.
    EXPECT_TRUE(Soon([&] { return !bots[0]->Login().ok; }));
    driver.Tap("Связи основного аккаунта");
    ASSERT_TRUE(Sees("Связи (4):"));
    Shot("links");
}

TEST(OversightPages, ChartsFollowTheirPeriod) {
    std::vector<NEcoPoint> points(60);
    for (size_t i = 0; i < points.size(); i++) points[i].t = static_cast<int64_t>(i);
    // By hours, 10 points stay as they are, while more are joined in pairs counted from the end,
    // 24 at most. So 31 points drop point 0 and show 1, 3 and so on up to 29, and 60 points show
    // the last 48, from 12 to 58. By days the last 14 points are shown singly, 46 to 59 out of 60.
    const struct {
        size_t count;
        bool days;
        size_t shown;
        int64_t first, last;
    } cases[] = {{10, false, 10, 0, 9},   {30, false, 15, 0, 28}, {31, false, 15, 1, 29},
                 {60, false, 24, 12, 58}, {10, true, 10, 0, 9},   {60, true, 14, 46, 59}};
    for (auto& c : cases) {
        const auto shown =
            QelUi::Charted({points.begin(), points.begin() + static_cast<ptrdiff_t>(c.count)}, c.days);
        ASSERT_EQ(shown.size(), c.shown) << c.count;
        EXPECT_EQ(shown.front().t, c.first) << c.count;
        EXPECT_EQ(shown.back().t, c.last) << c.count;
    }
    // Trillions, where single precision no longer tells thousands apart
    const auto bars = QelUi::Bars({{.money = 1'000'000'000'000'000}, {.money = 1'000'000'000'000'400}});
    // The bars show the difference of 400, with a quarter of it left under the lower one. It must
    // be taken in integers: near 10^15 neighbouring floats are 67,108,864 apart, and both sums
    // would become equal.
    EXPECT_EQ(bars, (std::vector<float>{100, 500}));
    // Equal sums have no difference to show and still get bars of height 1, not 0.
    EXPECT_EQ(QelUi::Bars({{.money = 5}, {.money = 5}}), (std::vector<float>{1, 1}));
    // There is no percentage of zero, so a dash stands for it.
    EXPECT_EQ(QelUi::Change(5, 0), "—");
    EXPECT_EQ(QelUi::Change(5, 5), "+0,0%");
}

TEST(OversightPages, TheLogIsFilteredAsItIsTyped) {
    const NActivityRow race{.player = 7, .amount = -21'500, .nick = "Анна", .text = "Рейсы в Тверь"};
    auto keeps = [&](const std::string& find) { return QelUi::ActivityFilter{true, find}.Keeps(race); };
    // Nothing typed keeps the row. Otherwise letter case is ignored, and the place, part of the
    // nick, the player's number or part of the amount will do: 21 500 contains "1 500".
    for (auto* find : {"", "ТВЕРЬ", "анн", "7", "1 500"}) EXPECT_TRUE(keeps(find)) << find;
    for (auto* find : {"Москва", "77"}) EXPECT_FALSE(keeps(find)) << find;
    // The default filter hides passive income, and a finished trip counts as such.
    EXPECT_FALSE(QelUi::ActivityFilter().Keeps({.text = "Рейс Тверь"}));
    // Eight digits, with the spaces around them cut off, are taken for a player's number; nine are
    // searched for as text with player 0.
    EXPECT_TRUE(QelUi::ActivityRoute(" 12345678 ", "")
                    .starts_with("/api/qel/admin/activity?player=12345678&kind=&q=&"));
    EXPECT_TRUE(
        QelUi::ActivityRoute("123456789", "").starts_with("/api/qel/admin/activity?player=0&kind=&q=1"));
}
