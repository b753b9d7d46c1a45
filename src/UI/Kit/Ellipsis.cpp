#include "UI/Kit/Ellipsis.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Strings.h"

using namespace Engine;

Ref<Text> Ellipsis::Line(ObjectArg p, std::string_view s, int size, Color c, U::Wt w, Align a,
                         std::string_view name) {
    auto text = Lines(p, s, size, c, w, a);
    text->object().SetName(name);
    text->SetWrap(false);
    return text;
}

Ref<Text> Ellipsis::TightLine(ObjectArg p, std::string_view s, int size, Color c, U::Wt w) {
    auto text = Line(p, s, size, c, w);
    text->SetBestFit(size - 1, size);
    text->object().Get<Ellipsis>()->cutAtFullSize_ = true;
    return text;
}

Ref<Text> Ellipsis::Lines(ObjectArg p, std::string_view s, int size, Color c, U::Wt w, Align a) {
    auto text = U::TxtW(p, s, size, c, a, w);
    text->object().Add<Ellipsis>()->full_ = s;
    return text;
}

ObjectRef Ellipsis::NameAnd(ObjectArg p, std::string_view name, std::string_view rest, int size, Color c,
                            U::Wt w, Align a) {
    auto line = U::New("Line", p);
    U::HL(line, 0, 0, 0, 0, 0, a);
    const auto first = Line(line, name, size, c, w);
    // What is cut already still wants the room of all of it: else it would never get more.
    U::LE(first, {.w = first->PreferredWidth() + 1, .flexW = 0, .minW = 0});
    const auto second = U::TxtW(line, rest, size, c, Align::MiddleLeft, w);
    second->SetWrap(false);
    U::LE(second, {.flexW = 0, .minW = second->PreferredWidth()});
    return line;
}

void Ellipsis::Set(std::string_view s) {
    full_ = s;
    room_ = {-1, -1};
    Apply();
}

static bool Fits(const std::string& text, const TextStyle& style, Vec2 room) {
    return style.wrap ? TextMeasure::Height(text, style, room.x) <= room.y + 0.5f
                      : TextMeasure::Width(text, style) <= room.x;
}

// The longest beginning that fits with its "…". It is cut between characters as a person counts them, so an
// emoji stays whole, and never after a space.
static std::string Shortened(const std::string& full, const TextStyle& style, Vec2 room) {
    std::vector<size_t> ends{0};  // of the beginnings by their number of characters, in bytes
    size_t end = 0;
    for (auto& character : Strings::Graphemes(full)) {
        end += character.size();
        const bool space = Strings::IsSpace(Strings::CodePoints(character).front());
        ends.push_back(space ? ends.back() : end);
    }
    auto cut = [&](size_t characters) { return full.substr(0, ends[characters]) + "…"; };
    size_t low = 0, high = ends.size() - 1;
    while (low < high) {
        size_t middle = (low + high + 1) / 2;
        if (Fits(cut(middle), style, room))
            low = middle;
        else
            high = middle - 1;
    }
    return cut(low);
}

void Ellipsis::Apply() {
    auto text = object().Get<Text>();
    const Vec2 room = object().rect.Size(), change = room - room_;
    if (!text || room.x < 8 || std::max(std::abs(change.x), std::abs(change.y)) < 0.5f) return;
    room_ = room;
    TextStyle style = text->Style();
    const int size = style.size;
    if (style.fitMin > 0) style.size = std::exchange(style.fitMin, 0);  // it becomes smaller first
    if (Fits(full_, style, room)) return text->SetText(full_);
    if (cutAtFullSize_) style.size = size;
    text->SetText(Shortened(full_, style, room));
}
