// The exchange, on which firms sell and let their buildings to one another.
#include <algorithm>

#include "Apps/Estate/EstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace {

using App = EstateApp;

// Filters, page length and the button for more cards share this one key. Show() would fail to
// shorten the list if it reset another.
const std::string ListKey = "estate";  // how much of the page is shown

// A rate of 5 000 a day for 30 days gives 150 000. The card, the dialog and the request all take
// the sum from here, so the player pays the figure that he was shown.
int64_t WholeRent(const NEstate& e) { return e.rentPrice * e.rentDays; }

// Another page of the exchange, from its top
auto Show(const Ui& ui, int32_t App::Choice::* filter) {
    // The member pointer tells which field of the choice this callback writes, so one function
    // serves all four filters. The refresh action is copied, because the callback runs after the
    // drawing that made it has ended.
    return [refresh = ui.Refresh, filter](int32_t picked) {
        (*App::choice).*filter = picked;
        // Without the reset, a list lengthened under the old filter would stay as long under the
        // new one. The redraw comes last, since it reads both the choice and the page length.
        Widgets::ResetPage(ListKey);
        refresh();
    };
}

// Each control writes one field of the choice, and Page() reads the same four fields to make the
// request.
void Filters(Ui& ui, const NEstateRes& state) {
    const auto& choice = *App::choice;
    ui.Segments({"Продажа", "Аренда"}, choice.mode, Show(ui, &App::Choice::mode));
    Ui row = ui.In(ui.Row(40, 8));
    // The two special values are tested first, because they stand for a rule and not for a place
    // in the region table.
    const auto region = choice.exchangeRegion == App::AllRegions   ? "Все регионы"
                        : choice.exchangeRegion == App::HomeRegion ? App::City(App::MyRegion())
                                                                   : App::City(choice.exchangeRegion);
    row.FlexButton(region, [pick = Show(ui, &App::Choice::exchangeRegion)] { App::PickRegion(true, pick); },
                   Btn::Glass, {.icon = Ic::Pin, .h = 40});
    // The check guards the index: a choice without an entry in the list of types gets the label
    // for all types.
    const auto type = Data::Has(state.types, choice.exchangeType)
                          ? Literal(state.types[static_cast<size_t>(choice.exchangeType)].name)
                          : "Все типы";
    row.FlexButton(type, [pick = Show(ui, &App::Choice::exchangeType)] { App::PickType(pick); }, Btn::Glass,
                   {.icon = Ic::Building, .h = 40});
    ui.Segments({"Новые", "Дешевле", "Дороже", "Площадь"}, choice.sort, Show(ui, &App::Choice::sort));
}

std::string Page() {
    const auto& choice = *App::choice;
    // The home region is kept as a special value in the choice and turned into a real number only
    // here, so it follows the player's region. The value for all regions is sent as it is.
    const int32_t region = choice.exchangeRegion == App::HomeRegion ? App::MyRegion() : choice.exchangeRegion;
    // Every filter is part of the address, so a change of any of them asks for another page.
    // Region 7, type 2, mode 0 and sort 1 give "region=7&type=2&mode=0&sort=1".
    return Format("/api/estate/market?region={0}&type={1}&mode={2}&sort={3}",
                  {std::to_string(region), std::to_string(choice.exchangeType), std::to_string(choice.mode),
                   std::to_string(choice.sort)});
}

void ConfirmBuyPlayer(const NEstate& e) {
    // The capture copies the whole object, since the player may answer after the page that holds
    // it has been replaced. The price sent is therefore the one in the dialog.
    const auto buy = [=] {
        App::Act({.id = e.id, .price = e.salePrice, .act = "buy_player"}, e.salePrice,
                 "Покупка недвижимости: " + e.name, Sfx::Win);
    };
    Phone::I->Alert("Купить объект?",
                    "«" + Literal(e.name) + "» — " + Literal(e.typeName + ", " + e.city) + ".\nЦена " +
                        Fmt::Rub(e.salePrice) + "." +
                        (e.lease != NEstate::Free ? "\nДействующая аренда переходит к вам." : "") +
                        Game::BesidesAccount(e.salePrice),
                    {{"Отмена", {}, Btn::Secondary}, {"Подписать ЭЦП", buy, Btn::Primary}});
}

// What the premises would add to his businesses
std::string Gain(const NEstate& e) {
    // The order of the tests matters: an object without a bonus adds no line at all, and a missing
    // business is reported before the limit is looked at.
    if (e.bonus < 1) return {};
    if (App::NoBusiness()) return "\nБонуса к выручке не будет: бизнеса у вас нет.";
    // Only the part that still fits under the limit is promised. If the limit were 20 and 18 were
    // in use, a bonus of 5 would be announced as 2.
    const int32_t more = App::MoreBonus(e.bonus);
    return more < 1 ? "\nБонус вашему бизнесу не вырастет: он уже наибольший."
                    : "\nВаш бизнес получит +" + std::to_string(more) + "% к выручке.";
}

