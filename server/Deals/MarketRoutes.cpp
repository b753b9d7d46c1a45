// The players' marketplace: cars are listed, bought at their price or after an offer.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Trade/Selling.h"
#include "server/Chat/Chat.h"
#include "server/Deals/Deals.h"
#include "server/Notes/Notes.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

using namespace DealState;

// Checks the owner but not the status, so that Remove can name the reason for each state.
Deal Own(Call& call) {
    auto deal = AskedFor(call, DealKind::Listing);
    if (deal.seller != call.me) throw Refuse("Это не ваше объявление");
    return deal;
}

// ---- Listing

void Add(Call& call, const NListReq& r, NListingsRes& reply) {
    const auto card = Card(call, call.me);
    const int64_t limit = card.vipUntil > call.now ? Game::VipListings : Game::UsualListings;
    // Reserved listings count as well as open ones. At the limit itself the new one is refused, as
    // it would be one too many.
    if (call.db.Find("SELECT count(*) FROM deals WHERE kind = 0 AND seller = ? AND status <= 1", call.me)
            .Number(0) >= limit)
        throw Refuse("Можно держать не больше " + std::to_string(limit) +
                     " объявлений — снимите одно во вкладке «Мои»");
    // The region is the seller's own, from his card; Describe is then given the deal and the car
    // that the phone sent.
    Deal deal{.seller = call.me, .price = r.price, .region = card.region};
    const auto car = Describe(call, deal, r.car);
    NeedSanePrice(call, car, r.price);
    // Has to come after Describe, which is given the deal to fill in; emptied earlier, the plate
    // could be put back.
    if (car.keepPlate) deal.plate.clear();  // it is not for sale
    deal.text = Staff::Spoken(call, r.desc);
    const int64_t id = AddDeal(call, deal);
    ExpectBuyers(call, id);
    // Read back by its new id, so the phone sees the listing as it was stored.
    reply.listing = std::make_shared<NListing>(ShownListing(call, FindDeal(call, DealKind::Listing, id)));
}

void Remove(Call& call, const NEmpty&, NListingsRes&) {
    const auto deal = Own(call);
    // The seller's way out is to decline the accepted offer first: CloseOffer puts the car on sale
    // again, and then it can be removed.
    if (deal.status == Reserved) throw Refuse("Покупатель оплачивает машину — снять объявление нельзя");
    if (deal.status != Open) throw Refuse("Объявление уже закрыто");
    Close(call, deal, Withdrawn);
}

// ---- Buying

void Sell(Call& call, const Deal& deal, int64_t price) {
    // Buy and Pay both end here, after they have checked the status and called Costs. This check
    // also makes sure that the two accounts counted below are different.
    if (deal.seller == call.me) throw Refuse("Это ваша машина");
    Conclude(call, deal, call.me, price, Sold);
    call.db.Run("UPDATE accounts SET deals = deals + 1 WHERE id IN (?, ?)", call.me, deal.seller);
}

// A seller has accepted somebody's price.
std::string WhyReserved(Call& call, const Deal& deal) {
    // The asker's own accepted offer means that the car waits for him, and he is sent to pay for
    // it; without one it waits for somebody else.
    return call.db.Find("SELECT 1 FROM offers WHERE listing = ? AND buyer = ? AND status = 1", deal.id,
                        call.me)
               ? "Продавец принял вашу цену — нажмите «Оплатить» в объявлении"
               : "Машину оплачивает другой покупатель";
}

// The price in the request is not read: what is paid comes from PriceFor.
void Buy(Call& call, const NOfferReq&, NListingsRes& reply) {
    const auto deal = AskedFor(call, DealKind::Listing);
    if (deal.status == Withdrawn) throw Refuse("Объявление уже закрыто");
    if (deal.status == Reserved) throw Refuse(WhyReserved(call, deal));
    // Withdrawn and reserved are dealt with above, so what is left here has been sold.
    if (deal.status != Open) throw Refuse("Машину уже купили");
    const int64_t price = PriceFor(call, deal, call.me);
    call.Costs(price);
    Sell(call, deal, price);
    // The deal in hand is from before the sale. Read again, it has the buyer, and so the reply
    // gives him the whole car.
    reply.listing =
        std::make_shared<NListing>(ShownListing(call, FindDeal(call, DealKind::Listing, deal.id)));
}

// ---- Offers. Status: 0 waits, 1 accepted, 2 declined, 3 paid

