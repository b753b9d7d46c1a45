#include "UI/Kit/SteadyRows.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>

#include "Engine/Button.h"
#include "Engine/Clock.h"
#include "Engine/ScrollView.h"
#include "UI/Kit/ListenSoon.h"

using namespace Engine;

namespace {

constexpr double Moment = 0.5;  // seconds until one has seen that the list has moved
constexpr float Barely = 10;    // units: the finger still meets the same button

double askedAt = -Moment;  // Clock::Now

struct Span {
    float top, bottom;
};
Span OnScreen(const Object& object) {
    const Box box = object.rect.WorldBounds();
    return {box.Top(), box.y};
}
Span ViewOf(const Object& content) {
    const auto scroll = content.GetInParents<ScrollView>(true);
    return OnScreen(scroll && scroll->viewport ? *scroll->viewport : content);
}

// Of what is numbered only that which one can tap: "Glow2" and the like wander about by themselves.
bool IsRow(Object& part) {
    const std::string& name = part.Name();
    return !name.empty() && name.back() >= '0' && name.back() <= '9' && !part.GetInside<Button>().empty();
}

bool HoldsOneOf(const Object& part, const std::set<std::string>& names) {
    return std::ranges::any_of(part.Children(), [&](auto& child) {
        return names.contains(child->Name()) || HoldsOneOf(*child, names);
    });
}

// What begins below that height, but for rows that have stayed. Of a card that reaches higher, only the lower parts.
void Hush(const Object& part, float below, const std::set<std::string>& stayed, float seconds) {
    for (auto& child : part.Children()) {
        const Span place = OnScreen(*child);
        if (place.bottom >= below || stayed.contains(child->Name())) continue;
        const bool whole = place.top <= below + 1 && !HoldsOneOf(*child, stayed);
        if (whole || child->ChildCount() == 0)
            ListenSoon(*child, seconds);
        else
            Hush(*child, below, stayed, seconds);
    }
}

}  // namespace

// A name that stands there twice tells nothing.
SteadyRows::Places SteadyRows::PlacesIn(ObjectArg content) {
    const Object& all = *content.Get();
    Places places;
    std::set<std::string> twice;
    // Not inside of rows: what is numbered there goes with them.
    const auto look = [&](auto& self, const Object& part) -> void {
        for (auto& child : part.Children()) {
            if (!IsRow(*child)) {
                self(self, *child);
                continue;
            }
            const Span span = OnScreen(*child);
            const float end = child->rect.PointIn(all, {0, child->rect.Local().y}).y;
            const Place place{span.top, span.bottom, all.rect.Local().Top() - end};
            if (!places.emplace(child->Name(), place).second) twice.insert(child->Name());
        }
    };
    look(look, all);
    for (auto& name : twice) places.erase(name);
    return places;
}

void SteadyRows::Remember(ObjectArg content) { before_ = PlacesIn(content); }

float SteadyRows::Shift(ObjectArg content, float deeper) const {
    const Places now = PlacesIn(content);
    float read = std::numeric_limits<float>::max(), shift = 0;
    for (auto& [name, place] : before_) {
        if (place.depth <= deeper || place.depth >= read) continue;
        const auto there = now.find(name);
        if (there == now.end()) continue;  // it is gone: the next one holds the page
        read = place.depth;
        shift = there->second.depth - place.depth;
    }
    return shift;
}

void ListenAtOnce() { askedAt = Clock::Now(); }

void SteadyRows::HushMoved(ObjectArg content) {
    if (Clock::Now() - askedAt < Moment) return void(until_ = 0);
    const Places now = PlacesIn(content);
    const Span view = ViewOf(*content.Get());
    float highest = view.bottom;  // place that shows something else than before
    const auto changed = [&](const Place& place) {
        if (place.top > view.bottom && place.bottom < view.top) highest = std::max(highest, place.top);
    };
    std::set<std::string> stayed;
    for (auto& [name, place] : now) {
        const auto was = before_.find(name);
        if (was != before_.end() && std::abs(was->second.top - place.top) <= Barely) {
            stayed.insert(name);
            continue;
        }
        changed(place);
        if (was != before_.end()) changed(was->second);
    }
    for (auto& [name, place] : before_)
        if (!now.contains(name)) changed(place);

    const double time = Clock::Now();
    if (time < until_) {  // what the last change has moved is no better known by now
        highest = highest > view.bottom ? std::max(highest, hushedBelow_) : highest;
        std::erase_if(stayed, [&](auto& name) { return !stayed_.contains(name); });
    }
    if (highest > view.bottom) {
        hushedBelow_ = highest;
        until_ = time + Moment;
    }
    stayed_ = std::move(stayed);
    if (time < until_) Hush(*content.Get(), hushedBelow_, stayed_, static_cast<float>(until_ - time));
}
