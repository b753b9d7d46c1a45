// Businesses as the server keeps them: what a shift brings to whom, where supplies and goods come from and go
// to, what an owner may do, and what happens while all phones are off.
#include "server/Works/Works.h"

#include "Engine/Texture.h"
#include "Net/Wire/WireInbox.h"
#include "fake_phone.h"

namespace Server {  // steps of the feature
// The test routes below call these steps directly, so they are declared here by hand. The
// parameters must match the definitions, or the program does not link.
void EndWorkDays(Call& call);
void PayAccountants(Call& call);
void SendBots(Call& call);
void SettleShifts(Call& call);
void TendOrders(Call& call);
}  // namespace Server

namespace {

constexpr int32_t Coffee = 2, Food = 15;  // types

// With these routes a test decides itself when a step runs and how late it is then, instead of
// waiting for the server's own timing.
void AddTestRoutes(Server::Routes& routes) {
    // Days pass, one midnight after the other.
    routes.Post<NWorkReq, NRes>("/api/test/days", [](Server::Call& call, const NWorkReq& request, NRes&) {
        // One pass per midnight, since counters such as lossDays grow by the day: an amount of 6
        // closes six days, one after the other.
        for (int32_t day = 0; day < request.amount; day++) {
            call.now += Server::SecondsOfDay;
            Server::EndWorkDays(call);
        }
    });
    // The amount is in seconds and moves this call's time before the steps run. Without a request
    // the steps run at the present time.
    routes.Post<NWorkReq, NRes>("/api/test/minute", [](Server::Call& call, const NWorkReq& request, NRes&) {
        call.now += request.amount;
        // Shifts are settled first, so the steps after them already find the money and supplies
        // that those shifts left.
        for (auto step : {Server::SettleShifts, Server::PayAccountants, Server::SendBots, Server::TendOrders})
            step(call);
    });
}

class Works : public testing::Test {
  protected:
    // Level 50 and the business form let these two open businesses. Vera gets no snapshot, and a
    // later test expects her to be refused even at the full price.
    Works() {
        for (auto* phone : {&anna, &boris})
            phone->Post("/api/me/snapshot", NSnapReq{.level = 50, .bizForm = 1, .docs = "=", .garage = "="});
    }
    static std::string Path(int64_t work, const std::string& rest = "") {
        return "/api/works/" + std::to_string(work) + rest;
    }
    static const Server::WorkType& Type(int32_t id) { return Server::TypeOfWork(id); }
    // Pays exactly the price of the type. The name carries the type's number, "У 2" for Coffee,
    // and tests look for it in inbox titles. A refusal fails the test but does not stop it, and
    // the id is then 0.
    int64_t Open(FakePhone& owner, int32_t type) {
        const auto reply = owner.Pay<NWorksRes>("/api/works/create",
                                                NWorkReq{.type = type, .name = "У " + std::to_string(type)},
                                                Type(type).Price());
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.work ? reply.work->id : 0;
    }
    // The action travels in the address, its values in the request. With paid at 0 it is a plain
    // post, which is how the tests try actions without paying. The reply comes back unchecked,
    // because many callers expect a refusal.
    static NWorksRes Manage(FakePhone& owner, int64_t work, const std::string& action,
                            const NWorkReq& request = {}, int64_t paid = 0) {
        const auto path = Path(work, "/manage?a=" + action);
        return paid ? owner.Pay<NWorksRes>(path, request, paid) : owner.Post<NWorksRes>(path, request);
    }
    // The answer depends on who asks: the owner sees the till, while a stranger gets 0 there.
    static NWork Seen(FakePhone& by, int64_t work) {
        const auto reply = by.Get<NWorksRes>(Path(work));
        EXPECT_TRUE(reply.work) << reply.error;
        return reply.work ? *reply.work : NWork();
    }
    // Takes a shift and works it to its end.
    NWorksRes WorkShift(FakePhone& worker, int64_t work, int32_t position = 0) {
        // A refused start is returned as it is, so a caller can check ok for the whole shift.
        const auto begun = worker.Post<NWorksRes>(Path(work, "/shift"), NWorkReq{.pos = position});
        if (!begun.ok) return begun;
        // The clock stays where it is; the shift is shortened to nothing instead, and finishing it
        // is no longer too early.
        data.Run("UPDATE work_shifts SET ends = start WHERE player = ?", worker.id);
        return worker.Post<NWorksRes>("/api/works/shift/finish");
    }
    // Writes straight into the stored JSON, past all rules of the server, to set up states that
    // would take long to reach. "till" becomes the path "$.till".
    void Change(int64_t work, const std::string& field, int64_t value) {
        data.Run("UPDATE works SET body = json_set(body, ?, ?) WHERE id = ?", "$." + field, value, work);
    }
    // Adds up all inbox items whose title begins with the given words: "Зарплата: " counts wages
    // from every business, a longer title those of one business and position.
    static int64_t Money(FakePhone& who, const std::string& title) {
        int64_t sum = 0;
        for (auto& item : who.Get<NInboxRes>("/api/inbox").items)
            if (item.title.starts_with(title)) sum += item.amount;
        return sum;
    }

