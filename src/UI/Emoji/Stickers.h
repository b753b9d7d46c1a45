// Stickers: 24 pictures that move, each in its own way. In a talk one is the text "[st:fire]".
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "UI/U.h"

namespace Stickers {

struct Def {
    const char *id, *emoji, *title;
    const char* anim;             // how it moves: see StickerAnim.cpp
    const char* extra = nullptr;  // what it throws
};
const std::vector<Def>& All();

std::string Code(const Def& def);
const Def* Parse(const std::string& text);     // none: it is something else
std::string Preview(const std::string& text);  // a message in one line: "Стикер 🔥", "GIF", or as it is
SpritePtr Sprite(std::string_view emoji);
ObjectRef Make(ObjectArg parent, const Def& def, float size);  // the caller places it

}  // namespace Stickers
