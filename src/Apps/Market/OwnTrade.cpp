// The tab "Мои": what the player sells, what he has offered for, and what is left to do about old deals.
#include <algorithm>

#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Trade/Deals.h"
#include "UI/Online/Ads.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {
namespace {

using TradePtr = std::shared_ptr<NListingsRes>;

void Head(Ui& ui) {
    auto panel = Lux::Panel(ui, M, U::Hex("#132240"), U::Hex("#050810"), U::A(Ice, 0.15f));
    Lux::Grid(panel.deco, 26, {0.7f, 0.85f, 1, 0.025f});
    Lux::T(panel.Root, Lux::Track("Мои продажи"), 9, Ice, Align::MiddleCenter, U::Wt::SemiBold);
    panel.W("Цену, характеристики и описание видят все, а продавца проверяют по документам и отзывам.", 13,
            U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
    panel.Space(2);
    auto row = panel.Row(48, 8);
    Lux::Button(row, "Разместить", M, PickCar, {.icon = Ic::Plus, .h = 48, .textSize = 14});
    // ui is copied into the handler, which runs after Head has returned.
    Lux::Button(row, "История сделок", M, [ui] { ui.Push("История сделок", HistoryPage); },
                {.icon = Ic::History, .solid = false, .h = 48, .textSize = 14});
}

// Shared by all the player's listings, so while one is being bumped the button is disabled on
// every one of them.
ServerAction<NListingsRes> bumping;

// The chat shows each listing once in three hours; the top takes it every time.
void Bump(const NListing& listing) {
    // Worked out before the advertisement starts, from the state before the bump. Asked
    // afterwards, the listing could already be a hit, and the message would leave out the chat.
    const bool card = !Hit(listing);
    // The request is sent from the callback and not beside it, so it depends on Ads::Show calling
    // back. The id is copied because the listing may be gone by then.
    Ads::Show("market_bump", [card, id = listing.id] {
        bumping.Ask("/api/market/" + std::to_string(id) + "/bump", NEmpty(), [card](auto&) {
            // Without this the tab would go on with the reply from before the bump, and the next
            // press would choose its message by the old state.
            mine.Expire();
            Sfx::Win();
            Phone::I->Toast(card ? "Объявление в топе — игроки увидят его в общем чате"
                                 : "Объявление снова в топе");
        });
    });
}

// What the player sells

void OwnListing(Ui& ui, const ListingPtr& listing, int64_t offers) {
    // offers is the number of open offers for this listing, counted by OwnListings; above 0 it
    // turns the rim to gold and adds the pill.
    const auto& l = *listing;
    auto box = Box(ui, 12, 8, offers > 0 ? LuxMetal::Gold : M);
    box.Root->SetName("Listing" + std::to_string(l.id));
    Ui row = box.In(box.Row(64, 12));
    auto holder = U::New("Picture", row.Root);
    U::LE(holder, {.h = 64, .w = 92, .flexW = 0});
    // Has to stay alive until Photo has been called, which gets a pointer to the plate in it, or
    // null when there is none.
    const auto plate = Widgets::PlateCar(l.plate);
    row.In(holder).Photo(l.model, l.color, 64, 12, plate ? &*plate : nullptr);
    row.TwoLine(Literal(l.title), Fmt::Rub(l.price) +
                                      (l.views > 0 ? " · " + std::to_string(l.views) + " просм." : "") +
                                      (l.status == AwaitsPayment ? " · ждёт оплаты" : ""));
    if (offers > 0)
        Lux::Pill(
            row.Root,
            std::to_string(offers) + " " + Fmt::Plural(offers, "предложение", "предложения", "предложений"),
            LuxMetal::Gold, true);
    // Editing and advertising are offered only here; a listing that awaits payment keeps just its
    // picture, texts and the way to its page.
    if (l.status == OnSale) {
        // When the car is not known here there is nothing to weigh the price against: the hint is
        // left out and the buttons stay.
        if (const auto car = CarOf(l.id)) {
            const auto hint = HintFor(l.id, *car, l.price);
            box.W(hint.text, 12, U::Wt::Medium, hint.color);
        }
        // The handler holds the ListingPtr and with it the whole reply, so the sheet gets a valid
        // listing even if mine has been answered anew since.
        box.Button("Редактировать объявление", [listing] { EditSheet(listing); }, Btn::Glass,
                   {.icon = Ic::Edit, .h = 42});
        box.Button(bumping ? "Подождите…" : "Реклама · «ХИТ» на 3 часа: выше всех и в чате",
                   [listing] { Bump(*listing); }, Btn::Glass,
                   {.icon = Ic::Megaphone, .enabled = !bumping, .h = 42, .textSize = 13});
    }
    U::Pressable(box.rim, ShowListing(ui, l.id), 0.98f);
}

void OwnListings(Ui& ui, const TradePtr& trade) {
    // Pointers into the reply that share its ownership, as in Shown; the handlers of the rows may
    // keep them longer than this page.
    std::vector<ListingPtr> own;
    // An id of 0 matches nothing here, or a listing whose seller is 0 would be taken for the
    // player's own.
    for (auto& l : trade->listings)
        if (MyId() != 0 && l.seller == MyId()) own.emplace_back(trade, &l);
    Lux::Header(ui, "Витрина", "Мои объявления", Ice,
                [count = own.size()] { return std::to_string(count) + " шт."; });
    if (own.empty())
        Empty(ui, Ic::Tag, "Нет активных объявлений", "Выставите машину — игроки увидят её во всей России.");
    // The offers of all listings come in one list, so each row counts its own: of offers for 7, 7
    // and 9, listing 7 gets 2, less those that are Declined or later in the order of statuses.
    for (auto& listing : own)
        OwnListing(ui, listing, std::ranges::count_if(trade->offers, [&](auto& offer) {
                       return offer.listing == listing->id && offer.status < Declined;
                   }));
}

// What he wants to buy

void OwnOffers(Ui& ui, const TradePtr& trade) {
    std::vector<NOffer> own;
    // Takes the offers that the player has made himself, by the same test for open ones as above.
    // Those made to him are counted in OwnListings.
    std::ranges::copy_if(trade->offers, std::back_inserter(own), [](auto& offer) {
        return MyId() != 0 && offer.buyer == MyId() && offer.status < Declined;
    });
    if (own.empty()) return;
    Lux::Header(ui, "Покупки", "Мои предложения", Ice);
    auto list = Lux::List(ui, M, CardTop, CardBottom);
    for (auto& offer : own) {
        // Any open status other than Accepted is shown as waiting for the seller. Payment is not
        // started here: the row leads to the listing's page.
        const bool accepted = offer.status == Accepted;
        list.Item(accepted ? Ic::Check : Ic::Clock, accepted ? Green : ui.T.accent, Fmt::Rub(offer.price),
                  accepted ? "Продавец согласен — оплатите" : "Ждём ответа продавца", "",
                  ShowListing(ui, offer.listing));
    }
}

// Deals that are over

void ClosedDeals(Ui& ui, const TradePtr& trade) {
    if (trade->deals.empty()) return;
    Lux::Header(ui, "Отзывы", "Завершённые сделки", Ice);
    auto list = Lux::List(ui, M, CardTop, CardBottom);
    for (auto& deal : trade->deals) {
        // The player is on one side of each deal, so if he is not the seller he is treated as the
        // buyer. This choice sets the arrow, the wording and whom a review is about.
        const bool sold = deal.seller == MyId(), reviewed = std::ranges::count(trade->reviewed, deal.id) > 0;
        // Stays empty when the deal is reviewed already or there is nobody to review; the row then
        // gets no action.
        Action review;
        const bool stranger = !deal.buyer;  // one of the market's own buyers: there is nobody to review
        // deal is copied into the action, because it refers to an element of the reply and the row
        // is pressed later. other is the opposite side: the buyer of what he sold, the seller of
        // what he bought.
        if (!reviewed && !stranger)
            review = [=, other = sold ? deal.buyer : deal.seller] {
                ReviewSheet(deal, other, sold ? "покупателе" : "продавце");
            };
        list.Item(sold ? Ic::Up : Ic::Down, sold ? Green : ui.T.accent, Literal(deal.title),
                  (sold ? "Продано за " : "Куплено за ") + Fmt::Rub(Price(deal)),
                  stranger   ? deal.buyerNick
                  : reviewed ? "отзыв есть"
                             : "Оценить",
                  review, reviewed ? ui.T.sub2 : ui.T.accent2);
    }
}

// Cars that are neither on sale any more nor back in the garage

void AskBack(int64_t deal) {
    // Nothing is returned until the seller confirms. The warning is there because a car can also
    // be held while its paid deal is still closing.
    Phone::I->Alert("Вернуть машину в гараж?",
                    "Если сделка уже оплачена, деньги придут автоматически — возвращайте только снятые "
                    "объявления.",
                    {{"Отмена", {}, Btn::Ghost}, {"Вернуть", [deal] { NetGame::AskReturnHeld(deal); }}});
}

// Finds the cars that the game holds for a listing which the reply names neither in listings nor
// in elsewhere. With 5, 6 and 7 held, 5 listed and 6 elsewhere, only 7 is shown.
void HeldCars(Ui& ui, const TradePtr& trade) {
    // The entries are copied, so the player's own netHeld stays as it is until AskReturnHeld is
    // called.
    List<NetHeld> waiting;
    for (auto& held : Game::S->netHeld)
        if (!std::ranges::count(trade->listings, held->listing, &NListing::id) &&
            !std::ranges::count(trade->elsewhere, held->listing))
            waiting.push_back(held);
    if (waiting.empty()) return;
    Lux::Header(ui, "Расчёт", "Ожидают расчёта", Amber);
    auto list = Lux::List(ui, LuxMetal::Copper, CardTop, CardBottom);
    for (auto& held : waiting)
        list.Item(Ic::Clock, Amber, Literal(held->title), "Сделка закрывается или объявление снято",
                  "Вернуть", [deal = held->listing] { AskBack(deal); });
}

}  // namespace

// Draws the whole tab from one reply, so that its blocks agree with each other. Each of them
// except the player's listings leaves itself out, header included, when it has nothing to show.
void Mine(Ui& ui) {
    // Comes before the early returns, so a listing waiting to be opened is taken up even when the
    // tab itself cannot be filled.
    Pending(ui);
    if (NetUi::Offline(ui)) return;
    // Drawn before the reply is awaited, so the buttons for selling and for the history are there
    // while it is still missing.
    Head(ui);
    const auto trade = mine.Await(ui);
    // HeldCars depends on this return: without a reply to compare with, it could not tell a car
    // still on sale from one that awaits settlement.
    if (!trade) return;
    OwnListings(ui, trade);
    OwnOffers(ui, trade);
    ClosedDeals(ui, trade);
    HeldCars(ui, trade);
}

}  // namespace MarketOnline
