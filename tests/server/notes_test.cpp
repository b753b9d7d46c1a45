// Notes for players who are away, and adverts that players place into the chats.
#include "server/Notes/Notes.h"

#include "fake_phone.h"
#include "server/Chat/Adverts.h"

namespace {

void AddTestRoutes(Server::Routes& routes) {
    routes.Post<NReportReq, NRes>("/api/test/note", [](Server::Call& call, const NReportReq& body, NRes&) {
        Server::NoteFor(call, body.player, AppId::Biz, "Бизнес", body.reason);
    });
    routes.Post<NEmpty, NRes>("/api/test/advert", [](Server::Call& call, const NEmpty&, NRes&) {
        Server::Chat::Advertise(call, {.ck = "work", .ct = "Кофейня", .cr = 5}, 3);
    });
}

TEST(Notes, WaitForWhoeverIsAway) {
    RunningServer server(0, AddTestRoutes);
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    constexpr int told = 45, kept = 40;
    for (int i = 1; i <= told; i++)
        ASSERT_TRUE(
            anna.Post("/api/test/note", NReportReq{.reason = std::to_string(i), .player = boris.id}).ok);
    EXPECT_TRUE(anna.Post("/api/test/note", NReportReq{.player = 999}).ok) << "nobody";
    server.Restart();
    boris.Listen();
    for (int i = told - kept + 1; i <= told; i++) {
        const auto note = boris.Hear();
        EXPECT_EQ(note.type + " " + note.app + " " + note.text, "notify Biz " + std::to_string(i));
    }
    anna.Post("/api/test/note", NReportReq{.reason = "сразу", .player = boris.id});
    EXPECT_EQ(boris.Hear().text, "сразу");
    EXPECT_TRUE(boris.Silent());
}

TEST(Adverts, StandInTheCommonChatAndInThatOfTheRegion) {
    RunningServer server(0, AddTestRoutes);
    FakePhone anna(server, "Анна");
    EXPECT_TRUE(anna.Post("/api/test/advert").ok);
    EXPECT_FALSE(anna.Post("/api/test/advert").ok) << "too early";
    for (auto* channel : {"global", "region:3"}) {
        const auto messages = anna.Get<NChatRes>(std::string("/api/chat?channel=") + channel).messages;
        ASSERT_EQ(messages.size(), 1u) << channel;
        EXPECT_EQ(messages[0].cr, 5);
    }
}

}  // namespace
