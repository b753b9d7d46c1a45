/*
 * Runs the player's real estate, from the offers on the market to rent and resale. Listings draws
 * offers from a seed instead of storing them, BuyProp turns one into a Prop in S->props, paid in
 * full or by mortgage, and S->boughtListings keeps it from being offered again. A mortgage is a
 * loan in S->loans that names the home as its pledge, and a pledged home can't be sold.
 * PropRentDay pays the rent of all objects in one sum, and LimitProps135 buys back homes above the
 * limits.
 */
#include "Game/Company/RealEstate.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {
namespace {

using Engine::Strings::Format;

enum Category { Flats, Houses };  // rows of Data::PropCats; the others are garages and premises
constexpr int32_t Showroom = 1, TaxiPark = 2, Warehouse = 3;  // PropType::effect
constexpr int32_t OffersStay = 4;                             // days
// The most that Listings returns; those already bought are missing from it.
constexpr int32_t Attempts = 8;                               // offers of a region and category

bool Sold(int32_t listing) { return std::ranges::count(S->boughtListings, listing) > 0; }

int32_t Owned(int32_t category) {
    return static_cast<int32_t>(
        std::ranges::count_if(S->props, [=](auto& prop) { return TypeOf(*prop).cat == category; }));
}

// Only flats and houses are limited; for the other categories the answer is always empty.
Refusal LimitWhy(int32_t category) {
    if (category == Flats && Owned(Flats) >= MaxFlats)
        return "Можно владеть не больше чем " + std::to_string(MaxFlats) + " квартирами";
    if (category == Houses && Owned(Houses) >= MaxHouses)
        return "Можно владеть не больше чем " + std::to_string(MaxHouses) + " домами";
    return {};
}

// Keeps the price paid, which BuyBack and LimitProps135 go by later. The caller adds the object to
// S->props.
std::shared_ptr<Prop> Bought(const Listing& listing) {
    return std::make_shared<Prop>(Prop{.id = NextId(),
                                       .type = listing.type,
                                       .region = listing.region,
                                       .floor = listing.floor,
                                       .floors = listing.floors,
                                       .price = listing.price,
                                       .address = listing.address,
                                       .bought = Now()});
}

std::string Places(int32_t slots) {
    return std::to_string(slots) + " " + Fmt::Plural(slots, "место", "места", "мест") + " в гараже";
}

// The one of the terms on offer, or the usual one.
int32_t OneOf(const std::vector<int32_t>& terms, int32_t wanted, int32_t usual) {
    return std::ranges::count(terms, wanted) > 0 ? wanted : usual;
}

std::shared_ptr<Loan> Mortgage(const Prop& prop, int32_t down, int32_t days) {
    auto loan = std::make_shared<Loan>(MortLoan(prop.price, down, days));
    loan->id = NextId();
    // BuyBack finds the loan by this very text, so the two have to stay the same.
    loan->name = "Ипотека: " + TypeOf(prop).name;
    loan->taken = Now();
    // No car is pledged, only the home below.
    loan->pledgeCar = -1;
    loan->pledgeProp = prop.id;
    loan->pledgeValue = prop.price;
    return loan;
}

// All refusals come before or with the first payment. After it nothing can fail, so the player
// can't pay without getting both home and loan.
Refusal PayByMortgage(const Listing& listing, int32_t down, int32_t days) {
    if (S->arrested) return "Счёт арестован — ипотека недоступна";
    // A share that isn't on offer becomes 20%, and a term that isn't becomes 60 days, so the sums
    // below never see odd values.
    down = OneOf(MortDowns(), down, 20);
    days = OneOf(MortTerms(), days, 60);
    if (const int32_t score = MortMinScore(down); S->score < score)
        return Format("Банк отказал в ипотеке со взносом {0}%: нужен рейтинг от {1}",
                      {std::to_string(down), std::to_string(score)});
    const int64_t first = MortDown(listing.price, down);
    if (!Pay(first, "Первый взнос по ипотеке")) return "Нужен первый взнос " + Fmt::Rub(first);
    // Made before the loan, which needs its id as the pledge.
    auto prop = Bought(listing);
    S->loans.push_back(Mortgage(*prop, down, days));
    // An entry of 0 in the ledger: the borrowed part never passes through the player's account.
    AddTxn("Ипотека: оплата продавцу", 0, false);
    S->props.push_back(prop);
    return {};
}

// Its mortgage is paid off first. Returns what was left for the player.
int64_t BuyBack(const Prop& prop) {
    const std::string& name = TypeOf(prop).name;
    // An object without a recorded price counts for a fifth of what its type costs in this region
    // now.
    int64_t value = prop.price < 1 ? PropPrice(prop.type, prop.region) / 5 : prop.price;
    for (auto& loan : S->loans) {
        if (loan->name != "Ипотека: " + name) continue;
        // The loan takes what it can: of a value of 5 million against 3 million owed, 2 million
        // are left. A loan larger than the value keeps its rest.
        const int64_t part = std::min(loan->remaining, value);
        loan->remaining -= part;
        value -= part;
    }
    const MoneyFor ref(prop);
    RemoveProp(prop);
    if (value < 1) return 0;
    S->account += value;
    AddTxn("Банк выкупил: " + name + " (лимит недвижимости)", value, false);
    return value;
}

}  // namespace

