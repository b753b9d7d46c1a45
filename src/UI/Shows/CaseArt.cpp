/*
 * Builds the visual pieces for the loot case pages out of sprites, gradients and masks, and hands
 * most of them back for the caller to fill or place. Two of them go on working after the call:
 * CarPic receives its texture through callbacks, and Shine moves its bar from a ticker. The rest
 * are finished when they return.
 */
#include "UI/Shows/CaseArt.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Game/Tables/Data.h"
#include "UI/Cars/CarPhotos.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Kit/Ticker.h"
#include "UI/Ui.h"

using namespace Engine;

namespace CaseArt {

Color TierColor(int32_t tier) { return U::Hex(LootCase::TierAt(tier).color); }

Ref<Image> CaseImage(ObjectArg parent, float w, std::string_view name) {
    const auto picture = Art::Shipped("VendaroBrand/case_qel26");
    // Without the shipped picture a plain blue panel takes its place, at the same size.
    auto image =
        picture ? U::Sprite(parent, picture, White, name) : U::Img(parent, U::Hex("#1E4FA3"), 14, name);
    // A width of 202 gives a height of 100.
    U::Place(image, 0.5f, 0.5f, 0, 0, w, w / Aspect);
    return image;
}

ObjectRef CarPic(ObjectArg parent, int32_t model, float w, float h, std::string_view name) {
    auto place = U::Place(U::New(name, parent), 0.5f, 0.5f, 0, 0, w, h);
    // An unknown model yields an empty place of the size asked for, so the layout around it
    // doesn't shift.
    if (!Data::Has(Data::Cars(), model)) return place;
    auto image = U::Stretch(U::New("Photo", place))->Add<TextureImage>();
    // Stays transparent until there is a texture to show.
    image->SetColor(Clear);
    auto fit = image->object().Add<CoverFit>();
    const auto show = [image, fit](const TexturePtr& texture, bool drawing) {
        // The page may have been closed before the picture came.
        if (!image) return;
        fit->drawing = drawing;
        image->SetTexture(texture);
        image->SetColor(White);
    };
    const CarModel& m = Data::Cars()[static_cast<size_t>(model)];
    // `m` is captured by reference in the second callback, so the entry in Data::Cars() must stay
    // where it is until that has run.
    CarPhotos::ForCar(
        m, [show](const TexturePtr& photo) { show(photo, false); },
        [show, &m] { show(Art::Car(m.body, 5, CarPhotos::LookOf(m))->texture, true); });
    return place;
}

// With h at 0 no height is asked of the layout, and the caller sets the size.
static ObjectRef Masked(Ref<Image> panel, float h) {
    panel->object().Add<Mask>();
    if (h > 0) U::LE(panel, h);
    return &panel->object();
}

ObjectRef Rounded(ObjectArg parent, std::string_view name, Color top, Color bottom, float radius, float h) {
    auto panel = U::Sprite(parent, Art::RoundGradient(top, bottom), White, name, false);
    panel->SetMode(Image::Mode::Sliced);
    // The corners scale inversely with the multiplier: a radius of half RoundPx needs a multiplier
    // of 2.
    panel->SetMultiplier(Art::RoundPx / radius);
    return Masked(panel, h);
}

ObjectRef Panel(ObjectArg parent, std::string_view name, Color color, float radius, float h, float border) {
    auto panel = Masked(U::Img(parent, color, radius, name), h);
    Ui::Border(panel, radius, border);
    return panel;
}

ObjectRef Glow(ObjectArg parent, Color color, float ax, float ay, Vec2 place, Vec2 size) {
    return U::Place(U::Sprite(parent, Art::Glow(), color, "Glow", false), ax, ay, place.x, place.y, size.x,
                    size.y);
}

ObjectRef Span(ObjectArg rt, float left, float right, float y, float h) {
    rt->rect.SetAnchors({0, 0.5f}, {1, 0.5f});
    // `right` is an inset, hence the minus. With y = 5 and h = 30 the strip reaches from 10 below
    // the parent's middle to 20 above it.
    rt->rect.SetOffsets({left, y - h / 2}, {-right, y + h / 2});
    return rt.Get();
}

void Shine(ObjectArg parent, const Sweep& sweep) {
    auto bar = U::Place(U::Img(parent, White.WithAlpha(sweep.alpha), 0, "Shine"), 0, 0.5f, -2000, 0,
                        sweep.width, sweep.height);
    // Keeps a layout on the parent from placing the bar among its content.
    U::NoLayout(bar);
    bar->rect.SetPivot({0.5f, 0.5f});
    bar->rect.SetRotation(sweep.tilt);
    U::Isolate(bar);
    bar->Add<Ticker>()->Set(0.033f, [bar, sweep, began = Clock::Now() + static_cast<double>(sweep.delay)] {
        const auto t = static_cast<float>(Clock::Now() - began);
        // A part above 1 means resting out of sight. With every = 4 and takes = 1, t = 4.5 gives
        // 0.5, halfway across, and t = 6 gives 2, at rest. The delay counts as rest too. Neither
        // `every` nor `takes` may be zero, and a crossing that takes longer than `every` is cut
        // short.
        const float part = t < 0 ? 2 : std::fmod(t, sweep.every) / sweep.takes;
        const float x = part > 1 ? -2000 : std::lerp(sweep.from, sweep.to, part);
        // While the bar rests its position stays the same, and nothing is written.
        if (x != bar->rect.Position().x) bar->rect.SetPosition({x, 0});
    });
}

}  // namespace CaseArt
