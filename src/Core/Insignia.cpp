/*
 * Paints shoulder boards and medals from shapes given as signed distances, negative inside, and
 * functions that yield the colour at each point. Lit turns a brightness into a tone of a metal,
 * and stars, braids, button and medal get their relief from it. BoardPicture decodes the code and
 * layers cloth, marks, button and cord; MedalPicture layers disc, rings and laurels. Both return a
 * Painting that holds copies of its inputs, which Board and Medal hand to Art::Painted under a
 * name.
 */
#include "Core/Insignia.h"

#include <array>
#include <cmath>
#include <numbers>

#include "Core/Art.h"

using Engine::Black;
using Engine::Clamp01;
using Engine::Color;
using Engine::Lerp;
using Engine::White;

namespace Insignia {
namespace {

// 147 / 350 is 0.42, the BoardWidth of the header, so they have to change together.
constexpr float H = 350, C = 147;  // of a board, in pixels
constexpr float Pi = std::numbers::pi_v<float>;
constexpr Color Brown = Painter::Hex("#5A3E0E");

struct Metal {
    Color shade, middle, light;
};
constexpr Metal Golden{Painter::Hex("#7A4E0C"), Painter::Hex("#F0BE4C"), Painter::Hex("#FFF3C4")},
    Dark{Painter::Hex("#33200A"), Painter::Hex("#7E5414"), Painter::Hex("#C9973C")},
    Brocade{Painter::Hex("#8F6620"), Painter::Hex("#D2A648"), Painter::Hex("#F6DF9C")};

// Two straight ramps meet at middle: 0.25 lies halfway from shade to middle, 0.75 halfway from
// middle to light.
Color Lit(const Metal& metal, float light) {  // 0 to 1
    return light < 0.5f ? Lerp(metal.shade, metal.middle, 2 * light)
                        : Lerp(metal.middle, metal.light, 2 * light - 1);
}

// A star struck from metal: every ray is a ridge with a bright and a dark side.
void Star(Painter& p, float cx, float cy, float size, const Metal& metal) {
    const float outer = size / 2, inner = 0.4f * outer, reach = 0.6f * size;
    const auto fill = [&](const auto& points, const auto& color, float soft) {
        p.Fill([&](float x, float y) { return Painter::SdPoly(x, y, points); }, color, cx - reach, cy - reach,
               cx + reach, cy + reach, soft);
    };
    fill(Painter::StarPoints(cx + 0.04f * size, cy - 0.07f * size, outer, inner), Black.WithAlpha(0.5f),
         0.14f * size);
    std::array<Color, 10> faces;  // from the upper ray on, clockwise; each looks sideways from its ridge
    for (size_t i = 0; i < faces.size(); i++) {
        // Face 0 lies clockwise of the upper ridge, faces 1 and 2 on either side of the next one
        // at 72 degrees, and face 9 completes the upper ray. The normals lean 0.31 Pi away from
        // the ridge, so face 9 gets a light of about 0.98 and face 0 about 0.50.
        const float ridge = static_cast<float>((i + 1) / 2) * 2 * Pi / 5;
        const float normal = ridge + (i % 2 == 0 ? 0.31f : -0.31f) * Pi;
        faces[i] = Lit(metal, 0.55f + 0.45f * std::cos(normal + 0.7f));  // light from the upper left
    }
    const auto face = [&](float x, float y) {
        // The swapped arguments measure the angle clockwise from straight up. Adding 2 Pi keeps it
        // positive for the cast, and the remainder takes the extra turn out again: a point
        // straight to the right gives 12.5, so face 2.
        const float angle = std::atan2(x - cx, y - cy) + 2 * Pi;
        return faces[static_cast<size_t>(angle / (Pi / 5)) % faces.size()];
    };
    fill(Painter::StarPoints(cx, cy, outer + 0.8f, inner + 0.8f), face, 1.4f);
}

// Golden braid: fine slanted threads over a rounded band
void Braid(Painter& p, float cx, float bottom, float w, float h) {
    const float cy = bottom + h / 2, round = 0.3f * std::min(w, h) / 2;
    p.Box(cx + 1.5f, cy - 3, w / 2, h / 2, round, Black.WithAlpha(0.45f), 6);
    const auto thread = [=](float x, float y) {
        const bool lying = w > h;
        // Runs from 0 to 1 over the narrow side, upwards in a lying band and leftwards in a
        // standing one, so the factor that grows with it moves the highlight towards the upper or
        // left edge.
        const float across = lying ? (y - bottom) / h : 0.5f - (x - cx) / w;
        const float weave =
            std::abs(std::fmod(std::abs(lying ? x - cx : y) + 0.8f * (lying ? y : x), 9.0f) / 9 - 0.5f);
        return Lit(Golden, Clamp01(0.25f + 0.55f * std::sin(Pi * Clamp01(across)) * (0.6f + across * 0.5f) +
                                   0.35f * (weave - 0.25f)));
    };
    p.Fill([=](float x, float y) { return Painter::SdBox(x, y, cx, cy, w / 2, h / 2, round); }, thread,
           cx - w / 2, bottom, cx + w / 2, bottom + h, 1.5f);
}

// A coloured stripe woven into the cloth
void Stripe(Painter& p, float cx, float w, float length, Color color) {
    const auto woven = [=](float x, float y) {
        const float rib = 0.5f + 0.5f * std::sin(y * 1.4f), edge = std::abs(x - cx) / (w / 2);
        return Lerp(color, Black, 0.08f * rib + 0.22f * edge * edge);
    };
    p.Fill(
        [=](float x, float y) { return Painter::SdBox(x, y, cx, length / 2, w / 2, length / 2, 0.3f * w); },
        woven, cx - w / 2, 0, cx + w / 2, length);
}

Color Twill(Color cloth, float x, float y) {
    const float thread = 0.5f + 0.5f * std::sin((x + y) * 1.1f) * std::cos((x - y) * 0.35f);
    return Lerp(Lerp(cloth, White, 0.05f + 0.1f * y / H), Black, 0.16f * thread + 0.1f * x / C);
}
// A general's board is woven in zigzags.
Color Zigzag(float x, float y) {
    // tooth falls from 11 to 0 and climbs back within 22 pixels. It shifts the rows by up to 14.3
    // of their 15 pixels, which bends them into zigzags.
    const float tooth = std::abs(std::fmod(x, 22.0f) - 11), wave = std::fmod(y + 1.3f * tooth, 15.0f) / 15;
    return Lit(Brocade, Clamp01(0.28f + 0.5f * std::sin(Pi * wave) + 0.12f * (1 - x / C)));
}

float Outline(float x, float y) { return Painter::SdBox(x, y, C / 2, H / 2, C / 2, H / 2, 0.3f * C); }
constexpr float Piping = 0.05f * C;

void Field(Painter& p, Color cloth, bool general) {
    const Color thread = general ? Brown : White;
    const auto color = [&](float x, float y) {
        // Counted from the inner side of the cord, 7.35 pixels in from the rim. The shading fades
        // out 14 pixels further in, and the seam runs about 6.6 pixels from the cord.
        const float inside = -Outline(x, y) - Piping;
        const Color woven = general ? Zigzag(x, y) : Twill(cloth, x, y);
        const Color shaded = Lerp(woven, Black, 0.3f * Clamp01(1 - inside / 14));  // lower at the edge
        const bool seam = std::abs(inside - 0.9f * Piping) < 0.8f;
        return seam ? Lerp(shaded, thread, 0.22f) : shaded;
    };
    p.Fill(Outline, color, 0, 0, C, H);
}

// A cord around the board; whatever is woven into it ends there.
void Edge(Painter& p, Color color) {
    const auto cord = [=](float x, float y) {
        const float across = Clamp01(-Outline(x, y) / Piping);
        return Lerp(Lerp(color, Black, 0.5f), Lerp(color, White, 0.25f), std::sin(Pi * across));
    };
    // The larger of two distances is the overlap of two shapes: inside the rim and outside the
    // cord's inner side. A depth of 3 gives max(-3, -4.35) = -3, painted; a depth of 10 gives
    // 2.65, left free.
    p.Fill([](float x, float y) { return std::max(Outline(x, y), -Outline(x, y) - Piping); }, cord, 0, 0, C,
           H);
}

void Button(Painter& p, const Metal& metal) {
    constexpr float r = 0.11f * C, cx = C / 2, cy = H - 0.16f * C - r;
    p.Circle(cx + 2, cy - 4, r + 1, Black.WithAlpha(0.5f), 6);
    p.Fill([](float x, float y) { return Painter::SdCircle(x, y, cx, cy, r); },
           [&](float x, float y) {
               const float dome = 0.55f + 0.5f * ((y - cy) - (x - cx)) / (2 * r);
               const float rim = Painter::SdCircle(x, y, cx, cy, 0.78f * r);
               return Lit(metal, Clamp01(std::abs(rim) < 1.5f ? 0.15f : dome));
           },
           cx - r, cy - r, cx + r, cy + r);
}

// Marks ----------------------------------------------------------------------------------------------------

constexpr float Line = 0.14f * H;  // on which the stars stand

void Stars(Painter& p, float size, float first, float step, int count, const Metal& metal) {
    for (int i = 0; i < count; i++) Star(p, C / 2, Line + first + step * static_cast<float>(i), size, metal);
}

// A single star sits on the stripe, two stand on either side of it, and the third and fourth go
// above them in the middle. Higher counts stay at four, and 0 leaves the bare stripe.
void Junior(Painter& p, int count, Color stripe) {
    constexpr float d = 0.3f * C;
    Stripe(p, C / 2, 0.1f * C, 0.84f * H, stripe);
    if (count == 1) return Star(p, C / 2, Line + 0.6f * d, d, Golden);
    if (count < 1) return;
    for (const float x : {-0.21f, 0.21f}) Star(p, C / 2 + x * C, Line + 0.6f * d, d, Golden);
    if (count > 2) Star(p, C / 2, Line + 1.8f * d, d, Golden);
    if (count > 3) Star(p, C / 2, Line + 3 * d, d, Golden);
}

// From two stars on they shrink to 0.82 m, about 53 pixels, which fits the 62 between the centres
// of the pair. Counts above 3 look like 3.
void Senior(Painter& p, int count, Color stripe) {
    constexpr float m = 0.44f * C;
    for (const float x : {-0.17f, 0.17f}) Stripe(p, C / 2 + x * C, 0.09f * C, 0.84f * H, stripe);
    if (count == 1) return Star(p, C / 2, Line + 0.7f * m, m, Golden);
    if (count < 1) return;
    for (const float x : {-0.21f, 0.21f}) Star(p, C / 2 + x * C, Line + 0.55f * m, 0.82f * m, Golden);
    if (count > 2) Star(p, C / 2, Line + 1.6f * m, 0.82f * m, Golden);
}

void Marks(Painter& p, char letter, int count, Color stripe) {
    constexpr float d = 0.3f * C, m = 0.44f * C;
    switch (letter) {
        case 'L':
            return Braid(p, C / 2, 0.05f * H, 0.24f * C, 0.72f * H);
        case 't':
            // Bars are 0.08 C high at a pitch of 0.15 C, so about 10 pixels of cloth show between
            // them.
            for (int i = 0; i < count; i++)
                Braid(p, C / 2, 0.07f * H + 0.15f * C * static_cast<float>(i), 0.84f * C, 0.08f * C);
            return;
        case 'w':
            return Braid(p, C / 2, 0.07f * H, 0.84f * C, 0.22f * C);
        case 'p':
            return Stars(p, d, 0.6f * d, 1.15f * d, count, Golden);
        case 'j':
            return Junior(p, count, stripe);
        case 's':
            return Senior(p, count, stripe);
        case 'g':
            // From 4 on, the count chooses one large star instead of a column.
            if (count > 3) return Star(p, C / 2, 0.4f * H, 0.8f * C, Dark);
            return Stars(p, m, 0.6f * m, 1.1f * m, count, Dark);
        default:
            return;
    }
}

}  // namespace

Cloth ClothOf(std::string_view service) {
    constexpr std::tuple<std::string_view, std::string_view, std::string_view> all[] = {
        {"army", "#2F4A2B", "#B8233A"},
        {"mvd", "#1F2D4F", "#6E9BFF"},
        {"fsb", "#252B38", "#5B8CFF"},
        {"mchs", "#1F2D4F", "#FF7A1A"}};
    for (auto& [key, board, stripe] : all)
        if (key == service) return {Painter::Hex(board), Painter::Hex(stripe)};
    return {Painter::Hex("#1F2D4F"), Painter::Hex("#B8233A")};
}

Painting BoardPicture(Cloth cloth, std::string_view code) {
    const char letter = code.empty() ? ' ' : code[0];
    // A missing digit counts as 0, and the clamp keeps other characters within 0 to 9. Letter and
    // count are taken out here because the lambda may outlive the text behind code.
    const int count = code.size() < 2 ? 0 : std::clamp(code[1] - '0', 0, 9);
    return {int32_t(C), int32_t(H), [=](Painter& p) {
                const bool general = letter == 'g';
                // The order matters: stripes start at y = 0, and the cord comes last to cover
                // their ends. A general's zigzag ignores cloth.board, but the cord still takes the
                // stripe's colour.
                Field(p, cloth.board, general);
                Marks(p, letter, count, cloth.stripe);
                Button(p, general ? Dark : Golden);
                Edge(p, cloth.stripe);
            }};
}

// Medals ---------------------------------------------------------------------------------------------------

namespace {

constexpr float MedalSize = 320, Mid = MedalSize / 2, Rim = 156;

float AngleAt(float x, float y) { return std::atan2(y - Mid, x - Mid); }
float Disc(float x, float y, float r) { return Painter::SdCircle(x, y, Mid, Mid, r); }

// Between two arcs, bright on one side of its rib
void Leaf(Painter& p, Painter::Point at, float angle, float length, Color light, Color dark) {
    const float dx = std::cos(angle), dy = std::sin(angle), half = length / 2, width = 0.19f * length;
    // Radius of the arc through both tips that stands width away from the middle: a length of 40
    // gives half 20, width 7.6 and r about 30.1. The absolute value of aside below folds both
    // halves onto one arc.
    const float r = (half * half + width * width) / (2 * width);
    const auto along = [=](float x, float y) { return (x - at.x) * dx + (y - at.y) * dy - half; };
    const auto aside = [=](float x, float y) { return (y - at.y) * dx - (x - at.x) * dy; };
    p.Fill([=](float x, float y) { return std::hypot(along(x, y), std::abs(aside(x, y)) + r - width) - r; },
           [=](float x, float y) { return aside(x, y) > 0 ? light : dark; }, at.x - length, at.y - length,
           at.x + length, at.y + length);
}

// Two branches that leave the middle free
void Laurels(Painter& p, Color light, Color dark) {
    constexpr int pairs = 10;
    constexpr float r = Rim - 42;
    for (int i = 0; i < pairs; i++) {
        // From -80 to 46 degrees, so from near the bottom up past the right side, while the leaves
        // shrink from 40 to 27.4.
        const float angle = (-80 + 14 * static_cast<float>(i)) * Pi / 180;
        const float length = 40 - 1.4f * static_cast<float>(i);
        for (const float turn : {-0.45f, 0.5f}) {
            const float along = angle + Pi / 2 + turn;
            Leaf(p, {Mid + r * std::cos(angle), Mid + r * std::sin(angle)}, along, length, light, dark);
            // Mirroring swaps the two sides of a leaf, so light and dark change places to make the
            // left branch a true mirror image.
            Leaf(p, {Mid - r * std::cos(angle), Mid + r * std::sin(angle)}, Pi - along, length, dark, light);
        }
    }
}

}  // namespace

// The colours run from dark to light. The notched radius swings between 154 and 156, 90 times a
// turn; that factor has to stay whole, or the edge would jump where AngleAt passes from Pi to -Pi.
Painting MedalPicture(const std::array<Color, 3>& colors) {
    const Metal metal{colors[0], colors[1], colors[2]};
    return {int32_t(MedalSize), int32_t(MedalSize), [=](Painter& p) {
                const auto everywhere = [&](const auto& shape, const auto& color) {
                    p.Fill(shape, color, 0, 0, MedalSize, MedalSize);
                };
                // Notched like a coin; turned metal reflects in two opposite sheaves.
                everywhere(
                    [](float x, float y) { return Disc(x, y, Rim - 1 + std::cos(90 * AngleAt(x, y))); },
                    [&](float x, float y) {
                        // The square is alike at opposite angles, which puts one sheaf at the
                        // upper left, at 2.2 radians, and one at the lower right. The weights add
                        // up to 1, the upper limit of Lit.
                        const float sheaf = std::cos(AngleAt(x, y) - 2.2f);
                        return Lit(metal, 0.25f * y / MedalSize + 0.75f * sheaf * sheaf);
                    });
                p.Ring(Mid, Mid, Rim - 14, 2.5f, Black.WithAlpha(0.35f));
                everywhere([](float x, float y) { return Disc(x, y, Rim - 20); },
                           [&](float x, float y) {
                               // With a radius of 0 this is the plain distance from a point 60
                               // above the middle. The glow is half metal.shade there and gone 170
                               // pixels away.
                               const float far = Painter::SdCircle(x, y, Mid, Mid + 60, 0) / 170;
                               return Lerp(Painter::Hex("#0B1020"), metal.shade, 0.5f * Clamp01(1 - far));
                           });
                p.Ring(Mid, Mid, Rim - 20, 3, Black.WithAlpha(0.6f));
                Laurels(p, metal.light, metal.middle);
            }};
}

Engine::SpritePtr Board(const std::string& service, const std::string& code) {
    const auto picture = BoardPicture(ClothOf(service), code);
    // BoardPicture reads no more than two characters of the code, so longer codes with the same
    // start can share one name.
    return Art::Painted("board_" + service + "_" + code.substr(0, 2), picture.w, picture.h, picture.paint);
}

Engine::SpritePtr Medal(const std::string& service, const std::array<Color, 3>& metal) {
    const auto picture = MedalPicture(metal);
    return Art::Painted("medal_" + service, picture.w, picture.h, picture.paint);
}

}  // namespace Insignia
