// Emoji: pictures of single emoji, for what is no text: stickers, their particles, tabs, the card of a gift.
// Texts need none of this: the engine draws the emoji in them.
//
//     U::Sprite(box, Emoji::Get("🎁"));
//
// They stand on a sheet (assets/VendaroEmoji). What that lacks is painted in code, so there always is a
// picture.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Painter.h"

namespace Emoji {

std::string Norm(std::string_view code);  // "❤️" and "❤" are the same
Engine::SpritePtr Get(std::string_view code);

// What the chat offers, in its order
struct Category {
    std::string name;
    std::vector<std::string> codes;
};
const std::vector<Category>& Categories();

Painter Paint(std::string_view code);  // 96 × 96; what has no drawing of its own is a smiling face

// Pictures on one texture. Its index tells in the first line how they stand ("cell=113;img=105;pad=4;cols=18;
// w=2048;h=2048", in pixels of a sheet of that size); each further one is a code, a tab and its cell, counted
// from the upper left, and perhaps a tab and the category. What the first line leaves out is as in `usual`.
class Sheet {
  public:
    Sheet(const std::string& path,
          const std::string& usual);                        // "VendaroEmoji/emoji", its index with "_index"
    Engine::SpritePtr Find(const std::string& norm) const;  // none when it is not there
    std::vector<Category> categories;

  private:
    void ReadSettings(const std::string& line);
    void ReadPicture(const std::string& line);
    std::map<std::string, int, std::less<>> settings_, cells_;
    Engine::TexturePtr texture_;
};

}  // namespace Emoji
