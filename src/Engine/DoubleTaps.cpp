#include "Engine/DoubleTaps.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/InputQueue.h"
#include "Engine/Object.h"

namespace Engine::Input {
namespace {

constexpr double noticed = 0.5;  // seconds until one has seen that something else lies there now
constexpr double patience = 2;   // seconds: when the server is slow to answer the first tap, others follow
constexpr float samePlace = 4;   // drag thresholds

struct Press {
    Vec2 place;
    double time = 0;
};
struct Window {
    Ref<const Object> object;
    double time = 0;
};
std::optional<Press> lastPress;
std::vector<Window> cameUp;  // since then

}  // namespace

void RememberPress(Vec2 pixels) {
    lastPress = {pixels, Clock::Now()};
    cameUp.clear();
}

void ForgetPress() {
    lastPress.reset();
    cameUp.clear();
}

void CameUp(const Object& window) {
    const double now = Clock::Now();
    if (lastPress && now - lastPress->time < patience) cameUp.push_back({&window, now});
}

void GoesAway(const Object& window) {
    if (!lastPress || !window.rect.Local().Contains(window.rect.FromScreen(lastPress->place))) return;
    const Object* all = &window;
    while (all->Parent()) all = all->Parent().Get();
    CameUp(*all);
}

bool IsSecondTap(Vec2 pixels) {
    if (cameUp.empty()) return false;
    const Vec2 way = pixels - lastPress->place;
    if (std::hypot(way.x, way.y) > samePlace * DragThreshold()) return false;
    const Ref<Object> target = TargetAt(pixels);
    return target && std::ranges::any_of(cameUp, [&](auto& window) {
               const bool isNew = Clock::Now() - window.time < noticed;
               return isNew && window.object && target->IsInside(*window.object);
           });
}

}  // namespace Engine::Input
