// One account in the owner's hands: its name, login, password, VIP status, and the phone it is on.
#include "Apps/Qel/AccountForms.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Apps/Qel/StaffLooks.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Logins.h"
#include "Net/Wire/WirePlayerCard.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;
using Strings::Trim;

namespace QelUi::AccountForms {
namespace {

constexpr auto Route = "/api/qel/owner/account";

// The state of one open sheet, shared by its callbacks through EditorPtr. Inputs write into form
// and vip as the user types, so a rebuild shows the same text again. The VIP days stay text of
// their own, because an empty field means no change while 0 means removal.
struct Editor {
    Net::Reply<NAccRes> reply = {};
    NAccReq form = {};  // as typed
    std::string vip = {};
    OpenSheet sheet = {};

    // Needs a reply that has an account. Build checks this before it draws anything that leads
    // here.
    const NAccView& Account() const { return *reply->acc; }
    // Takes over a reply and starts the form afresh from it. Just the id, the names and the login
    // are filled in again; the password, the reason, the temporary flag and the VIP days go back
    // to their defaults, so they are not sent a second time with the next save.
    void Show(const Net::Reply<NAccRes>& shown) {
        reply = shown;
        vip.clear();
        form = {};
        if (reply->ok && reply->acc) {
            form.player = reply->acc->id;
            form.nick = reply->acc->nick;
            form.middle = reply->acc->middle;
            form.login = reply->acc->login;
        }
        sheet.Rebuild();
    }
};
using EditorPtr = std::shared_ptr<Editor>;

// One action for the whole file: saving and unbinding both go through it, and Buttons looks at it
// to lock the save button.
ServerAction<NAccRes> saving;

// Show runs before done, so done already finds the new answer in e->reply. The callback holds the
// editor itself and can still write to it if the sheet has been closed meanwhile. The request may
// carry a new password, hence secret.
void Send(const EditorPtr& e, const NAccReq& request, const Action& done) {
    auto saved = [=](auto& reply) {
        e->Show(reply);
        done();
    };
    saving.Ask(Route, request, saved, {.secret = true});
}

// Checks and completes a copy of the form. If something is refused, nothing has been sent and the
// fields keep what was typed.
void Save(const EditorPtr& e) {
    IosKeyboard::Close();
    auto refuse = [](const char* why) { Phone::I->Toast(why, true); };
    auto request = e->form;
    request.action = "edit";
    // The password is not among these: spaces at its ends belong to it and count towards its
    // length.
    for (auto* text : {&request.nick, &request.middle, &request.login}) *text = Trim(*text);
    // An empty field leaves request.vipDays at its default. Otherwise the text must be a whole
    // number from 0 up: " 30 " is trimmed and sent as 30, while "-1" is refused. The input takes 4
    // characters, so the narrowing to 32 bits loses nothing.
    if (const auto vip = Trim(e->vip); !vip.empty()) {
        const auto days = Strings::ToInt(vip);
        if (!days || *days < 0) return refuse("VIP — целое число дней");
        request.vipDays = static_cast<int32_t>(*days);
    }
    // Length 0 passes, since an empty password means that the old one stays. One that is begun but
    // too short is refused here, before anything is sent.
    if (const auto length = Strings::Length(request.password);
        length > 0 && length < Logins::ShortestPassword)
        return refuse("Пароль — от 6 символов");
    Send(e, request, [e] {
        Sfx::Win();
        Phone::I->Toast(e->reply->note.empty() ? "Сохранено" : Literal(e->reply->note));
    });
}

void AskToUnbind(const EditorPtr& e) {
    IosKeyboard::Close();
    const auto& a = e->Account();
    // Login and password are the only way back in after this, so both must exist for the account
    // to be ready. If one is missing the text asks for it to be set first, but the button still
    // works. Net::Me can be empty, so it is checked before its id.
    const bool ready = a.hasPass && !a.login.empty(), own = Net::Me && Net::Me->id == a.id;
    Phone::I->Alert("Отвязать телефон?",
                    "Аккаунт выйдет на всех телефонах. Войти снова можно будет только по логину и паролю" +
                        (ready ? " (логин " + Literal(a.login) + ")." : " — сначала задайте их здесь.") +
                        (own ? "\n\nЭто ваш аккаунт: вы выйдете и с этого телефона." : ""),
                    {{"Отмена", {}, Btn::Ghost},
                     {"Отвязать",
                      [e] {
                          // Built from scratch and not from the form, so unsaved changes to names,
                          // login or password do not go along. The reason and the id are read when
                          // the button is pressed.
                          Send(e, {.action = "unbind", .reason = e->form.reason, .player = e->Account().id},
                               [e] { Phone::I->Toast(Literal(e->reply->note)); });
                      },
                      Btn::Danger}});
}

// What is known -------------------------------------------------------------------------------------------

void Head(Ui& ui, const NAccView& a) {
    Ui card = ui.In(ui.Card(14));
    Ui row = card.In(card.Row(44, 12));
    row.IconBadge(Ic::User, LookOf(a), 42);
    // The title needs both a staff rank of at least 1 and some text; one without the other is not
    // shown.
    row.TwoLine(Literal(a.nick), "ID " + std::to_string(a.id) +
                                     (a.staffRank >= 1 && !a.title.empty() ? " · " + Literal(a.title) : "") +
                                     (a.online ? " · в сети" : " · был " + StaffLooks::Ago(a.lastSeen)));
    Ui chips = card.In(card.Flow());
    // These marks do not exclude each other: a bot without a phone gets two of them.
    if (a.banned) chips.Chip("заблокирован", Bad);
    if (a.bot) chips.Chip("бот", Muted);
    if (a.madeBy > 0) chips.Chip("создан владельцем", ui.T.accent);
    if (a.passReset) chips.Chip("временный пароль", Amber);
    if (!a.bound) chips.Chip("телефон не привязан", Muted);
}

void Facts(Ui& ui, const NAccView& a) {
    using namespace StaffLooks;
    Ui card = ui.In(ui.Card());
    // Trimming the joined name removes the blanks that a missing last name or middle name leaves
    // at the ends.
    card.KV("ФИО", Literal(Trim(a.last + " " + a.first + " " + a.middle)));
    card.KV("Логин", a.login.empty() ? "не задан" : Literal(a.login),
            a.login.empty() ? MaybeColor(Amber) : MaybeColor());
    // A missing password comes first, so the temporary mark counts only where there is a password
    // at all. The end date is added only when one is known.
    if (!a.hasPass)
        card.KV("Пароль", "не задан", Bad);
    else if (a.passReset)
        card.KV("Пароль", "временный" + (a.tempUntil > 0 ? " до " + AccountForms::Date(a.tempUntil) : ""),
                Amber);
    else
        card.KV("Пароль", "задан");
    card.KV("Телефон", a.bound
                           ? "привязан" + (a.devices > 0 ? " · устройств: " + std::to_string(a.devices) : "")
                           : "не привязан — вход по логину и паролю");
    card.KV("Создан",
            AccountForms::Date(a.created) + (a.madeByNick.empty() ? "" : " · " + Literal(a.madeByNick)));
    // A save time below 1 means that there is no progress yet, so level and money are not shown as
    // if they were real zeros.
    card.KV("Прогресс", a.saveAt < 1 ? "ещё нет — начнётся с нуля при входе"
                                     : "ур. " + std::to_string(a.level) + " · " + Fmt::Rub(a.saveMoney) +
                                           " · " + AccountForms::Date(a.saveAt));
    // Compared with the present time, so a VIP status that has run out reads the same as none.
    const bool vip = a.vipUntil > NetUi::Now();
    card.KV("VIP", vip ? "до " + AccountForms::Date(a.vipUntil) : "нет",
            vip ? MaybeColor(Amber) : MaybeColor());
    if (!a.appVer.empty()) card.KV("Версия игры", Literal(a.appVer));
    if (a.banned && !a.banReason.empty()) card.KV("Бан", Literal(a.banReason), Bad);
}

// The form ------------------------------------------------------------------------------------------------

Ref<PhoneInput> Field(Ui& ui, const EditorPtr& e, const char* hint, std::string NAccReq::* which,
                      InputArgs args) {
    // The pointer to a member lets one function serve all plain text fields of the request. The
    // callback copies that pointer and the EditorPtr, so the form it writes to lives as long as
    // the input can call it.
    return ui.Input(hint, e->form.*which, [=](auto& text) { e->form.*which = text; }, args);
}

void Form(Ui& ui, const EditorPtr& e) {
    ui.Caption("Ник — имя и фамилия");
    Field(ui, e, "Имя Фамилия", &NAccReq::nick, {.limit = NStaffPlayerReq::LongestNick, .icon = Ic::Edit});
    ui.Caption("Отчество — пусто, чтобы убрать");
    Field(ui, e, "Отчество", &NAccReq::middle, {.limit = NNickReq::LongestName, .icon = Ic::User});
    ui.Caption("Логин — латиница, цифры, точка и _");
    auto login = Field(ui, e, "Логин", &NAccReq::login, {.limit = Logins::LongestLogin, .icon = Ic::Key});
    // A login is typed in Latin letters, and an automatic capital would change what the owner
    // meant to enter.
    login->latin = true;
    login->autoCap = false;
    ui.Caption("Новый пароль — пусто, чтобы не менять");
    // The braces make a shared_ptr that owns the whole Editor but points at its password.
    // PasswordField can thus work with a plain string and still keep the editor alive.
    PasswordField(ui, "От 6 символов", {e, &e->form.password});
    ui.ToggleRow(Ic::Lock, Amber, "Сменить пароль при входе",
                 "Пароль станет временным на 7 дней — игра попросит придумать свой", e->form.temp,
                 [e](bool on) { e->form.temp = on; });
    ui.Caption("VIP — дней от сегодня; 0 — снять; пусто — не менять");
    // Goes to e->vip and not to the form; Save turns it into a number. Four characters allow at
    // most 9999 days.
    ui.Input("Например, 30", e->vip, [e](auto& text) { e->vip = text; },
             {.limit = 4, .content = static_cast<int>(InputField::Content::Whole), .icon = Ic::Star});
    Field(ui, e, "Причина (для журнала)", &NAccReq::reason,
          {.limit = NStaffPlayerReq::LongestReason, .icon = Ic::Text});
}

void Buttons(Ui& ui, const EditorPtr& e) {
    ui.Button(saving ? "Сохраняем…" : "Сохранить", [e] { Save(e); },
              {.icon = Ic::Check, .enabled = !saving, .h = 48, .textSize = 16});
    Ui row = ui.In(ui.Row(42, 8));
    row.FlexButton("Карточка игрока", [e] { PlayerCard(std::to_string(e->Account().id)); }, Btn::Glass,
                   {.icon = Ic::User, .h = 42, .textSize = 13});
    // Offered only while a phone is bound. It leads to a question first, and AskToUnbind sends
    // nothing until that is confirmed.
    row.FlexButton("Отвязать телефон", [e] { AskToUnbind(e); }, Btn::Glass,
                   {.icon = Ic::Phone, .enabled = e->Account().bound, .h = 42, .textSize = 13});
    ui.Sub(
        "Изменения попадают в журнал QEL и в историю аккаунта; игроку приходит уведомление, что изменилось "
        "(без пароля).",
        11);
}

// The order of the checks matters: no reply yet, then a refusal, then a reply without a usable
// account. Only after these may Account be called. For a bot or a deleted profile the facts are
// shown, but neither the form nor the buttons.
void Build(Ui& ui, const EditorPtr& e) {
    if (!e->reply) return NetUi::Loading(ui, "Загрузка…");
    if (!e->reply->ok) return ui.Empty(Ic::Search, "Не нашли", Literal(e->reply->error));
    if (!e->reply->acc || e->reply->acc->id < 1) return ui.Empty(Ic::Search, "Не нашли", "Аккаунт не найден");
    const auto& a = e->Account();
    Head(ui, a);
    Facts(ui, a);
    if (a.bot || a.deleted) {
        ui.Sub(a.bot ? "Это бот — его аккаунт не меняется." : "Профиль удалён.");
        return;
    }
    Form(ui, e);
    Buttons(ui, e);
}

}  // namespace

// The callback shares ownership of the string, so the text has somewhere to go even after the
// caller's own pointer is gone.
void PasswordField(Ui& ui, const char* hint, const std::shared_ptr<std::string>& password) {
    auto field =
        ui.Input(hint, *password, [password](auto& text) { *password = text; },
                 {.limit = 64, .content = static_cast<int>(InputField::Content::Password), .icon = Ic::Lock});
    field->latin = true;
    field->autoCap = false;
}

// The sheet shows the loading text until the answer reaches Show, which rebuilds it. The query is
// free text and is escaped, so that signs such as & or # do not break up the route.
void Edit(const std::string& query) {
    auto e = std::make_shared<Editor>();
    Net::Get<NAccRes>(std::string(Route) + "?q=" + Http::Escape(query), [e](auto reply) { e->Show(reply); });
    e->sheet.view = Phone::I->Sheet("Аккаунт", [e](Ui& ui) { Build(ui, e); }, &AccountsTheme);
}

}  // namespace QelUi::AccountForms
