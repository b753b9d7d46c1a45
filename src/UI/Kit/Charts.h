// Charts: line charts and donuts as pictures, and labelled bars.
//
//     Charts::Image(ui, Charts::Line(prices, ui.T.accent), 120);
//
// Equal data gives the same picture, so a screen that is rebuilt paints nothing anew. The pictures made last
// are kept. They are known by their data alone, and lines by their colour too: always ask for the same size,
// and for the same colours of a donut.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "UI/Kit/ChartSig.h"
#include "UI/Ui.h"

namespace Charts {

using Values = std::vector<float>;
using Colors = std::vector<Color>;

SpritePtr Line(const Values& values, Color c, int w = 760, int h = 300);
SpritePtr Donut(const Values& parts, const Colors& colors, int size = 300, int thick = 46);
ObjectRef Image(const Ui& ui, SpritePtr s, float h);
void HBar(Ui ui, std::string_view label, std::string_view value, float frac, Color c);

// What the pictures above are made with
SpritePtr Cached(const std::string& key, const std::function<SpritePtr()>& make);
SpritePtr LineRaw(const Values& values, Color c, int w, int h);
SpritePtr DonutRaw(const Values& parts, const Colors& colors, int size, int thick);

}  // namespace Charts
