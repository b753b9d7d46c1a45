/*
 * Queues pointer, wheel, key and text events as they are fed and hands them out in that order when
 * Dispatch runs. Pointer and wheel events go on to PointerAt and WheelAt; keys and characters
 * become held and pressed bits, strokes and calls of the one listener. Strokes and pressed bits
 * last until EndFrame, so they are read between Dispatch and EndFrame, while a held bit stays
 * until its key is released or Reset runs. The state is shared and has no lock, so feeding and
 * dispatching belong on one thread.
 */
#include "Engine/Input.h"

#include <bitset>
#include <map>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/InputQueue.h"
#include "Engine/Log.h"
#include "Engine/Object.h"
#include "Engine/Strings.h"

namespace Engine::Input {
namespace {

struct Fed {
    enum Kind { Pointer, Wheel, KeyChange, Text } kind = Pointer;
    int id = 0;
    Vec2 position;
    bool pressed = false;
    bool moved = false;  // neither put down nor lifted
    float steps = 0;
    Key key = Key::Enter;
    std::string text;
};
std::vector<Fed> queue;
std::map<int, bool> fedPressed;  // whether each pointer was pressed when it was last fed

// The bitsets are indexed by Key directly, so a key's value has to stay below this.
constexpr size_t keyCount = 64;
std::bitset<keyCount> held, pressedNow;
std::vector<Stroke> strokes;
std::function<void(const std::string&)> listener;
Ref<Object> selected;
double lastInput = 0;

void Tell(const std::string& character) {
    if (character.empty() || !listener) return;
    auto listen = listener;  // it may unbind itself
    Log::Guard("typed text", [&] { listen(character); });
}

// The keys that also arrive as characters.
std::string ControlCode(Key key) {
    if (key == Key::Backspace) return "\b";
    if (key == Key::Enter) return "\n";
    if (key == Key::Escape) return "\x1b";
    return "";
}

void Press(Key key) {
    ForgetTap();
    const auto index = static_cast<size_t>(key);
    const bool repeated = held[index];
    held.set(index);
    // The held bit is already set here, so the stroke of Shift itself carries shift = true.
    strokes.push_back({"", key, KeyHeld(Key::Shift), KeyHeld(Key::Control)});
    // What a listener takes as a character is no command: Escape closes the keyboard and not the page behind
    // it, too.
    const std::string code = ControlCode(key);
    if (listener && !code.empty()) return Tell(code);
    if (!repeated) pressedNow.set(index);
}

// Shift and Control may still be held from switching to this window.
bool MeantForUs(const Fed& fed) {
    if (fed.kind == Fed::Pointer) return fed.pressed;
    return fed.kind != Fed::KeyChange || (fed.pressed && fed.key != Key::Shift && fed.key != Key::Control);
}

void HandOut(const Fed& fed) {
    if (MeantForUs(fed)) lastInput = Clock::Now();
    switch (fed.kind) {
        case Fed::Pointer:
            return PointerAt(fed.id, fed.position, fed.pressed);
        case Fed::Wheel:
            return WheelAt(fed.position, fed.steps);
        case Fed::KeyChange:
            if (fed.pressed) return Press(fed.key);
            // The pressed bit stays, so a key that goes down and up within one frame still counts
            // for KeyPressed.
            held.reset(static_cast<size_t>(fed.key));
            return;
        case Fed::Text:
            // The stroke's key keeps its default, Enter, so readers have to look at the text
            // first.
            strokes.push_back({fed.text});
            return Tell(fed.text);
    }
}

}  // namespace

void Dispatch() {
    // The queue is emptied first: what a callback feeds meanwhile waits for the next Dispatch and
    // does not disturb this loop.
    for (auto& fed : std::exchange(queue, {})) HandOut(fed);
    LookAtTap();
}

void EndFrame() {
    pressedNow.reset();
    strokes.clear();
}

void Reset() {
    queue.clear();
    fedPressed.clear();
    held.reset();
    listener = nullptr;
    selected = nullptr;
    EndFrame();
    ResetPointers();
}

const std::vector<Stroke>& Strokes() { return strokes; }

bool KeyHeld(Key key) { return held[static_cast<size_t>(key)]; }
bool KeyPressed(Key key) { return pressedNow[static_cast<size_t>(key)]; }
double LastInput() { return lastInput; }
void ListenForText(std::function<void(const std::string&)> listen) { listener = std::move(listen); }

void Select(Ref<Object> object) { selected = object; }
Ref<Object> Selected() { return selected && selected->Active() ? selected : nullptr; }

// Movements between two frames count as one.
void FeedPointer(int id, Vec2 position, bool pressed) {
    const bool moved = std::exchange(fedPressed[id], pressed) == pressed;
    // Down at A, then moves to B and C leave two events: the down at A and a move to C. The search
    // stops at this pointer's last change, so a move never slips in front of it.
    for (size_t i = queue.size(); moved && i-- > 0;) {
        if (queue[i].kind != Fed::Pointer || queue[i].id != id) continue;
        if (!queue[i].moved) break;
        queue[i].position = position;
        return;
    }
    queue.push_back(
        {.kind = Fed::Pointer, .id = id, .position = position, .pressed = pressed, .moved = moved});
}
void FeedWheel(Vec2 position, float steps) {
    queue.push_back({.kind = Fed::Wheel, .position = position, .steps = steps});
}
void FeedKey(Key key, bool pressed) {
    queue.push_back({.kind = Fed::KeyChange, .pressed = pressed, .key = key});
}
void FeedText(const std::string& text) {
    for (auto& character : Strings::Graphemes(text)) queue.push_back({.kind = Fed::Text, .text = character});
}

}  // namespace Engine::Input
