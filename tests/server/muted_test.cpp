// Who is muted: his own words reach nobody, what he pays for without words goes on.
#include "Engine/Strings.h"
#include "Game/Company/Shares.h"
#include "Net/Wire/WireCalls.h"
#include "Net/Wire/WireCharity.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WireStocks.h"
#include "Net/Wire/WireWorks.h"
#include "found_club.h"

namespace {

// Anna is the one who gets muted and Boris is the one who reads, so the tests judge by what
// another player receives. The usual path is to create things while Anna may still speak, call
// Mute(), and then try the same routes again. The server stands before the phones because members
// are built in the order of their declaration and both phones need it.
struct Muted : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    void SetUp() override {
        anna.Post("/api/me/snapshot",
                  NSnapReq{.level = 80, .bizForm = 3, .bizIncome = 1000, .docs = "=", .garage = "="});
    }
    // Written straight into the table, for Anna alone. SQLite counts in 64 bits, so 1 << 40 is 1
    // 099 511 627 776, which in seconds lies far beyond the end of the test.
    void Mute() { server.Data().Run("UPDATE accounts SET muteUntil = 1 << 40 WHERE id = ?", anna.id); }
    std::vector<NMsg> Said(const std::string& channel = "global") {
        return boris.Get<NChatRes>("/api/chat?channel=" + channel).messages;
    }
};

constexpr auto Word = "Слушайте";

}  // namespace

