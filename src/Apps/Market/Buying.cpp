// What a buyer can do on the page of a listing.
#include <algorithm>

#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Net/Trade/Deals.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {
namespace {

// Builds the buyer's part of a listing's page and carries the purchase through. There are two
// roads to the car: ConfirmBuy for the price of the day, and PayOffer for an offer that the seller
// has accepted. Both go through `paying`, which also renames and disables their buttons, and both
// end in Bought or in a toast with the refusal. The refusal is a string, and an empty one means
// that the purchase succeeded. Bargaining has its own guard, `bargaining`, so sending an offer and
// paying do not block each other here.
constexpr auto SafeDeal =
    "\n\nБезопасная сделка: деньги спишутся сейчас и придут продавцу, машина сразу появится в вашем гараже.";

// Tells the player about the shortage itself, so callers just return. Having exactly the amount is
// enough.
bool CanSpend(int64_t amount) {
    if (Game::Spendable() >= amount) return true;
    Phone::I->Toast("Не хватает денег: доступно " + Fmt::Rub(Game::Spendable()), true);
    return false;
}

// One purchase at a time, by whichever road: a second one would take the money again until it is refused.
UnderWay paying;

// `from`: where the player was when he paid. Elsewhere nobody asks him for a review.
void Bought(NListing listing, int64_t price, const Then& done, std::optional<AppId> from) {
    // The listing came by value: the price is noted on this copy, which goes to the review sheet,
    // and the page's own listing is untouched.
    listing.dealPrice = price;
    Sfx::Win();
    Invalidate();
    Phone::I->Res("", "Сделка закрыта — машина в гараже");
    if (done) done();
    // Compared after `done` has run, so if that took the player to another app, the review is not
    // asked for.
    if (Phone::CurrentApp() == from) ReviewSheet(listing, listing.seller, "продавце");
}

void Offer(const NListing& l, int64_t price, const Then& reload) {
    if (!CanSpend(price)) return;
    bargaining.Ask("/api/market/" + std::to_string(l.id) + "/offer", NOfferReq{.price = price},
                   Agreed("Предложение отправлено продавцу", reload));
}

void PayOffer(const NOffer& offer, const ListingPtr& listing, const Then& reload) {
    if (paying.MustWait()) return;
    // The app is read now, when he pays, because the answer comes later and he may have moved on.
    // The price and the listing's pointer are copied for the same reason.
    auto paid = [=, price = offer.price, from = Phone::CurrentApp()](const std::string& refusal) {
        if (refusal.empty()) return Bought(*listing, price, reload, from);
        Phone::I->Toast(Literal(refusal), true);
    };
    NetGame::PayOffer(offer, listing->title, listing->model, paying.Until(paid));
}

// An id of 0 matches no offer, even one whose buyer is 0. `<= Paid` leans on the order of the
// statuses: those declared after Paid are skipped. The first match wins, and the pointer leads
// into `reply`, so it must not outlive it.
const NOffer* OwnOffer(const NListingsRes& reply) {
    const auto own = std::ranges::find_if(reply.offers, [](auto& offer) {
        return MyId() != 0 && offer.buyer == MyId() && offer.status <= Paid;
    });
    return own == reply.offers.end() ? nullptr : &*own;
}

// Shows an offer in any status that OwnOffer lets through, but the terms and the button to pay
// come with an accepted one alone. The button copies the offer, which otherwise would die with the
// reply.
void OfferBox(Ui& ui, const NOffer& offer, const ListingPtr& listing, const Then& reload) {
    const bool accepted = offer.status == Accepted;
    Ui box = Box(ui, 14, 8, accepted ? LuxMetal::Gold : offer.status == Declined ? LuxMetal::Crimson : M);
    box.TwoLine("Ваше предложение: " + Fmt::Rub(offer.price), StatusText(offer.status));
    if (!accepted) return;
    box.Sub(
        "Безопасная сделка: деньги спишутся сейчас, продавец получит их, а машина сразу придёт в ваш гараж "
        "(если без номеров — поставьте на учёт)." +
        (paying ? "" : Game::BesidesAccount(offer.price)));
    box.Button(paying ? "Оплачиваем…" : "Оплатить " + Fmt::Rub(offer.price),
               [=] { PayOffer(offer, listing, reload); }, Btn::Success,
               {.icon = Ic::Hand, .enabled = !paying});
}

void PersonalPrice(Ui& ui, int64_t mine, int64_t asking) {
    Ui box = Box(ui, 14, 6, LuxMetal::Gold);
    box.W("Цена для вас: " + Fmt::Rub(mine), 18, U::Wt::Bold, GoldHi);
    box.Sub("Продавец сделал скидку " + Fmt::Rub(asking - mine) +
            " — купить можно сразу, даже если он не в сети.");
}

// Whole division rounds down: for 999 999 the least offer is 499 999.
int64_t LeastOffer(const NListing& listing) { return listing.price / 2; }

void AskOffer(const ListingPtr& l, int64_t price, const Then& reload) {
    Widgets::AmountSheet(
        "Ваше предложение", "В объявлении " + Fmt::Rub(l->price) + " · минимум половина", price,
        LeastOffer(*l), [=](int64_t amount) { Offer(*l, amount, reload); }, &Th);
}

void BuyButtons(Ui& ui, const ListingPtr& l, int64_t price, const Then& reload) {
    Lux::WideButton(ui, paying ? "Покупаем…" : "Купить за " + Fmt::Rub(price), l->vip ? LuxMetal::Gold : M,
                    [=] { ConfirmBuy(*l, price, l->online, reload); },
                    {.icon = Ic::Cash, .enabled = !paying, .h = 52});
    // Bargaining needs the seller online. It is also left out when the buyer's price is under the
    // least offer: with 1 000 000 in the listing and 400 000 for him, the least would be 500 000,
    // more than he pays by simply buying.
    if (!l->online)
        ui.Sub(
            "Продавец не в сети — торг недоступен. Можно купить по цене объявления: деньги придут продавцу "
            "автоматически.");
    else if (price >= LeastOffer(*l))  // else his own price is better than any offer
        Lux::WideButton(ui, bargaining ? "Отправляем…" : "Предложить свою цену", M,
                        [=] { AskOffer(l, price, reload); },
                        {.icon = Ic::Tag, .enabled = !bargaining, .solid = false, .h = 46});
}

}  // namespace

