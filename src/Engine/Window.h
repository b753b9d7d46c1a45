// Window: the only place that speaks to the system's window, touch screen and keys. Engine-internal.
#pragma once
#include "Engine/App.h"

namespace Engine::Window {

// False: it is to be seen (options.screen), and no display shows it. Unseen it draws on demand.
bool Open(const App::Options& options);
bool CanDraw();  // makes an OpenGL ES 3 context current, if there is none yet
void Poll();  // hands what happened to Input::Feed..., App::paused, App::resumed, App::focusChanged and App::Quit
void Present();  // shows what the Renderer drew, and sleeps to keep the target rate
void Close();
void Resize(int width, int height);  // pixels
bool OnScreen();
bool Minimised();
Vec2 PixelSize();

}  // namespace Engine::Window