    // The server stands before the phones and the database handle because members are built in
    // this order and both need it; they also go before it at the end.
    RunningServer server{0, AddTestRoutes};
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
    Server::Database data = server.Data();
};

TEST_F(Works, AShiftPaysTheWorkerAndTheBusinessOnce) {
    const int64_t work = Open(anna, Coffee);
    const auto& type = Type(Coffee);
    // SupplyPrice is for 1000 units, so 30 of them cost 30 / 1000 of it.
    ASSERT_TRUE(Manage(anna, work, "supply", {.amount = 30}, type.SupplyPrice() * 30 / 1000).ok);

    auto begun = boris.Post<NWorksRes>(Path(work, "/shift"));
    ASSERT_TRUE(begun.ok && begun.shift) << begun.error;
    EXPECT_EQ(begun.shift->ends - begun.shift->start, type.secs);
    EXPECT_FALSE(boris.Post<NWorksRes>(Path(work, "/shift")).ok) << "one at a time";
    EXPECT_FALSE(boris.Post<NWorksRes>("/api/works/shift/finish").ok) << "too early";
    ASSERT_TRUE(boris.Post<NWorksRes>("/api/works/shift/cancel").ok);
    EXPECT_EQ(boris.Post<NWorksRes>("/api/works/shift/finish").error, "Смены нет");

    // With supplies a shift brings five quarters of the usual salary: for a salary of 800 that is
    // 1000, and 200 stay in the till.
    const int64_t salary = type.Usual(0), revenue = salary * 5 / 4;
    const auto ended = WorkShift(boris, work);
    EXPECT_EQ(ended.paidOut, salary) << ended.error;
    EXPECT_EQ(ended.shiftsToday, 1);
    EXPECT_FALSE(ended.shift);
    EXPECT_EQ(Money(boris, "Зарплата: У 2 — Помощник бариста"), salary);
    auto seen = Seen(anna, work);
    EXPECT_EQ(seen.till, revenue - salary);
    // A shift uses 20 of the 30 units.
    EXPECT_EQ(seen.supplies, 10);
    EXPECT_EQ(seen.topWorkers.at(0).player, boris.id);

    // The 10 units left are too few for a shift, so this one earns a third. With a salary of 800
    // the till goes from 200 to 200 + 333 - 800 = -267: wages are paid even when the till falls
    // below zero.
    WorkShift(boris, work);
    EXPECT_EQ(Seen(anna, work).till, revenue + revenue / 3 - 2 * salary) << "without supplies";
    EXPECT_EQ(Seen(boris, work).till, 0) << "none of his business";
}

TEST_F(Works, AVipIsPromisedWhatHeGets) {
    const int64_t work = Open(anna, Coffee);
    data.Run("UPDATE accounts SET vipUntil = ? WHERE id = ?", INT64_MAX, boris.id);
    const auto begun = boris.Post<NWorksRes>(Path(work, "/shift"));
    ASSERT_TRUE(begun.shift) << begun.error;
    // Half as much again: a usual 800 becomes 1200. The shift must promise the same sum that its
    // end pays out.
    EXPECT_EQ(begun.shift->pay, Type(Coffee).Usual(0) * 3 / 2);
    data.Run("UPDATE work_shifts SET ends = start");
    EXPECT_EQ(boris.Post<NWorksRes>("/api/works/shift/finish").paidOut, begun.shift->pay);
    // The business is charged the plain salary, so a VIP worker costs its owner no more than
    // another.
    EXPECT_EQ(Seen(anna, work).paid, Type(Coffee).Usual(0)) << "the game adds the rest";
}

TEST_F(Works, NobodyWorksForLessThanHeHasRead) {
    const int64_t work = Open(anna, Coffee), read = Type(Coffee).Usual(0), paid = Type(Coffee).Least(0);
    // The owner lowers the salary after the worker has read the old one.
    ASSERT_TRUE(Manage(anna, work, "salary", {.salary = paid}).ok);
    // The request carries the salary that the worker saw. A start at the old, higher figure is
    // refused, and one at the present figure goes through.
    const auto start = [&](int64_t salary) {
        return boris.Post<NWorksRes>(Path(work, "/shift"), NWorkReq{.salary = salary});
    };
    EXPECT_FALSE(start(read).ok);
    EXPECT_TRUE(start(paid).ok);
}

TEST_F(Works, WhoMayWorkWhere) {
    const int64_t work = Open(anna, Coffee);
    EXPECT_FALSE(WorkShift(anna, work).ok) << "her own";
    EXPECT_FALSE(WorkShift(boris, work, 1).ok) << "no promotion yet";
    // This shift creates his staff row, which the next line needs: an UPDATE would otherwise
    // change nothing.
    WorkShift(boris, work);
    data.Run("UPDATE work_staff SET shifts = 25");
    EXPECT_TRUE(WorkShift(boris, work, 1).ok);
    EXPECT_FALSE(WorkShift(boris, work, 3).ok) << "there is no such position";
    ASSERT_TRUE(Manage(anna, work, "open", {.open = false}).ok);
    EXPECT_FALSE(WorkShift(boris, work).ok);
    EXPECT_TRUE(boris.Get<NWorksRes>("/api/works").list.empty());
    Manage(anna, work, "open", {.open = true});
    // The limit counts per worker. Boris has a row for today from the shifts above, while Vera has
    // none yet and may still work.
    data.Run("UPDATE work_days SET shifts = 60");
    EXPECT_FALSE(WorkShift(boris, work).ok) << "enough for today";
    EXPECT_TRUE(WorkShift(vera, work).ok);
}

TEST_F(Works, ASearchFindsVacanciesThatTheListHasNoRoomFor) {
    // Two hundred businesses in one statement, more than the list shows. Their day lies far ahead,
    // so that no day's end falls due for them.
    data.Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 200) "
        "INSERT INTO works(owner, type, day, body) "
        "SELECT ?, 2, 1 << 40, json_object('type', 2, 'name', 'Кафе ' || i) FROM n",
        anna.id);
    // The names are joined into one text, so comparing it also shows that nothing else was found.
    const auto found = [&](const std::string& typed) {
        std::string names;
        for (auto& work : boris.Get<NWorksRes>("/api/works?q=" + Engine::Http::Escape(typed)).list)
            names += work.name + ";";
        return names;
    };
    EXPECT_EQ(boris.Get<NWorksRes>("/api/works").list.size(), 150u);
    EXPECT_TRUE(boris.Get<NWorksRes>("/api/works?after=0").list.empty()) << "his phone asks for his own";
    // Neither capitals nor the hyphen matter to the search.
    EXPECT_EQ(found("кафе-199"), "Кафе 199;");
    // Without the escape the "&" would end the parameter and "Кафе 200" would be found. The empty
    // result shows that the whole text arrived.
    EXPECT_EQ(found("Кафе 200 & Ко"), "");
    EXPECT_NE(found("орлов анна"), "") << "by its owner";
}

