// Workshop: work on the player's cars, with his own tools in the garage or at the service station.
// A job keeps the car busy for a while; the tick ends it.
#pragma once
#include <optional>

#include "Game/Model.h"

struct WorkOp;
struct StoService;

namespace Game {

// In the own garage: rows of Data::Ops
int64_t OpCost(const Car& car, const WorkOp& op);  // of the parts
struct OpRecord {
    int32_t km = 0;  // true mileage
    double time = 0;
};
std::optional<OpRecord> OpLast(const Car& car, const WorkOp& op);
Refusal OpRepeat(const Car& car, const WorkOp& op);  // why it is too early to do it again
Refusal OpCheck(const Car& car, const WorkOp& op);
Refusal StartOp(Car& car, const WorkOp& op);

// At the service station, which needs no tools: rows of Data::Sto
float StoPoints(const Car& car, const StoService& service);  // condition that it would add
int64_t StoCost(const Car& car, const StoService& service);
double StoSeconds(const Car& car, const StoService& service);
Refusal StartSto(Car& car, const StoService& service);
bool SkipSto(Car& car, double seconds);  // false: its repair is over

void FinishWork(Car& car);                  // of either kind
inline constexpr size_t MostJobsKept = 40;  // in a car's three lists of them
std::string DefectsAfter(const Car& car);   // what a repaired car still has to complain about
int32_t RealKm(const Car& car);             // whatever the odometer says

}  // namespace Game
