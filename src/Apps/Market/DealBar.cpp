// The talk about a listing has a bar under its header, with the price for this buyer and the next step of the
// deal.
#include <algorithm>

#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Session.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Phone.h"

using namespace Engine;
using TgChat::win;

namespace MarketOnline {
namespace {

// Keeps the bar of a deal's chat up to date. DealBar reads the listing and the buyer from the
// channel's name, fetches the listing and, when the answer comes, replaces the bar with a fresh
// one: title, price line and at most one button. Which button depends on who is looking and on the
// listing's status. The answer stays in `win.deal`, where DealItems finds what the seller's menu
// needs. What the button opens gets DealBar as its callback, so the bar can be fetched anew after
// the step.
struct Deal {
    int64_t listing = 0, buyer = 0;
};
// The example gives listing 41 and buyer 8. Another first word, more or fewer than three parts, or
// a part that is no number gives zeros, which the callers take as "not a deal".
Deal DealOf(const std::string& channel) {  // "deal:41:8"
    const auto parts = Strings::Split(channel, ":");
    if (parts.size() != 3 || parts[0] != "deal") return {};
    const auto listing = Strings::ToInt(parts[1]), buyer = Strings::ToInt(parts[2]);
    return listing && buyer ? Deal{*listing, *buyer} : Deal();
}

// While the player's own data is not there he counts as a buyer.
bool Selling(const NListing& listing) { return Net::Me && Net::Me->id == listing.seller; }

// The price that the seller has accepted, while the car waits for the money
const NOffer* AcceptedOf(const NListingsRes& reply, int64_t buyer) {
    // An accepted offer counts in this status alone; once the listing is on sale again or sold, it
    // no longer sets the price.
    if (reply.listing->status != AwaitsPayment) return nullptr;
    const auto own = std::ranges::find_if(
        reply.offers, [=](auto& offer) { return offer.buyer == buyer && offer.status == Accepted; });
    return own == reply.offers.end() ? nullptr : &*own;
}

// What this buyer pays
int64_t PriceIn(const NListingsRes& reply, int64_t buyer) {
    // An accepted offer comes before a personal price, and that before the listing's. With 1 000
    // 000 asked, 900 000 for this buyer and 850 000 accepted, the result is 850 000 while payment
    // is awaited, and 900 000 while on sale.
    if (const auto* accepted = AcceptedOf(reply, buyer)) return accepted->price;
    const int64_t asked = reply.listing->price;
    if (!Selling(*reply.listing)) return reply.myPrice >= 1 ? reply.myPrice : asked;
    // `myPrice` is for whoever asked, so the seller looks up the price he gave to this buyer in
    // the list.
    auto own = std::ranges::find(reply.prices, buyer, &NPersonalPrice::buyer);
    return own == reply.prices.end() ? asked : own->price;
}

std::string PriceLine(const NListing& listing, int64_t price) {
    if (listing.status == Sold)  // by the server itself: what it brought only the seller hears
        return listing.dealPrice < 1 ? "Продано" : "Продано · " + Fmt::Rub(listing.dealPrice);
    const bool selling = Selling(listing);
    // With a personal price both are shown: his in full, then the listing's in short form.
    if (price != listing.price)
        return (selling ? "Цена для покупателя " : "Цена для вас ") + Fmt::Rub(price) + "  ·  " +
               Fmt::Short(listing.price);
    return Fmt::Rub(listing.price) + (selling || listing.online ? "" : " · продавец не в сети");
}

void Step(ObjectArg bar, const std::string& label, Color color, Action go) {
    auto button = U::Img(bar, color, 15, "Btn");
    // Takes up 110 from the right edge, margin included. The title and the price in Draw stop 120
    // short of it, so a wider button would run into them.
    U::Place(button, 1, 0.5f, -10, 0, 100, 32);
    U::Stretch(U::TxtW(button, label, 14, White, Align::MiddleCenter, U::Wt::SemiBold));
    U::Clickable(button, std::move(go));
}

void NextStep(ObjectArg bar, const Listed& reply, int64_t price, int64_t buyer) {
    // Points at the listing but shares ownership of the whole reply, so the actions below can keep
    // it after the reply itself is let go.
    const ListingPtr listing(reply, &*reply->listing);
    const Color blue = U::Hex("#3390EC");
    const bool onSale = listing->status == OnSale;
    // The seller can set a price while the car is on sale. The buyer buys while it is on sale, or
    // pays once his offer is accepted. In the remaining cases, such as a sold car, there is no
    // button.
    if (Selling(*listing)) {
        if (onSale)
            Step(bar, "Цена", TgChat::Field,
                 [=, name = win.title] { PriceSheet(*listing, buyer, name, DealBar); });
    } else if (onSale) {
        Step(bar, "Купить", blue, [=] { ConfirmBuy(*listing, price, listing->online, DealBar); });
    } else if (const auto* accepted = AcceptedOf(*reply, buyer)) {
        Step(bar, "Оплатить", blue, [=, offer = *accepted] { ConfirmOffer(listing, offer, DealBar); });
    }
}

void Draw(const Listed& reply, int64_t buyer) {
    const std::shared_ptr<NListing> listing(reply, &*reply->listing);
    const int64_t price = PriceIn(*reply, buyer);
    // The old bar goes first, or each refresh would leave one more in the window.
    if (win.dealBar) win.dealBar->Destroy();
    auto bar = U::Img(win.root, U::Hex("#1C2733"), 0, "DealBar");
    win.dealBar = U::TopStrip(bar, TgChat::HeaderH(), TgChat::DealBarH);
    bar->SetTouchable(true);
    U::Place(U::Img(bar, TgChat::Blue, 1, "Accent"), 0, 0.5f, 10, 0, 3, 34);
    U::TopStrip(Ellipsis::Line(bar, Strings::Literal(listing->title), 14, TgChat::Text, U::Wt::SemiBold,
                               Align::LowerLeft, "Title"),
                4, 22, 22, 120);
    // Green marks a price below the listing's; an equal one keeps the plain colour.
    U::TopStrip(Ellipsis::Line(bar, PriceLine(*listing, price), 12,
                               price < listing->price ? Signal::Green : TgChat::Sub, U::Wt::Regular,
                               Align::MiddleLeft, "Price"),
                27, 20, 22, 120);
    NextStep(bar, reply, price, buyer);
}

// What the open talk is about, if the player sells it
std::shared_ptr<NListing> OwnOnSale() {
    if (!win.deal || !Selling(*win.deal->listing) || win.deal->listing->status != OnSale) return nullptr;
    return {win.deal, &*win.deal->listing};
}

}  // namespace

void DealBar() {
    const Deal deal = DealOf(win.channel);
    if (!win.root || !deal.listing) return;
    // The window's root is remembered with the request. If it is gone when the answer comes, the
    // answer is dropped and not drawn into another talk.
    Net::Get<NListingsRes>("/api/market/" + std::to_string(deal.listing), [=, root = win.root](auto reply) {
        if (!root || !reply->ok || !reply->listing) return;
        // Measured before the bar changes the room for messages; afterwards the old position could
        // not be told. A reader who has scrolled up is left where he was.
        const bool atBottom = TgChat::AtBottom();
        win.deal = reply;
        Draw(reply, deal.buyer);
        TgChat::FitArea();
        if (atBottom) TgChat::ScrollEnd();
    });
}

std::vector<IosSheet::Item> DealItems() {
    std::vector<IosSheet::Item> items;
    const Deal deal = DealOf(win.channel);
    // Depends on the last answer in `win.deal`, so the item is missing until the bar has loaded.
    // The one below needs just the channel's name.
    if (auto listing = OwnOnSale())
        items.push_back({"Назначить цену покупателю",
                         [=, name = win.title] { PriceSheet(*listing, deal.buyer, name, DealBar); }});
    if (deal.listing > 0)
        items.push_back({"Открыть объявление", [=] {
                             // The talk closes before the listing opens; the id was copied into
                             // the action, so it does not depend on the window.
                             TgChat::Close();
                             Open(deal.listing);
                         }});
    return items;
}

}  // namespace MarketOnline
