/*
 * Paints line charts and donuts into sprites and places them, or labelled bars, on a page. Line
 * and Donut make a key from the data and go through Cached, which calls LineRaw or DonutRaw only
 * when it holds no living picture for that key. Both kinds share one cache, so the letter in front
 * of the key keeps a line and a donut of equal data apart. Paint enlarges the canvas by Fine, so
 * the painters must multiply the lengths they write down by it.
 */
#include "UI/Kit/Charts.h"

#include <cmath>
#include <deque>
#include <map>

#include "Core/Painting.h"
#include "Engine/Strings.h"
#include "Game/Records.h"

using namespace Engine;

namespace Charts {

// The cache. A picture that it drops lives on as long as a screen shows it.

SpritePtr Cached(const std::string& key, const std::function<SpritePtr()>& make) {
    // Keys leave by age and not by last use: the 13th pushes out the first, even if that was asked
    // for a moment ago. A picture that has died keeps its key and its place in the order, so it is
    // made again without a second push.
    constexpr size_t most = 12;
    static std::map<std::string, SpritePtr> cache;
    static std::deque<std::string> order;  // as they were made
    auto& kept = cache[key];
    if (kept && kept->Alive()) return kept;
    if (!kept) order.push_back(key);
    SpritePtr made = kept = make();
    while (order.size() > most) {
        cache.erase(order.front());
        order.pop_front();
    }
    return made;
}

// Pictures are painted with Fine × Fine pixels for each one that was asked for: phones show them larger than
// that. All sizes in the drawings are those that were asked for.

static constexpr float Fine = 1.5f;

static SpritePtr Paint(int w, int h, std::function<void(Painter&)> paint) {
    auto fine = [](int size) { return static_cast<int>(static_cast<float>(size) * Fine); };
    auto sprite = Painting{fine(w), fine(h), std::move(paint)}.ToSprite();
    // Scaled along with the pixels, so the picture keeps the size that was asked for: 760 becomes
    // 1140 pixels at 1.5 times the density.
    sprite->pixelsPerUnit *= Fine;
    return sprite;
}

// Line charts

namespace {

void PaintGrid(Painter& p) {
    auto w = static_cast<float>(p.W), h = static_cast<float>(p.H);
    for (float part : {0.25f, 0.5f, 0.75f})
        p.Line(0, h * part, w, h * part, 1.4f * Fine, White.WithAlpha(0.06f));
}

// Needs two values or more: the index of the last one is a divisor. PaintLine sees to that. Values
// 100 and 200 get a margin of 12 and so a range from 88 to 212; at a height of 300 they land at
// 37.1 and 262.9, before Fine.
std::vector<Vec2> PointsOf(const Values& values, int w, int h) {
    auto [lowest, highest] = std::minmax_element(values.begin(), values.end());
    float lo = *lowest, hi = *highest;
    if (hi - lo < 0.001f) {  // a level line in the middle; a float of billions doesn't notice a 1
        const float room = std::max(1.0f, std::abs(hi) / 1000);
        lo -= room, hi += room;
    }
    float margin = 0.12f * (hi - lo);
    lo -= margin, hi += margin;

    std::vector<Vec2> points;
    int last = static_cast<int>(values.size()) - 1;
    for (int i = 0; i <= last; i++) {
        // Runs from 8 to w - 8. The product is taken in 64 bits, since width times index could
        // overflow an int in a long series.
        float x = 8 + static_cast<float>(int64_t{w - 16} * i) / static_cast<float>(last);
        float y = 10 + (values[static_cast<size_t>(i)] - lo) * static_cast<float>(h - 20) / (hi - lo);
        points.push_back(Vec2{x, y} * Fine);
    }
    return points;
}

void PaintLine(Painter& p, const Values& values, Color c) {
    PaintGrid(p);
    if (values.size() < 2) return;
    // Undoes the enlargement. Paint cuts fractions off, so this must round up: 301 became 451, and
    // 451 / 1.5 = 300.67 gives 301 again.
    auto asked = [](int size) { return static_cast<int>(std::ceil(static_cast<float>(size) / Fine)); };
    auto points = PointsOf(values, asked(p.W), asked(p.H));
    for (size_t i = 1; i < points.size(); i++) {
        Vec2 a = points[i - 1], b = points[i];
        p.PolyGrad({{a.x, 0}, a, b, {b.x, 0}}, c.WithAlpha(0.32f), c.WithAlpha(0));
    }
    // The order matters: the wide faint line lies under the sharp one, and the smaller dot covers
    // the white one except for a rim of 3.
    p.PolyLine(points, 9 * Fine, c.WithAlpha(0.18f));
    p.PolyLine(points, 3.6f * Fine, c);
    p.Circle(points.back().x, points.back().y, 9 * Fine, White);
    p.Circle(points.back().x, points.back().y, 6 * Fine, c);
}

}  // namespace

SpritePtr LineRaw(const Values& values, Color c, int w, int h) {
    return Paint(w, h, [=](Painter& p) { PaintLine(p, values, c); });
}

SpritePtr Line(const Values& values, Color c, int w, int h) {
    auto number = [](float v) { return Strings::Fixed(v, 3); };
    // Sig covers only the values, so the colour has to join the key, or a chart would come back in
    // the colour of an earlier one.
    std::string color =
        Strings::Format("RGBA({0}, {1}, {2}, {3})", {number(c.r), number(c.g), number(c.b), number(c.a)});
    return Cached("L" + Sig(values) + color, [&] { return LineRaw(values, c, w, h); });
}

// Donuts

static void PaintDonut(Painter& p, const Values& parts, const Colors& colors, float thick) {
    // Here thick is already enlarged by DonutRaw, the 4 is not. For size 300 and thick 46 the
    // radius is 225 - 34.5 - 6 = 184.5, which leaves 6 pixels free around the ring.
    float middle = static_cast<float>(p.W) / 2, radius = middle - thick / 2 - 4 * Fine;
    p.Arc(middle, middle, radius, thick, 0, 360, White.WithAlpha(0.06f));
    float sum = 0;
    for (float part : parts) sum += std::max(part, 0.0f);
    // Written as a negation so that a NaN sum stops here too. The pale ring is all that is shown
    // then.
    if (!(sum > 0) || colors.empty()) return;

    constexpr float gap = 1.2f, least = 0.5f;  // degrees
    float start = 90;                          // the top; then clockwise
    for (size_t i = 0; i < parts.size(); i++) {
        float sweep = std::max(parts[i], 0.0f) * 360 / sum;
        // Slivers under half a degree take no room at all. From there up to 2.4 degrees a part
        // keeps its room but isn't drawn, since the gaps would eat it. Parts 3 and 1 sweep 270 and
        // 90 degrees: the first is drawn from -178.8 to 88.8, and the second starts at -180.
        if (sweep < least) continue;
        if (sweep >= 2 * gap)
            p.Arc(middle, middle, radius, thick, start - sweep + gap, start - gap, colors[i % colors.size()]);
        start -= sweep;
    }
}

SpritePtr DonutRaw(const Values& parts, const Colors& colors, int size, int thick) {
    return Paint(size, size,
                 [=](Painter& p) { PaintDonut(p, parts, colors, static_cast<float>(thick) * Fine); });
}

SpritePtr Donut(const Values& parts, const Colors& colors, int size, int thick) {
    return Cached("D" + Sig(parts), [&] { return DonutRaw(parts, colors, size, thick); });
}

// On a screen

ObjectRef Image(const Ui& ui, SpritePtr s, float h) {
    auto chart = U::Sprite(ui.Root, std::move(s), {}, "Chart", false);
    U::LE(chart, h);
    return &chart->object();
}

void HBar(Ui ui, std::string_view label, std::string_view value, float frac, Color c) {
    Ui group = ui.In(ui.Group(4));
    Ui row = group.In(group.Row(18, 8));
    row.FlexText(label, 13, ui.T.sub);
    // A fixed width, so the values of bars below one another stand in one column.
    row.Fixed(value, 13, ui.T.text, 120, Align::MiddleRight, FontStyle::Bold);
    group.Bar(frac, c, 7, White.WithAlpha(0.06f));
}

}  // namespace Charts
