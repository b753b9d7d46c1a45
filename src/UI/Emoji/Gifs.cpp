/*
 * Reads the catalogue of gifs once, matches them with their text codes and builds the objects that
 * play them. Make puts a GifAnim under a masked view; its updates add up the time and move the
 * texture's window from frame to frame. Defs are passed on as pointers, which stay valid because
 * the static list does not change after loading.
 */
#include "UI/Emoji/Gifs.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Engine/Strings.h"

using namespace Engine;

namespace Gifs {
namespace {

struct Catalog {
    std::vector<Def> items;
    FIELDS(items)
};

std::vector<Def> Load() {
    const auto text = Resources::TextFile("VendaroGif/catalog");
    if (!text) return {};
    auto catalog = Json::Read<Catalog>(*text);
    if (!catalog) Log::Warning("gif catalog: it is no JSON");
    return catalog ? std::move(catalog->items) : std::vector<Def>();
}

}  // namespace

const std::vector<Def>& All() {
    static const std::vector<Def> all = Load();
    return all;
}

std::string Code(const Def& def) { return "[gif:" + def.id + "]"; }

const Def* Parse(const std::string& text) {
    const auto code = Strings::Trim(text);
    if (!code.starts_with("[gif:")) return nullptr;
    for (auto& def : All())
        if (code == Code(def)) return &def;
    return nullptr;
}

Vec2 Fit(const Def& def, float width, float height) {
    const auto w = static_cast<float>(std::max(def.w, 1)), h = static_cast<float>(std::max(def.h, 1));
    // The smaller ratio keeps the proportions: 200 × 100 in 120 × 120 gives k = 0.6 and so 120 ×
    // 60. A small gif is enlarged in the same way.
    const float k = std::min(width / w, height / h);
    return {std::nearbyint(k * w), std::nearbyint(k * h)};
}

ObjectRef Make(ObjectArg parent, const Def& def, float width, float height, float radius) {
    auto view = U::Img(parent, White, radius, "Gif");
    U::Place(view, 0.5f, 0.5f, 0, 0, width, height);
    view->object().Add<Mask>()->SetShowPicture(false);
    auto frames = U::Stretch(U::New("Frames", view));
    frames->Add<TextureImage>()->SetTexture(Resources::Picture("VendaroGif/" + def.id));
    frames->Add<GifAnim>()->def = &def;
    return &view->object();
}

}  // namespace Gifs

void GifAnim::OnStart() { U::Isolate(&object()); }

void GifAnim::OnEnable() {
    // With -1 the next update shows frame 0 at once, even when culled, and counts no time for it.
    frame_ = -1;
    shown_ = 0;
}

void GifAnim::OnUpdate() {
    constexpr float least = 20, usual = 100, stall = 2000;  // milliseconds
    auto picture = object().Get<TextureImage>();
    if (!def || !picture || def->n < 1 || def->cols < 1 || def->rows < 1) return;
    if (frame_ < 0) return frame_ = 0, Show();
    if (picture->Culled()) return;
    shown_ += 1000 * Clock::Delta();
    const auto frame = static_cast<size_t>(frame_);
    const float lasts = frame < def->ms.size() ? std::max(least, static_cast<float>(def->ms[frame])) : usual;
    if (shown_ < lasts) return;
    // The remainder counts for the next frame: 116 ms on a frame of 100 leave 16. Only one frame
    // passes per update, so a backlog above `stall` is dropped instead of being raced through.
    shown_ -= lasts;
    if (shown_ > stall) shown_ = 0;
    frame_ = (frame_ + 1) % def->n;
    Show();
}

void GifAnim::Show() {
    const auto columns = static_cast<float>(def->cols), rows = static_cast<float>(def->rows);
    const auto column = static_cast<float>(frame_ % def->cols), row = static_cast<float>(frame_ / def->cols);
    // The window is measured from the lower left. Frame 5 of 4 columns and 3 rows is in column 1,
    // row 1: x = 0.25, y = 1 - 2 / 3.
    object().Get<TextureImage>()->SetWindow({column / columns, 1 - (row + 1) / rows, 1 / columns, 1 / rows});
}
