/*
 * Turns the batches of a tree of canvases into draw calls. Picture first walks the canvases from
 * the bottom up and notes a Step for each batch with something in view, dropping what a covering
 * item hides. Its Draw then prepares textures, masks, spaces and atlas pages before it draws the
 * steps in that order. BatchDrawer does the sending for the screen and is handed to the masks as
 * well. Steps hold bare pointers into the stores, so these must stay unchanged until the picture
 * is drawn.
 */
#include "Engine/Drawing/Draw.h"

#include <GLES3/gl3.h>

#include <algorithm>

#include "Engine/Drawing/Atlas.h"
#include "Engine/Drawing/TextureStore.h"

namespace Engine {

// --- What the graphics card holds of a canvas ---

CanvasStore::~CanvasStore() {
    // No vertex array means that nothing was ever sent; without a ready card there is nothing to
    // delete from.
    if (!vertexArray || !Gpu::Ready()) return;
    glDeleteVertexArrays(1, &vertexArray);
    glDeleteBuffers(1, &vertexBuffer);
    glDeleteBuffers(1, &indexBuffer);
}

namespace {

void BindGeometry(CanvasStore& store) {
    if (!store.vertexArray) {
        glGenVertexArrays(1, &store.vertexArray);
        glGenBuffers(1, &store.vertexBuffer);
        glGenBuffers(1, &store.indexBuffer);
        // The vertex array remembers the index buffer and the layout, so later pictures need only
        // bind the array itself.
        glBindVertexArray(store.vertexArray);
        glBindBuffer(GL_ARRAY_BUFFER, store.vertexBuffer);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, store.indexBuffer);
        Gpu::SetVertexLayout();
    }
    glBindVertexArray(store.vertexArray);
    // Several batches of one canvas come through here; the first sends the geometry, the others
    // find it there.
    if (!store.unsent) return;
    store.unsent = false;
    // Unlike the index buffer, this binding is not part of the vertex array and must be set again
    // before the data is sent.
    glBindBuffer(GL_ARRAY_BUFFER, store.vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(store.vertexCount * sizeof(Gpu::Vertex)), store.vertices.data(),
                 GL_DYNAMIC_DRAW);
    // 16 bits count up to 65535, so smaller canvases get by with half the index memory. Draw reads
    // this flag for the type and the offset.
    store.wideIndices = store.vertexCount > 65000;
    if (store.wideIndices) {
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(store.indexCount * 4), store.indices.data(),
                     GL_DYNAMIC_DRAW);
    } else {
        // Kept between calls to reuse its memory; glBufferData copies, so the next canvas may
        // overwrite it.
        static std::vector<uint16_t> narrow;
        narrow.assign(store.indices.data(), store.indices.data() + store.indexCount);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(store.indexCount * 2), narrow.data(),
                     GL_DYNAMIC_DRAW);
    }
}

Gpu::Space ForCard(const Space& s) {
    const Affine& p = s.place;
    // With a mask the clip shrinks to the mask's bounds as well, which is why Draw turns on
    // Clipped together with Masked.
    const Box clip = s.mask ? Overlap(s.clip, s.maskBounds) : s.clip;
    Gpu::Space card{};
    card.xx = p.xx, card.yx = p.yx, card.xy = p.xy, card.yy = p.yy;
    card.x = p.x, card.y = p.y, card.alpha = s.alpha;
    card.left = clip.x, card.bottom = clip.y, card.right = clip.Right(), card.top = clip.Top();
    if (s.mask) card.maskX = s.mask->shiftX, card.maskY = s.mask->shiftY;
    return card;
}

}  // namespace

// --- BatchDrawer ---

void BatchDrawer::AddSpaces(CanvasStore& store) {
    stores_.push_back(&store);
    store.firstSpace = spaces_;
    constexpr size_t step = 4;  // 256 bytes: what any card accepts as a beginning
    // Rounds up to whole steps: a canvas with 5 spaces takes up 8, and the next one begins at a
    // multiple of 4.
    spaces_ += (store.spaces.size() + step - 1) / step * step;
}

void BatchDrawer::SendSpaces() {
    // A whole page of SpacesAtOnce is bound at a time, even where a canvas has fewer left; the
    // surplus keeps that range inside the buffer.
    std::vector<Gpu::Space> all(spaces_ + Gpu::SpacesAtOnce);  // the last page must be whole
    for (const CanvasStore* store : stores_)
        std::transform(store->spaces.begin(), store->spaces.end(),
                       all.begin() + std::ptrdiff_t(store->firstSpace), ForCard);
    Gpu::SendSpaces(all);
}

void BatchDrawer::Begin(const Target& target) {
    target_ = target;
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glViewport(0, 0, int(target.size.x), int(target.size.y));
}

void BatchDrawer::Draw(CanvasStore& store, const Batch& batch, Part part) {
    uint32_t features = part.features;
    float bias = 0;
    if (batch.texture) {
        if (!batch.texture->Alive()) return;
        Textures::Bind(*batch.texture);
        bias = batch.texture->Settings().bias;
        features |= Gpu::Textured;
        if (bias != 0 && !(features & Gpu::AlphaOnly)) features |= Gpu::Biased;
    } else if (batch.page >= 0) {
        Gpu::BindTexture(Atlas::TextureOf(batch.page));
        features |= Gpu::Textured;
    }
    // Layers count from 1 here, as 0 stands for no mask; TextureOf counts from 0.
    if (batch.maskLayer) {
        Gpu::BindMask(Masks::TextureOf(batch.maskLayer - 1));
        features |= Gpu::Masked | Gpu::Clipped;
    }
    BindGeometry(store);
    // Spaces are numbered within their page: page 1 of a canvas begins SpacesAtOnce after its
    // firstSpace.
    Gpu::UseSpaces(store.firstSpace + size_t(batch.spacePage) * Gpu::SpacesAtOnce);
    Gpu::UseProgram(features, target_.size, target_.corner, bias);
    const size_t size = store.wideIndices ? 4 : 2;
    // The offset is in bytes: with narrow indices, firstIndex 300 becomes 600.
    glDrawElements(GL_TRIANGLES, int(part.indices), store.wideIndices ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT,
                   reinterpret_cast<const void*>(part.firstIndex * size));
    calls_++;
}

