#include "Engine/DoubleTaps.h"

#include <cmath>
#include <optional>

#include "Engine/Button.h"
#include "Engine/Clock.h"
#include "Engine/InputQueue.h"
#include "Engine/Object.h"
#include "Engine/ScrollView.h"
#include "Engine/Text.h"

namespace Engine::Input {
namespace {

// Seconds
constexpr double noticed = 0.5;    // until one has seen that something else lies there now
constexpr double awaited = 0.3;    // the same for keys, which come because one wants to type
constexpr double onceMore = 0.28;  // until a button that has acted does so again
constexpr double patience = 2;     // when the server is slow to answer the first tap, others follow
constexpr double gliding = 0.2;    // what changes again so soon is still on its way

constexpr float samePlace = 4;  // drag thresholds

// What answers a press. When its page is built anew, another object does, under the same names and with the same words.
struct Thing {
    Ref<Object> object, page;
    std::string looks;
    bool Is(const Thing& other) const {
        if (object && other.object) return object == other.object;
        return page == other.page && looks == other.looks;
    }
};

struct Tap {
    Vec2 place;
    Thing meant, there;                   // then, and now
    double time = 0;                      // when the finger lifted
    double began = time, changed = time;  // when other things began to come there, and when the last one did
    bool answered = false;                // what was tapped has had its turn,
    bool acted = false;                   // and done something for good
};
std::optional<Tap> last;

Ref<Object> PageOf(const Object& object) {
    auto page = object.Parent();
    for (auto part = page; part; part = part->Parent())
        if (part->Get<ScrollView>()) page = part;
    return page;
}

Thing What(Ref<Object> target) {
    while (target && !(target->Hooks() & (Component::Down | Component::Click))) target = target->Parent();
    if (!target) return {};
    if (target->Name() == "Back") return {.object = target, .looks = "Back"};
    Thing thing{.object = target, .page = PageOf(*target)};
    for (auto part = target; part != thing.page; part = part->Parent()) thing.looks += part->Name() + "/";
    if (target->Get<Button>())
        for (auto& text : target->GetInside<Text>()) thing.looks += text->GetText() + "\n";
    return thing;
}

// It answers at once, and neither clicks nor drags.
bool IsKey(const Thing& thing) {
    constexpr uint32_t all = Component::Down | Component::Click | Component::Drag;
    return thing.object && (thing.object->Hooks() & all) == Component::Down;
}

}  // namespace

void RememberTap(Vec2 pixels, Ref<Object> touched) {
    const Thing thing = What(touched);
    last = {.place = pixels, .meant = thing, .there = thing, .time = Clock::Now()};
}

void TapEnds() {
    if (!last) return;
    last->time = last->began = last->changed = Clock::Now();
    last->answered = false;
}

void ForgetTap() { last.reset(); }

void LookAtTap() {
    if (!last) return;
    last->answered = true;
    const double now = Clock::Now();
    if (now - last->time > patience) return;
    const Thing thing = What(TargetAt(last->place));
    if (!thing.Is(last->there)) {
        if (now - last->changed > gliding) last->began = now;
        last->changed = now;
    }
    last->there = thing;
    if (thing.Is(last->meant)) last->meant = thing;  // its words may count something
}

void TapHasActed() {
    if (last && !last->answered) last->acted = true;
}

bool IsSecondTap(Vec2 pixels) {
    if (!last) return false;
    LookAtTap();
    const Vec2 way = pixels - last->place;
    if (std::hypot(way.x, way.y) > samePlace * DragThreshold()) return false;
    const Thing thing = What(TargetAt(pixels));
    const double now = Clock::Now();
    if (thing.Is(last->meant)) return last->acted && now - last->changed < onceMore;
    return !last->there.Is(last->meant) && now - last->began < (IsKey(thing) ? awaited : noticed);
}

}  // namespace Engine::Input
