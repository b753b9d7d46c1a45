/*
 * Paints a picture at once and makes a sprite of it.
 */
#include "Core/Picture.h"

Painter Picture::Canvas() const {
    Painter canvas(w, h);
    paint(canvas);
    return canvas;
}

Engine::SpritePtr Picture::ToSprite() const { return Canvas().ToSprite(border, mip); }
