// The taxi park: cars that others drive for the player.
#pragma once
#include "Game/Model.h"

namespace Game {

void StopTaxi(Car& car, const std::string& reason = {});  // a reason that isn't the player's own is told

}  // namespace Game
