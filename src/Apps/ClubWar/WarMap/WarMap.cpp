/*
 * Runs the interactive map of the war, embedded in a page or over the whole phone. Create makes
 * the card, Build lays its fixed layers once, and Take then brings in each new set of data, so
 * Build has to come first. The camera reports through Resized, which picks the opening view, and
 * Follow, which keeps the names up to date and remembers where the player is. The pointer handlers
 * share a few flags that settle whether a gesture belongs to the page, moves the map, flings it or
 * is a tap. The list of open maps lets SetData reach all of them.
 */
#include "Apps/ClubWar/WarMap/WarMap.h"

#include <algorithm>
#include <cmath>

#include "Apps/ClubWar/WarMap/WarLands.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "Game/Map/Country.h"
#include "Game/OfPlayer.h"
#include "UI/Map/MapCard.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Stage/Stage.h"

using namespace Engine;

namespace {

constexpr float MaxZoom = 14;
// As fractions of the drawn world, like the camera's center.
constexpr Vec2 CountryCenter{0.496f, 0.506f}, CountrySize{0.912f, 0.529f};

// Very dark, so that lands glow and names can be read
LandLook Night() {
    return {.sea = U::Hex("#0A080E"),
            .ground = U::Hex("#0F0C14"),
            .shore = U::Hex("#2E2836"),
            .river = U::Hex("#1B2230"),
            .road = U::Hex("#4A3B33"),
            .roadEdge = Clear,
            .border = U::Hex("#6B4A55"),
            .shipWay = U::Hex("#2A3B57"),
            .country = U::Hex("#1D1925")};
}

// Plain pointers: Create adds a map and OnDestroy removes it, so none stays here after its end.
std::vector<WarMap*> open;  // all that exist
// The next map opens where the player left the last one.
struct View {
    // Below zero means no view has been left yet. The early time in at keeps a fresh start from
    // looking like a page rebuilt a moment ago.
    float zoom = -1;
    Vec2 center;
    double at = -99;
};
Game::OfPlayer<View> left;

// Where the drawn world ends, foreign coasts sink into the sea instead of being cut off.
void FadeEdges(ObjectArg world) {
    constexpr float end = 0.04f;                 // beyond the world, where its lands end
    constexpr float high = 0.14f, wide = 0.03f;  // the country reaches farther to the sides
    const Color sea = Night().sea, clear = sea.WithAlpha(0);
    const struct {
        SpritePtr shade;
        Vec2 from, to;
    } edges[] = {{Art::Gradient(sea, clear), {-end, 1 - high}, {1 + end, 1 + end}},
                 {Art::Gradient(clear, sea), {-end, -end}, {1 + end, high}},
                 {Art::HGradient(sea, clear), {-end, -end}, {wide, 1 + end}},
                 {Art::HGradient(clear, sea), {1 - wide, -end}, {1 + end, 1 + end}}};
    for (auto& edge : edges) {
        auto shade = U::Stretch(U::Sprite(world, edge.shade, {}, "Edge", false));
        shade->rect.SetAnchors(edge.from, edge.to);
    }
}

class FullMap : public Stage {
  public:
    void OnUpdate() override {
        // The page hangs on the phone's overlay, not inside the app's own page, so it has to
        // notice by itself that another app is in front.
        if (Phone::CurrentApp() != AppId::ClubWar) Close();
    }
    void OnBack() override { Close(); }
};

}  // namespace

Ref<WarMap> WarMap::Create(ObjectArg host, const WarMapData& data, OnCity onCity, bool full) {
    auto card = U::Stretch(U::Img(host, Night().sea, full ? 0 : 24, "WarMap"));
    card->Get<Image>()->SetTouchable(true);
    // The embedded card has rounded corners and needs a mask of its shape; the full one is square,
    // so clipping to a rectangle is enough. The casts give both branches one type.
    full ? void(card->Add<RectClip>()) : void(card->Add<Mask>());
    U::Isolate(card);
    auto map = card->Add<WarMap>();
    map->onCity_ = std::move(onCity);
    map->full_ = full;
    open.push_back(map.Get());
    map->Build();
    map->Take(data);
    return map;
}

void WarMap::OnDestroy() { std::erase(open, this); }
bool WarMap::AnyOpen() { return !open.empty(); }

void WarMap::SetData(const WarMapData& data) {
    for (auto* map : std::vector(open)) map->Take(data);
}

std::string WarMap::Esc(std::string typed) {
    // The brackets become similar characters without meaning in rich text: "<b>" is shown as
    // "‹b›".
    return Strings::Replace(Strings::Replace(typed, "<", "‹"), ">", "›");
}

