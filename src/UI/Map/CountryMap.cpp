/*
 * Shows what a MapCamera says: input changes the camera, and once a frame OnUpdate steps it and
 * Apply carries its zoom and centre over to the world's rectangle. The ground is only scaled,
 * while the lines are redrawn now and then to keep their width. After that the derived class moves
 * its own things in Follow. BuildWorld must run before the first layout, since OnLaidOut already
 * uses the camera and the world.
 */
#include "UI/Map/CountryMap.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Game/Map/Country.h"

using namespace Engine;

namespace {

constexpr float GroundSize = 1000;  // the ground is drawn once in this size, then scaled

// The share is added on each side, so 0.5 doubles width and height: 0.4 to 0.6 becomes 0.3 to 0.7.
Box Grown(const Box& box, float share) {
    return {box.x - box.w * share, box.y - box.h * share, box.w * (1 + 2 * share), box.h * (1 + 2 * share)};
}
bool Inside(const Box& box, const Box& in) {
    return box.x >= in.x && box.y >= in.y && box.Right() <= in.Right() && box.Top() <= in.Top();
}

}  // namespace

// Moving the world redraws nothing; nor does a change of the ground's scale.
void CountryMap::BuildWorld(std::shared_ptr<MapCamera> camera, const LandLook& look) {
    camera_ = std::move(camera);
    look_ = look;
    world_ = U::New("World", object());
    U::Isolate(world_);
    ground_ = U::Place(U::New("Ground", world_), 0.5f, 0.5f, 0, 0, GroundSize, GroundSize);
    // Land and roads are isolated from each other, so redrawing the roads leaves the large mesh of
    // the land alone.
    U::Isolate(Land::Create(ground_, look));
    lines_ = MapGfx::Create(ground_, "Roads", [this](MapGfx& g) { DrawLines(g); });
    U::Isolate(lines_);
}

void CountryMap::OnLaidOut() {
    const Vec2 size = object().rect.Size();
    if (size == size_ || size.x < 10 || size.y < 10) return;
    size_ = size;
    // The camera learns the size first, so that Resized can aim it at the new card. A new card
    // size can change the map's side at the same zoom; ShowAnew makes Apply set the sizes anyway.
    camera_->Resize(size);
    Resized();
    ShowAnew();
    Apply();
}

void CountryMap::OnUpdate() {
    if (size_.x < 10) return;
    Pinch();
    camera_->Step(Clock::Delta());
    Apply();
}

void CountryMap::Apply() {
    const float zoom = camera_->Zoom(), side = camera_->Side();
    // The camera's zoom is at least 1, so a shownZoom_ of 0 always counts as zoomed. A zoom also
    // counts as a move, because the offset depends on the side.
    const bool zoomed = zoom != shownZoom_, moved = zoomed || camera_->Center() != shownCenter_;
    if (zoomed) {
        world_->rect.SetSizeDelta({side, side});
        // A side of 2500 gives a scale of 2.5 on the ground's 1000.
        ground_->rect.SetScale(side / GroundSize);
        zoomedAt_ = Clock::Now();
    }
    if (moved) world_->rect.SetPosition(camera_->MapOffset());
    shownZoom_ = zoom;
    shownCenter_ = camera_->Center();
    FollowLines();
    Follow(moved, zoomed);
}

// Lines keep their width on the screen, so a change of zoom redraws them: at once when it is large, else when
// the zoom has settled. They are drawn somewhat beyond the card.
void CountryMap::FollowLines() {
    // Before the first drawing linesZoom_ is 0; the floor of 0.01 avoids a division by zero and
    // makes the change so large that the lines are drawn at once. Drawn at 2, they wait at 2.2
    // until the zoom has rested for 0.18 seconds, but are redrawn immediately at 2.4.
    const float change = std::abs(camera_->Zoom() / std::max(linesZoom_, 0.01f) - 1);
    const bool settled = change > 0.002f && Clock::Now() > zoomedAt_ + 0.18;
    if (change < 0.15f && !settled && Inside(camera_->Seen(), linesSeen_)) return;
    linesZoom_ = camera_->Zoom();
    // Half a view more on each side lets the map be dragged that far before Inside fails and the
    // lines are drawn again.
    linesSeen_ = Grown(camera_->Seen(), 0.5f);
    lines_->MarkMesh();
}

