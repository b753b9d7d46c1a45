/*
 * Turns a thumb on the pad, a swipe or the keyboard into one of four ways and passes it to the
 * callback given to Create. Two ways are remembered, one for the thumb and one for the keys, and
 * Held() reports them, the key first. The enum Way is the index into Buttons and buttons_, so
 * their orders must agree.
 */
#include "UI/Street/SteerPad.h"

#include <cmath>

#include "Engine/Canvas.h"
#include "Engine/Input.h"
#include "UI/Phone/Sfx.h"
#include "UI/Ui.h"

using namespace Engine;

namespace {

struct Button {
    Ic icon;
    Vec2 place;
    Streets::Node turn;
    Key arrow, letter;
};
constexpr Button Buttons[] = {
    // by Way
    {Ic::Up, {0, 50}, Streets::Up, Key::Up, Key::W},
    {Ic::Down, {0, -50}, Streets::Down, Key::Down, Key::S},
    {Ic::ChevronL, {-70, 0}, Streets::Left, Key::Left, Key::A},
    {Ic::ChevronR, {70, 0}, Streets::Right, Key::Right, Key::D},
};
constexpr float Undecided = 14;  // units around the middle, where the thumb changes nothing
constexpr float ShortestSwipe = 30;
constexpr float Idle = 0.1f, Pressed = 0.3f;

}  // namespace

Ref<SteerPad> SteerPad::Create(ObjectArg parent, std::function<void(Streets::Node)> steer) {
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

void SteerPad::Steer(Way way) { steer_(Buttons[way].turn); }

std::optional<Streets::Node> SteerPad::Held() const {
    // Tests whether a way is set, not its value: Up is 0 and still counts.
    const auto way = key_ ? key_ : thumb_;
    return way ? std::optional(Buttons[*way].turn) : std::nullopt;
}

// The thumb

void SteerPad::OnPointerDown(PointerEvent& event) { Feel(event.position); }
// Without the threshold even a small slide of the thumb reaches Feel().
void SteerPad::OnPotentialDrag(PointerEvent& event) { event.useThreshold = false; }
void SteerPad::OnDrag(PointerEvent& event) { Feel(event.position); }

// The pad is wider than high: the ways meet on its diagonals.
void SteerPad::Feel(Vec2 pixels) {
    const Vec2 at = object().rect.FromScreen(pixels) - object().rect.Local().Center();
    if (std::hypot(at.x, at.y) < Undecided) return;
    // Each side is weighed by the other's length. At {60, 50} that compares 60 * 150 = 9000 with
    // 50 * 220 = 11000 and gives Up, though x is larger.
    const Way way = Towards({at.x * Size.y, at.y * Size.x});
    // A thumb that stays within its way must not click and steer again with each movement.
    if (way == thumb_) return;
    Sfx::Click();
    Press(way);
    Steer(way);
}

void SteerPad::Press(std::optional<Way> way) {
    thumb_ = way;
    for (size_t i = 0; i < std::size(Buttons); i++)
        if (buttons_[i]) buttons_[i]->SetColor(White.WithAlpha(way && size_t(*way) == i ? Pressed : Idle));
}

void SteerPad::Swipe(const PointerEvent& event) {
    // From pixels to canvas units: at a scale of 3 a swipe needs 90 pixels.
    const Vec2 way = (event.position - event.pressPosition) * (1 / U::RootCanvas(this)->ScaleFactor());
    if (std::hypot(way.x, way.y) >= ShortestSwipe) Steer(Towards(way));
}

// Keys: of several that are down the latest counts.

void SteerPad::FeelKeys() {
    const auto down = [](Way way) {
        return Input::KeyHeld(Buttons[way].arrow) || Input::KeyHeld(Buttons[way].letter);
    };
    // A released key makes room for one that is still down: hold Left, tap Up, and Left is held
    // again afterwards. It is not steered anew, as Steer() wants a fresh press.
    if (key_ && !down(*key_)) key_ = {};
    for (Way way : {Up, Down, Left, Right}) {
        const bool pressed = Input::KeyPressed(Buttons[way].arrow) || Input::KeyPressed(Buttons[way].letter);
        if (pressed) Steer(way);
        if (pressed || (!key_ && down(way))) key_ = way;
    }
}