bool Home(const PropType& type) { return type.cat == Flats || type.cat == Houses; }

int64_t PropRent(int32_t type, int32_t region) {
    const float yield = Data::At(Data::Props(), type).yield;
    if (yield <= 0) return 0;
    const float rent = yield * static_cast<float>(PropPrice(type, region)) / 25;
    // Altogether a 45th of yield times price: a yield of 0.9 on 10 million gives 200'000 a day. It
    // follows the current price, not the one paid.
    return static_cast<int64_t>(static_cast<double>(rent) * 5 / 9);
}

std::vector<Listing> Listings(int32_t region, int32_t category) {
    // Days 8 to 11 share window 2, and day 12 opens the next one.
    const int32_t window = Day() / OffersStay;
    // The seed depends only on region, category and window, which is why offers needn't be saved.
    // Region 2, category 1 and window 2 give 16003. Another order or number of draws below would
    // change the offers on the market.
    Engine::Random chance(
        static_cast<int32_t>(static_cast<uint32_t>(region) * 7919 +
                             static_cast<uint32_t>(category * 131 + window * 17)));  // wraps
    std::vector<int32_t> types;
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Props().size()); ++i)
        if (Data::Props()[static_cast<size_t>(i)].cat == category) types.push_back(i);
    std::vector<Listing> offers;
    if (types.empty()) return offers;
    for (int32_t i = 0; i < Attempts; ++i) {
        Listing offer{.type = chance.Pick(types), .region = region};
        // Made without a draw, so it can be compared with S->boughtListings: region 3, category 1,
        // window 12 and attempt 5 give 311205.
        offer.id = std::abs(region * 100'000 + window * 100 + i + category * 10'000);
        if (Sold(offer.id)) continue;
        offer.floors = category == Flats ? chance.Range(5, 26) : category == Houses ? chance.Range(1, 4) : 1;
        // From 0.88 to 1.14 of the usual price: a draw of 0.5 makes 10'100'000 out of 10 million.
        const double price =
            (chance.Sample() * 0.26 + 0.88) * static_cast<double>(PropPrice(offer.type, region));
        offer.price = Data::RoundTo(static_cast<int64_t>(price), 10'000);
        offer.floor = category == Flats ? chance.Range(1, offer.floors + 1) : 1;
        const auto& street = chance.Pick(Data::Streets());
        offer.address =
            Format("{0}, {1}, {2}", {RegionOf(region).city, street, std::to_string(chance.Range(1, 140))});
        offers.push_back(offer);
    }
    std::ranges::stable_sort(offers, {}, &Listing::price);
    return offers;
}

std::string PropEffect(int32_t index, int32_t region) {
    const PropType& type = Data::At(Data::Props(), index);
    std::vector<std::string> parts;
    if (Home(type)) {
        // Only a home in a region that is neither the player's own nor unlocked yet opens
        // anything.
        if (region != S->region && std::ranges::count(UnlockedRegions(), region) == 0)
            parts.push_back("откроет перегон машин");
        parts.push_back("прописка");
    }
    if (type.slots > 0) parts.push_back("+" + Places(type.slots));
    if (type.effect == Showroom) parts.push_back("свой автосалон");
    if (type.effect == TaxiPark) parts.push_back("свой таксопарк");
    if (type.yield > 0) parts.push_back("аренда ≈ " + Fmt::Short(PropRent(index, region)) + "/день");
    return Engine::Strings::Join(parts, " · ");
}

