/*
 * Builds a ribboned box once and then redraws it in a pose that follows the clock. OnCreate has
 * Build fill mesh_ with the body, the lid and the bow, part by part: a Begin opens each part and
 * one End closes the whole. After that the geometry stays as it is. OnUpdate derives yaw_, bob_
 * and lift_ from the time, and Fill hands them to mesh_ for drawing, where the lift reaches a part
 * through its tag.
 */
#include "Apps/Mandarin/Gift3D.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Engine/Clock.h"
#include "UI/U.h"

using namespace Engine;

// The model: a box one unit wide, y up.

static constexpr Color Body = U::Hex("#6E1426"), LidColor = U::Hex("#7E1B30"), GoldColor = U::Hex("#D8B262");
static constexpr float Pitch = -24, CameraDistance = 3.4f, FloorY = -0.51f;
static constexpr int32_t LidTag = 1;  // what hops
static constexpr float RibbonHalf = 0.085f;
static constexpr Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

void Gift3D::OnCreate() {
    mesh_.dist = CameraDistance;
    Build();
}

void Gift3D::Build() {
    mesh_.Clear();
    mesh_.Begin();
    mesh_.Box({0, -0.2f, 0}, {1, 0.62f, 1}, Body, 0.45f);
    mesh_.Begin();
    for (float side : {-1.0f, 1.0f}) {
        Strip({0, -0.2f, 0.5f * side}, X * RibbonHalf, Y * 0.31f, Z * side);
        Strip({0.5f * side, -0.2f, 0}, Z * RibbonHalf, Y * 0.31f, X * side);
    }
    // The lid, its ribbons and the bow carry LidTag, which the lift function in Fill tests, so
    // they rise as one while the body stays down.
    const Mesh3D::Order lid{.tag = LidTag, .level = 1};
    mesh_.Begin(lid);
    // The lid spans y from 0.085 to 0.255 and overlaps the body, whose top is at -0.2 + 0.31 =
    // 0.11, so no gap shows between them at rest.
    mesh_.Box({0, 0.17f, 0}, {1.08f, 0.17f, 1.08f}, LidColor, 0.5f);
    mesh_.Begin(lid);
    Strip({0, 0.255f, 0}, X * RibbonHalf, Z * 0.54f, Y);
    // One band lies 0.001 above the other, which keeps them out of a common plane where they
    // cross.
    Strip({0, 0.256f, 0}, X * 0.54f, Z * RibbonHalf, Y);
    for (float side : {-1.0f, 1.0f}) {
        Strip({0, 0.17f, 0.54f * side}, X * RibbonHalf, Y * RibbonHalf, Z * side);
        Strip({0.54f * side, 0.17f, 0}, Z * RibbonHalf, Y * RibbonHalf, X * side);
    }
    Bow();
    mesh_.End();
}

// A ribbon on a face of the box, a hair above it. It is drawn only while that face looks at the viewer.
void Gift3D::Strip(Vec3 centre, Vec3 u, Vec3 v, Vec3 normal) {
    mesh_.Hosts(normal);
    centre = centre + normal * 0.004f;
    mesh_.Quad(centre - u - v, centre + u - v, centre + u + v, centre - u + v, normal, GoldColor, 1);
}

void Gift3D::Bow() {
    mesh_.Begin({.sort = true, .tag = LidTag, .level = 2});
    for (float degrees : {-18.0f, 162.0f}) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        mesh_.Box({0.21f * std::cos(angle), 0.267f, 0.21f * std::sin(angle)}, {0.34f, 0.016f, 0.13f},
                  GoldColor, 1, {.turn = Turn::AboutY(-degrees)});
    }
    for (float degrees : {45.0f, 135.0f, 225.0f, 315.0f}) Loop(degrees);
    mesh_.Begin({.tag = LidTag, .level = 2});
    mesh_.Box({0, 0.31f, 0}, {0.16f, 0.11f, 0.16f}, GoldColor, 1, {.turn = Turn::AboutY(45)});
}

// An ellipse of ribbon that begins and ends in the knot, raised by 40 degrees
void Gift3D::Loop(float degrees) {
    constexpr float pi = std::numbers::pi_v<float>, raised = 40 * pi / 180, length = 0.2f, width = 0.095f;
    constexpr int32_t pieces = 16;
    const float angle = degrees * pi / 180;
    const Vec3 out{std::cos(angle), 0, std::sin(angle)}, across{-std::sin(angle), 0, std::cos(angle)};
    const Vec3 along = out * std::cos(raised) + Y * std::sin(raised);
    const Vec3 up = out * -std::sin(raised) + Y * std::cos(raised);
    // Half way round, at piece 8 of 16, the ellipse reaches middle - along * length = (0, 0.3, 0),
    // which is inside the knot.
    const Vec3 middle = Vec3{0, 0.3f, 0} + along * length;
    const auto at = [&](int32_t i) {
        const float turn = 2 * pi * static_cast<float>(i) / pieces;
        return middle + along * (length * std::cos(turn)) + up * (width * std::sin(turn));
    };
    mesh_.Begin({.sort = true, .dyn = true, .anchor = middle, .tag = LidTag, .level = 2});
    for (int32_t i = 0; i < pieces; i++) {
        const Vec3 piece = at(i + 1) - at(i), way = piece.Unit();
        // The box's x runs along the piece, its y through the thin side and its z across the
        // ribbon.
        const Turn turn{way, across.Cross(way).Unit(), across};
        // Each piece is 14% longer than its chord, so that neighbours overlap at the bends.
        mesh_.Box((at(i) + at(i + 1)) * 0.5f, {std::sqrt(piece.Dot(piece)) * 1.14f, 0.028f, 0.14f}, GoldColor,
                  1, {.turn = turn});
    }
}

void Gift3D::OnUpdate() {
    constexpr double period = 5.5, hop = 0.14;  // seconds, and the part of them in which the lid is up
    const double now = Clock::Now(), part = std::fmod(now, period) / period;
    // The remainder is taken in double before the cast, or a large clock value would make the turn
    // jerky in float. One round takes 18 seconds.
    yaw_ = static_cast<float>(std::fmod(20 * now + 30, 360));
    bob_ = 0.035f * static_cast<float>(std::sin(1.5 * now));
    // The lid is up for 0.14 * 5.5 = 0.77 seconds of each period and follows half a sine, so it
    // leaves and lands at 0 without a jump.
    lift_ = part < hop ? 0.1f * static_cast<float>(std::sin(std::numbers::pi * part / hop)) : 0;
    if (shadow) shadow->rect.SetScale({1 - 2.2f * bob_, 1 - 2.2f * bob_});
    if (!Culled()) MarkMesh();
}

void Gift3D::Fill(VertexList& list) {
    const Box room = object().rect.Local();
    mesh_.SetCamera(yaw_, Pitch, 0);
    const auto shade = [](const Mesh3D::Face& face, Vec3 normal) {
        return Mesh3D::Lit(face.col, normal, face.gloss, 0.3f, 0.85f, 18, 0.75f);
    };
    mesh_.Draw(list, shade,
               {.scale = std::min(room.w, room.h) / 2,
                .centre = room.Center() + Vec2{0, 0.06f * room.h},
                .tint = GetColor(),
                .floorY = FloorY,
                .bob = bob_,
                .lift = [this](int32_t tag) { return tag == LidTag ? lift_ : 0; },
                .softEdge = 1 / PixelsPerUnit()});
}
