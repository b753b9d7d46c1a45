// Keys that are jewellery themselves.
#include <cmath>
#include <numbers>

#include "Apps/Inventory/Items/KeyDesigns.h"

namespace KeyModels {
namespace {

using Engine::Color;
using Engine::Surface;
using Engine::Vec2;
using Emblem = KeyParts::Emblem;

void LacquerKey(KeyParts& k, Color color) {
    const auto paint = k.Add(Surface::Paint, color), glass = k.Add(Surface::Glass, 0.02, 0.02, 0.025);
    const auto gem = k.Add(Surface::Gem, 0.03, 0.03, 0.035);
    const Points shape =
        k.o.Profile({{0, 0.1, 0.3, 0.46, 0.54}, {0.11, 0.142, 0.15, 0.142, 0.115}, 22, 0.045, 0.05, 8});
    // Serves twice, as the glass and as the path of its rim, so the two can't drift apart.
    const Points panel = k.o.Profile({{0.06, 0.48}, {0.105, 0.11}, 16, 0.04, 0.045, 8});
    k.Body(shape, {0.046, 0.024, 0.013, 0.008, 5}, paint);
    k.PartingSeam(shape);
    k.Panel(panel, {-0.064, -0.048, 0.006, 0.004}, glass);
    k.Rim(1, {.o = panel, .off = 0.001, .z = -0.056, .r = 0.0045, .rz = 0.004}, KeyParts::Chrome);
    k.Medallion({0.045, {0, 0.4}, -0.073, gem, Emblem::Shield});
    k.Buttons({.o = k.o.Super(0.028, 0.028, 2, 20),
               .z0 = -0.071,
               .z1 = -0.06,
               .bevel = 0.0045,
               .dome = 0.003,
               .material = glass,
               .icon = 0.044,
               .frame = {{.o = k.o.Super(0.031, 0.031, 2, 20),
                          .off = 0.001,
                          .z = -0.067,
                          .r = 0.0035,
                          .rz = 0.003,
                          .seg = 5}},
               .frameLayer = 2},
              {{{0, 0.27}, "lock"}, {{0, 0.18}, "unlock"}, {{0, 0.09}, "trunk"}});
    // The ring's centre lies 0.12 above the loop's: 0.62 + 0.12 = 0.74. The other keys with a loop
    // keep the same step, so a loop that moves has to take its ring along.
    k.Loop({0, 0.62}, 0.03, 0.009, 0.012, 16, 6);
    k.SplitRing({0, 0.74});
}

// Indices of materials, filled by position. They are all uint8_t, so two swapped values still
// compile and only show in the model.
struct LuxuryColors {
    uint8_t metal, leather, thread, crystal, bezel;
};
// The leather band runs around the metal from y = -0.12 to 0.08. The medallion reaches down to
// 0.15 - 0.05 = 0.1 and the buttons up to -0.18 + 0.022 = -0.158, so both stay on bare metal as
// long as the band keeps its height.
void LuxuryKey(KeyParts& k, const LuxuryColors& c) {
    k.Body(k.o.RoundRect(0.26, 0.48, 0.1, 8), {0.048, 0.028, 0.01, 0.01, 5}, c.metal);
    k.Slab(1,
           {.o = k.o.RoundRect(0.276, 0.2, 0.012, 3),
            .at = {0, -0.02},
            .z0 = -0.058,
            .z1 = 0.058,
            .bevel = 0.022,
            .d0 = 0.006,
            .d1 = 0.006,
            .bseg = 3,
            .dr = 3},
           c.leather);
    // Stitches takes no layer, unlike Slab or Line, so the model's own is set first.
    k.m.Layer = 2;
    // The seams run 0.016 inside the band's edges, at 0.08 - 0.016 and -0.12 + 0.016. In z they
    // lie at 0.058 + 0.006 + 0.0005 = 0.0645, just clear of the domed leather, with the sign taken
    // from the face.
    for (float y : {0.064f, -0.104f})
        for (int face : {-1, 1})
            k.m.Stitches({{-0.118, y}, {0.118, y}},
                         {.z = float(face) * 0.0645f, .face = face, .dash = 0.014, .gap = 0.009, .w = 0.004},
                         c.thread);
    k.Medallion({0.05, {0, 0.15}, -0.061, c.crystal, Emblem::Shield, c.bezel, c.metal});
    k.Buttons({k.o.Super(0.022, 0.022, 2, 18), -0.056, -0.046, 0.0036, 0.003, c.metal},
              {{{-0.06, -0.18}}, {{0, -0.18}}, {{0.06, -0.18}}});
    k.Loop({0, 0.272}, 0.04, 0.013, 0.016, 20, 8, c.metal);
    k.SplitRing({0, 0.392}, c.metal, 0.009);
}

// A cut stone with its table towards the viewer, as high over its middle as it goes down into the setting.
void Stone(KeyParts& k, Engine::Vec3 at, float r, float h, uint8_t gem) {
    k.m.Layer = 2;
    // The profile lists radius and height, and UpOnto points its axis at the viewer, so a greater
    // height means a smaller z. It starts at the full radius and not on the axis, which leaves the
    // back open: that side has to be sunk into something.
    k.m.Lathe({.c = at,
               .q = Engine::Turn::UpOnto({0, 0, -1}),
               .prof = {{r, -h}, {r, 0}, {0.82f * r, 0.55f * h}, {0.52f * r, h}, {0, h}},
               .seg = 10},
              gem);
}

// Stones at even steps around the middle, counter-clockwise from the right.
void Setting(KeyParts& k, Vec2 half, float z, int stones, uint8_t gem) {
    // Equal angles give unequal steps on this curve: right at the top, one step of 1.5 degrees
    // already moves x by about 0.088 of the half width. So the curve is only sampled by angle, and
    // the stones are placed by the length measured along these short chords.
    constexpr int fine = 240;
    std::vector<Vec2> curve;
    std::vector<float> way{0};
    for (int i = 0; i <= fine; i++) {
        // A power of 2/3 gives |x/a|^3 + |y/b|^3 = 1, which matches the 3 that MakeGold hands to
        // Super for the body and the panel.
        const float angle = 2 * std::numbers::pi_v<float> * float(i) / fine, e = 2.0f / 3;
        curve.push_back({half.x * O::Sp(std::cos(angle), e), half.y * O::Sp(std::sin(angle), e)});
        // way[i] is the length up to curve[i]. Its first entry, 0, is there from the start, so the
        // first point adds none and both vectors stay equally long.
        if (i == 0) continue;
        const Vec2 step = curve[size_t(i)] - curve[size_t(i) - 1];
        way.push_back(way.back() + std::hypot(step.x, step.y));
    }
    // Starts at 1 so that next - 1 is valid, and only moves forward, as the lengths asked for grow
    // from stone to stone.
    size_t next = 1;
    for (int stone = 0; stone < stones; stone++) {
        // Divided by stones and not by one less, because the curve ends where it starts. Of 28
        // stones the last stands at 27/28 of the way, which also keeps the search inside the
        // vector, and stone 7 stands at a quarter, at the top.
        const float here = way.back() * float(stone) / float(stones);
        while (way[next] < here) next++;
        const Vec2 from = curve[next - 1], step = curve[next] - from;
        const Vec2 at = from + step * ((here - way[next - 1]) / (way[next] - way[next - 1]));
        Stone(k, {at.x, at.y, z}, 0.0115, 0.006, gem);
    }
}

// Sits where the body curves away.
void Screw(KeyParts& k, Vec2 at, uint8_t metal) {
    // Line takes no place of its own as Panel does, so the slot's ends are worked out from `at`.
    // Its z is 0.0005 before the head's face, which domes to about -0.047 - 0.002 = -0.049.
    k.Panel(k.o.Super(0.011, 0.011, 2, 18), {-0.047, -0.039, 0.00385, 0.002, 2}, metal, at);
    k.Line(2, {{at.x - 0.0077f, at.y}, {at.x + 0.0077f, at.y}}, {.w = 0.00308, .z = -0.0495, .raised = -1},
           KeyParts::Gap);
}

}  // namespace

void MakeCarbon(KeyParts& k, Color accent) {
    const auto carbon = k.Add(Surface::Carbon, 0.10, 0.10, 0.10),
               metal = k.Add(Surface::Satin, 0.72, 0.73, 0.76);
    const auto stripe = k.Add(Surface::Paint, accent), leather = k.Add(Surface::Leather, 0.08, 0.07, 0.065);
    const auto gem = k.Add(Surface::Gem, accent), thread = k.Add(Surface::Matte, 0.70, 0.68, 0.64);
    const Points shape = k.o.RoundPoly(
        {{0.13, -0.24}, {0.16, 0.1}, {0.085, 0.27}, {-0.085, 0.27}, {-0.16, 0.1}, {-0.13, -0.24}}, 0.045, 5);
    // The front half comes to 0.046 + 0.012 = 0.058 before the plane, and the stripe at -0.0585
    // just clears it. A thicker or rounder front would swallow the stripe.
    k.Shell(shape, {0.046, 0.026, 0.012, carbon}, {0.042, 0.02, 0.006, metal}, {0.002, 0.0095, 0.009, metal});
    k.Line(1, {{-0.115, -0.16}, {0.115, 0.03}}, {.w = 0.026, .z = -0.0585}, stripe);
    k.Medallion({0.044, {0, 0.155}, -0.06, gem, Emblem::Hex, metal});
    k.Buttons({k.o.Super(0.032, 0.032, 2, 22), -0.062, -0.05, 0.0054, 0.004, metal, 0.044, KeyParts::Groove},
              {{{0.055, 0.035}, "lock"}, {{-0.055, -0.05}, "unlock"}, {{0.055, -0.135}, "trunk"}});
    // A strap's radius counts towards the place of the ring: 0.33 + 0.055 + 0.12 = 0.505 here, and
    // 0.6 + 0.05 + 0.12 = 0.77 in MakeLimited.
    k.Strap({0, 0.33}, 0.055, 0.016, leather, thread, -0.0068);
    k.Metal({{0, 0.27}, 0.1, 0.05, 0.02, 0.02, 0.008}, metal);
    k.SplitRing({0, 0.505});
}

void MakeLacquer(KeyParts& k, Color accent) { LacquerKey(k, accent); }
void MakeLacquerPaint(KeyParts& k, Color paint) { LacquerKey(k, paint); }

void MakeLuxury(KeyParts& k, Color accent) {
    const auto metal = k.Add(Surface::Chrome, 0.82, 0.84, 0.88),
               leather = k.Add(Surface::Leather, 0.20, 0.11, 0.07);
    const auto thread = k.Add(Surface::Matte, 0.80, 0.76, 0.68), crystal = k.Add(Surface::Gem, accent);
    LuxuryKey(k, {metal, leather, thread, crystal, KeyParts::Chrome});
}

void MakeLuxuryGold(KeyParts& k, Color accent) {
    const auto gold = k.Add(Surface::Metal, 1.00, 0.77, 0.34),
               leather = k.Add(Surface::Leather, 0.30, 0.04, 0.05);
    const auto thread = k.Add(Surface::Matte, 0.95, 0.80, 0.50), crystal = k.Add(Surface::Gem, accent);
    LuxuryKey(k, {gold, leather, thread, crystal, gold});
}

void MakeHyper(KeyParts& k, Color accent) {
    const auto titanium = k.Add(Surface::Satin, 0.66, 0.67, 0.69),
               frame = k.Add(Surface::Chrome, 0.86, 0.87, 0.90);
    const auto enamel = k.Add(Surface::Gem, accent), guilloche = k.Add(Surface::Gem, 0.95, 0.95, 0.97);
    const Points panel = k.o.Super(0.118, 0.205, 3.4, 48);
    k.Body(k.o.Super(0.16, 0.275, 3.4, 56), {0.046, 0.026, 0.008, 0.008, 5}, titanium);
    k.Panel(panel, {-0.058, -0.044, 0.006, 0.006, 5}, enamel);
    k.Rim(1, {.o = panel, .off = 0.002, .z = -0.05, .r = 0.0075, .rz = 0.007, .seg = 8}, frame);
    // Five ellipses around y = 0.02, each 0.016 wider and 0.026 higher in its half axes than the
    // last. They lie 0.0005 before the enamel, whose face domes to about -0.058 - 0.006 = -0.064.
    for (auto [rx, ry] : {Vec2{0.03, 0.05}, {0.046, 0.076}, {0.062, 0.102}, {0.078, 0.128}, {0.094, 0.154}})
        k.Line(2, O::Ellipse(0, 0.02, rx, ry, 32), {.w = 0.0028, .z = -0.0645, .closed = true, .raised = -1},
               guilloche);
    for (Vec2 at : {Vec2{-0.115, -0.225}, {-0.115, 0.225}, {0.115, -0.225}, {0.115, 0.225}})
        Screw(k, at, frame);
    // One x and no lean serve all three buttons because the body's edge is almost upright here: at
    // y = 0.08 it has drawn in by less than 0.001 from its widest, 0.16.
    k.SideButtons({k.o.Super(0.022, 0.022, 2, 16), 0.008, 0.004, 0.003, frame},
                  {{{-0.158, 0.08, 0}}, {{-0.158, 0, 0}}, {{-0.158, -0.08, 0}}});
    k.Metal({{0, 0.29}, 0.09, 0.06, 0.025, 0.024, 0.01}, frame);
    k.Loop({0, 0.335}, 0.03, 0.01, 0.013, 18, 6, frame);
    k.SplitRing({0, 0.455}, frame, 0.009);
}

void MakeGold(KeyParts& k, Color) {
    const auto gold = k.Add(Surface::Metal, 1.00, 0.77, 0.34),
               onyx = k.Add(Surface::Marble, 0.03, 0.03, 0.035);
    // Asks the model directly, since Add has no room for the third argument.
    const auto diamond = k.m.AddMat(Surface::Gem, {0.92, 0.95, 1.00}, true);
    k.Body(k.o.Super(0.165, 0.28, 3, 56), {0.048, 0.028, 0.01, 0.01, 5}, gold);
    k.Panel(k.o.Super(0.1, 0.18, 3, 40), {-0.06, -0.046, 0.006, 0.006}, onyx);
    Setting(k, {0.128, 0.212}, -0.06, 28, diamond);
    k.Medallion({0.05, {0, 0.02}, -0.069, onyx, Emblem::Shield, gold, gold});
    k.Loop({0, 0.31}, 0.034, 0.011, 0.014, 18, 6, gold);
    k.SplitRing({0, 0.43}, gold, 0.009);
}

void MakeLimited(KeyParts& k, Color accent) {
    const auto titanium = k.Add(Surface::Satin, 0.62, 0.63, 0.66),
               carbon = k.Add(Surface::Carbon, 0.10, 0.10, 0.10);
    const auto ruby = k.m.AddMat(Surface::Gem, accent, true),
               leather = k.Add(Surface::Leather, 0.32, 0.05, 0.05);
    const auto thread = k.Add(Surface::Matte, 0.85, 0.80, 0.72);
    const Points panel = k.o.Profile({{0.03, 0.45}, {0.1, 0.1}, 12, 0.045, 0.05, 8});
    k.Body(k.o.Profile({{0, 0.1, 0.32, 0.48}, {0.12, 0.15, 0.15, 0.12}, 18, 0.05, 0.06, 8}),
           {0.046, 0.026, 0, 0.008}, titanium);
    k.Panel(panel, {-0.058, -0.044, 0.006, 0.004}, carbon);
    k.Rim(1, {.o = panel, .off = 0.002, .z = -0.052, .r = 0.006, .rz = 0.006}, KeyParts::Chrome);
    k.Rim(1, {.o = k.o.Super(0.048, 0.048, 2, 28), .at = {0, 0.33}, .z = -0.062, .r = 0.007, .rz = 0.006},
          KeyParts::Chrome);
    // This body's front is flat at -0.046, its bulge being 0, and the stone reaches back to just
    // there: -0.064 + 0.018. Its table comes to -0.082. The rim above, of radius 0.048, closes
    // around the stone's 0.045.
    Stone(k, {0, 0.33, -0.064}, 0.045, 0.018, ruby);
    k.Buttons(
        {k.o.Super(0.027, 0.027, 2, 18), -0.065, -0.054, 0.0045, 0.003, titanium, 0.042, KeyParts::Groove},
        {{{0, 0.21}, "lock"}, {{0, 0.13}, "unlock"}, {{0, 0.05}, "trunk"}});
    k.Strap({0, 0.6}, 0.05, 0.015, leather, thread, -0.0062);
    k.SplitRing({0, 0.77});
}

}  // namespace KeyModels
