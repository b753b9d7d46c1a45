// What the server lets players do with cars they offer one another, and what each finds in his inbox.
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Trade/Selling.h"
#include "Net/Trade/Notary.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WireWallet.h"
#include "fake_phone.h"

namespace {

// One server and three players for each test. List and LastOffer return route prefixes, to which
// the tests append an action such as "/buy", "/accept" or "/pay".
struct Deals : testing::Test {
    RunningServer server;
    // Has to stay below the server: members are built in the order of declaration and destroyed in
    // reverse, and the phones need it running.
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};

    // Lists a car of Anna's.
    std::string List(int64_t price, const std::string& title = "") {
        // The result looks like "/api/market/5". The part before the id has 12 characters, which
        // is why some tests cut the id out with substr(12).
        NListReq r{.price = price};
        r.title = title;
        r.car = NewCarJson();
        auto reply = anna.Post<NListingsRes>("/api/market", r);
        EXPECT_TRUE(reply.ok) << reply.error;
        return "/api/market/" + std::to_string(reply.listing->id);
    }
    // The newest item, as the inbox lists the oldest first, or an empty one if there is none. A
    // later item hides an earlier one, so it has to be read before the next event.
    static NInbox Last(FakePhone& phone) {
        auto items = phone.Get<NInboxRes>("/api/inbox").items;
        return items.empty() ? NInbox() : items.back();
    }
    // Takes the highest id among the offers of all players, so call it before anybody makes
    // another offer and keep the result.
    std::string LastOffer() {
        return "/api/offers/" + std::to_string(server.Data().Find("SELECT max(id) FROM offers").Number(0));
    }
};

}  // namespace

