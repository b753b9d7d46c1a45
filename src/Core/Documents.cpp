// What papers, plates and cards are decorated with.
#include <array>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Random.h"

using Art::H;
using Engine::Clamp01;
using Engine::Lerp;
using Engine::SpritePtr;
using Engine::White;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// Lighter, darker.
constexpr std::array<std::array<std::string_view, 2>, 12> AvaGradients = {{
    {"#6366F1", "#4338CA"},
    {"#0EA5E9", "#1D4ED8"},
    {"#10B981", "#047857"},
    {"#F59E0B", "#B45309"},
    {"#EF4444", "#991B1B"},
    {"#EC4899", "#9D174D"},
    {"#64748B", "#1E293B"},
    {"#14B8A6", "#115E59"},
    {"#A855F7", "#6B21A8"},
    {"#F97316", "#9A3412"},
    {"#22C55E", "#166534"},
    {"#94A3B8", "#334155"},
}};

// The head spans y 106 to 206 and the shoulders end at 106, so the two just touch. The shoulders
// begin below the canvas and are cut off by its edge.
void PaintPerson(Painter& p) {
    p.Circle(128, 156, 50, White);
    p.Ellipse(128, 28, 94, 78, White);
    // A corner radius as large as the half sizes turns the box into a circle, which trims the
    // shoulders to the avatar's shape.
    p.KeepBox(128, 128, 127.5f, 127.5f, 127.5f);  // fits a round avatar
}

void PaintDocPhoto(Painter& p) {
    p.BoxGrad(90, 115, 90, 115, 10, H("#EEF1F5"), H("#C9CED6"));
    p.Ellipse(90, 132, 44, 54, H("#6B7280"));
    p.Ellipse(90, 10, 86, 66, H("#4B5563"));
    // Covers y 56 to 84 and so bridges the small gap between the shoulders, which end at 76, and
    // the head, which begins at 78.
    p.Box(90, 70, 18, 14, 6, H("#6B7280"));  // neck
    // Light from above: nothing up to y = 120, then rising to a quarter white at the top. It uses
    // the same rounded box as the background, so the corners stay clear.
    p.Fill([](float x, float y) { return Painter::SdBox(x, y, 90, 115, 90, 115, 10); },
           [](float, float y) { return White.WithAlpha(0.25f * Clamp01((y - 120) / 110)); }, 0, 0, 180, 230);
    p.Noise(0.01f, 5);
}

// Seven rings with 12 to 24 lobes; the strongest shows.
void PaintRosette(Painter& p) {
    for (size_t i = 0; i < p.Px.size(); i++) {
        // The width is written in here, so the entry in Documents has to stay 300 x 300.
        float dx = float(i % 300) - 150, dy = float(i / 300) - 150, r = std::sqrt(dx * dx + dy * dy);
        float angle = std::atan2(dy, dx), strength = 0;
        for (int k = 0; k < 7; k++) {
            float middle = 46 + 15 * float(k);
            // A lobe reaches 6 from the middle and the line fades out 1.2 further, 7.2 in all.
            // Beyond 8 the ring can't add anything, so skipping it only saves the sine.
            if (std::abs(r - middle) > 8) continue;  // the lobes reach 6 pixels
            // The number of lobes is whole, so the wave meets itself where atan2 jumps from pi to
            // -pi. Adding k turns each ring a little against the one before.
            float ring = middle + 6 * std::sin(float(12 + 2 * k) * angle + float(k));
            strength = std::max(strength, Clamp01(1.2f - std::abs(r - ring)));
        }
        // Fades over the last 12 pixels before radius 150. The outermost lobes, at 142, still keep
        // two thirds of their strength.
        p.Px[i] = White.WithAlpha(strength * Clamp01((150 - r) / 12));
    }
}

// All hues, pale.
void PaintRainbow(Painter& p) {
    for (size_t i = 0; i < p.Px.size(); i++) {
        // Column 256 would have hue 6, which is the same as 0, so the strip joins its own start
        // when it repeats. The 256 has to match the width in Documents.
        float hue = float(i % 256) / 256 * 6;
        auto channel = [hue](float shift) {
            float k = std::fmod(shift + hue, 6.0f);
            // Each channel moves between 1 and 0.55. Hue 0 gives k = 5, 3 and 1 for the three
            // channels, hence 1, 0.55 and 0.55: a pale red.
            return 1 - 0.45f * Clamp01(std::min(k, 4 - k));
        };
        p.Px[i] = {channel(5), channel(3), channel(1), 1};
    }
}