TEST_F(Works, OnlyItsOwnerManagesABusinessAndPaysWhatItCosts) {
    const int64_t work = Open(anna, Coffee);
    const auto& type = Type(Coffee);
    EXPECT_FALSE(Manage(boris, work, "open").ok);
    // Each row breaks one rule: an unknown action, an empty till, a price missed by 1, an amount
    // outside the range, a position that does not exist, or something that a coffee shop cannot
    // do. Rows without a sum go out as unpaid posts.
    const struct {
        std::string action;
        NWorkReq request;
        int64_t paid = 0;
    } wrong[] = {
        {"rob", {}},
        {"collect", {}},
        {"collect", {}, 100},
        {"upgrade", {}},
        {"upgrade", {}, type.LevelPrice(1) - 1},
        {"buy_auto", {}, 1},
        {"auto_on", {.open = true}},
        {"supply", {.amount = 1001}, 1'000'000},
        {"supply", {.amount = -5}, 1'000'000},
        {"supply", {.amount = 500}, 1},
        {"salary", {.pos = 0, .salary = type.Most(0) + 100}},
        {"salary", {.pos = 7, .salary = type.Most(0)}},
        {"keep", {.salary = -1}},
        {"b2b", {.amount = 5}},
        {"supplier", {.salary = work}},
        {"wholesale", {.amount = 100}},
    };
    for (auto& [action, request, paid] : wrong) {
        const auto reply = Manage(anna, work, action, request, paid);
        EXPECT_FALSE(reply.ok) << action;
        // The reason must be a text of its own, not the general "Ошибка".
        EXPECT_FALSE(reply.error.empty() || reply.error.starts_with("Ошибка")) << action << reply.error;
    }
    // After all refusals the business must be as it was: no row may have changed it halfway.
    const auto before = Seen(anna, work);
    EXPECT_TRUE(before.supplies == 0 && before.level == 1 && before.till == 0);

    EXPECT_EQ(Manage(anna, work, "upgrade", {}, type.LevelPrice(1)).work->level, 2);
    // The note warns of a salary that makes shifts lose money. Level 2 with full supplies and the
    // least salary gives none; level 1 with no supplies and the highest salary does.
    Change(work, "supplies", 1000);
    EXPECT_FALSE(Manage(anna, work, "salary", {.pos = 0, .salary = type.Least(0)}).note.size());
    Change(work, "supplies", 0);
    Change(work, "level", 1);
    EXPECT_TRUE(Manage(anna, work, "salary", {.pos = 0, .salary = type.Most(0)}).note.size()) << "a loss";
    const int64_t full = type.SupplyPrice();
    // Paying 500 too much is accepted, and the surplus comes back through the inbox.
    ASSERT_TRUE(Manage(anna, work, "supply", {.amount = 1000}, full + 500).ok);
    EXPECT_EQ(Money(anna, "Возврат: Запасы: У 2"), 500) << "the rest comes back";
    EXPECT_FALSE(Manage(vera, work, "close").ok);
    EXPECT_FALSE(
        vera.Pay<NWorksRes>("/api/works/create", NWorkReq{.type = 1, .name = "Моё"}, Type(1).Price()).ok);
}

