// Import: cars bought abroad.
#pragma once
#include "Game/Records.h"

namespace Import {

bool Fresh(const Car& car);  // for three days after its arrival buyers pay more for it

}  // namespace Import
