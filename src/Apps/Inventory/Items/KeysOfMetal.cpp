// Keys that are turned in a lock: Soviet ones, those of the eighties and nineties, motorcycles.
#include "Apps/Inventory/Items/KeyDesigns.h"

namespace KeyModels {
namespace {

using Engine::Color;
using Engine::Surface;
using Engine::Vec2;

// The cut of both ignition keys, in TwoKeys and in KeyWithAlarm. IgnitionCut copies it into a
// vector because that is what SingleCut takes.
constexpr float ignitionCut[] = {0.022, 0.009, 0.028, 0.014, 0.02, 0.03};
std::vector<float> IgnitionCut() { return {std::begin(ignitionCut), std::end(ignitionCut)}; }

// On one ring: the door's key in `door`, and before it that of the ignition with a head of `head`.
void TwoKeys(KeyParts& k, uint8_t head, uint8_t door) {
    // The pushes work from the inside out: the second brings the hole of the door's key, at y =
    // 0.385, to the origin, and the first turns the key about that point and carries it to the
    // ring. From the ring's centre at y = 0.505 the hole is then 0.1023 away in y and 0.06272 in
    // z, together 0.12, just as far as the ignition key's hole. Another place has to keep that
    // distance, or the key no longer hangs on the ring.
    k.m.Push({0, 0.4027, 0.06272}, {8, -10, 24});
    k.m.Push({0, -0.385, 0});
    k.Slab(0,
           {.o = k.o.Super(0.092, 0.092, 2, 40),
            .at = {0, 0.355},
            .z0 = -0.011,
            .z1 = 0.011,
            .bevel = 0.006,
            .bseg = 2},
           door);
    // A hole is drawn and not cut, so its half thickness has to exceed that of what it goes
    // through: 0.013 against the bow's 0.011. With less it would be buried in the metal. The same
    // holds for the other holes here, mostly with 0.002 to spare.
    k.Hole({0, 0.385}, 0.022, 0.013, door);
    // The foot spans y = 0.242 to 0.268 and so hides both joints: the bow ends at 0.355 - 0.092 =
    // 0.263 and the blade at 0.245.
    k.Metal({{0, 0.255}, 0.11, 0.026, 0.008, 0.009, 0.004, 6}, door);
    k.SingleCut(0.0375, -0.055, 0.245, {0.0175, 0.0075, 0.0235, 0.0115}, 0.009, door);
    // Both frames have to be gone before the ignition key and the ring, which are given in the
    // model's own frame.
    k.m.Pop();
    k.m.Pop();

    const Points shape =
        k.o.RoundPoly({{0.122, 0.165}, {0.14, 0.425}, {-0.14, 0.425}, {-0.122, 0.165}}, 0.05, 5);
    k.Body(shape, {0.03, 0.013, 0.004, 0.004, 3}, head);
    // Ribs works on one face per call, and its z needs the sign of that face. 0.0345 is the body's
    // 0.03 + 0.004, and 0.0005 more to stay clear of the bulge.
    for (int face : {-1, 1})
        k.Ribs(0.095, {0.195, 0.227, 0.259, 0.291}, 0.011, float(face) * 0.0345f, head, face);
    k.Hole({0, 0.385}, 0.024, 0.032);
    k.Collar(0.13, 0.032, 0.152);
    k.SingleCut(0.044, -0.29, 0.14, IgnitionCut(), 0.0105);
    k.SplitRing({0, 0.505});
}

// The fob of an alarm with a screen, and the key of the ignition behind it.
struct AlarmColors {
    uint8_t body, frame, screen, drawing, buttons, head;
};
// Braces are evaluated from left to right, so the materials are added in the order of the fields.
// The callers choose the first three; the drawing, the buttons and the key's head are the same for
// both fobs.
AlarmColors AddAlarm(KeyParts& k, Color body, Color frame, Color screen) {
    return {k.Add(Surface::Plastic, body),
            k.Add(Surface::Satin, frame),
            k.Add(Surface::Emit, screen),
            k.Add(Surface::Emit, 0.05, 0.08, 0.07),
            k.Add(Surface::Rubber, 0.20, 0.20, 0.22),
            k.Add(Surface::Rubber, 0.05, 0.05, 0.055)};
}

void AlarmScreen(KeyParts& k, uint8_t ink) {
    // The whole drawing shares one z, 0.0008 before the face of the screen, which AlarmFob puts at
    // -0.066. If one moves, the other has to follow.
    const auto line = [&](const Points& points, float w, bool closed = false) {
        k.Line(3, points, {.w = w, .z = -0.0668, .closed = closed}, ink);
    };
    line(O::RRect(-0.045, 0.11, 0.07, 0.15, 0.025, 3), 0.007, true);
    line(O::RRect(-0.045, 0.115, 0.05, 0.05, 0.01, 2), 0.006, true);
    // Four bars on a common foot at y = 0.105, each 0.014 higher than the last: 0.01, 0.024, 0.038
    // and 0.052.
    for (auto [x, top] : {Vec2{0.03, 0.115}, {0.046, 0.129}, {0.062, 0.143}, {0.078, 0.157}})
        line({{x, 0.105}, {x, top}}, 0.009);
    k.m.Icon("lock", {0.06, 0.165}, 0.05, -0.0668, ink);
    for (float r : {0.022f, 0.036f}) line(O::Arc(0.06, 0.06, r, 35, 145, 6), 0.005);
}

void AlarmFob(KeyParts& k, const AlarmColors& c) {
    // As in TwoKeys, the inner push brings the point the fob hangs by, its loop at (0.1, 0.285),
    // to the origin, and the outer one turns and places it. The ring of KeyWithAlarm has its
    // centre at y = 0.62, which is 0.06484 away in y and 0.10098 in z, again 0.12 together.
    k.m.Push({0, 0.55516, 0.10098}, {0, 0, -10});
    k.m.Push({-0.1, -0.285, 0});
    const Points body = k.o.RoundRect(0.32, 0.56, 0.11, 7);
    k.Body(body, {0.045, 0.022, 0.01, 0.005}, c.body);
    k.PartingSeam(body);
    k.Panel(k.o.RoundRect(0.27, 0.27, 0.055, 6), {-0.061, -0.04, 0.008, 0.002, 2}, c.frame, {0, 0.105});
    // The screen starts before the frame's face, which domes to about -0.063, and ends behind it
    // at -0.058, so no gap opens around its edge.
    k.Slab(2,
           {.o = k.o.RoundRect(0.215, 0.2, 0.03, 5),
            .at = {0, 0.11},
            .z0 = -0.066,
            .z1 = -0.058,
            .bevel = 0.003},
           c.screen);
    AlarmScreen(k, c.drawing);
    k.Buttons({k.o.Super(0.04, 0.04, 2, 20), -0.058, -0.044, 0.0072, 0.006, c.buttons, 0.05},
              {{{-0.065, -0.1}, "lock"},
               {{0.065, -0.1}, "unlock"},
               {{-0.065, -0.2}, "trunk"},
               {{0.065, -0.2}, "horn"}});
    // Tube belongs to the model and takes no layer, so the layer is set by hand; the calls before
    // it left off with the screen and the buttons.
    k.m.Layer = 0;
    k.m.Tube({-0.1, 0.27, 0}, {-0.1, 0.33, 0}, 0.02, 0.016, 10, c.body);
    k.Loop({0.1, 0.285}, 0.028, 0.009, 0.012, 16, 6, c.body);
    k.m.Pop();
    k.m.Pop();
}

void KeyWithAlarm(KeyParts& k, const AlarmColors& c) {
    AlarmFob(k, c);
    // The key hangs on the same ring as the fob: its hole at 0.395 is carried to y = 0.5, which is
    // 0.62 - 0.12, and the key turns about it.
    k.m.Push({0, 0.5, 0}, {0, 0, 12});
    k.m.Push({0, -0.395, 0});
    k.Body(k.o.Profile({{0.17, 0.3, 0.4}, {0.1, 0.12, 0.1}, 10, 0.02, 0.04, 6}),
           {0.032, 0.016, 0.004, 0.004, 3}, c.head);
    k.Line(1, O::Ring(0, 0.27, 0.05, 16), {.w = 0.008, .z = -0.0365, .closed = true}, c.head);
    k.Hole({0, 0.395}, 0.022, 0.034);
    k.Collar(0.13, 0.03, 0.158);
    k.SingleCut(0.044, -0.275, 0.145, IgnitionCut(), 0.0105);
    k.m.Pop();
    k.m.Pop();
    k.SplitRing({0, 0.62});
}

// The rubber head of a classic key
void Head(KeyParts& k, const Points& shape, uint8_t material, Vec2 at = {}) {
    // The face comes to about -(0.034 + 0.006) = -0.04 in the middle, and the classic keys count
    // on it: ribs and stitches lie at -0.0425, most medallions at -0.045, and the holes are 0.036
    // against the 0.034 here. A change of this bulk has to go through all of them.
    k.Body(shape, {0.034, 0.016, 0.006, 0.006}, material, at);
}

}  // namespace

void MakeSovietPair(KeyParts& k, Color) {
    const auto head = k.Add(Surface::Plastic, 0.035, 0.03, 0.028),
               brass = k.Add(Surface::Satin, 0.86, 0.71, 0.43);
    TwoKeys(k, head, brass);
}

void MakeSovietSteel(KeyParts& k, Color) {
    const auto head = k.Add(Surface::Satin, 0.74, 0.75, 0.78), door = k.Add(Surface::Satin, 0.78, 0.80, 0.83);
    TwoKeys(k, head, door);
}

void MakePager(KeyParts& k, Color) {
    KeyWithAlarm(k, AddAlarm(k, {0.03, 0.03, 0.034}, {0.70, 0.72, 0.76}, {0.40, 0.62, 0.56}));
}

void MakePagerSilver(KeyParts& k, Color) {
    KeyWithAlarm(k, AddAlarm(k, {0.60, 0.61, 0.64}, {0.08, 0.08, 0.09}, {0.32, 0.52, 0.86}));
}

void MakeClassicOval(KeyParts& k, Color) {
    const auto rubber = k.Add(Surface::Rubber, 0.04, 0.04, 0.042),
               gem = k.Add(Surface::Gem, 0.05, 0.05, 0.06);
    Head(k, k.o.Super(0.13, 0.12, 2.3, 48), rubber, {0, 0.3});
    k.Medallion({0.042, {0, 0.29}, -0.045, gem, KeyParts::Emblem::Ticks});
    k.Hole({0, 0.385}, 0.022, 0.036);
    k.Collar(0.12, 0.03, 0.192);
    // LaserCut takes the top of the blade before its tip, SingleCut the tip before the top. Both
    // are plain floats, so a swap still compiles. The top at 0.18 ends inside the collar, which
    // spans 0.177 to 0.207.
    k.LaserCut(0.044, 0.18, -0.24);
    k.SplitRing({0, 0.505});
}

void MakeClassicRect(KeyParts& k, Color) {
    const auto rubber = k.Add(Surface::Rubber, 0.04, 0.04, 0.042),
               gem = k.Add(Surface::Gem, 0.05, 0.05, 0.06);
    const auto insert = k.Add(Surface::Satin, 0.62, 0.63, 0.66);
    Head(k, k.o.RoundRect(0.25, 0.22, 0.055, 6), rubber, {0, 0.3});
    k.Panel(k.o.RoundRect(0.12, 0.06, 0.014, 4), {-0.044, -0.034, 0.004, 0.002, 2}, insert, {0, 0.27});
    // Sits on the insert and not on the rubber, hence further forward than the other classic
    // medallions, and small enough for the insert: 0.022 within a half height of 0.03.
    k.Medallion({0.022, {0, 0.27}, -0.049, gem, KeyParts::Emblem::Bars});
    k.Hole({0, 0.385}, 0.022, 0.036);
    k.Collar(0.12, 0.03, 0.192);
    k.DoubleCut(-0.232);
    k.SplitRing({0, 0.505});
}

void MakeClassicBig(KeyParts& k, Color) {
    const auto rubber = k.Add(Surface::Rubber, 0.04, 0.04, 0.042),
               gem = k.Add(Surface::Gem, 0.05, 0.05, 0.06);
    Head(k, k.o.RoundRect(0.29, 0.25, 0.085, 7), rubber, {0, 0.31});
    k.Ribs(0.11, {0.215, 0.239, 0.263, 0.287}, 0.01, -0.0425, rubber);
    k.Medallion({0.032, {0, 0.33}, -0.045, gem, KeyParts::Emblem::Ticks});
    // The hole is 0.02 higher than on the other classic keys, and the ring goes with it: 0.405 +
    // 0.12 = 0.525.
    k.Hole({0, 0.405}, 0.022, 0.036);
    k.Collar(0.12, 0.03, 0.187);
    k.DoubleCut(-0.237);
    k.SplitRing({0, 0.525});
}

void MakeClassicLeather(KeyParts& k, Color) {
    const auto leather = k.Add(Surface::Leather, 0.25, 0.12, 0.06),
               thread = k.Add(Surface::Matte, 0.62, 0.55, 0.45);
    const auto gem = k.Add(Surface::Gem, 0.05, 0.05, 0.06);
    const Points shape = k.o.Profile({{0, 0.1, 0.22}, {0.1, 0.135, 0.12}, 12, 0.02, 0.05, 8});
    Head(k, shape, leather, {0, 0.18});
    k.m.Layer = 1;
    // Stitches has no place to give, so Inset moves the outline by the same 0.18 that Head got
    // above, and draws it in by 0.018. Move the head and this has to move too.
    k.m.Stitches(O::Inset(shape, 0, 0.18, -0.018),
                 {.closed = true, .z = -0.0425, .dash = 0.016, .gap = 0.011, .w = 0.0045}, thread);
    k.Medallion({0.036, {0, 0.22}, -0.045, gem, KeyParts::Emblem::Ticks});
    k.Hole({0, 0.385}, 0.022, 0.036);
    k.Collar(0.12, 0.03, 0.157);
    k.LaserCut(0.044, 0.145, -0.275);
    k.SplitRing({0, 0.505});
}

// --- Motorcycles and quad bikes ---

void MakeMotoSoviet(KeyParts& k, Color) {
    const auto leather = k.Add(Surface::Leather, 0.32, 0.16, 0.08),
               thread = k.Add(Surface::Matte, 0.85, 0.80, 0.70);
    const auto steel = k.Add(Surface::Satin, 0.74, 0.75, 0.78);
    const Points bow =
        k.o.RoundPoly({{0.07, 0.17}, {0.085, 0.3}, {0, 0.36}, {-0.085, 0.3}, {-0.07, 0.17}}, 0.025, 4);
    k.Slab(0, {.o = bow, .z0 = -0.01, .z1 = 0.01, .bevel = 0.005, .bseg = 2}, steel);
    k.Hole({0, 0.3}, 0.02, 0.012, steel);
    k.SingleCut(0.035, -0.13, 0.17, {0.019, 0.009, 0.023, 0.013}, 0.009, steel);
    // The tag sits 0.04541 above the hole at 0.3. MakeMotoModern keeps that step from its hole at
    // 0.39, so a hole that moves takes both tag and ring along.
    k.Tag({0, 0.34541}, leather, thread);
    k.SplitRing({0, 0.42});
}

void MakeMotoClassic(KeyParts& k, Color) {
    const auto leather = k.Add(Surface::Leather, 0.32, 0.16, 0.08),
               thread = k.Add(Surface::Matte, 0.85, 0.80, 0.70);
    const auto rubber = k.Add(Surface::Rubber, 0.04, 0.04, 0.045),
               gem = k.Add(Surface::Gem, 0.05, 0.05, 0.06);
    k.Body(k.o.Profile({{0.16, 0.3}, {0.085, 0.09}, 8, 0.02, 0.04, 6}), {0.028, 0.013, 0.004, 0.004, 3},
           rubber);
    k.Medallion({0.026, {0, 0.225}, -0.037, gem, KeyParts::Emblem::Bars});
    k.Hole({0, 0.3}, 0.016, 0.03);
    k.SingleCut(0.036, -0.17, 0.15, {0.02, 0.01, 0.024, 0.014}, 0.009);
    k.Tag({0, 0.34541}, leather, thread);
    k.SplitRing({0, 0.42});
}

void MakeMotoModern(KeyParts& k, Color accent) {
    const auto leather = k.Add(Surface::Leather, 0.32, 0.16, 0.08),
               thread = k.Add(Surface::Matte, 0.85, 0.80, 0.70);
    const auto rubber = k.Add(Surface::Rubber, 0.04, 0.04, 0.045), stripe = k.Add(Surface::Paint, accent);
    k.Body(k.o.Profile({{0.12, 0.28, 0.38}, {0.1, 0.12, 0.095}, 12, 0.025, 0.04, 8}),
           {0.036, 0.016, 0.006, 0.006}, rubber);
    k.Line(1, {{-0.112, 0.2}, {0.112, 0.25}}, {.w = 0.02, .z = -0.0425}, stripe);
    k.Buttons({k.o.Super(0.03, 0.03, 2, 18), -0.048, -0.036, 0.0054, 0.004, KeyParts::Chrome}, {{{0, 0.31}}});
    // Off the middle, where the button and the stripe are; the tag and the ring share this x of
    // 0.06.
    k.Hole({0.06, 0.39}, 0.014, 0.038);
    k.Collar(0.11, 0.03, 0.105);
    k.LaserCut(0.041, 0.092, -0.268, 0.01, 0.0064);
    k.Tag({0.06, 0.43541}, leather, thread);
    k.SplitRing({0.06, 0.51});
}

void MakeAtv(KeyParts& k, Color) {
    const auto orange = k.Add(Surface::Rubber, 0.85, 0.36, 0.05),
               black = k.Add(Surface::Rubber, 0.05, 0.05, 0.055);
    const Points head = k.o.RoundPoly(
        {{0.13, 0.12}, {0.15, 0.33}, {0.07, 0.42}, {-0.07, 0.42}, {-0.15, 0.33}, {-0.13, 0.12}}, 0.04, 5);
    k.Body(head, {0.04, 0.018, 0.006, 0.006}, orange);
    k.Panel(k.o.RoundRect(0.16, 0.12, 0.03, 4), {-0.05, -0.04, 0.005, 0.003, 2}, black, {0, 0.25});
    k.Ribs(0.06, {0.215, 0.237, 0.259, 0.281}, 0.008, -0.0545, orange);
    k.Hole({0, 0.375}, 0.02, 0.042);
    k.Collar(0.11, 0.03, 0.105);
    k.SingleCut(0.0375, -0.207, 0.093, {0.0215, 0.0115, 0.0255, 0.0155}, 0.0095);
    // The torus has its axis along x, so it stands across the key. Its lowest point is 0.545 -
    // 0.17 = 0.375, the middle of the hole, and its 0.012 fits through the hole's 0.02.
    k.m.Torus({0, 0.545, 0}, {1, 0, 0}, 0.17, 0.012, 0.012, 40, 8, black);  // a cord instead of the ring
}

}  // namespace KeyModels
