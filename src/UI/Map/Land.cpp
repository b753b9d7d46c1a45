/*
 * Reads the outlines of the country from a resource on first use and keeps them for every map.
 * Areas are stored as triangles and go into the mesh in Fill, once for all zooms. Lines are stored
 * as bare points and are stroked by DrawLines into another graphic for the part in view, with a
 * width that suits the zoom. Both use map places, 0 to 1 with a small margin, and the reading
 * order in Russia has to match the file exactly.
 */
#include "UI/Map/Land.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "Engine/Resources.h"

using namespace Engine;

namespace {

struct Outline {
    std::vector<Vec2> points;
    std::vector<uint16_t> corners;  // three for each triangle
};
enum LineKind : uint32_t { Shore, River, GreatRiver, Border, ShipWay };
struct MapLine {
    uint32_t kind;
    std::vector<Vec2> points;
    Box bounds;
};
struct Outlines {
    Outline land, lakes;
    std::vector<MapLine> lines;
    Outline country;
};

// Numbers in the order of the file; past its end they are 0.
class Reader {
  public:
    explicit Reader(std::string bytes) : bytes_(std::move(bytes)) {}
    template <class Number>
    Number Next() {
        Number n = 0;
        // At the end the position stays put, so at_ never passes the size and the subtraction in
        // Count cannot wrap.
        if (at_ + sizeof n > bytes_.size()) return n;
        std::memcpy(&n, bytes_.data() + at_, sizeof n);
        at_ += sizeof n;
        return n;
    }
    std::vector<Vec2> Points() {
        // Spreads 16 bits over -0.05 to 1.05, so outlines can run a little past the map's edge: 0
        // gives -0.05 and 65535 gives 1.05.
        auto place = [&] { return static_cast<float>(Next<uint16_t>()) / 65535 * 1.1f - 0.05f; };
        std::vector<Vec2> points(Count(4));
        for (auto& p : points) p.x = place(), p.y = place();
        return points;
    }
    // `size` is the least number of bytes one entry takes. Bounding the count by what is left
    // keeps a damaged number from asking for a huge vector.
    size_t Count(size_t size) { return std::min<size_t>(Next<uint32_t>(), (bytes_.size() - at_) / size); }

  private:
    std::string bytes_;
    size_t at_ = 0;
};

Outline ReadOutline(Reader& file) {
    // Braces fix the order from left to right, so the points are read before the corners. A
    // triangle takes 6 bytes, three corners of 2.
    Outline outline{file.Points(), std::vector<uint16_t>(file.Count(6) * 3)};
    // Where there are points, a corner past the last one is pulled back to it: with 100 points,
    // 250 becomes 99.
    for (auto& corner : outline.corners)
        corner = static_cast<uint16_t>(std::min<size_t>(file.Next<uint16_t>(), outline.points.size() - 1));
    return outline;
}

Box BoundsOf(const std::vector<Vec2>& points) {
    // The start values lie outside all places the reader can give, so the first point replaces
    // them. Without points the box is inside out and meets nothing on the map.
    float left = 9, low = 9, right = -9, top = -9;
    for (auto p : points) {
        left = std::min(left, p.x), right = std::max(right, p.x);
        low = std::min(low, p.y), top = std::max(top, p.y);
    }
    return {left, low, right - left, top - low};
}

const Outlines& Russia() {
    // Built in the first call and never changed, so the references handed out stay valid.
    static const Outlines all = [] {
        Reader file(Resources::TextFile("VendaroMaps/russia").value_or(""));
        Outlines read{ReadOutline(file), ReadOutline(file), {}, {}};
        // A line takes at least 8 bytes: its kind and the count of its points.
        read.lines.resize(file.Count(8));
        for (auto& line : read.lines) {
            line.kind = file.Next<uint32_t>();
            line.points = file.Points();
            // Worked out once here, so that DrawLines can pass over a whole line without looking
            // at its points.
            line.bounds = BoundsOf(line.points);
        }
        read.country = ReadOutline(file);
        return read;
    }();
    return all;
}

bool Meet(const Box& a, const Box& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}

void Add(VertexList& list, const Outline& outline, const Box& area, Color color) {
    // The corners count from the outline's own first point, but the list already holds others:
    // with 4 vertices there, corner 7 becomes 11.
    const auto first = static_cast<uint32_t>(list.vertices.size());
    const Color8 c = ToColor8(color);
    for (auto p : outline.points) list.Add({{area.x + p.x * area.w, area.y + p.y * area.h}, {}, c});
    for (size_t i = 0; i + 2 < outline.corners.size(); i += 3)
        list.AddTriangle(first + outline.corners[i], first + outline.corners[i + 1],
                         first + outline.corners[i + 2]);
}

// Bends that nobody could see are left out, and so is what lies elsewhere.
void Draw(MapGfx& graphic, const MapLine& line, const Box& seen, float width, Color color, float finest) {
    // Needs at least one point; DrawLines lets through only lines with two or more.
    Vec2 from = line.points.front();
    for (size_t i = 1; i < line.points.size(); i++) {
        const Vec2 to = line.points[i];
        // `from` stays where it is, so short steps add up until they are long enough to see. The
        // last point is never left out, so that lines still end where they should and shores
        // close.
        if (std::abs(to.x - from.x) + std::abs(to.y - from.y) < finest && i + 1 < line.points.size())
            continue;
        if (std::max(from.x, to.x) > seen.x && std::min(from.x, to.x) < seen.Right() &&
            std::max(from.y, to.y) > seen.y && std::min(from.y, to.y) < seen.Top())
            graphic.Line(graphic.At(from), graphic.At(to), width, color, MapGfx::SolidLine, width / 4);
        // Moves on even when the piece was out of view; otherwise the next visible piece would
        // start from a far-off point.
        from = to;
    }
}

}  // namespace

Ref<Land> Land::Create(ObjectArg parent, const LandLook& look) {
    auto land = U::Stretch(U::New("Land", parent))->Add<Land>();
    land->look_ = look;
    return land;
}

// Later shapes cover earlier ones: the sea lies under all, and the lakes come last in the sea's
// colour, so neither the ground nor the country's tint hides them.
void Land::Fill(VertexList& list) {
    const Box area = object().rect.Local();
    list.AddQuad(area, look_.sea);
    Add(list, Russia().land, area, look_.ground);
    if (look_.country.a > 0) Add(list, Russia().country, area, look_.country);
    Add(list, Russia().lakes, area, look_.sea);
}

void Land::DrawLines(MapGfx& graphic, Box seen, float scale, const LandLook& look) {
    // Indexed by LineKind, so the order must be the same as there. A kind beyond the last is drawn
    // as a ShipWay.
    const struct {
        Color color;
        float width;
    } strokes[] = {
        {look.shore, 1.1f}, {look.river, 1.3f}, {look.river, 2.2f}, {look.border, 1.4f}, {look.shipWay, 1}};
    // One and a half screen units as a share of the map: with a scale of 0.4 on a graphic 1000
    // wide, 0.0006.
    const float finest = 1.5f * scale / graphic.object().rect.Width();
    for (auto& line : Russia().lines) {
        const auto& stroke = strokes[std::min<uint32_t>(line.kind, ShipWay)];
        if (line.points.size() < 2 || stroke.color.a == 0 || !Meet(line.bounds, seen)) continue;
        Draw(graphic, line, seen, stroke.width * scale, stroke.color, finest);
    }
}
