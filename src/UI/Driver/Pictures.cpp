/*
 * Finds one of the game's own pictures by kind and key and returns it as an encoded PNG, or an
 * empty string if there is none.
 */
#include "UI/Driver/Pictures.h"

#include "Core/Walls.h"
#include "Engine/App.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "UI/U.h"

using namespace Engine;

namespace {

SpritePtr Named(const std::string& kind, const std::string& key) {
    // A key that isn't a number becomes -1, which the icon and wall kinds refuse; the others use
    // the key as text.
    int32_t number = static_cast<int32_t>(Strings::ToInt(key).value_or(-1));
    // The maker returns nothing, so an unknown key isn't painted anew.
    if (kind == "art") return Art::Cached(key, [] { return SpritePtr(); });
    if (kind == "icon" && number >= 0 && number < IcCount) return Icons::Get(static_cast<Ic>(number));
    if (kind == "wall" && number >= 0) return Art::Wallpaper(number);
    if (kind == "app")
        for (int32_t i = 0; i < AppCount; ++i)
            if (AppName(static_cast<AppId>(i)) == key) return Art::AppIcon(static_cast<AppId>(i));
    return nullptr;
}

}  // namespace

// The picture is shown alone on the screen and read back, so that it looks as players see it.
std::string PaintedPicture(const std::string& kind, const std::string& key) {
    auto sprite = Named(kind, key);
    if (!sprite) return "";
    auto root = Object::Create("Picture");
    root->Add<Canvas>()->MakeRoot(31000, {430, 932});
    U::Stretch(U::Img(root, U::Hex("#3A3D46")));
    U::Stretch(U::Sprite(root, sprite));
    // The temporary root must stay until the pixels are read.
    auto pixels = App::Screenshot();
    root->Destroy();
    return Pictures::EncodePng(pixels);
}
