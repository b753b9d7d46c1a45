// The phone's screens of the server link, with a real server behind them. With SHOTS=DIR in the environment
// each leaves its picture there.
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Events.h"
#include "Net/Link/Link.h"
#include "Net/Sync/Social.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "phone_here.h"

namespace {

using Screens = PhoneHere;

// A believable snapshot whose figures the profile test looks for. It still has gaps to bear: an
// empty piece among the categories and six cars without a plate, as only the first is registered.
NSnapReq RichPlayer() {
    NDocs docs{.last = "Орлова", .first = "Анна", .birth = "12.03.1990", .licenseNo = "77 12 345678"};
    docs.issued = "01.02.2020";
    docs.regionName = "Московская область";
    docs.cats = "C,,D";
    docs.score = 720;
    NGarage garage{.props = 2, .plates = 3};
    for (int32_t i = 0; i < 7; i++)
        garage.cars.push_back({.id = i + 1,
                               .model = i * 9,
                               .year = 2015,
                               .color = i,
                               .mileage = 90'000,
                               .cond = 81.5f,
                               .plateNum = i ? "" : "А777АА",
                               .plateReg = i ? "" : "77",
                               .registered = i == 0,
                               .insured = i < 3,
                               .value = 1'000'000 * (i + 1)});
    // The documents and the garage travel as JSON text inside the snapshot, so they are written
    // out separately first.
    return {.level = 25,
            .bizForm = 3,
            .netWorth = 123'000'000,
            .carsCount = 7,
            .bizName = "Ромашка",
            .docs = Engine::Json::Write(docs),
            .garage = Engine::Json::Write(garage)};
}

// What a phone may tell when somebody has tampered with it
NSnapReq Nonsense() {
    // The numbers sit at the very ends of their types, where adding one or changing the sign
    // overflows, and the texts carry markup that a label might obey.
    constexpr int32_t most = INT32_MAX, least = INT32_MIN;
    NDocs docs{.last = "<size=99>Х", .signature = "iVBORw0KGgo=", .cats = "Q,<b>,C", .avatar = least};
    docs.score = least;
    NGarage garage{.props = most, .plates = most};
    // Each value goes into several fields at once, among them the year and the colour. The four
    // cars are worth INT64_MAX apiece, so a plain sum of them does not fit into int64_t.
    for (int32_t i : {least, -1, 0, most})
        garage.cars.push_back({.model = 3,
                               .year = i,
                               .color = i,
                               .mileage = i,
                               .pts = i,
                               .cond = 1e30f,
                               .plateNum = "<color=#FF0000>ЙЦУКЕН",
                               .plateReg = "99999999",
                               .registered = true,
                               .value = INT64_MAX,
                               .pk = i});
    return {.level = most,
            .region = least,
            .avatar = most,
            .bizForm = least,
            .netWorth = INT64_MIN,
            .carsCount = INT64_MAX,
            .bankruptUntil = INT64_MAX,
            .docs = Engine::Json::Write(docs),
            .garage = Engine::Json::Write(garage)};
}

}  // namespace

TEST_F(Screens, AProfileBearsWhateverAnotherPhoneTells) {
    ASSERT_TRUE(anna.Post("/api/me/snapshot", Nonsense()).ok);
    NetUi::PlayerSheet(anna.id);
    // Four is the length of the list that was sent; the snapshot's own carsCount claims INT64_MAX.
    EXPECT_TRUE(Sees("Гараж · 4"));
    // Goes down the whole profile, so that its lower parts are drawn with the nonsense too.
    for (int i = 0; i < 4; i++) driver.Swipe({215, 800}, {215, 200}, 0.2);
    Shot("nonsense");
    EXPECT_TRUE(Sees("Отзывы · 0"));
}

TEST_F(Screens, AProfileLeadsToEverythingOneCanDoWithAPlayer) {
    ASSERT_TRUE(anna.Post("/api/me/snapshot", RichPlayer()).ok);
    NetUi::PlayerSheet(anna.id);
    // These follow from RichPlayer(): a net worth of 123'000'000 is shown as "123 млн ₽", and form
    // 3 with the name "Ромашка" as "ООО «Ромашка»".
    for (auto text : {"Анна Орлов", "Уровень 25", "ООО «Ромашка»", "123 млн ₽", "Написать", "Пожаловаться"})
        EXPECT_TRUE(Sees(text)) << text;
    Shot("profile");
    driver.Swipe({215, 800}, {215, 200}, 0.3);
    Shot("profile2");
    driver.Swipe({215, 800}, {215, 200}, 0.3);
    Shot("profile3");
    // Back to the top, where the button is, with a second for the scrolling to come to rest before
    // the tap.
    driver.Swipe({215, 200}, {215, 800}, 0.1);
    driver.Swipe({215, 200}, {215, 800}, 0.1);
    driver.Wait(1);
    driver.Tap("В контакты");
    EXPECT_TRUE(Sees("В контактах ✓"));
    EXPECT_TRUE(Net::IsContact(anna.id));
    Phone::I->OpenSheets().back()->Close(true);
    // No account has this number, so the sheet has to tell of the failure instead of staying
    // empty.
    NetUi::PlayerSheet(99);
    EXPECT_TRUE(Sees("Не удалось открыть"));
    EXPECT_TRUE(Sees("Игрок не найден"));
}

