// What a reply becomes, and what it changes in the phone.
#include "Game/Hooks.h"
#include "Net/Link/Events.h"
#include "Net/Link/SameCache.h"
#include "Net/Link/ServerClock.h"
#include "Net/Wire/WireMarket.h"
#include "phone_online.h"

namespace {

using Reply = LinkServer::Reply;
using Word = NRes::Word;

class Envelope : public PhoneOnline {
  protected:
    // Each test starts with a session. The short wait lets what follows a login settle before
    // requests are counted.
    void SetUp() override {
        PhoneOnline::SetUp();
        LogIn();
        driver.Wait(0.1);
    }
    void Answer(const std::string& path, Reply reply) {
        server.routes[path] = [reply](auto&) { return reply; };
    }
    size_t Logins() { return server.Seen("/api/auth/guest").size(); }
};

// The table below keeps a pointer into this string, so it has to outlive the tests.
const std::string Unsigned = "Ответ сервера не прошёл проверку подписи";

}  // namespace

TEST_F(Envelope, EveryFailureHasItsTextAndSaysWhoseWordItIs) {
    // `word` tells whose decision the error is: Route when the route itself refused, Nobody when
    // no usable answer came. With Nobody the caller can't know whether the deed was done. A body
    // of "null" is readable JSON but counts as empty, and the bytes 1F 8B announce gzip that does
    // not follow.
    const struct {
        Reply reply;
        const char* error;
        Word word;
    } cases[] = {
        {{R"({"ok":false,"error":"Нет"})"}, "Нет", Word::Route},
        {{.status = 503}, "Ошибка сервера (503)", Word::Nobody},
        {{.fate = Reply::Lost}, "Нет связи с сервером", Word::Nobody},
        {{.fate = Reply::Cut}, "Нет связи с сервером", Word::Nobody},
        {{"{\"ok\":tr"}, "Ошибка ответа сервера", Word::Nobody},
        {{"\x1F\x8Bno gzip"}, "Ошибка ответа сервера", Word::Nobody},
        {{std::string(100, '[') + std::string(100, ']')}, "Ошибка ответа сервера", Word::Nobody},
        {{""}, "Пустой ответ", Word::Nobody},
        {{"null"}, "Пустой ответ", Word::Nobody},
        {{.sign = false}, Unsigned.c_str(), Word::Nobody},
    };
    for (auto& c : cases) {
        Answer("/api/x", c.reply);
        auto reply = Ask("/api/x");
        EXPECT_FALSE(reply->ok);
        EXPECT_EQ(reply->error, c.error);
        EXPECT_EQ(reply->word, c.word) << c.error;
        // Some cases end the session, and lost answers add up until the server counts as gone. A
        // new login gives the next case the same start.
        LogIn();
    }
}

TEST_F(Envelope, LargeAndPackedRepliesAreReadTheSame) {
    // The text is one repeated letter, so the packed form is far shorter than what it unpacks to.
    // A piece that was lost or read twice would show in the length.
    for (int size : {10, 16384, 200000})
        for (bool packed : {false, true}) {
            Answer("/api/x", {.body = R"({"ok":false,"error":")" + std::string(size_t(size), 'a') + "\"}",
                              .packed = packed});
            EXPECT_EQ(Ask("/api/x")->error.size(), size_t(size));
        }
}

TEST_F(Envelope, TheServerCountsAsGoneAfterTwoFailuresAndIsFoundAgain) {
    int changes = 0;
    // The listener hears of the change of state, not of each failure: two lost answers make one
    // call.
    const int listener = Net::Changed.Add([&] { changes++; });
    Answer("*", {.fate = Reply::Lost});
    Ask("/api/x");
    EXPECT_TRUE(Net::Up);
    Ask("/api/x");
    EXPECT_FALSE(Net::Up);
    EXPECT_EQ(Net::NeedOnline(), "Нет связи с сервером");
    EXPECT_EQ(changes, 1);
    Answer("*", {});
    EXPECT_TRUE(driver.WaitFor([] { return Net::Up; }, 4));  // by itself
    // The listener refers to a local variable, and Net::Changed outlives the test.
    Net::Changed.Remove(listener);
}

