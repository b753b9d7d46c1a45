/*
 * Paints one picture of the film for a given time. The constructor measures the distance from
 * every pixel to the strokes of the lamps, the outline and the name, and keeps the results as maps
 * of light, since that is the slow part. Paint() then works out how strong the lights are at that
 * moment, and Lit() adds the maps up for each pixel. Painting changes no member, so the threads of
 * Rows() can read the maps together.
 */
#include <cmath>
#include <functional>
#include <numbers>
#include <thread>

#include "Core/Painter.h"
#include "film.h"

using Engine::Clamp01;
using Engine::Color;
using Engine::Vec2;

namespace Film {
namespace {

constexpr Vec2 Origin{Width / 2.0f, 305};  // between the lamps
// Row of the horizon, counted from the bottom. The car's lowest point lies at 305 - 82 = 223, just
// above it.
constexpr int FloorY = 207;

// Runs `row` for every row, on all cores.
void Rows(const std::function<void(int)>& row) {
    // hardware_concurrency() may return 0 when the number is unknown.
    const int count = std::max(1, int(std::thread::hardware_concurrency()));
    std::vector<std::jthread> workers;
    // Rows are dealt out in turn: with 8 workers, number 3 paints rows 3, 11, 19 and so on. The
    // jthreads join when the vector is destroyed, so all rows are done on return and the reference
    // to `row` stays valid. `row` must write to its own row alone and must not throw, since that
    // would end the program.
    for (int first = 0; first < count; first++)
        workers.emplace_back([=, &row] {
            for (int y = first; y < Height; y += count) row(y);
        });
}

Line Arc(Vec2 centre, Vec2 radius, float from, float to) {
    Line arc;
    // Angles are in degrees, and 41 points make 40 pieces. From 90 to -90 the arc runs from the
    // top over the right side to the bottom.
    for (int i = 0; i <= 40; i++) {
        float angle = (from + (to - from) * float(i) / 40) * std::numbers::pi_v<float> / 180;
        arc.push_back({centre.x + radius.x * std::cos(angle), centre.y + radius.y * std::sin(angle)});
    }
    return arc;
}

Line Joined(Line a, const Line& b) {
    // No point is added between the two, so a straight piece links the end of a to the start of b.
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// The same way with its corners cut, again and again.
Line Smooth(Line line) {
    // Each round replaces a corner by two points at a quarter and three quarters of its
    // neighbouring pieces, and keeps both ends. The number of points doubles: 7 become 112 after
    // four rounds. The line must not be empty.
    for (int round = 0; round < 4; round++) {
        Line cut{line.front()};
        for (size_t i = 1; i < line.size(); i++) {
            cut.push_back(line[i - 1] * 0.75f + line[i] * 0.25f);
            cut.push_back(line[i - 1] * 0.25f + line[i] * 0.75f);
        }
        cut.push_back(line.back());
        line = cut;
    }
    return line;
}

// The name in strokes: letters are 1 high and stand on 0.
std::vector<Line> NameStrokes() {
    struct Letter {
        float width;
        std::vector<Line> strokes;
    };
    const Line bow =
        Joined(Joined({{0, 0}, {0, 1}, {0.3f, 1}}, Arc({0.3f, 0.5f}, {0.48f, 0.5f}, 90, -90)), {{0, 0}});
    const Line loop = Joined(Joined({{0, 0}, {0, 1}, {0.4f, 1}}, Arc({0.4f, 0.73f}, {0.28f, 0.27f}, 90, -90)),
                             {{0, 0.46f}});
    const std::vector<Letter> letters{
        {0.86f, {{{0, 1}, {0.43f, 0}, {0.86f, 1}}}},                                        // V
        {0.66f, {{{0, 1}, {0.66f, 1}}, {{0, 0.5f}, {0.58f, 0.5f}}, {{0, 0}, {0.66f, 0}}}},  // E
        {0.76f, {{{0, 0}, {0, 1}, {0.76f, 0}, {0.76f, 1}}}},                                // N
        {0.78f, {bow}},                                                                     // D
        {0.86f, {{{0, 0}, {0.43f, 1}, {0.86f, 0}}}},                                        // A
        {0.7f, {loop, {{0.36f, 0.46f}, {0.7f, 0}}}},                                        // R
        {0.98f, {Arc({0.49f, 0.5f}, {0.49f, 0.5f}, 0, 360)}},                               // O
    };
    constexpr float gap = 0.42f, height = 92;
    // Starting at -gap leaves gaps between letters only: widths of 5.6 and six gaps of 0.42 make
    // 8.12, or about 747 pixels at height 92. Half of that to the left is where the first letter
    // begins.
    float width = -gap;
    for (auto& letter : letters) width += letter.width + gap;
    std::vector<Line> strokes;
    float x = -width * height / 2;
    for (auto& letter : letters) {
        for (auto& stroke : letter.strokes) {
            strokes.emplace_back();
            for (auto p : stroke) strokes.back().push_back({x + p.x * height, (p.y - 0.5f) * height});
        }
        x += (letter.width + gap) * height;
    }
    return strokes;
}

// Both halves of something seen from the front.
std::vector<Line> Mirrored(std::vector<Line> left) {
    // The count is taken before the loop, because the list grows inside it and the copies must not
    // be mirrored again.
    for (size_t i = 0, count = left.size(); i < count; i++) {
        left.push_back(left[i]);
        for (auto& p : left.back()) p.x = -p.x;
    }
    return left;
}

}  // namespace

// Tries every piece of every line, which is too slow to repeat for each picture. A line of one
// point has no piece and counts for nothing; with no pieces at all the result is 1e9.
float Distance(const std::vector<Line>& lines, Vec2 point) {
    float nearest = 1e9f;
    for (auto& line : lines)
        for (size_t i = 1; i < line.size(); i++)
            nearest = std::min(nearest, Painter::SdSeg(point.x, point.y, line[i - 1].x, line[i - 1].y,
                                                       line[i].x, line[i].y, 0));
    return nearest;
}

CarFront::CarFront() {
    const Line lamp{{-244, 28}, {-218, 6}, {-142, -4}, {-104, -8}}, below{{-210, -10}, {-152, -17}};
    const Line body{{-250, -82}, {-282, -60}, {-290, 0}, {-284, 60}, {-240, 84}, {-168, 91}, {0, 97}};
    const Line roof{{-168, 91}, {-140, 140}, {-112, 176}, {-60, 182}, {0, 183}};
    lamps = Mirrored({lamp, below});
    // Smooth() keeps the ends, so the halves of body and roof still meet at x = 0 after mirroring.
    outline = Mirrored({Smooth(body), Smooth(roof)});
}

Scene::Scene() {
    auto light = [](const std::vector<Line>& lines, float radius, float near, float far) {
        // Both maps get their full size before the threads start, so the workers only fill in
        // places of their own.
        Light made{std::vector<float>(size_t{Width} * Height), std::vector<float>(size_t{Width} * Height)};
        Rows([&](int row) {
            for (int column = 0; column < Width; column++) {
                const float x = float(column) + 0.5f - Origin.x, y = float(row) + 0.5f - Origin.y;
                const float distance = Distance(lines, {x, y}) - radius;
                const auto at = size_t(row) * Width + size_t(column);
                const float air = std::max(distance, 0.0f);
                // The edge is softened over one pixel: 1 from half a pixel inside the line, 0 from
                // half a pixel outside.
                made.core[at] = Clamp01(0.5f - distance);
                // Two falloffs are added, a tight glow and a wide haze. For the lamps, 60 pixels
                // away, the first is almost gone and the second gives 0.2 / e, about 0.07.
                made.halo[at] = 0.55f * std::exp(-air / near) + 0.2f * std::exp(-air / far);
            }
        });
        return made;
    };
    const CarFront car;
    lamps_ = light(car.lamps, 3.2f, 9, 60);
    outline_ = light(car.outline, 0.8f, 5, 26);
    name_ = light(NameStrokes(), 4.2f, 8, 44);
}

// How strong every light is at one moment.
struct Scene::Moment {
    float lamps, outline, beam;
    float front;  // how far from the middle the name burns
    float glint;  // where a shine runs over it

