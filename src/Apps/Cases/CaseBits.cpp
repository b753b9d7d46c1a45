/*
 * Simulates and draws the short-lived bits of the opening show: sparks that burst from a point and
 * confetti that falls from above. Both go into one capped list. OnUpdate ages, moves and removes
 * them, then marks the mesh so that Fill draws the rest. The derived types differ only in the
 * picture they hand to the constructor.
 */
#include "Apps/Cases/CaseBits.h"

#include <array>
#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "UI/Shows/FireworksFx.h"

using namespace Engine;

namespace {

SpritePtr Scrap() {
    return Art::Painted("case_bit", 32, 32, [](Painter& p) { p.Box(16, 16, 15, 15, 8, White); });
}
float Any(float from, float to) { return Random::Shared().Range(from, to); }

}  // namespace

// Space for the full cap is taken at once, so adding bits does not reallocate during the show.
CaseBits::CaseBits(SpritePtr picture) : Specks(std::move(picture)) { bits_.reserve(Most); }
CaseEmbers::CaseEmbers() : CaseBits(FireworksFx::Ember()) {}
CasePaper::CasePaper() : CaseBits(Scrap()) {}

void CaseBits::Spark(Vec2 at, Color color, float speed) {
    if (Full()) return;
    const float angle = Any(0, 2 * std::numbers::pi_v<float>), fast = speed * Any(0.25f, 1),
                side = FireworksFx::EmberSize * Any(3, 7.5f);
    bits_.push_back({.place = at,
                     .velocity = Vec2{std::cos(angle), std::sin(angle)} * fast,
                     .size = {side, side},
                     .life = Any(0.6f, 1.3f),
                     .turn = Any(0, 360),
                     .turning = Any(-300, 300),
                     .color = color});
}

void CaseBits::Sparks(int32_t count, Vec2 at, Color color, float speed, Color second, int32_t everyOther) {
    // The second colour starts at index 0: of 80 sparks with everyOther 3, 27 get it and 53 the
    // first. everyOther must not be zero.
    for (int32_t i = 0; i < count; i++) Spark(at, i % everyOther == 0 ? second : color, speed);
}

void CaseBits::Confetti(int32_t count, Color tier) {
    const std::array colors = {tier, White, U::Hex("#FFD54A"), Lerp(tier, White, 0.5f)};
    const Vec2 half = object().rect.Size() * 0.5f;
    // The varying start heights above the edge make the pieces arrive spread out.
    for (int32_t i = 0; i < count && !Full(); i++)
        bits_.push_back({.place = {Any(-half.x, half.x), half.y + Any(10, 260)},
                         .velocity = {Any(-30, 30), -Any(90, 200)},
                         .size = {Any(7, 11), Any(12, 18)},
                         .life = Any(4.5f, 7.5f),
                         .turn = Any(0, 360),
                         .turning = Any(-260, 260),
                         .color = colors[static_cast<size_t>(Random::Shared().Next(colors.size()))],
                         .confetti = true});
}

void CaseBits::Move(Bit& bit, float dt) const {
    if (bit.confetti) {
        // Each piece's turn shifts the phase, so they do not sway in step.
        bit.place.x += 20 * std::sin(2 * time_ + bit.turn) * dt;
    } else {
        // Drag, then gravity. With dt capped at 0.05 the factor stays at 0.91 or more and cannot
        // reverse the flight.
        bit.velocity = bit.velocity * (1 - 1.8f * dt);
        bit.velocity.y -= 160 * dt;
    }
    bit.place = bit.place + bit.velocity * dt;
    bit.turn += bit.turning * dt;
}

void CaseBits::OnUpdate() {
    const float dt = std::min(Clock::Delta(), 0.05f);
    time_ += dt;
    if (bits_.empty()) return;
    for (auto& bit : bits_) {
        bit.age += dt;
        Move(bit, dt);
    }
    std::erase_if(bits_, [](const Bit& bit) { return bit.age >= bit.life; });
    // Marked even when the last bit has just gone, or its final image would remain.
    MarkMesh();
}

void CaseBits::Fill(VertexList& list) {
    const Vec2 middle = object().rect.Local().Center();
    for (const auto& bit : bits_) {
        const float left = bit.life - bit.age;
        // Confetti stays opaque until its last 0.8 seconds; sparks fade over their whole life.
        const float alpha = bit.confetti ? Clamp01(left / 0.8f) : left / bit.life;
        // It flips over as it falls.
        const float width = bit.confetti ? 0.3f + 0.7f * std::abs(std::cos(bit.turn + 4 * time_)) : 1;
        Draw(list, middle + bit.place, bit.size * Vec2{width, 1}, bit.turn, bit.color.WithAlpha(alpha));
    }
}
