/*
 * Keeps coloured quads in model space and paints them from back to front. Building appends to one
 * list of faces, and Begin and End mark index ranges of it as groups. Draw first orders the
 * groups, then takes each through CollectFaces, which moves faces into camera space, drops hidden
 * ones and shades the rest, and through Emit, which projects them into triangles. The camera must
 * be set before Draw, and the last group ended, or it is missing from the picture. In camera space
 * z grows away from the viewer.
 */
#include "UI/Reveal/Mesh3D.h"

#include <algorithm>

using namespace Engine;

// Points towards the light, in camera space: Lit compares it with normals already turned, so the
// light stays put while the model turns.
const Vec3 Mesh3D::Light = Vec3{-0.55f, 0.65f, -0.52f}.Unit();

namespace {

// Half way between the light and the viewer
const Vec3 Half = (Vec3{-0.55f, 0.65f, -0.52f}.Unit() + Vec3{0, 0, -1}).Unit();

// A box's corner i lies on the far side along x when bit 0 of i is set, along y with bit 1, along z with
// bit 2.
struct BoxFace {
    Mesh3D::Sides side;
    Vec3 normal;
    std::array<size_t, 4> corners;
};
// The corners of a row share their side's bit: Right has 1, 3, 7 and 5, all with bit 0 set.
// Neighbours differ in one bit, so the row goes round the face and not across it.
constexpr BoxFace BoxFaces[] = {
    {Mesh3D::Right, {1, 0, 0}, {1, 3, 7, 5}}, {Mesh3D::Left, {-1, 0, 0}, {0, 4, 6, 2}},
    {Mesh3D::Up, {0, 1, 0}, {2, 6, 7, 3}},    {Mesh3D::Down, {0, -1, 0}, {0, 1, 5, 4}},
    {Mesh3D::Away, {0, 0, 1}, {4, 5, 7, 6}},  {Mesh3D::Near, {0, 0, -1}, {0, 2, 3, 1}}};

Vec3 BoxCorner(size_t i) { return {i & 1 ? 0.5f : -0.5f, i & 2 ? 0.5f : -0.5f, i & 4 ? 0.5f : -0.5f}; }

// The camera is at (0, 0, -dist), and the line from it to the point decides, not the normal's z
// alone. In perspective a wall that looks along +x is seen when it stands at x = -1, and hidden at
// x = 1.
bool FacesCamera(Vec3 viewNormal, Vec3 viewPoint, float dist) {
    return viewNormal.Dot(viewPoint - Vec3{0, 0, -dist}) < 0;
}

// The true normal of a flat face, on the side to which the given one leans. By that one itself, every other
// rib of a wall seen from the side would be a hole.
Vec3 Upright(const std::array<Vec3, 4>& corners, Vec3 leaning) {
    // The cross product of the diagonals. A face without area gives zero here, and FacesCamera
    // then drops it.
    const Vec3 normal = (corners[2] - corners[0]).Cross(corners[3] - corners[1]);
    return normal.Dot(leaning) < 0 ? -normal : normal;
}

// In a mirror on the floor what was up is down.
Vec3 Flipped(Vec3 normal, bool mirror) { return {normal.x, mirror ? -normal.y : normal.y, normal.z}; }

// The lift comes before the mirroring, so what rises sinks in its reflection: with the floor at
// -0.5, a height of 0.2 becomes -1.2, and 0.3 becomes -1.3.
float Height(float y, float lift, const Mesh3D::Picture& picture) {
    y += lift;
    return picture.mirror ? 2 * picture.floorY - y : y;
}

Vec2 UnitOut(Vec2 along, float turn) {  // across an edge, away from its face
    const float length = std::hypot(along.x, along.y);
    // An edge without length has no direction. Zero keeps a division by zero out of the rim.
    return length > 0 ? Vec2{along.y, -along.x} * (turn / length) : Vec2{};
}

// Around the last four vertices, from their colours to nothing. A face seen almost from its edge gets a rim
// as thin as itself: it must not jump out when it comes into view.
void AddRim(VertexList& list, uint32_t first, float width) {
    // The rim's vertices must directly follow these four, as the triangles below find them at
    // index + 4. Copies, because adding to the list may move its storage.
    std::array<Vertex, 4> corner;
    std::copy_n(list.vertices.begin() + first, 4, corner.begin());
    float area = 0, longest = 0;
    std::array<Vec2, 4> edge;
    for (size_t k = 0; k < 4; k++) {
        const Vec2 a = corner[k].position, b = corner[(k + 1) % 4].position;
        edge[k] = b - a;
        // Half the sum of cross products gives the area with a sign, which tells which way round
        // the corners go and so which side of an edge is outside.
        area += (a.x * b.y - a.y * b.x) / 2;
        longest = std::max(longest, std::hypot(edge[k].x, edge[k].y));
    }
    if (longest <= 0) return;
    // Area through longest edge is roughly the thickness: a face 100 long with an area of 30 gets
    // a rim of 0.3 at most.
    width = std::min(width, std::abs(area) / longest);
    for (size_t k = 0; k < 4; k++) {
        const float turn = area > 0 ? 1 : -1;
        const Vec2 before = UnitOut(edge[(k + 3) % 4], turn), after = UnitOut(edge[k], turn);
        const float cosine = before.x * after.x + before.y * after.y;
        // Moves the corner so that both edges shift out by width. At a right angle the cosine is 0
        // and the two normals simply add up. The floor of 0.5 keeps a sharp corner from shooting
        // far out.
        corner[k].position = corner[k].position + (before + after) * (width / std::max(1 + cosine, 0.5f));
        corner[k].color.a = 0;
        list.Add(corner[k]);
    }
    for (uint32_t k = 0; k < 4; k++) {
        const uint32_t a = first + k, b = first + (k + 1) % 4;
        list.AddTriangle(a, a + 4, b + 4);
        list.AddTriangle(b + 4, b, a);
    }
}

}  // namespace