    explicit Moment(float t) {
        // The first flash rises from 0.25 to 0.28 s, holds until 0.30 and is gone at 0.37, before
        // the lamps come on for good.
        const float flash =
            Ramp(t, FirstFlash, FirstFlash + 0.03f) - Ramp(t, FirstFlash + 0.05f, LampsOn - 0.08f);
        // Half strength in the flash, 1 from 0.57 s, then 1 + 3 = 4 at the peak, and dark 0.3 s
        // later.
        lamps = (0.5f * flash + Ramp(t, LampsOn, LampsOn + 0.12f) + 3 * Ramp(t, HighBeam, Peak)) *
                (1 - Ramp(t, Peak, Peak + 0.3f));
        outline = 0.9f * Ramp(t, LampsOn + 0.1f, HighBeam) - 0.9f * Ramp(t, HighBeam, Peak);
        beam = 1.6f * Ramp(t, HighBeam, Peak) - 1.6f * Ramp(t, Peak, NameStands);
        // Ends at 1.35, beyond the 1.22 that Lit() needs for the name to burn fully even at the
        // picture's edge.
        front = 1.35f * Ramp(t, Peak - 0.12f, NameStands);
        // Runs from -810 to 810 pixels around the middle, so the shine starts and ends well
        // outside the name.
        glint = Width * (1.5f * Ramp(t, NameStands, Seconds - 0.1f) - 0.75f);
    }
};

// The light that comes from one place.
Color Scene::Lit(const Moment& now, int column, int row) const {
    const Color white{1, 0.97f, 0.92f, 1}, amber{1, 0.48f, 0.16f, 1}, cold{0.62f, 0.78f, 1, 1};
    const auto at = size_t(row) * Width + size_t(column);
    const float x = float(column) - Origin.x, y = float(row) - Origin.y, away = std::abs(x) / Origin.x;

    // The name lights up from the middle outwards, over a band 0.22 wide behind the front. Halfway
    // through it `hot` peaks at 7 * 0.25 = 1.75, and it is 0 on both sides, so a bright rim
    // travels with the front.
    const float burning = Clamp01((now.front - away) / 0.22f), hot = 7 * burning * (1 - burning);
    // The term with y slants the shine: higher up it lies further left.
    const float shine = burning == 0 ? 0 : std::exp(-Painter::Sq((x - now.glint + 0.4f * y) / 60));
    const float name = burning * (1 + hot + 0.9f * shine);
    // A stronger beam is also thicker: at 1.6 it fades over 10 rows, at first only over about 2.
    const float beam =
        now.beam == 0 ? 0 : now.beam * std::exp(-std::abs(y) / (2 + 5 * now.beam) - 3.2f * away * away);

    // Sums may go far above 1; Paint() bends them back into range.
    const float bright = 1.6f * now.lamps * lamps_.core[at] + 1.7f * name * name_.core[at] + beam;
    const float blue = now.lamps * lamps_.halo[at];
    const float warm = 0.55f * name * name_.halo[at] + 0.5f * beam +
                       now.outline * (0.5f * outline_.core[at] + 0.28f * outline_.halo[at]);
    return {bright * white.r + blue * cold.r + warm * amber.r,
            bright * white.g + blue * cold.g + warm * amber.g,
            bright * white.b + blue * cold.b + warm * amber.b, 1};
}

// From -0.5 to 0.5: hides the steps between dark tones.
static float Grain(int x, int y, float t) {
    // The same place and time give the same grain, so a film can be repeated exactly. Unsigned
    // overflow wraps, which the mixing relies on.
    const uint32_t mixed = uint32_t(x) * 73856093u ^ uint32_t(y) * 19349663u ^ uint32_t(t * 1000) * 83492791u;
    return float(mixed * 2654435761u >> 24) / 255 - 0.5f;
}

Engine::Pixels Scene::Paint(float t) const {
    const Moment now(t);
    Engine::Pixels picture{Width, Height, std::vector<uint8_t>(size_t{Width} * Height * 4)};
    Rows([&](int y) {
        auto* out = &picture.rgba[size_t(y) * Width * 4];
        for (int x = 0; x < Width; x++, out += 4) {
            Color c = Lit(now, x, y);
            if (y < FloorY) {  // wet asphalt
                // Mirrors the row at the horizon: 206 shows 208, and 0 shows 414, still inside the
                // picture. The reflection weakens from 0.3 to about 0.03 at the bottom.
                const Color image = Lit(now, x, 2 * FloorY - y);
                const float k = 0.3f * std::exp(float(y - FloorY) / 90);
                c = {c.r + k * image.r, c.g + k * image.g, c.b + k * image.b, 1};
            }
            const float margin = Clamp01(float(std::min({x, y, Width - 1 - x, Height - 1 - y})) / 80);
            const float grain = Grain(x, y, t);
            for (auto [i, light] : {std::pair{0, c.r}, {1, c.g}, {2, c.b}}) {
                // Brightness nears 255 without reaching past it: a light of 1 gives about 182, a
                // light of 4 about 253. Strong lights thus keep their gradations instead of being
                // cut off.
                const float value = 255 * margin * (1 - std::exp(-1.25f * light));
                // Grain shrinks with the value, so black stays exactly black. Adding 0.5 rounds,
                // and the clamp stops a bright pixel from wrapping round to dark.
                out[i] = uint8_t(std::clamp(value + grain * std::min(value, 1.5f) + 0.5f, 0.0f, 255.0f));
            }
            out[3] = 255;
        }
    });
    return picture;
}

}  // namespace Film
