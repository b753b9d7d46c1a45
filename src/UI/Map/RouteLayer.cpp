/*
 * Moves vehicles along their ways, draws both in two graphics, and lets one vehicle be chosen by a
 * tap. Tick drives it: Follow brings each Way up to date from its MapRoute, the graphics are
 * marked for drawing, then tags and chip are set from the new positions. ways_ runs parallel to
 * routes_, and selected_ is an index into both, or negative for none. The chosen way is left out
 * of the lines and drawn with the vehicles, which are redrawn at each Tick, while the lines wait
 * for linesChanged_.
 */
#include "UI/Map/RouteLayer.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Game/OfPlayer.h"
#include "UI/Phone/Sfx.h"
#include "UI/Ui.h"

using namespace Engine;

namespace {

constexpr size_t ManyLines = 24;  // above that they are thin
constexpr size_t MostTags = 8;    // above that only the chosen vehicle has one
constexpr float TapReach = 34;
constexpr float TagHeight = 18;

// Kept outside the layer and by id, since a rebuilt list may hold other routes or another order.
struct Choice {
    int64_t route = -1;  // its id
};
Game::OfPlayer<Choice> choice;

}  // namespace

RouteLayer::RouteLayer(std::vector<MapRoute> routes, ObjectArg lines, ObjectArg host, ObjectArg card,
                       float right)
    : routes_(std::move(routes)), ways_(routes_.size()), card_(card.Get()), chipRight_(right) {
    // Both graphics hold a pointer to this layer, so it must neither move nor go while they can
    // still be drawn.
    lines_ = MapGfx::Create(lines, "RouteLines", [this](MapGfx& g) { DrawLines(g); });
    vehicles_ = MapGfx::Create(host, "Vehicles", [this](MapGfx& g) { DrawVehicles(g); });
    U::Isolate(vehicles_);
    tagRoot_ = U::Stretch(U::New("Tags", host));
    U::Isolate(tagRoot_);
    // Without a stored choice the search is skipped; otherwise a route that left its id at -1
    // would match.
    if (choice->route < 0) return;
    auto chosen =
        std::find_if(routes_.begin(), routes_.end(), [](auto& route) { return route.id == choice->route; });
    if (chosen != routes_.end()) selected_ = static_cast<int32_t>(chosen - routes_.begin());
}

// Following the vehicles

void RouteLayer::Tick(bool resized) {
    if (routes_.empty()) return;
    // A route whose functions fail is hidden for this Tick, and the others go on.
    for (size_t i = 0; i < routes_.size(); i++)
        if (!Log::Guard("route", [&] { Follow(i, resized); })) ways_[i].live = false;
    if (linesChanged_) lines_->MarkMesh();
    linesChanged_ = false;
    vehicles_->MarkMesh();
    ShowTags();
    ShowChip();
}

void RouteLayer::Follow(size_t index, bool resized) {
    auto& route = routes_[index];
    auto& way = ways_[index];
    const int64_t key = route.key ? route.key() : 0;
    // key is empty before the first call, so even a key of 0 counts as new then and the path is
    // fetched.
    const bool fresh = way.key != key;
    if (fresh) {
        way.key = key;
        way.path = route.path ? route.path(key) : std::vector<Vec2>();
    }
    // A resize leaves the path as it is, but its points are in units of the graphic and have to be
    // measured again.
    if (fresh || resized) {
        Measure(way);
        linesChanged_ = true;
    }
    // A way needs at least one leg: PointAt reads the point before the current one.
    way.live = way.points.size() > 1;
    if (!way.live) return;
    way.progress = Clamp01(route.progress ? route.progress() : 0);
    way.now = PointAt(way, way.progress);
}

void RouteLayer::Measure(Way& way) const {
    way.points.clear();
    // Running lengths, starting with 0. Points at (0, 0), (30, 0) and (30, 40) give 0, 30 and 70.
    // A path of fewer than two places leaves no points, which keeps it out of the drawing.
    way.until.assign(way.path.size(), 0);
    if (way.path.size() < 2) return;
    for (auto place : way.path) way.points.push_back(lines_->At(place));
    for (size_t i = 1; i < way.points.size(); i++) {
        const Vec2 leg = way.points[i] - way.points[i - 1];
        way.until[i] = way.until[i - 1] + std::hypot(leg.x, leg.y);
    }
}

