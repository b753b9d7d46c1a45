// What is counted of every player from his first day: hours, visits, phones and addresses.
#include "Game/Tables/DataRules.h"
#include "Net/Trade/Notary.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireWallet.h"
#include "server/Routes.h"
#include "staff_here.h"

// Each test runs a server, drives it through fake phones and reads its tables directly. Time is
// moved by SQL that sets the stamps of the table here back, so a minute or a day passes without
// waiting. Seconds played gather in accounts.played from two sources, snapshots and open lines,
// and the tests check that neither loses a second or counts it twice. The same visits must also
// agree in the books by day, by hour and by phone.
TEST(Visits, MoneyIsLentToWhomHasPlayedForHours) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    // Logs in anew and compares the level told at login with those of the wallet and of the
    // transfer limits, so the one number returned stands for all three.
    const auto confirmed = [&] {
        const int32_t level = anna.Login().lvOk;
        EXPECT_EQ(anna.Post<NWalletRes>("/api/wallet/sync", NWalletReq()).lv, level);
        EXPECT_EQ(anna.Get<NTransferLimits>("/api/transfer/limits").lvl, level);
        return level;
    };
    EXPECT_EQ(confirmed(), 9);
    // The column counts seconds: 3 * 3600 = 10800 is three hours. There is no WHERE, as anna has
    // the only account.
    server.Data().Run("UPDATE accounts SET played = 3 * 3600");
    EXPECT_EQ(confirmed(), Data::MaxLevel);
}

// Some networks let no live line through.
TEST(Visits, WhoeverPlaysWithoutALineIsInTheGameToo) {
    RunningServer server;
    auto data = server.Data();
    FakePhone anna(server, "Анна");
    // Both stamps go back together, so to the server this snapshot comes the given number of
    // seconds after the last one.
    const auto tellsAfter = [&](int seconds) {
        data.Run("UPDATE here SET counted = counted - ?1, told = told - ?1", seconds);
        EXPECT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.docs = "=", .garage = "="}).ok);
    };
    // Only the 60 may add time. Snapshots sent one right after another must add nothing, however
    // many come.
    for (const int seconds : {0, 60, 0, 0}) tellsAfter(seconds);
    tellsAfter(3600);  // she had left the game
    data.Run("UPDATE here SET told = 0");
    tellsAfter(60);  // she had a line, and is back before the new one is there
    // Of the shifts 0, 60, 0, 0, 3600 and 60 only the first 60 counts. The tolerance of 5 takes in
    // the real seconds of the run.
    EXPECT_NEAR(double(data.Find("SELECT played FROM accounts").Number(0)), 60, 5);
    EXPECT_FALSE(data.Find("SELECT 1 FROM here WHERE online = 1"));

    FakePhone boris(server, "Борис");  // a contract waits for her signature for a day
    ASSERT_TRUE(boris
                    .Pay<NNotaryRes>("/api/notary", NNotaryReq{.to = anna.id, .car = NewCarJson()},
                                     NetGame::NotaryFee(0))
                    .ok);
    EXPECT_TRUE(anna.Get<NInboxRes>("/api/inbox").items.empty()) << "an old phone takes no notes";
    // Asked twice because reading must not use a note up: both looks find the same single item.
    for (int looks = 0; looks < 2; looks++) {
        const auto inbox = anna.Get<NInboxRes>("/api/inbox?notes=1").items;
        ASSERT_EQ(inbox.size(), 1u);
        EXPECT_EQ(inbox[0].kind, "note");
        EXPECT_EQ(inbox[0].title, "Вам дарят машину");
    }
    anna.Listen();  // on a line whose answer her network keeps
    // Written straight into the table while her line is open. The contract's note and this one
    // make the 2 expected below, so an open line alone must not take a note out of the inbox.
    data.Run("INSERT INTO notes(player, title, text) VALUES(?, 'Предложение цены', 'Борис')", anna.id);
    server.PassSecond();
    EXPECT_EQ(anna.Get<NInboxRes>("/api/inbox?notes=1").items.size(), 2u) << "it isn't told to nobody";
}