TEST_F(Envelope, MaintenanceShowsUntilTheServerServesAgain) {
    // What follows the colon is the text for the player. The word before it is only a sign and is
    // replaced by a readable error.
    Answer("/api/x", {R"({"ok":false,"error":"maintenance:до 12:00"})"});
    auto reply = Ask("/api/x");
    EXPECT_EQ(reply->error, "На сервере технические работы");
    EXPECT_EQ(reply->word, Word::Door);
    EXPECT_TRUE(Net::Maintenance);
    EXPECT_EQ(Net::MaintenanceText, "до 12:00");
    // Support is served even during maintenance, so its good answer does not prove that the work
    // is over. One from an ordinary route does.
    Ask("/api/support/report", "POST");
    EXPECT_TRUE(Net::Maintenance);
    Ask("/api/y");
    EXPECT_FALSE(Net::Maintenance);
    // With no text after the word, or nothing after the colon, the text must be empty and not the
    // one from before.
    for (auto text : {"maintenance", "maintenance:"}) {
        Answer("/api/x", {std::string(R"({"ok":false,"error":")") + text + "\"}"});
        Ask("/api/x");
        EXPECT_EQ(Net::MaintenanceText, "");
    }
}

TEST_F(Envelope, TheGameWaitsWhileSomethingCoversIt) {
    const auto plays = [] { return Hooks::Online(); };
    ASSERT_TRUE(Soon(plays));
    for (auto word : {"maintenance", "update"}) {  // the version's reply takes the second one back
        Answer("/api/x", {std::string(R"({"ok":false,"error":")") + word + "\"}"});
        Ask("/api/x");
        EXPECT_FALSE(plays()) << word;
        Ask("/api/y");
        EXPECT_TRUE(Soon(plays)) << word;
    }
    // A summons covers the game until its release, and both take effect within Handle, so no
    // waiting is needed.
    Net::Handle({.type = "summon"});
    EXPECT_FALSE(plays());
    Net::Handle({.type = "release"});
    EXPECT_TRUE(plays());

    Answer("*", {.fate = Reply::Lost});
    // Two failures, as the first alone does not make the server count as gone.
    for (int i = 0; i < 2; i++) Ask("/api/z");
    EXPECT_FALSE(plays());
}

TEST_F(Envelope, AnEndedSessionBeginsAnewAndForgeriesDoSoOnlyOnceAMinute) {
    const auto before = Logins();
    // This refusal is believed even unsigned, and it leads to exactly one new login.
    Answer("/api/x", {.body = std::string(Sec::Refusal), .sign = false});
    EXPECT_EQ(Ask("/api/x")->error, "Сессия устарела — переподключаюсь");
    ASSERT_TRUE(driver.WaitFor([] { return Net::Ready(); }, 1));
    EXPECT_EQ(Logins(), before + 1);

    Answer("/api/x", {.sign = false});
    // More than a minute passes, so that the login above does not use up the one allowed to forged
    // answers.
    driver.Wait(61);
    const auto calm = Logins();
    // The first bad signature starts a login and the next two do not. The wait inside may run out
    // without a session, so its result is not checked. After another 61 seconds one more login is
    // allowed, hence calm + 2.
    for (int i = 0; i < 3; i++) {
        EXPECT_EQ(Ask("/api/x")->error, Unsigned);
        driver.WaitFor([] { return Net::Ready(); }, 1);
    }
    EXPECT_EQ(Logins(), calm + 1);
    driver.Wait(61);
    Ask("/api/x");
    driver.Wait(1);
    EXPECT_EQ(Logins(), calm + 2);
}

// Each answer is signed. Somebody on the way has heard another one, and gives that.
TEST_F(Envelope, NoAnswerPassesForThatToAnotherRequest) {
    // The answer is signed but not bound to the request it came for, and is treated like one with
    // a bad signature.
    Answer("/api/x", {.receipt = false});
    for (auto method : {"GET", "POST"}) {
        EXPECT_EQ(Ask("/api/x", method)->error, Unsigned) << method;
        LogIn();
    }
    // Switched off before the login, so that the session begins with a server that gives no
    // receipts at all. Only then is an answer without one accepted.
    server.receipts = false;
    LogIn();
    EXPECT_TRUE(Ask("/api/x")->ok) << "an older server's";
}

