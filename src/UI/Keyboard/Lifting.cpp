// Moves the page that holds a field above the keyboard, and back to where it was.
#include <utility>

#include "Core/Art.h"
#include "Engine/Log.h"
#include "UI/Keyboard/State.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// On a page for as long as it is away from its place.
class Lifted : public Component {
  public:
    Vec2 rest;  // where it belongs
    float by = 0;
    int glide = 0;  // the number of its last movement

    void OnCreate() override {
        rest = object().rect.Position();
        // The page slides below the clock: a shade keeps both readable, and what it covers is not pressed.
        const Color dark = Black.WithAlpha(0.9f);
        auto shade = U::Img(Phone::I->status, dark, 0, "Shade");
        shade->SetTouchable(true);
        shade_ = U::TopStrip(shade, 0, Phone::I->StatusH - 6);
        U::BottomStrip(U::Sprite(shade_, Art::Gradient(dark, Engine::Clear), {}, "Fade", false), -16, 16);
        shade_->MoveToFirst();
    }
    void OnDestroy() override {
        if (shade_) shade_->Destroy();
    }
    void GlideTo(float height, float seconds) {
        Ref<Lifted> self = this;
        const int number = ++glide;
        const float from = by;
        auto present = [=] { return self && self->glide == number; };
        Phone::I->Tween(
            seconds,
            [=](float t) {
                if (!present()) return;
                self->by = from + (height - from) * Ease::OutCubic(t);
                self->object().rect.SetPosition(self->rest + Vec2{0, self->by});
            },
            [=] {
                if (present() && height == 0) self->Remove();
            });
    }

  private:
    ObjectRef shade_;
};

Ref<Lifted> lifted;

constexpr float Clearance = 14;  // between the field and the keyboard
constexpr float LiftTime = 0.24f;

// The page, window or sheet that holds the field: two levels below the screen.
ObjectRef LayerOf(const PhoneInput& f) {
    for (ObjectRef it = &f.object(); it && it->Parent(); it = it->Parent())
        if (it->Parent()->Parent() == Phone::I->screen) return it;
    return nullptr;
}

// How high the field's lower edge lies above that of something around it.
float HeightIn(const Object& around, const PhoneInput& f) {
    const Rect& field = f.object().rect;
    return field.PointIn(around, {0, field.Local().y}).y - around.rect.Local().y;
}

// A field at the lower end of a list, seen in part, is first of all scrolled up. Returns how far it will
// rise.
float ScrollUp(const PhoneInput& f, const Object& layer) {
    auto scroll = f.ParentScroll();
    if (!scroll || !scroll->vertical || !scroll->content) return 0;
    const Object& view = scroll->viewport ? *scroll->viewport : scroll->object();
    const float toEnd = scroll->Normalized().y * scroll->Range().y;
    const auto tabs = layer.Find("TabBar");  // it lies over the end of the page
    const float covered = tabs ? tabs->rect.Height() : Phone::I->BottomSafe;
    const float way = std::min(covered + Clearance - HeightIn(view, f), toEnd);
    if (way <= 0) return 0;
    scroll->velocity = {};
    Phone::I->Tween(LiftTime,
                    [content = scroll->content, from = scroll->content->rect.Position(), way](float t) {
                        if (content) content->rect.SetPosition(from + Vec2{0, way * Ease::OutCubic(t)});
                    });
    return way;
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
    // The page may still be on its way from another field: what counts is where the field rests.
    auto page = layer->Get<Lifted>();
    const float height = HeightIn(*Phone::I->screen, *f) - (page ? page->by : 0) + ScrollUp(*f, *layer);
    const float need = std::min(h + Clearance - height, h + 40);
    if (need <= 0) return;  // seen as it is
    lifted = page ? page : layer->Add<Lifted>();
    lifted->GlideTo(need, LiftTime);
}

void IosKeyboard::Unlift(Ref<PhoneInput> f) {
    if (f && f->onKeyboard) Tell(f, 0);
    if (auto page = std::exchange(lifted, nullptr)) page->GlideTo(0, 0.2f);
}
