// The cities on the map of the war: their dots, and the names that find room.
#include <algorithm>
#include <array>
#include <cmath>

#include "Apps/ClubWar/WarMap/WarMap.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Map/Country.h"
#include "Game/War/Cities.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Motion.h"
#include "UI/Theme.h"

using namespace Engine;

namespace {

constexpr Color Shade{0, 0, 0, 0.59f}, Ring = U::Hex("#0C0609"), Own = U::Hex("#FFC93C"),
                                       Target{1, 1, 1, 0.92f}, Dot = U::Hex("#FF2D3D"),
                                       Fire = U::Hex("#FF7A45"), Light{1, 1, 1, 0.43f};

std::string Tagged(const std::string& text, Color color) { return U::Col(text, color); }

// A name, what the city is worth, and below it what is going on there
std::string TextOf(const WarMapCity& city) {
    std::string text = WarMap::Esc(city.name);
    if (city.pop > 999'999) text = "<size=12>" + text + "</size>";
    if (city.bonus > 0) text += Tagged(" +" + std::to_string(city.bonus) + "%", Own);
    std::vector<std::string> tags;
    auto inBrackets = [](const std::string& tag) { return "[" + WarMap::Esc(tag) + "]"; };
    if (city.battle) tags.push_back(Tagged("БИТВА", U::Hex("#FFD5DA")));
    if (city.target) tags.push_back(Tagged("ЦЕЛЬ " + inBrackets(city.targetTag), U::Hex("#FF8A94")));
    if (city.owned) tags.push_back(Tagged(inBrackets(city.tag), Lerp(city.col, White, 0.35f)));
    if (city.mine && city.tasks > 0)
        tags.push_back(Tagged(
            std::to_string(city.tasks) + " " + Fmt::Plural(city.tasks, "задание", "задания", "заданий"),
            Signal::Green));
    return tags.empty() ? text : text + "\n<size=9>" + Strings::Join(tags, "  ") + "</size>";
}

// Decides who is measured and placed first. A battle outweighs any population; the other marks
// count as extra people. The player's own city of 100,000 weighs 4.1 million, as it is also owned,
// and so comes before an unheld one of 3 million.
double Weight(const WarMapCity& city) {
    return (city.battle ? 1e12 : 0) + static_cast<double>(city.pop) + (city.mine ? 3e6 : 0) +
           (city.target ? 2e6 : 0) + (city.owned ? 1e6 : 0);
}

// Smaller cities are named only when the map is large enough.
int64_t LeastPeople(float zoom) {
    constexpr std::pair<float, int64_t> steps[] = {
        {1.45f, 900'000}, {2.1f, 450'000}, {3, 230'000}, {4.2f, 110'000}};
    // The first step above the zoom wins: 2.0 gives 450,000, exactly 2.1 already gives 230,000,
    // and from 4.2 on there is no limit.
    for (auto [below, people] : steps)
        if (zoom < below) return people;
    return 0;
}

TextStyle NameStyle() {
    return {.font = U::FontBold, .size = 11, .lineSpacing = 0.95f, .align = Align::MiddleLeft, .wrap = false};
}

}  // namespace

// Dots grow far more slowly than the map: 0.72 at zoom 1, about 1.01 at 4.5, and 1.3 from 8 on.
float WarMap::ZoomK() const { return 0.72f + 0.58f * Clamp01((camera_->Zoom() - 1) / 7); }

float WarMap::DotR(const WarMapCity& city) const {
    const float people = static_cast<float>(std::max<int64_t>(0, city.pop)) / 1e6f;
    // The root makes the dot's area, not its radius, follow the population. Before scaling, one
    // million gives 5 and four million 7.4; an empty city is raised to 3, and the largest stop at
    // 10.5.
    return std::clamp(2.6f + 2.4f * std::sqrt(people), 3.0f, 10.5f) * ZoomK();
}

// Names whose text is still the same stay as they are.
void WarMap::TakeCities(const std::vector<WarMapCity>& cities) {
    std::map<int32_t, City> now;
    for (auto& is : cities) {
        City& city = now[is.city];
        // Moves the old entry with its plate out of cities_, so whatever remains there after the
        // loop is no longer on the map and can be destroyed.
        if (auto before = cities_.extract(is.city)) city = std::move(before.mapped());
        const auto text = TextOf(is);
        // Ground, border and stripe are fixed when MakePlate runs, so a change of owner, battle or
        // colour needs a new plate even if the text is the same. The zeroed size makes Measure
        // work again.
        if (text != city.text || is.mine != city.is.mine || is.battle != city.is.battle ||
            is.col != city.is.col) {
            if (city.plate) city.plate->Destroy();
            city.plate = nullptr;
            city.name.size = {};
        }
        city.is = is;
        city.text = text;
        city.name.place = MapView::RegionPos(is.city);
        city.name.people = is.pop;
        city.name.battle = is.battle;
        city.name.own = is.mine;
        city.name.insistent = is.mine || is.pop >= 1'000'000;
    }
    for (auto& [region, gone] : cities_)
        if (gone.plate) gone.plate->Destroy();
    cities_ = std::move(now);

    // Large cities lie over small ones, that of the battle over all.
    byPeople_.clear();
    // These pointers lead into cities_, so the list is filled only after the new map has moved in,
    // and again on every call.
    for (auto& [region, city] : cities_) byPeople_.push_back(&city);
    std::ranges::stable_sort(byPeople_, {},
                             [](auto* city) { return std::pair(city->is.battle, city->is.pop); });
    dots_->MarkMesh();
    // Zero means due at once: the next FollowNames places the names.
    nameAt_ = 0;
}

void WarMap::DrawDots(MapGfx& g) const {
    const float k = ZoomK();
    for (auto* city : byPeople_) {
        const auto& is = city->is;
        const Vec2 c = g.At(city->name.place);
        const float r = DotR(is), ring = is.owned ? 2.2f * k + 0.9f : is.target ? 1.6f * k : 0;
        const float outer = r + ring + (is.mine ? 1.6f * k : 0);
        g.Disc(c, outer + 1.6f, Shade);
        if (is.mine) g.Disc(c, outer, Own);
        if (is.owned) {
            g.Disc(c, r + ring, is.col);
            g.Disc(c, r + 0.9f, Ring);
        } else if (is.target) {
            g.Disc(c, r + ring, Target);
        }
        g.Disc(c, r, is.battle ? Fire : Dot);
        // The highlight reaches about 0.8 r from the middle, so it stays inside the dot.
        g.Disc(c + Vec2{-0.3f * r, 0.3f * r}, 0.38f * r, Light);
    }
}

// Two waves that run out from the city, half a turn apart
void WarMap::ShowBattle() {
    if (battle_) battle_->Destroy();
    battle_ = nullptr;
    const auto battle = std::ranges::find(data_.cities, true, &WarMapCity::battle);
    if (battle == data_.cities.end()) return;
    battle_ = U::New("Battle", fx_);
    const Vec2 place = MapView::RegionPos(battle->city);
    battle_->rect.SetAnchors(place, place);
    battle_->rect.SetSizeDelta({0, 0});
    U::Isolate(battle_);
    auto glow = U::Place(U::Sprite(battle_, Art::Glow(), Dot.WithAlpha(0.85f), "Glow", false), 0.5f, 0.5f, 0,
                         0, 150, 150);
    glow->Add<Pulse>()->amount = 0.3f;
    std::array<ObjectRef, 2> waves;
    for (auto& wave : waves) {
        wave = U::Place(U::Img(battle_, Clear, 20, "Wave"), 0.5f, 0.5f, 0, 0, 40, 40);
        Ui::Border(wave, 20, 0.9f);
        wave->GetOrAdd<Group>();
    }
    battle_->Add<Ticker>()->Set(0.033f, [waves, t0 = Clock::Now()] {
        for (size_t i = 0; i < waves.size(); i++) {
            // At 0.55 turns a second a wave lasts about 1.8 s, and the second one starts half a
            // turn later. The fraction p drives both size, from 0.5 to 3.6, and fading, so a wave
            // is invisible when it jumps back.
            const auto t = 0.55 * (Clock::Now() - t0) + 0.5 * static_cast<double>(i);
            const auto p = static_cast<float>(t - std::floor(t));
            waves[i]->rect.SetScale(0.5f + 3.1f * p);
            waves[i]->Get<Group>()->SetAlpha(0.85f * (1 - p));
        }
    });
}

// Names -----------------------------------------------------------------------------------------------------

// They are placed anew when the map has grown by much or come to rest, and now and then while it is moved.
void WarMap::FollowNames(bool moved, bool zoomed) {
    const double now = Clock::Now();
    const float zoom = camera_->Zoom();
    if (zoomed) {
        dots_->MarkMesh();
        // With names placed at zoom 4, reaching 4.7 is 17% more and replaces them at once. At 4.5
        // they wait 0.12 s, and each further zoom step pushes that back, so it runs out when
        // zooming stops.
        const bool much = namedZoom_ < 0 || std::abs(zoom / namedZoom_ - 1) > 0.15f;
        nameAt_ = much ? 0 : now + 0.12;
    } else if (moved && nameAt_ < 0) {
        // The distance is in units on screen, not in parts of the world, so the threshold of 2
        // means the same at every zoom. A date already set is not postponed, so names keep
        // following during a long drag.
        const Vec2 way = (camera_->Center() - namedCenter_) * camera_->Side();
        const double gap = dragging_ || camera_->Gliding() ? 0.2 : 0.05;
        if (std::hypot(way.x, way.y) > 2) nameAt_ = namedAt_ + gap;
    }
    if (nameAt_ < 0 || now < nameAt_) return;
    // If some names are still unmeasured, the next call goes on with them.
    nameAt_ = PlaceNames() ? -1 : 0;
    namedZoom_ = zoom;
    namedCenter_ = camera_->Center();
    namedAt_ = now;
}

// A new name takes its time: a few in each frame, the most important first.
bool WarMap::PlaceNames() {
    constexpr int32_t aFrame = 5;
    // The flag is used up by this one pass, which may measure every city; later passes are back to
    // a few per frame.
    mayMeasure_ = std::exchange(allNames_, false) ? War::Cities : aFrame;
    const int64_t least = LeastPeople(camera_->Zoom());
    std::vector<City*> order;
    for (auto& [region, city] : cities_) {
        const auto& is = city.is;
        // Cities that are held, targeted or fought over are candidates at every zoom; population
        // matters only for the rest. Those left out are set to Nowhere, so that ShowName hides
        // their plates.
        if (is.battle || is.mine || is.target || is.owned || is.pop >= least)
            order.push_back(&city);
        else
            city.name.where = WarName::Nowhere;
    }
    std::ranges::stable_sort(order, std::greater(), [](auto* city) { return Weight(city->is); });

    const float side = camera_->Side();
    const Box seen = camera_->Seen();
    // The same middle as the visible part but twice as wide and high, so names just outside are
    // measured before they are dragged into view.
    const Box near{seen.x - seen.w / 2, seen.y - seen.h / 2, 2 * seen.w, 2 * seen.h};
    std::vector<WarName*> names;
    bool all = true;
    for (auto* city : order) {
        city->name.dot = DotR(city->is);
        // Measure comes in order of weight, so the frame's allowance goes to the most important
        // cities first.
        if (near.Contains(city->name.place)) all &= Measure(*city);
        names.push_back(&city->name);
    }
    PlaceWarNames(names, side, {seen.x * side, seen.y * side, seen.w * side, seen.h * side}, Panels());
    for (auto& [region, city] : cities_) ShowName(city);
    return all;
}

// A size above zero counts as measured and costs nothing. False means the allowance for this frame
// is spent, not that the name can't be shown.
bool WarMap::Measure(City& city) {
    if (city.name.size.x > 0) return true;
    if (mayMeasure_-- <= 0) return false;
    const auto style = NameStyle();
    const float width = std::ceil(TextMeasure::Width(city.text, style));
    // 17 and 14 are the side margins MakePlate gives the text: 10 + 7 with the club's stripe, 7 +
    // 7 without.
    city.name.size = {width + (city.is.owned ? 17.0f : 14.0f),
                      std::ceil(TextMeasure::Height(city.text, style, width + 1)) + 6};
    return true;
}

// A plate is made the first time its name finds room. Later it is only switched off and on, until
// TakeCities destroys it.
void WarMap::ShowName(City& city) {
    const bool shown = city.name.where != WarName::Nowhere;
    if (shown && !city.plate) MakePlate(city);
    if (!city.plate) return;
    city.plate->SetActive(shown);
    if (shown) city.plate->rect.SetPosition(city.name.Corner(city.name.where));
}

void WarMap::MakePlate(City& city) {
    const auto& is = city.is;
    const Color ground = is.battle ? Color{0.5f, 0.03f, 0.07f, 0.94f}
                         : is.mine ? Color{0.17f, 0.12f, 0.02f, 0.92f}
                                   : Color{0.03f, 0.02f, 0.035f, 0.8f};
    auto plate = U::Img(nameLayer_, ground, 7, "L" + std::to_string(is.city));
    city.plate = &plate->object();
    auto& rect = city.plate->rect;
    rect.SetPivot({0, 0});
    rect.SetAnchors(city.name.place, city.name.place);  // so it follows the map as that grows
    rect.SetSizeDelta(city.name.size);
    if (is.owned) {
        auto stripe = U::Img(plate, is.col, 1.5f, "Club");
        stripe->object().rect.SetAnchors({0, 0}, {0, 1});
        stripe->object().rect.SetOffsets({3, 4}, {6, -4});
    }
    if (is.mine || is.battle) Ui::Border(plate, 7, 0.3f);
    city.words = U::New("Text", plate)->Add<Text>();
    // The same style as in Measure; another one here would no longer fit the measured size.
    city.words->SetStyle(NameStyle());
    city.words->SetText(city.text);
    U::Stretch(city.words, is.owned ? 10 : 7, 0, 7, 0);
}

// A hit on a visible plate wins at once, even if another city's dot is nearer. Otherwise the
// nearest dot counts, if the point lies within its radius plus 16 units, so that small dots can be
// hit with a finger. Both tests work on the offset from the city, as the plate's corner is
// relative to it.
int32_t WarMap::CityAt(Vec2 point) const {
    constexpr float reach = 16;
    const float side = camera_->Side();
    int32_t nearest = -1;
    float best = 1e9f;
    for (auto& [region, city] : cities_) {
        const Vec2 way = point - city.name.place * side, corner = city.name.Corner(city.name.where);
        const bool named = city.name.where != WarName::Nowhere && city.plate;
        if (named && Box{corner.x, corner.y, city.name.size.x, city.name.size.y}.Contains(way)) return region;
        const float distance = std::hypot(way.x, way.y);
        if (distance <= DotR(city.is) + reach && distance < best) best = distance, nearest = region;
    }
    return nearest;
}
