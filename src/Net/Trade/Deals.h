// Deals: cars that go from player to player. A car that is offered leaves the garage and is held as
// GameState::netHeld; the server decides, and what comes of it arrives in the inbox: the money for the
// seller, the car for the buyer.
//
// An offer must reach the server once, and until it has answered nobody knows whose the car is: it stays
// blocked, over a restart too, and the answer is asked for until it comes.
#pragma once
#include <functional>
#include <string>

#include "Game/Cars/CarState.h"
#include "Net/Wire/WireMarket.h"

struct NWarRes;

namespace NetGame {

using Done = std::function<void(const std::string& refusal)>;  // "" = done

// On the players' marketplace (Deals.cpp)
Game::Refusal ListOnline(const Car& car, int64_t price, const std::string& desc, Done done = {});
void Unlist(int64_t listing, Done done = {});
void BuyNow(const NListing& listing, int64_t price, Done done = {});
void PayOffer(const NOffer& offer, const std::string& title, int32_t model, Done done = {});

// Offering a car in any way (Offers.cpp)
Game::Refusal Selling(int32_t carId);  // why it cannot be offered now
bool KeptPlateNoRoom(const Car& car);  // the seller keeps its plate, but his reserve is full
std::string ForBuyer(const Car& car);  // the car in a request: a fresh plate can't be kept, and goes with it
// The fee has been taken by the caller, in the same step.
void Offer(const Car& car, const std::string& path, const std::string& request, int64_t fee,
           const std::string& refundTitle, Done done);
// Into a battle of clubs, from which it does not come back. The server knows the car already (Wallet::Sync).
void SendToBattle(const Car& car, Net::Callback<NWarRes> done);
void SettleOffers();  // asks again for answers that were lost
void ForgetAsked();   // those questions have ended without one

// Cars held for a deal: a listing, a lot of the live auction or a notary's contract. They share their ids.
std::shared_ptr<NetHeld> HeldFor(int64_t deal);
void HoldCar(int32_t carId, int64_t deal, const std::string& title, int64_t price);
std::shared_ptr<NetHeld> EndHeld(int64_t deal);  // the car is another player's now; null when none was held
void ReturnHeld(int64_t deal);
void AskReturnHeld(int64_t deal);                 // if the server agrees; the player is told
void Withdrawn(int64_t deal, const NRes& reply);  // the answer to the player's wish to end it

// The player's own deals, as the server knows them (OwnDeals.cpp). A record that came back from an older copy
// may still have a car that has been offered since.
struct OwnDeal {
    int64_t id = 0, price = 0;
    std::string title, end;  // end: the route that ends it
    std::string car;         // as JSON; "" when an older server does not tell, then it is known by the rest
    int32_t color = 0, mileage = 0, pts = 0;
    float cond = 0;
};
void LoadDeals();                                 // somebody wants to know how they stand
void LookAtDeals();                               // does so, when that has not been answered yet
void SeeDeals(const std::vector<OwnDeal>& open);  // for every reply that lists the open ones

void InstallDeals();

}  // namespace NetGame
