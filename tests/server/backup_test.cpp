// The owner sets his server back to a backup: phones know more than it, and nobody loses or gains by that.
#include <filesystem>

#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Schedule.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireStocks.h"
#include "game/add_car.h"
#include "phone_here.h"

namespace {

class Backup : public PhoneHere {
  protected:
    void Make() {
        std::filesystem::remove(file);
        server.Data().Run("VACUUM INTO ?", file);
    }
    void PutBack() {
        // What has happened since is confirmed.
        ASSERT_TRUE(Soon([] { return Game::S->walletOps.empty() && Game::S->inboxPending.empty(); }));
        server.Restart(0, [&] {
            std::filesystem::copy_file(file, server.Folder() + "/server.db",
                                       std::filesystem::copy_options::overwrite_existing);
        });
    }
    static void BuySim() {
        ASSERT_TRUE(Game::Pay(NSimReq::Price, "DER Ozover: вторая сим-карта"));
        Net::PostPaid<NSimRes>(
            "/api/sim/issue", NSimReq(), NSimReq::Price, "Возврат: сим-карта",
            Net::Callback<NSimRes>([](auto reply) { EXPECT_TRUE(reply->ok) << reply->error; }));
        ASSERT_TRUE(Game::S->payments.size() == 1);
    }
    const std::string file = server.Folder() + "/backup.db";
};

}  // namespace

// Also to who has joined since, and whose number is somebody else's then.
TEST_F(Backup, WhatTheServerForgetsIsPaidBackOnce) {
    const int64_t money = Game::S->account;
    for (const bool joined : {false, true}) {
        Make();
        if (joined) {
            Server::Database backup(file);
            backup.Run("UPDATE accounts SET device = 'hers' WHERE id = ?", player);
            backup.Run("DELETE FROM sessions WHERE account = ?", player);
        }
        BuySim();
        ASSERT_TRUE(Soon([] { return !Game::S->boughtThere.empty(); }));
        PutBack();
        EXPECT_TRUE(Soon([=] { return Game::S->account == money; }));
        EXPECT_TRUE(Game::S->boughtThere.empty());
        EXPECT_EQ(Net::Me->id != player, joined);
    }
}

// The server has forgotten nothing: what he sent to others would be there twice.
TEST_F(Backup, WhoseAccountWasDeletedIsPaidBackNothing) {
    BuySim();
    ASSERT_TRUE(Soon([] { return !Game::S->boughtThere.empty() && Game::S->walletOps.empty(); }));
    const int64_t money = Game::S->account;
    server.Restart(0, [&] { server.Data().Run("DELETE FROM accounts WHERE id = ?", player); });
    ASSERT_TRUE(Soon([&] { return Net::Ready() && Net::Me->id != player && Game::S->listsKnown; }));
    driver.Wait(40);  // the server is asked again
    EXPECT_EQ(Game::S->account, money);
    EXPECT_TRUE(Game::S->payments.empty());
}

TEST_F(Backup, ManySmallPaymentsDontHideALargeOne) {
    constexpr int64_t large = 1'000'000;
    const int64_t money = Game::S->account, now = Engine::Clock::UtcMs() / 1000;
    for (int i = 0; i < 200; i++)
        Game::S->boughtThere.push_back(std::make_shared<OpenPayment>(
            OpenPayment{.op = "op" + std::to_string(i), .amount = i ? 1 : large, .at = now}));
    Make();
    BuySim();
    ASSERT_TRUE(Soon([] { return Game::S->payments.empty(); }));
    PutBack();
    EXPECT_TRUE(Soon([=] { return Game::S->account >= money + large; }));
}

// He has had that part of the price. What it was paid with and was dirty is so again.
TEST_F(Backup, WhatWasSoldSinceIsPaidBackLessItsPrice) {
    constexpr int64_t sold = NSimReq::Price / 4, dirty = NSimReq::Price / 2;
    Game::S->account = 0;
    Game::S->cash = NSimReq::Price;
    Game::S->dirtyCash = dirty;
    Make();
    ASSERT_TRUE(Game::Pay(NSimReq::Price, "DER Ozover: вторая сим-карта"));
    Net::PostPaid<NSimRes>(
        "/api/sim/issue", NSimReq(), NSimReq::Price, "Возврат: сим-карта",
        Net::Callback<NSimRes>([](auto reply) { EXPECT_TRUE(reply->ok) << reply->error; }));
    ASSERT_TRUE(Soon([] { return !Game::S->boughtThere.empty(); }));
    server.Data().Run(
        "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload) VALUES(?, 0, ?, 0, 'money', "
        "'Продажа бизнеса: Мойка', '')",
        player, sold);
    Schedule::PollInbox();
    ASSERT_TRUE(Soon([] { return !Game::S->incomeThere.empty(); }));
    PutBack();
    EXPECT_TRUE(Soon([] { return Game::S->cash == NSimReq::Price - sold; }));
    EXPECT_EQ(Game::S->dirtyCash, dirty);
    EXPECT_EQ(Game::S->account, sold);
}

