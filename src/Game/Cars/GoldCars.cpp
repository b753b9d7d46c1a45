/*
 * Gives away gold editions and turns older gold cars into them. Both ways find the gold model by
 * name, through GoldModel, and both end in the gold paint. GrantGold builds a new car and puts it
 * into the garage, GoldUpgrade changes a car in place and leaves it to the caller to mark the
 * change.
 */
#include "Game/Cars/GoldCars.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr std::string_view Suffix = " Gold Edition";
constexpr int32_t GoldPaint = 8;

}  // namespace

int32_t GoldModel(const GoldCar& offer) { return ModelByName(offer.model + std::string(Suffix)); }

void GrantGold(const GoldCar& offer) {
    const int32_t index = GoldModel(offer);
    const auto& model = Data::Cars()[static_cast<size_t>(index)];
    // The offer's year is held within the years in which the model was built.
    auto car = NewFactoryCar(index, std::clamp(offer.year, model.y0, model.y1), GoldPaint);
    car->stage = 2;
    car->kit = true;
    car->gold = true;
    car->defects = "Gold Edition: эксклюзивная комплектация";
    car->registered = true;
    car->plateReg = Pick(Reg().codes);
    car->plateNum = Plates::Gold(R, car->plateReg);
    car->osagoUntil = Now() + DaysToSec(60);
    car->src = Car::GoldEdition;
    S->cars.push_back(car);
    AddXp(50);
    Notify(AppId::Showroom, "Gold Edition в гараже",
           CarName(*car) + " с номером " + Plates::Pretty(car->plateNum, car->plateReg) +
               ". Учёт и ОСАГО уже оформлены.");
    MarkChanged();
}

bool GoldUpgrade(Car& car) {
    if (!car.gold || !Data::Has(Data::Cars(), car.model)) return false;
    const auto& plain = M(car).name;
    auto offer = std::ranges::find(GoldCars(), plain, &GoldCar::model);
    // A name that already has the suffix ends it here, so a second call changes nothing.
    if (plain.ends_with(Suffix) || offer == GoldCars().end()) return false;
    const int32_t model = GoldModel(*offer);
    if (model < 1) return false;
    car.model = model;
    car.year = Data::Cars()[model].y1;
    car.color = GoldPaint;
    // With its old key left in place, CustomCars::Fix could set the car back to the designed
    // model.
    car.cm.clear();
    return true;
}

}  // namespace Game
