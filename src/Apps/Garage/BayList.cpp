/*
 * Builds the garage's list of ordinary cars and narrows, searches and orders it for the page.
 * Ordinary() gives out the bay numbers before anything is filtered or sorted, so a number stays
 * with its car when the list is later cut or reordered. Passes() and Matches() judge a single car
 * and leave the erasing to the caller.
 */
#include "Apps/Garage/BayList.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Selling.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Bays {

BayList Ordinary() {
    BayList bays;
    // Cars of other kinds take no number: ordinary, truck, ordinary gives bays 1 and 2.
    for (auto& car : Game::S->cars)
        if (Game::M(*car).kind == CarModel::Ordinary)
            bays.push_back({car, static_cast<int32_t>(bays.size()) + 1});
    return bays;
}

bool Passes(const Car& car, int32_t filter) {
    const bool idle = car.state == CarState::Idle;
    switch (filter) {
        case Free:
            // A collection car is not free even when idle, while a busy one passes both AtWork and
            // Collection.
            return idle && !car.coll;
        case AtWork:
            return !idle;
        case Collection:
            return car.coll;
        default:
            return true;
    }
}

bool Matches(const Car& car, const SearchFor& wanted) {
    return wanted.In(Game::CarName(car)) ||
           (car.registered && wanted.InNumber(car.plateNum + car.plateReg)) ||
           wanted.InNumber(Widgets::Vin(car));
}

void SortBy(BayList& bays, int32_t sort) {
    auto key = [sort](const Car& car) -> double {
        switch (sort) {
            case Dearest:
                // The sort ascends, so the minus puts the dearest first: 900 and 500 become -900
                // and -500.
                return -static_cast<double>(Game::Brings(car));
            case Cheapest:
                return static_cast<double>(Game::Brings(car));
            case ByCondition:
                return -car.cond;
            case Newest:
                return -car.boughtAt;
            default:
                return 0;
        }
    };
    std::vector<std::pair<double, Bay>> keyed;
    // The key is computed once per car, and before the bay is moved from.
    for (auto& bay : bays) keyed.emplace_back(key(*bay.car), std::move(bay));
    std::ranges::stable_sort(keyed, {}, [](auto& entry) { return entry.first; });
    std::ranges::transform(keyed, bays.begin(), [](auto& entry) { return std::move(entry.second); });
}

}  // namespace Bays
