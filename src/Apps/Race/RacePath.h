// RacePath: a track as its cars drive it, and the picture of it.
//
//     const RacePath& road = RacePath::Of(track);
//     Vec2 place = road.At(2.25f);              // a quarter of the third lap
//     Vec2 onMap = RacePath::OnMap(place);      // on the picture of 360 × 270
#pragma once
#include <vector>

#include "Core/Painter.h"
#include "UI/U.h"

struct RacePath {
    std::vector<Vec2> pts;   // samples in the unit square, x to the right, y down
    std::vector<float> len;  // the way to each of them
    bool closed = false;     // a circuit; else a strip

    static constexpr float MapW = 360, MapH = 270;
    static const RacePath& Of(int32_t track);
    Vec2 At(float laps) const;
    static Vec2 OnMap(Vec2 place);  // y up

    static SpritePtr Map(int32_t track);
    static void PaintMap(Painter& p, int32_t track);
};
