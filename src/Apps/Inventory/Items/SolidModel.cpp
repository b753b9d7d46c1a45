// The model itself and everything round.
#include "Apps/Inventory/Items/SolidModel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Engine;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// Across a segment of a profile that climbs: away from the axis.
Vec2 SegN(Vec2 p0, Vec2 p1) { return O::Nrm({p1.y - p0.y, p0.x - p1.x}); }

// Where an outline's points and those of a grid turn about the axis.
float Around(int j, int count) { return 2 * Pi * float(j) / float(count); }

}  // namespace

// The sizes only save early reallocations; the lists grow past them.
SolidModel::SolidModel(float detail) : o{detail} {
    P.reserve(4096);
    N.reserve(4096);
    VM.reserve(4096);
    UV.reserve(4096);
    T.reserve(16384);
    TL.reserve(8192);
}

// The returned index is a single byte and is stored with each point, so a model can hold at most
// 256 materials.
uint8_t SolidModel::AddMat(Surface kind, Color col, bool cut) {
    Mats.push_back({kind, col, cut});
    return uint8_t(Mats.size() - 1);
}

void SolidModel::Push(Vec3 shift, Vec3 degrees, float scale) {
    places_.push_back(place_);
    // The shift is measured in the axes and scale of the place outside, so it must be worked out
    // before turn and scale change. Inside a scale of 2, a shift of 1 moves by 2.
    place_.shift = place_.shift + place_.turn(shift) * place_.scale;
    place_.turn = place_.turn * Turn::AboutY(degrees.y) * Turn::AboutX(degrees.x) * Turn::AboutZ(degrees.z);
    place_.scale *= scale;
}

void SolidModel::Pop() {
    // A Pop without its Push leaves the current place as it is.
    if (places_.empty()) return;
    place_ = places_.back();
    places_.pop_back();
}

// Adds one point to the lists P, N, VM, UV and Raised, which share one index and must grow
// together. Position and normal pass through the current place; UV keeps x and y from before it.
// Normals may come in at whatever length, as they are made unit here.
int SolidModel::V(Vec3 p, Vec3 n, uint8_t m) {
    n = place_.turn(n);
    P.push_back(place_.shift + place_.turn(p) * place_.scale);
    const float length = n.Length();  // of small parts it is tiny
    N.push_back(length > 1e-9f ? n * (1 / length) : Vec3{0, 1, 0});
    VM.push_back(m);
    UV.push_back({p.x, p.y});
    // The lift goes away from the middle: towards negative z for points in front, towards positive
    // z for the rest. It is turned and scaled with the part.
    Raised.push_back(place_.turn({0, 0, (p.z < 0 ? -1.0f : 1.0f) * LayerLift * place_.scale * float(Layer)}));
    return int(P.size()) - 1;
}

// The order of the corners does not matter here, since ToMesh turns a triangle to suit its
// normals. TL gets one entry where T gets three.
void SolidModel::Tri(int a, int b, int c) {
    T.insert(T.end(), {a, b, c});
    TL.push_back(Layer);
}

// Rows of points, each joined to the next one; `wrap` joins the last column to the first.
template <class Point, class Normal>
void SolidModel::Grid(int rows, int cols, bool wrap, Point pos, Normal nrm, uint8_t m) {
    // The new points follow those already there, so this offset turns row and column into an
    // index. The loops below rely on V adding them row by row.
    const int base = int(P.size());
    for (int i = 0; i < rows; i++)
        for (int j = 0; j < cols; j++) V(pos(i, j), nrm(i, j), m);
    for (int i = 0; i + 1 < rows; i++)
        for (int j = 0; j < (wrap ? cols : cols - 1); j++) {
            const int next = (j + 1) % cols;
            const int a = base + i * cols + j, b = base + i * cols + next;
            const int c = b + cols, d = a + cols;
            Tri(a, b, c);
            Tri(a, c, d);
        }
}

// Uses points of its own, even where a wall already has some at the same spot, because they need
// the flat normal; shared ones would shade the edge round. The fan suits rings whose whole rim can
// be seen from c.
void SolidModel::Cap(const std::vector<Vec3>& ring, Vec3 c, Vec3 nrm, uint8_t m) {
    const int centre = V(c, nrm, m), first = centre + 1, count = int(ring.size());
    for (Vec3 p : ring) V(p, nrm, m);
    for (int j = 0; j < count; j++) Tri(centre, first + j, first + (j + 1) % count);
}

