// The flat parts of a model: plates made from outlines, and what is laid on them.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Apps/Inventory/Items/SolidModel.h"

using namespace Engine;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// The mean of the points, not of the area, so a curve with many points pulls it towards itself. It
// divides by their number: an empty outline must not get here.
Vec2 MiddleOf(const Points& o) {
    Vec2 sum;
    for (Vec2 p : o) sum = sum + p;
    return sum * (1 / float(o.size()));
}

// Slab joins point i of one ring to point i of the next, so each ring needs the outline's points
// in the same order.
struct Ring {  // of a plate, at one height
    Points points;
    float z;
    float dome = 0;  // how high the dome is that it lies on; below zero: on the bottom
};

// Of a dome. The straight sides of the outline would else show on it as creases.
Vec3 OnDome(Vec2 fromMiddle, Vec2 half, float height) {
    // Normal of the bowl z = height * (1 - x² / half.x² - y² / half.y²). With height 0.1 and both
    // half.x and x at 0.5, x leans by 0.2 * 0.5 / 0.25 = 0.4. The absolute value keeps the lean
    // outwards on the bottom too, where only z turns round.
    const float steep = 2 * std::abs(height);
    return {steep * fromMiddle.x / (half.x * half.x), steep * fromMiddle.y / (half.y * half.y),
            height < 0 ? -1.0f : 1.0f};
}

Vec2 HalfSize(const Points& o, Vec2 middle) {
    // Starts just above zero because OnDome divides by the squares of both halves.
    Vec2 half{1e-6f, 1e-6f};
    for (Vec2 p : o)
        half = {std::max(half.x, std::abs(p.x - middle.x)), std::max(half.y, std::abs(p.y - middle.y))};
    return half;
}

// From the bottom to the top. `inner` is the outline without its round edge.
std::vector<Ring> RingsOf(const SolidModel::Plate& plate, const Points& pts, const Points& inner, int nb,
                          int nd) {
    const auto& [o, at, z0, z1, bevel, d0, d1, bseg, dr] = plate;
    const Points normals = O::Normals(pts);
    const Vec2 middle = MiddleOf(pts);
    std::vector<Ring> rings;
    const auto shrunk = [&](float f) {  // towards the middle, on a dome
        Points points = inner;
        for (Vec2& p : points) p = middle + (p - middle) * f;
        return points;
    };
    const auto edge = [&](float inwards, float z) {
        rings.push_back({O::Offset(pts, normals, -inwards), z});
    };
    const auto angle = [&](int j) { return Pi / 2 * float(j) / float(nb); };

    // A flat bottom starts with its rim. A domed one starts next to the tip, which Slab adds
    // itself, and reaches the same rim at f = 1: with nd = 2 and d0 = 0.1 the rings lie at z0 -
    // 0.075 and z0.
    if (d0 <= 0) rings.push_back({inner, z0});
    for (int j = 1; d0 > 0 && j <= nd; j++) {
        const float f = float(j) / float(nd);
        rings.push_back({shrunk(f), z0 - (1 - f * f) * d0, -d0});
    }
    // A quarter circle from the rim out to the full outline. It begins at j = 1, since j = 0 would
    // repeat the rim.
    for (int j = 1; j <= nb; j++)
        edge(bevel * (1 - std::sin(angle(j))), z0 + bevel * (1 - std::cos(angle(j))));
    // The straight side. In a plate exactly two bevels thick it has no height, and this ring would
    // only repeat the one before it.
    if (z1 - bevel > z0 + bevel + 1e-6f) rings.push_back({pts, z1 - bevel});
    for (int j = 1; j <= nb; j++)
        edge(bevel * (1 - std::cos(angle(j))), z1 - bevel + bevel * std::sin(angle(j)));
    // The last ring of the edge is also the rim of the dome, so it takes the dome's normals and
    // the loop below goes on from nd - 1.
    if (d1 > 0) rings.back().dome = d1;
    for (int j = nd - 1; d1 > 0 && j >= 1; j--) {
        const float f = float(j) / float(nd);
        rings.push_back({shrunk(f), z1 + (1 - f * f) * d1, d1});
    }
    return rings;
}

}  // namespace

