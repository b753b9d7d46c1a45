#include "Core/Walls.h"

namespace Art {

// The painted patterns are on their way; until then every wallpaper is a plain evening sky.
Engine::SpritePtr Wallpaper(int32_t) { return Gradient(H("#1B2A4A"), H("#070A14")); }
bool IsImageWall(int32_t) { return false; }
void FitWall(Engine::Ref<Engine::Image>, int32_t) {}

}  // namespace Art
