#include "Game/Trade/Import.h"

#include "Game/Time/GameClock.h"

namespace Import {

bool Fresh(const Car& car) {
    constexpr double days = 3 * 86400;
    return car.importedAt > 0 && Game::Now() - car.importedAt < days;
}

}  // namespace Import