struct Offer {
    // FindOffer fills these by place, so their order must match the columns it selects.
    int64_t id = 0, listing = 0, buyer = 0, price = 0, status = 0;
};
// Never gives an empty offer: an unknown id ends the call with a refusal.
Offer FindOffer(Call& call, int64_t id) {
    auto row = call.db.Find("SELECT id, listing, buyer, price, status FROM offers WHERE id = ?", id);
    if (!row) throw Refuse("Предложение не найдено");
    return {row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4)};
}
// The id comes from the path. A text that is no number becomes 0 and is looked up like any other
// id.
Offer Asked(Call& call) { return FindOffer(call, Engine::Strings::ToInt(call.arg).value_or(0)); }

void Tell(Call& call, int64_t player, const std::string& title, const std::string& text) {
    NoteFor(call, player, NEvt{.type = "offer", .title = title, .text = text, .app = "Market"});
}

void MakeOffer(Call& call, const NOfferReq& request, NListingsRes&) {
    // Counted before the checks, so refused offers use up the allowance too.
    call.Limit("offer", 10, 60);
    const auto deal = AskedFor(call, DealKind::Listing);
    if (deal.status != Open) throw Refuse("Объявление уже закрыто");
    if (deal.seller == call.me) throw Refuse("Это ваша машина");
    Chat::NeedNotBlocked(call, deal.seller);
    // Half is a whole number rounded down: for a car at 1001, 500 is enough. An offer above the
    // listing's price is let through, as long as it stays under MostMoney.
    if (request.price < deal.price / 2 || request.price >= MostMoney)
        throw Refuse("Предложите хотя бы половину цены");
    // A new offer replaces the one still waiting, so a buyer has one at a time for a listing.
    // Declined offers stay as they are.
    call.db.Run("DELETE FROM offers WHERE listing = ? AND buyer = ? AND status = 0", deal.id, call.me);
    call.db.Run("INSERT INTO offers(listing, buyer, price, time) VALUES(?, ?, ?, ?)", deal.id, call.me,
                request.price, call.now);
    // With it begins their talk. The note below brings the seller there: the line needs none of its own.
    const size_t before = call.pushes.size();
    NMsg line;
    // Listing and buyer together name the talk: buyer 34 on listing 12 writes in "deal:12:34",
    // apart from other buyers.
    line.channel = "deal:" + std::to_string(deal.id) + ":" + std::to_string(call.me);
    line.from = call.me;
    line.text = "Предлагаю " + Fmt::Rub(request.price);
    Chat::Say(call, line);
    // Cuts off just what Say has added; pushes queued earlier in the call stay.
    call.pushes.resize(before);
    Tell(call, deal.seller, "Предложение цены", Card(call, call.me).nick + " · " + deal.title);
}

// An offer is found by its id alone, so Accept and Decline rely on this to make sure that the
// listing belongs to the asker.
Deal OfferedToMe(Call& call, const Offer& offer) {
    auto deal = FindDeal(call, DealKind::Listing, offer.listing);
    if (deal.seller != call.me) throw Refuse("Это не ваше объявление");
    return deal;
}

// A line in their talk, whose bar then shows the next step. It is a note by itself for a buyer who is there and
// hears of their talk.
void AnswerBuyer(Call& call, const Deal& deal, const Offer& offer, const std::string& answer,
                 const std::string& next = "") {
    const bool talk =
        TellTalks(call, deal, answer + ": " + Fmt::Rub(offer.price) + " · " + deal.title + next, offer.buyer);
    // The note is left out only if the line was told, the buyer is online and there is no block;
    // in any other case he might miss the answer.
    if (!talk || !call.server.Online(offer.buyer) || Chat::Blocked(call, offer.buyer))
        Tell(call, offer.buyer, answer, deal.title + next);
}

// Says whether the car was waiting for his money; it is on sale again.
bool CloseOffer(Call& call, const Offer& offer) {
    call.db.Run("UPDATE offers SET status = 2 WHERE id = ?", offer.id);
    // The offer is a copy from before the update, so its status still tells whether it was
    // accepted. A merely waiting offer leaves the deal alone, which may be reserved for another
    // buyer. The last condition keeps a deal that has left Reserved from being opened again.
    return offer.status == 1 && call.db.Run("UPDATE deals SET status = ? WHERE id = ? AND status = ?", Open,
                                            offer.listing, Reserved) > 0;
}

void Accept(Call& call, const NEmpty&, NListingsRes&) {
    const auto offer = Asked(call);
    const auto deal = OfferedToMe(call, offer);
    // The deal must be open too: once one offer is accepted, a second can't be until the first
    // falls through.
    if (offer.status != 0 || deal.status != Open) throw Refuse("Предложение уже неактуально");
    // Offer and deal change together, for Pay asks for both. Other waiting offers are left
    // waiting.
    call.db.Run("UPDATE offers SET status = 1 WHERE id = ?", offer.id);
    call.db.Run("UPDATE deals SET status = 1 WHERE id = ?", deal.id);
    AnswerBuyer(call, deal, offer, "Цена принята", " — оплатите машину");
}

