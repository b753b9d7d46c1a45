// The owner's cabinet on the server: pay and figures, what he does for or to thousands, and that he cannot
// lock himself out.
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireCabinet.h"
#include "Net/Wire/WireClubs.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireOwner.h"
#include "Net/Wire/WireRoster.h"
#include "Net/Wire/WireStaffAccounts.h"
#include "server/Routes.h"
#include "staff_here.h"

namespace {

// Calls the owner's routes as Vera, who has rank 7, with Anna and Boris as the players they act
// on. Time and history are made by hand: the tests write rows straight into the server's database
// and restart it with its clock moved ahead. Work that the server does bit by bit is awaited by
// polling its tables. Many routes are called twice, first for a look that only counts and then for
// the deed, and once more to see that nothing is done a second time.
class OwnerHere : public testing::Test {
  protected:
    void SetUp() override { SignIn(server, vera, 7); }
    template <class Res, class Req = NRes>
    Res Post(const std::string& route, const Req& request = {}) {
        return vera.Post<Res>("/api/qel/owner/" + route, request);
    }
    int64_t Number(const std::string& sql) { return server.Data().Find(sql).Number(0); }
    void Run(const std::string& sql) { server.Data().Run(sql); }
    // Restart can move the server's clock ahead, so rows written for it must use its time and not
    // that of this machine.
    int64_t Now() { return Engine::Clock::UtcMs() / 1000 + static_cast<int64_t>(server.ClockAhead()); }
    // All that belongs to players, to be compared
    std::string Players() {
        std::string all;
        auto data = server.Data();
        for (std::string table : {"accounts", "inbox", "plates", "deals", "papers", "ledger"}) {
            // The column names come from the schema, so a new column is compared too. quote()
            // turns NULL into text; without it one NULL would blank the whole row, and
            // group_concat would skip it.
            const auto columns =
                data.Find("SELECT group_concat('quote(' || name || ')', '||') FROM pragma_table_info(?)",
                          table)
                    .Text(0);
            all += data.Find("SELECT group_concat(" + columns + ") FROM " + table).Text(0);
        }
        return all;
    }

    void WaitForNone(const std::string& rows) {  // of thousands each takes his turn
        const auto left = "SELECT count(*) FROM " + rows;
        // Looks every 10 ms, for two minutes at the most.
        for (int i = 0; i < 12'000 && Number(left); i++) usleep(10'000);
        EXPECT_EQ(Number(left), 0);
    }

    // The server stands before the phones because members are destroyed in reverse order, so it
    // outlives them.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
};

}  // namespace

