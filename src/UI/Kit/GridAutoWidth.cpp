/*
 * Works out cell width and horizontal spacing for the GridGroup on the same object, again only
 * when its width has changed by at least half a unit.
 */
#include "UI/Kit/GridAutoWidth.h"

#include <cmath>

#include "Engine/Object.h"

using namespace Engine;

void GridAutoWidth::LayOut(int axis) {
    auto grid = object().Get<GridGroup>();
    float width = object().rect.Width();
    if (axis != 0 || !grid || width <= 0 || std::abs(width - width_) < 0.5f) return;
    width_ = width;
    float room = width - grid->Padding().left - grid->Padding().right;
    float cells = static_cast<float>(cols), gaps = cells - 1;
    // Room 300, 3 columns and spacing 10 give cells of 93 and gaps of (300 - 279) / 2 = 10.5.
    float cell = std::floor((room - spacing * gaps) / cells);
    grid->SetCell({cell, grid->Cell().y});
    grid->SetSpacing({gaps > 0 ? (room - cell * cells) / gaps : spacing, grid->Spacing().y});
}
