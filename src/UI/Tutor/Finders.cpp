#include "UI/Tutor/Finders.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Engine/Button.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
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
    bool there = false;  // the object was; a page built anew has another one
    double at = -99;
};
std::map<std::string, Found> found;

template <class Search>
ObjectRef Remembered(const std::string& key, Search search) {
    auto& known = found[key];
    if (Clock::Now() - known.at > RememberFor || (known.there && !known.object)) {
        const ObjectRef object = search();
        known = {object, bool(object), Clock::Now()};
    }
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

// Where a tap reaches it: what scrolls in an app also lies under the app's bars.
Box Window(const Object& control) {
    const Box screen = Phone::I->screen->rect.Local();
    if (!control.IsInside(*Phone::I->apps) || !control.GetInParents<ScrollView>()) return screen;
    const float above = Phone::I->StatusH + 44, below = Mentor::TabsHeight();
    return {screen.x, screen.y + below, screen.w, screen.h - above - below};
}

bool Visible(const Object& control) {
    return Window(control).Contains(control.rect.PointIn(*Phone::I->screen, control.rect.Local().Center()));
}

bool Whole(const Object& control) {
    const Box window = Window(control), own = control.rect.Local();
    return control.rect.PointIn(*Phone::I->screen, {own.x, own.y}).y >= window.y &&
           control.rect.PointIn(*Phone::I->screen, {own.x, own.Top()}).y <= window.Top();
}

bool InOverlay(const Object& object) { return object.IsInside(*Phone::I->overlay); }

// The button around a text counts, not the text alone.
ObjectRef ControlOf(Text& text) {
    const auto button = text.object().GetInParents<Button>();
    return button && &button->object() != Phone::I->screen.Get() ? &button->object() : &text.object();
}

// When something that was sought lay outside the screen: whoever leafs through its page hasn't strayed.
double offScreenAt = -99;

// Further down the page than the screen reaches: the page glides there. Who then leafs through it himself is
// left alone for a while.
void BringUp(ObjectRef control, const std::string& key) {
    static std::string last;
    static double at = -99;
    constexpr double leftAlone = 4, glide = 0.4;
    offScreenAt = Clock::Now();
    const auto scroll = control->GetInParents<ScrollView>();
    if (!scroll || !scroll->vertical || Phone::I->HandsOn()) return;
    if (key == last && Clock::Now() - std::max(at, Input::LastInput()) < leftAlone) return;
    last = key;
    at = Clock::Now();
    auto& view = scroll->viewport ? *scroll->viewport : scroll->object();
    const float range = scroll->Range().y, from = scroll->Normalized().y;
    const float way =
        view.rect.Local().Center().y - control->rect.PointIn(view, control->rect.Local().Center()).y;
    const float to = std::clamp(from - way / std::max(1.0f, range), 0.0f, 1.0f);
    if (std::abs(to - from) * range < 1) return;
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
    const auto found = above || sheetOnly ? above : below;
    if (!found && hidden) BringUp(hidden, key);
    if (found && !Whole(*found)) BringUp(found, key);
    return found;
}

ObjectRef Find(const std::string& key, bool sheetOnly) {
    return Remembered((sheetOnly ? "s|" : "a|") + key, [&] { return Search(key, sheetOnly); });
}

// For the spotlight, which wants to see all of it.
ObjectRef ShowNamed(const std::string& name) {
    const auto object = Named(name);
    if (object && !Whole(*object)) BringUp(object, name);
    return object && Visible(*object) ? object : nullptr;
}

// A part of the open app's window, by the names of the objects that lead to it
ObjectRef OfWindow(std::initializer_list<const char*> way) {
    auto part = Phone::I->apps->Find("App_" + AppName(*Phone::CurrentApp()));
    for (const char* name : way) part = part ? part->Find(name) : nullptr;
    return part;
}
ObjectRef WayBack() { return OfWindow({"Nav", "Back"}); }

// From a deeper page or another tab of the app to where its work begins
ObjectRef WayUp() {
    const auto back = WayBack();
    const auto label = back ? back->GetInside<Text>() : std::vector<Ref<Text>>();
    if (!label.empty() && label[0]->GetText() != "Домой") return back;
    return Phone::I->OpenedApp()->Tab > 0 ? OfWindow({"TabBar", "Items", "Tab"}) : nullptr;
}

// A part of the app's first page; where it does not show it, the choice above the list that does.
ObjectRef OrChoice(const ObjectRef& part, const std::string& choice) {
    return part || WayUp() ? part : Find(choice, false);
}

// In an open folder that has not got it, the folder's title: a tap there closes it.
ObjectRef IconOrWayOut(AppId app) {
    const auto icon = Phone::I->IconOf(app), folder = Phone::I->overlay->Find("FolderOpen");
    return folder && icon && !icon->IsInside(*folder) ? folder->Find("Title") : icon;
}

// What is not there may still be loading; after a while the player has strayed.
Finder While(AppId app, std::function<ObjectRef()> find) {
    constexpr double patience = 2.5;
    return [=, asked = 0.0, seen = 0.0]() mutable -> ObjectRef {
        const double now = Clock::Now();
        if (now - std::exchange(asked, now) > 1) seen = now;
        if (Phone::CurrentApp() != app) return nullptr;
        const auto found = find();
        if (found || now - offScreenAt < 2 * RememberFor) seen = now;
        return found || now - seen < patience ? found : WayUp();
    };
}

}  // namespace

Finder Icon(AppId app) {
    return [app]() -> ObjectRef {
        if (!Phone::CurrentApp()) return IconOrWayOut(app);
        return Phone::CurrentApp() == app ? nullptr : WayBack();
    };
}
Finder Spot(AppId app, const std::string& text) {
    return While(app, [text] { return Find(text, false); });
}
Finder InSheet(AppId app, const std::string& text) {
    return While(app, [text] { return Find(text, true); });
}
Finder Obj(AppId app, const std::string& name) {
    return While(app, [name] { return ShowNamed(name); });
}

Finder GarageCar() {
    return While(AppId::Garage, []() -> ObjectRef {
        const auto& cars = Game::S->cars;
        if (cars.empty()) return nullptr;
        auto car = cars.back();
        for (auto& each : cars)
            if (each->state == CarState::Idle) car = each;
        return OrChoice(ShowNamed("Bay" + std::to_string(car->id)), "=Все");
    });
}

Finder LessonLot() {
    return While(AppId::Auction, [] {
        const auto join = ShowNamed("TutorJoin");
        const bool any =
            std::ranges::any_of(Game::S->lots, [](auto& lot) { return lot->tutor && !lot->finished; });
        return any ? OrChoice(join, "Активные") : join;
    });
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
        ObjectRef seen, hidden;
        Phone::I->screen->ForEach([&](Object& object) {
            if (object.Name() != name || Mentor::Owns(object)) return;
            auto& first = Visible(object) ? seen : hidden;
            if (!first) first = &object;
        });
        return seen ? seen : hidden;
    });
}

}  // namespace Tutor
