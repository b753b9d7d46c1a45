// LuxBack: the ground of metal-skinned screens: a dark gradient, two large glows that breathe slowly, a faint
// pattern and a shade towards the bottom. The patterns may also lie on other things. All of it is decoration:
// no layout sees it, no touch meets it.
#pragma once
#include <string_view>

#include "UI/U.h"

namespace Lux {

enum class Pattern { None, Grid, Lines, Ribs, Guilloche, Checker, Diagonal };

void Back(ObjectArg bg, std::string_view top, std::string_view bottom, Color glow, Color glow2,
          Pattern pattern = Pattern::None, Color patternColor = Engine::White.WithAlpha(0.018f));

void Grid(ObjectArg p, float step, Color c);
void Lines(ObjectArg p, float step, Color c);                        // across
void Ribs(ObjectArg p, float step, Color c);                         // upright, every other one thicker
void Checker(ObjectArg p, float y, int count, float cell, Color c);  // two rows that fade to both ends

}  // namespace Lux
