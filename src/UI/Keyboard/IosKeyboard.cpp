// The life of the keyboard: it comes up for a field, and goes when the edit is over.
#include "UI/Keyboard/IosKeyboard.h"

#include <utility>

#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/KbDisplay.h"
#include "UI/Keyboard/Spell.h"
#include "UI/Keyboard/State.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Content = InputField::Content;

namespace IosKeyboard {

State s;

namespace {

constexpr float Rows = 4 * KeyH + 3 * RowGap;

void Finish(bool animate);

// Watches over the edit while the keyboard is up.
class KbRunner : public Component {
  public:
    void OnUpdate() override {
        // While a closed keyboard slides away, another may already be up. Its runner must not end
        // the new edit or handle the same keys twice.
        if (&object() != s.root.Get()) return;  // an old one, sliding away
        auto f = s.active;
        // The field may vanish, be hidden or be switched off while it is edited. The edit then
        // ends at once, without the slide.
        if (!f || !f->object().Active() || !f->Enabled() || !f->interactable) return Finish(false);
        for (auto& stroke : Input::Strokes())
            if (stroke.text.empty()) OnHwKey(stroke);
        // The text differs from what is shown when something other than the keyboard has set it.
        // The caret then goes to its end. The field is tested again, as a key handled above may
        // have destroyed it.
        if (f && s.display && f->GetText() != s.display->Shown()) FollowText();
    }
    void OnDestroy() override {
        // Only the current keyboard may silence the listener. An old one, destroyed after its
        // slide, would otherwise leave the new one deaf.
        if (&object() == s.root.Get()) Input::ListenForText({});
    }
};

Page PageFor(Content content) {
    const bool number = content == Content::Whole || content == Content::Decimal || content == Content::Pin;
    return number ? Page::Numbers : Page::Letters;
}

void Build() {
    if (s.root) s.root->Destroy();
    auto layer = Phone::I->keyboardLayer;
    s.root = U::New("IosKeyboard", layer);
    // A layer that has no proper width yet gives 430, so the keys are not laid out in nothing.
    s.W = layer->rect.Width() > 10 ? layer->rect.Width() : 430;
    const float below = Phone::I->BottomSafe + 4;
    s.H = below + Rows + Bar + PadT + 8;
    U::BottomStrip(s.root, 0, s.H);
    s.root->Add<KbRunner>();

    s.panel = U::Stretch(U::New("Panel", s.root));
    U::Isolate(s.panel);
    auto bg = U::Img(s.panel, U::A(BgC, 0.985f), 0, "Bg");
    U::Stretch(bg);
    bg->SetTouchable(true);  // nothing behind the keyboard is touched through it
    U::TopStrip(U::Img(s.panel, U::A(White, 0.06f), 0, "Line"), 0, 1);
    BuildBar();
    s.keys = U::Stretch(U::New("Keys", s.panel), 0, Bar + PadT, 0, below);
    s.keysCg = s.keys->Add<Group>();
    BuildKeys();
}

void Slide(ObjectRef panel, float from, float to, float seconds, Action done = {}) {
    auto move = [=](float t) {
        // The panel can be destroyed before the slide is over, so it is looked at in each step.
        if (panel) panel->rect.SetPosition({0, from + (to - from) * Ease::OutCubic(t)});
    };
    Phone::I->Tween(seconds, move, std::move(done));
}

void Finish(bool animate) {
    // The state is emptied before anything else is called. Code that runs from here on finds no
    // edit going on, and a callback that opens another field does not end this one a second time.
    auto f = std::exchange(s.active, nullptr);
    Input::ListenForText({});
    if (s.display) s.display->object().Destroy();
    Unlift(f);
    // Root and panel leave the state at once, though they stay on the screen for the 0.2 seconds
    // of the slide. IsOpen is false from here on, and Open can build a new keyboard beside the old
    // one.
    if (auto root = std::exchange(s.root, nullptr)) {
        auto panel = std::exchange(s.panel, nullptr);
        if (animate && panel)
            Slide(panel, 0, -s.H, 0.2f, [root] {
                if (root) root->Destroy();
            });
        else
            root->Destroy();
    }
    if (!f) return;
    // The callback comes last, when the keyboard has let go of everything, because it may close
    // the page or open another field. It is copied, so it outlives the field that held it.
    if (auto end = f->onEndEdit) Log::Guard("end of an edit", [&] { end(f->GetText()); });
}

}  // namespace

void Open(Ref<PhoneInput> f) {
    // Opening the field that is already being edited does nothing, so a second tap keeps the caret
    // and does not end the edit.
    if (!f || !f->interactable || f->readOnly || !Phone::I || (f == s.active && s.root)) return;
    // This runs the other field's onEndEdit before the new edit has touched the state.
    if (s.active) Finish(false);
    if (!f) return;  // the end of the other edit closed its page

    s.active = f;
    s.cur = Strings::Length(f->GetText());
    s.lastAc.reset();
    Spell::Warm();
    s.mode = PageFor(f->content);
    s.en = f->latin || f->content == InputField::Content::Password || Prefs::Number("kb_en") == 1;
    // AutoCap reads the text before the caret, so the field and s.cur must be set by now. Build
    // comes afterwards, since it draws the keys for the page and Shift chosen here.
    s.shift = AutoCap() ? Shift::Once : Shift::Off;
    Build();
    Slide(s.panel, -s.H, 0, 0.24f);
    // Null if the field has no text object. Refresh then returns early, but the keys go on writing
    // to the field.
    s.display = KbDisplay::Over(f);
    Refresh();
    LiftBy(f, s.H);
    Input::ListenForText(OnHwChar);
    Sfx::Click();
}

void Close() {
    if (s.active || s.root) return Finish(true);
    if (!PhoneInput::OwnKeyboard) Input::Select({});  // the system's goes with the edit
}

bool IsOpen() { return s.root && s.active; }
Ref<PhoneInput> Active() { return s.active; }
bool IsEditing(Ref<PhoneInput> f) { return f && f == s.active; }
float Height() { return s.H; }

// Must run before the phone asks whether a keyboard is open or wants it closed: it reaches these
// functions through the two hooks.
void Install() {
    PhoneInput::LoadPref();
    PhoneHooks::KeyboardOpen = IsOpen;
    PhoneHooks::CloseKeyboard = Close;
}

}  // namespace IosKeyboard
