// Signatures and the server's clock: what both sides must compute alike.
#include "Net/Link/Sec.h"

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Net/Link/ServerClock.h"
#include "phone/engine_once.h"

// Both sides sign this text, so one differing character would refuse an honest request. The method
// is put in capitals, the path is decoded but keeps its plus, the query is sorted by key, the
// values of a repeated key are joined with a comma, and empty pieces between ampersands vanish:
// b=2&a=1&a=3&&c becomes a=1,3&b=2&c=.
TEST(Signature, HasOneFormWhateverTheQueryLooksLike) {
    const std::string nothing = "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855";
    EXPECT_EQ(Sec::Canon("get", "/api/a+b%20c?b=2&a=1&a=3&&c", 5, 1, ""),
              "GET\n/api/a+b c\na=1,3&b=2&c=\n5\n1\n" + nothing);
    // In a query a bare plus is a space and %2B is a plus. The plus must therefore be replaced
    // before the percent codes are decoded, or both would end as spaces.
    EXPECT_EQ(Sec::Canon("GET", "/api/x?q=a%2Bb+c", 5, 1, ""), "GET\n/api/x\nq=a+b c\n5\n1\n" + nothing);
    // Without a query its line stays, empty, so the later fields keep their places.
    EXPECT_EQ(Sec::Canon("GET", "/api/x", 5, 1, ""), "GET\n/api/x\n\n5\n1\n" + nothing);
    std::string sig, ek;
    EXPECT_TRUE(Sec::SelfTest(sig, ek)) << sig;
}

// A wrong signature is refused even where none is demanded, while a missing one passes only there.
// The fixed refusal passes with any signature, and without keys there is nothing to check against.
// Spaces around a signature and the case of its letters do not matter.
TEST(Signature, OfAReplyMustFitOneOfTheSessionsAround) {
    const std::string own(32, 'k'), other(32, 'o'), body = R"({"ok":true})";
    // The signature covers the "17" as well as the body: the rows with "18" and with one more
    // space at the end of the body must both fail.
    const auto sig = Sec::SignAnswer(own, "17", body);
    const struct {
        Sec::Keys keys;
        std::string now, body, sig;
        bool must, accepted;
    } cases[] = {
        {{}, "", body, "", true, true},  // an unsigned session
        {{own}, "17", body, " " + Engine::Strings::Upper(sig) + " ", true, true},
        {{other, own}, "17", body, sig, true, true},
        {{other}, "17", body, sig, true, false},
        {{own}, "18", body, sig, false, false},
        {{own}, "17", body + " ", sig, false, false},
        {{own}, "17", body, "", false, true},
        {{own}, "17", body, "", true, false},
        {{own}, "17", std::string(Sec::Refusal), "", true, true},
        {{own}, "17", std::string(Sec::Refusal), "00", true, true},
    };
    for (auto& c : cases)
        EXPECT_EQ(Sec::Answer(c.keys, c.now, c.body, c.sig, c.must), c.accepted) << c.sig << c.must;
}

TEST(ServerKey, HasOneFormHoweverItsLinesAreBroken) {
    // 256 bytes make 344 characters of Base64, so the 340 tried below are a key cut short.
    const auto key = Engine::Crypto::Base64(std::string(256, 'k'));
    auto wrapped = "\n" + key + "\r\n";
    // The breaks go in from the back, so an insertion does not shift the places that are still to
    // come.
    for (size_t line : {230, 154, 77}) wrapped.insert(line, "\r\n");
    EXPECT_EQ(Sec::ServerKeyIn(key), key);
    EXPECT_EQ(Sec::ServerKeyIn(wrapped), key);
    EXPECT_EQ(Sec::ServerKeyIn("\uFEFF" + key), key);
    // What is not exactly one key gives nothing at all: an empty text, a short key, two keys in a
    // row, or a key with words before it.
    for (auto& no : {std::string(), key.substr(0, 340), key + key, "key: " + key})
        EXPECT_EQ(Sec::ServerKeyIn(no), "") << no;
}

