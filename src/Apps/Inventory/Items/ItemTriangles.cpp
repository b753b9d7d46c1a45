/*
 * Draws a model without a depth buffer: it turns all points, drops the triangles that look away,
 * sorts the rest from far to near and adds them to the list in that order. Shade gives each corner
 * its colour from fixed lights and from Env, a studio worked out by formula and seen in the
 * surface as in a mirror. All directions have z pointing away from the viewer, so a normal that
 * faces the viewer has a negative z.
 */
#include "Apps/Inventory/Items/ItemTriangles.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

// Directions to the lights: x to the right, y up, z away from the viewer
constexpr Vec3 KeyL{-0.5003003f, 0.7204324f, -0.4802882f}, FillL{0.7772070f, 0.1195703f, -0.6177800f},
    Half{-0.29077f, 0.41870f, -0.86032f}, SoftBox{-0.5498626f, 0.6198450f, -0.5598601f},
    Strip{0.8820753f, 0, -0.4711084f}, Kicker{-0.7990019f, -0.0499376f, 0.5992515f};

// So much nearer is what lies on a surface when triangles are put in order, for each layer.
constexpr float LayerBias = 0.3f;

// The smaller key is painted first and so lies underneath.
struct Order {
    float key;
    uint32_t triangle;
};

float Toward(Vec3 v, Vec3 light) { return std::max(0.0f, v.Dot(light)); }

Vec3 Rgb(Color c) { return {c.r, c.g, c.b}; }

}  // namespace

Color ItemLight::Env(Vec3 r) {
    Vec3 base;
    // Below the horizon is a dark floor, darkest from r.y = -0.45 down; above it the light grows
    // towards the zenith.
    if (r.y < 0) {
        const float t = Clamp01(-2.2f * r.y);
        base = {0.11f - 0.09f * t, 0.105f - 0.085f * t, 0.11f - 0.086f * t};
    } else {
        const float t = Clamp01(std::pow(std::min(r.y, 1.0f), 0.85f));
        base = {0.3f + 0.65f * t, 0.3f + 0.65f * t, 0.32f + 0.66f * t};
    }
    const float lamp = 2.4f * std::pow(Toward(r, SoftBox), 16.0f);
    const float level = std::sqrt(r.x * r.x + r.z * r.z);
    float strip = 0;
    if (level > 0.0001f) {
        // The strip is judged by the direction around the upright axis, so it stands as a tall
        // light. It fades with height and is gone at |r.y| = 2/3. Straight up or down there is no
        // such direction, hence the check on `level`.
        const float q = std::max(0.0f, (r.x * Strip.x + r.z * Strip.z) / level);
        strip = 1.7f * std::pow(q, 50.0f) * (1 - Clamp01(1.5f * std::abs(r.y)));
    }
    const float warm = 0.5f * std::pow(Toward(r, Kicker), 8.0f);
    return {base.x + lamp + strip + warm, base.y + lamp + strip + 0.8f * warm,
            base.z + 0.97f * lamp + 1.03f * strip + 0.55f * warm, 1};
}

