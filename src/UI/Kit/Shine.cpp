/*
 * Draws one cosine wave into the alpha of a white strip and keeps one texture per peak, made anew
 * once it is no longer Alive.
 */
#include "UI/Kit/Shine.h"

#include <cmath>
#include <map>

using namespace Engine;

static Pixels Band(float peak) {
    constexpr int width = 128;
    Pixels pixels{width, 1, std::vector<uint8_t>(width * 4, 255)};
    for (int x = 0; x < width; x++) {
        // 0 at x = 0 and 1 at x = 64, so repeats meet where the band is clear.
        float wave = 0.5f - 0.5f * std::cos(static_cast<float>(x) * 2 * static_cast<float>(M_PI) / width);
        pixels.rgba[static_cast<size_t>(x) * 4 + 3] = static_cast<uint8_t>(std::nearbyint(255 * peak * wave));
    }
    return pixels;
}

TexturePtr Shine(float peak) {
    static std::map<float, TexturePtr> bands;
    auto& band = bands[peak];
    if (!band || !band->Alive()) band = Texture::Create(Band(peak), {.repeat = true});
    return band;
}
