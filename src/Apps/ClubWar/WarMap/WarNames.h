// WarNames: where the names of cities stand on the map of the war. The most important choose first; each
// tries the sides of its dot until it covers no other name, no button and no other city.
//
// All places are in units from the lower left corner of the map, which is `side` long.
#pragma once
#include <vector>

#include "Engine/Types.h"

struct WarName {
    enum Where { Right, Left, Above, Below, Nowhere };

    Engine::Vec2 place;  // of the city, on the map, 0 to 1
    float dot = 5;       // its radius
    Engine::Vec2 size;   // of the name's plate; none: it is not to be shown yet
    int64_t people = 0;
    bool battle = false;     // stands there at any price
    bool insistent = false;  // may cover the dots of smaller ones when there is no better place
    bool own = false;        // also those of larger ones
    Where where = Nowhere;   // as it stood before, which it keeps when it can

    Engine::Vec2 Corner(Where side) const;  // the plate's lower left one, from the dot's middle
};

// The most important first. `seen` is what the card shows of the map, `taken` what lies over it.
void PlaceWarNames(std::vector<WarName*>& names, float side, Engine::Box seen,
                   std::vector<Engine::Box> taken);
