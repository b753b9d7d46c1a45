// Accounts that the owner looks up, repairs and makes.
#include "Apps/Qel/AccountForms.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "Apps/Qel/StaffLooks.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/Answer.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {

namespace AccountForms {

// The query at the end of the address is left empty here, and an answer counts as fresh for an
// hour. StaffAccounts therefore expires it when the sheet is opened.
Answer<NAccRes> made{"/api/qel/owner/account?q=", {.every = 3600, .refused = "Ошибка"}};

std::string Date(int64_t t) { return t < 1 ? "—" : MskAt(t, "dd.MM.yyyy HH:mm"); }

// Ranks 1 to 6 take the colour of their role; any other value, 0 included, takes the accent of the
// account sheets.
Color LookOf(const NAccView& a) {
    return a.staffRank >= 1 && a.staffRank <= 6 ? StaffLooks::OfRole(a.staffRank, a.zga)
                                                : AccountsTheme.accent;
}

}  // namespace AccountForms

using namespace AccountForms;

static void Rows(Ui& ui, const std::vector<NAccView>& accounts) {
    ui.Section("Созданные владельцем");
    if (accounts.empty()) {
        ui.Sub("Пока ни одного.");
        return;
    }
    auto list = ui.List();
    // An account that has never been saved is shown as not yet used, because its level would say
    // nothing. The action captures the id alone, as the list belongs to the answer and may be
    // replaced.
    for (auto& a : accounts)
        list.Item(
            Ic::User, LookOf(a),
            Literal(a.nick) + (a.staffRank >= 1 && !a.title.empty() ? " · " + Literal(a.title) : ""),
            "ID " + std::to_string(a.id) + " · логин " + (a.login.empty() ? "—" : Literal(a.login)) +
                " · создан " + AccountForms::Date(a.created) +
                (a.saveAt < 1 ? " · ещё не входил" : " · ур. " + std::to_string(a.level)),
            a.online ? "в сети" : "", [id = a.id] { EditAccount(id); }, Ok);
}

void StaffAccounts() {
    made.Expire();
    // Shared because the field, the search action and the sheet outlive this function. It also
    // keeps the typed text when the sheet is rebuilt.
    auto search = std::make_shared<std::string>();
    // Used by both the button and the return key. The keyboard is closed first, before a message
    // or the next sheet comes up, and blank input is turned down here.
    auto find = [search] {
        IosKeyboard::Close();
        const auto text = Strings::Trim(*search);
        text.empty() ? Phone::I->Toast("Введите ID, логин или ник", true) : Edit(text);
    };
    Phone::I->Sheet(
        "Аккаунты",
        [=](Ui& ui) {
            ui.Sub(
                "Найдите аккаунт по ID, логину или точному нику — можно сменить ник и отчество, логин, "
                "пароль, VIP или отвязать аккаунт от телефона. Здесь же создаются новые аккаунты, например "
                "для нового администратора.",
                12);
            ui.Input("ID, логин или ник", *search, [search](auto& text) { *search = text; },
                     {.limit = 40, .icon = Ic::Search})
                ->onReturn = find;
            Ui row = ui.In(ui.Row(44, 8));
            row.FlexButton("Найти", find, Btn::Glass, {.icon = Ic::Search, .h = 44});
            row.FlexButton("Создать аккаунт", Create, {.icon = Ic::Plus, .h = 44});
            // The list appears when its answer is there. The search and the button for a new
            // account are drawn before it and do not wait.
            if (const auto reply = made.Await(ui)) Rows(ui, reply->made);
        },
        &AccountsTheme);
}

void EditAccount(int64_t player) { Edit(std::to_string(player)); }

}  // namespace QelUi
