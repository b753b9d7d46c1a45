// The market of plates: players sell the rare ones to one another. A plate on sale is in nobody's reserve; it
// reaches its buyer, or its seller again, through the inbox.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Plates/CustomPlates.h"
#include "Game/Plates/Plates.h"
#include "Net/Wire/WirePlates.h"
#include "server/Money/Activity.h"
#include "server/Plates/PlateClaims.h"
#include "server/Players/Players.h"
#include "server/Season/Count.h"

namespace Server {
namespace {

constexpr int32_t FeePct = NRynokRes::FeePct, MostLots = NRynokRes::MaxLots;
// Both are in seconds, like the times in plate_lots that they are compared with.
constexpr int64_t OnSaleFor = NPlateLot::DaysOnSale * SecondsOfDay, ShownAfterwards = 30 * SecondsOfDay;

// Takes the columns by their place in the SELECT of Lots, so the two must change together. Tier
// and value are worked out from the number each time and aren't stored with the lot. `closed` is
// also set for lots withdrawn or expired, and is passed on as `sold` only for those really sold.
NPlateLot Read(Call& call, const Row& row) {
    NPlateLot lot{.id = row.Number(0), .seller = row.Number(1), .buyer = row.Number(2)};
    lot.price = row.Number(3);
    lot.time = row.Number(4);
    lot.status = static_cast<int32_t>(row.Number(6));
    if (lot.status == NPlateLot::Sold) lot.sold = row.Number(5);
    lot.num = row.Text(7);
    lot.reg = row.Text(8);
    lot.key = Plates::Key(lot.num, lot.reg);
    lot.tier = Plates::Tier(Plates::Score(lot.num, lot.reg));
    lot.value = Plates::Value(lot.num, lot.reg);
    const auto seller = CardOrGone(call, lot.seller);
    lot.sellerNick = seller.nick;
    lot.sellerAvatar = seller.avatar;
    lot.sellerPhoto = seller.photo;
    lot.sellerLevel = seller.level;
    if (lot.buyer) lot.buyerNick = CardOrGone(call, lot.buyer).nick;
    return lot;
}

// `which` becomes part of the SQL and must be fixed text; whatever comes from a player goes
// through `values`. All rows are read before it returns, so callers may change the lots while they
// walk through them.
template <class... Values>
std::vector<NPlateLot> Lots(Call& call, const std::string& which, Values... values) {
    std::vector<NPlateLot> lots;
    for (auto row = call.db.Find("SELECT id, seller, buyer, price, time, closed, status, num, reg FROM "
                                 "plate_lots WHERE " +
                                     which + " ORDER BY id DESC",
                                 values...);
         row; row.Next())
        lots.push_back(Read(call, row));
    return lots;
}

// An argument that is no number is looked up as 0. The status is checked here for both Buy and
// Cancel, so a lot that has been closed can't be sold or returned a second time.
NPlateLot AskedFor(Call& call) {
    auto found = Lots(call, "id = ?", Engine::Strings::ToInt(call.arg).value_or(0));
    if (found.empty()) throw Refuse("Лот не найден");
    if (found[0].status != NPlateLot::OnSale) throw Refuse("Этот номер уже продан или снят с продажи");
    return found[0];
}

// The player's own open lots are in both lists. His closed ones stay in `mine` for
// ShownAfterwards.
void Show(Call& call, NRynokRes& reply) {
    reply.lots = Lots(call, "status = 0");
    reply.mine = Lots(call, "seller = ? AND (status = 0 OR closed > ?)", call.me, call.now - ShownAfterwards);
}

// Changes only the lot. The plate itself is still on the market after this, and the caller has to
// pass it on.
void Close(Call& call, const NPlateLot& lot, int32_t status, int64_t buyer = 0) {
    call.db.Run("UPDATE plate_lots SET status = ?, closed = ?, buyer = ? WHERE id = ?", status, call.now,
                buyer, lot.id);
}

// The reserve is settled on the server first, then the inbox item brings the plate to the phone,
// with number and region parted by a bar.
void Hand(Call& call, const NPlateLot& lot, int64_t to, const std::string& title) {
    PlateFromMarket(call, lot.key, to);
    Deliver(call, to, "plate", title, 0, lot.num + "|" + lot.reg, lot.id);
}

// ---- What players do

void Sell(Call& call, const NPlateSellReq& r, NRynokRes& reply) {
    if (!Plates::IsPlate(r.num, r.reg)) throw Refuse("Неверный номер");  // one that only looks like another's
    if (Plates::Tier(Plates::Score(r.num, r.reg)) < NRynokRes::MinTier)
        throw Refuse("На Рынок принимаются номера от категории «Редкий»");
    // The highest price depends on the worth of this very plate, so it can be told only after the
    // number has proved valid.
    const int64_t most = NPlateSellReq::Most(Plates::Value(r.num, r.reg));
    if (r.price < NPlateSellReq::Least || r.price > most)
        throw Refuse("Цена — от " + Fmt::Rub(NPlateSellReq::Least) + " до " + Fmt::Rub(most));
    // Counted before the new lot is added: with MostLots on sale already, the next one is refused.
    if (call.db.Find("SELECT count(*) FROM plate_lots WHERE seller = ? AND status = 0", call.me).Number(0) >=
        MostLots)
        throw Refuse("На продаже может быть не больше " + std::to_string(MostLots) + " номеров");
    const auto key = Plates::Key(r.num, r.reg);
    PlateToMarket(call, key);
    call.db.Run("INSERT INTO plate_lots(seller, key, num, reg, price, time) VALUES(?, ?, ?, ?, ?, ?)",
                call.me, key, r.num, r.reg, r.price, call.now);
    Show(call, reply);
}

// The division drops the fraction of the fee, which favours the seller: were the fee 5 %, a price
// of 999 would give a fee of 49 and a payment of 950.
void PaySeller(Call& call, const NPlateLot& lot) {
    Deliver(call, lot.seller, "money", "Рынок: продан номер " + Plates::Pretty(lot.num, lot.reg),
            lot.price - lot.price * FeePct / 100, "", lot.id);
}

// The lot is a copy read before Close, so its seller and price still serve for the payment and the
// notes below.
void Buy(Call& call, const NPlateBuyReq&, NRynokRes& reply) {
    const auto lot = AskedFor(call);
    if (lot.seller == call.me) throw Refuse("Это ваш номер");
    call.Costs(lot.price);
    Close(call, lot, NPlateLot::Sold, call.me);
    Hand(call, lot, call.me, "Номер куплен на Рынке");
    PaySeller(call, lot);
    NoteActivity(call, call.me, "plates", -lot.price, "Куплен номер " + Plates::Pretty(lot.num, lot.reg));
    NoteActivity(call, lot.seller, "plates", lot.price, "Продан номер " + Plates::Pretty(lot.num, lot.reg));
    // A sale counts for both of them, the seller and the buyer.
    for (int64_t side : {lot.seller, call.me}) Count(call, side, "plate");
    Show(call, reply);
}

// Whoever calls this has to make sure that the lot is still open: Cancel does so by AskedFor,
// GiveBackPlatesOf by its query.
void Withdraw(Call& call, const NPlateLot& lot) {
    Close(call, lot, NPlateLot::Withdrawn);
    Hand(call, lot, lot.seller, "Номер снят с Рынка");
}

void Cancel(Call& call, const NEmpty&, NRynokRes& reply) {
    const auto lot = AskedFor(call);
    if (lot.seller != call.me) throw Refuse("Это не ваш лот");
    Withdraw(call, lot);
    Show(call, reply);
}

}  // namespace

// Doesn't hand the plate over: AnswerClaims does that when this returns true. With `unpaid` the
// seller gets the price of the lot less the fee, as in an ordinary sale.
bool SoldBefore(Call& call, const std::string& key, int64_t buyer, bool unpaid) {
    const auto lots = Lots(call, "key = ? AND status = 0", key);
    for (auto& lot : lots) {
        Close(call, lot, NPlateLot::Sold, buyer);
        if (unpaid) PaySeller(call, lot);
    }
    return !lots.empty();
}

// A lot expires when its age reaches OnSaleFor exactly, and goes back by the seller's inbox like a
// withdrawn one, but with its own status and title.
void ReturnOldPlates(Call& call) {
    for (auto& lot : Lots(call, "status = 0 AND time <= ?", call.now - OnSaleFor)) {
        Close(call, lot, NPlateLot::Expired);
        Hand(call, lot, lot.seller, "Номер не продан за " + std::to_string(NPlateLot::DaysOnSale) + " дней");
    }
}

// Only open lots are touched; what he has sold stays with the buyers.
void GiveBackPlatesOf(Call& call, int64_t seller) {
    for (auto& lot : Lots(call, "status = 0 AND seller = ?", seller)) Withdraw(call, lot);
}

// The braces in a path stand for the id of the lot, which AskedFor reads from call.arg. Each of
// the changing routes answers with the whole market anew.
void AddPlateMarketRoutes(Routes& routes) {
    routes.Get<NRynokRes>("/api/rynok", Show);
    routes.Post<NPlateSellReq, NRynokRes>("/api/rynok/sell", Sell);
    routes.Post<NPlateBuyReq, NRynokRes>("/api/rynok/{}/buy", Buy);
    routes.Post<NEmpty, NRynokRes>("/api/rynok/{}/cancel", Cancel, Routes::Access::Session,
                                   Transaction::Safe);
}

}  // namespace Server
