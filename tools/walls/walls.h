// The wallpapers that are pictures, painted once when the game is built.
#pragma once
#include "Core/Painter.h"

Painter PaintEvening(int32_t w, int32_t h);  // a coupé before the last light over a city
Painter PaintWaves(int32_t w, int32_t h);    // hills of silk, one behind the other
