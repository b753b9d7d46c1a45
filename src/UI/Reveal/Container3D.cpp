#include "UI/Reveal/Container3D.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Random.h"

using namespace Engine;

// The model: centred on the origin, its doors at the far end of x.

static constexpr float Long = 2.4f, Short = 1.45f;            // 40 and 20 feet
static constexpr float HalfHeight = 0.31f, HalfWidth = 0.3f;  // outside
static constexpr float Inner = 0.26f;                         // half of the room's height and width
static constexpr float Floor = -HalfHeight;                   // it stands on this height
static constexpr float WidestOpen = 112;                      // degrees
static constexpr float Ajar = 0.01f;                          // less open, and nothing inside is seen

static constexpr Color Castings = U::Hex("#1B1C1F"), Walls = U::Hex("#3A3530"), Planks = U::Hex("#6B4A2E");
static constexpr Color Rod = U::Hex("#B9BCC2"), Handle = U::Hex("#8E9198");
static constexpr Color Label{0.93f, 0.92f, 0.88f, 1}, Seal{1, 0.82f, 0.1f, 1};

namespace {

constexpr Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

// Builds all faces of a container, from the back to the front.
class Builder {
  public:
    Builder(Mesh3D& mesh, Color paint, float length)
        : mesh_(mesh),
          paint_(paint),
          frame_(Lerp(paint, Black, 0.45f)),
          length_(length),
          end_(length / 2),
          slices_(length == Long ? 36 : 22) {}

    // Doors that the viewer sees from behind are hidden by the rest.
    void Build(float open, float sealOff, bool doorsAway) {
        mesh_.Clear();
        if (doorsAway) Doors(open, sealOff);
        if (open > Ajar)
            Room();
        else
            Darkness();
        Shell();
        Labels();
        Frame();
        if (!doorsAway) Doors(open, sealOff);
        mesh_.End();
    }

  private:
    void Doors(float open, float sealOff) {
        for (float side : {-1.0f, 1.0f}) {
            const Leaf leaf(side, end_, open);
            mesh_.Begin({.dyn = true, .anchor = leaf.At(0, 0, 0.5f)});
            Door(leaf);
            if (side > 0 && sealOff < 1) BoltSeal(leaf, sealOff);
        }
    }

    // One leaf of the door, turned about its hinge.
    struct Leaf {
        static constexpr float Width = 0.27f, HalfHeight = 0.25f;
        Leaf(float side, float end, float open)
            : side(side),
              hinge{end + 0.004f, 0, Width * side},
              turn(Turn::AboutY(-side * Clamp01(open) * WidestOpen)) {}
        // So far out of its face, so high, and at a part of its width from the hinge.
        Vec3 At(float out, float height, float part) const {
            return hinge + turn({out, height, -Width * side * part});
        }
        float side;
        Vec3 hinge;
        Turn turn;
    };

    // Behind closed doors: they leave a gap to their frame.
    void Darkness() {
        mesh_.Begin();
        mesh_.Quad({end_, -Inner, -Inner}, {end_, -Inner, Inner}, {end_, Inner, Inner}, {end_, Inner, -Inner},
                   X, Black, 0);
    }

    // It reaches up to the door frame, or one could look past its edges.
    void Room() {
        const int32_t strips = length_ == Long ? 16 : 10;
        const float back = -end_ + 0.04f;
        const Vec3 corner{back, -Inner, -Inner}, along = X * (length_ - 0.04f), up = Y * (2 * Inner),
                                                 across = Z * (2 * Inner);
        mesh_.Begin({.sort = true});
        mesh_.Ribs(corner, across, up, {6, X, Z, 0.3f}, Walls, 0.05f, true, 0.6f);
        mesh_.Ribs(corner + across, along, up, {strips, -Z, X, 0.3f}, Walls, 0.05f, true);
        mesh_.Ribs(corner, along, up, {strips, Z, X, 0.3f}, Walls, 0.05f, true);
        mesh_.Ribs(corner, along, across, {strips, Y, Z, 0.15f}, Planks, 0.1f, true);
        mesh_.Ribs(corner + up, along, across, {strips, -Y, X, 0.2f}, Lerp(Walls, Black, 0.3f), 0.05f, true);
    }

    // An upright piece of a slice of a long side, which leans like the corrugated wall there.
    void SidePiece(int32_t slice, float side, float z, float bottom, float top, Color color, float gloss) {
        const float width = length_ / static_cast<float>(slices_);
        const float from = -end_ + width * static_cast<float>(slice), to = from + width;
        const Vec3 normal = Vec3{slice % 2 == 0 ? 0.3f : -0.3f, 0, side}.Unit();
        mesh_.Quad({from, bottom, z}, {to, bottom, z}, {to, top, z}, {from, top, z}, normal, color, gloss);
    }