TEST_F(Works, AShopBuysFromAPlantAtItsDiscount) {
    const int64_t shop = Open(anna, Coffee), plant = Open(boris, Food);
    Change(plant, "stock", 3000);
    // The amount is the discount in percent.
    ASSERT_TRUE(Manage(boris, plant, "b2b", {.amount = 20}).ok);
    const auto suppliers = anna.Get<NWorksRes>("/api/works/suppliers?cat=food").suppliers;
    ASSERT_EQ(suppliers.size(), 1u);
    ASSERT_TRUE(Manage(anna, shop, "supplier", {.salary = suppliers[0].id}).ok);

    // The plant's 3000 of goods cost the shop 2400 at 20 percent off, and the state supplies the
    // rest at full price: 2400 + (full - 3000) = full - 600.
    const int64_t full = Type(Coffee).SupplyPrice(), price = full - 3000 * 20 / 100;
    // One short of the price is refused, and the plant must keep its goods.
    EXPECT_FALSE(Manage(anna, shop, "supply", {.amount = 1000}, price - 1).ok);
    EXPECT_EQ(Seen(boris, plant).stock, 3000) << "nothing was delivered";
    const auto bought = Manage(anna, shop, "supply", {.amount = 1000}, price);
    ASSERT_TRUE(bought.ok) << bought.error;
    EXPECT_EQ(bought.work->b2bBought, 2400);
    auto seen = Seen(boris, plant);
    EXPECT_EQ(seen.stock, 0);
    EXPECT_EQ(seen.till, 2400);
    EXPECT_EQ(seen.buyers, 1);

    // The plant is sold: the shop goes on with the state.
    ASSERT_TRUE(Manage(boris, plant, "close").ok);
    // The seller gets half the price of the business and what its till holds, here the 2400 from
    // the shop.
    EXPECT_EQ(Money(boris, "Продажа бизнеса"), Type(Food).Price() / 2 + 2400);
    EXPECT_EQ(Seen(anna, shop).supplierName, "");
}

