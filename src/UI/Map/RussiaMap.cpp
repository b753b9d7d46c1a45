/*
 * Puts a map together from city marks, names and vehicles, and keeps its view when the page is
 * built anew. Build first takes up the remembered camera, then lays the layers in order: ways,
 * glows, cities with their names, vehicles. After that Resized aims the camera once, and Follow
 * answers its movements: marks are placed again at a new zoom, names are made as they come into
 * view, and the routes tick at their own pace. A click is offered to the cities first and then to
 * the vehicles.
 */
#include "UI/Map/RussiaMap.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/ScrollView.h"
#include "Game/Map/Country.h"
#include "Game/Player/Life.h"
#include "UI/Map/MapCard.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

constexpr float HighMap = 300;

// What a page remembers of its map. It sits on the page's content, which stays when the page is built anew.
class MapPlace : public Component {
  public:
    std::shared_ptr<MapCamera> camera;
    std::shared_ptr<CityMarks> marks;
    // The regions for which the view was last taken; TakeView compares them with the new ones.
    int32_t here = -1, pick = -1;

    static Ref<MapPlace> Around(ObjectArg map) {
        // Without a ScrollView around it, the map's own parent holds the memory.
        auto page = map->GetInParents<ScrollView>(true);
        return (page && page->content ? page->content : map->Parent())->GetOrAdd<MapPlace>();
    }
};

// The share is added on each side: with 0.2 a box becomes 1.4 times as wide and as high, around
// the same middle.
Box Grown(const Box& box, float share) {
    return {box.x - box.w * share, box.y - box.h * share, box.w * (1 + 2 * share), box.h * (1 + 2 * share)};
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
    // TakeView and Resized read here without a test, so it must have a value from this point on.
    if (!setup_.here) setup_.here = home;
    if (setup_.height >= HighMap) setup_.controls = true;
    // The marks have to exist before TakeView, which hands them on to the page's memory. names_
    // runs parallel to them and stays empty until a name is needed.
    marks_ = std::make_shared<CityMarks>(setup_.cities, home, *setup_.here, setup_.pick);
    names_.resize(marks_->All().size());
    BuildWorld(TakeView(), {});
    // Makes the two layers that the RouteLayer below is given.
    BuildMarks();
    MapCard::Shade(object(), 0.78f, 1, 0.45f, 0);
    MapCard::Shade(object(), 0, 0.2f, 0, 0.35f);
    MapCard::Title(object(), setup_.title);
    if (setup_.controls) BuildButtons();
    // The buttons take 12 + 40 units from the right edge; 62 keeps the chip 10 away from them.
    routes_ = std::make_unique<RouteLayer>(std::move(setup_.routes), routeLines_, routeHost_, object(),
                                           setup_.controls ? 62.0f : 10.0f);
}

void RussiaMap::BuildMarks() {
    routeLines_ = U::Stretch(U::New("RouteLines", World()));  // beneath the names, so that these can be read
    nameLayer_ = U::Stretch(U::New("Cities", World()));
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
        auto glow = U::Sprite(World(), Art::Glow(), mark.color.WithAlpha(0.6f), "Glow", false);
        U::Place(glow, 0.5f, 0.5f, 0, 0, mark.dot + 32, mark.dot + 32);
        // Moves the anchor from the middle of the map to the city, so this has to come after
        // Place.
        glow->object().rect.SetAnchors(mark.place, mark.place);
        // Takes the index of the name layer, which puts the glow beneath the dots and names.
        glow->object().MoveTo(nameLayer_->Index());
        auto pulse = glow->object().Add<Pulse>();
        pulse->speed = 1.3f;
        pulse->amount = 0.25f;
    }
    // Made last, so that vehicles lie over the cities.
    routeHost_ = U::Stretch(U::New("Routes", World()));
}

void RussiaMap::BuildButtons() {
    auto panel = U::Img(object(), U::Hex("#1F2226"), 20, "Zoom");
    U::Place(panel, 1, 0, -12, 44, 40, 84);
    Ui::Border(panel, 20, 0.12f);
    auto button = [&](std::string_view name, Ic icon, float top, float factor) {
        auto place = U::Place(U::Img(panel, Clear, 0, name), 0.5f, 1, 0, -top, 40, 42);
        U::Stretch(U::Sprite(place, Icons::Get(icon), White), 11, 11, 11, 11);
        U::Clickable(place, [this, factor] { camera_->ZoomBy(factor); }, false);
    };
    button("Plus", Ic::Plus, 0, 1.6f);
    // 0.625 is 1 / 1.6: one step out undoes one step in.
    button("Minus", Ic::Minus, 42, 0.625f);
    U::Place(U::Img(panel, White.WithAlpha(0.1f), 0, "Sep"), 0.5f, 0.5f, 0, 0, 26, 1);
}

