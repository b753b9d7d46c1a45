// CityMarks: the cities on the country's map: which of them are marked how, and where their names stand, so
// that none lies on another. While the map grows or shrinks a name keeps its side as long as it can.
#pragma once
#include <string>
#include <vector>

#include "Engine/Types.h"

struct CityMark {
    enum Side { Right, Left, Above, Below, Nowhere };

    int32_t region = 0;
    std::string name;
    Engine::Vec2 place;  // on the map, 0 to 1
    Engine::Color color;
    float dot = 6;       // its diameter
    bool focus = false;  // the player is there, or wants to go there
    bool home = false;
    bool notable = false;   // its name is always wanted
    int32_t rank = 0;       // the higher ones choose first
    int32_t letters = 10;   // the size of its name's letters
    Engine::Vec2 nameSize;  // of the pill around it
    Side side = Nowhere;    // of its name

    Engine::Vec2 NamePlace() const;  // lower left corner of the pill, from the middle of the dot
};

class CityMarks {
  public:
    CityMarks() = default;
    // `here` and `pick` may be -1
    CityMarks(const std::vector<int32_t>& regions, int32_t home, int32_t here, int32_t pick);

    void Follow(const CityMarks& before);  // names stay on the sides where the player saw them
    // On a map so large, of which that part is seen.
    void Place(float side, float zoom, Engine::Box seen = {0, 0, 1, 1});
    const std::vector<CityMark>& All() const { return marks_; }  // the most important first
    int32_t RegionAt(Engine::Vec2 point, float side) const;      // by its dot or its name; -1 for none

  private:
    std::vector<CityMark> marks_;
};