// The game's days would fly by, and with them what the player owes.
TEST_F(Envelope, NobodyOnTheWayMovesTheClock) {
    // Keeps a proxy set in the environment from getting these requests. The server is the same
    // one, reached under an address that is not a loopback one.
    setenv("no_proxy", "0.0.0.0", 1);
    ReachAt(Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));
    const auto ready = [] { return Net::Ready(); };
    // How far the phone's idea of the server's time is from the device's clock. A rejected answer
    // must leave it where it was, to within a second.
    const auto offset = [] { return ServerClock::Now() - Engine::Clock::Utc(); };
    ASSERT_TRUE(Soon(ready));
    const double before = offset(), hour = 3600, year = 365 * 24 * hour;
    const struct {
        const char* what;
        Reply reply;
        double ahead;
        bool ok;
    } cases[] = {
        {"unsigned", {.sign = false}, year, false},
        {"\"auth\", unsigned", {.body = std::string(Sec::Refusal), .sign = false}, year, false},
        {"signed, and kept for an hour", {.receipt = false}, -hour, false},
    };
    for (auto& c : cases) {
        auto reply = c.reply;
        // The server gives its time in milliseconds, while ServerClock counts in seconds.
        reply.now = std::to_string(int64_t((ServerClock::Now() + c.ahead) * 1000));
        Answer("/api/x", reply);
        EXPECT_EQ(Ask("/api/x")->ok, c.ok) << c.what;
        EXPECT_NEAR(offset(), before, 1) << c.what;
        // A rejected answer may have ended the session, and the next case needs one.
        ASSERT_TRUE(Soon(ready)) << c.what;
    }
    server.receipts = false;
    LogIn();
    // Without receipts an old answer can't be told from a new one, so the clock may go forward but
    // not back: an hour behind changes nothing, an hour ahead moves it by 3600 seconds.
    for (const double ahead : {-hour, hour}) {
        Answer("/api/x", {.now = std::to_string(int64_t((ServerClock::Now() + ahead) * 1000))});
        EXPECT_TRUE(Ask("/api/x")->ok);
        EXPECT_NEAR(offset(), before + std::max(0.0, ahead), 1) << "an older server's may have been kept";
    }
}

// A line that was used before is dialled anew by itself when an answer is lost. The server would take that for a
// replay.
TEST_F(Envelope, CallsAndLoginsGoOutOnceThoughTheirAnswerIsLost) {
    LogIn();
    for (auto path : {"/api/call/start", "/api/gcall/join", "/api/call/state", "/api/auth/login"}) {
        // This request leaves an open line behind. Only on such a line would a lost answer lead to
        // a second dialling, so without it the count of 1 would prove little.
        EXPECT_TRUE(Ask("/api/anything")->ok);
        server.routes[path] = [](auto&) { return Reply{.fate = Reply::Lost}; };
        EXPECT_EQ(Ask(path, "POST")->word, NRes::Word::Nobody) << path;
        EXPECT_EQ(server.Seen(path).size(), 1u) << path;
    }
}

TEST_F(Envelope, ALostAnswerOnAUsedLineEndsNoSession) {
    std::set<std::string> taken;  // signatures
    server.routes["/api/x"] = [&](auto& request) {
        // The initialisers run from left to right, so `lost` is read before the signature goes
        // into the set. The first request is lost, a new signature is served, and a repeated one
        // is refused as a replay, which would end the session.
        const bool lost = taken.empty(), isNew = taken.insert(request.Header("x-sig")).second;
        return lost    ? Reply{.fate = Reply::Lost}
               : isNew ? Reply{}
                       : Reply{.body = std::string(Sec::Refusal), .sign = false};
    };
    const auto before = Logins();
    EXPECT_TRUE(Ask("/api/anything")->ok);
    // A GET may be repeated, but it has to be signed anew: the same signature would meet the
    // refusal.
    EXPECT_TRUE(Ask("/api/x")->ok);
    // With the set empty the next request is lost again. It is a POST, which is not repeated, so
    // its caller gets Nobody.
    taken.clear();
    EXPECT_EQ(Ask("/api/x", "POST")->word, Word::Nobody) << "it may have been done";
    driver.Wait(1);
    EXPECT_TRUE(Net::Ready());
    EXPECT_EQ(Logins(), before);
}

