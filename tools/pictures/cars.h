// Cars from the side, as they stand in the showroom. A picture is 1111 units wide, the road lies at y = 0 and
// the car between 0 and 1000, its front to the right.
#pragma once
#include "drawing.h"

struct Wheel {
    float x, r;
    int spokes = 5;  // 0 = a plain steel rim
};

struct Design {
    Points outline;                  // from the rear bottom over the roof to the front bottom and back
    Points glass;                    // all side windows together
    std::vector<Points> pillars;     // between them: top, bottom
    Points belt, crease;             // where the windows begin, and where the side turns from the light
    float sill = 44, cladding = 16;  // the lower edge, and the height of the dark part over it
    std::vector<Points> gaps;        // of doors and bonnet
    std::vector<Point> handles;
    Points head, tail;  // lamps
    std::vector<Points> openings;
    Point mirror;
    std::vector<Wheel> wheels;
    struct Load {
        float left, low, right, high;
    };
    std::vector<Load> loads;    // boxes behind a cab
    float chassis = 0;          // height of the frame under them
    float frame = 0, tank = 0;  // where the frame begins, and the tank's middle
    float bumpers = 0;          // height of bright ones
    bool chrome = false, sport = false, rails = false, arches = false, wing = false;
};

const Design& BodyDesign(int32_t body);    // of the cars in the car table, then the looks of Art
const Design& StyleDesign(int32_t style);  // of those that players design

// In a dark hall with that light behind it; the wheels stand at `floor` of the picture's height.
Painter PaintInStudio(const Design& design, Color paint, int32_t w, int32_t h, Color light,
                      float floor = 0.2f);
// Every colour in the picture is a sum of fixed light and a share of the paint, so that two pictures, in
// black and in white, give all others.
void PaintSide(Painter& p, const Design& design, Color paint, float ground);  // the row of the road
void PaintMotorbike(Painter& p, Color paint, float ground);
void PaintQuad(Painter& p, Color paint, float ground);
