// What every request meets before its route: session, signature, known operations, maintenance, version.
#include <netinet/in.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>

#include <filesystem>

#include "Engine/Files.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireShows.h"
#include "Net/Wire/WireSupport.h"
#include "Net/Wire/WireWallet.h"
#include "fake_phone.h"
#include "server/Features.h"

namespace {

// Compared with whole bodies, so a refusal of any other kind, or one with details added, fails the
// test.
const std::string AuthRefusal(Sec::Refusal);

// The answer of the counting route. Since served grows with each run of the handler, two equal
// answers show that the second was repeated from memory and not worked out anew.
struct Count : NRes {
    int64_t served = 0, paid = 0;
    FIELDS_OF(NRes, served, paid)
};

// Routes which a test hands to its RunningServer. The counter is static: it goes on through
// restarts and from one server of this process to the next, so tests compare answers with each
// other and never expect a certain number.
void AddCounter(Server::Routes& routes) {
    static int served = 0;
    routes.Post<NEmpty, Count>("/api/test/count", [](Server::Call& call, const NEmpty&, Count& reply) {
        reply.served = ++served;
        reply.paid = call.Paid();
        // Thrown after the counter has grown, so that 13 gives the tests a paid operation that
        // reached its handler and was refused there.
        if (reply.paid == 13) throw Server::Refuse("Несчастливая цена");
    });
    // Writes a row and pushes an event before it fails, so a test can see whether both are undone
    // along with the request.
    routes.Post<NEmpty, NRes>("/api/test/crash", [](Server::Call& call, const NEmpty&, NRes&) {
        call.db.Run("INSERT INTO settings(key, value) VALUES('half', 'done')");
        call.Push(call.me, NEvt{.type = "half"});
        throw std::runtime_error("broken on purpose");
    });
}

}  // namespace

TEST(Door, TakesEachSignatureOnceAndRefusesOldOnes) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
    anna.repeatCounter = true;
    EXPECT_EQ(anna.Send("GET", "/api/me", "")->Body(), AuthRefusal);
    anna.repeatCounter = false;
    anna.clockError = 3 * 24 * 3600;  // a phone whose clock is days ahead
    // The three days ahead must not become the lower limit for later requests: with the clock set
    // right again, the search below is taken too.
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
    // Clocks are judged by direction: days ahead passed a moment ago, 700 seconds behind do not.
    anna.clockError = -700;
    EXPECT_EQ(anna.Send("GET", "/api/me", "")->Body(), AuthRefusal);
    anna.clockError = 0;

    // Phone and server must sign the same text for a query with escaped Cyrillic, a plus for a
    // space and a name given twice. What the search itself answers does not matter here, only that
    // the signature holds.
    auto call = anna.Send("GET", "/api/players/search?q=%D0%90%D0%BD+%D0%B0&x=1&x=2", "");
    EXPECT_NE(call->Body(), AuthRefusal);
    EXPECT_TRUE(anna.SignedByServer(*call));

    server.Restart();
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);  // the key is known after a restart,
    // A minute back lies before the restart, as the test has not run that long.
    anna.clockError = -60;
    EXPECT_EQ(anna.Send("GET", "/api/me", "")->Body(), AuthRefusal);  // but not what was said before it
}

TEST(Door, APhoneIsKnownByAnIdThatNobodyElseCanRead) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    // Kept from the first login: if the second one failed to recognise the phone, it would come
    // back with another id.
    const int64_t id = anna.id;
    anna.inTheOpen = true;
    EXPECT_TRUE(anna.Login().ok);
    EXPECT_EQ(anna.id, id);
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
}

TEST(Door, WhoeverHasHeardALoginGetsNothingForIt) {
    RunningServer server(0, AddCounter);
    FakePhone anna(server, "Анна");
    // Sends a heard request exactly as it was, without a new signature. An answer that cannot be
    // read counts as an empty NMeRes.
    const auto ask = [](const Engine::Http::Request& heard) {
        return Engine::Json::Read<NMeRes>(FakePhone::Ask(heard)->Body()).value_or(NMeRes());
    };
    // The constructor has logged in, so the last thing said is that login. It is a copy, as each
    // later request replaces said.
    const auto login = anna.said;
    EXPECT_FALSE(ask(login).ok);
    EXPECT_EQ(FakePhone::Ask(login)->Header("X-Rsig"), "") << "signed, it would pass for any other answer";
    ASSERT_TRUE(anna.Post<Count>("/api/test/count").ok);
    // Signed within her first session. It is used at the end, when the same login has been made to
    // open another one.
    auto payment = anna.said;
    EXPECT_FALSE(ask(login).ok);
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok) << "her session has not ended";
    server.Restart(60);
    EXPECT_FALSE(ask(login).ok);
    anna.Login();
    EXPECT_FALSE(ask(login).ok);

    // Without this table the server cannot tell that the login was used, and takes it again. That
    // sets up the last question: is the new session of any use to whoever only overheard her?
    server.Data().Run("DELETE FROM used_keys");  // as after a return to a backup
    const auto session = ask(login);
    ASSERT_TRUE(session.ok);
    // The heard payment gets the token of the new session, but its signature still comes from the
    // keys of the old one. So even a login that was repeated with success does not let an old
    // payment through.
    for (auto& [name, value] : payment.headers)
        if (name == "X-Token") value = session.token;
    EXPECT_EQ(FakePhone::Ask(payment)->Body(), AuthRefusal);
}

