/*
 * Paints one small white atlas of shapes and icons, then turns requests to draw into tinted quads
 * that show cells of it. Fill lends its vertex list to the caller's function through list_, so the
 * drawing operations work only while that function runs. Dots, discs and icons end in Sprite,
 * strokes in Piece, and both stop adding once the vertex limit is passed. For paths, Strip cuts
 * the way into pieces and asks Bend which neighbours can share an edge; Path may then cover the
 * sharp corners with dots.
 */
#include "UI/Map/MapGfx.h"

#include <cmath>
#include <iterator>

using namespace Engine;

namespace {

// The texture: 8 × 4 cells. The first row holds the shapes, the others the icons that vehicles carry.
constexpr int32_t CellSize = 64, Columns = 8, Rows = 4, Width = CellSize * Columns, Height = CellSize * Rows;
constexpr float DotRadius = 27;
constexpr float Inset = 4;  // of what is shown, so that neighbours never shine through
constexpr size_t MostVertices = 64000;
constexpr Ic VehicleIcons[] = {Ic::Bus,    Ic::Truck,     Ic::Taxi, Ic::Car,   Ic::Cargo,  Ic::Key,
                               Ic::Route,  Ic::Pin,       Ic::Home, Ic::Star,  Ic::Flag,   Ic::Building,
                               Ic::Shield, Ic::Wrench,    Ic::Cash, Ic::Users, Ic::Garage, Ic::Plane,
                               Ic::Globe,  Ic::Briefcase, Ic::Fire, Ic::Bolt,  Ic::Trophy, Ic::Gavel};
// FirstIcon is 8, so the shapes fill the first row and the 24 icons the other three. One more icon
// needs another row, or its cell would lie outside the texture.
static_assert(std::size(VehicleIcons) + MapGfx::FirstIcon == Columns * Rows);

void PaintShapes(Painter& p) {
    auto middle = [](int32_t cell) { return static_cast<float>(cell * CellSize + CellSize / 2); };
    p.SoftBlob(middle(MapGfx::Glow), 32, 28, White);
    p.Circle(middle(MapGfx::Dot), 32, DotRadius, White, 1.4f);
    p.Ring(middle(MapGfx::Ring), 32, 24.5f, 6, White);
    // A signed distance, negative inside: a band 44 high around the middle of the cell. The cell
    // of SolidLine begins at 3 * 64 = 192, so the fixed 200 to 248 must change if the enum or
    // CellSize does.
    p.Fill([](float, float y) { return std::abs(y - 32) - 22; }, White, 200, 2, 248, 62, 10);
    // The alpha falls from 1 on the middle line to about 0.01 at 26 units from it, so a soft
    // stroke ends without a visible border.
    auto fading = [](float, float y) {
        return White.WithAlpha(std::exp(-4.5f * Painter::Sq((y - 32) / 26)));
    };
    // The constant -9 counts the whole rectangle as inside; the shape comes from the alpha alone.
    p.Fill([](float, float) { return -9.0f; }, fading, 264, 4, 312, 60);
    p.Poly({{338, 14}, {372, 32}, {338, 50}}, White, 3);
    p.Ring(middle(MapGfx::Halo), 32, 26, 2.6f, White);
    p.Box(middle(MapGfx::Square), 32, 26, 26, 7, White);
}

Pixels PaintAtlas() {
    Painter p(Width, Height);
    // Clear white rather than clear black: where a shape's edge is blended with the ground, only
    // the alpha changes and the tint stays pure.
    p.Clear(White.WithAlpha(0));
    PaintShapes(p);
    for (int32_t i = 0; i < static_cast<int32_t>(std::size(VehicleIcons)); i++) {
        const int32_t cell = MapGfx::FirstIcon + i;
        const auto left = static_cast<float>(cell % Columns * CellSize),
                   low = static_cast<float>(cell / Columns * CellSize);
        Icons::Draw(p, VehicleIcons[i], left + 6, low + 6, 52.0f / 96, White, 9);
    }
    return p.ToPixels();
}

const TexturePtr& Atlas() {
    // Made at the first call and then shared by all graphics of this class.
    static const TexturePtr atlas = Texture::Create(Width, Height, PaintAtlas, Painter::TextureOptions(true));
    return atlas;
}

// The part of the texture that a cell shows, as shares of the whole. Cell 9 lies in column 1 of
// row 1: x is (64 + 4) / 512, y is (64 + 4) / 256, and 56 of its 64 units are shown each way.
Box WindowOf(int32_t cell) {
    return {(static_cast<float>(cell % Columns * CellSize) + Inset) / Width,
            (static_cast<float>(cell / Columns * CellSize) + Inset) / Height, (CellSize - 2 * Inset) / Width,
            (CellSize - 2 * Inset) / Height};
}

}  // namespace

Ref<MapGfx> MapGfx::Create(ObjectArg parent, std::string_view name, Draw draw) {
    Atlas();  // painted while the page is built
    auto graphic = U::Stretch(U::New(name, parent))->Add<MapGfx>();
    graphic->draw_ = std::move(draw);
    return graphic;
}

TexturePtr MapGfx::GetTexture() const { return Atlas(); }

void MapGfx::Fill(VertexList& list) {
    list_ = &list;
    // A coast has thousands of pieces. Unused room costs nothing, copying a growing list does.
    list.vertices.reserve(MostVertices + 4);
    // Six indices for each four vertices. The spare quad is needed because the limit is tested
    // with > before adding: a list of exactly 64000 vertices still takes four more.
    list.indices.reserve((MostVertices + 4) / 4 * 6);
    draw_(*this);
    list_ = nullptr;
}

