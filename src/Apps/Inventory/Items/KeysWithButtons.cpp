// Keys with a remote control in their head.
#include <cmath>
#include <numbers>

#include "Apps/Inventory/Items/KeyDesigns.h"

namespace KeyModels {
namespace {

using Engine::Color;
using Engine::Surface;
using Emblem = KeyParts::Emblem;

// Filled by position in AddFlip, so the fields must keep the order of the braces there. Each one
// holds what Add returned and is handed on later as a part's material.
struct Flip {
    uint8_t body, buttons, gem;
};
Flip AddFlip(KeyParts& k, Color buttons, Color gem) {
    // Values in braces are worked out from left to right, so the materials are added in a fixed
    // order: plastic, rubber, gem.
    return {k.Add(Surface::Plastic, 0.03, 0.03, 0.034), k.Add(Surface::Rubber, buttons),
            k.Add(Surface::Gem, gem)};
}

// The blade folds out of the body. What lies on an insert lies so much further in front.
void FlipBody(KeyParts& k, const Flip& c) {
    // The half ellipses add 0.035 below and 0.06 above, so the outline reaches from y -0.035 to
    // 0.56. Between the two equal half widths of 0.15 the curve bulges a little, to about 0.153.
    const Points shape =
        k.o.Profile({{0, 0.12, 0.30, 0.42, 0.50}, {0.10, 0.128, 0.15, 0.15, 0.125}, 22, 0.035, 0.06, 8});
    k.Body(shape, {0.042, 0.02, 0.011, 0.006}, c.body);
    k.PartingSeam(shape);
}
// The front faces negative z, which is why `forward` is subtracted. With 0.011 the medallion goes
// from -0.055 to -0.066 and the buttons from -0.058 to -0.069.
void FlipRest(KeyParts& k, const Flip& c, Emblem emblem, float forward = 0) {
    k.Medallion({0.042, {0, 0.455}, -0.055f - forward, c.gem, emblem});
    k.Buttons({k.o.RoundRect(0.12, 0.072, 0.032, 5), -0.058f - forward, -0.044f - forward, 0.0072, 0.005,
               c.buttons, 0.05},
              {{{0, 0.33}, "lock"}, {{0, 0.225}, "unlock"}, {{0, 0.12}, "trunk"}});
    // The layer stays set on the model until it is changed, and V lifts new points by it. The tube
    // below is solid and must not inherit a lift from what came before.
    k.m.Layer = 0;
    k.m.Tube({0.09, -0.005, 0}, {0.13, -0.005, 0}, 0.027, 0.027, 18, KeyParts::Chrome, false);
    k.Metal({{0, -0.035}, 0.13, 0.07, 0.025, 0.026, 0.01});
    k.LaserCut(0.045, -0.065, -0.505);
    k.Loop({0, 0.575}, 0.032, 0.009, 0.011, 18, 6);
    // The ring's centre lies 0.12 above that of the loop, 0.695 against 0.575. The other keys here
    // keep the same distance from their loop or hole, so move both together.
    k.SplitRing({0, 0.695});
}

struct Remote {
    uint8_t head, buttons, gem;
};
Remote AddRemote(KeyParts& k) {
    return {k.Add(Surface::Plastic, 0.03, 0.03, 0.034), k.Add(Surface::Rubber, 0.20, 0.20, 0.22),
            k.Add(Surface::Gem, 0.05, 0.05, 0.06)};
}
void RemoteHead(KeyParts& k, const Remote& c) {
    // With its ends of 0.03 and 0.045 the head reaches from y 0.10 to 0.515.
    const Points shape =
        k.o.Profile({{0.13, 0.24, 0.4, 0.47}, {0.112, 0.138, 0.134, 0.104}, 16, 0.03, 0.045, 8});
    k.Body(shape, {0.038, 0.018, 0.009, 0.005}, c.head);
    k.PartingSeam(shape);
}
void RemoteRest(KeyParts& k, const Remote& c) {
    k.Medallion({0.03, {0, 0.175}, -0.047, c.gem, Emblem::Oval});
    // At this height the head is still about 0.12 wide to either side, so x 0.085 lies within it.
    // The hole also has to clear the alarm button of MakeRemote2, which is at the same height and
    // reaches to x 0.035.
    k.Hole({0.085, 0.43}, 0.016, 0.04);
    k.Collar(0.12, 0.03, 0.118);
    k.DoubleCut(-0.307);
    k.SplitRing({0.085, 0.55});
}

}  // namespace

// The colour passed in has no name because the design brings its own; the other Make functions
// here do the same.
void MakeFlipLada(KeyParts& k, Color) {
    const Flip c = AddFlip(k, {0.17, 0.17, 0.19}, {0.05, 0.05, 0.06});
    FlipBody(k, c);
    FlipRest(k, c, Emblem::Bars);
}

void MakeFlipChrome(KeyParts& k, Color) {
    const Flip c = AddFlip(k, {0.17, 0.17, 0.19}, {0.05, 0.05, 0.06});
    const auto insert = k.Add(Surface::Satin, 0.76, 0.77, 0.80);
    FlipBody(k, c);
    // The insert comes forward to -0.06. A medallion left at -0.055 would be hidden behind it,
    // hence the 0.011 given to FlipRest below.
    k.Panel(k.o.Profile({{0.03, 0.5}, {0.07, 0.085}, 12, 0.03, 0.05, 6}), {-0.06, -0.035, 0.008, 0.003, 3},
            insert);
    FlipRest(k, c, Emblem::Oval, 0.011);
}

void MakeFlipVag(KeyParts& k, Color) {
    const Flip c = AddFlip(k, {0.08, 0.08, 0.09}, {0.05, 0.07, 0.15});
    FlipBody(k, c);
    FlipRest(k, c, Emblem::Ticks);
}

void MakeRemote3(KeyParts& k, Color) {
    const Remote c = AddRemote(k);
    RemoteHead(k, c);
    // An exponent of 2 with equal radii gives circles. Lock and unlock are 0.11 apart and 0.072
    // wide, which leaves 0.038 between them.
    k.Buttons({k.o.Super(0.036, 0.036, 2, 20), -0.054, -0.041, 0.0063, 0.005, c.buttons, 0.044},
              {{{-0.055, 0.35}, "lock"}, {{0.055, 0.35}, "unlock"}, {{0, 0.265}, "trunk"}});
    RemoteRest(k, c);
}

void MakeRemote2(KeyParts& k, Color) {
    const Remote c = AddRemote(k);
    const auto alarm = k.Add(Surface::Rubber, 0.60, 0.07, 0.07);
    RemoteHead(k, c);
    k.Buttons({k.o.RoundRect(0.13, 0.065, 0.03, 5), -0.054, -0.041, 0.0063, 0.005, c.buttons, 0.048},
              {{{0, 0.36}, "lock"}, {{0, 0.27}, "unlock"}});
    // Its lower edge is at 0.43 - 0.015 = 0.415, and the lock button ends at 0.3925, so the two
    // stay apart. It carries no icon and stands out less, -0.048 against -0.054.
    k.Buttons({k.o.RoundRect(0.07, 0.03, 0.014, 4), -0.048, -0.037, 0.0045, 0.003, alarm}, {{{0, 0.43}}});
    RemoteRest(k, c);
}

void MakeWedge(KeyParts& k, Color) {
    const auto body = k.Add(Surface::Plastic, 0.025, 0.025, 0.03),
               buttons = k.Add(Surface::Rubber, 0.16, 0.16, 0.18);
    const auto gem = k.Add(Surface::Gem, 0.05, 0.08, 0.16);
    // Kept under a name because the side buttons below read their place from the same heights and
    // widths; a change of shape then moves them along.
    const O::Body drop{{0, 0.08, 0.22, 0.36, 0.44}, {0.06, 0.118, 0.155, 0.122, 0.062}, 22, 0.025, 0.035, 8};
    const Points shape = k.o.Profile(drop);
    k.Body(shape, {0.037, 0.018, 0.012, 0.006, 5}, body);
    k.PartingSeam(shape);
    k.Medallion({0.045, {0, 0.245}, -0.052, gem, Emblem::Ticks});
    std::vector<KeyParts::Edge> along;  // half sunk into the edge, wherever that is
    for (float y : {0.3f, 0.235f, 0.17f}) {
        // The second width, taken 0.01 higher, gives the slope of the edge. At y 0.3 the widths
        // are about 0.1417 and 0.1386, so the edge leans by atan(0.31), about 17 degrees. Where
        // the body widens upwards the lean is negative.
        const float width = O::Cr(drop.ys, drop.ws, y), above = O::Cr(drop.ys, drop.ws, y + 0.01f);
        const float lean = std::atan((width - above) / 0.01f) * 180 / std::numbers::pi_v<float>;
        // The minus on the width puts the buttons on the left edge, and 0.01 moves them inwards:
        // at y 0.3 x is about -0.132.
        along.push_back({{0.01f - width, y, 0}, -lean});
    }
    k.SideButtons({k.o.RoundRect(0.046, 0.05, 0.016, 4), 0.012, 0.007, 0.004, buttons}, along);
    k.Hole({0, 0.405}, 0.018, 0.039);
    k.Collar(0.11, 0.03, -0.012);
    k.LaserCut(0.044, -0.025, -0.445);
    k.SplitRing({0, 0.525});
}

void MakeSpine(KeyParts& k, Color) {
    const auto body = k.Add(Surface::Plastic, 0.02, 0.02, 0.024),
               insert = k.Add(Surface::Satin, 0.78, 0.79, 0.81);
    const auto buttons = k.Add(Surface::Plastic, 0.015, 0.015, 0.018),
               gem = k.Add(Surface::Gem, 0.04, 0.05, 0.08);
    const auto red = k.Add(Surface::Plastic, 0.62, 0.06, 0.07);
    const Points shape =
        k.o.Profile({{0, 0.07, 0.24, 0.44, 0.56}, {0.075, 0.118, 0.146, 0.142, 0.112}, 26, 0.025, 0.065, 10});
    k.Body(shape, {0.05, 0.026, 0.013, 0.006}, body);
    k.Rim(1, {.o = shape, .off = 0.002, .r = 0.0085, .rz = 0.009, .seg = 8}, KeyParts::Chrome);
    // The insert's front is at -0.068, so what lies on it has to start further forward: the
    // medallion at -0.075, the buttons at -0.076. Their backs at -0.064 lie behind that front, so
    // no gap shows at their foot.
    k.Panel(k.o.Profile({{0.03, 0.55}, {0.036, 0.052}, 14, 0.022, 0.035, 6}),
            {-0.068, -0.05, 0.007, 0.004, 3}, insert);
    k.Medallion({0.038, {0, 0.53}, -0.075, gem, Emblem::Ticks});
    k.Buttons(
        {.o = k.o.Super(0.029, 0.029, 2, 22),
         .z0 = -0.076,
         .z1 = -0.064,
         .bevel = 0.0054,
         .dome = 0.004,
         .material = buttons,
         .icon = 0.048,
         .frame =
             {{.o = k.o.Super(0.032, 0.032, 2, 22), .off = 0.001, .z = -0.071, .r = 0.005, .rz = 0.004}}},
        {{{0, 0.4}, "lock"}, {{0, 0.3}, "unlock"}, {{0, 0.2}, "trunk"}});
    k.Buttons({k.o.RoundRect(0.05, 0.03, 0.014, 4), -0.075, -0.064, 0.0045, 0.003, red}, {{{0, 0.105}}});

    // Joins body and blade: it spans y -0.037 to 0.013, while the body ends at -0.025 and the
    // blade starts at -0.03. Shifting one of the three can open a gap.
    k.Slab(
        0,
        {.o = k.o.RoundRect(0.11, 0.05, 0.02, 4), .at = {0, -0.012}, .z0 = -0.03, .z1 = 0.03, .bevel = 0.01},
        KeyParts::Chrome);
    // Listed down the left side and up the right, which is counter-clockwise as the outline
    // functions need it.
    const Points blade = k.o.RoundPoly(
        {{-0.034, -0.03}, {-0.034, -0.16}, {-0.018, -0.19}, {0.018, -0.19}, {0.034, -0.16}, {0.034, -0.03}},
        0.008, 3);
    k.Slab(0, {.o = blade, .z0 = -0.013, .z1 = 0.013, .bevel = 0.005, .bseg = 2}, KeyParts::Steel);
    Points wave;
    // Fifteen points make 14 steps, so u runs from 0 to 1 with both ends included. The line swings
    // 0.012 to either side, 1.1 times over, from y -0.045 to -0.165, and so stays inside the
    // blade.
    for (int i = 0; i < 15; i++) {
        const float u = float(i) / 14;
        wave.push_back({0.012f * std::sin(2.2f * std::numbers::pi_v<float> * u), -0.045f - 0.12f * u});
    }
    // The same line goes on both sides, 0.0007 outside the blade's faces at -0.013 and 0.013.
    for (int face : {-1, 1})
        k.Line(1, wave, {.w = 0.022, .z = float(face) * 0.0137f, .raised = -1, .face = face},
               KeyParts::Groove);
    k.Loop({0, 0.645}, 0.028, 0.009, 0.012, 18, 6);
    k.SplitRing({0, 0.765});
}

}  // namespace KeyModels
