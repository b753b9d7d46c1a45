// The state auction that all players share. Phones make the lots; here they run: bids, bots, the end.
#include <algorithm>

#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Data.h"
#include "Net/WireLots.h"
#include "server/Players.h"

namespace Server {
namespace {

constexpr int64_t ShowFinished = 45;  // seconds that a lot stays in the list after its end
constexpr int64_t LongestLot = 1800, MostLots = 40, MostOfOne = 12;
constexpr double BotBidsASecond = 0.06;
constexpr int64_t BotsLeaveTheEnd = 3;  // seconds: a player's last bid is not answered in the same moment
constexpr int32_t LongestComment = 200;

// A snapshot: PlaceBid changes the table and not this struct, so whoever needs the new leader or
// price reads the row again.
struct LotRow {
    int64_t id, ends, leader, current, start, step, buyNow, botMax, bids, owner;
    bool finished;
};

// A lot with an owner exists only for that owner; others get the same answer as for a missing id.
// The order of the columns must match the fields of LotRow.
LotRow FindLot(Call& call, int64_t id) {
    auto row = call.db.Find(
        "SELECT id, ends, leader, current, start, step, buyNow, botMax, bids, owner, finished FROM lots "
        "WHERE id = ?",
        id);
    if (!row || (row.Number(9) && row.Number(9) != call.me)) throw Refuse("Лот не найден");
    return {row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4),      row.Number(5),
            row.Number(6), row.Number(7), row.Number(8), row.Number(9), row.Number(10) != 0};
}

LotRow RunningLot(Call& call) {
    LotRow lot = FindLot(call, Engine::Strings::ToInt(call.arg).value_or(0));
    // The time is checked too, since a lot whose end has passed stays unfinished until TickLots
    // comes to it.
    if (lot.finished || lot.ends <= call.now) throw Refuse("Торги завершены");
    return lot;
}

// The event carries neither id nor contents, and goes to all accounts online even when the lot has
// an owner.
void TellAll(Call& call) {
    NEvt event;
    event.type = "lot";
    call.Push(call.server.OnlineAccounts(), event);
}

std::string Nick(Call& call, int64_t player) { return Card(call, player).nick; }

void FillBids(Call& call, NLot& lot) {
    for (auto row = call.db.Find("SELECT player, amount, time, nick FROM lot_bids WHERE lot = ? ORDER BY id",
                                 lot.id);
         row; row.Next())
        lot.history.push_back({row.Number(0), row.Number(1), row.Number(2), row.Text(3)});
    for (auto row = call.db.Find(
             "SELECT id, player, time, nick, text, avatar FROM lot_comments WHERE lot = ? ORDER BY id",
             lot.id);
         row; row.Next())
        lot.comments.push_back({row.Number(0), row.Number(1), row.Number(2), row.Text(3), row.Text(4),
                                static_cast<int32_t>(row.Number(5)), 0});
}

// Lots without an owner and those of the caller, until 45 seconds after their end: at time 1000
// one that ended at 956 is listed, one that ended at 955 is not.
void FillList(Call& call, NLotsRes& reply, int64_t kind) {
    auto row = call.db.Find(
        "SELECT id, created, ends, leader, current, start, step, buyNow, bids, region, pub, secret, "
        "leaderNick, result, finished, owner FROM lots WHERE kind = ? AND (owner = 0 OR owner = ?) "
        "AND ends > ? ORDER BY id",
        kind, call.me, call.now - ShowFinished);
    for (; row; row.Next()) {
        NLot lot;
        lot.id = row.Number(0);
        lot.created = row.Number(1);
        lot.ends = row.Number(2);
        lot.leader = row.Number(3);
        lot.current = row.Number(4);
        lot.start = row.Number(5);
        lot.step = row.Number(6);
        lot.buyNow = row.Number(7);
        lot.kind = static_cast<int32_t>(kind);
        lot.bids = static_cast<int32_t>(row.Number(8));
        lot.region = static_cast<int32_t>(row.Number(9));
        lot.pub = row.Text(10);
        lot.leaderNick = row.Text(12);
        lot.result = row.Text(13);
        lot.finished = row.Number(14) != 0;
        // The query lets through no other player's lot, so an owner other than 0 is the caller.
        lot.mine = row.Number(15) != 0;
        if (lot.finished) lot.secret = row.Text(11);  // its real condition was hidden until now
        reply.lots.push_back(std::move(lot));
    }
    for (auto& lot : reply.lots) FillBids(call, lot);
    reply.bots = true;
    reply.online = call.server.OnlineCount();
    reply.now = call.now;
}

int64_t KindOf(Call& call, int64_t lot) {
    return call.db.Find("SELECT kind FROM lots WHERE id = ?", lot).Number(0);
}

// A lot of the tutorial gets its maker as owner, which hides it from others. It is exempt from the
// limit on shared lots, but counts towards MostOfOne.
void Spawn(Call& call, const NSpawnReq& request, NRes&) {
    if (request.start < 1 || request.step < 1 || request.duration < 10 || request.duration > LongestLot ||
        request.kind != 0)
        throw Refuse("Лот составлен неверно");
    // Each query passed in must have two placeholders, first for the player and then for the time.
    auto running = [&](const char* sql) { return call.db.Find(sql, call.me, call.now).Number(0); };
    if (running("SELECT count(*) FROM lots WHERE maker = ? AND ends > ?") >= MostOfOne)
        throw Refuse("Лотов уже достаточно");
    if (!request.tutor &&
        running("SELECT count(*) FROM lots WHERE owner = 0 AND maker != -? AND ends > ?") >= MostLots)
        throw Refuse("Лотов уже достаточно");
    // With botMax 0 no bot bids in a tutorial lot, since the least bid is at least 1. A buyNow
    // below 1 is accepted and means that BuyNow refuses.
    call.db.Run(
        "INSERT INTO lots(kind, created, ends, current, start, step, buyNow, botMax, region, pub, secret, "
        "owner, maker) "
        "VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        request.kind, call.now, call.now + request.duration, request.start, request.start, request.step,
        request.buyNow, request.tutor ? 0 : request.botMax, request.region, request.pub, request.secret,
        request.tutor ? call.me : 0, call.me);
    TellAll(call);
}

// player 0 is a bot
void PlaceBid(Call& call, const LotRow& lot, int64_t player, const std::string& nick, int64_t amount) {
    // The count of bids must grow with each bid, also a bot's: it tells a lot led by a bot from an
    // untouched one, as both have leader 0.
    call.db.Run("UPDATE lots SET leader = ?, leaderNick = ?, current = ?, bids = bids + 1 WHERE id = ?",
                player, nick, amount, lot.id);
    call.db.Run("INSERT INTO lot_bids(lot, player, amount, time, nick) VALUES(?, ?, ?, ?, ?)", lot.id, player,
                amount, call.now, nick);
    TellAll(call);
}

// The first bid may equal the start, later ones must add a step: with start 1000 and step 100 the
// least is 1000, then 1100.
int64_t LeastBid(const LotRow& lot) { return lot.bids > 0 ? lot.current + lot.step : lot.start; }

// The whole amount offered becomes the current price, even when less would have been enough to
// lead.
void Bid(Call& call, const NBidReq& request, NLotsRes& reply) {
    LotRow lot = RunningLot(call);
    if (request.amount < LeastBid(lot)) throw Refuse("Ставку уже перебили");
    if (lot.leader == call.me) throw Refuse("Ваша ставка и так лучшая");
    PlaceBid(call, lot, call.me, Nick(call, call.me), request.amount);
    FillList(call, reply, KindOf(call, lot.id));
}

void Finish(Call& call, const LotRow& lot) {
    // Read afresh, because BuyNow has just placed a bid that its LotRow does not show; with the
    // old values the earlier leader would win at the earlier price.
    auto row =
        call.db.Find("SELECT leader, leaderNick, current, secret, bids FROM lots WHERE id = ?", lot.id);
    int64_t winner = row.Number(0), price = row.Number(2);
    std::string nick = row.Text(1), secret = row.Text(3);
    std::string result = row.Number(4) ? "Лот ушёл участнику " + nick : "Торги завершены — ставок не было";
    // A lot bought early ends now, one closed late keeps its planned end. Bought at 1200 instead
    // of 1300, it leaves the list at 1245.
    call.db.Run("UPDATE lots SET finished = 1, result = ?, ends = min(ends, ?) WHERE id = ?", result,
                call.now, lot.id);
    // Winner 0 is a bot or nobody: nothing is delivered.
    if (winner) Deliver(call, winner, "lot", "Аукцион", price, secret, lot.id);
    TellAll(call);
}

// The purchase is a bid at the full price followed by the end, in this order, as Finish takes the
// winner from the row. The list is filled last, so the buyer sees the lot finished and its secret
// open. Whoever leads already may buy too.
void BuyNow(Call& call, const NEmpty&, NLotsRes& reply) {
    LotRow lot = RunningLot(call);
    if (lot.buyNow < 1 || lot.current >= lot.buyNow) throw Refuse("Купить сразу уже нельзя");
    PlaceBid(call, lot, call.me, Nick(call, call.me), lot.buyNow);
    Finish(call, lot);
    FillList(call, reply, KindOf(call, lot.id));
}

void Comment(Call& call, const NCommentReq& request, NLotsRes& reply) {
    call.Limit("comment", 5, 20);
    // FindLot and not RunningLot: a finished lot can still be commented on while its row exists.
    LotRow lot = FindLot(call, Engine::Strings::ToInt(call.arg).value_or(0));
    std::string text = Engine::Strings::Cut(Engine::Strings::Trim(request.text), LongestComment);
    if (text.empty()) throw Refuse("Напишите комментарий");
    NPlayer me = Card(call, call.me);
    // Nick and avatar are copied into the row, so a comment keeps those its author had when
    // writing.
    call.db.Run("INSERT INTO lot_comments(lot, player, time, nick, text, avatar) VALUES(?, ?, ?, ?, ?, ?)",
                lot.id, call.me, call.now, me.nick, text, me.avatar);
    TellAll(call);
    FillList(call, reply, KindOf(call, lot.id));
}

std::string BotName() { return Engine::Random::Shared().Pick(Data::BotBidders()); }

// A bot answers only a player or opens an untouched lot, and never goes above botMax: with 4900
// bid, step 200 and botMax 5000 it stays out. With exactly 3 seconds left it may still bid, with 2
// it may not.
void LetBotsBid(Call& call, const LotRow& lot) {
    if (lot.leader == 0 && lot.bids > 0) return;  // a bot leads already
    int64_t amount = LeastBid(lot);
    if (amount > lot.botMax || lot.ends - call.now < BotsLeaveTheEnd) return;
    // The chance is drawn on each call, so it is one per second only if TickLots runs once a
    // second. That makes about one bid in 17 calls.
    if (Engine::Random::Shared().Sample() < BotBidsASecond) PlaceBid(call, lot, 0, BotName(), amount);
}

}  // namespace

