/*
 * Swaps a gold car's plain model for its gold edition, which is looked up by the offer's model
 * name with a fixed suffix.
 */
#include "Game/GoldCars.h"

#include <algorithm>

#include "Game/Data.h"
#include "Game/Life.h"

namespace Game {
namespace {

constexpr std::string_view Suffix = " Gold Edition";
constexpr int32_t GoldPaint = 8;

}  // namespace

int32_t GoldModel(const GoldCar& offer) { return ModelByName(offer.model + std::string(Suffix)); }

bool GoldUpgrade(Car& car) {
    if (!car.gold || !Data::Has(Data::Cars(), car.model)) return false;
    const auto& plain = M(car).name;
    auto offer = std::ranges::find(GoldCars(), plain, &GoldCar::model);
    if (plain.ends_with(Suffix) || offer == GoldCars().end()) return false;
    const int32_t model = GoldModel(*offer);
    if (model < 1) return false;
    // All checks precede this first write, so a refused car stays unchanged; the year is then read
    // from the new model.
    car.model = model;
    car.year = Data::Cars()[model].y1;
    car.color = GoldPaint;
    car.cm.clear();
    return true;
}

}  // namespace Game
