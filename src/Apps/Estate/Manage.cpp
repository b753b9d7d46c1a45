// The sheet in which the owner decides what one object does: its name, its tenants, its price, its
// improvements.
#include <algorithm>
#include <cmath>

#include "Apps/Estate/EstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = EstateApp;

// The pointer is weak, so it doesn't keep a closed sheet alive. Manage() sets it, and AskToSell()
// uses it to close the sheet once the object is sold.
std::weak_ptr<SheetView> sheet;  // the one opened last

// While an action waits for its answer, the label changes and the button is disabled, so a second
// request can't be started from it.
void Button(Ui& ui, const std::string& text, Ic icon, Action action, float height = 42) {
    ui.Button(App::acting ? "Подождите…" : text, std::move(action), Btn::Glass,
              {.icon = icon, .enabled = !App::acting, .h = height, .textSize = 13});
}

void Name(Ui& ui, const NEstate& e) {
    auto& choice = *App::choice;
    // The choice remembers whose name is being typed. When another object is opened, the exchange
    // returns the old id, the ids differ, and the field is filled with the stored name. On a
    // redraw for the same object the ids match, so a half-typed name survives.
    if (std::exchange(choice.named, e.id) != e.id) choice.name = e.name;
    ui.Section("Название");
    ui.Input("Название объекта", choice.name, [](const std::string& typed) { App::choice->name = typed; },
             {.limit = NEstate::LongestName, .icon = Ic::Edit});
    // The name is read from the choice when the button is pressed, not when it is drawn, so the
    // request has the latest text.
    auto save = ui.Button(App::acting ? "Подождите…" : "Сохранить название",
                          [id = e.id] { App::Act({.id = id, .act = "rename", .name = App::choice->name}); },
                          Btn::Glass, {.icon = Ic::Check, .enabled = !App::acting, .h = 40});
    // The button shows only if the text differs from the stored name. Spaces at either end are
    // ignored, so adding one does not bring it up.
    const auto show = [save, name = e.name] {
        save->object().SetActive(Strings::Trim(App::choice->name) != name);
    };
    // Called at once, so an unchanged name starts with the button hidden.
    show();
    ui.Live(show, 0.1f);  // it comes while he types
}

// A contract with the state --------------------------------------------------------------------------------

void AskToEndContract(int64_t id) {
    // Only the id is kept for the answer. The act is the same one that a tenant sends to end his
    // lease.
    Phone::I->Alert("Расторгнуть госконтракт?",
                    "Накопленный доход придёт во «Входящие», объект станет свободным.",
                    {{"Отмена", {}, Btn::Secondary},
                     {"Расторгнуть", [id] { App::Act({.id = id, .act = "lease_end"}); }, Btn::Danger}});
}

void StateContracts(Ui& ui, const NEstate& e, const std::vector<int32_t>& terms) {
    ui.Sub(
        "Долгосрочный контракт: государство платит каждый игровой день, длиннее срок — выше ставка. Пока "
        "объект сдан, бонус бизнесу он не даёт.",
        12);
    auto list = ui.List();
    // Terms and rates are matched by position, and the shorter list sets the limit: three terms
    // with two rates give two rows, with no read past the end.
    for (size_t i = 0; i < std::min(terms.size(), e.stateRent.size()); i++) {
        const int32_t days = terms[i];
        const int64_t rent = e.stateRent[i];
        // The total is the daily rate times the term: 2 000 a day for 30 days shows 60 000. The
        // request names only the term, not the rate.
        list.Item(
            Ic::Doc, App::Sky, App::Days(days), Fmt::Rub(rent) + " в день · всего " + Fmt::Short(rent * days),
            "Подписать",
            [id = e.id, days] { App::Act({.id = id, .days = days, .act = "lease_state"}, Sfx::Win); },
            App::Gold);
    }
}

