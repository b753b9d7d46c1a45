// How the phone gets online, and what keeps it out.
#include "Game/Hooks.h"
#include "Net/Link/ServerClock.h"
#include "phone_online.h"

using Login = PhoneOnline;
using Reply = LinkServer::Reply;

// Watches the login from both ends: what Net reports through Ready, Me and LastError, and what the
// LinkServer has received. The first test follows an undisturbed login, in which the phone asks
// for the version and then logs in unprompted. Others lose the login's answer or sign it wrongly,
// then put LogIn back as the route and wait for the phone to get in by its own retries.
TEST_F(Login, APlayerIsLoggedInByHimselfAndEverythingIsSignedFromThenOn) {
    driver.Wait(0.1);
    EXPECT_EQ(server.Seen("/api/version").size(), 1u);
    EXPECT_FALSE(Hooks::HasProfile());
    ASSERT_TRUE(driver.WaitFor([] { return Net::Ready(); }, 4));
    EXPECT_TRUE(Hooks::Online());
    EXPECT_EQ(Net::Me->id, 12);
    EXPECT_EQ(Game::S->notes[0]->text, "Ваш номер +7 900 123-45-67 привязан к счёту Zorozozo");

    // No session exists yet, so both headers must be empty; joined, they are checked at once.
    auto login = server.Seen("/api/auth/guest").at(0);
    EXPECT_EQ(login.Header("x-token") + login.Header("x-sig"), "");
    EXPECT_NE(login.body.find(R"("nick":"Максим Орлов")"), login.body.npos);

    // Sent with b first and a escaped, but signed as "a=я&b=2", sorted and decoded. Both sides
    // have to build the same text, or the signatures differ.
    Ask("/api/clubs?b=2&a=%D1%8F");
    Ask("/api/me/terms", "POST");
    auto asked = server.Seen("/api/clubs").at(0);
    EXPECT_EQ(asked.Header("x-token"), "T1");
    auto sig = Engine::Strings::Split(asked.Header("x-sig"), ".");
    ASSERT_EQ(sig.size(), 5u);
    auto number = [](const std::string& text) { return *Engine::Strings::ToInt(text); };
    EXPECT_EQ(asked.Header("x-sig"), Sec::Sign(server.key, Sec::Kid(server.key), "GET", "/api/clubs?a=я&b=2",
                                               number(sig[2]), number(sig[3]), ""));
    // Part 3 of the five must grow from one request to the next, so that two signatures never rest
    // on the same input.
    auto next = Engine::Strings::Split(server.Seen("/api/me/terms").at(0).Header("x-sig"), ".");
    EXPECT_GT(number(next[3]), number(sig[3]));  // nothing is signed twice alike
}

TEST_F(Login, ALateAnswerToTheLastSessionKeepsNobodyOut) {
    LogIn();
    server.routes["/api/auth/guest"] = [](auto&) { return Reply{.fate = Reply::Lost}; };
    // The order matters: /api/me is asked in the old session, which Reconnect then drops. Its
    // answer comes late and must not set Me while the new login gets none.
    Net::RefreshMe();
    Net::Reconnect();
    driver.Wait(5);
    EXPECT_FALSE(Net::Me);
    server.routes["/api/auth/guest"] = [this](auto& r) { return server.LogIn(r); };
    EXPECT_TRUE(driver.WaitFor([] { return Net::Ready(); }, 30));
}

// Where others can read the line, and write on it
class OpenLogin : public Login {
  protected:
    void SetUp() override {
        Login::SetUp();
        setenv("no_proxy", "0.0.0.0", 1);
        ReachAt(Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));  // not this machine for sure
    }
};

TEST_F(OpenLogin, NobodyOnTheWayReadsThePhonesId) {
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    const auto sent = server.Seen("/api/auth/guest").at(0).body;
    EXPECT_EQ(sent.find(Net::DeviceId()), sent.npos);
    EXPECT_EQ(sent.find("Орлов"), sent.npos);
    // The id must be in the opened letter, or its absence from the sealed one would prove nothing.
    EXPECT_NE(server.login.find(Net::DeviceId()), sent.npos);
}

// A login's answer is the first that the server has signed.
TEST_F(OpenLogin, BeforeItOnlyWhoHasNoGameYetBelievesAnyTime) {
    const double year = 365 * 24 * 3600;
    const auto offset = [] { return ServerClock::Now() - Engine::Clock::Utc(); };
    // With every login lost, the unsigned version reply, a year ahead, is the only word on the
    // time.
    server.routes["/api/auth/guest"] = [](auto&) { return Reply{.fate = Reply::Lost}; };
    server.routes["/api/version"] = [=](auto&) {
        return Reply{.sign = false, .now = std::to_string(int64_t((Engine::Clock::Utc() + year) * 1000))};
    };
    Net::Reconnect();  // the first login may have been answered already
    // The player with a game comes first. Had the year been believed already, his offset could not
    // be checked against 0.
    for (const bool plays : {true, false}) {
        Game::S->registered = plays;
        Ask("/api/version");
        EXPECT_NEAR(offset(), plays ? 0 : year, 5);
    }
    Game::S->registered = true;
    server.routes["/api/auth/guest"] = [this](auto& r) { return server.LogIn(r); };
    EXPECT_TRUE(driver.WaitFor([] { return Net::Ready(); }, 60));
    // The signed login puts the clock right again, even after a year's error was taken in.
    EXPECT_NEAR(offset(), 0, 5);
}

// He would answer all that follows, too, and hand the phone another game.
TEST_F(OpenLogin, NobodyOnTheWayLetsThePlayerIn) {
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    // Copied, because LogIn overwrites server.key with what each new login brings.
    const auto before = server.key;
    // The empty signer sends no signature at all; the other signs with the key of the session
    // before.
    for (const auto& signer : {std::string(), before}) {  // an older answer is signed, too
        server.routes["/api/auth/guest"] = [this, signer](auto& r) {
            auto reply = server.LogIn(r);
            reply.sign = !signer.empty();
            reply.key = signer;
            return reply;
        };
        // Emptied first, so that the wait below ends with this round's error and not with the one
        // left from the last.
        Net::LastError.clear();
        Net::Reconnect();
        ASSERT_TRUE(Soon([] { return !Net::LastError.empty(); }));
        EXPECT_TRUE(Net::LastError.starts_with("Сервер вас не понял")) << Net::LastError;
        EXPECT_FALSE(Net::Me);
    }
    server.routes["/api/auth/guest"] = [this](auto& r) { return server.LogIn(r); };
    EXPECT_TRUE(driver.WaitFor([] { return Net::Ready(); }, 30)) << "when he has gone";
}

TEST_F(OpenLogin, AServerWithoutAKeyIsPlayedOnAllTheSame) {
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    Engine::Prefs::Set("server_key", "");
    Net::Reconnect();
    EXPECT_TRUE(Soon([] { return Net::Ready(); }));
}