Vec2 RouteLayer::PointAt(const Way& way, float progress) const {
    // Finds the leg in which the travelled length ends, then the share of that leg. With lengths
    // 0, 30, 70 and progress 0.5 it looks for 35: the second leg, 5 of its 40 units, so a share of
    // 0.125.
    const float length = way.until.back() * progress;
    size_t i = 1;
    while (i + 1 < way.points.size() && way.until[i] < length) i++;
    const float leg = way.until[i] - way.until[i - 1];
    // Two equal points in a row make a leg of length 0, by which nothing may be divided.
    const float share = leg < 0.0001f ? 0 : Clamp01((length - way.until[i - 1]) / leg);
    return way.points[i - 1] + (way.points[i] - way.points[i - 1]) * share;
}

// Choosing one

bool RouteLayer::Tap(Vec2 screen) {
    const Vec2 point = vehicles_->object().rect.FromScreen(screen);
    int32_t nearest = -1;
    float best = TapReach;
    for (size_t i = 0; i < ways_.size(); i++) {
        const float distance = std::hypot(ways_[i].now.x - point.x, ways_[i].now.y - point.y);
        // Vehicles that are not live keep an old position and must not catch the tap. At equal
        // distance the earlier one wins.
        if (!ways_[i].live || distance >= best) continue;
        best = distance;
        nearest = static_cast<int32_t>(i);
    }
    // The first tap chooses a vehicle, a second one on it opens its details.
    if (nearest >= 0 && nearest == selected_ && routes_[static_cast<size_t>(nearest)].open) {
        Sfx::Click();
        // The copy keeps the function alive if the layer, and routes_ with it, goes while it runs.
        // For the same reason no member is touched afterwards.
        auto open = routes_[static_cast<size_t>(nearest)].open;  // may rebuild the page
        open();
        return true;
    }
    // A tap on empty ground gives -1 and so drops the choice.
    Select(nearest);
    return nearest >= 0;
}

void RouteLayer::Select(int32_t index) {
    if (index >= static_cast<int32_t>(routes_.size())) index = -1;
    if (index == selected_) return;
    selected_ = index;
    choice->route = index < 0 ? -1 : routes_[static_cast<size_t>(index)].id;
    // Makes the text due at once, instead of leaving that of the former vehicle for up to half a
    // second.
    chipTextAt_ = 0;
    // The old choice returns to the lines and the new one leaves them.
    linesChanged_ = true;
    if (index >= 0) Sfx::Click();
    Tick(false);
}

// Tags and the chip

float RouteLayer::DotSize() const {
    return routes_.size() <= 30 ? 26.0f : routes_.size() <= 80 ? 22.0f : 18.0f;
}

// The middle of the vehicle's name, from the lower left. While the vehicle is seen, so is its whole name: the map may
// be larger than the card.
Vec2 RouteLayer::InView(Vec2 vehicle, float half) const {
    const Box area = tagRoot_->rect.Local(), card = card_->rect.Local();
    const float left = card_->rect.PointIn(*tagRoot_, {card.x, card.y}).x,
                right = card_->rect.PointIn(*tagRoot_, {card.Right(), card.y}).x;
    const bool seen = vehicle.x >= left && vehicle.x <= right;
    // Between 0 and 300 with a half of 40, a vehicle at 10 has its name at 40. The inner max is
    // for a card narrower than the name: std::clamp needs an upper bound that is not below the
    // lower.
    const float x =
        seen ? std::clamp(vehicle.x, left + half, std::max(left + half, right - half)) : vehicle.x;
    // Tags are anchored to the lower left corner, while the vehicle's position counts from the
    // origin of the local box.
    return {x - area.x, vehicle.y - area.y};
}

void RouteLayer::ShowTags() {
    size_t shown = 0;
    for (size_t i = 0; i < routes_.size() && shown <= MostTags; i++) {
        const bool chosen = static_cast<int32_t>(i) == selected_;
        if (!ways_[i].live || routes_[i].label.empty() || (!chosen && routes_.size() > MostTags)) continue;
        // Tags belong to a place in the row, not to a route: when a vehicle drops out, later ones
        // move up. Hence the comparison of texts, which also saves measuring an unchanged label.
        auto& tag = TagAt(shown);
        if (tag.text->GetText() != routes_[i].label) {
            tag.text->SetText(routes_[i].label);
            tag.pill->rect.SetWidth(std::ceil(tag.text->PreferredWidth()) + 14);
        }
        const float size = DotSize() * (chosen ? 1.35f : 1.0f);
        // The gap is half the dot and 5 more: 18 for a dot of 26. PlaceTag relies on the tags
        // before this one being placed already.
        PlaceTag(shown++, InView(ways_[i].now, tag.pill->rect.Width() / 2 + 4), size / 2 + 5);
    }
    // Surplus tags are kept for later use.
    for (size_t i = shown; i < tags_.size(); i++) tags_[i].pill->SetActive(false);
}

