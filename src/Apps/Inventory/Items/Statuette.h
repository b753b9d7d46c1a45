// The award that everybody gets who came into the profession: a golden figure with a car above its head.
#pragma once
#include "Apps/Inventory/Items/SolidModel.h"

void BuildStatuette(SolidModel& m);  // its front looks towards -z

inline constexpr Engine::Vec3 PlaquePos{0, -0.768f, -0.584f};  // where the plinth carries its text
