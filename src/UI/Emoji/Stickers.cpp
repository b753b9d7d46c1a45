/*
 * Turns a sticker's text code into a moving picture. Parse compares a message with the code of
 * each row in one fixed table, Preview uses it to put a message in one line, and Make builds a
 * view for a row: a square, the picture in it and a StickerAnim that moves it. Sprite keeps the
 * pictures it has found by normalised emoji and falls back to the common emoji when the sticker
 * sheet has none.
 */
#include "UI/Emoji/Stickers.h"

#include "Engine/Strings.h"
#include "UI/Emoji/Emoji.h"
#include "UI/Emoji/Gifs.h"
#include "UI/Emoji/StickerAnim.h"

using namespace Engine;

namespace Stickers {

// The id is part of the message text, so changing one turns messages with the old code into plain
// text for Parse.
const std::vector<Def>& All() {
    static const std::vector<Def> all{
        {"catjam", "🐱", "Котик вайбует", "jam"},
        {"dance", "🕺", "Танцую", "dance"},
        {"lol", "😂", "Ору", "lol"},
        {"love", "😍", "Влюблён", "beat", "❤"},
        {"heart", "❤", "Сердце", "beat"},
        {"fire", "🔥", "Огонь", "flame"},
        {"rich", "🤑", "При деньгах", "bounce", "💵"},
        {"cool", "😎", "Красавчик", "nod"},
        {"cry", "😭", "Плачу", "wobble"},
        {"angry", "😡", "Бешусь", "rage"},
        {"shock", "😱", "Шок", "shock"},
        {"party", "🥳", "Праздник", "party", "🎉"},
        {"race", "🏎", "Погнали", "race"},
        {"rocket", "🚀", "В космос", "rocket"},
        {"clown", "🤡", "Клоун", "spin"},
        {"dead", "💀", "Умер", "wobble"},
        {"like", "👍", "Лайк", "pump"},
        {"sleep", "😴", "Сплю", "float", "💤"},
        {"think", "🤔", "Думаю", "think"},
        {"ghost", "👻", "Бу!", "float"},
        {"monkey", "🙈", "Не смотрю", "peek"},
        {"dog", "🐶", "Пёсик", "jam"},
        {"money", "💸", "Деньги летят", "fly"},
        {"beer", "🍻", "За сделку", "cheers"},
    };
    return all;
}

std::string Code(const Def& def) { return "[st:" + std::string(def.id) + "]"; }

// The code must be the whole message: " [st:fire] " gives the fire row, while "[st:fire] hi" and
// an unknown id give null.
const Def* Parse(const std::string& text) {
    const auto code = Strings::Trim(text);
    if (!code.starts_with("[st:")) return nullptr;
    for (auto& def : All())
        if (code == Code(def)) return &def;
    return nullptr;
}

std::string Preview(const std::string& text) {
    if (auto def = Parse(text)) return "Стикер " + std::string(def->emoji);
    return Gifs::Parse(text) ? "GIF" : text;
}

SpritePtr Sprite(std::string_view emoji) {
    static const Emoji::Sheet sheet("VendaroEmoji/stickers", "cell=256;img=240;pad=8;cols=4;w=1024;h=2048");
    static std::map<std::string, SpritePtr> known;
    auto& sprite = known[Emoji::Norm(emoji)];
    // A kept sprite can die while the map still holds it, so it is looked up again then.
    if (!sprite || !sprite->Alive()) sprite = sheet.Find(Emoji::Norm(emoji));
    return sprite ? sprite : Emoji::Get(emoji);
}

ObjectRef Make(ObjectArg parent, const Def& def, float size) {
    auto view = U::New("Sticker", parent);
    view->rect.SetSizeDelta({size, size});
    auto picture = U::Sprite(view, Sprite(def.emoji), {}, "Img");
    // At size 100 the picture is 86 square and stands 4 above the lower edge.
    U::Place(picture, 0.5f, 0, 0, 0.04f * size, 0.86f * size, 0.86f * size);
    view->Add<StickerAnim>()->Init(def, picture, size);
    return view;
}

}  // namespace Stickers