TEST(ServerClock, FollowsTheServerAndNotTheDevice) {
    const double device = Engine::Clock::Utc();
    // A kept offset is used from the start, before any answer comes. What is not a finite number
    // counts as 0, and the last row leaves the clock level with the device for the steps below.
    for (auto& [kept, offset] :
         {std::pair{"3.25", 3.25}, {"-7200.5", -7200.5}, {"inf", 0.0}, {"soon", 0.0}}) {
        Engine::Prefs::Set("clk_off", kept);
        ServerClock::Init();
        EXPECT_NEAR(ServerClock::Now() - device, offset, 0.01) << kept;
    }
    std::vector<double> jumps;
    const int listener = ServerClock::Jumped.Add([&](double by) { jumps.push_back(by); });
    const double server = device + 1000;
    auto ms = [&](double seconds) { return std::to_string(int64_t((server + seconds) * 1000)); };
    // The error is measured against the server's true time, which runs 1000 seconds ahead of the
    // device.
    auto off = [&] { return ServerClock::Now() - server; };

    ServerClock::FromHeaders(ms(0), "", 31);  // took too long to say anything
    // A time that lies decades in the past is refused, and so is a date that cannot be read; the
    // clock stays unsynced.
    ServerClock::FromHeaders("1000000000000", "", 0.2);
    ServerClock::FromHeaders("", "soon", 0.2);
    EXPECT_FALSE(ServerClock::Synced());
    ServerClock::FromHeaders(ms(0), "", 0.2);
    EXPECT_TRUE(ServerClock::Synced());
    // Half of the 0.2 seconds on the way is added to the time in the header.
    EXPECT_NEAR(off(), 0.1, 0.01);
    // This would move the clock by 1.05 seconds and is left alone; the next one would move it by
    // 1.2 and is taken.
    ServerClock::FromHeaders(ms(1.05), "", 0.2);  // noise
    EXPECT_NEAR(off(), 0.1, 0.01);
    ServerClock::FromHeaders(ms(1.2), "", 0.2);
    EXPECT_NEAR(off(), 1.3, 0.01);
    // The correction from 0.1 to 1.3 was too small to be announced. The one jump is the first
    // sync: 1000 seconds and half of the way.
    ASSERT_EQ(jumps.size(), 1u);
    EXPECT_NEAR(jumps[0], 1000.1, 0.01);
    ServerClock::FromHeaders(ms(100), "", 10);  // half of at most 4 seconds
    EXPECT_NEAR(off(), 102, 0.01);
    EXPECT_EQ(jumps.size(), 2u);
    // The estimate is 92, but an answer 20 seconds on its way fits a server anywhere from 90 to
    // 110, and the 102 that is held lies within.
    ServerClock::FromHeaders(ms(90), "", 20);  // it may have been on its way for long
    EXPECT_NEAR(off(), 102, 0.01);
    ServerClock::FromHeaders(ms(80), "", 20);  // but not for so long
    // Now the range is 80 to 100, and 102 is outside it, so the estimate of 80 + 2 wins.
    EXPECT_NEAR(off(), 82, 0.01);
    ServerClock::FromHeaders(ms(80.5), "", 0.2);
    EXPECT_NEAR(off(), 80.6, 0.01);
    // The offset is kept against the device: 1000 + 80.6.
    EXPECT_NEAR(Engine::Strings::ToDouble(Engine::Prefs::Text("clk_off")).value_or(0), 1080.6, 0.1);

    ServerClock::Init();
    ServerClock::FromHeaders("", "Sun, 06 Nov 2033 08:49:37 GMT", 0);
    // A date header counts whole seconds, so half a second is added as the middle of what it may
    // mean.
    EXPECT_NEAR(ServerClock::Now(), 2014879777.5, 0.01);
    // The kept offset goes before Init, so that the clock returns to the device's time for later
    // tests; the listener goes because it refers to a local vector.
    Engine::Prefs::Delete("clk_off");
    ServerClock::Init();
    ServerClock::Jumped.Remove(listener);
}
