// What a car brings its buyer, whatever its seller's phone tells of it.
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Tables/Data.h"
#include "Game/Transport/Fuel.h"
#include "Net/Sync/SoldCar.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePlates.h"
#include "fake_phone.h"

namespace {

// Lists cars as one player, buys them as another and compares what arrives in the buyer's inbox
// with what the seller's phone had told. The two plain tests call NetGame::AsSold directly: one
// for the fields that travel, one for the ranges that their values are forced into. The others use
// a running server with two or three phones, and several edit its database between listing and
// purchase, so that old or odd records meet the same checks. In the plate tests, ownership lives
// in the server's plates table, and it is read after each step that might move it.
constexpr double Now = 1'800'000'000;

// Gives a field a value that should differ from its default, whatever its type: a bool is flipped,
// a list becomes one forged element, and a number becomes 3. A field whose default were already
// "7" or 3 would look untouched in the comparison that follows.
template <class T>
void Forge(T& value) {
    if constexpr (std::is_same_v<T, std::string>) {
        value = "7";
    } else if constexpr (std::is_same_v<T, bool>) {
        value = !value;
    } else if constexpr (Engine::Json::IsList<T>::value) {
        value.resize(1);
        Forge(value[0]);
    } else {
        value = static_cast<T>(3);
    }
}

// Writes each field as JSON, so that fields of different types can be compared as strings. The
// comma fold keeps the order of VisitFields, and so index i can be matched with the i-th of
// Car::FieldNames().
std::vector<std::string> Members(const Car& car) {
    std::vector<std::string> members;
    car.VisitFields([&](auto&... fields) { (members.push_back(Engine::Json::Write(fields)), ...); });
    return members;
}

// Anna sells and Boris buys in the tests below. The server is declared before the phones because
// members are constructed in that order and both phones need it.
struct SoldCars : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    // Starts with a comma because NewCarJson gets it as additional members of a car's JSON object.
    // Its only "false" is keepPlate, which one test relies on when it replaces that word.
    static constexpr const char* Plated =
        R"(,"registered":true,"plateNum":"А777АА","plateReg":"77","keepPlate":false)";

