/*
 * Builds the gallery's pages for the metal look: the metals themselves, frames, blocks,
 * backgrounds and moving effects. Each page is a function that fills the Ui it is given with
 * sample texts and handlers that do nothing. MetalPages lists them in order, and the gallery adds
 * that list only for its metal theme. Content goes either straight into the page or into the face
 * of a framed block, which then needs a layout, a mask or an effect added by hand.
 */
#include "Core/Art.h"
#include "Game/Fmt.h"
#include "Game/Records.h"
#include "UI/Lux.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Motion/LightTrails.h"
#include "pages.h"

using namespace Engine;

namespace {

// The dark ground, from top to bottom, shared by boxes, tiles and the shining block. Lux::Bottom
// is another constant, so the prefix matters where both are used.
const Color Top = U::Hex("#16140F"), Bottom = U::Hex("#070606");

void Metals(Ui& ui) {
    // The entries hold references to the metals, not copies, so they must name objects that last
    // as long as this static table.
    static const std::tuple<const char*, const LuxMetal&, Ic> metals[] = {
        {"Gold", LuxMetal::Gold, Ic::Star},         {"Platinum", LuxMetal::Platinum, Ic::Card},
        {"Chrome", LuxMetal::Chrome, Ic::Car},      {"Copper", LuxMetal::Copper, Ic::Wrench},
        {"Crimson", LuxMetal::Crimson, Ic::Warn},   {"Gunmetal", LuxMetal::Gunmetal, Ic::Lock},
        {"Acid", LuxMetal::Acid, Ic::Spark},        {"Sapphire", LuxMetal::Sapphire, Ic::Shield},
        {"Taxi", LuxMetal::Taxi, Ic::Taxi},         {"Champagne", LuxMetal::Champagne, Ic::Wallet},
        {"Emerald", LuxMetal::Emerald, Ic::Cash},   {"Teal", LuxMetal::Teal, Ic::Globe},
        {"Amethyst", LuxMetal::Amethyst, Ic::Moon}, {"Ember", LuxMetal::Ember, Ic::Bell}};
    // One row for each metal: the emblem, a solid button and one that isn't solid. All are 42 high
    // like the row, so differences between metals are easy to see.
    for (auto& [name, metal, icon] : metals) {
        Ui row = ui.In(ui.Row(42));
        Lux::EmblemLE(row.Root, metal, icon, 42);
        Lux::Button(row.Root, name, metal, [] {}, {.h = 42, .textSize = 15});
        Lux::Button(row.Root, name, metal, [] {}, {.solid = false, .h = 42, .textSize = 15});
    }
}

void Frames(Ui& ui) {
    const LuxMetal& m = LuxMetal::Gold;
    auto hero = Lux::Hero(ui, m, U::Hex("#2A200C"), U::Hex("#070605"), m.mid.WithAlpha(0.2f), "Закрытый клуб",
                          "Золотой зал", "Только для владельцев редких машин", m.mid);
    Lux::Grid(hero.deco, 26, m.hi.WithAlpha(0.025f));
    Lux::WideButton(hero, "Войти", m, [] {}, {.h = 46});

    const LuxMetal& p = LuxMetal::Platinum;
    // The face is a bare object without a layout, so it gets a centring one here and is then
    // wrapped in a Ui of its own to hold the figure.
    auto face = Lux::FramedBlock(ui.Root, p, 96, 18, p.inTop, Lux::Bottom).face;
    U::VL(face, 4, 0, 0, 0, 0, Align::MiddleCenter);
    Lux::Figure(Ui(face, ui.T), "Баланс", Fmt::Rub(12'845'000), White);

    Ui box = Lux::Box(ui, LuxMetal::Copper, 18, U::Hex("#1C120B"), Bottom);
    Lux::KV(box, "Пробег", Fmt::Km(84'300));
    Lux::KV(box, "Состояние", "отличное", U::Hex("#4ADE80"));
    Lux::Ornament(box.Root, LuxMetal::Copper);
    Lux::KV(box, "Владельцев", "1");

    auto list = Lux::List(ui, LuxMetal::Sapphire, U::Hex("#0F1A2E"), Bottom);
    list.Item(Ic::Car, U::Hex("#60A5FA"), "Машины", "3 из 4 мест занято", "3", [] {});
    list.Toggle(Ic::Bell, U::Hex("#F87171"), "Уведомления", "", true, {});
}

void Blocks(Ui& ui) {
    const LuxMetal& m = LuxMetal::Gold;
    Lux::Header(ui, "Витрина", "Редкие машины", m.mid, {}, "Все", [] {});
    Ui pills = ui.In(ui.Row(26, 8));
    Lux::Pill(pills.Root, "ЛОТ ДНЯ", LuxMetal::Crimson, true);
    Lux::Pill(pills.Root, "ЛЕГЕНДА", m);
    Lux::Pill(pills.Root, "ONLINE", LuxMetal::Gunmetal, false, 10, U::Hex("#4ADE80"));
    Ui chips = ui.In(ui.Row(28, 8));
    Lux::Chip(chips.Root, "Купе", m, true, [] {});
    Lux::Chip(chips.Root, "Седан", m, false, [] {});
    Lux::Chip(chips.Root, "В пути", m, false, [] {}, 12, U::Hex("#FBBF24"));
    Lux::Segments(ui, {"День", "Неделя", "Месяц"}, 1, m, [](int) {});
    Lux::SegmentsAnim(ui, {"Все", "Мои", "Избранное", "Архив"}, 0, LuxMetal::Chrome, [](int) {});
    Lux::Stats(ui, m,
               {{"Сделок", "48", White},
                {"Прибыль", Fmt::Short(1'284'500), U::Hex("#4ADE80")},
                {"Место", "7", m.hi}});

    Ui tiles = ui.In(ui.Grid(2, 132));
    Lux::Tile(
        tiles.Root, m, Ic::Gavel, "Аукцион", "12 лотов, закрытие через 4 минуты", Lux::Dim, [] {}, Top,
        Bottom);
    Lux::Tile(
        tiles.Root, m, Ic::Shield, "Страховка", "Действует до марта", U::Hex("#4ADE80"), [] {}, Top, Bottom,
        &LuxMetal::Emerald);

    Lux::Header(ui, "Счёт", "На руках", m.mid, [] { return std::string("обновлено только что"); });
    Ui box = Lux::Box(ui, m, 18, Top, Bottom, 16, 4);
    // The figure is made without text, and Count is then handed its label, the amount and the
    // function that turns the amount into text.
    auto sum = Lux::Figure(box, "Наличные", "", U::Hex("#4ADE80"));
    Lux::Count(sum, "gallery", 2'845'900, Fmt::Rub);
    Lux::WideButton(ui, "Забрать", m, [] {}, {.icon = Ic::Cash, .h = 46});
    Lux::WideButton(ui, "Нет денег", m, [] {}, {.enabled = false, .h = 46});
}

void Backgrounds(Ui& ui) {
    // The alpha of all three is low, so the two lights and the pattern only tint the dark ground.
    // They are the same for all tiles, which leaves the pattern as the one difference.
    const Color warm{1, 0.8f, 0.45f, 0.4f}, cold{0.4f, 0.6f, 1, 0.3f}, ink{1, 0.9f, 0.7f, 0.14f};
    Ui grid = ui.In(ui.Grid(2, 226));
    for (auto pattern : {Lux::Pattern::Grid, Lux::Pattern::Lines, Lux::Pattern::Ribs, Lux::Pattern::Guilloche,
                         Lux::Pattern::Checker, Lux::Pattern::Diagonal}) {
        auto tile = U::Img(grid.Root, Black, 18, "Tile");
        // The mask keeps the ground, drawn as a child, within the tile's rounded corners. The
        // border comes after the ground so that it lies on top of it.
        tile->object().Add<Mask>();
        Lux::Back(tile, "#1A150B", "#030202", warm, cold, pattern, ink);
        Ui::Border(tile, 18, 0.1f);
    }
}

// What moves

template <class Effect>
Ref<Effect> Moving(ObjectArg row, const LuxMetal& metal, Ic icon) {
    // The holder takes part in the row's layout, and four of them share its width equally. The
    // emblem is placed freely at the holder's centre, so an effect can move or scale it without
    // pushing its neighbours. The effect is returned so that the caller can tune it.
    auto holder = U::New("Holder", row);
    U::LE(holder, {.h = 70, .flexW = 1});
    auto emblem = Lux::Emblem(holder, metal, icon, 60);
    U::Place(emblem, 0.5f, 0.5f, 0, 0, 60, 60);
    return emblem->object().Add<Effect>();
}

void Effects(Ui& ui) {
    auto road = Lux::FramedBlock(ui.Root, LuxMetal::Gunmetal, 190, 20, U::Hex("#10131A"), Lux::Bottom).face;
    // Cuts the trails off at the edge of the frame.
    road->Add<Mask>();
    U::Stretch(U::New("Trails", road))->Add<LightTrails>();
    auto police = Lux::FramedBlock(ui.Root, LuxMetal::Chrome, 120, 20, U::Hex("#10131A"), Lux::Bottom).face;
    police->Add<Mask>();
    // The siren works on two sprites that it doesn't make itself, so both are created and assigned
    // right after it is added. Each glow is 320 by 260 in a block only 120 high, and the mask
    // above cuts off what sticks out.
    auto siren = police->Add<LuxSiren>();
    siren->red = U::Sprite(police, Art::Glow(), U::Hex("#FF2D3F"), "Red", false);
    siren->blue = U::Sprite(police, Art::Glow(), U::Hex("#2D6BFF"), "Blue", false);
    U::Place(siren->red, 0.2f, 0.5f, 0, 0, 320, 260);
    U::Place(siren->blue, 0.8f, 0.5f, 0, 0, 320, 260);

    auto row = ui.Row(70, 0, Align::MiddleCenter);
    Moving<LuxBreath>(row, LuxMetal::Gold, Ic::Star);
    // Moving returns the effect it added, so its strength can be set in the same statement; the
    // effects without a setting keep their defaults.
    Moving<LuxPulse>(row, LuxMetal::Ember, Ic::Bell)->amount = 0.06f;
    Moving<LuxBlink>(row, LuxMetal::Crimson, Ic::Warn);
    Moving<Float>(row, LuxMetal::Teal, Ic::Globe)->amp = 6;

    auto shine = Lux::FramedBlock(ui.Root, LuxMetal::Gold, 90, 18, Top, Bottom).face;
    shine->Add<LuxShineHost>()->period = 3.5f;
}

}  // namespace

// The order here is the order in the gallery's list and in the numbers of its pictures. The table
// is static because the returned span doesn't own it.
std::span<const GalleryPage> MetalPages() {
    static constexpr GalleryPage pages[] = {{"Металлы", Metals},
                                            {"Рамки", Frames},
                                            {"Блоки", Blocks},
                                            {"Фоны", Backgrounds},
                                            {"Движение", Effects}};
    return pages;
}
