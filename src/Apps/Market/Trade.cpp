/*
 * Holds the small pieces that the pages and sheets of the marketplace share: words for an offer's
 * state, the price in force, navigation to a listing or deal chat, and the bargaining request. A
 * failed bargaining reply invalidates the marketplace data. A successful step uses the callback
 * from Agreed, which expires the player's own trades, shows the result and then runs the caller's
 * follow-up.
 */
#include "Apps/Market/Trade.h"

#include "Net/Link/Session.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone.h"

namespace MarketOnline {

// Any state besides the three named reads as paid.
std::string StatusText(int32_t offer) {
    switch (offer) {
        case Waiting:
            return "Ждёт ответа";
        case Accepted:
            return "Принято — ожидается оплата";
        case Declined:
            return "Отклонено";
        default:
            return "Оплачено";
    }
}

// An agreed price counts from 1 up; otherwise the asking price holds.
int64_t Price(const NListing& deal) { return deal.dealPrice >= 1 ? deal.dealPrice : deal.price; }

int64_t MyId() { return Net::Me ? Net::Me->id : 0; }

Action ShowListing(const Ui& page, int64_t id) {
    return [page, id] { page.Push("Объявление", [id](Ui& ui) { ListingPage(ui, id); }); };
}

void OpenDealChat(int64_t listing, int64_t buyer, const std::string& with) {
    // Listing 15 with buyer 7 gives "deal:15:7"; buyer 0 leaves the last part empty, "deal:15:".
    const auto channel = "deal:" + std::to_string(listing) + ":" + (buyer ? std::to_string(buyer) : "");
    TgChat::Open(channel, with, 0);
}

ServerAction<NListingsRes> bargaining{[](auto& reply) {
    if (!reply->ok) Invalidate();  // the other side has changed something meanwhile
}};

ServerAction<NListingsRes>::Told Agreed(const std::string& okText, Then done) {
    return [=](auto&) {
        mine.Expire();
        Phone::I->Res("", okText);
        // The follow-up may be empty and is then skipped.
        if (done) done();
    };
}

}  // namespace MarketOnline
