#include "UI/Kit/GridAutoWidth.h"

#include <cmath>

#include "Engine/Object.h"

using namespace Engine;

float GridAutoWidth::CellWidth(float width, int cols, float spacing) {
    return (width - spacing * static_cast<float>(cols - 1)) / static_cast<float>(cols);
}

void GridAutoWidth::LayOut(int axis) {
    auto grid = object().Get<GridGroup>();
    float width = object().rect.Width();
    if (axis != 0 || !grid || width <= 0 || std::abs(width - width_) < 0.5f) return;
    width_ = width;
    const Edges& pad = grid->Padding();
    grid->SetCell(
        {std::floor(CellWidth(width - pad.left - pad.right, cols, grid->Spacing().x)), grid->Cell().y});
}
