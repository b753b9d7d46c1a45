#include "UI/Kit/Ellipsis.h"

#include <cmath>

#include "Engine/Strings.h"

using namespace Engine;

Ref<Text> Ellipsis::Line(ObjectArg p, std::string_view s, int size, Color c, U::Wt w, Align a,
                         std::string_view name) {
    auto text = U::TxtW(p, s, size, c, a, w, name);
    text->SetWrap(false);
    text->object().Add<Ellipsis>()->full_ = s;
    return text;
}

void Ellipsis::Set(std::string_view s) {
    full_ = s;
    width_ = -1;
    Apply();
}

// The longest beginning that fits with its "…". It is cut between characters as a person counts them, so an
// emoji stays whole, and never after a space.
static std::string Shortened(const std::string& full, const TextStyle& style, float width) {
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
        if (TextMeasure::Width(cut(middle), style) <= width)
            low = middle;
        else
            high = middle - 1;
    }
    return cut(low);
}

void Ellipsis::Apply() {
    auto text = object().Get<Text>();
    float width = object().rect.Width();
    if (!text || width < 8 || std::abs(width - width_) < 0.5f) return;
    width_ = width;
    bool fits = TextMeasure::Width(full_, text->Style()) <= width;
    text->SetText(fits ? full_ : Shortened(full_, text->Style(), width));
}
