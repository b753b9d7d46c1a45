// One model of the own lineup: what it has brought, its price, and whether it is on show.
#include <algorithm>

#include "Apps/MyBrand/MyBrandApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyers.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Phone.h"

using namespace Engine;
using Game::Buyers::LeastResold;
using Strings::Format;

namespace {

using App = MyBrandApp;

constexpr int32_t LongestPrice = 13;  // digits

Game::OfPlayer<std::map<int64_t, std::string>> typedPrice;  // by model, until it has been saved

// True for a showroom car, whose baseModel is its row in Data::Cars. Row 0 is a real car; own
// designs are negative.
bool Resold(const NBModel& model) { return model.baseModel >= 0; }
// The lowest price allowed for a resold car, rounded down: at 94 percent a value of 1000000 gives
// 940000.
int64_t Lowest(const NBModel& model) { return model.value * LeastResold / 100; }

// Only price and show change; everything else is the server's.
void Save(const NBModel& model, int64_t price, bool onSale, const Action& saved = {}) {
    // The request describes the whole model, so name and colours are sent back as they were.
    App::asking.Ask(
        "/api/brand/model",
        NBModelReq{
            .id = model.id, .name = model.name, .price = price, .colors = model.colors, .onSale = onSale},
        [=](auto&) {
            // Runs with the reply and not with the sending, so a typed price stays in its field
            // while the request is under way. The switch for sale passes no action, hence the
            // test.
            if (saved) saved();
            Phone::I->Toast("Сохранено");
        });
}

void SavePrice(const NBModel& model) {
    auto& typed = *typedPrice;
    // Looks before it reads, since [] on the map would add an empty text for this model. A field
    // that was never touched means the present price.
    const auto text = typed.contains(model.id) ? typed[model.id] : Fmt::Plain(model.price);
    // Text that isn't a number becomes 0 and is left to the check of the least price below.
    const int64_t price = Strings::ToInt(text).value_or(0);
    if (price < CustomCars::LeastPrice) return Phone::I->Toast("Слишком низкая цена", true);
    // Resold cars must stay between Lowest and the market value, both ends allowed. Own designs
    // have just the lower limit above.
    if (Resold(model) && (price > model.value || price < Lowest(model)))
        return Phone::I->Toast(
            Format("Цена этой модели — от {0} до {1} ({2}–100% рыночной)",
                   {Fmt::Short(Lowest(model)), Fmt::Short(model.value), Fmt::Plain(LeastResold)}),
            true);
    Save(model, price, model.onSale, [id = model.id] { typedPrice->erase(id); });
}

void Photo(Ui& ui, const NBModel& model) {
    if (Resold(model))
        ui.Photo(model.baseModel, App::ColorOf(model));
    else
        U::LE(App::BodyArt(ui.Root, model.body, App::ColorOf(model), 18), 190);
}

// Counts other dealers, not their models: any_of takes a dealer once however many entries match. A
// model counts when it is on sale and in stock. Use it for resold cars alone, because own designs
// have no row in baseModel that would tell them apart. Without data yet the answer is 0.
int64_t Competitors(const NBModel& model, int64_t own) {
    const auto all = App::data.Last();
    return !all ? 0 : std::ranges::count_if(all->brands, [&](auto& brand) {
        return brand.id != own && std::ranges::any_of(brand.models, [&](auto& other) {
                   return other.baseModel == model.baseModel && other.onSale && other.stock > 0;
               });
    });
}

void AboutReselling(Ui& ui, const NBModel& model, int64_t brand) {
    ui.Sub(Format("Цена продажи — от {0} до {1} ({2}–100% рыночной). С каждой продажи налог {3}% с прибыли "
                  "(VIP — без налога). По минимальной цене клиенты салона сразу забирают все машины со "
                  "склада.",
                  {Fmt::Short(Lowest(model)), Fmt::Short(model.value), Fmt::Plain(LeastResold),
                   Fmt::Plain(CustomCars::ProfitTax)}),
           12);
    const int64_t others = Competitors(model, brand);
    ui.Sub(others > 0 ? Format("Эту модель {0} ещё {1} {2}: рынок насыщен — покупателей меньше, и больше их "
                               "уходит к тому, у кого дешевле. По минимальной цене машины уходят сразу.",
                               {Fmt::Plural(others, "продаёт", "продают", "продают"), Fmt::Plain(others),
                                Fmt::Plural(others, "дилер", "дилера", "дилеров")})
                      : "Эту модель сейчас продаёте только вы — все её покупатели ваши.",
           12);
}

void Economy(Ui& ui, const NBModel& model) {
    const int64_t profit = model.price - model.cost;
    // A loss isn't taxed, which the max ensures, and VIP pays nothing. With a price of 1000000, a
    // cost of 880000 and 13 percent, the profit is 120000, the tax 15600 and the margin 104400,
    // shown as 10.4%.
    const int64_t tax = Game::Vip() ? 0 : std::max<int64_t>(0, profit) * CustomCars::ProfitTax / 100,
                  margin = profit - tax;
    auto earned = Fmt::RubSigned(margin);
    // A price of 0 has no percentage, and the test spares the division by it.
    if (model.price >= 1) earned += " · " + Fmt::UpTo(double(margin) * 100 / double(model.price), 1) + "%";
    Ui card = ui.In(ui.Card(14, 4));
    card.KV("Себестоимость", Fmt::Rub(model.cost));
    card.KV("Рыночная цена", Fmt::Rub(model.value));
    card.KV("Цена продажи", Fmt::Rub(model.price), App::Gold);
    card.KV("Маржа с машины", earned, margin < 0 ? App::Red : App::Green);
    if (tax > 0) card.KV("Налог с прибыли " + Fmt::Plain(CustomCars::ProfitTax) + "%", Fmt::Rub(tax));
    card.KV("Тираж", Format("выпущено {0} из {1}", {Fmt::Num(model.made), Fmt::Num(model.limit)}));
}

}  // namespace

