// The first tab: plates that private people sell. New ones come every four minutes.
#include <algorithm>
#include <cmath>

#include "Apps/Black/BlackApp.h"
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = BlackApp;
using Offer = std::shared_ptr<PlateOffer>;

// The order is that of the labels in Catalog, because the number of the picked segment is stored
// as it is. Moving one means moving the other.
enum Order : int32_t { Popular, Cheaper, Bargains };
// The start state: no filter, and the offers with the best-rated sellers first.
struct Choice {
    int32_t tier = -1;  // -1 = all
    int32_t sort = Popular;
};
// Kept outside the page, because each change rebuilds the page and a choice stored in it would be
// lost.
Game::OfPlayer<Choice> choice;

int32_t TierOf(const PlateOffer& offer) { return Plates::Tier(Plates::Score(offer.num, offer.reg)); }
// Needs a real tier. The -1 that stands for all must be caught before, as Catalog does for its
// header.
std::string TierName(int32_t tier) { return Data::At(Plates::TierNames(), tier); }

// Percent below the market's value; below 0 for what is dearer
int32_t Discount(const PlateOffer& offer) {
    const int64_t value = Plates::Value(offer.num, offer.reg);
    // Without a value there is nothing to compare with, and the division below would be by zero.
    if (value < 1) return 0;
    // A price of 75 000 against a value of 100 000 gives 0.25, so 25 percent; 120 000 gives about
    // -0.2, so -20.
    const float share = 1 - static_cast<float>(offer.price) / static_cast<float>(value);
    // Rounded before the cast, which alone would cut 24.99 down to 24.
    return static_cast<int32_t>(std::nearbyint(share * 100));
}

std::string Seller(const PlateOffer& offer) { return Fmt::Rating(offer.rating) + " · " + offer.seller; }

List<PlateOffer> Listed() {
    // Works on a copy, so filter and sorting leave the showcase of the game as it is. The offers
    // themselves are shared, and a button leads to the real one.
    auto offers = Game::S->black;
    // A chosen tier keeps only offers of exactly that tier, not better ones; -1 skips the filter.
    if (choice->tier >= 0) std::erase_if(offers, [](auto& offer) { return TierOf(*offer) != choice->tier; });
    // Exactly one of the three sorts applies for a valid choice. They are stable, so offers that
    // compare equal stay in the order of the showcase. The empty comparator means ascending, hence
    // cheapest first.
    if (choice->sort == Cheaper)
        std::ranges::stable_sort(offers, {}, [](auto& offer) { return offer->price; });
    if (choice->sort == Bargains)
        std::ranges::stable_sort(offers, std::greater(), [](auto& offer) { return Discount(*offer); });
    // Popularity is measured by the seller's rating alone, highest first.
    if (choice->sort == Popular)
        std::ranges::stable_sort(offers, std::greater(), [](auto& offer) { return offer->rating; });
    return offers;
}

void Welcome(Ui& ui) {
    Ui banner = App::Banner(ui, "Номера без вопросов",
                            "Красивые, блатные и легендарные комбинации от частных продавцов", Ic::Plate,
                            "Чёрный рынок · 18+");
    Ui row = banner.In(banner.Row(24, 8, Align::MiddleCenter));
    // Counts the whole showcase, whatever category is chosen; the header further down counts the
    // filtered list.
    const auto lots = static_cast<int64_t>(Game::S->black.size());
    Lux::Pill(row.Root, Fmt::Num(lots) + " " + Fmt::Plural(lots, "лот", "лота", "лотов"), App::R, true);
    // Captures nothing and reads the time of the next refresh anew on each call, so the same
    // function serves for the first text and for the updates.
    auto left = [] { return "обновление через " + Game::TimeLeft(Game::S->blackRefresh); };
    // Pill returns its frame, so the text is looked up inside it to be changed later.
    auto text = Lux::Pill(row.Root, left(), App::M)->GetInside<Text>().front();
    // Only this text changes as the time runs down; the page need not be rebuilt for it.
    banner.Live([text, left] { text->SetText(left()); });
}

// The lot of the day ---------------------------------------------------------------------------------------