// Turns a profile about an axis: x is the distance from it, y the height along it. The profile
// should climb, because SegN takes its right-hand side as outside: from {1, 0} to {1, 2} the
// normal is {1, 0}.
void SolidModel::Lathe(const Spin& spin, uint8_t m) {
    const auto& [c, q, prof, seg, zs, capBottom, a0, a1] = spin;
    const int rows = int(prof.size());
    if (rows < 2) return;
    const int s = Seg(seg);
    // A full turn shares its first and last column. A partial one needs an extra column to reach
    // a1.
    const bool full = std::abs(a1 - a0 - 2 * Pi) < 0.001f;
    Points pn;
    for (size_t i = 0; i < prof.size(); i++) {
        Vec2 sum;
        if (i > 0) sum = sum + SegN(prof[i - 1], prof[i]);
        if (i + 1 < prof.size()) sum = sum + SegN(prof[i], prof[i + 1]);
        // Neighbouring segments are averaged, which shades the profile smoothly. Without a
        // direction, the normal points along the axis.
        pn.push_back(sum == Vec2{} ? Vec2{0, 1} : O::Nrm(sum));
    }
    const auto turned = [&, a0 = a0, a1 = a1](Vec2 p, int j, float flat) {
        const float angle = a0 + (a1 - a0) * float(j) / float(s);
        return q(Vec3{std::cos(angle) * p.x, p.y, std::sin(angle) * p.x * flat});
    };
    const auto pos = [&, c = c, zs = zs](int i, int j) { return c + turned(prof[size_t(i)], j, zs); };
    // Normals need the inverse of the flattening: with zs 0.5 depth is halved and the z of the
    // normal doubled. The lower limit keeps a very flat part from dividing by almost zero.
    const auto nrm = [&, flat = 1 / std::max(zs, 0.05f)](int i, int j) {
        return turned(pn[size_t(i)], j, flat);
    };
    Grid(rows, full ? s : s + 1, full, pos, nrm, m);
    // A profile that starts on the axis has closed itself already, and a partial turn has no
    // complete ring to fill.
    if (!capBottom || !full || prof[0].x <= 1e-4f) return;
    std::vector<Vec3> ring;
    for (int j = 0; j < s; j++) ring.push_back(pos(0, j));
    Cap(ring, c + q(Vec3{0, prof[0].y, 0}), q(Vec3{0, -1, 0}), m);
}

void SolidModel::Tube(Vec3 a, Vec3 b, float ra, float rb, int seg, uint8_t m, bool round) {
    const Vec3 along = b - a;
    const float length = along.Length();
    // Ends this close together give no usable direction for the axis.
    if (length < 1e-5f) return;
    Points prof;
    if (round) {
        // Each round end is a quarter circle in the profile, so the tube reaches beyond a by ra
        // and beyond b by rb.
        const int k = Seg(4, 2);
        const auto end = [&](float r, float y, float from) {
            for (int i = 0; i <= k; i++) {
                const float angle = from + Pi / 2 * float(i) / float(k);
                prof.push_back({r * std::cos(angle), y + r * std::sin(angle)});
            }
        };
        end(ra, 0, -Pi / 2);
        end(rb, length, 0);
    } else {  // doubled points keep the rims sharp
        prof = {{0, 0},     {0.999f * ra, 0}, {ra, 1e-4f}, {rb, length - 1e-4f}, {0.999f * rb, length},
                {0, length}};
    }
    // seg is passed on unscaled because Lathe applies the detail itself; doing it here as well
    // would count it twice.
    Lathe({.c = a, .q = Turn::UpOnto(along.Unit()), .prof = std::move(prof), .seg = seg}, m);
}

void SolidModel::Ellipsoid(Vec3 c, Vec3 r, int seg, int rings, uint8_t m) {
    const int s = Seg(seg), rows = Seg(rings, 4);
    const auto unit = [&](int i, int j) {
        const float up = Pi * float(i) / float(rows) - Pi / 2, around = Around(j, s);
        return Vec3{std::cos(around) * std::cos(up), std::sin(up), std::sin(around) * std::cos(up)};
    };
    // Dividing by the radii, not multiplying, keeps the normals upright on the surface: with radii
    // 2, 1, 1 they lean towards the short axes.
    const Vec3 inverse{1 / r.x, 1 / r.y, 1 / r.z};
    Grid(
        rows + 1, s, true, [&](int i, int j) { return c + unit(i, j) * r; },
        [&](int i, int j) { return unit(i, j) * inverse; }, m);
}

