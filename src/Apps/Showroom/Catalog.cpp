// The catalogue: what the player looks for, and the models that fit.
#include <algorithm>

#include "Apps/Showroom/ShowroomApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Life.h"
#include "Game/SearchFor.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Showroom.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/LazyRows.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

using App = ShowroomApp;
using Models = std::vector<int32_t>;

// Also the step of the "show more" button. An even number keeps the last row full while more
// models wait: 24 tiles make 12 rows.
constexpr int32_t PageSize = 24;
// LazyRows reckons with this height and gap while Tiles and Tile lay out with them, so they have
// to stay the same values in all three.
constexpr float TileHeight = 236, Gap = 10;
// The order must match the labels of the sort segments in Filters, because the picked position is
// stored as it comes.
enum Sort : int32_t { Cheaper, Dearer, ByName, Newer };
// Same rule as for Sort: the positions are those of the segments for all, cars and bikes.
enum Kind : int32_t { Everything, Cars, Bikes };

// What the player looks for
struct Wanted {
    // An empty brand or query and a cls of -1 set no limit, so a fresh Wanted lets the whole
    // catalogue through.
    std::string brand, query;
    int32_t sort = Cheaper, cls = -1, kind = Everything;
    int32_t shown = PageSize;
};
// Lives outside the page because each filter rebuilds the page, which then reads its choices back
// from here.
Game::OfPlayer<Wanted> wanted;

// For changes to what is found: the list starts again from its first 24 models instead of keeping
// the length opened for the former result.
void LookAnew(const Action& refresh) {
    wanted->shown = PageSize;
    refresh();
}

const CarModel& Row(int32_t model) { return Data::At(Data::Cars(), model); }

// The price that sorting goes by is that of the newest year, while a tile shows the price of the
// oldest one on sale.
int64_t NewestPrice(int32_t model) { return Game::ShowroomPrice(model, Game::NewestYear(model)); }

bool Fits(const CarModel& model, const SearchFor& query) {
    return (wanted->brand.empty() || Game::Brand(model) == wanted->brand) &&
           (wanted->kind == Everything || model.Moto() == (wanted->kind == Bikes)) &&
           (wanted->cls < 0 || model.cls == wanted->cls) && query.In(model.name);
}

Models Found() {
    const SearchFor query(wanted->query);
    Models found;
    // All sorts below are stable, so models that compare equal keep the order of ShowroomModels
    // and don't jump between refreshes.
    std::ranges::copy_if(Game::ShowroomModels(), std::back_inserter(found),
                         [&](int32_t model) { return Fits(Row(model), query); });
    using std::ranges::stable_sort;
    switch (wanted->sort) {
        case Dearer:
            stable_sort(found, std::greater(), NewestPrice);
            break;
        case ByName:
            stable_sort(found, [](int32_t a, int32_t b) {
                return Strings::CompareRussian(Row(a).name, Row(b).name) < 0;
            });
            break;
        case Newer:
            stable_sort(found, {},
                        [](int32_t model) { return std::pair(-Row(model).y1, NewestPrice(model)); });
            break;
        // Cheaper lands here, as would any value outside the enum.
        default:
            stable_sort(found, {}, NewestPrice);
    }
    return found;
}

// The page -------------------------------------------------------------------------------------------------

void Welcome(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#2A2418"), U::Hex("#0B0A08")));
    hero.W("ОФИЦИАЛЬНЫЙ ДИЛЕР · ГАРАНТИЯ 3 ГОДА", 11, U::Wt::SemiBold, App::Gold);
    hero.W("Новые автомобили и мото", 26, U::Wt::Bold, White);
    hero.Label(
        "Машины 2020–2026 годов с завода: состояние 100%, пробег — только перегон. Цена полная, без торга.",
        14, White.WithAlpha(0.75f));
}

void Search(Ui& ui) {
    auto field = ui.Input("Марка или модель", wanted->query, [](auto& text) { wanted->query = text; },
                          {.limit = 30, .icon = Ic::Search});
    // Typing just stores the text; the search runs when editing ends. A refresh at each letter
    // would rebuild the field while the player is typing in it.
    field->onEndEdit = [refresh = ui.Refresh](auto& text) {
        wanted->query = text;
        LookAnew(refresh);
    };
}

const std::vector<std::string>& Brands() {
    // Gathered once, on the first call, from the whole showroom and not from what is found, so
    // choosing a brand doesn't remove the other chips.
    static const std::vector<std::string> brands = [] {
        std::vector<std::string> all;
        for (int32_t model : Game::ShowroomModels()) all.push_back(Game::Brand(Row(model)));
        std::ranges::sort(all, [](auto& a, auto& b) { return Strings::CompareRussian(a, b) < 0; });
        // unique drops only neighbouring repeats, so the sort has to come first.
        all.erase(std::unique(all.begin(), all.end()), all.end());
        return all;
    }();
    return brands;
}

