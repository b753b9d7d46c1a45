// Trips: tractor units carry freight between cities. The exchange has at least six contracts on its board,
// which change every few minutes; a trip pays once, when it arrives. What is on the road: OnTrip (Lines.h).
#pragma once
#include "Game/Model.h"

namespace Game {

void RefreshContracts(double now, int32_t wanted = 0);  // the board, with at least so many

int64_t ContractPayFor(const Contract& contract, int64_t tractorPrice);  // a dearer one earns more
int64_t ContractPay(const Car& car, const Contract& contract);
float TripMinutes(float km);

Refusal StartContract(Car& car, const Contract& contract);
Refusal RecallTrip(Car& car);  // unpaid; the dispatcher leaves the vehicle alone from now on
void RecallTrips();            // unpaid: there is no company any more

void FinishTrip(Car& car);
void TellTrips(double now);  // of all that arrived lately, in one note

}  // namespace Game
