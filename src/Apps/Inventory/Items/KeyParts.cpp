/*
 * The building blocks from which the key designs are put together: bodies, things that hang on
 * them, badges, buttons and blades, all added to one SolidModel. The front of a key faces -z, so a
 * smaller z lies nearer to the viewer. The model's Layer is shared state that stays as it was last
 * set: 0 is for bodies, 1 for what lies on them and 2 for prints on top of that. It helps the
 * painter's sorting put thin details above their ground, so it has to be set before each shape.
 */
#include "Apps/Inventory/Items/KeyParts.h"

#include <cmath>
#include <numbers>

using namespace Engine;

KeyParts::KeyParts(SolidModel& model) : m(model), o(model.o) {
    // Keep the order: materials are passed as numbers and looked up by their position in the
    // model. Further ones belong after these six.
    Add(Surface::Chrome, 0.95, 0.96, 1);
    Add(Surface::Steel, 0.80, 0.82, 0.85);
    Add(Surface::Steel, 0.30, 0.31, 0.34);
    Add(Surface::Matte, 0.012, 0.012, 0.014);
    Add(Surface::Emit, 0.008, 0.008, 0.010);
    Add(Surface::Matte, 0.86, 0.87, 0.88);
}

// Sets the layer with each shape, so callers need not care what the last part left behind. Code
// that calls the model directly must set it itself.
void KeyParts::Slab(int layer, const SolidModel::Plate& plate, uint8_t material) {
    m.Layer = uint8_t(layer);
    m.Slab(plate, material);
}

void KeyParts::Rim(int layer, const SolidModel::Rim& rim, uint8_t material) {
    m.Layer = uint8_t(layer);
    m.OTube(rim, material);
}

void KeyParts::Line(int layer, const Points& points, const SolidModel::Strip& strip, uint8_t material) {
    m.Layer = uint8_t(layer);
    m.Ribbon(points, strip, material);
}

// --- What hangs on it ---

void KeyParts::Hole(Vec2 at, float r, float t, uint8_t rim) {
    const Points round = o.Super(r, r, 2, 24);
    // Nothing is cut out: a dark plug through the whole thickness, with a rim on either face,
    // passes for a hole.
    Slab(1, {.o = round, .at = at, .z0 = -t, .z1 = t, .bevel = 0.002}, Dark);
    for (float z : {-t, t})
        Rim(1, {.o = round, .at = at, .off = 0.004, .z = z, .r = 0.0055, .rz = 0.0045}, rim);
    m.Layer = 0;
}

void KeyParts::Loop(Vec2 at, float R, float r1, float r2, int seg, int tube, uint8_t metal) {
    m.Layer = 0;
    m.Torus({at.x, at.y, 0}, {0, 0, 1}, R, r1, r2, seg, tube, metal);
}

// Across the key's plane, so that its lowest point goes through a hole or a loop.
void KeyParts::SplitRing(Vec2 centre, uint8_t metal, float wire) {
    m.Layer = 0;
    m.SplitRing({centre.x, centre.y, 0}, {1, 0, 0}, 0.12, wire, 1.85, 8, metal);
}

// Hangs from the split ring beside the key.
void KeyParts::Tag(Vec2 at, uint8_t leather, uint8_t thread) {
    const Points shape = o.RoundRect(0.14, 0.24, 0.05, 5);
    // From here to Pop the origin is the point at which the tag hangs, tilted and moved along z
    // away from the key's middle plane.
    m.Push({at.x, at.y, 0.094}, {0, 0, -18});
    Slab(0,
         {.o = shape,
          .at = {0, -0.15},
          .z0 = -0.012,
          .z1 = 0.012,
          .bevel = 0.007,
          .d0 = 0.002,
          .d1 = 0.002,
          .bseg = 2,
          .dr = 3},
         leather);
    m.Layer = 1;
    // Stitches takes bare points, so the shift by -0.15 is repeated here. Its z lies 0.0005 in
    // front of the leather: -0.012 for the face, less 0.002 for the dome.
    m.Stitches(O::Inset(shape, 0, -0.15, -0.014),
               {.closed = true, .z = -0.0145, .dash = 0.013, .gap = 0.009, .w = 0.004}, thread);
    Hole({0, -0.06}, 0.014, 0.014);
    m.Pop();
}

