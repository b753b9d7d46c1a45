// Logins by password: how a player takes his account to another phone.
#include <algorithm>
#include <set>

#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/Link/Sec.h"
#include "Net/Sync/Logins.h"
#include "server/Features.h"
#include "server/Money/Activity.h"
#include "server/Players/Passwords.h"
#include "server/Players/Players.h"
#include "server/Players/Visits.h"

namespace Server {
namespace {

using Engine::Strings::Lower;
using Engine::Strings::Trim;
using Engine::Strings::Upper;

constexpr int TriesForAccount = 10, TriesFromAddress = 60, HintsFromAddress = 30;
constexpr int TriesFromEverywhere = 500;  // for one account
constexpr double TryTime = 600;           // seconds
constexpr int64_t CodeLasts = 48 * 3600, TemporaryLasts = 24 * 3600;
constexpr auto Wrong = "Неверный логин или пароль", TooMany = "Слишком много попыток — подождите 10 минут";

// The first whose name begins so, and how many there are
Row Called(Call& call, const std::string& name) {
    return call.db.Find(
        "SELECT min(id), count(*) FROM accounts WHERE substr(search || ' ', 1, length(?1) + 1) = ?1 || ' '",
        Lower(Trim(name)));
}

int64_t Meant(Call& call, const std::string& login) {
    auto row = call.db.Find("SELECT id FROM accounts WHERE login = ? COLLATE NOCASE", Trim(login));
    if (row) return row.Number(0);
    const int64_t player = PlayerNamed(call, login);
    if (!player && Called(call, login).Number(1) > 1)
        throw Refuse("Так зовут нескольких игроков — введите логин или ID");
    return player;
}

// A stranger who guesses locks out himself, not the owner.
void LimitTries(Call& call, int64_t account) {
    if (!account) return;  // the address has its own limit
    const double now = static_cast<double>(call.server.NowMs()) / 1000;
    const auto tries = "password " + std::to_string(account);
    auto& limits = call.server.limits;
    if (!limits.Take(tries + " " + call.http.from, TriesForAccount, TryTime, now) ||
        !limits.Take(tries, TriesFromEverywhere, TryTime, now))
        throw Refuse(TooMany);
}

// The code that the staff gives to one who has forgotten his password. It opens the account on one phone,
// which may not hear of it at once; a new password is due then, and ends it.
bool UseCode(Call& call, int64_t account, const std::string& typed, const std::string& device) {
    auto row =
        call.db.Find("SELECT code FROM accounts WHERE id = ? AND codeUntil > ? AND codeDevice IN ('', ?)",
                     account, call.now, device);
    if (!row) return false;
    // What we have made up is in capitals, which few type; his own password is as it is.
    const std::set<std::string> forms = {typed, Trim(typed), Upper(Trim(typed))};
    if (std::ranges::none_of(forms, [&](auto& form) { return Passwords::Matches(form, row.Text(0)); }))
        return false;
    call.db.Run("UPDATE accounts SET codeDevice = ?, password = '' WHERE id = ?", device, account);
    return true;
}

// The account is on this phone now. The one it was on hears of it, and so does whoever was on this one.
void MoveTo(Call& call, int64_t account, const NLoginReq& request) {
    const auto device = Sec::DeviceHash(request.deviceId);
    const auto before = call.db.Find("SELECT device FROM accounts WHERE id = ?", account).Text(0);
    if (before != device) {
        if (!before.empty())
            call.db.Run("INSERT OR REPLACE INTO moved_devices(device, account) VALUES(?, ?)", before,
                        account);
        SendAway(call, account);
        call.db.Run("UPDATE accounts SET device = NULL WHERE device = ?", device);
        call.db.Run("UPDATE accounts SET device = ? WHERE id = ?", device, account);
    }
    call.db.Run("DELETE FROM moved_devices WHERE device = ?", device);
    call.db.Run("DELETE FROM left_devices WHERE device = ?", device);
    call.db.Run("UPDATE accounts SET hw = ?, drm = ?, seen = ? WHERE id = ?", request.hw, request.drm,
                call.now, account);
}

void FillFresh(Call& call, int64_t account, NMeRes& reply) {
    reply.fresh = !HasSave(call, account);
    auto row = call.db.Find("SELECT first, last, middle, region FROM accounts WHERE id = ?", account);
    reply.freshFirst = row.Text(0);
    reply.freshLast = row.Text(1);
    reply.freshMiddle = row.Text(2);
    reply.freshRegion = static_cast<int32_t>(row.Number(3));
}

void Login(Call& call, const NLoginReq& request, NMeRes& reply) {
    call.Limit("login", TriesFromAddress, TryTime, TooMany);
    if (request.deviceId.size() < 8 || request.deviceId.size() > 200)
        throw Refuse("Не удалось определить устройство");
    NeedAllowedPhone(call, request.hw, request.drm);
    const int64_t account = Meant(call, request.login);
    LimitTries(call, account);
    // An unknown login takes as long as a wrong password: the answer tells nobody which logins exist.
    static const std::string nobody = Passwords::Hash(Engine::Crypto::Guid());
    const auto hash = call.db.Find("SELECT password FROM accounts WHERE id = ?", account).Text(0);
    if (!Passwords::Matches(request.password, hash.empty() ? nobody : hash) &&
        !UseCode(call, account, request.password, Sec::DeviceHash(request.deviceId)))
        throw Refuse(Wrong);

    call.server.NeedOpen(account);
    FillOwn(call, account, reply);
    if (reply.banned) return;
    MoveTo(call, account, request);
    RememberPhone(call, account, request.hw, request.drm);
    NoteActivity(call, account, "account", 0, "Вход по паролю на телефоне");
    FillFresh(call, account, reply);
    reply.token = call.server.StartSession(call, account, reply.sec);
}

// Whom one may have been on this phone: the latest, as many as its screen holds. The list opens nothing by
// itself.
void Hint(Call& call, NHintRes& reply) {
    call.Limit("hint", HintsFromAddress, TryTime);
    const auto hw = call.Query("hw");
    if (hw.size() != 32) return;
    for (auto row =
             call.db.Find("SELECT id, seen, first || ' ' || last, login, level, avatar, photo FROM accounts "
                          "WHERE hw = ? AND password != '' ORDER BY seen DESC LIMIT 5",
                          hw);
         row; row.Next())
        reply.accounts.push_back({row.Number(0), row.Number(1), Trim(row.Text(2)), row.Text(3),
                                  static_cast<int32_t>(row.Number(4)), static_cast<int32_t>(row.Number(5)),
                                  static_cast<int32_t>(row.Number(6))});
}

// ---- Setting them

void NeedGood(const std::string& password) {
    const auto length = Engine::Strings::Length(password);
    if (length < Logins::ShortestPassword) throw Refuse("Пароль — минимум 6 символов");
    if (length > Logins::LongestPassword) throw Refuse("Пароль — не больше 40 символов");
}

// A listener could have given an older phone a session of his own: its player's password isn't for him.
void NeedOwnSession(Call& call, const std::string& device) {
    const auto& lockedIn = call.secret.device;
    if (!lockedIn.empty() && Sec::DeviceHash(lockedIn) != device)
        throw Refuse("Пароль не сохранён: кто-то вмешался в связь с сервером");
}

// Who changes the password knows the present one, or has a code of the staff. After a change whose answer was lost
// that is the new one.
void NeedOld(Call& call, const std::string& old, const std::string& password) {
    const auto device = call.db.Find("SELECT device FROM accounts WHERE id = ?", call.me).Text(0);
    NeedOwnSession(call, device);
    const auto hash = PasswordOf(call, call.me);
    if (hash.empty()) return;
    LimitTries(call, call.me);
    if (!UseCode(call, call.me, old, device) && !Passwords::Matches(old, hash) &&
        !Passwords::Matches(password, hash))
        throw Refuse("Текущий пароль неверный");
}

void SetPassword(Call& call, const std::string& password) {
    NeedGood(password);
    call.db.Run("UPDATE accounts SET password = ?, code = '', codeUntil = 0 WHERE id = ?",
                Passwords::Hash(password), call.me);
}

void ChangePassword(Call& call, const NPassReq& request, NAccountRes& reply) {
    NeedOld(call, request.old, request.password);
    SetPassword(call, request.password);
    NoteActivity(call, call.me, "account", 0, "Новый пароль");
    FillAccount(call, reply);
}

void SetCredentials(Call& call, const NCredReq& request, NAccountRes& reply) {
    const auto login = Trim(request.login);
    const auto own = call.db.Find("SELECT login FROM accounts WHERE id = ?", call.me).Text(0);
    if (auto why = Logins::Problem(login, own); !why.empty()) throw Refuse("Логин: " + why);
    const bool has = !PasswordOf(call, call.me).empty();
    NeedOld(call, request.old, request.password);
    if (call.db.Find("SELECT 1 FROM accounts WHERE login = ? COLLATE NOCASE AND id != ?", login, call.me))
        throw Refuse("Логин уже занят — придумайте другой");
    if (!has || !request.password.empty()) SetPassword(call, request.password);
    call.db.Run("UPDATE accounts SET login = ? WHERE id = ?", login, call.me);
    NoteActivity(call, call.me, "account", 0,
                 "Логин " + login + (has && request.password.empty() ? "" : ", новый пароль"));
    FillAccount(call, reply);
}

}  // namespace

// What the staff gave counts until somebody has logged in with it: else whoever has stolen the account, and is still on
// it, would choose a new one first. Not when it is the present password that has to be changed.
std::string PasswordOf(Call& call, int64_t account) {
    return call.db
        .Find(
            "SELECT iif(password = '' AND codeDevice = '' AND codeUntil > ? AND codeTemporary < 2, code, "
            "password) FROM accounts WHERE id = ?",
            call.now, account)
        .Text(0);
}

int64_t PlayerNamed(Call& call, const std::string& typed) {
    const auto text = Trim(typed);
    if (auto row = call.db.Find("SELECT id FROM accounts WHERE id = ?", Logins::IdTyped(text)))
        return row.Number(0);
    if (auto row = call.db.Find("SELECT owner FROM sims WHERE number = ?", PhoneDigits(text)))
        return row.Number(0);
    const auto named = Called(call, text);
    return named.Number(1) == 1 ? named.Number(0) : 0;
}

static std::string SetCode(Call& call, int64_t account, int64_t lasts, bool temporary) {
    NeedPlayer(call, account);
    const auto code = Passwords::Readable(10);
    call.db.Run(
        "UPDATE accounts SET code = ?, codeUntil = ?, codeTemporary = ?, codeDevice = '' WHERE id = ?",
        Passwords::Hash(code), call.now + lasts, temporary, account);
    NoteActivity(call, account, "account", 0,
                 temporary ? "Администрация: временный пароль" : "Администрация: код восстановления");
    return code;
}

std::string GiveCode(Call& call, int64_t account) { return SetCode(call, account, CodeLasts, false); }

std::string GiveTemporaryPassword(Call& call, int64_t account) {
    call.db.Run("UPDATE accounts SET password = '' WHERE id = ?", account);
    return SetCode(call, account, TemporaryLasts, true);
}

void AddLoginRoutes(Routes& routes) {
    routes.Post<NLoginReq, NMeRes>("/api/auth/login", Login, Routes::Access::Open, Transaction::Safe);
    routes.Get<NHintRes>("/api/auth/hint", Hint, Routes::Access::Open);
    routes.Post<NPassReq, NAccountRes>("/api/me/password", ChangePassword, Routes::Access::Session,
                                       Transaction::Safe);
    routes.Post<NCredReq, NAccountRes>("/api/me/credentials", SetCredentials, Routes::Access::Session,
                                       Transaction::Safe);
}

}  // namespace Server
