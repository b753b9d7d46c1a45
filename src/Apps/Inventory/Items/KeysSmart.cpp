// Keys without a blade: smart keys, a display, cards.
#include "Apps/Inventory/Items/KeyDesigns.h"

namespace KeyModels {
namespace {

using Engine::Color;
using Engine::Surface;
using Emblem = KeyParts::Emblem;

// What carries the ring at the top of a smart key
void Hanger(KeyParts& k, const KeyParts::Block& neck, float loop, float ring) {
    // The neck's x serves all three parts, so they can't come apart sideways. In y the callers
    // keep them in step: the loop's foot has to reach into the neck, and the ring's centre is 0.12
    // above the loop's, as with 0.285 and 0.405.
    k.Metal(neck);
    k.Loop({neck.at.x, loop}, 0.026, 0.008, 0.011, 16, 6);
    k.SplitRing({neck.at.x, ring});
}

struct Rect {
    uint8_t front, back, gem, buttons;
};
// Braces are evaluated from left to right, so the materials are added in the order of the fields.
Rect AddRect(KeyParts& k) {
    return {k.Add(Surface::Plastic, 0.02, 0.02, 0.024), k.Add(Surface::Matte, 0.05, 0.05, 0.056),
            k.Add(Surface::Gem, 0.05, 0.08, 0.18), k.Add(Surface::Plastic, 0.012, 0.012, 0.015)};
}
void RectBody(KeyParts& k, const Rect& c) {
    // The halves differ: the front comes to 0.046 + 0.012 = 0.058 before the plane, the back only
    // to 0.044 + 0.008 = 0.052 behind it. The medallion below and the parts of RectRest are placed
    // by these two sums.
    k.Shell(k.o.RoundRect(0.29, 0.46, 0.085, 7), {0.046, 0.028, 0.012, c.front}, {0.044, 0.02, 0.008, c.back},
            {0.0015, 0.0075, 0.007});
    k.Medallion({0.052, {0, 0.1}, -0.059, c.gem, Emblem::Ticks});
}
// On the back: the cover of the emergency key with its release.
void RectRest(KeyParts& k) {
    // On the back z is positive and the face is 1. The line lies 0.0005 beyond the 0.052 to which
    // RectBody's back half domes, or it would sink into the shell.
    k.Line(1, O::RRect(0, 0, 0.2, 0.32, 0.03, 3),
           {.w = 0.004, .z = 0.0525, .closed = true, .raised = -1, .face = 1}, KeyParts::Gap);
    // The release straddles the lower edge of the cover: that edge is at y = -0.16, and the
    // release covers -0.182 to -0.158. Only d1 is given, as z1 is the side that shows here.
    k.Slab(1,
           {.o = k.o.Super(0.012, 0.012, 2, 18),
            .at = {0, -0.17},
            .z0 = 0.051,
            .z1 = 0.054,
            .bevel = 0.0042,
            .d1 = 0.002,
            .bseg = 2,
            .dr = 2},
           KeyParts::Steel);
    // The slot lies on the release's dome: 0.054 + 0.002, and 0.0005 more to stay visible.
    k.Line(2, {{-0.0084, -0.17}, {0.0084, -0.17}}, {.w = 0.00336, .z = 0.0565, .raised = -1, .face = 1},
           KeyParts::Gap);
    Hanger(k, {{0, 0.245}, 0.12, 0.05, 0.02, 0.02, 0.008}, 0.285, 0.405);
}

// Buttons and gem stand the other way round than in Rect. All fields are uint8_t, so values copied
// over in Rect's order would compile and swap the two materials.
struct Pebbles {
    uint8_t front, back, buttons, gem;
};
// One shape for three keys. They differ in the kind and color of the front half, in the emblem and
// in whether there is a fourth button.
void PebbleKey(KeyParts& k, Surface kind, Color front, Emblem emblem, bool startsTheEngine = false) {
    const Pebbles c{k.Add(kind, front), k.Add(Surface::Matte, 0.05, 0.05, 0.055),
                    k.Add(Surface::Plastic, 0.012, 0.012, 0.015), k.Add(Surface::Gem, 0.05, 0.06, 0.10)};
    k.Shell(k.o.Super(0.175, 0.275, 2.5, 56), {0.046, 0.03, 0.016, c.front}, {0.044, 0.024, 0.009, c.back},
            {0.0015, 0.007, 0.0065});
    k.Medallion({0.034, {0, 0.19}, -0.057, c.gem, emblem});
    std::vector<KeyParts::Place> buttons{
        {{0, 0.095}, "lock"}, {{0, 0.015}, "unlock"}, {{0, -0.065}, "trunk"}};
    // Goes on with the step of the other three, 0.08, from -0.065 to -0.145. The caps are 0.06
    // high, which leaves 0.02 between two of them for both their frames.
    if (startsTheEngine) buttons.push_back({{0, -0.145}, "start"});
    // Caps and frames share this outline; the frame only runs 0.0045 further out, so a new shape
    // fits both.
    const Points pill = k.o.RoundRect(0.11, 0.06, 0.028, 5);
    k.Buttons({.o = pill,
               .z0 = -0.06,
               .z1 = -0.049,
               .bevel = 0.0045,
               .dome = 0.004,
               .material = c.buttons,
               .icon = 0.046,
               .frame = {{.o = pill, .off = 0.0045, .z = -0.056, .r = 0.0035, .rz = 0.003, .seg = 5}}},
              buttons);
    Hanger(k, {{0, 0.29}, 0.07, 0.05, 0.02, 0.016, 0.008}, 0.325, 0.445);
}

struct CardColors {
    uint8_t card, trim, lines, buttons;
};
CardColors AddCard(KeyParts& k) {
    return {k.Add(Surface::Plastic, 0.02, 0.02, 0.024), k.Add(Surface::Satin, 0.75, 0.76, 0.79),
            k.Add(Surface::Matte, 0.16, 0.16, 0.18), k.Add(Surface::Rubber, 0.12, 0.12, 0.13)};
}

// What the display shows: the car, how far it still goes, its locks.
void DisplayScreen(KeyParts& k, uint8_t bright, uint8_t dim, uint8_t range) {
    // Draws at one z, 0.0002 before the screen's face, which MakeDisplay puts at -0.0615. The
    // icons below use the same z and have to be changed with it.
    const auto line = [&](const Points& points, float w, uint8_t ink, bool closed = false) {
        k.Line(3, points, {.w = w, .z = -0.0617, .closed = closed}, ink);
    };
    line(O::RRect(0, 0.1, 0.06, 0.13, 0.024, 3), 0.0055, bright, true);
    line(O::RRect(0, 0.105, 0.042, 0.05, 0.01, 2), 0.0045, bright, true);
    line(O::Arc(0, 0.1, 0.085, 215, 325, 12), 0.008, dim);
    // Lies over the right part of the dim arc, 75 of its 110 degrees, or about two thirds. It goes
    // round the helper because it needs a z of its own, 0.0002 nearer than the dim arc, or the two
    // would fight for the same place.
    k.Line(3, O::Arc(0, 0.1, 0.085, 250, 325, 8), {.w = 0.008, .z = -0.0619}, range);
    line({{-0.07, 0.2}, {-0.01, 0.2}}, 0.004, bright);
    for (float y : {0.188f, 0.176f}) line({{-0.07, y}, {-0.035, y}}, 0.004, dim);
    k.m.Icon("lock", {0.065, 0.195}, 0.034, -0.0617, bright);
    line({{-0.07, -0.045}, {0.07, -0.045}}, 0.003, dim);
    k.m.Icon("lock", {-0.06, -0.025}, 0.03, -0.0617, bright);
    k.m.Icon("unlock", {0, -0.025}, 0.03, -0.0617, bright);
    k.m.Icon("trunk", {0.06, -0.025}, 0.03, -0.0617, bright);
}

}  // namespace

void MakeRectSmart(KeyParts& k, Color) {
    const Rect c = AddRect(k);
    RectBody(k, c);
    // The frames nearly fill the row: each reaches about 0.03 + 0.002 + 0.004 = 0.036 from its
    // centre, so two of them take 0.072 of the 0.075 between buttons. Larger caps need a wider
    // step.
    k.Buttons({.o = k.o.Super(0.027, 0.027, 2, 20),
               .z0 = -0.058,
               .z1 = -0.047,
               .bevel = 0.0045,
               .dome = 0.004,
               .material = c.buttons,
               .icon = 0.044,
               .frame = {{.o = k.o.Super(0.03, 0.03, 2, 20),
                          .off = 0.002,
                          .z = -0.054,
                          .r = 0.004,
                          .rz = 0.0035,
                          .seg = 5}}},
              {{{-0.075, -0.12}, "lock"}, {{0, -0.12}, "unlock"}, {{0.075, -0.12}, "trunk"}});
    RectRest(k);
}

void MakeRectSide(KeyParts& k, Color) {
    RectBody(k, AddRect(k));
    // The left edge is straight up to y = 0.23 - 0.085 = 0.145 either way, so the three buttons
    // share one x and need no lean. Further up or down they would reach the rounded corner.
    k.SideButtons({k.o.RoundRect(0.036, 0.06, 0.016, 4), 0.01, 0.006, 0.003, KeyParts::Chrome},
                  {{{-0.147, 0.1, -0.01}}, {{-0.147, 0.02, -0.01}}, {{-0.147, -0.06, -0.01}}});
    RectRest(k);
}

void MakeDisplay(KeyParts& k, Color) {
    const auto body = k.Add(Surface::Matte, 0.04, 0.04, 0.045),
               glass = k.Add(Surface::Glass, 0.02, 0.022, 0.028);
    const auto screen = k.Add(Surface::Emit, 0.06, 0.16, 0.34),
               bright = k.Add(Surface::Emit, 0.55, 0.80, 1.00);
    const auto dim = k.Add(Surface::Emit, 0.1735, 0.296, 0.454),
               range = k.Add(Surface::Emit, 0.35, 0.95, 0.55);
    const Points shape = k.o.RoundRect(0.3, 0.52, 0.09, 7);
    // Thinner before the plane than behind it, and domed only at the back, because the glass makes
    // up the front.
    k.Slab(0, {.o = shape, .z0 = -0.044, .z1 = 0.048, .bevel = 0.022, .d1 = 0.008, .bseg = 3, .dr = 4}, body);
    k.Panel(k.o.RoundRect(0.278, 0.498, 0.08, 7), {-0.056, -0.042, 0.006, 0.004}, glass);
    k.Rim(1, {.o = shape, .off = 0.0005, .z = -0.043, .r = 0.0065, .rz = 0.006, .seg = 8}, KeyParts::Chrome);
    // Runs through the face of the glass, which domes to about -0.056 - 0.004 = -0.06: the screen
    // starts before it and ends behind it, so it doesn't float.
    k.Slab(2,
           {.o = k.o.RoundRect(0.21, 0.3, 0.028, 5),
            .at = {0, 0.07},
            .z0 = -0.0615,
            .z1 = -0.059,
            .bevel = 0.001},
           screen);
    DisplayScreen(k, bright, dim, range);
    k.Rim(1, {.o = k.o.Super(0.03, 0.03, 2, 20), .at = {0, -0.16}, .z = -0.057, .r = 0.004, .rz = 0.0035},
          KeyParts::Chrome);
    k.SideButtons({k.o.RoundRect(0.03, 0.055, 0.014, 4), 0.008, 0.005, 0.003, KeyParts::Chrome},
                  {{{-0.152, 0.13, 0}}, {{-0.152, 0.05, 0}}, {{-0.152, -0.03, 0}}});
    Hanger(k, {{0, 0.27}, 0.11, 0.05, 0.02, 0.02, 0.008}, 0.31, 0.43);
}

void MakePebble(KeyParts& k, Color) { PebbleKey(k, Surface::Plastic, {0.02, 0.02, 0.024}, Emblem::Oval); }
void MakePebblePaint(KeyParts& k, Color paint) { PebbleKey(k, Surface::Paint, paint, Emblem::Ticks); }
void MakePebble4(KeyParts& k, Color) {
    PebbleKey(k, Surface::Plastic, {0.02, 0.02, 0.024}, Emblem::Shield, true);
}

void MakeCard(KeyParts& k, Color) {
    const CardColors c = AddCard(k);
    const Points shape = k.o.RoundRect(0.32, 0.5, 0.07, 7);
    k.Body(shape, {0.026, 0.014, 0.004, 0.004}, c.card);
    k.PartingSeam(shape);
    // A band around the card: 0.327 wide against 0.32, and 0.032 to each side against the body's
    // 0.026 + 0.004 = 0.03, so it shows on both faces and both edges. It begins at y = 0.14, well
    // above the top button, which ends at 0.098.
    k.Slab(1,
           {.o = k.o.RoundRect(0.327, 0.1, 0.03, 5),
            .at = {0, 0.19},
            .z0 = -0.032,
            .z1 = 0.032,
            .bevel = 0.012,
            .d0 = 0.002,
            .d1 = 0.002,
            .bseg = 2,
            .dr = 2},
           c.trim);
    k.Buttons({k.o.Super(0.038, 0.038, 2, 20), -0.036, -0.024, 0.0054, 0.004, c.buttons, 0.046},
              {{{0, 0.06}, "lock"}, {{0, -0.04}, "unlock"}, {{0, -0.14}, "trunk"}});
    // Neck, loop and ring as in Hanger but with a smaller loop, and moved to the left; the three
    // have to share the x of -0.11.
    k.Metal({{-0.11, 0.27}, 0.07, 0.07, 0.02, 0.014, 0.006});
    k.Loop({-0.11, 0.31}, 0.022, 0.007, 0.009, 14, 6);
    k.SplitRing({-0.11, 0.43});
}

void MakeCardThin(KeyParts& k, Color) {
    const CardColors c = AddCard(k);
    const Points shape = k.o.RoundRect(0.34, 0.54, 0.045, 7);
    k.Slab(0, {.o = shape, .z0 = -0.009, .z1 = 0.009, .bevel = 0.006, .bseg = 2}, c.card);
    // The rim's 0.0095 is just more than the card's half thickness of 0.009, so a single rim
    // covers the edge from face to face.
    k.Rim(1, {.o = shape, .off = 0.0005, .r = 0.0045, .rz = 0.0095}, c.trim);
    for (int i = 0; i < 7; i++) {
        const float y = -0.2f + 0.012f * float(i);
        k.Line(1, {{-0.14, y}, {0.14, y}}, {.w = 0.0035, .z = -0.0096}, c.lines);
    }
    // The arcs run from -50 to 50 degrees and so open to the right; the small ring below marks
    // their common centre.
    for (float r : {0.025f, 0.045f, 0.065f})  // the sign of what is read without a touch
        k.Line(1, O::Arc(0, 0.12, r, -50, 50, 8), {.w = 0.006, .z = -0.0096}, c.trim);
    k.Line(1, O::Ring(0, 0.12, 0.008, 8), {.w = 0.006, .z = -0.0096, .closed = true}, c.trim);
    // Nine upright lines from x = -0.15 to 0.15. They lie at -0.0094, behind the stripes and the
    // sign at -0.0096, so those stay whole where they cross.
    for (int i = 0; i < 9; i++) {
        const float x = -0.15f + 0.0375f * float(i);
        k.Line(1, {{x, 0.24}, {x, -0.24}}, {.w = 0.0018, .z = -0.0094}, c.lines);
    }
    k.Slab(1,
           {.o = k.o.RoundRect(0.07, 0.055, 0.01, 3),
            .at = {-0.09, -0.06},
            .z0 = -0.0105,
            .z1 = -0.0085,
            .bevel = 0.001},
           c.trim);
    // Drawn, not cut, so it has to be thicker than the card: 0.0105 against 0.009. The ring's
    // centre is 0.12 above it, at the same x.
    k.Hole({-0.125, 0.225}, 0.016, 0.0105);
    k.SplitRing({-0.125, 0.345});
}

}  // namespace KeyModels
