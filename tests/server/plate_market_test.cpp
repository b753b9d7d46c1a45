// The market of plates, with the server: a player at his phone, and Anna at hers.
#include "Apps/Rynok/RynokApp.h"
#include "Game/Plates/CarPlates.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Wire/WireWallet.h"
#include "Start/Driver/ScreenReader.h"
#include "fault_proxy.h"
#include "phone_here.h"

namespace {

// Tests the market from both ends: fake phones send bare requests to check the server's rules, and
// the game's own calls and screens show what becomes of the player's record. A phone reports the
// plates it holds, and the server answers which of them to drop and which to restore; a plate must
// be registered to its seller before it can be offered. Money for a sale and plates bought or
// returned travel through the inbox, which the tests read straight from the database.
const std::string Rare = "М777ММ", Region = "77", Key = Rare + "|" + Region;

class PlateMarket : public PhoneHere {
  protected:
    NRynokRes Sell(FakePhone& who, const std::string& num, int64_t price) {
        return who.Post<NRynokRes>("/api/rynok/sell", NPlateSellReq{num, Region, price});
    }
    // The agreed price and the sum paid are separate, so that a test can let them differ. An empty
    // string means that the purchase went through.
    std::string Buy(FakePhone& who, int64_t lot, int64_t price, int64_t paid) {
        return who.Pay<NRynokRes>("/api/rynok/" + std::to_string(lot) + "/buy", NPlateBuyReq{price}, paid)
            .error;
    }
    // Leaves srvSeq unset. Tests about a server that has lost data build their own request,
    // because they must fill it.
    NPlateSyncRes Report(FakePhone& who, const std::vector<std::string>& keys) {
        NPlateSyncReq request;
        for (auto& key : keys) request.items.push_back({key, 4, false});
        return who.Post<NPlateSyncRes>("/api/plates/sync", request);
    }
    int64_t Held(const FakePhone& who) {
        return server.Data().Find("SELECT count(*) FROM plates WHERE owner = ?", who.id).Number(0);
    }
    // Counts only what the phone has not yet taken; a claimed row no longer shows here.
    int64_t Waiting(int64_t owner, const std::string& kind) {
        return server.Data()
            .Find("SELECT count(*) FROM inbox WHERE owner = ? AND kind = ? AND claimed = 0", owner, kind)
            .Number(0);
    }
    void Open() {
        Phone::I->OpenApp(AppId::Rynok);
        driver.Wait(1);
    }
};

class PlateMarketOnABadLine : public PlateMarket {
  protected:
    std::string Url() override { return "http://127.0.0.1:" + line.Port(); }
    FaultProxy line{server.Port()};
};

}  // namespace

