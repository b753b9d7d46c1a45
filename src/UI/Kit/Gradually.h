// Gradually: a long list whose first rows are there at once; the others follow, one with each frame, below what the
// player sees. So an app opens without a jerk, however much there is in it.
//
//     Gradually(ui, shown, [cars](Ui& list, int i) { CarCard(list, cars[i]); });
#pragma once
#include <functional>

#include "UI/Ui.h"

void Gradually(Ui& list, int count, std::function<void(Ui&, int)> row);  // at the end of the list
