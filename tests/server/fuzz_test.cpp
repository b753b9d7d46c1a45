// Broken requests of every kind: each is answered, none breaks the server.
#include <arpa/inet.h>
#include <sys/socket.h>

#include "fake_phone.h"
#include "spoil.h"

TEST(Fuzz, EveryRouteSurvivesBrokenBodies) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    boris.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Привет"});
    server.Data().Script(
        "INSERT INTO companies(founder, owner, name, ticker, color, shares, price, open, created, moved) "
        "VALUES(1, 1, 'Вектор', 'ВЕКТ', '', 1000, 200, 200, 1, 1); INSERT INTO holdings VALUES(1, 1, "
        "1000, 0)");
    Server::GiveOrder(server.Folder(), {"business", "1", "15", "Цех"});
    Server::GiveOrder(server.Folder(), {"business", "2", "2", "Кофейня"});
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
        {"/api/market",
         R"({"price":90000,"title":"Lada","car":"{\"model\":7,\"year\":2012,\"cond\":60}","desc":"Торг"})"},
        {"/api/market/1/price", R"({"price":5000,"buyer":2})"},
        {"/api/market/1/edit", R"({"price":95000,"desc":"Без торга"})"},
        {"/api/market/2/offer", R"({"price":80000})"},
        {"/api/market/2/buy", R"({"price":500})"},
        {"/api/reviews", R"({"to":2,"listing":1,"stars":5,"text":"Спасибо"})"},
        {"/api/notary",
         R"({"to":2,"price":9000,"car":"{\"model\":7,\"year\":2012,\"cond\":60}","comment":"Вам"})"},
        {"/api/pauction", R"({"value":900000,"minutes":15,"car":"{\"model\":7,\"year\":2012,\"cond\":60}"})"},
        {"/api/pauction/1/bid", R"({"amount":500})"},
        {"/api/stocks/ipo", R"({"name":"Ромашка","ticker":"РОМА","shares":1000,"price":200,"sell":300})"},
        {"/api/stocks/1/policy", R"({"pct":0.2})"},
        {"/api/stocks/1/sell", R"({"qty":10,"price":200})"},
        {"/api/estate/act",
         R"({"id":1,"price":500,"rent":9000,"type":0,"region":3,"days":10,"kind":1,"on":true,"act":"list"})"},
        {"/api/works/create", R"({"type":2,"name":"Кофейня","desc":"На углу"})"},
        {"/api/works/1/manage?a=supply", R"({"amount":5,"open":true})"},
        {"/api/works/2/shift", R"({"pos":0})"},
        {"/api/works/2/review", R"({"stars":5,"text":"Платят"})"},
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
