// PhoneOnline: a registered player and a scripted server (link_server.h), without a screen.
#pragma once
#include "Net/Link/Channels.h"
#include "connected_phone.h"
#include "link_server.h"

class PhoneOnline : public ConnectedPhone {
  protected:
    void SetUp() override {
        Connect(server.Url(), LinkServer::PublicKey(), [](GameState& s) {
            s.notes.clear();
            s.notify138 = true;
            s.account = 10000;
        });
        Net::Init();
    }
    void LogIn() {
        Net::Login();
        ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    }
    // What a request comes to, by its route.
    Net::Reply<NRes> Ask(const std::string& path, const char* method = "GET") {
        Net::Reply<NRes> answer;
        auto request = Net::MakeRequest<NRes>(method, path, Net::Callback<NRes>([&](auto r) { answer = r; }));
        Net::Send(request);
        EXPECT_TRUE(Soon([&] { return answer != nullptr; }));
        return answer;
    }

    LinkServer server;
};