// Lies in the key's plane, so that the ring goes through it and its stitches show.
void KeyParts::Strap(Vec2 at, float R, float r1, uint8_t leather, uint8_t thread, float stitchesAt) {
    Loop(at, R, r1, 0.006, 22, 6, leather);
    m.Layer = 1;
    // Sewn along the upper arc, from 15 to 165 degrees; the lower half stays plain.
    m.Stitches(O::Arc(at.x, at.y, R, 15, 165, 12),
               {.z = stitchesAt, .dash = 0.012, .gap = 0.008, .w = 0.0035}, thread);
    m.Layer = 0;
}

// --- Bodies ---

void KeyParts::Body(const Points& shape, const Bulk& b, uint8_t material, Vec2 at) {
    // Given by position, in the order of Plate's fields: outline, place, z0, z1, bevel, front
    // dome, back dome, bseg, dr. A field put in between would shift the values after it. Metal and
    // Panel depend on the same order.
    Slab(0, {shape, at, -b.t, b.t, b.bevel, b.front, b.back, 3, b.rows}, material);
}

void KeyParts::Metal(const Block& b, uint8_t metal) {
    Slab(0, {o.RoundRect(b.w, b.h, b.r, b.seg), b.at, -b.t, b.t, b.bevel, 0, 0, 2}, metal);
}

void KeyParts::PartingSeam(const Points& body) {
    Rim(1, {.o = body, .off = 0.0006, .r = 0.0024, .rz = 0.00264, .seg = 5}, Gap);
}

void KeyParts::Shell(const Points& body, const Half& front, const Half& back, const SeamOf& seam) {
    // Each half states its outer face and leaves the inner one to Plate's default, so the two can
    // differ in thickness, dome and material. The rim then runs around the joint.
    Slab(0, {.o = body, .z0 = -front.t, .bevel = front.bevel, .d0 = front.dome, .bseg = 3, .dr = 5},
         front.material);
    Slab(0, {.o = body, .z1 = back.t, .bevel = back.bevel, .d1 = back.dome, .bseg = 3, .dr = 4},
         back.material);
    Rim(1, {.o = body, .off = seam.off, .r = seam.r, .rz = seam.rz, .seg = 8}, seam.metal);
}

// --- On the front ---

void KeyParts::Panel(const Points& shape, const Inlay& i, uint8_t material, Vec2 at) {
    Slab(1, {shape, at, i.z0, i.z1, i.bevel, i.dome, 0, 2, i.rows}, material);
}

