#include "Core/Painting.h"

Painter Painting::Canvas() const {
    Painter canvas(w, h);
    paint(canvas);
    return canvas;
}

Engine::SpritePtr Painting::ToSprite() const { return Canvas().ToSprite(border, mip); }