// e1 shapes the outline from pole to pole, e2 the one around. Positions use the exponent 2 / e and
// normals 2 - 2 / e; with 2 both are 1 and the result is an ellipsoid. Neither may be below 1,
// where the normal's exponent turns negative and a zero coordinate becomes infinite.
void SolidModel::Super(Vec3 c, Vec3 r, float e1, float e2, const Turn& q, int seg, int rings, uint8_t m) {
    const int s = Seg(seg), rows = Seg(rings, 6);
    const auto point = [&](int i, int j, float a, float b) {
        const float up = Pi * float(i) / float(rows) - Pi / 2, around = Around(j, s);
        const float flat = O::Sp(std::max(std::cos(up), 0.0f), a);  // never just below zero at the poles
        return Vec3{flat * O::Sp(std::cos(around), b), O::Sp(std::sin(up), a),
                    flat * O::Sp(std::sin(around), b)};
    };
    const Vec3 inverse{1 / r.x, 1 / r.y, 1 / r.z};
    Grid(
        rows + 1, s, true, [&](int i, int j) { return c + q(point(i, j, 2 / e1, 2 / e2) * r); },
        [&](int i, int j) { return q(point(i, j, 2 - 2 / e1, 2 - 2 / e2) * inverse); }, m);
}

void SolidModel::Torus(Vec3 c, Vec3 axis, float R, float r1, float r2, int seg, int segTube, uint8_t m) {
    const Turn q = Turn::UpOnto(axis.Unit());
    const int s = Seg(seg), t = Seg(segTube, 5);
    const auto pos = [&](int i, int j) {
        const float across = R + std::cos(Around(i, t)) * r1, around = Around(j, s);
        return c + q(Vec3{std::cos(around) * across, std::sin(Around(i, t)) * r2, std::sin(around) * across});
    };
    const auto nrm = [&](int i, int j) {
        const float out = std::cos(Around(i, t)) / r1, around = Around(j, s);
        return q(Vec3{std::cos(around) * out, std::sin(Around(i, t)) / r2, std::sin(around) * out});
    };
    // Grid wraps only its columns, so the first row round the tube is repeated as the last to
    // close it.
    Grid(t + 1, s, true, pos, nrm, m);
}

// The rings are level superellipses with equal numbers of points, so point j of one joins point j
// of the next.
void SolidModel::Loft(const std::vector<Section>& sections, int seg, uint8_t m, bool caps) {
    const int rows = int(sections.size()), s = Seg(seg);
    if (rows == 0) return;
    std::vector<std::vector<Vec3>> pts;
    for (const Section& section : sections) {
        auto& ring = pts.emplace_back();
        for (int j = 0; j < s; j++) {
            const float t = Around(j, s), e = 2 / section.e;
            ring.push_back(section.c +
                           Vec3{section.r.x * O::Sp(std::cos(t), e), 0, section.r.y * O::Sp(std::sin(t), e)});
        }
    }
    const auto at = [&](int i, int j) {
        // Rows stop at the ends and columns go round; adding s keeps j - 1 from going negative at
        // the first column.
        return pts[size_t(std::clamp(i, 0, rows - 1))][size_t((j + s) % s)];
    };
    const auto nrm = [&](int i, int j) {
        // The cross product of the directions around and along the surface, each taken between the
        // two neighbours. Its sign depends on the order of the sections, so the next line turns it
        // away from the section's centre.
        const Vec3 n = (at(i, j + 1) - at(i, j - 1)).Cross(at(i + 1, j) - at(i - 1, j));
        return n.Dot(at(i, j) - sections[size_t(i)].c) < 0 ? -n : n;
    };
    Grid(rows, s, true, at, nrm, m);
    if (!caps) return;
    // The first cap faces down and the last one up, so with caps the sections must be listed from
    // bottom to top.
    Cap(pts.front(), sections.front().c, {0, -1, 0}, m);
    Cap(pts.back(), sections.back().c, {0, 1, 0}, m);
}

