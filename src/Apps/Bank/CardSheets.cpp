// The sheets of the bank's cards: one card with all that can be done with it, its requisites, and new cards.
#include <algorithm>

#include "Apps/Bank/BankApp.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Cards.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Sync/Social.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = BankApp;
using CardPtr = std::shared_ptr<BankCard>;

// Goes into both the facts of an open card and the text of the offer, so the two quote one rate.
std::string Rate() { return Fmt::Share(Game::CardRate, 1) + " в игровой день"; }  // of the credit card

bool IsCredit(const BankCard& card) { return card.type == BankCard::Credit; }

// The card is held by a shared pointer, as the sheet's callback runs long after this function has
// returned.
void Repay(const CardPtr& card) {
    // While the account is arrested the offer is reckoned from cash, and the sheet says so.
    const bool arrested = Game::S->arrested;
    const int64_t have = arrested ? Game::S->cash : Game::S->account;
    // The most he can pay is the lesser of debt and money: 12 000 owed with 5 000 at hand gives 5
    // 000. An account at -300 gives 0.
    Widgets::AmountSheet(
        "Погашение кредитки", arrested ? "Счёт арестован — погашение наличными" : "Со счёта",
        std::max<int64_t>(0, std::min(card->debt, have)), 1,
        [card](int64_t amount) {
            // If he typed 5 000 and the debt has meanwhile sunk to 4 200, then 4 200 is paid, and
            // the message names that sum as well.
            amount = std::min(amount, card->debt);  // the day's payment may have lowered it meanwhile
            Phone::I->Res(Game::RepayCard(amount), "Погашено " + Fmt::Rub(amount));
        },
        &App::th());
}

// The first button differs by card: a credit card is paid off, the others are topped up with cash.
// Depositing and withdrawing concern the common account, so the credit card has no such buttons.
void Actions(Ui& ui, const CardPtr& card) {
    auto row = App::ActionRow(ui);
    auto transfer = [] { NetUi::TransferSheet(); };
    if (IsCredit(*card)) {
        App::RoundAction(row, Ic::Down, "Погасить", [card] { Repay(card); }, true);
        App::RoundAction(row, Ic::Swap, "Перевести", transfer);
    } else {
        App::RoundAction(row, Ic::Plus, "Пополнить", App::DepositCash, true);
        App::RoundAction(row, Ic::Swap, "Перевести", transfer);
        App::RoundAction(row, Ic::Cash, "Снять", App::WithdrawCash);
    }
    App::RoundAction(row, Ic::Doc, "Реквизиты", [card] { App::Requisites(card); });
}

// A credit card ends at the early return, so cashback and the fee below are for the other two
// kinds.
void Facts(Ui& ui, const BankCard& card) {
    Ui list = App::Widget(ui, {.spacing = 4});
    list.KV("Карта", App::CardName(card.type) + " ·· " + App::Last4(card));
    list.KV("Платёжная система", "МИР");
    if (IsCredit(card)) {
        list.KV("Кредитный лимит", Fmt::Rub(card.limit));
        // MaybeColor() leaves the colour to the list; it also gives both branches of the choice
        // one type.
        list.KV("Долг", Fmt::Rub(card.debt), card.debt >= 1 ? MaybeColor(App::Minus) : MaybeColor());
        list.KV("Ставка", Rate());
        list.KV("Мин. платёж", "5%");
        if (card.overdueDays > 0) list.KV("Просрочка", std::to_string(card.overdueDays) + " дн.", App::Minus);
        return;
    }
    const bool premium = card.type == BankCard::Premium;
    list.KV("Кешбэк", premium ? "3% с покупок" : "1% с покупок", App::Plus);
    if (premium) list.KV("Обслуживание", Fmt::Rub(Game::PremiumFee));
}

// Asks first, as the limit of a later card may differ from the present one. The callback keeps its
// own copy of closeSheet, because the alert is answered after this function has ended.
void CloseCard(const Action& closeSheet) {
    // Read before the card is closed, so the figure is a forecast from the present state.
    const int64_t next = Game::CardLimitFor();
    Phone::I->Alert(
        "Закрыть кредитную карту?",
        next < 1 ? "Новую банк сейчас не выдаст." : "Лимит новой карты сейчас — " + Fmt::Rub(next) + ".",
        {{"Оставить", {}, Btn::Ghost},
         {"Закрыть карту",
          [closeSheet] {
              Phone::I->Res(Game::CloseCreditCard(), "Карта закрыта");
              // The action may be empty, and calling an empty one would fail.
              if (closeSheet) closeSheet();
              Phone::I->RefreshNow();
          },
          Btn::Danger}});
}

