// Drawing: batches to the graphics card. Engine-internal.
#pragma once
#include <memory>
#include <vector>

#include "Engine/Drawing/Plan.h"

namespace Engine {

// One picture of the whole screen. The canvases are refreshed.
int DrawCanvases(const std::vector<std::shared_ptr<CanvasStore>>& roots, uint32_t framebuffer, Vec2 size,
                 Color background);  // the number of calls

// What is drawn into: a picture that begins at `corner` of the screen.
struct Target {
    uint32_t framebuffer = 0;
    Vec2 size, corner;
};

// Sends batches and counts the calls.
class BatchDrawer {
  public:
    // Gives the spaces of a canvas their place among those of the picture; all are sent together.
    void AddSpaces(CanvasStore& store);
    void SendSpaces();

    void Begin(const Target& target);
    struct Part {
        uint32_t firstIndex, indices, features;
    };
    void Draw(CanvasStore& store, const Batch& batch, Part part);
    int Calls() const { return calls_; }

  private:
    std::vector<CanvasStore*> stores_;
    size_t spaces_ = 0;
    Target target_;
    int calls_ = 0;
};

// The pictures of the masks.
//
// Each mask gets a place in a texture, as large as the part of the screen that it can cover. A mask inside
// another is multiplied by it; as a texture cannot be read while it is drawn into, even and odd depths have
// one each.
namespace Masks {
void Arrange(std::vector<MaskShape*>& shapes, Vec2 screen);             // before the spaces are sent
void Draw(const std::vector<MaskShape*>& shapes, BatchDrawer& drawer);  // unless nothing changed
uint32_t TextureOf(int layer);
}  // namespace Masks

}  // namespace Engine
