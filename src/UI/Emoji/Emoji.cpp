/*
 * Finds a sprite for an emoji code, first on a shared sheet and otherwise by painting it, and
 * remembers the result under the normalised code. The sheet is read once, when Get or Categories
 * first needs it, and both work from that one instance. The categories come from the sheet's
 * index, or from a fixed list when the index yields none.
 */
#include "UI/Emoji/Emoji.h"

#include <algorithm>

#include "Engine/Resources.h"
#include "Engine/Strings.h"

using namespace Engine;

namespace Emoji {

constexpr auto Unnamed = "Эмодзи";

Sheet::Sheet(const std::string& path, const std::string& usual) : texture_(Resources::Picture(path)) {
    ReadSettings(usual);
    const auto index = Resources::TextFile(path + "_index");
    if (!index) return;
    const auto lines = Strings::Split(Strings::Replace(*index, "\r", ""), "\n");
    // Has to come after `usual`: a key given here replaces the default, and one that is absent or
    // no number keeps it.
    ReadSettings(lines[0]);
    for (size_t i = 1; i < lines.size(); i++) ReadPicture(lines[i]);
}

void Sheet::ReadSettings(const std::string& line) {
    for (auto& item : Strings::Split(Strings::Trim(line), ";")) {
        const auto parts = Strings::Split(item, "=");
        if (parts.size() != 2) continue;
        if (auto value = Strings::ToInt(parts[1])) settings_[parts[0]] = static_cast<int>(*value);
    }
}

void Sheet::ReadPicture(const std::string& line) {
    const auto fields = Strings::Split(line, "\t");
    const auto cell = fields.size() < 2 ? std::nullopt : Strings::ToInt(fields[1]);
    if (!cell) return;
    cells_[Norm(fields[0])] = static_cast<int>(*cell);
    const std::string name = fields.size() < 3 ? Unnamed : fields[2];
    // A linear search keeps the categories in the order in which the index first names them. Their
    // codes stay as written, while the keys of cells_ are normalised.
    auto category = std::ranges::find(categories, name, &Category::name);
    if (category == categories.end()) category = categories.insert(categories.end(), {name, {}});
    category->codes.push_back(fields[0]);
}

SpritePtr Sheet::Find(const std::string& norm) const {
    const auto cell = cells_.find(norm);
    if (!texture_ || cell == cells_.end()) return nullptr;
    auto setting = [&](const char* name) {
        const auto known = settings_.find(name);
        return known == settings_.end() ? 0 : known->second;
    };
    const int columns = std::max(1, setting("cols")), pad = setting("pad"), pitch = setting("cell");
    // With the usual settings, cell 20 is in column 2 and row 1, so x = 4 + 2 * 113 = 230 and y =
    // 4 + 113 = 117.
    const float x = static_cast<float>(pad + cell->second % columns * pitch),
                y = static_cast<float>(pad + cell->second / columns * pitch),
                side = static_cast<float>(setting("img"));
    const float kx = static_cast<float>(texture_->Width()) / static_cast<float>(std::max(1, setting("w"))),
                ky = static_cast<float>(texture_->Height()) / static_cast<float>(std::max(1, setting("h")));
    const float height = static_cast<float>(texture_->Height());
    // Cells are counted from the top but the box from the bottom: at full size, y = 117 becomes
    // 2048 - (117 + 105) = 1826. The factors kx and ky allow a texture larger or smaller than the
    // index says.
    return Sprite::Create(texture_, Box{x * kx, height - (y + side) * ky, side * kx, side * ky});
}

static const Sheet& All() {
    static const Sheet sheet("VendaroEmoji/emoji", "cell=113;img=105;pad=4;cols=18;w=2048;h=2048");
    return sheet;
}

std::string Norm(std::string_view code) { return Strings::Replace(code, "\uFE0F", ""); }

SpritePtr Get(std::string_view code) {
    static std::map<std::string, SpritePtr> known;
    auto& sprite = known[Norm(code)];
    // A remembered sprite may have died since, so it is looked up or painted anew in the same
    // entry.
    if (sprite && sprite->Alive()) return sprite;
    sprite = All().Find(Norm(code));
    if (!sprite) sprite = Paint(code).ToSprite();
    return sprite;
}

// Without the sheet there are still those that Paint.cpp can draw.
static std::vector<Category> Painted() {
    std::vector<std::string> codes;
    for (auto& code : Strings::Graphemes(
             "😀😂🤣😊😍😘😎😉😅🙂🤔😮😢😭😡🤑😴🤯👍👎👏❤️💔🔥💯⭐✅❌💰💵🚗🚓🏁🔑🎉🏆🎁⚡👀💀🤡⏳📈"
             "📉"))
        codes.emplace_back(code);
    return {{Unnamed, std::move(codes)}};
}

const std::vector<Category>& Categories() {
    static const auto all = All().categories.empty() ? Painted() : All().categories;
    return all;
}

}  // namespace Emoji
