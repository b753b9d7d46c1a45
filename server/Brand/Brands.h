// Brands: players design cars, build them in their factories and sell them. Own designs go to the showroom's
// customers; models of the showroom that a brand resells are bought by players too.
//
// A design has one key, which only this server writes. What it says stands for good, also when its brand has
// been sold: cars are out there.
#pragma once
#include "Game/Cars/CarDesign.h"
#include "Net/Wire/WireBrand.h"
#include "server/Players/Players.h"

namespace Server {

// Whether a car may carry this key: it is the one that its model was given.
bool IsDesign(Call& call, const std::string& key);
void DropBrandLogo(Call& call, int64_t brand);

// Inside of this folder ------------------------------------------------------------------------------------

using CustomCars::HurryPause, CustomCars::HurriedBy;

struct Brand {
    int64_t id = 0, owner = 0;
    std::string name;
    int64_t boostAt = 0, rushAt = 0;
};
Brand OwnBrand(Call& call);                                       // throws Refuse when there is none
NBModel OwnModel(Call& call, const Brand& brand, int64_t model);  // the same
void ShowOwn(Call& call, NBrandsRes& reply);
std::vector<NBModel> ModelsOf(Call& call, int64_t brand);
void AddResold(Call& call, const Brand& brand, int32_t row);  // a model of the showroom joins the lineup

int32_t Capacity(Call& call, int64_t brand);  // cars an hour
void FinishBatches(Call& call);               // that are due, of all brands
void MendBrandTimes(Call& call);              // after a clock that was ahead

// `count` cars of it are sold at its price; its owner gets the sum without the tax on his profit.
int64_t Sell(Call& call, const Brand& brand, const NBModel& model, int32_t count);
struct Rush {
    int32_t sold = 0;
    int64_t earned = 0;
};
Rush Hurry(Call& call, const Brand& brand);  // the customers of the next minutes come at once
void ServeCustomers(Call& call);

void AddBrandRoutes(Routes& routes);
void AddModelRoutes(Routes& routes);
void AddFactoryRoutes(Routes& routes);
void CloseBrand(Call& call, int64_t owner);  // the records stay if it has built or sold a car

}  // namespace Server
