// What the phone asks of the server by itself, and when it leaves it alone.
#include "Net/Link/Schedule.h"

#include "Game/Time/GameClock.h"
#include "Net/Link/ConnDiag.h"
#include "Net/Link/ProblemReport.h"
#include "Net/Link/Versions.h"
#include "Net/Sync/Inbox.h"
#include "phone_online.h"

using Reply = LinkServer::Reply;
using Periodic = PhoneOnline;

// The link goes through three states here: ready, barred by a required update, and ready again.
// The two hooks are replaced by counters, so what is measured is how often the schedule calls them
// and not what polling does.
TEST_F(Periodic, WorkFollowsTheStateOfTheLink) {
    int polls = 0, snapshots = 0;
    Schedule::PollInbox = [&] { polls++; };
    Schedule::Snapshot = [&] { snapshots++; };
    ASSERT_TRUE(driver.WaitFor([] { return Net::Ready(); }, 4));
    // Whatever ran while the link was coming up must not count, or the exact numbers below would
    // depend on how long the login took.
    polls = snapshots = 0;
    driver.Wait(61);  // this server has no web sockets
    // Four polls in 61 seconds make one in about fifteen, and a snapshot comes about once a
    // minute. The odd second lets the last of them fall inside the wait.
    EXPECT_EQ(polls, 4);
    EXPECT_EQ(snapshots, 1);

    // The bar has two signs: the version route says that an update is required, and an ordinary
    // request is refused with the code "update", which the player must read as a sentence.
    server.routes["/api/version"] = [](auto&) { return Reply{R"({"ok":true,"required":true})"}; };
    server.routes["/api/x"] = [](auto&) { return Reply{R"({"ok":false,"error":"update"})"}; };
    EXPECT_EQ(Ask("/api/x")->error, "Требуется обновление игры");
    driver.Wait(1);
    // With the player gone a login would be the natural next step, so the unchanged number of
    // guest logins below shows that the bar holds it back.
    Net::Me = nullptr;
    polls = 0;
    // The server remembers its requests from the start, so only the growth over these counts says
    // anything about the wait.
    const auto versions = server.Seen("/api/version").size(), logins = server.Seen("/api/auth/guest").size();
    driver.Wait(400);
    EXPECT_EQ(polls, 0);
    EXPECT_EQ(server.Seen("/api/auth/guest").size(), logins);
    // Asking for the version is the one thing that must go on, since it is how the phone learns
    // that the bar is lifted: at least 5 times in 400 seconds.
    EXPECT_GE(server.Seen("/api/version").size() - versions, 5u);

    // The answer no longer has "required". Nobody calls Login from here on, so Ready can come only
    // if the phone signs in by itself.
    server.routes["/api/version"] = [](auto&) { return Reply{R"({"ok":true})"}; };
    EXPECT_TRUE(driver.WaitFor([] { return Net::Ready(); }, 45));  // the update is there
    // The hooks outlive this test, and the counters that their lambdas refer to do not.
    Schedule::PollInbox = Schedule::Snapshot = Schedule::Nothing;
}

// He has won what only the incomes of his absence may pay, and those come when the administration lets him go.
TEST_F(Periodic, ALotThatMustWaitIsNotAskedForEachSecond) {
    // Listing and claiming give the same answer, so the lot is still in the inbox after each
    // claim, and the phone has a reason to try again without end.
    for (auto path : {"/api/inbox", "/api/inbox/claim"})
        server.routes[path] = [](auto&) {
            return Reply{R"({"ok":true,"items":[{"id":5,"kind":"lot","amount":900000000}]})"};
        };
    // A positive summonedBy is what tells the phone that the administration holds the player.
    server.routes["/api/me"] = [](auto&) {
        return Reply{R"({"ok":true,"player":{"id":12},"summonedBy":3})"};
    };
    Schedule::PollInbox = NetGame::PollInbox;
    LogIn();
    // Moving the start back makes the game twenty game days older without any waiting.
    Game::S->startTime -= Game::DaysToSec(20);
    Net::RefreshMe();
    // The minute below must run with the summons already known to the phone.
    ASSERT_TRUE(Soon([] { return Net::SummonedBy > 0; }));
    driver.Wait(60);
    const auto claims = server.Seen("/api/inbox/claim").size();
    // Both bounds matter: fewer than two claims would mean that the lot was given up, while a
    // claim each second would come to about sixty.
    EXPECT_GE(claims, 2u);
    EXPECT_LE(claims, 6u);
    Schedule::PollInbox = Schedule::Nothing;
}

