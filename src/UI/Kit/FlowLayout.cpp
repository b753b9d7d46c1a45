/*
 * One walk over the children serves both measuring and placing: Lines gathers them into lines and
 * hands each finished line to a visitor. RequestSize passes a visitor that does nothing and keeps
 * the returned height; LayOut passes one that places each child along the axis being laid out.
 */
#include "UI/Kit/FlowLayout.h"

#include "Engine/Object.h"

using namespace Engine;

static constexpr float UsualWidth = 398;  // before the flow has a width of its own

void FlowLayout::SetSpacing(Vec2 spacing) {
    spacing_ = spacing;
    object().MarkLayout();
}

// Heights are known only in the second pass (axis 1), when all widths are final.
float FlowLayout::Lines(int axis, const Visit& visit) const {
    float room = object().rect.Width() - padding_.left - padding_.right;
    if (room <= 0) room = UsualWidth;
    float x = 0, y = 0, height = 0;
    std::vector<std::pair<Object*, Box>> line;
    const auto endLine = [&] {
        // x ends with one spacing too many, which is taken off before the free room is shared out:
        // children of 100 and 50 at spacing 6 bring x to 162, so the line is 156 wide and a room
        // of 398 has 242 left.
        const float shift = AlignX(align_) * (room - (x - spacing_.x));
        for (auto& [child, place] : line) visit(*child, {place.x + shift, place.y, place.w, place.h});
        line.clear();
    };
    for (Object* child : LaidOutChildren()) {
        float w = std::min(RequestOf(*child, 0).preferred, room);
        float h = axis == 1 ? RequestOf(*child, 1).preferred : 0;
        // Without x > 0 a first child as wide as the room could leave an empty line above it.
        if (x > 0 && x + w > room) {
            endLine();
            y += height + spacing_.y;
            height = x = 0;
        }
        line.push_back({child, {padding_.left + x, padding_.top + y, w, h}});
        height = std::max(height, h);
        x += w + spacing_.x;
    }
    endLine();
    return y + height;
}

SizeRequest FlowLayout::RequestSize(int axis) {
    if (axis == 0) return {.min = 0, .preferred = 0, .flexible = 1};
    float h = Lines(1, [](Object&, Box) {}) + padding_.top + padding_.bottom;
    return {.min = h, .preferred = h, .flexible = 0};
}

void FlowLayout::LayOut(int axis) {
    Lines(axis, [&](Object& child, Box place) {
        if (axis == 0)
            PlaceChild(child, 0, place.x, place.w);
        else
            PlaceChild(child, 1, place.y, place.h);
    });
}
