// The stock exchange: who holds, manages and pays what, and that neither shares nor money are lost on the
// way.
#include "Engine/Random.h"
#include "Game/Company/Shares.h"
#include "Net/Wire/WireClubs.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WirePlayerCard.h"
#include "Net/Wire/WireStocks.h"
#include "Net/Wire/WireWorks.h"
#include "exchange_books.h"
#include "fake_phone.h"
#include "staff_here.h"

namespace {

using Game::Shares::Worth;

// In seconds, the unit that Later() and the server's shift of its clock take.
constexpr int64_t Minute = 60, Hour = 3600;

// Each test has a server of its own with an empty database, three phones and one running sum,
// `kept`. Whatever a phone pays goes through Paid(), which adds to `kept`; Delete() takes off what
// leaves with a player; Reckon() then compares `kept` with what the database holds. A payment sent
// past Paid() would make the next Reckon() fail.
struct Exchange : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
    int64_t kept = 0;  // what players have paid, less what they got back at once

    // Vera reports nothing on purpose: some tests need a player without a business.
    void SetUp() override {
        Report(anna);
        Report(boris);
    }
    // 1 000 ₽ an hour are 720 000 ₽ for all shares.
    static void Report(FakePhone& who, int32_t form = 3, int64_t income = 1000) {
        // List() offers 1 000 shares at 720, so with this income a company starts at exactly its
        // fair price, and the tests can expect round multiples of 720.
        const NSnapReq report{.level = 80, .bizForm = form, .bizIncome = income, .docs = "=", .garage = "="};
        ASSERT_TRUE(who.Post("/api/me/snapshot", report).ok);
    }
    // Only an accepted payment counts. If the server refused one and still booked it, or sent it
    // back to the inbox, Reckon() would find the difference.
    NStocksRes Paid(FakePhone& who, const std::string& path, const auto& request, int64_t amount) {
        auto reply = who.Pay<NStocksRes>("/api/stocks/" + path, request, amount);
        if (reply.ok) kept += amount;
        return reply;
    }
    // Lists 1 000 shares, of which `sell` go on offer at 720 and the rest stay with the founder:
    // by default 600 and 400. The offered ones are still hers until somebody buys them. The new
    // company is taken to be the last in the list.
    int64_t List(FakePhone& who, const std::string& ticker = "АННА", int64_t sell = 600) {
        const NIpoReq request{
            .name = "Ромашка", .ticker = ticker, .shares = 1000, .price = 720, .sell = sell};
        const auto reply = Paid(who, "ipo", request, Game::Shares::ListingFee);
        EXPECT_EQ(reply.error, "");
        return who.Get<NStocksRes>("/api/stocks").list.back().id;
    }
    // The path below /api/stocks/: "1" for the company itself, "1/sell" for something done with
    // it.
    static std::string Of(int64_t company, const std::string& what = "") {
        return std::to_string(company) + (what.empty() ? "" : "/" + what);
    }
    // An empty company, with id 0, stands for one that no longer exists, so a test can ask for it
    // without checking first.
    static NCompany Seen(FakePhone& who, int64_t company) {
        const auto reply = who.Get<NStocksRes>("/api/stocks/" + Of(company));
        return reply.company ? *reply.company : NCompany();
    }
    // For what costs nothing: it goes without the payment headers that Paid() sends.
    static NStocksRes Do(FakePhone& who, int64_t company, const std::string& what, const NStockReq& request) {
        return who.Post<NStocksRes>("/api/stocks/" + Of(company, what), request);
    }
    // Takes from one offer only, the first in the book that is not the buyer's own, and pays
    // exactly that offer's price. Whoever wants more than that offer holds must call it again.
    // When nobody else sells, it returns an empty reply and sends nothing.
    NStocksRes Buy(FakePhone& who, int64_t company, int64_t qty) {
        for (auto& offer : Seen(who, company).asks)
            if (offer.seller != who.id)
                return Paid(who, Of(company, "buy"),
                            NStockReq{.order = offer.id, .qty = qty, .price = offer.price},
                            Worth(qty, offer.price));
        return {};
    }
    void Delete(FakePhone& who) {  // and with her all that she has received
        // It must be read before the request, since the inbox rows go with the player.
        kept -= Received(who);
        ASSERT_TRUE(who.Post("/api/me/delete").ok);
    }
    // The shifts add up over a test: Restart() adds to the clock and keeps the data folder. The
    // phones stay logged in and sign with the shifted time, as FakePhone adds the server's
    // ClockAhead() to its own clock.
    void Later(int64_t seconds) {
        server.Restart(static_cast<double>(seconds));
    }  // with a minute's work done

