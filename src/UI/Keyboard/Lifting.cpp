// Moves the page that holds a field above the keyboard, and back to where it was.
#include "Engine/Log.h"
#include "UI/Ease.h"
#include "UI/Keyboard/State.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// On a page for as long as it is away from its place.
class Lifted : public Component {
  public:
    Vec2 rest;  // where it belongs
    float by = 0;
    int glide = 0;  // the number of its last movement

    void OnCreate() override { rest = object().rect.Position(); }
    void Raise(float height) {
        by = height;
        object().rect.SetPosition(rest + Vec2{0, by});
    }
    void GlideTo(float height, float seconds) {
        Ref<Lifted> self = this;
        const int number = ++glide;
        const float from = by;
        auto present = [=] { return self && self->glide == number; };
        Phone::I->Tween(
            seconds,
            [=](float t) {
                if (present()) self->Raise(from + (height - from) * Ease::OutCubic(t));
            },
            [=] {
                if (present() && height == 0) self->Remove();
            });
    }
};

Ref<Lifted> lifted;

constexpr float Clearance = 14;  // between the field and the keyboard

// The page, window or sheet that holds the field: two levels below the screen.
ObjectRef LayerOf(const PhoneInput& f) {
    for (ObjectRef it = &f.object(); it && it->Parent(); it = it->Parent())
        if (it->Parent()->Parent() == Phone::I->screen) return it;
    return nullptr;
}

// How high the field's lower edge lies above the screen's, when its page is in its place.
float RestingHeight(const PhoneInput& f, Lifted& page) {
    const float by = page.by;
    page.Raise(0);
    const Rect& field = f.object().rect;
    const Object& screen = *Phone::I->screen;
    const float height = field.PointIn(screen, {0, field.Local().y}).y - screen.rect.Local().y;
    page.Raise(by);
    return height;
}

void Tell(Ref<PhoneInput> f, float height) {
    auto owner = f->onKeyboard;
    Log::Guard("keyboard height", [&] { owner(height); });
}

}  // namespace

void IosKeyboard::LiftBy(Ref<PhoneInput> f, float h) {
    if (!f) return;
    if (f->onKeyboard) return Tell(f, h);
    if (!Phone::I || !Phone::I->screen) return;
    auto layer = LayerOf(*f);
    if (!layer) return;
    auto page = layer->GetOrAdd<Lifted>();
    const float need = std::min(h + Clearance - RestingHeight(*f, *page), h + 40);
    if (need <= 0) {
        if (page->by == 0) page->Remove();
        return;  // seen as it is, or sinking back already
    }
    lifted = page;
    page->GlideTo(need, 0.24f);
}

void IosKeyboard::Unlift(Ref<PhoneInput> f) {
    if (f && f->onKeyboard) Tell(f, 0);
    if (auto page = std::exchange(lifted, nullptr)) page->GlideTo(0, 0.2f);
}