TEST_F(Screens, MoneyGoesToThePlayerBehindANumber) {
    // Level 3 is below the 15 that transfers need; the level is raised to 20 further down for the
    // transfer itself.
    server.Data().Run("UPDATE accounts SET level = 3");
    NetUi::TransferSheet("", 0, "");
    EXPECT_TRUE(Sees("Переводы — с 15 уровня"));
    Shot("transfer_refused");
    Phone::I->OpenSheets().back()->Close(true);
    server.Data().Run("UPDATE accounts SET level = 20");

    auto number = anna.Get<NMeRes>("/api/me").sims.at(0).number;
    // The number is entered in the domestic way, with 8 in place of its first character, and has
    // to find the same player.
    NetUi::TransferSheet("8" + number.substr(1), 0, "");
    ASSERT_TRUE(Sees("сегодня осталось 25"));
    driver.Wait(1);
    driver.Tap("Найти получателя");
    ASSERT_TRUE(Sees("Анна Орлов"));
    Shot("transfer");
    // The field is found by the text it shows. Typing 5 changes it without a new search, and the
    // money must still reach Anna.
    driver.Tap("8" + number.substr(1));  // another number now, but she is the one who is shown
    driver.Type("5");
    driver.Tap("Готово");
    driver.Wait(1);
    driver.Tap("Ввести сумму");
    driver.Wait(1);
    Shot("transfer_amount");
    driver.Tap("10%");
    driver.Tap("Подтвердить");
    ASSERT_TRUE(Sees("Перевод выполнен"));
    Shot("transfer_done");
    // Ten per cent of 10'000'000 is 1'000'000: the sender keeps 9'000'000 and Anna is sent the
    // whole sum, so nothing is held back on the way.
    EXPECT_EQ(Game::S->account, 9'000'000);
    EXPECT_EQ(anna.Get<NInboxRes>("/api/inbox").items.at(0).amount, 1'000'000);
}

TEST_F(Screens, APasswordIsAskedForEverywhereAndInsistedOnWhereAnyServerCanReadIt) {
    // Keeps a proxy set in the environment from catching the requests to this address.
    setenv("no_proxy", "0.0.0.0", 1);
    // The flag outlives the test, so its value is remembered here and put back at the end.
    const bool development = Engine::Device::DevelopmentBuild();
    Engine::Device::SetDevelopmentBuild(false);
    Engine::Prefs::Delete("vendaro_gate_off");
    // The same server under another address. Here Back closes the gate, and it stays closed for
    // the next twenty seconds; at the server's own address below it is still open after Back.
    ReachAt(Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));
    ASSERT_TRUE(Soon(AccountGate::Open));
    driver.Wait(1);
    Phone::I->Back();
    driver.Wait(20);
    EXPECT_FALSE(AccountGate::Open()) << "once is enough";
    ReachAt(server.Url());
    ASSERT_TRUE(Soon(AccountGate::Open));
    driver.Wait(1);
    Phone::I->Back();
    driver.Wait(1);
    EXPECT_TRUE(AccountGate::Open());
    Engine::Device::SetDevelopmentBuild(development);
}

TEST_F(Screens, TheServersWordCoversThePhoneAndGoes) {
    Order({"maintenance", "Переезд до 18:00"});
    EXPECT_TRUE(Sees("Технические работы"));
    EXPECT_TRUE(Sees("Переезд до 18:00"));
    Order({"maintenance", "off"});
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Технические работы"); }));

    // The screen names the second of the two versions. The order with 1.0 below takes it away
    // again without a restart.
    Order({"version", "9.0", "9.1"});
    EXPECT_TRUE(Sees("Требуется обновление"));
    EXPECT_TRUE(Sees("9.1"));
    Order({"version", "1.0", "1.0"});
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Требуется обновление"); }));

    // The ban is for one minute, so the 62 seconds below outlast it, and the phone has to connect
    // again with no further order.
    Order({"ban", std::to_string(Net::Me->id), "1", "Спам"});
    EXPECT_TRUE(Sees("Причина: Спам"));
    Shot("ban");
    driver.Wait(62);  // it ends by itself
    EXPECT_TRUE(Soon([] { return Net::Ready(); }));
    EXPECT_FALSE(driver.Sees("Аккаунт заблокирован"));

    // Set by hand, only for the picture, and put back because the flag is shared with the tests
    // that follow.
    Net::Moved = true;
    driver.Wait(1);
    Shot("moved");
    Net::Moved = false;
}
