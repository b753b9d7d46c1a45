/*
 * Paints line icons from the text rows of IconTable. Draw cuts a row into shapes, Read turns each
 * into a word, a stroke width and numbers, and Pen maps those from grid units to canvas pixels and
 * picks the Painter call by the word. Get and PictureOf both build on Standard, so an icon's
 * sprite and its picture are painted alike; Get alone keeps what it painted.
 */
#include "Core/Icons.h"

#include <algorithm>
#include <charconv>
#include <numbers>
#include <unordered_map>

#include "Core/IconTable.h"

namespace {

using Points = std::vector<Engine::Vec2>;

// One shape of the table: its word, its width and all of its numbers.
struct Shape {
    std::string_view word;
    float width;  // of strokes, in units
    std::vector<float> n;
};

Shape Read(std::string_view text, float stroke) {
    Shape shape{text.substr(0, text.find(' ')), stroke, {}};
    const char* end = text.data() + text.size();
    // The scan starts at the blank after the word, which is no number, so at[-1] below stays
    // inside the text.
    for (const char* at = text.data() + shape.word.size(); at < end;) {
        float number = 0;
        auto [next, error] = std::from_chars(at, end, number);
        if (error != std::errc{}) {
            at++;  // what stands between the numbers is for the reader
            continue;
        }
        // A number before the first stored one may set the width: w gives it in units, x as a
        // multiple of the ordinary stroke, so x2 with a stroke of 7.5 gives 15.
        bool first = shape.n.empty();
        if (first && at[-1] == 'w')
            shape.width = number;
        else if (first && at[-1] == 'x')
            shape.width = stroke * number;
        else
            shape.n.push_back(number);
        at = next;
    }
    return shape;
}

// Paints shapes of the grid onto a canvas.
struct Pen {
    Painter& p;
    float ox, oy, k;
    Engine::Color c;

    float X(float u) const { return ox + k * u; }
    float Y(float v) const { return oy + k * v; }
    Points Mapped(const std::vector<float>& n) const {
        Points points;
        for (size_t i = 0; i + 1 < n.size(); i += 2) points.push_back({X(n[i]), Y(n[i + 1])});
        return points;
    }

    void Outline(float x, float y, float hw, float hh, float r, float width) const {
        // With hw 14 and width 4 the middle of the stroke runs at 12, and its outer edge comes
        // back to 14.
        float s = width / 2;  // the stroke lies inside the box
        p.BoxOutline(X(x), Y(y), k * (hw - s), k * (hh - s), k * std::max(r - s, 0.0f), k * width, c);
    }
    void Box(float x, float y, float hw, float hh, float r) const {
        p.Box(X(x), Y(y), k * hw, k * hh, k * r, c);
    }
    void Rays(float x, float y, float from, float to, float width) const {
        for (int i = 0; i < 8; i++) {
            auto a = float(i) * std::numbers::pi_v<float> / 4, dx = std::cos(a), dy = std::sin(a);
            p.Line(X(x + dx * from), Y(y + dy * from), X(x + dx * to), Y(y + dy * to), k * width, c);
        }
    }
    void Draw(const Shape& shape) const;
};

// Numbers are read by position, so a row has to bring as many as its word needs; closed needs at
// least one point. An unknown word paints nothing.
void Pen::Draw(const Shape& shape) const {
    const auto& [word, width, n] = shape;
    if (word == "line" || word == "polyline") {
        p.PolyLine(Mapped(n), k * width, c);
    } else if (word == "closed") {
        Points points = Mapped(n);
        points.push_back(points.front());
        p.PolyLine(points, k * width, c);
    } else if (word == "polygon") {
        p.Poly(Mapped(n), c, 0.5f * k);
    } else if (word == "star") {
        p.Poly(Painter::StarPoints(X(n[0]), Y(n[1]), k * n[2], k * n[3]), c, 0.5f * k);
    } else if (word == "outline") {
        Outline(n[0], n[1], n[2], n[3], n[4], width);
    } else if (word == "box") {
        Box(n[0], n[1], n[2], n[3], n[4]);
    } else if (word == "dot") {
        p.Circle(X(n[0]), Y(n[1]), k * n[2], c);
    } else if (word == "ring") {
        p.Ring(X(n[0]), Y(n[1]), k * n[2], k * width, c);
    } else if (word == "arc") {
        p.Arc(X(n[0]), Y(n[1]), k * n[2], k * width, n[3], n[4], c);
    } else if (word == "rays") {
        Rays(n[0], n[1], n[2], n[3], width);
    } else if (word == "finder") {
        Outline(n[0], n[1], 14, 14, 3, width);
        Box(n[0], n[1], 5, 5, 1);
    }
}

}  // namespace

void Icons::Draw(Painter& p, Ic ic, float ox, float oy, float k, Engine::Color c, float stroke) {
    auto number = static_cast<int32_t>(ic);
    if (number < 0 || number >= IcCount) return;
    Pen pen{p, ox, oy, k, c};
    std::string_view rest = IconTable[size_t(number)].shapes;
    while (!rest.empty()) {
        size_t end = std::min(rest.find(';'), rest.size());
        pen.Draw(Read(rest.substr(0, end), stroke));
        // Shapes are parted by a semicolon and one blank, hence 2. The last shape has neither, and
        // the limit keeps the cut within the text.
        rest.remove_prefix(std::min(end + 2, rest.size()));
    }
}

namespace {

Painting Standard(Ic ic) {
    // The grid's 96 units at 2 pixels each fill the 192. ic is copied into the lambda, which
    // outlives this call.
    return {192, 192, [ic](Painter& p) { Icons::Draw(p, ic, 0, 0, 2, Engine::White, 7.5f); }};
}

}  // namespace

Engine::SpritePtr Icons::Get(Ic ic) {
    static std::unordered_map<Ic, Engine::SpritePtr> cache;
    // The map has no lock, which ties this to one thread. A sprite that is missing or no longer
    // alive is painted again into the same slot.
    Engine::SpritePtr& sprite = cache[ic];
    if (!sprite || !sprite->Alive()) sprite = Standard(ic).ToSprite();
    return sprite;
}

std::optional<Painting> Icons::PictureOf(std::string_view name) {
    for (int32_t i = 0; i < IcCount; i++)
        if (IconTable[size_t(i)].name == name) return Standard(Ic(i));
    return std::nullopt;
}

std::vector<std::string> Icons::Names() {
    std::vector<std::string> names;
    for (const IconRow& row : IconTable) names.emplace_back(row.name);
    return names;
}