    void Shell() {
        mesh_.Begin();
        for (float side : {-1.0f, 1.0f})
            for (int32_t i = 0; i < slices_; i++)
                SidePiece(i, side, side * HalfWidth, -HalfHeight, HalfHeight, paint_, 0.3f);
        mesh_.Ribs({-end_, HalfHeight, -HalfWidth}, X * length_, Z * (2 * HalfWidth), {slices_, Y, X, 0.14f},
                   Lerp(paint_, White, 0.06f));
        mesh_.Ribs({-end_, -HalfHeight, -HalfWidth}, Z * (2 * HalfWidth), Y * (2 * HalfHeight),
                   {9, -X, Z, 0.4f}, paint_);
    }

    void Band(float side, float from, float to, float bottom, float top, Color color) {
        mesh_.Hosts(Z * side);
        for (int32_t i = 0; i < slices_; i++) {
            const float middle =
                -end_ + length_ * (static_cast<float>(i) + 0.5f) / static_cast<float>(slices_);
            if (middle > from && middle < to) SidePiece(i, side, side * 0.304f, bottom, top, color, 0.2f);
        }
    }

    void Labels() {
        mesh_.Begin();
        for (float side : {-1.0f, 1.0f}) Band(side, -end_ + 0.12f * length_, 0, 0.11f, 0.23f, Label);
        Band(-1, end_ - 0.18f * length_, end_ - 0.07f, 0.14f, 0.21f, Lerp(paint_, White, 0.75f));
    }

    // Posts, rails and corner castings: what lies on top comes last. Only their outsides are built, the rest
    // is hidden in the walls. But the far edges of the frame stand up behind the roof, which lies lower.
    struct FramePart {
        Vec3 sides;  // 1 along an axis: there is one at each end of it
        Vec3 place, size;
        Color color;
        float gloss;
    };

    void Frame() {
        const FramePart parts[] = {
            {{1, 0, 1}, {end_ - 0.019f, 0, 0.281f}, {0.05f, 2 * HalfHeight, 0.05f}, frame_, 0.35f},
            {{0, 1, 1}, {0, 0.292f, 0.294f}, {length_ - 0.02f, 0.046f, 0.03f}, frame_, 0.35f},
            {{1, 1, 0}, {end_ - 0.006f, 0.286f, 0}, {0.03f, 0.058f, 0.58f}, frame_, 0.35f},
            {{1, 1, 1}, {end_ - 0.018f, 0.286f, 0.277f}, {0.06f, 0.06f, 0.07f}, Castings, 0.5f}};
        mesh_.Begin();
        mesh_.Hosts(Y);
        for (const auto& part : parts)
            ForEachPlace(part, [&](Vec3 at) {
                if (at.y > 0) Add(part, at, {-at.x, 0, -at.z});
            });
        mesh_.Hosts({});
        for (const auto& part : parts) ForEachPlace(part, [&](Vec3 at) { Add(part, at, at); });
    }

    // Tells in which corner: -1, 0 or 1 along each axis.
    template <class F>
    static void ForEachPlace(const FramePart& part, F visit) {
        for (float x = -part.sides.x; x <= part.sides.x; x += 2)
            for (float y = -part.sides.y; y <= part.sides.y; y += 2)
                for (float z = -part.sides.z; z <= part.sides.z; z += 2) visit({x, y, z});
    }

    void Add(const FramePart& part, Vec3 at, Vec3 seenFrom) {
        using enum Mesh3D::Sides;
        const auto pick = [](float sign, uint32_t plus, uint32_t minus) {
            return sign > 0 ? plus : sign < 0 ? minus : 0;
        };
        const uint32_t sides =
            pick(seenFrom.x, Right, Left) | pick(seenFrom.y, Up, Down) | pick(seenFrom.z, Away, Near);
        mesh_.Box(part.place * at, part.size, part.color, part.gloss, {.sides = sides});
    }

    void Door(const Leaf& leaf) {
        constexpr float thick = 0.011f, low = -Leaf::HalfHeight, high = Leaf::HalfHeight;
        const Vec3 out = leaf.turn(X), across = leaf.turn(Z), up = Y * (2 * Leaf::HalfHeight);
        const Vec3 width = leaf.At(0, 0, 1) - leaf.At(0, 0, 0);
        mesh_.Ribs(leaf.At(thick, low, 0), width, up, {5, out, across, 0.45f}, Lerp(paint_, Black, 0.04f));
        const Vec3 inside = leaf.At(-thick, low, 0);
        mesh_.Quad(inside, inside + width, inside + width + up, inside + up, -out, Lerp(Walls, paint_, 0.4f),
                   0.1f);
        mesh_.Quad(leaf.At(thick, low, 1), leaf.At(-thick, low, 1), leaf.At(-thick, high, 1),
                   leaf.At(thick, high, 1), across * -leaf.side, frame_, 0.2f);
        mesh_.Quad(leaf.At(thick, high, 0), leaf.At(thick, high, 1), leaf.At(-thick, high, 1),
                   leaf.At(-thick, high, 0), Y, frame_, 0.2f);

        mesh_.Hosts(out);
        const Mesh3D::Placing turned{.turn = leaf.turn};
        for (float part : {0.28f, 0.72f})
            mesh_.Box(leaf.At(0.023f, 0, part), {0.014f, 0.54f, 0.014f}, Rod, 0.9f, turned);
        for (float part : {0.28f, 0.72f})
            mesh_.Box(leaf.At(0.033f, -0.06f, part + 0.03f / Leaf::Width), {0.012f, 0.014f, 0.07f}, Handle,
                      0.8f, turned);
    }

