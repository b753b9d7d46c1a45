// Who gets into the administration, what each rank may do, and when a session of the staff is over.
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireTickets.h"
#include "staff_here.h"

namespace {

// Checks when a player holds a staff session, using the level that /api/qel/me reports: 0 means no
// session. A rank comes from an order to the server and the session from the staff password, and
// both are needed. Time passes by restarting the server with a number of seconds, which also shows
// that sessions and lockouts outlive a restart. The tests cover the session's length, wrong
// passwords, the events that end it, the rights of each rank and logins during maintenance.
class StaffSession : public testing::Test {
  protected:
    static int32_t Level(FakePhone& phone) { return phone.Get<NQelMeRes>("/api/qel/me").staff; }
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};
};

}  // namespace

TEST_F(StaffSession, OpensTheStaffsRoutesAndEndsAfterTwelveHours) {
    const char* gets[] = {"/api/qel/admin/queue?status=0&cat=-1",
                          "/api/qel/admin/players?filter=all&q=&skip=0"};
    // Counts how many of four staff requests fail, two reads and two changes. The changes name a
    // ticket and a company that do not exist, so they fail even for a member on duty: 4 means shut
    // out, and 2 means let in.
    auto refused = [&](FakePhone& phone) {
        int all = 0;
        for (auto* path : gets) all += !phone.Get<NRes>(path).ok;
        all += !phone.Post("/api/qel/admin/topics/1", NStaffTopicReq{.assignMe = true}).ok;
        all += !phone.Post("/api/qel/admin/stock/1/delete").ok;
        return all;
    };
    Appoint(server, anna.id, 7);
    EXPECT_EQ(Level(anna), 0) << "a rank alone is not enough";
    EXPECT_EQ(refused(anna), 4);
    EXPECT_EQ(EnterPassword(anna).staff, 2);
    EXPECT_EQ(refused(anna), 2) << "no such ticket, no such company";
    EXPECT_EQ(refused(boris), 4);
    EXPECT_EQ(Level(boris), 0);
    // The two restarts add up to 12 hours and 60 seconds: 43,140 + 120 = 43,260 against 43,200.
    // Asking for the level in between must not prolong the session.
    server.Restart(12 * 3600 - 60);
    EXPECT_EQ(Level(anna), 2);
    server.Restart(120);
    EXPECT_EQ(Level(anna), 0);
    EXPECT_EQ(refused(anna), 4);
}

TEST_F(StaffSession, FiveWrongPasswordsCloseItForAQuarterOfAnHour) {
    Appoint(server, anna.id, 1);
    Appoint(server, boris.id, 2);
    // An empty password is not counted as an attempt: after seven of them, the first wrong one
    // still leaves 4.
    for (int i = 0; i < 7; i++) EXPECT_EQ(EnterPassword(anna, "").error, "Введите пароль");
    EXPECT_EQ(EnterPassword(anna, "не он").error, "Неверный пароль. Осталось попыток: 4");
    for (int i = 0; i < 4; i++) EXPECT_FALSE(EnterPassword(anna, "не он").ok);
    const auto closed = "Слишком много ошибок: вход откроется через 15 мин.";
    // The right password is refused too once five have been wrong, and a restart does not lift the
    // closure. Boris gets in meanwhile, because attempts are counted for each player.
    EXPECT_EQ(EnterPassword(anna).error, closed);
    server.Restart();
    EXPECT_EQ(EnterPassword(anna).error, closed);
    EXPECT_TRUE(EnterPassword(boris).ok);
    server.Restart(15 * 60 + 1);
    EXPECT_TRUE(EnterPassword(anna).ok);

    // The right password tells somebody without a rank nothing.
    FakePhone vera(server, "Вера");
    // The answer is the same as for a wrong password, and it uses up an attempt as well.
    EXPECT_EQ(EnterPassword(vera).error, "Неверный пароль. Осталось попыток: 4");
}

