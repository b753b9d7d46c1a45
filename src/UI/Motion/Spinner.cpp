/*
 * Paints twelve spokes of falling opacity once and turns that picture in steps of one spoke, so
 * that the light seems to run round. Create puts the turning image into a box that stays still and
 * holds the size for the layout.
 */
#include "UI/Motion/Spinner.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"

using namespace Engine;

SpritePtr Spinner::Sprite() {
    return Art::Painted("spinner", 128, 128, [](Painter& canvas) {
        for (int i = 0; i < 12; i++) {
            float angle = static_cast<float>(90 - 30 * i) * static_cast<float>(M_PI) / 180;
            float x = std::cos(angle), y = std::sin(angle);
            // From 1 at the first spoke down to about 0.25 at the last.
            canvas.Line(64 + 27 * x, 64 + 27 * y, 64 + 54 * x, 64 + 54 * y, 11,
                        White.WithAlpha(1 - 0.82f * static_cast<float>(i) / 12));
        }
    });
}

ObjectRef Spinner::Create(ObjectArg parent, float size, Color color) {
    auto box = U::New("SpinnerBox", parent);
    U::LE(box, {.h = size, .w = size, .flexW = 0, .flexH = 0, .minH = size});
    box->rect.SetSizeDelta({size, size});
    auto image = U::Sprite(box, Sprite(), color, "Spinner");
    U::Place(image, 0.5f, 0.5f, 0, 0, size, size);
    image->object().Add<Spinner>();
    return box;
}

void Spinner::OnStart() { U::Isolate(object()); }

void Spinner::OnUpdate() {
    t_ += Clock::Delta();
    // Twelve steps make one turn a second; after 0.3 s it is step 3, or -90 degrees.
    int step = static_cast<int>(12 * t_) % 12;
    if (step == step_) return;
    step_ = step;
    object().rect.SetRotation(static_cast<float>(-30 * step));
}