// --- One picture ---

namespace {

class Picture {
  public:
    explicit Picture(Vec2 size) : size_(size) {}

    void Add(CanvasStore& store) {
        drawer_.AddSpaces(store);
        size_t nested = 0;
        // Nested canvases come before the batch whose number they carry. The loop runs one past
        // the last batch for those that lie on top of all of them. batchOfNested must ascend, as
        // `nested` only moves forward.
        for (size_t i = 0; i <= store.shownBatches; i++) {
            for (; nested < store.nested.size() && store.batchOfNested[nested] == i; nested++)
                Add(*store.nested[nested].store);
            if (i < store.shownBatches) AddSeen(store, store.batches[i]);
        }
    }

    // The order matters: the masks in use must be known before Arrange, which sets the shifts that
    // SendSpaces copies. Spaces and atlas pages must be on the card before anything is drawn with
    // them, the masks included. Begin comes after the masks, since they are drawn into textures of
    // their own.
    int Draw(uint32_t framebuffer, Color background) {
        for (const Step& step : steps_)
            if (step.batch->texture) Textures::DrawWaiting(*step.batch->texture);
        GatherMasks();
        Masks::Arrange(masks_, size_);
        drawer_.SendSpaces();
        Atlas::Upload();
        glDisable(GL_DEPTH_TEST);
        glEnable(GL_BLEND);
        // Colours are already multiplied by their alpha, so the source goes in whole.
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        Masks::Draw(masks_, drawer_);
        drawer_.Begin({framebuffer, size_, {}});
        glClearColor(background.r, background.g, background.b, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        for (const Step& step : steps_) {
            if (step.opaque) glDisable(GL_BLEND);
            drawer_.Draw(*step.store, *step.batch, step.part);
            if (step.opaque) glEnable(GL_BLEND);
        }
        // Otherwise an index buffer bound later, elsewhere, would replace the one that the last
        // canvas's vertex array remembers.
        glBindVertexArray(0);
        Textures::PictureDone();
        return drawer_.Calls();
    }

  private:
    struct Step {
        CanvasStore* store;
        const Batch* batch;
        BatchDrawer::Part part;
        bool opaque;
    };

    // From the first to the last item that is on the screen: of a long list, only the rows in view.
    void AddSeen(CanvasStore& store, const Batch& batch) {
        // A mask lets things show through, so a masked batch needs blending even if its own
        // colours are opaque.
        Step step{&store, &batch, {}, batch.opaque && batch.maskLayer == 0};
        // The end of the last seen range; 0 means that none has been seen yet. With ranges of 6
        // indices of which the second and fourth are seen, the step begins at 6 and ends at 24: 18
        // indices in one call, the third range included. Unseen ranges at either end are left out.
        uint32_t end = 0;
        bool between = false;  // an item out of sight is drawn along: its clip keeps it there
        for (uint32_t i = batch.firstRange; i < batch.firstRange + batch.ranges; i++) {
            const Range& range = store.ranges[i];
            const Item& item = store.items[range.item];
            if (range.indices == 0) continue;
            if (!item.seen) {
                between = end > 0;
                continue;
            }
            if (item.covers) {  // nothing below will be seen
                // This also drops the steps of canvases added earlier, as they lie below.
                steps_.clear();
                end = 0;
                between = false;
            }
            if (end == 0) step.part.firstIndex = range.firstIndex;
            if (item.cut || between) step.part.features |= Gpu::Clipped;
            // One seen item that is partly transparent makes the whole step blend.
            step.opaque = step.opaque && store.spaces[item.space].alpha == 1;
            end = range.firstIndex + range.indices;
        }
        if (end == 0) return;
        step.part.indices = end - step.part.firstIndex;
        steps_.push_back(step);
    }

    void GatherMasks() {
        for (const Step& step : steps_) {
            if (!step.batch->maskLayer) continue;
            for (uint32_t i = 0; i < step.batch->ranges; i++) {
                const Item& item = step.store->items[step.store->ranges[step.batch->firstRange + i].item];
                if (item.seen) Need(step.store->spaces[item.space].mask.get());
            }
        }
        // The marks only keep a mask from being listed twice; cleared, they are ready for the next
        // picture.
        for (MaskShape* mask : masks_) mask->needed = false;
    }
    // Lists a mask and those it lies in. It can stop at a marked one, because the masks further
    // out were listed along with it.
    void Need(MaskShape* mask) {
        for (; mask && !mask->needed; mask = mask->under.get()) {
            mask->needed = true;
            masks_.push_back(mask);
        }
    }

    Vec2 size_;
    BatchDrawer drawer_;
    std::vector<Step> steps_;
    std::vector<MaskShape*> masks_;
};

}  // namespace

// The roots are given from the bottom to the top: a later one is drawn over the earlier ones.
int DrawCanvases(const std::vector<std::shared_ptr<CanvasStore>>& roots, uint32_t framebuffer, Vec2 size,
                 Color background) {
    Picture picture(size);
    for (auto& root : roots) picture.Add(*root);
    return picture.Draw(framebuffer, background);
}

}  // namespace Engine