// Building -------------------------------------------------------------------------------------------------

void Mesh3D::Clear() {
    faces_.clear();
    groups_.clear();
    open_.reset();
}

void Mesh3D::Begin(const Order& order) {
    // Must come first, since open_ is overwritten below and the group before would be lost. Its
    // hosts do not carry over either.
    End();
    hosts_ = {};
    open_ = Group{.start = faces_.size(), .order = order};
}

void Mesh3D::End() {
    if (!open_) return;
    open_->end = faces_.size();
    // A group without faces is not kept, so Draw never meets an empty range.
    if (open_->end > open_->start) groups_.push_back(*open_);
    open_.reset();
}

void Mesh3D::Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 n, Color col, float gloss, float emit, bool inside) {
    faces_.push_back({a, b, c, d, n, hosts_, col, gloss, emit, inside});
}

void Mesh3D::Box(Vec3 centre, Vec3 size, Color col, float gloss, const Placing& placing) {
    // Corners are turned about the pivot, normals only turned. A box centred at x = 2 that makes a
    // half turn about an upright axis at x = 1 ends up centred at x = 0.
    const Vec3 pivot = placing.pivot.value_or(centre);
    std::array<Vec3, 8> at;
    for (size_t i = 0; i < at.size(); i++) at[i] = pivot + placing.turn(centre + size * BoxCorner(i) - pivot);
    for (const auto& [side, normal, corners] : BoxFaces) {
        if (!(placing.sides & side)) continue;
        Quad(at[corners[0]], at[corners[1]], at[corners[2]], at[corners[3]], placing.turn(normal), col,
             gloss);
    }
}

