// Line: white text, as the phone's own screens write it.
#pragma once
#include <string>
#include <string_view>

#include "UI/U.h"

inline Ref<Engine::Text> Line(ObjectArg parent, std::string_view text, int size, U::Wt weight, float alpha,
                              Engine::Align align = Engine::Align::MiddleLeft) {
    return U::TxtW(parent, text, size, U::A(Engine::White, alpha), align, weight);
}

// What has no room ends in "…", after a whole word.
inline void Shorten(Ref<Engine::Text> text, Engine::Vec2 room) {
    const std::string whole = text->GetText();
    for (size_t end = whole.size();
         Engine::TextMeasure::Height(text->GetText(), text->Style(), room.x) > room.y;) {
        end = end > 0 ? whole.rfind(' ', end - 1) : std::string::npos;
        if (end == std::string::npos) return text->SetText(whole);
        text->SetText(whole.substr(0, end) + "…");
    }
}
