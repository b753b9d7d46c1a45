#include "UI/Tutor/Finders.h"

#include <algorithm>
#include <map>

#include "Engine/Button.h"
#include "Engine/Clock.h"
#include "Engine/ScrollView.h"
#include "Engine/Text.h"
#include "Game/Model.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Tutor/Mentor.h"

using namespace Engine;

namespace Tutor {
namespace {

constexpr double RememberFor = 0.3;  // seconds: the spotlight asks in every frame

struct Found {
    ObjectRef object;
    double at = -99;
};
std::map<std::string, Found> found;

template <class Search>
ObjectRef Remembered(const std::string& key, Search search) {
    auto& known = found[key];
    if (Clock::Now() - known.at > RememberFor) known = {search(), Clock::Now()};
    return known.object && known.object->Active() ? known.object : nullptr;
}

const std::vector<Ref<Text>>& Texts() {
    static std::vector<Ref<Text>> texts;
    static int32_t frame = -1;
    if (std::exchange(frame, Clock::Frame()) != Clock::Frame()) texts = Phone::I->screen->GetInside<Text>();
    return texts;
}

bool Match(const std::string& text, const std::string& key) {
    return key.size() > 1 && key[0] == '=' ? std::string_view(text) == std::string_view(key).substr(1)
                                           : text.starts_with(key);
}

bool Visible(Object& object) {
    auto& screen = *Phone::I->screen;
    return screen.rect.Local().Contains(object.rect.PointIn(screen, object.rect.Local().Center()));
}

bool InOverlay(const Object& object) { return object.IsInside(*Phone::I->overlay); }

// The button around a text counts, not the text alone.
ObjectRef ControlOf(Text& text) {
    const auto button = text.object().GetInParents<Button>();
    return button && &button->object() != Phone::I->screen.Get() ? &button->object() : &text.object();
}

// Further down the page than the screen reaches: the page glides there, unless the player leafs through it
// himself.
void BringUp(ObjectRef control) {
    static double last = -99;
    constexpr double notAgainFor = 4, glide = 0.4;
    const auto scroll = control->GetInParents<ScrollView>();
    if (!scroll || !scroll->vertical || Phone::I->HandsOn() || Clock::Now() - last < notAgainFor) return;
    last = Clock::Now();
    auto& view = scroll->viewport ? *scroll->viewport : scroll->object();
    const float range = scroll->Range().y, from = scroll->Normalized().y;
    if (range < 1) return;
    const float way =
        view.rect.Local().Center().y - control->rect.PointIn(view, control->rect.Local().Center()).y;
    const float to = std::clamp(from - way / range, 0.0f, 1.0f);
    Phone::I->Tween(glide, [=](float t) {
        if (scroll) scroll->SetNormalized({scroll->Normalized().x, Lerp(from, to, Ease::InOut(t))});
    });
}

// What lies on top wins: of sheets the last one, of a page the first.
ObjectRef Search(const std::string& key, bool sheetOnly) {
    ObjectRef below, above, hidden;
    for (auto& text : Texts()) {
        if (!text || text->GetText().empty() || !Match(text->GetText(), key) || Mentor::Owns(text->object()))
            continue;
        const auto control = ControlOf(*text);
        if (!Visible(*control)) {
            if (!hidden) hidden = control;
            continue;
        }
        if (InOverlay(text->object()))
            above = control;
        else if (!below)
            below = control;
    }
    if (!above && !below && hidden) BringUp(hidden);
    return above || sheetOnly ? above : below;
}

ObjectRef Find(const std::string& key, bool sheetOnly) {
    return Remembered((sheetOnly ? "s|" : "a|") + key, [&] { return Search(key, sheetOnly); });
}

Finder While(AppId app, std::function<ObjectRef()> find) {
    return [=]() -> ObjectRef { return Phone::CurrentApp() == app ? find() : nullptr; };
}

// The way back in the bar of the open app
ObjectRef WayHome() {
    return Remembered("home", [] {
        ObjectRef back;
        for (auto& button : Phone::I->apps->GetInside<Button>())
            if (button->object().Name() == "Back" && Visible(button->object())) back = &button->object();
        return back;
    });
}

}  // namespace

Finder Icon(AppId app) {
    return [app]() -> ObjectRef {
        if (!Phone::CurrentApp()) return Phone::I->IconOf(app);
        return Phone::CurrentApp() == app ? nullptr : WayHome();
    };
}
Finder Spot(AppId app, const std::string& text) {
    return While(app, [text] { return Find(text, false); });
}
Finder InSheet(AppId app, const std::string& text) {
    return While(app, [text] { return Find(text, true); });
}
Finder Obj(AppId app, const std::string& name) {
    return While(app, [name] { return Named(name); });
}

ObjectRef GarageCar() {
    const auto& cars = Game::S->cars;
    if (Phone::CurrentApp() != AppId::Garage || cars.empty()) return nullptr;
    auto car = cars.back();
    for (auto& each : cars)
        if (each->state == CarState::Idle) car = each;
    return Named("Bay" + std::to_string(car->id));
}

Condition Opened(AppId app) {
    return [app] { return Phone::CurrentApp() == app; };
}

bool SheetUp(const std::string& title) {
    for (auto& text : Texts())
        if (text && text->GetText() == title && InOverlay(text->object())) return true;
    return false;
}

bool OnScreen(const std::string& words) {
    for (auto& text : Texts())
        if (text && text->GetText().starts_with(words) && !Mentor::Owns(text->object())) return true;
    return false;
}

ObjectRef Named(const std::string& name) {
    return Remembered("n|" + name, [&] {
        ObjectRef named;
        Phone::I->screen->ForEach([&](Object& object) {
            if (!named && object.Name() == name && !Mentor::Owns(object) && Visible(object)) named = &object;
        });
        return named;
    });
}

}  // namespace Tutor
