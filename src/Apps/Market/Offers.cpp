// What the seller can do on the page of his own listing.
#include <algorithm>
#include <cmath>

#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Net/Trade/Deals.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {
namespace {

// Accepting, declining and cancelling all go through the one bargaining, which PriceSheet uses
// too. While it is busy the buttons for them are disabled, on the boxes of all offers alike.
// Agreed makes the handler of the reply out of the message and the reload.
void Answer(const NOffer& offer, const std::string& action, const std::string& okText, const Then& reload) {
    bargaining.Ask("/api/offers/" + std::to_string(offer.id) + "/" + action, NEmpty(),
                   Agreed(okText, reload));
}

// The price that he reads here holds: a buyer who has named another one meanwhile has made a new offer.
void AskToAccept(const NOffer& offer, const Then& reload) {
    // The copy by value matters: offer and reload are references, and the seller presses the
    // button after this call has returned.
    auto accept = [=] { Answer(offer, "accept", "Предложение принято — ждём оплату", reload); };
    Phone::I->Alert("Принять предложение?",
                    Literal(offer.buyerNick) + " купит машину за " + Fmt::Rub(offer.price) + "." +
                        Game::BailiffsLeave(offer.price),
                    {{"Отмена", {}, Btn::Ghost}, {"Принять", accept, Btn::Success}});
}

// One for the whole page: it blocks a second withdrawal and changes the button in OwnerBlock while
// the first is on its way.
UnderWay withdrawing;

void Withdraw(int64_t listing, const Action& leave) {
    auto withdraw = [=] {
        // Asked when the alert is confirmed and not when it is shown, as another withdrawal may
        // have begun in between.
        if (withdrawing.MustWait()) return;
        // An empty refusal means success. Otherwise the reason is shown and the page stays open
        // with its answers untouched.
        NetGame::Unlist(listing, withdrawing.Until([leave](const std::string& refusal) {
            if (!refusal.empty()) return Phone::I->Toast(Literal(refusal), true);
            // The answers expire before leave closes the page, because the page beneath may still
            // list the car that has just been withdrawn.
            Invalidate();
            if (leave) leave();
            Phone::I->Res("", "Машина вернулась в гараж");
        }));
    };
    Phone::I->Alert("Снять объявление?", "Машина вернётся в гараж.",
                    {{"Отмена", {}, Btn::Ghost}, {"Снять", withdraw, Btn::Danger}});
}

// An offer of 850000 against 1000000 gives a share of 0.15 and the text −15%. Rounding is to the
// nearest whole, so 999000 reads −0%. Past the first line asking is above the offer, so for offers
// of 0 or more the division is never by zero.
std::string AgainstAsking(int64_t offer, int64_t asking) {
    if (offer >= asking) return " · полная цена";
    const double share = 1 - static_cast<double>(offer) / static_cast<double>(asking);
    return " · −" + std::to_string(std::lrint(100 * share)) + "%";
}

void PriceButton(Ui& box, const ListingPtr& l, const NOffer& offer, bool hasOne, const Then& reload) {
    box.Button((hasOne ? "Изменить цену для " : "Назначить цену для ") + Literal(offer.buyerNick),
               [=] { PriceSheet(*l, offer.buyer, offer.buyerNick, reload); }, Btn::Glass,
               {.icon = Ic::Tag, .h = 42});
}

void AnswerButtons(Ui& box, const NOffer& offer, const Then& reload) {
    Ui row = box.In(box.Row(46, 8));
    row.FlexButton(bargaining ? "Подождите…" : "Принять", [=] { AskToAccept(offer, reload); }, Btn::Success,
                   {.icon = Ic::Check, .enabled = !bargaining, .h = 46});
    // Declining is sent at once, while accepting goes through the question in AskToAccept first.
    row.FlexButton("Отклонить", [=] { Answer(offer, "decline", "Отклонено", reload); }, Btn::Glass,
                   {.icon = Ic::Cross, .enabled = !bargaining, .h = 46});
}

// Draws one offer by two separate states. The listing's status decides whether a personal price
// can be set, the offer's own status which answers are possible. An accepted offer is marked by a
// gold rim.
void OfferBox(Ui& ui, const Listed& reply, const NOffer& offer, const Then& reload) {
    const ListingPtr l = reply->listing;
    Ui box = Box(ui, 14, 8, offer.status == Accepted ? LuxMetal::Gold : M);
    box.Root->SetName("Offer" + std::to_string(offer.id));
    Ui row = box.In(box.Row(-1, 8));
    row.TwoLine(Fmt::Rub(offer.price) + AgainstAsking(offer.price, l->price),
                Literal(offer.buyerNick) + " · " + StatusText(offer.status));
    // The handlers take copies of the offer and the listing's pointer: offer belongs to a vector
    // local to OwnerBlock, which is gone by the time a button is pressed.
    row.SmallButton("Чат", [=] { OpenDealChat(l->id, offer.buyer, offer.buyerNick); }, Btn::Glass, {.w = 60});
    row.SmallButton("Профиль", [=] { NetUi::PlayerSheet(offer.buyer); }, Btn::Glass, {.w = 88});

    // A personal price is kept apart from the offer and found by its buyer. Without one, own is
    // the end iterator and may not be read, hence hasOne before each use.
    const auto own = std::ranges::find(reply->prices, offer.buyer, &NPersonalPrice::buyer);
    const bool hasOne = own != reply->prices.end();
    if (l->status == OnSale) {  // only then he could pay a price of his own
        if (hasOne) box.W("Цена для него: " + Fmt::Rub(own->price), 14, U::Wt::SemiBold, Green);
        PriceButton(box, l, offer, hasOne, reload);
        if (offer.status == Waiting) AnswerButtons(box, offer, reload);
    }
    // Stands outside the test for OnSale, so an accepted deal can be cancelled whatever the
    // listing's status. It sends the same decline as a refusal; only the message differs.
    if (offer.status == Accepted)
        box.Button(bargaining ? "Подождите…" : "Отменить сделку",
                   [=] { Answer(offer, "decline", "Сделка отменена", reload); }, Btn::Ghost,
                   {.enabled = !bargaining, .h = 40, .textSize = 14});
}

}  // namespace

