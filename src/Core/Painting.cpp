#include "Core/Painting.h"

Painter Painting::Canvas() const {
    Painter canvas(w, h);
    paint(canvas);
    return canvas;
}

Engine::SpritePtr Painting::ToSprite() const {
    auto pixels = [painting = *this] { return painting.Canvas().ToPixels(); };
    return Engine::Sprite::Create(Engine::Texture::Create(w, h, pixels, Painter::TextureOptions(mip)),
                                  border);
}
