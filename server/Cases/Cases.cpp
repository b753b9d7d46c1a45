// Cases: the storage of unopened loot cases, what comes out of them, and their market among players. A case
// is worth tens of millions, so the server gives none by itself: they come by the order `cases`.
#include "Game/Cases/LootCase.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WireCases.h"
#include "Net/Wire/WireInbox.h"
#include "server/Chance.h"
#include "server/Chat/Chat.h"
#include "server/Features.h"
#include "server/Money/Activity.h"
#include "server/Players/Players.h"
#include "server/Staff/Intelligence.h"

namespace Server {
namespace {

// Limits of the queries in Everything and Market: the latest drops of everybody, the player's own
// drops, the offered lots. His own lots have no limit.
constexpr int ShownDrops = 30, ShownMine = 40, ShownLots = 100;
// These numbers are stored in case_lots.status, and the queries and the partial index write
// Offered as a plain 0, so the order must stay.
enum Status { Offered, Sold, Withdrawn };

// Tables that exist already are left untouched, so a column changed here does not reach an old
// database. AUTOINCREMENT never gives an id twice: the id of an opening goes into chat cards, that
// of a lot into requests. The partial index holds offered lots alone, so closed ones, which stay
// in the table, do not make it longer.
void Tables(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS cases(player INTEGER PRIMARY KEY, count INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS case_openings(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL, time INTEGER NOT NULL,
            model INTEGER NOT NULL, color INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS case_openings_player ON case_openings(player, id);
        CREATE TABLE IF NOT EXISTS case_lots(
            id INTEGER PRIMARY KEY AUTOINCREMENT, seller INTEGER NOT NULL, buyer INTEGER NOT NULL DEFAULT 0,
            price INTEGER NOT NULL, created INTEGER NOT NULL, closed INTEGER NOT NULL DEFAULT 0,
            status INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS case_lots_offered ON case_lots(price) WHERE status = 0;
    )");
}

// Storage

int32_t Have(Call& call, int64_t player) {
    // A player has a row only after his first case, and Lose deletes it again, so a missing row
    // has to read as 0.
    return static_cast<int32_t>(call.db.Find("SELECT count FROM cases WHERE player = ?", player).Number(0));
}
// Creates the row or adds to it in one statement: 3 in storage and a count of 2 make 5. The sign
// and size of the count are up to the caller.
void Add(Call& call, int64_t player, int64_t count) {
    call.db.Run("INSERT INTO cases VALUES(?1, ?2) ON CONFLICT DO UPDATE SET count = count + ?2", player,
                count);
}
// Check and subtraction are one UPDATE: without a row, or at 0, nothing changes and the player is
// refused, so this never brings the count below 0. Open and Sell call it before they write
// anything.
void TakeOne(Call& call) {
    if (!call.db.Run("UPDATE cases SET count = count - 1 WHERE player = ? AND count > 0", call.me))
        throw Refuse("В хранилище нет кейсов");
}
// The event carries its type and no count, so it goes out after the storage has changed.
void Tell(Call& call, int64_t player) { call.Push(player, NEvt{.type = "cases"}); }

// What the phones see

int64_t ValueOf(int32_t model) { return Data::At(Data::Cars(), model).p1; }

// Of an unopened one: what comes out of many of them, on average
int64_t WorthOfCase() {
    int64_t worth = 0;
    // Chances are in thousandths: a car worth 20,000,000 with a chance of 25 adds 500,000.
    // Multiplying comes first, as 25 / 1000 alone would be 0. Each share is rounded down by
    // itself, so the sum may lie slightly below the exact average.
    for (auto& prize : LootCase::Table()) worth += ValueOf(prize.model) * prize.chance / 1000;
    return worth;
}

// Reads the columns by position: player, time, model, color. The tier is not stored but worked out
// from the model at each reading.
std::vector<NCaseDrop> Drops(Call& call, Row openings) {
    std::vector<NCaseDrop> drops;
    for (; openings; openings.Next()) {
        const auto model = static_cast<int32_t>(openings.Number(2));
        drops.push_back({.t = openings.Number(1),
                         .p = openings.Number(0),
                         .n = CardOrGone(call, openings.Number(0)).nick,
                         .m = model,
                         .tier = LootCase::TierOf(model),
                         .c = static_cast<int32_t>(openings.Number(3))});
    }
    return drops;
}

// Reads the columns by position: id, seller, price, created. Both queries in Market must keep that
// order.
std::vector<NCaseLot> Lots(Call& call, Row lots) {
    std::vector<NCaseLot> list;
    for (; lots; lots.Next()) {
        const auto seller = CardOrGone(call, lots.Number(1));
        list.push_back({.id = lots.Number(0),
                        .seller = lots.Number(1),
                        .price = lots.Number(2),
                        .created = lots.Number(3),
                        .sellerNick = seller.nick,
                        .cid = LootCase::CaseId,
                        .online = seller.online});
    }
    return list;
}

NCaseView View(Call& call) {
    NCaseView view{.id = LootCase::CaseId, .title = LootCase::CaseTitle, .have = Have(call, call.me)};
    view.opened = call.db.Find("SELECT count(*) FROM case_openings WHERE player = ?", call.me).Number(0);
    // Thousandths become percent here: a chance of 25 is shown as 2.5.
    for (auto& prize : LootCase::Table())
        view.items.push_back({prize.model, prize.tier, prize.chance / 10.0, ValueOf(prize.model)});
    return view;
}

void Market(Call& call, NCasesRes& reply) {
    reply.now = call.now;
    reply.cases = {View(call)};
    reply.left = reply.cases[0].have;
    // Cheapest first; at the same price the lot offered earlier, with the lower id, comes first.
    reply.lots = Lots(call, call.db.Find("SELECT id, seller, price, created FROM case_lots WHERE status = 0 "
                                         "ORDER BY price, id LIMIT ?",
                                         ShownLots));
    // Without a limit, so that a seller also finds those lots of his that are too dear for the
    // list above.
    reply.myLots =
        Lots(call, call.db.Find("SELECT id, seller, price, created FROM case_lots WHERE status = 0 "
                                "AND seller = ? ORDER BY price, id",
                                call.me));
    // Counts all offered lots, not just those listed: with 120 on offer, lots holds 100 and
    // onMarket says 120. Without any, min is NULL and coalesce makes the price 0.
    const auto all = call.db.Find("SELECT count(*), coalesce(min(price), 0) FROM case_lots WHERE status = 0");
    reply.onMarket = static_cast<int32_t>(all.Number(0));
    reply.minPrice = all.Number(1);
}

// Market and the two lists of drops. Sell, Buy and Unsell answer with it last, so the reply shows
// the state after their change.
void Everything(Call& call, NCasesRes& reply) {
    Market(call, reply);
    reply.drops = Drops(call, call.db.Find("SELECT player, time, model, color FROM case_openings "
                                           "ORDER BY id DESC LIMIT ?",
                                           ShownDrops));
    reply.mine = Drops(call, call.db.Find("SELECT player, time, model, color FROM case_openings "
                                          "WHERE player = ? ORDER BY id DESC LIMIT ?",
                                          call.me, ShownMine));
}

// Opening

void Announce(Call& call, int64_t opening, const LootCase::Prize& prize) {
    const auto winner = Card(call, call.me);
    NMsg message;
    message.channel = "global";
    message.cx = "case";
    // Case, opening and tier joined by colons: opening 41 with a prize of tier 3 ends in ":41:3".
    message.cid =
        std::string(LootCase::CaseId) + ":" + std::to_string(opening) + ":" + std::to_string(prize.tier);
    message.cp = winner.nick;
    message.cr = winner.id;
    message.cm = prize.model;
    message.cc = prize.color;
    message.cs = "≈ " + Fmt::Short(ValueOf(prize.model));
    message.avatar = winner.avatar;
    message.photo = winner.photo;
    message.text = winner.nick + " выбил из кейса " + LootCase::Name(prize.model);
    Chat::Say(call, message);
}

// The answer stays short: one that comes again is kept word for word only then.
void Open(Call& call, const NCaseReq& request, NCasesRes& reply) {
    if (request.id != LootCase::CaseId) throw Refuse("Такого кейса нет");
    // Comes before the draw: who has no case is refused, and neither a prize nor a row in
    // case_openings comes about.
    TakeOne(call);
    const auto& prize = LootCase::Drawn(Draw());
    call.db.Run("INSERT INTO case_openings(player, time, model, color) VALUES(?, ?, ?, ?)", call.me, call.now,
                prize.model, prize.color);
    // Has to be read directly after the INSERT: a row that a later call inserts would change what
    // LastId gives.
    const int64_t opening = call.db.LastId();
    const NBpPay car{.model = prize.model, .year = 0, .color = prize.color};  // year 0: the model's own
    // The car travels as JSON with an amount of 0, while Buy sends an amount and no JSON. The
    // opening's id goes along, as the lot's id does there.
    Deliver(call, call.me, LootCase::Kind, LootCase::CaseTitle, 0, Engine::Json::Write(car), opening);
    Announce(call, opening, prize);
    Tell(call, call.me);
    reply.m = prize.model;
    reply.c = prize.color;
    reply.tier = prize.tier;
    reply.value = ValueOf(prize.model);
    reply.left = Have(call, call.me);
}

// The market

void Sell(Call& call, const NCaseReq& request, NCasesRes& reply) {
    if (request.id != LootCase::CaseId) throw Refuse("Такого кейса нет");
    // Both bounds are themselves allowed as prices.
    if (request.price < LootCase::LeastPrice) throw Refuse("Цена — от " + Fmt::Rub(LootCase::LeastPrice));
    if (request.price > MostMoney) throw Refuse("Слишком большая цена");
    // The case leaves the storage for as long as the lot stands, so it cannot be opened or offered
    // a second time meanwhile. Withdraw puts it back.
    TakeOne(call);
    call.db.Run("INSERT INTO case_lots(seller, price, created) VALUES(?, ?, ?)", call.me, request.price,
                call.now);
    Tell(call, call.me);
    Everything(call, reply);
}

// Closes it; throws Refuse when somebody was faster.
void Close(Call& call, int64_t lot, Status status, int64_t buyer) {
    // The condition on the status is part of the UPDATE, so when two close the same lot, only the
    // first changes the row and the second is refused. A withdrawn lot gets buyer 0.
    if (!call.db.Run("UPDATE case_lots SET status = ?, buyer = ?, closed = ? WHERE id = ? AND status = 0",
                     status, buyer, call.now, lot))
        throw Refuse("Этот кейс уже продан или снят");
}

// Who pays far more than a case is worth gives money away.
void NoteSale(Call& call, int64_t seller, int64_t price) {
    const std::string what = LootCase::CaseTitle;
    // The same price enters both histories, negative for the buyer and positive for the seller.
    NoteActivity(call, call.me, "market", -price,
                 "Покупка: «" + what + "» у " + CardOrGone(call, seller).nick);
    NoteActivity(call, seller, "market", price, "Продажа: «" + what + "» → " + Card(call, call.me).nick);
    // Only a price above the average worth is noted; one that equals it is not.
    if (const int64_t worth = WorthOfCase(); price > worth)
        Intelligence::NoteGift(call, call.me, seller, Intelligence::GiftIn(price, worth));
}

// The lot is looked up whatever its status; Close decides whether it is still on offer. It runs
// before Add and Deliver, so a lot that is gone brings the buyer no case and the seller no money.
void Buy(Call& call, const NCaseReq& request, NCasesRes& reply) {
    const auto lot = call.db.Find("SELECT seller, price FROM case_lots WHERE id = ?", request.lot);
    const int64_t seller = lot.Number(0), price = lot.Number(1);
    if (!lot) throw Refuse("Такого лота нет");
    if (seller == call.me) throw Refuse("Это ваш лот");
    call.Costs(price);
    Close(call, request.lot, Sold, call.me);
    Add(call, call.me, 1);
    // The seller is sent the very price that the buyer was charged; nothing is kept back.
    Deliver(call, seller, "money", "ReruDuvo: продан «Кейс от QEL 2026»", price, "", request.lot);
    NoteSale(call, seller, price);
    Tell(call, call.me);
    Tell(call, seller);
    Everything(call, reply);
}

// Close goes first because it throws for a lot already sold or withdrawn; otherwise Add could give
// the same case back twice. Whose lot it is must be settled by the caller.
void Withdraw(Call& call, int64_t lot, int64_t seller) {
    Close(call, lot, Withdrawn, 0);
    Add(call, seller, 1);
    Tell(call, seller);
}

void Unsell(Call& call, const NCaseReq& request, NCasesRes& reply) {
    // Needed because Withdraw credits the player it is given without comparing him with the lot.
    // Whether the lot is still open is left to Close.
    if (call.db.Find("SELECT seller FROM case_lots WHERE id = ?", request.lot).Number(0) != call.me)
        throw Refuse("Это не ваш лот");
    Withdraw(call, request.lot, call.me);
    Everything(call, reply);
}

// Each offered lot becomes a case in the seller's storage again; sold and withdrawn ones stay as
// they are.
void TakeBackLots(Call& call, int64_t seller) {
    for (int64_t lot : call.db.Numbers("SELECT id FROM case_lots WHERE seller = ? AND status = 0", seller))
        Withdraw(call, lot, seller);
}

// Unlike TakeBackLots this gives nothing back. The lots are closed directly, since Withdraw would
// call Add and create the deleted row anew. Openings and closed lots remain, which is why the
// lists ask CardOrGone for names.
void Lose(Call& call, int64_t player) {
    call.db.Run("DELETE FROM cases WHERE player = ?", player);
    call.db.Run("UPDATE case_lots SET status = ?, closed = ? WHERE seller = ? AND status = 0", Withdrawn,
                call.now, player);
}

// Both 1 and 1000 are allowed. The limit holds for one order, and repeated orders add up.
// NeedPlayer comes before Add because the table itself does not check that such a player exists.
std::string Give(Call& call, const Words& words) {
    constexpr int64_t most = 1000;
    const int64_t player = Number(words, 1), count = Number(words, 2);
    NeedPlayer(call, player);
    if (count < 1 || count > most) throw Refuse("Between 1 and 1000 cases at once");
    Add(call, player, count);
    Tell(call, player);
    return "The player has " + std::to_string(Have(call, player)) + " cases";
}

// The two GET routes only read; the four POST routes, which move cases or money, are registered
// with Transaction::Safe.
void AddRoutes(Routes& routes) {
    constexpr auto safe = Transaction::Safe;
    constexpr auto session = Routes::Access::Session;
    routes.Get<NCasesRes>("/api/cases", Everything);
    routes.Get<NCasesRes>("/api/cases/market", Market);
    routes.Post<NCaseReq, NCasesRes>("/api/cases/open", Open, session, safe);
    routes.Post<NCaseReq, NCasesRes>("/api/cases/sell", Sell, session, safe);
    routes.Post<NCaseReq, NCasesRes>("/api/cases/buy", Buy, session, safe);
    routes.Post<NCaseReq, NCasesRes>("/api/cases/unsell", Unsell, session, safe);
}

}  // namespace

// Lose serves both leaves and losesAll, where cases vanish; frozen takes TakeBackLots, where they
// return to the storage.
Feature CasesFeature() {
    return {.tables = Tables,
            .routes = {AddRoutes},
            .leaves = {Lose},
            .losesAll = {Lose},
            .frozen = {TakeBackLots},
            .orders = {{"cases", "PLAYER COUNT (loot cases for his storage)", 2, Give}}};
}

}  // namespace Server
