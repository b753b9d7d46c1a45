// Packing, second half: the vertices as the graphics card wants them.
#include <cmath>

#include "Engine/Drawing/Pack.h"

namespace Engine {
namespace {

// A triangle is counted in threes of the index list. For a page, the depth of its first corner
// decides alone, so all three corners must lie on the same page.
bool Belongs(const Mesh& mesh, const Piece& piece, size_t triangle) {
    switch (piece.part) {
        case Part::All:
            return true;
        case Part::Seen:
            return LookAt(mesh, triangle) != Textures::Look::Clear;
        case Part::White:
            return LookAt(mesh, triangle) == Textures::Look::White;
        case Part::Mixed:
            return LookAt(mesh, triangle) == Textures::Look::Mixed;
        case Part::OfPage:
            return int(mesh.list.vertices[mesh.list.indices[triangle * 3]].depth) == piece.page;
    }
    return true;
}

// From the texture coordinates of the graphic's own picture to those of the batch's texture.
Box UvBox(const Mesh& mesh, const Piece& piece) {
    if (mesh.lettering) return piece.uv;
    // Without a texture the box has no size: every vertex lands on the same white point and keeps
    // just its own colour.
    if (!mesh.texture) return {Atlas::WhiteAt, Atlas::WhiteAt, 0, 0};
    const Box &part = mesh.textureBox, &all = piece.uv;
    // A part {0.5, 0, 0.5, 1} of a picture that lies at {0.25, 0.25, 0.5, 0.5} becomes {0.5, 0.25,
    // 0.25, 0.5}.
    return {all.x + part.x * all.w, all.y + part.y * all.h, part.w * all.w, part.h * all.h};
}

// Letters are made for whole pixels: the object's origin moves onto one.
Affine Snapped(Affine place, const Space& space) {
    const Affine full = space.place * place;
    if (!IsUnscaled(full, space.natural) || !Upright(place)) return place;
    // The error is measured on the screen but corrected before space.place is applied, hence the
    // division: at a scale of 2, an origin at 10.25 needs -0.25 / 2 = -0.125.
    place.x += (std::round(full.x) - full.x) / space.place.xx;
    place.y += (std::round(full.y) - full.y) / space.place.yy;
    return place;
}

// Lines thinner than a few pixels keep their thickness wherever they lie.
void SnapThin(Gpu::Vertex* box, const Space& space) {
    constexpr float thick = 6;
    const auto snap = [](float& a, float& b, float scale, float shift) {
        const float from = a * scale + shift, width = (b - a) * scale;
        // Leaving at a width of 0 also keeps a scale of 0 out of the divisions below.
        if (std::abs(width) >= thick || width == 0) return;
        const float start = std::round(from),
                    whole = std::copysign(std::max(1.0f, std::round(std::abs(width))), width);
        a = (start - shift) / scale;
        b = (start + whole - shift) / scale;
    };
    snap(box[0].x, box[2].x, space.place.xx, space.place.x);
    snap(box[0].y, box[2].y, space.place.yy, space.place.y);
    // The corners go round the box, so 1 and 3 each share one coordinate with 0 and the other with
    // 2. This holds for upright boxes, which the caller checks through space.place.
    box[1].x = box[0].x, box[3].x = box[2].x;
    box[1].y = box[2].y, box[3].y = box[0].y;
}

// The four corners move half a pixel inwards; four more around them lie half a pixel outside.
void WriteSoftBox(CanvasStore& store, uint32_t first, const Space& space) {
    // Expects the box's four corners as the last vertices written, so that the four new ones
    // follow them directly. The mesh's own triangles use the inner corners and shrink with them.
    Gpu::Vertex* inner = &store.vertices[first];
    Gpu::Vertex* outer = inner + 4;
    const Vec2 across{inner[3].x - inner[0].x, inner[3].y - inner[0].y},
        up{inner[1].x - inner[0].x, inner[1].y - inner[0].y};
    const float wide = std::hypot(across.x, across.y), high = std::hypot(up.x, up.y);
    const float area = std::abs(across.x * up.y - across.y * up.x);
    // Half a pixel in the units of the vertices: 0.25 at a scale of 2.
    const float half = 0.5f / std::sqrt(std::abs(space.place.Determinant()));
    // Along each side by as much as moves the other two half a pixel apart, but never beyond the middle.
    const float alongAcross = area > 0 ? std::min(half * high / area, 0.5f) : 0;
    // The two sides along `across` lie area / wide apart. For a box of 10 by 4 at scale 1 this
    // gives 0.5 * 10 / 40 = 0.125 of `up`, which is half a pixel.
    const float alongUp = area > 0 ? std::min(half * wide / area, 0.5f) : 0;
    constexpr float signs[4][2] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    for (int i = 0; i < 4; i++) {
        const float x = signs[i][0] * alongAcross, y = signs[i][1] * alongUp;
        const Vec2 out = across * x + up * y;
        // Copied before the inner corner moves: both start from the true edge and share colour and
        // texture coordinates.
        outer[i] = inner[i];
        outer[i].cover = 0;
        outer[i].x += out.x, outer[i].y += out.y;
        inner[i].x -= out.x, inner[i].y -= out.y;
    }
    store.vertexCount += 4;
    uint32_t* index = &store.indices[store.indexCount];
    // Two triangles for each side of the rim; the remainder closes the ring from corner 3 to
    // corner 0.
    for (uint32_t i = 0; i < 4; i++) {
        const uint32_t a = first + i, b = first + (i + 1) % 4;
        for (uint32_t corner : {a, a + 4, b + 4, b + 4, b, a}) *index++ = corner;
    }
    store.indexCount += 24;
}

void WritePiece(CanvasStore& store, const Piece& piece, const Item& item) {
    const Mesh& mesh = *item.mesh;
    const Space& space = store.spaces[item.space];
    const Affine place = mesh.lettering ? Snapped(item.place, space) : item.place;
    const Box uv = UvBox(mesh, piece);
    // Spaces that lie SpacesAtOnce apart get the same number, so a vertex alone cannot tell them
    // apart.
    const auto number = uint16_t(item.space % Gpu::SpacesAtOnce);
    const uint32_t first = store.vertexCount;
    Gpu::Vertex* vertex = &store.vertices[first];
    for (const Vertex& v : mesh.list.vertices) {
        const Vec2 p = place(v.position);
        const Color8 c = v.color;
        *vertex++ = {p.x, p.y, uv.x + v.uv.x * uv.w, uv.y + v.uv.y * uv.h, {c.r, c.g, c.b, c.a}, number};
    }
    // The whole mesh's vertices are written even when the piece takes few triangles, so its
    // indices stay valid by adding `first`. The count must be right before WriteSoftBox adds its
    // four.
    store.vertexCount += uint32_t(mesh.list.vertices.size());

    const auto& from = mesh.list.indices;
    uint32_t* index = &store.indices[store.indexCount];
    if (piece.part == Part::All)
        for (uint32_t i : from) *index++ = first + i;
    else
        for (size_t i = 0; i + 2 < from.size(); i += 3)
            if (Belongs(mesh, piece, i / 3))
                for (size_t k = i; k < i + 3; k++) *index++ = first + from[k];
    store.indexCount = uint32_t(index - store.indices.data());

    if (!mesh.box) return;
    const Affine full = space.place * item.place;
    if (HasSoftEdge(mesh, full))
        WriteSoftBox(store, first, space);
    else if (!mesh.texture && Upright(space.place))
        SnapThin(&store.vertices[first], space);
}

}  // namespace

void WriteTriangles(CanvasStore& store, const std::vector<Piece>& pieces) {
    store.vertexCount = store.indexCount = 0;
    store.ranges.clear();
    // The pieces of each batch, in their order.
    std::vector<uint32_t> starts(store.batches.size() + 1);
    // Counted one place further on, so that after the sums batch b has the places starts[b] up to
    // starts[b + 1]: 2, 0 and 3 pieces give 0, 2, 2, 5.
    for (const Piece& piece : pieces) starts[piece.batch + 1]++;
    for (size_t i = 1; i < starts.size(); i++) starts[i] += starts[i - 1];
    std::vector<const Piece*> sorted(pieces.size());
    // `next` moves on while the pieces are placed; `starts` is still needed for the ranges below.
    auto next = starts;
    for (const Piece& piece : pieces) sorted[next[piece.batch]++] = &piece;

    const auto itemOf = [&](const Piece& piece) -> const Item& {
        // Batches from shownBatches on draw masks, and their pieces count in store.masks instead
        // of store.items.
        return piece.batch < store.shownBatches ? store.items[piece.item] : store.masks[piece.item].item;
    };
    size_t vertices = 0, indices = 0;
    for (const Piece& piece : pieces) {
        const Mesh& mesh = *itemOf(piece).mesh;
        // An upper bound, since a piece may leave out triangles. WritePiece writes through plain
        // pointers, so the lists must have their full size before it starts.
        vertices += mesh.list.vertices.size() + (mesh.box ? 4 : 0);  // the rim of a soft edge
        indices += mesh.list.indices.size() + (mesh.box ? 24 : 0);
    }
    const auto makeRoom = [](auto& list, size_t wanted) {
        // One element more than wanted must exist, so that the address of the next free place is
        // valid even when nothing is written. Wanting 100 makes 126.
        if (list.size() > wanted) return;
        list.clear();  // all is written anew: nothing old is copied
        list.resize(wanted + wanted / 4 + 1);
    };
    makeRoom(store.vertices, vertices);
    makeRoom(store.indices, indices);

    for (size_t i = 0; i < store.batches.size(); i++) {
        Batch& batch = store.batches[i];
        batch.firstRange = uint32_t(store.ranges.size());
        // A piece that wrote no triangle still gets its range, with a count of 0, so this number
        // stays true.
        batch.ranges = starts[i + 1] - starts[i];
        for (size_t k = starts[i]; k < starts[i + 1]; k++) {
            const uint32_t first = store.indexCount;
            WritePiece(store, *sorted[k], itemOf(*sorted[k]));
            store.ranges.push_back({sorted[k]->item, first, store.indexCount - first});
        }
    }
    store.unsent = true;
}

}  // namespace Engine
