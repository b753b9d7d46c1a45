// The copy of the player's record on the server: when it is brought up to date, and when it must not be.
#include "Net/Sync/CloudSave.h"

#include <functional>

#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Link.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Screen.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/CloudSwitch.h"

using namespace Engine;

namespace CloudSave {
namespace {

constexpr float FirstCheck = 20, NextCheck = 240, SoonCheck = 3;  // seconds
constexpr float BetweenOutcomes = 10, NewsCheck = 60;
constexpr std::string_view AtKey = "vendaro_cloud_at";

float untilCheck = FirstCheck, sinceUpload = BetweenOutcomes;
bool busy = false;
bool resetNext = false;  // the player has chosen to begin anew
bool asked = false;      // which of the two records he wants
size_t lastHash = 0;     // of the record last uploaded

struct Copied {
    int32_t nextId = 0;  // the copy has all that was numbered before
};
Game::OfPlayer<Copied> copied;

bool Playing() { return Game::S && Game::S->registered; }

void GivenBack() { RestoreNow("Администрация QEL восстановила ваш прогресс"); }

std::string ServerHolds(int32_t level) {
    return "На сервере сохранён прогресс уровня " + std::to_string(level);
}

}  // namespace

std::string WhyHeld() {
    return ServerHolds(Account ? Account->saveLevel : 0) +
           " — восстановите его: Настройки → Онлайн → «Восстановить прогресс»";
}

// Uploading -----------------------------------------------------------------------------------------------

namespace {

// "regress:LEVEL:TIME"
std::string Refused(const std::string& error) {
    const auto parts = Strings::Split(error, ":");
    auto number = [&](size_t i) { return i < parts.size() ? Strings::ToInt(parts[i]).value_or(0) : 0; };
    const auto level = static_cast<int32_t>(number(1));
    if (Account) {
        Account->saveLevel = level;
        Account->saveAt = number(2);
    }
    Conflict = true;
    AskConflict(level, number(2), false);
    return ServerHolds(level) + " — он не перезаписан";
}

struct Sent {
    size_t hash = 0;
    int32_t level = 0, version = 0, nextId = 0;
    bool reset = false;
    Game::SameRecord same;
};

void Stored(const Sent& sent, int64_t serverAt) {
    lastHash = sent.hash;
    copied->nextId = sent.nextId;
    Prefs::Set(AtKey, std::to_string(serverAt > 0 ? serverAt : static_cast<int64_t>(ServerClock::Now())));
    Prefs::SaveSoon();  // the player is in the middle of something
    if (sent.reset) Conflict = resetNext = false;
    if (Account) Account->saveLevel = sent.level;
}

void Send(std::string blob, const Sent& sent, const Done& done) {
    auto answer = [done](const std::string& error) {
        busy = false;
        if (done) done(error);
    };
    if (!sent.same || !MaySync()) return answer(Net::NotLoggedIn);  // the account may be another one by now
    const NSaveReq request{std::move(blob), static_cast<int64_t>(ServerClock::Now()), sent.version,
                           sent.reset, LastAt()};
    Net::Post<NSaveRes>("/api/save", request, [=](auto reply) {
        if (reply->ok && sent.same) reply->aside ? Soon() : Stored(sent, reply->serverAt);
        const bool ahead = !reply->ok && sent.same && reply->error.starts_with(NSaveRes::Regress);
        answer(ahead ? Refused(reply->error) : reply->ok ? "" : reply->error);
        if (!reply->ok && sent.same && reply->error == NSaveRes::Restored) GivenBack();
    });
}

}  // namespace

// Without the installation's id: that opens the account.
static std::string Copy() {
    auto device = std::exchange(Game::S->device, "");
    auto json = Json::Write(*Game::S);
    Game::S->device = std::move(device);
    return json;
}

// By a copy from before its first report the server could not tell what has been paid and delivered since.
static void UploadOnceKnown(bool force, Done done) {
    Net::SyncWallet([=] {
        if (Game::S && Game::S->listsKnown) return Upload(force, done);
        if (done) done(Net::NoLink);
    });
}

void Upload(bool force, Done done) {
    auto answer = [&](const std::string& error) {
        if (done) done(error);
    };
    if (!Net::Ready()) return answer(Net::NoLink);
    if (busy || !MaySync()) return answer("");
    if (Conflict && !resetNext) return answer(WhyHeld());
    if (!Game::S->listsKnown && !resetNext) return UploadOnceKnown(force, std::move(done));
    auto json = Copy();
    const size_t hash = std::hash<std::string>()(json);
    if (!force && hash == lastHash) return answer("");

    busy = true;
    sinceUpload = 0;
    Worker::Start([json = std::move(json),
                   sent = Sent{hash, Game::S->level, Game::S->version, Game::S->nextId, resetNext, {}},
                   done = std::move(done)] {
        Worker::Post([blob = Pack(json), sent, done] { Send(blob, sent, done); });
        return true;
    });
}

void UploadInTheEnd(Done done) {
    if (Net::Ready() && busy) return Net::After(0.2, [done] { UploadInTheEnd(done); });
    MaySync() ? Upload(true, done) : done(Net::Ready() ? Net::NotLoggedIn : Net::NoLink);
}

void Tick(float dt) {
    sinceUpload += dt;
    if ((untilCheck -= dt) > 0) return;
    untilCheck = busy ? SoonCheck : NextCheck;  // what is on its way may lack what this one is for
    Upload(false, [](auto& error) {
        if (!error.empty()) untilCheck = std::min(untilCheck, FirstCheck);
    });
}

void Soon() { untilCheck = std::min(untilCheck, SoonCheck); }

// So often that no second phone undoes what luck has decided, and not as often as it decides.
static void SoonForOutcome() {
    untilCheck = std::min(untilCheck, std::max(SoonCheck, BetweenOutcomes - sinceUpload));
}

// Many notes come by themselves, as those of a large fleet.
static void SoonForNews() { untilCheck = std::min(untilCheck, NewsCheck); }

int64_t LastAt() { return Strings::ToInt(Prefs::Text(AtKey)).value_or(0); }

void SetLastAt(int64_t unix) {
    Prefs::Set(AtKey, std::to_string(unix));
    Prefs::Save();
}

std::string When(int64_t unix) {
    return unix < 1 ? "—" : Clock::Format(static_cast<double>(unix), "dd.MM.yyyy HH:mm");
}

// The account, and a copy that is ahead of the record -----------------------------------------------------

void LoadAccount(std::function<void()> done) {
    Net::Get<NAccountRes>("/api/me/account", [done, same = Game::SameRecord()](auto reply) {
        if (reply->ok && Net::Me && same) {
            Account = reply;
            CheckConflict();
        }
        if (done) done();
    });
}

void CheckConflict() {
    if (!Account || !Playing()) return;
    const int32_t theirs = Account->saveLevel;
    if (theirs > 2 && Game::S->level < theirs - 1) {
        Conflict = true;
        AskConflict(theirs, Account->saveAt, false);
    } else if (!resetNext) {
        Conflict = false;
    }
}

void AskConflict() { AskConflict(Account ? Account->saveLevel : 0, Account ? Account->saveAt : 0, true); }

namespace {

void ConfirmReset(int32_t level) {
    Screen::Alert("Начать заново?",
                  "Прогресс уровня " + std::to_string(level) +
                      " будет заменён текущим. Копия останется в архиве поддержки QEL, но сами вы её не "
                      "вернёте.",
                  {{"Отмена", [] { asked = false; }, Btn::Ghost},
                   {"Начать заново",
                    [] {
                        resetNext = true;
                        Upload(true);
                    },
                    Btn::Danger}});
}

}  // namespace

void AskConflict(int32_t level, int64_t at, bool again) {
    if (asked && !again) return;
    asked = true;
    Screen::Alert(
        "Найден ваш прогресс на сервере",
        "На сервере сохранён этот аккаунт: уровень " + std::to_string(level) + ", сохранение от " + When(at) +
            ". На телефоне сейчас уровень " + std::to_string(Game::S ? Game::S->level : 1) +
            " — похоже, сохранение на телефоне потерялось после сбоя или переустановки.\n\nПока вы не "
            "решите, сервер не даст перезаписать прогресс.",
        {{"Восстановить прогресс", [] { RestoreNow("Прогресс восстановлен с сервера"); }, Btn::Primary},
         {"Начать заново", [=] { ConfirmReset(level); }, Btn::Ghost},
         {"Позже", [] { asked = false; }, Btn::Ghost}});
}

void ForgetCopy() {
    Account = nullptr;
    Conflict = resetNext = asked = false;
    lastHash = 0;
}

void MayAskAgain() { asked = false; }

void Install() {
    Schedule::UploadSave = [] { Upload(false); };
    Hooks::UploadSoon = Soon;
    Hooks::UploadOutcome = SoonForOutcome;
    Hooks::UploadNews = SoonForNews;
    Hooks::InCopy = [](int32_t id) { return id < copied->nextId; };
    Net::Begun.Add([] {
        busy = false;
        untilCheck = FirstCheck;
    });
    Net::On("restore", [](auto&) { GivenBack(); });
    Net::LoggedIn.Add(Soon);  // a copy that the staff has given back meanwhile is heard of by that
    CloudSwitch::Install();
}

}  // namespace CloudSave