// Words from before, too: an advert repeats them now.
TEST_F(Muted, AdvertsGoOutWithoutHisWords) {
    // The car, club, shares and firm all come before Mute(), so his words are already stored when
    // the adverts are made out of them.
    NListReq listing{.price = 90'000};
    listing.car = NewCarJson();
    listing.desc = Word;
    const auto car = std::to_string(anna.Post<NListingsRes>("/api/market", listing).listing->id);
    const auto club = FoundClub(anna, {.name = "Вольные", .tag = "VOL", .desc = Word});
    ASSERT_TRUE(club.ok) << club.error;
    ASSERT_TRUE(
        anna.Pay<NStocksRes>("/api/stocks/ipo",
                             NIpoReq{.name = "Ромашка", .ticker = "АННА", .shares = 1000, .price = 720},
                             Game::Shares::ListingFee)
            .ok);
    // The first type on offer is taken with its own id and price, so the test depends on no
    // particular kind of firm.
    const auto type = anna.Get<NWorksRes>("/api/works/types").types.at(0);
    const auto firm = anna.Pay<NWorksRes>(
        "/api/works/create", NWorkReq{.type = type.id, .name = "Кофейня", .desc = Word}, type.price);
    ASSERT_TRUE(firm.ok) << firm.error;

    Mute();
    // These three send no text, the card is put together from what is stored. A mute must not
    // refuse them, so the error has to be empty.
    for (auto& advert : {"/api/market/" + car + "/bump", std::string("/api/club/bump"),
                         "/api/works/" + std::to_string(firm.work->id) + "/manage?a=bump"})
        EXPECT_EQ(anna.Post(advert).error, "") << advert;
    // The shares differ from the rest: the words come with the request itself, and still it is
    // accepted.
    EXPECT_EQ(anna.Post("/api/stocks/1/bump", NBumpReq{Word}).error, "");
    // Four accepted adverts make four cards: car, club, firm and shares. A count below that would
    // mean that a card was swallowed instead of being stripped of its words.
    const auto cards = Said();
    EXPECT_EQ(cards.size(), 4u);
    for (auto& card : cards) EXPECT_FALSE(Engine::Strings::Contains(card.ci, Word)) << card.ck;
    EXPECT_GT(boris.Get<NListingsRes>("/api/market/" + car).listing->bumpedAt, 0) << "it is on top";

    const auto edit = [&](int64_t price, const std::string& words) {
        return anna.Post("/api/market/" + car + "/edit", NListEditReq{.price = price, .desc = words}).ok;
    };
    // The price is the old one, so only the new words can be the reason for the refusal. The next
    // call keeps the words and lowers the price from 90 000 to 80 000, which passes.
    EXPECT_FALSE(edit(90'000, "Эй"));
    EXPECT_TRUE(edit(80'000, Word)) << "it stood there before";
    listing.car = NewCarJson();
    // A new listing is not refused as an edit is: the car goes on sale and its description is
    // dropped.
    EXPECT_EQ(anna.Post<NListingsRes>("/api/market", listing).listing->desc, "");

    // Whoever places the next advert, it would carry these.
    const std::string why = "Чат ограничен администрацией до ";
    // Each request changes one thing, first the description and then the name, so either is enough
    // for a refusal. Only the beginning of the error is compared, since the end of the mute
    // follows it.
    for (auto& edit : {NClubReq{.name = "Вольные", .tag = "VOL", .desc = "Эй"},
                       NClubReq{.name = "Все сюда", .tag = "VOL", .desc = Word}})
        EXPECT_TRUE(anna.Post("/api/club/edit", edit).error.starts_with(why));
    EXPECT_TRUE(anna.Post("/api/stocks/1/rename", NIpoReq{.name = "Все сюда"}).error.starts_with(why));
    // Name, tag and description are as they were and only joinMode differs, so there is nothing
    // new to read and the edit passes.
    EXPECT_EQ(
        anna.Post("/api/club/edit", NClubReq{.name = "Вольные", .tag = "VOL", .desc = Word, .joinMode = 1})
            .error,
        "");
}

TEST_F(Muted, HeNeitherNamesNorRingsAGroup) {
    const auto group =
        anna.Post<NGroupRes>("/api/groups/create", NGroupReq{.title = "Гараж", .ids = {boris.id}}).group;
    ASSERT_TRUE(group);
    // Counted rather than taken for zero, as only a line added after the mute matters here.
    const auto before = Said(group->channel).size();
    Mute();
    EXPECT_FALSE(anna.Post("/api/groups/edit", NGroupReq{.id = group->id, .title = Word}).ok);
    // The title is sent again unchanged beside a new av. That must pass, and must leave no line in
    // the group's chat.
    EXPECT_TRUE(anna.Post("/api/groups/edit", NGroupReq{.id = group->id, .title = "Гараж", .av = 3}).ok);
    EXPECT_EQ(Said(group->channel).size(), before);
    // Boris listens before the attempt, or a ring could go by unnoticed and Silent() would prove
    // nothing.
    boris.Listen();
    EXPECT_FALSE(anna.Post("/api/gcall/start", NGCallReq{.chat = group->id}).ok);
    EXPECT_TRUE(boris.Silent());
    // Now Boris starts the call. The same route that was refused to Anna lets her in, because the
    // call is already running.
    ASSERT_TRUE(boris.Post("/api/gcall/start", NGCallReq{.chat = group->id}).ok);
    EXPECT_TRUE(anna.Post("/api/gcall/start", NGCallReq{.chat = group->id}).ok) << "he may join";
}

TEST_F(Muted, HisMoneyComesWithoutHisWords) {
    // There is no WHERE, so both accounts become as old as can be and their age cannot stand in
    // the way of the transfer.
    server.Data().Run("UPDATE accounts SET created = 1");
    Mute();
    ASSERT_EQ(
        anna.Pay<NRes>("/api/transfer", NTransferReq{.comment = Word, .amount = 1000, .to = boris.id}, 1000)
            .error,
        "");
    const auto items = boris.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].amount, 1000);
    // The sum arrives whole and the comment empty: the words are cut out, the payment is not
    // turned down.
    EXPECT_EQ(items[0].payload, "");
    // No price is set, which makes it a gift, and 3000 is paid for certifying it.
    NNotaryReq gift{.to = boris.id, .comment = Word};
    gift.car = NewCarJson();
    ASSERT_EQ(anna.Pay<NRes>("/api/notary", gift, 3000).error, "");
    EXPECT_EQ(boris.Get<NNotaryRes>("/api/notary").incoming.at(0).comment, "");
    ASSERT_EQ(anna.Pay<NRes>("/api/charity/donate", NCharityReq{NCharityReq::Least, Word}, NCharityReq::Least)
                  .error,
              "");
    EXPECT_EQ(boris.Get<NCharityRes>("/api/charity").recent.at(0).text, "");
}
