// The tab of premises that the firm rents, and the rules of the trade.
#include <algorithm>

#include "Apps/Estate/EstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = EstateApp;

// The end may pass while the tab is open. Holding the result at zero keeps the timer and the
// refund from going negative.
int64_t Left(const NEstate& e) { return std::max<int64_t>(0, e.leaseTill - NetUi::Now()); }

void AskToEnd(const NEstate& e) {
    // Half the rent for the unused time: at 1 000 a day with 5 game days left, 1 000 × 5 / 2 = 2
    // 500. The multiplication comes before the divisions so that a part of a day counts too.
    const int64_t back = e.leaseRent * Left(e) / Data::GameDay / 2;
    // The sum is worked out once, when the dialog opens, while the lease runs on; hence the
    // "about" in the text. The request carries only the id, not this sum.
    Phone::I->Alert(
        "Расторгнуть аренду?",
        "Вернётся половина неиспользованной суммы — около " + Fmt::Rub(back) +
            ", вторая половина останется арендодателю." + Game::BailiffsLeave(back),
        {{"Отмена", {}, Btn::Secondary},
         {"Расторгнуть", [id = e.id] { App::Act({.id = id, .act = "lease_end"}); }, Btn::Danger}});
}

void LeaseCard(Ui& ui, const NEstate& e) {
    Ui card = ui.In(ui.Card(14, 8));
    App::Head(card, e);
    App::Chips(card, e);
    card.KV("Арендодатель", Literal(e.ownerNick));
    card.KV("Ставка", Fmt::Rub(e.leaseRent) + " в игровой день");
    auto line = card.W("", 12, U::Wt::Regular, App::Dim);
    // The callback keeps copies of the text handle and of the object, because it goes on running
    // after the card has been drawn.
    auto show = [line, e] {
        line->SetText("До конца договора: " + Fmt::Timer(static_cast<double>(Left(e))));
    };
    // The first call fills the line, which was created empty; Live then repeats it so that the
    // time counts down.
    show();
    card.Live(show, 1);
    card.Button(App::acting ? "Подождите…" : "Расторгнуть договор", [e] { AskToEnd(e); }, Btn::Glass,
                {.icon = Ic::Cross, .enabled = !App::acting, .h = 42, .textSize = 13});
}

// The numbers come from the state and from the constants of NEstate, so the text follows a change
// of the rules. Fees are written as the remainder: if the seller got 95%, the row would show −5%.
void Rules(Ui& ui, const NEstateRes& state) {
    const auto num = [](int64_t n) { return std::to_string(n); };
    const struct {
        Ic icon;
        Color color;
        const char* title;
        std::string text;
    } rows[] = {
        {Ic::Building, App::Gold, "Фирма и объекты",
         "Покупать, строить и арендовать может ИП или ООО — до " + num(state.maxOwn) + " своих объектов и " +
             num(state.maxLease) + " арендованных"},
        {Ic::Chart, App::Green, "Бонус бизнесу",
         "Свободный объект фирмы или арендованное помещение — до +" + num(NEstate::MostBonus) +
             "% к выручке бизнесов из «Моего дела»"},
        {Ic::Doc, App::Sky, "Госконтракт",
         "10, 30 или 90 игровых дней: государство платит каждый день, длиннее срок — выше ставка"},
        {Ic::Key, App::Sky, "Аренда фирмам",
         "Арендатор платит сразу за весь срок, владелец получает " + num(NEstate::LandlordGets) +
             "% по дням"},
        {Ic::Wrench, App::Dim, "Износ",
         "+1% каждые " + num(NEstate::DaysPerWear) + " игровых дней (до " + num(NEstate::MostWear) +
             "%) — снижает доход и оценку, лечится ремонтом"},
        {Ic::Bank, App::Red, "Продажа",
         "Государству — сразу за " + num(NEstate::StatePays) +
             "% оценки; игрокам — на бирже за свою цену (−" + num(100 - NEstate::SellerGets) + "%)"},
    };
    ui.Section("Как это работает");
    auto list = ui.List();
    // The rows get an empty action, as they only inform.
    for (auto& row : rows) list.Item(row.icon, row.color, row.title, row.text, "", {});
}

}  // namespace

void EstateApp::Leases(Ui& ui, const State& state) {
    BonusLine(ui, state.bonus);
    ui.Section("Арендую", std::to_string(state.leased.size()) + " из " + std::to_string(state.maxLease));
    // The order of the hints matters: MoreBonus() knows nothing of businesses, so their absence is
    // tested first. Asking it for 1% then tells whether there is any room left under the limit.
    if (state.leased.empty())
        ui.Empty(Ic::Key, "Аренды нет",
                 NoBusiness()       ? "Помещение на бирже пригодится, когда у вас будет бизнес."
                 : MoreBonus(1) < 1 ? "Бонус вашему бизнесу уже наибольший: аренда его не увеличит."
                                    : "Снимите помещение на бирже — ваш бизнес получит прибавку к выручке.");
    // With no leases this draws nothing, yet the search button and the rules still follow.
    for (auto& e : state.leased) LeaseCard(ui, e);
    ui.Button("Найти помещение на бирже",
              [] {
                  // The mode is set before the tab opens, because the exchange reads it while
                  // drawing and would otherwise show whichever mode was chosen last.
                  choice->mode = NEstateReq::Rent;
                  Phone::I->OpenTab(ExchangeTab);
              },
              {.icon = Ic::Search, .h = 46, .textSize = 14});
    Rules(ui, state);
}
