// Live events: what happens on the server is on the phone at once, and a lost connection comes back by
// itself.
#include <list>

#include "Net/Link/Events.h"
#include "Net/Link/Line.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Wire/WirePlayers.h"
#include "fake_phone.h"
#include "fault_proxy.h"
#include "link/connected_phone.h"
#include "soon.h"

namespace {

struct Burst {
    int32_t count = 0;
    FIELDS(count)
};

// Says to the phone that asks what it wants to hear.
void AddEcho(Server::Routes& routes) {
    routes.Post<Burst, NRes>("/api/test/push", [](Server::Call& call, const Burst& burst, NRes&) {
        for (int i = 0; i < burst.count; i++) {
            NEvt e;
            e.type = "echo";
            e.refId = i;
            call.Push(call.me, e);
        }
    });
    routes.Post<NEmpty, NRes>("/api/test/hang-up", [](Server::Call& call, const NEmpty&, NRes&) {
        call.server.Disconnect(call.me);
    });
}

class Live : public ConnectedPhone {
  protected:
    void SetUp() override {
        Connect("http://127.0.0.1:" + way.Port(), server.PublicKey(), [](GameState&) {});
        heard.clear();
        static const bool listens = [] {  // for good
            for (auto type : {"_up", "_down", "echo"})
                Net::On(type, [](const NEvt& e) { heard.push_back(e); });
            return true;
        }();
        ASSERT_TRUE(listens);
        Net::Init();
    }
    // Sockets live in real time.
    bool Soon(const std::function<bool()>& condition) {
        for (int i = 0; i < 60'000 && !condition(); i++) {
            driver.Wait(0);
            usleep(1000);
        }
        return condition();
    }
    static int Count(const std::string& type) { return int(std::ranges::count(heard, type, &NEvt::type)); }

    RunningServer server{0, AddEcho};
    FaultProxy way{server.Port()};
    static inline std::vector<NEvt> heard;
};

}  // namespace

TEST_F(Live, EventsArriveInOrderAndTheLineComesBack) {
    ASSERT_TRUE(Soon([] { return Net::Realtime() && Count("_up") == 1; }));
    Net::Post<NRes>("/api/test/push", Burst{25});
    usleep(300'000);  // time enough for all to arrive between two frames
    driver.Wait(0);
    EXPECT_LE(Count("echo"), 20);  // the rest has to wait for the next frame
    ASSERT_TRUE(Soon([] { return Count("echo") == 25; }));
    for (int i = 0; i < 25; i++) EXPECT_EQ(heard[size_t(i) + 1].refId, i);

    Net::StartWs();  // as after a change of the channel: nobody has lost a line
    ASSERT_TRUE(Soon([] { return Count("_up") == 2; }));
    EXPECT_EQ(Count("_down"), 0);

    way.LoseAnswersTo("GET /ws");
    Net::Post<NRes>("/api/test/hang-up", NEmpty());
    ASSERT_TRUE(Soon([] { return Count("_down") == 1; }));
    EXPECT_FALSE(Net::Realtime());
    way.LoseAnswersTo("");
    ASSERT_TRUE(Soon([] { return Count("_up") == 3; }));
    Net::StopWs();
    driver.Wait(0.1);
    EXPECT_EQ(Count("_down"), 1);
}

// Some networks break each line soon, and some swallow what it brings.
TEST_F(Live, ALineIsReliedOnWhenItHasLasted) {
    ASSERT_TRUE(Soon([] { return Count("_up") == 1; }));
    driver.Wait(40);  // one that brings nothing may not have been given up yet
    EXPECT_FALSE(Net::Reliable());
    driver.Wait(10);
    EXPECT_TRUE(Net::Reliable());
    EXPECT_FALSE(Net::MayHaveMissed());
    way.LoseAnswersTo("GET /ws");
    way.CutLiveLines();
    ASSERT_TRUE(Soon([] { return Count("_down") == 1; }));
    driver.Wait(60);  // a long tunnel
    way.LoseAnswersTo("");
    ASSERT_TRUE(Soon([] { return Count("_up") == 2; }));
    EXPECT_FALSE(Net::Reliable());
    EXPECT_TRUE(Net::MayHaveMissed());
}

TEST_F(Live, AfterTheMachineHasSleptNoOldConnectionIsTrusted) {
    ASSERT_TRUE(Soon([] { return Net::Realtime() && Count("_up") == 1; }));
    driver.live = true;  // it doesn't stand still until an answer is there
    way.FallSilent();
    Net::Reply<NStatusRes> cutOff, later;
    Net::Get<NStatusRes>("/api/status?now", [&](auto reply) { cutOff = reply; });
    driver.Wait(0.1);
    EXPECT_FALSE(cutOff);

    Engine::Clock::Sleep(60);
    way.Awake();
    driver.Wait(0);
    Net::Get<NStatusRes>("/api/status?later", [&](auto reply) { later = reply; });
    ASSERT_TRUE(Soon([&] { return cutOff && later && Count("_up") == 2; }));
    EXPECT_TRUE(cutOff->ok) << cutOff->error;
    EXPECT_TRUE(later->ok) << later->error;
    EXPECT_EQ(Count("_down"), 0) << "it was not the old line that noticed";
}

// A server that is back would else meet all its phones in the same moment.
TEST(Lines, TryAgainOneAfterAnother) {
    constexpr int many = 50;
    std::atomic<int> tries = 0;
    TinyServer closed([&](Connection&) { tries++; });
    std::list<Net::Line> lines;
    for (int i = 0; i < many; i++)  // so far apart that a busy machine makes no difference
        lines.emplace_back(Net::SocketPlace(closed.At(""), "/ws"),
                           Net::LineHooks{.retryFrom = 0, .retryTo = 100});
    ASSERT_TRUE(Soon([&] { return tries > many; }));
    sleep(1);  // so long that all of them could have tried
    EXPECT_LT(tries, 2 * many) << "all at once";
}