void StateContract(Ui& ui, const NEstate& e, const std::vector<int32_t>& terms) {
    ui.Section("Госконтракт");
    // Offers appear only for a free object. A lease to a firm gets an explanation, and whatever
    // remains is treated as a running contract with the state.
    if (e.lease == NEstate::Free) return StateContracts(ui, e, terms);
    if (e.lease == NEstate::ToFirm) {
        ui.Sub("Объект сдан фирме " + Literal(e.tenantNick) +
               " — заключить госконтракт можно после окончания аренды.");
        return;
    }
    ui.Sub("Государство платит " + Fmt::Rub(e.leaseRent) +
           " в игровой день. Доход копится — забирайте его кнопкой «Забрать».");
    Button(ui, "Расторгнуть госконтракт", Ic::Cross, [id = e.id] { AskToEndContract(id); });
}

// The exchange ---------------------------------------------------------------------------------------------

void Withdraw(int64_t id, int32_t kind) { App::Act({.id = id, .kind = kind, .on = false, .act = "list"}); }

void AskForRent(const NEstate& e, int32_t days) {
    const auto range = "От " + Fmt::Rub(e.rentMin) + " до " + Fmt::Rub(e.rentMax) + " в игровой день";
    // The greatest amount is passed before the least, as in AskForPrice(). The limits in the text
    // are the same two values.
    Widgets::AmountSheet(
        "Ставка аренды на " + App::Days(days), range, e.rentMax, e.rentMin,
        [id = e.id, days](int64_t rent) {
            // Listing and withdrawing are one act: here the flag is on, in Withdraw() it is off.
            // The kind keeps the rent listing apart from the sale listing.
            App::Act(
                {.id = id, .rent = rent, .days = days, .kind = NEstateReq::Rent, .on = true, .act = "list"});
        },
        &App::th);
}

void RentToFirms(Ui& ui, const NEstate& e, const std::vector<int32_t>& terms) {
    ui.Section("Аренда для фирм");
    // A running lease is tested before the listing, so a let object offers neither a new rate nor
    // a withdrawal.
    if (e.lease != NEstate::Free) {
        ui.Sub("Объект уже сдан.");
        return;
    }
    if (e.forRent) {
        ui.Sub("Выставлен на биржу: " + Fmt::Rub(e.rentPrice) + " в игровой день, договор на " +
               App::Days(e.rentDays) + ". Фирма платит сразу за весь срок, вы получаете " +
               std::to_string(NEstate::LandlordGets) + "% по дням.");
        return Button(ui, "Снять с аренды", Ic::Cross, [id = e.id] { Withdraw(id, NEstateReq::Rent); });
    }
    // The fee is what is left after the landlord's share: if he got 90%, the text would say 10%.
    ui.Sub("Назначьте ставку от " + Fmt::Rub(e.rentMin) + " до " + Fmt::Rub(e.rentMax) +
               " в игровой день и срок договора. Биржа берёт " + std::to_string(100 - NEstate::LandlordGets) +
               "%.",
           12);
    Ui grid = ui.In(ui.Grid(3, 40, 8));
    // One button for each term. It copies the object, because the sheet that it opens needs the
    // limits of the rate after this drawing is gone.
    for (int32_t days : terms)
        grid.Button(App::Days(days), [e, days] { AskForRent(e, days); }, Btn::Glass,
                    {.enabled = !App::acting, .h = 40});
}

void AskForPrice(const NEstate& e) {
    // The price may run from half the valuation to three times it. For a value of 1 000 001 that
    // is 500 000, as whole division drops the half, to 3 000 003.
    const int64_t least = e.value / 2, most = e.value * 3;
    Widgets::AmountSheet(
        "Цена объекта", "От " + Fmt::Rub(least) + " до " + Fmt::Rub(most) + " · оценка " + Fmt::Rub(e.value),
        most, least,
        [id = e.id](int64_t price) {
            App::Act({.id = id, .price = price, .kind = NEstateReq::Sale, .on = true, .act = "list"});
        },
        &App::th, "",
        [](int64_t price) {
            // The seller sees his share before he agrees, first less the fee, then less what the
            // bailiffs take. Multiplying first keeps the small change: at 95%, 1 250 gives 1 187,
            // while dividing first would give 1 140.
            return "Вы получите " + Fmt::Rub(Game::AfterBailiffs(price * NEstate::SellerGets / 100));
        });
}

