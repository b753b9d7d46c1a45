// KeyModels: the 35 designs of car keys, from the first Soviet ones to a piece of jewellery.
//
//     SolidModel m(1);
//     KeyModels::Build(m, KeyModels::FlipLada, paint, accent);
//
// `paint` is the colour of the car, `accent` that of the brand or of the key's class; few designs use them.
#pragma once
#include <string_view>

#include "Apps/Inventory/Items/SolidModel.h"

namespace KeyModels {

enum Design : int {
    SovietPair,
    SovietSteel,
    Pager,
    PagerSilver,
    FlipLada,
    FlipChrome,
    FlipVag,
    ClassicOval,
    ClassicRect,
    ClassicBig,
    ClassicLeather,
    Remote3,
    Remote2,
    Wedge,
    Spine,
    RectSmart,
    RectSide,
    Display,
    Pebble,
    PebblePaint,
    Pebble4,
    Card,
    CardThin,
    Carbon,
    Lacquer,
    Luxury,
    LuxuryGold,
    Hyper,
    Gold,
    Limited,
    MotoSoviet,
    MotoClassic,
    MotoModern,
    Atv,
    LacquerPaint,
    Count,
};

extern const std::string_view Names[Count], About[Count];

void Build(SolidModel& m, int id, Engine::Color paint, Engine::Color accent);  // an unknown one: a Pebble
bool UsesPaint(int id);
bool UsesAccent(int id);

}  // namespace KeyModels