void KeyParts::Medallion(const Badge& badge) {
    const float R = badge.R, z = badge.zb;
    const Vec2 at = badge.at;
    Rim(1, {.o = o.Super(R, R, 2, 32), .at = at, .z = z, .r = 0.006, .rz = 0.0045}, badge.bezel);
    Slab(1,
         {.o = o.Super(0.93f * R, 0.93f * R, 2, 32),
          .at = at,
          .z0 = z - 0.003f,
          .z1 = z + 0.007f,
          .bevel = 0.003,
          .d0 = 0.004,
          .bseg = 2,
          .dr = 3},
         badge.face);

    const auto line = [&](Points points, float w, bool closed) {  // sizes in parts of R
        // Works on its own copy of the points, so emblems can be written for a radius of 1: with R
        // = 0.1 a half length of 0.9 becomes 0.09.
        for (Vec2& p : points) p = at + p * R;
        // The disc begins at z - 0.003 and its dome adds 0.004, so the print at z - 0.0075 clears
        // the highest point by 0.0005.
        Line(2, points, {.w = w * R, .z = z - 0.0075f, .closed = closed}, badge.print);
    };
    switch (badge.emblem) {
        case Emblem::Bars:
            for (auto [y, half] : {Vec2{-0.28, 0.648}, {0, 0.9}, {0.28, 0.648}})
                line({{-half, y}, {half, y}}, 0.1, false);
            break;
        case Emblem::Oval:
            line(O::Ellipse(0, 0, 0.62, 0.3, 24), 0.07, true);
            line(O::Ring(0, 0, 0.12, 10), 0.1, true);
            break;
        case Emblem::Ticks:
            line(O::Ring(0, 0, 0.58, 24), 0.07, true);
            for (int k = 0; k < 8; k++) {
                // Ticks at 22.5, 67.5 and so on, which leaves the upright and level directions
                // free.
                const float a = (22.5f + 45 * float(k)) * std::numbers::pi_v<float> / 180;
                const Vec2 out{std::cos(a), std::sin(a)};
                line({out * 0.7, out * 0.82}, 0.06, false);
            }
            break;
        case Emblem::Shield:
            line({{-0.45, 0.42}, {0.45, 0.42}, {0.45, 0}, {0, -0.52}, {-0.45, 0}}, 0.08, true);
            line({{-0.25, 0.12}, {0.25, 0.12}}, 0.07, false);
            break;
        case Emblem::Hex: {
            // Five steps of 60 degrees from 30 to 330 give six corners, and the closed line adds
            // the last side.
            Points corners = O::Arc(0, 0, 0.6, 30, 330, 5);
            line(corners, 0.08, true);
            line(O::Ring(0, 0, 0.2, 10), 0.08, true);
            break;
        }
    }
}

void KeyParts::Buttons(const Cap& cap, const std::vector<Place>& places) {
    for (const auto& [at, icon] : places) {
        if (cap.frame) {
            // A copy, because the cap and its frame serve all the places and only the position
            // differs.
            SolidModel::Rim frame = *cap.frame;
            frame.at = at;
            Rim(cap.frameLayer, frame, Chrome);
        }
        Rim(1, {.o = cap.o, .at = at, .off = 0.0035, .z = cap.z1 - 0.0068f, .r = 0.0035, .rz = 0.002}, Gap);
        Slab(1,
             {.o = cap.o,
              .at = at,
              .z0 = cap.z0,
              .z1 = cap.z1,
              .bevel = cap.bevel,
              .d0 = cap.dome,
              .bseg = 2,
              .dr = 3},
             cap.material);
        m.Layer = 2;
        // Just in front of the dome's top: z0 = -0.05 with a dome of 0.004 puts the icon at
        // -0.0546. Layer 2 keeps it above the cap, which is in layer 1.
        m.Icon(icon, at, cap.icon, cap.z0 - cap.dome - 0.0006f, cap.print);
    }
}

// Turned so that the domed side looks away from the key.
void KeyParts::SideButtons(const SideCap& cap, const std::vector<Edge>& places) {
    for (const auto& [at, lean] : places) {
        // Two steps, because the order of turns counts: the inner one sets the cap on its side,
        // the outer one leans it in the key's plane and carries it to its place. Each needs its
        // own Pop.
        m.Push(at, {0, 0, lean});
        m.Push({}, {0, 90, 0});
        Slab(1,
             {.o = cap.o, .z0 = -cap.t, .z1 = cap.t, .bevel = cap.bevel, .d0 = cap.dome, .bseg = 2, .dr = 2},
             cap.material);
        m.Pop();
        m.Pop();
    }
    m.Layer = 0;
}

void KeyParts::Ribs(float x, const std::vector<float>& ys, float w, float z, uint8_t material, int face) {
    for (float y : ys) Line(1, {{-x, y}, {x, y}}, {.w = w, .z = z, .face = face}, material);
}

// --- Blades ---

