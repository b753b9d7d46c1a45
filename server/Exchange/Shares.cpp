// Shares in their holders' hands and in the order book: selling, buying, taking offers back, buy-backs.
#include "Game/Company/Shares.h"

#include "Game/Fmt.h"
#include "server/Exchange/Exchange.h"
#include "server/Season/Count.h"

namespace Server::Exchange {
namespace {

// Moves shares between holders through an order book and keeps two records in step: a holding's
// offered count and the orders that its player has open. PlaceOffer raises both, TakeBack lowers
// both, and Sell lowers them together with the seller's shares, pays him and sets the company's
// price. Buy then gives the shares to the buyer, while BuyBack gives them to nobody and lowers the
// company's share count instead. Callers check quantities and take the money before Sell, which
// checks neither.
constexpr int64_t MostOrders = 20;  // of one player for the shares of one company

struct Offer {
    int64_t id = 0, seller = 0, qty = 0, price = 0;
};

Offer ReadOffer(const Row& row) { return {row.Number(0), row.Number(1), row.Number(2), row.Number(3)}; }

// The company is part of the condition, so an order's id sent to another company's route finds
// nothing.
Offer FindOffer(Call& call, int64_t company, int64_t id) {
    const auto row = call.db.Find(
        "SELECT id, seller, qty, price FROM share_orders WHERE id = ? AND company = ?", id, company);
    if (!row) throw Refuse("Эту заявку уже выкупили или сняли");
    return ReadOffer(row);
}

// Both counts fall in one statement, so the table's check on offered holds and the free shares
// stay the same: 10 held with 4 offered become 7 with 1 after a sale of 3, and 6 are free either
// way. An emptied row goes, so that Holders lists nobody without shares.
void TakeOffered(Call& call, int64_t company, int64_t player, int64_t qty) {
    call.db.Run(
        "UPDATE holdings SET qty = qty - ?1, offered = offered - ?1 WHERE company = ?2 AND player = ?3", qty,
        company, player);
    call.db.Run("DELETE FROM holdings WHERE company = ? AND player = ? AND qty = 0", company, player);
}

void ShrinkOffer(Call& call, const Offer& offer, int64_t by) {
    // An order for zero shares would break the table's check, so a used-up one is deleted. `by`
    // must not exceed what the order has left.
    if (by == offer.qty)
        call.db.Run("DELETE FROM share_orders WHERE id = ?", offer.id);
    else
        call.db.Run("UPDATE share_orders SET qty = qty - ? WHERE id = ?", by, offer.id);
}

// The shares leave their seller, who is paid; where they go is the caller's to say.
void Sell(Call& call, const NCompany& company, const Offer& offer, int64_t qty) {
    // The product is unchecked here. Buy has passed the same one through Worth, and in BuyBack it
    // can't exceed the sum checked for the whole request.
    const int64_t sum = qty * offer.price, fee = Game::Shares::FeeOf(sum);
    ShrinkOffer(call, offer, qty);
    TakeOffered(call, company.id, offer.seller, qty);
    // The fee comes out of the seller's side: the buyer has paid the full sum, which is split here
    // between the seller and the state.
    PayOut(call, offer.seller, "Биржа: продажа акций " + company.ticker, sum - fee);
    PayOut(call, State, "", fee);
    call.db.Run("INSERT INTO share_trades(company, buyer, seller, time, price, qty) VALUES(?, ?, ?, ?, ?, ?)",
                company.id, call.me, offer.seller, call.now, offer.price, qty);
    for (int64_t side : {offer.seller, call.me}) Count(call, side, "share");
    // A time in the future makes MovePrices skip the company until the quiet hour after the trade
    // is over.
    call.db.Run("UPDATE companies SET price = ?, moved = ? WHERE id = ?", offer.price,
                call.now + QuietAfterTrade, company.id);
}

void PlaceOffer(Call& call, const NStockReq& request, NStocksRes&) {
    const auto company = AskedFor(call);
    if (request.qty < 1) throw Refuse("Укажите, сколько акций продать");
    if (request.price < 1) throw Refuse("Укажите цену акции");
    Worth(request.qty, request.price);
    const auto own = HoldingOf(call, company.id, call.me);
    // Shares in open orders don't count as free: with 10 held and 4 offered, at most 6 more can be
    // offered.
    if (request.qty > own.qty - own.offered)
        throw Refuse("Свободных акций у вас " + Fmt::Num(own.qty - own.offered));
    if (call.db
            .Find("SELECT count(*) FROM share_orders WHERE company = ? AND seller = ?", company.id, call.me)
            .Number(0) >= MostOrders)
        throw Refuse("Заявок уже слишком много — снимите одну из них");
    OfferShares(call, company.id, call.me, request.qty, request.price);
}

void TakeBack(Call& call, const NStockReq& request, NStocksRes&) {
    const auto company = AskedFor(call);
    const auto offer = FindOffer(call, company.id, request.order);
    if (offer.seller != call.me) throw Refuse("Это не ваша заявка");
    ShrinkOffer(call, offer, offer.qty);
    // The shares never left the holding, so only the offered count has to fall.
    call.db.Run("UPDATE holdings SET offered = offered - ? WHERE company = ? AND player = ?", offer.qty,
                company.id, call.me);
}

void Buy(Call& call, const NStockReq& request, NStocksRes&) {
    const auto company = AskedFor(call);
    const auto offer = FindOffer(call, company.id, request.order);
    if (offer.seller == call.me) throw Refuse("Это ваша заявка");
    if (request.qty < 1) throw Refuse("Укажите, сколько акций купить");
    if (request.qty > offer.qty) throw Refuse("В заявке осталось " + Fmt::Num(offer.qty) + " шт.");
    // The price is the offer's own, and the purchase is charged before any share moves.
    call.Costs(Worth(request.qty, offer.price));
    Sell(call, company, offer, request.qty);
    GiveShares(call, company.id, call.me, request.qty);
}

// From the cheapest offer on. The company is never without any share.
std::vector<Offer> OffersOfOthers(Call& call, int64_t company, int64_t mostPrice) {
    std::vector<Offer> offers;
    // The whole list is read before BuyBack starts to sell, since each sale changes or deletes
    // rows of this table. At equal prices the older order comes first.
    for (auto row = call.db.Find(
             "SELECT id, seller, qty, price FROM share_orders WHERE company = ? AND seller != ? AND "
             "price <= ? ORDER BY price, id",
             company, call.me, mostPrice);
         row; row.Next())
        offers.push_back(ReadOffer(row));
    return offers;
}

void BuyBack(Call& call, const NStockReq& request, NStocksRes& reply) {
    const auto company = Managed(call);
    if (request.qty < 1 || request.price < 1) throw Refuse("Укажите количество и цену");
    const int64_t most = Worth(request.qty, request.price);
    // The highest possible cost is taken at once and the rest returned below. For 10 shares at up
    // to 50 that is 500; offers of 4 at 40 and 8 at 45 yield 4 and 6 for 430, and 70 go back.
    call.Costs(most);
    int64_t bought = 0, spent = 0;
    for (auto& offer : OffersOfOthers(call, company.id, request.price)) {
        // company.shares is the count from before the purchase, hence the subtraction of `bought`.
        // The last limit leaves one share in existence; the loop ends when the request is filled
        // or that limit is reached.
        const int64_t qty = std::min({offer.qty, request.qty - bought, company.shares - 1 - bought});
        if (qty < 1) break;
        Sell(call, company, offer, qty);
        bought += qty;
        spent += qty * offer.price;
    }
    if (bought < 1) throw Refuse("По такой цене никто не продаёт");
    // Sell has already taken these shares out of the holdings, so the company's count must fall by
    // the same number for the two to agree.
    call.db.Run("UPDATE companies SET shares = shares - ?1, retired = retired + ?1 WHERE id = ?2", bought,
                company.id);
    PayOut(call, call.me, "Возврат: остаток выкупа " + company.ticker, most - spent);
    // A partial purchase stands: the reply reports the shortfall, and nothing is thrown.
    if (bought < request.qty)
        reply.error = "Выкуплено и погашено " + Fmt::Num(bought) + " из " + Fmt::Num(request.qty) +
                      Fmt::Plural(request.qty, " акции", " акций", " акций") +
                      ", остаток денег вернётся на счёт";
}

}  // namespace

Holding HoldingOf(Call& call, int64_t company, int64_t player) {
    const auto row =
        call.db.Find("SELECT qty, offered FROM holdings WHERE company = ? AND player = ?", company, player);
    return {player, row.Number(0), row.Number(1)};
}

// Equal holdings are ordered by player, so the order is the same each time; Credit gives what
// rounding leaves to the last one.
std::vector<Holding> Holders(Call& call, int64_t company, int most) {
    std::vector<Holding> holders;
    for (auto row = call.db.Find(
             "SELECT player, qty, offered FROM holdings WHERE company = ? ORDER BY qty DESC, player LIMIT ?",
             company, most);
         row; row.Next())
        holders.push_back({row.Number(0), row.Number(1), row.Number(2)});
    return holders;
}

// Nothing is taken from anybody here. Unless the shares are new, the caller must have removed them
// from their former holder, or the holdings would add up to more than the company has.
void GiveShares(Call& call, int64_t company, int64_t player, int64_t qty) {
    call.db.Run(
        "INSERT INTO holdings(company, player, qty) VALUES(?1, ?2, ?3) "
        "ON CONFLICT DO UPDATE SET qty = qty + ?3",
        company, player, qty);
}

// The player must already hold enough free shares: the update creates no row, and the table's
// check rejects an offered count above qty.
void OfferShares(Call& call, int64_t company, int64_t player, int64_t qty, int64_t price) {
    call.db.Run("UPDATE holdings SET offered = offered + ? WHERE company = ? AND player = ?", qty, company,
                player);
    call.db.Run("INSERT INTO share_orders(company, seller, qty, price, time) VALUES(?, ?, ?, ?, ?)", company,
                player, qty, price, call.now);
}

int64_t Worth(int64_t shares, int64_t price) {
    const int64_t worth = Game::Shares::Worth(shares, price);
    if (worth >= Game::Shares::MostSum) throw Refuse("Слишком большая сумма");
    return worth;
}

void AddTradeRoutes(Routes& routes) {
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/sell", PlaceOffer);
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/cancel", TakeBack);
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/buy", Buy);
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/buyback", BuyBack);
}

}  // namespace Server::Exchange
