#include "UI/Map/RussiaMap.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/ScrollView.h"
#include "Game/Map/Country.h"
#include "Game/Player/Life.h"
#include "UI/Map/Land.h"
#include "UI/Map/MapCard.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

constexpr float GroundSize = 1000;  // the ground is drawn once in this size, then scaled
constexpr float HighMap = 300;
constexpr Color Road = U::Hex("#C9943A");

// What a page remembers of its map. It sits on the page's content, which stays when the page is built anew.
class MapPlace : public Component {
  public:
    std::shared_ptr<MapCamera> camera;
    std::shared_ptr<CityMarks> marks;
    int32_t here = -1, pick = -1;

    static Ref<MapPlace> Around(ObjectArg map) {
        auto page = map->GetInParents<ScrollView>(true);
        return (page && page->content ? page->content : map->Parent())->GetOrAdd<MapPlace>();
    }
};

Box Grown(const Box& box, float share) {
    return {box.x - box.w * share, box.y - box.h * share, box.w * (1 + 2 * share), box.h * (1 + 2 * share)};
}
bool Inside(const Box& box, const Box& in) {
    return box.x >= in.x && box.y >= in.y && box.Right() <= in.Right() && box.Top() <= in.Top();
}

}  // namespace

// Building

Ref<RussiaMap> RussiaMap::Create(const Ui& ui, Setup setup) {
    auto card = MapCard::Create(ui, setup.height, U::Hex("#0B1018"));
    auto map = card->object().Add<RussiaMap>();
    map->Build(std::move(setup));
    return map;
}

void RussiaMap::Build(Setup setup) {
    setup_ = std::move(setup);
    const int32_t home = Game::S ? Game::S->region : -1;
    if (!setup_.here) setup_.here = home;
    if (setup_.height >= HighMap) setup_.controls = true;
    marks_ = std::make_shared<CityMarks>(setup_.cities, home, *setup_.here, setup_.pick);
    names_.resize(marks_->All().size());
    TakeView();
    BuildWorld();
    MapCard::Shade(object(), 0.78f, 1, 0.45f, 0);
    MapCard::Shade(object(), 0, 0.2f, 0, 0.35f);
    MapCard::Title(object(), setup_.title);
    if (setup_.controls) BuildButtons();
    routes_ = std::make_unique<RouteLayer>(std::move(setup_.routes), routeLines_, routeHost_, object(),
                                           setup_.controls ? 62.0f : 10.0f);
}

// Moving the world redraws nothing; nor does a change of the ground's scale.
void RussiaMap::BuildWorld() {
    world_ = U::New("World", object());
    U::Isolate(world_);
    ground_ = U::Place(U::New("Ground", world_), 0.5f, 0.5f, 0, 0, GroundSize, GroundSize);
    U::Isolate(Land::Create(ground_));
    lines_ = MapGfx::Create(ground_, "Roads", [this](MapGfx& g) { DrawLines(g); });
    U::Isolate(lines_);
    routeLines_ = U::Stretch(U::New("RouteLines", world_));  // beneath the names, so that these can be read
    nameLayer_ = U::Stretch(U::New("Cities", world_));
    U::Isolate(nameLayer_);
    dots_ = MapGfx::Create(nameLayer_, "Dots", [this](MapGfx& g) {
        auto& marks = marks_->All();
        for (size_t i = marks.size(); i-- > 0;) {  // the most important on top
            g.Sprite(MapGfx::Dot, g.At(marks[i].place), marks[i].dot + 2.5f, Black.WithAlpha(0.55f));
            g.Sprite(MapGfx::Dot, g.At(marks[i].place), marks[i].dot * 1.18f, marks[i].color);
            if (marks[i].focus || marks[i].home)
                g.Sprite(MapGfx::Ring, g.At(marks[i].place), marks[i].dot * 1.3f, White);
        }
    });
    for (auto& mark : marks_->All()) {
        if (!mark.focus) continue;
        auto glow = U::Sprite(world_, Art::Glow(), mark.color.WithAlpha(0.6f), "Glow", false);
        U::Place(glow, 0.5f, 0.5f, 0, 0, mark.dot + 32, mark.dot + 32);
        glow->object().rect.SetAnchors(mark.place, mark.place);
        glow->object().MoveTo(nameLayer_->Index());
        auto pulse = glow->object().Add<Pulse>();
        pulse->speed = 1.3f;
        pulse->amount = 0.25f;
    }
    routeHost_ = U::Stretch(U::New("Routes", world_));
}

