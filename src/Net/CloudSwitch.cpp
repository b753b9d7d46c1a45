#include "Net/CloudSwitch.h"

#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Registration.h"
#include "Game/Save.h"
#include "Net/AvatarPhotos.h"
#include "Net/CloudCopy.h"
#include "Net/Events.h"
#include "Net/Link.h"
#include "Net/Runner.h"
#include "Net/Sec.h"
#include "Net/Session.h"
#include "UI/Phone.h"

using namespace Engine;
using CloudSave::Done;

namespace CloudSwitch {
namespace {

constexpr std::string_view OwnerKey = "vendaro_save_player";  // the account that the record belongs to
constexpr std::string_view TryingKey = "vendaro_switch";
constexpr float Patience = 40, RetryPause = 3;  // seconds

bool switching = false;
float switchAt = 0;
int fetching = 0;  // copies on their way here

void Switch(bool on) {
    switching = on;
    switchAt = Clock::Real();
}

int64_t Owner() { return Strings::ToInt(Prefs::Text(OwnerKey)).value_or(0); }

// The record and the account belong together from now on.
void Settle(int64_t player) {
    Prefs::Set(OwnerKey, std::to_string(player));
    Prefs::Delete(TryingKey);
    Prefs::Save();
    Switch(false);
}

bool Playing() { return Game::S && Game::S->registered; }

void StartAnew() {
    Phone::I->Restart();
    Net::Reconnect();
}

// Whatever else the line does: until the server has said what it holds.
void FetchInTheEnd(std::function<void(const std::string& error)> done) {
    Switch(true);
    CloudSave::Fetch([done](auto& result) {
        const bool sessionLost = Net::Token().empty();
        if (result.answered || sessionLost) return done(result.error);
        Net::After(RetryPause, [done] { FetchInTheEnd(done); });
    });
}

// What another player has left on this phone
void ClearFor(int64_t player) {
    if (Owner() != player) AvatarPhotos::Drop();
}

// The account has no game yet: it begins on this phone.
void FreshStart(const std::shared_ptr<NPlayer>& card, const std::string& last, const std::string& first,
                const std::string& middle, int32_t region) {
    Game::Register(last, first, middle, card ? card->avatar : 0, region, "");
    Game::SaveNow();  // a second time: the copy beside the save still is the other player's
    CloudSave::ForgetCopy();
    CloudSave::SetLastAt(0);
    ClearFor(card ? card->id : 0);
    if (card) Settle(card->id);
    StartAnew();
    Phone::I->Toast("Добро пожаловать" + (card ? ", " + Strings::Literal(card->nick) : "") +
                    "! Это новый аккаунт — игра начинается с нуля");
}

void Restored(const NPlayer& card) {
    Game::SaveNow();  // as above
    ClearFor(card.id);
    Settle(card.id);
    StartAnew();
    Phone::I->Toast("С возвращением, " + Strings::Literal(card.nick) + "! Прогресс восстановлен");
}

// The record here is the account's of before: it must not go on under this one.
void PutAway(const std::string& why) {
    Game::ResetGame();
    AvatarPhotos::Drop();
    Forget();
    StartAnew();
    Phone::I->Alert("Не удалось загрузить сохранение",
                    Strings::Literal(why) + "\nВойдите ещё раз: «У меня уже есть аккаунт».",
                    {{"Понятно", {}, Btn::Primary}});
}

// After a login that names another account than the record's: a switch was interrupted, or the server has
// begun anew.
void GoOn() {
    const auto card = Net::Me;
    const bool tried = Prefs::Has(TryingKey);
    Game::KeepCopy("broken");
    Phone::I->Toast("Загружаем прогресс…");
    FetchInTheEnd([=](const std::string& error) {
        if (error.empty()) return Restored(*card);
        if (!Net::Me) return Switch(false);  // the next login brings us here again
        if (error != CloudSave::NoCopy) return PutAway(error);
        if (!tried || !Owner()) {  // the only game there is
            Settle(card->id);
            CloudSave::LoadAccount();
            return;
        }
        const auto names = Strings::Split(card->name, " ");
        auto name = [&](size_t i) { return i < names.size() ? names[i] : ""; };
        FreshStart(card, name(0), name(1), name(2), card->region);
    });
}

void MeetAccount() {
    if (!Playing() || !Net::Me) return;  // the session may have ended again already
    const bool first = !Owner() && !Prefs::Has(TryingKey);
    if (Owner() != Net::Me->id && !first) return GoOn();
    Settle(Net::Me->id);
    CloudSave::LoadAccount();
}

}  // namespace

void Hold() { fetching++; }
void LetGo() { fetching--; }

void Trying() {
    Prefs::Set(TryingKey, 1);
    Prefs::Save();
}

void Refused() {
    Prefs::Delete(TryingKey);
    Prefs::Save();
}

void Forget() {
    Prefs::Delete(OwnerKey);
    Prefs::Delete(TryingKey);
    Prefs::Save();
    Switch(false);
}

void Enter(const NMeRes& reply, Action entered, Done done) {
    Switch(true);
    Net::SetToken(reply.token);
    Sec::LoggedIn(reply.sec);
    Net::Me = nullptr;
    Net::Moved = false;
    const auto card = reply.player;
    if (Playing()) Game::KeepCopy("broken");
    if (reply.fresh) {
        if (entered) entered();
        done("");
        return FreshStart(card, reply.freshLast, reply.freshFirst, reply.freshMiddle, reply.freshRegion);
    }
    FetchInTheEnd([=](const std::string& error) {
        if (error.empty() && entered) entered();
        done(error);
        if (error.empty()) return Restored(*card);
        if (Playing()) return PutAway(error);
        Switch(false);
        Phone::I->Toast(Strings::Literal(error), true);
    });
}

void Install() {
    Net::LoggedIn.Add(MeetAccount);
    Net::SwitchingAccount = CloudSave::Switching;
    Net::Begun.Add([] {
        fetching = 0;
        Switch(false);
    });
}

}  // namespace CloudSwitch

bool CloudSave::Switching() {
    using namespace CloudSwitch;
    return fetching > 0 || (switching && Clock::Real() - switchAt < Patience);
}

bool CloudSave::MaySync() {
    return Net::Ready() && CloudSwitch::Playing() && !Switching() && CloudSwitch::Owner() == Net::Me->id;
}
