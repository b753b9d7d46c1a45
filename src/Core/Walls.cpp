/*
 * Finds a sprite for a wallpaper index and fits an image to it. Choose tries the photo, the
 * shipped pictures and then a painted wall, so a missing picture leads on to the next choice.
 */
#include "Core/Walls.h"

#include "Engine/Object.h"

using Engine::SpritePtr;

namespace {

SpritePtr ImageWall() { return Art::Shipped("VendaroBrand/home_wall"); }
SpritePtr WavesWall() { return Art::Shipped("VendaroBrand/wall_waves"); }

SpritePtr Choose(int32_t variant, const char* key, int32_t w) {
    SpritePtr picture = variant == Art::CustomWall ? Art::CustomWallSprite() : nullptr;
    // A missing photo goes straight on to the brand picture; the waves are not tried for it.
    if (!picture && variant >= Art::WavesIdx && variant != Art::CustomWall) picture = WavesWall();
    if (!picture && (variant == 0 || variant >= Art::WavesIdx)) picture = ImageWall();
    if (picture) return picture;
    // Variant 5 is row 4. Negative ones, and those whose pictures are missing, get row 0.
    int32_t row = variant >= Art::WavesIdx ? 0 : std::max(variant, 1) - 1;
    // The key begins differently for full size and thumbnail, so that neither is served for the
    // other.
    return Art::Cached(key + std::to_string(row), [&] { return Art::WallPicture(row, w).ToSprite(); });
}

}  // namespace

SpritePtr Art::Wallpaper(int32_t variant) { return Choose(variant, "wall", 360); }
SpritePtr Art::WallThumb(int32_t variant) { return Choose(variant, "wallT", 96); }

bool Art::IsImageWall(int32_t variant) {
    if (variant == 0) return ImageWall() != nullptr;
    if (variant == WavesIdx) return WavesWall() != nullptr;
    return variant == CustomWall && HasCustomWall();
}

// A picture covers its place in its own proportions; a painted one may be stretched.
void Art::FitWall(Engine::Ref<Engine::Image> image, int32_t variant) {
    if (!image) return;
    Engine::Object& object = image->object();
    auto fitter = object.Get<Engine::AspectFitter>();
    if (IsImageWall(variant)) {
        if (!fitter) fitter = object.Add<Engine::AspectFitter>();
        Engine::Box box = Wallpaper(variant)->box;
        fitter->SetCover(true);
        fitter->SetAspect(box.w / std::max(box.h, 1.0f));
        fitter->SetEnabled(true);
    } else if (fitter) {
        // The fitter may have changed the rectangle, so anchors and offsets are set back to fill
        // the parent.
        fitter->SetEnabled(false);
        object.rect.SetAnchors({0, 0}, {1, 1});
        object.rect.SetOffsets({0, 0}, {0, 0});
    }
}
