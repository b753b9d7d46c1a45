#include "Net/Sync/CloudSwitch.h"

#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Player/Registration.h"
#include "Game/Save/Save.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/Missing.h"
#include "Net/Sync/ServerFolders.h"

using namespace Engine;
using CloudSave::Done;

namespace CloudSwitch {
namespace {

constexpr std::string_view OwnerKey = "vendaro_save_player";
constexpr std::string_view TryingKey = "vendaro_switch";
constexpr float Patience = 40, RetryPause = 3;  // seconds

bool switching = false;
float switchAt = 0;
int fetching = 0;  // copies on their way here

void Switch(bool on) {
    switching = on;
    switchAt = Clock::Real();
}

int64_t Noted() { return Strings::ToInt(Prefs::Text(OwnerKey)).value_or(0); }

// The record's file comes from another player's phone.
bool Copied() { return Game::S && !Game::S->device.empty() && Game::S->device != Net::DeviceId(); }

// The server had other data when the record was last played.
bool BegunAnew() {
    if (!Game::S || Net::World.empty()) return false;
    const auto data = ServerFolders::DataIn(Game::S->server);
    return !data.empty() && data != Net::World;
}

}  // namespace

// The record itself knows best: its file may have been copied here, and the settings may be lost.
int64_t Owner() {
    if (BegunAnew()) return Outdated;  // and counts its players from 1 again
    const int64_t noted = Noted(), told = Game::S ? Game::S->player : 0;
    return told == 0 || noted == Outdated ? noted : told;
}

namespace {

// A new one knows nothing of what the last one has numbered and delivered.
void MeetServer() {
    auto& s = *Game::S;
    const bool known = !s.server.empty() && !BegunAnew();
    s.server = ServerFolders::ThisServer();
    if (known) return;
    auto forget = [](Car& car) { car.sn = car.item = 0; };
    for (auto& car : s.cars) forget(*car);
    for (auto& spin : s.spins)
        for (auto& car : spin->cars) forget(*car);
    for (auto& held : s.netHeld)
        if (auto car = Json::Read<Car>(held->car)) {
            forget(*car);
            held->car = Json::Write(*car);
        }
    for (auto& box : s.boxes) box->item = 0;
    s.lots.clear();
    std::erase_if(s.boxes, [](auto& box) { return !box->won; });
    // The payer has another number here. As nobody's they are asked about all the same, and the money comes back.
    for (auto& payment : s.payments) payment->player = 0;
    s.walletSrvSeq = 0;
    s.boughtThere.clear();
    s.incomeThere.clear();
    Missing::Begin();
}

// Nearly each login finds them so.
bool Settled(int64_t player) {
    auto& s = *Game::S;
    return s.player == player && s.device == Net::DeviceId() && s.server == ServerFolders::ThisServer() &&
           Noted() == player && !Prefs::Has(TryingKey);
}

// The record and the account belong together from now on.
void Settle(int64_t player) {
    if (Settled(player)) return Switch(false);
    MeetServer();
    Game::S->player = player;
    Game::S->device = Net::DeviceId();
    Game::Save();
    Prefs::Set(OwnerKey, std::to_string(player));
    Prefs::Delete(TryingKey);
    Prefs::Save();
    Switch(false);
}

bool Playing() { return Game::S && Game::S->registered; }

void StartAnew() {
    Screen::Restart();
    Net::Reconnect();
}

// Whatever else the line does: until the server has said what it holds, or the session has ended. Then the
// next login by device names the account, and the switch goes on.
void FetchInTheEnd(std::function<void(const CloudSave::Fetched&)> done) {
    Switch(true);
    CloudSave::Fetch([done](auto& result) {
        if (result.answered || Net::Token().empty()) return done(result);
        Net::After(RetryPause, [done] { FetchInTheEnd(done); });
    });
}

using Card = std::shared_ptr<NPlayer>;
std::string Greeted(const Card& card) { return card ? ", " + Strings::Literal(card->nick) : ""; }

// The record that has just come belongs to this account; what another player has left on the phone goes.
void MoveIn(const Card& card) {
    if (!card || Noted() != card->id) {
        Net::PlayerLeft();
        Net::ForgetChats();
    }
    if (card) Settle(card->id);
}

// The account has no game yet: it begins on this phone.
void FreshStart(const Card& card, const std::string& last, const std::string& first,
                const std::string& middle, int32_t region) {
    Game::PutAside("broken");
    Game::Register(last, first, middle, card ? card->avatar : 0, region, "");
    Game::SaveNow();  // a second time: the copy beside the save still is the other player's
    CloudSave::ForgetCopy();
    CloudSave::SetLastAt(0);
    MoveIn(card);
    StartAnew();
    Screen::Toast("Добро пожаловать" + Greeted(card) + "! Это новый аккаунт — игра начинается с нуля");
}

void Restored(const Card& card) {
    Game::SaveNow();  // as above
    MoveIn(card);
    StartAnew();
    Screen::Toast("С возвращением" + Greeted(card) + "! Прогресс восстановлен");
}

// The record here is the account's of before: it must not go on under this one.
void PutAway(const std::string& why) {
    Game::PutAside("broken");
    Net::PlayerLeft();
    Forget();
    StartAnew();
    Screen::Alert("Не удалось загрузить сохранение",
                  Strings::Literal(why) + "\nВойдите ещё раз: «У меня уже есть аккаунт».",
                  {{"Понятно", {}, Btn::Primary}});
}

// After a login that names another account than the record's: a switch was interrupted, or the server has
// begun anew.
void GoOn() {
    const auto card = Net::Me;
    const bool tried = Unclear();
    Screen::Toast("Загружаем прогресс…");
    FetchInTheEnd([=](auto& result) {
        if (result.error.empty()) return Restored(card);
        if (!result.answered) return Switch(false);
        if (result.error != CloudSave::NoCopy) return PutAway(result.error);
        if (!tried || Owner() < 1) {  // the only game there is
            Settle(card->id);
            return Net::Reconnect();
        }
        const auto names = Strings::Split(card->name, " ");
        auto name = [&](size_t i) { return i < names.size() ? names[i] : ""; };
        FreshStart(card, name(0), name(1), name(2), card->region);
    });
}

void MeetAccount() {
    if (!Playing() || !Net::Me) return;  // the session may have ended again already
    const bool first = !Owner() && !Unclear();
    if (Owner() != Net::Me->id && !first) return GoOn();
    Settle(Net::Me->id);
    CloudSave::LoadAccount();
}

}  // namespace

void Hold() { fetching++; }
void LetGo() { fetching--; }

void Trying() {
    Hold();
    Net::DropLogin();
    Prefs::Set(TryingKey, 1);
    Prefs::Save();
}

void Failed(bool saidNo) {
    LetGo();
    if (saidNo) {
        Prefs::Delete(TryingKey);
        Prefs::Save();
    } else if (Playing()) {
        Net::Moved = false;  // perhaps no longer: else nobody would ask again if this answer gets lost, too
        Net::Reconnect();
    }
}

bool Unclear() { return Prefs::Has(TryingKey) || Copied(); }
bool Awaited() { return Playing() && Net::Me && Owner() != Net::Me->id; }

void MovedAway() {
    Prefs::Set(OwnerKey, std::to_string(Outdated));
    Prefs::Save();
}

void Forget() {
    if (Game::S) {
        Game::S->player = 0;
        Game::S->device.clear();
    }
    Prefs::Delete(OwnerKey);
    Prefs::Delete(TryingKey);
    Prefs::Save();
    Switch(false);
}

void Enter(const NMeRes& reply, std::function<void()> entered, Done done) {
    LetGo();
    Switch(true);
    Net::StopWs();
    Net::DropEvents();
    Net::SetToken(reply.token);
    Sec::LoggedIn(reply.sec, reply.receipts);
    Net::World = reply.world;  // a game just installed has met no server yet
    Net::Me = nullptr;
    Net::Moved = false;
    const auto card = reply.player;
    if (reply.fresh) {
        if (entered) entered();
        done("");
        return FreshStart(card, reply.freshLast, reply.freshFirst, reply.freshMiddle, reply.freshRegion);
    }
    FetchInTheEnd([=](auto& result) {
        if (result.error.empty() && entered) entered();
        done(result.error);
        if (result.error.empty()) return Restored(card);
        if (result.answered && Playing()) return PutAway(result.error);
        if (result.answered) Forget();
        Switch(false);
        Screen::Refuse(Strings::Literal(result.error));
    });
}

void Install() {
    Net::LoggedIn.Add(MeetAccount);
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
