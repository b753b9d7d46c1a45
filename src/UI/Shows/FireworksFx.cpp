/*
 * Flies rockets that leave trails and burst into sparks, and draws all of it as one mesh. Show or
 * Salute calls Begin, which seeds the random numbers and takes the size, and then lists the
 * rockets with their start times. In each frame OnUpdate sends the rockets that are due through
 * Fly, which adds trail sparks and ends in Burst, then moves and ages the sparks and drops the
 * dead ones; Fill draws what is left. After Total seconds the object destroys itself.
 */
#include "UI/Shows/FireworksFx.h"

#include <array>
#include <cmath>
#include <numbers>
#include <utility>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "UI/Phone/FrameGovernor.h"
#include "UI/Phone/Sfx.h"
#include "UI/Shows/Celebration.h"

using namespace Engine;

namespace {

// The first color has a role of its own: willows and the golden rockets of Salute take Pal[0].
constexpr std::array Pal = {U::Hex("#FFD54A"), U::Hex("#FF4FA3"), U::Hex("#4FE3FF"), U::Hex("#5CFF8A"),
                            U::Hex("#B47CFF"), U::Hex("#FF8A3D"), U::Hex("#FFFFFF")};
// The kind is drawn with Next(3), so a new one needs that number raised in both Show and Salute.
// Ball has no test of its own; it is what remains in Burst.
enum Kind { Ball, CleanRing, Willow };
constexpr float Below = -10;      // where the rockets start, under the lower edge
constexpr float FlashSize = 150;  // trail sparks larger than 100 are flashes, which grow

}  // namespace

// A burning core in its own light: it has to be seen over any wallpaper.
SpritePtr FireworksFx::Ember() {
    constexpr int32_t size = 64;
    return Art::Painted("firework_ember", size, size, [](Painter& p) {
        for (int32_t i = 0; i < size * size; i++) {
            // Measured from the middle of the pixel: the first one lies at -31.5, so the picture
            // is even on both sides.
            const float x = static_cast<float>(i % size) + 0.5f - size / 2,
                        y = static_cast<float>(i / size) + 0.5f - size / 2;
            const float out = std::sqrt(x * x + y * y) / (size / 2), light = Clamp01(1 - out);
            const float core = std::exp(-11 * out * out);
            // A narrow bright core over a wide faint light; halfway out they add up to an alpha of
            // about 0.17. In the middle the sum exceeds 1, hence the clamp.
            p.Px[static_cast<size_t>(i)] = White.WithAlpha(Clamp01(1.3f * core + 0.35f * light * light));
        }
    });
}

FireworksFx::FireworksFx() : Specks(Ember()) {}

Ref<FireworksFx> FireworksFx::Over(ObjectArg layer, std::string_view name) {
    auto root = U::Stretch(U::New(name, layer));
    U::NoLayout(root);
    return root->Add<FireworksFx>();
}

void FireworksFx::Begin(int32_t seed, float applause) {
    chance_ = Random(seed);
    size_ = {object().rect.Width(), object().rect.Height()};
    if (size_.x < 10) size_ = {430, 932};
    // With the sound off sound_ stays empty, and Burst tests it before each bang.
    if (!Sfx::On()) return;
    sound_ = object().Add<AudioSource>();
    sound_->PlayOnce(Celebration::Applause(), applause);
}

Color FireworksFx::AnyColor() { return Pal[static_cast<size_t>(chance_.Next(Pal.size()))]; }

void FireworksFx::Show(int32_t seed, int32_t count, float span) {
    Begin(seed, 0.5f);
    // The extra time lets the last bursts fade: a span of 30 ends at 32.8 seconds.
    Total = span + 2.8f;
    for (int32_t i = 0; i < count; i++) {
        Rocket rocket;
        rocket.from = {size_.x * (0.1f + 0.8f * R()), Below};
        rocket.to.x = rocket.from.x + 90 * R() - 45;
        rocket.to.y = size_.y * (0.52f + 0.32f * R());
        // The starts are spread evenly over the span and then shifted at random, so that the
        // rockets don't go up like clockwork: 44 in 30 seconds are about 0.68 apart.
        rocket.start = static_cast<float>(i) * span / static_cast<float>(count) + 0.25f + 0.25f * R();
        rocket.flight = 0.7f + 0.3f * R();
        rocket.color = AnyColor();
        rocket.kind = chance_.Next(3);
        rockets_.push_back(rocket);
    }
}

void FireworksFx::Salute(int32_t seed, int32_t count, bool golden) {
    Begin(seed, 0.55f);
    for (int32_t i = 0; i < count; i++) {
        Rocket rocket;
        rocket.from = {size_.x * (0.12f + 0.76f * R()), Below};
        rocket.to.x = rocket.from.x + 80 * R() - 40;
        rocket.to.y = size_.y * (0.5f + 0.28f * R());
        // A fixed gap of 0.42 instead of a span, so more rockets make a longer salute.
        rocket.start = 0.42f * static_cast<float>(i) + 0.15f * R();
        rocket.flight = 0.7f + 0.2f * R();
        rocket.color = golden && i % 2 == 0 ? Pal[0] : AnyColor();
        rocket.kind = chance_.Next(3);
        rockets_.push_back(rocket);
    }
}

