/*
 * Logs a player into an existing account and brings its progress to this phone. LogIn checks the
 * input and first uploads the game played here, Send posts the request, and Answered hands a good
 * reply to CloudSwitch, which puts the other game in place. The flag working spans the whole path,
 * and each way out has to clear it, or the button stays dead. What is typed lives outside the
 * form, so a rebuilt form shows it again. The accounts once played on this phone are asked for
 * separately and painted into the form when they arrive.
 */
#include "UI/Online/LoginForm.h"

#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/CloudSwitch.h"
#include "Net/Sync/Logins.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/AccountGate.h"
#include "UI/Online/Community.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;

namespace CloudSave {
namespace {

constexpr int Masked = static_cast<int>(InputField::Content::Password);

struct Typed {
    std::string login, password;
};
Game::OfPlayer<Typed> typed;  // over rebuilds
// Set by each new LoginForm. LoggingIn relies on it turning false once the field is gone.
Ref<PhoneInput> loginField;   // while there is a form
bool working = false;
std::shared_ptr<NHintRes> hints;  // accounts that were played on this phone
// True while the question is under way and after a good answer, so that rebuilt forms don't ask
// again.
bool hintAsked = false;

// The login -----------------------------------------------------------------------------------------------

void Failed(const std::string& error) {
    Phone::I->Alert("Не удалось войти", Strings::Literal(error),
                    {{"Попробовать ещё", {}, Btn::Primary}, {"Не помню данные", HelpSheet, Btn::Ghost}});
}

// Ends a login. On refusal CloudSwitch is told whether the reply was anything but Nobody, and the
// player sees the error. On success working stays set until Enter has finished, and the password
// is forgotten only if that went well, so after an error it needn't be typed again.
void Answered(const NMeRes& reply, const Action& ok) {
    if (!reply.ok) {
        working = false;
        CloudSwitch::Failed(reply.word != NRes::Word::Nobody);
        return Failed(reply.error);
    }
    CloudSwitch::Enter(reply, ok, [](const std::string& error) {
        working = false;
        if (error.empty()) typed->password.clear();
    });
}

void Send(const Action& ok) {
    CloudSwitch::Trying();
    // The login is trimmed, but the password is sent just as typed, since spaces may belong to it.
    const NLoginReq request{
        Strings::Trim(typed->login), typed->password, Net::DeviceId(), Net::Hw(), Net::Drm(), Sec::NewKey()};
    Net::Post<NMeRes>("/api/auth/login", request, [ok](auto reply) { Answered(*reply, ok); });
}

// What has been played here is on the server before another game takes its place, and has a way back. Only a
// phone whose account has moved, or whose copy is ahead, has nothing to say there.
void LogIn(const Action& ok) {
    // A second tap during a login does nothing. The checks that follow all return before working
    // is set, so they have nothing to undo.
    if (working) return;
    if (Strings::Trim(typed->login).empty() || Strings::Length(typed->password) < Logins::ShortestPassword)
        return Phone::I->Toast(
            "Введите логин и пароль (от " + std::to_string(Logins::ShortestPassword) + " символов)", true);
    if (Switching()) return Phone::I->Toast("Загружаем прогресс…");
    if (MaySync() && AccountGate::Needed()) return AccountGate::Show();
    working = true;
    Phone::I->Toast("Входим…");
    // Nothing is uploaded for a game that isn't registered, whose account has moved or which is in
    // conflict, and the login goes out at once.
    if (!Game::S->registered || Net::Moved || Conflict) return Send(ok);
    UploadInTheEnd([ok](const std::string& error) {
        // Conflict is looked at again because the upload itself may have found one. That doesn't
        // stop the login, but any other error does: going on would replace progress that the
        // server doesn't have.
        if (error.empty() || Conflict) return Send(ok);
        working = false;
        Failed(error);
    });
}

// The accounts of this phone ------------------------------------------------------------------------------

void HintRow(Ui& ui, const NHintAcc& account, const Ref<PhoneInput>& field) {
    auto row = ui.In(ui.In(ui.Card(12, 8)).Row());
    row.IconBadge(Ic::User, U::Hex("#0A84FF"));
    auto column = U::New("Texts", row.Root);
    U::VL(column, 2);
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    const auto nick = Strings::Literal(account.nick);
    Ellipsis::Line(column, nick, 15, White, U::Wt::SemiBold);
    Ellipsis::Line(column,
                   "ID " + std::to_string(account.id) +
                       (account.login.empty() ? "" : " · логин " + Strings::Literal(account.login)) +
                       " · ур. " + std::to_string(account.level),
                   12, White.WithAlpha(0.6f), U::Wt::Regular);
    // Puts the account's ID in as the login, which the server accepts in its place. The stored
    // text is set first, and the field only if it still exists.
    row.SmallButton("Это я",
                    [=, id = std::to_string(account.id)] {
                        typed->login = id;
                        if (field) field->SetText(id);
                        Phone::I->Toast("Введите пароль от аккаунта " + nick);
                    },
                    Btn::Primary, {.w = 86});
}

// Runs when the form is built and again when the answer comes. By then the form may be closed,
// hence the check of the group; clearing it first keeps the rows from appearing twice.
void PaintHints(const Ui& form, const ObjectRef& group, const Ref<PhoneInput>& field) {
    if (!group) return;
    U::Clear(group);
    if (!hints || hints->accounts.empty()) return;
    auto ui = form.In(group);
    ui.Caption("На этом телефоне играли");
    for (auto& account : hints->accounts) HintRow(ui, account, field);
}

void AskHints(std::function<void()> paint) {
    // Whoever hears the machine's id plays as this machine, and can have it banned.
    if (hintAsked || Net::Hw().empty() || Net::InTheOpen(Net::Url())) return;
    hintAsked = true;
    Net::Get<NHintRes>("/api/auth/hint?hw=" + Net::Hw(), [paint](auto reply) {
        // A failed question clears the flag, so the next form tries again.
        hintAsked = reply->ok;
        if (!reply->ok) return;
        hints = reply;
        paint();
    });
}

}  // namespace

void LoginForm(Ui& ui, Action ok) {
    ui.Sub("Введите логин и пароль аккаунта. Вместо логина подойдут ID аккаунта, ник или номер DER Ozover.",
           12);
    // Made before the fields, so that the accounts appear above them even when the answer comes
    // later.
    auto group = ui.Group();
    auto field = ui.Input("Логин, ID, ник или номер", typed->login,
                          [](const std::string& text) { typed->login = text; },
                          {.limit = Logins::LongestPassword, .icon = Ic::User});
    loginField = field;
    field->autoCap = false;
    field->latin = true;
    field->LeadTo(ui.Input("Пароль или код восстановления", typed->password,
                           [](const std::string& text) { typed->password = text; },
                           {.limit = Logins::LongestPassword, .content = Masked, .icon = Ic::Lock}));
    ui.Button("Войти и восстановить прогресс", [ok] { LogIn(ok); }, {.icon = Ic::Key});
    ui.Button("Не помню логин или пароль", HelpSheet, Btn::Ghost, {.icon = Ic::Info, .h = 38});
    ui.Caption("Наши сообщества");
    Community::Row(ui.Root, 40);

    auto paint = [=] { PaintHints(ui, group, field); };
    // Shows the accounts already known. AskHints doesn't paint when it has asked before, so a
    // rebuilt form depends on this call.
    paint();
    AskHints(paint);
}

void LoginSheet(Action done) {
    // The form's callback needs the sheet, which exists only once Phone::Sheet has returned, so it
    // holds a shared slot that is filled afterwards. The slot is weak, so the callback doesn't
    // keep its own sheet alive.
    auto sheet = std::make_shared<std::weak_ptr<SheetView>>();
    *sheet = Phone::I->Sheet("Вход в аккаунт", [=](Ui& ui) {
        LoginForm(ui, [=] {
            if (auto open = sheet->lock()) open->Close();
            if (done) done();
        });
    });
}

std::string TypedLogin() { return Strings::Trim(typed->login); }
bool LoggingIn() { return loginField || !TypedLogin().empty(); }

void InstallLogin() {
    Net::Begun.Add([] {
        // Clearing working lets the player log in again even if an earlier attempt was never
        // answered.
        working = hintAsked = false;
        hints = nullptr;  // nobody types the password of one server's account on another
    });
}

}  // namespace CloudSave