// Notches on the right edge, from the tip up, at even steps.
void KeyParts::SingleCut(float h, float tip, float top, const std::vector<float>& depths, float t,
                         uint8_t material) {
    constexpr float straight = 0.008;  // between two notches
    // The notches share what is left between tip and top. For tip = -0.5, top = 0 and five depths
    // the pitch is 0.086 and half a notch 0.039, so the first runs from -0.446 to -0.368. The last
    // ends 0.024 below the top, however many there are.
    const float pitch = (top - tip - 0.07f) / float(depths.size()), half = (pitch - straight) / 2;
    Points edge{{0.36f * h, tip}};
    for (size_t i = 0; i < depths.size(); i++) {
        const float y = tip + 0.054f + half + float(i) * pitch;
        // A depth is the distance of the notch's bottom from the middle line, so a smaller number
        // cuts deeper.
        edge.insert(edge.end(), {{h, y - half}, {depths[i], y}, {h, y + half}});
    }
    // Across the top and down the plain left edge, which closes the outline in the direction in
    // which it began.
    edge.insert(edge.end(), {{h, top}, {-h, top}, {-h, tip + 0.9f * h}});
    Slab(0, {.o = o.RoundPoly(edge, 0.0035, 2), .z0 = -t, .z1 = t, .bevel = t / 2}, material);

    // x and w are parts of h, so the grooves scale with the blade. They are dark lines laid 0.0006
    // above the surface, on the front for face -1 and on the back for 1.
    const auto groove = [&](float x, float w, int face) {
        Line(1, {{x * h, top - 0.02f}, {x * h, tip + 0.07f}},
             {.w = w * h, .z = float(face) * (t + 0.0006f), .raised = -1, .face = face}, Groove);
    };
    groove(-0.44, 0.32, -1);
    groove(0.04, 0.24, -1);
    groove(-0.28, 0.32, 1);
    groove(0.2, 0.24, 1);
    m.Layer = 0;
}

void KeyParts::DoubleCut(float tip) {
    constexpr float h = 0.0425, t = 0.01, right[] = {0.0245, 0.0125, 0.0305, 0.0165, 0.0225},
                    left[] = {0.0305, 0.0165, 0.0225, 0.0245, 0.0125};  // from the tip up
    const float top = tip + 0.412f;
    // Centres lie from 0.086 to 0.358 above the tip. Each notch reaches 0.03 to both sides, which
    // leaves 0.008 of straight edge between neighbours.
    const auto notchAt = [&](int i) { return tip + 0.086f + 0.068f * float(i); };
    Points edge{{0, tip}};
    for (int i = 0; i < 5; i++) {
        const float y = notchAt(i);
        edge.insert(edge.end(), {{h, y - 0.03f}, {right[i], y}, {h, y + 0.03f}});
    }
    edge.insert(edge.end(), {{h, top}, {-h, top}});
    // Downwards, so that the outline goes on around the blade instead of crossing itself; left[]
    // is still counted from the tip.
    for (int i = 4; i >= 0; i--) {
        const float y = notchAt(i);
        edge.insert(edge.end(), {{-h, y + 0.03f}, {-left[i], y}, {-h, y - 0.03f}});
    }
    Slab(0, {.o = o.RoundPoly(edge, 0.003, 2), .z0 = -t, .z1 = t, .bevel = 0.005, .bseg = 2}, Steel);
    for (int face : {-1, 1})
        Line(1, {{0, top - 0.02f}, {0, tip + 0.042f}},
             {.w = 0.36f * h, .z = float(face) * (t + 0.0006f), .raised = -1, .face = face}, Groove);
    m.Layer = 0;
}

void KeyParts::LaserCut(float h, float top, float tip, float t, float bevel) {
    // The edges stay straight and narrow towards the tip, from h to 0.28 h on each side over the
    // last 1.1 h.
    const Points edge{{h, tip + 1.1f * h},  {h, top},          {-h, top},
                      {-h, tip + 1.1f * h}, {-0.28f * h, tip}, {0.28f * h, tip}};
    Slab(0, {.o = o.RoundPoly(edge, 0.24f * h, 4), .z0 = -t, .z1 = t, .bevel = bevel, .bseg = 2}, Steel);
    // The winding track is not cut into the body: it is a wavy line on both faces.
    for (int face : {-1, 1})
        Line(1, O::Wave(0, top, top - tip, 2 * h, 1, 22),
             {.w = 0.84f * h, .z = float(face) * (t + 0.0006f), .raised = -1, .face = face}, Groove);
    m.Layer = 0;
}
