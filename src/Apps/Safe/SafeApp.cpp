/*
 * Shows the cash in the safe and moves money between it and the player's hands. Build draws the
 * balance, the two buttons and the rules; a button leads to Put or Take, which ask for an amount.
 * Only the entered amount reaches Game::SafePut or Game::SafeTake, and then the page is refreshed,
 * because the sums on it are read from Game::S while it is built.
 */
#include "Apps/Safe/SafeApp.h"

#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

const Color SafeApp::Gold = U::Hex("#E8C766"), SafeApp::Green = Signal::Green;

// The leading :: is needed because inside SafeApp the plain name Theme means the method.
const Theme SafeApp::th = [] {
    auto theme = ::Theme::Make("#E8C766", "#5A4510", "#000000", "#06070A", "#15171C");
    theme.accent2 = U::Hex("#F5D98A");
    return theme;
}();

namespace {

void Balance(Ui& ui) {
    Ui card = ui.In(ui.Card(18, 6, U::Hex("#101216")));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Lock, SafeApp::Gold, 44);
    row.TwoLine("В сейфе", "только вы и администрация видите эту сумму", 14);
    card.Big(Fmt::Rub(Game::S->safe), 36, SafeApp::Gold);
    card.KV("Наличные при себе", Fmt::Rub(Game::S->cash), SafeApp::Green);
}

void Help(Ui& ui) {
    ui.Section("Как это работает");
    Ui card = ui.In(ui.Card());
    for (const char* line :
         {"• Только наличные: положить можно то, что у вас на руках, забрать — тоже наличными.",
          "• Без лимитов на сумму.",
          "• Деньги в сейфе ничем не списываются: ни штрафами и налогами, ни приставами ФССП, ни при аресте "
          "или обыске. Только при банкротстве они уходят кредиторам.",
          "• Другие игроки их не видят: сейф не входит в капитал и в профиль. Сумму видит только "
          "администрация.",
          "• Чтобы потратить деньги, сначала заберите их из сейфа."})
        card.Sub(line);
}

}  // namespace

void SafeApp::Build(Ui& ui) {
    Balance(ui);
    Ui buttons = ui.In(ui.Row(50));
    // Ui is captured by value, as the tap comes after Build has returned.
    buttons.FlexButton("Положить", [ui] { Put(ui); }, {.enabled = Game::S->cash > 0, .textSize = 15});
    buttons.FlexButton("Забрать", [ui] { Take(ui); }, Btn::Glass,
                       {.enabled = Game::S->safe > 0, .textSize = 15});
    Help(ui);
}

void SafeApp::Put(const Ui& ui) {
    const int64_t cash = Game::S->cash;
    if (cash < 1) return Phone::I->Toast("Наличных нет — снимите их в банкомате Zorozozo", true);
    auto put = [ui](int64_t amount) {
        // Kept in a variable so that the deposit is done before the message reads the new sum; as
        // two arguments of one call their order would not be fixed. Take names only the amount and
        // needs no such step.
        const auto refusal = Game::SafePut(amount);
        Phone::I->Res(refusal, "В сейфе: " + Fmt::Rub(Game::S->safe));
        ui.Refresh();
    };
    Widgets::AmountSheet("Положить в сейф", "Наличные при себе: " + Fmt::Rub(cash), cash, 1, put, &th);
}

void SafeApp::Take(const Ui& ui) {
    const int64_t safe = Game::S->safe;
    // Returns without a word, since the button is already disabled at 0.
    if (safe < 1) return;
    auto take = [ui](int64_t amount) {
        Phone::I->Res(Game::SafeTake(amount), "Забрали наличными " + Fmt::Rub(amount));
        ui.Refresh();
    };
    Widgets::AmountSheet("Забрать из сейфа", "В сейфе: " + Fmt::Rub(safe), safe, 1, take, &th);
}
