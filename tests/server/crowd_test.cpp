// Connections: nobody keeps others out by holding many, or by saying nothing.
#include <list>

#include "Net/Wire/WireSupport.h"
#include "fake_phone.h"
#include "soon.h"
#include "stranger.h"

// Real time passes here: the server's patience is ten seconds.
TEST(Crowd, WhoSaysNothingHasToLeave) {
    RunningServer server;
    const std::string status = "GET /api/status HTTP/1.1\r\nHost: x\r\n\r\n";
    // One sends nothing, one stops within the request line, one completes its request, and one
    // completes a request and then stalls in the body of the next.
    const Stranger silent(server.Port()), slow(server.Port()), served(server.Port()), dawdler(server.Port());
    slow.Say("GET /api/st");
    for (auto* phone : {&served, &dawdler}) {
        phone->Say(status);
        EXPECT_TRUE(phone->Hear(5).starts_with("HTTP/1.1 200"));
    }
    // Promises 1000 bytes and sends one. The good request before it must not buy this line more
    // patience.
    dawdler.Say("POST /api/auth/guest HTTP/1.1\r\nContent-Length: 1000\r\n\r\n{");
    // Hear gives an empty string once the server has closed the line, and "…" when the line is
    // open but quiet for that long.
    for (auto* phone : {&silent, &slow, &dawdler}) EXPECT_EQ(phone->Hear(20), "");
    EXPECT_EQ(served.Hear(0.5), "…");  // a phone may rest between two requests
    served.Say(status);
    EXPECT_TRUE(served.Hear(5).starts_with("HTTP/1.1 200"));
}

// Real time passes here, too: more than the server waits for each piece.
TEST(Crowd, WhoeverIsAtItMayTakeHisTime) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    const std::string photo(16 << 20, 'x');  // more than the system takes at once
    server.Data().Run("INSERT INTO photos VALUES(?, ?)", anna.id, photo);
    const Stranger speaks(server.Port()), listens(server.Port());
    listens.Say("GET /api/photo/" + std::to_string(anna.id) + " HTTP/1.1\r\nX-Version: 1.0\r\n\r\n");
    // The body is the 13 blanks sent below, one a second. Together they take longer than ten
    // seconds, while each gap stays near one second.
    speaks.Say("POST /api/auth/guest HTTP/1.1\r\nContent-Length: 13\r\n\r\n");
    size_t heard = 0;
    // Tells whether to go on: false once the line is closed or enough has come. A "…" means only a
    // pause, so it is not counted, yet reading continues.
    const auto hear = [&] {
        const auto more = listens.Hear(5);
        if (more != "…") heard += more.size();
        return !more.empty() && heard < photo.size();
    };
    // At most 20 pieces are read between two sleeps, so the reader is slow but never stops for
    // long. The whole takes over a minute.
    for (int second = 0; second < 65; second++, sleep(1)) {
        if (second < 13) speaks.Say(" ");
        for (int i = 0; i < 20; i++) hear();
    }
    EXPECT_TRUE(speaks.Hear(5).starts_with("HTTP/1.1 200"));
    while (hear()) {
    }
    // Not an exact match, because the bytes of the response headers are counted too.
    EXPECT_GE(heard, photo.size());
}

TEST(Crowd, OneHouseCannotFillTheServer) {
    const auto house = Stranger::OwnAddress();
    if (house.empty()) GTEST_SKIP() << "this machine has no network";
    RunningServer server;
    // A list builds each connection in place and never moves it while growing.
    std::list<Stranger> crowd;
    for (int i = 0; i < 300; i++) crowd.emplace_back(server.Port(), house);
    const Stranger oneMore(server.Port(), house);
    // The 301st line from one address is closed, while the 300th, asked next, is still open. So
    // the limit falls exactly between them.
    EXPECT_EQ(oneMore.Hear(5), "");
    EXPECT_EQ(crowd.back().Hear(0), "…");
    FakePhone anna(server, "Анна");  // from another one
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
    // The server learns of the closed lines in its own time, so a new connection is tried again
    // and again until one is left open.
    crowd.clear();
    EXPECT_TRUE(Soon([&] { return !Stranger(server.Port(), house).Hear(0.2).empty(); }))
        << "the server has seen them all leave";
}

// Each takes the server a millisecond, in which it serves nobody else.
TEST(Crowd, NobodyHasKeysReadWithoutEnd) {
    const auto house = Stranger::OwnAddress();
    if (house.empty()) GTEST_SKIP() << "this machine has no network";
    RunningServer server;
    // One valid key is enough for the whole test: it is sent again with each request, and the
    // server has to decrypt it each time.
    const auto key =
        Engine::Crypto::RsaOaep(Engine::Crypto::RandomBytes(32), server.PublicKey(), "AQAB").value();
    const auto login = R"({"ek":")" + Engine::Crypto::Base64(key) + "\"}";
    const Stranger line(server.Port(), house);
    auto signedAnswer = [&] {  // only who has read the key can do that
        line.Post("/api/auth/guest", login);
        return line.Hear(5).find("X-Rsig") != std::string::npos;
    };
    ASSERT_TRUE(signedAnswer());
    // Starts at 1 for the answer asserted above. The loop ends at the first answer without a
    // signature; 5000 is merely where the test gives up.
    int read = 1;
    while (read < 5000 && signedAnswer()) read++;
    EXPECT_LT(read, 5000);
}

TEST(Crowd, APhoneHasOneLiveLine) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    const Stranger first(server.Port()), second(server.Port());
    // The handshake is written by hand so that two separate lines can carry the same token.
    const auto open = "GET /ws?token=" + anna.Token() +
                      " HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
                      "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n";
    for (auto* line : {&first, &second}) {
        line->Say(open);
        EXPECT_TRUE(line->Hear(5).starts_with("HTTP/1.1 101"));
    }
    // The newer line wins: opening the second closes the first, and Anna still counts as one
    // player online.
    EXPECT_EQ(first.Hear(5), "");
    EXPECT_EQ(anna.Get<NStatusRes>("/api/status").online, 1);
}
