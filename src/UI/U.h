// U: the primitives from which every screen is built.
//
//     auto card = U::Img(page, theme.card, 20, "Card");
//     U::VL(card, 8, 16, 16, 16, 16);
//     auto title = U::TxtW(card, "Гараж", 17, Engine::White, Engine::Align::MiddleLeft, U::Wt::SemiBold);
//     U::Clickable(card, [] { ... });
//
// Every operation that takes an object also takes any of its components. Sizes are units of the 430 × 932
// phone. Images and texts take no touches until made clickable.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "Core/Icons.h"
#include "Engine/Button.h"
#include "Engine/Canvas.h"
#include "Engine/Image.h"
#include "Engine/Layout.h"
#include "Engine/Object.h"
#include "Engine/Text.h"

using Engine::Align;
using Engine::Color;
using Engine::ObjectArg;
using Engine::Ref;
using Engine::SpritePtr;
using Engine::Vec2;
using Action = std::function<void()>;
using MaybeColor = std::optional<Color>;
using MaybeIcon = std::optional<Ic>;
using ObjectRef = Ref<Engine::Object>;

enum class FontStyle { Normal, Bold, Italic, BoldItalic };

namespace U {

enum class Wt : int32_t { Regular, Medium, SemiBold, Bold };

extern Engine::FontPtr Font, FontMedium, FontSemi, FontBold;
void InitFont();
Engine::FontPtr FontFor(Wt w);

ObjectRef New(std::string_view name, ObjectArg parent);
// Placing returns the object it was given.
ObjectRef Stretch(ObjectArg rt, float l = 0, float t = 0, float r = 0, float b = 0);
ObjectRef Place(ObjectArg rt, float ax, float ay, float x, float y, float w, float h);
ObjectRef TopStrip(ObjectArg rt, float y, float h, float l = 0, float r = 0);
ObjectRef BottomStrip(ObjectArg rt, float y, float h, float l = 0, float r = 0);
void Reach(ObjectArg rt, float l, float t, float r, float b);  // touches so far beside it count, too

Ref<Engine::Image> Img(ObjectArg p, Color c, float radius = 0, std::string_view name = "Image");
void Round(Ref<Engine::Image> img, float radius);
Ref<Engine::Image> Sprite(ObjectArg p, SpritePtr s, MaybeColor tint = {}, std::string_view name = "Sprite",
                          bool preserve = true);
Ref<Engine::Text> Txt(ObjectArg p, std::string_view s, int size, Color c, Align a = Align::MiddleLeft,
                      FontStyle st = FontStyle::Normal, std::string_view name = "Text");
Ref<Engine::Text> TxtW(ObjectArg p, std::string_view s, int size, Color c, Align a, Wt w,
                       std::string_view name = "Text");

// As TxtW draws: for who has to know a text's size before it is there (Engine::TextMeasure).
Engine::TextStyle StyleOf(Wt w, int size, Align a = Align::MiddleLeft);

Ref<Engine::Button> Clickable(ObjectArg go, Action onClick, bool fx = true);
Ref<Engine::Button> Pressable(ObjectArg go, Action onClick, float scale);  // with its own size while held
Ref<Engine::Button> Link(ObjectArg word, Action onClick);                  // touches beside it count, too

// Layout wishes; -1 leaves a value as it was.
struct LEArgs {
    float h = -1, w = -1, flexW = -1, flexH = -1, minH = -1, minW = -1;
};
Ref<Engine::LayoutElement> LE(ObjectArg c, LEArgs args);
inline Ref<Engine::LayoutElement> LE(ObjectArg c, float h = -1, float w = -1, float flexW = -1) {
    return LE(c, LEArgs{.h = h, .w = w, .flexW = flexW});
}
void NoLayout(ObjectArg c);  // groups pass it over
// Padding is left, right, top, bottom.
Ref<Engine::LineGroup> VL(ObjectArg c, float spacing = 8, float l = 0, float r = 0, float t = 0, float b = 0,
                          Align align = Align::UpperLeft);
Ref<Engine::LineGroup> HL(ObjectArg c, float spacing = 8, float l = 0, float r = 0, float t = 0, float b = 0,
                          Align align = Align::MiddleLeft, bool expandW = false);
Ref<Engine::SizeFitter> FitV(ObjectArg c);

inline Color A(Color c, float a) { return c.WithAlpha(a); }
constexpr Color Hex(std::string_view h) { return Painter::Hex(h); }
std::string HexOf(Color c);
std::string Col(std::string_view text, Color c);

void Isolate(ObjectArg go);  // its own canvas: its changes redraw nothing else
Ref<Engine::Canvas> RootCanvas(ObjectArg c);
void Clear(ObjectArg t);

}  // namespace U
