// RealEstate: flats, houses, garages and premises. They are bought from listings, outright or by mortgage,
// let to tenants, and sold at a share of what they would cost today. What a property is worth and what it
// gives to the garage is in Life.h, its types in Data.h.
#pragma once
#include <string>
#include <vector>

#include "Game/Model.h"

struct PropType;

namespace Game {

// An offer. A region's offers stay the same for four game days; what was bought of them is gone.
struct Listing {
    int32_t id = 0;
    int32_t type = 0;  // row of Data::Props
    int32_t region = 0;
    int32_t floor = 0, floors = 0;
    int64_t price = 0;
    std::string address;
};
std::vector<Listing> Listings(int32_t region, int32_t category);  // the cheapest first

int64_t PropRent(int32_t type, int32_t region);        // a day; 0 = it earns nothing
std::string PropEffect(int32_t type, int32_t region);  // what it would give: "прописка · +1 место в гараже"
// In each city one showroom and one taxi park work. What is said of another one there, "" of all other property;
// `own`: which of the player's it is, 0 for an offer
std::string SecondOfItsKind(int32_t type, int32_t region, int32_t own = 0);

// Mortgages: for a down payment in percent and a term in game days, rows of MortDowns and MortTerms.
float MortRate(int32_t down, int32_t days);  // a game day
int32_t MortMinScore(int32_t down);          // the credit score that it takes
int64_t MortDown(int64_t price, int32_t down);
int64_t MortDaily(int64_t price, int32_t down, int32_t days);
Loan MortLoan(int64_t price, int32_t down, int32_t days);  // its figures

Refusal BuyProp(const Listing& listing, bool mortgage = false, int32_t down = 20, int32_t days = 60);

float PropSellShare();  // of today's price
int64_t PropSellPrice(const Prop& prop);
Refusal SellProp(const Prop& prop);

bool Home(const PropType& type);  // a flat or a house: it can be let, and the player may live there
bool Earns(const Prop& prop);     // rent, each day
void PropRentDay();

void LimitProps135();  // who had more homes than are allowed now sold the cheapest to the bank

}  // namespace Game
