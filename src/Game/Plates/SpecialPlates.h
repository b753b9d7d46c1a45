// SpecialPlates: plates in another colour. Letters, digits and region stay; the colour belongs to that one
// plate and is gone when the car gets another. Blue and black are for those who serve, yellow for owners of a
// taxi park.
#pragma once
#include "Game/Model.h"

namespace Game {

inline constexpr int64_t YellowFee = 25000;
inline constexpr int32_t YellowMax = 5;
enum PlateKind : int32_t { PlainPlate, PolicePlate, ArmyPlate, SecurityPlate, TaxiPlate };

const std::string& PlateKindName(int32_t kind);
bool SvcKind(int32_t kind);           // of a service
std::shared_ptr<Car> CarOfService();  // the one with such a plate, if any
bool AnyTaxiPark();
int32_t YellowPlates();
bool YellowGoesWith(const std::shared_ptr<Prop>& sold);  // the only taxi park, and there are such plates

void SetPlateKind(Car& car, int32_t kind);  // to the plate it has now
Refusal BuyYellow(Car& car);

void FixSpecial(int32_t entitled);  // takes away the colours of services that he is not in any more
void FixYellow();                   // and those of a taxi park that is sold
void YellowTick(double now);

}  // namespace Game
