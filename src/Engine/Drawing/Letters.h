// Letters: pictures of glyphs, in the atlas. Engine-internal.
#pragma once
#include "Engine/Lettering/FontFace.h"
#include "Engine/Types.h"

namespace Engine::Letters {

struct Letter {
    int page = 0;
    Box uv;                // 0..1 of the page
    Vec2 corner, size;     // pixels; the corner from the pen to the lower left one
    bool colored = false;  // keeps its own colours
};

// Letters stand at parts of a pixel across: small ones at more of them.
int Steps(float pixels);

struct Shape {
    const Glyph& glyph;
    float pixels;  // the font size
    int step;      // 0..Steps - 1
    bool embolden, slant;
};
const Letter* Get(const Shape& shape);  // none when there is nothing to see

// For how many pixels per unit the letters of a text are made. Unscaled texts get exactly theirs; others one
// of a few steps, so that an animation does not fill the atlas. `present` is what they have now.
float ScaleFor(float pixelsPerUnit, float natural, float present);

// Once a frame. When the atlas had no room left, all letters give their places back and the age grows: every
// text must be filled again.
int Age();

}  // namespace Engine::Letters
