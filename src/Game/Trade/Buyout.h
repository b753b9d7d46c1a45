// Buyout: ways to be rid of a car at once: the state buys it for a share of its value, or it is taken apart
// for cash that is better not shown to the bank.
#pragma once
#include "Game/Model.h"

namespace Game {

float BuyoutNow();                // the state's share of the value
std::string BuyoutPct();          // "75%"
bool FromDealer(const Car& car);  // new from a players' dealer: worth less to the state
bool CostCapped(const Car& car);  // it has cost too little to bring the full share

int64_t HeavyCost(const Car& car);  // what it has cost its owner, as far as the state believes that
// What the next owner's state is told of that: the least that cars cost anywhere, or more. 0: it limits nothing.
int64_t CostOfNewSold(const Car& car);    // of one that was new from the showroom, without what was invested
int64_t CostOfHeavySold(const Car& car);  // of a commercial vehicle, the same

int64_t DumpPrice(const Car& car);
Refusal DumpCheck(const Car& car);
Refusal Dump(const Car& car, bool keepPlate);

int64_t ChopPrice(const Car& car);
inline constexpr auto ChopDrawbacks = " Деньги грязные, розыск вырастет.";  // told before
Refusal Chop(const Car& car);

}  // namespace Game
