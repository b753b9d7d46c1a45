// The live auction: players sell their cars to one another against the clock. Who bids pays at once; when
// somebody bids more, he gets his money back.
#include <algorithm>

#include "Engine/Crypto.h"
#include "Engine/Random.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireAuction.h"
#include "server/Deals/Deals.h"
#include "server/Notes/Notes.h"
#include "server/Season/Count.h"

namespace Server {
namespace {

using namespace DealState;

constexpr int64_t LastMinute = 60, Prolongs = 3, ShownAfterwards = 24 * 3600;  // seconds
constexpr int32_t Shortest = NPLotReq::Minutes.front(), Longest = NPLotReq::Minutes.back();
constexpr int MostClosed = 50;
constexpr int MostBids = 100;  // shown of a lot: everybody reads them, and two can go on bidding for an hour

// A deal with what only lots have
struct Lot : Deal {
    int64_t ends = 0, step = 0, value = 0;
    int32_t count = 0;        // of all bids
    std::vector<NPBid> bids;  // the latest, the oldest of them first

    int64_t Leader() const { return bids.empty() ? 0 : bids.back().who; }
    int64_t Current() const { return bids.empty() ? 0 : bids.back().amount; }
    int64_t LeastBid() const { return bids.empty() ? price : Current() + step; }
};

Lot Find(Call& call, int64_t id) {
    Lot lot{FindDeal(call, DealKind::LiveLot, id)};
    auto row = call.db.Find("SELECT ends, step, value FROM live_lots WHERE deal = ?", id);
    lot.ends = row.Number(0);
    lot.step = row.Number(1);
    lot.value = row.Number(2);
    for (auto bid = call.db.Find(
             "SELECT player, amount, time, nick FROM live_bids WHERE lot = ? ORDER BY id DESC LIMIT ?", id,
             MostBids);
         bid; bid.Next())
        lot.bids.push_back({bid.Number(0), bid.Number(1), bid.Number(2), bid.Text(3)});
    std::ranges::reverse(lot.bids);
    lot.count =
        static_cast<int32_t>(call.db.Find("SELECT count(*) FROM live_bids WHERE lot = ?", id).Number(0));
    return lot;
}

// What the car is really like, and so what it is worth, is the seller's secret.
NPLot Shown(Call& call, const Lot& lot, bool own) {
    NPLot l{.id = lot.id, .seller = lot.seller, .created = lot.created, .ends = lot.ends};
    l.start = lot.price;
    l.current = lot.Current();
    l.step = lot.step;
    l.leader = lot.Leader();
    l.value = own ? lot.value : 0;
    l.finishedAt = lot.closed;
    l.status = lot.status;
    l.model = lot.model;
    l.year = lot.year;
    l.color = lot.color;
    l.mileage = lot.mileage;
    l.bids = lot.count;
    l.cond = own ? lot.cond : -1;
    l.sellerNick = CardOrGone(call, lot.seller).nick;
    if (!lot.bids.empty()) l.leaderNick = lot.bids.back().nick;
    l.title = lot.title;
    if (own) l.car = lot.car;
    l.cm = lot.cm;
    l.history = lot.bids;
    l.plate = lot.plate;
    return l;
}

// All that a phone asks for after each login and each break of its line. After a restart all do so at once.
NPLotsRes OwnRunning(Call& call) {
    NPLotsRes reply;
    for (int64_t id :
         call.db.Numbers("SELECT id FROM deals WHERE kind = 2 AND status = 0 AND seller = ?", call.me))
        reply.lots.push_back(Shown(call, Find(call, id), true));
    return reply;
}

NPLotsRes AsStrangersSeeThem(Call& call) {
    NPLotsRes reply;
    for (auto row = call.db.Find(
             "SELECT id FROM deals WHERE kind = 2 AND status = 0 UNION ALL SELECT id FROM (SELECT id FROM "
             "deals WHERE +kind = 2 AND status > 0 AND closed > ? AND closed > 0 AND car != '' ORDER BY "
             "closed DESC LIMIT ?)",
             call.now - ShownAfterwards, MostClosed);
         row; row.Next())
        reply.lots.push_back(Shown(call, Find(call, row.Number(0)), false));
    return reply;
}

std::string Write(const Call& call, NPLotsRes reply) {
    reply.ok = true;
    reply.now = call.now;
    return Engine::Json::Write(reply);
}

// In a lot's last moments hundreds look again and again, and nearly all are told the same.
struct Board {
    int64_t at = 0;  // when it was written; 0: something has changed since
    NPLotsRes reply;
    std::string text, zipped;
};

void Changed(Call& call) { call.server.Kept<Board>().at = 0; }

const Board& BoardOf(Call& call) {
    auto& kept = call.server.Kept<Board>();
    if (kept.at == call.now) return kept;
    Board board{.at = call.now, .reply = AsStrangersSeeThem(call)};
    board.text = Write(call, board.reply);
    board.zipped = Engine::Crypto::Gzip(board.text);
    return kept = std::move(board);
}

std::string List(Call& call) {
    if (call.http.target.ends_with("?held")) return Write(call, OwnRunning(call));
    const auto& board = BoardOf(call);
    if (!std::ranges::count(board.reply.lots, call.me, &NPLot::seller)) {
        call.zipped = board.zipped;
        return board.text;
    }
    auto reply = board.reply;
    for (auto& lot : reply.lots)
        if (lot.seller == call.me) lot = Shown(call, Find(call, lot.id), true);
    return Write(call, reply);
}

// The one lot that the phone has acted on: answers of paid operations are kept for long.
void Answer(Call& call, int64_t lot, NPLotsRes& reply) {
    reply.now = call.now;
    const auto found = Find(call, lot);
    reply.lot = std::make_shared<NPLot>(Shown(call, found, found.seller == call.me));
}

// ---- What phones are told at once

NEvt Note(const Deal& lot, const std::string& title, const std::string& about) {
    return {
        .type = "pauction", .title = title, .text = lot.title + about, .app = "LiveAuction", .refId = lot.id};
}

// Some get a note, also when they are away; all others that are connected only look at the lots again.
void Tell(Call& call, const std::vector<int64_t>& noted, const NEvt& note) {
    Changed(call);
    std::vector<int64_t> others;
    for (int64_t player : call.server.OnlineAccounts())
        if (!std::ranges::count(noted, player)) others.push_back(player);
    call.Push(noted, note);
    for (int64_t player : noted)
        if (!call.server.Online(player)) NoteFor(call, player, note);
    call.Push(others, NEvt{.type = "pauctionbid"});
}

void TellOfNew(Call& call, const Deal& lot) {
    auto others = call.server.OnlineAccounts();
    std::erase(others, call.me);
    Tell(call, others, Note(lot, "Новый лот на аукционе", " · старт " + Fmt::Rub(lot.price)));
}

std::vector<int64_t> Beaten(const Lot& lot) {
    std::vector<int64_t> players;
    for (auto& bid : lot.bids)
        if (bid.who != lot.Leader() && !std::ranges::count(players, bid.who)) players.push_back(bid.who);
    return players;
}

// The seller and the winner learn it from their inbox.
void TellOfEnd(Call& call, const Lot& lot) {
    Tell(call, Beaten(lot), Note(lot, "Лот ушёл", " · продано за " + Fmt::Rub(lot.Current())));
}

// ---- Selling

// A round sum where there is one.
int64_t StartPrice(int64_t value) {
    const int32_t thousandths =
        Engine::Random::Shared().Range(10 * NPLotReq::StartsFrom, 10 * NPLotReq::StartsTo + 1);
    const int64_t start = value * thousandths / 1000, round = start / 1000 * 1000;
    return std::max<int64_t>(1, round >= value * NPLotReq::StartsFrom / 100 ? round : start);
}

int64_t StepFor(int64_t start) {
    const int64_t step = start / 20;
    return std::max<int64_t>(1000, step - step % 1000);
}

void PutUp(Call& call, const NPLotReq& r, NPLotsRes& reply) {
    if (call.db.Find("SELECT 1 FROM deals WHERE kind = 2 AND status = 0 AND seller = ?", call.me))
        throw Refuse("На торгах может быть одна ваша машина");
    Deal deal{.kind = DealKind::LiveLot, .seller = call.me};
    const auto car = Describe(call, deal, r.car);
    if (car.keepPlate) deal.plate.clear();
    call.Limit("live lots", MostNewLots, FewTime, "Слишком много новых лотов — подождите несколько минут");
    const int64_t value = Worth(call, car);
    deal.price = StartPrice(value);
    const int64_t id = AddDeal(call, deal);
    call.db.Run("INSERT INTO live_lots(deal, ends, step, value) VALUES(?, ?, ?, ?)", id,
                call.now + std::clamp(r.minutes, Shortest, Longest) * 60, StepFor(deal.price), value);
    Answer(call, id, reply);
    TellOfNew(call, deal);
}

void Cancel(Call& call, const NEmpty&, NPLotsRes& reply) {
    const auto lot = Find(call, AskedFor(call, DealKind::LiveLot).id);
    if (lot.seller != call.me) throw Refuse("Это не ваш лот");
    if (lot.status != Open) throw Refuse("Торги уже завершены");
    if (!lot.bids.empty()) throw Refuse("Ставки уже есть — лот снять нельзя");
    GiveBack(call, lot, Withdrawn, "снята с торгов");
    Tell(call, {}, {});
    Answer(call, lot.id, reply);
}

// ---- Bidding

void Bid(Call& call, const NPBidReq& request, NPLotsRes& reply) {
    const auto lot = Find(call, AskedFor(call, DealKind::LiveLot).id);
    if (lot.status != Open || lot.ends <= call.now) throw Refuse("Торги уже завершены");
    if (lot.seller == call.me) throw Refuse("Это ваша машина");
    if (lot.Leader() == call.me) throw Refuse("Ваша ставка уже лидирует");
    if (request.amount < lot.LeastBid()) throw Refuse("Минимум " + Fmt::Rub(lot.LeastBid()));
    if (request.amount >= MostMoney) throw Refuse("Слишком большая ставка");
    call.Costs(request.amount);
    ReturnStake(call, lot);
    call.db.Run("INSERT INTO live_bids(lot, player, amount, time, nick) VALUES(?, ?, ?, ?, ?)", lot.id,
                call.me, request.amount, call.now, Card(call, call.me).nick);
    Count(call, call.me, "bid");
    if (lot.ends - call.now <= LastMinute)
        call.db.Run("UPDATE live_lots SET ends = ends + ? WHERE deal = ?", Prolongs, lot.id);
    const auto beaten = lot.bids.empty() ? std::vector<int64_t>() : std::vector{lot.Leader()};
    Tell(call, beaten, Note(lot, "Вашу ставку перебили", " · уже " + Fmt::Rub(request.amount)));
    Answer(call, lot.id, reply);
}

void End(Call& call, const Lot& lot) {
    if (lot.bids.empty())
        GiveBack(call, lot, NoBids, "ставок на торгах не было");
    else
        Conclude(call, lot, lot.Leader(), lot.Current(), Hammered);
    TellOfEnd(call, lot);
}

}  // namespace

void ReturnStake(Call& call, const Deal& deal) {
    Changed(call);  // also for a seller who leaves, with whom his lot goes without a word
    const auto lot = Find(call, deal.id);
    if (!lot.bids.empty())
        Deliver(call, lot.Leader(), "money", "Возврат: ставка на " + lot.title, lot.Current(), "", lot.id);
}

static std::vector<int64_t> LedBy(Call& call, int64_t player) {
    return call.db.Numbers(
        "SELECT d.id FROM deals d JOIN live_bids b ON b.lot = d.id WHERE d.kind = 2 AND d.status = 0 AND "
        "b.player = ? AND b.id = (SELECT max(id) FROM live_bids WHERE lot = d.id)",
        player);
}

// Whoever bid before him has his money back already: those lots begin anew.
void DropBids(Call& call, int64_t player) {
    for (int64_t id : LedBy(call, player)) {
        const auto lot = Find(call, id);
        call.db.Run("DELETE FROM live_bids WHERE lot = ?", id);
        Tell(call, Beaten(lot), Note(lot, "Торги начались заново", " · старт " + Fmt::Rub(lot.price)));
    }
}

void ReturnBids(Call& call, int64_t player) {
    for (int64_t id : LedBy(call, player)) ReturnStake(call, FindDeal(call, DealKind::LiveLot, id));
    DropBids(call, player);
}

void MendLiveLots(Call& call) {
    const int64_t latest = call.now + Longest * 60;
    call.db.Run("UPDATE live_lots SET ends = ?1 WHERE ends > ?1", latest);
}

void EndLiveLots(Call& call) {
    const auto over = call.db.Numbers(
        "SELECT d.id FROM deals d JOIN live_lots l ON l.deal = d.id WHERE kind = 2 "
        "AND status = 0 AND ends <= ?",
        call.now);
    for (int64_t id : over) End(call, Find(call, id));
}

void AddLiveRoutes(Routes& routes) {
    routes.GetBytes("/api/pauction", List, Routes::Access::Session);
    routes.Post<NPLotReq, NPLotsRes>("/api/pauction", PutUp);
    routes.Post<NPBidReq, NPLotsRes>("/api/pauction/{}/bid", Bid);
    routes.Post<NEmpty, NPLotsRes>("/api/pauction/{}/cancel", Cancel, Routes::Access::Session,
                                   Transaction::Safe);
}

}  // namespace Server
