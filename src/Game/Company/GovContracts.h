// Contracts of the state, for limited companies. Building: materials and wages first, the payment when the
// object is handed over. Supplies: the state buys buses and lorries above their value.
#pragma once
#include "Game/Model.h"

namespace Game {

enum GovKind : int32_t { GovBuilding, GovSupply };  // GovJob::kind

// What is on offer now. A batch that is due is made by looking: who never looks gets none.
List<GovJob> GovOffers();
Refusal TakeGov(const GovJob& offer);
void TickGov(double now);  // hands over what is built

Refusal BuySro();  // the builders' permit
Refusal HireBrigade();
int32_t BrigadesBusy();
int32_t BrigadesFree();

List<Car> SupplyCars(const GovJob& offer);  // vehicles that fit, the cheapest first
int64_t SupplyPay(const Car& car);          // for one of them, before the bonus
std::string Kinds3(int32_t vehicleKind);    // "автобусы"

}  // namespace Game
