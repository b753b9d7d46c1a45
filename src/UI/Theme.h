// Theme: the colours of one app or screen, derived from a few. Made once, never changed afterwards.
#pragma once
#include <string_view>

#include "Core/Painter.h"
#include "Engine/Types.h"

struct LuxMetal;

// What a colour says, on every dark page
namespace Signal {
inline constexpr Engine::Color Green = Painter::Hex("#4ADE80"),  // gained, done, in order
    Amber = Painter::Hex("#FBBF24"),                             // take care, soon over
    Red = Painter::Hex("#F87171"),                               // lost, refused, broken
    Blue = Painter::Hex("#60A5FA");                              // news, neither good nor bad
}  // namespace Signal

struct Theme {
    using Color = Engine::Color;
    Color bg{0, 0, 0, 0}, card{0, 0, 0, 0}, card2{0, 0, 0, 0};
    Color text{0, 0, 0, 0}, sub{0, 0, 0, 0}, sub2{0, 0, 0, 0};
    Color accent{0, 0, 0, 0}, accent2{0, 0, 0, 0}, onAccent{0, 0, 0, 0};
    Color sep{0, 0, 0, 0}, nav{0, 0, 0, 0}, field{0, 0, 0, 0}, heroTop{0, 0, 0, 0}, heroBottom{0, 0, 0, 0};
    bool dark = true;
    const LuxMetal* lux = nullptr;  // the metal skin; none = plain
    Color luxTop{0, 0, 0, 0}, luxBottom{0, 0, 0, 0};

    static Theme Make(std::string_view accent, std::string_view heroA, std::string_view heroB,
                      std::string_view bg = "#0A0B0F", std::string_view card = "#15171C");
    static Theme Light(std::string_view accent, std::string_view a = "", std::string_view b = "");
    static Theme Dark(std::string_view accent, std::string_view bg = "#0A0B0F",
                      std::string_view card = "#15171C", std::string_view a = "", std::string_view b = "");
    static const Theme& Default();  // of apps and sheets that name none
    Theme Luxe(const LuxMetal* m, std::string_view cardTop, std::string_view cardBottom) const;
    static Color H(std::string_view h);
};
