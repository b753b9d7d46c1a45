// The picture of each app icon, painted over its background on a canvas of 192 × 192. What runs over the edge
// of the icon is cut away afterwards (see AppIcons.cpp).
#pragma once
#include <cmath>
#include <numbers>
#include <string_view>

#include "Core/Art.h"

namespace AppIcons {

using Engine::Black;
using Engine::Color;
using Engine::White;
using Point = Engine::Vec2;

inline Color H(std::string_view hex, float alpha = 1) { return Painter::Hex(hex).WithAlpha(alpha); }

inline Point Polar(float x, float y, float r, float degrees) {
    float a = degrees * std::numbers::pi_v<float> / 180;
    return {x + r * std::cos(a), y + r * std::sin(a)};
}
// A line away from a point, from one distance to another.
inline void Spoke(Painter& p, float x, float y, float from, float to, float degrees, float width, Color c) {
    Point a = Polar(x, y, from, degrees), b = Polar(x, y, to, degrees);
    p.Line(a.x, a.y, b.x, b.y, width, c);
}
// The outline of every icon, as a distance.
inline float Frame(float x, float y) { return Painter::SdBox(x, y, 96, 96, 95, 95, 43); }

using Design = void(Painter& p, Color glyph);

// A whole icon: the background from the upper left to the lower right corner, the picture, the gloss and the
// rim. An icon near white or near black goes without `sheen`.
void PaintFramed(Painter& p, Color top, Color bottom, bool sheen, Design* picture, Color glyph);

Design Bank, Jobs, Auction, Gos, BlackMarket, Garage, Docs, Taxi, Sto, Market, Settings, RealEstate,
    VodivOvod, Logistic, Maps, Stats, Crime, Biz, Showroom, Containers, ZiziZo, Bet, Chat, Clubs, Sim, Notary,
    Qel, Divazida, Vip, LiveAuction, Race, MyBrand, Plates, Safe, Rynok, Radio, Mandarin, Charity, ClubWar,
    MyMusic, Import, Career, Estate, Inventory;
Design Gear;  // for an app without a picture of its own

}  // namespace AppIcons