void SolidModel::Slab(const Plate& plate, uint8_t m) {
    const int n = int(plate.o.size());
    if (n < 3) return;
    const Points pts = O::Moved(plate.o, plate.at.x, plate.at.y);
    const Points inner = O::Offset(pts, O::Normals(pts), -plate.bevel);
    const Vec2 middle = MiddleOf(pts), half = HalfSize(inner, middle);
    // RingsOf divides by both counts, so neither may be below 1.
    const auto rings = RingsOf(plate, pts, inner, Seg(plate.bseg, 1), Seg(plate.dr, 1));

    // Outwards is to the right of the outline's way, also in a notch, where it may point at the middle.
    const float outwards = O::Clockwise(pts) ? -1 : 1;
    const auto point = [&](size_t ring, int i) {
        const Vec2 p = rings[ring].points[size_t((i + n) % n)];
        return Vec3{p.x, p.y, rings[ring].z};
    };
    const Vec3 bottom{middle.x, middle.y, plate.z0 - std::max(plate.d0, 0.0f)};
    const Vec3 top{middle.x, middle.y, plate.z1 + std::max(plate.d1, 0.0f)};
    const int base = int(P.size());
    for (size_t k = 0; k < rings.size(); k++)
        for (int i = 0; i < n; i++) {
            const Vec3 p = point(k, i);
            if (const float dome = rings[k].dome; dome != 0) {
                V(p, OnDome({p.x - middle.x, p.y - middle.y}, half, dome), m);
                continue;
            }
            // At the rim of a flat face no ring lies beyond, so the point itself stands in and the
            // slope comes from the one neighbour left.
            const Vec3 below = k > 0 ? point(k - 1, i) : plate.d0 > 0 ? bottom : p;
            const Vec3 above = k + 1 < rings.size() ? point(k + 1, i) : plate.d1 > 0 ? top : p;
            // Along the outline times up the side: {1, 0, 0} and {0, 0, 1} give {0, -1, 0}, which
            // is outwards on the lower side of a counterclockwise square.
            V(p, (point(k, i + 1) - point(k, i - 1)).Cross(above - below) * outwards, m);
        }
    for (int k = 0; k + 1 < int(rings.size()); k++)
        for (int i = 0; i < n; i++) {
            const int a = base + k * n + i, b = base + k * n + (i + 1) % n;
            Tri(a, b, b + n);
            Tri(a, b + n, a + n);
        }

    // A domed face ends in a point; a flat one has points of its own, so that its rim stays crisp.
    const auto close = [&](bool domed, Vec3 apex, int ring, Vec3 nrm) {
        // The fan, like the shrunken rings, needs an outline whose points can each be joined to
        // the middle without leaving the shape. A flat face has no such limit, as it is cut by
        // EarClip.
        if (domed) {
            const int tip = V(apex, nrm, m);
            for (int i = 0; i < n; i++) Tri(tip, ring + i, ring + (i + 1) % n);
            return;
        }
        const int first = int(P.size());
        for (Vec2 p : inner) V({p.x, p.y, apex.z}, nrm, m);
        const auto ears = O::EarClip(inner);
        for (size_t i = 0; i < ears.size(); i += 3)
            Tri(first + ears[i], first + ears[i + 1], first + ears[i + 2]);
    };
    close(plate.d0 > 0, bottom, base, {0, 0, -1});
    close(plate.d1 > 0, top, base + int(rings.size() - 1) * n, {0, 0, 1});
}

void SolidModel::OTube(const Rim& rim, uint8_t m) {
    const int n = int(rim.o.size());
    if (n < 3) return;
    const Points pts = O::Moved(rim.o, rim.at.x, rim.at.y), normals = O::Normals(pts);
    const Points path = O::Offset(pts, normals, rim.off);
    const int s = Seg(rim.seg, 4), base = int(P.size());
    for (size_t i = 0; i < path.size(); i++)
        for (int k = 0; k < s; k++) {
            const float angle = 2 * Pi * float(k) / float(s), c = std::cos(angle), up = std::sin(angle);
            // The section is an ellipse, so its normal is (cos / r, sin / rz) and not the
            // direction from its centre: with r 0.02 and rz 0.01 at 45 degrees about (35, 71).
            // Both radii divide and must not be zero.
            const Vec2 p = path[i] + normals[i] * (rim.r * c), out = normals[i] * (c / rim.r);
            V({p.x, p.y, rim.z + rim.rz * up}, {out.x, out.y, up / rim.rz}, m);
        }
    for (int i = 0; i < n; i++) {
        const int a = base + i * s, b = base + (i + 1) % n * s;
        for (int k = 1; k <= s; k++) {
            Tri(a + k - 1, a + k % s, b + k % s);
            Tri(a + k - 1, b + k % s, b + k - 1);
        }
    }
}

