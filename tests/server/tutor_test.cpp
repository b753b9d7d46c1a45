// The reward for the tutorial: once for each account, however often a phone asks.
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireInbox.h"
#include "fake_phone.h"

TEST(TutorReward, IsPaidOnce) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    for (int i = 0; i < 2; i++) EXPECT_TRUE(anna.Post("/api/tutor/done").ok);
    const auto inbox = anna.Get<NInboxRes>("/api/inbox");
    ASSERT_EQ(inbox.items.size(), 1u);
    EXPECT_EQ(inbox.items[0].amount, 200'000);
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM messages WHERE channel = 'global'").Number(0), 1);
}