// A white plate with a black rim; the region stands on the right.
void PaintPlate(Painter& p) {
    p.Box(260, 56, 259, 55, 12, H("#111111"));
    p.Box(260, 56, 255, 51, 9, White);
    p.Box(398, 56, 2.5f, 50, 0, H("#111111"));
}

// With y counted upwards, white is the top stripe and red the bottom one. The first box is larger
// than the stripes and remains as a dark rim, 2 wide at the sides and 1.3 above and below.
void PaintFlag(Painter& p) {
    p.Box(30, 20, 30, 20, 0, H("#1B1D21"));
    p.Box(30, 32.6f, 28, 6.1f, 0, White);
    p.Box(30, 20, 28, 6.4f, 0, H("#1C57C9"));
    p.Box(30, 7.4f, 28, 6.1f, 0, H("#D52B1E"));
}

// Half a ring, from red over amber to green.
void PaintGauge(Painter& p) {
    auto ring = [](float x, float y) {
        // A ring from radius 120 to 140, cut by the larger of two distances so that only the part
        // above y = 20 remains.
        return std::max(std::abs(Painter::SdCircle(x, y, 160, 20, 130)) - 10, 20 - y);
    };
    auto shade = [](float x, float y) {
        // The angle falls from pi at the left end to 0 at the right, so along runs from 0 over 0.5
        // at the top to 1. Each half of that gets its own blend of two colours.
        float along = 1 - std::atan2(y - 20, x - 160) / Pi;
        return along < 0.5f ? Lerp(H("#EF4444"), H("#F59E0B"), 2 * along)
                            : Lerp(H("#F59E0B"), H("#22C55E"), 2 * (along - 0.5f));
    };
    p.Fill(ring, shade, 0, 0, 320, 180);
}

// 26 woven lines. Where one runs and how steeply is the same for a whole column.
void PaintGuilloche(Painter& p, int32_t seed) {
    Engine::Random random(seed);
    // The seed decides just these two wave lengths. Swapping the two draws would change the
    // pattern of a given seed.
    float f1 = 0.018f + 0.01f * float(random.Sample()), f2 = 0.041f + 0.01f * float(random.Sample());
    // White with no alpha: the loop below writes alpha alone, so the colour has to be there
    // already.
    p.Clear(White.WithAlpha(0));
    for (int32_t x = 0; x < p.W; x++)
        for (int k = 0; k < 26; k++) {
            float a = f1 * float(x) + 0.55f * float(k), b = f2 * float(x) - 1.7f * 0.55f * float(k);
            float middle = 12.692307f * float(k) + 6 + 16 * std::sin(a) + 7 * std::sin(b);
            // The slope is the derivative of middle by x. Dividing the height difference by length
            // gives nearly the true distance to the line, so steep parts look no thicker than flat
            // ones. With slope 0.75, length is 1.25, and a pixel 1.25 above the line counts as 1
            // away.
            float slope = 16 * f1 * std::cos(a) + 7 * f2 * std::cos(b), length = std::sqrt(slope * slope + 1);
            // Stays at 0 or above, since waves near the bottom dip below the canvas and a negative
            // row would index outside Px.
            auto from = int32_t(std::max(middle - 1.1f * length, 0.0f));
            for (int32_t y = from; y < p.H && float(y) < middle + 1.1f * length; y++) {
                float& alpha = p.Px[size_t(x + y * p.W)].a;
                // The maximum instead of a sum, so crossings are no brighter than the lines
                // themselves.
                alpha = std::max(alpha, Clamp01(1.1f - std::abs(float(y) - middle) / length));
            }
        }
}

// Looks like a code to scan; it says nothing.
class Code {
  public:
    explicit Code(int32_t seed) {
        Engine::Random random(seed);
        for (auto& row : dark_)
            for (bool& cell : row) cell = random.Sample() < 0.48;
        // These come after the random cells because they overwrite them. Row 0 is at the bottom,
        // so the squares stand at the lower left, lower right and upper left.
        Finder(0, 0);
        Finder(Cells - 7, 0);
        Finder(0, Cells - 7);
    }
    void Paint(Painter& p) const {
        for (int32_t y = 0; y < p.H; y++)
            for (int32_t x = 0; x < p.W; x++) {
                // 29 cells and a margin of one on either side make 31 * 8 = 248 pixels, the size
                // in QrPicture. Pixels 0 to 7 give -1, the margin; 8 to 15 give cell 0; 240 to 247
                // give 29, the margin again.
                int32_t column = x / 8 - 1, row = y / 8 - 1;  // a cell has 8 pixels, and so has the margin
                bool inside = column >= 0 && column < Cells && row >= 0 && row < Cells;
                p.Px[size_t(x + y * p.W)] =
                    inside && dark_[size_t(row)][size_t(column)] ? H("#111318") : White;
            }
    }

