// The showroom's models, which a dealer may resell.
#include <algorithm>
#include <set>

#include "Apps/MyBrand/MyBrandApp.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/SearchFor.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Showroom.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = MyBrandApp;

// The key under which the list's page size is kept. PageSize, ResetPage and MoreButton must all
// get this one, or a reset would miss the list.
constexpr auto Paging = "brand.lineup";

struct Filter {
    std::string text;
    int32_t cls = -1;  // -1 = all
};
Game::OfPlayer<Filter> filter;

// A row is an index into Data::Cars and isn't checked here. The same number travels to the server
// as baseModel.
const CarModel& ModelAt(int32_t row) { return Data::Cars()[size_t(row)]; }

// Keeps the showroom's rows that match both class and text, cheapest first; rows of equal price
// stay in the showroom's order.
std::vector<int32_t> Found() {
    const SearchFor wanted(filter->text);
    std::vector<int32_t> rows;
    for (const int32_t row : Game::ShowroomModels())
        if ((filter->cls < 0 || ModelAt(row).cls == filter->cls) && wanted.In(ModelAt(row).name))
            rows.push_back(row);
    std::ranges::stable_sort(rows, {}, [](int32_t row) { return ModelAt(row).p1; });
    return rows;
}

// The model enters the lineup at its base price and on sale at once. The price can be changed
// later on the model's page.
void Add(int32_t row) {
    const auto& car = ModelAt(row);
    App::asking.Ask(
        "/api/brand/model", NBModelReq{.baseModel = row, .price = car.p1, .onSale = true},
        [&car](auto&) { Phone::I->Toast(car.name + " — в линейке. Запустите производство на заводе"); });
}

}  // namespace

void MyBrandApp::Lineup(Ui& ui) {
    ui.Sub(
        "Выберите модели из автосалона. Закупка у завода — 88% от базовой цены, продаёте по своей цене "
        "(94–100%). С каждой продажи — налог 13% с прибыли (VIP — без налога). Маржа дилера — 6–12% с "
        "машины. По минимальной цене (94%) машины продаются сразу.",
        12);
    ui.Input("Марка или модель", filter->text,
             [refresh = ui.Refresh](auto& text) {
                 filter->text = text;
                 // Another search gives another list, so the number of rows opened for the old one
                 // no longer applies.
                 Widgets::ResetPage(Paging);
                 refresh();
             },
             {.limit = 30, .icon = Ic::Search});
    // Segments count from 0 and "all" is -1, hence the shift by one in both directions: segment 2,
    // "Комфорт", is class 1.
    ui.Segments({"Все", "Эконом", "Комфорт", "Бизнес", "Премиум"}, filter->cls + 1,
                [refresh = ui.Refresh](int picked) {
                    filter->cls = picked - 1;
                    Widgets::ResetPage(Paging);
                    refresh();
                });

    // Rows the brand already has. Its own designs carry a negative baseModel and so match no row.
    std::set<int32_t> own;
    if (const auto brand = Mine())
        for (auto& model : brand->models) own.insert(model.baseModel);
    const auto found = Found();
    if (found.empty()) {
        ui.Sub("Ничего не нашлось — смените класс или очистите поиск.");
        return;
    }
    auto list = ui.List();
    const int all = static_cast<int>(found.size()), shown = std::min(all, Widgets::PageSize(Paging));
    for (int i = 0; i < shown; i++) {
        const int32_t row = found[static_cast<size_t>(i)];
        const auto& car = ModelAt(row);
        const bool has = own.contains(row);
        // A model already in the lineup gets an empty action, so it can't be added twice from
        // here. The purchase price multiplies before it divides: 1000000 * 88 / 100 = 880000.
        list.Item(
            Ic::Car, has ? Green : Gold, car.name,
            "базовая цена ≈ " + Fmt::Short(car.p1) + " · закупка\u00A0≈\u00A0" +
                Fmt::Short(car.p1 * 88 / 100),
            has ? "в линейке" : "добавить", has ? Action() : [row] { Add(row); });
    }
    Widgets::MoreButton(ui, Paging, shown, all);
}
