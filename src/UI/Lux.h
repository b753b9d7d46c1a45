// Lux: the metal skin. Dark faces in rims that look like polished metal, from a preset of six colours.
//
//     const LuxMetal& m = LuxMetal::Gold;
//     Ui box = Lux::Box(ui, m, 18, U::Hex("#16140F"), U::Hex("#070606"));
//     Lux::KV(box, "Пробег", Fmt::Km(car->mileage));
//     Lux::WideButton(box, "Купить", m, [=] { Buy(car); }, {.icon = Ic::Cash});
//
// A solid control is bare metal, its text in the metal's ink; an outlined one has a dark face, its text in
// the metal's hi. What is sized by its parent's layout says so itself; the rest is placed by the caller.
// The light that moves over metal is in LuxEffects.h.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "UI/Ui.h"

struct LuxMetal {
    std::array<Color, 4> stops;  // lo, mid, hi, top: the metal from its lower to its upper edge
    Color lo, mid, hi, top;
    Color inTop;  // of dark inner faces
    Color ink;    // text on solid metal
    static constexpr std::array<float, 4> At{0, 0.42f, 0.84f, 1};

    constexpr LuxMetal(std::string_view lo, std::string_view mid, std::string_view hi, std::string_view top,
                       std::string_view inTop, std::string_view ink)
        : stops{U::Hex(lo), U::Hex(mid), U::Hex(hi), U::Hex(top)},
          lo(stops[0]),
          mid(stops[1]),
          hi(stops[2]),
          top(stops[3]),
          inTop(U::Hex(inTop)),
          ink(U::Hex(ink)) {}

    static const LuxMetal Gold, Platinum, Chrome, Copper, Crimson, Gunmetal, Acid, Sapphire, Taxi, Champagne,
        Emerald, Teal, Amethyst, Ember;
};

