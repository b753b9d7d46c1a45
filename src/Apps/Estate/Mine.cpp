// The tab of the firm's own objects, and their income.
#include <algorithm>

#include "Apps/Estate/EstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = EstateApp;

constexpr int64_t UntilBooked = 3;  // seconds after a construction until the server is asked for the building

// The landlord's share is taken only from a firm's rent; the state's rate counts in full. If the
// share were 90%, a rent of 1 000 would give 900 from a firm and 1 000 from the state.
int64_t IncomeOfDay(const NEstate& e) {
    return e.lease == NEstate::ToFirm ? e.leaseRent * NEstate::LandlordGets / 100 : e.leaseRent;
}

void Figures(Ui& ui, const NEstateRes& state) {
    int64_t value = 0, rent = 0;
    for (auto& e : state.mine) {
        value += e.value;
        // A free object adds to the total value but not to the daily rent.
        if (e.lease != NEstate::Free) rent += IncomeOfDay(e);
    }
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Building, "Объектов",
              std::to_string(state.mine.size()) + " / " + std::to_string(state.maxOwn), ui.T.accent);
    grid.Stat(Ic::Chart, "Стоимость", Fmt::Short(value), App::Green);
    grid.Stat(Ic::Cash, "Аренда/день", Fmt::Short(rent), App::Gold);
}

void Collect(int64_t id, Action then = {}) {
    // The follow-up runs with the success callback, not right after the request is sent.
    // CollectAll() relies on this to take its next step; a single card passes none.
    App::Act({.id = id, .act = "collect"}, [then] {
        Sfx::Win();
        if (then) then();
    });
}

// One after another: each answer tells what is left.
void CollectAll(size_t left) {
    // The data are read again at each step, since the previous answer has changed them; an object
    // picked in advance could be out of date.
    const auto state = App::data.Last();
    // The count starts at the number of objects and falls by one with each request. It ends the
    // chain even if some income stays above zero: with three objects, at most three requests are
    // sent.
    if (!state || left < 1) return;
    const auto next = std::ranges::find_if(state->mine, [](auto& e) { return e.accrued > 0; });
    if (next != state->mine.end()) Collect(next->id, [left] { CollectAll(left - 1); });
}

// The last parameter is the time for which the data were given. It tells whether they already date
// from after the end of construction.
void Construction(Ui& card, const NEstate& e, int64_t told) {
    auto line = card.W("", 14, U::Wt::SemiBold, App::Gold);
    auto bar = card.Bar(0, App::Gold, 6);
    // The callback is mutable because its flag must last from one tick to the next.
    card.Live(
        [line, bar, told, from = e.created, till = e.readyAt, asked = false]() mutable {
            const int64_t now = NetUi::Now(), left = till - now;
            line->SetText(left < 1 ? "Стройка завершена — обновляем…"
                                   : "Стройка: готово через " + Fmt::Timer(static_cast<double>(left)));
            const auto whole = static_cast<float>(till - from);
            // The bar shows the part of the time that has passed: from 1 000 to 1 600, a clock at
            // 1 300 gives 0.5. An empty span counts as complete, which also avoids a division by
            // zero, and the clamp covers a clock outside the span.
            Ui::SetBar(bar, whole <= 0 ? 1 : std::clamp(static_cast<float>(now - from) / whole, 0.0f, 1.0f));
            // New data are requested once, at least 3 seconds after the end: 2 seconds past it is
            // still too early. The second test stops a loop, because a redraw makes a new callback
            // with a fresh flag, and data from after the wait need no further request. The flag is
            // tested last, so it is set only when the request really goes out.
            if (-left < UntilBooked || told >= till + UntilBooked || std::exchange(asked, true)) return;
            App::data.Expire();
        },
        0.5f);
}

void Lease(Ui& card, const NEstate& e) {
    card.KV("Арендатор", e.lease == NEstate::ToState ? "Государство" : Literal(e.tenantNick));
    card.KV("Доход", Fmt::Rub(IncomeOfDay(e)) + " в игровой день", App::Gold);
    auto line = card.W("", 12, U::Wt::Regular, App::Dim);
    // Only the end of the lease is copied, as the timer needs nothing else from the object.
    auto show = [line, till = e.leaseTill] {
        const auto left = static_cast<double>(std::max<int64_t>(0, till - NetUi::Now()));
        line->SetText("До конца договора: " + Fmt::Timer(left));
    };
    show();
    card.Live(show, 1);
}

void Vacancy(Ui& card, const NEstate& e) {
    const int32_t bonus = App::BonusOf(e);
    // The bonus may be zero although the object has one of its own, if those before it have used
    // up the limit. The player is then advised to let it.
    if (bonus < 1 || App::NoBusiness()) {
        card.W("Свободен — сдайте его, чтобы получать доход", 13, U::Wt::Medium, App::Dim);
        return;
    }
    card.W("Свободен — работает на вашу фирму: +" + std::to_string(bonus) + "% к выручке бизнеса", 13,
           U::Wt::Medium, App::Green);
}

void MineCard(Ui& ui, const NEstate& e, int64_t told) {
    Ui card = ui.In(ui.Card(14, 8));
    card.Root->SetName("Estate" + std::to_string(e.id));
    App::Head(card, e);
    App::Chips(card, e);
    if (e.forSale) card.W("На продаже за " + Fmt::Rub(e.salePrice), 13, U::Wt::Medium, App::Pink);
    if (e.forRent)
        card.W("Сдаётся фирмам: " + Fmt::Rub(e.rentPrice) + " в день, договор на " + App::Days(e.rentDays),
               13, U::Wt::Medium, App::Sky);
    // An unfinished building shows its progress and nothing more: no lease, no income and no
    // buttons.
    if (e.readyAt >= 1) return Construction(card, e, told);
    e.lease != NEstate::Free ? Lease(card, e) : Vacancy(card, e);
    // The test uses the raw income, but the figure is what remains after the bailiffs.
    if (e.accrued > 0) card.KV("К выплате", Fmt::Rub(Game::AfterBailiffs(e.accrued)), App::Green);
    Ui buttons = card.In(card.Row(42, 8));
    if (e.accrued > 0)
        buttons.FlexButton(App::acting ? "Ждём…" : "Забрать", [id = e.id] { Collect(id); }, Btn::Success,
                           {.icon = Ic::Cash, .enabled = !App::acting, .h = 42});
    // This button stays enabled during an action, since it only opens the sheet, where the
    // controls guard themselves.
    buttons.FlexButton("Управлять", [id = e.id] { App::Manage(id); }, Btn::Glass,
                       {.icon = Ic::Gear, .h = 42});
}

}  // namespace

void EstateApp::Mine(Ui& ui, const State& state) {
    Figures(ui, state);
    BonusLine(ui, state.bonus);
    int64_t waiting = 0;
    // The raw sums are added first, and the bailiffs' part is taken once from the total when the
    // button is drawn.
    for (auto& e : state.mine) waiting += e.accrued;
    if (waiting > 0)
        ui.Button(acting ? "Подождите…" : "Забрать доход · " + Fmt::Short(Game::AfterBailiffs(waiting)),
                  [all = state.mine.size()] { CollectAll(all); }, Btn::Success,
                  {.icon = Ic::Cash, .enabled = !acting, .h = 46, .textSize = 14});
    if (state.mine.empty())
        ui.Empty(Ic::Building, "Объектов пока нет",
                 "Купите готовое здание или постройте своё во вкладке «Купить».");
    for (auto& e : state.mine) MineCard(ui, e, state.now);
}
