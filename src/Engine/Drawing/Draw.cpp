#include "Engine/Drawing/Draw.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>

#include "Engine/Drawing/Atlas.h"
#include "Engine/Drawing/TextureStore.h"

namespace Engine {

CanvasStore::~CanvasStore() {
    if (!vertexArray || !Gpu::Ready()) return;
    glDeleteVertexArrays(1, &vertexArray);
    glDeleteBuffers(1, &vertexBuffer);
    glDeleteBuffers(1, &indexBuffer);
}

namespace {

void SendGeometry(CanvasStore& store) {
    if (!store.vertexArray) {
        glGenVertexArrays(1, &store.vertexArray);
        glGenBuffers(1, &store.vertexBuffer);
        glGenBuffers(1, &store.indexBuffer);
        glBindVertexArray(store.vertexArray);
        glBindBuffer(GL_ARRAY_BUFFER, store.vertexBuffer);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, store.indexBuffer);
        Gpu::SetVertexLayout();
    }
    glBindVertexArray(store.vertexArray);
    if (!store.unsent) return;
    store.unsent = false;
    glBindBuffer(GL_ARRAY_BUFFER, store.vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(store.vertexCount * sizeof(Gpu::Vertex)), store.vertices.data(),
                 GL_DYNAMIC_DRAW);
    store.wideIndices = store.vertexCount > 65000;
    if (store.wideIndices) {
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(store.indexCount * 4), store.indices.data(),
                     GL_DYNAMIC_DRAW);
    } else {
        static std::vector<uint16_t> narrow;
        narrow.assign(store.indices.data(), store.indices.data() + store.indexCount);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(store.indexCount * 2), narrow.data(),
                     GL_DYNAMIC_DRAW);
    }
}

// --- The pictures of the masks ---
//
// Each mask gets a place in a texture, as large as the part of the screen that it can cover. A mask inside
// another is multiplied by it; as a texture cannot be read while it is drawn into, even and odd depths have
// one each.

class MaskPictures {
  public:
    // Finds places for all of them and makes the textures large enough.
    void Arrange(std::vector<MaskShape*>& shapes, Vec2 screen) {
        std::sort(shapes.begin(), shapes.end(),
                  [](const MaskShape* a, const MaskShape* b) { return a->bounds.h > b->bounds.h; });
        const int width = int(screen.x);
        for (int layer : {0, 1}) {
            int x = 0, y = 0, rowHeight = 0;
            for (MaskShape* shape : shapes) {
                if (shape->depth % 2 != layer) continue;
                const int w = int(shape->bounds.w), h = int(shape->bounds.h);
                if (x + w > width) x = 0, y += rowHeight, rowHeight = 0;
                shape->shiftX = float(x) - shape->bounds.x;
                shape->shiftY = float(y) - shape->bounds.y;
                x += w;
                rowHeight = std::max(rowHeight, h);
            }
            Grow(pictures_[layer], width, y + rowHeight);
        }
    }

    uint32_t Texture(int layer) const { return pictures_[layer].texture; }
    uint32_t Target(int layer) const { return pictures_[layer].framebuffer; }
    Vec2 Size(int layer) const { return {float(pictures_[layer].width), float(pictures_[layer].height)}; }

  private:
    struct Picture {
        uint32_t texture = 0, framebuffer = 0;
        int width = 0, height = 0;
    };

    static void Grow(Picture& picture, int width, int height) {
        if (height == 0 || (width <= picture.width && height <= picture.height)) return;
        picture.width = std::max(width, picture.width);
        picture.height = std::max((height + 255) / 256 * 256, picture.height);
        if (picture.texture) glDeleteTextures(1, &picture.texture);
        glGenTextures(1, &picture.texture);
        glBindTexture(GL_TEXTURE_2D, picture.texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_R8, picture.width, picture.height);
        for (auto setting : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, setting, GL_NEAREST);
        if (!picture.framebuffer) glGenFramebuffers(1, &picture.framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, picture.framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.texture, 0);
    }

    Picture pictures_[2];
};

MaskPictures maskPictures;

// --- One picture ---

class Drawer {
  public:
    Drawer(Vec2 size) : size_(size) {}

    int Run(const std::vector<std::shared_ptr<CanvasStore>>& roots, uint32_t framebuffer, Color background) {
        for (auto& root : roots) Gather(*root);
        maskPictures.Arrange(masks_, size_);
        SendSpaces();
        Atlas::Upload();
        glDisable(GL_DEPTH_TEST);
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        DrawMasks();
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glViewport(0, 0, int(size_.x), int(size_.y));
        glClearColor(background.r, background.g, background.b, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        for (auto& root : roots) DrawCanvas(*root);
        glBindVertexArray(0);
        return calls_;
    }

  private:
    // --- Preparation ---

    void Gather(CanvasStore& store) {
        for (auto& mask : store.masks)
            if (mask.shape->bounds.w > 0 && mask.shape->bounds.h > 0) masks_.push_back(mask.shape.get());
        firstSpaces_.push_back({&store, spaceCount_});
        spaceCount_ += store.spaces.size();
        spaceCount_ = (spaceCount_ + 3) / 4 * 4;  // 256 bytes: what any card accepts as a beginning
        for (auto& nested : store.nested) Gather(*nested.store);
    }

    void SendSpaces() {
        std::vector<Gpu::Space> all(spaceCount_ + Gpu::SpacesAtOnce);
        for (auto [store, first] : firstSpaces_)
            for (size_t i = 0; i < store->spaces.size(); i++) all[first + i] = ForCard(store->spaces[i]);
        static uint32_t buffer = 0;
        if (!buffer) glGenBuffers(1, &buffer);
        glBindBuffer(GL_UNIFORM_BUFFER, buffer);
        glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(all.size() * sizeof all[0]), all.data(), GL_STREAM_DRAW);
        spaceBuffer_ = buffer;
    }

