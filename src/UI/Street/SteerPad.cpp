#include "UI/Street/SteerPad.h"

#include <cmath>

#include "Engine/Input.h"
#include "UI/Phone/Sfx.h"
#include "UI/Ui.h"

using namespace Engine;

namespace {

struct Button {
    Ic icon;
    Vec2 place;
};
constexpr Button Buttons[] = {
    // by Way
    {Ic::Up, {0, 50}},
    {Ic::Down, {0, -50}},
    {Ic::ChevronL, {-70, 0}},
    {Ic::ChevronR, {70, 0}},
};
constexpr float Undecided = 14;  // units around the middle, where the thumb changes nothing
constexpr float Idle = 0.1f, Pressed = 0.3f;

}  // namespace

Ref<SteerPad> SteerPad::Create(ObjectArg parent, std::function<void(Way)> steer) {
    auto field = U::Img(parent, Clear, 0, "Pad");
    field->SetTouchable(true);
    field->object().rect.SetSizeDelta(Size);
    auto pad = field->object().Add<SteerPad>();
    pad->steer_ = std::move(steer);
    for (size_t i = 0; i < std::size(Buttons); i++) {
        auto button = U::Img(field, White.WithAlpha(Idle), 24, "Way");
        U::Place(button, 0.5f, 0.5f, Buttons[i].place.x, Buttons[i].place.y, 64, 48);
        Ui::Border(button, 24, 0.15f);
        U::Stretch(U::Sprite(button, Icons::Get(Buttons[i].icon)), 18, 12, 18, 12);
        pad->buttons_[i] = button;
    }
    return pad;
}

void SteerPad::OnPointerDown(PointerEvent& event) { Feel(event.position); }
void SteerPad::OnPotentialDrag(PointerEvent& event) { event.useThreshold = false; }
void SteerPad::OnDrag(PointerEvent& event) { Feel(event.position); }

// The pad is wider than high: the ways meet on its diagonals.
void SteerPad::Feel(Vec2 pixels) {
    const Vec2 at = object().rect.FromScreen(pixels) - object().rect.Local().Center();
    if (std::hypot(at.x, at.y) < Undecided) return;
    const bool across = std::abs(at.x) * Size.y > std::abs(at.y) * Size.x;
    const Way way = across ? (at.x > 0 ? Right : Left) : (at.y > 0 ? Up : Down);
    if (way == held_) return;
    Sfx::Click();
    Hold(way);
    steer_(way);
}

void SteerPad::Hold(std::optional<Way> way) {
    held_ = way;
    for (size_t i = 0; i < std::size(Buttons); i++)
        if (buttons_[i]) buttons_[i]->SetColor(White.WithAlpha(way && size_t(*way) == i ? Pressed : Idle));
}