void ConfirmRent(const NEstate& e) {
    // The whole term is paid at once, so the price is the full sum and not the daily rate. The
    // object is copied for the same reason as in ConfirmBuyPlayer.
    const auto rent = [=] {
        App::Act({.id = e.id, .price = WholeRent(e), .days = e.rentDays, .act = "rent"}, WholeRent(e),
                 "Аренда помещения: " + e.name, Sfx::Win);
    };
    Phone::I->Alert("Арендовать помещение?",
                    "«" + Literal(e.name) + "» у игрока " + Literal(e.ownerNick) + " на " +
                        App::Days(e.rentDays) + ".\nК оплате сразу " + Fmt::Rub(WholeRent(e)) + " (" +
                        Fmt::Rub(e.rentPrice) + " в день)." + Gain(e) +
                        "\nРасторгнуть досрочно можно — вернётся половина неиспользованной суммы." +
                        Game::BesidesAccount(WholeRent(e)),
                    {{"Отмена", {}, Btn::Secondary}, {"Подписать", rent, Btn::Primary}});
}

void ForRent(Ui& card, const NEstate& e, bool may) {
    card.KV("Аренда", Fmt::Rub(e.rentPrice) + " в игровой день", App::Gold);
    card.KV("Договор", App::Days(e.rentDays) + " · всего " + Fmt::Rub(WholeRent(e)));
    // The owner sees his own listing without a button. For others the button stays visible but
    // disabled when may is false.
    if (!e.mine)
        card.Button(App::acting ? "Подождите…" : "Арендовать · " + Fmt::Short(WholeRent(e)),
                    [e] { ConfirmRent(e); }, {.icon = Ic::Key, .enabled = may, .h = 44});
}

void ForSale(Ui& card, const NEstate& e, bool may) {
    card.KV("Цена", Fmt::Rub(e.salePrice), App::Gold);
    // The contract goes with the building, so the buyer is told before he opens the dialog, which
    // says it again.
    if (e.lease != NEstate::Free)
        card.Sub("Продаётся вместе с действующим договором аренды — доход переходит к покупателю.", 11);
    if (!e.mine)
        card.Button(App::acting ? "Подождите…" : "Купить · " + Fmt::Short(e.salePrice),
                    [e] { ConfirmBuyPlayer(e); }, {.icon = Ic::Check, .enabled = may, .h = 44});
}

void MarketCard(Ui& ui, const NEstate& e, bool firm) {
    Ui card = ui.In(ui.Card(14, 8));
    App::Head(card, e);
    App::Chips(card, e);
    card.KV("Владелец", Literal(e.ownerNick));
    card.KV("Оценка", Fmt::Rub(e.value));
    // Two conditions must hold: the player has a firm, and no other action is waiting for its
    // answer.
    const bool may = firm && !App::acting;
    // Any mode other than rent is drawn as a sale.
    App::choice->mode == NEstateReq::Rent ? ForRent(card, e, may) : ForSale(card, e, may);
    if (e.mine) card.Sub("Это ваш объект", 12);
}

}  // namespace

void EstateApp::Exchange(Ui& ui, const State& state) {
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom, 16));
    Ui row = hero.In(hero.Row(-1, 12));
    row.IconBadge(Ic::Chart, White, 42);
    row.TwoLine("Биржа недвижимости", "Здания других фирм на продажу и помещения в аренду — по регионам", 15,
                White, White.WithAlpha(0.8f));
    if (!state.firm) FirmBanner(ui);
    // The filters are drawn before the answer is awaited, so the player can still change them
    // while the page loads or when nothing was found.
    Filters(ui, state);
    const auto page = market.Await(ui, Page());
    // There is nothing to count or draw until an answer is here.
    if (!page) return;
    const auto total = static_cast<int>(page->market.size());
    if (!total)
        return ui.Empty(
            Ic::Building,
            choice->mode == NEstateReq::Rent ? "Помещений в аренду нет" : "Объектов на продаже нет",
            "Загляните позже или выберите другой регион. Свои объекты выставляйте во вкладке «Мои "
            "объекты».");
    // The page length may exceed what was found, so the smaller number bounds the index. With 45
    // found and a length of 20, 20 cards are drawn; with 12 found, 12.
    const int shown = std::min(total, Widgets::PageSize(ListKey));
    for (int i = 0; i < shown; i++) MarketCard(ui, page->market[static_cast<size_t>(i)], state.firm);
    Widgets::MoreButton(ui, ListKey, shown, total);
}
