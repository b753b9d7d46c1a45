// Packing, second half: the vertices as the graphics card wants them.
#include <cmath>
#include <cstring>

#include "Engine/Drawing/Pack.h"

namespace Engine {
namespace {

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
    if (!mesh.texture) return {Atlas::WhiteAt, Atlas::WhiteAt, 0, 0};
    const Box &part = mesh.textureBox, &all = piece.uv;
    return {all.x + part.x * all.w, all.y + part.y * all.h, part.w * all.w, part.h * all.h};
}

// Letters are made for whole pixels: the object's origin moves onto one.
Affine Snapped(Affine place, const Space& space) {
    const Affine full = space.place * place;
    const float k = space.natural;
    const bool unscaled =
        Upright(full) && std::abs(full.xx - k) < 1e-3f * k && std::abs(full.yy - k) < 1e-3f * k;
    if (!unscaled || !Upright(place)) return place;
    place.x += (std::round(full.x) - full.x) / space.place.xx;
    place.y += (std::round(full.y) - full.y) / space.place.yy;
    return place;
}

void WritePiece(CanvasStore& store, const Piece& piece, const Item& item) {
    const Mesh& mesh = *item.mesh;
    const Space& space = store.spaces[item.space];
    const Affine place = mesh.lettering ? Snapped(item.place, space) : item.place;
    const Box uv = UvBox(mesh, piece);
    const auto number = uint16_t(item.space % Gpu::SpacesAtOnce);
    const uint32_t first = store.vertexCount;
    Gpu::Vertex* vertex = &store.vertices[first];
    for (const Vertex& v : mesh.list.vertices) {
        const Vec2 p = place(v.position);
        *vertex++ = {p.x,
                     p.y,
                     uv.x + v.uv.x * uv.w,
                     uv.y + v.uv.y * uv.h,
                     {v.color.r, v.color.g, v.color.b, v.color.a},
                     number,
                     0};
    }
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
}

}  // namespace

void WriteTriangles(CanvasStore& store, const std::vector<Piece>& pieces) {
    store.vertexCount = store.indexCount = 0;
    store.ranges.clear();
    // The pieces of each batch, in their order.
    std::vector<uint32_t> starts(store.batches.size() + 1);
    for (const Piece& piece : pieces) starts[piece.batch + 1]++;
    for (size_t i = 1; i < starts.size(); i++) starts[i] += starts[i - 1];
    std::vector<const Piece*> sorted(pieces.size());
    auto next = starts;
    for (const Piece& piece : pieces) sorted[next[piece.batch]++] = &piece;

    const auto itemOf = [&](const Piece& piece) -> const Item& {
        return piece.batch < store.shownBatches ? store.items[piece.item] : store.masks[piece.item].item;
    };
    size_t vertices = 1, indices = 1;
    for (const Piece& piece : pieces) {
        vertices += itemOf(piece).mesh->list.vertices.size();
        indices += itemOf(piece).mesh->list.indices.size();
    }
    if (store.vertices.size() < vertices) store.vertices.resize(vertices + vertices / 4);
    if (store.indices.size() < indices) store.indices.resize(indices + indices / 4);

    for (size_t i = 0; i < store.batches.size(); i++) {
        Batch& batch = store.batches[i];
        batch.firstRange = uint32_t(store.ranges.size());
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
