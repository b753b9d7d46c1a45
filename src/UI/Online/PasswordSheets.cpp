// The sheets about the password: setting another one, and help for those who have forgotten it.
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/ProblemReport.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/Logins.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/LoginForm.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;

namespace CloudSave {
namespace {

constexpr int Masked = static_cast<int>(InputField::Content::Password);
const std::string Forgotten = "Не помню логин или пароль";

// An open sheet with what is typed in it
struct Fields {
    // The input fields write here as the player types and are filled from here on each build, so a
    // rebuilt sheet keeps its text.
    std::string about, contact;
    std::string old, first, second;
    bool has = false;          // a password
    bool asksContact = false;  // he can read no answer in the game
    // Weak, because the sheet's builder holds these Fields: a strong pointer back would keep both
    // alive for good. Once the sheet is gone, Close does nothing.
    std::weak_ptr<SheetView> view;

    void Close() const {
        if (auto sheet = view.lock()) sheet->Close();
    }
};
using FieldsPtr = std::shared_ptr<Fields>;
Game::OfPlayer<FieldsPtr> help;  // what he has written to the support stays until it is sent

// Makes the callback of an input field: it holds the Fields and stores the typed text in the
// chosen member.
auto Into(const FieldsPtr& fields, std::string Fields::* text) {
    return [=](const std::string& typed) { (*fields).*text = typed; };
}

// Help ----------------------------------------------------------------------------------------------------

void Reported(const FieldsPtr& fields, const std::string& outcome) {
    // An empty outcome means that the report will go later by itself, one with "#" is its number,
    // and anything else is an error. Only an error keeps the draft in `help`, so that the player
    // can try again.
    if (outcome.empty() || outcome.starts_with("#")) *help = nullptr;
    if (outcome.empty())
        return Phone::I->Toast("Сервер недоступен — обращение уйдёт само, как только появится связь");
    if (!outcome.starts_with("#")) return Phone::I->Toast(Strings::Literal(outcome), true);
    // Reached only with a number, such as "#12". The callback has its own pointer to the Fields,
    // so they are still there although `help` has let go of them.
    fields->Close();
    Phone::I->Alert("Обращение " + outcome + " отправлено",
                    Net::Ready()
                        ? "Ответ придёт в QEL → «Мои»."
                        : "Администратор свяжется с вами по указанному контакту. Сотрудники QEL никогда "
                          "не спрашивают ваш пароль.",
                    {{"Понятно"}});
}

void Report(const FieldsPtr& fields) {
    const auto about = Strings::Trim(fields->about), contact = Strings::Trim(fields->contact);
    // Counted after trimming, so spaces alone don't pass.
    if (Strings::Length(about) < 5) return Phone::I->Toast("Напишите хотя бы ник или имя аккаунта", true);
    if (fields->asksContact && contact.empty())
        return Phone::I->Toast("Напишите, как с вами связаться", true);
    auto text = Forgotten + ".\nОб аккаунте: " + about;
    // A contact typed earlier is sent even if the field for it is no longer asked for.
    if (!contact.empty()) text += "\nСвязь: " + contact;
    if (!TypedLogin().empty()) text += "\nПробовал ввести: " + TypedLogin();
    Phone::I->Toast("Отправляем…");
    ProblemReport::Send(text, [fields](const std::string& outcome) { Reported(fields, outcome); }, Forgotten);
}

void BuildHelp(Ui& ui, const FieldsPtr& fields) {
    auto card = ui.In(ui.Card());
    card.W("Попробуйте так", 15, U::Wt::SemiBold, White);
    for (auto line :
         {"• Логин пишется латиницей без пробелов. Если вы не меняли подсказку при создании, это ваш ник "
          "латиницей: «Олег Лебедев» → oleglebedev.",
          "• Вместо логина можно ввести ID аккаунта, ник или номер DER Ozover.",
          "• Если старый телефон под рукой: Настройки → Онлайн. Там видны ID и логин.",
          "• Проверьте раскладку клавиатуры и Caps Lock в пароле."})
        card.Sub(line);
    ui.Section("Код восстановления");
    ui.Sub(
        "Если не получилось, напишите в поддержку QEL. Администратор проверит, что аккаунт ваш, и выдаст "
        "одноразовый код. Введите его вместо пароля, после входа игра попросит придумать новый пароль.",
        12);
    auto about = ui.Input("Что помните: ник, имя, уровень, машины, когда играли", fields->about,
                          Into(fields, &Fields::about), {.limit = 400, .icon = Ic::Text, .lines = 3});
    // Set anew on each build, so Report demands a contact exactly when this build has shown the
    // field for it.
    fields->asksContact = !Net::Ready();
    if (fields->asksContact)
        about->LeadTo(ui.Input("Как с вами связаться: Telegram или ВК", fields->contact,
                               Into(fields, &Fields::contact), {.limit = 80, .icon = Ic::Comment}));
    ui.Button("Отправить в поддержку", [=] { Report(fields); }, {.icon = Ic::Plane, .h = 46});
}

// Another password ----------------------------------------------------------------------------------------

void SavePassword(const FieldsPtr& fields) {
    // Both checks run before anything is sent. The 6 is written out here and in the hint of the
    // field, so a change of ShortestPassword has to be made in those texts too.
    if (Strings::Length(fields->first) < Logins::ShortestPassword)
        return Phone::I->Toast("Минимум 6 символов", true);
    if (fields->first != fields->second) return Phone::I->Toast("Пароли не совпадают", true);
    // The old password goes along as it stands in the Fields; it is empty when the sheet had no
    // field for it.
    Net::Post<NAccountRes>("/api/me/password", NPassReq{fields->first, fields->old}, [fields](auto reply) {
        if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
        // Stored before the sheet closes: PasswordSheet reads hasPassword from Account to choose
        // its title and to decide whether to ask for the old password.
        Account = reply;
        fields->Close();
        Phone::I->Toast("Пароль сохранён");
        // The screens are refreshed when the upload calls back, not right after the password is
        // saved.
        Upload(true, [](auto&) { Phone::I->RefreshNow(); });
    });
}

void BuildPassword(Ui& ui, const FieldsPtr& fields) {
    Ref<PhoneInput> previous;
    // Adds a masked field and links the one before it to it. With a password set the chain is old,
    // first, second; without one it is first, second.
    auto input = [&](const char* hint, std::string Fields::* text, Ic icon) {
        auto field = ui.Input(hint, (*fields).*text, Into(fields, text),
                              {.limit = Logins::LongestPassword, .content = Masked, .icon = icon});
        if (previous) previous->LeadTo(field);
        previous = field;
    };
    ui.Sub("С паролем вы войдёте в аккаунт на новом телефоне и вернёте весь прогресс. Логин — ваш ID " +
               std::to_string(Net::Me ? Net::Me->id : 0) + " или номер DER Ozover.",
           12);
    if (fields->has) input("Текущий пароль", &Fields::old, Ic::Lock);
    input("Новый пароль (от 6 символов)", &Fields::first, Ic::Key);
    input("Повторите пароль", &Fields::second, Ic::Key);
    ui.Button("Сохранить пароль", [=] { SavePassword(fields); }, {.icon = Ic::Check, .h = 48});
}

}  // namespace

void HelpSheet() {
    // The draft is made once and used again, so closing and reopening the sheet loses nothing;
    // only `view` is replaced.
    if (!*help) *help = std::make_shared<Fields>();
    auto fields = *help;
    fields->view = Phone::I->Sheet(Forgotten, [=](Ui& ui) { BuildHelp(ui, fields); });
}

void PasswordSheet() {
    // New Fields each time, unlike in HelpSheet: typed passwords don't come back when the sheet is
    // opened again.
    auto fields = std::make_shared<Fields>();
    // Account may still be null; the sheet then counts as one for a first password.
    fields->has = Account && Account->hasPassword;
    fields->view = Phone::I->Sheet(fields->has ? "Сменить пароль" : "Пароль для входа",
                                   [=](Ui& ui) { BuildPassword(ui, fields); });
}

}  // namespace CloudSave