TEST_F(Deals, AListingTellsWhatTheCarIsNotWhatItsSellerSays) {
    // Model, year, condition and title here are only claims. The listing must follow the car
    // record instead: model 7 of 2012 in condition 60, not model 300 of 2025 in condition 100.
    NListReq r{.model = 300, .year = 2025, .cond = 100, .price = 90'000};
    r.title = "Bugatti";
    r.car = NewCarJson();
    const auto shown = *anna.Post<NListingsRes>("/api/market", r).listing;
    EXPECT_EQ(shown.title, "Lada Priora, 2012");
    EXPECT_EQ(shown.model, 7);
    EXPECT_EQ(shown.cond, 60);
    // A made-up design tells its own price: the state would pay its buyer hundreds of billions.
    for (auto* car : {"", "{}", R"({"model":99999,"year":2012})",
                      R"({"model":7,"year":2012,"cm":"B1M1|6|3|800|903000000000|2026|2.9|340|88|a|b"})"}) {
        r.car = car;
        EXPECT_EQ(anna.Post<NListingsRes>("/api/market", r).error, "Машина не разобрана");
    }
    r.car = NewCarJson();
    // One is below the lowest price allowed, the other above the highest. Both get the refusal
    // that names the range.
    for (const int64_t price : {999LL, 100'000'000'000'000LL}) {
        r.price = price;
        EXPECT_TRUE(anna.Post<NListingsRes>("/api/market", r).error.starts_with("Цена — ")) << price;
    }
}

TEST_F(Deals, AnOfferIsAcceptedAndPaidByItsBuyerOnly) {
    const auto listing = List(100'000);
    auto offer = [&](FakePhone& who, int64_t price) {
        return who.Post<NListingsRes>(listing + "/offer", NOfferReq{price}).error;
    };
    // One rouble short of half the price of 100'000. Exactly half, 50'000, is taken further down.
    EXPECT_NE(offer(boris, 49'999), "");
    // The price would do, but the seller cannot bid for her own car.
    EXPECT_NE(offer(anna, 90'000), "");
    EXPECT_EQ(anna.Pay<NRes>(listing + "/buy", NOfferReq{100'000}, 100'000).error, "Это ваша машина");
    EXPECT_EQ(offer(vera, 70'000), "");
    const auto hers = LastOffer();
    EXPECT_EQ(offer(boris, 60'000), "");
    const auto before = LastOffer();
    // His new offer replaces his old one, even though it is lower. The path kept in "before"
    // therefore leads to an offer that can no longer be accepted.
    EXPECT_EQ(offer(boris, 50'000), "");
    EXPECT_NE(anna.Post(before + "/accept").error, "") << "he has changed his mind";
    for (auto* who : {&vera, &boris})
        EXPECT_EQ(who->Get<NDialogsRes>("/api/dialogs").dialogs.size(), 1u) << "their talk has begun";
    // One talk for each buyer, not for each offer: Boris has made two offers and Vera one, which
    // gives Anna two talks.
    EXPECT_EQ(anna.Get<NDialogsRes>("/api/dialogs").dialogs.size(), 2u);
    const auto his = LastOffer();
    EXPECT_NE(boris.Post(his + "/accept").error, "");
    EXPECT_NE(boris.Pay<NRes>(his + "/pay", NEmpty(), 50'000).error, "");  // not accepted yet
    EXPECT_EQ(anna.Post(his + "/accept").error, "");
    EXPECT_NE(anna.Post(hers + "/accept").error, "") << "one car for two";
    boris.Listen();  // his phone was off
    EXPECT_EQ(boris.Hear().title, "Цена принята");

    // The car waits for his money: nobody else gets it, and it cannot be withdrawn.
    EXPECT_EQ(vera.Pay<NRes>(listing + "/buy", NOfferReq{100'000}, 100'000).error,
              "Машину оплачивает другой покупатель");
    EXPECT_EQ(boris.Pay<NRes>(listing + "/buy", NOfferReq{100'000}, 100'000).error,
              "Продавец принял вашу цену — нажмите «Оплатить» в объявлении");
    // Now each condition of the payment fails alone: the wrong player, then the wrong sum. The
    // right player with the right sum succeeds, but only once.
    EXPECT_NE(vera.Pay<NRes>(his + "/pay", NEmpty(), 50'000).error, "");
    EXPECT_NE(anna.Post(listing + "/remove").error, "");
    EXPECT_NE(boris.Pay<NRes>(his + "/pay", NEmpty(), 1).error, "");
    EXPECT_EQ(boris.Pay<NRes>(his + "/pay", NEmpty(), 50'000).error, "");
    EXPECT_NE(boris.Pay<NRes>(his + "/pay", NEmpty(), 50'000).error, "");  // a second time

    // A sale leaves two items: the car for the buyer, and the money with the buyer's name for the
    // seller.
    const auto car = Last(boris), money = Last(anna);
    EXPECT_EQ(car.kind, "car");
    EXPECT_EQ(car.amount, 50'000);
    // The mileage comes from the car's own record and equals the price only by chance.
    EXPECT_EQ(Engine::Json::Read<Car>(car.payload)->mileage, 50'000);
    EXPECT_EQ(money.kind, "sale");
    EXPECT_EQ(money.amount, 50'000);
    EXPECT_EQ(money.payload, "Борис Орлов");
    // The seller's item points back to the listing that was sold.
    EXPECT_EQ(listing, "/api/market/" + std::to_string(money.refId));
}

TEST_F(Deals, NobodyFillsTheMarketAlone) {
    std::vector<std::string> listings;
    for (int i = 0; i < Game::UsualListings; i++) listings.push_back(List(100'000));
    const auto more = [&] {
        // A fresh car each time, so that a refusal can only come from the number of listings and
        // not from a car that is listed already.
        return anna.Post<NListingsRes>("/api/market", NListReq{.price = 100'000, .car = NewCarJson()}).ok;
    };
    EXPECT_FALSE(more());
    // Withdrawing one listing makes room for exactly the one more that is tried next.
    EXPECT_EQ(anna.Post(listings[0] + "/remove").error, "");
    EXPECT_TRUE(more());
}

TEST_F(Deals, ADeclinedBuyerSetsTheCarFree) {
    const auto listing = List(100'000);
    boris.Post(listing + "/offer", NOfferReq{80'000});
    anna.Post(LastOffer() + "/accept");
    // The seller may take back even an offer she has accepted. The buyer can then no longer pay,
    // and the car is on sale to all at its full price.
    EXPECT_EQ(anna.Post(LastOffer() + "/decline").error, "");
    EXPECT_NE(boris.Pay<NRes>(LastOffer() + "/pay", NEmpty(), 80'000).error, "");
    // The price a buyer names and the money he sends are checked apart: here both are 90'000
    // against a price of 100'000, next the price is right and the money is 1.
    EXPECT_NE(vera.Pay<NRes>(listing + "/buy", NOfferReq{90'000}, 90'000).error, "");  // not the price
    EXPECT_NE(vera.Pay<NRes>(listing + "/buy", NOfferReq{100'000}, 1).error, "");      // not the money
    EXPECT_EQ(vera.Pay<NRes>(listing + "/buy", NOfferReq{100'000}, 100'000).error, "");
}

TEST_F(Deals, ABuyerWhoHasDeletedHisWordsHearsOfTheAnswer) {
    ASSERT_TRUE(boris.Post(List(100'000) + "/offer", NOfferReq{80'000}).ok);
    // An offer also puts a message into the talk, and that is the newest one at this point. The
    // news of the answer must not depend on its still being there.
    const int64_t words = server.Data().Find("SELECT max(id) FROM messages").Number(0);
    ASSERT_TRUE(boris.Post("/api/chat/delete", NMsgEditReq{.id = words}).ok);
    boris.Listen();
    ASSERT_TRUE(anna.Post(LastOffer() + "/accept").ok);
    EXPECT_EQ(boris.Hear().title, "Цена принята");
}

TEST_F(Deals, NobodyWaitsForTheMoneyOfABuyerWhoIsGone) {
    // Two cars, since the two cases need a reserved one each: the buyer deletes his account, or
    // the data already names a buyer who does not exist.
    const auto listing = List(100'000), older = List(100'000);
    // An ASSERT inside a lambda leaves only the lambda, not the test. A failure here is reported,
    // and the steps below still run.
    auto accept = [&](FakePhone& buyer, const std::string& of) {
        ASSERT_TRUE(buyer.Post(of + "/offer", NOfferReq{80'000}).ok);
        ASSERT_TRUE(anna.Post(LastOffer() + "/accept").ok);
    };
    accept(boris, listing);
    boris.Post("/api/me/delete");
    // Deleting the account gives up the reservation at once, without a restart.
    EXPECT_EQ(vera.Pay<NRes>(listing + "/buy", NOfferReq{100'000}, 100'000).error, "");

    accept(vera, older);
    // Status 1 is an accepted offer. Pointing it at the unknown account 777 leaves the car
    // reserved for nobody, and the restart has to clear that up before Anna can withdraw it.
    server.Data().Run("UPDATE offers SET buyer = 777 WHERE buyer = ? AND status = 1", vera.id);
    server.Restart();
    anna.Login();
    EXPECT_EQ(anna.Post(older + "/remove").error, "") << "an older server has left it so";
}

TEST_F(Deals, WhoSellsNothingIsNotWrittenToByStrangers) {
    auto id = [](const std::string& listing) { return listing.substr(listing.rfind('/') + 1); };
    auto ask = [&](FakePhone& who, const std::string& listing, const FakePhone& buyer) {
        // The channel names the listing and the buyer, whoever is speaking. So Anna writes to Vera
        // in the same channel in which Vera writes to Anna.
        const auto talk = "deal:" + id(listing) + ":" + std::to_string(buyer.id);
        return who.Post<NChatRes>("/api/chat", NChatReq{.channel = talk, .text = "Привет"}).error;
    };
    const auto sold = List(100'000), open = List(100'000);
    for (auto* phone : {&anna, &vera})
        phone->Post<NSocialRes>("/api/social", NSocialReq{.action = "privacy", .on = true});
    const auto refused = "Игроку могут писать только его контакты";
    EXPECT_EQ(ask(anna, open, vera), refused) << "who has never asked about it";
    // Anna is closed to strangers too, but her open listing invites questions about it.
    EXPECT_EQ(ask(vera, open, vera), "");
    EXPECT_EQ(ask(anna, open, vera), "") << "whom she has written to may answer";
    ASSERT_TRUE(boris.Pay<NRes>(sold + "/buy", NOfferReq{100'000}, 100'000).ok);
    EXPECT_EQ(ask(boris, sold, boris), "") << "he has bought it";
    // Once the car is sold the invitation ends. Only its buyer keeps the right to write, as the
    // check before this one shows.
    EXPECT_EQ(ask(vera, sold, vera), refused);
}

TEST_F(Deals, ContractsEndAsTheirPartiesWish) {
    // Gives the path of the new contract or, if it was refused, the error text. Hence the check
    // for "/api" instead of a flag.
    auto create = [&](int64_t price, int64_t fee) {
        NNotaryReq r{.to = boris.id, .price = price};
        r.car = NewCarJson();
        auto reply = anna.Pay<NNotaryRes>("/api/notary", r, fee);
        return reply.ok ? "/api/notary/" + std::to_string(reply.deal->id) : reply.error;
    };
    // A fee of 1500 is refused for a gift, and 3000 is taken. The sales for 200'000 below cost
    // 2000.
    EXPECT_FALSE(create(0, 1500).starts_with("/api"));  // a gift costs more
    auto gift = create(0, 3000);
    // Only the player named in the contract can accept it. He pays 0, as the price of a gift is
    // nothing.
    EXPECT_NE(vera.Pay<NRes>(gift + "/accept", NEmpty(), 0).error, "");
    EXPECT_EQ(boris.Pay<NRes>(gift + "/accept", NEmpty(), 0).error, "");
    EXPECT_EQ(Last(anna).kind, "gift");
    EXPECT_EQ(Last(boris).kind, "car");

    auto declined = create(200'000, 2000);
    // Each side has its own way out: the receiver declines, the sender cancels. Neither may use
    // the other's.
    EXPECT_NE(anna.Post(declined + "/decline").error, "");
    EXPECT_NE(boris.Post(declined + "/cancel").error, "");
    EXPECT_EQ(boris.Post(declined + "/decline").error, "");
    // The car was away from the sender while the contract waited, so she gets it back through her
    // inbox.
    EXPECT_EQ(Last(anna).kind, "return");
    EXPECT_NE(boris.Pay<NRes>(declined + "/accept", NEmpty(), 200'000).error, "");

    auto expired = create(200'000, 2000);
    // Makes the contract 86400 seconds older, exactly a day. It cannot be accepted from that
    // moment, and after the restart the car has been sent back with the reason.
    server.Data().Run("UPDATE deals SET created = created - 86400");
    EXPECT_NE(boris.Pay<NRes>(expired + "/accept", NEmpty(), 200'000).error, "");
    server.Restart();
    EXPECT_TRUE(Last(anna).payload.ends_with("за 24 часа"));
}

TEST_F(Deals, ACarIsOfferedByItsOwnerOnceAtATime) {
    // One record used several times, so that the server has to know the car again. NewCarJson
    // would give another car at each call.
    const std::string car = NewCarJson();
    auto offer = [](FakePhone& who, const std::string& car) {
        return who.Post<NListingsRes>("/api/market", NListReq{.price = 100'000, .car = car});
    };
    auto numbered = [](const NInbox& item) { return Engine::Json::Read<Car>(item.payload)->sn; };
    auto listing = offer(anna, car);
    ASSERT_TRUE(listing.ok) << listing.error;
    EXPECT_EQ(offer(anna, car).error, "Машина уже выставлена");
    // The auction and the market share this rule: a car listed in one cannot be put into the
    // other.
    EXPECT_EQ(anna.Post<NPLotsRes>("/api/pauction", NPLotReq{.car = car, .minutes = 15, .value = 1}).error,
              "Машина уже выставлена");
    const auto path = "/api/market/" + std::to_string(listing.listing->id);
    ASSERT_TRUE(boris.Pay<NRes>(path + "/buy", NOfferReq{100'000}, 100'000).ok);
    // Anna's record had no number. The server has given one by the time of the sale, and the
    // buyer's copy carries it.
    const int64_t sn = numbered(Last(boris));
    EXPECT_GT(sn, 0) << "though her phone did not know its number yet";

    // An older copy of her record still has it; Vera's phone only says that it has.
    const auto his = NewCarJson(7, R"(,"sn":)" + std::to_string(sn));
    for (auto* thief : {&anna, &vera})
        EXPECT_EQ(offer(*thief, his).error, "Эта машина уже у другого владельца");
    // Her copy without a number does not help either: the server knows the car from her own
    // listing.
    EXPECT_EQ(offer(anna, car).error, "Эта машина уже у другого владельца");
    // All three phones claim the same number, under their own id 1. The answer's "drop" holds the
    // ids that a phone has to remove, so only the owner's comes back empty.
    NWalletReq report{.cars = {{.id = 1, .sn = sn, .m = 7, .y = 2012}}};
    EXPECT_EQ(anna.Post<NWalletRes>("/api/wallet/sync", report).drop, std::vector<int64_t>{1});
    EXPECT_EQ(vera.Post<NWalletRes>("/api/wallet/sync", report).drop, std::vector<int64_t>{1});
    EXPECT_TRUE(boris.Post<NWalletRes>("/api/wallet/sync", report).drop.empty());
    const auto is = [&](int64_t owner) {
        server.Data().Run("UPDATE cars SET owner = ? WHERE sn = ?", owner, sn);
    };
    // Owner 0 stands for no player. A number without an owner among the players is still not free
    // for whoever claims it.
    is(0);  // a stranger has bought it
    EXPECT_EQ(offer(vera, his).error, "Эта машина уже у другого владельца");
    is(boris.id);

    listing = offer(boris, his);
    ASSERT_TRUE(listing.ok) << listing.error;
    const auto back = "/api/market/" + std::to_string(listing.listing->id);
    ASSERT_TRUE(anna.Pay<NRes>(back + "/buy", NOfferReq{100'000}, 100'000).ok);
    // The number stays with the car through both sales. Only the owner changes, so Anna's phone
    // may report it again.
    EXPECT_EQ(numbered(Last(anna)), sn);
    EXPECT_TRUE(anna.Post<NWalletRes>("/api/wallet/sync", report).drop.empty()) << "it is hers again";
}

// The model bought once more is another car, though an older copy of the record gives it the same id.
TEST_F(Deals, ACarSoldBeforeItHadANumberIsKnownAgain) {
    // The record carries an id and a time of purchase but no number, so these are all there is to
    // know the car by later.
    const auto listing = anna.Post<NListingsRes>(
        "/api/market",
        NListReq{.price = 100'000, .car = R"({"id":5,"model":7,"year":2012,"boughtAt":1000.25})"});
    const auto path = "/api/market/" + std::to_string(listing.listing->id);
    ASSERT_TRUE(boris.Pay<NRes>(path + "/buy", NOfferReq{100'000}, 100'000).ok);
    NWalletReq report{.cars = {{.id = 5, .m = 7, .y = 2012, .boughtAt = 1000.25}}};
    EXPECT_EQ(anna.Post<NWalletRes>("/api/wallet/sync", report).drop, std::vector<int64_t>{5});
    // Same id, model and year, but another time of purchase: this is a new car. It is kept and
    // given a number, and "snIds" tells for which of the phone's ids.
    report.cars[0].boughtAt = 2000;
    const auto reply = anna.Post<NWalletRes>("/api/wallet/sync", report);
    EXPECT_TRUE(reply.drop.empty());
    EXPECT_EQ(reply.snIds, std::vector<int64_t>{5});
}

// In the backup the car is still its seller's. The next one is made after that.
TEST_F(Deals, ABackupThatIsPutBackTakesNoCarFromItsBuyer) {
    // Builds the same record for whichever phone reports it; car 1, for example, has boughtAt 1001
    // everywhere. The phones then differ only in the player and in what they say was confirmed.
    const auto hers = [](int64_t sn, int64_t id) {
        return NWCar{.id = id, .sn = sn, .m = 7, .y = 2012, .boughtAt = double(1000 + id)};
    };
    // "confirmed" is the last sequence number the phone has had from the server. The default 0
    // claims no knowledge of anything.
    auto report = [](FakePhone& who, const NWCar& car, int64_t confirmed = 0) {
        return who.Post<NWalletRes>("/api/wallet/sync", NWalletReq{.srvSeq = confirmed, .cars = {car}});
    };
    // Number 0 means none yet. The three answers come in the order of the cars, so id 1 finds its
    // number at index 0.
    const NWalletReq all{.cars = {hers(0, 1), hers(0, 2), hers(0, 3)}};
    const auto numbers = anna.Post<NWalletRes>("/api/wallet/sync", all).sns;
    ASSERT_EQ(numbers.size(), 3u);
    const auto backup = server.Folder() + "/backup.db", data = server.Folder() + "/server.db";
    for (const int64_t id : {1, 2}) {
        const int64_t number = numbers[size_t(id) - 1];
        // SQLite writes a complete copy of the live database but refuses a target that already has
        // content. The rename further down moves the file away, which lets the second round use
        // the same name.
        server.Data().Run("VACUUM INTO ?", backup);

        // The sale comes after the copy, so in the backup the car still belongs to Anna.
        const NListReq offer{.price = 100'000,
                             .car = R"({"id":)" + std::to_string(id) + R"(,"model":7,"year":2012,"sn":)" +
                                    std::to_string(number) + "}"};
        const auto listing = anna.Post<NListingsRes>("/api/market", offer).listing;
        ASSERT_TRUE(listing);
        const auto path = "/api/market/" + std::to_string(listing->id);
        ASSERT_TRUE(boris.Pay<NRes>(path + "/buy", NOfferReq{100'000}, 100'000).ok);
        // An operation of Boris's own, with its own id in each round. The sequence number that
        // confirms it is his evidence of having dealt with the server after the backup.
        NWalletReq payment{.ops = {{.id = 5000 * id, .title = "Покупка", .amount = -100'000}}};
        const int64_t confirmed = boris.Post<NWalletRes>("/api/wallet/sync", payment).seq;
        EXPECT_TRUE(report(boris, hers(number, id), confirmed).drop.empty());

        // Swaps the database for the backup during the restart: the server comes back without the
        // sale and without Boris's operation.
        server.Restart(2, [&] { std::filesystem::rename(backup, data); });
        EXPECT_EQ(report(vera, hers(number, id)).drop.size(), 1u) << "an older record says nothing new";
        // Boris names a confirmation that the restored data has never given, so his record is
        // newer and he keeps the car. It gets a number above all three known ones, since the old
        // number is Anna's again in this data.
        const auto kept = report(boris, hers(number, id), confirmed);
        EXPECT_TRUE(kept.drop.empty());
        ASSERT_EQ(kept.sns.size(), 1u);
        EXPECT_GT(kept.sns[0], numbers[2]);
        // Repeating the report must give the same new number and not use up another.
        EXPECT_EQ(report(boris, hers(number, id), confirmed).sns, kept.sns) << "the answer was lost";
        EXPECT_TRUE(report(boris, hers(kept.sns[0], id), confirmed).drop.empty());
        EXPECT_TRUE(report(anna, hers(number, id)).drop.empty()) << "it knows nothing of the deal";
        // That trust covers one report after the restore. Claiming Anna's third car with an even
        // higher confirmation gets it dropped.
        EXPECT_EQ(report(boris, hers(numbers[2], 3), confirmed + 1).drop.size(), 1u) << "once";
    }
}

// The first servers gave some numbers twice: nobody loses a car by that.
TEST_F(Deals, NumbersOfAnOlderServerTakeNobodysCar) {
    // A real sale, so that the script below has a deal between Anna and Boris to rewrite.
    auto listing = anna.Post<NListingsRes>("/api/market", NListReq{.price = 100'000, .car = NewCarJson()});
    const auto path = "/api/market/" + std::to_string(listing.listing->id);
    ASSERT_TRUE(boris.Pay<NRes>(path + "/buy", NOfferReq{100'000}, 100'000).ok);
    // Rebuilds the older layout. Account 1, Anna, holds number 7 for her car 4 and number 8 for
    // her car 5, and 7 is noted as sold. The deal keeps that number only inside its car record, so
    // the restart has to find it there.
    server.Data().Script(R"(
        DELETE FROM cars; UPDATE deals SET sn = 0, car = '{"sn":7}';
        CREATE TABLE serials(
            sn INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL, car INTEGER NOT NULL, UNIQUE(account, car));
        INSERT INTO serials VALUES(7, 1, 4), (8, 1, 5);
        INSERT INTO cars_sold(sn, seller) VALUES(7, 1);
    )");
    server.Restart();
    for (auto* phone : {&anna, &boris, &vera}) phone->Login();
    auto report = [](FakePhone& who, int64_t sn) {
        return who.Post<NWalletRes>("/api/wallet/sync", NWalletReq{.cars = {{.id = 1, .sn = sn}}});
    };
    EXPECT_TRUE(report(anna, 8).sns.empty());
    EXPECT_EQ(report(anna, 7).drop.size(), 1u) << "she has sold it";
    // Boris is the buyer in the rewritten deal, so 7 is his: it is neither dropped nor replaced.
    EXPECT_TRUE(report(boris, 7).sns.empty());
    // Vera reports number 8, which Anna has too. Instead of losing the car she gets another number
    // for it.
    const auto doubled = report(vera, 8);
    EXPECT_TRUE(doubled.drop.empty());
    ASSERT_EQ(doubled.sns.size(), 1u);
    EXPECT_GT(doubled.sns[0], 10'000) << "some may be known to phones only";
}

TEST_F(Deals, TheReceiverOfAContractHearsOfItOnceThoughHisPhoneWasOff) {
    NNotaryReq r{.to = boris.id, .price = 200'000};
    r.car = NewCarJson();
    ASSERT_TRUE(anna.Pay<NNotaryRes>("/api/notary", r, 2000).ok);
    boris.Listen();
    EXPECT_EQ(boris.Hear().title, "Договор купли-продажи");
    // Longer than one round of the server, so a second notice would have come by now.
    sleep(2);  // the server looks again every second
    EXPECT_TRUE(boris.Silent());

    for (int i = 0; i < 100; i++) {            // many that are over hide none that waits
        // Restarts at 0, 20, 40, 60 and 80, five times 700 seconds. That makes 3500, far from the
        // 24 hours after which the first contract would expire.
        if (i % 20 == 0) server.Restart(700);  // nobody makes more in ten minutes
        r.price = 0;
        r.car = NewCarJson();
        auto gift = anna.Pay<NNotaryRes>("/api/notary", r, 3000);
        ASSERT_TRUE(gift.ok) << gift.error;
        boris.Post("/api/notary/" + std::to_string(gift.deal->id) + "/decline");
    }
    const auto waiting = boris.Get<NNotaryRes>("/api/notary").incoming;
    // There are 101 contracts, the waiting one and a hundred declined, but the list holds 100. The
    // waiting one must stand first although it is the oldest.
    ASSERT_EQ(waiting.size(), 100u);
    EXPECT_EQ(waiting[0].price, 200'000);
}

TEST_F(Deals, WhoDeletesHisAccountLeavesTheOthersTheirLists) {
    // One stays on sale and one is sold, to follow both after a player has gone: the buyer first,
    // then the seller.
    const auto open = List(100'000), sold = List(50'000);
    boris.Pay<NRes>(sold + "/buy", NOfferReq{50'000}, 50'000);
    boris.Post("/api/me/delete");
    auto mine = anna.Get<NListingsRes>("/api/market/mine");
    ASSERT_EQ(mine.deals.size(), 1u) << mine.error;
    EXPECT_EQ(mine.deals[0].buyerNick, "Удалённый игрок");
    // With "held" the answer has the open listing but not the finished deal.
    mine = anna.Get<NListingsRes>("/api/market/mine?held");  // what each phone compares after a login
    EXPECT_EQ(mine.listings.size(), 1u);
    EXPECT_TRUE(mine.deals.empty());
    anna.Post("/api/me/delete");
    EXPECT_NE(vera.Pay<NRes>(open + "/buy", NOfferReq{100'000}, 100'000).error, "");
}

TEST_F(Deals, TheFeedShowsWhatIsWantedInTheOrderWanted) {
    // "more" is put in before the closing brace, so it has to begin with a comma.
    auto list = [&](FakePhone& who, int32_t model, int32_t year, int64_t price, const char* more = "") {
        NListReq r{.price = price};
        r.car = R"({"id":4,"model":)" + std::to_string(model) + R"(,"year":)" + std::to_string(year) +
                R"(,"cond":60,"mileage":50000)" + more + "}";
        return who.Post<NListingsRes>("/api/market", r).listing->id;
    };
    const auto priora = list(anna, 7, 2012, 300'000);
    // The cheapest, the oldest and the only one with a plate, which goes along with the car
    // because keepPlate is false.
    const auto plated = list(anna, 7, 2010, 200'000,
                             R"(,"registered":true,"plateNum":"А001АА","plateReg":"77","keepPlate":false)");
    const auto other = list(vera, 20, 2018, 900'000, R"(,"pts":1,"color":3)");
    const auto path = [](int64_t id) { return "/api/market/" + std::to_string(id); };
    EXPECT_TRUE(boris.Post<NFavRes>(path(plated) + "/fav").fav);
    EXPECT_EQ(anna.Post(path(priora) + "/bump").error, "");
    // The second bump succeeds but adds no second card, as the single message below shows. Only
    // the seller may bump.
    EXPECT_EQ(anna.Post(path(priora) + "/bump").error, "");  // one card in the chat is enough
    EXPECT_NE(boris.Post(path(priora) + "/bump").error, "");
    const auto said = boris.Get<NChatRes>("/api/chat?channel=global").messages;
    ASSERT_EQ(said.size(), 1u);
    EXPECT_EQ(said[0].ck, "car");
    EXPECT_EQ(said[0].cr, priora);

    // Sort 1 goes up by price, 200'000, 300'000, 900'000, and sort 2 goes down, cut to two by
    // "take". The upper price bound is inclusive, as 300'000 still finds the Priora of that price.
    // From 2011 on, the one of 2010 drops out.
    const struct {
        const char* query;
        std::vector<int64_t> ids;
    } cases[] = {
        {"sort=0&region=-1&q=&pmin=0&pmax=0&take=1000", {priora, plated, other}},  // bumped, liked, the rest
        {"sort=1&take=1000", {plated, priora, other}},
        {"sort=2&take=2", {other, priora}},
        {"sort=4&take=1000", {plated}},
        {"sort=1&q=%D0%BF%D1%80%D0%B8%D0%BE%D1%80%D0%B0&take=9", {}},  // the names are Latin
        {"sort=1&q=priora&take=9", {plated, priora}},
        {"sort=1&pmin=250000&pmax=300000&take=9", {priora}},
        {"sort=1&models=7,8&ymin=2011&take=9", {priora}},
        {"sort=1&models=-1&take=9", {}},
        {"sort=1&plate=1&take=9", {plated}},
        {"sort=1&orig=1&take=9", {plated, priora}},
        {"sort=1&color=3&take=9", {other}},
        {"sort=1&online=1&take=9", {}},
        {"sort=1&region=5&take=9", {}},
    };
    // Boris asks throughout, and that matters for sort 4: it returns just the listing he has
    // marked as a favourite.
    for (auto& [query, ids] : cases) {
        const auto feed = boris.Get<NListingsRes>(std::string("/api/market?") + query);
        std::vector<int64_t> got;
        for (auto& listing : feed.listings) got.push_back(listing.id);
        EXPECT_EQ(got, ids) << query;
    }
}

TEST_F(Deals, TheTalkAboutAListingTellsOfItsPriceAndItsEnd) {
    const auto listing = List(100'000);
    const auto id = listing.substr(12);
    const auto talk = "deal:" + id + ":" + std::to_string(boris.id);
    boris.Post<NChatRes>("/api/chat", NChatReq{.channel = talk, .text = "Торг?"});
    // Joins the texts with sender 0, which are the server's own, so what Boris wrote does not show
    // up.
    const auto said = [&] {
        return server.Data()
            .Find("SELECT group_concat(body->>'text', '; ') FROM messages WHERE channel = ? AND sender = 0",
                  talk)
            .Text(0);
    };
    anna.Post(listing + "/price", NOfferReq{70'000, boris.id});
    EXPECT_EQ(said(), "Цена для покупателя: " + Fmt::Rub(70'000));
    // Vera buys at the full price, as the 70'000 is for Boris alone. His talk still has to tell
    // him that the car is gone.
    vera.Pay<NRes>(listing + "/buy", NOfferReq{100'000}, 100'000);
    EXPECT_TRUE(said().ends_with("; Машина продана · Lada Priora, 2012")) << said();
}

TEST_F(Deals, TheSellerSetsPricesAndBothSidesReviewTheDeal) {
    const auto listing = List(100'000);
    auto price = [&](FakePhone& who, int64_t money, int64_t buyer) {
        return who.Post<NListingsRes>(listing + "/price", NOfferReq{money, buyer}).error;
    };
    EXPECT_NE(price(boris, 50'000, boris.id), "");
    // A price for one buyer may not exceed the 100'000 that everybody sees.
    EXPECT_NE(price(anna, 100'001, boris.id), "");
    EXPECT_EQ(price(anna, 70'000, boris.id), "");
    EXPECT_EQ(boris.Get<NListingsRes>(listing).myPrice, 70'000);
    EXPECT_EQ(vera.Get<NListingsRes>(listing).myPrice, 0);
    EXPECT_TRUE(boris.Get<NListingsRes>(listing).ok);  // looks once more, and is one viewer all the same
    EXPECT_EQ(anna.Get<NListingsRes>(listing).prices.size(), 1u);
    // Boris has looked twice and Vera once, which makes two viewers. Anna's own looks are not
    // counted.
    EXPECT_EQ(anna.Get<NListingsRes>(listing).listing->views, 2);
    vera.Post(listing + "/offer", NOfferReq{60'000});
    EXPECT_EQ(anna.Get<NListingsRes>("/api/market/mine").offers.size(), 1u);
    EXPECT_EQ(vera.Get<NListingsRes>("/api/market/mine").offers.size(), 1u);
    // An offer is between its buyer and the seller: Vera's shows in both their lists, but not to
    // Boris.
    EXPECT_TRUE(boris.Get<NListingsRes>(listing).offers.empty());

    auto edit = [&](int64_t money) {
        return anna.Post<NListingsRes>(listing + "/edit", NListEditReq{money, "Торг"}).error;
    };
    EXPECT_NE(edit(999), "");
    EXPECT_NE(edit(50'000'000), "");
    // The largest number there is must be refused like any other price that is too high; a check
    // that adds to it or multiplies it would overflow.
    EXPECT_NE(edit(INT64_MAX), "");
    EXPECT_EQ(edit(90'000), "");  // the price for Boris holds
    // The public price is now 90'000, and 70'000 is good for Boris only.
    EXPECT_NE(vera.Pay<NRes>(listing + "/buy", NOfferReq{70'000}, 70'000).error, "");
    EXPECT_EQ(boris.Pay<NRes>(listing + "/buy", NOfferReq{70'000}, 70'000).error, "");
    // The sale also ends the offers of the others.
    EXPECT_TRUE(vera.Get<NListingsRes>("/api/market/mine").offers.empty());

    const int64_t id = *Engine::Strings::ToInt(listing.substr(12));
    // The arguments are the player reviewed, the deal and the stars. A review has to come from one
    // party, about the other, within the range of stars, and once.
    auto review = [&](FakePhone& who, int64_t about, int32_t stars) {
        return who.Post("/api/reviews", NReviewReq{about, id, stars, "Спасибо"}).error;
    };
    EXPECT_NE(review(vera, anna.id, 1), "");
    EXPECT_NE(review(boris, vera.id, 1), "");
    EXPECT_NE(review(boris, anna.id, 6), "");
    EXPECT_EQ(review(boris, anna.id, 4), "");
    EXPECT_NE(review(boris, anna.id, 1), "");
    EXPECT_EQ(review(anna, boris.id, 5), "");
    const auto profile = vera.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id));
    // Exactly the 4 that Boris gave: none of the refused reviews, with their 1 or 6 stars, has
    // entered the average.
    EXPECT_EQ(profile.player->sellerRating, 4);
    ASSERT_EQ(profile.reviews.size(), 1u);
    EXPECT_EQ(profile.reviews[0].fromNick, "Борис Орлов");
    const auto history = boris.Get<NHistoryRes>("/api/market/history");
    EXPECT_EQ(history.deals.at(0).dealPrice, 70'000);
    // Tells Boris's phone which deals he has reviewed already.
    EXPECT_EQ(history.reviewed, std::vector{id});
}

// It was the wrong one, and some seconds later another is put back: the phones know numbers from between.
TEST_F(Deals, ABackupThatIsPutBackAtOnceTakesNoCarOfAGarage) {
    server.Restart();
    const auto backup = server.Folder() + "/backup.db", data = server.Folder() + "/server.db";
    // Made before the garage is reported, so the backup knows nothing of the hundred numbers given
    // out next.
    server.Data().Run("VACUUM INTO ?", backup);
    NWalletReq garage{.srvSeq = 1};
    for (int id = 1; id <= 100; id++)
        garage.cars.push_back({.id = id, .m = 7, .y = 2012, .boughtAt = double(1000 + id)});
    const auto numbers = anna.Post<NWalletRes>("/api/wallet/sync", garage).sns;
    ASSERT_EQ(numbers.size(), garage.cars.size());
    // Puts each number on its car by position, which is why the counts have to match first. From
    // here on the phone reports numbers that the backup never gave.
    for (size_t i = 0; i < numbers.size(); i++) garage.cars[i].sn = numbers[i];
    // Only ten seconds pass between the two starts, and the restart itself adds none.
    Engine::Clock::Step(10);
    server.Restart(0, [&] { std::filesystem::rename(backup, data); });
    EXPECT_TRUE(anna.Post<NWalletRes>("/api/wallet/sync", garage).drop.empty());
}