void TickLots(Call& call) {
    // The ids are gathered first, since the work on each lot writes to the table that this query
    // reads.
    std::vector<int64_t> running;
    for (auto row = call.db.Find("SELECT id FROM lots WHERE finished = 0"); row; row.Next())
        running.push_back(row.Number(0));
    for (int64_t id : running) {
        // FindLot compares the owner with call.me and would otherwise throw, leaving the remaining
        // lots without their turn. Afterwards call.me is the owner of the last lot, no longer the
        // caller.
        call.me = call.db.Find("SELECT owner FROM lots WHERE id = ?", id)
                      .Number(0);  // a lot of one player is his to see
        LotRow lot = FindLot(call, id);
        if (lot.ends <= call.now)
            Finish(call, lot);
        else
            LetBotsBid(call, lot);
    }
    // Finished rows outlive their 45 seconds in the list by far: they go a day after their end.
    call.db.Run("DELETE FROM lots WHERE finished = 1 AND ends < ?", call.now - 24 * 3600);
}

// The part of the path at {} is the lot's id, which the handlers read from call.arg.
void AddLotRoutes(Routes& routes) {
    routes.Get<NLotsRes>(
        "/api/lots", [](Call& call, NLotsRes& reply) { FillList(call, reply, call.QueryNumber("kind")); });
    routes.Post<NSpawnReq, NRes>("/api/lots/spawn", Spawn);
    routes.Post<NBidReq, NLotsRes>("/api/lots/{}/bid", Bid);
    routes.Post<NEmpty, NLotsRes>("/api/lots/{}/buynow", BuyNow);
    routes.Post<NCommentReq, NLotsRes>("/api/lots/{}/comment", Comment);
}

}  // namespace Server