void RussiaMap::BuildButtons() {
    auto panel = U::Img(object(), U::Hex("#1F2226"), 20, "Zoom");
    U::Place(panel, 1, 0, -12, 44, 40, 84);
    Ui::Border(panel, 20, 0.12f);
    auto button = [&](std::string_view name, Ic icon, float top, float factor) {
        auto place = U::Place(U::Img(panel, Clear, 0, name), 0.5f, 1, 0, -top, 40, 42);
        U::Stretch(U::Sprite(place, Icons::Get(icon), White), 11, 11, 11, 11);
        U::Clickable(
            place, [this, factor] { camera_->ZoomBy(factor); }, false);
    };
    button("Plus", Ic::Plus, 0, 1.6f);
    button("Minus", Ic::Minus, 42, 0.625f);
    U::Place(U::Img(panel, White.WithAlpha(0.1f), 0, "Sep"), 0.5f, 0.5f, 0, 0, 26, 1);
}

// The view

// The same map again keeps the view that the player left; with another goal it glides from there.
void RussiaMap::TakeView() {
    auto place = MapPlace::Around(object());
    const bool same = place->here == *setup_.here && place->pick == setup_.pick;
    opening_ = !place->camera ? Opening::Jump : same ? Opening::Stay : Opening::Glide;
    if (!place->camera) place->camera = std::make_shared<MapCamera>();
    camera_ = place->camera;
    if (place->marks) marks_->Follow(*place->marks);
    place->marks = marks_;
    place->here = *setup_.here;
    place->pick = setup_.pick;
}

void RussiaMap::OnLaidOut() {
    const Vec2 size = object().rect.Size();
    if (size == size_ || size.x < 10 || size.y < 10) return;
    size_ = size;
    camera_->Resize(size);
    if (opening_ != Opening::Stay && *setup_.here >= 0) {
        const bool travels = setup_.pick >= 0 && setup_.pick != *setup_.here;
        camera_->Focus(MapView::RegionPos(*setup_.here),
                       travels ? std::optional(MapView::RegionPos(setup_.pick)) : std::nullopt,
                       opening_ == Opening::Glide);
    }
    opening_ = Opening::Stay;
    shownZoom_ = 0;
    Apply();
}

void RussiaMap::Focus(int32_t region) { camera_->Focus(MapView::RegionPos(region), std::nullopt); }

void RussiaMap::OnUpdate() {
    if (size_.x < 10) return;
    Pinch();
    camera_->Step(Clock::Delta());
    Apply();
}

void RussiaMap::Apply() {
    const float zoom = camera_->Zoom(), side = camera_->Side();
    const bool zoomed = zoom != shownZoom_, moved = zoomed || camera_->Center() != shownCenter_;
    if (zoomed) {
        world_->rect.SetSizeDelta({side, side});
        ground_->rect.SetScale(side / GroundSize);
        marks_->Place(side, zoom, camera_->Seen());
        zoomedAt_ = Clock::Now();
    }
    if (moved) world_->rect.SetPosition(camera_->MapOffset());
    if (moved || namesToCome_) ShowNames();
    shownZoom_ = zoom;
    shownCenter_ = camera_->Center();
    FollowLines();
    if (!zoomed && Clock::Now() < routesAt_ + RouteLayer::Step) return;
    routesAt_ = Clock::Now();
    if (zoomed || !dots_->Culled()) routes_->Tick(zoomed);
}

// Lines keep their width on the screen, so a change of zoom redraws them: at once when it is large, else when
// the zoom has settled. They are drawn somewhat beyond the card.
void RussiaMap::FollowLines() {
    const float change = std::abs(camera_->Zoom() / std::max(linesZoom_, 0.01f) - 1);
    const bool settled = change > 0.002f && Clock::Now() > zoomedAt_ + 0.18;
    if (change < 0.15f && !settled && Inside(camera_->Seen(), linesSeen_)) return;
    linesZoom_ = camera_->Zoom();
    linesSeen_ = Grown(camera_->Seen(), 0.5f);
    lines_->MarkMesh();
}