void MyBrandApp::ModelAdmin(Ui& ui, int64_t id) {
    if (!data.Await(ui)) return;  // customers buy while the page is open
    const auto brand = Mine();
    const auto found = brand ? ModelOf(*brand, id) : nullptr;
    if (!found) return ui.Empty(Ic::Car, "Модель не найдена", "");
    // A copy, because the actions below run later, when fresh data may have replaced the brand
    // that found points into.
    const NBModel model = *found;
    Photo(ui, model);
    if (Resold(model)) AboutReselling(ui, model, brand->id);
    Ui tiles = ui.In(ui.Grid(3, 64, 8));
    Tile(tiles, "На складе", Fmt::Plain(model.stock), Green);
    Tile(tiles, "Продано", Fmt::Plain(model.sold), Gold);
    Tile(tiles, "В работе", Fmt::Plain(model.queued), Blue);
    Economy(ui, model);

    ui.Caption("Цена продажи, ₽");
    // Typed text goes before the saved price, so a redraw on fresh data doesn't wipe what the
    // player is entering.
    ui.Input("Цена", typedPrice->contains(id) ? (*typedPrice)[id] : Fmt::Plain(model.price),
             [id](auto& text) { (*typedPrice)[id] = text; },
             {.limit = LongestPrice, .content = int(InputField::Content::Whole), .icon = Ic::Tag})
        ->HoldsSum();
    ui.ToggleRow(Ic::Car, Gold, "В продаже", "Показывать на витрине", model.onSale,
                 [model, refresh = ui.Refresh](bool on) {
                     // While another request is running the switch isn't saved; the redraw puts it
                     // back to the model's state.
                     if (asking) return refresh();
                     // Sends the saved price and not the typed one: the switch must not slip in a
                     // price that SavePrice hasn't checked.
                     Save(model, model.price, on);
                 });
    // Sets the lowest price, puts the car on sale and drops the typed price in one go. It is
    // disabled when the price is already at the minimum or below it.
    if (Resold(model))
        ui.Button("Продавать сразу — " + Fmt::Short(Lowest(model)) + " (минимум)",
                  [model] { Save(model, Lowest(model), true, [id = model.id] { typedPrice->erase(id); }); },
                  Btn::Glass, {.icon = Ic::Bolt, .enabled = Lowest(model) < model.price && !asking, .h = 44});
    ui.Button(asking ? "Сохраняем…" : "Сохранить цену", [model] { SavePrice(model); },
              {.icon = Ic::Check, .enabled = !asking, .h = 48});
    // The index of the factory tab, which must agree with the order in Tabs() and in Build.
    ui.Button("В производство", [] { Phone::I->SelectTab(2); }, Btn::Glass, {.icon = Ic::Factory, .h = 44});
}
