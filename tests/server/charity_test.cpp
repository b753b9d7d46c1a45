// The charity fund: what is given is counted once, and the ten most generous are patrons.
#include "Net/Wire/WireCharity.h"
#include "Net/Wire/WireMarket.h"
#include "fake_phone.h"

namespace {

// Gives money to the charity fund as two players and reads back the sums, ranks and board. Give
// pays exactly what it asks to donate, under a new operation id unless a test passes one in to
// repeat a gift, and Seen reads without giving. Each test has a server of its own, so the sums
// start from zero; states that gifts alone would not bring about are written straight into its
// tables.
struct CharityFund : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    static NCharityRes Give(FakePhone& who, int64_t amount, const std::string& wish = "",
                            const std::string& op = FakePhone::NewOp()) {
        return who.Pay<NCharityRes>("/api/charity/donate", NCharityReq{amount, wish}, amount, op);
    }
    static NCharityRes Seen(FakePhone& who) { return who.Get<NCharityRes>("/api/charity"); }
};

TEST_F(CharityFund, HonoursWhoGivesMost) {
    const auto again = FakePhone::NewOp();
    EXPECT_EQ(Give(anna, 500, "Мир\nвсем", again).mine, 500);
    // The operation id is the same, so the sum stays 500 and does not become 1000.
    EXPECT_EQ(Give(anna, 500, "Мир\nвсем", again).mine, 500) << "the same gift, sent once more";
    EXPECT_EQ(Give(boris, 500).myRank, 2) << "as much as Anna, but later";
    // The newest gift comes first, so Anna's is second. The line break in her wish has become a
    // space.
    EXPECT_EQ(Seen(anna).recent.at(1).text, "Мир всем");

    const auto reply = Give(boris, 100);
    // 500 + 500 + 100, without the repeated gift. Boris now leads with 600 to 500.
    EXPECT_EQ(reply.total, 1100);
    EXPECT_EQ(reply.donors, 2);
    ASSERT_EQ(reply.top.size(), 2u);
    EXPECT_EQ(reply.top[0].id, boris.id);
    EXPECT_EQ(reply.weekTop[1].amount, 500);
    EXPECT_EQ(anna.Get<NPlayerRes>("/api/players/" + std::to_string(boris.id)).player->mc, 1);
    EXPECT_EQ(boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player->mc, 2);
}

TEST_F(CharityFund, TakesNothingThatWasNotPaid) {
    // Paid in full, so it is the amount itself that is refused. The next two ask for 1000 but pay
    // 100 or nothing, and the last is too large.
    EXPECT_FALSE(Give(anna, 99).ok);
    EXPECT_FALSE(anna.Pay<NCharityRes>("/api/charity/donate", NCharityReq{1000}, 100).ok);
    EXPECT_FALSE(anna.Post<NCharityRes>("/api/charity/donate", NCharityReq{1000}).ok);
    EXPECT_FALSE(Give(anna, 1'000'000'000'000'000'000).ok);
    EXPECT_EQ(Seen(anna).total, 0);
}

TEST_F(CharityFund, TakesGiftsHoweverLargeItsSumIs) {
    // 10 000 gifts of 10^15 make 10^19, more than the 9.2 * 10^18 that a signed 64-bit integer
    // holds, so a plain integer sum in SQLite would fail with an overflow.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 10000) INSERT INTO "
        "donations(player, amount, time, text) SELECT ?, 1000000000000000, unixepoch(), '' FROM n",
        anna.id);
    server.Data().Run("INSERT INTO donors SELECT id + 1000, amount, id FROM donations");
    EXPECT_TRUE(Give(boris, 500).ok);
    EXPECT_GE(Seen(anna).total, 1'000'000'000'000'000'000);
}

TEST_F(CharityFund, WhoIsTakenOutOfTheBoardHasNoPlaceAndHoldsNobodysBack) {
    Give(anna, 1000);
    Give(boris, 500);
    server.Data().Run("UPDATE accounts SET charityHide = 1 WHERE id = ?", anna.id);
    // Rank 0 stands for no place, while her own sum stays. Boris moves up from second to first.
    EXPECT_EQ(Seen(anna).myRank, 0);
    EXPECT_EQ(Seen(anna).mine, 1000);
    EXPECT_EQ(Seen(boris).myRank, 1) << "as the board says";
}

TEST_F(CharityFund, WhoIsGoneLeavesHisGift) {
    Give(anna, 500);
    anna.Post("/api/me/delete");
    const auto seen = Seen(boris);
    EXPECT_EQ(seen.total, 500);
    EXPECT_EQ(seen.top.at(0).nick, "Удалённый игрок");
}

}  // namespace