    NListingsRes List(const std::string& car) {
        return anna.Post<NListingsRes>("/api/market", NListReq{.price = 90'000, .car = car});
    }
    // Pays the 90,000 that List asks, then reads the car from the last item of Boris's inbox.
    // After a failed step it returns a default Car and leaves the failure recorded, so that the
    // test can go on to its other checks.
    Car Bought(const NListingsRes& listed) {
        EXPECT_TRUE(listed.ok) << listed.error;
        if (!listed.ok) return {};
        const auto path = "/api/market/" + std::to_string(listed.listing->id) + "/buy";
        EXPECT_EQ(boris.Pay<NRes>(path, NOfferReq{90'000}, 90'000).error, "");
        const auto items = boris.Get<NInboxRes>("/api/inbox").items;
        EXPECT_FALSE(items.empty());
        if (items.empty()) return {};
        EXPECT_LT(items.back().payload.size(), 10'000u) << "phones read no long ones";
        return Engine::Json::Read<Car>(items.back().payload).value_or(Car());
    }
    void Report(FakePhone& who, const std::vector<std::string>& keys) {
        NPlateSyncReq request;
        for (auto& key : keys) request.items.push_back({.k = key});
        EXPECT_TRUE(who.Post<NPlateSyncRes>("/api/plates/sync", request).ok);
    }
    // Reads the plates table itself, so that a check does not depend on what a phone has been
    // told. The key is the number and the region joined by "|".
    int64_t OwnerOf(const std::string& key) {
        return server.Data().Find("SELECT owner FROM plates WHERE key = ?", key).Number(0);
    }
};

}  // namespace

// A new field of a car is its owner's own until somebody decides otherwise here.
TEST(SoldCar, IsTheThingItselfWithoutItsOwnersAffairs) {
    Car forged;
    forged.VisitFields([](auto&... fields) { (Forge(fields), ...); });
    forged.cm.clear();  // else another model
    // Forge has left "7" in both, which is no plate. The sale clears registered when the number
    // has nothing usable in it, and then the plate's fields would be missing from the result.
    forged.plateNum = "А777АА", forged.plateReg = "77";
    // The baseline is a default car, not the forged one: a field counts as travelling if it still
    // differs from its default after the sale. Whatever the sale resets therefore drops out of the
    // list.
    const auto before = Members(Car()), sold = Members(NetGame::AsSold(forged, Now));
    const auto names = Engine::Strings::Split(std::string(Car::FieldNames()), ",");
    // Has to stop the test here, since the loop below uses one index for both lists.
    ASSERT_EQ(names.size(), sold.size());
    std::string travel;
    for (size_t i = 0; i < sold.size(); i++)
        if (sold[i] != before[i]) travel += Engine::Strings::Trim(names[i]) + " ";
    // The order is that of the car's fields. A new field that gets through the sale appears in the
    // left string and fails the test until it is added here or reset by AsSold.
    EXPECT_EQ(
        travel,
        "id model year color mileage realMileage sn odoCut cond stage kit registered plateNum plateReg "
        "plateFresh invested taxiLic taxiLicClass taxiLicAt fuel fuelGrade keepPlate defects importedAt "
        "dealer boughtAt region pts gold opIds opKm opAt tEng tTurbo tTrans tSusp tTires tLight mods "
        "modsValue newCost ");
}

TEST(SoldCar, StaysWithinWhatTheGameCanBear) {
    Car honest;
    honest.model = 7, honest.year = 2012;
    const auto tank = Game::Tank(honest);
    float cheapest = 1;
    for (auto& region : Data::Regions()) cheapest = std::min(cheapest, region.coef);
    // The lowest price that a car of this model and year may have had when new: the listed price
    // times the smallest region factor, less one percent. A region factor above 1 cannot raise it,
    // because cheapest starts at 1.
    const auto leastNew =
        static_cast<int64_t>(0.99f * cheapest * static_cast<float>(Game::M(honest).PriceFor(2012)));
    // Makes a list of 99 ones, such as "opIds":[1,1,...], well beyond the 40 entries that may
    // remain.
    auto jobs = [](const std::string& list) {
        return "\"" + list + "\":[" + Engine::Strings::Join(std::vector<std::string>(99, "1"), ",") + "]";
    };

    // Each fragment follows a sound model, year and mileage in the same object. Where it names one
    // of these again, the later value has to win: "mileage":-5 must replace the 50,000 for its
    // case to test anything.
    const struct {
        std::string forged;
        std::function<bool(const Car&)> sound;
    } cases[] = {
        {R"("year":2147483647)", [](auto& c) { return c.year == Data::ThisYear; }},
        {R"("mileage":2147483647,"realMileage":2147483647,"odoCut":2147483647)",
         [](auto& c) { return std::max({c.mileage, c.realMileage, c.odoCut}) <= 100'000'000; }},
        {R"("mileage":-5,"realMileage":-5,"odoCut":-5)",
         [](auto& c) { return c.mileage == 0 && c.realMileage == 0 && c.odoCut == 0; }},
        {R"("cond":1e30,"color":-7,"pts":99,"region":5000)",
         [](auto& c) { return c.cond == 100 && c.color == 0 && c.pts == Car::Forged && c.region < 200; }},
        {R"("cond":-1e30,"stage":-1,"tEng":-1,"mods":-1)",
         [](auto& c) { return c.cond == 0 && c.stage == 0 && c.tEng == 0 && c.mods > 0; }},
        {R"("fuel":1e30,"fuelGrade":99)", [=](auto& c) { return c.fuel == tank && c.fuelGrade == 3; }},
        {R"("fuelGrade":-99)", [](auto& c) { return c.fuelGrade == 0; }},
        {R"("importedAt":1e300,"taxiLicAt":1e300,"taxiLicClass":99)",
         [](auto& c) { return c.importedAt == Now && c.taxiLicAt == Now && c.taxiLicClass == 4; }},
        {R"("importedAt":-1e300,"taxiLicAt":-1e300,"taxiLicClass":-99)",
         [](auto& c) { return c.importedAt == 0 && c.taxiLicAt == 0 && c.taxiLicClass == 0; }},
        {R"("plateFresh":9223372036854775807)", [](auto& c) { return c.plateFresh == int64_t(Now) + 86400; }},
        {R"("registered":true,"plateNum":" а7<77|аа;","plateReg":" 77")",
         [](auto& c) { return c.registered && c.plateNum == "А777АА" && c.plateReg == "77"; }},
        {R"("registered":true,"plateNum":"  ")", [](auto& c) { return !c.registered; }},
        {jobs("opIds") + R"(,"opKm":[-2147483648,2147483647,5],"opAt":[-1e300,1e300,7])",
         [](auto& c) {
             // The three lists describe the same jobs, so they are cut to the shortest: 99 ids and
             // 3 entries in the others leave 3. A job's mileage is held between 0 and the car's
             // own 50,000, which turns -2147483648, 2147483647 and 5 into 0, 50,000 and 5. Its
             // time is held between 0 and Now in the same way.
             return c.opIds.size() == 3 && c.opKm == std::vector{0, 50'000, 5} &&
                    c.opAt == std::vector{0.0, Now, 7.0};
         }},
        {jobs("opIds") + "," + jobs("opKm") + "," + jobs("opAt"),
         [](auto& c) { return c.opIds.size() == 40 && c.opKm.size() == 40 && c.opAt.size() == 40; }},
        {R"("newCost":1)", [=](auto& c) { return c.newCost > leastNew; }},
        {R"("newCost":-9223372036854775808)", [](auto& c) { return c.newCost == 0; }},
        {R"("model":72,"paid":1)", [](auto& c) { return c.fairCost > 100'000; }},  // a lorry
        {R"("model":72,"fairCost":9223372036854775807,"invested":9223372036854775807)",
         [](auto& c) { return c.fairCost > 0 && c.fairCost + c.invested > c.fairCost; }},
        {R"("defects":"Gold Edition: ценная")", [](auto& c) { return c.defects.empty(); }},
        {R"("defects":"Скол\nУгнана, документы поддельные")", [](auto& c) { return c.defects == "Скол"; }},
        {"\"defects\":\"" + std::string(50'000, '!') + "\"",
         [](auto& c) { return c.defects.size() == 1000; }},
    };
    for (auto& [forged, sound] : cases) {
        const auto told =
            Engine::Json::Read<Car>(R"({"model":7,"year":2012,"mileage":50000,)" + forged + "}");
        // Unreadable JSON would leave nothing to sell, so the test stops. Only the first 100 bytes
        // are shown because one case is 50,000 letters long.
        ASSERT_TRUE(told) << forged.substr(0, 100);
        const auto once = NetGame::AsSold(*told, Now);
        EXPECT_TRUE(sound(once)) << forged.substr(0, 100) << "\n" << Engine::Json::Write(once);
        // A second pass must change nothing. A limit that depends on another corrected field can
        // break this if it is applied before that field has its final value.
        EXPECT_EQ(Engine::Json::Write(NetGame::AsSold(once, Now)), Engine::Json::Write(once))
            << "server and phone both do it";
    }
}

TEST_F(SoldCars, BringNoDebtAndAreNeverTooLongForTheBuyersPhone) {
    // One entry of 150,000 bytes: if rides travelled with the car, the limit of 10,000 in Bought
    // would show it.
    const std::string rides = R"(,"rides":[")" + std::string(150'000, '\x7f') + "\"]";
    const auto car = Bought(List(NewCarJson(7, R"(,"taxDebt":50000000,"taxiZoneMult":1e9)" + rides)));
    EXPECT_EQ(car.mileage, 50'000);
    EXPECT_EQ(car.taxDebt, 0);
    EXPECT_EQ(car.taxiZoneMult, 0);

    // A listing that an older server has kept
    const auto old = List(NewCarJson());
    // Writes straight into the stored listing, past whatever the server does with a car when it is
    // listed. The purchase must therefore clear these fields again. The hex text of 80,000 zero
    // bytes has 160,000 characters.
    server.Data().Run(
        "UPDATE deals SET car = json_set(car, '$.taxDebt', 7, '$.stolen', json('true'), "
        "'$.busyWhat', hex(zeroblob(80000))) WHERE status = 0");
    const auto then = Bought(old);
    EXPECT_EQ(then.mileage, 50'000);
    EXPECT_TRUE(then.taxDebt == 0 && !then.stolen && then.busyWhat.empty());
}

// The market, the notary's contract and the plate of an auction lot do not share one rule: a
// stolen car is refused by all three, a forged title only by the contract and the lot.
TEST_F(SoldCars, AreRefusedWhereTheSellersPhoneWouldHaveRefused) {
    const std::string stolen = R"(,"stolen":true)", forged = R"(,"pts":3)", beyond = R"(,"pts":99)";
    auto contract = [&](const std::string& more) {
        NNotaryReq r{.to = boris.id};
        r.car = NewCarJson(7, more);
        return anna.Pay<NNotaryRes>("/api/notary", r, 3000).error;
    };
    auto lot = [&](const std::string& more) {
        NPLotReq r{.minutes = 15};
        r.car = NewCarJson(7, more);
        return anna.Post<NPLotsRes>("/api/pauction", r).error;
    };
    EXPECT_EQ(List(NewCarJson(7, stolen)).error, "Машина в угоне");
    EXPECT_EQ(contract(stolen), "Машина в угоне");
    EXPECT_EQ(lot(stolen), "Машина в угоне");
    // 99 lies outside the range of pts and is brought down to Forged by a sale, so it must be
    // treated just like 3. The market takes both, and the buyer finds out from the car he
    // receives.
    for (auto& title : {forged, beyond}) {
        EXPECT_EQ(contract(title), "Поддельный ПТС");
        EXPECT_EQ(lot(title), "Поддельный ПТС");
        EXPECT_EQ(List(NewCarJson(7, title)).error, "");
    }
    // The same car without additions passes, which shows that the refusals above came from the
    // added fields and not from the rest of the request.
    EXPECT_EQ(contract(""), "");
    EXPECT_EQ(lot(""), "");
}

TEST_F(SoldCars, ComeWithoutThePlatesOfOthers) {
    const std::string key = "А777АА|77";
    Report(boris, {key});
    // The last two have Latin letters, and one that nobody sees.
    for (auto* plate : {"А777АА", " а777аа", "А777<АА", "A777AA", "А777\u200bАА"}) {
        // Every spelling has to be recognised as the plate that Boris holds. A comparison of raw
        // text would miss the lower case, the stray "<", the Latin letters and the zero-width
        // space.
        const auto listed = List(NewCarJson(7, Engine::Strings::Replace(Plated, "А777АА", plate)));
        ASSERT_TRUE(listed.ok) << listed.error;
        EXPECT_EQ(listed.listing->plate, "") << plate;
        // The car arrives without its plate even though the buyer is the plate's owner, and the
        // sale leaves his ownership alone.
        EXPECT_FALSE(Bought(listed).registered) << plate;
    }
    EXPECT_EQ(OwnerOf(key), boris.id);

    // An older server has promised it.
    const auto old = List(NewCarJson());
    // Puts the promise into both the plate column and the car's JSON during a restart, before the
    // feed is read. The feed must stop showing it and the purchase must not honour it, since the
    // plate still belongs to Boris.
    server.Restart(0, [&] {
        server.Data().Run(
            "UPDATE deals SET plate = 'А777АА 77', car = json_set(car, '$.registered', json('true'), "
            "'$.plateNum', 'А777АА', '$.plateReg', '77', '$.keepPlate', json('false')) WHERE "
            "status = 0");
    });
    const auto feed = anna.Get<NListingsRes>("/api/market?take=9").listings;
    ASSERT_EQ(feed.size(), 1u);
    EXPECT_EQ(feed[0].plate, "");
    EXPECT_FALSE(Bought(old).registered);
    EXPECT_EQ(OwnerOf(key), boris.id);
}

// Any phone can say that the server forgot something; and its player may be right, and must not lose the plate.
TEST_F(SoldCars, ComeWithAClaimedPlateOnceItsOwnersPhoneHasConfirmedTheClaim) {
    const std::string key = "А777АА|77";
    // Differs from Report in sending a very high srvSeq along with the list, and in handing back
    // the whole reply, whose replace is checked below.
    const auto report = [](FakePhone& who, std::vector<NPlateItem> items) {
        return who.Post<NPlateSyncRes>("/api/plates/sync",
                                       NPlateSyncReq{.items = std::move(items), .srvSeq = 1'000'000});
    };
    // Both rounds start with Boris as the owner and with ahead at 0 for all accounts. Without that
    // reset the first round's claim could influence the second.
    for (const int64_t until : {0L, 4'000'000'000L}) {  // his phone has reported it, or never did
        Report(boris, {key});
        server.Data().Run("UPDATE plates SET until = ?", until);
        server.Data().Run("UPDATE accounts SET ahead = 0");
        EXPECT_TRUE(report(anna, {{.k = key, .car = true}}).replace.empty());
        // While the claim is open, Anna may sell the car only if she keeps the plate. Otherwise a
        // mere claim would be enough to pass another player's plate on to a buyer.
        EXPECT_EQ(List(NewCarJson(7, Plated)).error,
                  "Номер ещё не закреплён за вами: оставьте его себе или продайте машину позже");
        const auto kept = List(NewCarJson(7, Engine::Strings::Replace(Plated, "false", "true")));
        EXPECT_TRUE(kept.ok) << kept.error;

        // Boris's phone reports no plates at all, which settles the claim in Anna's favour. Only
        // then does the sale carry the plate, and it returns to Boris as the buyer.
        report(boris, {});
        EXPECT_EQ(OwnerOf(key), anna.id);
        EXPECT_EQ(Bought(List(NewCarJson(7, Plated))).plateNum, "А777АА");
        EXPECT_EQ(OwnerOf(key), boris.id);
    }
}

TEST_F(SoldCars, TellNobodyButTheirBuyerWhatTheyHide) {
    FakePhone vera{server, "Вера"};
    // The numbers agree with each other: 250,000 real kilometres less the 200,000 cut off give the
    // 50,000 that the car shows.
    const auto listed = List(NewCarJson(
        7, R"(,"pts":3,"realMileage":250000,"odoCut":200000,"opIds":[1],"opKm":[240000],"opAt":[5])"));
    ASSERT_TRUE(listed.ok) << listed.error;
    const auto path = "/api/market/" + std::to_string(listed.listing->id);
    const auto seen = [&](FakePhone& who) { return *who.Get<NListingsRes>(path).listing; };
    // True only if the title looks genuine both in the listing and in the car's JSON, and the real
    // mileage, the cut and the mileages of past jobs are gone. Mileage and model must stay
    // readable for every viewer, so they are checked here even where the seller's own view is
    // expected to return false.
    const auto hides = [&](const NListing& listing) {
        const auto car = Engine::Json::Read<Car>(listing.car).value_or(Car());
        EXPECT_EQ(car.mileage, 50'000);
        EXPECT_EQ(car.model, 7);
        return listing.pts == Car::Genuine && car.pts == Car::Genuine && !car.realMileage && !car.odoCut &&
               car.opKm.empty();
    };
    EXPECT_TRUE(hides(seen(boris)));
    EXPECT_FALSE(hides(seen(anna))) << "her phone knows her car by it";
    EXPECT_EQ(boris.Get<NListingsRes>("/api/market?take=9&orig=1").listings.at(0).pts, Car::Genuine);

    const auto car = Bought(listed);
    EXPECT_EQ(car.realMileage, 250'000);
    EXPECT_EQ(car.pts, Car::Forged);
    // Buyer and seller may learn of each other after the sale. A third player sees neither the
    // buyer's id nor his name.
    EXPECT_EQ(seen(boris).buyer, boris.id);
    EXPECT_EQ(seen(anna).buyerNick, "Борис Орлов");
    EXPECT_EQ(seen(vera).buyer, 0);
    EXPECT_EQ(seen(vera).buyerNick, "");
}

TEST_F(SoldCars, KeepThePlateThatWasPromisedWithThem) {
    const std::string key = "А777АА|77";
    Report(anna, {key});
    const auto listed = List(NewCarJson(7, Plated));
    ASSERT_TRUE(listed.ok) << listed.error;
    EXPECT_EQ(listed.listing->plate, "А777АА 77");
    EXPECT_EQ(anna.Post<NRynokRes>("/api/rynok/sell", NPlateSellReq{"А777АА", "77", 10'000}).error,
              "Этот номер продаётся вместе с машиной");
    // While the listing is open, neither an explicit release nor two reports without the plate may
    // take it from Anna. Every mark in missing is set to 1 between the reports, so that the second
    // one finds an old mark.
    anna.Post("/api/plates/release", NPlateReleaseReq{{key}});
    Report(anna, {});
    server.Data().Run("UPDATE plates SET missing = 1 WHERE missing > 0");
    Report(anna, {});
    EXPECT_EQ(OwnerOf(key), anna.id);
    EXPECT_EQ(Bought(listed).plateNum, "А777АА");
    EXPECT_EQ(OwnerOf(key), boris.id);
}

// Else it could be sold twice, or given away before somebody pays for it.
TEST_F(SoldCars, PromiseAPlateToOneBuyerAndKeepItForHim) {
    const std::string key = "А777АА|77";
    FakePhone vera{server, "Вера"};
    // The declarators are evaluated from left to right, so first is listed before second and gets
    // the promise. The second listing is accepted, but without a plate.
    const auto first = List(NewCarJson(7, Plated)), second = List(NewCarJson(7, Plated));
    ASSERT_TRUE(first.ok && second.ok) << first.error << second.error;
    EXPECT_EQ(first.listing->plate, "А777АА 77");
    EXPECT_EQ(second.listing->plate, "");
    Report(vera, {key});
    EXPECT_EQ(OwnerOf(key), anna.id) << "though her phone had not reported it before";
    // The unpromised car is sold first on purpose: that purchase must not move the plate, which
    // goes to Boris only with the first listing.
    EXPECT_FALSE(Bought(second).registered);
    EXPECT_EQ(OwnerOf(key), anna.id);
    EXPECT_EQ(Bought(first).plateNum, "А777АА");
    EXPECT_EQ(OwnerOf(key), boris.id);
}