void Featured(Ui& ui, const Offer& offer) {
    const int32_t tier = TierOf(*offer);
    const auto color = Plates::TierColor(tier);
    // The panel is always red, while the light behind the plate takes the colour of the tier.
    auto panel =
        Lux::Panel(ui, App::R, U::Hex("#160709"), U::Hex("#030202"), App::Red.WithAlpha(0.16f), 16, 10);
    U::Place(U::Sprite(panel.deco, Art::Glow(), color.WithAlpha(0.42f), "Light", false), 0.5f, 0.5f, 0, 0,
             420, 220);
    Lux::Lines(panel.deco, 3, White.WithAlpha(0.012f));

    Ui pills = panel.In(panel.Row(22, 8));
    Lux::Pill(pills.Root, "ЛОТ ДНЯ", App::R, true);
    Lux::Pill(pills.Root, TierName(tier), App::M, false, 10, color);
    auto stage = U::New("Stage", panel.Root);
    U::LE(stage, 88);
    Widgets::Plate(U::Place(U::New("Plate", stage), 0.5f, 0.5f, 0, 0, 300, 300 * MetalPlate::Ratio),
                   offer->num, offer->reg, 300);

    Ui row = panel.In(panel.Row(46));
    Ui column = row.In(row.Group(2));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    // The price must stay on one line; the seller's line below it is cut with an ellipsis if it is
    // too long.
    column.W(Fmt::Rub(offer->price), 22, U::Wt::Bold, White)->SetWrap(false);
    Ellipsis::Line(column.Root, "★ " + Seller(*offer), 12, Ui::RatingColor(offer->rating), U::Wt::Medium);
    // Read while the page is built. The button is locked only for the offer whose transfer is
    // under way, and the lock shows or goes with the next build.
    const bool paying = App::Paying(*offer);
    auto take =
        Lux::Button(row.Root, paying ? "Ждём…" : "Забрать", App::R, [offer] { App::SellerSheet(offer); },
                    {.icon = Ic::Bolt, .enabled = !paying, .h = 42, .textSize = 15});
    // A fixed width, so the button keeps its size when its text changes and the column on the left
    // gets the rest.
    U::LE(take, {.h = 42, .w = 124, .flexW = 0});
}

// The best plate; of equal ones the best bargain
Offer LotOfTheDay() {
    // Must not be called with an empty showcase: max_element would return the end, which may not
    // be dereferenced. The pairs are compared by tier first, so tier 3 at 5 percent off beats tier
    // 2 at 60, and among tier 3 the larger discount wins. Of complete equals the first is taken.
    const auto& offers = Game::S->black;
    return *std::ranges::max_element(offers, {},
                                     [](auto& offer) { return std::pair(TierOf(*offer), Discount(*offer)); });
}

// The tiles ------------------------------------------------------------------------------------------------

void PlateArt(ObjectArg face, const PlateOffer& offer, int32_t tier) {
    const auto color = Plates::TierColor(tier);
    auto art = U::Img(face, App::Ink, 13, "Art");
    U::LE(art, 96);
    // The glow is 150 high and the picture only 96, so the mask cuts off what sticks out.
    art->object().Add<Mask>();
    // Tiers 0 and 1 get a faint light, tiers from 2 up a stronger one; the flag passed to the
    // plate further down changes at the same tier.
    U::Place(U::Sprite(art, Art::Glow(), color.WithAlpha(tier < 2 ? 0.3f : 0.55f), "Light", false), 0.5f,
             0.5f, 0, -6, 230, 150);
    U::Stretch(
        U::Sprite(art, Art::Gradient(App::Red.WithAlpha(0.22f), App::Red.WithAlpha(0)), {}, "Dusk", false));
    Lux::Lines(art, 3, White.WithAlpha(0.012f));
    Widgets::Plate(U::Place(U::New("Plate", art), 0.5f, 0.5f, 0, 4, 150, 150 * MetalPlate::Ratio), offer.num,
                   offer.reg, 150, tier > 1);
    auto label = U::Img(art, Black.WithAlpha(0.6f), 7, "Tier");
    U::Place(label, 1, 0, -5, 5, 90, 20);
    Ui::Border(label, 7, 0.12f);
    U::Stretch(U::TxtW(label, TierName(tier), 10, color, Align::MiddleCenter, U::Wt::SemiBold));
}

