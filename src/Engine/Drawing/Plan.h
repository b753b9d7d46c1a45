// Plan: what the renderer knows of each canvas. Engine-internal.
//
// A picture takes three steps, the first two only for canvases on which something changed:
//   1. Walk:  from objects to items, one for each graphic, in painter's order. Fills meshes that are stale.
//   2. Pack:  from items to batches of triangles, when the items are not those that the batches were made of.
//   3. Draw:  the batches, at their places of the moment.
// An item lies in a Space. What often moves or fades as a whole (canvases, groups, the content of a clip) has
// its own, so that its batches stay as they are and only the numbers of the Space change.
#pragma once
#include <cmath>
#include <memory>
#include <vector>

#include "Engine/Canvas.h"
#include "Engine/Drawing/Gpu.h"
#include "Engine/Graphic.h"
#include "Engine/Texture.h"

namespace Engine {

struct CanvasStore;
struct MaskShape;
inline constexpr Box Everywhere{-1e6f, -1e6f, 2e6f, 2e6f};

// What a graphic's Fill and its effects made.
struct Mesh {
    VertexList list;
    TexturePtr texture;
    Box textureBox;
    uint32_t serial = 0;     // another one with every filling
    Box bounds;              // of the vertices
    Box rect;                // the object's rectangle that it was filled for
    bool visible = false;    // some vertex is not transparent
    bool opaque = false;     // as far as the vertices' colours say
    bool lettering = false;  // glyphs: a vertex's depth is the page of the atlas that its uv is meant for
    bool separate = false;   // no triangle lies over another
    bool box = false;        // nothing but one rectangle
    bool beyond = false;     // shows more than its picture, whose edges then go on
    int lettersAge = 0, textureAge = 0;
    uint32_t effects = 0;        // which ones changed it
    std::vector<uint8_t> looks;  // of the picture under each triangle, once asked for
};

struct Space {
    Affine place;  // to pixels of the screen
    float alpha = 1;
    Box clip = Everywhere;  // pixels; the rectangular clips together
    std::shared_ptr<MaskShape> mask;
    Box maskBounds;         // of that mask on the screen
    float natural = 1;      // pixels per unit where nothing is scaled
    Box near = Everywhere;  // in the space itself: what lies outside is too far from the clip to be made yet
    bool operator==(const Space&) const = default;
};

struct Item {
    Mesh* mesh;
    Affine place;     // from the object's own space to that of the Space
    uint32_t serial;  // of the mesh
    uint16_t space;
    uint8_t maskLayer;  // which picture of masks it looks into: 0 = none
    bool seen;          // some of it may be on the screen
    bool cut;           // its clip may run through it
    bool covers;        // hides all that lies under it
    bool SameAs(const Item& other) const {
        return serial == other.serial && space == other.space && maskLayer == other.maskLayer &&
               place == other.place;
    }
};

// Triangles that are drawn in one call.
struct Batch {
    int page = -1;       // of the atlas, or
    TexturePtr texture;  // one of its own; neither = plain colour
    uint8_t maskLayer = 0;
    bool opaque = true;      // as long as its spaces are
    uint16_t spacePage = 0;  // the spaces are sent in pages of Gpu::SpacesAtOnce
    uint32_t firstRange = 0, ranges = 0;
};
struct Range {  // the part of a batch that shows one item
    uint32_t item, firstIndex, indices;
};

// A mask as it lies on the screen. Its picture, the part of the screen that it covers with what shows
// through, is drawn before anything else.
struct MaskShape {
    CanvasStore* canvas = nullptr;     // holds its triangles
    uint32_t number = 0;               // among the masks there
    std::shared_ptr<MaskShape> under;  // the mask that it lies in
    int depth = 1;
    Box bounds;                    // whole pixels of the screen
    Mesh own;                      // of a turned clip, which has no graphic
    float shiftX = 0, shiftY = 0;  // from the screen to its place in the masks' picture
    bool needed = false;           // in the picture that is being drawn
};

struct CanvasStore {
    ~CanvasStore();