void BrandChip(const Ui& strip, const std::string& brand) {
    // The empty brand is the chip for all brands, and it counts as chosen while no brand is set.
    const bool chosen = brand == wanted->brand;
    auto chip = U::Img(strip.Root, chosen ? App::Gold : U::Hex("#1C1B18"), 17, "Brand");
    if (!chosen) Ui::Border(chip, 17, 0.08f);
    U::HL(chip, 0, 14, 14, 0, 0, Align::MiddleCenter);
    strip.In(chip).W(brand.empty() ? "Все марки" : brand, 13, U::Wt::SemiBold, chosen ? Black : strip.T.text,
                     Align::MiddleCenter);
    U::Clickable(chip, [brand, refresh = strip.Refresh] {
        wanted->brand = brand;
        LookAnew(refresh);
    });
}

void Filters(Ui& ui) {
    Ui strip = ui.In(ui.Carousel(34, 8));
    BrandChip(strip, "");
    for (auto& brand : Brands()) BrandChip(strip, brand);
    ui.Segments({"Всё", "Автомобили", "Мото и квадро"}, wanted->kind, [refresh = ui.Refresh](int picked) {
        wanted->kind = picked;
        LookAnew(refresh);
    });
    // The classes start at -1 for "all" and the segments at 0, hence the shift by one: cls 2
    // lights segment 3, "Бизнес", and picking 3 stores 2 again.
    ui.Segments({"Все", "Эконом", "Комфорт", "Бизнес", "Премиум"}, wanted->cls + 1,
                [refresh = ui.Refresh](int picked) {
                    wanted->cls = picked - 1;
                    LookAnew(refresh);
                });
    ui.Segments({"Дешевле", "Дороже", "А–Я", "Новее"}, wanted->sort, [refresh = ui.Refresh](int picked) {
        wanted->sort = picked;
        // A plain refresh, without LookAnew: another order finds the same models, so the length
        // already opened is kept.
        refresh();
    });
}

void Tile(const Ui& row, int32_t index) {
    const auto& model = Row(index);
    auto card = U::Img(row.Root, row.T.card, 16, "Model" + std::to_string(index));
    // Zero base width and an equal flexible share make both tiles of a row equally wide, whatever
    // their texts.
    U::LE(card, {.h = TileHeight, .w = 0, .flexW = 1, .minW = 0});
    U::VL(card, 8, 4, 4, 4, 4);
    Ui::Border(card, 16, 0.08f);
    // The paint follows from the index, so a model keeps its colour between refreshes and
    // neighbours differ. With 10 paints, model 27 would get paint 7.
    row.In(card).Photo(index, index % static_cast<int32_t>(Art::CarColorHex.size()), 120, 12);

    auto column = U::New("Texts", card);
    U::VL(column, 2, 8, 8);
    Ui texts = row.In(column);
    texts.W(Strings::Upper(Game::Brand(model)), 10, U::Wt::SemiBold, App::Gold);
    auto name = texts.W(model.name, 14, U::Wt::SemiBold);
    name->SetCutOff(true);
    U::LE(name, 36);  // two lines
    const int32_t from = Game::OldestShowroomYear(index);
    auto price = texts.W("от " + Fmt::Rub(Game::ShowroomPrice(index, from)), 15, U::Wt::Bold);
    price->SetWrap(false);
    price->SetBestFit(11, 15);  // a price is never cut
    texts.W(
        Strings::Format("{0}–{1} · {2} л.с.", {std::to_string(from), std::to_string(Game::NewestYear(index)),
                                               std::to_string(model.hp)}),
        11, U::Wt::Regular, row.T.sub);
    U::Pressable(
        card, [row, index] { row.Push(Row(index).name, [index](Ui& ui) { App::ModelPage(ui, index); }); },
        0.97f);
}

void Tiles(Ui& ui, const Models& models) {
    // Two models a row, rounded up: 5 models make 3 rows, and in the last one 2 * 2 + 1 is not
    // below 5, so an empty flexible place keeps the single tile at half width. The list is
    // captured by copy because rows may be built after this function returns.
    LazyRows::Create(ui, (models.size() + 1) / 2, TileHeight, Gap, [models](Ui& place, size_t i) {
        Ui row = place.In(place.Row(TileHeight, Gap));
        Tile(row, models[2 * i]);
        2 * i + 1 < models.size() ? Tile(row, models[2 * i + 1]) : void(row.Flex());
    });
}

}  // namespace

void ShowroomApp::Catalog(Ui& ui) {
    Welcome(ui);
    Search(ui);
    Filters(ui);
    auto found = Found();
    const auto total = static_cast<int32_t>(found.size());
    ui.Section("В наличии · " + std::to_string(total));
    // Tested after the filters are drawn, so the player can still loosen them when nothing fits.
    if (found.empty()) return ui.Empty(Ic::Search, "Ничего не нашлось", "Попробуйте другую марку или класс.");

    // With 60 found and 24 shown, 36 are left and the button offers 24; after one tap 48 are shown
    // and it offers the last 12; after the next, left is negative and the button is gone.
    const int32_t left = total - wanted->shown;
    // Only ever shortens the list. Without the test, resize would lengthen a short one with zeros,
    // and model 0 would appear in the extra places.
    if (left > 0) found.resize(static_cast<size_t>(wanted->shown));
    Tiles(ui, found);
    if (left < 1) return;
    ui.Button("Показать ещё " + std::to_string(std::min(PageSize, left)),
              [refresh = ui.Refresh] {
                  wanted->shown += PageSize;
                  refresh();
              },
              Btn::Glass, {.icon = Ic::Down, .h = 46});
}