// The view

// The same map again keeps the view that the player left; with another goal it glides from there.
std::shared_ptr<MapCamera> RussiaMap::TakeView() {
    auto place = MapPlace::Around(object());
    // Compared before the memory is overwritten below.
    const bool same = place->here == *setup_.here && place->pick == setup_.pick;
    // No camera yet: jump to the goal. The same goal: stay. Another goal: glide there from the old
    // view.
    opening_ = !place->camera ? Opening::Jump : same ? Opening::Stay : Opening::Glide;
    if (!place->camera) place->camera = std::make_shared<MapCamera>();
    // The new marks take over from the old ones while the page still holds these.
    if (place->marks) marks_->Follow(*place->marks);
    place->marks = marks_;
    place->here = *setup_.here;
    place->pick = setup_.pick;
    return place->camera;
}

void RussiaMap::Resized() {
    if (opening_ != Opening::Stay && *setup_.here >= 0) {
        // With a goal other than here, both regions are given to the camera; otherwise here alone.
        const bool travels = setup_.pick >= 0 && setup_.pick != *setup_.here;
        camera_->Focus(MapView::RegionPos(*setup_.here),
                       travels ? std::optional(MapView::RegionPos(setup_.pick)) : std::nullopt,
                       opening_ == Opening::Glide);
    }
    // The opening counts once: a later resize leaves the view where the player has moved it.
    opening_ = Opening::Stay;
    allNames_ = true;
}

void RussiaMap::Focus(int32_t region) { camera_->Focus(MapView::RegionPos(region), std::nullopt); }

void RussiaMap::Follow(bool moved, bool zoomed) {
    // Must come before ShowNames, which reads the side and the place of each name from the marks.
    if (zoomed) marks_->Place(camera_->Side(), camera_->Zoom(), camera_->Seen());
    if (moved || namesToCome_) ShowNames();
    // At most 20 times a second, since Step is 0.05. A zoom does not wait, or the ways would be
    // drawn for the old size.
    if (!zoomed && Clock::Now() < routesAt_ + RouteLayer::Step) return;
    routesAt_ = Clock::Now();
    // Culled dots stand for a map that is out of sight, whose vehicles need no work. A zoom counts
    // as a resize, because the points of the ways are in units.
    if (zoomed || !dots_->Culled()) routes_->Tick(zoomed);
}

// Names

// Many names that come into view at once are made a few a frame: the map moves on smoothly meanwhile.
void RussiaMap::ShowNames() {
    // The margin of a fifth lets names be ready before they reach the edge.
    const Box seen = Grown(camera_->Seen(), 0.2f);
    auto& marks = marks_->All();
    // After a resize there is room for all names, otherwise for six a call. Twenty new ones come
    // as 6, 6, 6 and 2, and namesToCome_ has Follow call again even when the map stands still.
    int32_t mayMake = std::exchange(allNames_, false) ? static_cast<int32_t>(marks.size()) : 6;
    namesToCome_ = false;
    for (size_t i = 0; i < marks.size(); i++) {
        const bool shown = marks[i].side != CityMark::Nowhere && seen.Contains(marks[i].place);
        if (!shown) {
            if (names_[i]) names_[i]->SetActive(false);
        } else if (names_[i] || mayMake-- > 0) {
            auto name = NameOf(i);
            name->SetActive(true);
            // Set each time, as the side on which a name stands may have changed with the zoom.
            name->rect.SetPosition(marks[i].NamePlace());
        } else {
            namesToCome_ = true;
        }
    }
}

// Makes the label at the first call and returns the same one afterwards; its size, text and
// colours are then fixed.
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

void RussiaMap::OnClick(PointerEvent& event) {
    if (event.dragging) return;
    // Without onCity no city is looked for, and the click goes straight to the vehicles.
    const int32_t region = setup_.onCity ? marks_->RegionAt(OnWorld(event.position), camera_->Side()) : -1;
    if (region < 0) {
        routes_->Tap(event.position);
        return;
    }
    Sfx::Click();
    // A copy, so that the function outlives setup_ if this map goes while it runs.
    auto chosen = setup_.onCity;  // it may rebuild the page
    chosen(region);
}