namespace Lux {

using std::string_view;

inline constexpr Color Ink = U::Hex("#0B0C10");
inline constexpr Color Bottom = U::Hex("#08090B");    // of dark inner faces
inline constexpr Color DarkText = U::Hex("#17120A");  // on bright surfaces
inline constexpr Color Dim{1, 1, 1, 0.5f};            // second-rank text on dark faces
inline constexpr Color Faint{1, 1, 1, 0.07f};         // strokes
inline constexpr Color Core = U::Hex("#1A1C22"), CoreLo = U::Hex("#08090C");  // of emblems, top and bottom

// Pieces (Lux/Pieces.cpp)
Ref<Engine::Image> Grad(ObjectArg p, Color top, Color bottom, float radius, string_view name);
Ref<Engine::Image> Metal(ObjectArg p, const LuxMetal& m, float radius, string_view name = "Metal",
                         bool horizontal = false);
Ref<Engine::Text> T(ObjectArg p, string_view s, int size, Color c, Align a = Align::MiddleLeft,
                    U::Wt w = U::Wt::Regular);
std::string Track(string_view s);  // S P A C E D  C A P I T A L S
void Abs(ObjectArg rt, float ax0, float ay0, float ax1, float ay1, float l, float b, float r, float t);
inline void NoLayout(ObjectArg c) { U::NoLayout(c); }
Ref<Engine::Image> Hairline(ObjectArg p, const LuxMetal& m, float radius, float inset, float alpha);
void Polish(Ref<Engine::Image> metal, float radius);           // gloss, and light that sweeps across
void Ornament(ObjectArg p, const LuxMetal& m, float w = 220);  // a divider: two lines and a diamond
Ref<Engine::Image> Emblem(ObjectArg p, const LuxMetal& m, Ic icon, float size, float dim = 1,
                          MaybeColor iconColor = {});
Ref<Engine::Image> EmblemLE(ObjectArg p, const LuxMetal& m, Ic icon, float size, float dim = 1,
                            MaybeColor iconColor = {});

// Frames. `dim` below 1 darkens the rim.
struct Frame {
    ObjectRef face;          // put the content here
    Ref<Engine::Image> rim;  // and size this
};
Frame Framed(ObjectArg p, const LuxMetal& m, float radius, Color inTop, Color inBottom, float dim = 1);
Frame FramedBlock(ObjectArg parent, const LuxMetal& m, float h, float radius, Color inTop, Color inBottom,
                  float dim = 1, string_view name = "Block");  // its rim fills a block of that height

// Boxes: builders of their inside, which also hand out what lies around it
struct RimUi : Ui {
    Ref<Engine::Image> rim;
};
struct DecoUi : Ui {
    ObjectRef deco;  // a layer behind the content, cut to the panel's shape, for more decoration
};
RimUi Box(const Ui& ui, const LuxMetal& m, float radius, Color top, Color bottom, int pad = 16,
          float spacing = 10, float dim = 1);
DecoUi Panel(const Ui& ui, const LuxMetal& m, Color top, Color bottom, Color glow, int pad = 18,
             float spacing = 8);
DecoUi Hero(const Ui& ui, const LuxMetal& m, Color top, Color bottom, Color glow, string_view kicker,
            string_view title, string_view text, Color kickerColor, int titleSize = 28);
ListUi List(const Ui& ui, const LuxMetal& m, Color top, Color bottom);

// Buttons and switches (Lux/Buttons.cpp, Lux/Segments.cpp)
struct ButtonArgs {
    MaybeIcon icon;
    bool enabled = true, solid = true;
    float h = 50;
    int textSize = ButtonTextSize(h);
};
ObjectRef Button(ObjectArg p, string_view text, const LuxMetal& m, Action a, ButtonArgs args = {});
ObjectRef WideButton(const Ui& ui, string_view text, const LuxMetal& m, Action a, ButtonArgs args = {});
ObjectRef Pill(ObjectArg p, string_view text, const LuxMetal& m, bool solid = false, int size = 10,
               MaybeColor fg = {});
ObjectRef Chip(ObjectArg p, string_view text, const LuxMetal& m, bool on, Action a, int size = 12,
               MaybeColor dot = {});
// onPick changes the model and rebuilds the screen. With Anim a metal plate slides to the picked item first.
using OnPick = std::function<void(int)>;
void Segments(const Ui& ui, const std::vector<std::string>& items, int selected, const LuxMetal& m,
              OnPick onPick);
void SegmentsAnim(const Ui& ui, const std::vector<std::string>& items, int selected, const LuxMetal& m,
                  OnPick onPick, float h = 40);

// Values and headings (Lux/Blocks.cpp)
void Header(Ui ui, string_view kicker, string_view title, Color kickerColor,
            std::function<std::string()> right = {}, string_view action = "", Action onAction = {});
void KV(const Ui& ui, string_view k, string_view v, MaybeColor vc = {}, int size = 14);
Ref<Engine::Text> Figure(const Ui& ui, string_view caption, string_view value, Color vc, int size = 30);
// Rolls to v from what the player saw last under this key, on whatever screen that was.
void Count(Ref<Engine::Text> t, const std::string& key, int64_t v,
           std::function<std::string(int64_t)> fmt = {});
struct Stat {
    std::string caption, value;
    Color color;
};
void StatTile(ObjectArg p, const LuxMetal& m, string_view k, string_view v, Color vc, float h = 66);
void Stats(const Ui& ui, const LuxMetal& m, const std::vector<Stat>& items);
Ref<Engine::Image> Tile(ObjectArg p, const LuxMetal& m, Ic icon, string_view title, string_view sub,
                        Color subColor, Action a, Color top, Color bottom, const LuxMetal* emblem = nullptr,
                        MaybeColor iconColor = {});

// Backgrounds (Lux/Backgrounds.cpp)
enum class Pattern { None, Grid, Lines, Ribs, Guilloche, Checker, Diagonal };
void Back(ObjectArg bg, string_view top, string_view bottom, Color glow, Color glow2,
          Pattern pattern = Pattern::None, Color patternColor = Engine::White.WithAlpha(0.018f));
void Grid(ObjectArg p, float step, Color c);
void Lines(ObjectArg p, float step, Color c);
void Ribs(ObjectArg p, float step, Color c);
void Checker(ObjectArg p, float y, int count, float cell, Color c);  // fades towards both ends

}  // namespace Lux
