// The staff's list and card of players on the phone, and what a measure does on the phone of its player.
#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/PlayerCard.h"
#include "Apps/Qel/Sheets.h"
#include "Net/Sync/CloudSave.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/StaffRights.h"
#include "phone_here.h"
#include "staff_here.h"

namespace {

// Runs the player's whole phone against a server, with that player made a member of the staff.
// BeStaff gives him a rank and brings the phone's view of it up to date, and OpenCard opens the
// card that a search text finds. The tests then tap through the card and check its effect from the
// other side, on another phone or in the database.
class PlayerCardHere : public PhoneHere {
  protected:
    // The rank is set on the server first and the phone learns of it by a staff login, so the
    // order matters. It may be called again in the same test to change the rank, as from 1 to 3 to
    // 5.
    void BeStaff(int32_t rank) {
        Appoint(server, player, rank);
        ASSERT_TRUE(Soon([] { return Net::Ready(); }));
        Net::Post<NQelMeRes>("/api/qel/login", NQelLoginReq{StaffPassword},
                             [](auto reply) { QelUi::SetMe(*reply); });
        // The login's reply comes later through the callback, so the rank is waited for and not
        // read at once.
        ASSERT_TRUE(Soon([=] { return QelUi::Rank() == rank; }));
        driver.Wait(2);  // an appointment brings a new login
        ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    }
    void OpenCard(const std::string& query) {
        QelUi::PlayerCard(query);
        ASSERT_TRUE(Sees("Капитал"));
    }
};

}  // namespace

TEST_F(PlayerCardHere, APlayerIsFoundAndMuted) {
    BeStaff(5);
    // Ids run from 1 to 400 and models from 0 to 199, each twice. The tab's title must still count
    // all 400.
    NGarage garage;
    for (int32_t i = 0; i < 400; i++)
        garage.cars.push_back({.id = i + 1, .model = i % 200, .year = 2012, .value = i});
    // "=" leaves the papers as the server has them, while the garage is replaced.
    anna.Post("/api/me/snapshot", NSnapReq{.level = 20, .docs = "=", .garage = Engine::Json::Write(garage)});
    OpenCard("анн");
    Shot("card");
    EXPECT_TRUE(driver.Sees("Анна Орлов"));
    driver.Tap("Гараж");
    ASSERT_TRUE(Sees("Гараж · 400"));
    Shot("card_garage");
    driver.Tap("Проверка");
    ASSERT_TRUE(Sees("Облачные сохранения и откат"));
    Shot("card_checks");
    driver.Tap("Меры");
    ASSERT_TRUE(Sees("Сбросить пароль на временный"));
    Shot("card_measures");
    QelUi::Do<NStaffPlayerRes>(
        "/api/qel/admin/player",
        NStaffPlayerReq{.player = anna.id, .action = "mute", .reason = "Спам", .minutes = 30}, {});
    // Nothing tells when the measure has been carried out, so chat lines are sent until one is
    // refused.
    ASSERT_TRUE(Soon(
        [&] { return !anna.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Эй"}).ok; }));
    Phone::I->Back();
    driver.Wait(1);
    QelUi::ShowPlayers(3);
    Phone::I->OpenApp(AppId::Qel);
    driver.Wait(1);
    Phone::I->OpenTab(3);
    driver.Wait(1);
    for (int i = 0; i < 3; i++) driver.Swipe({215, 800}, {215, 150}, 0.2);
    EXPECT_TRUE(Sees("Мут · 1"));
    EXPECT_TRUE(Sees("Анна Орлов"));
    Shot("players");
}

TEST_F(PlayerCardHere, OffersWhatARoleMayDoAndAsksForTheReasonFirst) {
    BeStaff(1);
    OpenCard("анн");
    ScrollTo("Состояние игрока");
    // The search for the state section comes first: text missing from a card that has not loaded
    // would prove nothing.
    EXPECT_FALSE(driver.Sees("Все действия игрока"));
    Phone::I->Back();
    driver.Wait(1);

    BeStaff(3);
    OpenCard("анн");
    ScrollTo("Все действия игрока");
    ScrollTo("Меры", 200);
    driver.Tap("Меры");
    ScrollTo("Списать сумму");
    driver.Tap("Списать сумму");
    EXPECT_TRUE(Sees("Укажите причину"));
    // The question naming the player may open only once a reason is given, and none has been
    // typed.
    EXPECT_FALSE(driver.Sees("Списать у Анна"));
    Phone::I->Back();
    driver.Wait(1);

    BeStaff(5);
    OpenCard("анн");
    driver.Tap("Меры");
    ScrollTo("Обнулить деньги");
    driver.Tap("Обнулить деньги");
    EXPECT_TRUE(Sees("вклады и сейф станут 0 ₽")) << "as the player's phone does it";
    Shot("card_zero_money");
}

// His phone was off: what it uploads must not bury the copy that the staff has given back.
TEST_F(PlayerCardHere, ARestoredCopyComesToAPhoneThatWasOff) {
    // The three sums, 111'111, 333'333 and 444'444, tell the copies apart later.
    auto upload = [](int64_t money) {
        Game::S->account = money;
        CloudSave::Upload(true, [](auto&) {});
    };
    auto stored = [&] {
        return server.Data().Find("SELECT count(*) FROM old_saves WHERE account = ?", player).Number(0);
    };
    upload(111'111);
    // The first copy must have arrived before the second is sent, or there would be no older one
    // to keep.
    ASSERT_TRUE(
        Soon([&] { return bool(server.Data().Find("SELECT 1 FROM saves WHERE account = ?", player)); }));
    driver.Wait(2);
    upload(333'333);
    ASSERT_TRUE(Soon([&] { return stored() > 0; }));
    driver.Wait(2);

    FakePhone vera(server, "Вера");
    SignIn(server, vera, 5);
    const auto list = vera.Get<NSaveVerRes>("/api/qel/admin/saves?player=" + std::to_string(player)).list;
    ASSERT_GE(list.size(), 2u);
    EXPECT_TRUE(list[0].current && list[1].at < 0);
    // A version's money is the whole sum, so cash and savings, unchanged since, are taken off to
    // leave the account.
    EXPECT_EQ(list[1].money - Game::S->cash - Game::S->savings, 111'111);
    // Without the push: as if his phone had been off just then
    server.Data().Run(
        "UPDATE saves SET data = (SELECT data FROM old_saves WHERE account = ?1 ORDER BY id LIMIT 1), "
        "at = ?2 WHERE account = ?1",
        player, NetUi::Now() + 5);
    // The same five seconds ahead as the copy's own time, so that the restoring counts as later
    // than what this phone has uploaded.
    server.Data().Run("UPDATE accounts SET restored = ? WHERE id = ?", NetUi::Now() + 5, player);
    // This upload has to lose: the phone drops 444'444 and takes over the oldest copy.
    upload(444'444);
    EXPECT_TRUE(Soon([] { return Game::S->account == 111'111; }));
}
