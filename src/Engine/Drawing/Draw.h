// Drawing: batches to the graphics card. Engine-internal.
#pragma once
#include <memory>
#include <vector>

#include "Engine/Drawing/Plan.h"

namespace Engine {

// One picture of the whole screen. The canvases are refreshed.
int DrawCanvases(const std::vector<std::shared_ptr<CanvasStore>>& roots, uint32_t framebuffer, Vec2 size,
                 Color background);  // the number of calls

}  // namespace Engine
