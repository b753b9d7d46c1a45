// PerfUi: how a car drives, shown and improved. Apps push TuningPage for one of the player's cars.
#pragma once
#include <string>

#include "Game/Records.h"
#include "UI/Ui.h"

namespace PerfUi {

void Card(Ui& ui, const Car& car);       // its figures against those of the car as built
void TuningPage(Ui& ui, int32_t carId);  // six systems and their levels
void Workshop(Ui& ui);                   // the equipment that each system needs

}  // namespace PerfUi