TEST_F(Works, GoodsGoToTheOrderFirstAndALateOneCostsItsDeposit) {
    const int64_t plant = Open(boris, Food);
    // This pass through the steps puts the orders on offer.
    anna.Post("/api/test/minute");
    // A fixed volume makes the sums below exact. The later expiry keeps the second offer there for
    // take(1), which comes after the 25 hours.
    data.Run("UPDATE work_orders SET volume = 10000, expires = expires + 1000000");
    auto offers = boris.Get<NWorksRes>("/api/works/tenders").tenders;
    std::erase_if(offers, [](auto& order) { return order.cat != "food"; });
    ASSERT_GE(offers.size(), 2u);
    auto take = [&](size_t i) {
        return boris.Post<NWorksRes>(Path(plant, "/tender?t=" + std::to_string(offers.at(i).id)), NWorkReq());
    };
    EXPECT_FALSE(take(0).ok) << "no money for the deposit";
    Change(plant, "till", 5000);
    Change(plant, "stock", 4000);
    auto taken = take(0);
    ASSERT_TRUE(taken.ok) << taken.error;
    // Taking an order delivers the stock at once, all 4000 of it. The deposit of 1000 leaves the
    // till, 5000 - 1000 = 4000.
    EXPECT_EQ(taken.work->tender->delivered, 4000);
    EXPECT_EQ(taken.work->till, 4000);
    EXPECT_FALSE(take(1).ok) << "one at a time";

    // Goods count at full value, of which a plain sale brings 85 percent, hence 100 / 85. A salary
    // of 1020 gives 1275, a third is 425, and that makes 500 of goods. Integer division makes the
    // order of these steps matter.
    const int64_t salary = Type(Food).Usual(0), made = salary * 5 / 4 / 3 * 100 / 85;  // without supplies
    WorkShift(vera, plant);
    auto seen = Seen(boris, plant);
    ASSERT_TRUE(seen.tender) << "still under way";
    EXPECT_EQ(seen.tender->delivered, 4000 + made);
    // The new goods went to the order, so the till pays the salary and receives nothing yet.
    EXPECT_EQ(seen.till, 4000 - salary);

    boris.Post("/api/test/minute", NWorkReq{.amount = 25 * 3600});
    seen = Seen(boris, plant);
    EXPECT_FALSE(seen.tender);
    // The late order is dissolved: its goods are sold at 85 percent and the deposit of 1000 stays
    // lost. With a salary of 1020 that is 4000 - 1020 + 4500 * 85 / 100 = 6805.
    EXPECT_EQ(seen.till, 4000 - salary + (4000 + made) * 85 / 100);

    Change(plant, "till", 1000);
    Change(plant, "stock", 12'000);
    // A stock of 12000 covers the whole volume of 10000, so the order is taken, filled and paid in
    // one request, and 2000 remain.
    taken = take(1);
    ASSERT_TRUE(taken.ok) << taken.error;
    EXPECT_EQ(taken.work->till, 1000 + 13'500) << "at once: the deposit is back, and the reward there";
    EXPECT_EQ(taken.work->stock, 2000);
    EXPECT_GT(taken.work->restUntil, 0) << "the next one goes to another plant";
}

TEST_F(Works, ANightWithAllPhonesOff) {
    const int64_t work = Open(anna, Coffee);
    const auto& type = Type(Coffee);
    ASSERT_TRUE(Manage(anna, work, "buy_acc", {}, type.Price() * 4 / 10).ok);
    ASSERT_TRUE(Manage(anna, work, "buy_auto", {}, type.Price() * 3 / 10).ok);
    // Till and supplies are set after both purchases, because buying the automatic supply already
    // places an order.
    Change(work, "till", 100'000);
    Change(work, "supplies", 0);
    ASSERT_TRUE(boris.Post<NWorksRes>(Path(work, "/shift")).ok);
    // Two hours pass while the server is down, long enough for the shift to end without its
    // worker.
    server.Restart(2 * 3600);
    anna.Login();
    boris.Login();
    EXPECT_EQ(Money(boris, "Зарплата: "), type.Usual(0)) << "nobody has finished the shift";
    const auto seen = Seen(anna, work);
    EXPECT_EQ(seen.supplies, 1000) << "ordered from the till";
    EXPECT_EQ(seen.till, type.SupplyPrice()) << "left for the next order";
    // One supply order was paid and the price of another is held back, hence twice SupplyPrice.
    // The shift ran without supplies and earned a third. The accountant keeps 15 percent: of a
    // profit of 1000, 850 arrive.
    const int64_t profit = 100'000 - 2 * type.SupplyPrice() + type.Usual(0) * 5 / 4 / 3 - type.Usual(0);
    EXPECT_EQ(Money(anna, "Выручка: "), profit - profit * 15 / 100);
}

// A new shop's till is empty, and a plant's after each shift.
TEST_F(Works, SuppliesAreOrderedFromTheMomentThatIsBoughtAlsoFromAnEmptyTill) {
    server.resting = true;  // no bot uses any up
    // The first pair is written out because it gives the list its type; the braced ones have none
    // of their own.
    for (const auto& [kind, till] : {std::pair(Coffee, 100'000), {Coffee, 0}, {Food, 0}}) {
        const int64_t work = Open(anna, kind);
        const auto& type = Type(kind);
        Change(work, "till", till);
        const auto bought = Manage(anna, work, "buy_auto", {}, type.Price() * 3 / 10);
        ASSERT_TRUE(bought.work) << bought.error;
        EXPECT_EQ(bought.work->supplies, 1000) << type.name;
        // The order goes through on an empty till too, which then stands at minus the price.
        EXPECT_EQ(bought.work->till, till - type.SupplyPrice()) << type.name;
        Change(work, "till", 0);
        // Just above the point where an order is due: the coffee shop's shift uses 20, and the 90
        // left set it off.
        Change(work, "supplies", 110);
        WorkShift(boris, work);
        EXPECT_EQ(Seen(anna, work).supplies, 1000) << type.name << " has run low";
    }
}

TEST_F(Works, AnOwnerHearsOnceEachTimeThatSuppliesHaveRunOut) {
    server.resting = true;
    const int64_t work = Open(anna, Coffee);
    // The count runs on from row to row. Supplies of 20 are gone by the end of the shift, so the
    // owner learns nothing new. From 40 some remain, and after that running out is news again.
    const struct {
        const char* when;
        int32_t bought, notes;  // so many notes after a shift
    } shifts[] = {{"it never had any", 0, 1},
                  {"he knows", 0, 1},
                  {"one shift's worth", 20, 1},
                  {"some are left", 40, 1},
                  {"again", 0, 2}};
    const auto notes = [&] {
        return data.Find("SELECT count(*) FROM notes WHERE title = 'Бизнес без запасов'").Number(0);
    };
    for (auto& [when, bought, heard] : shifts) {
        Change(work, "supplies", Seen(anna, work).supplies + bought);
        WorkShift(boris, work);
        EXPECT_EQ(notes(), heard) << when;
    }
    Change(work, "supplies", 40);
    WorkShift(boris, work);
    // The route calls SendBots itself, so a bot comes although the server is resting. It uses the
    // 20 units that the shift left.
    anna.Post("/api/test/minute");
    EXPECT_EQ(notes(), 3) << "a bot has used up the rest";
    Change(work, "supplies", 40);
    WorkShift(boris, work);
    // Closing settles this open shift, which uses up the last 20 units; even so no note may
    // follow.
    boris.Post<NWorksRes>(Path(work, "/shift"));
    ASSERT_TRUE(Manage(anna, work, "close").ok);
    EXPECT_EQ(notes(), 3) << "a business that is sold needs none";
}

TEST_F(Works, ABusinessWithoutSuppliesShowsItsLoss) {
    // Without supplies a shift earns less than its salary, so the forecast must be negative and
    // must not charge for supplies that are not used.
    const auto work = Open(anna, Coffee);
    Change(work, "supplies", 0);
    const auto empty = Seen(anna, work);
    EXPECT_LT(empty.revPerShift, 0);
    EXPECT_EQ(empty.supplyPerShift, 0);
    EXPECT_FALSE(Manage(anna, work, "salary", {.pos = 0, .salary = Type(Coffee).Most(0)}).note.empty());
    Change(work, "supplies", 1000);
    EXPECT_GT(Seen(anna, work).revPerShift, empty.revPerShift);
}

TEST_F(Works, BotsWorkOnlyBesidePlayers) {
    const int64_t work = Open(anna, Coffee);
    anna.Post("/api/test/minute");
    EXPECT_EQ(Seen(anna, work).botToday, 0);
    WorkShift(boris, work);
    WorkShift(boris, work);
    // More passes than the two shifts that Boris worked: bots stop once they have matched the
    // players' shifts of the day.
    for (int minute = 0; minute < 4; minute++) anna.Post("/api/test/minute");
    EXPECT_EQ(Seen(anna, work).botToday, 2);
}

TEST_F(Works, SevenBadDaysEndABusiness) {
    const int64_t work = Open(anna, Coffee);
    Change(work, "till", -500);
    auto notes = [&] { return data.Find("SELECT count(*) FROM notes WHERE player = ?", anna.id).Number(0); };
    anna.Post("/api/test/days", NWorkReq{.amount = 6});
    EXPECT_EQ(notes(), 1) << "a warning two days before";
    // Sets the stored day back, so that the next midnight counts as a new one after the six above.
    data.Run("UPDATE works SET day = 0");
    // The coming midnight makes it seven days without work, and the business is sold.
    Change(work, "idleDays", 6);
    anna.Post("/api/test/days", NWorkReq{.amount = 1});
    EXPECT_EQ(notes(), 2);
    EXPECT_FALSE(anna.Get<NWorksRes>(Path(work)).ok);
    // A forced sale brings 40 percent instead of the half that an owner gets by closing. The debt
    // of 500 is not taken off.
    EXPECT_EQ(Money(anna, "Продажа бизнеса"), Type(Coffee).Price() * 40 / 100);
}

TEST_F(Works, TheOwnerIsWarnedOnceOfEachWayToTheSale) {
    const int64_t work = Open(anna, Coffee);
    // One day short of the sale by losses. Without shifts this count must neither grow nor cause a
    // second warning beside the one for idle days.
    Change(work, "lossDays", 6);  // they stand still while nobody works
    auto notes = [&] { return data.Find("SELECT count(*) FROM notes WHERE player = ?", anna.id).Number(0); };
    for (int day = 1; day <= 7; day++) {
        data.Run("UPDATE works SET day = 0");
        anna.Post("/api/test/days", NWorkReq{.amount = 1});
        EXPECT_EQ(notes(), day < 6 ? 0 : 1) << day;  // the first day was not whole
    }
}

TEST_F(Works, ALateCancelStillPays) {
    const int64_t work = Open(anna, Coffee);
    ASSERT_TRUE(boris.Post<NWorksRes>(Path(work, "/shift")).ok);
    // The shift ended long ago, so cancelling it must count as finishing it.
    data.Run("UPDATE work_shifts SET ends = 1");
    boris.Post<NWorksRes>("/api/works/shift/cancel");
    EXPECT_GT(Money(boris, "Зарплата: "), 0);
}

TEST_F(Works, WhoeverGoesPaysHisWorkers) {
    const int64_t first = Open(anna, Coffee), second = Open(anna, Food), third = Open(boris, Coffee);
    // This shift is still open when Anna sells, and the sale has to pay for it.
    boris.Post<NWorksRes>(Path(first, "/shift"));
    const int64_t half = (Type(Coffee).Price() + Type(Food).Price()) / 2;
    Change(second, "till", 700);
    const auto sold = anna.Post<NWorksRes>("/api/works/liquidate", NWorkReq());
    // The open shift leaves the first till below zero, since it earned less than its salary. That
    // debt does not lower the payout: both halves and the 700 of the second till arrive whole.
    EXPECT_EQ(sold.paidOut, half + 700) << sold.error;
    EXPECT_EQ(anna.Post<NWorksRes>("/api/works/liquidate", NWorkReq()).paidOut, 0) << "once";
    EXPECT_EQ(Money(anna, "Продажа бизнеса"), half + 700);
    EXPECT_GT(Money(boris, "Зарплата: "), 0);

    vera.Post<NWorksRes>(Path(third, "/shift"));
    // Deleting an account closes its businesses as well, and Vera's open shift there is paid
    // first.
    boris.Post("/api/me/delete");
    EXPECT_GT(Money(vera, "Зарплата: "), 0);
    EXPECT_EQ(data.Find("SELECT count(*) FROM works").Number(0), 0);
}

TEST_F(Works, ReviewsComeFromThoseWhoWorkedThere) {
    const int64_t work = Open(anna, Coffee);
    // The text holds a line break, which must come back as a space. Stars go up to 5, so 6 is
    // refused.
    auto say = [&](int32_t stars) {
        return boris.Post<NWorksRes>(Path(work, "/review"), NWorkReq{.stars = stars, .text = "Кофе\nесть"});
    };
    EXPECT_FALSE(say(5).ok);
    WorkShift(boris, work);
    EXPECT_FALSE(say(6).ok);
    EXPECT_TRUE(say(2).ok);
    const auto seen = *say(4).work;
    EXPECT_EQ(seen.reviewsCount, 1) << "the new one in place of the old";
    EXPECT_EQ(seen.rating, 4);
    EXPECT_EQ(seen.reviews.at(0).text, "Кофе есть");
}

// Phones keep a logo by its version, also those that a server had before it was set back to a backup.
TEST_F(Works, ALogosVersionIsNoLessThanItsTime) {
    const auto jpeg = Engine::Pictures::EncodeJpeg({8, 8, std::vector<uint8_t>(8 * 8 * 4)}, 86);
    const auto reply = anna.Post<NWorksRes>(Path(Open(anna, Coffee), "/logo"),
                                            NPhotoReq{.data = Engine::Crypto::Base64(jpeg)});
    ASSERT_TRUE(reply.work) << reply.error;
    // The account is older than the logo, so its creation time is a lower bound for the upload. A
    // plain count from 1 would fail here, and after a backup it could repeat a version that phones
    // already keep.
    EXPECT_GE(reply.work->logoVer, data.Find("SELECT created FROM accounts WHERE id = ?", anna.id).Number(0));
}

}  // namespace