TEST_F(OwnerHere, ADayInTheGameIsPaidAtMidnightAndThePayoutTakesWhatWasSeen) {
    Appoint(server, boris.id, 3);
    const int64_t today = Server::MoscowDay(Now());
    auto plays = [&](int64_t day, int64_t seconds) {
        // Replaces the row of that day, so the seconds are the day's total and not an addition.
        server.Data().Run("INSERT OR REPLACE INTO play_days(player, day, seconds, visits) VALUES(?, ?, ?, 1)",
                          boris.id, day, seconds);
    };
    plays(today, 7200);
    // 7200 seconds are the two hours that earn a day's pay at this rank. It is only an estimate
    // until midnight has passed.
    EXPECT_EQ(vera.Get<NSalaryRes>("/api/qel/salary").staff.at(0).estimateK, 300'00);
    server.Restart(24 * 3600);
    // After a jump of a day the password is entered again; after the plain restart further down
    // the session still serves.
    EnterPassword(vera);
    auto his = [&] { return vera.Get<NSalaryRes>("/api/qel/salary").staff.at(0); };
    ASSERT_EQ(his().balanceK, 300'00);
    plays(today + 1, 9000);
    server.Restart(24 * 3600);
    EnterPassword(vera);
    // 9000 seconds earn no more than 7200 did, so the second day adds another 300'00.
    ASSERT_EQ(his().balanceK, 600'00);
    EXPECT_TRUE(Post<NRes>("salary/reset", NSalaryResetReq{boris.id, true, 300'00}).ok)
        << "as he saw it yesterday";
    // The request names the balance he saw, 300'00, and only that is taken from 600'00; what was
    // earned since stays.
    EXPECT_EQ(his().balanceK, 300'00);
    // Here the sum named is above the balance of 300'00. What there is gets taken, and the balance
    // stops at 0.
    EXPECT_TRUE(Post<NRes>("salary/reset", NSalaryResetReq{boris.id, true, 900'00}).ok);
    EXPECT_EQ(his().balanceK, 0);
    // With nothing left to pay out the request is refused.
    EXPECT_FALSE(Post<NRes>("salary/reset", NSalaryResetReq{boris.id, true, 100}).ok);
    server.Restart();
    EXPECT_EQ(his().balanceK, 0) << "no day is paid twice";

    const auto member = vera.Get<NStMemberRes>("/api/qel/staff/member?id=" + std::to_string(boris.id));
    EXPECT_EQ(member.row.paidK, 600'00);
    EXPECT_EQ(member.row.title, "Администратор");
    EXPECT_EQ(member.days.size(), 14u);
    const auto roster = vera.Get<NStStatsRes>("/api/qel/staff/stats");
    EXPECT_EQ(roster.total, 1) << "the owner is not of them";
    EXPECT_EQ(roster.roles.size(), 7u);
    EXPECT_FALSE(roster.moves.empty());
}

TEST_F(OwnerHere, CannotLockHimselfOut) {
    auto versions = [&](const std::string& least) {
        // The first field is the least version that may still connect.
        return Post<NVersionRes>("version", NVersionReq{least, "1.0", "", ""});
    };
    EXPECT_FALSE(versions("1.1").ok) << "his own build is 1.0";
    EXPECT_FALSE(versions("abc").ok);
    EXPECT_EQ(versions("0.9").min, "0.9");
    anna.version = "0.8";
    EXPECT_EQ(anna.Get<NStatusRes>("/api/status").error, "update");
    anna.version = "1.0";
    // An empty least version lifts the limit, so Anna's calls below are not held up by it.
    EXPECT_TRUE(versions("").ok);

    anna.Listen();
    EXPECT_TRUE(Post<NMaintRes>("maintenance", NMaintReq{true, "Скоро вернёмся"}).on);
    // Phones that are connected hear of the maintenance at once, without asking.
    EXPECT_EQ(anna.Hear().type, "version");
    EXPECT_EQ(anna.Get<NStatusRes>("/api/status").error, "maintenance:Скоро вернёмся");
    // The owner can still log in while the server is closed to Anna, or nobody could open it
    // again.
    EXPECT_TRUE(vera.Login().ok);
    EXPECT_FALSE(Post<NMaintRes>("maintenance", NMaintReq{}).on);
    EXPECT_TRUE(anna.Get<NStatusRes>("/api/status").ok);

    const NAccReq unbind{.action = "unbind", .player = vera.id};
    EXPECT_FALSE(Post<NAccRes>("account", unbind).ok) << "there would be no way back";
    EXPECT_TRUE(vera.Login().ok);
    // With a login and a password he has another way in, so the same unbinding that was refused
    // above is accepted below.
    const auto edited = Post<NAccRes>("account", NAccReq{.action = "edit",
                                                         .nick = "Вера Орлов",
                                                         .login = "vera_owner",
                                                         .password = "секретик",
                                                         .player = vera.id});
    EXPECT_TRUE(edited.ok && edited.acc->hasPass) << edited.error;
    EnterPassword(vera);  // a new password ends the session of the staff
    EXPECT_TRUE(Post<NAccRes>("account", unbind).ok);
    EXPECT_EQ(vera.Login().error, "moved");
}

// Two hours are a day's work of a lower rank, three of the chief administrator.
TEST_F(OwnerHere, PaysForTheHoursInAPost) {
    const int64_t today = Server::MoscowDay(Now());
    auto plays = [&](FakePhone& who, int64_t seconds) {
        server.Data().Run("INSERT OR REPLACE INTO play_days(player, day, seconds, visits) VALUES(?, ?, ?, 1)",
                          who.id, today, seconds);
    };
    FakePhone gleb(server, "Глеб");
    // Puts the moves made in SetUp at the beginning of time, so they do not fall into the day that
    // is paid.
    Run("UPDATE staff_moves SET time = 0");
    Appoint(server, anna.id, 3);
    // 90 000 seconds are 25 hours, so Anna was in her post before the day began and all she played
    // until her dismissal counts.
    Run("UPDATE staff_moves SET time = time - 90000 WHERE player = " + std::to_string(anna.id));
    plays(anna, 7500);
    Appoint(server, anna.id, 0);  // dismissed, and he plays on
    // The total grows to 20 000, but her 7500 at the time of the dismissal are already above 7200
    // and earn the day.
    plays(anna, 20'000);
    plays(boris, 7500);
    Appoint(server, boris.id, 3);  // newly appointed
    // 14 000 - 7500 = 6500 seconds in the post, short of 7200.
    plays(boris, 14'000);
    Appoint(server, gleb.id, 3);
    plays(gleb, 7500);
    Appoint(server, gleb.id, 6);  // from one paid post to another
    // Only 3500 of these seconds fall into the new post. Together with the 7500 in the old one
    // they pass the 10 800 that three hours take, and the day is paid at the higher rate.
    plays(gleb, 11'000);
    server.Restart(24 * 3600);
    server.PassSecond();
    const auto paid = "SELECT ifnull(sum(amount), 0) FROM staff_pay WHERE player = ";
    // The pay is booked after the restart in its own time, so the first row is awaited for up to a
    // minute.
    for (int i = 0; i < 6000 && !Number("SELECT count(*) FROM staff_pay"); i++) usleep(10'000);
    EXPECT_EQ(Number(paid + std::to_string(anna.id)), 300'00);
    EXPECT_EQ(Number(paid + std::to_string(boris.id)), 0) << "less than two hours since";
    EXPECT_EQ(Number(paid + std::to_string(gleb.id)), 2500'00);
    EnterPassword(vera);
    const auto rows = vera.Get<NStStatsRes>("/api/qel/staff/stats").rows;
    ASSERT_FALSE(rows.empty());
    EXPECT_EQ(rows[0].payDays7, 1);
}

TEST_F(OwnerHere, ThePresentPasswordCanBecomeATemporaryOne) {
    // The password ends with a space on purpose: the login below must accept it exactly as it was
    // set.
    ASSERT_EQ(anna.Post<NAccountRes>("/api/me/credentials", NCredReq{"anna_77", "секрет12 "}).error, "");
    auto edit = vera.Get<NAccRes>("/api/qel/owner/account?q=ID%20" + std::to_string(anna.id)).acc;
    ASSERT_TRUE(edit);
    // Nick and login are sent back as they were and no password is given, so temp alone is the
    // change and applies to the password she has.
    const NAccReq request{.action = "edit",
                          .nick = edit->nick,
                          .login = edit->login,
                          .reason = "Пожаловался Борис",
                          .player = anna.id,
                          .temp = true};
    const auto changed = Post<NAccRes>("account", request);
    ASSERT_EQ(changed.error, "");
    EXPECT_EQ(server.Data().Find("SELECT text FROM notes WHERE player = ?", anna.id).Text(0),
              "Новое: пароль нужно сменить при входе")
        << "the reason is for the journal";
    EXPECT_EQ(Number("SELECT count(*) FROM staff_journal WHERE text LIKE '%Пожаловался Борис'"), 1);
    EXPECT_TRUE(changed.acc->passReset);
    EXPECT_FALSE(anna.Get<NAccountRes>("/api/me/account").hasPassword) << "his phone asks for another one";
    // The same request again finds the password already marked and reports no change.
    EXPECT_EQ(Post<NAccRes>("account", request).note, "Ничего не изменилось");
    // The old password still lets her in from another phone, by ID in place of the login. It only
    // has to be changed then.
    const auto me = boris.Post<NMeRes>("/api/auth/login", NLoginReq{.login = "ID " + std::to_string(anna.id),
                                                                    .password = "секрет12 ",
                                                                    .deviceId = "другой телефон"});
    EXPECT_TRUE(me.ok) << me.error;
    const auto history =
        server.Data()
            .Find(
                "SELECT group_concat(text, '; ') FROM (SELECT text FROM journal WHERE account = ? "
                "AND kind = 'account' ORDER BY id)",
                anna.id)
            .Text(0);
    EXPECT_TRUE(history.ends_with(
        "Логин anna_77, новый пароль; Администрация: пароль нужно сменить при входе; Вход по "
        "паролю на телефоне"))
        << history;
}

TEST_F(OwnerHere, MakesAccountsThatOthersCanEnter) {
    // No password is given, so the server makes one up and returns it in made.password, which is
    // used to log in below.
    const auto made = Post<NAccRes>("account", NAccReq{.action = "create",
                                                       .first = "Игорь",
                                                       .last = "Новиков",
                                                       .login = "igor_n",
                                                       .role = 2,
                                                       .temp = true});
    ASSERT_TRUE(made.ok) << made.error;
    EXPECT_TRUE(made.acc->passReset && !made.acc->bound);
    EXPECT_EQ(made.acc->title, "Мл. Администратор");
    EXPECT_EQ(vera.Get<NAccRes>("/api/qel/owner/account?q=").made.size(), 1u);
    // The login is found in capitals as well.
    EXPECT_EQ(vera.Get<NAccRes>("/api/qel/owner/account?q=IGOR_N").acc->id, made.acc->id);
    EXPECT_FALSE(
        Post<NAccRes>("account",
                      NAccReq{.action = "create", .first = "Олег", .last = "Новиков", .login = "igor_n"})
            .ok);
    // The three phones of the fixture and the one account just made; the second attempt with the
    // same login added none.
    EXPECT_EQ(Number("SELECT count(*) FROM accounts"), 4) << "a refusal leaves nothing behind";
    const auto me = anna.Post<NMeRes>(
        "/api/auth/login",
        NLoginReq{.login = "igor_n", .password = made.password, .deviceId = "третий телефон"});
    EXPECT_TRUE(me.ok && me.fresh) << me.error;
    EXPECT_EQ(me.freshLast, "Новиков");
    EXPECT_FALSE(boris.Get<NAccRes>("/api/qel/owner/account?q=igor_n").ok);
}

TEST_F(OwnerHere, GivesToAllOnceAndFreesAll) {
    anna.Listen();
    // One VIP among three players, so the gift must split into one gold and two silver.
    Server::GiveOrder(server.Folder(), {"vip", std::to_string(anna.id), "3"});
    const auto before = vera.Get<NGift10kRes>("/api/qel/owner/gift10k");
    EXPECT_EQ(before.players, 3);
    EXPECT_EQ(before.vip, 1);
    const auto given = Post<NGift10kRes>("gift10k");
    EXPECT_TRUE(given.done && given.silver == 2 && given.gold == 1) << given.error;
    EXPECT_FALSE(Post<NGift10kRes>("gift10k").ok);
    auto car = [](FakePhone& phone) {
        for (auto& item : phone.Get<NInboxRes>("/api/inbox").items)
            if (item.kind == "giftcar") return Engine::Json::Read<NBpPay>(item.payload)->model;
        // Tells a missing gift from a wrong one, as no expected model is negative.
        return -1;
    };
    // The VIP's car differs from that of the others.
    EXPECT_EQ(car(anna), 242);
    EXPECT_EQ(car(boris), 241);

    vera.Post("/api/qel/admin/player",
              NStaffPlayerReq{.player = boris.id, .action = "jail", .reason = "Спам", .minutes = 60});
    // With true the amnesty only counts; the false on the next line carries it out.
    EXPECT_EQ(Post<NAmnestyRes>("amnesty", NAmnestyReq{true}).inmates, 1);
    EXPECT_EQ(Post<NAmnestyRes>("amnesty", NAmnestyReq{false}).cancelled, 1);
    const auto after = Post<NAmnestyRes>("amnesty", NAmnestyReq{true});
    EXPECT_TRUE(after.ok && !after.inmates && !after.cancelled);
    // The last item must exist for this to be read. It does, since the gift came to his inbox
    // before.
    EXPECT_EQ(boris.Get<NInboxRes>("/api/inbox").items.back().payload.find("\"jail\""), std::string::npos);
}

TEST_F(OwnerHere, WipesTheInactiveAndNobodyTwice) {
    const NGarage garage{.propList = {{.id = 4, .price = 900'000}},
                         .cars = {{.id = 8, .model = 7, .value = 500}}};
    for (auto* phone : {&anna, &boris})
        phone->Post(
            "/api/me/snapshot",
            NSnapReq{.level = 30, .account = 5000, .docs = "=", .garage = Engine::Json::Write(garage)});
    Run("INSERT INTO plates(key, owner, until, bought) VALUES('А777АА|77', " + std::to_string(boris.id) +
        ", 0, 1)");
    Run("UPDATE accounts SET money = 5000, vipUntil = 9999999999");
    // Last seen some 8 days ago and created some 10 days ago, which is long enough to be due. It
    // applies to Boris and Vera; Anna stays as active as she is.
    Run("UPDATE accounts SET seen = seen - 700000, created = created - 900000 WHERE id != " +
        std::to_string(anna.id));
    const auto all = Players();
    const auto due = Post<NWipeRes>("wipe", NWipeReq{true});
    EXPECT_EQ(Players(), all) << "a look changes nothing";
    // Boris alone. Vera has been away as long, but she is counted under staff and is spared.
    EXPECT_EQ(due.players, 1) << due.error;
    EXPECT_EQ(due.staff, 1);
    EXPECT_EQ(due.cars, 1);
    EXPECT_EQ(due.propsValue, 900'000);
    EXPECT_EQ(due.plates, 1);
    EXPECT_EQ(due.wallet, 5000);
    EXPECT_EQ(Post<NWipeRes>("wipe", NWipeReq{false}).players, 1);
    // Asked before the work is awaited: whoever is already in the queue is no longer offered for
    // wiping.
    EXPECT_EQ(Post<NWipeRes>("wipe", NWipeReq{true}).players, 0);
    WaitForNone("wipes_due");
    EXPECT_EQ(Number("SELECT count(*) FROM plates"), 0);
    // Boris lost his 5000, while Anna and Vera keep theirs.
    EXPECT_EQ(Number("SELECT sum(money) FROM accounts"), 10'000);
    EXPECT_EQ(Number("SELECT sum(level) FROM accounts"), 61);
    // Each comparison yields 1 or 0, so this counts the accounts that are still VIP. The wipe does
    // not take that away.
    EXPECT_EQ(Number("SELECT sum(vipUntil > 9999999) FROM accounts"), 3);
    const auto items = boris.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].kind, "wipe");
}

TEST_F(OwnerHere, LeavesWhatNobodyHasBegunAlone) {
    const NAccReq made{.action = "create", .first = "Игорь", .last = "Новиков", .login = "igor_n"};
    ASSERT_EQ(Post<NAccRes>("account", made).error, "");
    server.Restart(30 * 24 * 3600);
    vera.Login();
    EnterPassword(vera);
    // Igor's account is as old as the absence of the others, but nobody has ever entered it, so he
    // is not a third.
    EXPECT_EQ(Post<NWipeRes>("wipe", NWipeReq{true}).players, 2) << "Anna and Boris have been away for long";
}

TEST_F(OwnerHere, WipesNobodyWhoWasShutOut) {
    constexpr int64_t day = 24 * 3600;
    const auto due = [&](int64_t days) {
        // Each call moves the clock further, so the days add up: 20, 35, 40, and then 41 and 42 in
        // the loop.
        server.Restart(double(days * day));
        vera.Login();
        EnterPassword(vera);
        return Post<NWipeRes>("wipe", NWipeReq{true}).players;
    };
    Server::GiveOrder(server.Folder(),
                      {"ban", std::to_string(boris.id), std::to_string(30 * 24 * 60), "Спам"});
    // Day 20 of a ban of 30 days. Boris could not come in, so only Anna's absence counts.
    EXPECT_EQ(due(20), 1) << "Anna could have come";
    EXPECT_EQ(due(15), 1) << "his ban ended five days ago";
    // Day 40, ten days after the ban ended. Now his own absence is long enough as well.
    EXPECT_EQ(due(5), 2);
    for (auto* minutes : {"0", "1000000"}) {  // for ever, or for long
        Server::GiveOrder(server.Folder(), {"ban", std::to_string(boris.id), minutes, "Спам"});
        Server::GiveOrder(server.Folder(), {"unban", std::to_string(boris.id)});
        // The wait starts anew when a ban is lifted, so one day later he is not due although he
        // was on day 40.
        EXPECT_EQ(due(1), 1) << "he may not know yet that he is free";
    }
}

TEST_F(OwnerHere, WipesManyOverARestart) {
    constexpr int64_t many = 60;
    Run("UPDATE accounts SET money = 5000");
    Run("UPDATE accounts SET seen = seen - 700000, created = created - 900000 WHERE id = " +
        std::to_string(boris.id));
    // Adds 60 accounts last seen near the start of 1970, so they are due beyond doubt.
    Run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < " + std::to_string(many) +
        ") INSERT INTO accounts(created, seen, money) SELECT 1000, 1000, 700 FROM n");
    EXPECT_EQ(Post<NWipeRes>("wipe", NWipeReq{false}).players, many + 1);
    // Stops the server with the queue possibly half done. The rest must be taken up again, and
    // nobody who is finished may have a second turn.
    server.Restart();
    boris.Listen();  // he is back before it was the turn of all
    WaitForNone("wipes_due");
    // Two accounts of 5000. Boris was due when the wipe was ordered, and coming back does not save
    // him.
    EXPECT_EQ(Number("SELECT sum(money) FROM accounts"), 10'000) << "Anna's and the owner's";
    EXPECT_EQ(Number("SELECT count(*) FROM inbox WHERE kind = 'wipe'"), many + 1) << "each once";
    EXPECT_EQ(Post<NWipeRes>("wipe", NWipeReq{true}).players, 0);
}

TEST_F(OwnerHere, PaysBackEachChargeOnce) {
    const auto now = std::to_string(Now()), id = std::to_string(boris.id);
    // Writes a line into Boris's ledger. A charge is negative, and op keeps the lines apart.
    auto line = [&](int op, const std::string& title, int64_t amount) {
        Run("INSERT INTO ledger(account, op, title, amount, time) VALUES(" + id + ", " + std::to_string(op) +
            ", '" + title + "', " + std::to_string(amount) + ", " + now + ")");
    };
    line(1, "ReruDuvo: BMW", -5'000'000'000);
    line(2, "Корректировка баланса по данным сервера", -4'000'000'000);
    line(3, "Корректировка баланса по данным сервера", -700);
    line(4, "Транспортный налог", -900);
    // The smallest int64 has no positive counterpart, so turning this charge into a refund would
    // overflow. It must stay out of the sums.
    line(5, "Корректировка баланса по данным сервера", INT64_MIN);  // forged
    line(6, "Транспортный налог", INT64_MIN + 1);
    // A default request only looks, and takes in only the correction that goes with the dear
    // purchase.
    const auto dear = Post<NCorrRes>("corr-refund", NCorrReq{});
    EXPECT_EQ(dear.total, 3'000'000'000) << "not more than the purchase lost";
    // 4 000 000 000 and 700, the two honest corrections. The forged one is left out.
    EXPECT_EQ(Post<NCorrRes>("corr-refund", NCorrReq{.all = true}).total, 4'000'000'700);
    // Pays with all unset, so it is the 3 000 000 000 that goes out and not the larger sum just
    // seen.
    EXPECT_EQ(Post<NCorrRes>("corr-refund", NCorrReq{.dry = false}).done, 1);
    EXPECT_EQ(Post<NCorrRes>("corr-refund", NCorrReq{}).players, 0);
    EXPECT_EQ(Post<NRestoreRes>("vip-refund", NRestoreReq{}).companies, 0) << "he is not VIP";
    Run("UPDATE accounts SET vipUntil = 9999999999 WHERE id = " + id);
    // The tax of 900 alone; the huge one beside it is not paid back.
    EXPECT_EQ(Post<NRestoreRes>("vip-refund", NRestoreReq{false}).takenBack, 900);
    EXPECT_EQ(Post<NRestoreRes>("vip-refund", NRestoreReq{}).companies, 0);
    server.Restart();  // before the money is under way, or after: each gets it once
    // The text is put after FROM, so it may carry a condition along with the table.
    WaitForNone("refunds WHERE due != ''");
    // 3 000 000 000 for the correction and 900 for the tax, each sent once despite the restart.
    EXPECT_EQ(Number("SELECT sum(amount) FROM inbox WHERE kind = 'money'"), 3'000'000'900);
    for (auto* route : {"stocks/restore", "works/restore"})
        EXPECT_TRUE(Post<NRestoreRes>(route, NRestoreReq{}).ok);
}

TEST_F(OwnerHere, SeesFiguresThatAgree) {
    anna.Listen();
    boris.Listen();
    // Both phones must be seen online at the same time, as the record of 2 checked below comes
    // from this table.
    for (int i = 0; i < 6000 && Number("SELECT max(peak) FROM online_hours") < 2; i++) usleep(10'000);
    const int64_t today = Server::MoscowDay(Now());
    // Ten thousand who came during the last month, each back on the next day
    Run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 10000) INSERT INTO "
        "accounts(created, seen, region, appVersion) SELECT " +
        std::to_string(Now()) + " - (i % 30) * 86400, " + std::to_string(Now()) +
        " - max(0, i % 30 - 1) * 86400, i % 20, '1.7.' || (i % 5) FROM n");
    // Two visits on each of the last three days for those created before today. One in thirty came
    // today, 333 of the ten thousand, so 9667 have such days.
    Run("INSERT INTO play_days(player, day, seconds, visits) SELECT accounts.id, day.value, 600, 2 FROM "
        "accounts, json_each('[" +
        std::to_string(today - 1) + "," + std::to_string(today - 2) + "," + std::to_string(today - 3) +
        "]') day WHERE accounts.id > 3 AND created < " + std::to_string(Server::MidnightInMoscow(Now())));
    // Days already summed up would not take in the rows just written, so the sums are thrown away
    // and made again.
    Run("DELETE FROM stats_days");
    server.Restart();  // sums up a day each time
    server.Restart();
    const auto stats = vera.Get<NStatsRes>("/api/qel/owner/stats");
    ASSERT_TRUE(stats.ok) << stats.error;
    EXPECT_EQ(stats.players, 10'003);
    EXPECT_EQ(stats.recordPeak, 2);
    // Those who came were seen again on the next day, so the share that returned is full.
    EXPECT_EQ(stats.ret1, 100);
    EXPECT_EQ(stats.days.size(), 30u);
    // The newest day comes first, so index 2 is the day before yesterday, one of the three filled
    // above.
    EXPECT_GT(stats.days[2].dau, 8000);
    EXPECT_EQ(stats.days[2].sessions, stats.days[2].dau * 2);
    // Five versions from i % 5, and the one the fixture's phones report.
    EXPECT_EQ(stats.versions.size(), 5u + 1);
    int32_t newcomers = 0;
    for (auto& day : stats.days) newcomers += day.newPlayers;
    // The days and the monthly figure are two ways of counting the same newcomers and must agree.
    EXPECT_EQ(newcomers, stats.new30);

    const auto health = vera.Get<NHealthRes>("/api/qel/owner/health");
    ASSERT_FALSE(health.rows.empty());
    EXPECT_EQ(health.rows[0].k, "Память");
    EXPECT_TRUE(Post<NHealthRes>("gc").ok);
    const auto owner = vera.Get<NOwnerRes>("/api/qel/owner");
    EXPECT_EQ(owner.players, 10'003);
    EXPECT_FALSE(owner.log.empty());
}

TEST_F(OwnerHere, IsObeyedByNobodyBelowHim) {
    // Rank 6 is the one just below the owner, so a refusal here shows that nothing less than his
    // own rank will do.
    SignIn(server, anna, 6);
    const auto before = Players();
    for (auto* route : {"owner", "owner/stats", "owner/health", "owner/gift10k", "owner/account?q=1"})
        EXPECT_FALSE(anna.Get<NRes>(std::string("/api/qel/") + route).ok) << route;
    for (auto* route : {"gc", "gift10k", "version", "club", "account", "salary/reset", "wipe", "amnesty",
                        "corr-refund", "vip-refund", "stocks/restore", "works/restore"})
        EXPECT_FALSE(anna.Post(std::string("/api/qel/owner/") + route).ok) << route;
    // A refused route must not have acted before it said no, so the players' tables are compared
    // as well.
    EXPECT_EQ(Players(), before);
    // These two she may read, which shows that the refusals came from her rank and not from a
    // broken session.
    EXPECT_TRUE(anna.Get<NStStatsRes>("/api/qel/staff/stats").ok);
    EXPECT_TRUE(anna.Get<NMaintRes>("/api/qel/owner/maintenance").ok);
}