// Asks Session::Take directly, without a network. It takes each number once, in any order, as long
// as it is not too far behind the highest one so far.
TEST(Door, TakesSignaturesOutOfOrder) {
    Server::Session session;
    // With 5000 as the highest, 1000 is 4000 behind and still taken.
    for (int64_t n : {3, 1, 2, 5000, 4999, 1000}) EXPECT_TRUE(session.Take(n)) << n;
    // 904 was never used, but 5000 - 904 = 4096 is just too far behind. The others were used
    // already or are not positive.
    for (int64_t n : {3, 1, 904, 5000, 4999, 1000, 0, -1}) EXPECT_FALSE(session.Take(n)) << n;
    // 905 is 4095 behind 5000, the last that still passes. A million then moves the limit up, and
    // 999'999 just behind it is still free.
    for (int64_t n : {905, 5001, 1'000'000, 999'999}) EXPECT_TRUE(session.Take(n)) << n;
    // Never used, yet refused: after the jump to a million it lies far below what is remembered.
    EXPECT_FALSE(session.Take(5002));
    // The largest number there is: working out the distance to it, or a next one after it, must
    // not overflow.
    EXPECT_TRUE(session.Take(INT64_MAX));  // of a phone that means harm
    EXPECT_FALSE(session.Take(INT64_MAX));
}

// One operation id stands for one result, whether it was done, refused or given up, and the answer
// stays the same through repeats, a restart and maintenance.
TEST(Door, AnOperationHappensOnceWhateverComesBetween) {
    RunningServer server(0, AddCounter);
    FakePhone anna(server, "Анна");
    auto pay = [&](int64_t money, const std::string& op) {
        return anna.Send("POST", "/api/test/count", "{}", {{"X-Op", op}, {"X-Paid", std::to_string(money)}});
    };
    // Three fates: one is done, one is refused by its handler, and one is asked about before it
    // has arrived.
    const std::string done = FakePhone::NewOp(), refused = FakePhone::NewOp(), late = FakePhone::NewOp();
    const std::string answer = pay(700, done)->Body(), refusal = pay(13, refused)->Body();
    EXPECT_NE(answer.find(R"("paid":700)"), std::string::npos) << answer;
    EXPECT_NE(refusal.find("Несчастливая"), std::string::npos) << refusal;

    // Only what was done counts as applied. The question also settles the fate of an id the server
    // has not met: from now on it must not happen, because the phone takes its money back on this
    // answer.
    auto fate = anna.Post<NOpsRes>("/api/ops/check", NOpsReq{.ops = {done, refused, late}});
    EXPECT_EQ(fate.applied, std::vector{done});
    EXPECT_NE(pay(700, late)->Body().find(R"("ok":false)"), std::string::npos);  // its money has gone back

    const auto ask = [&](const std::string& query, const std::string& op) {
        return anna.Send("POST", "/api/test/count?" + query, "{}", {{"X-Op", op}, {"X-Paid", "700"}})->Body();
    };
    // An x-op in the query is allowed if it agrees with the header, and leads to the stored
    // answer. The bodies are equal to the letter, served included, so the handler did not run
    // again.
    EXPECT_EQ(ask("a=1&x-op=" + done, done), answer);
    // Three ways to write the name into the query: plain, with an escaped letter (%6F is "o"), and
    // behind an escaped "&" (%26). Each meets a new id, none at all, and one that continues like
    // the query, so that moving text between header and query gains nothing.
    for (auto* query : {"x-op=", "x-%6Fp=", "a=1%26x-op="})
        for (auto& other : {FakePhone::NewOp(), std::string(), done + "&b=1"})
            EXPECT_EQ(ask(query + done + "&b=1", other), AuthRefusal)
                << query << ": somebody on the way has it done twice";

    // Repeats must be answered even now: a phone that paid and lost the answer would otherwise not
    // learn whether its money was spent. A new question, as the last line shows, gets the
    // maintenance text.
    server.Data().Run("INSERT INTO settings VALUES('maintenance', 'Обновляем базу')");
    server.Restart();
    EXPECT_EQ(pay(700, done)->Body(), answer);
    // A refusal is kept word for word as well, not only a success.
    EXPECT_EQ(pay(13, refused)->Body(), refusal);
    EXPECT_EQ(anna.Get<NRes>("/api/me").error, "maintenance:Обновляем базу");
}

TEST(Door, OperationsFillNoDisk) {
    RunningServer server(0, [](Server::Routes& routes) {
        // An answer of 100'000 letters, far more than is worth keeping for each operation.
        routes.Post<NEmpty, NRes>("/api/test/long", [](Server::Call&, const NEmpty&, NRes& reply) {
            reply.error = std::string(100'000, 'x');
        });
    });
    FakePhone anna(server, "Анна");
    const auto first = FakePhone::NewOp();
    auto ask = [&](const std::string& op) { return anna.Pay<NRes>("/api/test/long", NEmpty(), 0, op); };
    // The first time the whole answer arrives, however long it is.
    EXPECT_EQ(ask(first).error.size(), 100'000);
    EXPECT_TRUE(ask(first).ok);  // that it was done is known, and no more
    // Nothing of the long text is in the table, not even its beginning.
    EXPECT_EQ(server.Data().Find("SELECT max(length(answer)) FROM operations").Number(0), 0);

    std::string refused;
    // New ids until the server takes no more. The limit of 200 makes a server without a bound fail
    // at the assertion below instead of keeping the test busy for ever.
    for (int i = 0; i < 200 && refused.empty(); i++)
        if (const auto op = FakePhone::NewOp(); !ask(op).ok) refused = op;
    ASSERT_FALSE(refused.empty());
    // The bound is for new operations; one that was done before is still recognised.
    EXPECT_TRUE(ask(first).ok);
    server.Restart();
    EXPECT_TRUE(ask(FakePhone::NewOp()).ok);
    // New ids are taken again after the restart, but not this one: the refusal was final for the
    // phone, so it has to outlive the restart.
    EXPECT_FALSE(ask(refused).ok) << "its money has gone back";
}

TEST(Door, NorDoesWhatPhonesTellOfThemselves) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    NWalletReq report;
    // Ten thousand lines with ids 1 to 10'000; lines() moves them on before each sending.
    for (int64_t i = 1; i <= 10'000; i++) report.ops.push_back({.id = i, .amount = 1});
    auto lines = [&](const std::string& title) {
        // Moves all ids on by 10'000, so the first report has 10'001 to 20'000 and no line is ever
        // a repeat. Repeated lines might cost nothing and would not test the bound.
        for (auto& op : report.ops) op.id += 10'000, op.title = title;
        return anna.Post<NWalletRes>("/api/wallet/sync", report).ok;
    };
    // 30'000 lines with titles of usual length must pass, so that honest phones never meet the
    // bound.
    for (int i = 0; i < 3; i++) EXPECT_TRUE(lines("Таксопарк: 5 поездок")) << "more than the largest park";
    int taken = 0;
    while (taken < 20 && lines(std::string(200, 'x'))) taken++;
    // With 200 letters a line, one report has two million bytes in titles alone. Two of them are
    // taken and the third is not, so the size counts and not only the number of lines.
    EXPECT_EQ(taken, 2);
    // The very report that Anna was refused: the bound is counted for each player, and her lines
    // do not use up his.
    EXPECT_TRUE(boris.Post<NWalletRes>("/api/wallet/sync", report).ok);
}

TEST(Door, NorDoesWhatAPaymentIsRestoredBy) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    auto pay = [&](size_t letters) {
        std::string key;
        // Six characters in the header become two bytes once decoded, which is why 500 letters are
        // 3000 characters on the way but 1000 bytes when kept.
        for (size_t i = 0; i < letters; i++) key += "%D0%96";  // "Ж": two bytes
        const auto reply = anna.Send("POST", "/api/me/terms", R"({"version":2})",
                                     {{"X-Op", FakePhone::NewOp()}, {"X-Paid", "0"}, {"X-Recover", key}});
        return Engine::Json::Read<NRes>(reply->Body())->ok;
    };
    // 500 letters are 1000 bytes and pass, 501 are 1002 and do not. Counted as sent, both would be
    // about 3000 characters long.
    EXPECT_TRUE(pay(500)) << "counted as it is kept";
    EXPECT_FALSE(pay(501));
}

TEST(Door, AFullDiskLeavesAnOperationForLater) {
    // Atomic because the handler reads it on a thread of the server while the test changes it.
    std::atomic<bool> full = true;
    RunningServer server(0, [&](Server::Routes& routes) {
        routes.Post<NEmpty, NRes>("/api/test/buy", [&](Server::Call& call, const NEmpty&, NRes&) {
            // A small row that still fits. It must vanish with the failure of the large one, or
            // the operation would be half done.
            call.db.Run("INSERT OR IGNORE INTO settings(key, value) VALUES('bought', 'once')");
            // SQLite does not go below the present size, so a limit of 1 means that the file
            // cannot grow any more. The second value lifts the limit again.
            call.db.Script(full ? "PRAGMA max_page_count = 1" : "PRAGMA max_page_count = 1000000");
            // A new key each time: if the handler succeeded twice there would be two large rows,
            // and the count at the end would show it.
            call.db.Run("INSERT INTO settings(key, value) VALUES(?, ?)", FakePhone::NewOp(),
                        std::string(100'000, 'x'));
        });
    });
    FakePhone anna(server, "Анна");
    const auto op = FakePhone::NewOp();
    auto buy = [&] { return anna.Send("POST", "/api/test/buy", "{}", {{"X-Op", op}}); };
    // A 500 is not remembered as the result of the operation, or the same id could never succeed
    // later.
    EXPECT_EQ(buy()->Status(), 500);  // the phone tries again
    EXPECT_FALSE(server.Data().Find("SELECT 1 FROM settings WHERE key = 'bought'"));
    full = false;
    // The same id twice: the first try buys, the second only gets the answer again, so one large
    // row remains.
    for (int i = 0; i < 2; i++) EXPECT_NE(buy()->Body().find(R"("ok":true)"), std::string::npos);
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM settings WHERE length(value) = 100000").Number(0), 1);
}

TEST(Door, MaintenanceAndOldVersionsAreSignedEverywhere) {
    RunningServer server;
    FakePhone anna(server, "Анна"), guest(server, "Гость");
    // Asks as Anna and returns the error. On the way it checks that the answer is signed and has
    // status 200, as a phone would not believe an unsigned one.
    auto error = [&](const std::string& path) {
        auto call = anna.Send("GET", path, "");
        EXPECT_TRUE(anna.SignedByServer(*call)) << path;
        EXPECT_EQ(call->Status(), 200);
        return Engine::Json::Read<NRes>(call->Body())->error;
    };
    server.Data().Run("INSERT INTO settings VALUES('min_version', '1.2'), ('latest_version', '1.3')");
    // The one path open to a phone that is too old, since it has to learn from it that there is
    // something newer.
    EXPECT_EQ(error("/api/version"), "");
    // The unknown path says "update" too: the version is looked at before the route is searched
    // for.
    for (auto path : {"/api/me", "/api/status", "/api/unknown"}) EXPECT_EQ(error(path), "update") << path;
    auto version = anna.Get<NVersionRes>("/api/version");
    EXPECT_TRUE(version.required && version.available);
    // 1.2.0 is not older than the 1.2 demanded, so the missing last part counts as zero.
    anna.version = "1.2.0";
    EXPECT_FALSE(anna.Get<NVersionRes>("/api/version").required);
    EXPECT_EQ(error("/api/unknown"), "Эта возможность сервера ещё не готова");

    server.Data().Run("INSERT INTO settings VALUES('maintenance', '')");
    // Maintenance comes before the version: even /api/version, which answered every phone until
    // now, reports it.
    for (auto path : {"/api/version", "/api/status", "/api/me"})
        EXPECT_EQ(error(path), "maintenance:") << path;
    // Logging in has no session yet, and meets maintenance all the same.
    EXPECT_EQ(guest.Login().error, "maintenance:");
}

TEST(Door, AFailedRouteLeavesNothingBehind) {
    RunningServer server(0, AddCounter);
    FakePhone anna(server, "Анна");
    // She has to listen before the crash, or the silence at the end would prove nothing.
    anna.Listen();
    EXPECT_EQ(anna.Send("POST", "/api/test/crash", "{}")->Status(), 500);
    // The row was written before the handler threw, so its absence shows that the whole request
    // was rolled back. The pushed event is held to the same rule.
    EXPECT_FALSE(server.Data().Find("SELECT 1 FROM settings WHERE key = 'half'"));
    EXPECT_TRUE(anna.Silent());
}

TEST(Door, OversizedAndBrokenRequestsAreRefusedClearly) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    // 9 << 20 is nine mebibytes, too much even for a phone with a session.
    auto large = anna.Send("POST", "/api/me/terms", std::string(9 << 20, ' '));
    EXPECT_EQ(large->Status(), 413);
    EXPECT_NE(large->Body().find("слишком большой"), std::string::npos);
    // The length is in the address and not in the body, hence another status: 431 is for a head
    // that is too large.
    auto headers = anna.Send("GET", "/api/me?" + std::string(20'000, 'x'), "");
    EXPECT_EQ(headers->Status(), 431);
    // An object that never closes, brackets nested 100'000 deep that would exhaust the stack of a
    // careless reader, a value that is no object, and bytes that are no UTF-8. Each gets a
    // readable refusal.
    for (auto body :
         {std::string("{"), std::string(100'000, '['), std::string("null"), std::string("\xff\xfe")})
        EXPECT_NE(anna.Send("POST", "/api/me/terms", body)->Body().find(R"("ok":false)"), std::string::npos);
    // The server has survived them all, and her session has too.
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);

    // Who has no session sends little. A phone whose session has ended learns it all the same.
    const std::string record(100'000, ' ');
    // The same 100'000 bytes are too many for a login but are read for a player with a session,
    // who is told only that they make no sense.
    EXPECT_EQ(anna.Send("POST", "/api/auth/guest", record)->Status(), 413);
    EXPECT_EQ(anna.Post("/api/me/events", record).error, "Запрос не разобран");
    server.Data().Run("DELETE FROM sessions");
    // Needed after the deletion, so that no session is left in memory either.
    server.Restart();
    // Not 413: this answer makes the phone log in again, while "too large" would leave it with a
    // record it could never send.
    EXPECT_EQ(anna.Send("POST", "/api/me/events", record)->Body(), AuthRefusal);
    anna.Login();

    NRes last{.ok = true};
    int answered = 0;
    // Stops at the first refusal. That one is counted as well, so more than 250 means that at
    // least 250 requests in a row were answered.
    for (; last.ok && answered < 400; answered++) last = anna.Get<NRes>("/api/me");
    EXPECT_GT(answered, 250);
    EXPECT_EQ(last.error, "Не так быстро");
}

TEST(Door, WhoTakesTheServerForASiteFindsNone) {
    RunningServer server;
    // Sends a plain request to the server's address with only the headers given here, as a browser
    // or a scanner would.
    const auto ask = [&](Engine::Http::Request request) {
        request.url = server.Url() + request.url;
        return FakePhone::Ask(request);
    };
    const auto page = ask({.url = "/"});
    EXPECT_EQ(page->Status(), 404);
    EXPECT_EQ(page->Header("Content-Type"), "text/plain; charset=utf-8") << "a browser shows it to a person";
    EXPECT_TRUE(page->Body().starts_with("Это сервер игры"));
    // The same text for whatever is asked, so it tells nothing of which paths exist, and nothing
    // from the address, such as the <b>, appears in the page.
    for (auto* path : {"/.env", "/api/auth/guest", "/api/unknown?x=<b>", "/api/photo/../../server.db"})
        EXPECT_EQ(ask({.url = path})->Body(), page->Body()) << path;
    // The large body gets 404 like the small one: the page comes before any question of size.
    for (const size_t size : {10, 100'000})
        EXPECT_EQ(ask({.method = "POST", .url = "/up.php", .body = std::string(size, ' ')})->Status(), 404);

    // A phone whose session has ended logs in anew, also if it asks for what no server knows any more.
    for (auto* path : {"/api/me", "/api/unknown"})
        EXPECT_EQ(ask({.url = path, .headers = {{"X-Version", "1.0"}, {"X-Token", "old"}}})->Body(),
                  AuthRefusal);
}

// Server and test share one process and so one limit on open files. The test uses it up, which
// makes accepting a connection fail, and then sees whether the server recovers.
TEST(Door, ACrowdKeepsNobodyOutForLong) {
    RunningServer server;
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    // Only the soft limit is lowered. A process without privileges could not raise the hard one
    // again.
    const rlimit few{100, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    std::vector<int> crowd;  // takes all that this process may open, so the server can take nobody in
    for (int one; (one = socket(AF_INET, SOCK_STREAM, 0)) >= 0;) crowd.push_back(one);
    sockaddr_in door{.sin_family = AF_INET, .sin_port = htons(uint16_t(server.Port()))};
    door.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    // The system completes these connections by itself and queues them; the server finds them
    // waiting but has no descriptor left to accept them with.
    for (int one : crowd) connect(one, reinterpret_cast<sockaddr*>(&door), sizeof door);
    // Time for the server to run into the failure before the places are free again.
    usleep(50'000);
    for (int one : crowd) close(one);
    // Must come before the phone is made, which needs sockets of its own.
    setrlimit(RLIMIT_NOFILE, &usual);
    FakePhone anna(server, "Анна");
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
}

// Each takes memory until it has ended, or a minute has passed.
TEST(Door, FourLargeRequestsOfOneSenderAreReadAtATime) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    sockaddr_in door{.sin_family = AF_INET, .sin_port = htons(uint16_t(server.Port()))};
    door.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    std::vector<int> lines;
    // Opens a request and leaves it unfinished: 200'000 bytes are announced and one is sent, so
    // the server has to keep a place for it. Without a token it goes to the problem report, which
    // needs no session.
    auto begin = [&](const std::string& token, in_addr_t from = INADDR_LOOPBACK) {
        lines.push_back(socket(AF_INET, SOCK_STREAM, 0));
        sockaddr_in house{.sin_family = AF_INET, .sin_addr = {htonl(from)}};
        bind(lines.back(), reinterpret_cast<sockaddr*>(&house), sizeof house);
        connect(lines.back(), reinterpret_cast<sockaddr*>(&door), sizeof door);
        const std::string head = "POST /api/" +
                                 std::string(token.empty() ? "support/report" : "wallet/sync") +
                                 " HTTP/1.1\r\nX-Token: " + token + "\r\nContent-Length: 200000\r\n\r\n{";
        // A line that the server has closed already must give an error here, not a signal that
        // ends the process.
        send(lines.back(), head.data(), head.size(), MSG_NOSIGNAL);
    };
    // That of the one that was turned away: the others wait for the rest.
    auto refused = [&] {
        // Waits up to a minute for an answer on any line. If none or several have something to
        // say, the result is empty and the comparison fails, so exactly one may be turned away.
        std::vector<pollfd> all;
        for (int line : lines) all.push_back({.fd = line, .events = POLLIN});
        // One more than the twelve letters of "HTTP/1.1 429", so that the text always ends with a
        // zero.
        char answer[13] = {};
        if (poll(all.data(), all.size(), 60'000) == 1)
            for (auto& one : all)
                if (one.revents) recv(one.fd, answer, 12, 0);
        return std::string(answer);
    };
    const std::string record(100'000, ' ');
    for (int i = 0; i < 5; i++) begin(anna.Token(), INADDR_LOOPBACK + 1);
    EXPECT_EQ(refused(), "HTTP/1.1 429");
    EXPECT_EQ(anna.Send("POST", "/api/me/events", record)->Status(), 200) << "others have heard her token";
    for (int line : lines) close(line);
    lines.clear();
    // Now from her own address, first with her token and then with none.
    for (auto& token : {anna.Token(), std::string()}) {
        for (int i = 0; i < 5; i++) begin(token);
        EXPECT_EQ(refused(), "HTTP/1.1 429");
        // Her own four places are taken, so this one is refused as well; above, the same request
        // went through.
        if (!token.empty()) EXPECT_EQ(anna.Send("POST", "/api/me/events", record)->Status(), 429);
        for (int line : lines) close(line);
        lines.clear();
        int status = 429;
        // The server notices closed lines only after a moment. Up to 6000 tries, 10 ms apart, give
        // it about a minute.
        for (int i = 0; i < 6000 && status == 429; i++, usleep(10'000))
            status = anna.Send("POST", "/api/me/events", record)->Status();
        EXPECT_EQ(status, 200);
    }
}

TEST(Door, AProblemReportArrivesOnce) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    NProblemReq report{.deviceId = "0123456789abcdef", .text = "Не заходит", .diag = "Время: 12:00"};
    // Too long as a whole. What is kept is the end, cut at the start of a line: the x's go, and
    // only the last line remains.
    report.logs = std::string(210'000, 'x') + "\nпоследняя строка";
    EXPECT_EQ(anna.Post<NProblemRes>("/api/support/report", report).id, 1);
    // The same report again, as from a phone that missed the answer, makes no second entry.
    EXPECT_TRUE(
        anna.Post<NProblemRes>("/api/support/report", report).error.starts_with("Отчёт уже отправлен"));
    EXPECT_EQ(server.Data().Find("SELECT logs FROM requests").Text(0), "последняя строка");
    NRes last{.ok = true};
    // A changed text makes each a new report, so what stops them is the number and not the
    // likeness. Ten tries are the end in any case.
    for (int i = 0; last.ok && i < 10; i++) {
        report.text += "!";
        last = anna.Post("/api/support/report", report);
    }
    EXPECT_EQ(last.error, "Слишком много отчётов — попробуйте позже");
}

TEST(Door, OrdersFromTheShellAreObeyedAtOnce) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    // Gives an order through the server's folder, as the shell does, and returns the answer as
    // text.
    auto tell = [&](std::vector<std::string> words) { return Server::GiveOrder(server.Folder(), words); };
    EXPECT_EQ(tell({"dance"}), "No such order");
    EXPECT_EQ(tell({"ban", "77", "5", "Спам"}), "Игрок не найден");
    EXPECT_EQ(tell({"gift", "77", "both"}), "Игрок не найден");
    EXPECT_EQ(tell({"gift", std::to_string(anna.id), "blue"}), "silver, gold or both");
    EXPECT_EQ(tell({"correct", "77", "5000", "Ошибка"}), "Игрок не найден");
    tell({"ban", std::to_string(anna.id), "60", "Спам"});
    // The ban also ends the session she has, not only later logins.
    EXPECT_EQ(anna.Get<NRes>("/api/me").error, "auth");
    auto banned = anna.Login();
    EXPECT_TRUE(banned.banned && !banned.player && banned.token.empty());
    // The order counts in minutes, the answer in seconds: 60 * 60 = 3600.
    EXPECT_EQ(banned.banUntil - banned.now, 3600);
    tell({"unban", std::to_string(anna.id)});
    EXPECT_TRUE(anna.Login().ok);
    tell({"banphone", std::to_string(anna.id)});
    EXPECT_TRUE(anna.Get<NRes>("/api/me").ok) << "without an id there is nothing to ban";
    // Both phones report the same hardware id, so a ban of Anna's phone must stop Boris on it too.
    anna.hw = boris.hw = "0123456789abcdef0123456789abcdef";
    EXPECT_TRUE(anna.Login().ok);
    tell({"banphone", std::to_string(anna.id)});
    for (auto phone : {&anna, &boris})
        EXPECT_TRUE(phone->Login().error.starts_with("Доступ с этого телефона заблокирован"));
    // Lifts the ban from the phone as well: Anna logs in below with the same hardware id.
    tell({"unban", std::to_string(anna.id)});
    boris.hw = "";
    EXPECT_TRUE(boris.Login().ok);
    // He listens from here on and must hear the later orders in turn: first the push, then the
    // word of maintenance.
    boris.Listen();
    EXPECT_TRUE(anna.Login().ok);
    anna.Listen();
    tell({"delete", std::to_string(anna.id)});
    EXPECT_EQ(anna.Hear().type, "deleted");
    // The account is not made anew by the login; the phone is told that it was deleted.
    EXPECT_EQ(anna.Login().error, "deleted");
    tell({"push", "all", "notify", "Привет", "Всем", "Garage"});
    EXPECT_EQ(boris.Hear().title, "Привет");
    tell({"maintenance", "Обновляем базу"});
    EXPECT_EQ(boris.Hear().type, "version");
    EXPECT_EQ(boris.Get<NRes>("/api/status").error, "maintenance:Обновляем базу");
    tell({"maintenance", "off"});
    EXPECT_TRUE(boris.Get<NRes>("/api/status").ok);
    EXPECT_EQ(tell({"code", std::to_string(boris.id)}).size(), 10);
    // Orders and their answers do not stay in the table once they are carried out.
    EXPECT_FALSE(server.Data().Find("SELECT 1 FROM orders")) << "a code is nobody else's to read";
}

TEST(Door, AnOrderWithAWordForANumberIsRefused) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    const auto her = std::to_string(anna.id);
    // Each has something else where a number belongs, or a number that cannot be used.
    // 153722867280912931 minutes are 9223372036854775860 seconds, just above the largest int64
    // (…5807). "5O" ends in a letter, and 500 is a number but out of range.
    const std::vector<std::string> wrong[] = {{"ban", her, "1h", "Спам"},
                                              {"ban", her, "", "Спам"},
                                              {"ban", her, "-5", "Спам"},
                                              {"ban", her, "153722867280912931", "Спам"},
                                              {"broadcast", "Только вам", "Привет", "Анна"},
                                              {"broadcast", "Только вам", "Привет", ""},
                                              {"vip", her, "week"},
                                              {"antibot", "of"},
                                              {"luck", her, "5O"},
                                              {"luck", her, "500"},
                                              {"city", "Казань", "Медведи"}};
    for (auto& order : wrong) {
        const auto answer = Server::GiveOrder(server.Folder(), order);
        // Each answer has to say that a number is wanted; the order is printed on failure to tell
        // which one it was.
        EXPECT_TRUE(answer.find(" number") != answer.npos) << order[0] << ": " << answer;
    }
    EXPECT_EQ(Server::GiveOrder(server.Folder(), {"version", "1.O", "1.2"}),
              "Версия — числа через точку, например 1.2.0");
    // A refused order must leave no trace: Anna is not banned, and nothing was sent to everybody
    // in place of one player.
    EXPECT_TRUE(anna.Get<NRes>("/api/me").ok);
    EXPECT_TRUE(boris.Get<NBroadcastRes>("/api/broadcasts").items.empty());
    // The right spelling of an order refused above still works.
    EXPECT_EQ(Server::GiveOrder(server.Folder(), {"antibot", "off"}), "Nobody is taken for a machine");
}

TEST(Door, AServerGoesOnWithItsKey) {
    RunningServer server, other;
    const auto key = server.PublicKey(), file = server.Folder() + "/server_key.pem";
    const auto pemOf = [](auto& of) { return of.Data().Find("SELECT pem FROM server_key").Text(0); };
    const auto pem = pemOf(server), another = pemOf(other);
    // Makes the data look as it did before the key was kept in the database.
    const auto olderData = [&] { server.Data().Script("DROP TABLE server_key"); };

    // An older server has it in a file, as do backups of that time.
    server.Restart(0, [&] {
        olderData();
        Engine::Files::Write(file, pem);
    });
    EXPECT_EQ(server.PublicKey(), key);
    // What lies beside a newer backup may be another server's.
    server.Restart(0, [&] { Engine::Files::Write(file, another); });
    EXPECT_EQ(server.PublicKey(), key);
    // With a new one it would be a stranger to its players.
    server.Restart(0, [&] {
        // With neither a table nor a readable file the start has to fail, and must leave the file
        // as it was for somebody to repair. The right key is put back at the end, so that the
        // restart around this succeeds.
        olderData();
        Engine::Files::Write(file, "broken");
        Server::Options options{.folder = server.Folder(), .port = 0};
        EXPECT_THROW(Server::GameServer{options}, std::runtime_error);
        EXPECT_EQ(Engine::Files::Read(file), "broken");
        Engine::Files::Write(file, pem);
    });
    EXPECT_EQ(server.PublicKey(), key);
}

TEST(Door, WhatHoldsTheKeyIsReadByItsOwnerOnly) {
    using std::filesystem::perms;
    RunningServer server;
    // Readable by everybody when the server starts, which therefore has to tighten an existing
    // file and not only create new ones well. The two files SQLite keeps beside it hold the same
    // data.
    server.Restart(0, [&] { std::filesystem::permissions(server.Folder() + "/server.db", perms(0644)); });
    for (auto* part : {"server.db", "server.db-wal", "server.db-shm"})
        EXPECT_EQ(std::filesystem::status(server.Folder() + "/" + part).permissions(), perms(0600)) << part;
}

TEST(Door, AFolderBelongsToOneServer) {
    RunningServer server;
    Server::Options second;
    second.folder = server.Folder();
    // Any free port, so the refusal can only come from the folder.
    second.port = 0;
    EXPECT_THROW(Server::GameServer{second}, std::runtime_error);
    // The failed second server must not have harmed the first, nor may the first keep its own
    // folder closed to itself after stopping.
    server.Restart();
    FakePhone anna(server, "Анна");
}

TEST(Door, ForgetsOldLinesBitByBit) {
    RunningServer server;
    const FakePhone anna(server, "Анна");
    auto data = server.Data();
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    // 250 lines of 91 days ago and 3 of 89 days, on either side of the limit. The op of a ledger
    // line is i plus its time; the times lie two days, 172'800 seconds, apart, so the two groups
    // never share one.
    for (const auto& [lines, daysAgo] : {std::pair{250, 91}, {3, 89}})
        for (auto* table : {"journal(account, time, amount, text) SELECT ?2, ?3, i, 'Такси'",
                            "ledger(account, time, amount, title, op) SELECT ?2, ?3, i, 'Такси', i + ?3"})
            data.Run(
                "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1) INSERT INTO " +
                    std::string(table) + " FROM n",
                lines, anna.id, now - daysAgo * Server::SecondsOfDay);
    auto left = [&] {
        // The journal is counted by its text, as it may hold other lines of hers; the ledger is
        // counted as a whole.
        return data.Find(
            "SELECT (SELECT count(*) FROM journal WHERE text = 'Такси'), (SELECT count(*) FROM "
            "ledger)");
    };
    // Stops as soon as 3 + 3 lines are left, or after 60 rounds. The work is spread over several
    // seconds so that no single one holds up the players.
    for (int i = 0; i < 60 && left().Number(0) + left().Number(1) > 6; i++) server.PassSecond();
    EXPECT_EQ(left().Number(0), 3);
    EXPECT_EQ(left().Number(1), 3);
}

TEST(Door, ForgetsOldThingsButNoPurchase) {
    RunningServer server;
    auto data = server.Data();
    const int64_t day = 24 * 3600, now = Engine::Clock::UtcMs() / 1000;
    // Player 1 was last seen 61 days ago and player 2 59 days ago, so only the session of the
    // first is old enough to go.
    data.Run("INSERT INTO accounts(id, created, seen) VALUES(1, 0, ?), (2, 0, ?)", now - 61 * day,
             now - 59 * day);
    data.Run("INSERT INTO sessions VALUES('a', 1, '', 0), ('b', 2, '', 0)");
    // Three old operations and a new one. Of the old ones only the applied one stays, and without
    // its answer: it must never happen twice, while its text is no longer needed.
    data.Run(
        "INSERT INTO operations(account, op, answer, applied, time) VALUES(1, 'bought', 'yes', 1, ?1), (1, "
        "'refused', 'no', 0, ?1), "
        "(1, 'void', 'no', -1, ?1), (1, 'new', 'no', 0, ?2)",
        now - 31 * day, now);
    Server::CleanAll(data, now);
    server.PassSecond();
    std::string left;
    for (auto row = data.Find("SELECT token FROM sessions UNION ALL SELECT op || answer FROM operations");
         row; row.Next())
        left += row.Text(0) + " ";
    // Session b, then "bought" with an empty answer, then "new" with its "no".
    EXPECT_EQ(left, "b bought newno ");

    // Cars of deals and deliveries, which the buyers' own records hold by now. Anna's phone has sent none
    // since.
    data.Run(
        "INSERT INTO deals(id, kind, seller, buyer, price, fee, created, closed, region, model, year, color, "
        "mileage, pts, cond, title, plate, car, text, cm) SELECT value, 0, 1, 2, 5, 0, 0, iif(value = 1, ?1, "
        "?2), 0, 0, 0, 0, 0, 0, 0, '', '', 'car', '', '' FROM json_each('[1, 2]')",
        now - 91 * day, now - 89 * day);
    // Item 1 is Boris's and was claimed 91 days ago; item 2 is Anna's, claimed on the same day;
    // item 3 is Boris's and not claimed yet.
    data.Run(
        "INSERT INTO inbox(id, owner, time, amount, refId, kind, title, payload, claimed) SELECT value, "
        "iif(value = 2, 1, 2), 0, 0, 0, 'car', '', 'car', iif(value = 3, 0, ?) FROM json_each('[1, 2, 3]')",
        now - 91 * day);
    // Player 1 has not saved since her claim, so the server may hold the only record of her car.
    // Player 2 saved two days after his.
    data.Run("INSERT INTO saves(account, at, level, data) VALUES(1, ?1, 1, ''), (2, ?2, 1, '')",
             now - 91 * day, now - 89 * day);
    Server::CleanAll(data, now);
    left.clear();
    for (auto row =
             data.Find("SELECT 'deal ' || id FROM deals WHERE car != '' UNION ALL SELECT 'item ' || id FROM "
                       "inbox WHERE payload != ''");
         row; row.Next())
        left += row.Text(0) + " ";
    // Gone are the car of deal 1, closed 91 days ago, and of item 1, which its owner has saved
    // since. Deal 2 is too young, item 2 has no later save, and item 3 still waits for its owner.
    EXPECT_EQ(left, "deal 2 item 2 item 3 ");
}
