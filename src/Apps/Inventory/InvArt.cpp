/*
 * Computes the pictures that mark a rarity and moves the light around them. The stone is built of
 * polygons in its class's colour; beam and spark are white, with an alpha found for each pixel
 * from its offset to the middle. The three components place themselves once at the start, then
 * take angle, flash or position from the clock instead of adding up steps, so an update skipped
 * while culled or between two paced ones leaves no lag.
 */
#include "Apps/Inventory/InvArt.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Apps/Inventory/Inventory.h"
#include "Core/Art.h"
#include "Engine/Clock.h"

using namespace Engine;

// --- The pictures ---

namespace {

constexpr float Degree = std::numbers::pi_v<float> / 180;

Vec2 Direction(float degrees) { return {std::cos(degrees * Degree), std::sin(degrees * Degree)}; }
Vec2 OnStone(float r, float degrees) { return Vec2{32, 32} + Direction(degrees) * r; }

std::vector<Vec2> Octagon(float r) {
    std::vector<Vec2> corners;
    // Corners at 22.5, 67.5, 112.5 degrees and so on turn the sides to 0, 45 and 90, so the stone
    // stands on a flat edge.
    for (int j = 0; j < 8; j++) corners.push_back(OnStone(r, 22.5f + 45 * float(j)));
    return corners;
}

// An octagonal stone, lit from the upper left.
void PaintGem(Painter& p, Color c) {
    const Color rim = Lerp(c, Black, 0.66f), deep = Lerp(c, Black, 0.38f), light = Lerp(c, White, 0.55f);
    const auto toLight = [](float degrees) {  // how much a facet looks there
        const Vec2 facet = Direction(degrees), lamp{-0.62f, 0.78f};
        return (facet.x * lamp.x + facet.y * lamp.y) / std::hypot(lamp.x, lamp.y);
    };
    // At 0.5 this is c itself, below it darkens, above it brightens. The factors in the loop keep
    // k between 0.02 and 0.95, so neither blend runs past its end.
    const auto shade = [&](float k) { return k < 0.5f ? Lerp(deep, c, 2 * k) : Lerp(c, light, 2 * k - 1); };
    p.Poly(Octagon(30.3f), rim, 0.6f);
    for (int j = 0; j < 8; j++) {
        const float a = 22.5f + 45 * float(j), b = a + 45, m = a + 22.5f;
        const Vec2 A = OnStone(29, a), B = OnStone(29, b), C = OnStone(15.5f, a), D = OnStone(15.5f, b),
                   M = OnStone(22.5f, m);
        p.Poly({A, B, M}, shade(0.42f + 0.4f * toLight(m)));
        // This facet slopes towards the middle, so it is lit as if it faced the opposite way.
        p.Poly({C, D, M}, shade(0.62f + 0.3f * toLight(m + 180)));
        p.Poly({C, M, A}, shade(0.5f + 0.45f * toLight(a + 8)));
        p.Poly({D, B, M}, shade(0.5f + 0.45f * toLight(b - 8)));
    }
    p.PolyGrad(Octagon(14.9f), Lerp(c, White, 0.28f), Lerp(c, Black, 0.1f));
    p.Poly({OnStone(13, 112), OnStone(13, 157), OnStone(4.2426f, 135)}, White.WithAlpha(0.35f));
    p.Poly({{22, 49}, {23.2f, 42}, {22, 35}, {20.8f, 42}}, White.WithAlpha(0.9f));
    p.Poly({{15, 42}, {22, 43.2f}, {29, 42}, {22, 40.8f}}, White.WithAlpha(0.9f));
}

// White, with an alpha for each pixel by its place from the middle.
template <class Alpha>
void PaintWhite(Painter& p, Alpha alpha) {
    for (int32_t y = 0; y < p.H; y++)
        for (int32_t x = 0; x < p.W; x++) {
            const float dx = float(x) + 0.5f - float(p.W) / 2, dy = float(y) + 0.5f - float(p.H) / 2;
            p.Px[size_t(x + y * p.W)] = White.WithAlpha(Clamp01(alpha(dx, dy)));
        }
}

float BeamAlpha(float x, float y) {
    const float angle = std::atan2(y, x) / Degree;
    const auto lobe = [](float off, float width) { return std::exp(-off * off / (width * width)); };
    // The main ray points to 0 degrees, a weaker one to 180. The abs joins both sides of the jump
    // in atan2: 175 and -175 are each 5 degrees off.
    const float ray = std::max(lobe(angle, 26), 0.55f * lobe(std::abs(angle) - 180, 22));
    return ray * Clamp01((std::hypot(x, y) / 64 - 0.12f) * 4);  // the hub stays dark
}

float SparkAlpha(float x, float y) {
    const float X = std::abs(x) / 24, Y = std::abs(y) / 24;
    const float core = Clamp01(1 - std::hypot(X, Y));
    // Two crossed slivers and a soft core, the strongest winning. The first reaches about 23
    // pixels up and down but 3.4 sideways. Values below 0 are left to PaintWhite to clamp.
    return std::max({1 - 7 * X - 1.05f * Y, 1 - 7 * Y - 1.05f * X, 0.55f * core * core * core});
}

}  // namespace