void Sale(Ui& ui, const NEstate& e) {
    ui.Section("Продажа на бирже");
    // The lease isn't looked at here: unlike an offer for rent, a sale is possible while the
    // object is let, and the contract passes to the buyer.
    if (!e.forSale) return Button(ui, "Выставить на продажу", Ic::Tag, [e] { AskForPrice(e); });
    ui.Sub("Выставлен за " + Fmt::Rub(e.salePrice) + ". Биржа берёт " +
           std::to_string(100 - NEstate::SellerGets) + "% при продаже.");
    Button(ui, "Снять с продажи", Ic::Cross, [id = e.id] { Withdraw(id, NEstateReq::Sale); });
}

// Improvements ---------------------------------------------------------------------------------------------

void Upgrade(const NEstate& e, int32_t kind, const std::string& what, int64_t cost) {
    const auto work = Strings::Lower(what);
    // The request is built before the dialog opens, so the price sent, the sum charged and the
    // cost in the text are the same even if the data change meanwhile.
    const NEstateReq request{.id = e.id, .price = cost, .kind = kind, .act = "upgrade"};
    const auto pay = [=, title = "Недвижимость: " + work + " · " + e.name] {
        App::Act(request, cost, title, Sfx::Win);
    };
    Phone::I->Alert(
        what + "?",
        "«" + Literal(e.name) + "»: " + work + " за " + Fmt::Rub(cost) + "." + Game::BesidesAccount(cost),
        {{"Отмена", {}, Btn::Secondary}, {"Оплатить", pay, Btn::Primary}});
}

void Improvements(Ui& ui, const NEstate& e) {
    ui.Section("Улучшения");
    if (e.lease != NEstate::Free) ui.Sub("Ставка нынешнего договора не изменится.", 12);
    auto list = ui.List();
    // The helper refers to its surroundings, which is enough because it is called only during this
    // drawing. The action inside it runs later and so copies what it needs.
    const auto row = [&](Ic icon, Color color, const std::string& title, const std::string& text,
                         int64_t cost, int32_t kind, const std::string& what) {
        Action act;
        // A cost below 1 means that there is nothing to buy: the action stays empty and the row
        // shows a dash in place of a price.
        if (cost >= 1) act = [=] { Upgrade(e, kind, what, cost); };
        list.Item(icon, color, title, text, cost < 1 ? "—" : Fmt::Short(cost), act);
    };
    // Class 3 is the top one. Below it the next name is taken one place further on, so class 2
    // reads entry 3, the last that is asked for. A negative class gets an empty name.
    const bool best = e.cls > 2;
    const std::string next = best || e.cls < 0 ? "" : App::ClassNames[static_cast<size_t>(e.cls) + 1];
    row(Ic::Wrench, App::Green, "Капитальный ремонт",
        e.wear < 1 ? "Ремонт не нужен"
                   : "Износ " + std::to_string(e.wear) + "% → 0%: доход и оценка вырастут",
        e.repairCost, NEstateReq::Repair, "Капитальный ремонт");
    // The extra percent is promised only if it would count: the object is free, the player isn't
    // known to lack a business, and the limit has room for at least 1%.
    const bool addsBonus = e.lease == NEstate::Free && !App::NoBusiness() && App::MoreBonus(1) > 0;
    row(Ic::Up, App::Gold, best ? "Высший класс A+" : "Класс " + Literal(e.className) + " → " + next,
        best        ? "Улучшать больше некуда"
        : addsBonus ? "Аренда дороже, бонус бизнесу +1%"
                    : "Аренда дороже",
        e.classCost, NEstateReq::Class, "Класс " + next);
    // The gain is measured against the present area, which is four quarters plus those added. It
    // therefore shrinks with each step: 25%, 20%, 17% and 14%. After four extensions no figure is
    // shown.
    const auto part = std::lrint(100.0 / (4 + e.ext));  // each adds a quarter of the first area
    row(Ic::Plus, App::Sky, "Расширить площадь" + (e.ext < 4 ? " +" + Fmt::Plain(part) + "%" : ""),
        e.ext < 4 ? "Пристройка: аренда и оценка растут вместе с площадью" : "Площадь расширена до предела",
        e.areaCost, NEstateReq::Area, "Расширение площади");
}