  private:
    static constexpr int32_t Cells = 29;
    std::array<std::array<bool, Cells>, Cells> dark_;

    // A square in a square, and light cells around.
    void Finder(int32_t left, int32_t low) {
        for (int32_t j = -1; j <= 7; j++)
            for (int32_t i = -1; i <= 7; i++) {
                // ring counts square rings around the centre cell: 3 is the dark frame of 7 x 7, 2
                // the light gap, 0 and 1 the dark middle of 3 x 3. At i or j of -1 and 7 it is 4,
                // the light border; where that falls off the grid, it is skipped.
                int32_t x = left + i, y = low + j, ring = std::max(std::abs(i - 3), std::abs(j - 3));
                if (x < 0 || y < 0 || x >= Cells || y >= Cells) continue;
                dark_[size_t(y)][size_t(x)] = ring == 3 || ring <= 1;
            }
    }
};

// The painters rely on the canvas having just this size, so w and h belong to the function as much
// as the key does.
struct Document {
    std::string_view key;
    int32_t w, h;
    void (*paint)(Painter& p);
    bool repeat = false;
};

constexpr Document Documents[] = {
    {"person", 256, 256, PaintPerson},   {"docphoto", 180, 230, PaintDocPhoto},
    {"rosette", 300, 300, PaintRosette}, {"rainbow", 256, 4, PaintRainbow, true},
    {"plate", 520, 112, PaintPlate},     {"flag172", 60, 40, PaintFlag},
    {"gauge", 320, 180, PaintGauge},
};

// The key has to be one from Documents: the optional is used without a check, and an unknown key
// would leave it empty. The callers below pass fixed names from that table.
SpritePtr Sprite(const std::string& key) {
    return Art::Cached(key, [&] { return Art::DocumentPicture(key)->ToSprite(); });
}

}  // namespace

SpritePtr Art::AvatarBg(int32_t i) {
    auto [light, dark] = AvaGradients[Wrapped(i, AvaGradients.size())];
    return CircleGradient(H(light), H(dark));
}

SpritePtr Art::Person() { return Sprite("person"); }
SpritePtr Art::DocPhoto() { return Sprite("docphoto"); }
SpritePtr Art::Rosette() { return Sprite("rosette"); }
Engine::TexturePtr Art::Rainbow() { return Sprite("rainbow")->texture; }
SpritePtr Art::Flag() { return Sprite("flag172"); }
SpritePtr Art::GaugeArc() { return Sprite("gauge"); }

// The seed is part of the key, so each seed has a picture of its own in the cache.
SpritePtr Art::Guilloche(int32_t seed) {
    return Cached("guil" + std::to_string(seed), [&] { return GuillochePicture(seed).ToSprite(); });
}
SpritePtr Art::Qr(int32_t seed) {
    return Cached("qr" + std::to_string(seed), [&] { return QrPicture(seed).ToSprite(); });
}

Painting Art::GuillochePicture(int32_t seed) {
    // The height suits the 26 lines: the last one swings around 25 * 12.69 + 6, about 323. The
    // seed is captured by value, so the picture can be painted after this call.
    return {520, 330, [=](Painter& p) { PaintGuilloche(p, seed); }};
}
Painting Art::QrPicture(int32_t seed) {
    return {.w = 248, .h = 248, .paint = [=](Painter& p) { Code(seed).Paint(p); }, .point = true};
}

// Gives the same keys that DocumentPicture accepts, since both read the one table. A new document
// needs only a row there to appear in both.
std::vector<std::string> Art::DocumentKeys() {
    std::vector<std::string> keys;
    for (const Document& document : Documents) keys.emplace_back(document.key);
    return keys;
}

// A key that isn't in the table gives nullopt, so a caller with a key from elsewhere has to check
// the result.
std::optional<Painting> Art::DocumentPicture(std::string_view key) {
    for (const Document& d : Documents)
        if (d.key == key) return Painting{.w = d.w, .h = d.h, .paint = d.paint, .repeat = d.repeat};
    return std::nullopt;
}