SpritePtr InvArt::Gem(int32_t rarity) {
    const int32_t r = Inventory::R(rarity);
    return Art::Painted("inventory gem " + std::to_string(r), 64, 64,
                        [color = Inventory::ColorOf(r)](Painter& p) { PaintGem(p, color); });
}

SpritePtr InvArt::Beam() {
    return Art::Painted("inventory beam", 128, 128, [](Painter& p) { PaintWhite(p, BeamAlpha); }, {}, false);
}

SpritePtr InvArt::Spark() {
    return Art::Painted("inventory spark", 48, 48, [](Painter& p) { PaintWhite(p, SparkAlpha); }, {}, false);
}

// --- The movements ---

void InvBeam::OnStart() {
    U::Isolate(object());
    Apply();
}

void InvBeam::OnUpdate() {
    if (!pace_.Due()) return;
    const auto picture = object().Get<Graphic>();
    if (!picture || !picture->Culled()) Apply();
}

void InvBeam::Apply() { object().rect.SetRotation(-float(std::fmod(Clock::Now() * speed + phase, 360))); }

void InvTwinkle::OnStart() {
    image_ = object().Get<Image>();
    // Read before Apply first changes the image: a flash scales this resting alpha, not one that
    // is already dimmed.
    if (image_) color_ = image_->GetColor();
    U::Isolate(object());
    Apply();
}

void InvTwinkle::OnUpdate() {
    waited_ += Clock::Delta();
    if (waited_ < 0.04f) return;
    waited_ = 0;
    Apply();
}

void InvTwinkle::Apply() {
    if (!image_ || image_->Culled()) return;
    const auto wave = float(std::sin(Clock::Now() * speed + phase));
    // The lower half of the wave is dark, and the power narrows the upper half to a flash: 0.9
    // gives 0.43, but 0.5 gives 0.004.
    const float k = wave > 0 ? std::pow(wave, 8.0f) : 0;
    image_->SetColor(color_.WithAlpha(color_.a * k));
    object().rect.SetScale(0.45f + 0.55f * k);
}

void InvSheen::OnStart() {
    U::Isolate(object());
    U::NoLayout(object());
    const Color none = tint.WithAlpha(0);
    auto band = U::Sprite(object(), Art::HGradient(none, tint), {}, "Band", false);
    band_ = U::Place(band, 0, 0.5f, 0, 0, width, 560);
    // With the pivot on its right edge, the band's position is that of its brightest line. The
    // second half and the core hang on this edge as children and move along.
    band_->rect.SetPivot({1, 0.5f});
    band_->rect.SetRotation(-26);
    const auto alongEdge = [&](ObjectRef half, float pivot, float w) {
        half->rect.SetAnchors({1, 0}, {1, 1});
        half->rect.SetPivot({pivot, 0.5f});
        half->rect.SetSizeDelta({w, 0});
        half->rect.SetPosition({0, 0});
    };
    alongEdge(&U::Sprite(band, Art::HGradient(tint, none), {}, "Band2", false)->object(), 0, width);
    alongEdge(&U::Img(band, tint.WithAlpha(std::min(1.0f, 2.2f * tint.a)), 0, "Core")->object(), 0.5f, 1.4f);
    Place();
}

void InvSheen::OnUpdate() {
    if (pace_.Due()) Place();
}

void InvSheen::Place() {
    if (!band_) return;
    auto part = float(std::fmod(Clock::Now() - delay, double(period)) / period);
    // Before the delay is over fmod is negative: 1.5 s early in a period of 7.5 gives -0.2, which
    // wraps to 0.8.
    if (part < 0) part += 1;
    const float area = object().rect.Width();
    // The crossing takes the first 30% of the period, then x rests at its end. With an area of 300
    // and a width of 26 it runs from -202 to 502 in 2.25 s.
    const float x = -0.5f * area - 2 * width + (2 * area + 4 * width) * Clamp01(part / 0.3f);
    // While x rests nothing is set again. placed_ lets the first call through even if x equals the
    // initial 0.
    if (placed_ && x == x_) return;
    placed_ = true;
    x_ = x;
    band_->rect.SetPosition({x, 0});
}
