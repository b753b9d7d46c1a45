// Moves of a random life: a fleet is bought and sold, sent to work and called back.
#include "Game/Company/Forms.h"
#include "Game/Tables/Data.h"
#include "Game/Transport/Depots.h"
#include "Game/Transport/Dispatch.h"
#include "Game/Transport/HeavyMarket.h"
#include "Game/Transport/Lines.h"
#include "Game/Transport/Trips.h"
#include "random_life.h"

using namespace Game;

namespace {

// The offer outlives the call, so a later move may try one that has been sold or has lapsed.
// Passenger models leave it unchanged, and before the first commercial model its year is zero and
// the move is refused.
Refusal BuyAVehicle() {
    static UsedOffer offer;  // of a sheet that may be out of date
    const int32_t model = R.Next(static_cast<int32_t>(Data::Cars().size()));
    if (Data::At(Data::Cars(), model).kind != CarModel::Ordinary)
        offer = R.Next(3) ? Pick(UsedOffers(model)) : NewHeavy(model);
    return offer.year > 0 ? BuyHeavy(offer) : "refused";
}

// Mostly one that could do it
std::shared_ptr<Car> Vehicle(int32_t kind) {
    // Works on a copy, since the filter would otherwise remove cars from the player. One time in
    // five it is left out, so that unfit vehicles are tried too.
    auto cars = S->cars;
    if (R.Next(5)) std::erase_if(cars, [=](auto& car) { return M(*car).kind != kind; });
    return Any(cars);
}

Refusal CallBack() {
    auto car = Vehicle(R.Next(2) ? CarModel::Bus : CarModel::CityTruck);
    // StopLine gives no refusal, so the conditions are checked here. Trips are left to the move
    // that recalls them.
    if (car->state != CarState::Line || OnTrip(*car)) return "refused";
    StopLine(*car);
    return {};
}

// An empty text means that the move was made. DispatchAll gives a count, which is turned into such
// an answer.
const Moves fleet({
    {"buy a depot", [] { return BuyDepot(R.Next(3)); }},
    {"sell a depot", [] { return SellDepot(R.Next(3)); }},
    {"buy a bus or a lorry", BuyAVehicle},
    {"send a bus", [] { return StartBus(*Vehicle(CarModel::Bus), R.Next(8)); }},
    {"send a lorry", [] { return StartCargo(*Vehicle(CarModel::CityTruck), R.Next(6)); }},
    {"send a tractor unit",
     [] { return StartContract(*Vehicle(CarModel::TruckTractor), *Any(S->contracts)); }},
    {"send all", [] { return DispatchAll(R.Next(2)) > 0 ? "" : "refused"; }},
    {"call a vehicle back", CallBack},
    {"recall a trip", [] { return RecallTrip(*Vehicle(CarModel::TruckTractor)); }},
    {"dispatch by hand or not", [] { return S->autoTrips = R.Next(2), ""; }},
});

}  // namespace
