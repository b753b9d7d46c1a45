// The player's account: his login and password, the copy of his game on the server, and its end.
#include "Apps/Settings/SettingsApp.h"
#include "Core/Walls.h"
#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Game/Save/Save.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudSave.h"
#include "UI/Online/AccountGate.h"
#include "UI/Online/LoginForm.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

namespace {

constexpr Color Blue = U::Hex("#2AABEE"), Set = Signal::Green, Missing = Signal::Amber;

void Refuse(const std::string& why) { Phone::I->Toast(Strings::Literal(why), true); }

// The account's record -------------------------------------------------------------------------------------

constexpr float AskAgainAfter = 10;  // seconds
struct Asked {
    // Far enough back that the first question passes even at clock 0: 0 - (-99) is more than 10.
    float at = -99;
};
Game::OfPlayer<Asked> asked;

void AskForAccount() {
    // Runs on each build of the block, so it must hold back. Asked at second 100, it stays quiet
    // up to and including 110 and asks again after that, unless the account has arrived.
    if (CloudSave::Account || Clock::Real() - asked->at <= AskAgainAfter) return;
    // Noted before the request, so that rebuilds during a slow or failed answer do not send
    // another at once.
    asked->at = Clock::Real();
    CloudSave::LoadAccount([] {
        // Without an account the page would look the same, so there is nothing to redraw.
        if (CloudSave::Account) Phone::I->RefreshNow();
    });
}

// What the rows do -----------------------------------------------------------------------------------------

void CopyId() {
    const auto id = std::to_string(Net::Me->id);
    Device::SetClipboard(id);
    Phone::I->Toast("ID " + id + " скопирован");
}

void SaveNow() {
    CloudSave::UploadInTheEnd([](const std::string& error) {
        // An empty error means success.
        error.empty() ? Phone::I->Toast("Прогресс сохранён на сервере") : Refuse(error);
        // Redrawn in both cases, so that the row reads the time of the last save anew.
        Phone::I->RefreshNow();
    });
}

void OtherAccount() {
    Phone::I->Alert(
        "Войти в другой аккаунт?",
        "Прогресс на этом телефоне заменится сохранением того аккаунта. Текущий аккаунт останется "
        "на сервере — в него можно вернуться по его логину и паролю.",
        {{"Отмена", {}, Btn::Ghost}, {"Продолжить", [] {
                                          // The upload is started before the login sheet opens,
                                          // because a login replaces the progress on this phone.
                                          CloudSave::Upload(true);
                                          CloudSave::LoginSheet();
                                      }}});
}

void Delete() {
    // NeedOnline gives a reason when there is no connection and an empty string when all is ready.
    if (!Net::NeedOnline().empty()) return Refuse("Удаление требует подключения к серверу");
    Net::DeleteAccount([](const std::string& error) {
        // The phone's data is cleared only after the server has deleted the account. On an error
        // everything here stays as it was.
        if (!error.empty()) return Refuse(error);
        // The hook may be unset, so it is tested before the call.
        if (PhoneHooks::CloseChat) PhoneHooks::CloseChat();
        Art::ForgetCustomWall();
        // The reset comes before Restart, so that the phone starts again from the new game and not
        // from the deleted one.
        Game::ResetGame();
        Phone::I->Restart();
        Phone::I->Toast("Аккаунт удалён");
    });
}

// The second of two questions: DeleteEverything leads here, and only this one leads to Delete.
void ConfirmDelete() {
    Phone::I->Alert("Это действие нельзя отменить",
                    "Восстановить аккаунт после удаления нельзя ни в игре, ни через поддержку.",
                    {{"Отмена", {}, Btn::Ghost}, {"Удалить навсегда", Delete, Btn::Danger}});
}

// The rows -------------------------------------------------------------------------------------------------

void Identity(ListUi& list) {
    list.Item(Ic::User, Blue, "Мой профиль", "Как меня видят другие игроки", "",
              [] { NetUi::PlayerSheet(Net::Me->id); });
    list.Item(Ic::Qr, U::Hex("#A855F7"), "Мой ID: " + std::to_string(Net::Me->id),
              "Для переводов, поддержки и входа на другом телефоне", "копировать", CopyId);
}

void Credentials(ListUi& list) {
    const auto& account = CloudSave::Account;
    // Until the account has been loaded both are false, and the rows show the login and password
    // as not set; the refresh in AskForAccount then corrects them.
    const bool login = account && !account->login.empty(), password = account && account->hasPassword;
    list.Item(Ic::User, login ? Set : Missing,
              login ? "Логин: " + Strings::Literal(account->login) : "Логин не задан",
              login ? "Для входа на любом телефоне" : "Задайте логин и пароль — это обязательно",
              login ? "изменить" : "задать", AccountGate::Show);
    list.Item(Ic::Key, password ? Set : Missing, "Пароль для входа",
              password ? "Вход на другом телефоне: логин + пароль"
                       : "Не задан — без него прогресс не перенести на новый телефон",
              password ? "изменить" : "задать", CloudSave::PasswordSheet);
}

void Copy(ListUi& list) {
    // The row appears only during a conflict. The account may still be absent then, in which case
    // the level reads 0.
    if (CloudSave::Conflict)
        list.Item(Ic::Warn, U::Hex("#FF9F0A"), "Восстановить прогресс",
                  "На сервере сохранён уровень " +
                      std::to_string(CloudSave::Account ? CloudSave::Account->saveLevel : 0) +
                      " — больше, чем на телефоне",
                  "открыть", [] { CloudSave::AskConflict(); });
    // A time below 1 stands for no save yet and is not formatted as a date.
    const int64_t at = CloudSave::LastAt();
    list.Item(Ic::Up, Blue, "Облачное сохранение",
              at < 1 ? "Ещё не сохранялось"
                     : "Последнее: " + Clock::Format(static_cast<double>(at), "dd.MM HH:mm") +
                           " · автоматически каждые 4 мин",
              "сохранить", SaveNow);
}

}  // namespace

void SettingsApp::AccountBlock(Ui& ui) {
    // The rows read Net::Me, so without a ready connection the whole block is left out.
    if (!Net::Ready()) return;
    // Does not hold up the page: the rows are drawn with what is known now, and the answer brings
    // a refresh.
    AskForAccount();
    ui.Section("Аккаунт");
    auto list = ui.List();
    Identity(list);
    Credentials(list);
    Copy(list);
    list.Item(Ic::Swap, U::Hex("#0A84FF"), "Войти в другой аккаунт",
              "Вернуть старый аккаунт по логину и паролю", "", OtherAccount);
    list.Item(Ic::Trash, U::Hex("#FF453A"), "Удалить аккаунт", "Профиль, фото, документы, номер и прогресс",
              "", DeleteEverything);
}

void SettingsApp::DeleteEverything() {
    Phone::I->Alert("Удалить аккаунт и данные?",
                    "Будут удалены профиль, фото, документы, номер DER Ozover, объявления, машины, деньги и "
                    "весь прогресс. Вы выйдете из deruvuziа.",
                    {{"Отмена", {}, Btn::Ghost}, {"Продолжить", ConfirmDelete, Btn::Danger}});
}