void CountryMap::DrawLines(MapGfx& g) const {
    // The ground's scale will enlarge all that is drawn here, so widths are divided by it
    // beforehand: at a side of 2500 one unit is 0.4.
    const float unit = GroundSize / camera_->Side();  // of the screen, on the ground
    Land::DrawLines(g, linesSeen_, unit, look_);
    const float width = (1 + 0.5f * Clamp01((linesZoom_ - 1) / 6)) * unit;
    std::vector<std::vector<Vec2>> roads;
    float bend = 0.08f;
    for (auto [from, to] : MapView::Highways()) {
        const Vec2 a = MapView::RegionPos(from), b = MapView::RegionPos(to);
        // The control point lies 8 % of the road's length off its middle, at a right angle, so the
        // curve itself swings out by 4 %.
        const Vec2 side = Vec2{a.y - b.y, b.x - a.x} * bend, c = (a + b) * 0.5f + side;
        // Turned before the skip below, so a road bends the same way whichever others are in view.
        bend = -bend;
        if (std::max(a.x, b.x) < linesSeen_.x || std::min(a.x, b.x) > linesSeen_.Right() ||
            std::max(a.y, b.y) < linesSeen_.y || std::min(a.y, b.y) > linesSeen_.Top())
            continue;
        auto& road = roads.emplace_back();
        for (int i = 0; i <= 8; i++) {
            const float t = static_cast<float>(i) / 8, s = 1 - t;
            road.push_back(g.At(a * (s * s) + c * (2 * t * s) + b * (t * t)));
        }
    }
    // All edges come before all roads; otherwise the edge of one road would cut across another
    // where they meet.
    for (auto& road : roads) g.Path(road, 5.5f * width, look_.roadEdge);
    for (auto& road : roads) g.Path(road, 2.2f * width, look_.road, MapGfx::Round);
}

// Fingers

float CountryMap::UnitsPerPixel() const { return 1 / U::RootCanvas(object())->ScaleFactor(); }
Vec2 CountryMap::FromMiddle(Vec2 screen) const {
    return object().rect.FromScreen(screen) - object().rect.Local().Center();
}
// Taking off the corner of the local box makes the result independent of the world's pivot.
Vec2 CountryMap::OnWorld(Vec2 screen) const {
    const Box world = world_->rect.Local();
    return world_->rect.FromScreen(screen) - Vec2{world.x, world.y};
}

void CountryMap::Pinch() {
    const auto fingers = Input::Touches();
    if (fingers.size() < 2) {
        pinch_ = -1;
        return;
    }
    const Vec2 way = fingers[1] - fingers[0], middle = (fingers[0] + fingers[1]) * 0.5f;
    const float distance = std::hypot(way.x, way.y);
    // The first frame with two fingers has no earlier distance and only records one.
    if (distance > 1 && pinch_ > 0 && object().rect.Local().Contains(object().rect.FromScreen(middle))) {
        // Drags at the old zoom first, then zooms around the new middle, so the place between the
        // fingers stays between them. Fingers going from 100 to 110 apart zoom by 1.1.
        camera_->Drag((middle - pinchMiddle_) * UnitsPerPixel());
        camera_->ZoomAround(FromMiddle(middle), distance / pinch_);
    }
    // Recorded even when the map did not move, so it does not jump once the fingers come over the
    // card.
    pinch_ = distance;
    pinchMiddle_ = middle;
}

// An empty drag moves nothing but stops a glide or a fling, so the map halts under the finger.
void CountryMap::OnBeginDrag(PointerEvent&) { camera_->Drag({}); }

void CountryMap::OnDrag(PointerEvent& event) {
    // With two fingers Pinch already moves the map; doing it here too would move it twice.
    if (Input::Touches().size() < 2) camera_->Drag(event.delta * UnitsPerPixel());
}

void CountryMap::OnWheel(PointerEvent& event) {
    // The limit of 3 keeps the factor of one event between 0.64 and 1.36, so it stays above zero.
    if (event.wheel != 0)
        camera_->ZoomAround(FromMiddle(event.position), 1 + std::clamp(event.wheel, -3.0f, 3.0f) * 0.12f);
}
