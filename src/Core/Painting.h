// Painting: how a picture is made. `paint` draws it on a transparent canvas of w × h; it runs on any thread,
// so it takes plain values along and touches nothing else.
#pragma once
#include <functional>

#include "Core/Painter.h"

struct Painting {
    int32_t w = 0, h = 0;
    std::function<void(Painter&)> paint;
    Engine::Edges border;
    bool mip = true;
    bool repeat = false;  // beyond its edges
    bool point = false;   // sharp pixels

    Painter Canvas() const;              // painted here and now
    Engine::SpritePtr ToSprite() const;  // painted on a worker, there when it is first drawn
};
