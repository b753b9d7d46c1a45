// Empty bodies for parts that are being written. Whoever writes the real one deletes the one here.
#include "Engine/Input.h"
#include "Engine/InputQueue.h"

namespace Engine {

void Input::FeedPointer(int, Vec2, bool) {}
void Input::FeedWheel(Vec2, float) {}
void Input::FeedKey(Key, bool) {}
void Input::FeedText(const std::string&) {}
void Input::Dispatch() {}
void Input::EndFrame() {}

}  // namespace Engine