TEST_F(PlateMarket, OnlyItsOwnerSellsAPlateAndOnlyOnce) {
    FakePhone boris(server, "Борис");
    // The first report of a number nobody holds registers it to the one who reports, which is why
    // Boris is refused next.
    EXPECT_TRUE(Report(anna, {Key}).drop.empty());
    EXPECT_EQ(Sell(boris, Rare, 5000).error, "Этот номер закреплён за другим игроком");
    EXPECT_FALSE(Sell(anna, "А482ВК", 5000).ok) << "an ordinary one";
    EXPECT_FALSE(Sell(anna, Rare, 999).ok);
    EXPECT_FALSE(Sell(anna, "", 5000).ok) << "what a phone asks to learn of an offer without an answer";
    const auto market = Sell(anna, Rare, 10'000);
    ASSERT_TRUE(market.ok) << market.error;
    ASSERT_EQ(market.lots.size(), 1u);
    EXPECT_FALSE(Sell(anna, Rare, 10'000).ok);
    // While a plate is on the market its seller may not hold it as well, so a report that still
    // names it is told to drop it.
    EXPECT_EQ(Report(anna, {Key}).drop, std::vector{Key}) << "a copy in an older record";
    anna.Post("/api/plates/release", NPlateReleaseReq{{Key}});

    const int64_t lot = market.lots[0].id;
    EXPECT_EQ(Buy(anna, lot, 10'000, 10'000), "Это ваш номер");
    // The lot costs 10,000. This offer names a lower price; the next names the right one but pays
    // less. Both must fail and leave the lot for sale.
    EXPECT_NE(Buy(boris, lot, 9'000, 9'000), "");
    EXPECT_NE(Buy(boris, lot, 10'000, 9'000), "") << "less was paid than agreed";
    EXPECT_EQ(Buy(boris, lot, 10'000, 10'000), "");
    EXPECT_NE(Buy(boris, lot, 10'000, 10'000), "") << "it is sold";
    EXPECT_EQ(Waiting(boris.id, "plate"), 1);
    // The seller gets 10,000 less 5 percent, which is 9,500. The query needs no owner, since this
    // is the only sale so far.
    EXPECT_EQ(server.Data().Find("SELECT amount FROM inbox WHERE kind = 'money'").Number(0), 9'500);
    EXPECT_EQ(Report(anna, {Key}).drop, std::vector{Key});
    EXPECT_TRUE(Report(boris, {Key}).drop.empty());
}

// The backup gives both back to Anna, one of them on the market.
TEST_F(PlateMarket, ABackupThatIsPutBackTakesNoPlateFromItsBuyer) {
    FakePhone boris(server, "Борис");
    const std::string other = "К444КК", second = other + "|" + Region;
    Report(anna, {Key, second});
    ASSERT_TRUE(Sell(anna, other, 5000).ok);
    const auto backup = server.Folder() + "/backup.db", data = server.Folder() + "/server.db";
    // The copy holds the moment when Anna has one plate in hand and the other on offer as lot 1.
    // Both purchases come later and are missing from it.
    server.Data().Run("VACUUM INTO ?", backup);

    ASSERT_TRUE(Sell(anna, Rare, 5000).ok);
    for (int64_t lot : {1, 2}) ASSERT_EQ(Buy(boris, lot, 5000, 5000), "");
    // Asks for the sequence number that the server has confirmed to this phone. It is taken after
    // the sales, so once the backup is back, a phone that sends it as srvSeq shows that it has
    // seen more than the server remembers.
    const auto confirmed = [](FakePhone& who) {
        return who.Post<NWalletRes>("/api/wallet/sync", NWalletReq{.ops = {{.id = 5000, .amount = 1}}}).seq;
    };
    const int64_t hers = confirmed(anna), his = confirmed(boris);
    server.Restart(0, [&] { std::filesystem::rename(backup, data); });

    const auto report = [](FakePhone& who, const std::vector<std::string>& keys, int64_t seq) {
        NPlateSyncReq request{.srvSeq = seq};
        for (auto& key : keys) request.items.push_back({key, 4, false});
        return who.Post<NPlateSyncRes>("/api/plates/sync", request);
    };
    // Asked twice, because a repeated claim must not settle the matter: Boris keeps his plates,
    // but cannot sell them until Anna has been heard.
    for (int again = 0; again < 2; again++) EXPECT_TRUE(report(boris, {Key, second}, his).drop.empty());
    EXPECT_EQ(Sell(boris, Rare, 5000).error, "Этот номер закреплён за другим игроком") << "she may have it";
    // Anna's own report settles it. She too knows a later state and names neither plate, so the
    // server gives her nothing back, closes her old lot and lets Boris become the owner.
    EXPECT_TRUE(report(anna, {}, hers).restore.empty());
    EXPECT_TRUE(anna.Get<NRynokRes>("/api/rynok").lots.empty());
    EXPECT_EQ(Waiting(anna.id, "money"), 0) << "she has had it";
    EXPECT_TRUE(report(boris, {Key, second}, his).drop.empty());
    EXPECT_TRUE(Sell(boris, Rare, 5000).ok);
    EXPECT_TRUE(Sell(boris, other, 5000).ok);
}

// A phone can say what it likes.
TEST_F(PlateMarket, WhoOnlySaysThatTheServerForgotGetsNoPlate) {
    FakePhone boris(server, "Борис");
    const std::string other = "К444КК", second = other + "|" + Region;
    Report(anna, {Key, second});
    ASSERT_TRUE(Sell(anna, Rare, 5000).ok);
    // Marks the second plate as bought, so that Anna's empty report below gets it restored. The
    // rare one is on the market and is not restored.
    server.Data().Run("UPDATE plates SET bought = 1 WHERE key = ?", second);

    // A sequence number far beyond what this phone was ever given: the claim alone must move
    // neither plates nor money.
    NPlateSyncReq forged{.srvSeq = 1'000'000};
    for (auto& key : {Key, second}) forged.items.push_back({key, 4, false});
    boris.Post<NPlateSyncRes>("/api/plates/sync", forged);
    EXPECT_EQ(Report(anna, {}).restore, std::vector{second}) << "she has bought it";
    EXPECT_EQ(anna.Get<NRynokRes>("/api/rynok").lots.size(), 1u);
    EXPECT_EQ(Waiting(anna.id, "money"), 0);
    for (auto& num : {Rare, other}) EXPECT_FALSE(Sell(boris, num, 5000).ok) << num;

    // These Latin letters look like the Cyrillic ones but are other characters, so the key differs
    // from Anna's. The number itself is refused; otherwise a twin of her plate could be sold.
    const std::string latin = "K444KK";
    Report(boris, {latin + "|" + Region});
    EXPECT_EQ(Sell(boris, latin, 5000).error, "Неверный номер") << "it only looks like hers";
}

TEST_F(PlateMarket, FiveLotsAtMostAndTheyComeBackAfterTwoWeeks) {
    for (std::string num : {"А111АА", "В222ВВ", "Е333ЕЕ", "К444КК", "М555ММ"}) {
        EXPECT_FALSE(Sell(anna, num, 5000).ok) << "nobody has drawn it";
        Report(anna, {num + "|" + Region});
        EXPECT_TRUE(Sell(anna, num, 5000).ok) << num;
    }
    // This plate was never reported, yet the answer speaks of the limit: the count of lots is
    // checked before the ownership.
    EXPECT_EQ(Sell(anna, Rare, 5000).error, "На продаже может быть не больше 5 номеров");
    // Moves the server's time one second past two weeks, when the five lots have run out. Their
    // plates come back through the inbox, and the places are free again.
    server.Restart(14 * 24 * 3600 + 1);
    anna.Login();
    EXPECT_TRUE(Soon([&] { return Waiting(anna.id, "plate") == 5; }));
    Report(anna, {Key});
    EXPECT_TRUE(Sell(anna, Rare, 5000).ok);
}

TEST_F(PlateMarket, OneReportTakesNoMoreNumbersThanAPhoneHolds) {
    std::vector<std::string> all;
    for (int i = 0; i < 900; i++) all.push_back("А" + std::to_string(100 + i) + "АА|" + Region);
    const auto reply = Report(anna, all);
    EXPECT_TRUE(reply.drop.empty() && reply.replace.empty()) << "whoever has more keeps them";
    // The numbers run from 100 to 999, so 900 are reported and 500 registered. The other 400 are
    // neither dropped nor replaced: the player keeps them, though the server does not hold them.
    EXPECT_EQ(Held(anna), 500);
}

TEST_F(PlateMarket, APhoneThatDrawsOnAndOnTakesNoMoreEither) {
    FakePhone boris(server, "Борис");
    auto draw = [](FakePhone& who, const std::string& key) {
        return who.Post<NPlateIssueRes>("/api/plates/issue", NPlateIssueReq{{{key}}, "spin"}).ok;
    };
    std::vector<std::string> all{Key};  // the rare one is drawn last
    for (int i = 0; i < 520; i++) all.push_back("А" + std::to_string(100 + i) + "ВК|" + Region);
    // Registers entries 1 to 490; the loop then draws entries 491 to 520. Ten of these 30 draws
    // reach the limit of 500, and the rest must still be answered with success.
    Report(anna, {all.begin() + 1, all.begin() + 491});
    for (size_t i = 491; i < all.size(); i++) EXPECT_TRUE(draw(anna, all[i]));
    EXPECT_TRUE(draw(anna, Key));
    EXPECT_EQ(Held(anna), 500);

    const auto reply = Report(anna, all);
    EXPECT_TRUE(reply.drop.empty() && reply.replace.empty()) << "whoever has more keeps them";
    // With the count still at 500, the rare plate drawn last is nevertheless registered to Anna:
    // Boris cannot draw it, and she can sell it.
    EXPECT_FALSE(draw(boris, Key));
    EXPECT_TRUE(Sell(anna, Rare, 5000).ok) << "hers, though she has so many";
}

TEST_F(PlateMarket, APlateIsSoldWithdrawnAndBought) {
    Game::AddPlate({Rare, Region});
    Open();
    driver.Tap("Продать");
    EXPECT_TRUE(Sees("подходят 1"));
    // The plate leaves the reserve at once and waits in offered until the server answers; a
    // refusal puts it back from there.
    NetGame::SellPlate(*Game::S->plates[0], 20'000,
                       [](auto reply) { EXPECT_TRUE(reply->ok) << reply->error; });
    EXPECT_TRUE(Game::S->plates.empty()) << "at once: it cannot be used twice";
    ASSERT_TRUE(Soon([] { return Game::S->offered.empty(); }));
    // The list was loaded before the offer, so it is expired to make the app ask again.
    RynokApp::market.Expire();
    driver.Tap("Мои лоты");
    EXPECT_TRUE(Sees("На продаже: 1 из 5"));
    driver.Tap("Снять");
    EXPECT_TRUE(Sees("Снять с продажи?"));
    // The button of the question bears the same word as the one that opened it: the first tap
    // asks, the second confirms.
    driver.Tap("Снять");
    EXPECT_TRUE(Soon([] { return Game::S->plates.size() == 1; }));
    EXPECT_TRUE(Sees("снят с продажи"));

    // A refusal brings it back.
    NetGame::SellPlate(*Game::S->plates[0], 1, [](auto reply) { EXPECT_FALSE(reply->ok); });
    EXPECT_TRUE(Soon([] { return Game::S->offered.empty() && Game::S->plates.size() == 1; }));

    Report(anna, {"А001АА|" + Region});
    ASSERT_TRUE(Sell(anna, "А001АА", 30'000).ok);
    // Read after the sale and the withdrawal, so that the check at the end covers the purchase
    // alone: the buyer pays exactly 30,000, with no fee on top.
    const int64_t money = Game::S->account;
    RynokApp::market.Expire();
    driver.Tap("Витрина");
    EXPECT_TRUE(Sees("Купить"));
    driver.Tap("Купить");
    EXPECT_TRUE(Sees("Деньги спишутся со счёта"));
    driver.Tap("Купить");
    EXPECT_TRUE(Soon([] { return Game::HasPlate("А001АА", Region); }));
    EXPECT_EQ(Game::S->account, money - 30'000);
}

// His record would believe it to be on the market for ever, and no court would hear him.
TEST_F(PlateMarketOnABadLine, APlateThatIsSoldBeforeItsSellerHearsOfHisOfferIsSold) {
    const auto claimed = [&] {
        return bool(server.Data().Find("SELECT 1 FROM inbox WHERE owner = ? AND claimed", player));
    };
    Game::AddPlate({Rare, Region});
    const int64_t money = Game::S->account;
    // Only the answers to the offer are lost. The lot still gets to the market, and the inbox goes
    // on working, so the money can arrive before the phone knows that its offer was taken.
    line.LoseAnswersTo("/api/rynok/sell");
    NetGame::SellPlate(*Game::S->plates[0], 20'000, [](auto) {});
    ASSERT_TRUE(Soon([&] { return !anna.Get<NRynokRes>("/api/rynok").lots.empty(); }));
    ASSERT_EQ(Buy(anna, 1, 20'000, 20'000), "");
    ASSERT_TRUE(Soon(claimed));
    driver.Wait(1);
    // The money has been claimed, but the offer stays in the record until the server answers it.
    EXPECT_EQ(Game::S->offered.size(), 1u);
    line.LoseAnswersTo("");
    // 20,000 less 5 percent is 19,000. The exact sum also shows that the late answer does not pay
    // him a second time.
    EXPECT_TRUE(Soon([&] { return Game::S->offered.empty() && Game::S->account == money + 19'000; }));
    EXPECT_TRUE(Game::S->plateLots.empty());
    EXPECT_TRUE(Game::S->plates.empty());
}

TEST_F(PlateMarket, ALotThatHasLongEndedLeavesTheRecord) {
    Game::AddPlate({Rare, Region});
    NetGame::SellPlate(*Game::S->plates[0], 20'000, [](auto) {});
    ASSERT_TRUE(Soon([] { return !Game::S->plateLots.empty(); }));
    const auto lot = Game::S->plateLots[0];
    NetGame::AskForPlateLots();
    // An answer replaces the entries with new objects, so a different pointer tells that it has
    // come, even though the lot is the same.
    const auto answered = [&] { return !Game::S->plateLots.empty() && Game::S->plateLots[0] != lot; };
    ASSERT_TRUE(Soon(answered)) << "it runs";
    ASSERT_EQ(Buy(anna, lot->lot, 20'000, 20'000), "");
    ASSERT_TRUE(Soon([] { return Game::S->plateLots.empty(); }));

    // Puts the ended lot back, as a record that missed the sale would have it. Asking again must
    // remove it without returning the plate, which now belongs to the buyer.
    Game::S->plateLots = {lot};
    NetGame::AskForPlateLots();
    EXPECT_TRUE(Soon([] { return Game::S->plateLots.empty() && Game::S->offered.empty(); }));
    EXPECT_TRUE(Game::S->plates.empty()) << "it is another's";
}

TEST_F(PlateMarket, PagesOfNine) {
    auto reply = std::make_shared<NRynokRes>();
    reply->ok = true;
    for (int i = 0; i < 10; i++) {
        // Prices rise from 10,000 to 10,009, and only the first lot has tier 4; the checks of
        // filter and order below rest on this.
        NPlateLot lot{.id = i + 1, .seller = 99, .price = 10'000 + i, .time = 100 - i, .tier = i ? 2 : 4};
        lot.num = "А00" + std::to_string(i) + "АА";
        lot.reg = Region;
        reply->lots.push_back(lot);
    }
    Open();
    RynokApp::market.Take(reply);
    RynokApp::choice->sort = RynokApp::choice->tier = RynokApp::choice->page = 0;
    Phone::I->RefreshNow();
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("1 из 2"));
    for (auto [width, height] : {std::pair(1920, 1080), {1080, 2400}}) {  // the phone in a window, and alone
        Engine::App::Resize(width, height);
        driver.Wait(0.5);
        // Taken anew for each window size, since the screen moves when the window changes.
        const auto middle = Phone::I->screen->rect.CenterInWorld();
        driver.Swipe(middle, middle + Engine::Vec2{-30, 0}, 0.2);
        driver.Wait(0.5);
        EXPECT_EQ(RynokApp::choice->page, 0) << "too short";
        // A swipe of 70 turns the page even with a drift of 10 across it, while 30 was not enough.
        // To the left goes forward, to the right goes back.
        driver.Swipe(middle, middle + Engine::Vec2{-70, 10}, 0.2);
        driver.Wait(0.5);
        EXPECT_EQ(RynokApp::choice->page, 1) << width;
        driver.Swipe(middle, middle + Engine::Vec2{70, 10}, 0.2);
        driver.Wait(0.5);
        EXPECT_EQ(RynokApp::choice->page, 0) << width;
    }
    // Turn tells whether the page changed: from the first of two it moves on, and at the last it
    // refuses.
    EXPECT_TRUE(RynokApp::Turn(1, 2));
    EXPECT_FALSE(RynokApp::Turn(1, 2));
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("2 из 2"));
    // The second page is still open, but tier 4 leaves a single lot and so a single page; the page
    // number has to shrink with the list.
    RynokApp::choice->tier = 4;
    Phone::I->RefreshNow();
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("1 из 1")) << "the page follows a shorter list";
    RynokApp::choice->tier = 0;
    RynokApp::choice->sort = 2;
    // This order puts the dearest first, which is the last lot made: 10,000 + 9.
    EXPECT_EQ(RynokApp::Shown(reply)[0]->price, 10'009);
    // The choice belongs to the app and not to this test's fixture, so it is set back for whatever
    // runs next.
    RynokApp::choice->sort = 0;
}
