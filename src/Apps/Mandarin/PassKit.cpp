/*
 * Supplies the shared pieces of the pass pages: snowy gold panels, self-updating text, level bars,
 * car photos and wordings of time. LiveText and Reset work together for countdowns: the one calls
 * its function again and again, the other measures anew from MandarinApp::Now on each call.
 * CarPhoto returns before its picture is there and fills it in through callbacks.
 */
#include "Apps/Mandarin/PassKit.h"

#include <algorithm>

#include "Apps/Mandarin/MandarinApp.h"
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Game/Lasts.h"
#include "Game/Tables/Data.h"
#include "UI/Cars/CarPhotos.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Lux/LuxGrad.h"
#include "UI/Motion/Snow.h"

using namespace Engine;

namespace PassKit {

void SnowOver(ObjectArg area, int flakes, float brightest) {
    auto snow = U::Stretch(U::New("BpSnow", area))->Add<Snow>();
    snow->look = {.flakes = flakes,
                  .size = {1.5f, 4},
                  .alpha = {0.05f, brightest},
                  .speed = {8, 20},
                  .sway = {5, 14},
                  .swing = {0.3f, 0.7f},
                  .beyond = 8,
                  .glimmer = 0.25f};
}

Ui GoldPanel(const Ui& ui, std::string_view top, std::string_view bottom, float spacing) {
    auto panel =
        Lux::Panel(ui, LuxMetal::Gold, U::Hex(top), U::Hex(bottom), Gold.WithAlpha(0.12f), 18, spacing);
    SnowOver(panel.deco, 22, 0.22f);
    return panel;
}

void Centred(const Ui& ui, const std::string& text, int size, Color color, U::Wt weight) {
    Lux::T(ui.Root, text, size, color, Align::MiddleCenter, weight);
}

// The function is called once for the first text and then repeatedly through ui.Live, after the
// caller has returned, so it must capture by value whatever it needs.
Ref<Text> LiveText(Ui& ui, ObjectArg parent, int size, Color color, Align align, U::Wt weight,
                   std::function<std::string()> text) {
    auto label = Lux::T(parent, text(), size, color, align, weight);
    ui.Live([label, text = std::move(text)] { label->SetText(text()); }, 1);
    return label;
}

// Nothing needed counts as full, which also avoids a division by zero. 30 of 120 gives 0.25, and
// 150 of 120 is held at 1.
float Share(int64_t inside, int64_t need) {
    return need < 1 ? 1 : Clamp01(static_cast<float>(inside) / static_cast<float>(need));
}

void LevelBar(Ui& ui, int64_t inside, int64_t need) {
    auto fill = ui.Bar(Share(inside, need), White, 4, Faint);
    LuxGrad::On(fill->Get<Image>(), true, LuxMetal::Gold.stops, LuxMetal::At);
}

ObjectRef CarPhoto(ObjectArg parent, const NBpRew& reward, bool gold, float radius, float dim) {
    auto rim = Lux::Metal(parent, Metal(gold), radius, "PhRim");
    if (dim < 1) rim->SetColor({dim, dim, dim, 1});
    // Inset by 1 with a radius smaller by 1, so the metal shows as an even rim round the corners
    // too.
    auto frame = U::Img(rim, U::Hex("#0A0B0E"), radius - 1, "Ph");
    U::Stretch(frame, 1, 1, 1, 1);
    frame->object().Add<Mask>();
    auto raw = U::Stretch(U::New("Raw", frame))->Add<TextureImage>();
    raw->object().Add<CoverFit>();
    // Invisible until show has a texture for it, so no blank rectangle stands in the frame
    // meanwhile.
    raw->SetColor(White.WithAlpha(0));
    const auto show = [raw](const TexturePtr& texture) {
        // The photo may come after the cell has been removed; then there is nothing left to fill.
        if (!raw) return;
        raw->SetTexture(texture);
        raw->SetColor(White);
    };
    const auto& car = Data::At(Data::Cars(), reward.m);
    // The second callback puts in a drawn car in the reward's colour instead of a photo and tells
    // CoverFit so before the texture is set. It holds copies, not the table entry.
    CarPhotos::ForCar(car, show, [=, body = car.body, color = reward.c, look = CarPhotos::LookOf(car)] {
        if (raw) raw->object().Get<CoverFit>()->drawing = true;
        show(Art::Car(body, color, look)->texture);
    });
    const auto veil = [&](std::string_view name, Color top, Color bottom, float from, float to) {
        auto light = U::Sprite(frame, Art::Gradient(top, bottom), {}, name, false);
        Lux::Abs(light, 0, from, 1, to, 0, 0, 0, 0);
    };
    veil("Shade", Black.WithAlpha(0), Black.WithAlpha(0.62f), 0, 0.55f);
    veil("Glass", White.WithAlpha(0.07f), White.WithAlpha(0), 0.55f, 1);
    return &rim->object();
}

// Names the winter by the year of its January, in Moscow time. December 2026 and January 2027 both
// give winter 2027 and season I; times before that are held at season 1, and from the eleventh on
// plain digits are used.
std::string SeasonAt(int64_t time) {
    constexpr double moscow = 3 * 3600;
    constexpr int32_t before = 2026;
    constexpr const char* numbers[] = {"I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX", "X"};
    const auto day = Clock::Universal(static_cast<double>(time) + moscow);
    const int32_t year = day.year + (day.month > 1), season = std::max(1, year - before);
    const auto number = season <= std::ssize(numbers) ? numbers[season - 1] : std::to_string(season);
    return "Сезон " + number + " · Зима " + std::to_string(year);
}

// A moment already past gives zero minutes and not a negative span.
std::string Left(int64_t seconds) { return seconds < 1 ? "0 мин" : Fmt::Lasts(seconds, Fmt::Span::Left); }

std::string Reset(const char* what, int64_t at) { return what + Left(at - MandarinApp::Now()); }

}  // namespace PassKit