void Decline(Call& call, const NEmpty&, NListingsRes&) {
    const auto offer = Asked(call);
    const auto deal = OfferedToMe(call, offer);
    // Waiting and accepted offers can both be declined. With an accepted one the car goes back on
    // sale.
    if (offer.status > 1) throw Refuse("Предложение уже закрыто");
    CloseOffer(call, offer);
    AnswerBuyer(call, deal, offer, "Предложение отклонено");
}

void Pay(Call& call, const NEmpty&, NListingsRes&) {
    const auto offer = Asked(call);
    const auto deal = FindDeal(call, DealKind::Listing, offer.listing);
    // Only the buyer whose price was accepted may pay, and only while the car is still held for
    // him. If the seller has declined meanwhile, both statuses have changed and this refuses.
    if (offer.buyer != call.me || offer.status != 1 || deal.status != Reserved)
        throw Refuse("Предложение уже неактуально");
    call.Costs(offer.price);
    call.db.Run("UPDATE offers SET status = 3 WHERE id = ?", offer.id);
    // The agreed price counts here, not the listing's or a personal one.
    Sell(call, deal, offer.price);
}

}  // namespace

void DropOffers(Call& call, int64_t buyer) {
    // As long as he has a price of his own, the market's own buyers leave the car alone.
    call.db.Run("DELETE FROM personal_prices WHERE buyer = ?", buyer);
    // The ids are gathered before the loop, so the updates inside it don't disturb the reading.
    for (int64_t id : call.db.Numbers("SELECT id FROM offers WHERE buyer = ? AND status < 2", buyer)) {
        const auto offer = FindOffer(call, id);
        // Waiting offers are closed without a word. A seller is told only when his car had been
        // held for this buyer and is now open again.
        if (!CloseOffer(call, offer)) continue;
        const auto deal = FindDeal(call, DealKind::Listing, offer.listing);
        Tell(call, deal.seller, "Покупатель не сможет заплатить", deal.title + " снова в продаже");
    }
}

// Who is no VIP any more may have more listings than others: the newest go for what the phone says they are
// worth.
void SellTooMany(Call& call) {
    // The inner count is the listing's rank among the seller's open and reserved ones by id. If
    // the limit were 3, then of ids 10 to 14 the last two, ranked 4 and 5, would go. Reserved
    // listings take up a rank but are not picked. A seller without an account row gives NULL, and
    // nothing of his is picked.
    for (auto& deal : FindDeals(
             call, call.db.Find("SELECT id FROM deals d WHERE kind = 0 AND status = 0 AND "
                                "(SELECT count(*) FROM deals WHERE kind = 0 AND status <= 1 AND seller = "
                                "d.seller AND id <= d.id) > (SELECT iif(vipUntil > ?, ?, ?) FROM accounts "
                                "WHERE id = d.seller)",
                                call.now, Game::VipListings, Game::UsualListings))) {
        Close(call, deal, Sold);
        HandOverCar(call, deal.car, deal.seller, 0);
        // The sum goes as 0, since the worth is the phone's to say.
        Deliver(call, deal.seller, "marketsell", deal.title, 0, "", deal.id);
    }
}

void AddMarketRoutes(Routes& routes) {
    routes.Post<NListReq, NListingsRes>("/api/market", Add);
    // Remove alone names its access and its kind of transaction; the other routes here take the
    // defaults.
    routes.Post<NEmpty, NListingsRes>("/api/market/{}/remove", Remove, Routes::Access::Session,
                                      Transaction::Safe);
    routes.Post<NOfferReq, NListingsRes>("/api/market/{}/buy", Buy);
    routes.Post<NOfferReq, NListingsRes>("/api/market/{}/offer", MakeOffer);
    routes.Post<NEmpty, NListingsRes>("/api/offers/{}/accept", Accept);
    routes.Post<NEmpty, NListingsRes>("/api/offers/{}/decline", Decline);
    routes.Post<NEmpty, NListingsRes>("/api/offers/{}/pay", Pay);
    AddMarketPages(routes);
    AddHeldRoute(routes);
    // Chat asks about listings through these two hooks, so it needs no queries of its own on
    // deals.
    Chat::SellerOf = [](Call& call, int64_t listing) {
        return call.db.Find("SELECT seller FROM deals WHERE id = ? AND kind = 0", listing).Number(0);
    };
    // While a listing is open or reserved, it concerns whoever asks. After that it concerns its
    // buyer alone.
    Chat::ConcernsAsker = [](Call& call, int64_t listing) {
        return bool(
            call.db.Find("SELECT 1 FROM deals WHERE id = ? AND kind = 0 AND (status <= ? OR buyer = ?)",
                         listing, Reserved, call.me));
    };
}

}  // namespace Server
