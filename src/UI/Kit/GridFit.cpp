/*
 * Turns the object's width into a column count, a cell size and a left padding for the GridGroup
 * on the same object.
 */
#include "UI/Kit/GridFit.h"

#include <algorithm>
#include <cmath>

#include "Engine/Object.h"

using namespace Engine;

void GridFit::Set(float target, float aspect) {
    target_ = target;
    aspect_ = aspect;
    // No real width is near -1, so the new target and aspect take effect even where the width has
    // stayed the same.
    width_ = -1;
    LayOut(0);
}

void GridFit::LayOut(int axis) {
    constexpr float least = 20, margin = 8;
    auto grid = object().Get<GridGroup>();
    const float width = object().rect.Width();
    if (axis != 0 || !grid || width < least || std::abs(width - width_) < 0.5f) return;
    width_ = width;
    const float gap = grid->Spacing().x, room = width - margin;
    // n columns need n targets and n - 1 gaps; one more gap on both sides makes it a plain
    // division: room 292, gap 8 and target 46 give 300 / 54, so 5 columns.
    const int columns = std::max(1, static_cast<int>((room + gap) / (gap + target_)));
    const float gaps = gap * static_cast<float>(columns - 1);
    const float cell = std::floor((room - gaps) / static_cast<float>(columns));
    grid->SetColumns(columns);
    grid->SetCell({cell, std::nearbyint(cell * aspect_)});
    const float left = std::floor((width - cell * static_cast<float>(columns) - gaps) / 2);
    grid->SetPadding({left, grid->Padding().top, 0, grid->Padding().bottom});
}
