// Empty bodies for parts that are being written. Whoever writes the real one deletes the one here.
#include "Engine/Input.h"
#include "Engine/InputQueue.h"
#include "Engine/Renderer.h"
#include "Engine/Window.h"

namespace Engine {

namespace Window {
namespace {
Vec2 pixels{1080, 2400};
}
bool Open(const App::Options& options) {
    Resize(options.width, options.height);
    return true;
}
void Poll() {}
void Present() {}
void Close() {}
void Resize(int width, int height) { pixels = {static_cast<float>(width), static_cast<float>(height)}; }
bool OnScreen() { return false; }
Vec2 PixelSize() { return pixels; }
}  // namespace Window

void Renderer::Start() {}
void Renderer::Stop() {}
void Renderer::Refresh() {}
void Renderer::Draw() {}
Pixels Renderer::Read() { return {}; }
const Renderer::Work& Renderer::LastWork() {
    static const Work none;
    return none;
}
void Renderer::Changed(Graphic&) {}
void Renderer::Reordered(Object&) {}
void Renderer::Moved(Object&) {}
void Renderer::Forget(Graphic&) {}
void Renderer::Forget(Canvas&) {}

void Input::Dispatch() {}
void Input::EndFrame() {}

}  // namespace Engine
