// TaxiLicense: what a car needs to carry passengers: a licence of the class that its value puts it in, and
// the colour which that class prescribes. The licence stays with the car.
#pragma once
#include "Game/Model.h"

namespace Game {

int32_t TaxiClassOf(const Car& car);  // 0 to 4 by its value; names: TaxiClasses (RuleTables.h)
bool TaxiColorFits(int32_t taxiClass, int32_t color);
bool TaxiColorOk(const Car& car);
std::string TaxiColorNeed(int32_t taxiClass);  // "жёлтой"

int64_t TaxiLicensePrice(const Car& car);  // 0 for a VIP player
Refusal TaxiLicenseCheck(const Car& car);
Refusal BuyTaxiLicense(Car& car);

inline constexpr int32_t TaxiWhite = 0, TaxiBlack = 1;  // the other colours of taxis; see Yellow
int64_t TaxiWrapPrice(const Car& car);
Refusal TaxiWrap(Car& car, int32_t color);

void TaxiLicenses164();  // cars that were on the line before there were licences

}  // namespace Game
