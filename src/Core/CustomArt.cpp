/*
 * Draws a car from the side out of plain numbers: one of eight outlines, one paint colour and a
 * stack of layers. Picture and Texture first turn the given style and colour into table indexes;
 * the style picks a Shape, the colour becomes a Paint with its lighter and darker tones. PaintCar
 * then lays the layers from back to front, so their order decides what hides what. Picture only
 * packs this work up for later, while Texture prefers a shipped image and otherwise paints one and
 * caches it.
 */
#include "Core/CustomArt.h"

#include <numbers>

#include "Core/Art.h"

using Art::H;
using Engine::Black;
using Engine::Clamp01;
using Engine::Color;
using Engine::Lerp;
using Engine::White;
using Points = std::vector<Painter::Point>;

namespace {

// The shapes below and the numbers in the painters are pixels of this canvas, with y counted
// upwards from the bottom row. Another size would need new coordinates, not just new constants.
constexpr int32_t Width = 640, Height = 360;

// The car faces right, so the rear has the smaller x. The order of the points matters: PaintGlass
// and PaintDoors pick the corners of the glass by index, and the rows in ShapeOf fill the fields
// by position.
struct Shape {
    Points body;   // from the rear bottom over the roof to the front bottom
    Points glass;  // rear bottom, rear top, front top, front bottom
    struct {
        // The x of both wheel centres, then the radius and height they share. y - r is where the
        // tyre meets the floor: 96 - 44 = 52 in the first row, close to the shadow that
        // PaintStudio lays at 54.
        float rear, front, r, y;
    } wheels;
    // PaintBody also measures the shoulder line from here, and PaintDoors ends the door gaps 6
    // above it.
    float bottom;  // of the doors
    Painter::Point head, tail;
    float pillar;  // between the doors; 0 = none
    bool sport = false, wing = false, bed = false;
};

// Rows stand in the order of CustomArt::Styles. The index isn't checked, so it has to come from
// StyleOf. The table is built on the first call, which C++ guards against several threads, and the
// reference stays valid until the program ends.
const Shape& ShapeOf(size_t style) {
    // clang-format off
    static const Shape shapes[] = {
        {{{64, 92}, {60, 126}, {90, 144}, {192, 150}, {242, 196}, {382, 200}, {460, 152}, {560, 138},
          {578, 118}, {572, 90}},
         {{208, 152}, {250, 190}, {376, 192}, {444, 154}},
         {160, 470, 44, 96}, 84, {562, 130}, {64, 122}, 318},
        {{{66, 90}, {62, 124}, {98, 140}, {214, 150}, {270, 186}, {370, 190}, {468, 148}, {566, 130},
          {586, 110}, {578, 86}},
         {{232, 152}, {276, 180}, {364, 183}, {446, 150}},
         {168, 478, 46, 96}, 80, {566, 122}, {70, 120}, 0, true},
        {{{64, 98}, {60, 150}, {90, 170}, {150, 178}, {188, 222}, {392, 226}, {470, 172}, {566, 152},
          {582, 124}, {576, 96}},
         {{184, 176}, {208, 214}, {388, 216}, {452, 172}},
         {166, 472, 50, 104}, 90, {568, 144}, {66, 150}, 300},
        {{{62, 104}, {58, 192}, {70, 236}, {378, 240}, {450, 182}, {568, 170}, {582, 140}, {576, 100}},
         {{84, 190}, {92, 228}, {370, 230}, {434, 184}},
         {158, 474, 54, 110}, 100, {570, 160}, {62, 180}, 236},
        {{{96, 94}, {90, 140}, {102, 184}, {144, 208}, {330, 212}, {420, 158}, {538, 142}, {558, 118},
          {552, 92}},
         {{118, 162}, {152, 202}, {326, 204}, {402, 160}},
         {176, 456, 44, 96}, 84, {540, 134}, {98, 168}, 252},
        {{{64, 92}, {60, 138}, {74, 176}, {112, 196}, {392, 200}, {464, 150}, {562, 136}, {580, 114},
          {574, 90}},
         {{92, 170}, {120, 190}, {386, 192}, {446, 152}},
         {162, 474, 45, 96}, 82, {564, 128}, {66, 160}, 300},
        {{{70, 86}, {64, 122}, {112, 134}, {206, 150}, {300, 178}, {402, 172}, {500, 130}, {576, 112},
          {594, 96}, {584, 80}},
         {{276, 152}, {312, 172}, {398, 168}, {462, 134}},
         {172, 484, 48, 98}, 76, {578, 106}, {70, 118}, 0, true, true},
        {{{60, 100}, {58, 156}, {258, 158}, {270, 160}, {296, 230}, {420, 232}, {472, 174}, {568, 160},
          {582, 132}, {576, 100}},
         {{296, 166}, {312, 220}, {414, 222}, {454, 172}},
         {160, 478, 54, 110}, 100, {570, 150}, {60, 148}, 0, false, false, true},
    };
    // clang-format on
    return shapes[style];
}

// How far v has come from one end to the other, kept within 0 to 1. The range may also fall: from
// 116 to 90, a v of 103 gives 0.5. PaintBody uses this to darken downwards. Equal ends give 0
// instead of a division by zero.
float Ramp(float from, float to, float v) { return from == to ? 0 : Clamp01((v - from) / (to - from)); }

// The tones of one paint: top for surfaces that face the light, base for the lower body. A colour
// with a weighted brightness below 0.25 gets 28% white in its top instead of 38%, so that black
// stays black rather than turning grey.
struct Paint {
    Color color, top, base;
    explicit Paint(Color c) : color(c), base(Lerp(c, Black, 0.5f)) {
        bool dark = 0.3f * c.r + 0.59f * c.g + 0.11f * c.b < 0.25f;
        top = Lerp(c, White, dark ? 0.28f : 0.38f);
    }
    // Starts from base, which is already half black: Shade(0.5f) leaves a quarter of the paint's
    // colour.
    Color Shade(float f) const { return Lerp(base, Black, f); }
};

// A dark studio with the paint's colour on its floor.
void PaintStudio(Painter& p, Color paint) {
    // Writes the pixels directly and covers the whole canvas, so it has to come first; the later
    // layers blend over it.
    for (int32_t y = 0; y < p.H; y++)
        std::fill_n(&p.Px[size_t(y * p.W)], p.W,
                    Lerp(H("#07080B"), H("#20242D"), Ramp(40, 360, float(y) + 0.5f)));
    // The floor is everything below y = 70, where the distance turns negative. The filled area
    // goes on to 72 to leave room for the soft edge.
    p.Fill([](float, float y) { return y - 70; },
           [](float, float y) { return Lerp(H("#0D0F13"), H("#171A21"), Ramp(0, 70, y)); }, 0, 0, Width, 72,
           3);
    p.SoftBlob(320, 230, 260, H("#3A4458").WithAlpha(0.35f));
    p.SoftBlob(320, 70, 230, paint.WithAlpha(0.1f));
    // Two shadows: a wide, soft one, and a narrower, darker one where the tyres stand.
    p.Ellipse(320, 54, 270, 14, Black.WithAlpha(0.55f), 14);
    p.Ellipse(320, 54, 220, 6, Black.WithAlpha(0.7f), 5);
}

// The coordinates are fixed and fit the one row of ShapeOf that sets wing. It is painted before
// the body, which then hides the lower ends of the two struts.
void PaintWing(Painter& p, const Paint& paint) {
    p.Line(110, 150, 120, 128, 7, H("#111216"));
    p.Line(150, 150, 156, 134, 7, H("#111216"));
    p.PolyGrad({{62, 160}, {68, 174}, {182, 170}, {180, 156}}, paint.top, paint.Shade(0.3f), 3);
    p.Line(68, 173, 180, 169, 1.8f, White.WithAlpha(0.4f));
}

// Light above the shoulder, shade below it, and a bright line between them.
void PaintBody(Painter& p, const Shape& s, const Paint& paint) {
    p.PolyGrad(s.body, paint.top, paint.base, 16);
    // The shoulder lies 70% of the way from the bottom of the doors up to the headlamp: 84 + (130
    // - 84) * 0.7 = 116.2 in the first row.
    float x0, y0, x1, y1, shoulder = s.bottom + (s.head.y - s.bottom) * 0.7f;
    Painter::Bounds(s.body, x0, y0, x1, y1);
    // Grows the outline by 15, one less than the 16 passed to PolyGrad. Bounds measures the bare
    // outline, which is why the Fill below widens its area by 16.
    auto inside = [&](float x, float y) { return Painter::SdPoly(x, y, s.body) - 15; };
    auto shading = [&](float, float y) {
        if (y > shoulder) return White.WithAlpha(0.1f + 0.1f * Ramp(shoulder, y1, y));
        // The shade sets in at the shoulder and reaches 0.3 at 26 below it; from there to 10 below
        // the doors it gains another 0.12. Both ramps run downwards, so their first end is the
        // higher one.
        return Black.WithAlpha(0.3f * Ramp(shoulder, shoulder - 26, y) +
                               0.12f * Ramp(shoulder - 26, s.bottom - 10, y));
    };
    p.Fill(inside, shading, x0 - 16, 0, x1 + 16, y1 + 16, 1.5f);
    // The larger of two distances keeps only what lies in both shapes: the body, and a band 3.2
    // high around the shoulder. The line brightens from 0.15 at the rear to 0.7 at the front.
    p.Fill([&](float x, float y) { return std::max(inside(x, y), std::abs(y - shoulder) - 1.6f); },
           [&](float x, float) { return White.WithAlpha(0.15f + 0.55f * Ramp(x0, x1, x)); }, x0, shoulder - 4,
           x1, shoulder + 4, 1.2f);
    p.PolyLine(s.body, 1.6f, White.WithAlpha(0.18f));
}

// Fits the pickup's outline only: the rail covers x 62 to 258, the flat part behind the cab, and
// the seam goes down from its front end.
void PaintBed(Painter& p, const Paint& paint) {
    p.Box(160, 158, 98, 3, 2, paint.Shade(0.5f));
    p.Line(258, 156, 258, 104, 2, Black.WithAlpha(0.35f));
}

void PaintGlass(Painter& p, const Shape& s, const Paint& paint) {
    const Points& glass = s.glass;
    p.PolyGrad(glass, H("#3B4A63"), H("#0B1018"), 8);
    float x0 = glass[0].x, y0 = glass[0].y, x1 = glass[3].x;
    // A slanted band of light that climbs 0.55 for each pixel to the right. It starts 0.18 / 0.55,
    // about a third, of the way along the lower edge: near x = 285 for glass from 208 to 444.
    auto streak = [=](float x, float y) {
        return std::abs(0.55f * (x - x0) - (y - y0) - 0.18f * (x1 - x0)) - 7;
    };
    p.Fill(streak, White.WithAlpha(0.1f), x0, y0, x1, glass[1].y + 2, 3);
    // The taller of the two upper corners sets the height, since the roof line may rise towards
    // either end.
    if (s.pillar > 0)
        p.Line(s.pillar, y0 + 1, s.pillar + 4, std::max(glass[1].y, glass[2].y) - 2, 7, paint.Shade(0.55f));
    p.PolyLine(glass, 2.2f, s.sport ? Black.WithAlpha(0.6f) : H("#C9CED8").WithAlpha(0.65f));
}

void PaintDoors(Painter& p, const Shape& s, const Paint& paint) {
    Painter::Point rear = s.glass[0], front = s.glass[3];
    // Sport shapes have one long door, so its gap lies 40 ahead of the middle of the glass: (232 +
    // 446) / 2 + 40 = 379. The others have it 8 behind the front corner, and a second one under
    // the pillar if there is one.
    float x = s.sport ? (rear.x + front.x) / 2 + 40 : front.x - 8, y = rear.y - 4;
    Color gap = Black.WithAlpha(0.38f);
    p.Line(x, y, x + 4, s.bottom + 6, 1.6f, gap);
    if (!s.sport && s.pillar > 0) p.Line(s.pillar + 2, y, s.pillar - 2, s.bottom + 6, 1.6f, gap);
    p.Box(x - 34, y - 14, 12, 2.4f, 1.2f, White.WithAlpha(0.35f));  // handle
    p.Box(front.x - 6, front.y + 6, 10, 7, 4, paint.Shade(0.2f));   // mirror
}

// head and tail are the outer ends of the lamps, not their middles: a head at 562 gives a lamp
// from 524 to 564, a tail at 64 one from 64 to 88. Each glow comes after its lamp and spills over
// the body and the studio.
void PaintLamps(Painter& p, Painter::Point head, Painter::Point tail) {
    p.Box(head.x - 18, head.y, 20, 3.6f, 3, H("#F4F8FF"));
    p.SoftBlob(head.x - 6, head.y, 34, H("#CFE6FF").WithAlpha(0.45f));
    p.Box(tail.x + 12, tail.y, 12, 3.4f, 2.5f, H("#FF2A3A"));
    p.SoftBlob(tail.x + 6, tail.y, 26, H("#FF2A3A").WithAlpha(0.45f));
}

void PaintWheel(Painter& p, float x, float y, float r, bool sport) {
    float rim = 0.66f * r;
    // The body has no cut-outs for the wheels; this dark disc, 6 wider than the tyre, stands in
    // for the wheel arch.
    p.Circle(x, y, r + 6, H("#050506"));
    p.Circle(x, y, r, H("#141416"));
    p.Ring(x, y, r - 3, 2, White.WithAlpha(0.06f));
    p.CircleGrad(x, y, rim, H("#E3E7EE"), H("#7D848F"));
    // Leaves a bright ring of the rim standing. The spokes reach 0.86 of the rim, a little past
    // this disc, so they join that ring without a gap.
    p.Circle(x, y, 0.82f * rim, H("#2A2E35"));
    int spokes = sport ? 10 : 5;
    for (int i = 0; i < spokes; i++) {
        float angle = 2 * std::numbers::pi_v<float> * float(i) / float(spokes) + 0.3f;
        float dx = rim * std::cos(angle), dy = rim * std::sin(angle);
        p.Line(x + 0.22f * dx, y + 0.22f * dy, x + 0.86f * dx, y + 0.86f * dy, sport ? 3.2f : 6.5f,
               H("#D8DDE5"));
    }
    if (sport) p.Arc(x, y, 0.6f * rim, 9, 200, 280, H("#E11D2E"));  // the brake
    p.Circle(x, y, 0.2f * rim, H("#B9C0CB"));
    p.Circle(x, y, 0.08f * rim, H("#2A2E35"));
}

// The wing goes under the body, the glass and doors on top of it, and the wheels come last, since
// their dark discs have to cover the lower edge of the body and the sill.
void PaintCar(Painter& p, const Shape& s, const Paint& paint) {
    PaintStudio(p, paint.color);
    if (s.wing) PaintWing(p, paint);
    PaintBody(p, s, paint);
    if (s.bed) PaintBed(p, paint);
    PaintGlass(p, s, paint);
    PaintDoors(p, s, paint);
    PaintLamps(p, s.head, s.tail);
    if (s.sport) p.Box(320, s.bottom + 2, 150, 3, 2, Black.WithAlpha(0.5f));
    for (float x : {s.wheels.rear, s.wheels.front}) PaintWheel(p, x, s.wheels.y, s.wheels.r, s.sport);
}

// Styles outside the table stop at its ends: -3 becomes 0 and 20 becomes 7. The cast to size_t
// comes after the clamp, or a negative number would turn into a huge index.
size_t StyleOf(int32_t style) { return size_t(std::clamp(style, 0, int32_t(CustomArt::Styles.size()) - 1)); }

}  // namespace

Painting CustomArt::Picture(int32_t style, int32_t color) {
    Paint paint(H(Art::CarColorHex[Art::Wrapped(color, Art::CarColorHex.size())]));
    // The index and the Paint are captured by value, so the Painting can outlive this call and be
    // painted on another thread.
    return {Width, Height, [s = StyleOf(style), paint](Painter& p) { PaintCar(p, ShapeOf(s), paint); }};
}

Engine::TexturePtr CustomArt::Texture(int32_t style, int32_t color) {
    // The key is built from the corrected numbers, so styles 7 and 20 share one entry instead of
    // painting the same car twice.
    std::string key = "VendaroBodies/b" + std::to_string(StyleOf(style)) + "_" +
                      std::to_string(Art::Wrapped(color, Art::CarColorHex.size()));
    auto shipped = Art::Shipped(key);
    if (shipped) return shipped->texture;
    // The prefix keeps painted pictures apart from the key of the shipped one. The lambda holds
    // the arguments by reference, so it mustn't be kept beyond this call.
    return Art::Cached("painted" + key, [&] { return Picture(style, color).ToSprite(); })->texture;
}