    int64_t Number(const std::string& sql) { return server.Data().Find(sql).Number(0); }
    // Title and text are joined with nothing between them and notes with "; ", oldest first, which
    // is why the expected strings look run together. Without notes it is an empty string.
    std::string Notes(FakePhone& who) {
        return server.Data()
            .Find(
                "SELECT coalesce(group_concat(title || text, '; '), '') FROM "
                "(SELECT * FROM notes WHERE player = ? ORDER BY id)",
                who.id)
            .Text(0);
    }
    // The title is a prefix, so the default counts everything in the inbox.
    int64_t Received(FakePhone& who, const std::string& title = "") {
        return server.Data()
            .Find("SELECT coalesce(sum(amount), 0) FROM inbox WHERE owner = ? AND title LIKE ?", who.id,
                  title + "%")
            .Number(0);
    }
    // All money paid in must be either in an inbox or still with the exchange: its till, dividends
    // due, or the rest kept by a company. It works only while no test puts money into the tables
    // by hand.
    void Reckon() {
        auto db = server.Data();
        ExpectSharesBalance(db);
        EXPECT_EQ(Number("SELECT coalesce(sum(amount), 0) FROM inbox") + KeptByExchange(db), kept);
    }
};

TEST_F(Exchange, WhoeverBuysTheMajorityManages) {
    const int64_t id = List(anna);
    // A rise from nothing holds at once; the cut further down has to go before the board.
    ASSERT_EQ(Do(anna, id, "policy", {.pct = 0.5f}).error, "");
    EXPECT_FALSE(anna.Post<NWorksRes>("/api/works/liquidate", NWorkReq()).ok)
        << "she manages a listed company";
    // 510 of 1 000 is just over half; Anna keeps 490.
    EXPECT_EQ(Buy(boris, id, 510).error, "");
    // The seller gets the price less one percent: 367 200 - 3 672 = 363 528. The fee stays in the
    // till.
    EXPECT_EQ(Received(anna, "Биржа: продажа акций АННА"), 510 * 720 - 510 * 720 / 100);
    EXPECT_FALSE(Do(boris, id, "policy", {.pct = 0.2f}).ok) << "not yet";
    // Who manages is settled by the work of each minute, not by the purchase, so the test has to
    // let one pass.
    Later(Minute);
    EXPECT_EQ(Seen(anna, id).owner, boris.id);
    EXPECT_EQ(Seen(anna, id).founder, anna.id);
    // She is still the founder, but no longer manages, and that is what held her business back.
    EXPECT_TRUE(anna.Post<NWorksRes>("/api/works/liquidate", NWorkReq()).ok);

    // He cuts the dividends, she votes against it: a tie is a yes.
    EXPECT_NE(Do(boris, id, "policy", {.pct = 0.2f}).error, "") << "the board decides";
    EXPECT_FALSE(Do(boris, id, "policy", {.pct = 0.1f}).ok) << "one at a time";
    const auto proposal = Seen(anna, id).proposals.at(0);
    // Voting twice is allowed but counts once, as the size of `no` shows below. Vera holds no
    // share and may not vote at all.
    for (int times = 0; times < 2; times++) EXPECT_TRUE(Do(anna, id, "vote", {.proposal = proposal.id}).ok);
    EXPECT_FALSE(Do(vera, id, "vote", {.proposal = proposal.id}).ok);
    EXPECT_EQ(Seen(anna, id).proposals.at(0).no.size(), 1u);
    // A vote lasts an hour. After 58 minutes the old policy still stands; three minutes more make
    // 61, and the new one is in force.
    Later(Hour - 2 * Minute);
    EXPECT_FLOAT_EQ(Seen(anna, id).divPct, 0.5f);
    Later(3 * Minute);
    EXPECT_FLOAT_EQ(Seen(anna, id).divPct, 0.2f);
    EXPECT_EQ(Seen(anna, id).proposals.at(0).status, NProposal::Accepted);

    // Her business pays him.
    EXPECT_FALSE(Paid(boris, Of(id, "payout"), NStockReq{.amount = 1000}, 1000).ok);
    // The founder's business pays, whoever manages. Her own 490 shares get no part of it, so all 1
    // 001 go to Boris, the only other holder.
    EXPECT_EQ(Paid(anna, Of(id, "payout"), NStockReq{.amount = 1001}, 1001).error, "");
    EXPECT_EQ(Seen(boris, id).myDivPending, 1001);
    // Until then the money waits among the dividends due; the minute's work moves it to the inbox.
    Later(3 * Minute);
    EXPECT_EQ(Received(boris, "Дивиденды АННА"), 1001);
    Reckon();
}

