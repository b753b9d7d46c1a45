// Selling: how a car leaves for money, and the market of generated buyers. A listed car is viewed; buyers who
// like its price make offers and talk (BuyerChat.h). No screen lists a car there: players sell to each other.
#pragma once
#include "Game/Model.h"

namespace Game {

// Removes the car and brings the money; returns what reached the player. `how` names the way in the ledger:
// "Госвыкуп".
int64_t SellCar(const Car& car, int64_t price, bool keepPlate, const std::string& how);

int64_t XpOfSale(int64_t profit);  // to the state, or to the market's buyers
// What it would bring now: for some cars nobody pays their value, while for one just imported, and where he has a
// showroom, buyers pay more. A page that tells what a repair or a carrier adds asks once more for a copy as it will be
// then, with what that has cost among the car's `invested`.
int64_t Brings(const Car& car);

inline constexpr int32_t UsualListings = 3, VipListings = 5;  // on the players' marketplace at once
int32_t ListingLimit();                                       // of this player
Refusal ListCar(Car& car, int64_t ask);
void Unlist(Car& car);

void TickMarket(Car& car, double now);
std::shared_ptr<SaleOffer> NewBuyer(const Car& car, int64_t price, int64_t value, double now);
int64_t Haggle(SaleOffer& offer, const Car& car);  // halfway to the asking price; -1: the buyer leaves

}  // namespace Game