    bool stale = true;       // something on it changed since the last walk for drawing
    bool flagsStale = true;  // since the last walk of any kind
    int age = 0;             // that of the renderer at the last refresh
    Space inherited;
    std::vector<Space> spaces;
    std::vector<Item> items;
    struct Nested {
        size_t before;  // number of the item that it is drawn before
        uint16_t space;
        std::shared_ptr<CanvasStore> store;
        Object* top;
    };
    std::vector<Nested> nested;
    struct MaskItem {
        Item item;
        std::shared_ptr<MaskShape> shape;
    };
    std::vector<MaskItem> masks;

    // What the batches were made of
    std::vector<Item> packedItems, packedMasks;
    std::vector<size_t> packedNested;
    std::vector<int> packedZooms;  // of the spaces, in steps

    std::vector<Batch> batches;
    std::vector<Range> ranges;
    std::vector<size_t> batchOfNested;  // each nested canvas is drawn before this batch
    size_t shownBatches = 0;            // those after them are masks
    std::vector<uint32_t> batchOfMask;  // the first one of each; the next mask's first one is its end
    std::vector<Gpu::Vertex> vertices;  // waiting for the graphics card; the vectors never shrink
    std::vector<uint32_t> indices;
    uint32_t vertexCount = 0, indexCount = 0;
    size_t firstSpace = 0;  // among the spaces of the picture
    bool unsent = false, wideIndices = false;
    uint32_t vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
};

struct GraphicAccess {
    static std::shared_ptr<Mesh>& MeshOf(Graphic& g) { return g.mesh_; }
    static bool& Dirty(Graphic& g) { return g.meshDirty_; }
    static bool& Culled(Graphic& g) { return g.culled_; }
    static float& PixelsPerUnit(Graphic& g) { return g.pixelsPerUnit_; }
};
struct CanvasAccess {
    static std::shared_ptr<CanvasStore>& StoreOf(Canvas& c) {
        if (!c.store_) c.store_ = std::make_shared<CanvasStore>();
        return c.store_;
    }
    static std::shared_ptr<MaskShape>& ShapeOf(Mask& m) { return m.shape_; }
    static std::shared_ptr<MaskShape>& ShapeOf(RectClip& c) { return c.shape_; }
};

// --- The steps ---

struct Counts {  // what a Refresh did
    int meshes = 0, batches = 0;
};
struct View {  // the same for all canvases of a frame
    Box screen;
    bool seen;       // the frame will be drawn; else only the culled flags count
    int lettersAge;  // texts with older letters must be filled again
};
// Brings the items up to date, or only the culled flags when nothing will be drawn.
void Walk(CanvasStore& store, Object& top, const Space& inherited, const View& view, Counts& work);
void Pack(CanvasStore& store, Counts& work);  // does nothing when the batches still fit the items
Mesh& FilledMesh(Graphic& graphic, float pixelsPerUnit, float natural, int lettersAge, Counts& work);
void FillWithBox(Mesh& mesh, Box box);

// --- Boxes ---

inline Box Overlap(Box a, Box b) {
    float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.0f, std::min(a.Right(), b.Right()) - x),
            std::max(0.0f, std::min(a.Top(), b.Top()) - y)};
}
inline bool Meet(Box a, Box b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}
inline bool ShowsIn(Box a, Box clip) { return clip.w > 0 && clip.h > 0 && Meet(a, clip); }
inline bool Inside(Box inner, Box outer) {
    return inner.x >= outer.x && inner.y >= outer.y && inner.Right() <= outer.Right() &&
           inner.Top() <= outer.Top();
}
Box BoundsOf(const Affine& place, Box box);  // the smallest upright box around it
inline bool Upright(const Affine& a) { return a.xy == 0 && a.yx == 0; }
inline bool IsUnscaled(const Affine& a, float natural) {  // neither turned
    const float slack = 1e-3f * natural;
    return Upright(a) && std::abs(a.xx - natural) < slack && std::abs(a.yy - natural) < slack;
}

}  // namespace Engine
