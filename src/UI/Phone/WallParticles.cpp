/*
 * Keeps a fixed set of glowing sparks drifting upwards over its layer. OnStart makes the images
 * once and scatters them over the whole height. OnUpdate then moves them by the clock and hands a
 * spark that has passed the top back to Spawn, which gives it new random traits and a place below
 * the bottom edge.
 */
#include "UI/Phone/WallParticles.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"

using namespace Engine;

namespace {

constexpr int Count = 34;
constexpr float Margin = 20;  // below and above the layer, where sparks appear and vanish

const std::vector<Color>& Palette() {
    static const std::vector<Color> colors{U::Hex("#FFD08A"), U::Hex("#FF9F5A"), U::Hex("#FF6FB5"),
                                           U::Hex("#FFF4E0"), U::Hex("#FFB347")};
    return colors;
}

}  // namespace

Vec2 WallParticles::Area() const {
    auto size = object().rect.Size();
    // A layer narrower than 10 units gets this size instead, so the sparks still spread out.
    return size.x < 10 ? Vec2{390, 844} : size;
}

void WallParticles::OnStart() {
    for (int i = 0; i < Count; ++i) {
        Spark spark;
        spark.image = U::Sprite(this, Art::Glow(), White, "Spark", false);
        Spawn(spark, true);
        sparks_.push_back(spark);
    }
}

void WallParticles::Spawn(Spark& spark, bool anywhere) {
    auto& random = Random::Shared();
    auto area = Area();
    float size = random.Range(4.0f, 13.0f);
    // Small sparks are slower: a draw of 20 gives 16 units a second at size 5 and 24 at size 10.
    spark.rise = random.Range(10.0f, 30.0f) * (size < 7 ? 0.8f : 1.2f);
    spark.phase = random.Range(0.0f, 6.28f);
    spark.frequency = random.Range(0.3f, 0.9f);
    spark.sway = random.Range(6.0f, 22.0f);
    spark.alpha = random.Range(0.35f, 0.85f);
    spark.color = random.Pick(Palette());
    spark.place.x = random.Range(-area.x / 2, area.x / 2);
    spark.place.y = anywhere ? random.Range(-area.y / 2, area.y / 2) : -area.y / 2 - Margin;
    U::Place(spark.image, 0.5f, 0.5f, spark.place.x, spark.place.y, 2.4f * size, 2.4f * size);
}

void WallParticles::OnUpdate() {
    // After a stall a frame counts as 0.1 seconds at most, so no spark jumps more than 3.6 units.
    float dt = std::min(Clock::Delta(), 0.1f), top = Area().y / 2;
    auto now = static_cast<float>(Clock::Now());
    for (auto& spark : sparks_) {
        spark.place.y += dt * spark.rise;
        if (spark.place.y > top + Margin) Spawn(spark, false);
        float sway = spark.sway * std::sin(now * spark.frequency + spark.phase);
        spark.image->object().rect.SetPosition({spark.place.x + sway, spark.place.y});
        // Full up to 60% of the way from the middle to the top, then down to 0 at the edge.
        float fade = Clamp01((top - spark.place.y) / (0.4f * top));
        float twinkle = 0.65f + 0.35f * std::sin(2 * spark.phase + now * (3 * spark.frequency + 2));
        spark.image->SetColor(spark.color.WithAlpha(fade * spark.alpha * twinkle));
    }
}