TEST_F(StaffSession, EndsWithWhateverItHangsOn) {
    const auto order = [&](std::vector<std::string> words) {
        return Server::GiveOrder(server.Folder(), words);
    };
    const auto id = std::to_string(anna.id);
    // The staff's new password has to stay last. SignIn uses StaffPassword and does not overwrite
    // a stored one, so no later entry could open a session.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"sign-out", [&] { anna.Post("/api/qel/logout"); }},
        {"dismissal", [&] { order({"staff", id, "0"}); }},
        {"her new password", [&] { anna.Post("/api/me/password", NPassReq{.password = "кот-и-пёс"}); }},
        {"another phone",
         [&] { server.Data().Run("UPDATE accounts SET device = 'другой' WHERE id = ?", anna.id); }},
        {"the staff's new password",
         [&] {
             // The new password is the last word of the order's answer. Boris has no rank, so even
             // this right password is answered as a wrong one.
             const auto told = order({"staffpassword", "new"});
             EXPECT_TRUE(
                 EnterPassword(boris, told.substr(told.rfind(' ') + 1)).error.starts_with("Неверный"));
         }},
    };
    for (auto& [what, end] : ends) {
        SignIn(server, anna, 3);
        ASSERT_EQ(Level(anna), 1) << what;
        // An ordinary request by the same phone must leave the session open, so that only end()
        // can account for the level of 0 below.
        anna.Get<NMeRes>("/api/me");
        EXPECT_EQ(Level(anna), 1) << what;
        end();
        EXPECT_EQ(Level(anna), 0) << what;
    }
}

TEST_F(StaffSession, EachRankMayDoWhatThoseBelowItMay) {
    // The count of rights grows with each rank, from 0 to 33, and newest is the last entry of can,
    // so the order of that list is checked too. The ban limit does not grow throughout: it is 0
    // for rank 1 and again from rank 5 up.
    const struct {
        int32_t rank, look;
        size_t rights;
        int64_t compensation, ban;
        const char *newest, *role;
    } ranks[] = {
        {1, 1, 0, 0, 0, "", "Модератор"},
        {2, 2, 5, 50'000, 1440, "unjail", "Мл. Администратор"},
        {3, 2, 9, 150'000, 10'080, "logs", "Администратор"},
        {4, 2, 11, 150'000'000, 43'200, "resetpass", "Сл. Администратор"},
        {5, 2, 17, 150'000'000, 0, "saves", "Ст. Администратор"},
        {6, 3, 31, 1'000'000'000'000, 0, "delete", "Гл. Администратор"},
        {7, 4, 33, 1'000'000'000'000, 0, "intelmode", "Владелец"},
    };
    for (auto& [rank, look, rights, compensation, ban, newest, role] : ranks) {
        const auto me = SignIn(server, anna, rank);
        EXPECT_EQ(me.can.size(), rights) << rank;
        EXPECT_EQ(me.can.empty() ? "" : me.can.back(), newest);
        EXPECT_EQ(me.role, role);
        EXPECT_EQ(std::pair(me.compMax, me.banMax), std::pair(compensation, ban)) << rank;
        const auto card = anna.Get<NMeRes>("/api/me").player;
        EXPECT_EQ(std::pair(card->sr, card->sl), std::pair(look, rank));
        EXPECT_EQ(card->role, 2);
    }
    // The same player is appointed seven times without being dismissed in between, and each
    // appointment must leave one entry.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM staff_moves WHERE player = ?", anna.id).Number(0), 7);
}

TEST_F(StaffSession, ComesThroughMaintenance) {
    Appoint(server, anna.id, 1);
    Server::GiveOrder(server.Folder(), {"maintenance", "Переезд"});
    // Both log in again after the order. Anna's rank alone lets her through, before she has
    // entered the staff password, while Boris gets the reason for the maintenance.
    for (auto* phone : {&anna, &boris}) phone->Login();
    EXPECT_TRUE(anna.Get<NRes>("/api/version").ok);
    EXPECT_TRUE(EnterPassword(anna).ok);
    EXPECT_EQ(boris.Login().error, "maintenance:Переезд");
    EXPECT_EQ(boris.Get<NRes>("/api/version").error, "maintenance:Переезд");
    // Constructing a phone would normally sign up a new player; the count of 2 shows that no
    // account was made for her.
    FakePhone vera(server, "Вера");
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM accounts").Number(0), 2) << "no newcomer either";
}