void Tile(const Ui& grid, const Offer& offer) {
    const int32_t tier = TierOf(*offer);
    // The slab serves as a frame: the dark face lies on it with an inset of 1.2, so its metal,
    // chosen by tier, remains visible as a thin rim.
    auto slab = Lux::Metal(grid.Root, App::MetalOf(tier), 18, "Offer" + std::to_string(offer->id));
    slab->SetColor({0.85f, 0.85f, 0.88f, 1});
    auto face = Lux::Grad(slab, U::Hex("#141215"), U::Hex("#060506"), 17, "Face");
    U::Stretch(face, 1.2f, 1.2f, 1.2f, 1.2f);
    U::VL(face, 4, 8, 8, 8, 10);

    PlateArt(face, *offer, tier);
    Ui texts = grid.In(face);
    texts.W(Fmt::Short(offer->price), 18, U::Wt::Bold, White)->SetWrap(false);
    texts.W(Plates::Pretty(offer->num, offer->reg), 12, U::Wt::Medium, Lux::Dim)->SetWrap(false);
    const auto color = Ui::RatingColor(offer->rating);
    Ui row = texts.In(texts.Row(16, 4));
    row.Icon(Art::Star(), 12, color);
    // The seller's text takes the width left by the star and is shortened with an ellipsis, so a
    // long name stays within its tile.
    U::LE(Ellipsis::Line(row.Root, Seller(*offer), 11, color, U::Wt::Medium),
          {.w = 0, .flexW = 1, .minW = 0});
    // An empty filler takes the spare height, which pushes the button to the bottom edge of the
    // tile.
    U::LE(texts.Flex(), {.h = 0, .flexH = 1});
    // The same lock as on the lot of the day. An offer can appear in both places at once, and both
    // ask Paying, so they agree.
    const bool paying = App::Paying(*offer);
    Lux::WideButton(texts, paying ? "Переводим…" : "Купить", App::R, [offer] { App::SellerSheet(offer); },
                    {.enabled = !paying, .h = 34, .textSize = 13});
}

void Categories(Ui& ui) {
    auto strip = ui.Carousel(36, 8);
    // The helper captures by reference, as it is used only inside this function. The closure for
    // the tap lives longer and so copies the index and the refresh.
    auto chip = [&](int32_t index, std::string_view name, const LuxMetal& metal, MaybeColor dot) {
        Lux::Chip(
            strip, name, metal, index == choice->tier,
            [index, refresh = ui.Refresh] {
                // The choice is stored before the refresh, because the rebuilt page reads it for
                // the chips, the header and the list.
                choice->tier = index;
                refresh();
            },
            13, dot);
    };
    chip(-1, "Все", App::R, {});
    // Five tiers, 0 to 4, each with a dot in its colour; the chips of the upper two, 3 and 4, are
    // gold.
    for (int32_t tier = 0; tier < 5; tier++)
        chip(tier, TierName(tier), tier < 3 ? App::R : LuxMetal::Gold, Plates::TierColor(tier));
}

void Warning(Ui& ui) {
    Ui box = App::Box(ui, 14, 6, App::R);
    Ui row = box.In(box.Row(-1, 12));
    Lux::EmblemLE(row.Root, App::R, Ic::Warn, 34, 1, App::Pink);
    row.FlexText(
        "Площадка не гарантирует сделки. Чем ниже рейтинг продавца — тем выше шанс остаться без денег. "
        "Смотрите отзывы.",
        12, U::Hex("#FFC9D1"));
}

}  // namespace

void BlackApp::Catalog(Ui& ui) {
    Welcome(ui);
    // The check is what LotOfTheDay relies on. The lot is picked from the whole showcase, so it
    // stays the same when a category is chosen.
    if (!Game::S->black.empty()) Featured(ui, LotOfTheDay());
    Categories(ui);
    Lux::SegmentsAnim(
        ui, {"Популярные", "Дешевле", "Выгоднее"}, choice->sort, R,
        [refresh = ui.Refresh](int picked) {
            // The number of the segment is used directly as an Order: 0 popular, 1 cheaper, 2
            // bargains.
            choice->sort = picked;
            refresh();
        },
        40);
    // Made anew with each build, after the controls, from the choice that they have stored.
    const auto offers = Listed();
    Lux::Header(ui, "Витрина · от частных продавцов",
                choice->tier < 0 ? "Все номера" : TierName(choice->tier), Pink,
                [count = std::to_string(offers.size())] { return count + " шт."; });
    // Reached with an empty showcase as well as with a category that has no offers; the chips
    // above stay, so another one can be picked.
    if (offers.empty())
        Empty(ui, Ic::Search, "Ничего не найдено",
              "В этой категории сейчас пусто — загляните после обновления витрины.");
    else {
        Ui grid = ui.In(ui.Grid(2, 236));
        for (auto& offer : offers) Tile(grid, offer);
    }
    Warning(ui);
}
