/*
 * Makes a new car out of the one a seller's phone described, copying only what passes to the buyer
 * and holding the values within bounds. The description is repaired first, then the plain fields
 * are copied, and helpers add the plate, the tuning, the past jobs and the costs. They all read
 * from `told` and write to `car`.
 */
#include "Net/Sync/SoldCar.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Cars/Workshop.h"
#include "Game/Model.h"
#include "Game/Plates/CustomPlates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Trade/Buyout.h"
#include "Game/Transport/Fuel.h"
#include "Net/Sync/Inbox.h"

namespace NetGame {
namespace {

void TakePlate(Car& car, const Car& told, double now) {
    car.keepPlate = told.keepPlate;
    car.plateNum = Plates::NormNum(told.plateNum);  // as the registry writes it
    car.plateReg = Engine::Strings::Trim(told.plateReg);
    // The claim of registration holds only with a valid plate, so both parts of the plate must be
    // set before this.
    car.registered = told.registered && Plates::IsPlate(car.plateNum, car.plateReg);
    // The latest moment allowed: the binding period, turned from hours into seconds, counted from
    // now.
    const auto longest = static_cast<int64_t>(now) + Game::PlateBindHours * 3600;
    car.plateFresh = std::clamp<int64_t>(told.plateFresh, 0, longest);
}

void TakeTuning(Car& car, const Car& told) {
    car.stage = told.stage, car.kit = told.kit;
    car.mods = told.mods, car.modsValue = told.modsValue;
    car.tEng = told.tEng, car.tTurbo = told.tTurbo, car.tTrans = told.tTrans;
    car.tSusp = told.tSusp, car.tTires = told.tTires, car.tLight = told.tLight;
}

// A job that seems to lie ahead could never be done again.
void TakeJobs(Car& car, const Car& told, double now) {
    // The three lists run in parallel, so the shortest sets how many complete jobs there are.
    const size_t all = std::min({told.opIds.size(), told.opKm.size(), told.opAt.size()});
    // Keeps the latest jobs: with 10 jobs and room for 4, it goes from 6 to 9. The inner min keeps
    // the unsigned subtraction from going below zero.
    for (size_t i = all - std::min(all, Game::MostJobsKept); i < all; i++) {
        car.opIds.push_back(told.opIds[i]);
        car.opKm.push_back(std::clamp(told.opKm[i], 0, Game::RealKm(told)));
        car.opAt.push_back(std::clamp(told.opAt[i], 0.0, now));
    }
}

// What the state's buyout goes by
void TakeCost(Car& car, const Car& told) {
    car.newCost = Game::CostOfNewSold(told);
    car.fairCost = Game::CostOfHeavySold(told);
    car.invested = told.invested;
}

}  // namespace

Car AsSold(Car told, double now) {
    // Must come before any copying, since everything below reads the repaired values. `told` is a
    // copy, so the caller's car stays as it was.
    CustomCars::Fix(told);
    MakeSound(told);
    // Starts from an empty car: a field not copied below keeps its default and does not pass to
    // the buyer. A new field that should travel has to be added here.
    Car car;
    car.id = told.id, car.sn = told.sn, car.boughtAt = told.boughtAt, car.region = told.region;
    car.model = told.model, car.cm = told.cm, car.color = told.color;
    // Cars of a coming model year are allowed: if this year were 2024 and the model's y1 2026,
    // anything up to 2026 would stand.
    car.year = std::min(told.year, std::max(Data::ThisYear, Game::M(told).y1));
    car.mileage = told.mileage, car.realMileage = told.realMileage, car.odoCut = told.odoCut;
    car.pts = told.pts, car.gold = told.gold, car.dealer = told.dealer;
    car.cond = told.cond, car.defects = told.defects;
    if (!car.gold && car.defects.starts_with("Gold Edition")) car.defects.clear();  // by this phones know one
    Game::DropStolenRemark(car);  // no such car can be sold, but older games leave the remark on legal ones
    car.importedAt = std::clamp(told.importedAt, 0.0, now);
    car.fuel = std::min(told.fuel, Game::Tank(told));
    car.fuelGrade = std::clamp(told.fuelGrade, 0, static_cast<int32_t>(Game::Grades().size()) - 1);
    car.taxiLic = told.taxiLic;
    car.taxiLicClass = std::clamp(told.taxiLicClass, 0, static_cast<int32_t>(Game::TaxiClasses().size()) - 1);
    car.taxiLicAt = std::clamp(told.taxiLicAt, 0.0, now);
    TakePlate(car, told, now);
    TakeTuning(car, told);
    TakeJobs(car, told, now);
    TakeCost(car, told);
    return car;
}

}  // namespace NetGame
