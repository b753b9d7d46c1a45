/*
 * Logs the player in and keeps what the server says of the account. Login and LoginForCopy both go
 * through AskForSession, which numbers the attempts so that only the reply to the latest one
 * counts. LoginDone stores token, signing key and card and then starts whatever needs a session;
 * LoginFailed sorts out deletion, a move to another phone and bans. DropLogin makes a pending
 * reply count for nothing, which Reconnect and ForgetAccount rely on.
 */
#include "Net/Link/Session.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Device.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Link/Events.h"
#include "Net/Link/Link.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Sec.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Versions.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/CloudSwitch.h"
#include "Net/Sync/OldGames.h"
#include "Net/Sync/ServerFolders.h"
#include "Net/Sync/Social.h"

using namespace Engine;

namespace Net {

Event<> LoggedIn, PlayerLeft, PhotoRemoved;

namespace {

int32_t awaited = 0;  // the login whose reply counts; 0 = none
const std::string Elsewhere = "Аккаунт открыт на другом телефоне";

// Ids of the device leave it only as hashes.
std::string DeviceHash(std::string_view prefix, const std::string& id, size_t shortest) {
    // The prefix keeps the hashes of Hw and Drm apart even if a device gave the same id for both.
    // An id that is too short gives "" instead of a hash.
    if (id.size() < shortest) return "";
    return Crypto::Hex(Crypto::Sha256(std::string(prefix) + id).substr(0, 16));
}

// The reason within "Аккаунт заблокирован: спам. Обжалование — …"
std::string ReasonIn(const std::string& error) {
    const auto colon = error.find(": ");
    if (colon == error.npos || colon == 0) return "";
    const auto reason = error.substr(colon + 2);
    // When the closing words are absent, find returns npos and substr keeps the whole rest.
    return reason.substr(0, reason.find(". Обжалование"));
}

// What login replies and "/api/me" tell of the account besides its card.
void TakeAccount(const NMeRes& reply) {
    // 0 tells nothing of the level, so the last confirmed one stays. The fields below are
    // overwritten even with empty values, which is how a freeze or a summons ends.
    if (reply.lvOk > 0) LvOk = reply.lvOk;
    Frozen = reply.frozen;
    FrozenWhy = reply.frozenWhy;
    SummonedBy = reply.summonedBy;
    SummonWhy = reply.summonWhy;
    SummonNick = reply.summonNick;
    Sims = reply.sims;
    World = reply.world;
}

void WelcomeSim() {
    if (Sims.empty()) return;
    // The key holds the SIM's id, so later logins stay silent for the same one, while another id
    // is greeted again.
    const auto key = "vendaro_simhello_" + std::to_string(Sims[0].id);
    if (Prefs::Has(key)) return;
    Prefs::Set(key, 1);
    Prefs::SaveSoon();
    Game::Notify(AppId::Sim, "DER Ozover: номер выдан",
                 "Ваш номер " + Fmt::PhoneNumber(Sims[0].number) + " привязан к счёту Zorozozo");
}

// Both callers go on to WipeDeleted, so the error text alone is not enough: the reply must be
// marked as proven too.
bool Deleted(const NMeRes& reply) { return reply.error == NMeRes::Deleted && reply.proven; }

void LoginFailed(const NMeRes& reply) {
    if (Deleted(reply)) return WipeDeleted();
    if (reply.error == NMeRes::Moved) {
        LastError = Elsewhere;
        Moved = true;
        if (reply.proven) CloudSwitch::MovedAway();
        StopWs();
    } else {
        LastError = reply.error;
        SetBan(reply);
    }
    Changed();
}

void LoginDone(const NMeRes& reply) {
    // Leaving here takes neither token nor key from the reply, so no session begins.
    if (ServerFolders::Replaced(reply)) return CheckVersion();
    ServerFolders::LetIn();
    if (reply.outdated) CloudSwitch::MovedAway();
    LastError.clear();
    Moved = Banned = false;
    if (!VersionInfo) CheckVersion();
    // Token, key and card are set before the LoggedIn event and the socket: Ready in Net.cpp wants
    // both a token and Me.
    SetToken(reply.token);
    Sec::LoggedIn(reply.sec, reply.receipts);
    Me = reply.player;
    TakeAccount(reply);
    HereSince = static_cast<int64_t>(ServerClock::Now());
    LoadSocial();
    LoggedIn();
    WelcomeSim();
    StartWs();
    Schedule::Snapshot();
    Schedule::PollInbox();
    CheckPaid();
    Schedule::TutorReward();
    Changed();
    Game::MarkChanged();
}

// Who the player is, unless the record may be another account's: without a name the server keeps what it has.
void AddPlayer(NGuestReq& r) {
    const auto& s = *Game::S;
    if (!s.registered || CloudSwitch::Unclear()) return;
    r.nick = Game::ShortName();
    r.firstName = s.firstName;
    r.lastName = s.lastName;
    r.middleName = s.middleName;
    r.region = s.region;
    r.avatar = s.avatar;
}

NGuestReq Introduction() {
    NGuestReq r;
    r.hw = Hw();
    r.drm = Drm();
    r.terms = Prefs::Number("vendaro_terms");
    AddPlayer(r);
    r.deviceId = DeviceId();  // whoever knows it is this player: see OpensAccount in Envelope.cpp
    r.ek = Sec::NewKey();
    r.idsBefore = OldGames::SealedIds();
    return r;
}

// Each attempt sends a new key. If attempt 4 has begun when the reply to attempt 3 arrives, that
// reply belongs to a replaced key and is dropped without calling `answered`.
void AskForSession(std::function<void(const NMeRes& reply)> answered) {
    const int32_t attempt = awaited = ++LoginTries;
    Post<NMeRes>("/api/auth/guest", Introduction(), [attempt, answered](auto reply) {
        if (attempt != awaited) return;
        if (reply->ok && (reply->token.empty() || !reply->player)) {  // a session of nobody
            reply->ok = false;
            reply->error = Unreadable;
        }
        answered(*reply);
    });
}

}  // namespace

std::string DeviceId() {
    auto id = Prefs::Text("vendaro_device");
    // An id counts from 8 characters on. Otherwise the one in the game's record is taken, and only
    // then a new one; it is saved at once, since losing it would make this phone a stranger to its
    // account.
    if (Strings::Length(id) > 7) return id;
    id = Game::S ? Game::S->device : "";  // the settings are lost: it still is the same installation
    if (id.empty()) id = Crypto::Guid();
    Prefs::Set("vendaro_device", id);
    Prefs::Save();
    return id;
}

std::string Token() { return Prefs::Text("vendaro_token"); }

void SetToken(const std::string& token) {
    Prefs::Set("vendaro_token", token);
    Prefs::SaveSoon();  // each start of the program logs in anew: a lost one is missed by nobody
}

bool IsStaffRole() { return Me && Me->role == 2; }

std::string Hw() { return DeviceHash("viviviz-ax:", Device::HardwareId(), 6); }
std::string Drm() { return DeviceHash("viviviz-qzv:", Device::DrmId(), 8); }

void Login() {
    if (!Game::S || !Game::S->registered || Busy || CloudSave::Switching()) return;
    Busy = true;
    busySince = Clock::Real();
    // An empty token makes Ready in Net.cpp false and lets RefreshMe ignore answers to the former
    // session.
    SetToken("");
    AskForSession([asked = ServerClock::Now()](auto& reply) {
        Busy = false;
        // The server opens no login of another time. Its refusal has set the clock right.
        constexpr double jump = 60;  // seconds; no login takes so long
        // If `asked` was 1000 and the refusal moved the clock to 1090, the 90 s exceed the limit
        // and the login is repeated with the right time. Busy must be false by then, or Login
        // would return at once.
        if (!reply.ok && std::abs(ServerClock::Now() - asked) > jump) return Login();
        reply.ok ? LoginDone(reply) : LoginFailed(reply);
    });
}

// Takes token, key and World but sets no Me and raises no LoggedIn, so this does not count as
// being logged in. For a deleted account WipeDeleted takes over and `done` is not called.
void LoginForCopy(std::function<void(const std::string& error)> done) {
    AskForSession([done](auto& reply) {
        if (Deleted(reply)) return WipeDeleted();
        if (!reply.ok) return done(reply.error == NMeRes::Moved ? Elsewhere : reply.error);
        SetToken(reply.token);
        Sec::LoggedIn(reply.sec, reply.receipts);
        World = reply.world;
        done("");
    });
}

// Unlike DropLogin this leaves `awaited` alone: a reply that comes after all still logs the player
// in, unless a newer attempt has begun.
void GiveUpLogin() {
    LastError = "Сервер не ответил на вход за 40 с";
    Busy = false;
    Changed();
}

void DropLogin() {
    // Attempts are numbered from 1, so no reply can match 0.
    awaited = 0;
    Busy = false;
}

void Reconnect() {
    StopWs();
    Me = nullptr;
    Up = false;
    // Has to come before Login, which does nothing while Busy is set.
    DropLogin();
    Login();
    CheckVersion();
    Changed();
    Game::MarkChanged();
}

void SetBan(const NMeRes& reply) {
    const auto& error = reply.error;
    const bool banned = reply.banned || error.starts_with(NMeRes::Banned) || error == NMeRes::PhoneBanned;
    if (!banned) {
        // A reply with Trouble() does not lift an earlier ban; any other without signs of a ban
        // does.
        if (!reply.Trouble()) Banned = false;
        return;
    }
    Banned = true;
    BanUntil = reply.banUntil;
    BanSkew = reply.now >= 1 ? reply.now - static_cast<int64_t>(ServerClock::Now()) : 0;
    BanReason = error == NMeRes::PhoneBanned ? error  // others who play on it have done nothing
                : reply.banReason.empty()    ? ReasonIn(error)
                                             : reply.banReason;
}

int64_t BanLeft() {
    if (BanUntil < 1) return -1;
    // With BanUntil 1300, our clock at 990 and a skew of 10, 300 seconds are left. A ban that has
    // run out gives 0, since -1 stands for one without end.
    return std::max<int64_t>(0, BanUntil - static_cast<int64_t>(ServerClock::Now()) - BanSkew);
}

void RefreshMe(std::function<void()> done) {
    Get<NMeRes>("/api/me", [done, session = Token()](auto reply) {
        // An answer to a session that has ended says nothing of the next one, nor that there is one.
        if (reply->ok && Me && session == Token()) {
            Me = reply->player;
            TakeAccount(*reply);
            Changed();
        }
        // Runs after a failed or ignored answer too: it tells that the asking is over, not that Me
        // is new.
        if (done) done();
    });
}

void TermsAccepted(int32_t version) {
    if (Me) Post<NRes>("/api/me/terms", NTermsReq{.version = version});
}

void DeleteAccount(std::function<void(const std::string& error)> done) {
    Post<NRes>("/api/me/delete", NEmpty(), [done](auto reply) {
        // The phone lets go of the account only once the server has confirmed, so a failed request
        // changes nothing here.
        if (reply->ok) ForgetAccount();
        if (done) done(reply->ok ? "" : reply->error);
    });
}

void ForgetAccount() {
    StopWs();
    DropEvents();
    Me = nullptr;
    DropLogin();
    Sims.clear();
    ForgetChats();
    Sec::Forget();
    for (auto key : {"vendaro_token", "vendaro_terms"}) Prefs::Delete(key);
    // The old id would open the old account at the next login. The new one is saved before
    // PlayerLeft, so listeners find no token and no card, and the next player's id already in
    // place.
    Prefs::Set("vendaro_device", Crypto::Guid());
    Prefs::Save();
    PlayerLeft();
    CloudSwitch::Forget();
}

}  // namespace Net
