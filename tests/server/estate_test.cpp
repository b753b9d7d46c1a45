// Premises of firms: who owns and rents them, what time brings, and where the money goes.
#include "server/Estate/Estate.h"

#include <algorithm>

#include "Game/Fmt.h"
#include "Net/Wire/WireEstate.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireWorks.h"
#include "fake_phone.h"

namespace {

// Runs a real server with two firms, Anna's and Boris's, and drives its estate routes as their
// phones would, then checks the replies, the inbox and the database. A test usually takes a
// building through Buy, puts it up with List or Offer, and lets another player answer through Act
// with the payment attached. Time passes only through server.Restart, whose argument moves the
// server's clock on by that much, so a later Restart adds to the earlier ones. Money owed to a
// player lands in the inbox, where Got sums it by title. The constant below turns game days into
// the unit of that clock.
constexpr int64_t GameDay = 300;

// Reply of the test-only route, which carries the one number that BonusOf reads.
struct Bonus : NRes {
    int32_t bonus = 0;
    FIELDS_OF(NRes, bonus)
};
// Opens Server::EstateBonus to the tests over HTTP. It is asked for call.me, so each phone sees
// the bonus of its own player.
void AddBonus(Server::Routes& routes) {
    routes.Get<Bonus>("/api/test/bonus", [](Server::Call& call, Bonus& reply) {
        reply.bonus = Server::EstateBonus(call, call.me);
    });
}

struct EstateServer : testing::Test {
    RunningServer server{0, AddBonus};
    // Declared after the server because members are built in this order and the phones need it
    // running.
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    // Both players start as firms, since the estate routes refuse others. A test that needs an
    // outsider calls Form again with another form.
    void SetUp() override {
        for (auto* firm : {&anna, &boris}) Form(*firm, 2);
    }
    static void Form(FakePhone& who, int32_t form) {
        ASSERT_TRUE(
            who.Post("/api/me/snapshot", NSnapReq{.level = 50, .bizForm = form, .docs = "=", .garage = "="})
                .ok);
    }
    static NEstateRes Seen(FakePhone& who) { return who.Get<NEstateRes>("/api/estate?region=3"); }
    static std::vector<NEstate> Offered(FakePhone& who, int32_t mode, const std::string& more = "") {
        return who.Get<NEstateRes>("/api/estate/market?mode=" + std::to_string(mode) + more).market;
    }
    // With nothing paid the request goes out as a plain post, and its price field stays as the
    // caller set it, which is how Offer names an asking price. With a payment the price is
    // overwritten by the sum paid, so a purchase states the same figure that it pays.
    static NEstateRes Act(FakePhone& who, NEstateReq act, int64_t paid = 0) {
        if (!paid) return who.Post<NEstateRes>("/api/estate/act", act);
        act.price = paid;
        return who.Pay<NEstateRes>("/api/estate/act", act, paid);
    }
    // A new building of class C, ready
    static NEstate Buy(FakePhone& who, int32_t type = 0, int32_t region = 3) {
        const auto offers = who.Get<NEstateRes>("/api/estate?region=" + std::to_string(region)).offers;
        const auto& offer = *std::ranges::find_if(offers, [=](auto& o) { return o.type == type; });
        const auto bought = Act(who, {.type = type, .region = region, .act = "buy"}, offer.price);
        EXPECT_TRUE(bought.ok) << bought.error;
        return bought.mine.empty() ? NEstate() : bought.mine.back();
    }
    // Puts a building up for rent. The tenant later pays the daily rent times the days at once, so
    // a rent of 1 000 with the default ten days costs him 10 000.
    static NEstateRes List(FakePhone& who, int64_t id, int64_t rent, int32_t days = 10) {
        return Act(
            who, {.id = id, .rent = rent, .days = days, .kind = NEstateReq::Rent, .on = true, .act = "list"});
    }
    static NEstateRes Offer(FakePhone& who, int64_t id, int64_t price) {
        return Act(who, {.id = id, .price = price, .kind = NEstateReq::Sale, .on = true, .act = "list"});
    }
    // In the inbox, under titles that begin so
    int64_t Got(const FakePhone& who, const std::string& title) {
        return server.Data()
            .Find("SELECT coalesce(sum(amount), 0) FROM inbox WHERE owner = ? AND title LIKE ? || '%'",
                  who.id, title)
            .Number(0);
    }
    int32_t BonusOf(FakePhone& who) { return who.Get<Bonus>("/api/test/bonus").bonus; }
};

TEST_F(EstateServer, OnlyFirmsGetBuildingsAndOnlyForTheirPrice) {
    const auto seen = Seen(anna);
    ASSERT_TRUE(seen.firm);
    ASSERT_EQ(seen.types.size(), 6u);
    ASSERT_EQ(seen.offers.size(), 72u);
    EXPECT_EQ(seen.region, 3);
    const auto& offer = seen.offers[5];
    // One valid request serves as the pattern, and each attempt below spoils a single thing in it:
    // the sum, the type, the class or the player.
    const NEstateReq buy{.type = offer.type, .region = 3, .cls = offer.cls, .size = offer.size, .act = "buy"};
    EXPECT_FALSE(Act(anna, buy).ok) << "nothing was paid";
    EXPECT_FALSE(Act(anna, buy, offer.price - 1).ok);
    // A ready building and one to be built have separate prices, and the request doesn't set
    // build, so the second price isn't accepted for the first.
    EXPECT_FALSE(Act(anna, buy, offer.build).ok) << "that is the price of building it";
    auto wrong = buy;
    // Types run from 0 to 5 and classes from 0 to 3, so 6 and 4 are the first values past the end.
    // The full price is paid in both cases, so the refusal can't be put down to the money.
    wrong.type = 6;
    EXPECT_FALSE(Act(anna, wrong, offer.price).ok);
    wrong = buy;
    wrong.cls = 4;
    EXPECT_FALSE(Act(anna, wrong, offer.price).ok);
    EXPECT_FALSE(Act(anna, {.act = "steal"}).ok);
    // Form 1 is not a firm, so the same request with the same money is now refused.
    Form(boris, 1);
    EXPECT_FALSE(Act(boris, buy, offer.price).ok);
    EXPECT_TRUE(Seen(anna).mine.empty());

    // The limit comes from the server's own reply, so the test holds if the limit changes.
    for (int i = 0; i < seen.maxOwn; i++) EXPECT_TRUE(Act(anna, buy, offer.price).ok);
    EXPECT_FALSE(Act(anna, buy, offer.price).ok) << "one too many";
    EXPECT_EQ(Seen(anna).mine.size(), size_t(seen.maxOwn));
}

TEST_F(EstateServer, ABuildingIsBuiltInTime) {
    const auto offer = Seen(anna).offers[0];
    const auto begun = Act(anna, {.type = 0, .region = 3, .build = true, .act = "buy"}, offer.build);
    ASSERT_EQ(begun.mine.size(), 1u) << begun.error;
    const auto id = begun.mine[0].id;
    // A building of three days would be ready 900 after its creation, with 300 to a day.
    EXPECT_EQ(begun.mine[0].readyAt - begun.mine[0].created, offer.days * GameDay);
    // Until it is ready, a building can't be sold to the state, let, improved or listed, and it
    // brings no bonus.
    for (auto* act : {"sell_state", "lease_state", "upgrade", "list"})
        EXPECT_FALSE(Act(anna, {.id = id, .days = 10, .on = true, .act = act}).ok) << act;
    EXPECT_EQ(BonusOf(anna), 0);
    server.Restart(double(offer.days * GameDay));
    // A readyAt of 0 marks a finished building. It is cleared once the term has passed, and from
    // then on the bonus counts.
    EXPECT_EQ(Seen(anna).mine[0].readyAt, 0);
    EXPECT_EQ(BonusOf(anna), offer.bonus);
}

// Anna lets a warehouse to Boris's firm and sells it with him inside.
TEST_F(EstateServer, ALeaseBringsTheRentOfEachDayToWhoeverOwnsTheBuilding) {
    FakePhone vera(server, "Вера");
    Form(vera, 3);
    const auto building = Buy(anna);
    // The rent lies within the allowed range, and the tenant will owe thirty days of it in one
    // payment.
    const int64_t rent = building.rentMin + 7, whole = rent * 30;
    EXPECT_FALSE(List(anna, building.id, building.rentMax + 1).ok);
    EXPECT_FALSE(List(anna, building.id, rent, 31).ok);
    EXPECT_FALSE(List(boris, building.id, rent).ok) << "it is not his";
    ASSERT_TRUE(List(anna, building.id, rent, 30).ok);
    EXPECT_FALSE(Act(anna, {.id = building.id, .act = "rent"}, whole).ok) << "her own";
    EXPECT_FALSE(Act(boris, {.id = building.id, .act = "rent"}, rent).ok) << "the whole term is paid at once";
    // A term named in the request has to be the listed one. The successful request below names
    // none and is judged by its payment.
    EXPECT_FALSE(Act(boris, {.id = building.id, .days = 90, .act = "rent"}, whole).ok)
        << "he saw another term";
    ASSERT_EQ(Offered(boris, NEstateReq::Rent).size(), 1u);
    const auto rented = Act(boris, {.id = building.id, .act = "rent"}, whole);
    ASSERT_TRUE(rented.ok) << rented.error;
    EXPECT_EQ(rented.leased.at(0).leaseRent, rent);
    // The bonus goes with the use of the building, so the tenant has it and the owner loses it for
    // the time of the lease.
    EXPECT_EQ(BonusOf(boris), building.bonus);
    EXPECT_EQ(BonusOf(anna), 0);
    // The owner gets 95% of the rent, rounded down for each day and not for the whole term. A rent
    // of 107 gives 101 a day and 1 010 in ten days, where rounding at the end would give 1 016.
    const int64_t day = rent * 95 / 100;
    EXPECT_TRUE(server.Data()
                    .Find("SELECT text FROM notes WHERE player = ?", anna.id)
                    .Text(0)
                    .ends_with(Fmt::Rub(day) + " в игровой день"))
        << "she reads what she will get";
    EXPECT_TRUE(Offered(vera, NEstateReq::Rent).empty());
    EXPECT_FALSE(Act(anna, {.id = building.id, .act = "sell_state"}).ok) << "there is a tenant";
    EXPECT_FALSE(Act(anna, {.id = building.id, .act = "lease_end"}).ok) << "only he ends it early";

    // Ten days later she sells it: what has been earned is hers, what comes is the buyer's.
    server.Restart(10 * GameDay + 5);
    EXPECT_EQ(Seen(anna).mine.at(0).accrued, 10 * day);
    const int64_t price = building.value * 2;
    // An asking price may be up to three times the value; one rouble more is refused.
    EXPECT_FALSE(Offer(anna, building.id, building.value * 3 + 1).ok);
    ASSERT_TRUE(Offer(anna, building.id, price).ok);
    ASSERT_EQ(Offered(vera, NEstateReq::Sale).at(0).lease, NEstate::ToFirm);
    EXPECT_EQ(Offered(vera, NEstateReq::Sale).at(0).accrued, 0) << "nobody else's business";
    EXPECT_FALSE(Act(vera, {.id = building.id, .act = "buy_player"}, price - 1).ok);
    ASSERT_TRUE(Act(vera, {.id = building.id, .act = "buy_player"}, price).ok);
    EXPECT_FALSE(Act(boris, {.id = building.id, .act = "buy_player"}, price).ok) << "it is sold";
    // The sale settles what had accrued under the seller, so the buyer starts from zero. The price
    // reaches her less 3%: of 1 000 000 she gets 970 000.
    EXPECT_EQ(Got(anna, "Аренда: "), 10 * day);
    EXPECT_EQ(Got(anna, "Продажа недвижимости: "), price * 97 / 100);

    // A night: the lease is over, all of it has been paid, and the building is free.
    server.Restart(100 * GameDay);
    const auto morning = Seen(vera).mine.at(0);
    EXPECT_EQ(morning.lease, NEstate::Free);
    EXPECT_EQ(morning.accrued, 20 * day);
    EXPECT_EQ(morning.wear, 5);
    EXPECT_TRUE(Seen(boris).leased.empty());
    EXPECT_EQ(BonusOf(boris), 0);
    for (auto* who : {&vera, &boris}) {
        who->Listen();
        EXPECT_EQ(who->Hear().type, "notify") << "they hear of it";
    }
    // Collecting moves the accrued rent to the inbox and leaves nothing for a second try.
    ASSERT_TRUE(Act(vera, {.id = building.id, .act = "collect"}).ok);
    EXPECT_FALSE(Act(vera, {.id = building.id, .act = "collect"}).ok) << "once";
    EXPECT_EQ(Got(vera, "Аренда: "), 20 * day);
}

TEST_F(EstateServer, WhoLeavesEarlyGetsHalfOfWhatHeHasNotUsed) {
    const auto building = Buy(anna);
    const int64_t rent = building.rentMax;
    ASSERT_TRUE(List(anna, building.id, rent).ok);
    ASSERT_TRUE(Act(boris, {.id = building.id, .act = "rent"}, rent * 10).ok);
    server.Restart(4 * GameDay);
    const auto left = Act(boris, {.id = building.id, .act = "lease_end"});
    ASSERT_TRUE(left.ok) << left.error;
    EXPECT_TRUE(left.leased.empty());
    // Six of ten days are unused, and half of them goes back. With a rent of 1 000 Boris gets 3
    // 000, and Anna gets 3 800 for the four days lived plus the other 3 000. Together that is 9
    // 800 of the 10 000 paid, so no money appears from nowhere. The tolerance covers the seconds
    // that the test itself takes.
    const int64_t back = Got(boris, "Возврат за аренду: "), income = Seen(anna).mine.at(0).accrued;
    EXPECT_NEAR(double(back), 3.0 * double(rent), 0.05 * double(rent));
    EXPECT_NEAR(double(income), double(4 * rent * 95 / 100 + 3 * rent), 0.05 * double(rent));
    EXPECT_LE(back + income, rent * 10);
}

TEST_F(EstateServer, WhoLeavesGetsNoMoreWhenTheClockIsBehind) {
    const auto building = Buy(anna);
    const int64_t rent = building.rentMax;
    ASSERT_TRUE(List(anna, building.id, rent).ok);
    ASSERT_TRUE(Act(boris, {.id = building.id, .act = "rent"}, rent * 10).ok);
    server.Restart(4 * GameDay);
    // Collecting first fixes four days as already paid out before the clock is set back to a time
    // before the lease began.
    ASSERT_TRUE(Act(anna, {.id = building.id, .act = "collect"}).ok);
    server.Restart(-100 * GameDay);
    ASSERT_TRUE(Act(boris, {.id = building.id, .act = "lease_end"}).ok);
    // Going by the clock alone, all ten days would look unused and half of them would be five
    // rents. The four days paid out still count, so six remain and each side gets three.
    EXPECT_EQ(Got(boris, "Возврат за аренду: "), rent * 3);
    EXPECT_EQ(Seen(anna).mine.at(0).accrued, rent * 3);
}

TEST_F(EstateServer, TheStateRentsAndBuys) {
    const auto building = Buy(anna);
    ASSERT_EQ(building.stateRent.size(), 3u);
    EXPECT_LT(building.stateRent[0], building.stateRent[2]) << "a longer contract pays more";
    // Ninety days is the longest of the three state terms, which is why its rent is read from the
    // last place in stateRent. While this contract runs, neither a second one nor a listing is
    // accepted.
    ASSERT_TRUE(Act(anna, {.id = building.id, .days = 90, .act = "lease_state"}).ok);
    EXPECT_FALSE(Act(anna, {.id = building.id, .days = 90, .act = "lease_state"}).ok);
    EXPECT_FALSE(List(anna, building.id, building.rentMin).ok);
    server.Restart(7 * GameDay);
    // Here the owner may end the lease, unlike one with a firm. The accrued rent is paid out at
    // once and without the 5% cut.
    ASSERT_TRUE(Act(anna, {.id = building.id, .act = "lease_end"}).ok);
    EXPECT_EQ(Got(anna, "Аренда: "), 7 * building.stateRent[2]);
    ASSERT_TRUE(Act(anna, {.id = building.id, .act = "sell_state"}).ok);
    // Seven days are too few for a point of wear, so the price read at the purchase still holds.
    EXPECT_EQ(Got(anna, "Продажа недвижимости: "), building.sellState);
    EXPECT_TRUE(Seen(anna).mine.empty());
    EXPECT_FALSE(Act(anna, {.id = building.id, .act = "sell_state"}).ok) << "once";
    EXPECT_TRUE(Offered(boris, NEstateReq::Sale).empty());
}

// Whatever is done to a building costs more than the state gives for it afterwards.
TEST_F(EstateServer, ImprovementsAreNoMoneyMachine) {
    for (int32_t type = 0; type < 6; type++) {
        auto building = Buy(anna, type);
        int64_t paid = building.value;
        // Pays for one improvement and adds it to the total spent. The building is then read
        // afresh, because the next cost and the next comparison depend on its new state.
        auto improve = [&](int32_t kind, int64_t cost) {
            const auto done = Act(anna, {.id = building.id, .kind = kind, .act = "upgrade"}, cost);
            ASSERT_TRUE(done.ok) << done.error;
            paid += cost;
            EXPECT_GT(done.mine.back().value, building.value);
            building = done.mine.back();
            EXPECT_LT(building.sellState, paid);
        };
        while (building.classCost > 0) improve(NEstateReq::Class, building.classCost);
        while (building.areaCost > 0) improve(NEstateReq::Area, building.areaCost);
        EXPECT_EQ(building.cls, 3);
        EXPECT_EQ(building.ext, 4);
        EXPECT_FALSE(Act(anna, {.id = building.id, .kind = NEstateReq::Repair, .act = "upgrade"}).ok)
            << "it is new";
        // At a point of wear in twenty days this gives 50.
        server.Restart(20 * 50 * GameDay);
        const auto worn = Seen(anna).mine.back();
        EXPECT_EQ(worn.wear, 50);
        // The worn state becomes the basis of comparison, or the repair would have to lift the
        // value above that of the new building.
        building = worn;
        improve(NEstateReq::Repair, worn.repairCost);
        EXPECT_EQ(building.wear, 0);
        // The total spent would hide a repair that pays for itself, so its gain is weighed alone,
        // at three quarters of the value regained. A gain of 100 000 counts as 75 000 and has to
        // be less than the repair cost. The first check makes sure that there is a gain to
        // compare.
        EXPECT_GT((building.value - worn.value) * 3 / 4, 0);
        EXPECT_LT((building.value - worn.value) * 3 / 4, worn.repairCost);
        ASSERT_TRUE(Act(anna, {.id = building.id, .act = "sell_state"}).ok);
    }
}

TEST_F(EstateServer, LeasesOutliveTheirOwner) {
    const auto first = Buy(anna), second = Buy(boris, 2);
    ASSERT_TRUE(List(anna, first.id, first.rentMin).ok);
    ASSERT_TRUE(List(boris, second.id, second.rentMin).ok);
    // Each is now both owner and tenant of the other, so one deletion shows both sides.
    ASSERT_TRUE(Act(boris, {.id = first.id, .act = "rent"}, first.rentMin * 10).ok);
    ASSERT_TRUE(Act(anna, {.id = second.id, .act = "rent"}, second.rentMin * 10).ok);
    ASSERT_TRUE(anna.Post("/api/me/delete").ok);
    const auto seen = Seen(boris);
    ASSERT_EQ(seen.leased.size(), 1u) << "he has paid for it";
    EXPECT_EQ(seen.leased[0].ownerNick, "Государство");
    EXPECT_EQ(seen.mine.at(0).lease, NEstate::Free) << "his tenant is gone";
    // No day has passed, so what Boris has comes from the rent that Anna had paid ahead.
    EXPECT_GT(seen.mine[0].accrued, 0);
    EXPECT_TRUE(
        server.Data().Find("SELECT 1 FROM notes WHERE player = ? AND title LIKE 'Арендатор%'", boris.id));
    server.Restart(10 * GameDay);
    EXPECT_TRUE(Seen(boris).leased.empty());
    // The building of the deleted owner keeps its row after the lease runs out.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM premises").Number(0), 2);
}

TEST_F(EstateServer, ATenantWhoBuysIsHisOwnMaster) {
    const auto building = Buy(anna);
    ASSERT_TRUE(List(anna, building.id, building.rentMin).ok);
    ASSERT_TRUE(Offer(anna, building.id, building.value).ok);
    const int64_t rent = building.rentMin * 10;
    ASSERT_TRUE(Act(boris, {.id = building.id, .act = "rent"}, rent).ok);
    const auto bought = Act(boris, {.id = building.id, .act = "buy_player"}, building.value);
    ASSERT_TRUE(bought.ok) << bought.error;
    EXPECT_EQ(bought.mine.at(0).lease, NEstate::Free);
    EXPECT_TRUE(bought.leased.empty());
    // The refund and the owner's rent are paid out of the same sum and can't exceed it. He buys at
    // once, so almost the whole term is unused, and more than 90% comes back instead of the half
    // given to those who leave early.
    EXPECT_LE(Got(boris, "Возврат за аренду: ") + Got(anna, "Аренда: "), rent);
    EXPECT_GT(Got(boris, "Возврат за аренду: "), rent * 9 / 10);
}

TEST_F(EstateServer, ShiftsInTheOwnersBusinessesBringMore) {
    const auto type = anna.Get<NWorksRes>("/api/works/types").types.at(0);
    const auto opened =
        anna.Pay<NWorksRes>("/api/works/create", NWorkReq{.type = type.id, .name = "У Анны"}, type.price);
    ASSERT_TRUE(opened.work) << opened.error;
    // Asks the server each time, so the figure follows the buildings that she owns at that moment.
    const auto revenue = [&] {
        return anna.Get<NWorksRes>("/api/works/" + std::to_string(opened.work->id)).work->revGross;
    };
    const int64_t usual = revenue();
    const auto shop = Buy(anna, 2);
    // With usual revenue of 1 000 and a bonus of 4 it becomes 1 040. Four such shops stop at 110%,
    // which is 1 100. The margin of one is for rounding.
    EXPECT_NEAR(double(revenue()), double(usual * (100 + shop.bonus) / 100), 1);
    for (int i = 0; i < 3; i++) Buy(anna, 2);
    EXPECT_NEAR(double(revenue()), double(usual * 110 / 100), 1) << "at most so much";
}

TEST_F(EstateServer, TheExchangeIsSortedAndFiltered) {
    std::vector<NEstate> all;
    for (auto [type, region] : {std::pair(0, 3), {1, 3}, {2, 5}}) {
        all.push_back(Buy(anna, type, region));
        // Each is offered at its own value, so an order by price can be checked against an order
        // by value.
        ASSERT_TRUE(Offer(anna, all.back().id, all.back().value).ok);
    }
    const auto ids = [&](const std::string& query) {
        std::vector<int64_t> found;
        for (auto& e : Offered(boris, NEstateReq::Sale, query)) found.push_back(e.id);
        return found;
    };
    // Builds the expected order from the buildings bought. The sort is stable, so equal ones stay
    // in the order of purchase, and descending orders negate the key instead of reversing the
    // list, which would turn the ties around.
    auto sorted = [&](auto by) {
        auto copy = all;
        std::ranges::stable_sort(copy, {}, by);
        std::vector<int64_t> found;
        for (auto& e : copy) found.push_back(e.id);
        return found;
    };
    EXPECT_EQ(ids("&sort=1"), sorted(&NEstate::value));
    EXPECT_EQ(ids("&sort=2"), sorted([](auto& e) { return -e.value; }));
    EXPECT_EQ(ids("&sort=3"), sorted([](auto& e) { return -e.area; }));
    // A region or type of -1 means no filter on it.
    EXPECT_EQ(ids("&region=3&type=-1").size(), 2u);
    EXPECT_EQ(ids("&region=-1&type=2"), std::vector{all[2].id});
    EXPECT_TRUE(ids("&region=5&type=0").empty());
    EXPECT_TRUE(Offered(boris, NEstateReq::Rent).empty());

    // Outer spaces are dropped and the line break becomes a space. A name with nothing left after
    // that is refused, and so is one from a player who isn't the owner.
    ASSERT_TRUE(Act(anna, {.id = all[0].id, .act = "rename", .name = "  Порт\nна Неве "}).ok);
    EXPECT_EQ(Offered(boris, NEstateReq::Sale, "&region=3&type=0").at(0).name, "Порт на Неве");
    EXPECT_FALSE(Act(anna, {.id = all[0].id, .act = "rename", .name = " \n"}).ok);
    EXPECT_FALSE(Act(boris, {.id = all[0].id, .act = "rename", .name = "Моё"}).ok);
}

}  // namespace
