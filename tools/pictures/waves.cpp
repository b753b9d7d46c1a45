/*
 * Fills every pixel with sky, then lays the hills over it one at a time, each blended onto what
 * the earlier ones left, so the table must run from far to near. Heights and `v` are fractions
 * that grow upward with the row number.
 */
#include <numbers>

#include "drawing.h"
#include "pictures.h"

namespace {

// Heights are parts of the picture's height, the crest's shape follows its width.
struct Hill {
    std::string_view crest, depth;
    float y, lean, swell, length, shift;

    float Edge(float u) const {
        constexpr float turn = 2 * std::numbers::pi_v<float>;
        // The two waves together stay within 1.3 swells: a swell of 0.05 moves the crest at most
        // 0.065 of the height.
        float wave = std::sin(turn * (u * 0.8f / length + shift)) +
                     0.3f * std::sin(turn * (u * 1.9f / length + 2.3f * shift));
        return y + lean * (u - 0.5f) + swell * wave;
    }
};

// From the farthest to the nearest.
constexpr Hill Hills[] = {
    {"#FFC48A", "#B23A6B", 0.800f, 0.05f, 0.050f, 1.15f, 0.10f},
    {"#FF8F78", "#8E2A78", 0.715f, -0.04f, 0.052f, 1.00f, 0.42f},
    {"#F5588E", "#5E1F8C", 0.615f, 0.07f, 0.050f, 1.25f, 0.86f},
    {"#C03FD6", "#3A1C8E", 0.520f, -0.08f, 0.046f, 0.95f, 0.28f},
    {"#7B45F0", "#231A7E", 0.425f, 0.05f, 0.044f, 1.20f, 0.66f},
    {"#4556F0", "#141A66", 0.330f, -0.05f, 0.042f, 1.05f, 0.05f},
    {"#2C46C8", "#0D1350", 0.235f, 0.07f, 0.040f, 1.30f, 0.50f},
    {"#1C2F94", "#080C36", 0.140f, -0.04f, 0.034f, 1.00f, 0.90f},
};

// Night above, and dusk behind the first crest.
Color Sky(float u, float v) {
    Color sky = Lerp(H("#4A1B56"), H("#080716"), (v - 0.74f) / 0.26f);
    float away = Painter::Sq(0.9f * (u - 0.72f)) + Painter::Sq(2 * (v - 0.82f));
    return Lerp(sky, H("#FF7A86"), 0.62f * std::exp(-9 * away));
}

// `down` below the crest: light where the crest faces the light, deep and dark below.
Color Silk(const Hill& hill, float down, float facing) {
    Color crest = H(hill.crest), light = Lerp(crest, White, 0.55f);
    float deep = 1 - std::exp(-9.5f * down), gloss = 0.8f + 0.35f * facing * (1 - deep);
    Color silk = Lerp(crest, H(hill.depth), deep);
    silk = {silk.r * gloss, silk.g * gloss, silk.b * gloss, 1};
    // At the crest the weight runs from 0.2 facing away to 1 in full light, so it never overshoots
    // `light`.
    float rim = std::exp(-420 * down) * (0.2f + 0.6f * facing) + 0.2f * facing * std::exp(-55 * down);
    return Lerp(silk, light, rim);
}

void PaintHill(Painter& p, const Hill& hill) {
    float h = float(p.H);
    for (int32_t x = 0; x < p.W; x++) {
        float u = (float(x) + 0.5f) / float(p.W), edge = hill.Edge(u);
        // Slope by central difference; level silk gets 0.55, a rise of 0.25 or more gets 0.
        float slope = (hill.Edge(u + 0.01f) - hill.Edge(u - 0.01f)) / 0.02f,
              facing = Clamp01(0.55f - 2.2f * slope);
        for (int32_t y = 0; y < p.H; y++) {
            Color& px = p.Px[size_t(x + y * p.W)];
            // Distance in rows, so the crest's edge is smoothed over one pixel: a crest through
            // the pixel's centre covers half of it.
            float down = edge - (float(y) + 0.5f) / h, cover = Clamp01(down * h + 0.5f);
            float shadow = 1 - 0.55f * std::exp(26 * std::min(down, 0.0f));  // on what lies behind
            // Darken before blending, or the shadow would fall on the hill's own edge too. It is
            // strongest at the crest, leaving 0.45 of the colour, and fades upward.
            if (cover < 1) px = {px.r * shadow, px.g * shadow, px.b * shadow, 1};
            // Edge pixels centred above the crest take the crest's colour; a negative depth would
            // make the exponentials in Silk grow past their range.
            if (cover > 0) px = Lerp(px, Silk(hill, std::max(down, 0.0f), facing), cover);
        }
    }
}

}  // namespace

Painter PaintWaves(int32_t w, int32_t h) {
    Painter p(w, h);
    for (int32_t y = 0; y < h; y++)
        for (int32_t x = 0; x < w; x++)
            p.Px[size_t(x + y * w)] = Sky((float(x) + 0.5f) / float(w), (float(y) + 0.5f) / float(h));
    for (const Hill& hill : Hills) PaintHill(p, hill);
    return p;
}