// A warning for the second showroom or taxi park of a region, or "" if there is nothing to warn
// of. `own` is the id of the object asked about.
std::string SecondOfItsKind(int32_t index, int32_t region, int32_t own) {
    const PropType& type = Data::At(Data::Props(), index);
    if (type.effect != Showroom && type.effect != TaxiPark) return {};
    // The first in the list is the one that works. If that is the object itself, it gets no
    // warning.
    const auto works = std::ranges::find_if(
        S->props, [&](auto& prop) { return prop->region == region && TypeOf(*prop).effect == type.effect; });
    if (works == S->props.end() || (*works)->id == own) return {};
    return "У вас здесь уже есть такой объект: второй " +
           (type.slots < 1 ? "ничего не даёт" : "даёт только " + Places(type.slots));
}

float MortRate(int32_t down, int32_t days) {
    // A rate per day: the more is paid down the lower, the longer the term the higher. 20% for 60
    // days costs 0.0009, 10% for 90 days 0.001287.
    const float rate = down <= 10 ? 0.00117f : down <= 20 ? 0.0009f : down <= 30 ? 0.000765f : 0.00063f;
    return rate * (days <= 30 ? 0.9f : days <= 60 ? 1 : days <= 90 ? 1.1f : 1.2f);
}

int32_t MortMinScore(int32_t down) { return down <= 10 ? 600 : 450; }

int64_t MortDown(int64_t price, int32_t down) {
    // A share outside 10 to 90% is brought to the nearer end; 20% of 10 million is 2'000'000.
    return Data::RoundTo(price * std::clamp(down, 10, 90) / 100, 1000);
}

int64_t MortDaily(int64_t price, int32_t down, int32_t days) {
    // Keeps the division below from meeting a zero.
    days = std::max(1, days);
    const auto credit = static_cast<double>(price - MortDown(price, down));
    // For 10 million with 20% down over 60 days: 8'000'000 of credit times 1.054, divided by 60
    // and rounded up, is 140'534 a day.
    return static_cast<int64_t>(
        std::ceil((days * static_cast<double>(MortRate(down, days)) + 1) * credit / days));
}

// `days` must be above 0, as it divides below; PayByMortgage passes only a term on offer or 60.
Loan MortLoan(int64_t price, int32_t down, int32_t days) {
    Loan loan{.principal = price - MortDown(price, down), .rate = MortRate(down, days), .daysLeft = days};
    const float growth = loan.rate * static_cast<float>(days) + 1;
    // The interest of the whole term is added at the start: 8'000'000 at 0.0009 over 60 days makes
    // about 8'432'000.
    loan.remaining = static_cast<int64_t>(growth * static_cast<float>(loan.principal));
    // Rounded up, so that `days` payments cover the whole debt and the last may be smaller.
    loan.dailyPay = (loan.remaining + days - 1) / days;
    return loan;
}