TEST_F(Exchange, WhoIsDueLessThanARoubleEachMinuteHasItWhenItIsOne) {
    const int64_t id = List(anna);
    ASSERT_EQ(Buy(boris, id, 1).error, "");
    ASSERT_EQ(Buy(vera, id, 399).error, "");
    // Each payment of 90 is split over the 400 shares that are not Anna's: 0.225 for Boris's one,
    // 89.775 for Vera's 399.
    const auto pay = [&](int minutes) {
        for (int i = 0; i < minutes; i++)
            ASSERT_EQ(Paid(anna, Of(id, "payout"), NStockReq{.amount = 90}, 90).error, "");
    };
    pay(4);
    EXPECT_EQ(Seen(boris, id).myDivPending, 0) << "0.9 of a rouble";
    // Five payments make 1.125, so the first whole rouble is due and 0.125 stays as parts.
    pay(1);
    EXPECT_EQ(Seen(boris, id).myDivPending, 1);
    Later(3 * Minute);
    EXPECT_EQ(Received(boris, "Дивиденды АННА"), 1);
    // 399 shares times 1.125 are 448.875. Her 0.875 and his 0.125 make one whole rouble still with
    // the exchange, which is why KeptByExchange() adds the parts of all players before it divides.
    EXPECT_EQ(Received(vera, "Дивиденды АННА"), 448);
    Reckon();

    // What he had of the next rouble stays his, whoever holds the share meanwhile.
    ASSERT_EQ(Do(boris, id, "sell", {.qty = 1, .price = 1}).error, "");
    ASSERT_EQ(Buy(vera, id, 1).error, "");
    // Vera holds all 400 shares now, so these ten payments leave his 0.125 as it is.
    pay(10);
    ASSERT_EQ(Do(vera, id, "sell", {.qty = 1, .price = 1}).error, "");
    ASSERT_EQ(Buy(boris, id, 1).error, "");
    // 0.9 more for his share. With the 0.125 kept from before that is 1.025, a second rouble;
    // without it he would get nothing.
    pay(4);
    Later(3 * Minute);
    EXPECT_EQ(Received(boris, "Дивиденды АННА"), 2);
    Reckon();
    Delete(boris);
    Reckon();
    // Vera's 399 and the one that Boris left to the state: she pays for every share that is not
    // hers. The trades at 1 have not lowered the price.
    ASSERT_EQ(Paid(anna, Of(id, "liquidate"), NStockReq{.amount = 400 * 720}, 400 * 720).error, "");
    Reckon();
}

TEST_F(Exchange, AFounderWhoHasSoldAllHerSharesMayCloseHerBusiness) {
    const int64_t id = List(anna);
    FakePhone gleb(server, "Глеб");
    for (auto* buyer : {&boris, &vera, &gleb})  // none of them gets the majority
        ASSERT_EQ(Buy(*buyer, id, 200).error, "");
    ASSERT_EQ(Do(anna, id, "sell", {.qty = 400, .price = 720}).error, "");
    // They end with 400, 400 and 200. Nobody has more than half, so Anna goes on managing without
    // a single share.
    for (auto* buyer : {&boris, &vera}) ASSERT_EQ(Buy(*buyer, id, 200).error, "");
    Later(Minute);
    EXPECT_EQ(Seen(anna, id).owner, anna.id);
    EXPECT_EQ(Seen(anna, id).mine, 0);
    // A manager may otherwise not close her business, as the first test shows; holding nothing
    // makes the difference.
    EXPECT_EQ(anna.Post<NWorksRes>("/api/works/liquidate", NWorkReq()).error, "");
}

TEST_F(Exchange, MoreVotesAgainstRejectWhatTheManagerWants) {
    const int64_t id = List(anna);
    ASSERT_EQ(Buy(boris, id, 200).error, "");
    ASSERT_EQ(Buy(vera, id, 100).error, "");
    // 60 of 1 000 is within the tenth that may be issued without asking. A second 60 would make
    // 120 in the same day, so it becomes a proposal and the reply says so in `error`.
    EXPECT_EQ(Do(anna, id, "emit", {.qty = 60}).error, "");
    EXPECT_NE(Do(anna, id, "emit", {.qty = 60}).error, "") << "above 10 % in a day";
    const int64_t proposal = Seen(anna, id).proposals.at(0).id;
    // Votes count by member, not by share: these two hold 300 against Anna's 700 and still win two
    // to one.
    for (auto* member : {&boris, &vera}) EXPECT_TRUE(Do(*member, id, "vote", {.proposal = proposal}).ok);
    Later(Hour + Minute);
    EXPECT_EQ(Seen(anna, id).proposals.at(0).status, NProposal::Rejected);
    // Only the first 60 came into being.
    EXPECT_EQ(Seen(anna, id).shares, 1060);
    Reckon();
}