// Builds the seller's part of the page from one reply: the offers, then withdrawal while the car
// is on sale, or a review once it is sold.
void OwnerBlock(Ui& ui, const Listed& reply, const Then& reload) {
    const ListingPtr l = reply->listing;
    // Relies on the order of the statuses: those before Declined are open. The boxes below show
    // the closed offers too, so with three offers of which one is declined the header says 2 above
    // three boxes.
    const auto open =
        std::ranges::count_if(reply->offers, [](auto& offer) { return offer.status < Declined; });
    Lux::Header(ui, "Торг", "Предложения", Ice, [open] { return std::to_string(open) + " шт."; });
    // A copy, because sorting in place would reorder the reply that other holders share. The
    // highest price comes first, and equal ones stay as they came.
    auto offers = reply->offers;
    std::ranges::stable_sort(offers, std::greater(), &NOffer::price);
    if (offers.empty())
        Box(ui).W("Пока никто не предложил цену.", 14, U::Wt::Regular, ui.T.sub, Align::MiddleCenter);
    for (auto& offer : offers) OfferBox(ui, reply, offer, reload);

    if (l->status == OnSale)
        ui.Button(withdrawing ? "Снимаем…" : "Снять с продажи",
                  [id = l->id, leave = ui.Close] { Withdraw(id, leave); }, Btn::Danger,
                  {.icon = Ic::Trash, .enabled = !withdrawing, .h = 46});
    // A buyer of 0 is one of the market's own, who cannot be reviewed.
    if (l->status == Sold && l->buyer)
        Lux::WideButton(ui, "Оставить отзыв о покупателе", M,
                        [=] { ReviewSheet(*l, l->buyer, "покупателе"); },
                        {.icon = Ic::Star, .solid = false, .h = 46});
}

// The price asked for of everybody takes the personal one back.
void PriceSheet(const NListing& l, int64_t buyer, const std::string& nick, Then done) {
    // id and asking are taken out of l now, since l is a reference and the sheet calls this later,
    // when the price has been entered.
    auto set = [=, id = l.id, asking = l.price](int64_t price) {
        // With 500000 asked, 450000 is announced as a price for this buyer, and 500000 as the
        // return to the asking price. The request is the same in both cases.
        const auto okText = price < asking ? "Цена для " + Literal(nick) + ": " + Fmt::Rub(price)
                                           : "Цена объявления восстановлена";
        bargaining.Ask("/api/market/" + std::to_string(id) + "/price",
                       NOfferReq{.price = price, .buyer = buyer}, Agreed(okText, done));
    };
    Widgets::AmountSheet("Цена для " + Literal(nick),
                         "В объявлении " + Fmt::Rub(l.price) + " · покупатель сможет купить сразу", l.price,
                         NListReq::Least, set, &Th);
}

}  // namespace MarketOnline