void Mesh3D::Ribs(Vec3 origin, Vec3 u, Vec3 v, const Corrugation& ribs, Color col, float gloss, bool inside,
                  float emit) {
    const auto n = static_cast<float>(ribs.n);
    for (int32_t i = 0; i < ribs.n; i++) {
        const auto strip = static_cast<float>(i);
        // The strips lie in one plane, and only their normals lean, so the ribs are made by
        // shading alone. A strip ends at the very fraction where the next begins, which leaves no
        // gap.
        const Vec3 a = origin + u * (strip / n), b = origin + u * ((strip + 1) / n);
        const Vec3 normal = (ribs.normal + ribs.tilt * (i % 2 == 0 ? ribs.k : -ribs.k)).Unit();
        Quad(a, b, b + v, a + v, normal, col, gloss, emit, inside);
    }
}

// Looking --------------------------------------------------------------------------------------------------

void Mesh3D::SetCamera(float yawDegrees, float pitchDegrees, float focus) {
    const float yaw = yawDegrees * 0.017453292f, pitch = pitchDegrees * 0.017453292f;
    cosYaw_ = std::cos(yaw), sinYaw_ = std::sin(yaw);
    cosPitch_ = std::cos(pitch), sinPitch_ = std::sin(pitch);
    focusX_ = focus;
}

Vec3 Mesh3D::View(Vec3 point) const { return Dir(point - Vec3{focusX_, 0, 0}); }

// Yaw about the upright axis first, then pitch. With a yaw of 90 degrees and no pitch, (1, 0, 0)
// becomes (0, 0, -1): the right side faces the viewer.
Vec3 Mesh3D::Dir(Vec3 v) const {
    const float depth = v.z * cosYaw_ - v.x * sinYaw_;
    return {v.x * cosYaw_ + v.z * sinYaw_, v.y * cosPitch_ - depth * sinPitch_,
            v.y * sinPitch_ + depth * cosPitch_};
}

Vec2 Mesh3D::Project(Vec3 view, float scale, Vec2 centre) const {
    // At depth 0 a unit measures exactly scale, and at depth dist half of it. The point must lie
    // before the camera, with z above -dist, or the division fails or turns the picture over.
    return centre + Vec2{view.x, view.y} * (scale * dist / (view.z + dist));
}

bool Mesh3D::Seen(Vec3 normal, Vec3 point) const { return FacesCamera(Dir(normal), View(point), dist); }

bool Mesh3D::HostSeen(const Face& face, Vec3 viewCentre, bool mirror) const {
    if (face.hosts[0] == Vec3{}) return true;
    return std::ranges::any_of(
        face.hosts, [&](Vec3 host) { return host != Vec3{} && Seen(Flipped(host, mirror), viewCentre); });
}

// Drawing --------------------------------------------------------------------------------------------------

void Mesh3D::Draw(VertexList& list, const ShadeFn& shade, const Picture& picture) {
    // Fills sequence_ with pointers into groups_, so shade and lift must not add groups to this
    // mesh while it draws.
    PutInOrder(picture);
    for (const Group* group : sequence_) {
        CollectFaces(*group, shade, picture);
        // Stable, so faces at equal distance keep the order in which they were added.
        if (group->order.sort) std::ranges::stable_sort(outs_, std::greater<>(), &Out::z);
        for (const Out& out : outs_) Emit(list, out, picture);
    }
}

void Mesh3D::PutInOrder(const Picture& picture) {
    sequence_.clear();
    for (Group& group : groups_) {
        Vec3 anchor = group.order.anchor;
        // Pitch mixes height into depth, so the anchor must be lifted and mirrored as the faces
        // are. The group's own lift is not counted.
        anchor.y = Height(anchor.y, picture.bob, picture);
        group.key = View(anchor).z;
        sequence_.push_back(&group);
    }
    // Before the runs are looked for, because it changes which groups are neighbours.
    if (picture.mirror && picture.reverseInMirror)
        std::ranges::stable_sort(sequence_, std::greater<>(),
                                 [](Group* group) { return group->order.level; });

    // Each run of dynamic neighbours, the farthest first
    auto dynamic = [](const Group* group) { return group->order.dyn; };
    // Groups that are not dynamic stay where they are and part the runs: in A, b, c, D, e with
    // small letters dynamic, only b and c can change places.
    for (auto from = sequence_.begin(); from != sequence_.end();) {
        from = std::find_if(from, sequence_.end(), dynamic);
        const auto to = std::find_if_not(from, sequence_.end(), dynamic);
        std::stable_sort(from, to, [](auto* a, auto* b) { return a->key > b->key; });
        from = to;
    }
}