TEST(Visits, WhoseLineBreaksAgainAndAgainIsThereAllTheTime) {
    RunningServer server;
    auto data = server.Data();
    FakePhone anna(server, "Анна");
    const double begun = Engine::Clock::Utc();
    // Waits at least a minute (6000 times 10 ms) for the row to turn online or offline. Without it
    // the next shift of the stamps could come before the server has noted the line. Running out of
    // time fails nothing here, only the checks that follow.
    const auto connected = [&](bool is) {
        for (int i = 0; i < 6000 && bool(data.Find("SELECT 1 FROM here WHERE online = 1")) != is; i++)
            usleep(10'000);
    };
    // Shifts the stamps without a snapshot: the seconds are left for whatever the server counts
    // next, be it a snapshot, a new line or the end of one.
    const auto passes = [&](int seconds) {
        data.Run("UPDATE here SET counted = counted - ?1, told = told - ?1", seconds);
    };
    // Each minute is 50 seconds without a line and 10 with one, so four rounds make 240 seconds.
    constexpr int minutes = 4;
    for (int minute = 0; minute < minutes; minute++) {
        EXPECT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.docs = "=", .garage = "="}).ok);
        passes(50);
        anna.Listen();
        connected(true);
        passes(10);
        anna.HangUp();
        connected(false);
    }
    const double played = double(data.Find("SELECT played FROM accounts").Number(0));
    EXPECT_GE(played, minutes * 60);
    // Nothing may count twice. In a run of 3 real seconds the bound is 245, while counting the 10
    // seconds of each line twice would give 280.
    EXPECT_LE(played, minutes * 60 + Engine::Clock::Utc() - begun + 2);

    anna.Listen();
    connected(true);
    // The line is known to be up before the ban, and the check after it does not wait: the row
    // must be offline by the time the order returns.
    Server::GiveOrder(server.Folder(), {"ban", std::to_string(anna.id), "60", "Спам"});
    EXPECT_FALSE(data.Find("SELECT 1 FROM here WHERE online = 1")) << "who is sent away plays no more";
}

// Whoever tells another phone with each login would else make all wait who compare him with others.
TEST(Visits, OnlyTheNewestPhonesAreKept) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    for (int i = 0; i < 30; i++) {
        anna.hw = "phone " + std::to_string(i);
        ASSERT_TRUE(anna.Login().ok);
    }
    auto phones = [&](const std::string& which) {
        return server.Data().Find("SELECT count(*) FROM phones_used WHERE kind = 'phone'" + which).Number(0);
    };
    // Thirty different phones log in and 20 rows stay. The count alone would also hold if new
    // phones were turned away, so the next check asks for the last one.
    EXPECT_EQ(phones(""), 20);
    EXPECT_EQ(phones(" AND id = 'phone 29'"), 1);
}

TEST(Visits, AreCountedByDayAndHour) {
    RunningServer server;
    auto data = server.Data();
    auto sum = [&](const std::string& sql) { return data.Find("SELECT " + sql).Number(0); };
    // Polls for at least a minute, then returns the condition as it is at the end, so the caller's
    // ASSERT tells a timeout from success.
    auto soon = [](const std::function<bool()>& condition) {
        for (int i = 0; i < 6000 && !condition(); i++) usleep(10'000);
        return condition();
    };
    {
        FakePhone anna(server, "Анна"), boris(server, "Борис");
        anna.hw = "0123456789abcdef0123456789abcdef";
        anna.Login();
        anna.Listen();
        boris.Listen();
        // A peak of 2 shows that the server has seen both lines at once. Only then is there a row
        // in here whose stamps can be moved.
        ASSERT_TRUE(soon([&] { return sum("max(peak) FROM online_hours") == 2; }));
        // As if she had come at ten to midnight, and it were ten past now
        const int64_t now = sum("max(counted) FROM here"), midnight = Server::MidnightInMoscow(now);
        // Her visit now begins 600 seconds before Moscow's midnight. It is booked when the phones
        // go at the end of this block, and must be split there: 600 seconds for the earlier day,
        // the rest for the later.
        data.Run("UPDATE here SET since = ?2, counted = ?2 WHERE player = ?1", anna.id, midnight - 600);
    }
    // The phones are gone, but the server notes it in its own time. The sums below are complete
    // only when nobody is online.
    ASSERT_TRUE(soon([&] { return sum("count(*) FROM here WHERE online = 1") == 0; }));
    // One visit for each player: hers lies on two days but is not counted again after midnight.
    // The rows are 3, two for her and one for boris.
    EXPECT_EQ(sum("sum(visits) FROM play_days"), 2);
    EXPECT_EQ(sum("count(*) FROM play_days"), 3) << "she was there on both days";
    EXPECT_EQ(sum("min(seconds) FROM play_days WHERE player = 1 AND day = (SELECT min(day) FROM play_days)"),
              600);
    // The same seconds are kept by day, by hour and by account, and the three sums must stay equal
    // even for a visit cut by midnight.
    EXPECT_EQ(sum("sum(seconds) FROM play_days"), sum("sum(seconds) FROM online_hours"));
    EXPECT_EQ(sum("sum(seconds) FROM play_days"), sum("sum(played) FROM accounts"));
    EXPECT_EQ(sum("count(*) FROM phones_used WHERE player = 1 AND kind = 'phone'"), 1);
    // Both phones come from this one machine, and an address is kept once for each player, hence 2
    // rows.
    EXPECT_EQ(sum("count(*) FROM phones_used WHERE id = '127.0.0.1'"), 2);
    EXPECT_EQ(data.Find("SELECT appVersion FROM accounts").Text(0), "1.0");
}