// The parts follow two separate states, the player's own offer and the listing's status. An offer
// box can therefore stand above the buy buttons, for instance while an offer waits for its answer
// and the car is still on sale.
void BuyerBlock(Ui& ui, const Listed& reply, const Then& reload) {
    const ListingPtr l = reply->listing;
    const auto* own = OwnOffer(*reply);
    if (own) OfferBox(ui, *own, l, reload);

    // Below 1 means that no personal price was set, and the price of the listing holds.
    const int64_t price = reply->myPrice >= 1 ? reply->myPrice : l->price;
    if (l->status == OnSale) {  // while it waits for his money he pays what was accepted
        if (price < l->price) PersonalPrice(ui, price, l->price);
        BuyButtons(ui, l, price, reload);
    }
    Lux::WideButton(ui, "Написать продавцу", M, [=] { OpenDealChat(l->id, MyId(), l->sellerNick); },
                    {.icon = Ic::Comment, .solid = false, .h = 46});
    // Needs both his own paid offer and a sold listing: a listing sold to somebody else has no
    // such offer of his.
    if (own && own->status == Paid && l->status == Sold)
        Lux::WideButton(ui, "Оставить отзыв о продавце", M, [=] { ReviewSheet(*l, l->seller, "продавце"); },
                        {.icon = Ic::Star, .solid = false, .h = 46});
    ui.Sub(
        "Проверьте продавца: документы, гараж и отзывы в его профиле. Подделку ПТС видно только после "
        "покупки — как в жизни.",
        11);
}

// The money is checked before the question, while `paying` is checked in PayOffer, after he has
// agreed.
void ConfirmOffer(const ListingPtr& listing, const NOffer& accepted, const Then& done) {
    if (!CanSpend(accepted.price)) return;
    Phone::I->Alert("Оплатить " + Fmt::Rub(accepted.price) + "?",
                    Literal(listing->title) + SafeDeal + Game::BesidesAccount(accepted.price),
                    {{"Отмена", {}, Btn::Ghost}, {"Оплатить", [=] { PayOffer(accepted, listing, done); }}});
}

// The closures copy the listing, since the reference may be gone by the time the alert or the
// server answers. `done` runs on either outcome, through Bought or after the refusal's toast, so
// the caller can redraw.
void ConfirmBuy(const NListing& l, int64_t price, bool sellerOnline, Then done) {
    if (!CanSpend(price)) return;
    auto bought = [=, from = Phone::CurrentApp()](const std::string& refusal) {
        if (refusal.empty()) return Bought(l, price, done, from);
        Phone::I->Toast(Literal(refusal), true);
        if (done) done();
    };
    auto buy = [=] {
        // Asked at the tap and not when the alert opens: another purchase may have begun while it
        // was showing.
        if (paying.MustWait()) return;
        NetGame::BuyNow(l, price, paying.Until(bought));
    };
    auto text = Literal(l.title) + SafeDeal;
    if (!sellerOnline) text += "\nПродавец не в сети — покупка по его цене, без торга.";
    text += Game::BesidesAccount(price);
    Phone::I->Alert("Купить за " + Fmt::Rub(price) + "?", text,
                    {{"Отмена", {}, Btn::Ghost}, {"Купить", buy}});
}

}  // namespace MarketOnline