TEST_F(Exchange, RefusesInWordsWhatIsNotPossible) {
    const NIpoReq good{.name = "Ромашка", .ticker = "РОМА", .shares = 1000, .price = 720, .sell = 300};
    // Changes one thing in a request that is otherwise good and returns what the server says; an
    // empty text means that it was accepted.
    const auto list = [&](FakePhone& who, auto change, int64_t paid = Game::Shares::ListingFee) {
        auto request = good;
        change(request);
        return Paid(who, "ipo", request, paid).error;
    };
    const auto same = [](auto&) {};
    EXPECT_NE(list(vera, same), "") << "no company, no level";
    EXPECT_NE(list(anna, same, 1), "");
    EXPECT_NE(list(anna, [](auto& r) { r.ticker = "Р"; }), "");
    EXPECT_NE(list(anna, [](auto& r) { r.ticker = "РО-МА"; }), "");
    // The fair price is 720, and a listing may ask from a third of it to three times as much: 240
    // to 2 160. These two are one step outside.
    EXPECT_NE(list(anna, [](auto& r) { r.price = 239; }), "") << "below a third of what is fair";
    EXPECT_NE(list(anna, [](auto& r) { r.price = 2161; }), "");
    EXPECT_NE(list(anna, [](auto& r) { r.sell = 1001; }), "");
    EXPECT_NE(list(anna, [](auto& r) { r.shares = INT64_MAX, r.price = 1; }), "");
    // The unchanged request goes through, so each refusal above came from the one thing changed.
    // The three below need this company to exist.
    EXPECT_EQ(list(anna, same), "");
    EXPECT_EQ(list(boris, [](auto& r) { r.ticker = "POMA"; }), "Тикер POMA уже занят") << "in Latin letters";
    EXPECT_NE(list(anna, [](auto& r) { r.ticker = "ДРУГ"; }), "") << "one company each";
    EXPECT_NE(list(boris, same), "") << "the ticker is taken";

    // The refused listings must not have made a company: the accepted one is the first, with id 1.
    const int64_t id = Seen(anna, 1).id;
    const auto offer = Seen(boris, id).asks.at(0);
    // Anna has 700 shares that are not on offer, and nobody else has any. Each row breaks one
    // rule: too many shares, a wrong price, too little paid, somebody else's order, no right to
    // decide. In the long buyback row the product of quantity and price does not fit into 64 bits
    // and wraps to exactly the negative amount given, so comparing the two is not enough to refuse
    // it.
    const struct {
        FakePhone& who;
        std::string what;
        NStockReq request;
        int64_t paid;
    } cases[] = {
        {anna, "sell", {.qty = 701, .price = 720}, 0},
        {anna, "sell", {.qty = 10, .price = 0}, 0},
        {anna, "sell", {.qty = -10, .price = 720}, 0},
        {anna, "sell", {.qty = 700, .price = 9'999'999'999'999'999}, 0},
        {boris, "cancel", {.order = offer.id}, 0},
        {anna, "buy", {.order = offer.id, .qty = 1, .price = 720}, 720},
        {boris, "buy", {.order = offer.id, .qty = 2, .price = 720}, 720},
        {boris, "buy", {.order = offer.id, .qty = 301, .price = 720}, 301 * 720},
        {boris, "buy", {.order = offer.id, .qty = 1, .price = 700}, 700},
        {boris, "buy", {.order = 999, .qty = 1, .price = 720}, 720},
        {boris, "policy", {.pct = 0.2f}, 0},
        {anna, "policy", {.pct = 0.6f}, 0},
        {anna, "policy", {.pct = -1}, 0},
        {anna, "policy", {.pct = 1e30f}, 0},
        {anna, "emit", {.qty = 501}, 0},
        {anna,
         "buyback",
         {.qty = 999'999'999, .price = 9'999'999'999, .amount = -8'446'744'084'709'551'615},
         0},
        {anna, "buyback", {.qty = 10, .price = 720}, 7200},  // there is no other seller
        {anna, "dividend", {.perShare = 5}, 5000},
        {anna, "squeeze", {}, 0},
        {boris, "liquidate", {}, 720'000},
        {anna, "payout", {.amount = 100}, 100},  // nobody to pay
    };
    // Nothing refused is added to `kept`, so at the end Reckon() expects the one listing fee and
    // nothing else.
    for (auto& [who, what, request, paid] : cases) {
        const auto reply = Paid(who, Of(id, what), request, paid);
        EXPECT_FALSE(reply.ok) << what << " " << request.qty;
        EXPECT_FALSE(reply.error.empty());
    }
    EXPECT_FALSE(Do(boris, 99, "sell", {.qty = 1, .price = 1}).ok);
    Reckon();
}

TEST_F(Exchange, ABuyBackRetiresTheCheapestSharesAndReturnsTheRest) {
    const int64_t id = List(anna);
    // He sells all 300 again at three prices, and only the first two are within the limit of 700
    // below.
    ASSERT_EQ(Buy(boris, id, 300).error, "");
    EXPECT_TRUE(Do(boris, id, "sell", {.qty = 100, .price = 500}).ok);
    EXPECT_TRUE(Do(boris, id, "sell", {.qty = 100, .price = 600}).ok);
    EXPECT_TRUE(Do(boris, id, "sell", {.qty = 100, .price = 900}).ok);
    // The full limit is paid in advance, 105 000. The 100 at 500 and 50 of those at 600 cost 80
    // 000, and the other 25 000 come back.
    EXPECT_EQ(Paid(anna, Of(id, "buyback"), NStockReq{.qty = 150, .price = 700}, 150 * 700).error, "");
    const auto seen = Seen(boris, id);
    EXPECT_EQ(seen.shares, 850);
    EXPECT_EQ(seen.retired, 150);
    EXPECT_EQ(seen.mine, 150);
    EXPECT_EQ(seen.price, 600) << "of the last trade";
    EXPECT_EQ(Received(anna, "Возврат: остаток выкупа АННА"), 150 * 700 - 100 * 500 - 50 * 600);
    // Within 700 only the other 50 at 600 are left to buy.
    EXPECT_NE(Paid(anna, Of(id, "buyback"), NStockReq{.qty = 500, .price = 700}, 500 * 700).error, "")
        << "it tells that there were fewer";
    Reckon();
}

TEST_F(Exchange, WhoeverEndsACompanyPaysTheOthersTodaysPrice) {
    const int64_t id = List(anna);
    ASSERT_EQ(Buy(boris, id, 50).error, "");
    ASSERT_EQ(Buy(vera, id, 30).error, "");
    // 10 for each of the 80 shares that are not Anna's; 300 of it is Vera's.
    ASSERT_EQ(Paid(anna, Of(id, "dividend"), NStockReq{.perShare = 10}, 800).error, "");
    // Asked with the name of what is planned, the server quotes what that would cost: `price` for
    // one share and `cap` for all that others hold. For a squeeze it is a tenth above the usual
    // price, 720 + 72 = 792.
    const auto quote = anna.Get<NStocksRes>("/api/stocks/" + Of(id, "squeeze")).company;
    ASSERT_TRUE(quote);
    EXPECT_EQ(quote->price, 792);
    EXPECT_EQ(quote->cap, 80 * 792);
    EXPECT_FALSE(Paid(anna, Of(id, "squeeze"), NStockReq{.amount = 80 * 720}, 80 * 720).ok) << "yesterday's";
    // The sum must match the quote exactly: 80 * 792 = 63 360.
    EXPECT_EQ(Paid(anna, Of(id, "squeeze"), NStockReq{.amount = quote->cap}, quote->cap).error, "");
    EXPECT_EQ(Seen(anna, id).mine, 1000);
    // No fee is taken here, and the dividend has reached her too, though no time has passed.
    EXPECT_EQ(Received(vera), 30 * 792 + 300);
    Reckon();

    ASSERT_EQ(Buy(vera, id, 400).error, "");
    // Ending the company costs the plain price, without the tenth on top.
    EXPECT_EQ(Paid(anna, Of(id, "liquidate"), NStockReq{.amount = 400 * 720}, 400 * 720).error, "");
    EXPECT_TRUE(anna.Get<NStocksRes>("/api/stocks").list.empty());
    EXPECT_EQ(Received(vera, "Биржа: ликвидация АННА"), 400 * 720);
    Reckon();
}

TEST_F(Exchange, NeitherOneShareNorASoldBusinessMakesThePriceForAllOthers) {
    // Selling all 490 empties the order book, so the single shares offered below are the only ones
    // to buy. Anna keeps 510 and after two trades 508, and so goes on managing.
    const int64_t id = List(anna, "АННА", 490);
    ASSERT_EQ(Buy(boris, id, 490).error, "");
    Report(anna, 3, 0);
    auto price = [&] { return anna.Get<NStocksRes>("/api/stocks/" + Of(id, "liquidate")).company->price; };
    // One share changes hands at any price the test likes, as somebody would do to move the price
    // for all others.
    auto trade = [&](int64_t sum) {
        ASSERT_TRUE(Do(anna, id, "sell", {.qty = 1, .price = sum}).ok);
        ASSERT_EQ(Buy(vera, id, 1).error, "");
    };
    trade(1);
    EXPECT_EQ(price(), 720);
    Later(20 * 24 * Hour);
    EXPECT_EQ(price(), 720) << "the best income of a month";
    // However much is paid for one share, the quote stops at three times the fair price, 2 160.
    trade(1'000'000'000'000);
    EXPECT_EQ(price(), 3 * 720);
    EXPECT_EQ(Do(anna, id, "emit", {.qty = 10}).error, "") << "however dear one share was";
    // Now the income of 1 000 is more than a month old and no longer holds the price up.
    Later(40 * 24 * Hour);
    EXPECT_LT(price(), 720);
    Reckon();
}

TEST_F(Exchange, WhoeverLeavesTheGameLeavesHisSharesToTheState) {
    // Nothing of the second company is offered, so Boris is its only holder and it ends with him.
    const int64_t id = List(anna), other = List(boris, "БОР", 0);
    ASSERT_EQ(Buy(boris, id, 200).error, "");
    ASSERT_EQ(Buy(vera, id, 40).error, "");
    EXPECT_TRUE(Do(boris, id, "sell", {.qty = 50, .price = 900}).ok);
    Delete(boris);
    // Seen() gives id 0 for a company that is gone.
    EXPECT_EQ(Seen(vera, other).id, 0) << "nobody else held any of it";
    const auto asks = Seen(vera, id).asks;
    ASSERT_EQ(asks.size(), 2u);
    // The 50 that he had offered at 900 and his other 150 are one offer of the state now. Anna's
    // remaining 360 come before it.
    EXPECT_EQ(asks[1].nick + " " + std::to_string(asks[1].qty), "Государство 200");
    Reckon();

    // Raising the dividends needs no vote, though others hold shares.
    ASSERT_EQ(Do(anna, id, "policy", {.pct = 0.5f}).error, "");
    Delete(anna);
    EXPECT_EQ(Seen(vera, id).divPct, 0) << "nobody's business pays them";
    EXPECT_EQ(Notes(vera),
              "Дивиденды больше не платятся«Ромашка» [АННА]; "
              "Основатель покинул компанию«Ромашка» [АННА] · управляет Государство");
    // Written past the server, so only the minute's work can put it right.
    server.Data().Run("UPDATE companies SET divPct = 0.5");  // as an older server left it
    Later(Minute);
    EXPECT_EQ(Seen(vera, id).owner, 0);
    EXPECT_EQ(Seen(vera, id).divPct, 0);
    // With her 40 that makes 540 of 1 000. Two purchases, as Buy() takes from one offer only.
    for (const int64_t qty : {200, 300}) ASSERT_EQ(Buy(vera, id, qty).error, "");
    Later(Minute);
    EXPECT_EQ(Seen(vera, id).owner, vera.id) << "it can be had again";
    Reckon();
}

// The business of whoever manages a company without a founder earns for it, and is another with each of them.
TEST_F(Exchange, WithoutAFounderEachManagerPromisesForHimself) {
    const int64_t id = List(anna), own = List(boris, "БОР", 400);
    ASSERT_EQ(Buy(vera, id, 510).error, "");
    ASSERT_EQ(Buy(boris, id, 40).error, "");
    Later(Minute);
    // Vera manages, but the promise is still on the profit of Anna, the founder.
    ASSERT_EQ(Do(vera, id, "policy", {.pct = 0.5f}).error, "");
    Delete(anna);
    EXPECT_EQ(Seen(vera, id).owner, vera.id);
    EXPECT_EQ(Seen(vera, id).divPct, 0) << "of Anna's profit, not hers";
    ASSERT_EQ(Do(vera, id, "policy", {.pct = 0.2f}).error, "");
    // With the founder gone it is the manager's business that may pay.
    EXPECT_EQ(Paid(vera, Of(id, "payout"), NStockReq{.amount = 500}, 500).error, "");
    // So that the notes compared below are only those of the change of manager.
    server.Data().Run("DELETE FROM notes");

    // Vera is left with 400 and Boris gets 150: nobody has more than half, and without a founder
    // the company has no manager and pays nothing.
    ASSERT_EQ(Do(vera, id, "sell", {.qty = 110, .price = 100}).error, "");
    ASSERT_EQ(Buy(boris, id, 110).error, "");
    Later(3 * Minute);
    EXPECT_EQ(Seen(boris, id).owner, 0);
    EXPECT_EQ(Seen(boris, id).divPct, 0);
    EXPECT_EQ(Notes(boris), "Дивиденды больше не платятся«Ромашка» [АННА]");
    EXPECT_GT(Received(boris, "Дивиденды АННА"), 0) << "what was his before stays his";

    // The state offers the 450 that Anna left, her 400 and 50 unsold ones. With them Boris has
    // 600. Each offer is bought whole.
    for (auto& offer : Seen(boris, id).asks)
        ASSERT_EQ(
            Paid(boris, Of(id, "buy"), NStockReq{.order = offer.id, .qty = offer.qty, .price = offer.price},
                 Worth(offer.qty, offer.price))
                .error,
            "");
    Later(Minute);
    EXPECT_EQ(Seen(boris, id).owner, boris.id);
    EXPECT_EQ(Do(boris, id, "policy", {.pct = 0.2f}).error,
              "Ваш бизнес платит дивиденды только акционерам БОР. Здесь доступны разовые дивиденды");
    // His business can promise its profit to one company only, and that is the one he founded.
    EXPECT_EQ(Do(boris, own, "policy", {.pct = 0.2f}).error, "");
    EXPECT_EQ(Paid(boris, Of(id, "dividend"), NStockReq{.perShare = 1},
                   Seen(boris, id).shares - Seen(boris, id).mine)
                  .error,
              "");
    // This gives both companies a policy. The minute's work must clear the one that Boris only
    // manages and leave his own as it is.
    server.Data().Run("UPDATE companies SET divPct = 0.2");  // as an older server allowed it
    Later(Minute);
    EXPECT_EQ(Seen(boris, id).divPct, 0);
    EXPECT_FLOAT_EQ(Seen(boris, own).divPct, 0.2f);
    Reckon();
}

TEST_F(Exchange, WhoSoldTheMajorityDecidesNothingMore) {
    const int64_t id = List(anna);
    ASSERT_EQ(Buy(boris, id, 510).error, "");
    // 60 would be within the daily tenth, but they would give her 550 of 1 060 and with them the
    // majority that she has just sold.
    EXPECT_NE(Do(anna, id, "emit", {.qty = 60}).error, "") << "to herself, until he has less than half";
    Later(Minute);
    EXPECT_EQ(Seen(boris, id).owner, boris.id);
}

TEST_F(Exchange, WhoeverIsLeftHearsAtOnceWhoManages) {
    const std::string company = "«Ромашка» [АННА]";
    const int64_t id = List(anna);
    ASSERT_EQ(Buy(boris, id, 510).error, "");
    ASSERT_EQ(Buy(vera, id, 10).error, "");
    Later(Minute);
    server.Data().Run("DELETE FROM notes");
    // No time passes after this: leaving the game settles at once who manages, unlike a trade,
    // which waits for the minute's work.
    Delete(boris);
    EXPECT_EQ(Seen(vera, id).owner, anna.id);
    EXPECT_EQ(Notes(anna), "Вы управляете компанией" + company);
    EXPECT_EQ(Notes(vera), "") << "nothing changes for her";

    // The first 80 are all that is left of Anna's offer; the 500 come from what Boris left to the
    // state. Vera has 590 then, but does not manage yet, as no minute has passed.
    for (const int64_t qty : {80, 500}) ASSERT_EQ(Buy(vera, id, qty).error, "");
    server.Data().Run("DELETE FROM notes");
    Delete(anna);
    EXPECT_EQ(Seen(vera, id).owner, vera.id);
    // FakePhone gives every player the same last name.
    EXPECT_EQ(Notes(vera), "Вы управляете компанией" + company + "; Основатель покинул компанию" + company +
                               " · управляет Вера Орлов");
    Reckon();
}

TEST_F(Exchange, TellsHowLongTheFounderHasNotPlayed) {
    const int64_t id = List(anna);
    Later(5 * 24 * Hour);
    // The server's clock is that of the machine plus the shift, so the test has to add the shift
    // too.
    const double now = double(Engine::Clock::UtcMs()) / 1000 + server.ClockAhead();
    EXPECT_NEAR(now - double(Seen(vera, id).seen), 5.0 * 24 * Hour, Hour);
}

TEST_F(Exchange, WithoutTradesThePriceGoesWhereItIsFair) {
    const int64_t id = List(anna);
    Report(anna, 3, 2000);
    // Twice the income, twice the fair price; the price itself starts from the old 720 and has to
    // move there.
    EXPECT_EQ(Seen(anna, id).fair, 1440);
    Later(12 * Hour);
    const auto half = Seen(anna, id);
    EXPECT_GT(half.price, 1100);
    EXPECT_LT(half.price, 1400);
    EXPECT_EQ(half.open, 720);
    // For the server this is one step, so the last price it knows from an earlier day is the one
    // seen after the first twelve hours.
    Later(30 * 24 * Hour);
    EXPECT_EQ(Seen(anna, id).price, 1440);
    EXPECT_EQ(Seen(anna, id).open, half.price) << "the last price of the day before";
    Report(anna, 0, 5'000'000);
    EXPECT_EQ(Seen(anna, id).incomeHour, 0) << "without a company of her own hers earns nothing";
}

TEST_F(Exchange, OnlyTheStaffTakesACompanyAway) {
    const int64_t id = List(anna);
    ASSERT_EQ(Buy(vera, id, 10).error, "");
    const auto path = "/api/qel/admin/stock/" + std::to_string(id) + "/delete";
    EXPECT_FALSE(boris.Post(path, NStaffPlayerReq{.reason = "Хочу"}).ok);
    // The same request is refused with 5 and accepted with 6: being on the staff is not enough.
    SignIn(server, boris, 5);
    EXPECT_FALSE(boris.Post(path, NStaffPlayerReq{.reason = "Рано"}).ok);
    SignIn(server, boris, 6);
    EXPECT_TRUE(boris.Post(path, NStaffPlayerReq{.reason = "Мошенничество"}).ok);
    // Ten shares at 720. Anna gets nothing for the 990 that are hers, but both are told the
    // reason.
    EXPECT_EQ(Received(vera, "Биржа: ликвидация"), 7200);
    EXPECT_EQ(Received(anna, "Биржа: ликвидация"), 0);
    for (auto* phone : {&anna, &vera})
        EXPECT_TRUE(server.Data().Find(
            "SELECT 1 FROM notes WHERE player = ? AND instr(text, 'Мошенничество')", phone->id));
}

TEST_F(Exchange, ItsManagerGivesItANameALogoAndAdverts) {
    const int64_t id = List(anna);
    const auto path = "/api/stocks/" + Of(id);
    EXPECT_FALSE(boris.Post(path + "/rename", NIpoReq{.name = "Моё"}).ok);
    // Spaces at the ends go and the line break becomes a space, so a name always fits on one line.
    EXPECT_TRUE(anna.Post(path + "/rename", NIpoReq{.name = " Моя\nРомашка "}).ok);
    EXPECT_EQ(Seen(boris, id).name, "Моя Ромашка");
    EXPECT_FALSE(anna.Post(path + "/logo", NClubReq{.data = "AAAA"}).ok) << "no picture";
    EXPECT_TRUE(anna.Post<NStocksRes>(path + "/bump", NBumpReq{"Берите!"}).ok);
    EXPECT_FALSE(anna.Post<NStocksRes>(path + "/bump", NBumpReq{}).ok);
    // The advert appears as a card in the global chat, with its text in quotation marks.
    const auto card = boris.Get<NChatRes>("/api/chat?channel=global").messages.at(0);
    EXPECT_EQ(card.ck + " " + card.ct, "stock Моя Ромашка");
    EXPECT_NE(card.ci.find("«Берите!»"), std::string::npos);
}

// Whatever three players do, in whatever order, and with sums that cannot be right.
TEST_F(Exchange, NothingIsEverLostOrMadeFromNothing) {
    // A fixed seed: the same steps in each run, so that a failure can be repeated.
    Engine::Random chance(11);
    FakePhone* players[] = {&anna, &boris, &vera};
    const int64_t ids[] = {List(anna), List(boris, "БОР", 400)};
    // Selling is there three times, as without offers nobody could buy anything.
    const char* free[] = {"sell", "sell", "sell", "emit", "policy", "vote", "cancel"};
    const char* paid[] = {"buyback", "dividend", "payout", "squeeze"};
    int done = 0;
    for (int step = 0; step < 600; step++) {
        auto& who = *players[chance.Next(3)];
        const int64_t id = ids[chance.Next(2)];
        const auto company = Seen(who, id);
        const int64_t qty = 1 + chance.Next(200), price = 500 + chance.Next(400);
        // A third of the steps buy, four ninths do something free and two ninths something paid.
        // Many are refused, for instance because the player does not manage the company.
        if (chance.Next(3) == 0) {
            done += Buy(who, id, qty).ok;
        } else if (chance.Next(3)) {
            NStockReq request{.qty = qty, .price = price, .pct = static_cast<float>(chance.Next(6)) / 10};
            if (!company.myOrders.empty()) request.order = company.myOrders[0].id;
            done += Do(who, id, free[chance.Next(7)], request).ok;
        } else {
            const std::string what = paid[chance.Next(4)];
            const int64_t others = company.shares - company.mine;
            const auto quote = who.Get<NStocksRes>("/api/stocks/" + Of(id, "squeeze")).company;
            // What the server should ask for in each case, so that some payments are accepted;
            // without a quote it is 1, which cannot be right.
            const int64_t sum = what == "buyback"    ? Worth(qty, price)
                                : what == "dividend" ? others * 3
                                : what == "payout"   ? price
                                : quote              ? quote->cap
                                                     : 1;
            done += Paid(who, Of(id, what),
                         NStockReq{.qty = qty, .price = price, .perShare = 3, .amount = sum}, sum)
                        .ok;
        }
        // Checked six times on the way, so that a failure is at most a hundred steps from its
        // cause.
        if (step % 100 == 99) {
            Later(Hour);
            Reckon();
        }
    }
    // If nearly everything were refused, the sums would balance and prove nothing.
    EXPECT_GT(done, 150);
    // A player with shares, orders and dividends due leaves, and the books must still balance.
    Delete(boris);
    Later(Hour);
    Reckon();
}

}  // namespace