// Lands, battle effects, dots and names hang in the world and move with the camera. The two shades
// and the hud hang on the map's own object and stay in place.
void WarMap::Build() {
    BuildWorld(std::make_shared<MapCamera>(MapCamera::Whole, MaxZoom), Night());
    FadeEdges(Ground());
    auto lands = U::Stretch(U::New("Lands", World()));
    lands_ = lands->Add<TextureImage>();
    U::Isolate(lands);
    fx_ = U::Stretch(U::New("Fx", World()));
    dots_ = MapGfx::Create(World(), "Dots", [this](MapGfx& g) { DrawDots(g); });
    U::Isolate(dots_);
    nameLayer_ = U::Stretch(U::New("Labels", World()));
    U::Isolate(nameLayer_);
    MapCard::Shade(object(), 0.82f, 1, 0.5f, 0);
    MapCard::Shade(object(), 0, 0.2f, 0, 0.42f);
    hud_ = U::Stretch(U::New("Hud", object()));
}

void WarMap::Take(const WarMapData& data) {
    // Equal data is skipped only once names have been placed, so the first call goes through even
    // when the data is as empty as data_ itself.
    if (data == data_ && namedZoom_ >= 0) return;
    data_ = data;
    TakeCities(data.cities);
    // The picture may arrive after the map is gone, hence the checked Ref. No texture means no
    // lands, and the image is switched off.
    WarLands::Show(data.cities, [map = Ref<WarMap>(this)](TexturePtr lands) {
        if (!map) return;
        map->lands_->SetTexture(lands);
        map->lands_->SetEnabled(lands != nullptr);
    });
    ShowBattle();
    BuildHud();
}

// The camera ------------------------------------------------------------------------------------------------

void WarMap::Resized() {
    const Vec2 size = Size();
    const float base = std::min(size.x, size.y);
    // The smaller of the two ratios makes the country fit both ways. In a 400 by 600 view, 400 /
    // 364.8 = 1.10 is the smaller, and with the 0.98 margin the zoom is about 1.07.
    fitZoom_ = std::clamp(0.98f * std::min(size.x / (CountrySize.x * base), size.y / (CountrySize.y * base)),
                          1.0f, 3.0f);
    if (namedZoom_ >= 0) return;              // it has been moved by the player
    allNames_ = Clock::Now() - left->at < 1;  // its page was built anew: nothing may vanish
    if (left->zoom > 0) return camera_->Show(left->zoom, left->center, false);
    // The first opening is closer than the whole country: 400 by 600 gives 600 / 272, about 2.2.
    // Without a battle, the center is set half a view to the right of the western edge.
    const float zoom = std::clamp(size.y / (0.68f * base), fitZoom_, 4.0f);
    const auto battle = std::ranges::find(data_.cities, true, &WarMapCity::battle);
    constexpr float westernEdge = 0.06f;
    camera_->Show(zoom,
                  battle != data_.cities.end()
                      ? MapView::RegionPos(battle->city)
                      : Vec2{size.x / (base * zoom) / 2 + westernEdge, CountryCenter.y},
                  false);
}

void WarMap::Follow(bool moved, bool zoomed) {
    FollowNames(moved, zoomed);
    // The full map neither records its view nor holds the phone, so closing it leaves the embedded
    // map's remembered view alone.
    if (full_) return;
    *left = {camera_->Zoom(), camera_->Center(), Clock::Now()};
    Phone::HoldUntil = std::max(Phone::HoldUntil, Clock::Now() + 0.3);  // it follows by itself: see SetData
}

// Fingers ---------------------------------------------------------------------------------------------------

void WarMap::OnStart() {
    // The full map never looks for a page, so its drags always move the map.
    if (auto parent = object().Parent(); parent && !full_) page_ = parent->GetInParents<ScrollView>();
}

void WarMap::OnPointerDown(PointerEvent&) {
    // A touch also stops a map that is still gliding.
    several_ = Input::Touches().size() > 1;
    camera_->Fling({});
}

// The page hears of the touch before it is known whose drag it will be, so it is prepared if
// OnBeginDrag hands it over.
void WarMap::OnPotentialDrag(PointerEvent& event) {
    if (page_) page_->OnPotentialDrag(event);
}

