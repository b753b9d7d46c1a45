// The supplies of a business, what more of them costs, and the plant that they come from.
#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/Owner.h"
#include "Engine/Strings.h"
#include "Game/Company/Firms.h"
#include "Game/Fmt.h"
#include "UI/Dashboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace WorksUi {
namespace {

// The texts turn points into percent by dividing by 10 and call this step 100%, which agrees only
// as long as a full stock is 1000 points.
constexpr int32_t Full = Game::Firms::FullStock;

// It has no path of its own, because the list depends on the goods; SupplierSheet gives the path
// when it awaits it.
Answer<NWorksRes> suppliers;

// A producer does not buy from a plant. For the rest, a supplier without a name counts as the
// state, both in the price and in what SupplierBlock shows.
bool FromPlant(const NWork& work) { return !work.prod && work.supplier > 0 && !work.supplierName.empty(); }

// For the state, a stock of 0 and a discount of 0 are passed in, so the supplier fields of the
// business have no part in the price.
int64_t SupplyCost(const NWork& work, int32_t points) {
    const bool plant = FromPlant(work);
    return Game::Firms::PriceOfSupplies(work.supplyCost, points, plant ? work.supplierStock : 0,
                                        plant ? work.supplierPct : 0)
        .price;
}

void TopUp(Ui& row, const NWork& work, int32_t step) {
    // The step is cut to the room that is left: with 800 of 1000, a step of 500 buys 200 points.
    // At a full stock nothing is left, so the cost drops out of the label and the button is
    // disabled.
    const int32_t points = std::min(step, Full - work.supplies);
    const int64_t cost = SupplyCost(work, points);
    const auto label = acting ? "Ждём…"
                              : (step == Full ? "До 100%" : "+" + std::to_string(step / 10) + "%") +
                                    (points > 0 ? "\n" + Fmt::Short(cost) : "");
    // The points and the price are fixed at the drawing, so what is sent and paid is what the
    // label promised, even if the supplies have changed since.
    row.FlexButton(label,
                   [id = work.id, points, price = Price{cost, "Запасы: " + work.name}] {
                       Manage(id, "supply", {.amount = points, .open = true}, "Запасы пополнены", price);
                   },
                   Btn::Glass, {.enabled = points > 0 && MayPay(cost) && !acting, .h = 44, .textSize = 13});
}

// The supplier ----------------------------------------------------------------------------------------------

void Choose(int64_t business, int64_t plant, const std::string& name, const Action& close) {
    // The sheet closes at once, without waiting for the answer; the outcome arrives as a toast
    // through Manage.
    close();
    // The plant's id travels in the salary field of the request, and 0 there means the state.
    Manage(business, "supplier", {.salary = plant},
           plant > 0 ? "Поставщик — «" + Literal(name) + "»" : "Поставщик — государство");
}

void SupplierSheet(const WorkPtr& work) {
    // The sheet may build itself again when the list arrives, after this function has returned, so
    // the builder holds its own copy of the pointer.
    auto build = [work](Ui& ui) {
        ui.Sub(
            "Заводы игроков вашей отрасли. Магазин берёт запасы у выбранного завода со скидкой, пока у того "
            "есть товар.",
            12);
        auto list = ui.List();
        // Stands before the wait for the list, so going back to the state is possible even when no
        // plants can be loaded.
        list.Item(Ic::Bank, NetUi::Blue, "Государственный поставщик", "Полная цена, товар есть всегда",
                  work->supplier < 1 ? "✓" : "", [=, close = ui.Close] { Choose(work->id, 0, "", close); });
        const auto reply = suppliers.Await(ui, "/api/works/suppliers?cat=" + work->cat);
        if (!reply) return;
        if (reply->suppliers.empty())
            ui.Sub("Заводов этой отрасли пока нет — их открывают в «Моё дело» → «Бизнесы».", 12);
        // A plant with an empty stock is greyed but can still be chosen. The chosen one shows a
        // tick in place of its discount. The id and name are copied because the reply may be
        // replaced before the press.
        for (auto& plant : reply->suppliers)
            list.Item(Ic::Factory, plant.stock < 1 ? U::Hex("#64748B") : NetUi::Green,
                      Literal("«" + plant.name + "» · " + plant.ownerNick),
                      Format("склад {0} · покупателей {1}",
                             {Fmt::Short(plant.stock), std::to_string(plant.buyers)}) +
                          (plant.online ? " · в сети" : ""),
                      work->supplier == plant.id ? "✓" : "−" + std::to_string(plant.b2bPct) + "%",
                      [=, id = plant.id, name = plant.name, close = ui.Close] {
                          Choose(work->id, id, name, close);
                      });
    };
    Phone::I->Sheet("Поставщик: " + CatGoods(work->cat), build, &BizApp::th);
}

}  // namespace