// The state buys -------------------------------------------------------------------------------------------

void AskToSell(const NEstate& e) {
    const auto sell = [id = e.id] {
        // The pointer is copied when the player confirms. If he opens another object's sheet
        // before the answer comes, that one isn't closed by mistake.
        App::Act({.id = id, .act = "sell_state"}, [opened = sheet] {
            Sfx::Win();
            // The sheet may have been closed by then, in which case the lock yields nothing.
            if (auto open = opened.lock()) open->Close();
        });
    };
    Phone::I->Alert("Продать государству?",
                    "«" + Literal(e.name) + "» за " + Fmt::Rub(e.sellState) +
                        ". Деньги придут во «Входящие»." + Game::BailiffsLeave(e.sellState),
                    {{"Отмена", {}, Btn::Secondary}, {"Продать", sell, Btn::Danger}});
}

void SaleToState(Ui& ui, const NEstate& e) {
    // Only a lease to a firm blocks this sale; a contract with the state does not. The button
    // stays in place but is disabled.
    const bool rented = e.lease == NEstate::ToFirm;
    ui.Section("Продать государству");
    ui.Sub(rented ? "Пока объект сдан фирме, государство его не выкупает — продайте его на бирже вместе с "
                    "арендатором."
                  : "Сразу и без торга: 75% оценки — " + Fmt::Rub(e.sellState) + ".",
           12);
    ui.Button(App::acting ? "Подождите…" : "Продать государству · " + Fmt::Short(e.sellState),
              [e] { AskToSell(e); }, Btn::Danger,
              {.icon = Ic::Bank, .enabled = !rented && !App::acting, .h = 44});
}

void Build(Ui& ui, int64_t id) {
    const auto state = App::data.Await(ui, App::Route());
    if (!state) return;
    // The object is looked up by its id at every drawing, so the sheet shows the latest data. It
    // may be gone, for instance after a sale, and then a message takes the place of the controls.
    const auto found = std::ranges::find(state->mine, id, &NEstate::id);
    if (found == state->mine.end())
        return ui.Empty(Ic::Building, "Объекта больше нет", "Он продан или ещё не загрузился.");
    // This refers into the list held by the state and is good only for this drawing. Callbacks
    // made below must copy the object or its id.
    const NEstate& e = *found;
    App::Head(ui, e);
    App::Chips(ui, e);
    ui.KV("Оценка", Fmt::Rub(e.value));
    // A building under construction gets its head and valuation only; none of the sections that
    // can change it are drawn.
    if (e.readyAt >= 1) {
        ui.Sub("Объект ещё строится — управлять им можно после завершения стройки.");
        return;
    }
    Name(ui, e);
    StateContract(ui, e, state->terms);
    RentToFirms(ui, e, state->terms);
    Sale(ui, e);
    Improvements(ui, e);
    SaleToState(ui, e);
}

}  // namespace

void EstateApp::Manage(int64_t id) {
    // The sheet keeps just the id and finds the object anew through Build(). The leading colons
    // pick the function of this file over any member of the class with that name.
    sheet = Phone::I->Sheet("Управление объектом", [id](Ui& ui) { ::Build(ui, id); }, &th);
}