// The rows run in this order for a reason. The reason of a ban outlives the ban, so the last two
// rows still expect what the second one left. The first row has no field for it, and "спам" is cut
// out of the error text, between the colon and the full stop; in the second row banReason is used
// and not the error.
TEST_F(Periodic, WhoIsKeptOutIsToldWhy) {
    const struct {
        const char* reply;
        bool banned, moved;
        const char* reason;
    } cases[] = {
        {R"({"ok":false,"error":"Аккаунт заблокирован: спам. Обжалование — в поддержке"})", true, false,
         "спам"},
        {R"({"ok":false,"banned":true,"banReason":"обман","error":"Нет","banUntil":5,"now":1})", true, false,
         "обман"},
        {R"({"ok":true,"token":"x"})", false, false, "обман"},
        {R"({"ok":false,"error":"moved"})", false, true, "обман"},
    };
    for (auto& c : cases) {
        // Only the flag is cleared between rows, so that a true value is the work of this row.
        // BanReason is left as it is on purpose.
        Net::Banned = false;
        server.routes["/api/auth/guest"] = [&](auto&) { return Reply{c.reply}; };
        Net::Login();
        // Ready would not come in these rows, so the end of the attempt is seen by Busy.
        ASSERT_TRUE(driver.WaitFor([] { return !Net::Busy; }));
        // This holds for the third row too: a token without a player is not a login.
        EXPECT_FALSE(Net::Me);
        EXPECT_EQ(Net::Banned, c.banned);
        EXPECT_EQ(Net::Moved, c.moved);
        EXPECT_EQ(Net::BanReason, c.reason);
    }
    // The last row answered "moved", and that must stop the phone from trying by itself for the
    // whole 30 seconds.
    const auto logins = server.Seen("/api/auth/guest").size();
    driver.Wait(30);
    EXPECT_EQ(server.Seen("/api/auth/guest").size(), logins);  // until the player asks for it
    // The server's own login comes back before Reconnect, which stands for the player's wish and
    // must get past the "moved" state.
    server.routes["/api/auth/guest"] = [this](auto& r) { return server.LogIn(r); };
    Net::Reconnect();
    EXPECT_TRUE(driver.WaitFor([] { return Net::Ready(); }));
}

TEST_F(Periodic, TheDiagnosticsSayWhereItBreaks) {
    ConnDiag::Run();
    // Run returns before the checks are over, so the verdict may be read only when Running has
    // fallen.
    ASSERT_TRUE(driver.WaitFor([] { return !ConnDiag::Running; }, 60)) << ConnDiag::Report();
    EXPECT_EQ(ConnDiag::Verdict, "Связь в порядке") << ConnDiag::Report();
    // The report is meant to be shown to others, so the address of the server must not be in it.
    EXPECT_EQ(ConnDiag::Report().find("127.0.0.1"), std::string::npos);

    // The request arrives and its answer does not, which the verdict must tell apart from a server
    // that cannot be reached.
    server.routes["/api/status"] = [](auto&) { return Reply{.fate = Reply::Lost}; };
    ConnDiag::Run();
    ASSERT_TRUE(driver.WaitFor([] { return !ConnDiag::Running; }, 60)) << ConnDiag::Report();
    EXPECT_TRUE(ConnDiag::Verdict.starts_with("Сервер принимает соединение, но не отвечает"))
        << ConnDiag::Report();
    // Of 80 characters 70 are kept, and the ellipsis comes on top of them.
    EXPECT_EQ(ConnDiag::Short(std::string(80, 'x')), std::string(70, 'x') + "…");
}

TEST_F(Periodic, AReportWaitsUntilSomebodyTakesIt) {
    for (int i = 0; i < 260; i++) Engine::Log::Info("line " + std::to_string(i));
    const auto logs = ProblemReport::Logs();
    EXPECT_EQ(std::ranges::count(logs, '\n'), 249);
    EXPECT_EQ(logs.find("line 9\n"), logs.npos);

    server.routes["/api/support/report"] = [](auto&) { return Reply{.fate = Reply::Lost}; };
    // No callback gives a question mark, so an empty outcome can be told from one that has not
    // come yet.
    std::string outcome = "?";
    ProblemReport::Send("  Не заходит ", [&](auto& o) { outcome = o; });
    ASSERT_TRUE(driver.WaitFor([&] { return outcome != "?"; }));
    // An empty outcome means that the report was not delivered; it is kept and stays pending.
    EXPECT_EQ(outcome, "");
    EXPECT_TRUE(ProblemReport::Pending());
    server.routes["/api/support/report"] = [](auto&) { return Reply{R"({"ok":true,"id":17})"}; };
    // Nobody calls Send again: the kept report must leave by itself within this time.
    ASSERT_TRUE(driver.WaitFor([] { return !ProblemReport::Pending(); }, 31));
    const auto report = server.Seen("/api/support/report").back().body;
    // The spaces around the text were cut off before sending.
    EXPECT_NE(report.find(R"("text":"Не заходит")"), report.npos);
    EXPECT_EQ(report.find(server.Url()), report.npos);

    // A report without words is accepted as well, and its outcome is the number that the server
    // gave it.
    ProblemReport::Send("", [&](auto& o) { outcome = o; });
    ASSERT_TRUE(driver.WaitFor([&] { return outcome != ""; }));
    EXPECT_EQ(outcome, "#17");

    ProblemReport::Send("Первый");
    ProblemReport::Send("Второй");  // while the first is on its way
    ASSERT_TRUE(driver.WaitFor([] { return !ProblemReport::Pending(); }, 31));
    // The second report must not be lost because the first one was still under way when it was
    // made.
    EXPECT_NE(server.Seen("/api/support/report").back().body.find("Второй"), report.npos);
}

// As text "1.10" would stand before "1.9", and "2" after "10". A part that is missing or is not a
// number counts as 0, so "1.2" equals "1.2.0" and "1.2.x" is older than "1.2.1".
TEST(Versions, AreComparedNumberByNumber) {
    const struct {
        const char *a, *b;
        int order;
    } cases[] = {
        {"1.10", "1.9", 1}, {"1.2", "1.2.0", 0}, {"1.2.x", "1.2.1", -1}, {"", "0", 0}, {"2", "10", -1}};
    for (auto& c : cases) EXPECT_EQ(Net::CompareVersions(c.a, c.b), c.order) << c.a << " " << c.b;
}
