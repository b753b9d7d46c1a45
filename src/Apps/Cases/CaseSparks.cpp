/*
 * Keeps a fixed number of drifting specks on a layer stretched over a panel. Over makes the layer
 * and fills it, OnUpdate moves the specks and replaces each spent one in place, and Fill draws
 * them from their position and age.
 */
#include "Apps/Cases/CaseSparks.h"

#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Clock.h"

using namespace Engine;

static float Any(float from, float to) { return Random::Shared().Range(from, to); }

CaseSparks::CaseSparks() : Specks(Art::Circle()) {}

void CaseSparks::Over(ObjectArg panel, int32_t count) {
    auto sparks = U::Stretch(U::New("Sparks", panel))->Add<CaseSparks>();
    sparks->SetColor({0.62f, 0.8f, 1, 1});
    for (int32_t i = 0; i < count; i++) sparks->sparks_.push_back(sparks->New(true));
}

// Those of a new layer are in the middle of their lives already.
CaseSparks::Spark CaseSparks::New(bool first) const {
    // A layer that has just been made may have no width yet, hence the 380.
    const float width = object().rect.Width() > 10 ? object().rect.Width() : 380;
    Spark spark{.place = {Any(-0.45f, 0.45f) * width, first ? Any(0, 300) : -10},
                .size = Any(2, 4.5f),
                .speed = Any(14, 46),
                .sway = Any(0, 6.28f),
                .life = Any(4, 9)};
    // Random ages keep the first specks from fading in and out together.
    if (first) spark.age = Any(0, spark.life);
    return spark;
}

void CaseSparks::OnUpdate() {
    waited_ += Clock::Delta();
    // Moves at most twenty times a second. Time goes on adding up while the layer is culled, so
    // the next step covers all of it.
    if (waited_ < 0.05f || Culled()) return;
    const float step = std::exchange(waited_, 0), now = static_cast<float>(Clock::Now());
    const float height = object().rect.Height() > 10 ? object().rect.Height() : 400;
    for (auto& spark : sparks_) {
        spark.age += step;
        spark.place = spark.place + Vec2{8 * std::sin(0.9f * now + spark.sway), spark.speed} * step;
        // A fresh one starts 10 below the edge with age 0 and rises into view.
        if (spark.age > spark.life || spark.place.y > height) spark = New(false);
    }
    MarkMesh();
}

// The opacity follows half a sine over the life: 0 at birth, 0.8 in the middle, 0 at the end.
// OnUpdate replaces a speck once its age passes its life, so the sine does not turn negative.
void CaseSparks::Fill(VertexList& list) {
    const Box room = object().rect.Local();
    for (auto& spark : sparks_)
        Draw(list, Vec2{room.Center().x, room.y} + spark.place, {spark.size, spark.size}, 0,
             GetColor().WithAlpha(0.8f * std::sin(std::numbers::pi_v<float> * spark.age / spark.life)));
}
