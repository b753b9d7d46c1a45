// Broken requests of every kind: each is answered, none breaks the server.
#include <arpa/inet.h>
#include <sys/socket.h>

#include "Engine/Random.h"
#include "fake_phone.h"

namespace {

// A few letters changed, cut out or doubled.
std::string Spoil(std::string text, Engine::Random& chance) {
    static const std::string letters = "\"{}[]:,0129-e.\\ntfu\x01\xd0\xff";
    for (int32_t i = chance.Next(4); i >= 0 && !text.empty(); i--) {
        const auto at = static_cast<size_t>(chance.Next(static_cast<int32_t>(text.size())));
        switch (chance.Next(3)) {
            case 0:
                text[at] = letters[static_cast<size_t>(chance.Next(static_cast<int32_t>(letters.size())))];
                break;
            case 1:
                text.erase(at, static_cast<size_t>(chance.Range(1, 9)));
                break;
            default:
                text.insert(at, text.substr(at / 2, 20));
        }
    }
    return text;
}

}  // namespace

TEST(Fuzz, EveryRouteSurvivesBrokenBodies) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    boris.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Привет"});
    const std::pair<const char*, const char*> requests[] = {
        {"/api/me/snapshot",
         R"({"level":20,"netWorth":5,"docs":"{}","garage":"{\"cars\":[{\"model\":1}]}"})"},
        {"/api/me/events", R"({"events":[{"time":1,"amount":-5,"text":"Покупка"}]})"},
        {"/api/event", R"({"kind":"buy","amount":1})"},
        {"/api/me/nick", R"({"first":"Анна","last":"Орлова","middle":"","mid":true})"},
        {"/api/inbox/claim", R"({"ids":[1,2],"retry":[3]})"},
        {"/api/sim/issue", R"({"op":"DER Ozover","id":0})"},
        {"/api/sim/primary", R"({"op":"","id":1})"},
        {"/api/transfer", R"({"phone":"79001234567","comment":"Привет","amount":100,"to":2})"},
        {"/api/chat", R"({"channel":"dm:1:2","text":"Привет","replyTo":1,"lid":"0123456789abcdef"})"},
        {"/api/chat/react", R"({"id":1,"text":"👍"})"},
        {"/api/chat/edit", R"({"id":1,"text":"Иначе"})"},
        {"/api/chat/clear", R"({"channel":"dm:1:2"})"},
        {"/api/chat/report", R"({"channel":"global","reason":"Спам","player":2,"msg":1})"},
        {"/api/social", R"({"action":"add","player":2,"on":true})"},
        {"/api/support/report", R"({"deviceId":"0123456789","text":"Не заходит","diag":"a","logs":"b\nc"})"},
        {"/api/ops/check", R"({"ops":["0123456789abcdef0123"]})"},
    };
    Engine::Random chance(11);
    for (int round = 0; round < 60; round++)
        for (auto& [path, body] : requests) {
            const auto spoilt = Spoil(body, chance);
            auto call = anna.Send("POST", path, spoilt, {{"X-Op", FakePhone::NewOp()}, {"X-Paid", "500"}});
            ASSERT_EQ(call->Status(), 200) << path << " " << spoilt;
            ASSERT_TRUE(Engine::Json::Read<NRes>(call->Body())) << path << " " << spoilt;
        }
    EXPECT_TRUE(boris.Get<NMeRes>("/api/me").ok);
}

TEST(Fuzz, GarbageOnTheLineHurtsNobody) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    const std::string request =
        "GET /ws?token=1 HTTP/1.1\r\nHost: a\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
        "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n"
        "Content-Length: 5\r\n\r\nabcde";
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(server.Port()));
    Engine::Random chance(12);
    for (int i = 0; i < 500; i++) {
        const int line = socket(AF_INET, SOCK_STREAM, 0);
        ASSERT_EQ(connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        const auto bytes = Spoil(request, chance);
        send(line, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        close(line);
    }
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
}
