/*
 * Puts cars up for the live auction, bids on lots and withdraws them. PutUp gathers every check
 * and passes the car to Offer, like any other offer. BidLive takes the money before it sends the
 * bid, as a paid operation with a refund title. WithdrawLot only asks the server; the car then
 * returns through the inbox.
 */
#include "Net/Trade/LiveLots.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Save/Save.h"
#include "Net/Sync/Inbox.h"

// A design's model number is found anew from its key through CustomCars; the number sent along is
// handed over as the second argument. Lots without a key keep theirs.
void NPLotsRes::Arrived() {
    auto fix = [](NPLot& l) {
        if (!l.cm.empty()) l.model = CustomCars::ModelFor(l.cm, l.model);
    };
    if (lot) fix(*lot);
    for (auto& l : lots) fix(l);
}

namespace NetGame {
namespace {

std::string RouteOf(int64_t lot, const std::string& action) {
    return "/api/pauction/" + std::to_string(lot) + "/" + action;
}

}  // namespace

// Gives the first reason against the car, or an empty text. PutUp asks again, since the car may
// have changed since it was chosen.
Game::Refusal LotCheck(const Car& car) {
    if (car.state != CarState::Idle) return "Занята: " + Game::StateName(car);
    if (Game::Pledged(car)) return "В залоге у банка";
    if (car.stolen) return "Машина в угоне";
    return car.pts == Car::Forged ? "Поддельный ПТС" : "";
}

// Not among the checks: what happens to its plate is chosen after the car.
static Game::Refusal PlateCheck(const Car& car) {
    return KeptPlateNoRoom(car) ? "Резерв номеров полон — освободите место или продайте с номерами" : "";
}

void PutUp(const Car& car, int64_t value, int32_t minutes, Done done) {
    // All four checks run while the list is built; the first that refuses, in this order, is
    // reported, and nothing is sent.
    for (auto& refusal : {Net::NeedOnline(), LotCheck(car), PlateCheck(car), Selling(car.id)})
        if (!refusal.empty()) return done(refusal);
    NPLotReq r;
    r.title = Game::CarName(car);
    r.car = ForBuyer(car);
    r.cm = car.cm;
    r.model = car.model;
    r.year = car.year;
    r.color = car.color;
    r.mileage = car.mileage;
    r.minutes = minutes;
    r.cond = car.cond;
    r.value = value;
    Offer(car, "/api/pauction", Engine::Json::Write(r), 0, "", std::move(done));
}

void BidLive(const NPLot& lot, int64_t amount, Done done) {
    if (auto refusal = Game::AccountRefuses(amount, "Не хватает денег"); !refusal.empty())
        return done(refusal);
    Game::Pay(amount, "Аукцион: ставка на " + lot.title);
    Net::PostPaid<NPLotsRes>(RouteOf(lot.id, "bid"), NPBidReq{amount}, amount, "Возврат: ставка не принята",
                             Net::Callback<NPLotsRes>([done](auto reply) {
                                 // An accepted bid is saved at once, so that the record on the
                                 // phone holds the payment.
                                 reply->ok ? Game::Save() : Game::MarkChanged();
                                 done(reply->error);
                             }));
}

void WithdrawLot(int64_t lot, Done done) {
    Net::Post<NPLotsRes>(RouteOf(lot, "cancel"), NEmpty(), [done](auto reply) {
        if (reply->ok) PollInbox();  // the car comes back from there
        done(reply->error);
    });
}

}  // namespace NetGame
