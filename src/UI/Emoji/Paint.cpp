// Emoji painted in code: for those that the sheet lacks, and for builds that have none.
#include <functional>

#include "UI/Emoji/Emoji.h"

using Engine::Black;
using Engine::Clamp01;
using Engine::Color;
using Engine::Lerp;
using Engine::White;

namespace Emoji {
namespace {

using P = Painter;
using Points = std::vector<Engine::Vec2>;

constexpr Color Ink{0.36f, 0.22f, 0.06f, 1}, Mouth{0.45f, 0.12f, 0.10f, 1}, Tear{0.35f, 0.7f, 1, 1};
constexpr Color H(std::string_view hex) { return Painter::Hex(hex); }

// Parts of faces -------------------------------------------------------------------------------------------

void Face(P& p, Color top = H("#FFE15A"), Color bottom = H("#F4A400")) {
    // The shadow comes first, as later shapes cover earlier ones. It reaches down to 46 - 41 = 5
    // and the face only to 49 - 40 = 9, so a rim stays visible below. Heights grow upwards in all
    // these drawings.
    p.Circle(48, 46, 41, Black.WithAlpha(0.18f), 3);
    p.CircleGrad(48, 49, 40, top, bottom);
    p.SoftBlob(36, 66, 18, White.WithAlpha(0.35f));
}
// The lower colour is derived from the upper one, a quarter of the way to black, so a single tint
// is enough for a shaded face.
void Tinted(P& p, std::string_view tint) { Face(p, H(tint), Lerp(H(tint), Black, 0.25f)); }
void Eyes(P& p, float y, float r) {
    // Both eyes are 14 from the middle at 48. They are taller than wide: r = 5 gives a half height
    // of 6.75.
    for (float x : {34.0f, 62.0f}) p.Ellipse(x, y, r, 1.35f * r, Ink);
}
void HappyEyes(P& p, float left, float right) {
    // Angles run counterclockwise from the right, so 20 to 160 is the upper part of the circle and
    // the eye arches upwards. The two heights are separate so that a face can look tilted.
    p.Arc(34, left, 8, 4.5f, 20, 160, Ink);
    p.Arc(62, right, 8, 4.5f, 20, 160, Ink);
}
// From 205 to 335 degrees is the lower part of the circle. `y` is therefore the circle's middle
// and not the mouth: r = 20 and y = 44 put the lowest point of the line at 24.
void Smile(P& p, float r, float y, float w) { p.Arc(48, y, r, w, 205, 335, Ink); }
// The mouth is a circle with its top cut off. For y = 36 the circle has its middle at 44, so the
// mouth reaches from 44 - 25 = 19 up to the straight edge at 42.
void OpenSmile(P& p, float y) {
    auto mouth = [=](float px, float py) {
        // Distances are negative inside a shape, so the larger of two is inside only where both
        // are. That cuts the circle at y + 6.
        return std::max(P::SdCircle(px, py, 48, y + 8, 25), py - (y + 6));
    };
    // The teeth are the part of the mouth above y, a band 6 high. Being derived from `mouth`, they
    // keep to its outline, and they must be filled after it.
    auto teeth = [=](float px, float py) { return std::max(mouth(px, py), y - py); };
    p.Fill(mouth, [](float, float) { return Mouth; }, 20, y - 20, 76, y + 8);
    p.Fill(teeth, [](float, float) { return White; }, 20, y - 2, 76, y + 8);
}

// Things ---------------------------------------------------------------------------------------------------

void Heart(P& p, float cx, float cy, float k) {
    const Color c = H("#F43F5E");
    const Points tip{{cx - 37 * k, cy + 8 * k}, {cx + 37 * k, cy + 8 * k}, {cx, cy - 34 * k}};
    auto shape = [=](float x, float y) {
        // The smallest distance joins the shapes: two circles make the lobes and a triangle the
        // tip. Taking 3 * k off the triangle's distance grows it by that much and rounds its
        // corners.
        return std::min({P::SdCircle(x, y, cx - 17 * k, cy + 12 * k, 21 * k),
                         P::SdCircle(x, y, cx + 17 * k, cy + 12 * k, 21 * k), P::SdPoly(x, y, tip) - 3 * k});
    };
    auto shade = [=](float, float y) {
        // The shade runs from dark at the tip, cy - 34 * k, to light 68 * k higher. Dividing by k
        // gives hearts of every size the same gradient.
        return Lerp(Lerp(c, Black, 0.28f), Lerp(c, White, 0.12f), Clamp01((y - (cy - 34 * k)) / (68 * k)));
    };
    // The box has to hold the whole shape. At k = 1 the grown triangle reaches 37 + 3 = 40 to each
    // side, which leaves 2 to spare.
    p.Fill(shape, shade, cx - 42 * k, cy - 40 * k, cx + 42 * k, cy + 38 * k);
    p.SoftBlob(cx - 17 * k, cy + 18 * k, 9 * k, White.WithAlpha(0.45f));
}
void Thumb(P& p, bool up) {
    // The thumb pointing down is mirrored about the middle, so 84 becomes 12. Only heights go
    // through this, which keeps the cuff on the left in both. Boxes are given by middle and half
    // size, so mirroring the middle is enough.
    auto y = [=](float v) { return up ? v : 96 - v; };
    p.Box(52, y(36), 26, 22, 9, H("#E89A1C"));
    p.Box(52, y(37), 24, 20, 8, H("#FFCC4D"));
    for (float v : {28.0f, 39.0f, 50.0f}) p.Line(34, y(v), 70, y(v), 1.6f, {0.8f, 0.5f, 0.1f, 0.6f});
    // The dark line is 3 wider than the light one that follows and so leaves an edge around the
    // thumb. Both come after the palm, or its fill and finger lines would cover the thumb's root.
    p.Line(40, y(52), 46, y(84), 16, H("#E89A1C"));
    p.Line(41, y(52), 46, y(83), 13, H("#FFCC4D"));
    p.Box(20, y(36), 9, 20, 4, H("#3B82F6"));
    p.Box(20, y(36), 7, 18, 3, H("#60A5FA"));
}
void Chart(P& p, const Points& line, std::string_view color) {
    p.Box(48, 48, 40, 40, 10, H("#F8FAFC"));
    for (float y : {32.0f, 50.0f, 68.0f}) p.Line(14, y, 82, y, 1.5f, H("#CBD5E1"));
    // Drawn last, so that the curve lies over the grid lines. Its points are given from left to
    // right.
    p.PolyLine(line, 6, H(color));
}
void Car(P& p, Color body, Color shade) {
    // The shade box reaches down to 25 and the body only to 28, which leaves a dark strip along
    // the bottom. The wheels come later and cover part of both.
    p.Box(48, 40, 42, 15, 8, shade);
    p.Box(48, 42, 41, 14, 7, body);
    p.Poly({{22, 54}, {32, 74}, {66, 74}, {76, 54}}, body, 5);
    p.Poly({{30, 56}, {36, 69}, {47, 69}, {47, 56}}, H("#7DD3FC"), 2);
    p.Poly({{51, 56}, {51, 69}, {62, 69}, {68, 56}}, H("#7DD3FC"), 2);
    for (float x : {26.0f, 70.0f}) p.Circle(x, 26, 10, H("#111827"));
    for (float x : {26.0f, 70.0f}) p.Circle(x, 26, 4, H("#9CA3AF"));
    p.Box(86, 42, 3, 4, 1, H("#FDE68A"));
}
// An oval around `middle` that narrows to a tip `top` above it. `size` scales the oval, a smaller
// `squeeze` makes it taller, and `scale` turns its unitless measure into something like pixels for
// the edge.
void Flame(P& p, Engine::Vec2 middle, Engine::Vec2 size, float top, float squeeze, float scale, float fade,
           Color low, Color high, Engine::Box box) {
    auto shape = [=](float x, float y) {
        // How far a point is on the way to the tip: 0 at the middle and everywhere below it, so
        // the lower half stays a plain oval, and 1 at middle.y + top.
        const float t = std::max(0.0f, (y - middle.y) / top);
        const float up = (y - middle.y) / size.y, side = (x - middle.x) / size.x;
        // Dividing by (1 - t) squared makes the same distance to the side count for more towards
        // the tip. The floor of 0.05 prevents a division by zero at t = 1.
        const float round = std::sqrt(squeeze * up * up + side * side / std::max((1 - t) * (1 - t), 0.05f));
        // The first term closes the tip. In the larger flame of 🔥 the oval alone would go on to
        // about 101 on its axis, beyond the picture; the steep rise from t = 0.95 ends it near 87.
        return std::max(0.0f, t - 0.95f) * 200 + (round - 0.9f) * scale;
    };
    // The colour depends on the height in the picture and not in the flame: with fade = 90 it is
    // halfway from low to high at y = 45.
    p.Fill(
        shape, [=](float, float y) { return Lerp(low, high, Clamp01(y / fade)); }, box.x, box.y,
        box.x + box.w, box.y + box.h);
}
// `u` moves everything to the right and down by the same amount. Drawn twice, dark with 0 and then
// bright with 2, the digits keep a dark edge on their upper left.
void Hundred(P& p, float u, std::string_view color) {
    const Color c = H(color);
    p.Line(14 + u, 40 - u, 20 + u, 72 - u, 7, c);
    p.Ring(40 + u, 56 - u, 12, 7, c);
    p.Ring(70 + u, 56 - u, 12, 7, c);
    p.Line(14 + u, 26 - u, 82 + u, 30 - u, 6, c);
    p.Line(18 + u, 16 - u, 80 + u, 20 - u, 6, c);
}

using Draw = std::function<void(P& p)>;
// Keys must be in the form that Norm gives, such as ❤ without its variation selector, because
// Paint looks them up that way. Any other form would never be found. The map is built at the first
// call and shared afterwards.
const std::map<std::string, Draw, std::less<>>& Drawings() {
    static const std::map<std::string, Draw, std::less<>> all{
        {"⏳",
         [](P& p) {
             p.Box(48, 86, 26, 4, 2, H("#92400E")), p.Box(48, 10, 26, 4, 2, H("#92400E"));
             const Color glass{0.75f, 0.9f, 1, 0.8f};
             p.Poly({{28, 82}, {68, 82}, {50, 48}, {46, 48}}, glass);
             p.Poly({{28, 14}, {68, 14}, {50, 48}, {46, 48}}, glass);
             // The sand lies in the lower half only and has to follow the glass, whose fill would
             // otherwise tint it.
             p.Poly({{32, 16}, {64, 16}, {48, 34}}, H("#FBBF24"));
         }},
        {"⚡",
         [](P& p) { p.Poly({{56, 92}, {22, 44}, {46, 44}, {38, 4}, {76, 56}, {52, 56}}, H("#FACC15"), 2); }},
        {"✅",
         [](P& p) {
             p.Box(48, 48, 40, 40, 14, H("#16A34A"));
             // The bright box reaches from 13 to 87 and the dark one from 8 to 88, so the edge is
             // 5 thick below but only 1 above.
             p.BoxGrad(48, 50, 38, 37, 13, H("#4ADE80"), H("#16A34A"));
             p.PolyLine({{26, 50}, {42, 34}, {72, 66}}, 10, White);
         }},
        {"❌",
         [](P& p) {
             p.Line(20, 20, 76, 76, 16, H("#EF4444")), p.Line(76, 20, 20, 76, 16, H("#EF4444"));
             p.Line(22, 24, 74, 76, 6, H("#F87171"));
         }},
        {"❤", [](P& p) { Heart(p, 48, 46, 1); }},
        {"⭐",
         [](P& p) {
             const Color c = H("#FBBF24");
             p.PolyGrad(P::StarPoints(48, 48, 40, 18), Lerp(c, White, 0.25f), Lerp(c, Black, 0.15f), 2);
         }},
        {"👀",
         [](P& p) {
             for (float x : {30.0f, 66.0f}) {
                 p.Ellipse(x, 48, 16, 22, H("#F8FAFC")), p.Ellipse(x, 48, 16, 22, Black.WithAlpha(0.15f));
                 // The pupils are 5 to the right of the middle of each eye, so both look the same
                 // way. The white glint must come after them.
                 p.Ellipse(x + 5, 44, 8, 10, H("#1F2937")), p.Circle(x + 7, 48, 2.5f, White);
             }
         }},
        {"👌",
         [](P& p) {
             p.Ring(36, 54, 18, 10, H("#FFCC4D")), p.Line(54, 50, 66, 86, 12, H("#FFCC4D"));
             p.Line(60, 44, 76, 76, 12, H("#F5B83D")), p.Line(56, 36, 80, 58, 12, H("#E89A1C"));
         }},
        {"👍", [](P& p) { Thumb(p, true); }},
        {"👎", [](P& p) { Thumb(p, false); }},
        {"👏",
         [](P& p) {
             p.Box(38, 50, 16, 24, 8, H("#FFCC4D")), p.Box(56, 46, 16, 24, 8, H("#F5B83D"));
             p.Line(72, 82, 80, 90, 3, H("#F59E0B")), p.Line(80, 72, 90, 74, 3, H("#F59E0B"));
             p.Line(64, 86, 66, 94, 3, H("#F59E0B"));
         }},
        {"💀",
         [](P& p) {
             p.Circle(48, 54, 32, H("#E5E7EB")), p.Box(48, 26, 18, 12, 5, H("#E5E7EB"));
             for (float x : {36.0f, 60.0f}) p.Circle(x, 54, 9, H("#1F2937"));
             p.Poly({{48, 44}, {43, 36}, {53, 36}}, H("#1F2937"));
             for (float x : {38.0f, 48.0f, 58.0f}) p.Line(x, 16, x, 26, 2.5f, H("#9CA3AF"));
         }},
        {"💔",
         [](P& p) {
             Heart(p, 48, 46, 1);
             // The crack is a dark line over the finished heart, which is the same one as for ❤.
             p.PolyLine({{46, 76}, {40, 58}, {54, 46}, {44, 22}}, 6, {0.1f, 0.1f, 0.1f, 0.85f});
         }},
        {"💪",
         [](P& p) {
             p.Arc(46, 40, 26, 18, 180, 360, H("#F5B83D")), p.Circle(68, 58, 16, H("#FFCC4D"));
             p.Line(20, 40, 24, 70, 18, H("#FFCC4D")), p.Circle(24, 76, 11, H("#FFCC4D"));
         }},
        {"💯", [](P& p) { Hundred(p, 0, "#991B1B"), Hundred(p, 2, "#EF4444"); }},
        {"💰",
         [](P& p) {
             p.Circle(48, 38, 34, H("#B45309")), p.CircleGrad(48, 40, 32, H("#FBBF24"), H("#D97706"));
             p.Poly({{32, 72}, {64, 72}, {56, 86}, {40, 86}}, H("#D97706"), 3);
             p.Line(34, 72, 62, 72, 5, H("#92400E")), p.Line(48, 24, 48, 56, 4, H("#78350F"));
             // The lower arc ends at 380, which is 20 degrees past a full turn; written as 20 it
             // would be less than its start. Together with the upright line the arcs make the sign
             // on the bag.
             p.Arc(48, 46, 8, 4, 0, 200, H("#78350F")), p.Arc(48, 32, 8, 4, 180, 380, H("#78350F"));
         }},
        {"💵",
         [](P& p) {
             p.Box(48, 48, 40, 24, 5, H("#15803D")), p.BoxGrad(48, 48, 38, 22, 4, H("#4ADE80"), H("#16A34A"));
             p.Ring(48, 48, 12, 4, H("#14532D"));
             for (float x : {20.0f, 76.0f}) p.Circle(x, 48, 4, H("#14532D"));
         }},
        {"📈", [](P& p) { Chart(p, {{18, 24}, {38, 44}, {54, 36}, {78, 70}}, "#16A34A"); }},
        {"📉", [](P& p) { Chart(p, {{18, 72}, {38, 50}, {54, 58}, {78, 24}}, "#EF4444"); }},
        {"🔑",
         [](P& p) {
             p.Ring(30, 62, 16, 9, H("#F59E0B")), p.Line(42, 52, 80, 20, 9, H("#F59E0B"));
             p.Line(68, 30, 76, 38, 8, H("#F59E0B")), p.Line(76, 22, 84, 30, 8, H("#F59E0B"));
             // The same ring as the first, but 3 wide instead of 9, leaves a light line along the
             // middle of the bow. It comes after the shaft, which would cover part of it.
             p.Ring(30, 62, 16, 3, H("#FCD34D"));
         }},
        {"🔥",
         [](P& p) {
             // The outer flame has its tip at 36 + 52 = 88 and the inner one at 28 + 32 = 60. The
             // inner one is drawn second, or it would be hidden.
             Flame(p, {48, 36}, {30, 46}, 52, 0.4f, 30, 90, H("#EF4444"), H("#F97316"), {10, 4, 76, 90});
             Flame(p, {48, 28}, {16, 26}, 32, 0.5f, 20, 60, H("#FDE047"), H("#FB923C"), {26, 6, 44, 58});
         }},
        {"🤑",
         [](P& p) {
             Face(p);
             for (float x : {34.0f, 62.0f}) p.Box(x, 56, 9, 9, 3, H("#16A34A"));
             // The note reaches from 18 to 30 and the mouth down to 19, so it hangs slightly over
             // the lower lip. It has to follow the mouth.
             OpenSmile(p, 36), p.Box(48, 24, 14, 6, 3, H("#22C55E"));
         }},
        {"🤔",
         [](P& p) {
             Face(p);
             for (float x : {34.0f, 62.0f}) p.Ellipse(x, 58, 5, 7, Ink);
             p.Line(26, 70, 40, 72, 4, Ink), p.Line(30, 36, 58, 34, 4.5f, Ink);
             p.Box(36, 18, 14, 9, 5, H("#F4B400")), p.Line(36, 22, 56, 36, 9, H("#FFCC4D"));
         }},
        {"🤝",
         [](P& p) {
             p.Line(12, 40, 44, 56, 18, H("#FFCC4D")), p.Line(84, 40, 52, 56, 18, H("#F5B83D"));
             // Covers the rounded ends of both arms, which stop 8 apart, at 44 and 52. The finger
             // lines then go on top.
             p.Box(48, 54, 18, 13, 7, H("#FFCC4D"));
             for (float x : {40.0f, 49.0f, 58.0f}) p.Line(x - 2, 46, x, 62, 1.5f, {0.8f, 0.5f, 0.1f, 0.7f});
         }},
        {"🤡",
         [](P& p) {
             Tinted(p, "#F8FAFC"), p.Circle(48, 44, 9, H("#EF4444")),
                 p.Arc(48, 36, 18, 5, 205, 335, H("#EF4444"));
             for (float x : {20.0f, 76.0f}) p.Circle(x, 72, 12, H("#F97316"));
             Eyes(p, 58, 4);
         }},
        {"🤣", [](P& p) { Face(p), HappyEyes(p, 58, 52), OpenSmile(p, 32), p.Ellipse(14, 60, 7, 12, Tear); }},
        {"🤯",
         [](P& p) {
             Face(p), Eyes(p, 50, 5), p.Ellipse(48, 26, 8, 8, Mouth), p.Circle(48, 86, 12, H("#FB923C"));
             for (float x : {34.0f, 62.0f}) p.Circle(x, 84, 8, H("#F59E0B"));
         }},
        {"😀", [](P& p) { Face(p), Eyes(p, 56, 5), OpenSmile(p, 36); }},
        {"😂",
         [](P& p) {
             Face(p), HappyEyes(p, 56, 56), OpenSmile(p, 34);
             // The tears come last, as they lie over the outer ends of the closed eyes and over
             // the rim of the face.
             for (float x : {16.0f, 80.0f}) p.Ellipse(x, 46, 8, 14, Tear);
         }},
        {"😅", [](P& p) { Face(p), HappyEyes(p, 52, 52), OpenSmile(p, 36), p.Ellipse(78, 66, 6, 10, Tear); }},
        {"😉",
         [](P& p) {
             Face(p), p.Ellipse(34, 56, 5, 7, Ink), p.Arc(62, 52, 8, 4.5f, 20, 160, Ink), Smile(p, 20, 44, 5);
         }},
        {"😊",
         [](P& p) {
             Face(p), HappyEyes(p, 52, 52), Smile(p, 20, 44, 5);
             for (float x : {24.0f, 72.0f}) p.SoftBlob(x, 38, 9, {1, 0.4f, 0.4f, 0.45f});
         }},
        {"😍", [](P& p) { Face(p), Heart(p, 33, 54, 0.32f), Heart(p, 63, 54, 0.32f), OpenSmile(p, 36); }},
        {"😎",
         [](P& p) {
             Face(p);
             for (float x : {34.0f, 62.0f}) p.Box(x, 56, 13, 9, 5, H("#111827"));
             // The lenses end at 47 and begin again at 49; this bar across both closes the gap and
             // makes them one pair of glasses.
             p.Line(20, 60, 76, 60, 4, H("#111827")), p.SoftBlob(30, 60, 4, White.WithAlpha(0.5f)),
                 Smile(p, 17, 42, 5);
         }},
        {"😘",
         [](P& p) {
             Face(p), p.Arc(34, 56, 7, 4, 20, 160, Ink), p.Ellipse(62, 56, 5, 7, Ink);
             p.Ellipse(48, 32, 6, 4, Mouth), Heart(p, 74, 30, 0.28f);
         }},
        {"😡",
         [](P& p) {
             Tinted(p, "#EF4444"), p.Line(24, 66, 42, 60, 5, Ink), p.Line(72, 66, 54, 60, 5, Ink);
             for (float x : {36.0f, 60.0f}) p.Ellipse(x, 54, 5, 6, Ink);
             // A frown is the upper part of a circle below the mouth: with its middle at 22 and a
             // radius of 14, the line is highest at 36.
             p.Arc(48, 22, 14, 5, 30, 150, Ink);
         }},
        {"😢",
         [](P& p) {
             Face(p), Eyes(p, 54, 5), p.Arc(48, 24, 14, 4.5f, 30, 150, Ink), p.Ellipse(64, 40, 5, 9, Tear);
         }},
        {"😭",
         [](P& p) {
             Face(p);
             for (float x : {34.0f, 62.0f}) p.Arc(x, 54, 8, 4.5f, 200, 340, Ink);
             p.Ellipse(48, 28, 13, 8, Mouth);
             // The streams reach from 12 to 48, so they begin right at the closed eyes. Their
             // inner sides, at 35 and 61, just touch the mouth.
             for (float x : {30.0f, 66.0f}) p.Box(x, 30, 5, 18, 4, Tear);
         }},
        {"😮", [](P& p) { Face(p), Eyes(p, 56, 5), p.Ellipse(48, 30, 9, 12, Mouth); }},
        {"😴",
         [](P& p) {
             Face(p), p.Line(26, 54, 40, 54, 4.5f, Ink), p.Line(56, 54, 70, 54, 4.5f, Ink),
                 p.Ellipse(48, 32, 7, 6, Mouth);
             // The letter is one line from its lower left corner: along the bottom, back up to the
             // left and along the top.
             p.PolyLine({{66, 80}, {82, 80}, {66, 92}, {82, 92}}, 3, H("#60A5FA"));
         }},
        {"🙂", [](P& p) { Face(p), Eyes(p, 56, 5), Smile(p, 18, 44, 4.5f); }},
        {"🙏",
         [](P& p) {
             p.Poly({{48, 90}, {26, 30}, {46, 14}}, H("#FFCC4D"), 4),
                 p.Poly({{48, 90}, {70, 30}, {50, 14}}, H("#F5B83D"), 4);
             p.Line(48, 88, 48, 18, 2, H("#C77D0A"));
         }},
        {"🚗", [](P& p) { Car(p, H("#EF4444"), H("#991B1B")); }},
        {"🚓",
         [](P& p) {
             // The band is as wide as the body and ends at 40, above the wheels, which reach 36,
             // so it can be added after the whole car.
             Car(p, H("#F8FAFC"), H("#94A3B8")), p.Box(48, 44, 41, 4, 1, H("#1D4ED8"));
             // The two lamps meet at 48. They start at 75 and so overlap the rounded roof instead
             // of floating over it.
             p.Box(42, 79, 6, 4, 2, H("#EF4444")), p.Box(54, 79, 6, 4, 2, H("#3B82F6"));
         }},
        {"🎁",
         [](P& p) {
             // The order is box, lid, ribbon. The ribbon spans 10 to 82 and so crosses both the
             // box and the lid, which end at 66 and 76.
             p.Box(48, 38, 34, 28, 4, H("#EF4444")), p.Box(48, 68, 38, 8, 3, H("#DC2626")),
                 p.Box(48, 46, 6, 36, 0, H("#FDE047"));
             for (float x : {38.0f, 58.0f}) p.Ring(x, 80, 8, 5, H("#FDE047"));
         }},
        {"🎉",
         [](P& p) {
             p.Poly({{12, 12}, {34, 70}, {70, 34}}, H("#F59E0B"), 3), p.Line(20, 30, 50, 60, 4, H("#EF4444"));
             p.Circle(66, 76, 5, H("#3B82F6")), p.Circle(80, 58, 4, H("#22C55E")),
                 p.Circle(50, 86, 4, H("#EC4899"));
             p.Line(76, 86, 86, 80, 4, H("#A855F7")), p.Line(84, 44, 90, 36, 4, H("#F43F5E"));
         }},
        {"🏁",
         [](P& p) {
             p.Line(18, 8, 18, 90, 5, H("#6B7280"));
             // The steps of 15 and 13 are twice the half sizes 7.5 and 6.5, so the fields touch
             // without gaps. The first column begins at 28 - 7.5 = 20.5, right at the edge of the
             // pole. An odd i + j is light.
             for (int i = 0; i < 4; i++)
                 for (int j = 0; j < 3; j++)
                     p.Box(28 + 15 * static_cast<float>(i), 82 - 13 * static_cast<float>(j), 7.5f, 6.5f, 0,
                           H((i + j) % 2 ? "#F9FAFB" : "#111827"));
         }},
        {"🏆",
         [](P& p) {
             p.Arc(48, 62, 20, 30, 180, 360, H("#F59E0B")), p.Box(48, 72, 22, 12, 3, H("#F59E0B"));
             for (float x : {22.0f, 74.0f}) p.Ring(x, 66, 9, 5, H("#D97706"));
             p.Box(48, 34, 5, 10, 2, H("#D97706")), p.Box(48, 20, 18, 6, 3, H("#92400E"));
             p.SoftBlob(40, 70, 8, White.WithAlpha(0.5f));
         }},
    };
    return all;
}

}  // namespace

Painter Paint(std::string_view code) {
    Painter p(96, 96);
    // The lookup ignores the variation selector, so ❤️ and ❤ get the same heart. An unknown or
    // empty code finds nothing and gets the plain face below.
    if (auto drawing = Drawings().find(Norm(code)); drawing != Drawings().end()) {
        drawing->second(p);
    } else {
        Tinted(p, "#FCD34D");
        Eyes(p, 56, 5);
        Smile(p, 16, 42, 4);
    }
    return p;
}

}  // namespace Emoji