// Three points across, whose normals imitate a round bead or a groove.
void SolidModel::Ribbon(const Points& pts, const Strip& strip, uint8_t m) {
    const int n = int(pts.size());
    if (n < 2) return;
    const auto at = [&](int i) { return pts[size_t(strip.closed ? (i + n) % n : std::clamp(i, 0, n - 1))]; };
    // At both edges the normals lean 50 degrees away from the face: outwards when raised is 1,
    // towards the middle line when it is -1.
    const float lean = float(strip.raised) * std::cos(40 * Pi / 180);
    const float up = float(strip.face) * std::sin(40 * Pi / 180);
    const int base = int(P.size());
    for (int i = 0; i < n; i++) {
        const Vec2 p = at(i), t = O::Nrm(at(i + 1) - at(i - 1));
        float corner = 1;  // a bend must not make the strip thinner
        if (strip.closed || (i > 0 && i < n - 1)) {
            const Vec2 e = O::Nrm(p - at(i - 1));
            // The cosine between the direction through the corner and the piece before it. At a
            // right angle with equal sides it is 0.71, which widens the strip 1.41 times; the
            // floor of 0.5 stops that at double.
            corner = std::max(t.x * e.x + t.y * e.y, 0.5f);
        }
        const Vec2 side = Vec2{-t.y, t.x} * (strip.w / (2 * corner));
        V({p.x + side.x, p.y + side.y, strip.z}, {-lean * t.y, lean * t.x, up}, m);
        V({p.x, p.y, strip.z}, {0, 0, float(strip.face)}, m);
        V({p.x - side.x, p.y - side.y, strip.z}, {lean * t.y, -lean * t.x, up}, m);
    }
    for (int j = 0; j < (strip.closed ? n : n - 1); j++) {
        const int a = base + 3 * j, b = base + 3 * ((j + 1) % n);
        Tri(a, a + 1, b + 1);
        Tri(a, b + 1, b);
        Tri(a + 1, a + 2, b + 2);
        Tri(a + 1, b + 2, b + 1);
    }
}

void SolidModel::Icon(std::string_view name, Vec2 at, float s, float z, uint8_t m, int face) {
    for (auto& [points, closed] : O::IconPaths(name)) {
        Points placed = points;
        // Seen from the back x runs the other way, so face 1 negates x and face -1 keeps it.
        for (Vec2& p : placed) p = at + p * Vec2{-s * float(face), s};  // never mirrored for who looks at it
        Ribbon(placed, {.w = std::max(0.085f * s, 0.0055f), .z = z, .closed = closed, .face = face}, m);
    }
}

void SolidModel::Stitches(const Points& pts, const Seam& seam, uint8_t m) {
    Points line = pts;
    if (seam.closed && !pts.empty()) line.push_back(pts.front());
    if (line.size() < 2) return;
    std::vector<float> lengths;
    float total = 0;
    for (size_t k = 0; k + 1 < line.size(); k++) {
        const Vec2 step = line[k + 1] - line[k];
        lengths.push_back(std::sqrt(step.x * step.x + step.y * step.y));
        total += lengths.back();
    }
    // Takes whole pieces off d until the rest falls into one. The 1e-9 is for a piece between two
    // equal points, which has no length to divide by.
    const auto at = [&](float d) {
        size_t k = 0;
        for (; k + 1 < lengths.size() && d > lengths[k]; k++) d -= lengths[k];
        return line[k] + (line[k + 1] - line[k]) * (d / std::max(lengths[k], 1e-9f));
    };
    // Lays whole stitches only: with total 0.5, dash 0.1 and gap 0.05 they start at 0, 0.15 and
    // 0.3, as a fourth would end at 0.55. The sum of dash and gap must be above zero, for it alone
    // moves the loop on.
    for (int i = 0;; i++) {
        const float start = float(i) * (seam.dash + seam.gap);
        if (start + seam.dash > total) break;
        Ribbon({at(start), at(start + seam.dash)}, {.w = seam.w, .z = seam.z, .face = seam.face}, m);
    }
}