// The lowest free place above the vehicle, else the highest one below it.
float RouteLayer::FreePlace(size_t index, Vec2 vehicle, float gap) const {
    // One step clears a neighbour of the same height. For a vehicle at 100 with a gap of 18 the
    // places tried are 118, 138 and so on up to the top, then 64, 44 and so on down.
    constexpr float step = TagHeight + 2;
    auto isFree = [&](float y) {
        // Only the tags before this one are compared, as the later ones still hold places from the
        // last Tick. Earlier routes thus have the first pick.
        return std::ranges::none_of(std::span(tags_).first(index), [&](const Tag& other) {
            const float apart = (tags_[index].pill->rect.Width() + other.pill->rect.Width()) / 2;
            return std::abs(vehicle.x - other.place.x) < apart && std::abs(y - other.place.y) < TagHeight;
        });
    };
    const float above = vehicle.y + gap, below = vehicle.y - gap - TagHeight;
    for (float y = above; y + TagHeight <= tagRoot_->rect.Height(); y += step)
        if (isFree(y)) return y;
    for (float y = below; y >= 0; y -= step)
        if (isFree(y)) return y;
    // With no free place left, names may overlap.
    return above;
}

// A name glides past those of other vehicles.
void RouteLayer::PlaceTag(size_t index, Vec2 vehicle, float gap) {
    constexpr float glide = 6;  // units, each time
    auto& tag = tags_[index];
    // Later tags avoid this goal, not the spot that the glide has reached, so their own goals do
    // not shift with it.
    tag.place = {vehicle.x, FreePlace(index, vehicle, gap)};
    const float away = tag.place.y - vehicle.y;
    // A tag that was hidden starts at its goal; a visible one nears it by at most 6. From 18 to 38
    // it passes 24, 30 and 36. ActiveSelf must therefore be read before SetActive.
    tag.away = tag.pill->ActiveSelf() ? tag.away + std::clamp(away - tag.away, -glide, glide) : away;
    tag.pill->SetActive(true);
    tag.pill->rect.SetPosition({vehicle.x, vehicle.y + tag.away});
}

RouteLayer::Tag& RouteLayer::TagAt(size_t index) {
    while (tags_.size() <= index) {
        auto pill = U::Img(tagRoot_, {0.02f, 0.03f, 0.05f, 0.78f}, 9, "Tag");
        pill->object().rect.SetAnchors({0, 0}, {0, 0});
        // The pivot is the middle of the lower edge, which fits the place that InView and
        // FreePlace work out.
        pill->object().rect.SetPivot({0.5f, 0});
        pill->object().rect.SetSizeDelta({40, TagHeight});
        auto text = U::TxtW(pill, "", 10, White, Align::MiddleCenter, U::Wt::SemiBold);
        text->SetWrap(false);
        U::Stretch(text);
        // Hidden at first, so that PlaceTag sets it down without a glide.
        pill->object().SetActive(false);
        tags_.push_back({&pill->object(), text});
    }
    return tags_[index];
}

void RouteLayer::ShowChip() {
    const bool shown = selected_ >= 0 && ways_[static_cast<size_t>(selected_)].live;
    if (shown && !chip_) MakeChip();
    if (!chip_) return;
    // A chip that comes back gets fresh text at once.
    if (shown && !chip_->ActiveSelf()) chipTextAt_ = 0;
    chip_->SetActive(shown);
    if (!shown || Clock::Now() < chipTextAt_) return;
    // The text is asked for at most every half second, however often Tick runs, unless chipTextAt_
    // is set back to 0.
    chipTextAt_ = Clock::Now() + 0.5;
    auto& route = routes_[static_cast<size_t>(selected_)];
    std::string text = route.label;
    // If info fails before it has given a text, the label stands.
    if (route.info) Log::Guard("route", [&] { text = route.info(); });
    chipText_->SetText(text);
    chipDot_->SetColor(route.color);
    chipArrow_->object().SetActive(static_cast<bool>(route.open));
}

void RouteLayer::MakeChip() {
    auto bar = U::Img(card_, {0.03f, 0.04f, 0.06f, 0.9f}, 14, "Picked");
    chip_ = &bar->object();
    U::BottomStrip(chip_, 10, 46, 10, chipRight_);
    U::Isolate(chip_);
    Ui::Border(chip_, 14, 0.14f);
    chipDot_ = U::Img(chip_, White, 6, "Dot");
    U::Place(chipDot_, 0, 0.5f, 12, 0, 12, 12);
    chipText_ = U::TxtW(chip_, "", 12, White, Align::MiddleLeft, U::Wt::Medium);
    U::Stretch(chipText_, 32, 4, 30, 4);
    chipText_->SetBestFit(9, 12);  // what a lorry does would take four lines of the largest
    chipArrow_ = U::Sprite(chip_, Icons::Get(Ic::ChevronR), White.WithAlpha(0.75f), "Open");
    U::Place(chipArrow_, 1, 0.5f, -10, 0, 14, 14);
    // The chip lives on the card, which may outlive this layer only for the rest of a frame.
    U::Clickable(chip_, [this] {
        if (selected_ < 0) return;
        // Called through a copy, as in Tap.
        if (auto open = routes_[static_cast<size_t>(selected_)].open) open();
    });
}

