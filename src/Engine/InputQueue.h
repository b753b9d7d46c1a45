// The frame loop's side of Input. Engine-internal.
#pragma once

namespace Engine::Input {

void Dispatch();  // hands out everything that was fed since the last frame
void EndFrame();  // what was pressed in this frame is over

}  // namespace Engine::Input
