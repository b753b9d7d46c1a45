// The reward for rating the game: once for an account and a device.
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireRating.h"
#include "fake_phone.h"

namespace {

TEST(Rating, IsRewardedOnceForAnAccountAndADevice) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис"), vera(server, "Вера");
    const auto claim = [](FakePhone& who) { return who.Post<NRateRes>("/api/rate/claim", NEmpty()); };
    // Anna gets a device of her own while Boris and Vera share one, so that a refusal by account
    // and a refusal by device are tried apart.
    server.Data().Run("UPDATE accounts SET hw = iif(id = ?, 'hers', 'shared')", anna.id);

    EXPECT_EQ(claim(anna).amount, 150'000);
    EXPECT_TRUE(claim(anna).already);
    EXPECT_EQ(claim(boris).amount, 150'000);
    EXPECT_TRUE(claim(vera).already) << "she plays on Boris's phone";
    // The inbox proves what was really paid: had Anna's second claim paid again, her sum would be
    // 300'000.
    for (auto* who : {&anna, &boris, &vera}) {
        int64_t paid = 0;
        for (auto& item : who->Get<NInboxRes>("/api/inbox").items) paid += item.amount;
        EXPECT_EQ(paid, who == &vera ? 0 : 150'000);
    }
}

TEST(Rating, ThatWasRewardedElsewhereIsNotAgain) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    // Nothing has been claimed yet, so the refusal below can come only from this mark.
    EXPECT_TRUE(anna.Post<NRateRes>("/api/rate/mark", NEmpty()).ok);
    EXPECT_TRUE(anna.Post<NRateRes>("/api/rate/claim", NEmpty()).already);
}

}  // namespace
