// Notes for players who are away, and adverts that players place into the chats.
#include "server/Notes/Notes.h"

#include <cmath>

#include "Net/Wire/WireInbox.h"
#include "fake_phone.h"
#include "server/Chat/Adverts.h"
#include "server/Shows/GrantVip.h"

namespace {

// These routes let a phone call server functions that otherwise run inside other work. They borrow
// the fields of NReportReq: for a note, player is the receiver and reason the text, while for VIP
// player is the number of days.
void AddTestRoutes(Server::Routes& routes) {
    routes.Post<NReportReq, NRes>("/api/test/note", [](Server::Call& call, const NReportReq& body, NRes&) {
        Server::NoteFor(call, body.player, AppId::Biz, "Бизнес", body.reason);
    });
    routes.Post<NReportReq, NRes>("/api/test/vip", [](Server::Call& call, const NReportReq& body, NRes&) {
        // The days go to the caller himself, so no receiver is needed.
        Server::GrantVip(call, call.me, body.player, "Подарок");
    });
    routes.Post<NEmpty, NRes>("/api/test/advert", [](Server::Call& call, const NEmpty&, NRes&) {
        // The 3 is the region. The card has to appear in its channel, "region:3", as well as in
        // the global one.
        Server::Chat::Advertise(call, {.ck = "work", .ct = "Кофейня", .cr = 5}, 3);
    });
}

TEST(Notes, WaitForWhoeverIsAway) {
    RunningServer server(0, AddTestRoutes);
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    // Five more are told than are kept, so the oldest five, 1 to 5, are dropped and 6 to 45
    // remain.
    constexpr int told = 45, kept = 40;
    for (int i = 1; i <= told; i++)
        ASSERT_TRUE(
            anna.Post("/api/test/note", NReportReq{.reason = std::to_string(i), .player = boris.id}).ok);
    EXPECT_TRUE(anna.Post("/api/test/note", NReportReq{.player = 999}).ok) << "nobody";
    const double written = Engine::Clock::Utc();
    // The notes must outlive the restart, which is given 14 hours in seconds. Both phones log in
    // again before they go on.
    server.Restart(14 * 3600);
    for (auto* phone : {&anna, &boris}) phone->Login();
    boris.Listen();
    // From 6 to 45, in the order in which they were told.
    for (int i = told - kept + 1; i <= told; i++) {
        const auto note = boris.Hear();
        EXPECT_EQ(note.type + " " + note.app + " " + note.text, "notify Biz " + std::to_string(i));
        EXPECT_NEAR(double(note.time), written, 60) << "it is no news of now";
    }
    anna.Post("/api/test/note", NReportReq{.reason = "сразу", .player = boris.id});
    const auto now = boris.Hear();
    EXPECT_EQ(now.text, "сразу");
    // A note that is heard at once carries no time. Only one that has waited says when it was
    // written.
    EXPECT_EQ(now.time, 0);
    EXPECT_TRUE(boris.Silent());

    // Where a line may swallow all they wait in his inbox, and he is called there. Old ones don't stay.
    for (int month = 0; month < 2; month++) {
        // This request tells the server that the phone takes notes from the inbox. From then on
        // only the word that something lies there goes over the line.
        boris.Get<NInboxRes>("/api/inbox?notes=1");
        anna.Post("/api/test/note", NReportReq{.reason = "важное", .player = boris.id});
        EXPECT_EQ(boris.Hear().type, "inbox");
        EXPECT_EQ(boris.Get<NInboxRes>("/api/inbox?notes=1").items.size(), 1u);
        // One more message is taken off here, so that the next round hears its own "inbox" first.
        boris.Hear();
        server.Data().Run("UPDATE inbox SET claimed = 1");
    }
    // Two rounds left two notes, both marked as claimed, and only the later one is still there.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM inbox").Number(0), 1);
}

TEST(Notes, TellOfVipDaysWhichAddUp) {
    RunningServer server(0, AddTestRoutes);
    FakePhone anna(server, "Анна");
    anna.Listen();
    const auto left = [&] {
        const auto me = anna.Get<NMeRes>("/api/me");
        // The end and the present both come from the server, in seconds. Rounding to days hides
        // the moments that the test itself takes.
        return std::lround(double(me.player->vipUntil - me.now) / 86'400);
    };
    for (int64_t days : {3, 2}) {
        ASSERT_TRUE(anna.Post("/api/test/vip", NReportReq{.player = days}).ok);
        EXPECT_EQ(anna.Hear().app, "Vip");
    }
    // The second grant is added to the end of the first: 3 + 2 = 5 days.
    EXPECT_EQ(left(), 5);
    // Zero and negative days are answered with ok but do nothing: the end does not move and no
    // note goes out.
    ASSERT_TRUE(anna.Post("/api/test/vip", NReportReq{.player = 0}).ok);
    ASSERT_TRUE(anna.Post("/api/test/vip", NReportReq{.player = -7}).ok);
    EXPECT_EQ(left(), 5);
    EXPECT_TRUE(anna.Silent());
}

TEST(Adverts, StandInTheCommonChatAndInThatOfTheRegion) {
    RunningServer server(0, AddTestRoutes);
    FakePhone anna(server, "Анна");
    EXPECT_TRUE(anna.Post("/api/test/advert").ok);
    EXPECT_FALSE(anna.Post("/api/test/advert").ok) << "too early";
    for (auto* channel : {"global", "region:3"}) {
        const auto messages = anna.Get<NChatRes>(std::string("/api/chat?channel=") + channel).messages;
        // One advert gives one card in each channel, and the one refused as too early has left
        // none.
        ASSERT_EQ(messages.size(), 1u) << channel;
        EXPECT_EQ(messages[0].cr, 5);
    }
}

}  // namespace