Refusal BuyProp(const Listing& listing, bool mortgage, int32_t down, int32_t days) {
    const PropType& type = Data::At(Data::Props(), listing.type);
    if (Sold(listing.id)) return "Объект уже продан";
    // Before any payment, as neither way of paying looks at the limits.
    if (auto why = LimitWhy(type.cat); !why.empty()) return why;
    if (mortgage) {
        // Takes the first payment and adds home and loan itself, so only a purchase in full adds
        // the object here.
        if (auto why = PayByMortgage(listing, down, days); !why.empty()) return why;
    } else {
        if (!Pay(listing.price, "Покупка: " + type.name)) return "Недостаточно средств";
        S->props.push_back(Bought(listing));
    }
    S->boughtListings.push_back(listing.id);
    // One point for every 500'000, at most 200, on top of 30: an object for 10 million brings 50.
    AddXp(std::min<int64_t>(200, listing.price / 500'000) + 30);
    Notify(AppId::RealEstate, "Сделка зарегистрирована",
           type.name + ": " + listing.address + ". Право собственности оформлено в Госслуге.");
    MarkChanged();
    return {};
}

float PropSellShare() { return Vip() ? 0.85f : 0.75f; }

int64_t PropSellPrice(const Prop& prop) {
    // A share of today's price, whatever the player paid: 10 million brings 7'500'000, or
    // 8'500'000 for a VIP.
    const float price = PropSellShare() * static_cast<float>(PropPrice(prop.type, prop.region));
    return Data::RoundTo(static_cast<int64_t>(price), 10'000);
}

Refusal SellProp(const Prop& asked) {
    const auto prop = Held(S->props, asked);
    if (!prop) return "Объект уже продан";
    if (Pledged(*prop)) return "Объект в залоге у банка — продать нельзя до погашения кредита";
    const PropType& type = TypeOf(*prop);
    // The places leave with the object, so as many must be empty: with one free, a garage of two
    // can't be sold.
    if (type.slots > 0 && FreeSlots() < type.slots) return "Сначала освободите места в гараже";
    const int64_t price = PropSellPrice(*prop);
    RemoveProp(*prop);
    const MoneyFor ref(*prop);
    const int64_t received = Earn(price, "Продажа недвижимости: " + type.name);
    Notify(AppId::RealEstate, "Объект продан", type.name + ": +" + Fmt::Rub(received));
    MarkChanged();
    return {};
}

bool Earns(const Prop& prop) {
    const PropType& type = TypeOf(prop);
    // A warehouse earns by itself, a home only while it is let; other types bring nothing here,
    // even with a yield.
    return type.yield > 0 && (type.effect == Warehouse || (Home(type) && prop.rented));
}

// What friends send him for the minute in which he looks into his inbox doesn't count.
static bool CouldRepayAll() {
    const auto card = CreditCard();
    int64_t owed = card ? card->debt : 0;
    for (auto& loan : S->loans) owed += WholeDebt(*loan);
    return (catchUp.on ? std::min(Money(), catchUp.money) : Money()) >= owed;
}

// While the bank rests, a pledged home whose loan costs more interest than it brings rent brings nothing: else homes
// that nobody could afford would pay for themselves. Who could repay what he owes would have had the rent.
static bool Rests(const Prop& prop) {
    if (!catchUp.bankRests || CouldRepayAll()) return false;
    const auto rent = static_cast<float>(PropRent(prop.type, prop.region));
    return std::ranges::any_of(S->loans, [&](auto& loan) {
        // Compares one day's interest with one day's rent: 8'000'000 at 0.0009 costs 7200, so a
        // rent of 6000 is withheld and one of 7200 is paid. Any loan with this pledge counts.
        return loan->pledgeProp == prop.id && loan->rate * static_cast<float>(loan->remaining) > rent;
    });
}

void PropRentDay() {
    int64_t sum = 0, count = 0;
    for (auto& prop : S->props) {
        if (!Earns(*prop) || Rests(*prop)) continue;
        sum += PropRent(prop->type, prop->region);
        count++;
    }
    // Without income there is no entry in the ledger.
    if (sum < 1) return;
    Earn(sum, count == 1 ? "Аренда недвижимости"
                         : "Аренда недвижимости: " + std::to_string(count) + " " +
                               Fmt::Plural(count, "объект", "объекта", "объектов"));
}

void LimitProps135() {
    // Set even if nothing is over the limits.
    S->mig135 = true;
    int64_t total = 0, count = 0;
    for (auto [category, most] : {std::pair(Flats, MaxFlats), std::pair(Houses, MaxHouses)}) {
        // A copy, since BuyBack takes objects out of S->props during the loop.
        auto owned = S->props;
        std::erase_if(owned, [&](auto& prop) { return TypeOf(*prop).cat != category; });
        // The dearest by purchase price come first and are kept: with a limit of 3, the two
        // cheapest of five would go.
        std::ranges::stable_sort(owned, std::greater(), [](auto& prop) { return prop->price; });
        for (size_t i = static_cast<size_t>(most); i < owned.size(); ++i) {
            total += BuyBack(*owned[i]);
            count++;
        }
    }
    if (count < 1) return;
    Notify(AppId::RealEstate, "Банк выкупил недвижимость",
           Format("Теперь можно владеть не больше чем {0} квартирами и {1} домами. Выкуплено объектов: {2}, "
                  "на счёт {3} — по цене покупки.",
                  {std::to_string(MaxFlats), std::to_string(MaxHouses), std::to_string(count),
                   Fmt::Rub(total)}));
    saveSoon = true;
}

}  // namespace Game
