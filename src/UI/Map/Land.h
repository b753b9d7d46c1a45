// Land: land, lakes, shores and rivers of the country, drawn from their outlines, so that they are sharp at
// every zoom. tools/map/make_land.js makes the file.
#pragma once
#include <vector>

#include "UI/Map/MapGfx.h"

// The ground of the map. Its shape never changes: to zoom, scale its object.
class Land : public Engine::Graphic {
  public:
    static Ref<Land> Create(ObjectArg parent);  // over the whole parent
    void Fill(Engine::VertexList& list) override;

    // Shores and rivers inside a part of the map, `scale` times as wide as usual.
    static void DrawWaters(MapGfx& graphic, Engine::Box seen, float scale);
};
