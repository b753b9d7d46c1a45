// Income: everything that the player's businesses earn goes through BizEarn: cars let and sent into the taxi
// park, rides, buses and lorries. It adds the boosts, books the revenue, withholds the tax of the company's form
// and what its shareholders are due. Rent of real estate and money from sales go straight to Earn.
#pragma once
#include "Game/Model.h"

namespace Game {

enum class Revenue { Rent, Taxi, Logistics };

// Pays the player; returns what reached him. The title is the ledger's, the tax is added to it.
int64_t BizEarn(int64_t gross, const std::string& title, Revenue stream);

// What the company's standing in a region does to every price there: 0.65 to 1.55, less while a rival dumps.
float RegionMult(int32_t region);

int64_t BizValue();          // what the company is worth
int64_t DailyCosts();        // contributions and offices, each game day
int64_t DividendsDue();      // leave the account within a minute; what it doesn't hold is dropped
bool Earns(const Car& car);  // let, in the taxi park or on a line: it makes the company known in its region

// Steps of time
void TickBiz(double now);  // every 10 s: influence, advertising, rivals, contracts, events
void BizDay();             // takes DailyCosts
void TickBizRate();        // S->bizRate: the income of an hour, smoothed

// So long he has to play without a break until that rate is measured.
inline constexpr int32_t MinutesOfRate = 11;

void BizEvent();  // something happens on one of the company's markets (MarketEvents.cpp)

}  // namespace Game
