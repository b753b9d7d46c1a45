// Three ways to one server.
#include "Engine/Device.h"
#include "phone_online.h"

namespace {

// The scripted server is the game's own; its reserves lead nowhere.
class Channels : public PhoneOnline {
  protected:
    // Without "vendaro_server" the phone uses the game's own server: channel 0 is the scripted
    // one, channel 1 the address 127.0.0.9. The channel and its failures are kept in Net and
    // outlive a test, so both are set back here.
    void SetUp() override {
        PhoneOnline::SetUp();
        Engine::Prefs::Delete("vendaro_server");
        Engine::Prefs::Set("server_url", server.Url());
        Engine::Prefs::Set("server_ip", "127.0.0.9");
        Net::UseChannel(0, "test");
        Net::ChannelAnswered();
    }
    static LinkServer::Reply Lost(const LinkServer::Request&) { return {.fate = LinkServer::Reply::Lost}; }
    void TearDown() override {
        Engine::Prefs::Delete("server_url");
        Engine::Prefs::Delete("server_ip");
        PhoneOnline::TearDown();
    }
};

}  // namespace

TEST_F(Channels, TheNextOneIsTriedWhenOneFailsAndTheFirstIsTakenAgainWhenItAnswers) {
    LogIn();
    driver.Wait(0.1);
    EXPECT_EQ(Net::ServerName(), "Москва-1");
    // All routes are lost now. One failure leaves the channel as it is, and the second moves on to
    // the reserve and stores its number in the preferences.
    server.routes["*"] = Lost;
    Ask("/api/x");
    EXPECT_EQ(Net::Channel(), 0);
    Ask("/api/x");
    EXPECT_EQ(Net::Channel(), 1);
    EXPECT_EQ(Net::Url(), "https://127.0.0.9");
    EXPECT_EQ(Net::ServerName(), "Москва-1 (резерв по IP)");
    EXPECT_EQ(Engine::Prefs::Number("vendaro_channel"), 1);
    // Only the status route answers again while the others stay lost. The way back must therefore
    // come from the phone's own look at the first channel, not from a request of the game.
    server.routes["/api/status"] = [](auto&) { return LinkServer::Reply{}; };
    ASSERT_TRUE(driver.WaitFor([] { return Net::Channel() == 0; }, 130));
}

TEST_F(Channels, ALoginDoesNotWaitForASecondFailure) {
    server.routes["/api/auth/guest"] = Lost;
    std::string way;
    // One lost login is enough to change the channel, where ordinary requests need two failures.
    Net::Login();
    ASSERT_TRUE(driver.WaitFor([] { return !Net::Busy; }));
    EXPECT_EQ(Net::Channel(), 1);
}

TEST_F(Channels, AnAddressIsMadeSafe) {
    const bool development = Engine::Device::DevelopmentBuild();
    // This flag belongs to the whole process, so it is put back once Resolve has been checked.
    Engine::Device::SetDevelopmentBuild(false);  // there any address goes
    const auto own = server.Url();
    // An empty address, plain http and the reserve's bare address all turn into the game's own
    // server. Another https server stays as given.
    for (auto& [given, used] :
         std::map<std::string, std::string>{{"", own},
                                            {"http://192.168.1.5:5080", own},
                                            {"https://127.0.0.9/x", own},
                                            {"https://test.example", "https://test.example"}})
        EXPECT_EQ(Net::Resolve(given), used) << given;
    Engine::Device::SetDevelopmentBuild(development);
    for (auto& [typed, meant] :
         std::map<std::string, std::string>{{"192.168.1.5:5080", "http://192.168.1.5:5080"},
                                            {" HTTP://192.168.1.5: 5080//.\n", "http://192.168.1.5:5080"},
                                            {"https://test.example/Game/", "https://test.example/Game"},
                                            {"[fe80::1]:5080", "http://[fe80::1]:5080"},
                                            {"http://", ""},
                                            {" ", ""}})
        EXPECT_EQ(Net::CleanUrl(typed), meant) << typed;
    Engine::Prefs::Set("vendaro_server", "https://test.example");
    EXPECT_EQ(Net::ServerName(), "Тестовый сервер");
    // Once another server is chosen the reserves do not apply, so a failure leaves the channel at
    // 0.
    Net::ChannelFailed("test", true);
    EXPECT_EQ(Net::Channel(), 0);

    // Both the reserve's address and that of the scripted server are replaced, wherever they occur
    // in the text.
    EXPECT_EQ(Net::Hide("127.0.0.9 refused, 127.0.0.9 again, 127.0.0.1 too"),
              "сервер refused, сервер again, сервер too");
    EXPECT_EQ(Net::Mask("203.0.113.5"), "203.0.x.x");
    EXPECT_EQ(Net::Mask("2001:db8::1"), "IPv6");
    EXPECT_EQ(Net::Mask(""), "—");
    for (auto open :
         {"http://203.0.113.5:8080", "http://127.0.0.1:80@test.example", "http://127.test.example"})
        EXPECT_TRUE(Net::InTheOpen(open)) << open;
    EXPECT_FALSE(Net::InTheOpen("https://203.0.113.5"));
    EXPECT_FALSE(Net::InTheOpen("http://localhost:5080"));
}

TEST_F(Channels, OnlyWhoCanPassForNobodyElseIsTrusted) {
    const std::string friends = "https://test.example";
    // The answers for this machine and for plain http are the same whichever server is chosen. The
    // loop ends with `friends` chosen, and the next checks rely on that.
    for (auto& base : {std::string(), friends}) {
        Engine::Prefs::Set("vendaro_server", base);
        EXPECT_TRUE(Net::Trusted("http://localhost:5080"));
        EXPECT_FALSE(Net::Trusted("http://203.0.113.5"));
    }
    EXPECT_FALSE(Net::Trusted(friends)) << "he has another one's key, and passes all on";
    // With no key set, https alone is enough for the chosen server.
    Engine::Prefs::Set("server_key", "");
    EXPECT_TRUE(Net::Trusted(friends));

    Engine::Prefs::Set("server_key", LinkServer::PublicKey());
    Engine::Prefs::Delete("vendaro_server");
    EXPECT_TRUE(Net::Trusted("https://127.0.0.9")) << "the game's own, by its address";
    // The host only begins with the reserve's address; it is a domain name of its own.
    EXPECT_FALSE(Net::Trusted("http://127.0.0.9.example:8080"));
}
