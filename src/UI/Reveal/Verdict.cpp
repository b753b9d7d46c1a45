/*
 * Compares a found car's value with what was paid and with what was expected, and turns the result
 * into a profit and a rank.
 */
#include "UI/Reveal/Verdict.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Tables/Data.h"

namespace BoxReveal {

// The class bonus comes before the thresholds: a ratio of 1.4 gives 2, but in the Premium class it
// becomes 1.65 and gives 3.
int32_t Rarity(double ratio, int32_t cls) {
    if (cls >= CarModel::Premium) ratio += 0.25;
    if (cls == CarModel::Business) ratio += 0.1;
    return ratio >= 1.6 ? 3 : ratio >= 1.25 ? 2 : ratio >= 0.95 ? 1 : 0;
}

Verdict Judge(const Found& found) {
    const CarModel& model = Data::At(Data::Cars(), found.car->model);
    Verdict verdict{.value = Game::Value(*found.car)};
    verdict.profit = verdict.value - found.paid;
    // An expectation below 1 counts as met exactly, which also avoids dividing by zero.
    const double ratio =
        found.expected < 1 ? 1 : static_cast<double>(verdict.value) / static_cast<double>(found.expected);
    // Exclusive models skip the ratio; rank 4 can't be reached without this.
    verdict.rarity = model.excl > 1 ? 4 : model.excl == 1 ? 3 : Rarity(ratio, model.cls);
    return verdict;
}

}  // namespace BoxReveal
