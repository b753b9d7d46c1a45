// The copy of the player's record on the server: its way back into the phone.
#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Game/Save/Save.h"
#include "Net/Link/Link.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/CloudSwitch.h"

using namespace Engine;

namespace CloudSave {

std::string Pack(const std::string& json) { return Crypto::Base64(Crypto::Gzip(json)); }

// Undoes Pack in reverse order. Gunzip is given the limit for the unpacked JSON, 8 MiB, since the
// size of the blob does not tell it.
std::optional<std::string> Unpack(const std::string& blob) {
    const auto packed = Crypto::FromBase64(blob);
    return packed ? Crypto::Gunzip(*packed, LargestRecord) : std::nullopt;
}

namespace {

// Empty, or why the record on this phone has stayed.
std::string PutInPlace(const NSaveRes& copy) {
    const std::string failed = "Не удалось открыть сохранение: ", noRoom = failed + "на телефоне нет места";
    if (copy.data.empty()) return NoCopy;
    const auto json = Unpack(copy.data);
    if (!json) return failed + "данные повреждены";
    auto record = Json::Read<GameState>(*json);
    if (!record || !record->registered) return "Сохранение повреждено";
    // All checks of the copy come before this, so a bad one changes nothing here. A registered
    // record is first set aside under "broken"; if that fails, it is not replaced.
    const bool kept = !Game::S->registered || Game::KeepCopy("broken");
    if (!kept || !Game::ReplaceSave(Json::Write(*record))) return noRoom;
    // In this order: ForgetCopy drops all that was known of the old copy, and would take the new
    // time with it.
    ForgetCopy();
    SetLastAt(copy.serverAt);
    return "";
}

}  // namespace

void Fetch(std::function<void(const Fetched&)> done) {
    // Held until the reply is in; LetGo comes before the first return, so a failed request
    // releases it too.
    CloudSwitch::Hold();
    Net::Get<NSaveRes>("/api/save", [done, session = Net::Token()](auto reply) {
        CloudSwitch::LetGo();
        if (!reply->ok) return done({reply->error, reply->word == NRes::Word::Route});
        // The token is compared with the one from the time of asking. After a change of session
        // the copy is not put in place.
        const bool ours = session == Net::Token();  // else it may be another player's
        done({ours ? PutInPlace(*reply) : Net::NotLoggedIn, ours});
    });
}

void Restore(Done done) {
    auto fetch = [done](const std::string& error) {
        if (!error.empty()) return done(error);
        Fetch([done](auto& result) { done(result.error); });
    };
    // An empty error means that fetching may begin: at once for a registered record, otherwise
    // after the login, whose error ends the restoring.
    Game::S->registered ? fetch("") : Net::LoginForCopy(fetch);
}

void RestoreNow(const std::string& okText) {
    Screen::Toast("Загружаем прогресс…");
    Restore([okText](const std::string& error) {
        // Comes before the error is looked at, so it happens after a failure too. The restart and
        // the new connection follow only when the record has been replaced.
        MayAskAgain();
        if (!error.empty()) return Screen::Refuse(Strings::Literal(error));
        Screen::Restart();
        Net::Reconnect();
        Screen::Toast(okText);
    });
}

void OfferBroken() {
    // A session is not needed: the copy is asked for by the phone's id.
    Screen::Alert(
        "Сохранение на телефоне повреждено",
        "Похоже, игра закрылась во время записи. Ваш прогресс есть на сервере — его можно загрузить.",
        {{"Загрузить с сервера", [] { RestoreNow("Прогресс восстановлен"); }, Btn::Primary},
         {"Войти по логину", Screen::LogIn, Btn::Glass},
         {"Закрыть", {}, Btn::Ghost}});
}

}  // namespace CloudSave
