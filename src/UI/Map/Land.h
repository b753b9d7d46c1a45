// Land: land, lakes, shores, rivers and borders of the country, drawn from their outlines, so that they are
// sharp at every zoom. tools/map/make_land.js makes the file.
#pragma once
#include <vector>

#include "UI/Map/MapGfx.h"

struct LandLook {
    Color sea = U::Hex("#0E1C2B"), ground = U::Hex("#22262D"), shore = U::Hex("#3C5468"),
          river = U::Hex("#1F4260");
    Color road = U::Hex("#C9943A"), roadEdge{0, 0, 0, 0.4f};
    Color border = Engine::Clear, shipWay = Engine::Clear, country = Engine::Clear;  // clear: not drawn
};

// The ground of the map. Its shape never changes: to zoom, scale its object.
class Land : public Engine::Graphic {
  public:
    static Ref<Land> Create(ObjectArg parent, const LandLook& look);  // over the whole parent
    void Fill(Engine::VertexList& list) override;

    // Shores, rivers and borders inside a part of the map, `scale` times as wide as usual.
    static void DrawLines(MapGfx& graphic, Engine::Box seen, float scale, const LandLook& look);

  private:
    LandLook look_;
};
