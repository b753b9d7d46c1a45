// Plants: where their goods go. An order that the state has given takes them first, then the stock; what does
// not fit there, or is needed for salaries, the state buys below its price.
#include <algorithm>
#include <array>

#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Notes/Notes.h"
#include "server/Works/Works.h"

namespace Server {
namespace {

using Tender = NSupplyTender;

using Game::Firms::OrderPays;
constexpr int32_t DepositShare = 10;                // percent of the volume
constexpr int32_t LeastOffers = 2, MostOffers = 4;  // of each kind of goods
constexpr int32_t MinutesBetweenOffers = 4;         // on average
// An offer that nobody takes goes after three hours. A closed order is kept for 30 days, counted
// from its closing.
constexpr int64_t OfferLasts = 3 * 3600, KeptFor = 30 * SecondsOfDay;
// MostSuppliers applies to each type of plant, so a category with several types can list more than
// 50.
constexpr int32_t MostSuppliers = 50, MostFinished = 40;

// `cat` has to equal the category of a plant type, or no plant could take the order. Offer draws a
// title with Next(4), which must change along with the size of `titles`.
struct Kind {
    std::string_view cat;
    std::array<const char*, 4> titles;
};
constexpr Kind kinds[] = {
    {"food", {"Школьные обеды", "Пайки для МЧС", "Продукты для больниц", "Сельская ярмарка"}},
    {"med", {"Аптечки для скорой помощи", "Вакцинация", "Лекарства для поликлиник", "Госпиталь"}},
    {"build", {"Ремонт школы", "Новый мост", "Дома для переселенцев", "Благоустройство набережной"}},
};

// How long a plant has, and how much it can make in that time with a good staff
struct Size {
    int32_t hours;
    int64_t least, most;
};
constexpr Size sizes[] = {{6, 300'000, 600'000}, {12, 600'000, 1'500'000}, {24, 1'500'000, 3'000'000}};

// The reward and deposit are not stored but worked out from the volume: 600,000 gives a deposit of
// 60,000. Changing either percentage therefore also changes orders that are already taken.
Tender Read(const Row& row) {
    Tender t;
    t.id = row.Number(0);
    t.work = row.Number(1);
    t.cat = row.Text(2);
    t.title = row.Text(3);
    t.volume = row.Number(4);
    t.delivered = row.Number(5);
    t.hours = static_cast<int32_t>(row.Number(6));
    t.status = static_cast<int32_t>(row.Number(7));
    t.expires = row.Number(8);
    t.deadline = row.Number(9);
    t.closed = row.Number(10);
    t.reward = t.volume * OrderPays / 100;
    t.deposit = t.volume * DepositShare / 100;
    return t;
}
// Reads all rows before returning, so that callers can change work_orders while they go through
// the list.
std::vector<Tender> Orders(Row row) {
    std::vector<Tender> orders;
    for (; row; row.Next()) orders.push_back(Read(row));
    return orders;
}
// The columns must stay in the order in which Read takes them. The trailing space lets a condition
// follow directly as the next string literal.
#define ORDERS                                                                                       \
    "SELECT id, work, cat, title, volume, delivered, hours, status, expires, deadline, closed FROM " \
    "work_orders "

void Offer(Call& call, const Kind& kind) {
    auto& random = Engine::Random::Shared();
    const auto& size = sizes[random.Next(static_cast<int32_t>(std::size(sizes)))];
    // The volume is one of eleven even steps from the least to the most. For six hours that is
    // 300,000 plus 0 to 10 times 30,000.
    const int64_t volume = size.least + (size.most - size.least) / 10 * random.Next(11);
    call.db.Run("INSERT INTO work_orders(cat, title, volume, hours, expires) VALUES(?, ?, ?, ?, ?)", kind.cat,
                kind.titles.at(static_cast<size_t>(random.Next(4))), volume, size.hours,
                call.now + OfferLasts);
}

// The delivered amount is written too, because Supply closes an order whose last delivery is so
// far only in memory.
void Close(Call& call, const Tender& order, int32_t status) {
    call.db.Run("UPDATE work_orders SET status = ?, closed = ?, delivered = ? WHERE id = ?", status, call.now,
                order.delivered, order.id);
}

// Returns what the order did not need.
int64_t Supply(Call& call, Firm& plant, int64_t goods) {
    // With 550,000 of 600,000 delivered, 80,000 new goods give 50,000 to the order, which closes
    // it, and 30,000 come back. The caller puts the rest into the stock and saves the plant.
    auto order = OrderOf(call, plant.id);
    if (!order) return goods;
    const int64_t taken = std::min(goods, order->volume - order->delivered);
    order->delivered += taken;
    if (order->delivered < order->volume) {
        call.db.Run("UPDATE work_orders SET delivered = ? WHERE id = ?", order->delivered, order->id);
        return goods - taken;
    }
    Close(call, *order, Tender::Fulfilled);
    // The deposit returns along with the reward, but only the reward counts as earned.
    plant.till += order->reward + order->deposit;
    plant.ordersWon += order->reward;
    NoteFor(call, plant.owner, AppId::Biz, "Госзаказ выполнен",
            "«" + plant.name + "»: " + order->title + " · +" + Fmt::Rub(order->reward) + " в кассу");
    return goods - taken;
}

// Routes --------------------------------------------------------------------------------------------------

void ShowOrders(Call& call, NWorksRes& reply) {
    // Status 0 is an offer, 1 a taken order, and above 1 a closed one. The time is tested as well,
    // since an expired offer stays in the table until TendOrders removes it.
    reply.tenders = Orders(call.db.Find(ORDERS "WHERE status = 0 AND expires > ? ORDER BY id", call.now));
    for (auto& order : Orders(call.db.Find(ORDERS "WHERE status > 1 AND work IN (SELECT id FROM works WHERE "
                                                  "owner = ?) ORDER BY closed DESC LIMIT ?",
                                           call.me, MostFinished)))
        reply.tenders.push_back(order);
}

void TakeOrder(Call& call, const NWorkReq&, NWorksRes& reply) {
    auto plant = OwnFirm(call, Engine::Strings::ToInt(call.arg).value_or(0));
    // The offer is looked up afresh, so one that was taken or ran out after the player saw it is
    // no longer found.
    const auto offers = Orders(
        call.db.Find(ORDERS "WHERE id = ? AND status = 0 AND expires > ?", call.QueryNumber("t"), call.now));
    if (offers.empty()) throw Refuse("Этот госзаказ уже взяли");
    const auto& order = offers[0];
    if (!plant.Type().plant || plant.Type().cat != order.cat)
        throw Refuse("Этот госзаказ для другой отрасли");
    if (OrderOf(call, plant.id)) throw Refuse("Сначала выполните взятый заказ");
    if (const int64_t until = RestsUntil(call, plant.id))
        throw Refuse("Следующий госзаказ завод сможет взять через " +
                     Fmt::Timer(static_cast<double>(until - call.now)));
    if (plant.till < order.deposit) throw Refuse("В кассе бизнеса не хватает на залог");
    plant.till -= order.deposit;
    // The order must be marked as taken before Supply is called, which finds it through OrderOf.
    // Six hours put the deadline 21,600 seconds ahead.
    call.db.Run("UPDATE work_orders SET status = ?, work = ?, deadline = ? WHERE id = ?",
                int32_t(Tender::Taken), plant.id, call.now + order.hours * 3600, order.id);
    // Goods in stock count at once. If they cover the volume, the order is fulfilled right here,
    // and the reward and deposit are in the till before Keep.
    plant.stock = Supply(call, plant, plant.stock);
    Keep(call, plant);
    ShowFirm(call, plant, reply);
    ShowOrders(call, reply);
}

// The busiest plants of each type are fetched first. The stable sort at the end keeps that order
// among plants of one type with the same discount and the same answer to whether they have stock.
void Suppliers(Call& call, NWorksRes& reply) {
    const auto cat = call.Query("cat");
    for (auto& type : WorkTypes()) {
        if (!type.plant || type.cat != cat) continue;
        for (auto row = call.db.Find("SELECT id FROM works WHERE type = ? ORDER BY busy DESC, id LIMIT ?",
                                     type.id, MostSuppliers);
             row; row.Next()) {
            const auto plant = NeedFirm(call, row.Number(0));
            const auto owner = CardOrGone(call, plant.owner);
            const auto buyers = call.db.Find("SELECT count(*) FROM works WHERE supplier = ?", plant.id);
            reply.suppliers.push_back({.id = plant.id,
                                       .owner = plant.owner,
                                       .stock = plant.stock,
                                       .name = plant.name,
                                       .ownerNick = owner.nick,
                                       .b2bPct = plant.discount,
                                       .buyers = static_cast<int32_t>(buyers.Number(0)),
                                       .online = owner.online});
        }
    }
    // Those that can deliver first, the cheapest of them before the others
    std::ranges::stable_sort(reply.suppliers, std::greater(),
                             [](auto& s) { return std::pair(s.stock > 0, s.b2bPct); });
}

}  // namespace

// Does not check that there are so many goods; callers must pass no more than the stock. They must
// also save the plant.
void SellToState(Firm& plant, int64_t goods) {
    const int64_t price = goods * StatePays / 100;
    plant.stock -= goods;
    plant.till += price;
    plant.soldToState += price;
}

// The order is served first, since its reward may clear a debt in the till and so spare the stock.
void Store(Call& call, Firm& plant, int64_t goods) {
    plant.made += goods;
    plant.stock += Supply(call, plant, goods);
    const int64_t tooMuch = std::max<int64_t>(0, plant.stock - plant.Type().StockRoom());
    // Rounded up so that the sale covers the whole debt. If StatePays were 50, a till of -101
    // would need (10,100 + 49) / 50 = 202 goods, which bring 101. A till that is not in debt gives
    // 0.
    const int64_t forSalaries = std::max<int64_t>(0, -plant.till * 100 + StatePays - 1) / StatePays;
    // The larger of the two is enough, since the same goods both free room and bring money. The
    // stock is the limit, so part of a debt may remain.
    SellToState(plant, std::min(plant.stock, std::max(tooMuch, forSalaries)));
}

// Gives null when the plant has no order in hand. The result is a copy: changing it does not
// change the table. The 1 in the query must match Tender::Taken, which TakeOrder writes.
std::shared_ptr<NSupplyTender> OrderOf(Call& call, int64_t plant) {
    const auto taken = Orders(call.db.Find(ORDERS "WHERE work = ? AND status = 1", plant));
    return taken.empty() ? nullptr : std::make_shared<Tender>(taken[0]);
}

// The state pays well, but spreads its orders.
int64_t RestsUntil(Call& call, int64_t plant) {
    // The rest counts from the deadline and not from the delivery, so finishing early does not
    // bring the next order sooner. It grows with the hours of the order, and a failed order causes
    // none.
    const auto last =
        call.db.Find("SELECT max(deadline + hours * 3600 * ?) FROM work_orders WHERE work = ? AND status = ?",
                     Tender::Rest, plant, int32_t(Tender::Fulfilled));
    const int64_t until = last.Number(0);
    return until > call.now ? until : 0;
}

// Goods already delivered are paid at the state's low price. They left the stock earlier, so
// SellToState would not do here. The deposit was taken from the till in TakeOrder and is simply
// not returned. Saving the plant is left to the caller.
void FailOrder(Call& call, Firm& plant, const NSupplyTender& order) {
    Close(call, order, Tender::Failed);
    const int64_t price = order.delivered * StatePays / 100;
    plant.till += price;
    plant.soldToState += price;
    NoteFor(call, plant.owner, AppId::Biz, "Госзаказ сорван",
            "«" + plant.name + "»: " + order.title + " · залог " + Fmt::Rub(order.deposit) +
                " остался у государства");
}

void TendOrders(Call& call) {
    for (auto& order : Orders(call.db.Find(ORDERS "WHERE status = 1 AND deadline <= ?", call.now))) {
        // The plant of a taken order still exists, because EndFirm fails the order before it
        // deletes the business.
        auto plant = NeedFirm(call, order.work);
        FailOrder(call, plant, order);
        Keep(call, plant);
    }
    // Must come before the offers are counted: the count below looks only at the status and would
    // include expired ones.
    call.db.Run("DELETE FROM work_orders WHERE (status = 0 AND expires <= ?) OR (status > 1 AND closed < ?)",
                call.now, call.now - KeptFor);
    for (auto& kind : kinds) {
        int64_t open =
            call.db.Find("SELECT count(*) FROM work_orders WHERE status = 0 AND cat = ?", kind.cat).Number(0);
        // Fills up to two offers at once. Beyond that, each run adds one with a chance of 1 in 4
        // until there are four, which makes four minutes on average if this runs once a minute.
        for (; open < LeastOffers; open++) Offer(call, kind);
        if (open < MostOffers && Engine::Random::Shared().Next(MinutesBetweenOffers) == 0) Offer(call, kind);
    }
}
#undef ORDERS

void AddPlantRoutes(Routes& routes) {
    routes.Get<NWorksRes>("/api/works/tenders", ShowOrders);
    routes.Get<NWorksRes>("/api/works/suppliers", Suppliers);
    routes.Post<NWorkReq, NWorksRes>("/api/works/{}/tender", TakeOrder);
}

}  // namespace Server