TEST_F(Envelope, TheSameQuestionAtTheSameTimeIsAskedOnce) {
    std::vector<Net::Reply<NRes>> replies;
    // All three are asked before any answer can be handled, so they share one request and one
    // reply object. Nothing is kept afterwards: the next Ask goes to the server again.
    for (int i = 0; i < 3; i++) Net::Get<NRes>("/api/x", [&](auto r) { replies.push_back(r); });
    ASSERT_TRUE(driver.WaitFor([&] { return replies.size() == 3; }));
    EXPECT_EQ(server.Seen("/api/x").size(), 1u);
    EXPECT_EQ(replies[0], replies[2]);
    Ask("/api/x");
    EXPECT_EQ(server.Seen("/api/x").size(), 2u);

    // The path is the same but the token differs, so the two requests must not be joined. With the
    // two from before that makes 4.
    for (auto token : {"of Anna", "of Boris"}) {  // one of them may not see what the other gets
        Net::SetToken(token);
        Net::Get<NRes>("/api/x", [](auto) {});
    }
    EXPECT_TRUE(driver.WaitFor([&] { return server.Seen("/api/x").size() == 4; }));
}

TEST_F(Envelope, TheFirstQuestionOfANewLinkIsAnswered) {
    // With the runner gone, the next request has to bring up a new one and must not be lost on the
    // way.
    NetRunner::I->object().Destroy();
    driver.Wait(0.1);
    EXPECT_TRUE(Ask("/api/x")->ok);
}

TEST_F(Envelope, AnUnchangedListComesBackAsTheSameReply) {
    Net::Reply<NListingsRes> shown, last;
    auto load = [&] {
        last = nullptr;
        Net::Get<NListingsRes>("/api/market?page=1", [&](auto r) { last = r; });
        EXPECT_TRUE(driver.WaitFor([&] { return last != nullptr; }));
        // Fresh compares the new reply with the one shown and puts it in its place. It is true
        // when the page has something new to draw.
        return Net::Fresh(shown, last);
    };
    Answer("/api/market", {R"({"ok":true,"listings":[{"id":1}]})"});
    EXPECT_TRUE(load());
    EXPECT_FALSE(load());
    EXPECT_EQ(shown->listings.size(), 1u);
    Answer("/api/market", {R"({"ok":true,"listings":[]})"});
    EXPECT_TRUE(load());
    EXPECT_FALSE(load());
    // Failures are not recognised as the same reply, so each counts as fresh, even with an equal
    // body.
    Answer("/api/market", {R"({"ok":false,"error":"Нет"})"});
    EXPECT_TRUE(load());
    EXPECT_TRUE(load());
}

TEST(BodyHash, CountsSixteenBitUnits) {
    EXPECT_EQ(Net::Fnv(""), 14695981039346656037u);
    EXPECT_EQ(Net::Fnv("a"), 0xAF63DC4C8601EC8Cu);
    // The same hash computed over UTF-16: exclusive or first, then the multiplication, which wraps
    // at 64 bits. The sample has 8 units but 16 bytes in UTF-8 and 7 characters, since the emoji
    // takes two units. Hashing bytes or characters would thus give another number, while plain
    // ASCII would not show the difference.
    auto byUnits = [](std::u16string_view units) {
        uint64_t h = 14695981039346656037u;
        for (char16_t unit : units) h = (h ^ unit) * 1099511628211u;
        return h;
    };
    EXPECT_EQ(Net::Fnv("Руль €😀"), byUnits(u"Руль €😀"));
}
