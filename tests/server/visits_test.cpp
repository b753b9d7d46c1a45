// What is counted of every player from his first day: hours, visits, phones and addresses.
#include "Game/Tables/DataRules.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireWallet.h"
#include "server/Routes.h"
#include "staff_here.h"

TEST(Visits, MoneyIsLentToWhomHasPlayedForHours) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    const auto confirmed = [&] {
        const int32_t level = anna.Login().lvOk;
        EXPECT_EQ(anna.Post<NWalletRes>("/api/wallet/sync", NWalletReq()).lv, level);
        EXPECT_EQ(anna.Get<NTransferLimits>("/api/transfer/limits").lvl, level);
        return level;
    };
    EXPECT_EQ(confirmed(), 9);
    server.Data().Run("UPDATE accounts SET played = 3 * 3600");
    EXPECT_EQ(confirmed(), Data::MaxLevel);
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
    EXPECT_EQ(phones(""), 20);
    EXPECT_EQ(phones(" AND id = 'phone 29'"), 1);
}

TEST(Visits, AreCountedByDayAndHour) {
    RunningServer server;
    auto data = server.Data();
    auto sum = [&](const std::string& sql) { return data.Find("SELECT " + sql).Number(0); };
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
        ASSERT_TRUE(soon([&] { return sum("max(peak) FROM online_hours") == 2; }));
        // As if she had come at ten to midnight, and it were ten past now
        const int64_t now = sum("max(counted) FROM here"), midnight = Server::MidnightInMoscow(now);
        data.Run("UPDATE here SET since = ?2, counted = ?2 WHERE player = ?1", anna.id, midnight - 600);
    }
    ASSERT_TRUE(soon([&] { return sum("count(*) FROM here WHERE online = 1") == 0; }));
    EXPECT_EQ(sum("sum(visits) FROM play_days"), 2);
    EXPECT_EQ(sum("count(*) FROM play_days"), 3) << "she was there on both days";
    EXPECT_EQ(sum("min(seconds) FROM play_days WHERE player = 1 AND day = (SELECT min(day) FROM play_days)"),
              600);
    EXPECT_EQ(sum("sum(seconds) FROM play_days"), sum("sum(seconds) FROM online_hours"));
    EXPECT_EQ(sum("sum(seconds) FROM play_days"), sum("sum(played) FROM accounts"));
    EXPECT_EQ(sum("count(*) FROM phones_used WHERE player = 1 AND kind = 'phone'"), 1);
    EXPECT_EQ(sum("count(*) FROM phones_used WHERE id = '127.0.0.1'"), 2);
    EXPECT_EQ(data.Find("SELECT appVersion FROM accounts").Text(0), "1.0");
}
