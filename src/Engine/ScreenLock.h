// ScreenLock: what the desktop tells of a locked screen. SDL's windows are X11's, and on Wayland those keep the focus
// beneath it. Engine-internal.
#pragma once

namespace Engine::ScreenLock {

bool Holds();  // asked in every frame; false where no desktop tells of it

}  // namespace Engine::ScreenLock