void BuildCard(Ui& ui, const CardPtr& card) {
    // The sheet may still be open when its card has left the wallet. The shared pointer keeps the
    // object readable, so belonging to the wallet is what has to be tested, before anything else
    // is drawn.
    if (!Game::Has(Game::S->cards, *card))
        return ui.Empty(Ic::Check, "Карта закрыта", "Её больше нет в кошельке.");
    const bool credit = IsCredit(*card);
    App::BigCard(ui.Row(204, 0, Align::MiddleCenter), *card, 320, 200);
    ui.W(credit ? "Доступно по карте" : "Баланс счёта", 13, U::Wt::Medium, App::T2, Align::MiddleCenter);
    // Debit and premium cards have no balance of their own: both show the one account. The credit
    // card shows what may still be borrowed.
    const int64_t amount = credit ? Game::CreditAvail() : Game::S->account;
    U::LE(ui.W(App::BigMoney(amount, 32, false), 32, U::Wt::Bold, White, Align::MiddleCenter), 42);
    Actions(ui, card);
    Facts(ui, *card);
    // Closing is offered once nothing is owed. The button copies ui.Close, since ui is a reference
    // that may not outlive the build.
    if (credit && card->debt <= 0)
        App::Pill(
            App::PillRow(ui), "Закрыть карту", Ic::Cross, [close = ui.Close] { CloseCard(close); }, false);
}

// New cards

std::string Description(int32_t type) {
    if (type == BankCard::Debit)
        return "Бесплатная дебетовая карта. Кешбэк 1% с покупок, кроме сделок с игроками и ставок.";
    if (type == BankCard::Premium)
        return "Премиальная карта: кешбэк 3%. Обслуживание " + Fmt::Rub(Game::PremiumFee) + ". Доступна с " +
               std::to_string(Game::PremiumLevel) + " уровня.";
    // The credit card's text has two independent parts. A player below the level whose limit is 0
    // reads both: from which level the card is given, and that the bank gives none now.
    const auto level = std::to_string(Game::LoanLevel);
    const int64_t limit = Game::CardLimitFor();
    return (Game::LoanLocked() ? "Кредитная карта — с " + level + " уровня. " : "") +
           (limit < 1 ? "Сейчас банк её не выдаёт."
                      : "Лимит до " + Fmt::Rub(limit) + ". Платите в долг где угодно. " + Rate() +
                            ", минимальный платёж 5%.");
}

void Offer(Ui& ui, int32_t type) {
    // A sample for the picture alone; it does not enter the wallet. Opening goes by the type.
    BankCard sample;
    sample.type = type;
    // Gives every kind its own last four digits: 1000 for type 0, 2111 for type 1 and 3222 for
    // type 2.
    sample.number = "2202 •••• •••• " + std::to_string(1000 + 1111 * type);
    // Set whatever the type, though the face reads it for a credit card alone.
    sample.limit = Game::CardLimitFor();
    App::BigCard(ui.Row(200, 0, Align::MiddleCenter), sample, 316, 196);

    Ui about = App::Widget(ui, {.spacing = 8});
    U::LE(about.W(App::CardName(type), 17, U::Wt::SemiBold, White, Align::MiddleLeft), 24);
    about.Sub(Description(type));
    auto row = App::PillRow(about);
    // One card of a kind is enough: if the wallet has this type, the pill is a mere label with an
    // empty action.
    if (std::ranges::any_of(Game::S->cards, [=](auto& card) { return card->type == type; }))
        return App::Pill(row, "Уже оформлена", Ic::Check, {}, false, false);
    App::Pill(row, "Оформить", Ic::Plus, [type, close = ui.Close] {
        if (close) close();
        Phone::I->Res(Game::OpenCard(type), "Карта оформлена!");
    });
}

}  // namespace

// The builder owns a share of the card, so the sheet can be built again even after the wallet has
// let the card go.
void BankApp::CardSheet(const CardPtr& card) {
    Phone::I->Sheet(CardName(card->type), [card](Ui& ui) { BuildCard(ui, card); }, &th());
}

void BankApp::Requisites(const CardPtr& card) {
    auto build = [card](Ui& ui) {
        // May be null when the player has no SIM; the row then shows a dash.
        const NSim* sim = Net::PrimarySim();
        Ui list = Widget(ui, {.spacing = 4});
        list.KV("Номер карты", card->number);
        list.KV("Получатель", Strings::Literal(Game::FullName()));
        list.KV("Банк", "ПАО «Zorozozo»");
        list.KV("Телефон для переводов", sim ? Fmt::PhoneNumber(sim->number) : "—");
        Pill(PillRow(ui), "Скопировать номер", Ic::Doc, [card] {
            Device::SetClipboard(card->number);
            Phone::I->Toast("Номер карты скопирован");
        });
    };
    Phone::I->Sheet("Реквизиты", build, &th());
}

void BankApp::OpenCardSheet() {
    auto build = [](Ui& ui) {
        // The order of this list is the order of the offers. A new kind of card needs a place
        // here, a look in ProductOf, a text in Description and a higher AllCards on the first
        // page.
        for (int32_t type : {BankCard::Debit, BankCard::Credit, BankCard::Premium}) {
            Offer(ui, type);
            ui.Space(8);
        }
    };
    Phone::I->Sheet("Оформить карту", build, &th());
}
