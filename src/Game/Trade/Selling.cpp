/*
 * Takes cars out of the garage for money and runs the market of generated buyers. ListCar sets the
 * asking price and the time of the first try; from then on TickMarket draws views and, when its
 * timer is due, perhaps a buyer from NewBuyer, whose offer goes into S->offers. Haggle changes
 * such an offer but sells nothing: the car and the money change hands in SellCar. Brings estimates
 * with the same Buyers::Worth that TickMarket uses.
 */
#include "Game/Trade/Selling.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Player/Reviews.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/BuyerChat.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Buyout.h"

namespace Game {
namespace {

constexpr size_t MaxOffers = 3;  // for one car
// Seconds on the game clock.
constexpr double OfferLives = 240;

int64_t Scaled(float share, int64_t amount) {
    return static_cast<int64_t>(share * static_cast<float>(amount));
}

// An ask up to the value draws 93 to 100 % of the ask. Above it the value counts: for a car worth
// 1,000,000 at an ask of 1,200,000 they bid 860,000 to 1,060,000. The ask caps the bid before
// rounding.
int64_t OfferPrice(int64_t ask, int64_t value, float askToValue) {
    const int64_t price =
        askToValue <= 1 ? Scaled(U(0.93f, 1), ask) : std::min(ask, Scaled(U(0.86f, 1.06f), value));
    return Data::RoundTo(price, price <= 1'000'000 ? 1000 : 10'000);
}

}  // namespace

int64_t SellCar(const Car& record, int64_t price, bool keepPlate, const std::string& how) {
    // Whatever runs after RemoveCar reads the car through this pointer, not through `record`. A
    // car not in the garage brings 0 and changes nothing.
    const auto car = Held(S->cars, record);
    if (!car) return 0;
    if (keepPlate) PlateToReserve(*car);
    RemoveCar(*car);
    Hooks::Stat("sale", 1);
    const auto paid = HowPaid();
    int64_t received = 0;
    {
        MoneyFor ledger(*car);
        received = Earn(price, how + ": " + CarName(*car));
    }
    // Counted from the full price, not from what reached the player: 500,000 for a car with
    // 400,000 paid and 50,000 invested is a profit of 50,000, which gives 12 + 12 XP.
    const int64_t profit = price - car->paid - car->invested;
    S->statSold++;
    S->statProfit += profit;
    AddXp(XpOfSale(profit));
    Notify(AppId::Market, "Машина продана",
           CarName(*car) + " за " + Fmt::Rub(price) +
               (paid.empty() ? "" : ", получено " + Fmt::Rub(received) + paid) + ". " +
               (profit < 0 ? "Убыток" : "Прибыль") + ": " + Fmt::Rub(std::abs(profit)));
    MarkChanged();
    return received;
}

// For a stolen car it calls itself, so OnceLegal must return one that is no longer stolen.
int64_t Brings(const Car& car) {
    // It has to be made legal first, or is taken apart when that doesn't pay.
    if (car.stolen) return std::max(Brings(OnceLegal(car)) - LegalFee(car), ChopPrice(car));
    if (!Buyers::Want(car)) return DumpPrice(car);
    const int64_t worth = Buyers::Worth(car, HasShowroom(CarRegion(car)), Now());
    // The limit applies after rounding, so the result need not be a whole thousand.
    return std::min(Data::RoundTo(worth, 1000), Buyers::Limit(car));
}

// A loss still gives 12; the most is 312, from a profit of 1,200,000 on.
int64_t XpOfSale(int64_t profit) { return 12 + std::clamp<int64_t>(profit / 4000, 0, 300); }

int32_t ListingLimit() { return Vip() ? VipListings : UsualListings; }

Refusal ListCar(Car& car, int64_t ask) {
    if (!Has(S->cars, car)) return NoCar;
    if (auto why = BusyWhy(car); !why.empty()) return why;
    if (Pledged(car)) return "Машина в залоге у банка — продать нельзя до погашения кредита";
    // A stolen car that has been registered passes.
    if (car.stolen && !car.registered) return "Машина в угоне — только разборка на Чёрном рынке";
    if (ask < 1) return "Введите сумму";
    car.askPrice = ask;
    car.state = CarState::Listed;
    // Set anew at each listing, or TickMarket would go by the time left from an earlier one.
    car.nextOfferAt = Now() + U(6, 15);
    MarkChanged();
    return {};
}

void Unlist(Car& car) {
    if (car.state == CarState::Listed) car.state = CarState::Idle;
    std::erase_if(S->offers, [&](auto& offer) { return offer->carId == car.id; });
    MarkChanged();
}

// Views are drawn at each call, so they grow with the rate of calls; offers wait for nextOfferAt.
// The car's state is not looked at here.
void TickMarket(Car& car, double now) {
    if (R.Sample() < 0.08) car.views += R.Range(1, 4);
    if (now < car.nextOfferAt) return;
    // Moved on before the checks below, so a full list or a buyer who declines also costs a wait
    // of 12 to 30 seconds.
    car.nextOfferAt = now + U(12, 30);
    auto offers = std::ranges::count_if(S->offers, [&](auto& offer) { return offer->carId == car.id; });
    if (static_cast<size_t>(offers) >= MaxOffers) return;

    const int64_t value = Buyers::Worth(car, HasShowroom(CarRegion(car)), now);
    const float askToValue =
        static_cast<float>(car.askPrice) / static_cast<float>(std::max<int64_t>(1, value));
    if (R.Sample() > Buyers::Chance(car.askPrice, value)) return;
    auto buyer = NewBuyer(car, OfferPrice(car.askPrice, value, askToValue), value, now);
    S->offers.push_back(buyer);
    Notify(AppId::Market, buyer->buyer + " · ReruDuvo", buyer->chat.front()->text);
    MarkChanged();
}

std::shared_ptr<SaleOffer> NewBuyer(const Car& car, int64_t price, int64_t value, double now) {
    auto offer = std::make_shared<SaleOffer>();
    offer->troll = R.Sample() < 0.28;
    const bool woman = R.Sample() < 0.25;
    offer->id = NextId();
    offer->carId = car.id;
    offer->ava = 100 + R.Next(64);
    offer->price = price;
    offer->expires = now + OfferLives;
    offer->seed = R.Next(100000);
    offer->buyer = Reviews::PersonName(R, woman);

    std::string hello;
    if (offer->troll) {
        offer->since = Data::ThisYear;
        offer->deals = R.Range(0, 2);
        offer->rating = RollRating(1.4f, 3.3f);
        // A troll ignores the price passed in: for a car worth 1,000,000 he names 250,000 to
        // 500,000, which is also his limit.
        offer->maxPrice = Scaled(U(0.25f, 0.5f), value);
        offer->price = Data::RoundTo(offer->maxPrice, 1000);
        hello = Engine::Strings::Format(Pick(TrollHello()), {Fmt::Rub(offer->price)});
    } else {
        offer->since = R.Range(2012, Data::ThisYear);
        offer->deals = R.Range(1, 40);
        offer->rating = RollRating(3.8f, 5);
        offer->maxPrice = Scaled(U(0.9f, 1.06f), value);
        hello = Reviews::BuyerHello(price, R);
    }
    Hear(*offer, Engine::Strings::Replace(hello, " 😏", ""));
    return offer;
}

int64_t Haggle(SaleOffer& offer, const Car& car) {
    static const Texts agreed = {"Ладно, уговорили. По рукам!", "Хорошо, согласен. Когда можно забрать?",
                                 "Окей, беру за эти деньги."};
    static const Texts refused = {"Нет, дорого. Всего доброго.", "Не, за такие деньги найду лучше.",
                                  "Извините, передумал."};
    // From an offer of 800,000 and an ask of 1,000,000 the player proposes 900,000. An even chance
    // decides; the buyer's maxPrice is not asked.
    const int64_t price = Data::RoundTo((offer.price + car.askPrice) / 2, 1000);
    Say(offer, "Давайте за " + Fmt::Rub(price) + " — и машина ваша.");
    if (R.Sample() < 0.5) {
        offer.price = price;
        offer.expires = Now() + 60;
        Hear(offer, Pick(agreed));
        return price;
    }
    Hear(offer, Pick(refused));
    // The offer is not erased here, it just runs out in 4 seconds.
    offer.expires = Now() + 4;
    return -1;
}

}  // namespace Game
