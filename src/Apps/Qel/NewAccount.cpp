// A new account, ready to be given to somebody.
#include <array>

#include "Apps/Qel/AccountForms.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Apps/Qel/StaffLooks.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;
using Strings::Trim;

namespace QelUi::AccountForms {
namespace {

// One choice of position. The rank is sent as role and deputy as zga; two entries share rank 6,
// and deputy alone tells them apart.
struct Post {
    const char *shortName, *name;
    int32_t rank;
    bool deputy = false;
};
// Maker::post is an index into this table, and Posts lays it out as two rows of four. A change in
// the number of entries needs a change there too.
constexpr std::array<Post, 8> posts = {{{"Игрок", "без должности", 0},
                                        {"Модер.", "Модератор", 1},
                                        {"Мл. адм.", "Мл. Администратор", 2},
                                        {"Адм.", "Администратор", 3},
                                        {"Сл. адм.", "Сл. Администратор", 4},
                                        {"Ст. адм.", "Ст. Администратор", 5},
                                        {"ЗГА", "Зам. Гл. Администратора", 6, true},
                                        {"Гл. адм.", "Гл. Администратор", 6}}};

// The state of one open form, shared by the closures of its sheet and by a request under way. The
// sheet is held weakly, so form and sheet don't keep each other alive.
struct Maker {
    NAccReq form = {.temp = true};
    size_t post = 0;
    OpenSheet sheet = {};
};
using MakerPtr = std::shared_ptr<Maker>;

// The only place where the password is shown
void Tell(const NAccRes& reply) {
    // Login and password come from the reply and not from the form, since the password may have
    // been left blank for the server to make up. The same text is shown and copied, but only the
    // shown one goes through Literal.
    const auto access = "Логин: " + reply.login + "\nПароль: " + reply.password;
    std::vector<AlertButton> buttons = {{"Скопировать",
                                         [access] {
                                             Device::SetClipboard(access);
                                             Phone::I->Toast("Логин и пароль скопированы");
                                         },
                                         Btn::Primary}};
    // The reply may come without an account or with an id of 0; then there is nothing to open and
    // the button is left out.
    if (reply.acc && reply.acc->id > 0)
        buttons.push_back({"Открыть аккаунт", [id = reply.acc->id] { EditAccount(id); }, Btn::Glass});
    buttons.push_back({"Готово", {}, Btn::Ghost});
    Phone::I->Alert("Аккаунт создан",
                    Literal(reply.note) + "\n\n" + Literal(access) +
                        "\n\nПередайте эти данные человеку — пароль больше нигде не показывается.",
                    buttons);
}

// When its answer got lost, the list behind the form shows whether the account is there.
ServerAction<NAccRes> making{[](auto&) { made.Expire(); }};

// Checks the form, then sends it. All cleaning is done on a copy, so after a refusal the fields
// still hold what was typed and the sheet stays open for another try.
void Make(const MakerPtr& m) {
    IosKeyboard::Close();
    auto refuse = [](const char* why) { Phone::I->Toast(why, true); };
    auto request = m->form;
    request.action = "create";
    // The password isn't in this list: spaces at its ends are part of it and count towards its
    // length.
    for (auto* text : {&request.first, &request.last, &request.middle, &request.login}) *text = Trim(*text);
    // The patronymic isn't checked, because the form calls it optional.
    if (Strings::Length(request.last) < 2 || Strings::Length(request.first) < 2)
        return refuse("Фамилия и имя — от 2 букв");
    if (Strings::Length(request.login) < 4) return refuse("Логин — от 4 символов");
    // An empty password passes and leaves the choice to the server. From 1 to 5 characters are
    // refused, 6 are enough.
    if (const auto length = Strings::Length(request.password); length > 0 && length < 6)
        return refuse("Пароль — от 6 символов");
    // The position is kept as an index until now: index 6 is sent as role 6 with zga set, index 7
    // as role 6 without it.
    request.role = posts[m->post].rank;
    request.zga = posts[m->post].deputy;
    // The closure holds m, so the form outlives its sheet while the answer is awaited. The sheet
    // closes before Tell, so the alert with the password isn't shown over a form that is still
    // open.
    auto created = [m](auto& reply) {
        Sfx::Win();
        m->sheet.Close();
        Tell(*reply);
    };
    // Marked secret because a typed password travels in the request and the final one in the
    // reply.
    making.Ask("/api/qel/owner/account", request, created, {.secret = true});
}

// One input for any text of the request, chosen by a pointer to member. It stores the text
// untouched at each change; trimming waits for Make.
void Field(Ui& ui, const MakerPtr& m, const char* hint, std::string NAccReq::* which, int limit, Ic icon) {
    ui.Input(hint, m->form.*which, [=](auto& text) { m->form.*which = text; },
             {.limit = limit, .icon = icon});
}

void Posts(Ui& ui, const MakerPtr& m) {
    ui.Caption(std::string("Должность в QEL — ") + posts[m->post].name);
    // The rows start at 0 and 4 and take four entries each, so i runs from 0 to 7 and covers the
    // table exactly.
    for (size_t first : {0, 4}) {
        Ui row = ui.In(ui.Row(38, 6));
        for (size_t i = first; i < first + 4; i++)
            row.FlexButton(posts[i].shortName,
                           [m, i] {
                               m->post = i;
                               m->sheet.Rebuild();
                           },
                           i == m->post ? Btn::Primary : Btn::Glass, {.h = 38, .textSize = 12});
    }
    // Index 0 is the plain player without a position, whom this hint doesn't concern.
    if (m->post) ui.Sub("В QEL он войдёт по общему паролю администраторов — как при обычном назначении.", 11);
}

void Build(Ui& ui, const MakerPtr& m) {
    ui.Sub(
        "Аккаунт сразу получает логин и пароль. Прогресс начинается с нуля: при первом входе («У меня уже "
        "есть аккаунт» → логин и пароль, игра 1.7.5 и новее) телефон оформит его на эти ФИО и проведёт "
        "обучение.",
        12);
    ui.Caption("Фамилия, имя и отчество");
    Field(ui, m, "Фамилия", &NAccReq::last, 24, Ic::User);
    Field(ui, m, "Имя", &NAccReq::first, 24, Ic::User);
    Field(ui, m, "Отчество (необязательно)", &NAccReq::middle, 24, Ic::User);
    ui.Caption("Вход в аккаунт");
    auto login = ui.Input("Логин: латиница, цифры, точка и _", m->form.login,
                          [m](auto& text) { m->form.login = text; }, {.limit = 20, .icon = Ic::Key});
    // A login consists of Latin letters, digits, dots and underscores, so the keyboard should
    // neither offer another alphabet nor turn the first letter into a capital.
    login->latin = true;
    login->autoCap = false;
    // The string is passed together with m, which owns it, so the field can't outlive the text it
    // writes to.
    PasswordField(ui, "Пароль — пусто, придумаем сами", {m, &m->form.password});
    ui.ToggleRow(Ic::Lock, Amber, "Сменить пароль при первом входе",
                 "Пароль временный (7 дней): игра попросит придумать свой", m->form.temp,
                 [m](bool on) { m->form.temp = on; });
    Posts(ui, m);
    Field(ui, m, "Заметка для журнала", &NAccReq::reason, 200, Ic::Text);
    // While a request is under way the button is off, so a second press can't ask for a second
    // account.
    ui.Button(making ? "Создаём…" : "Создать аккаунт", [m] { Make(m); },
              {.icon = Ic::Plus, .enabled = !making});
}

}  // namespace

// The form has to exist before the sheet, as the builder captures it. From then on the builder
// keeps it alive, and the weak view inside it is filled in last.
void Create() {
    auto m = std::make_shared<Maker>();
    m->sheet.view = Phone::I->Sheet("Новый аккаунт", [m](Ui& ui) { Build(ui, m); }, &AccountsTheme);
}

}  // namespace QelUi::AccountForms