// The result depends on the present size of the graphic, so stored points must be worked out again
// after a resize.
Vec2 MapGfx::At(Vec2 place) const {
    const Box area = object().rect.Local();
    return {area.x + place.x * area.w, area.y + place.y * area.h};
}

void MapGfx::Sprite(int32_t shape, Vec2 centre, float size, Color color) {
    if (list_->vertices.size() > MostVertices) return;
    list_->AddQuad({centre.x - size / 2, centre.y - size / 2, size, size}, color, WindowOf(shape));
}

void MapGfx::Disc(Vec2 centre, float radius, Color color) {
    // Sprite's size covers the 56 units shown, while the dot in them has a radius of 27. A radius
    // of 13.5 therefore asks for a size of 28.
    Sprite(Dot, centre, radius * (CellSize - 2 * Inset) / DotRadius, color);
}

void MapGfx::Icon(Ic icon, Vec2 centre, float size, Color color) {
    auto found = std::find(std::begin(VehicleIcons), std::end(VehicleIcons), icon);
    // An icon without a cell is drawn as a car, so Car has to stay in the table.
    if (found == std::end(VehicleIcons))
        found = std::find(std::begin(VehicleIcons), std::end(VehicleIcons), Ic::Car);
    Sprite(FirstIcon + static_cast<int32_t>(found - std::begin(VehicleIcons)), centre, size, color);
}

void MapGfx::Line(Vec2 a, Vec2 b, float width, Color color, Shape profile, float extension) {
    Piece(a, b, {}, {}, width, color, profile, extension);
}

void MapGfx::Piece(Vec2 a, Vec2 b, MaybeVec from, MaybeVec to, float width, Color color, Shape profile,
                   float extension) {
    const float length = std::hypot(b.x - a.x, b.y - a.y);
    // Also keeps the division by length below away from zero.
    if (length < 0.01f || list_->vertices.size() > MostVertices) return;
    const Vec2 along = (b - a) * (1 / length), across = Vec2{-along.y, along.x} * (width / 2);
    // Only a free end is extended. A shared edge must stay where it is, or the neighbour would no
    // longer meet it.
    if (!from) a = a - along * extension;
    if (!to) b = b + along * extension;
    const Vec2 first = from.value_or(across), last = to.value_or(across);
    const Box cell = WindowOf(profile);  // its middle line runs across the stroke
    // The stroke takes a single column of the texture, since the profile changes only across it;
    // length does not stretch anything.
    const float u = cell.x + cell.w / 2;
    const Color8 c = ToColor8(color);
    list_->AddQuad({{a - first, {u, cell.y}, c},
                    {a + first, {u, cell.Top()}, c},
                    {b + last, {u, cell.Top()}, c},
                    {b - last, {u, cell.y}, c}});
}

// Pieces that meet in a gentle bend share an edge: they neither gape nor overlap, which would show as beads
// where the colour shines through.
MapGfx::MaybeVec MapGfx::Bend(const std::vector<Vec2>& points, size_t i, float width) {
    // 0.5 is the cosine of 60 degrees: gentler turns share an edge, sharper ones get none.
    constexpr float sharp = 0.5f;  // cosine of the turn
    if (i == 0 || i + 1 >= points.size()) return {};
    const Vec2 in = points[i] - points[i - 1], out = points[i + 1] - points[i];
    const float lengths = std::hypot(in.x, in.y) * std::hypot(out.x, out.y);
    // A leg without length gives 0, which counts as sharp, so the divisions further down never
    // meet it.
    const float turn = lengths > 0 ? (in.x * out.x + in.y * out.y) / lengths : 0;
    if (turn < sharp) return {};
    const Vec2 both = in * (1 / std::hypot(in.x, in.y)) + out * (1 / std::hypot(out.x, out.y));
    const float half = std::hypot(both.x, both.y) / 2;  // cosine of half the turn
    // The shared edge lies along the bisector and grows with the turn, so that the stroke keeps
    // its width. Straight on, half is 1 and a width of 10 gives 5; at 60 degrees half is 0.866 and
    // gives 5.77.
    return Vec2{-both.y, both.x} * (width / (4 * half * half));
}

void MapGfx::Strip(const std::vector<Vec2>& points, float width, Color color, Shape profile,
                   float extension) {
    MaybeVec from;
    for (size_t i = 1; i < points.size(); i++) {
        const auto to = Bend(points, i, width);
        Piece(points[i - 1], points[i], from, to, width, color, profile, extension);
        // The end of one piece is the start of the next, with the very same vector, so their
        // corners coincide.
        from = to;
    }
}

// Sharp corners are rounded. What shines through would show that twice, so there they stay as they are.
void MapGfx::Path(const std::vector<Vec2>& points, float width, Color color, Joints joints) {
    const bool round = joints == Round && color.a > 0.85f;
    // With dots on the corners the pieces end exactly at the points; otherwise each free end
    // reaches a quarter of the width further, to narrow the gap at a sharp corner.
    Strip(points, width, color, SolidLine, round ? 0 : width / 4);
    if (!round) return;
    for (size_t i = 1; i + 1 < points.size(); i++)
        if (!Bend(points, i, width)) Sprite(Dot, points[i], width, color);
}

void MapGfx::SoftPath(const std::vector<Vec2>& points, float width, Color color) {
    Strip(points, width, color, SoftLine, width / 4);
}
