// BrandCars: new cars from other players' brands. The server sells them, this phone makes them: also later,
// when the answer to a paid purchase was lost on the way.
#pragma once
#include <functional>
#include <string>

#include "Net/Wire/WireBrand.h"

namespace NetGame {

using Bought = std::function<void(const std::string& why)>;  // "" = the car is in the garage

// A model of the showroom that a brand resells, or a design of its own. Who asks has looked whether there is
// a place for it.
void BuyBrandCar(const NBrand& brand, const NBModel& model, int32_t color, Bought done);

void InstallBrandCars();

}  // namespace NetGame
