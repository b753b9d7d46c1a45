// What the player's company owes to the state, and has paid.
#include <cmath>

#include "Apps/Gos/GosApp.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

// What is owed may have grown while the question was open: only the sum that was read is paid.
static void Pay(int64_t sum) {
    // With 5 000 in the question and 7 000 owed at the tap, the sums differ, PayBizArrears is not
    // called and SumChanged becomes the refusal.
    const auto why = Game::S->bizArrears == sum ? Game::PayBizArrears() : Game::SumChanged;
    if (why.empty()) Sfx::Win();
    Phone::I->Res(why, "Задолженность погашена");
    Phone::I->RefreshNow();  // a refusal may mean that the page is out of date
}

// The text and the handler take the debt at the same moment, so the copy that Pay later compares
// is the sum that he read.
static void AskToPay() {
    Phone::I->Alert("Погасить задолженность?",
                    "С основного счёта спишется " + Fmt::Rub(Game::S->bizArrears) + ". На счёте: " +
                        Fmt::Rub(Game::S->account) + "." + Game::BesidesAccount(Game::S->bizArrears),
                    {{"Отмена", {}, Btn::Ghost}, {"Оплатить", [sum = Game::S->bizArrears] { Pay(sum); }}});
}

static void Arrears(Ui& ui) {
    // One reading decides the whole panel: a positive debt turns it crimson, changes the words and
    // adds the button; zero gives the gold panel without one.
    const int64_t owed = Game::S->bizArrears;
    Ui panel = owed > 0 ? Lux::Panel(ui, LuxMetal::Crimson, U::Hex("#2A0A10"), U::Hex("#090304"),
                                     {1, 0.3f, 0.35f, 0.14f}, 18, 6)
                        : Lux::Panel(ui, GosApp::M, GosApp::PanelTop, GosApp::PanelBottom,
                                     GosApp::GoldHi.WithAlpha(0.12f), 18, 6);
    Lux::Figure(panel, "Задолженность", Fmt::Rub(owed), owed > 0 ? GosApp::Red : White);
    panel.W(owed > 0 ? "Пока долг не погашен, к тендерам не допускают. Погашение — с основного счёта."
                     : "Все налоги и взносы уплачены",
            12, U::Wt::Medium, Lux::Dim, Align::MiddleCenter);
    // The question can be opened only from a panel that had something to pay.
    if (owed > 0)
        panel.Button("Оплатить " + Fmt::Rub(owed), AskToPay, Btn::Glass, {.icon = Ic::Card, .h = 46});
}

void GosApp::BizTaxPage(Ui& ui) {
    const auto& state = *Game::S;
    const int32_t form = state.bizForm;
    // Form 0 ends here, before the arrears panel and the table lookups, so nothing below has to
    // deal with a player without a status.
    if (form == 0)
        return ui.Empty(Ic::Briefcase, "Нет статуса",
                        "Налоги бизнеса появятся после регистрации самозанятого, ИП или ООО (раздел «Статус» "
                        "выше).");
    Arrears(ui);
    Ui box = Box(ui, 14, 4);
    // A rate such as 0.06 times 100 may land just under 6, and the cast below cuts off the
    // fraction. Rounding first keeps it from reading as 5.
    const auto rate = std::nearbyint(Game::BizTax(form) * 100);
    box.KV("Статус", Data::At(Game::BizFormsFull(), form));
    box.KV("Ставка налога",
           std::to_string(static_cast<int>(rate)) + "% с выручки — удерживается автоматически");
    box.KV("Удержано налогов", Fmt::Rub(state.bizTax));
    // Left out when nothing is due, instead of showing a zero payment.
    if (const int64_t daily = Game::DailyCosts(); daily > 0)
        box.KV("Обязательные платежи", Fmt::Rub(daily) + " в игровой день");
    box.KV("Взносы и офисы всего", Fmt::Rub(state.bizCosts));
    ui.Sub(
        "Налог с выручки удерживается сразу с каждой выплаты, поэтому долг по нему не копится. Долг "
        "возникает, когда в день списания взносов или штрафа ФНС на счёте не хватило денег — его можно "
        "погасить здесь в любой момент, иначе он спишется сам при следующем платеже.",
        12);
}
