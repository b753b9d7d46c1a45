// Broken requests of every kind: each is answered, none breaks the server.
#include <arpa/inet.h>
#include <sys/socket.h>

#include <limits>

#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WireWallet.h"
#include "made_up.h"
#include "server/Staff/Staff.h"
#include "spoil.h"
#include "staff_here.h"

namespace {

// Something of his own for the numbers in his requests to mean, and all rights
void Settle(const RunningServer& server, const FakePhone& player) {
    const auto id = std::to_string(player.id);
    auto data = server.Data();
    data.Run("UPDATE accounts SET role = 2, level = 300, bizForm = 3, region = 0 WHERE id = ?", player.id);
    for (auto* things :
         {"INSERT INTO companies(founder, owner, name, ticker, color, shares, price, open, created, moved) "
          "VALUES(?1, ?1, 'Вектор ' || ?1, 'ВЕК' || ?1, '', 1000, 200, 200, 1, 1)",
          "INSERT INTO holdings SELECT id, owner, 1000, 0 FROM companies WHERE owner = ?1",
          "INSERT INTO clubs(name, tag, about, color, joinMode, minLevel, region, created, dayEnds, "
          "treasury) "
          "VALUES('Клуб', 'К' || ?1, '', '', 0, 0, 0, 1, 1 << 40, 1000000000)",
          "INSERT INTO club_members(player, club, rank, joined) SELECT ?1, max(id), 4, 1 FROM clubs"})
        data.Run(things, player.id);
    Server::GiveOrder(server.Folder(), {"business", id, "2", "Кофейня"});
    Server::GiveOrder(server.Folder(), {"dealer", id, "Дилер " + id});
}

// And something of another's
void Offer(FakePhone& seller) {
    for (int i = 0; i < 3; i++)
        seller.Post<NListingsRes>("/api/market", NListReq{.price = 50'000, .car = NewCarJson()});
    seller.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Привет"});
}

}  // namespace

TEST(Fuzz, EveryRouteSurvivesBrokenRequests) {
    Engine::Random chance(11);
    Doors doors;
    RunningServer server(0, [&](auto& routes) { doors.Open(routes); });
    FakePhone boris(server, "Борис");
    Settle(server, boris);
    std::unique_ptr<FakePhone> anna;
    std::set<std::string> agreed;
    Door* last = nullptr;
    for (int round = 0; round < 30; round++)
        for (auto& door : doors.all) {
            if (door->leadsOut && round % 10 < 8) continue;
            if (!anna) {
                Settle(server, *(anna = std::make_unique<FakePhone>(server, "Анна")));
                SignIn(server, *anna, Server::Staff::Owner);
                Offer(boris);
            }
            const auto [path, whole, sum] = door->MakeUp(chance);
            const auto body = round % 2 ? Spoil(whole, chance) : whole;
            Engine::Http::Headers paid;
            if (sum || chance.Next(4) == 0)
                paid = {{"X-Op", FakePhone::NewOp()}, {"X-Paid", std::to_string(sum)}};
            const auto call = anna->Send(door->method, path, body, paid);
            const auto told =
                "round " + std::to_string(round) + ": " + door->method + " " + path + " " + body;
            ASSERT_TRUE(call->Status() == 200 || call->Status() == 404) << call->Status() << told;
            const auto reply = Engine::Json::Read<NRes>(call->Body());
            if (reply && reply->ok) agreed.insert(door->Name());
            if (!reply && door->method != "GET") FAIL() << told;
            if (body == whole && reply) EXPECT_NE(reply->error, "Запрос не разобран") << told;
            if (reply && reply->error == "auth") {
                if (last) last->leadsOut = true;  // it has deleted the account, or begun another session
                anna.reset();
            }
            last = door.get();
        }
    EXPECT_EQ(doors.NeverReached(), std::set<std::string>());
    EXPECT_GT(agreed.size(), doors.all.size() / 2) << "too few of the requests mean anything";
}

TEST(Fuzz, NothingComesAfterTheHighestNumber) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    constexpr int64_t highest = std::numeric_limits<int64_t>::max();
    NWalletReq report{.lists = NWalletReq::Begun};
    report.ops = {{highest, "Скупка номеров", 100}};
    for (int i = 0; i < 2; i++) EXPECT_TRUE(anna.Post<NWalletRes>("/api/wallet/sync", report).ok);
    const NReportReq complaint{.channel = "global", .reason = "Спам", .msg = highest};
    EXPECT_TRUE(anna.Post<NRes>("/api/chat/report", complaint).ok);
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