// Points used by one shift. It reads the last catalogue that came and does not ask for one;
// without it, or if the type is not listed, the general figure from Firms serves. The salaries use
// it too, to choose their advice.
int32_t SupplyUse(const NWork& work) {
    if (const auto known = types.Last())
        for (auto& type : known->types)
            if (type.id == work.type) return type.supplyUse;
    return Game::Firms::SuppliesOfShift;
}

void Supplies(Ui& ui, const NWork& work) {
    Kit::Head(ui, work.prod ? "Сырьё" : "Запасы", ui.T.accent);
    Ui card = ui.In(ui.Card(14, 6));
    // Red below 15%, amber below 40%. OwnerCard uses the same limits for the list, so change both
    // together.
    const Color color = work.supplies < 150 ? NetUi::Red : work.supplies < 400 ? NetUi::Amber : NetUi::Green;
    card.Bar(Clamp01(static_cast<float>(work.supplies) / Full), color);
    // Whole shifts only: 450 points at 60 a shift last for 7. Negative supplies count as none, and
    // a use of 0 is raised to 1 to avoid dividing by zero.
    const int32_t shifts = std::max(work.supplies, 0) / std::max(SupplyUse(work), 1);
    card.Sub(Format("{0}% · хватит примерно на {1} {2}. Без запасов выручка падает в три раза.",
                    {std::to_string(work.supplies / 10), std::to_string(shifts),
                     Fmt::Plural(shifts, "смену", "смены", "смен")}),
             12);
    Ui row = card.In(card.Row(44, 6));
    for (const int32_t step : {250, 500, Full}) TopUp(row, work, step);
}

void SupplierBlock(Ui& ui, const WorkPtr& work) {
    Kit::Head(ui, "Поставщик товаров", ui.T.accent);
    Ui card = ui.In(ui.Card(14, 6));
    // The same test as in SupplyCost, so the card names the plant exactly when its discount enters
    // the price.
    if (!FromPlant(*work)) {
        card.TwoLine("Государственный поставщик",
                     "Полная цена. С заводом игрока запасы дешевле, а деньги идут игроку", 15);
    } else {
        card.TwoLine(Literal("«" + work->supplierName + "» · " + work->supplierNick),
                     Format("скидка {0}% · на складе {1}",
                            {std::to_string(work->supplierPct), Fmt::Short(work->supplierStock)}),
                     15);
        // One purchase can be split: the plant's stock is used up first and the state supplies the
        // remainder at full price.
        card.Sub(work->supplierStock > 0
                     ? "Запасы покупаются у этого завода со скидкой, пока у него есть товар; "
                       "остальное — у государства по полной цене."
                     : "У завода сейчас пустой склад: запасы покупаются у государства, пока он не "
                       "выпустит товар.",
                 12);
        if (work->b2bBought > 0) card.KV("Куплено у завода", Fmt::Rub(work->b2bBought));
    }
    card.Button(work->supplier > 0 ? "Сменить поставщика" : "Выбрать завод игрока",
                [work] { SupplierSheet(work); }, Btn::Glass, {.icon = Ic::Factory, .h = 42});
}

}  // namespace WorksUi
