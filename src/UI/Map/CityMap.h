// CityMap: what lies under everything that moves through a city: its picture and the names on it. The plans
// themselves are in Game/Map/City.h; the same seed shows the same city everywhere.
//
//     U::Stretch(U::Sprite(card, MapView::CityTexture(seed), {}, "Map", false));
//     MapView::Labels(card, seed, height);
//
// City makes a whole card of it, with vehicles on their ways. Board is one for games that are driven through
// it.
#pragma once
#include "UI/Map/RouteLayer.h"
#include "UI/Ui.h"

namespace MapView {

SpritePtr CityTexture(int32_t seed);
ObjectRef Labels(ObjectArg parent, int32_t seed, float height);  // height: of the map, in units
ObjectRef City(const Ui& ui, float height, int32_t seed, std::vector<MapRoute> routes,
               std::string_view title);

// Puts the middle of an object on a place of the map.
ObjectRef PutAt(ObjectArg object, Vec2 place, float w, float h);

// On a card of `size`: the layer for what moves, which lies over the streets.
ObjectRef Board(ObjectArg card, int32_t seed, Vec2 size);
// A round sign whose middle lies on a place of the map. On a canvas of its own: to move it redraws nothing.
ObjectRef Sign(ObjectArg board, Ic icon, Color color, float side, Color glyph = Engine::White);

}  // namespace MapView
