/*
 * Runs a painting's function on a fresh canvas, at once or later for a texture.
 */
#include "Core/Painting.h"

Painter Painting::Canvas() const {
    Painter canvas(w, h);
    paint(canvas);
    return canvas;
}

Engine::SpritePtr Painting::ToSprite() const {
    // Captures a copy, so the function does not depend on this object's lifetime.
    auto pixels = [painting = *this] { return painting.Canvas().ToPixels(); };
    auto options = Painter::TextureOptions(mip);
    options.repeat = repeat, options.point = point;
    return Engine::Sprite::Create(Engine::Texture::Create(w, h, pixels, options), border);
}
