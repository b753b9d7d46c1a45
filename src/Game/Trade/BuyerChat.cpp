/*
 * Runs the chat with a buyer from the first phrase to the sale. Reply records the player's phrase,
 * chooses the buyer's Line at once and parks it through Answer in the offer's pending fields;
 * TickChats delivers it when its time has come, and Apply carries out its action. An offer that
 * reaches Agreed goes on to Meet, which sells, drops a troll or asks for a discount that
 * InspectionAnswer settles. Both sell through FinishDeal, where a stolen car or a rolled-back
 * odometer may come to light. Offers and cars can vanish between these steps, so each entry by the
 * player checks CanDeal again.
 */
#include "Game/Trade/BuyerChat.h"

#include <algorithm>
#include <utility>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Cars/Odometer.h"
#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Selling.h"

namespace Game {
namespace {

using Engine::Strings::Format;

constexpr size_t MaxReviews = 30;

int64_t Thousands(int64_t amount) { return Data::RoundTo(amount, 1000); }
// The fraction is cut off before the rounding.
int64_t Thousands(double amount) { return Thousands(static_cast<int64_t>(amount)); }

// What the buyer answers, and what it does.
struct Line {
    // A line with text alone changes nothing in the offer: Apply ignores None.
    std::string text;
    OfferAction action = OfferAction::None;
    int64_t price = 0;
};

Line Talk() { return {Pick(TrollTalk())}; }
Line Meeting(const std::string& text, int64_t price) { return {text, OfferAction::Meet, price}; }
// One price fills the {0} of the text and becomes the offer's price, so the two can't differ.
Line NewPrice(const std::string& text, int64_t price) {
    return {Format(text, {Fmt::Rub(price)}), OfferAction::SetPrice, price};
}

Line ToOnSale(const SaleOffer& offer) {
    if (offer.troll) return Talk();
    // Half of the serious buyers ask a question without effect; the others repeat the price they
    // already offer.
    if (R.Sample() < 0.5) return {Pick(Questions())};
    return NewPrice("Отлично. Готов взять за {0}, если всё как на фото.", offer.price);
}

Line ToBargain(const SaleOffer& offer, int64_t ask) {
    if (offer.troll)
        return NewPrice("Ну тогда {0} и по рукам", Thousands(0.8 * static_cast<double>(offer.maxPrice)));
    // Between 90 and 97% of the asking price, but capped by what he can pay. Asked 1 000 000, with
    // a factor of 0.95 and a maxPrice of 930 000, he offers 930 000.
    const auto price = static_cast<int64_t>(U(0.9f, 0.97f) * static_cast<float>(ask));
    return NewPrice("Могу предложить {0}. Деньги сразу.", Thousands(std::min(offer.maxPrice, price)));
}

Line ToFinal(const SaleOffer& offer, int64_t ask) {
    static const Texts offended = {"Ой всё, вендароы оборзели. Удачи!", "Ну и стойте с ней до пенсии",
                                   "Я передумал, ухожу"};
    if (offer.troll) return {Pick(offended), OfferAction::Leave};
    // He agrees to the full asking price, even if his earlier offer was lower.
    if (offer.maxPrice >= ask) return Meeting("Ладно, согласен. Когда можно подъехать посмотреть?", ask);
    if (R.Sample() < 0.5) return NewPrice("Дорого. Последнее предложение — {0}.", Thousands(offer.maxPrice));
    return {"Нет, за эти деньги найду лучше. Всего доброго.", OfferAction::Leave};
}

Line ToMyPrice(const SaleOffer& offer, int64_t amount) {
    if (offer.troll) return R.Sample() < 0.4 ? Meeting("Договорились! Завтра приеду", amount) : Talk();
    if (offer.maxPrice >= amount) return Meeting("По рукам! Давайте договоримся об осмотре.", amount);
    // Up to 8% above his limit he still makes a counter-offer. With a maxPrice of 1 000 000, a
    // demand of 1 050 000 brings an offer of 1 000 000, while 1 100 000 is refused.
    if (1.08 * static_cast<double>(offer.maxPrice) >= static_cast<double>(amount))
        return NewPrice("Чуть дорого. Давайте {0} — и я ваш.", Thousands(offer.maxPrice));
    const char* text = R.Sample() < 0.5 ? "Нет, это слишком. Удачи с продажей." : "Хм, нет. Подумаю ещё.";
    // Drawn apart from the text, so either wording may go with leaving or staying.
    return {text, R.Sample() < 0.5 ? OfferAction::Leave : OfferAction::None};
}

Line ToAgree(const SaleOffer& offer) {
    // A troll agrees as well; that he won't come shows in Meet.
    return Meeting(offer.troll ? "Отлично, выезжаю! (наверное)" : "Супер! Тогда договоримся об осмотре.",
                   offer.price);
}

Line ToPraise(const SaleOffer& offer) {
    return offer.troll ? Talk() : NewPrice("Понял, спасибо. Предлагаю {0}.", offer.price);
}

// Three prices come in: ask is the car's asking price, price the buyer's present offer, amount the
// player's own demand. Each phrase quotes one of them at most.
std::string PhraseText(Phrase phrase, int64_t ask, int64_t price, int64_t amount) {
    static const Texts praise = {"Один владелец, ПТС оригинал.", "Не бита, по кузову — родная краска на 80%.",
                                 "Заводится с пол-оборота, масло не ест."};
    switch (phrase) {
        case Phrase::OnSale:
            return "Да, в продаже. Документы в порядке, всё покажу.";
        case Phrase::Bargain:
            return "Торг уместен у капота. Ваша цена?";
        case Phrase::Final:
            return "Цена окончательная — " + Fmt::Rub(ask) + ".";
        case Phrase::MyPrice:
            return "Могу отдать за " + Fmt::Rub(amount) + ".";
        case Phrase::Agree:
            return "Хорошо, согласен на " + Fmt::Rub(price) + ".";
        case Phrase::Praise:
            return Pick(praise);
    }
    return {};
}

Line BuyersLine(const SaleOffer& offer, Phrase phrase, int64_t ask, int64_t amount) {
    switch (phrase) {
        case Phrase::OnSale:
            return ToOnSale(offer);
        case Phrase::Bargain:
            return ToBargain(offer, ask);
        case Phrase::Final:
            return ToFinal(offer, ask);
        case Phrase::MyPrice:
            return ToMyPrice(offer, amount);
        case Phrase::Agree:
            return ToAgree(offer);
        case Phrase::Praise:
            return ToPraise(offer);
    }
    return {};
}

void Apply(SaleOffer& offer, double now) {
    switch (static_cast<OfferAction>(offer.pendingAction)) {
        case OfferAction::Meet:
            offer.stage = Agreed;
            offer.expires = now + 600;
            offer.price = offer.pendingPrice;
            break;
        case OfferAction::Leave:
            // The offer isn't removed here; it gets a short expiry, and until then it stays in the
            // list.
            offer.expires = now + 6;
            break;
        case OfferAction::SetPrice:
            // Without a positive price the old offer stands.
            if (offer.pendingPrice > 0) offer.price = offer.pendingPrice;
            break;
        case OfferAction::None:
            break;
    }
}

// Both the buyer and the car are still there, and no other deal has begun.
bool CanDeal(const SaleOffer& offer, const Car& car) {
    return offer.carId == car.id && Has(S->offers, offer) && Has(S->cars, car) && !Offered(car);
}

void AddReview(const SaleOffer& buyer, float stars, const std::string& text) {
    auto& reviews = S->sellerReviews;
    reviews.insert(reviews.begin(),
                   std::make_shared<MarketReview>(MarketReview{buyer.buyer, text, stars, buyer.ava, Now()}));
    // New reviews go in front, so the cut drops the oldest.
    if (reviews.size() > MaxReviews) reviews.resize(MaxReviews);
}

bool StolenCarFound(const SaleOffer& buyer, const Car& car) {
    // Both are taken before RemoveCar, because the notice below still needs them.
    const auto name = CarName(car), plate = KeepPlate(car);
    RemoveCar(car);
    AddHeat(20);
    AddReview(buyer, 1, "Пробил VIN — машина в угоне! Вызвал полицию.");
    Notify(AppId::Market, "Сделка сорвалась",
           buyer.buyer + " пробил VIN: " + name + " в розыске. Машину изъяла полиция." + plate);
    MarkChanged();
    // Lets FinishDeal return this call directly as a failed sale; no money has been paid.
    return false;
}

int64_t PriceAfterRollbackFound(const SaleOffer& buyer, const Car& car, int64_t price) {
    // A tenth, in whole thousands: for 1 234 000 the cut is 123 000, which leaves 1 111 000. The
    // result doesn't fall below 1000.
    const int64_t cut = Thousands(0.1 * static_cast<double>(price));
    Notify(AppId::Market, "Пробег вскрылся",
           buyer.buyer + " пробил историю " + CarName(car) + ": скручено " + Fmt::Km(car.odoCut) +
               " — минус " + Fmt::Rub(cut));
    return std::max<int64_t>(1000, price - cut);
}

void ReviewDeal(const SaleOffer& buyer, bool rollbackFound) {
    static const Texts content = {"Продавец честный, всё как в объявлении. Рекомендую!",
                                  "Быстрая сделка, документы чистые.", "Приятный продавец, немного уступил.",
                                  "Машина соответствует описанию, спасибо!"};
    if (rollbackFound) return AddReview(buyer, 2, "Пробил историю — пробег скручен. Сбил цену, но взял.");
    const float stars = R.Sample() < 0.8 ? 5 : 4;
    AddReview(buyer, stars, Pick(content));
}

std::string Outcome(bool sold, const char* how) { return sold ? how : "Сделка сорвалась"; }

}  // namespace

// The waiting text itself is the flag, so an answer with empty text would never be delivered.
bool Typing(const SaleOffer& offer) { return !offer.pendingText.empty(); }

void Say(SaleOffer& offer, const std::string& text) {
    offer.chat.push_back(std::make_shared<ChatMsg>(ChatMsg{true, text, Now()}));
    offer.read = true;
}

void Hear(SaleOffer& offer, const std::string& text) {
    offer.chat.push_back(std::make_shared<ChatMsg>(ChatMsg{false, text, Now()}));
    offer.read = false;
}

// Overwrites an answer that is still waiting; Reply avoids that by testing Typing first. A delay
// of zero or less means a random one.
void Answer(SaleOffer& offer, const std::string& text, OfferAction action, int64_t price, float delay) {
    offer.pendingText = text;
    offer.pendingAction = static_cast<int32_t>(action);
    offer.pendingPrice = price;
    offer.pendingAt = Now() + (delay > 0 ? delay : U(1.2f, 2.8f));
}

void Reply(SaleOffer& offer, const Car& car, Phrase phrase, int64_t amount) {
    if (Typing(offer) || offer.stage > 1 || !CanDeal(offer, car)) return;
    if (phrase == Phrase::MyPrice && amount < 1) return;
    // Gives at least 120 more from now, but never shortens a longer term.
    offer.expires = std::max(offer.expires, Now() + 120);
    Say(offer, PhraseText(phrase, car.askPrice, offer.price, amount));
    // Decided with the prices of this moment; only the delivery waits.
    const Line line = BuyersLine(offer, phrase, car.askPrice, amount);
    Answer(offer, line.text, line.action, line.price);
    MarkChanged();
}

void TickChats(double now) {
    // Walks a separate list made from S->offers, so the loop doesn't depend on that one staying
    // unchanged.
    for (auto& offer : List<SaleOffer>(S->offers)) {
        if (!Typing(*offer) || now < offer->pendingAt) continue;
        // Clearing the text ends Typing: the answer comes once, and the player may write again.
        const auto text = std::exchange(offer->pendingText, {});
        Hear(*offer, text);
        Apply(*offer, now);
        offer->pendingAction = 0;
        if (CarById(offer->carId)) Notify(AppId::Market, offer->buyer, text);
        MarkChanged();
    }
}

std::string Meet(SaleOffer& offer, Car& car) {
    static const Texts flaws = {
        "Посмотрел вживую: скол на капоте и стук в подвеске. Скиньте {0} — и забираю.",
        "Толщиномер показал покрас на двери. Минус {0}, и деньги сразу.",
        "Резина лысая, менять придётся. Уступите {0}?"};
    // An empty string means that nothing was concluded, either here or after the buyer's demand
    // for a discount.
    if (offer.stage != Agreed || !CanDeal(offer, car)) return {};
    if (offer.troll) {
        BlockBuyer(offer);
        return "Покупатель не приехал и заблокировал вас. Классика троллинга.";
    }
    if (R.Sample() < 0.35) {
        KeepOutcome();
        const int64_t less =
            Thousands(static_cast<double>(U(0.03f, 0.08f) * static_cast<float>(offer.price)));
        offer.stage = Inspecting;
        // The lower price waits here while offer.price keeps the agreed one, since
        // InspectionAnswer needs both. At 1 000 000 and 5% off, that is 950 000 beside 1 000 000.
        // The text goes straight to Hear, so TickChats has nothing to deliver or apply.
        offer.pendingPrice = offer.price - less;
        Hear(offer, Format(Pick(flaws), {Fmt::Rub(less)}));
        MarkChanged();
        return {};
    }
    return Outcome(FinishDeal(offer, car, offer.price), "Сделка закрыта! Покупатель забрал машину.");
}

std::string InspectionAnswer(SaleOffer& offer, Car& car, bool agree) {
    if (offer.stage != Inspecting || !CanDeal(offer, car)) return {};
    if (agree)
        return Outcome(FinishDeal(offer, car, offer.pendingPrice), "Скинули и продали. Покупатель доволен.");
    KeepOutcome();
    // Refusing the discount is a gamble: in 60% of cases he pays the agreed price, otherwise the
    // offer is lost.
    if (R.Sample() < 0.6)
        return Outcome(FinishDeal(offer, car, offer.price),
                       "Покупатель поворчал, но купил по договорённой цене.");
    BlockBuyer(offer);
    return "Покупатель развернулся и уехал.";
}

bool FinishDeal(SaleOffer& record, Car& sold, int64_t price) {
    // Looks both up in the lists and holds them, because the car and the offer are still used
    // after the calls that sell or remove.
    const auto offer = Held(S->offers, record);
    const auto car = Held(S->cars, sold);
    if (!offer || !car) return false;
    if (car->stolen || Rolled(*car)) KeepOutcome();
    // Comes first, since a seized car has no price left to cut.
    if (car->stolen && R.Sample() < 0.4) return StolenCarFound(*offer, *car);
    const bool rollbackFound = Rolled(*car) && R.Sample() < 0.2;
    if (rollbackFound) price = PriceAfterRollbackFound(*offer, *car, price);
    // Reckoned after any cut and before the car is sold: 1 000 000 for a car bought at 700 000
    // with 100 000 invested is a profit of 200 000.
    if (const int64_t profit = price - car->paid - car->invested; profit > S->bestDeal) {
        S->bestDeal = profit;
        S->bestDealName = CarName(*car);
    }
    SellCar(*car, price, car->keepPlate, "ReruDuvo: сделка с " + offer->buyer);
    ReviewDeal(*offer, rollbackFound);
    return true;
}

void BlockBuyer(const SaleOffer& offer) {
    Remove(S->offers, offer);
    MarkChanged();
}

}  // namespace Game
