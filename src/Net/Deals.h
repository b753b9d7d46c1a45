// Deals: cars that go from player to player. A car that is offered leaves the garage and is held as
// GameState::netHeld; the server decides, and what comes of it arrives in the inbox: the money for the
// seller, the car for the buyer.
//
// An offer must reach the server once, and until it has answered nobody knows whose the car is: it stays
// blocked, over a restart too. What the server says of the player's own deals settles it in the end.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "Game/CarState.h"
#include "Net/WireMarket.h"

namespace NetGame {

using Done = std::function<void(const std::string& refusal)>;  // "" = done

// On the players' marketplace
Game::Refusal ListOnline(const Car& car, int64_t price, const std::string& desc, Done done = {});
void Unlist(int64_t listing, Done done = {});
void BuyNow(const NListing& listing, int64_t price, Done done = {});
void PayOffer(const NOffer& offer, const std::string& title, int32_t model, Done done = {});

// Cars held for a deal: a listing, a lot of the live auction or a notary's contract. They share their ids.
std::shared_ptr<NetHeld> HeldFor(int64_t deal);
void HoldCar(int32_t carId, int64_t deal, const std::string& title, int64_t price);
std::shared_ptr<NetHeld> EndHeld(int64_t deal);  // the car is another player's now; null when none was held
void ReturnHeld(int64_t deal);
void Withdrawn(int64_t deal, const NRes& reply);  // the answer to the player's wish to end it
void AskReturnHeld(int64_t deal);                 // if the server agrees; the player is told

// Offering a car in any of these ways
Game::Refusal Selling(int32_t carId);  // why it cannot be offered now
bool KeptPlateNoRoom(const Car& car);  // the seller keeps its plate, but his reserve is full

// One of the player's own deals, as the server tells of it
struct OwnDeal {
    int64_t id = 0, price = 0;
    std::string title;
    int32_t color = 0, mileage = 0, pts = 0;
    float cond = 0;
    bool open = true;
};
void LoadDeals();                                  // somebody wants to know how they stand
void LookAtDeals();                                // does so, when that has not been answered yet
void SeeDeals(const std::vector<OwnDeal>& deals);  // for every reply that lists some

std::string OfferKey(int32_t carId);
void OfferAnswered(int32_t carId, const NRes& reply, const std::optional<OwnDeal>& deal);

// Sends the offer. `read` finds in the reply which deal it has become.
template <class Res, class Body>
void Offer(const Car& car, const std::string& path, const Body& request, int64_t fee,
           const std::string& refundTitle, std::function<std::optional<OwnDeal>(const Res&)> read,
           Done done) {
    Game::SetOffered(car.id, true);
    auto answered = [id = car.id, read, done, same = Game::SameRecord()](Net::Reply<Res> reply) {
        if (same) OfferAnswered(id, *reply, reply->ok ? read(*reply) : std::nullopt);
        if (done) done(reply->error);
    };
    Net::PostPaid<Res>(path, request, fee, refundTitle, Net::Callback<Res>(answered), OfferKey(car.id));
}

void InstallDeals();

}  // namespace NetGame