    // On the right-hand door's outer rod, until it breaks and flies off.
    void BoltSeal(const Leaf& leaf, float t) {
        if (t > 0.05f) mesh_.Hosts({});
        const Vec3 flight{0.6f * t, 0.25f * t - 1.2f * t * t, -0.15f * t};
        const Turn spin = Turn::AboutY(120 * t) * Turn::AboutX(300 * t);
        mesh_.Box(leaf.At(0.041f, -0.07f, 0.72f) + flight, {0.02f, 0.06f, 0.035f}, Seal.WithAlpha(1 - t),
                  0.8f, {.turn = leaf.turn * spin});
    }

    Mesh3D& mesh_;
    Color paint_, frame_;
    float length_, end_;
    int32_t slices_;  // of its corrugated sides
};

}  // namespace

void Container3D::Setup(int32_t origin, bool forty) {
    paint_ = ContainerArt::Paint[static_cast<size_t>(std::clamp(origin, 0, 3))];
    length_ = forty ? Long : Short;
    built_ = {};
    MarkMesh();
}

void Container3D::OnCreate() {
    frame_ = Random::Shared().Next(3);  // several on one page take turns
    U::Isolate(object());
}

void Container3D::OnUpdate() {
    if (!sway || (idleFps30 && ++frame_ % 3 != 0)) return;
    if (!Culled()) MarkMesh();
}

Vec3 Container3D::DoorCentre() const { return {length_ / 2, 0, 0}; }

Container3D::Frame Container3D::Fit() const {
    const Box room = object().rect.Local();
    return {zoom * std::min(room.w / (0.98f * length_ + 0.5f), room.h / 1.35f),
            room.Center() + Vec2{0, 0.04f * room.h}};
}

Vec2 Container3D::Project(Vec3 point) const {
    Mesh3D camera;
    camera.SetCamera(yaw, pitch, focusX);
    const auto [scale, centre] = Fit();
    return camera.Project(camera.View(point), scale, centre);
}

// Inside it is dark until the light comes on: warm, and brighter towards the doors.
Color Container3D::Shade(const Mesh3D::Face& face, Vec3 viewNormal) const {
    if (!face.inside) return Mesh3D::Lit(face.col, viewNormal, face.gloss);
    const float along = Clamp01(((face.a.x + face.c.x) / 2 + length_ / 2) / length_);
    const float day = 0.18f + 0.3f * std::max(0.0f, viewNormal.Dot(Mesh3D::Light));
    const float glow = light * (0.1f + 0.45f * along * along + 0.3f * face.emit);
    return {Clamp01(glow + face.col.r * day), Clamp01(0.78f * glow + face.col.g * day),
            Clamp01(0.5f * glow + face.col.b * day), 1};
}

// One clock for all: a page that is built anew goes on where the old one was.
float Container3D::Swing(double speed) const {
    return sway ? static_cast<float>(std::sin(speed * (Clock::Now() + phase))) : 0;
}

void Container3D::Fill(VertexList& list) {
    mesh_.SetCamera(yaw + 7 * Swing(0.45), pitch, focusX);
    const Pose pose{open, sealOff, !mesh_.Seen(X, DoorCentre())};
    if (pose != built_) Builder(mesh_, paint_, length_).Build(open, sealOff, pose.doorsAway);
    built_ = pose;

    const auto [scale, centre] = Fit();
    Mesh3D::Picture picture{
        .scale = scale, .centre = centre, .tint = GetColor(), .floorY = Floor, .bob = 0.012f * Swing(1.2)};
    const auto shade = [this](const Mesh3D::Face& face, Vec3 normal) { return Shade(face, normal); };
    if (reflection) {
        picture.mirror = true;
        picture.alpha = 0.12f;
        mesh_.Draw(list, shade, picture);
        picture.mirror = false;
        picture.alpha = 1;
    }
    picture.softEdge = 1 / PixelsPerUnit();
    mesh_.Draw(list, shade, picture);
}
