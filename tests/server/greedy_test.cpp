// One player against all: what he can fill others' screens with, and how long he can make them wait.
#include "Game/Money/Payments.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireCharity.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WireSupport.h"
#include "Net/Wire/WireWorks.h"
#include "phone_here.h"
#include "server/Chat/Chat.h"
#include "stranger.h"

namespace {

// Plays one player, mostly Анна, who repeats a request far more often than the server allows, and
// then counts how much got through, in the replies or straight in the server's tables. Борис is
// the one she bothers, or the witness whose own requests must still work. Tests that use this
// fixture get a new server and two phones; those on memory, processor time and uploads start a
// server of their own, some with extra routes. The order matters: a limit is used up first, and
// only after server.Restart is the same request expected to pass again.
struct Greedy : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    // The text is pasted in right after FROM, so it may carry a condition as well as a table, as
    // in "operations WHERE applied = 1".
    int64_t Count(const std::string& what) {
        return server.Data().Find("SELECT count(*) FROM " + what).Number(0);
    }
};

TEST_F(Greedy, FillsNobodysScreen) {
    // Each advert is removed before the next is listed, so she never has more than one standing.
    for (int i = 0; i < 7; i++) {
        const auto listed =
            anna.Post<NListingsRes>("/api/market", NListReq{.price = 90'000, .car = NewCarJson()});
        ASSERT_TRUE(listed.ok) << listed.error;
        const auto path = "/api/market/" + std::to_string(listed.listing->id);
        EXPECT_TRUE(anna.Post<NListingsRes>(path + "/bump").ok) << "she has watched an advert for it";
        EXPECT_TRUE(anna.Get<NListingsRes>(path).listing->bumpedAt > 0);
        anna.Post<NListingsRes>(path + "/remove");
    }
    // Seven listings and seven bumps were all accepted, yet five lines stand in the chat. The
    // limit drops the line and does not refuse the request.
    EXPECT_EQ(Count("messages WHERE channel = 'global'"), 5);

    int lots = 0, contracts = 0;
    for (int i = 0; i < 8; i++) {
        const auto reply = anna.Post<NPLotsRes>("/api/pauction", NPLotReq{.car = NewCarJson()});
        // A refused lot has nothing to cancel, and reply.lot may be read only after ok.
        if (!reply.ok) continue;
        lots++;
        anna.Post<NPLotsRes>("/api/pauction/" + std::to_string(reply.lot->id) + "/cancel");
    }
    // Each lot was cancelled at once, so five counts the lots opened, not those standing at the
    // same time.
    EXPECT_EQ(lots, 5);
    auto contract = [&] {
        return anna.Pay<NNotaryRes>("/api/notary", NNotaryReq{.to = boris.id, .car = NewCarJson()}, 3000);
    };
    for (int i = 0; i < 25; i++) contracts += contract().ok;
    // Of 25 tries the last five are refused. The refusals are what makes the restart below
    // necessary.
    EXPECT_EQ(contracts, 20);
    server.Restart(700);
    EXPECT_EQ(contract().error, "");
    // A contract has just gone through, so the refusal that follows comes from the block and not
    // from the limit of 20.
    boris.Post<NSocialRes>("/api/social", NSocialReq{.action = "block", .player = anna.id});
    EXPECT_NE(contract().error, "") << "he wants nothing from her";
}

TEST_F(Greedy, AdvertisesFiveThingsInTheCommonChat) {
    const auto bump = [&](int64_t firm) {
        return anna.Post<NWorksRes>("/api/works/" + std::to_string(firm) + "/manage?a=bump");
    };
    for (int i = 0; i < 8; i++)
        Server::GiveOrder(server.Folder(), {"business", std::to_string(anna.id), "2", "Кофейня"});
    // The loop relies on a new database, in which the eight firms made above get the ids 1 to 8.
    for (int64_t firm = 1; firm <= 8; firm++) {
        const auto reply = bump(firm);
        ASSERT_TRUE(reply.ok) << reply.error;
        EXPECT_GT(reply.work->bumpedAt, 0) << "it goes to the top all the same";
        EXPECT_FALSE(bump(firm).ok) << "once in ten minutes";
    }
    // Eight firms were bumped and each went up in its own list, but only five lines reached the
    // chat.
    EXPECT_EQ(Count("messages WHERE channel = 'global'"), 5);
}

TEST_F(Greedy, LeavesRoomAmongTheVacancies) {
    // Rows 1 to 300 belong to Анна and are bumped just now, in seconds; rows 301 to 311 belong to
    // Борис and were never bumped. Sorted by bump alone, her 300 would fill all 150 places and his
    // 11 would not be seen.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 311) "
        "INSERT INTO works(owner, type, day, bumpedAt, body) SELECT iif(i <= 300, ?1, ?2), 2, 1 << 40, "
        "iif(i <= 300, ?3, 0), '{\"type\":2}' FROM n",
        anna.id, boris.id, Engine::Clock::UtcMs() / 1000);
    FakePhone vera(server, "Вера");
    const auto seen = vera.Get<NWorksRes>("/api/works").list;
    ASSERT_EQ(seen.size(), 150u);
    // Her first 20 stand on top, then come his 11 at places 20 to 30, and her others fill the
    // remaining 119 places.
    for (size_t i = 0; i < seen.size(); i++)
        EXPECT_EQ(seen[i].ownerNick, i >= 20 && i < 31 ? "Борис Орлов" : "Анна Орлов") << i;
}

TEST_F(Greedy, RingsNobodyWithoutEnd) {
    const auto listed =
        anna.Post<NListingsRes>("/api/market", NListReq{.price = 90'000, .car = NewCarJson()});
    const auto path = "/api/market/" + std::to_string(listed.listing->id);
    // The offer makes Борис someone who is told of this advert's price, which is why the edits
    // below are limited.
    ASSERT_TRUE(boris.Post<NRes>(path + "/offer", NOfferReq{80'000}).ok);
    int prices = 0;
    for (int i = 0; i < 30; i++)
        prices += anna.Post<NRes>(path + "/edit", NListEditReq{.price = 80'000 + i}).ok;
    // Every edit names a new price, from 80'000 to 80'029, so none passes as a change of nothing.
    // Ten go through and twenty are refused.
    EXPECT_EQ(prices, 10) << "he hears of each";

    int drawn = 0;
    const auto group = boris.Post<NGroupRes>("/api/groups/create", NGroupReq{.title = "Гараж"}).group;
    ASSERT_TRUE(group);
    for (int i = 0; i < 8; i++) {
        // Taking her row out of the table lets her be added anew each time, without her leaving by
        // herself, which would forbid him to add her for another reason.
        server.Data().Run("DELETE FROM members WHERE channel = ? AND player = ?", group->channel, anna.id);
        drawn += boris.Post<NGroupRes>("/api/groups/add", NGroupReq{.id = group->id, .ids = {anna.id}}).ok;
    }
    // Being put back into one and the same group counts each time: five of eight pass.
    EXPECT_EQ(drawn, 5);

    anna.Post<NSocialRes>("/api/social", NSocialReq{.action = "block", .player = boris.id});
    EXPECT_FALSE(boris.Post<NRes>(path + "/offer", NOfferReq{80'000}).ok);

    server.Data().Run("DELETE FROM listing_looks");  // the market's own buyers stay away
    // The ten price edits are used up, and without the restart the edit below would be refused.
    server.Restart(700);
    boris.Post<NSocialRes>("/api/social", NSocialReq{.action = "block", .player = anna.id});
    boris.Listen();
    EXPECT_TRUE(anna.Post<NRes>(path + "/edit", NListEditReq{.price = 90'000}).ok);
    const auto offer = server.Data().Find("SELECT id FROM offers").Number(0);
    EXPECT_TRUE(anna.Post("/api/offers/" + std::to_string(offer) + "/accept").ok);
    // The price was edited after he blocked her and before she accepted. Were he still told of
    // prices, that note would be the one heard here.
    EXPECT_EQ(boris.Hear().title, "Цена принята")
        << "only that he can buy the car, and nothing of her prices";
}

// Two friends bid against each other for an hour: everybody reads the lot, and reads it anew after each bid.
TEST_F(Greedy, MakesNoLotEndless) {
    const auto lot = anna.Post<NPLotsRes>("/api/pauction", NPLotReq{.car = NewCarJson()}).lot;
    ASSERT_TRUE(lot);
    // Writes bids of 1 to 500 straight into the table, one for each amount, so that the highest
    // equals their number.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 500) "
        "INSERT INTO live_bids(lot, player, amount, time, nick) SELECT ?, ?, i, 1, 'Борис' FROM n",
        lot->id, boris.id);
    const auto seen = boris.Get<NPLotsRes>("/api/pauction").lots.at(0);
    EXPECT_EQ(seen.bids, 500);
    EXPECT_EQ(seen.current, 500);
    // Only the history is cut, to 100 bids. The count and the current price still speak for all
    // 500.
    EXPECT_EQ(seen.history.size(), 100u);
}

// This machine's own phones too: 300 lines that ask for a record and never read it would hold a gigabyte.
TEST(Greed, HoldsSixtyFourMegabytesOfAnswers) {
    RunningServer server(0, [](Server::Routes& routes) {
        // One answer is 8 << 20 bytes, that is 8 MB, so eight unread ones make up the 64 MB.
        routes.GetBytes("/api/test/large", [](Server::Call&) { return std::string(8 << 20, 'x'); });
    });
    FakePhone anna(server, "Анна");
    const auto status = [&] { return anna.Send("GET", "/api/status", "")->Status(); };
    std::vector<std::unique_ptr<Stranger>> lines;
    // Each new line asks for the large answer and reads nothing, so the server has to keep it. The
    // loop ends once Анна's own small question is turned away, or at 30 lines if there is no
    // limit.
    while (lines.size() < 30 && status() == 200)
        lines.emplace_back(std::make_unique<Stranger>(server.Port()))
            ->Say("GET /api/test/large HTTP/1.1\r\nHost: x\r\n\r\n");
    EXPECT_GE(lines.size(), 8u) << "less is no harm";
    EXPECT_LE(lines.size(), 12u);
    EXPECT_EQ(status(), 429);
    lines.clear();
    // Closing the lines must give the memory back. The server may notice it late, so the test asks
    // again for about a minute before it gives up.
    for (int i = 0; i < 6000 && status() != 200; i++) usleep(10'000);
    EXPECT_EQ(status(), 200);
}

// Of one player four are read at a time, but whoever wants to fill the memory has many accounts.
TEST(Greed, HoldsSixtyFourMegabytesOfRequests) {
    RunningServer server;
    FakePhone boris(server, "Борис");
    std::vector<std::unique_ptr<FakePhone>> phones;
    while (phones.size() < 6) phones.push_back(std::make_unique<FakePhone>(server, "Анна"));
    // The probe has to be big enough to need room itself; a small request passes even when the
    // room is gone, as checked below.
    const std::string record(100'000, ' ');
    const auto status = [&] { return boris.Send("POST", "/api/me/events", record)->Status(); };
    std::vector<std::unique_ptr<Stranger>> lines;
    // The size is read after the new line was added, so it runs from 1 to 23 and the phone index
    // from 0 to 5. A 24th line would ask for phones[6], which does not exist. No account gets more
    // than four lines.
    while (lines.size() < 23 && status() == 200)
        lines.emplace_back(std::make_unique<Stranger>(server.Port()))
            ->Say("POST /api/save HTTP/1.1\r\nHost: x\r\nX-Token: " + phones[lines.size() / 4]->Token() +
                  "\r\nContent-Length: 4000000\r\n\r\n{");
    // Each line announces 4'000'000 bytes but sends a single brace, so it is the announced length
    // that counts. Sixteen lines make 64'000'000, and a seventeenth would pass 64 MB, which is
    // 67'108'864.
    EXPECT_GE(lines.size(), 17u) << "less is no harm";
    EXPECT_LE(lines.size(), 20u);
    EXPECT_EQ(status(), 429);
    EXPECT_TRUE(boris.Get<NMeRes>("/api/me").ok) << "what is small goes on";
    lines.clear();
    for (int i = 0; i < 6000 && status() != 200; i++) usleep(10'000);
    EXPECT_EQ(status(), 200);
}

TEST_F(Greedy, TellsOfOneWinAMinute) {
    for (int i = 0; i < 3; i++)
        server.Data().Run("INSERT INTO wheel_news(player, time, model, value) VALUES(?, 1, 5, 900000)",
                          anna.id);
    server.Data().Run("INSERT INTO wheel_news(player, time, model, value) VALUES(?, 1, 5, 900000)", boris.id);
    // The server empties this table by itself as it tells the news; an empty table means that all
    // four wins were dealt with.
    for (int i = 0; i < 6000 && Count("wheel_news"); i++) usleep(10'000);
    // Three wins of Анна give one line and the win of Борис another, so the limit is kept for each
    // player apart.
    EXPECT_EQ(Count("messages WHERE channel = 'global'"), 2);
}

TEST_F(Greedy, FillsNoDiskWithAnswers) {
    // The ids are made beforehand so that the same two operations can be sent again at the end.
    const auto first = FakePhone::NewOp(), refused = FakePhone::NewOp();
    anna.Pay<NRes>("/api/me/terms", NTermsReq{.version = 2}, 0, first);
    const auto why = anna.Pay<NRes>("/api/transfer", NTransferReq{.to = 777}, 0, refused).error;
    // The 600 rows are dated after all that exist, which makes her first operation the oldest of
    // those applied and its answer the first to go.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 600) INSERT INTO "
        "operations(account, op, answer, applied, time) SELECT ?, 'other ' || i, '{\"ok\":true}', 1, "
        "(SELECT max(time) FROM operations) + i FROM n",
        anna.id);
    // One more payment gives the server occasion to drop old answers.
    anna.Pay<NRes>("/api/me/terms", NTermsReq{.version = 2}, 0);
    EXPECT_LE(Count("operations WHERE applied = 1 AND answer != ''"), 501);
    // The answer may be gone, but the operation is still known as done, and repeating it reports
    // success.
    EXPECT_TRUE(anna.Pay<NRes>("/api/me/terms", NTermsReq{.version = 2}, 0, first).ok);
    // A refusal keeps its words, however many operations came after it.
    EXPECT_EQ(anna.Pay<NRes>("/api/transfer", NTransferReq{.to = 777}, 0, refused).error, why);
    EXPECT_EQ(anna.Post<NOpsRes>("/api/ops/check", NOpsReq{{first, refused}}).applied, std::vector{first});
}

TEST_F(Greedy, FillsNoDiskWithQuestions) {
    // Every id asked about is new to the server, which notes each one down, as the count at the
    // end shows.
    auto ask = [&](int count) {
        NOpsReq question;
        for (int i = 0; i < count; i++) question.ops.push_back(FakePhone::NewOp());
        return anna.Post<NOpsRes>("/api/ops/check", question).ok;
    };
    EXPECT_TRUE(ask(600));
    for (int i = 0; i < 3; i++) EXPECT_FALSE(ask(600));
    EXPECT_TRUE(ask(300)) << "those that were refused count for nothing";
    // 600 and 300 were accepted. The three refused questions left no row; otherwise there would be
    // 2700.
    EXPECT_EQ(Count("operations"), 900);
}

// A refusal that the phone hears takes its money back, and must hold; this is none.
TEST_F(Greedy, GetsNoAnswerWhenHeAsksTooMuch) {
    auto pay = [&](const std::string& op) {
        return anna.Send("POST", "/api/me/terms", R"({"version":2})", {{"X-Op", op}, {"X-Paid", "0"}})
            ->Status();
    };
    int64_t answered = 0;
    auto op = FakePhone::NewOp();
    // A new id is drawn only after a success, so when the loop ends op holds the very one that was
    // turned away.
    for (; pay(op) == 200; op = FakePhone::NewOp()) answered++;
    EXPECT_EQ(pay(op), 429);
    EXPECT_GE(answered, 300);
    // The operation answered with 429 left no row, and so it is still undecided.
    EXPECT_EQ(Count("operations"), answered) << "refusals are kept";
    server.Restart(60);
    // The same id now goes through, which it could not if the 429 had been noted as a refusal.
    EXPECT_EQ(pay(op), 200);
    EXPECT_EQ(anna.Post<NOpsRes>("/api/ops/check", NOpsReq{{op}}).applied, std::vector{op});
}

TEST(Greed, SendsThirtyMegabytesOfPhotosAndVoicesAnHour) {
    RunningServer server(0, [](Server::Routes& routes) {
        routes.Get<NRes>("/api/test/photo", [](Server::Call& call, NRes&) {
            Server::Chat::LimitUploads(call, std::string(400'000, 'x'));
        });
    });
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    int sent = 0;
    for (int i = 0; i < 100; i++) sent += anna.Get<NRes>("/api/test/photo").ok;
    // 75 uploads of 400'000 bytes make exactly 30'000'000; the other 25 are refused.
    EXPECT_EQ(sent, 75);
    EXPECT_TRUE(boris.Get<NRes>("/api/test/photo").ok);
    EXPECT_EQ(anna.Send("POST", "/api/chat/voice?channel=global", std::string(500'001, 'x'))->Status(), 413);
}

class Haste : public PhoneHere {};

// More payments in a moment than the server takes: some are refused, some hear nothing at first.
TEST_F(Haste, NeitherLosesNorMakesMoney) {
    constexpr int64_t gift = 500;
    const int64_t begin = Game::Money();
    int accepted = 0;
    for (int i = 0; i < 350; i++) {
        ASSERT_TRUE(Game::Pay(gift, "Благотворительность"));
        Net::PostPaid<NCharityRes>("/api/charity/donate", NCharityReq{gift}, gift, "Возврат",
                                   [&](auto reply) { accepted += reply->ok; });
    }
    // The callbacks write to a local variable, and the sums below hold only when no payment is
    // left open.
    ASSERT_TRUE(Soon([] { return Game::S->paidOps.empty(); }));
    const int64_t given = server.Data().Find("SELECT ifnull(sum(total), 0) FROM donors").Number(0);
    // What left the purse must equal what the server booked: every refused gift came back once,
    // and no booked one did.
    EXPECT_EQ(Game::Money(), begin - given);
    EXPECT_GE(given, accepted * gift);
    EXPECT_GT(accepted, 0);
    // If all 350 were accepted, the limit was never met and the test would show nothing.
    EXPECT_LT(accepted, 350);
}

TEST(Greed, MakesOnlyHimselfWait) {
    auto burn = [](Server::Routes& routes) {
        routes.Get<NRes>("/api/test/burn", [](Server::Call&, NRes&) {
            // Burns a twentieth of a second of processor time; sleeping would not use up what is
            // measured here.
            const auto end = std::clock() + CLOCKS_PER_SEC / 20;
            while (std::clock() < end) continue;
        });
    };
    RunningServer server(0, burn, 0.2);
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    int served = 0;
    for (int i = 0; i < 50; i++) served += anna.Get<NRes>("/api/test/burn").ok;
    // The bounds are wide because the count depends on the machine: some calls must pass, and at
    // least half of the 50 must not.
    EXPECT_GE(served, 2);
    EXPECT_LE(served, 25);
    EXPECT_EQ(anna.Get<NMeRes>("/api/me").error, NRes::TooFast);
    const auto op = FakePhone::NewOp();
    EXPECT_FALSE(anna.Pay<NRes>("/api/me/terms", NTermsReq{.version = 2}, 5, op).ok);
    EXPECT_TRUE(boris.Get<NMeRes>("/api/me").ok);
    server.Restart(60);
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
    // Анна is served again, yet this operation stays refused. Its payer took the money back on
    // hearing no, so a later yes would be unpaid.
    EXPECT_FALSE(anna.Pay<NRes>("/api/me/terms", NTermsReq{.version = 2}, 5, op).ok)
        << "the money is back already";
}

}  // namespace
