// BayViews: one bay as a row of the list or as a tile with a photo.
#pragma once
#include "Apps/Garage/BayList.h"
#include "UI/Ui.h"

namespace BayViews {

// `page` is the page whose stack receives the car's page.
void Row(ListUi& list, const Bay& bay, const Ui& page);
void Tile(Ui grid, const Bay& bay, const Ui& page);
void Free(Ui grid, int32_t n);  // a place without a car; leads to the auction

}  // namespace BayViews
