/*
 * Shows the sheet for setting or changing login and password, checks what was typed and sends it
 * to the server. The fields write straight into `typed`, which outlives the sheet, so a
 * half-filled form is still there when it opens again. `Save` reads `typed`, refuses with a toast
 * or posts it, and `Saved` puts the reply into `CloudSave::Account` and closes the sheet. Whether
 * the account has a password is settled once in `Open`; that one flag then picks the heading, the
 * fields and the checks, which must match.
 */
#include "UI/Online/AccountForm.h"

#include <array>

#include "Core/Art.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Logins.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/AccountGate.h"
#include "UI/Online/LoginForm.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;

namespace AccountForm {
namespace {

constexpr Color Red = Signal::Red;

// Only watched, not owned: whoever called `Open` holds the sheet, and it may be gone when the
// server answers.
std::weak_ptr<SheetView> sheet;
// `old` is the current password, `first` the new one and `second` its repetition, which is
// compared here and never sent.
struct Typed {
    std::string login, old, first, second;
};
Game::OfPlayer<Typed> typed;  // until it has been saved
UnderWay saving;

void Refuse(const std::string& why) { Phone::I->Toast(why, true); }

// Saving --------------------------------------------------------------------------------------------------

std::string ChangeProblem() {
    // The current password is demanded even when only the login changes. An empty new password
    // passes, so the length and the repetition are checked only once something stands in `first`.
    if (typed->old.empty()) return "Введите текущий пароль";
    if (!typed->first.empty() && Strings::Length(typed->first) < Logins::ShortestPassword)
        return "Новый пароль — минимум 6 символов";
    return !typed->first.empty() && typed->first != typed->second ? "Пароли не совпадают" : "";
}

// For an account without a password, where the new one is a must. `name` is the trimmed login; the
// comparison ignores case, so the login Vendaro_77 rules out the password vendaro_77. An empty
// result means that nothing is wrong.
std::string NewProblem(const std::string& name) {
    if (Strings::Length(typed->first) < Logins::ShortestPassword) return "Пароль — минимум 6 символов";
    if (typed->first != typed->second) return "Пароли не совпадают";
    return Strings::Lower(typed->first) == Strings::Lower(name) ? "Пароль не должен совпадать с логином" : "";
}

// The account is replaced first, because the gate judges by it whether anything is still needed.
// Then the passwords are wiped from memory, and only the login stays in `typed`.
void Saved(const Net::Reply<NAccountRes>& reply) {
    CloudSave::Account = reply;
    *typed = {.login = typed->login};
    // The gate may have locked the sheet against closing, so it is unlocked before it closes.
    if (auto open = sheet.lock()) {
        open->Unlock();
        open->Close();
    }
    Sfx::Win();
    Phone::I->Alert(
        "Аккаунт защищён",
        "Ваш логин: " + Strings::Literal(reply->login) +
            "\nВаш ID: " + std::to_string(Net::Me ? Net::Me->id : 0) +
            "\n\nСделайте скриншот этого окна или запишите логин. На новом телефоне нажмите «У меня "
            "уже есть аккаунт» и введите логин (или ID) и пароль.",
        {{"Скопировать логин",
          [login = reply->login] {
              // The clipboard gets the login as it is, not the `Literal` form that the window's
              // text needs.
              Device::SetClipboard(login);
              Phone::I->Toast("Логин скопирован");
          },
          Btn::Glass},
         {"Готово"}});
    CloudSave::Upload(true, [](auto&) { Phone::I->RefreshNow(); });  // the settings show both
}

// Serves the hint under the field as well as `Save`, so both go by the same rules. The hint checks
// the text as typed, `Save` without the spaces around it.
Game::Refusal LoginProblem(const std::string& login) {
    return Logins::Problem(login, CloudSave::Account ? CloudSave::Account->login : "");
}

void Save(bool hasPassword) {
    // One request at a time: a second tap ends here while the first is under way, which
    // `saving.Until` keeps track of around the callback below.
    if (saving.MustWait()) return;
    const auto name = Strings::Trim(typed->login);
    if (auto why = LoginProblem(name); !why.empty()) return Refuse("Логин: " + why);
    // The same flag chose the fields in `Build`, so he is never refused for a field that he can't
    // see.
    if (auto why = hasPassword ? ChangeProblem() : NewProblem(name); !why.empty()) return Refuse(why);
    Phone::I->Toast("Сохраняем…");
    // On a refusal the sheet stays open and `typed` untouched, so he can correct one field and try
    // again.
    auto saved = [=](auto reply) {
        if (reply->ok) return Saved(reply);
        Refuse(Strings::Literal(reply->error));
        // An attempt whose answer was lost may have set them: then nobody is held here any longer.
        if (!hasPassword) CloudSave::LoadAccount(AccountGate::LetGo);
    };
    Net::Post<NAccountRes>("/api/me/credentials", NCredReq{name, typed->first, typed->old},
                           Net::Callback<NAccountRes>(saving.Until(saved)));
}

// The sheet -----------------------------------------------------------------------------------------------

struct Occasion {
    // The words at the top of the sheet, by the reason for which it opened. The constants below
    // live as long as the program, so `Why` can return a reference to one.
    const char *title, *sub, *text;
};
constexpr Occasion NewPlayer{
    "Придумайте логин и пароль", "Последний шаг регистрации",
    "С логином и паролем вы войдёте в «Вендаро Diza» на любом телефоне — гараж, деньги и бизнес никуда не "
    "денутся."};
constexpr Occasion AfterUpdate{
    "Новый вход по логину", "Обязательно после обновления 1.2.5",
    "Теперь в аккаунт входят по логину и паролю. Задайте их один раз — и прогресс не пропадёт при смене или "
    "потере телефона."};
constexpr Occasion AfterCode{"Придумайте новый пароль", "Вы вошли по коду восстановления",
                             "Код одноразовый. Задайте новый пароль — по нему вы будете входить дальше. "
                             "Логин можно оставить прежним."};
constexpr Occasion BeforeAnother{
    "Сначала защитите этот аккаунт", "Потом войдёте в другой",
    "Сейчас его открывает только этот телефон. Чтобы вы могли в него вернуться, придумайте ему логин и пароль — "
    "не те, что у другого аккаунта."};

// The order matters: a login to another account under way comes before all else, unless this one
// already has a password. A login without a password on an account that has been played means that
// a recovery code was used. Level 1 with 49 xp still counts as fresh, level 1 with 50 xp does not.
const Occasion& Why(bool hasPassword) {
    if (!hasPassword && CloudSave::LoggingIn()) return BeforeAnother;
    const bool fresh = Game::S->level < 2 && Game::S->xp < 50;
    const bool newSetup = hasPassword || !CloudSave::Account || CloudSave::Account->login.empty() || fresh;
    if (!newSetup) return AfterCode;
    return fresh ? NewPlayer : AfterUpdate;
}

void Hero(Ui& ui, const Occasion& why) {
    auto hero = ui.In(ui.Hero(U::Hex("#16A34A"), U::Hex("#064E3B")));
    auto row = hero.In(hero.Row(64, 14));
    auto disc = U::Sprite(row.Root, Art::CircleGradient(U::Hex("#4ADE80"), U::Hex("#15803D")), {}, "Disc");
    U::LE(disc, {.h = 56, .w = 56, .flexW = 0});
    U::Stretch(U::Sprite(disc, Icons::Get(Ic::Lock), White, "Lock"), 15, 15, 15, 15);
    disc->object().Add<Pulse>()->amount = 0.08f;
    auto column = U::New("Titles", row.Root);
    U::VL(column, 2, 0, 0, 0, 0, Align::MiddleLeft);
    // No width of its own, but all that the disc leaves over: long titles wrap inside the row
    // instead of widening it.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    U::TxtW(column, why.title, 19, White, Align::MiddleLeft, U::Wt::Bold);
    U::TxtW(column, why.sub, 13, White.WithAlpha(0.75f), Align::MiddleLeft, U::Wt::Medium);
    hero.W(why.text, 13, U::Wt::Regular, White.WithAlpha(0.85f));
}

Ref<PhoneInput> LoginField(Ui& ui) {
    auto say = [](Ui::Str label, const std::string& fine) {
        // The label is made after the field whose callback uses it, so until then there is nothing
        // to write to.
        if (!label) return;
        const auto problem = LoginProblem(typed->login);
        label->SetText(problem.empty() ? fine : problem);
        label->SetColor(problem.empty() ? U::Hex("#86EFAC") : Red);
    };
    ui.Section("Логин");
    // A shared box, because the callback is built before the label exists: it is filled further
    // down, and the callback sees the label through it.
    auto hint = std::make_shared<Ui::Str>();
    auto field = ui.Input("Например, vendaro_77", typed->login,
                          [=](const std::string& text) {
                              // Stored first, since `say` checks `typed->login` and not the text
                              // it was called for.
                              typed->login = text;
                              say(*hint, "Логин свободен? Проверим при сохранении");
                          },
                          {.limit = Logins::LongestLogin, .icon = Ic::User});
    field->autoCap = false;
    field->latin = true;
    constexpr auto rules = "4–20 символов: латиница, цифры, «_» и «.»";
    *hint = ui.W(rules, 12, U::Wt::Regular, ui.T.sub);
    // A login that is already there gets its verdict at once. An empty field shows the plain rules
    // instead of a complaint about something not yet typed.
    if (!typed->login.empty()) say(*hint, rules);
    return field;
}

// Comes after `previous`, which it becomes.
void PasswordField(Ui& ui, Ref<PhoneInput>& previous, const char* hint, std::string& text, Ic icon,
                   Action changed = {}) {
    // The callback keeps a reference to `text`, so pass only strings that outlive the field, such
    // as those in `typed`.
    auto field = ui.Input(hint, text,
                          [&text, changed](const std::string& now) {
                              // Before `changed`, because the strength meter reads the string and
                              // not the field.
                              text = now;
                              if (changed) changed();
                          },
                          {.limit = Logins::LongestPassword,
                           .content = static_cast<int>(InputField::Content::Password),
                           .icon = icon});
    // Links the fields in the order in which they are made: login, current password, new password,
    // repetition.
    previous->LeadTo(field);
    previous = field;
}

// Four bars and a word that tell how good the new password is
struct StrengthMeter {
    std::array<Ref<Image>, 4> bars;
    Ui::Str label;

