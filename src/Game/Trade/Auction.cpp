/*
 * Checks bids and buyouts against garage space and spendable money, and settles a lot that was
 * won. Bid marks the player as leader in the local lot at once, then passes the bid on through
 * Hooks::Bid; BuyNow leaves the lot as it is and only passes the wish on. The price is paid in
 * WinLot, which also adds the car and closes the lot. Leads decides which lots hold a garage place
 * and money, for PlaceError, ReservedSlots and WinTakes alike.
 */
#include "Game/Trade/Auction.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Lots.h"

namespace Game {
namespace {

constexpr int32_t CarLots = 0;  // the kind of auction

bool Leads(const Lot& lot) { return !lot.finished && lot.playerLeads; }

// Every other lot that he may win needs its place, too. The lesson's first car finds one beside a gift.
Refusal PlaceError(const Lot& lot) {
    // The lot's own place is taken off, or a lot he leads would count against itself. Leading two
    // lots with two slots free, he may still buy out one of them (1 < 2), but a third lot is
    // refused (2 < 2 fails).
    const int32_t others = ReservedSlots() - (Leads(lot) ? 1 : 0);
    if (lot.tutor && S->statBought < 1 && others < 1) return {};
    return others < FreeSlots() ? "" : "Нет свободного места в гараже";
}

std::shared_ptr<Car> WonCar(const Lot& lot) {
    auto car = NewCar(lot.model, lot.year, lot.color, lot.mileage, lot.cond);
    car->paid = lot.current;
    car->defects = GenDefects(lot.cond);
    car->region = lot.region >= 0 ? lot.region : S->region;
    car->src = Car::FromGame;
    car->pts = lot.pts;
    return car;
}

void LoseLot(Lot& lot) {
    lot.playerWon = false;
    lot.result = "Не хватило денег на оплату — лот ушёл следующему участнику. Рейтинг снижен.";
    ChangeScore(-10);
    Notify(AppId::Auction, "Лот потерян", lot.result);
    MarkChanged();
}

}  // namespace

int32_t OpenLots() {
    return static_cast<int32_t>(std::ranges::count_if(S->lots, [](auto& lot) { return !lot->finished; }));
}

// The first bid may equal the start price; later ones must add a step.
int64_t MinBid(const Lot& lot) { return lot.bids > 0 ? lot.current + lot.step : lot.startPrice; }

int64_t MaxBid(const Lot& lot) {
    return BuyNowAvailable(lot) ? std::min(Spendable(), lot.buyNow - 1) : Spendable();
}

int32_t ReservedSlots() {
    return static_cast<int32_t>(std::ranges::count_if(S->lots, [](auto& lot) { return Leads(*lot); }));
}

// Of cars and containers
static int64_t LedElsewhere(int32_t lot) {
    int64_t sum = 0;
    for (auto& other : S->lots)
        if (Leads(*other) && other->id != lot) sum += other->current;
    // A container counts while its auction runs and he leads it. The given id is left out of both
    // lists.
    for (auto& box : S->boxes)
        if (!box->won && box->ends > Now() && box->leader == "Вы" && box->id != lot) sum += box->current;
    return sum;
}

std::string WinTakes(int32_t lot, int64_t price) {
    const int64_t others = LedElsewhere(lot), all = others + price;
    // With nothing else led, or too little money for this price alone, the other bids don't
    // matter. Otherwise, with 1 000 000 spendable, 600 000 led elsewhere and a price of 500 000,
    // the sum of 1 100 000 gives the warning below.
    if (others < 1 || Spendable() < price) return BesidesAccount(price);
    const auto together = " Вместе с другими вашими ставками — " + Fmt::Rub(all);
    if (Spendable() < all) return together + ": столько у вас нет.";
    const auto besides = BesidesAccount(all);
    return besides.empty() ? "" : together + "." + besides;
}

Refusal CanBid(const Lot& lot, int64_t amount) {
    if (lot.finished || !Has(S->lots, lot)) return "Торги завершены";
    if (auto why = PlaceError(lot); !why.empty()) return why;
    if (Spendable() < amount) return "Недостаточно средств: доступно " + Fmt::Rub(Spendable());
    return {};
}

Refusal Bid(Lot& lot, int64_t amount) {
    if (auto why = CanBid(lot, amount); !why.empty()) return why;
    if (amount < MinBid(lot)) return "Ставка должна быть не меньше " + Fmt::Rub(MinBid(lot));
    if (lot.playerLeads) return "Ваша ставка уже лидирует";
    if (BuyNowAvailable(lot) && amount >= lot.buyNow)
        return "Это не дешевле выкупа: машину можно забрать сразу за " + Fmt::Rub(lot.buyNow);
    // Asked last and before the first change, so that a refusal leaves the lot untouched.
    if (auto why = Hooks::NeedOnline(); !why.empty()) return why;

    lot.leader = "Вы";
    lot.current = amount;
    lot.playerLeads = true;
    lot.bids++;
    lot.history.insert(lot.history.begin(),
                       std::make_shared<BidRec>(BidRec{ShortName(), amount, Now(), true}));
    Hooks::Bid(lot.id, CarLots, amount);
    MarkChanged();
    return {};
}

bool BuyNowAvailable(const Lot& lot) {
    // The buyout ends once the bids reach three quarters of it: at 750 000 for a buyNow of 1 000
    // 000.
    return !lot.finished && 0.75 * static_cast<double>(lot.buyNow) > static_cast<double>(lot.current);
}

Refusal BuyNow(const Lot& lot) {
    if (!BuyNowAvailable(lot) || !Has(S->lots, lot)) return "Выкуп уже недоступен";
    if (auto why = PlaceError(lot); !why.empty()) return why;
    if (Spendable() < lot.buyNow) return "Недостаточно средств";
    if (auto why = Hooks::NeedOnline(); !why.empty()) return why;
    Hooks::BuyNow(lot.id, CarLots);
    return {};
}

void WinLot(Lot& lot, bool needPay) {
    // Set before the payment, so that a lot whose payment fails is finished too and no longer
    // reserves a place.
    lot.finished = true;
    lot.finishedAt = Now();
    const auto& name = Data::At(Data::Cars(), lot.model).name;
    if (needPay && !Pay(lot.current, "Аукцион: " + name)) return LoseLot(lot);

    auto car = WonCar(lot);
    S->cars.push_back(car);
    S->statBought++;
    Hooks::Stat("buy", 1);
    lot.playerWon = true;
    const auto condition = Data::CondState(lot.cond);
    lot.result = Engine::Strings::Format("Вы выиграли! Реальное состояние: {0} ({1}%)",
                                         {condition, Engine::Strings::Fixed(lot.cond, 0)});
    AddXp(15);
    Notify(AppId::Auction, "Победа на аукционе!",
           CarName(*car) + " за " + Fmt::Rub(lot.current) + ". Состояние: " + condition);
    MarkChanged();
}

}  // namespace Game
