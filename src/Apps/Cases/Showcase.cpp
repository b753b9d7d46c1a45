// The first page: the case, what others have won, what is in it, and by what chance.
#include <algorithm>
#include <cmath>

#include "Apps/Cases/CaseSparks.h"
#include "Apps/Cases/CasesApp.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Ticker.h"
#include "UI/Kit/VGradient.h"
#include "UI/Lux.h"
#include "UI/Phone.h"
#include "UI/Shows/CaseArt.h"

using namespace Engine;
using CaseArt::Glow;

namespace {

// Places the text against the parent's top centre, so y is negative and grows downwards; every
// line of the titles and figures is laid out by these offsets.
Ref<Text> Centred(ObjectArg parent, std::string_view s, int size, Color color, U::Wt weight, float y, float w,
                  float h) {
    auto text = U::TxtW(parent, s, size, color, Align::MiddleCenter, weight);
    U::Place(text, 0.5f, 1, 0, y, w, h);
    return text;
}

// The case over its lights ----------------------------------------------------------------------------------

ObjectRef Rays(ObjectArg hero) {
    // A hub without size, 128 below the top edge. The ticker in Hero turns this one object and all
    // twelve rays swing with it.
    auto rays = U::Place(U::New("Rays", hero), 0.5f, 1, 0, -128, 0, 0);
    U::Isolate(rays);
    for (int i = 0; i < 12; i++) {
        auto ray = U::Place(U::Img(rays, {0.45f, 0.65f, 1, 0.05f}, 0, "Ray"), 0.5f, 0.5f, 0, 0,
                            i % 2 ? 30 : 60, 470);
        // With the pivot at its foot and its position reset, each ray starts exactly on the hub,
        // so its rotation fans it outwards instead of spinning it about its middle. Twelve steps
        // of 30 degrees close the circle, wide rays (60) alternating with narrow ones (30).
        ray->rect.SetPivot({0.5f, 0});
        ray->rect.SetPosition({});
        ray->rect.SetRotation(30 * static_cast<float>(i));
    }
    return rays;
}

// The tap handler keeps the state read while building and sets its opposite, so the page has to be
// built anew after each tap: with a stale value a second tap would set the same state again. That
// is why the handler ends with MarkDirty.
void MusicButton(ObjectArg hero) {
    const bool on = CasesApp::music.Enabled();
    auto button = U::Img(hero, Black.WithAlpha(0.4f), 18, "Music");
    U::Place(button, 1, 1, -12, -12, 36, 36);
    Ui::Border(button, 18, 0.2f);
    U::Place(U::Sprite(button, Icons::Get(Ic::Sound), on ? CasesApp::Kicker : White.WithAlpha(0.35f)), 0.5f,
             0.5f, 0, 0, 18, 18);
    if (!on) {
        auto bar = U::Place(U::Img(button, White.WithAlpha(0.6f), 1, "Off"), 0.5f, 0.5f, 0, 0, 26, 2.5f);
        bar->rect.SetRotation(-45);
    }
    U::Clickable(button, [on] {
        CasesApp::music.SetEnabled(!on);
        Phone::I->Toast(on ? "Музыка кейсов выключена" : "Музыка кейсов включена");
        Phone::I->MarkDirty();
    });
}

// place is -1, 0 or 1, counted from the middle. The step of 126 is the tile's width of 118 plus a
// gap of 8, so three tiles take 370 in all.
void Figure(ObjectArg hero, int place, const std::string& value, std::string_view label, Color color) {
    auto tile = U::Img(hero, White.WithAlpha(0.05f), 14, "Figure");
    U::Place(tile, 0.5f, 0, 126 * static_cast<float>(place), 16, 118, 60);
    Centred(tile, value, 20, color, U::Wt::Bold, -8, 114, 26);
    Centred(tile, label, 9, White.WithAlpha(0.55f), U::Wt::Bold, -37, 114, 14);
}

// The three lines are stacked by hand: 16 high from 214 down, 38 high from 232, 34 high from 274,
// ending at 308. The figures' tiles start 376 down (452 - 16 - 60), so a longer text has to fit in
// between.
void Titles(ObjectArg hero) {
    Centred(hero, "ЛИМИТИРОВАННЫЙ ВЫПУСК · 15 МАШИН", 11, CasesApp::Kicker, U::Wt::Bold, -214, 380, 16);
    auto title = Centred(hero, "КЕЙС ОТ QEL 2026", 30, White, U::Wt::Bold, -232, 390, 38);
    // The lines have fixed places, so a title broken in two would run into the text under it.
    title->SetWrap(false);
    VGradient::On(title, White, U::Hex("#8FB4FF"));
    title->object().Add<Shadow>()->Set({0.05f, 0.15f, 0.6f, 0.9f}, {0, -3});
    Centred(hero, "От «Бочки» и «Волчка» до LaFerrari — 15 легенд, которых больше нигде нет", 12,
            White.WithAlpha(0.72f), U::Wt::Medium, -274, 360, 34);
}

// Later children are drawn over earlier ones, so the order is grid, rays, lights, sparks, the
// case, and then words and figures. Whatever the ticker at the end moves or recolours (rays,
// light, floor, box) is isolated; the second, violet glow stands still and is not.
void Hero(Ui& ui, const NCaseView& cv) {
    auto hero = CaseArt::Rounded(ui.Root, "CaseHero", U::Hex("#143A8C"), U::Hex("#02050F"), 26, 452);
    Lux::Grid(hero, 28, {0.55f, 0.75f, 1, 0.035f});
    auto rays = Rays(hero);
    auto light = Glow(hero, {0.2f, 0.45f, 1, 0.55f}, 0.5f, 1, {0, 10}, {560, 360});
    U::Isolate(light);
    Glow(hero, {0.62f, 0.35f, 1, 0.24f}, 0.5f, 1, {0, -60}, {380, 250});
    auto air = U::TopStrip(U::New("Air", hero), 0, 206);  // above all words
    CaseSparks::Over(air, 20);
    auto floor = Glow(hero, {0.3f, 0.55f, 1, 0.32f}, 0.5f, 1, {0, -186}, {320, 50});
    U::Isolate(floor);

    auto box = U::Place(U::New("CaseHold", hero), 0.5f, 1, 0, -34, 340, 168);
    U::Isolate(box);
    auto picture = CaseArt::CaseImage(box, 340);
    // The band of light is 320 high against a picture of about 168 and starts outside its left
    // edge; the mask keeps it within the case.
    picture->object().Add<Mask>();
    CaseArt::Shine(picture, {.width = 44,
                             .height = 320,
                             .alpha = 0.3f,
                             .tilt = -22,
                             .every = 3.8f,
                             .takes = 1.1f,
                             .from = -38,
                             .to = 442});
    MusicButton(hero);
    Titles(hero);
    Figure(hero, -1, Fmt::Num(cv.opened), "ОТКРЫТО", White);
    Figure(hero, 0, Fmt::Num(cv.have), "В ХРАНИЛИЩЕ", CasesApp::Sum);
    // This number comes from the market's answer and not from cv, so that it agrees with the
    // market pages after a purchase or a sale.
    Figure(hero, 1, Fmt::Num(CasesApp::Market().onMarket), "НА RERUDUVOЕ", CasesApp::Kicker);
    Ui::Border(hero, 26, 0.2f);

    // Everything is captured by value, as the ticker outlives this call. Counting from began keeps
    // t small: the difference is taken in double before it becomes a float, so the sines stay
    // smooth however long the clock has run.
    hero->Add<Ticker>()->Set(0.05f, [=, began = Clock::Now()] {
        // Nothing is worked out while the hero is out of sight. Each value depends on t alone and
        // not on the previous tick, so after a pause the motion goes on in the right phase.
        if (hero->Get<Graphic>()->Culled()) return;
        const auto t = static_cast<float>(Clock::Now() - began);
        // The case floats between -28 and -40. At its lowest the bottom is at 40 + 168 = 208,
        // still 6 above the first line of the titles at 214.
        box->rect.SetPosition({0, -34 + 6 * std::sin(1.5f * t)});
        rays->rect.SetRotation(-7 * t);
        light->Get<Graphic>()->SetColor({0.2f, 0.45f, 1, 0.48f + 0.12f * std::sin(1.9f * t)});
        // The same 1.5 as in the case's motion but with the opposite sign: the light on the floor
        // is weakest (0.20) when the case is highest and strongest (0.32) when it is lowest.
        floor->Get<Graphic>()->SetColor({0.3f, 0.55f, 1, 0.26f - 0.06f * std::sin(1.5f * t)});
    });
}

// The button under it ---------------------------------------------------------------------------------------

void NothingToOpen(Ui& ui, ObjectArg bar) {
    U::Place(U::Sprite(bar, Icons::Get(Ic::Lock), White.WithAlpha(0.4f)), 0, 0.5f, 24, 0, 24, 24);
    U::Stretch(
        U::TxtW(bar, "В ХРАНИЛИЩЕ НЕТ КЕЙСОВ", 15, White.WithAlpha(0.55f), Align::MiddleCenter, U::Wt::Bold),
        54, 0, 20);
    // The lowest price is shown only when something is on sale; without a lot there is no price to
    // name.
    if (const auto market = CasesApp::Market(); market.onMarket > 0)
        ui.Button("Купить у игроков на ReruDuvoе · от " + Fmt::Short(market.minPrice), CasesApp::MarketSheet,
                  Btn::Glass, {.icon = Ic::Tag, .h = 44});
}

// One bar with two looks. With at least one case it is the bright button that opens it, otherwise
// a dim notice that may lead to the market.
void OpenButton(Ui& ui) {
    const int32_t have = CasesApp::Have();
    auto picture = U::Img(ui.Root, have < 1 ? White.WithAlpha(0.07f) : White, 22, "OpenCase");
    U::LE(picture, 72);
    Ui::Border(picture, 22, 0.3f);
    // Leaving here also skips Clickable at the end, so the empty bar does not react to a tap.
    if (have < 1) return NothingToOpen(ui, picture);

    VGradient::On(picture, U::Hex("#4D8BFF"), U::Hex("#5B21B6"));
    picture->object().Add<Mask>();
    auto light = Glow(picture, {0.7f, 0.85f, 1, 0.25f}, 0.5f, 0.5f, {}, {440, 150});
    U::Isolate(light);
    // began lies 0.7 ahead, matching the delay of the shine below, so t is negative at first; the
    // sine takes that without a jump. The alpha runs between 0.10 and 0.40.
    light->Add<Ticker>()->Set(0.05f, [light, began = Clock::Now() + 0.7] {
        const auto t = static_cast<float>(Clock::Now() - began);
        light->Get<Graphic>()->SetColor({0.7f, 0.85f, 1, 0.25f + 0.15f * std::sin(2.6f * t)});
    });
    CaseArt::Shine(picture, {.width = 38,
                             .height = 160,
                             .alpha = 0.22f,
                             .tilt = -20,
                             .every = 3,
                             .takes = 0.9f,
                             .from = -21,
                             .to = 499,
                             .delay = 0.7f});
    U::Place(U::Sprite(picture, Icons::Get(Ic::Gift), White), 0, 0.5f, 22, 0, 30, 30);
    U::Stretch(U::TxtW(picture, "ОТКРЫТЬ КЕЙС", 20, White, Align::MiddleLeft, U::Wt::Bold), 66, 0, 96);
    // The label leaves 96 free on the right for this pill: 66 wide and 18 from the edge, with 12
    // to spare.
    auto pill = U::Place(U::Img(picture, Black.WithAlpha(0.35f), 14, "Count"), 1, 0.5f, -18, 0, 66, 38);
    U::Stretch(
        U::TxtW(pill, "×" + std::to_string(have), 18, CasesApp::Sum, Align::MiddleCenter, U::Wt::Bold));
    U::Clickable(picture, CasesApp::Open);
}

// What others have won --------------------------------------------------------------------------------------

void DropTile(ObjectArg parent, const NCaseDrop& drop) {
    const Color color = CaseArt::TierColor(drop.tier);
    auto tile = CaseArt::Panel(parent, "Drop", U::Hex("#0A1430"), 16, 130, 0.12f);
    // flexW 0 keeps the tile at 150 wide in the carousel. Down its 130 go the picture (to 84), the
    // bar (to 87), the car's name (92 to 108) and the nick (108 to 122).
    U::LE(tile, {.h = 130, .w = 150, .flexW = 0});
    Glow(tile, color.WithAlpha(0.4f), 0.5f, 1, {0, -50}, {170, 70});
    U::Place(CaseArt::CarPic(tile, drop.m, 150, 84), 0.5f, 1, 0, 0, 150, 84);
    U::TopStrip(U::Img(tile, color, 0, "Bar"), 84, 3);
    U::TopStrip(Ellipsis::Line(tile, LootCase::Name(drop.m), 11, White, U::Wt::SemiBold), 92, 16, 10, 8);
    U::TopStrip(Ellipsis::Line(tile, Strings::Literal(drop.n), 10, color, U::Wt::Medium), 108, 14, 10, 8);
}

// Without drops the header is left out too, so no empty section appears. At most the first 20 are
// shown, in the order of the answer.
void Feed(Ui& ui, const std::vector<NCaseDrop>& drops) {
    if (drops.empty()) return;
    Lux::Header(ui, "Только что", "Выбили игроки", CasesApp::Kicker);
    auto row = ui.Carousel(130, 10);
    for (size_t i = 0; i < std::min<size_t>(drops.size(), 20); i++) DropTile(row, drops[i]);
}

// What is in it ---------------------------------------------------------------------------------------------

void ItemCard(ObjectArg grid, const NCaseItem& item) {
    const Color color = CaseArt::TierColor(item.tier);
    auto picture = U::Img(grid, White, 18, "Item");
    // Only about a quarter of the tier's colour is left at the top (0.74 of the way to dark blue),
    // enough to tell tiers apart while white text stays readable.
    VGradient::On(picture, Lerp(color, U::Hex("#0A1230"), 0.74f), U::Hex("#050A18"));
    picture->object().Add<Mask>();
    const ObjectRef card = &picture->object();
    Glow(card, color.WithAlpha(0.42f), 0.5f, 1, {0, 40}, {280, 200});
    const auto top = [&](std::string_view s, int size, Color ink, Align align) {
        U::TopStrip(U::TxtW(card, s, size, ink, align, U::Wt::Bold), 8, 16, 12, 12);
    };
    top(Strings::Upper(LootCase::TierAt(item.tier).name), 9, color, Align::MiddleLeft);
    top(CasesApp::Percent(item.chance), 11, White, Align::MiddleRight);
    auto car = CaseArt::CarPic(card, item.m, 190, 110);
    U::TopStrip(car, 26, 110);
    auto name = U::TxtW(card, LootCase::Name(item.m), 13, White, Align::UpperLeft, U::Wt::SemiBold);
    // The strip of 36 has room for two lines at this size; a longer name is cut so that it does
    // not reach the value below.
    name->SetCutOff(true);
    U::TopStrip(name, 142, 36, 12, 10);
    // A car without a known value gets no price line rather than "≈ 0"; the rest of the card keeps
    // its place.
    if (item.value >= 1)
        U::BottomStrip(
            U::TxtW(card, "≈ " + Fmt::Short(item.value), 12, CasesApp::Sum, Align::MiddleLeft, U::Wt::Bold),
            12, 18, 12, 10);
    U::BottomStrip(U::Img(card, color, 0, "Bar"), 0, 4);
    Ui::Border(card, 18, 0.14f);
}

void Contents(Ui& ui) {
    // ItemsNow returns a list of its own, so sorting it here does not disturb the order in which
    // others see the items.
    auto items = CasesApp::ItemsNow();
    // Highest tier first and, within a tier, the larger m first: (3, 1) comes before (2, 9), and
    // (2, 9) before (2, 4).
    std::ranges::sort(items, std::greater(), [](auto& item) { return std::pair(item.tier, item.m); });
    Lux::Header(ui, "Шансы — честно, решает сервер", "Содержимое кейса · " + std::to_string(items.size()),
                CasesApp::Kicker);
    auto grid = ui.Grid(2, 222);
    for (auto& item : items) ItemCard(grid, item);
}

// A tier's chance is the sum over its cars: three cars at 2.5 each give 7.5 percent. A tier
// without cars still gets its row, with 0.
void TierRow(ObjectArg panel, int32_t tier, const std::vector<NCaseItem>& items) {
    double chance = 0;
    int64_t count = 0;
    for (auto& item : items)
        if (item.tier == tier) chance += item.chance, count++;
    const Color color = CaseArt::TierColor(tier);
    // The highest tier has the top row, each next one 46 lower. The panel in Odds is 246 high and
    // fits five: the fifth ends at 8 + 4 * 46 + 44 = 236. Another tier would need a higher panel.
    auto row =
        U::TopStrip(U::New("Tier", panel), 8 + 46 * static_cast<float>(LootCase::Mythic - tier), 44, 14, 14);
    Glow(row, color.WithAlpha(0.5f), 0, 0.5f, {-14, 2}, {40, 40});
    U::Place(U::Img(row, color, 6, "Dot"), 0, 0.5f, 0, 2, 12, 12);
    auto name = U::TxtW(row, LootCase::TierAt(tier).name, 14, color, Align::MiddleLeft, U::Wt::Bold);
    CaseArt::Span(name, 24, 60, 2, 20);
    // Russian has three forms here: 1 машина, 3 машины, 12 машин; zero takes the last one.
    const auto cars = std::to_string(count) + " " +
                      (count == 1               ? "машина"
                       : count > 1 && count < 5 ? "машины"
                                                : "машин");
    // The count follows the name, however wide that is, so the name must already have its text and
    // font when it is measured. A width of 71.3 puts the count at 24 + 72 + 8 = 104.
    CaseArt::Span(U::TxtW(row, cars, 11, White.WithAlpha(0.5f), Align::MiddleLeft, U::Wt::Medium),
                  24 + std::ceil(name->PreferredWidth()) + 8, 60, 1, 18);
    CaseArt::Span(U::TxtW(row, CasesApp::Percent(chance), 15, White, Align::MiddleRight, U::Wt::Bold), 200, 0,
                  2, 20);
    auto track = U::BottomStrip(U::Img(row, White.WithAlpha(0.07f), 2, "Track"), 2, 4);
    auto fill = U::Img(track, color, 2, "Fill");
    // The square root widens small chances so that they can be seen and compared: 1 percent fills
    // a tenth of the track, 25 percent a half, 64 percent four fifths. Below 0.09 percent the bar
    // stays at 0.03 of the track, so it is no exact scale; the number above it is.
    fill->object().rect.SetAnchors({0, 0},
                                   {std::clamp(std::sqrt(static_cast<float>(chance) / 100), 0.03f, 1.0f), 1});
    // With zero offsets the fill's edges lie exactly on its anchors, so its width is the share set
    // above.
    fill->object().rect.SetOffsets({}, {});
}

void Odds(Ui& ui) {
    Lux::Header(ui, "Сколько шансов", "Редкость", CasesApp::Kicker);
    auto panel = CaseArt::Rounded(ui.Root, "Odds", U::Hex("#0D1A3D"), U::Hex("#040814"), 20, 246);
    // Fetched once for all rows, so that their sums come from the same list.
    const auto items = CasesApp::ItemsNow();
    for (int32_t tier = LootCase::Mythic; tier >= 0; tier--) TierRow(panel, tier, items);
    Ui::Border(panel, 20, 0.14f);
}

}  // namespace

// The order of these calls is the order on the page, from top to bottom. Last() is dereferenced
// here, so an answer must exist before this page is built.
void CasesApp::Showcase(Ui& ui) {
    Hero(ui, Cv());
    OpenButton(ui);
    Feed(ui, data.Last()->drops);
    Contents(ui);
    Odds(ui);
    ui.Sub(
        "Каждая машина из кейса — лимитированная серия QEL 2026: её нет в салоне, на аукционах и в "
        "контейнерах. Машину выбирает сервер по шансам выше, прокрутка показывает результат.",
        11);
}