void Mesh3D::CollectFaces(const Group& group, const ShadeFn& shade, const Picture& picture) {
    outs_.clear();
    const float lift = picture.bob + (picture.lift ? picture.lift(group.order.tag) : 0);
    for (size_t i = group.start; i < group.end; i++) {
        const Face& face = faces_[i];
        const float alpha = face.col.a * picture.alpha;
        if (alpha <= 0.002f) continue;

        Out out{.corners = {face.a, face.b, face.c, face.d}};
        std::array<float, 4> heights;
        for (size_t k = 0; k < 4; k++) {
            // Heights are kept from before the turn into camera space, for the tones below. They
            // are already mirrored, so a reflection too is lighter at its upper edge.
            heights[k] = out.corners[k].y = Height(out.corners[k].y, lift, picture);
            out.corners[k] = View(out.corners[k]);
        }
        const auto& [a, b, c, d] = out.corners;
        const Vec3 centre = (a + b + c + d) * 0.25f, normal = Dir(Flipped(face.n, picture.mirror));
        if (!FacesCamera(Upright(out.corners, normal), centre, dist)) continue;
        if (!HostSeen(face, centre, picture.mirror)) continue;

        // Lighter at the top: no face looks quite flat.
        const Color col = shade(face, normal);
        for (size_t k = 0; k < 4; k++) {
            // Each corner is compared with the one opposite. An upright wall gets 1.06 above and
            // 0.9 below, a level face 0.9 all over.
            const float tone = heights[k] > heights[(k + 2) % 4] ? 1.06f : 0.9f;
            out.colors[k] = Color{col.r * tone, col.g * tone, col.b * tone, alpha};
        }
        out.z = centre.z;
        outs_.push_back(out);
    }
}

// Around a face with soft edges lies a rim that fades out. It covers the seams to its neighbours too.
void Mesh3D::Emit(VertexList& list, const Out& out, const Picture& picture) const {
    std::array<Vec2, 4> at;
    std::array<Color8, 4> colors;
    for (size_t k = 0; k < 4; k++) {
        const Color &c = out.colors[k], &tint = picture.tint;
        at[k] = Project(out.corners[k], picture.scale, picture.centre);
        colors[k] = ToColor8({c.r * tint.r, c.g * tint.g, c.b * tint.b, c.a * tint.a});
    }
    const uint32_t first = list.Add({at[0], {}, colors[0]});
    for (size_t k = 1; k < 4; k++) list.Add({at[k], {}, colors[k]});
    // Both triangles share the diagonal from the first corner to the third. The rim is added
    // straight after them, while these four vertices are still the last in the list.
    list.AddTriangle(first, first + 1, first + 2);
    list.AddTriangle(first + 2, first + 3, first);
    if (picture.softEdge > 0) AddRim(list, first, picture.softEdge);
}

Color Mesh3D::Lit(Color col, Vec3 viewNormal, float gloss, float ambient, float diffuse, float specPow,
                  float specAmt) {
    // By default from 0.34 for a face turned away from the light to 1.12 for one straight towards
    // it, and the result is clamped to 1.
    const float k = std::max(0.0f, viewNormal.Dot(Light)) * diffuse + ambient;
    // The high power keeps the shine narrow: with a cosine of 0.9 and a power of 16 only 0.19 of
    // it is left. Green and blue get less of it below, which makes it warm.
    const float shine = std::pow(std::max(0.0f, viewNormal.Dot(Half)), specPow) * gloss * specAmt;
    return {Clamp01(col.r * k + shine), Clamp01(col.g * k + 0.95f * shine),
            Clamp01(col.b * k + 0.86f * shine), col.a * k + shine};
}
