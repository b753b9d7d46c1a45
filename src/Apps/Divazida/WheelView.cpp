/*
 * Draws the wheel and the two cards beside it, both for the page and for WheelShow. A Side is a
 * plain description of a stake or a prize: MoneySide, CarSide and TargetSide fill it, and SideCard
 * draws it. MakeWheel returns the parts that the show moves or recolours later, while Card puts
 * the same pieces together, standing still, for the page. Nearly all measures inside the wheel are
 * shares of its size, so both places can use their own.
 */
#include "Apps/Divazida/WheelView.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Chance/Wheel.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Showroom.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Lux.h"

using namespace Engine;

namespace WheelView {
namespace {

constexpr Color CardLow = U::Hex("#0F0A07"), CardTop = U::Hex("#23170F");

// A ring whose colour warms along the turn, from the top clockwise
SpritePtr WarmRing() {
    return Art::Painted("warmring", 256, 256, [](Painter& canvas) {
        // The band reaches 13 to each side of radius 112, from 99 to 125, and so fits into the
        // image's half width of 128.
        auto ring = [](float x, float y) { return std::abs(Painter::SdCircle(x, y, 128, 128, 112)) - 13; };
        auto warm = [](float x, float y) {
            // With x as the first argument the angle starts on the vertical axis instead of the
            // horizontal one. The left half comes out negative, and adding 1 makes it continue
            // after the right: straight left is -0.25 and becomes 0.75, halfway between orange and
            // pink.
            float turn = std::atan2(x - 128, y - 128) / (2 * std::numbers::pi_v<float>);
            if (turn < 0) turn += 1;
            return turn < 0.5f ? Lerp(U::Hex("#FFE14D"), U::Hex("#FF8A1F"), 2 * turn)
                               : Lerp(U::Hex("#FF8A1F"), U::Hex("#FF2D6F"), 2 * turn - 1);
        };
        canvas.Fill(ring, warm, 0, 0, 256, 256);
    });
}

ObjectRef Centred(ObjectArg what, float size) { return U::Place(what, 0.5f, 0.5f, 0, 0, size, size); }

// Sixty marks, 6 degrees apart, every fifth one large. Sine for x and cosine for y put the first
// at the top and go on clockwise; the negative rotation keeps each pointing outwards. Number 15
// sits at the right, turned by -90.
void Ticks(ObjectArg wheel, float size) {
    constexpr int Count = 60;
    for (int i = 0; i < Count; i++) {
        const bool large = i % 5 == 0;
        const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / Count,
                    radius = 0.535f * size;
        auto tick = U::Img(wheel, White.WithAlpha(large ? 0.4f : 0.14f), 1, "Tick");
        U::Place(tick, 0.5f, 0.5f, radius * std::sin(angle), radius * std::cos(angle), 2, large ? 9 : 5);
        tick->object().rect.SetRotation(-360.0f / Count * static_cast<float>(i));
    }
}

// Fills the ring by the share `chance`, so 0.25 covers 90 degrees. WheelShow picks the needle's
// stop by the same rule, so the two must change together.
Ref<Image> Arc(ObjectArg wheel, SpritePtr ring, Color color, float size, float chance,
               std::string_view name) {
    auto arc = U::Sprite(wheel, std::move(ring), color, name, false);
    Centred(arc, size);
    arc->SetMode(Image::Mode::FilledRing);
    arc->SetAmount(Clamp01(chance));
    return arc;
}

void Chip(ObjectArg hero, const std::string& text, Color back, Color ink, bool below) {
    auto chip = U::Img(hero, back, 9, below ? "Tag" : "Label");
    auto label = U::TxtW(chip, text, below ? 9 : 10, ink, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(label);
    // The width follows the text, so the label must exist before the chip can be placed. `below`
    // picks the lower right corner, otherwise it is the upper left.
    const float width = std::ceil(label->PreferredWidth()) + (below ? 12.0f : 14.0f);
    below ? U::Place(chip, 1, 0, -6, 6, width, 18) : U::Place(chip, 0, 1, 6, -6, width, 20);
}

void Hero(ObjectArg hero, const Side& side, float height) {
    // A negative model means money: a coin in the side's colour takes the place of the car's
    // photo.
    if (side.model < 0) {
        Centred(U::Sprite(hero, Art::Glow(), side.accent.WithAlpha(0.55f), "Halo", false), 1.4f * height);
        auto coin = U::Img(hero, side.accent, 0.3f * height, "Coin");
        Centred(coin, 0.6f * height);
        Centred(U::Sprite(coin, Icons::Get(Ic::Cash), U::Hex("#1A0C02")), 0.32f * height);
    } else {
        auto holder = U::Stretch(U::New("Photo", hero));
        U::VL(holder, 0);
        Ui(holder, Theme::Default()).Photo(side.model, side.color, height, 14);
    }
    Chip(hero, side.label, Black.WithAlpha(0.6f), side.accent, false);
    // The comparison relies on the exact word from TagOf. If it changes there, the dark ink on the
    // light gold is lost here.
    if (!side.tag.empty())
        Chip(hero, side.tag, side.accent, side.tag == "РЕДКАЯ" ? U::Hex("#3B2A00") : White, true);
}

}  // namespace

// Rarity goes before class: a car with `excl` 2 or more is red whatever its class, and `cls`
// matters only for ordinary cars.
Color TierColor(int32_t index) {
    const auto& model = Data::At(Data::Cars(), index);
    if (model.excl >= 2) return U::Hex("#FF375F");
    if (model.excl == 1) return U::Hex("#FFD66B");
    return model.cls >= 3 ? U::Hex("#FF6A3D") : model.cls == 2 ? U::Hex("#F59E0B") : U::Hex("#FFB547");
}
// The limits 0.45 and 0.15 occur again in the text of Card; a chance of 0.2 is gold here and
// medium there.
Color ChanceColor(float chance) { return chance >= 0.45f ? Green : chance >= 0.15f ? Gold : Red; }

// Ordinary cars get an empty tag, for which Hero draws no chip.
std::string TagOf(int32_t model) {
    const int32_t excl = Data::At(Data::Cars(), model).excl;
    return excl >= 3 ? "ЛИМИТИРОВАННАЯ" : excl == 2 ? "ЭКСКЛЮЗИВ" : excl == 1 ? "РЕДКАЯ" : "";
}

// Sets neither model nor tag; they keep the defaults of Side.
Side MoneySide(const std::string& label, int64_t amount, bool prize) {
    return {.label = label,
            .name = prize ? "на счёт" : "со счёта",
            .value = Fmt::Rub(amount),
            .accent = prize ? Green : U::Hex("#FF8A4C")};
}
// Tag and accent come from the model, so for several cars the caller's choice of model decides the
// look, while name and value may stand for all of them.
Side CarSide(const std::string& label, int32_t model, int32_t color, int64_t value, const std::string& name) {
    return {.label = label,
            .name = name,
            .value = Fmt::Rub(value),
            .tag = TagOf(model),
            .model = model,
            .color = color,
            .accent = TierColor(model)};
}
Side TargetSide(int32_t model, int32_t color) {
    const auto& name = Data::At(Data::Cars(), model).name;
    return CarSide("ЦЕЛЬ", model, color, Game::TargetValue(model),
                   name + ", " + std::to_string(Game::NewestYear(model)));
}

Wheel MakeWheel(ObjectArg parent, float size, float chance) {
    Wheel wheel;
    wheel.root = U::New("Wheel", parent);
    Centred(U::Sprite(wheel.root, Art::Glow(), Green.WithAlpha(0.26f), "Glow", false), 1.6f * size);
    auto disc = U::Img(wheel.root, U::Hex("#0E0E10"), 0.44f * size, "Disc");
    Centred(disc, 0.88f * size);
    Centred(U::Sprite(disc, Art::Glow(), Violet.WithAlpha(0.22f), "Inner", false), 0.8f * size);
    Ticks(wheel.root, size);
    Centred(U::Sprite(wheel.root, Art::RingThick(), White.WithAlpha(0.07f), "Back", false), size);
    // White as the tint leaves the ring's own gradient visible. That is why WheelShow blends from
    // white and back to it.
    wheel.sector = Arc(wheel.root, WarmRing(), White, size, chance, "Sector");
    Arc(wheel.root, Art::RingThick(), White.WithAlpha(0.22f), 0.93f * size, chance, "SectorShine");
    wheel.hub = Centred(U::New("Hub", wheel.root), 0.62f * size);
    // As large as the wheel and centred on it, with the tip away from the middle: rotating this
    // one object carries the tip around the ring.
    wheel.pointer = Centred(U::New("Pointer", wheel.root), size);
    auto glow = U::Sprite(wheel.pointer, Art::Glow(), White.WithAlpha(0.85f), "TipGlow", false);
    U::Place(glow, 0.5f, 0.5f, 0, 0.44f * size, 0.2f * size, 0.2f * size);
    auto tip = U::Img(wheel.pointer, White, 1.5f, "Tip");
    // At 0.44 of the size the tip runs along the middle of the ring, whose radius is 112 of 256.
    // For a wheel of 200 that is 88 from the centre.
    U::Place(tip, 0.5f, 0.5f, 0, 0.44f * size, 0.055f * size, 0.055f * size);
    // Makes the small square a diamond.
    tip->object().rect.SetRotation(45);
    return wheel;
}

// The offsets grow with the text size, so number and caption keep their distance: at 40 they sit
// 8.8 above and 20 below the middle.
void HubChance(ObjectArg hub, float chance, int size) {
    const auto large = static_cast<float>(size);
    U::Place(U::TxtW(hub, Fmt::Share(chance, 2), size, White, Align::MiddleCenter, U::Wt::Bold), 0.5f, 0.5f,
             0, 0.22f * large, 200, 1.3f * large);
    U::Place(U::TxtW(hub, "ШАНС", 11, White.WithAlpha(0.55f), Align::MiddleCenter, U::Wt::Bold), 0.5f, 0.5f,
             0, -0.5f * large, 100, 14);
}

// The caller places the card. Its upper 56% show the car or the coin, and name and value are fixed
// to the bottom, so `h` must leave room for both.
ObjectRef SideCard(ObjectArg parent, const Side& side, float w, float h) {
    auto card = U::New("Side", parent);
    // Lets the show fade the card as a whole through Put.
    card->Add<Group>();
    U::Place(U::Sprite(card, Art::Glow(), side.accent.WithAlpha(0.32f), "Glow", false), 0.5f, 0.5f, 0, 0,
             1.6f * w, 1.35f * h);
    U::Stretch(U::Img(card, side.accent.WithAlpha(0.7f), 21, "Outline"), -1.5f, -1.5f, -1.5f, -1.5f);
    auto back = Lux::Grad(card, CardTop, CardLow, 20, "Bg");
    U::Stretch(back);
    back->object().Add<Mask>();
    auto hero = U::Img(back, Lerp(side.accent, CardLow, 0.72f), 14, "HeroBg");
    U::TopStrip(hero, 8, 0.56f * h, 8, 8);
    Hero(hero, side, 0.56f * h);
    // A long name is cut with an ellipsis, but the value below shrinks to size 11 at the least,
    // since a shortened sum would mislead.
    auto name = Ellipsis::Line(back, Strings::Literal(side.name), 13, White.WithAlpha(0.85f), U::Wt::SemiBold,
                               Align::MiddleCenter);
    U::BottomStrip(name, 36, 18, 12, 12);
    auto value = U::TxtW(back, side.value, 17, side.accent, Align::MiddleCenter, U::Wt::Bold);
    value->SetBestFit(11, 17);
    U::BottomStrip(value, 12, 22, 10, 10);
    return card;
}

// The outline is a larger disc beneath, 1.5 wider on each side, so its corner radius grows by the
// same amount.
ObjectRef ArrowBadge(ObjectArg parent, float size) {
    auto badge = U::New("Arrow", parent);
    U::Stretch(U::Img(badge, White.WithAlpha(0.18f), size / 2 + 1.5f, "O"), -1.5f, -1.5f, -1.5f, -1.5f);
    U::Stretch(U::Img(badge, CardLow, size / 2, "Disc"));
    U::Place(U::Sprite(badge, Icons::Get(Ic::ChevronR), White), 0.5f, 0.5f, 1, 0, 0.42f * size, 0.42f * size);
    return badge;
}

// The wheel hangs from the top of the area and the cards stand at its bottom: 18 + 200 and 6 + 190
// leave 16 of the 430 between them. A larger wheel or card needs a higher area.
void Card(Ui& ui, float chance, const Side& stake, const Side& prize) {
    Ui card = ui.In(ui.Card(14, 8));
    auto area = U::New("Versus", card.Root);
    U::LE(area, 430);
    const auto wheel = MakeWheel(area, 200, chance);
    U::Place(wheel.root, 0.5f, 1, 0, -18, 200, 200);
    HubChance(wheel.hub, chance, 34);
    U::Place(SideCard(area, stake, 158, 190), 0.5f, 0, -86, 6, 158, 190);
    U::Place(SideCard(area, prize, 158, 190), 0.5f, 0, 86, 6, 158, 190);
    // The cards' centres are at 6 + 95 = 101, and so is the badge's, at 84 + 17. It covers the gap
    // of 14 between them.
    U::Place(ArrowBadge(area, 34), 0.5f, 0, 0, 84, 34, 34);
    Ui row = card.In(card.Row(26, 8));
    row.FlexText(chance >= 0.45f   ? "Высокий шанс — но и выигрыш скромнее"
                 : chance >= 0.15f ? "Средний шанс"
                                   : "Рискованно: зелёный сектор маленький",
                 12, ui.T.sub);
    row.Chip(Fmt::Share(chance, 2), ChanceColor(chance), {.ink = Ink, .solid = true, .textSize = 13});
}

}  // namespace WheelView