// He has bought Anna's shares for less than he was ready to pay; she was away.
TEST_F(Backup, ABuybackWithARestIsPaidBackOnce) {
    server.Data().Run(
        "INSERT INTO companies(id, founder, owner, name, ticker, color, shares, price, open, created, moved) "
        "VALUES(7, ?1, ?1, 'Рога', 'ROGA', '#FFFFFF', 1000, 500, 500, 1, 1)",
        player);
    server.Data().Run(
        "INSERT INTO holdings(company, player, qty, offered) VALUES(7, ?, 900, 0), (7, ?, 100, 100)", player,
        anna.id);
    server.Data().Run("INSERT INTO share_orders(company, seller, qty, price, time) VALUES(7, ?, 100, 200, 1)",
                      anna.id);
    const int64_t money = Game::S->account;
    Make();
    ASSERT_TRUE(Game::Pay(30'000, "Биржа: обратный выкуп"));
    Net::PostPaid<NRes>("/api/stocks/7/buyback", NStockReq{.qty = 100, .price = 300}, 30'000,
                        "Возврат: выкуп не прошёл",
                        [](auto reply) { EXPECT_TRUE(reply->ok) << reply->error; });
    Schedule::PollInbox();
    ASSERT_TRUE(Soon([=] { return Game::S->account == money - 20'000; })) << "the rest has come";
    PutBack();
    EXPECT_TRUE(Soon([=] { return Game::S->account == money; }));
    driver.Wait(40);  // the server is asked again
    EXPECT_EQ(Game::S->account, money);
}

// He may have spent it, and its sender may never come back: what he has got is his, as is what he had earned
// before he paid.
TEST_F(Backup, MoneySentIsPaidBackAndMoneyReceivedStays) {
    constexpr int64_t received = 500'000, earned = 200'000, sent = 400'000;
    const int64_t money = Game::S->account;
    Make();
    Deliver("money", "Перевод от Анна", received - earned, "", 1);
    Deliver("money", "Выручка: Мойка", earned);
    Game::S->incomeThere.at(0)->at -= 60;
    ASSERT_TRUE(Game::Pay(sent, "Перевод игроку Анна"));
    Net::PostPaid<NTransferRes>(
        "/api/transfer", NTransferReq{.amount = sent, .to = anna.id}, sent, "Возврат: перевод не прошёл",
        Net::Callback<NTransferRes>([](auto reply) { EXPECT_TRUE(reply->ok) << reply->error; }));
    ASSERT_TRUE(Soon([] { return !Game::S->boughtThere.empty(); }));
    ASSERT_EQ(Game::S->account, money + received - sent);
    PutBack();
    EXPECT_TRUE(Soon([=] { return Game::S->account == money + received; }));
}

// However often the server has started since, and whatever its clock has said once
TEST_F(Backup, WhatComesNextIsNewToThePhones) {
    const auto comes = [&](int64_t amount) {
        const int64_t money = Game::S->account;
        Deliver("money", "Перевод от Анна", amount);
        EXPECT_EQ(Game::S->account, money + amount);
    };
    server.Restart();
    for (const bool wasAhead : {false, true}) {
        if (wasAhead)
            server.Data().Run("UPDATE sqlite_sequence SET seq = seq + 1000000000000 WHERE name = 'inbox'");
        Make();
        server.Restart();
        comes(1000);
        PutBack();
        comes(2000);
        PutBack();
        comes(3000);
    }
}

// He has earned more than he spent: nothing is taken from his savings.
TEST_F(Backup, NobodyLosesWhatHisThingsHaveBrought) {
    Make();
    Deliver("money", "Биржа: продажа акций ROGA", 300'000);
    Game::S->savings = Game::S->account;
    Game::S->account = 0;
    PutBack();
    ASSERT_TRUE(Soon([] { return Game::S->incomeThere.empty(); }));
    EXPECT_EQ(Game::S->account, 0);
    EXPECT_EQ(Game::S->savings, 10'300'000);
}

// According to the backup a delivery still waits, which the phone has: it would pass over what is added to it.
TEST_F(Backup, NothingIsAddedToWhatPhonesMayHave) {
    server.Data().Run(
        "INSERT INTO companies(id, founder, owner, name, ticker, color, shares, price, open, created, moved) "
        "VALUES(7, ?1, ?1, 'Рога', 'ROGA', '#FFFFFF', 1000, 500, 500, 1, 1)",
        player);
    server.Data().Run("INSERT INTO holdings(company, player, qty, offered) VALUES(7, ?, 1000, 0)", player);
    Post("money", "Дивиденды ROGA", 5000);
    Make();
    EmptyInbox();
    const int64_t money = Game::S->account;
    {
        Server::Database backup(file);
        backup.Run("INSERT INTO dividends_due(company, player, amount) VALUES(7, ?, 300)", player);
    }
    PutBack();
    EXPECT_TRUE(Soon([=] { return Game::S->account == money + 300; }));
}

TEST_F(Backup, APlateWhoseLotIsForgottenComesBack) {
    Make();
    Game::AddPlate({"М777ММ", "77"});
    NetGame::SellPlate(*Game::S->plates[0], 20'000, [](auto) {});
    ASSERT_TRUE(Soon([] { return !Game::S->plateLots.empty(); }));
    server.Data().Run("UPDATE operations SET answer = '' WHERE applied = 1");  // as of a large market
    const auto lot = Game::S->plateLots[0];
    NetGame::AskForPlateLots();
    ASSERT_TRUE(Soon([&] { return !Game::S->plateLots.empty() && Game::S->plateLots[0] != lot; }));
    PutBack();
    EXPECT_TRUE(Soon([] { return Game::HasPlate("М777ММ", "77"); }));
    EXPECT_TRUE(Game::S->plateLots.empty());
}

TEST_F(Backup, ACarThatWasSoldIsNotSoldAgain) {
    ASSERT_EQ(NetGame::ListOnline(*AddCar({.model = 7, .year = 2012, .cond = 60}), 50'000, ""), "");
    ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
    const auto listing = "/api/market/" + std::to_string(Game::S->netHeld[0]->listing);
    Make();
    ASSERT_TRUE(anna.Pay<NListingsRes>(listing + "/buy", NOfferReq{50'000}, 50'000).ok);
    ASSERT_TRUE(Soon([] { return Game::S->netHeld.empty(); }));
    PutBack();
    constexpr int64_t withdrawn = 3;
    EXPECT_TRUE(Soon([&] { return server.Data().Find("SELECT status FROM deals").Number(0) == withdrawn; }));
    EXPECT_FALSE(anna.Pay<NListingsRes>(listing + "/buy", NOfferReq{50'000}, 50'000).ok);
}

// Before his phone comes back, somebody buys it from the old listing. He may have bought it back, and offer it there again.
TEST_F(Backup, ACarThatWasSoldIsPaidForOnce) {
    constexpr int64_t price = 50'000;
    const auto offer = [] { return AddCar({.model = 7, .year = 2012, .cond = 60}); };
    for (const bool offeredAgain : {false, true}) {
        ASSERT_EQ(NetGame::ListOnline(*offer(), price, ""), "");
        ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
        const int64_t listing = Game::S->netHeld[0]->listing;
        const auto buy = [&] {
            const auto route = "/api/market/" + std::to_string(listing) + "/buy";
            return anna.Pay<NListingsRes>(route, NOfferReq{price}, price).ok;
        };
        Make();
        ASSERT_TRUE(buy());
        ASSERT_TRUE(Soon([] { return Game::S->netHeld.empty(); }));
        const int64_t money = Game::S->account;
        PutBack();
        if (offeredAgain) NetGame::HoldCar(offer()->id, listing, "", price);
        ASSERT_TRUE(buy());
        EmptyInbox();
        EXPECT_EQ(Game::S->account, money + (offeredAgain ? price : 0));
    }
}

// It is on sale again. One of the market's own buyers has taken it meanwhile, from Anna's old listing.
TEST_F(Backup, ACarThatWasBoughtStaysItsBuyers) {
    const NListReq offer{.price = 100'000, .car = NewCarJson()};
    const auto listing = anna.Post<NListingsRes>("/api/market", offer).listing;
    ASSERT_TRUE(listing);
    Make();
    Server::Database(file).Run("UPDATE cars SET owner = 0");
    NetGame::BuyNow(*listing, listing->price);
    ASSERT_TRUE(Soon([] { return !Game::S->cars.empty(); }));
    ASSERT_EQ(NetGame::ListOnline(*Game::S->cars[0], 100'000, ""), "");
    ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
    PutBack();
    Game::Earn(1000, "Подработка");  // with it the server knows all that the phone has confirmed
    bool reported = false;
    Net::SyncWallet([&] { reported = true; });
    ASSERT_TRUE(Soon([&] { return reported && !Game::S->cars.empty(); }));
    driver.Wait(70);  // two more reports
    EXPECT_EQ(Game::S->cars.size(), 1u);
}
