// An older copy of the player's record comes back, as on a new phone. It makes no money, and what came since
// then is not lost.
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Chance/Wheel.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Showroom.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Events.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/Missing.h"
#include "Net/Sync/Snapshot.h"
#include "Net/Sync/Wallet.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/Notary.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Trade/Transfers.h"
#include "Net/Trade/Wheel.h"
#include "password_login.h"
#include "phone_here.h"
#include "server/Players/Passwords.h"

namespace {

// A test keeps a Copy(), plays on, and brings the copy back in one of two ways: ComeBack() as the
// player's own cloud save, GiveBack() as an order of the staff. Both end in Report(), which lets
// the phone and the server compare their books. Only after that are money, cars and plates settled
// enough to be checked, usually against what they were just before the return.
class OldCopy : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        Game::S->garage = 5;
        // Every test starts from a record that the server has already compared, as what has
        // happened since is reckoned from there.
        Report();
    }
    void Report() {
        // The order matters: first syncing must be allowed, then the wallet is synced, then the
        // missing things are told and the lists known. The inbox comes last, so that what the
        // comparison has put there is taken as well.
        ASSERT_TRUE(Soon([] { return CloudSave::MaySync(); }));
        bool done = false;
        Wallet::Sync([&] { done = true; });
        ASSERT_TRUE(Soon([&] { return done && Missing::Told() && Game::S->listsKnown; }));
        EmptyInbox();
    }
    // Packed as the cloud save is, so the text can go into the table as it stands.
    static std::string Copy() { return CloudSave::Pack(Engine::Json::Write(*Game::S)); }
    void ComeBack(const std::string& copy) {
        // The row replaces the newer save, so the server has nothing but the old copy to hand out.
        server.Data().Run("INSERT OR REPLACE INTO saves(account, at, level, data) VALUES(?, 1, 20, ?)",
                          player, copy);
        bool restored = false;
        CloudSave::Restore([&](auto& error) {
            EXPECT_EQ(error, "");
            restored = true;
            // A new connection begins with the restored record, so the server compares that one
            // and not the record it knew before.
            Net::Reconnect();
        });
        ASSERT_TRUE(Soon([&] { return restored; }));
        Report();
    }
    void GiveBack(const std::string& copy) {  // by the staff
        server.Data().Run("INSERT INTO old_saves(account, at, level, data) VALUES(?, 1, 20, ?)", player,
                          copy);
        // The order reaches the phone on its own. A changed record number is the sign that another
        // record has been loaded.
        const int32_t before = Game::recordNumber;
        // The newest row of old_saves is the one just inserted.
        Order(
            {"restore", std::to_string(player), server.Data().Find("SELECT max(id) FROM old_saves").Text(0)});
        ASSERT_TRUE(Soon([&] { return Game::recordNumber != before; }));
        Report();
    }
    void Sell(int32_t model) {  // to Anna, who pays
        // A car of this model must be in the garage, as the result is used without a check.
        const auto car = *std::ranges::find_if(Game::S->cars, [=](auto& car) { return car->model == model; });
        ASSERT_EQ(NetGame::ListOnline(*car, 100'000, ""), "");
        // Nothing else may be on hold when this begins, since the first entry of netHeld is taken
        // for this sale.
        ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
        // Read between the offer and the purchase, so this copy still counts the car as his and
        // knows nothing of the price.
        onServer = server.Data().Find("SELECT data FROM saves WHERE account = ?", player).Text(0);
        const auto route = "/api/market/" + std::to_string(Game::S->netHeld[0]->listing) + "/buy";
        ASSERT_TRUE(anna.Pay<NListingsRes>(route, NOfferReq{100'000}, 100'000).ok);
        // The price comes through the inbox, and after that the car leaves netHeld.
        EmptyInbox();
        ASSERT_TRUE(Soon([] { return Game::S->netHeld.empty(); }));
    }
    static int64_t Cars() { return static_cast<int64_t>(Game::S->cars.size()); }
    std::string onServer;  // the copy when the last car was offered
    // The query has one place for the player's id, and its first column is the answer.
    int64_t Moved(const std::string& books) { return server.Data().Find(books, player).Number(0); }
};

TEST_F(OldCopy, PaysForWhatWasPaidAndGetsWhatWasDelivered) {
    const auto copy = Copy();
    NetGame::Transfer("", anna.id, 2'000'000, "", [](auto& error, auto) { EXPECT_EQ(error, ""); });
    // Both sides are awaited: the server has the transfer in its books, and the phone has no
    // payment left open.
    ASSERT_TRUE(Soon([&] { return Moved("SELECT count(*) FROM transfers WHERE sender = ?") == 1; }));
    ASSERT_TRUE(Soon([] { return Game::S->paidOps.empty(); }));
    // Three kinds of things arrive after the copy was made: money, a car and a note. The first two
    // must be made good later, the note must not.
    Deliver("money", "Перевод от Анна Орлова", 300'000);
    Deliver("casecar", "", 0, R"({"model":5,"year":0,"color":9})");
    Deliver("note", "", 0, R"({"type":"notify","title":"Предложение цены","text":"Анна","app":"Market"})");
    Report();
    const int64_t money = Game::Money();
    const auto now = Copy();
    for (int i = 0; i < 3; i++) {
        // The old copy, the present one, and the old one again. The present one needs no
        // correction, and the second return of the old one must not charge or deliver a second
        // time.
        ComeBack(i == 1 ? now : copy);
        EXPECT_EQ(Game::Money(), money) << i;
        EXPECT_EQ(Cars(), 1) << i;
    }
    const auto told = [](const char* begins) {
        return std::ranges::any_of(Game::S->notes,
                                   [=](auto& note) { return note->text.starts_with(begins); });
    };
    EXPECT_TRUE(told("На телефон вернулась более ранняя копия игры"));
    EXPECT_FALSE(told("Анна")) << "he has heard that";
    // This copy already contains the corrections, so they must not be made again.
    ComeBack(Copy());
    EXPECT_EQ(Game::Money(), money);
}

TEST_F(OldCopy, OnAPhoneThatHasMetNoServerPaysAndGetsAllTheSame) {
    const auto copy = Copy();
    NetGame::Transfer("", anna.id, 2'000'000, "", [](auto& error, auto) { EXPECT_EQ(error, ""); });
    ASSERT_TRUE(Soon([] { return Game::S->paidOps.empty(); }));
    Deliver("money", "Перевод от Анна Орлова", 300'000);
    Report();
    const int64_t money = Game::Money();
    // Only the row is laid ready here. The phone fetches it by itself after the login.
    server.Data().Run("INSERT OR REPLACE INTO saves(account, at, level, data) VALUES(?, 1, 20, ?)", player,
                      copy);
    server.Data().Run("UPDATE accounts SET password = ? WHERE id = ?", Server::Passwords::Hash("кот-и-пёс"),
                      player);

    // Account, record and what is known of the server's world are all dropped, so the phone has
    // nothing of its own to compare the copy with.
    Net::ForgetAccount();
    Game::ResetGame();
    Net::World.clear();
    LogInByPassword(std::to_string(player), "кот-и-пёс");
    // The emptied record becomes a registered one only when the save has been loaded.
    ASSERT_TRUE(Soon([] { return Game::S->registered && Net::Ready(); }));
    EXPECT_EQ(Net::Me->id, player);
    Report();
    EXPECT_EQ(Game::Money(), money);
}

TEST_F(OldCopy, WhatItThoughtItHadCannotBeSpentAgain) {
    // With 3 000 000 in all, one transfer of 2 900 000 leaves 100 000. The copy claims the full
    // sum again, which would pay for a second one.
    Game::S->account = 3'000'000;
    Game::S->cash = 0;
    Report();
    const auto copy = Copy();
    auto send = [&] {
        NetGame::Transfer("", anna.id, 2'900'000, "", [](auto&, auto) {});
        // The list is also empty after a refusal, so this waits for the outcome, whatever it is.
        ASSERT_TRUE(Soon([] { return Game::S->paidOps.empty(); }));
    };
    send();
    server.Data().Run("INSERT OR REPLACE INTO saves(account, at, level, data) VALUES(?, 1, 20, ?)", player,
                      copy);
    bool restored = false;
    CloudSave::Restore([&](auto&) { restored = true, Net::Reconnect(); });
    ASSERT_TRUE(Soon([&] { return restored && CloudSave::MaySync(); }));
    // Report() is left out on purpose: the gap between the return and the first report is what is
    // tested.
    send();  // at once, before the phone has reported
    EXPECT_EQ(Moved("SELECT count(*) FROM transfers WHERE sender = ?"), 1);
    // The second transfer took nothing away, so at least the 100 000 must be left.
    EXPECT_GE(Game::Money(), 100'000);
}

// He sells a car to the state, sends the money to a friend, and goes back to when he had the car.
TEST_F(OldCopy, WhoeverOwesGivesNothingAway) {
    Game::S->account = Game::S->cash = 0;
    const auto car = Game::NewCar(3, 2012, 0, 50'000, 60);
    Game::S->cars.push_back(car);
    Report();
    const auto copy = Copy();
    // The sale to the state is done by hand: the car goes and 500 000 comes, and all of it is sent
    // on.
    Game::RemoveCar(*car);
    Game::S->account = 500'000;
    NetGame::Transfer("", anna.id, 500'000, "", [](auto&, auto) {});
    ASSERT_TRUE(Soon([] { return Game::S->paidOps.empty(); }));
    ComeBack(copy);
    // The copy holds the car and no money, and the transfer of 500 000 still counts against it: 0
    // - 500 000.
    ASSERT_EQ(Game::Money(), -500'000);
    ASSERT_EQ(Cars(), 1);
    std::string why;
    auto list = [&] {
        // No answer looks like "-", so the wait ends with success, which is empty, as well as with
        // an error.
        why = "-";
        EXPECT_EQ(NetGame::ListOnline(*Game::S->cars[0], 1000, "", [&](auto& error) { why = error; }), "");
        ASSERT_TRUE(Soon([&] { return why != "-"; }));
    };
    list();
    EXPECT_EQ(why, "Счёт в минусе — сначала верните долг");
    // The refused offer must not linger, or the car would count as offered.
    EXPECT_TRUE(Game::S->offered.empty());
    // This brings the balance to exactly 0, which is no debt any more, and the same offer passes.
    Game::S->account += 500'000;
    list();
    EXPECT_EQ(why, "");
}

// As long as the server has not compared the record with its books
TEST_F(OldCopy, SendsNothingBeforeItIsKnownToBeOne) {
    auto sent = [&] { return Moved("SELECT count(*) FROM transfers WHERE sender = ?"); };
    std::string why = "-";
    auto send = [&] {
        NetGame::Transfer("", anna.id, 1'000'000, "", [&](auto& error, auto) { why = error; });
    };
    const int64_t money = Game::Money();
    // The server is about to fail on purpose, and its log would fill with that.
    Engine::Log::SetQuiet(true);
    // The server needs this table to answer a report. Without it the record stays uncompared.
    server.Data().Script("ALTER TABLE corrections RENAME TO elsewhere");  // no report is answered
    // With another number the record counts as a different one, which the server has yet to
    // compare.
    Game::recordNumber++;
    send();
    // Long enough for a transfer to go out if nothing held it. It waits on the phone and goes by
    // itself once the table is back.
    driver.Wait(10);
    EXPECT_EQ(sent(), 0);
    server.Data().Script("ALTER TABLE elsewhere RENAME TO corrections");
    Engine::Log::SetQuiet(false);
    ASSERT_TRUE(Soon([&] { return why.empty(); }));
    EXPECT_EQ(sent(), 1);

    Game::recordNumber++;
    CloudSave::Conflict = true;
    send();
    // The first transfer left this empty, so any text now is the answer to the second one.
    ASSERT_TRUE(Soon([&] { return !why.empty(); }));
    EXPECT_EQ(why, CloudSave::WhyHeld());
    EXPECT_EQ(sent(), 1);
    // Only the first million is gone, the held transfer has given its money back.
    EXPECT_EQ(Game::Money(), money - 1'000'000);
    // The flag does not belong to the fixture, so it would stay set for the tests that follow.
    CloudSave::Conflict = false;
}

TEST_F(OldCopy, HasEachCarOnceWhateverBecameOfIt) {
    for (int32_t model : {3, 4, 5}) Game::S->cars.push_back(Game::NewCar(model, 2012, 0, 50'000, 60));
    // Taken before Report(), so the server has to recognise these cars without the numbers it
    // gives them.
    const auto early = Copy();  // the cars have no numbers yet
    Report();
    const auto copy = Copy();
    Sell(3);
    Sell(4);
    // She sells the second one back.
    auto hers = anna.Get<NInboxRes>("/api/inbox").items;
    // Her two purchases lie there in order: the first is model 3, the second model 4.
    ASSERT_EQ(hers.size(), 2u);
    auto listed = anna.Post<NListingsRes>("/api/market", NListReq{.price = 100'000, .car = hers[1].payload});
    ASSERT_TRUE(listed.ok) << listed.error;
    NetGame::BuyNow(*listed.listing, 100'000);
    // Models 4 and 5 are left, one bought back and one never sold.
    ASSERT_TRUE(Soon([] { return Cars() == 2; }));
    // One that came from the server is sold.
    Deliver("casecar", "", 0, R"({"model":6,"year":0,"color":9})");
    Sell(6);
    Report();
    const int64_t money = Game::Money();
    // The copies hold models 3, 4 and 5. Each return has to take away 3, keep a single 4, leave 5
    // alone and not bring 6, and the copy without numbers must end the same way.
    for (auto& back : {copy, early, copy}) {
        ComeBack(back);
        Report();  // what came with the inbox is looked at, too
        // A multiset keeps duplicates, so a car that came back twice would show.
        std::multiset<int32_t> models;
        for (auto& car : Game::S->cars) models.insert(car->model);
        EXPECT_EQ(models, (std::multiset<int32_t>{4, 5}));
        EXPECT_EQ(Game::Money(), money);
    }
}

TEST_F(OldCopy, LeavesTheTwinOfAGivenCarInTheGarage) {
    // Alike in everything but the text of the defects, which tells the test which of the two was
    // given away.
    for (const auto* name : {"Первая", "Вторая"}) {
        Game::S->cars.push_back(Game::NewCar(3, 2026, 0, 10, 100));
        Game::S->cars.back()->defects = name;
    }
    Report();
    const auto copy = Copy();
    // The last one, "Вторая", goes to Anna as a gift, with a price of 0.
    NetGame::NotaryCreate(*Game::S->cars.back(), anna.id, "", 0, "",
                          [](auto& error) { EXPECT_EQ(error, ""); });
    ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
    ComeBack(copy);
    // The copy has both cars in the garage. The given one must be put on hold again, and the one
    // that stays must be "Первая".
    ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
    EXPECT_EQ(Game::S->cars.back()->defects, "Первая");
}

// Bought from the game, a car costs nothing that the server would know by itself.
TEST_F(OldCopy, KnowsWhatASoldCarHasCost) {
    ASSERT_EQ(Game::BuyShowroom(3, 2026, 0), "");
    // Sell() leaves in onServer the copy from after the purchase in the showroom and before the
    // payment by Anna.
    Sell(3);
    Report();
    const int64_t money = Game::Money();
    ComeBack(onServer);
    // The copy already lacks what the showroom took, so the return only has to add the price of
    // the sale and take the car away.
    EXPECT_EQ(Game::Money(), money);
    EXPECT_EQ(Cars(), 0);
}

// The server could not tell by it what has been paid since.
TEST_F(OldCopy, IsNoneFromBeforeTheFirstReport) {
    // With the table empty, any row found later comes from the upload below.
    server.Data().Run("DELETE FROM saves");
    Missing::Begin();
    CloudSave::Upload(true);
    auto copy = [&] { return server.Data().Find("SELECT data FROM saves").Text(0); };
    ASSERT_TRUE(Soon([&] { return !copy().empty(); }));
    // The upload was asked for right after Missing::Begin(), and still the saved record must be
    // one whose lists are known.
    EXPECT_TRUE(Engine::Json::Read<GameState>(*CloudSave::Unpack(copy()))->listsKnown);
}

// The car stays with its buyer, and its price with the player: so does what it has cost him at the auction.
TEST_F(OldCopy, PaysForALotThatWentOn) {
    Game::S->cards.clear();  // the server doesn't know the cashback for lots
    const auto copy = Copy();
    Deliver("lot", "Машина с аукциона", 300'000, R"({"model":6,"year":2012,"color":1})");
    Report();
    ASSERT_EQ(Cars(), 1);
    // The car changes hands in the books alone, without a sale that would bring him money.
    server.Data().Run("UPDATE cars SET owner = ?", anna.id);
    // The phone first learns that the car is gone, so the sum noted next is a settled one.
    ComeBack(Copy());
    const int64_t money = Game::Money();
    for (int i = 0; i < 2; i++) {
        // The copy is older than the lot. The 300 000 must be charged anew to each restored
        // record, but the car must not come with it.
        ComeBack(copy);
        EXPECT_EQ(Game::Money(), money);
        EXPECT_EQ(Cars(), 0);
    }
}

TEST_F(OldCopy, ACarThatWentOnDoesNotComeBackEvenForAMoment) {
    const auto copy = Copy();
    Deliver("casecar", "", 0, R"({"model":6,"year":0,"color":9})");
    Report();
    ASSERT_EQ(Cars(), 1);
    server.Data().Run("UPDATE cars SET owner = ?", anna.id);
    ComeBack(copy);
    EXPECT_EQ(Cars(), 0);
    // Nothing lies unclaimed either, so the car cannot arrive with a later visit to the inbox.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM inbox WHERE claimed = 0").Number(0), 0);
}

TEST_F(OldCopy, AServerThatHasBegunAnewTakesNothing) {
    Deliver("casecar", "", 0, R"({"model":6,"year":0,"color":9})");
    Report();
    // A number above 0 ties the car to the inbox item that brought it. It means something only in
    // this server's world.
    ASSERT_GT(Game::S->cars.at(0)->item, 0);
    server.Data().Run("UPDATE settings SET value = 'another' WHERE key = 'world'");
    // Clearing sqlite_sequence makes the numbers begin at 1 again, so new rows can get the numbers
    // that old things had.
    server.Data().Script("DELETE FROM cars; DELETE FROM inbox; DELETE FROM sqlite_sequence");
    // Anna's car takes the first number in the new books. It must not be mistaken for the
    // player's.
    server.Data().Run("INSERT INTO cars(owner, account, car, model, year) VALUES(?1, ?1, 1, 3, 2012)",
                      anna.id);
    Net::Reconnect();
    // The phone keeps the car and drops the number that belonged to the old world.
    ASSERT_TRUE(Soon([] { return CloudSave::MaySync() && !Game::S->cars.at(0)->item; }));
    Report();
    Deliver("casecar", "", 0, R"({"model":7,"year":0,"color":9})");
    Report();
    // The new delivery may have the same number as the first one, and still it counts as new.
    EXPECT_EQ(Cars(), 2);
}

TEST_F(OldCopy, APrizeOfTheWheelIsNotLost) {
    Game::S->level = 40;
    Game::S->cars.push_back(Game::NewFactoryCar(5, 2020, 0));
    Report();
    const auto copy = Copy();
    // The outcome is laid down in the table before each spin, so the test does not hang on chance.
    auto luck = [&] { server.Data().Run("INSERT OR REPLACE INTO wheel_luck VALUES(?, 'win')", player); };
    int spun = 0;
    auto done = [&](auto& answer) { spun += answer.spun; };
    luck();
    const auto bet = Game::StakeMoney(100'000, 2);
    // The chance the player was shown goes along with the stake, worked out with the same function
    // as in the game.
    bet->seen = Game::MoneyChance(2, false);
    NetGame::SendSpin(*bet, false, done);
    ASSERT_TRUE(Soon([&] { return spun == 1; }));
    luck();
    const auto stake = Game::S->cars;
    const int64_t value = Game::UpgValue(*stake[0]);
    // The target is chosen from those allowed for the value of this stake, so no model is written
    // down here.
    const int32_t target = Game::SpinTargets(value).at(0);
    const auto spin = Game::StakeCars(stake, target, 0);
    spin->seen = Game::CarChance(value, 0, Game::TargetValue(target), false);
    NetGame::SendSpin(*spin, false, done);
    ASSERT_TRUE(Soon([&] { return spun == 2; }));
    const int64_t money = Game::Money();
    for (int i = 0; i < 2; i++) {
        // The copy is older than both spins. The money won stays, the staked car is gone and the
        // prize stands in its place, also after the second return.
        ComeBack(copy);
        EXPECT_EQ(Game::Money(), money);
        ASSERT_EQ(Cars(), 1);
        EXPECT_EQ(Game::S->cars[0]->model, target);
    }
}

TEST_F(OldCopy, HasThePlateOfACarThatTheWheelTook) {
    Game::S->level = 40;
    const auto car = Game::NewFactoryCar(5, 2020, 0);
    Game::S->cars.push_back(car);
    Report();
    // The car needs its number from the server before it can be staked as one the server knows.
    ASSERT_TRUE(Soon([&] { return car->sn > 0; }));
    // The plate is put on after the report and before the stake, so it goes onto the wheel with
    // the car.
    car->registered = true;
    car->plateNum = "А777АА", car->plateReg = "77";
    server.Data().Run("INSERT OR REPLACE INTO wheel_luck VALUES(?, 'lose')", player);
    const int64_t value = Game::UpgValue(*car);
    const int32_t target = Game::SpinTargets(value).at(0);
    const auto spin = Game::StakeCars({car}, target, 0);
    spin->seen = Game::CarChance(value, 0, Game::TargetValue(target), false);
    std::string copy;
    NetGame::SendSpin(*spin, false, [&](auto&) {
        // Read at the moment of the answer, so the saved record can still have the spin in it as
        // an open one.
        copy = server.Data().Find("SELECT data FROM saves WHERE account = ?", player).Text(0);
    });
    ASSERT_TRUE(Soon([&] { return !copy.empty(); }));
    ComeBack(copy);
    // The open spin is brought to its end after the return: the car is lost, but its plate goes to
    // the player.
    ASSERT_TRUE(Soon([] { return Game::S->spins.empty(); }));
    EXPECT_EQ(Cars(), 0);
    EXPECT_TRUE(Game::HasPlate("А777АА", "77"));
}

TEST_F(OldCopy, PaysWhatTheStaffHasTakenAndNewerOnesPayItOnce) {
    const auto copy = Copy();
    const int64_t money = Game::Money();
    Order({"correct", std::to_string(player), "300000", "Ошибка"});
    Order({"correct", std::to_string(player), "200000", "Ошибка"});
    Report();
    // The second report must not take the same sums again: 300 000 + 200 000 are due once.
    Report();
    ASSERT_EQ(Game::Money(), money - 500'000);
    const auto newer = Copy();
    // The old copy knows of neither correction and the newer one of both, yet each must end with
    // the same sum.
    for (auto& record : {copy, newer, copy}) {
        ComeBack(record);
        Report();
        EXPECT_EQ(Game::Money(), money - 500'000);
    }
}

// He is away when his things are taken, and when they are given back. Meanwhile he was sent money.
TEST_F(OldCopy, OfTheStaffUndoesWhatHisPhoneHasNotHeardOf) {
    const auto copy = Copy();
    int64_t money = Game::Money();
    for (const bool wiped : {false, true}) {  // or still to be
        // While the server rests, a wipe that is due stays undone. That lets the test choose
        // whether it is carried out before the record is given back.
        server.resting = true;
        server.PassSecond();
        Game::S->account = 0;
        // Post leaves these in the inbox without the phone taking them, as he is away.
        Post("wipe", "", 0);
        Post("admin", "", 0, R"({"act":"zeromoney"})");
        Post("money", "Перевод от Анна Орлова", 500);
        server.Data().Run("INSERT INTO wipes_due VALUES(?)", player);
        server.resting = !wiped;
        server.PassSecond();
        // Makes sure of the setup: the row is still there if the wipe is to come, and gone if it
        // was done.
        ASSERT_NE(bool(server.Data().Find("SELECT 1 FROM wipes_due")), wiped);
        GiveBack(copy);
        // The wipe and the zeroing must not touch the record given back, while the 500 he was sent
        // are his.
        EXPECT_TRUE(Soon([&] { return Game::Money() == money + 500; }))
            << wiped << " " << Game::Money() - money;
        // The copy is the same in the second round, so the 500 of the first are owed to it again,
        // beside the new ones.
        money += 500;
    }
}

TEST_F(OldCopy, OfTheStaffHasACarOnceThatWasOnSaleWhenHeWasWiped) {
    Game::S->cars.push_back(Game::NewCar(3, 2012, 0, 50'000, 60));
    Report();
    const auto before = Copy();
    ASSERT_EQ(NetGame::ListOnline(*Game::S->cars[0], 100'000, ""), "");
    ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
    // In this copy the car is on hold for the market, in the one before it stands in the garage.
    const auto onSale = Copy();
    Order({"wipe", std::to_string(player)});
    for (auto& copy : {onSale, before, onSale}) {
        GiveBack(copy);
        // The wipe ended the sale, so the car must be back in the garage from either copy, and
        // never both there and on hold.
        EXPECT_TRUE(Soon([] { return Cars() == 1 && Game::S->netHeld.empty(); })) << Cars();
    }
}

TEST_F(OldCopy, OfTheStaffHasAPlateOnceThatWasOnTheMarketWhenHeWasWiped) {
    Game::AddPlate({"М777ММ", "77"});
    const auto before = Copy();
    NetGame::SellPlate(*Game::S->plates.at(0), 50'000, [](auto reply) { EXPECT_EQ(reply->error, ""); });
    ASSERT_TRUE(Soon([] { return !Game::S->plateLots.empty(); }));
    // As with the car: here the plate is a lot, in the earlier copy it is among his plates.
    const auto onSale = Copy();
    Order({"wipe", std::to_string(player)});
    // The wipe has to reach the phone first, or the record given back could be mixed up with the
    // one to be wiped.
    ASSERT_TRUE(Soon([] { return Game::S->plateLots.empty(); }));
    Report();
    EXPECT_TRUE(Game::S->plates.empty()) << "he begins anew";
    for (auto& copy : {onSale, before, onSale}) {
        GiveBack(copy);
        EXPECT_TRUE(Soon([] { return Game::S->plates.size() == 1 && Game::S->plateLots.empty(); }));
    }
}

TEST_F(OldCopy, BringsNoOldNameBack) {
    const auto copy = Copy();
    // Three names lie in wait: the one in the copy, the one set by the staff, and "Пётр", which he
    // took last and which must win.
    Deliver("admin", "", 0, R"({"act":"setnick","text":"Иван|Орлов|"})");
    server.Data().Run("UPDATE accounts SET first = 'Пётр' WHERE id = ?", player);  // he himself, since then
    Game::S->firstName = "Пётр";
    Game::S->account = 0;
    GiveBack(copy);
    EXPECT_TRUE(Soon([] { return Game::S->firstName == "Пётр"; }));
    // The phone reports its name to the server, so an old one would now overwrite the account as
    // well.
    NetGame::Snapshot();
    driver.Wait(2);
    EXPECT_EQ(server.Data().Find("SELECT first FROM accounts WHERE id = ?", player).Text(0), "Пётр");
}

// On a line without encryption anybody can write "restore".
TEST_F(OldCopy, IsGivenBackByTheServerItselfOnly) {
    // This address must be reached directly, even where a proxy is set for the tests.
    setenv("no_proxy", "0.0.0.0", 1);
    // The same server under an address that is not the loopback one, so the phone treats the line
    // as an outside one.
    ReachAt(Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));
    Report();
    const auto copy = Copy();
    const int64_t money = Game::Money();
    bool sent = false;
    CloudSave::UploadInTheEnd([&](auto&) { sent = true; });
    ASSERT_TRUE(Soon([&] { return sent; }));
    Engine::Prefs::Set("vendaro_cloud_at", "1");  // as if the answer had been held back
    // This sum exists on the phone alone. If the word "restore" were enough, the saved copy would
    // replace the record and the 5000 would be gone.
    Game::S->account += 5000;
    const int32_t record = Game::recordNumber;
    // Repeated a hundred times, since one ignored event would not show that persistence does not
    // help.
    for (int i = 0; i < 100; i++) Net::Handle({.type = "restore"}, true);
    driver.Wait(20);
    EXPECT_EQ(Game::recordNumber, record);
    EXPECT_EQ(Game::Money(), money + 5000);
    GiveBack(copy);
    // A real order of the staff works over the same line, and the 5000 are not in the copy it
    // brings.
    EXPECT_EQ(Game::Money(), money);
}

TEST_F(OldCopy, OfTheStaffUndoesAWipeAndANewGameOwesNothing) {
    const auto copy = Copy();
    const int64_t money = Game::Money();
    NetGame::Transfer("", anna.id, 1'000'000, "", [](auto&, auto) {});
    ASSERT_TRUE(Soon([] { return Game::S->paidOps.empty(); }));
    Deliver("wipe", "", 0, "по ошибке");
    EXPECT_EQ(Game::Money(), 0);
    ComeBack(copy);
    // The copy is older than the wipe, but the wipe is applied to it again.
    EXPECT_EQ(Game::Money(), 0) << "a player does not undo it";
    server.Data().Run("INSERT INTO old_saves(account, at, level, data) VALUES(?, 1, 20, ?)", player, copy);
    Order({"restore", std::to_string(player), server.Data().Find("SELECT max(id) FROM old_saves").Text(0)});
    ASSERT_TRUE(Soon([] { return Game::Money() > 0; }));
    Report();
    // The wipe is undone while the transfer is not: the million sent to Anna still counts.
    EXPECT_GE(Game::Money(), money - 1'000'000);

    // Without a save, the game registered below is all that the account has.
    server.Data().Run("DELETE FROM saves");
    Game::ResetGame();
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    const int64_t begin = Game::Money();
    Net::Reconnect();
    Report();
    ComeBack(Copy());
    // Neither the transfer nor the wipe of the earlier game may be charged to the new one, not
    // even when its own copy comes back.
    EXPECT_EQ(Game::Money(), begin);
}

}  // namespace