// The same as in the program for the graphics card (Engine/DepthPicture.cpp).
Color8 ItemLight::Shade(const SolidModel::Mat& mat, Vec3 n) {
    const Vec3 c = Rgb(mat.col), one{1, 1, 1};
    const float key = Toward(n, KeyL), fill = 0.5f * Toward(n, FillL), half = Toward(n, Half);
    // Nothing where the surface faces the viewer, 1 at its outline; n.z = -0.5 gives 0.125.
    const float rim = std::pow(1 - Clamp01(-n.z), 3.0f);
    // The line of sight (0, 0, 1) mirrored at the surface. A normal of (0, 0, -1) sends it
    // straight back to (0, 0, -1).
    const Vec3 env = Rgb(Env({-2 * n.z * n.x, -2 * n.z * n.y, 1 - 2 * n.z * n.z}));
    const auto glint = [half](float strength, float power) { return strength * std::pow(half, power); };
    const auto lit = [&](float k, float ambient, float f) { return c * (k * key + ambient + f * fill); };
    Vec3 color;
    switch (mat.kind) {
        case Surface::Metal:
            color = c * (one * (0.24f * key + 0.06f) + env * 0.9f) + Vec3{1, 0.92f, 0.75f} * glint(0.5f, 60);
            break;
        case Surface::Satin:
            // The surroundings are averaged to one brightness, so satin brightens with them but
            // shows no coloured reflection.
            color = lit(0.62f, 0.12f + 0.32f * (env.x + env.y + env.z) / 3, 0.4f) +
                    Vec3{1, 0.9f, 0.7f} * glint(0.18f, 12);
            break;
        case Surface::Marble:
            color = lit(0.35f, 0.14f, 0) + env * (0.6f * rim + 0.07f) + one * glint(1.1f, 80);
            break;
        case Surface::Glass:
            color = lit(0.35f, 0.14f, 0) + env * (0.6f * rim + 0.1f) + one * glint(1.1f, 140);
            break;
        case Surface::Paint:
            color = lit(0.7f, 0.16f, 0.35f) + env * (0.05f + 0.55f * rim) + one * glint(0.85f, 70);
            break;
        case Surface::Plastic:
        case Surface::Pearl:
            color = lit(0.7f, 0.16f, 0.35f) + env * (0.04f + 0.42f * rim) + one * glint(0.55f, 45);
            break;
        case Surface::Chrome:
            color = c * (env + one * 0.03f);
            break;
        case Surface::Steel:
            color = lit(0.4f, 0.1f, 0.3f) + c * env * 0.55f + one * glint(0.25f, 20);
            break;
        case Surface::Gem:
            color = c * (0.55f * key + 0.28f + 0.35f * rim) + c * env * 0.45f + env * (0.1f * rim) +
                    one * glint(1.2f, 90);
            break;
        case Surface::Emit:
            // No light enters here, so it looks the same at any angle.
            color = c * 1.3f + one * 0.15f;
            break;
        case Surface::Carbon:
            // The material's own colour is not used: carbon is grey from light and reflection
            // alone.
            color = one * (0.06f * key + 0.05f + glint(0.5f, 60)) + env * (0.45f * rim + 0.04f);
            break;
        case Surface::Matte:
            color = lit(0.72f, 0.18f, 0.28f) + one * glint(0.05f, 10);
            break;
        case Surface::Leather:
            color = lit(0.66f, 0.22f + 0.06f * rim, 0.3f) + one * glint(0.1f, 10);
            break;
        case Surface::Rubber:
            color = lit(0.66f, 0.22f + 0.06f * rim, 0.3f) + one * glint(0.05f, 10);
            break;
    }
    return ToColor8({color.x, color.y, color.z, 1});
}

void AddItemTriangles(VertexList& list, const ItemModel& model, const Turn& turn, float distance,
                      const std::function<Vec2(Vec3)>& project) {
    const SolidModel& m = model.solid;
    std::vector<Vec3> at, normals;
    // Both lists keep the model's numbering, so the indices in T fit them too.
    for (size_t i = 0; i < m.P.size(); i++) {
        at.push_back(turn(m.P[i] - model.center));
        normals.push_back(turn(m.N[i]));
    }
    std::vector<Order> seen;
    for (size_t t = 0; t < m.TL.size(); t++) {
        const auto a = size_t(m.T[3 * t]), b = size_t(m.T[3 * t + 1]), c = size_t(m.T[3 * t + 2]);
        Vec3 face = (at[b] - at[a]).Cross(at[c] - at[a]);
        // The order of the corners is not relied on: the face is turned to the side to which its
        // corner normals point.
        if (face.Dot(normals[a] + normals[b] + normals[c]) < 0) face = -face;
        const Vec3 sum = at[a] + at[b] + at[c];
        // The eye is at z = -distance, so this is the way from the eye to the middle of the
        // triangle. Testing against it, and not just the sign of z, respects perspective.
        // Triangles without an area give 0 and are dropped as well.
        if ((sum * (1 / 3.0f) + Vec3{0, 0, distance}).Dot(face) >= 0) continue;
        // What lies on a side that looks away stays where it is.
        const float toViewer = Clamp01(0.5f - 2 * turn(m.Raised[a].Unit()).z);
        // The sum of three depths is sorted, not their mean, so a layer's bias of 0.3 counts as
        // 0.1 of depth. On a side that faces the viewer, layer 2 is taken as 0.2 nearer than it
        // is.
        seen.push_back({float(m.TL[t]) * LayerBias * toViewer - sum.z, uint32_t(t)});
    }
    std::sort(seen.begin(), seen.end(), [](const Order& a, const Order& b) { return a.key < b.key; });

    constexpr uint32_t notYet = UINT32_MAX;
    // A point shared by several visible triangles is projected, shaded and added once; points of
    // hidden ones not at all.
    std::vector<uint32_t> places(m.P.size(), notYet);
    for (const Order& order : seen)
        for (size_t corner = 3 * order.triangle; corner < 3 * order.triangle + 3; corner++) {
            const auto i = size_t(m.T[corner]);
            if (places[i] == notYet)
                places[i] = list.Add({project(at[i]), {}, ItemLight::Shade(m.Mats[m.VM[i]], normals[i])});
            // The order of the indices is the order of painting.
            list.indices.push_back(places[i]);
        }
}
