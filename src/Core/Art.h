// Art: every picture that the interface is built from, painted once and cached by a short key.
// Main thread only, unless stated; canvases may be painted on workers before (see Painter).
#pragma once
#include <array>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/AppId.h"
#include "Core/Painting.h"

namespace Art {

// The sprite of this key, made when there is none yet (or when it was destroyed).
Engine::SpritePtr Cached(const std::string& key, const std::function<Engine::SpritePtr()>& make);

// The same for a picture drawn by `paint` on a transparent canvas of w × h (see Painting: any thread).
Engine::SpritePtr Painted(const std::string& key, int32_t w, int32_t h, std::function<void(Painter&)> paint,
                          Engine::Edges border = {}, bool mip = true);

// A picture that is shipped with the game ("VendaroBrand/logo"); null when there is none.
Engine::SpritePtr Shipped(const std::string& path);

// Has the workers paint what the phone shows everywhere. Called first of all, even before the window opens.
void Prepare();

inline Engine::Color H(std::string_view hex) { return Painter::Hex(hex); }
std::string ColorCode(Engine::Color c);  // RRGGBBAA, as the keys spell colours
// Any number as one of n: 13 and -1 are the second of twelve.
inline size_t Wrapped(int32_t i, size_t n) { return size_t(std::abs(int64_t{i})) % n; }

// White sprites to be tinted. Rounded ones carry borders: a radius of R is a multiplier of
// RoundPx / max(R, 1).
inline constexpr float RoundPx = 64;
Engine::SpritePtr RoundRect();
Engine::SpritePtr RoundBorder();
Engine::SpritePtr Circle();
Engine::SpritePtr CircleBorder();
Engine::SpritePtr RingThick();
Engine::SpritePtr Shadow();  // black
Engine::SpritePtr Halo();    // the same in white, to be tinted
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
inline constexpr std::array<std::string_view, 13> CarColorHex{
    "#F2F2F2", "#1C1C1E", "#A7ADB5", "#5A6068", "#B3261E", "#1E4FA3", "#2F6B3B",
    "#5B2A4E", "#C9A227", "#3E5C76", "#E87A1E", "#7A8B6F", "#F5C400"};
// Cars that a picture of their body would not do justice.
enum class CarLook { Usual, Wedge = 10, Saloon, Jeep, Coupe, Supercar, Limousine };
// As shipped, else as painted here.
Engine::SpritePtr Car(int32_t body, int32_t color, CarLook look = CarLook::Usual);
Engine::SpritePtr Building(int32_t cat, int32_t seed);
Engine::SpritePtr Flag();
Engine::SpritePtr GaugeArc();

// The phone's apps
Engine::SpritePtr AppIcon(AppId id);
Engine::Color AppColor(AppId id);
Engine::SpritePtr GameLogo();

// How the pictures are painted, by their keys, numbers and the names of the apps. Any thread from here on.
std::optional<Painting> StandardPicture(std::string_view key);
std::vector<std::string> StandardKeys();
std::optional<Painting> DocumentPicture(std::string_view key);
std::vector<std::string> DocumentKeys();
Painting GuillochePicture(int32_t seed);
Painting QrPicture(int32_t seed);
Painting CarPicture(int32_t body, int32_t color);
Painting BuildingPicture(int32_t cat, int32_t seed);
Painter AppIconPainter(AppId id);
std::optional<Painting> AppPicture(std::string_view name);
std::vector<std::string> AppNames();

// Pieces of pictures, painted onto a canvas. Any thread.
// RotBox: a turned bar, shaded across like a cylinder, c0 in its middle and c1 at its edges. Ridge: an
// elliptical line, open around the angles `gaps`. Carbon covers an app icon.
void RotBox(Painter& p, float cx, float cy, float hl, float ht, float ang, float round, Engine::Color c0,
            Engine::Color c1);
void Gavel(Painter& p, float cx, float cy, float k, float ang, Engine::Color gold);
void Carbon(Painter& p);
void Ridge(Painter& p, float cx, float cy, float rx, float ry, float t, Engine::Color c,
           const std::vector<float>& gaps, float gapW);
void Sparkle(Painter& p, float x, float y, float r, Engine::Color c);
void Wedge(Painter& p, float cx, float cy, float r0, float r1, float a0, float a1, Engine::Color c);

}  // namespace Art