void RussiaMap::DrawLines(MapGfx& g) const {
    const float unit = GroundSize / camera_->Side();  // of the screen, on the ground
    Land::DrawWaters(g, linesSeen_, unit);
    const float width = (1 + 0.5f * Clamp01((linesZoom_ - 1) / 6)) * unit;
    std::vector<std::vector<Vec2>> roads;
    float bend = 0.08f;
    for (auto [from, to] : MapView::Highways()) {
        const Vec2 a = MapView::RegionPos(from), b = MapView::RegionPos(to);
        const Vec2 side = Vec2{a.y - b.y, b.x - a.x} * bend, c = (a + b) * 0.5f + side;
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
    for (auto& road : roads) g.Path(road, 5.5f * width, Black.WithAlpha(0.4f));
    for (auto& road : roads) g.Path(road, 2.2f * width, Road, MapGfx::Round);
}

// Names

// Many names that come into view at once are made a few a frame: the map moves on smoothly meanwhile.
void RussiaMap::ShowNames() {
    const Box seen = Grown(camera_->Seen(), 0.2f);
    auto& marks = marks_->All();
    int32_t mayMake = shownZoom_ == 0 ? static_cast<int32_t>(marks.size()) : 6;
    namesToCome_ = false;
    for (size_t i = 0; i < marks.size(); i++) {
        const bool shown = marks[i].side != CityMark::Nowhere && seen.Contains(marks[i].place);
        if (!shown) {
            if (names_[i]) names_[i]->SetActive(false);
        } else if (names_[i] || mayMake-- > 0) {
            auto name = NameOf(i);
            name->SetActive(true);
            name->rect.SetPosition(marks[i].NamePlace());
        } else {
            namesToCome_ = true;
        }
    }
}

ObjectRef RussiaMap::NameOf(size_t index) {
    if (names_[index]) return names_[index];
    auto& mark = marks_->All()[index];
    auto pill = U::Img(nameLayer_, Black.WithAlpha(mark.focus ? 0.62f : 0.38f), mark.nameSize.y / 2, "Label");
    pill->object().rect.SetPivot({0, 0});
    pill->object().rect.SetAnchors(mark.place, mark.place);  // so it follows the map as that grows
    pill->object().rect.SetSizeDelta(mark.nameSize);
    auto text = U::TxtW(pill, mark.name, mark.letters, White.WithAlpha(mark.focus ? 1 : 0.85f),
                        Align::MiddleCenter, mark.focus ? U::Wt::Bold : U::Wt::Medium);
    text->SetWrap(false);
    U::Stretch(text);
    return names_[index] = &pill->object();
}

// Fingers

float RussiaMap::UnitsPerPixel() const { return 1 / U::RootCanvas(object())->ScaleFactor(); }
Vec2 RussiaMap::FromMiddle(Vec2 screen) const {
    return object().rect.FromScreen(screen) - object().rect.Local().Center();
}

void RussiaMap::Pinch() {
    const auto fingers = Input::Touches();
    if (fingers.size() < 2) {
        pinch_ = -1;
        return;
    }
    const Vec2 way = fingers[1] - fingers[0], middle = (fingers[0] + fingers[1]) * 0.5f;
    const float distance = std::hypot(way.x, way.y);
    if (distance > 1 && pinch_ > 0 && object().rect.Local().Contains(object().rect.FromScreen(middle))) {
        camera_->Drag((middle - pinchMiddle_) * UnitsPerPixel());
        camera_->ZoomAround(FromMiddle(middle), distance / pinch_);
    }
    pinch_ = distance;
    pinchMiddle_ = middle;
}

void RussiaMap::OnBeginDrag(PointerEvent&) { camera_->Drag({}); }

void RussiaMap::OnDrag(PointerEvent& event) {
    if (Input::Touches().size() < 2) camera_->Drag(event.delta * UnitsPerPixel());
}

void RussiaMap::OnWheel(PointerEvent& event) {
    if (event.wheel != 0)
        camera_->ZoomAround(FromMiddle(event.position), 1 + std::clamp(event.wheel, -3.0f, 3.0f) * 0.12f);
}

void RussiaMap::OnClick(PointerEvent& event) {
    if (event.dragging) return;
    const Box world = world_->rect.Local();
    const Vec2 point = world_->rect.FromScreen(event.position) - Vec2{world.x, world.y};
    const int32_t region = setup_.onCity ? marks_->RegionAt(point, camera_->Side()) : -1;
    if (region < 0) {
        routes_->Tap(event.position);
        return;
    }
    Sfx::Click();
    auto chosen = setup_.onCity;  // it may rebuild the page
    chosen(region);
}
