// Paper and lights of the festive shows.
#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "UI/Phone/FrameGovernor.h"
#include "UI/Shows/FestShow.h"

using namespace Engine;

constexpr size_t Pieces = 70;

static SpritePtr Paper() {
    return Art::Painted("fest_paper", 32, 48, [](Painter& p) { p.Box(16, 24, 15, 23, 7, White); });
}

FestPaper::FestPaper() : Specks(Paper()) {}

void FestPaper::Rain(ObjectArg parent, int32_t seed, const std::vector<Color>& colors, float seconds) {
    // Stretched before Begin, because the first throw already reads the size of the rect.
    U::Stretch(U::New("Confetti", parent))->Add<FestPaper>()->Begin(seed, Pieces, colors, seconds);
}

void FestPaper::Begin(int32_t seed, size_t pieces, std::vector<Color> colors, float seconds) {
    chance_ = Random(seed);
    colors_ = std::move(colors);
    again_ = seconds;
    pieces_.resize(pieces);
    // Throw picks from colors_ and chance_, so both have to be set by now.
    for (auto& piece : pieces_) Throw(piece, false);
}

void FestPaper::Throw(Piece& piece, bool fromAbove) {
    // The lower bound of 10 keeps the ranges below in order while the rect has no size yet.
    const Vec2 area{std::max(object().rect.Width(), 10.0f), std::max(object().rect.Height(), 10.0f)};
    piece.place.x = R(0, area.x);
    // The first throw spreads the paper from 30% of the height to 200 above the top, so it is in
    // sight at once; later ones start 10 to 160 above the edge and come in unseen.
    piece.place.y = fromAbove ? area.y + R(10, 160) : R(0.3f * area.y, area.y + 200);
    piece.velocity = {R(-25, 25), -R(80, 170)};
    piece.turn = R(0, 360);
    piece.spin = R(-260, 260);
    piece.sway = R(14, 46);
    piece.phase = R(0, 6.28f);
    piece.flip = R(3, 7);
    piece.color = chance_.Pick(colors_);
    piece.size = {R(7, 11), R(12, 19)};
}

void FestPaper::OnUpdate() {
    // A long frame counts as 0.05 seconds at most, so the paper does not leap after a stall.
    const float dt = std::min(Clock::Delta(), 0.05f);
    time_ += dt;
    for (auto& piece : pieces_) {
        if (!piece.alive) continue;
        piece.place = piece.place + piece.velocity * dt;
        piece.turn += piece.spin * dt;
        if (piece.place.y >= -30) continue;
        // Once again_ seconds have passed, a piece that falls out below stays out; those still in
        // the air finish their fall.
        piece.alive = time_ < again_;
        if (piece.alive) Throw(piece, true);
    }
    MarkMesh();
}

void FestPaper::Fill(VertexList& list) {
    const Box area = object().rect.Local();
    for (auto& piece : pieces_) {
        if (!piece.alive) continue;
        // The width swings between the full one and edge, a quarter of it, so a turning piece does
        // not vanish.
        const float flutter =
            piece.edge + (1 - piece.edge) * std::abs(std::cos(piece.flip * time_ + piece.phase));
        // Added in drawing alone; put into place, the sway would pile up from frame to frame.
        const Vec2 sway{piece.sway * std::sin(2 * time_ + piece.phase), 0};
        Draw(list, Vec2{area.x, area.y} + piece.place + sway, piece.size * Vec2{flutter, 1}, piece.turn,
             piece.color);
    }
}

Lights::Lights() : Lights(Art::Circle()) {}
Halos::Halos() : Lights(Art::Glow()) {}

void Lights::OnUpdate() {
    FrameGovernor::Poke();
    time_ += std::min(Clock::Delta(), 0.05f);
    MarkMesh();
}

void Lights::Fill(VertexList& list) {
    const Box area = object().rect.Local();
    for (auto& light : lights) {
        // The wave moves the brightness from least to most, on top of the color's own alpha: a
        // halo of 0.6 with 0.15 and 0.8 goes from 0.09 to 0.48. Where both are 1, as on the wire,
        // it stays even.
        const float wave = Clamp01(0.5f + 0.5f * std::sin(light.speed * time_ + light.phase));
        const float alpha = light.color.a * (light.least + (light.most - light.least) * wave);
        Draw(list, Vec2{area.x, area.y} + light.place, light.size, 0, light.color.WithAlpha(alpha));
    }
}
