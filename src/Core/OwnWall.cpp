// The player's own photo as wallpaper: made fit to show, and kept as a file.
#include "Core/CameraPhoto.h"
#include "Core/Walls.h"
#include "Engine/Files.h"
#include "Engine/Log.h"

using Engine::Pixels;
namespace Files = Engine::Files;
namespace Pictures = Engine::Pictures;

namespace {

constexpr int LongerSide = 1440;
constexpr int Quality = 88;

struct {
    Engine::SpritePtr sprite;
    std::string path;  // where it was looked for
} own;

Engine::SpritePtr Show(const Engine::TexturePtr& texture) {
    return texture ? Engine::Sprite::Create(texture) : nullptr;
}

// Rounds to the nearest pixel but never below 8, so a very thin photo keeps some breadth: 10 at
// scale 0.36 gives 4 and then 8.
int Side(int old, float scale) { return std::max(int(std::nearbyint(scale * float(old))), 8); }

}  // namespace

std::string Art::CustomPath() { return Files::Data() + "/wall_" + WallOwner() + ".jpg"; }

Engine::SpritePtr Art::CustomWallSprite() {
    // The path is remembered even when reading fails, so a missing or broken file is not tried
    // again on each call.
    if (const auto path = CustomPath(); own.path != path) {
        own = {.sprite = nullptr, .path = path};
        auto coded = Files::Read(path);
        if (coded) own.sprite = Show(Engine::Texture::Decode(std::move(*coded), {}));
        // A missing file is normal and stays silent; only one that was read but not decoded is
        // reported.
        if (coded && !own.sprite) Engine::Log::Warning("[Art] the own wallpaper cannot be read");
    }
    return own.sprite;
}

bool Art::KeepCustomWall(std::string_view coded, const std::string& path) {
    auto size = Pictures::SizeOf(coded);
    auto photo = Pictures::DecodeReduced(coded, LongerSide);
    if (!size || !photo) return false;
    for (size_t i = 3; i < photo->rgba.size(); i += 4) photo->rgba[i] = 255;
    // The limit of 1 keeps small photos from being enlarged; 4000 by 3000 gives 0.36 and so 1440
    // by 1080.
    float scale = std::min(float(LongerSide) / float(std::max(size->width, size->height)), 1.0f);
    Pixels wall = Pictures::Scale(*photo, Side(size->width, scale), Side(size->height, scale));
    wall = Upright(std::move(wall), ExifOrientation(coded));

    // Written beside the old file and then renamed: a full disk costs nobody his wallpaper.
    if (!Files::WriteSafely(path, Pictures::EncodeJpeg(wall, Quality))) {
        Engine::Log::Error("[Art] the own wallpaper cannot be written");
        return false;
    }
    return true;
}

// The empty path never equals CustomPath, so the next CustomWallSprite reads again. KeepCustomWall
// leaves `own` alone, so a file replaced under the same path shows only after this.
void Art::ReadCustomWall() { own = {}; }

void Art::ForgetCustomWall() {
    Files::Remove(CustomPath());
    ReadCustomWall();
}
