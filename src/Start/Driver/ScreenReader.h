// ScreenReader: what a person reads off the screen. Scripts and tests find everything by it.
//
// A text counts when it can be read now or scrolled to. No-break spaces count as spaces; tags are left out.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Object.h"

namespace ScreenReader {

struct Item {
    Engine::Ref<Engine::Object> object;
    int depth = 0;
    std::string text;  // "" for what shows none
};
std::vector<Item> Look();  // all visible objects, back to front

bool Passing(const Engine::Object& object);  // part of a short message that goes away by itself

// The topmost one that shows exactly this text, else one that contains it; null when there is none.
Engine::Ref<Engine::Object> FindText(std::string_view text);
Engine::Ref<Engine::Object> FindName(std::string_view name);

// What a person taps who reads this text: the text, or the button that it names, as below an icon.
Engine::Ref<Engine::Object> TargetOf(Engine::Object& text);

// Scrolls whatever holds the object until its middle lies in view. False: it cannot be brought there.
bool BringIntoView(Engine::Object& object);
Engine::Vec2 PixelOf(Engine::Object& object);  // its middle, origin at the lower left

std::string Tree();  // a line an object: name, place from the top left in units, text

}  // namespace ScreenReader