    static Gpu::Space ForCard(const Space& s) {
        const Box clip = s.mask ? Overlap(s.clip, s.maskBounds) : s.clip;
        const Affine& p = s.place;
        return {p.xx,
                p.yx,
                p.xy,
                p.yy,
                p.x,
                p.y,
                s.alpha,
                0,
                clip.x,
                clip.y,
                clip.Right(),
                clip.Top(),
                s.mask ? s.mask->shiftX : 0,
                s.mask ? s.mask->shiftY : 0,
                0,
                0};
    }

    void UseSpaces(const CanvasStore& store, uint16_t page) {
        const auto entry = std::find_if(firstSpaces_.begin(), firstSpaces_.end(),
                                        [&](const auto& e) { return e.first == &store; });
        const size_t first = entry->second + size_t(page) * Gpu::SpacesAtOnce;
        glBindBufferRange(GL_UNIFORM_BUFFER, 0, spaceBuffer_, GLintptr(first * sizeof(Gpu::Space)),
                          Gpu::SpacesAtOnce * sizeof(Gpu::Space));
    }

    // --- Drawing ---

    void DrawMasks() {
        std::stable_sort(masks_.begin(), masks_.end(),
                         [](const MaskShape* a, const MaskShape* b) { return a->depth < b->depth; });
        glEnable(GL_SCISSOR_TEST);
        for (const MaskShape* shape : masks_) {
            const int layer = shape->depth % 2;
            const Box& b = shape->bounds;
            target_ = maskPictures.Size(layer);
            corner_ = {-shape->shiftX, -shape->shiftY};
            glBindFramebuffer(GL_FRAMEBUFFER, maskPictures.Target(layer));
            glViewport(0, 0, int(target_.x), int(target_.y));
            glScissor(int(b.x + shape->shiftX), int(b.y + shape->shiftY), int(b.w), int(b.h));
            glClearColor(0, 0, 0, 0);
            glClear(GL_COLOR_BUFFER_BIT);
            SendGeometry(*shape->canvas);
            for (uint32_t i = 0; i < shape->batches; i++) {
                const Batch& batch = shape->canvas->batches[shape->firstBatch + i];
                const auto& ranges = shape->canvas->ranges;
                DrawBatch(*shape->canvas, batch, Gpu::AlphaOnly | Gpu::Clipped,
                          ranges[batch.firstRange].firstIndex, ranges[batch.firstRange].indices);
            }
        }
        glDisable(GL_SCISSOR_TEST);
        target_ = size_;
        corner_ = {};
    }

    void DrawCanvas(CanvasStore& store) {
        SendGeometry(store);
        size_t nested = 0;
        for (size_t i = 0; i <= store.shownBatches; i++) {
            for (; nested < store.nested.size() && store.batchOfNested[nested] == i; nested++) {
                DrawCanvas(*store.nested[nested].store);
                SendGeometry(store);
            }
            if (i < store.shownBatches) DrawSeen(store, store.batches[i]);
        }
    }

    // From the first to the last item that is on the screen: of a long list, only the rows in view.
    void DrawSeen(const CanvasStore& store, const Batch& batch) {
        uint32_t first = UINT32_MAX, end = 0, features = 0;
        bool opaque = batch.opaque && batch.maskLayer == 0;
        for (uint32_t i = batch.firstRange; i < batch.firstRange + batch.ranges; i++) {
            const Range& range = store.ranges[i];
            const Item& item = store.items[range.item];
            if (!item.seen) continue;
            if (item.cut) features |= Gpu::Clipped;
            opaque = opaque && store.spaces[item.space].alpha == 1;
            first = std::min(first, range.firstIndex);
            end = range.firstIndex + range.indices;
        }
        if (first >= end) return;
        if (opaque) glDisable(GL_BLEND);
        DrawBatch(store, batch, features, first, end - first);
        if (opaque) glEnable(GL_BLEND);
    }

    void DrawBatch(const CanvasStore& store, const Batch& batch, uint32_t features, uint32_t first,
                   uint32_t count) {
        if (count == 0) return;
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
        if (batch.maskLayer) {
            Gpu::BindMask(maskPictures.Texture(batch.maskLayer - 1));
            features |= Gpu::Masked | Gpu::Clipped;
        }
        UseSpaces(store, batch.spacePage);
        Gpu::UseProgram(features, target_, corner_, bias);
        const size_t size = store.wideIndices ? 4 : 2;
        glDrawElements(GL_TRIANGLES, int(count), store.wideIndices ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT,
                       reinterpret_cast<const void*>(first * size));
        calls_++;
    }

    Vec2 size_, target_{}, corner_{};
    std::vector<MaskShape*> masks_;
    std::vector<std::pair<const CanvasStore*, size_t>> firstSpaces_;
    size_t spaceCount_ = 0;
    uint32_t spaceBuffer_ = 0;
    int calls_ = 0;
};

}  // namespace

int DrawCanvases(const std::vector<std::shared_ptr<CanvasStore>>& roots, uint32_t framebuffer, Vec2 size,
                 Color background) {
    return Drawer(size).Run(roots, framebuffer, background);
}

}  // namespace Engine