// Drawing

void RouteLayer::DrawLines(MapGfx& g) const {
    for (size_t i = 0; i < ways_.size(); i++) {
        auto& points = ways_[i].points;
        const Color color = routes_[i].color;
        if (points.empty() || static_cast<int32_t>(i) == selected_) continue;
        if (routes_.size() > ManyLines) {
            g.Path(points, 2.2f, color.WithAlpha(0.32f));
            continue;
        }
        g.SoftPath(points, 9, color.WithAlpha(0.16f));
        // An alpha of 0.92 lies above the limit in Path, so the corners are really rounded.
        g.Path(points, 3.2f, color.WithAlpha(0.92f), MapGfx::Round);
        g.Sprite(MapGfx::Dot, points.front(), 9, color.WithAlpha(0.9f));
        // The smaller coloured dot on the white one leaves a white rim around the goal.
        g.Sprite(MapGfx::Dot, points.back(), 14, White);
        g.Sprite(MapGfx::Dot, points.back(), 8, color);
    }
}

void RouteLayer::DrawVehicles(MapGfx& g) const {
    const float size = DotSize();
    for (size_t i = 0; i < ways_.size(); i++) {
        if (!ways_[i].live || static_cast<int32_t>(i) == selected_) continue;
        g.Sprite(MapGfx::Glow, ways_[i].now - Vec2{0, 2.5f}, 1.55f * size, Black.WithAlpha(0.38f));
        if (routes_.size() <= 40)
            g.Sprite(MapGfx::Glow, ways_[i].now, 2.1f * size, routes_[i].color.WithAlpha(0.42f));
        DrawVehicle(g, routes_[i], ways_[i].now, size);
    }
    // Last, so that the chosen vehicle lies over the others.
    if (selected_ >= 0 && ways_[static_cast<size_t>(selected_)].live) DrawChosen(g);
}

void RouteLayer::DrawVehicle(MapGfx& g, const MapRoute& route, Vec2 at, float size) const {
    g.Sprite(MapGfx::Dot, at, size, route.color);
    g.Sprite(MapGfx::Ring, at, size, White.WithAlpha(0.92f));
    g.Icon(route.icon, at, 0.56f * size, Black.WithAlpha(0.86f));
}

// The chosen one: its whole way, the part that it has travelled, and a halo that breathes.
void RouteLayer::DrawChosen(MapGfx& g) const {
    auto& way = ways_[static_cast<size_t>(selected_)];
    auto& route = routes_[static_cast<size_t>(selected_)];
    g.SoftPath(way.points, 15, route.color.WithAlpha(0.22f));
    g.Path(way.points, 3.4f, route.color.WithAlpha(0.45f));
    // Whole legs are drawn up to the vehicle, and the last one ends at way.now. With lengths 0,
    // 30, 70 and 35 travelled, the first leg is full and the second stops after 5.
    const float travelled = way.progress * way.until.back();
    for (size_t i = 1; i < way.points.size() && way.until[i - 1] < travelled; i++)
        g.Line(way.points[i - 1], way.until[i] > travelled ? way.now : way.points[i], 5.2f, route.color,
               MapGfx::SolidLine, 2.6f);
    g.Sprite(MapGfx::Dot, way.points.front(), 11, route.color);
    g.Sprite(MapGfx::Dot, way.points.back(), 19, White);
    g.Sprite(MapGfx::Dot, way.points.back(), 12, route.color);

    // breath runs from 0 to 1 and back in about 1.6 seconds. Meanwhile the halo grows from 1.45 to
    // 1.85 times the size and fades from 0.6 to 0.24.
    const float size = DotSize() * 1.35f, breath = static_cast<float>(std::sin(Clock::Now() * 4)) / 2 + 0.5f;
    g.Sprite(MapGfx::Halo, way.now, size * (1.45f + 0.4f * breath),
             route.color.WithAlpha((1 - 0.6f * breath) * 0.6f));
    g.Sprite(MapGfx::Glow, way.now, 2.5f * size, route.color.WithAlpha(0.55f));
    g.Sprite(MapGfx::Glow, way.now - Vec2{0, 3}, 1.6f * size, Black.WithAlpha(0.38f));
    DrawVehicle(g, route, way.now, size);
}
