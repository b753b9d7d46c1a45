/*
 * Turns a free drag of a row of pages into a glide onto one whole page. The drag handlers record
 * where the drag began and how fast it goes, Snap chooses the page and sets target_, and
 * OnLateUpdate lets Glide carry the content there frame by frame. The content moves left as the
 * page number rises, so a position in pages is -X() / width. A target_ of NaN means that no glide
 * is under way, which is why it is tested with isnan.
 */
#include "UI/Phone/PageSnap.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/ScrollView.h"
#include "UI/U.h"

using namespace Engine;

namespace {

constexpr float FlickSpeed = 320;     // units a second that turn the page however short the way
constexpr float FlickWay = 0.12f;     // part of a page that turns it however slow the finger
constexpr double FlickWithin = 0.12;  // a finger that rested longer has no speed left
constexpr double LostDrag = 0.25;
constexpr float GlideTime = 0.16f;

int Nearest(float page) { return static_cast<int>(std::nearbyint(page)); }

}  // namespace

float PageSnap::X() const { return content->rect.Position().x; }
void PageSnap::SetX(float x) { content->rect.SetPosition({x, content->rect.Position().y}); }

int PageSnap::Current() const {
    return std::clamp(Nearest(-X() / std::max(1.0f, width)), 0, std::max(0, pages - 1));
}

void PageSnap::OnBeginDrag(PointerEvent&) {
    dragging_ = true;
    startX_ = X();
    target_ = AtRest;
    velocity_ = 0;
    lastDrag_ = Clock::Now();
}

void PageSnap::OnDrag(PointerEvent& event) {
    double now = Clock::Now();
    // The lower bound keeps two events at the same moment from dividing by zero.
    float dt = std::max(static_cast<float>(now - lastDrag_), 1.0f / 120);
    lastDrag_ = now;
    auto canvas = U::RootCanvas(this);
    float speed = event.delta.x / (canvas ? canvas->ScaleFactor() : 1) / dt;
    // Each event moves the speed 60% of the way to the newest value, so one jerky event does not
    // decide the flick: from 0, a speed of 500 gives 300.
    velocity_ += (speed - velocity_) * 0.6f;
}

void PageSnap::OnEndDrag(PointerEvent&) {
    if (!dragging_) return;
    dragging_ = false;
    Snap(true);
}

int PageSnap::PageAfterFlick(int start, float position) const {
    float way = position - static_cast<float>(start);
    bool fresh = Clock::Now() - lastDrag_ < FlickWithin;
    // A finger moving left has a negative speed and asks for the next page. From page 1, a rest at
    // 1.15 is beyond 0.12 and gives 2 even without speed.
    if (way > FlickWay || (fresh && velocity_ < -FlickSpeed)) return start + 1;
    if (-way > FlickWay || (fresh && velocity_ > FlickSpeed)) return start - 1;
    return start;
}

void PageSnap::Snap(bool flick) {
    float size = std::max(1.0f, width);
    int start = std::clamp(Nearest(-startX_ / size), 0, pages - 1);
    float position = -X() / size;
    // A drag of half a page or more goes to the nearest page instead of a neighbour of the start:
    // from 0 to 1.7 gives 2.
    bool near = std::abs(position - static_cast<float>(start)) < 0.5f;
    int page = flick && near ? PageAfterFlick(start, position) : Nearest(position);
    target_ = -width * static_cast<float>(std::clamp(page, 0, pages - 1));
    glideSpeed_ = 0;
    // Left alone, the scroll view's own momentum would work against the glide.
    if (auto scroll = object().Get<ScrollView>()) scroll->velocity = {};
}

void PageSnap::OnLateUpdate() {
    if (!content || width <= 0) return;
    if (dragging_) {
        if (Input::PointerPressed() || Clock::Now() - lastDrag_ <= LostDrag) return;
        dragging_ = false;  // the end of this drag never came
        Snap(false);
    } else if (std::isnan(target_)) {
        // How far the row stands past a page edge: with a width of 430 and X at -500 it is 70, so
        // a page is chosen. Half a unit on either side counts as at rest.
        float rest = -X() - width * std::floor(-X() / width);
        if (rest > 0.5f && rest < width - 0.5f) Snap(false);
    } else {
        Glide();
    }
}

// A critically damped spring: as fast as possible without swinging past the page.
void PageSnap::Glide() {
    float dt = Clock::Delta(), w = 2 / GlideTime, x = w * dt;
    float k = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float distance = X() - target_;
    float step = (glideSpeed_ + w * distance) * dt;
    glideSpeed_ = (glideSpeed_ - w * step) * k;
    float next = target_ + (distance + step) * k;
    bool passed = (distance > 0) != (next > target_);
    // Within half a unit the row is set exactly on the page and the glide ends; otherwise it would
    // creep on without arriving.
    if (passed || std::abs(next - target_) < 0.5f) {
        next = target_;
        target_ = AtRest;
        glideSpeed_ = 0;
    }
    SetX(next);
}