void WarMap::OnBeginDrag(PointerEvent& event) {
    const Vec2 way = event.position - event.pressPosition;
    const bool wholeCountry = camera_->Zoom() <= 1.05f * fitZoom_;
    // Decided once for the whole drag. With the country in full view, a move of 10 across and 14
    // down goes to the page, since 14 > 13; 10 and 12 drag the map. When zoomed in, or with two
    // fingers, it is always the map.
    toPage_ =
        page_ && wholeCountry && Input::Touches().size() < 2 && std::abs(way.y) > 1.3f * std::abs(way.x);
    if (toPage_) return page_->OnBeginDrag(event);
    dragging_ = true;
    speed_ = {};
    CountryMap::OnBeginDrag(event);
}

void WarMap::OnDrag(PointerEvent& event) {
    if (toPage_) return page_ ? page_->OnDrag(event) : void();
    // Once set it stays for the gesture, so lifting one of two fingers leads neither to a fling
    // nor to a tap.
    several_ |= Input::Touches().size() > 1;
    CountryMap::OnDrag(event);
    // The floor of 0.004 s keeps a very short frame from giving a huge speed. Blending in 0.4 of
    // the new value evens out jumps: a steady 1000 reads 400, 640, 784.
    const Vec2 speed = event.delta * (UnitsPerPixel() / std::max(Clock::Delta(), 0.004f));
    speed_ = speed_ + (speed - speed_) * 0.4f;
    draggedAt_ = Clock::Now();
}

// A finger that had come to rest does not fling the map.
void WarMap::OnEndDrag(PointerEvent& event) {
    if (std::exchange(toPage_, false)) return page_ ? page_->OnEndDrag(event) : void();
    dragging_ = false;
    if (Clock::Now() - draggedAt_ <= 0.06 && !several_) camera_->Fling(speed_);
}

void WarMap::OnClick(PointerEvent& event) {
    if (event.dragging || several_) return;
    const int32_t city = CityAt(OnWorld(event.position));
    if (city >= 0) {
        Sfx::Click();
        // Calls a copy, so the function lives on even if it destroys this map.
        if (auto chosen = onCity_) chosen(city);
    } else if (event.clicks > 1) {
        const float zoom = std::min(2 * camera_->Zoom(), MaxZoom);
        // Keeps the tapped point under the finger. From zoom 4 to 8 the center moves half of the
        // way to it; at MaxZoom the factor is 0 and nothing moves.
        const Vec2 way = FromMiddle(event.position) * ((1 - camera_->Zoom() / zoom) / camera_->Side());
        camera_->Show(zoom, camera_->Center() + way);
    }
}

// The whole phone -------------------------------------------------------------------------------------------

void WarMap::OpenFull(const WarMapData& data, OnCity onCity) {
    // At most one full map exists at a time.
    CloseFullMap();
    auto page = Stage::Open<FullMap>("WarMapFull", U::Hex("#050406"), Phone::I->overlay);
    if (!page) return;
    const float top = Phone::I->StatusH, bar = 58;
    auto head = U::TopStrip(U::New("Bar", page), top, bar);
    auto badge = U::Place(U::Img(head, U::Hex("#FF2D3D"), 18, "Ic"), 0, 0.5f, 14, 0, 36, 36);
    U::Stretch(U::Sprite(badge, Icons::Get(Ic::Pin), White), 9, 9, 9, 9);
    auto title = U::TxtW(head, "Карта войны клубов", 17, White, Align::LowerLeft, U::Wt::Bold);
    U::Stretch(title, 60, 4, 64, bar / 2);
    auto sub = U::TxtW(head, Esc(data.title), 11, White.WithAlpha(0.55f), Align::UpperLeft, U::Wt::Medium);
    U::Stretch(sub, 60, bar / 2 + 2, 64, 2);
    auto close = U::Place(U::Img(head, White.WithAlpha(0.1f), 20, "Close"), 1, 0.5f, -14, 0, 40, 40);
    U::Stretch(U::Sprite(close, Icons::Get(Ic::Cross), White), 12, 12, 12, 12);
    U::Clickable(close, [page] { page->Close(); });
    auto holder = U::Stretch(U::New("Holder", page), 0, top + bar, 0, Phone::I->BottomSafe);
    Create(holder, data, std::move(onCity), true);
    auto fade = page->object().GetOrAdd<Group>();
    // The tween may outlast a page closed early, so the group is checked on each step.
    Phone::I->Tween(0.18f, [fade](float t) {
        if (fade) fade->SetAlpha(t);
    });
}

void WarMap::CloseFullMap() {
    // Closing a page can destroy its map, and OnDestroy then erases from open; the loop therefore
    // walks a copy.
    for (auto* map : std::vector(open))
        if (map->full_)
            if (auto page = map->object().GetInParents<Stage>()) page->Close();
}