// Needs at least two points, neighbours at the start and at the end apart from each other, and a
// radius for each point.
void SolidModel::Sweep(const std::vector<Vec3>& path, const std::vector<float>& r, int seg, uint8_t m) {
    const int k = Seg(3, 2);
    const size_t last = path.size() - 1;
    const Vec3 start = (path[1] - path[0]).Unit(), end = (path[last] - path[last - 1]).Unit();
    std::vector<Vec3> centre;
    std::vector<float> radius;
    const auto addRound = [&](Vec3 from, Vec3 outwards, float r0, int i) {  // of the two round ends
        const float angle = Pi / 2 * float(i) / float(k);
        centre.push_back(from + outwards * (r0 * std::sin(angle)));
        radius.push_back(r0 * std::cos(angle));
    };
    // Runs backwards so that the tip, with radius 0, comes first. Step 0 is left out because it is
    // the path's own end point. With k 3 and radius 1, step 1 lies 0.5 further out with radius
    // 0.866.
    for (int i = k; i >= 1; i--) addRound(path[0], -start, r[0], i);
    centre.insert(centre.end(), path.begin(), path.end());
    radius.insert(radius.end(), r.begin(), r.end());
    for (int i = 1; i <= k; i++) addRound(path[last], end, r[last], i);

    // A frame that follows the bends without turning about the path.
    const int n = int(centre.size());
    const auto next = [&](int i) { return size_t(std::min(i + 1, n - 1)); };
    const auto prev = [&](int i) { return size_t(std::max(i - 1, 0)); };
    std::vector<Vec3> tan, u, v;
    for (int i = 0; i < n; i++) {
        const Vec3 t = (centre[next(i)] - centre[prev(i)]).Unit();
        if (i == 0) {
            // The reference must not run nearly parallel to the path, or the cross product would
            // have almost no length.
            const Vec3 reference = std::abs(t.z) < 0.9f ? Vec3{0, 0, 1} : Vec3{1, 0, 0};
            u.push_back(t.Cross(reference).Unit());
        } else {
            // Takes the last direction and removes what points along the new tangent. A fresh
            // reference at each point could jump and twist the grid between two rows.
            u.push_back((u.back() - t * u.back().Dot(t)).Unit());
        }
        tan.push_back(t);
        v.push_back(t.Cross(u.back()));
    }
    const int s = Seg(seg);
    const auto side = [&](int i, int j) {
        const float around = Around(j, s);
        return u[size_t(i)] * std::cos(around) + v[size_t(i)] * std::sin(around);
    };
    const auto pos = [&](int i, int j) { return centre[size_t(i)] + side(i, j) * radius[size_t(i)]; };
    const auto nrm = [&](int i, int j) {
        const float step = (centre[next(i)] - centre[prev(i)]).Length();
        if (step <= 1e-6f) return i == 0 ? -tan[0] : tan[size_t(i)];
        // Tilts the normal where the radius changes: if it shrinks by as much as the path
        // advances, the normal leans 45 degrees forward.
        return side(i, j) * step - tan[size_t(i)] * (radius[next(i)] - radius[prev(i)]);
    };
    Grid(n, s, true, pos, nrm, m);
}

void SolidModel::SplitRing(Vec3 c, Vec3 axis, float R, float r, float turns, int seg, uint8_t m) {
    const Turn q = Turn::UpOnto(axis.Unit());
    // Two turns at full detail make 128 steps; 24 is the least, so the ring stays round.
    const int count = std::max(int(std::nearbyint(turns * 64 * o.Detail)), 24);
    std::vector<Vec3> path;
    for (int i = 0; i <= count; i++) {
        const float around = turns * float(i) / float(count), angle = around * 2 * Pi;
        // A turn rises by 2.15 * r while the wire is 2 * r thick, so neighbouring turns clear each
        // other by 0.15 * r. Subtracting half the turns centres the coil on c.
        path.push_back(c +
                       q(Vec3{R * std::cos(angle), 2.15f * r * (around - turns / 2), R * std::sin(angle)}));
    }
    Sweep(path, std::vector<float>(path.size(), r), seg, m);
}

// The points are copied first and in order, so the indices in T hold for the mesh too. Corners of
// cut materials are added behind them.
std::shared_ptr<DepthMesh> SolidModel::ToMesh() const {
    auto mesh = std::make_shared<DepthMesh>();
    mesh->vertices.reserve(P.size());
    for (size_t i = 0; i < P.size(); i++) {
        const Mat& mat = Mats[VM[i]];
        mesh->vertices.push_back({P[i], N[i], UV[i], ToColor8(mat.col), mat.kind, Raised[i]});
    }
    mesh->indices.reserve(T.size());
    for (size_t i = 0; i < T.size(); i += 3) {
        const auto a = size_t(T[i]), b = size_t(T[i + 1]), c = size_t(T[i + 2]);
        const Vec3 face = (P[b] - P[a]).Cross(P[c] - P[a]);
        // The normals decide which side is outside. If the triangle faces against their sum, b and
        // c change places.
        const bool outwards = face.Dot(N[a] + N[b] + N[c]) >= 0;
        const bool cut = Mats[VM[a]].cut;
        for (size_t k : {a, outwards ? b : c, outwards ? c : b}) {
            // For cut materials this is the index of the copy added just below, so it must be read
            // before the push. Each triangle gets its own three corners with the face's normal and
            // looks flat, like a facet.
            mesh->indices.push_back(uint32_t(cut ? mesh->vertices.size() : k));
            if (!cut) continue;
            mesh->vertices.push_back(mesh->vertices[k]);
            mesh->vertices.back().normal = (outwards ? face : -face).Unit();
        }
    }
    return mesh;
}