    explicit StrengthMeter(Ui& ui) {
        auto row = ui.Row(6, 6);
        for (auto& bar : bars) {
            bar = U::Img(row, White.WithAlpha(0.1f), 3, "Bar");
            U::LE(bar, {.h = 6, .w = 0, .flexW = 1});
        }
        label = ui.W("", 12, U::Wt::Medium);
    }
    // The strength is an index into `grades` and the number of lit bars at once, so it must stay
    // within 0 to 4. A strength of 2 lights two bars in yellow beside the third name and leaves
    // two faint. With nothing typed the label gives advice in grey instead of a grade.
    void Paint() const {
        struct Grade {
            const char *name, *color;
        };
        constexpr Grade grades[] = {{"Слишком короткий", "#F87171"},
                                    {"Слабый", "#F87171"},
                                    {"Нормальный", "#FBBF24"},
                                    {"Хороший", "#4ADE80"},
                                    {"Надёжный", "#22C55E"}};
        if (!label) return;
        const int32_t strength = Logins::Strength(typed->first);
        const auto& grade = grades[strength];
        for (int32_t i = 0; i < 4; i++)
            bars[i]->SetColor(i < strength ? U::Hex(grade.color) : White.WithAlpha(0.1f));
        label->SetText(typed->first.empty() ? "Используйте буквы, цифры и знаки" : grade.name);
        label->SetColor(U::Hex(typed->first.empty() ? "#8E8E93" : grade.color));
    }
};

void ChangePassword(Ui& ui, Ref<PhoneInput> previous) {
    ui.Sub("У аккаунта уже есть пароль — введите его. Новый пароль можно не задавать.");
    PasswordField(ui, previous, "Текущий пароль", typed->old, Ic::Lock);
    PasswordField(ui, previous, "Новый пароль (необязательно)", typed->first, Ic::Key);
    PasswordField(ui, previous, "Повторите новый пароль", typed->second, Ic::Key);
}

void NewPassword(Ui& ui, Ref<PhoneInput> previous) {
    // The meter stands below the first field, yet that field's callback needs it. So the callback
    // holds an empty place, which is filled before anyone can type.
    auto meter = std::make_shared<std::optional<StrengthMeter>>();
    PasswordField(ui, previous, "Пароль (от 6 символов)", typed->first, Ic::Lock,
                  [meter] { (*meter)->Paint(); });
    // Painted right away as well, for a password left in `typed` from an earlier opening.
    meter->emplace(ui);
    (*meter)->Paint();
    PasswordField(ui, previous, "Повторите пароль", typed->second, Ic::Key);
}

void Build(Ui& ui, bool hasPassword) {
    Hero(ui, Why(hasPassword));
    auto name = LoginField(ui);
    ui.Section("Пароль");
    hasPassword ? ChangePassword(ui, name) : NewPassword(ui, name);
    ui.Button("Сохранить и продолжить", [=] { Save(hasPassword); }, {.icon = Ic::Check, .h = 52});
    auto note = ui.In(ui.In(ui.Card(12, 8)).Row());
    note.IconBadge(Ic::Shield, U::Hex("#22C55E"), 30);
    note.FlexText(
        "Пароль хранится на сервере только в виде зашифрованного хэша. Сотрудники QEL никогда не "
        "спрашивают пароль — не сообщайте его никому.",
        12, ui.T.sub);
}

}  // namespace

std::shared_ptr<SheetView> Open() {
    const auto& account = CloudSave::Account;
    const bool hasPassword = account && account->hasPassword;
    const std::string own = account ? account->login : "";
    // What he typed before wins, then the account's own login, and a suggestion comes last.
    if (typed->login.empty()) typed->login = own.empty() ? Logins::Suggest() : own;
    // The login that fits his name is probably the other account's.
    if (own.empty() && CloudSave::LoggingIn() && typed->login == Logins::Suggest()) typed->login.clear();
    const auto theme = Theme::Make("#22C55E", "#15803D", "#06140C", "#040806", "#0C1510");
    // The flag is captured by value, so fields and checks stay matched even if the account is
    // loaded anew while the sheet is open.
    auto view = Phone::I->Sheet("Защита аккаунта", [=](Ui& ui) { Build(ui, hasPassword); }, &theme);
    sheet = view;
    return view;
}

}  // namespace AccountForm
