// CityPicture: a city plan as it is seen on a map at night: streets, houses, the river with its bridges,
// parks and the industrial zone. Any thread.
#pragma once
#include "Core/Painter.h"

namespace MapView {

void PaintCity(Painter& p, int32_t variant);  // over the whole canvas

}  // namespace MapView