void FireworksFx::Fly(Rocket& rocket) {
    const float part = (time_ - rocket.start) / rocket.flight;
    if (part >= 1) {
        rocket.done = true;
        return Burst(rocket);
    }
    // So many sparks that the trail has no gaps, however fast it flies.
    constexpr float apart = 5;
    // The rocket slows towards the top: half of the flight time covers three quarters of the way.
    // The old way is kept to fill the stretch flown since the last frame.
    const float way = Clamp01(1 - (1 - part) * (1 - part)), before = std::exchange(rocket.way, way);
    const Vec2 path = rocket.to - rocket.from;
    // Climbing 50 in one frame gives 10 sparks. Near the top the way hardly grows, and the lower
    // bound still leaves one.
    const float steps = std::max(1.0f, std::ceil((way - before) * path.y / apart));
    for (float step = 1; step <= steps; step++)
        sparks_.push_back({.place = rocket.from + path * (before + (way - before) * step / steps),
                           .velocity = {0, -20},
                           .life = 0.35f,
                           .size = 9,
                           .color = Lerp(rocket.color, White, 0.6f),
                           .trail = true});
}

void FireworksFx::Burst(const Rocket& rocket) {
    // The flash counts as a trail, so Move spares it drag and gravity and it stays where the
    // rocket burst.
    sparks_.push_back({.place = rocket.to,
                       .life = 0.35f,
                       .size = FlashSize,
                       .color = Lerp(rocket.color, White, 0.5f),
                       .trail = true});
    const Color second = AnyColor();
    const int32_t count = rocket.kind == CleanRing ? 32 : 44;
    for (int32_t i = 0; i < count; i++) {
        const float angle =
            2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(count) + 0.15f * R();
        // One speed for all sparks keeps the ring a clean circle; the other kinds mix speeds and
        // fill the ball.
        const float speed = rocket.kind == CleanRing ? 210 : 120 + 150 * R();
        Spark spark{.place = rocket.to, .velocity = Vec2{std::cos(angle), std::sin(angle)} * speed};
        // Willow sparks live longer, which gives gravity the time to bend them down into long
        // branches.
        spark.life = rocket.kind == Willow ? 2.2f : 1.3f + 0.5f * R();
        spark.size = 10 + 6 * R();
        spark.color = rocket.kind == Willow ? Pal[0] : i % 3 == 0 ? second : rocket.color;
        spark.twinkle = 10 * R();
        sparks_.push_back(spark);
    }
    if (sound_) sound_->PlayOnce(Celebration::Bang(), 0.45f);
}

void FireworksFx::Move(Spark& spark, float dt) const {
    constexpr float drag = 1.7f, gravity = 110;
    if (!spark.trail) {
        // The exponent makes the drag the same at any frame rate: after one second about 18% of
        // the speed is left.
        spark.velocity = spark.velocity * std::exp(-drag * dt);
        spark.velocity.y -= gravity * dt;
    }
    spark.place = spark.place + spark.velocity * dt;
}

void FireworksFx::OnUpdate() {
    const float dt = std::min(Clock::Delta(), 0.05f);
    time_ += dt;
    if (time_ > Total) return object().Destroy();
    FrameGovernor::Poke();
    // Fly adds to sparks_, so it has to run before the loop over them, not inside it.
    for (auto& rocket : rockets_)
        if (!rocket.done && time_ >= rocket.start) Fly(rocket);
    for (auto& spark : sparks_) {
        spark.age += dt;
        Move(spark, dt);
    }
    // Must come before Fill draws: past its life a spark would have 1 - part below 0, and pow
    // would give no number for it.
    std::erase_if(sparks_, [](const Spark& spark) { return spark.age >= spark.life; });
    MarkMesh();
}

void FireworksFx::Fill(VertexList& list) {
    const Box room = object().rect.Local();
    for (const auto& spark : sparks_) {
        const float part = spark.age / spark.life;
        float alpha = std::pow(1 - part, 1.4f);
        if (!spark.trail) alpha *= 0.75f + 0.25f * std::sin(spark.twinkle + 22 * time_);
        const bool flash = spark.trail && spark.size > 100, tail = spark.trail && !flash;
        if (tail) alpha *= 0.5f;  // they lie over each other, and the trail is to end in a point
        // A flash grows from 0.6 to 1.6 of its size, 90 to 240, while it fades. The others shrink:
        // trail sparks to a quarter of their first size, burst sparks to 65%.
        const float size =
            spark.size * (flash ? part + 0.6f : EmberSize * (1 - (tail ? 0.75f : 0.35f) * part));
        Draw(list, Vec2{room.x, room.y} + spark.place, {size, size}, 0,
             spark.color.WithAlpha(Clamp01(alpha)));
    }
}
