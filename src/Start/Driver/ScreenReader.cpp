/*
 * Walks the object trees from the roots down and lists what can be seen, parents before children
 * and later siblings after earlier ones. Opacity and the state of being inside something that
 * scrolls are handed down on the way, and a full-screen sheet wipes out what was listed before it.
 * Searches by text or name run over a fresh list each time, so their results hold for the moment
 * of the call. The remaining functions turn an object found this way into something to tap: its
 * button, a scrolled position, a pixel.
 */
#include "Start/Driver/ScreenReader.h"

#include <cmath>
#include <cstdio>

#include "Engine/App.h"
#include "Engine/Button.h"
#include "Engine/Canvas.h"
#include "Engine/Image.h"
#include "Engine/InputField.h"
#include "Engine/ScrollView.h"
#include "Engine/Strings.h"
#include "Engine/Text.h"
#include "UI/Phone.h"

using namespace Engine;

namespace ScreenReader {
namespace {

constexpr float Readable = 0.05f;  // opacity from which something is seen at all
constexpr float Opaque = 0.9f;

Ref<Canvas> RootOf(Object& object) {
    auto canvas = object.GetInParents<Canvas>(true);
    return canvas ? canvas->Root() : nullptr;
}

bool Overlap(const Box& a, const Box& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}

// The text as a person sees it: "<b>5</b>" becomes "5" when the style reads tags, and stays as
// written when it doesn't. Hair spaces and word joiners vanish, so a search needs to know nothing
// of them.
std::string Plain(const Text& text) {
    std::string shown = text.GetText();
    if (text.Style().tags)
        for (auto& tag : Strings::MatchAll(shown, "</?(b|i|size|color)(=[^>]*)?>"))
            shown = Strings::Replace(shown, tag[0], "");
    for (const char* invisible : {"\u200A", "\u2060"}) shown = Strings::Replace(shown, invisible, "");
    return Strings::Replace(shown, "\u00A0", " ");
}

// Wallpapers are the only sprites without a transparent spot that fill the screen.
bool Hides(Object& object, float opacity) {
    auto image = object.Get<Image>();
    if (!image || opacity * image->GetColor().a < Opaque) return false;
    auto wall = Phone::I ? Phone::I->wallpaper->Get<Image>()->GetSprite() : nullptr;
    if (image->GetSprite() && image->GetSprite() != wall) return false;
    auto root = RootOf(object);
    auto place = object.rect.WorldBounds();
    if (!root) return false;
    // Three percent of each side may stay uncovered: on a root 450 wide, a sheet from x = 13 to
    // 437 still hides what is below.
    Vec2 size = root->Size(), margin = size * 0.03f;
    return place.x <= margin.x && place.y <= margin.y && place.Right() >= size.x - margin.x &&
           place.Top() >= size.y - margin.y;
}

class Reader {
  public:
    std::vector<Item> seen;

