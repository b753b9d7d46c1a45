/*
 * Clamps the pointer's place along the track to 0..1 and sets anchors by it; fill and knob must be
 * assigned before.
 */
#include "UI/Kit/SimpleSlider.h"

#include "Engine/Input.h"

using namespace Engine;

void SimpleSlider::Follow(const PointerEvent& event) {
    Box track = object().rect.Local();
    float v = Clamp01((object().rect.FromScreen(event.position).x - track.x) / track.w);
    fill->rect.SetAnchors({0, 0}, {v, 1});
    fill->rect.SetOffsets({0, 0}, {0, 0});
    knob->rect.SetAnchors({v, 0.5f}, {v, 0.5f});
    if (onChange) onChange(v);
}
