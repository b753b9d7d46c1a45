// Art: every picture that the interface is built from, painted once and cached by a short key.
// Main thread only, unless stated; canvases may be painted on workers before (see Painter).
#pragma once
#include <array>
#include <functional>
#include <string>
#include <string_view>

#include "Core/AppId.h"
#include "Core/Painter.h"

namespace Art {

// The sprite of this key, made when there is none yet (or when it was destroyed).
Engine::SpritePtr Cached(const std::string& key, const std::function<Engine::SpritePtr()>& make);

// The same for a picture that `paint` draws on a transparent canvas of w × h. Painting may happen on a
// worker: it takes plain values along and touches nothing else.
using Paint = std::function<void(Painter& canvas)>;
Engine::SpritePtr Painted(const std::string& key, int32_t w, int32_t h, const Paint& paint,
                          Engine::Edges border = {}, bool mip = true);

inline Engine::Color H(std::string_view hex) { return Painter::Hex(hex); }
std::string ColorCode(Engine::Color c);  // RRGGBBAA, as the keys spell colours

// White sprites to be tinted. Rounded ones carry borders: a radius of R is a multiplier of RoundPx / max(R,
// 1).
inline constexpr float RoundPx = 64;
Engine::SpritePtr RoundRect();
Engine::SpritePtr RoundBorder();
Engine::SpritePtr Circle();
Engine::SpritePtr CircleBorder();
Engine::SpritePtr RingThick();
Engine::SpritePtr Shadow();  // black
Engine::SpritePtr Glow();
Engine::SpritePtr Signal();
Engine::SpritePtr Wifi();
Engine::SpritePtr Battery();
Engine::SpritePtr BatteryFill();
Engine::SpritePtr Star();

Engine::SpritePtr Gradient(Engine::Color top, Engine::Color bottom);
Engine::SpritePtr HGradient(Engine::Color left, Engine::Color right);
Engine::SpritePtr RoundGradient(Engine::Color a, Engine::Color b);   // a on top
Engine::SpritePtr CircleGradient(Engine::Color a, Engine::Color b);  // a towards the upper right

// People and documents
Engine::SpritePtr AvatarBg(int32_t i);  // one of twelve discs
Engine::SpritePtr Person();
Engine::SpritePtr DocPhoto();
Engine::SpritePtr Guilloche(int32_t seed);
Engine::SpritePtr Rosette();
Engine::SpritePtr Qr(int32_t seed);
Engine::TexturePtr Rainbow();  // repeats

// Cars, buildings and plates
inline constexpr std::array<std::string_view, 13> CarColorName{
    "Белый",    "Чёрный",     "Серебристый", "Мокрый асфальт", "Красный", "Синий", "Зелёный",
    "Баклажан", "Золотистый", "Серо-синий",  "Оранжевый",      "Хаки",    "Жёлтый"};
Engine::SpritePtr Car(int32_t body, int32_t color);
Engine::SpritePtr Building(int32_t cat, int32_t seed);
Engine::SpritePtr Flag();

// The phone's apps
Engine::SpritePtr AppIcon(AppId id);
Painter AppIconPainter(AppId id);  // any thread
Engine::Color AppColor(AppId id);
Engine::SpritePtr GameLogo();

}  // namespace Art
