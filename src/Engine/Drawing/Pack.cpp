// Packing, first half: which items can be drawn in one call.
#include "Engine/Drawing/Pack.h"

#include <cmath>

#include "Engine/Drawing/TextureStore.h"

namespace Engine {
namespace {

constexpr float LargeInPixels = 40000;  // an area from which plain pixels are worth a call without a texture
constexpr size_t MostSteps = 16;        // so many batches back an item may find its place

struct OpenBatch {
    Batch batch;
    bool pure = false;  // large areas of plain colour: stays without a texture
    int space = -1;     // of all its items, or
    bool mixed = false;
    Box bounds;  // of all of them
    std::vector<Box> boxes;
};

Box Around(Box a, Box b) {
    const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Top(), b.Top()) - y};
}

// How many pixels of its picture an item puts on one of the screen, along a side.
float PicturePixels(const Mesh& mesh, const Affine& toScreen) {
    const auto area = [](Vec2 a, Vec2 b) { return std::abs(a.x * b.y - a.y * b.x); };
    const Texture& texture = *mesh.texture;
    const float all =
        float(texture.Width()) * float(texture.Height()) * mesh.textureBox.w * mesh.textureBox.h;
    const float zoom = std::abs(toScreen.Determinant());
    const auto& [vertices, indices] = mesh.list;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {  // the first triangle that has any area will do
        const Vertex &a = vertices[indices[i]], &b = vertices[indices[i + 1]], &c = vertices[indices[i + 2]];
        const float shown = area(b.position - a.position, c.position - a.position) * zoom;
        const float held = area(b.uv - a.uv, c.uv - a.uv) * all;
        if (shown > 0 && held > 0) return std::sqrt(held / shown);
    }
    return 1;
}

class Sorter {
  public:
    Sorter(CanvasStore& store, std::vector<Piece>& pieces) : store_(store), pieces_(pieces) {}

    void Run() {
        store_.batchOfNested.clear();
        size_t nested = 0;
        for (size_t i = 0; i <= store_.items.size(); i++) {
            for (; nested < store_.nested.size() && store_.nested[nested].before == i; nested++) {
                Close();
                store_.batchOfNested.push_back(open_.size());
            }
            if (i < store_.items.size()) Add(uint32_t(i), store_.items[i], false);
        }
        store_.shownBatches = open_.size();
        store_.batchOfMask.clear();
        for (size_t i = 0; i < store_.masks.size(); i++) {
            Close();
            store_.batchOfMask.push_back(uint32_t(open_.size()));
            Add(uint32_t(i), store_.masks[i].item, true);
        }
        store_.batchOfMask.push_back(uint32_t(open_.size()));
        store_.batches.clear();
        for (OpenBatch& open : open_) store_.batches.push_back(std::move(open.batch));
    }

  private:
    void Close() { barrier_ = open_.size(); }  // nothing later may join what lies before

    void Add(uint32_t number, const Item& item, bool mask) {
        Mesh& mesh = *item.mesh;
        uv_ = {0, 0, 1, 1};
        if (mesh.list.indices.empty() || (!mesh.visible && !mask)) return;
        Batch wanted{.maskLayer = item.maskLayer,
                     .opaque = mesh.opaque && !mask,
                     .spacePage = uint16_t(item.space / Gpu::SpacesAtOnce)};
        const Box bounds = BoundsOf(item.place, mesh.bounds);
        const Affine full = store_.spaces[item.space].place * item.place;
        const bool large = mesh.bounds.w * mesh.bounds.h * std::abs(full.Determinant()) > LargeInPixels;
        if (mesh.lettering) return AddLetters(number, item, wanted, bounds);
        const bool soft = HasSoftEdge(mesh, full);
        wanted.opaque = wanted.opaque && !soft;
        if (!mesh.texture) return Join(number, item, wanted, Part::All, large, bounds);

        Textures::InAtlas found;
        if (!mesh.beyond)
            found = Textures::Find(*mesh.texture, PicturePixels(mesh, full),
                                   IsUnscaled(full, store_.spaces[item.space].natural));
        wanted.page = found.page;
        if (found.page < 0)
            wanted.texture = mesh.texture;
        else
            uv_ = found.uv;
        if (large && !soft) LookUnder(mesh);
        // The white inside of a large panel is drawn as plain colour.
        if (large && !soft && mesh.separate && HasWhite(mesh)) {
            Batch plain = wanted;
            plain.page = -1;
            plain.texture = nullptr;
            Join(number, item, plain, Part::White, true, bounds);
            wanted.opaque = false;
            return Join(number, item, wanted, Part::Mixed, false, bounds);
        }
        // A small one may still be painted: nobody waits to know.
        wanted.opaque = wanted.opaque && large && Textures::IsOpaque(*mesh.texture);
        Join(number, item, wanted, large && !soft ? Part::Seen : Part::All, false, bounds);
    }

    void AddLetters(uint32_t number, const Item& item, Batch wanted, Box bounds) {
        uint32_t pages = 0;
        for (const Vertex& v : item.mesh->list.vertices) pages |= 1u << int(v.depth);
        wanted.opaque = false;
        for (wanted.page = 0; wanted.page < Atlas::MostPages; wanted.page++)
            if (const uint32_t bit = 1u << wanted.page; pages & bit)
                Join(number, item, wanted, pages == bit ? Part::All : Part::OfPage, false, bounds);
    }