    // Sees what lies on the screen, or in something that scrolls.
    void Visit(Object& object, int depth, float opacity, bool scrolls) {
        if (!object.ActiveSelf()) return;
        if (auto group = object.Get<Group>()) opacity *= group->Alpha();
        auto scale = object.rect.Scale();
        // Returning here drops the whole branch, since children can't be more opaque than the
        // product handed down to them.
        if (opacity < Readable || std::abs(scale.x) < 0.01f || std::abs(scale.y) < 0.01f) return;
        scrolls = scrolls || object.Get<ScrollView>();

        auto root = RootOf(object);
        // Inside a scroll view the place is not checked, as such objects can be scrolled to.
        // Objects without a root canvas are never listed, but their children are still visited.
        if (root && (scrolls || Overlap(object.rect.WorldBounds(), {0, 0, root->Size().x, root->Size().y}))) {
            // What was listed earlier is drawn beneath this sheet. The sheet itself is added
            // afterwards and so stays in the list.
            if (Hides(object, opacity)) seen.clear();
            Item item{&object, depth, ""};
            // A disabled or too faint text keeps its place in the list, only with an empty text.
            if (auto text = object.Get<Text>();
                text && text->Enabled() && text->GetColor().a * opacity >= Readable)
                item.text = Plain(*text);
            seen.push_back(item);
        }
        for (auto& child : object.Children()) Visit(*child, depth + 1, opacity, scrolls);
    }
};

}  // namespace

std::vector<Item> Look() {
    Reader reader;
    for (auto& root : App::Roots())
        if (root) reader.Visit(*root, 0, 1, false);
    return reader.seen;
}

// Looks at the object itself and then at each parent up to the root.
bool Passing(const Object& object) {
    for (auto o = &object; o; o = o->Parent().Get())
        if (o->Name() == "Toast" || o->Name() == "Banner") return true;
    return false;
}

// The list runs from back to front, so each later match replaces the earlier one and the topmost
// remains. An exact match wins even when a partial one lies above it.
Ref<Object> FindText(std::string_view text) {
    Ref<Object> exact, part;
    for (auto& item : Look()) {
        if (item.text.empty()) continue;
        if (item.text == text) exact = item.object;
        if (Strings::Contains(item.text, text)) part = item.object;
    }
    return exact ? exact : part;
}

Ref<Object> FindName(std::string_view name) {
    Ref<Object> found;
    for (auto& item : Look())
        if (item.object && item.object->Name() == name) found = item.object;
    return found;
}

Ref<Object> TargetOf(Object& text) {
    if (text.GetInParents<Button>() || text.GetInParents<InputField>()) return &text;
    auto parent = text.Parent();
    auto buttons = parent ? parent->GetInside<Button>() : std::vector<Ref<Button>>();
    // A neighbouring button is taken only if it is the only one under the same parent. With two or
    // more it would be unclear which one the text names, so the text itself is returned.
    return buttons.size() == 1 ? Ref<Object>(&buttons[0]->object()) : Ref<Object>(&text);
}

// Works from the innermost scroll view outwards, as moving an outer one also shifts those inside
// it.
bool BringIntoView(Object& object) {
    for (auto scroll = object.GetInParents<ScrollView>(); scroll;) {
        auto view = scroll->viewport ? scroll->viewport : Ref<Object>(&scroll->object());
        auto window = view->rect.Local();
        // A window 800 high loses 110 at each end and keeps 580; one 200 high loses 50 at each end
        // and keeps 100, so the cut never uses up a small window.
        const float bars = std::min(110.0f, window.h / 4);  // they cover the ends of a page
        window = {window.x, window.y + bars, window.w, window.h - 2 * bars};
        auto middle = object.rect.PointIn(*view, object.rect.Local().Center());
        if (!window.Contains(middle) && scroll->content) {
            // Moves the content by the distance from the object's middle to the window's centre,
            // and only along the axes that scroll. With the middle at y = -300 and the centre at
            // 0, the content goes up by 300.
            auto way = window.Center() - middle;
            auto position = scroll->content->rect.Position();
            if (scroll->horizontal) position.x += way.x;
            if (scroll->vertical) position.y += way.y;
            scroll->content->rect.SetPosition(position);
            // Otherwise a movement still running could carry the content on from its new place.
            scroll->velocity = {};
        }
        auto parent = scroll->object().Parent();
        scroll = parent ? parent->GetInParents<ScrollView>() : nullptr;
    }
    auto root = RootOf(object);
    // Tests the middle against the whole root, not against the scroll window, and doesn't ask
    // whether something lies over it.
    return root && Box{0, 0, root->Size().x, root->Size().y}.Contains(object.rect.CenterInWorld());
}

// World places are in canvas units; the root's scale factor turns them into pixels.
Vec2 PixelOf(Object& object) {
    auto root = RootOf(object);
    return object.rect.CenterInWorld() * (root ? root->ScaleFactor() : 1);
}

std::string Tree() {
    std::string out;
    for (auto& item : Look()) {
        // Needs no check for null: Look lists only objects that have a root.
        auto root = RootOf(*item.object);
        auto place = item.object->rect.WorldBounds();
        char numbers[80];
        // World places count from the bottom, the printed ones from the top: on a root 976 high,
        // an upper edge at 900 is printed as 76.
        std::snprintf(numbers, sizeof numbers, " [%.0f %.0f %.0f×%.0f]", static_cast<double>(place.x),
                      static_cast<double>(root->Size().y - place.Top()), static_cast<double>(place.w),
                      static_cast<double>(place.h));
        out += std::string(static_cast<size_t>(item.depth), ' ') + item.object->Name() + numbers;
        if (!item.text.empty()) out += " \"" + Strings::Replace(item.text, "\n", "\\n") + "\"";
        out += "\n";
    }
    return out;
}

}  // namespace ScreenReader