    void Join(uint32_t number, const Item& item, const Batch& wanted, Part part, bool pure, Box bounds) {
        OpenBatch& open = Find(wanted, pure, item.space, bounds);
        if (!open.batch.texture && open.batch.page < 0) open.batch.page = wanted.page;
        open.batch.opaque = open.batch.opaque && wanted.opaque;
        open.mixed = open.mixed || (open.space >= 0 && open.space != item.space);
        open.space = item.space;
        open.bounds = open.boxes.empty() ? bounds : Around(open.bounds, bounds);
        open.boxes.push_back(bounds);
        pieces_.push_back({number, uint32_t(&open - open_.data()), part, wanted.page, uv_});
    }

    // The last batch that can take it, unless something that came later would then lie under it.
    OpenBatch& Find(const Batch& wanted, bool pure, uint16_t space, Box bounds) {
        const size_t last = open_.size(), first = std::max(barrier_, last - std::min(last, MostSteps));
        size_t found = last;
        while (found > first && !Takes(open_[found - 1], wanted, pure)) found--;
        if (found > first) {
            size_t i = last;
            while (i > found && !InTheWay(open_[i - 1], space, bounds)) i--;
            if (i == found) return open_[found - 1];
        }
        open_.push_back({wanted, pure});
        return open_.back();
    }

    static bool Takes(const OpenBatch& open, const Batch& wanted, bool pure) {
        const Batch& b = open.batch;
        if (b.maskLayer != wanted.maskLayer || b.spacePage != wanted.spacePage || open.pure != pure)
            return false;
        if (b.texture || wanted.texture) return b.texture == wanted.texture;
        return b.page == wanted.page || b.page < 0 || wanted.page < 0;  // plain colours fit any page
    }

    // Different spaces may move over each other later.
    static bool InTheWay(const OpenBatch& open, uint16_t space, Box bounds) {
        if (open.mixed || open.space != space) return true;
        if (!Meet(open.bounds, bounds)) return false;
        for (size_t i = open.boxes.size(); i-- > 0;)
            if (Meet(open.boxes[i], bounds)) return true;
        return false;
    }

    static bool HasWhite(const Mesh& mesh) {
        for (size_t i = 0; i < mesh.looks.size(); i++)
            if (LookAt(mesh, i) == Textures::Look::White) return true;
        return false;
    }

    CanvasStore& store_;
    std::vector<Piece>& pieces_;
    std::vector<OpenBatch> open_;
    size_t barrier_ = 0;
    Box uv_;  // of the item at hand
};

// Copies of a picture are chosen by its size on the screen: they hold for about that size. What comes to rest
// unscaled gets its own; so does what begins to turn, for it needs softer edges.
int ZoomStep(const Space& space) {
    constexpr int unscaled = 1000, flat = -1000, turned = 500;
    const float zoom = std::abs(space.place.Determinant()) / (space.natural * space.natural);
    if (zoom == 0) return flat;
    const int step = std::abs(zoom - 1) < 1e-3f ? unscaled : int(std::lround(std::log2(zoom)));
    return Upright(space.place) ? step : step + turned;
}

// Whether the batches still show these items.
bool StillPacked(const CanvasStore& store) {
    if (store.items.size() != store.packedItems.size() || store.masks.size() != store.packedMasks.size() ||
        store.nested.size() != store.packedNested.size() || store.spaces.size() != store.packedZooms.size())
        return false;
    for (size_t i = 0; i < store.items.size(); i++)
        if (!store.items[i].SameAs(store.packedItems[i])) return false;
    for (size_t i = 0; i < store.masks.size(); i++)
        if (!store.masks[i].item.SameAs(store.packedMasks[i])) return false;
    for (size_t i = 0; i < store.nested.size(); i++)
        if (store.nested[i].before != store.packedNested[i]) return false;
    for (size_t i = 0; i < store.spaces.size(); i++)
        if (ZoomStep(store.spaces[i]) != store.packedZooms[i]) return false;
    return true;
}

void RememberPacked(CanvasStore& store) {
    store.packedItems = store.items;
    store.packedMasks.clear();
    for (auto& mask : store.masks) store.packedMasks.push_back(mask.item);
    store.packedNested.clear();
    for (auto& nested : store.nested) store.packedNested.push_back(nested.before);
    store.packedZooms.clear();
    for (auto& space : store.spaces) store.packedZooms.push_back(ZoomStep(space));
}

}  // namespace

void LookUnder(Mesh& mesh) {
    if (!mesh.looks.empty()) return;
    const Box& part = mesh.textureBox;
    const auto& [vertices, indices] = mesh.list;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Vec2 a = vertices[indices[i]].uv, b = vertices[indices[i + 1]].uv,
                   c = vertices[indices[i + 2]].uv;
        const Vec2 min{std::min({a.x, b.x, c.x}), std::min({a.y, b.y, c.y})};
        const Vec2 max{std::max({a.x, b.x, c.x}), std::max({a.y, b.y, c.y})};
        mesh.looks.push_back(
            uint8_t(Textures::LookOf(*mesh.texture, {part.x + min.x * part.w, part.y + min.y * part.h,
                                                     (max.x - min.x) * part.w, (max.y - min.y) * part.h})));
    }
}

void Pack(CanvasStore& store, Counts& work) {
    if (StillPacked(store)) return;
    std::vector<Piece> pieces;
    Sorter(store, pieces).Run();
    WriteTriangles(store, pieces);
    RememberPacked(store);
    work.batches++;
}

}  // namespace Engine
