// What makes a game survive the loss of a phone: logins with a password, and the copy of the player's record.
#include <algorithm>

#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/WireAccount.h"
#include "server/Passwords.h"
#include "server/Players.h"

namespace Server {
namespace {

namespace Strings = Engine::Strings;

// Both ends are allowed. The refusal in StorePassword spells out the 6, so the two change
// together.
constexpr int32_t ShortestPassword = 6, LongestPassword = 40;
constexpr size_t CopiesKept = 5;  // of saves that were replaced

// ---- The account's record

void Account(Call& call, NAccountRes& reply) {
    // Password and login changes end here too, so their answer shows the new state. Without a
    // cloud copy the save fields keep their defaults.
    auto row = call.db.Find("SELECT login, password FROM accounts WHERE id = ?", call.me);
    reply.login = row.Text(0);
    reply.hasPassword = !row.Text(1).empty();
    auto save = call.db.Find("SELECT at, level, length(data) FROM saves WHERE account = ?", call.me);
    if (!save) return;
    reply.saveAt = save.Number(0);
    reply.saveLevel = static_cast<int32_t>(save.Number(1));
    reply.saveSize = static_cast<int32_t>(save.Number(2));
}

// An account without a password passes whatever was typed, which is how the first one can be set.
// Both callers share one count of five tries a minute, and right answers use it up too. The count
// lives in memory, so the rollback after a refusal does not give a try back.
void CheckOld(Call& call, const std::string& typed) {
    std::string hash = call.db.Find("SELECT password FROM accounts WHERE id = ?", call.me).Text(0);
    if (hash.empty()) return;
    call.Limit("password", 5, 60, "Слишком много попыток. Подождите минуту");
    if (!Passwords::Matches(typed, hash)) throw Refuse("Текущий пароль не подходит");
}

// Does not ask for the old password: callers run CheckOld first. In the other order CheckOld would
// compare with the new hash.
void StorePassword(Call& call, const std::string& password) {
    int32_t length = Strings::Length(password);
    if (length < ShortestPassword) throw Refuse("Пароль — минимум 6 символов");
    if (length > LongestPassword) throw Refuse("Пароль слишком длинный");
    call.db.Run("UPDATE accounts SET password = ? WHERE id = ?", Passwords::Hash(password), call.me);
}

void ChangePassword(Call& call, const NPassReq& request, NAccountRes& reply) {
    CheckOld(call, request.old);
    StorePassword(call, request.password);
    Account(call, reply);
}

// A login of digits alone is refused because FindAccount also reads what is typed as an account's
// number or a phone number: "12345" fails, "ivan.5" passes. The lambdas take unsigned char since
// isalnum and isdigit are undefined for negative values.
bool GoodLogin(const std::string& login) {
    auto allowed = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '.'; };
    auto digit = [](unsigned char c) { return std::isdigit(c) != 0; };
    return login.size() >= 4 && login.size() <= 20 && std::ranges::all_of(login, allowed) &&
           !std::ranges::all_of(login, digit);
}

void SetCredentials(Call& call, const NCredReq& request, NAccountRes& reply) {
    std::string login = Strings::Trim(request.login);
    if (!GoodLogin(login)) throw Refuse("Такой логин не подходит");
    CheckOld(call, request.old);
    // An empty password keeps the one there is. If there is none, StorePassword still runs and
    // refuses the empty text as too short, so no login is set here without a password.
    bool hasPassword = !call.db.Find("SELECT password FROM accounts WHERE id = ?", call.me).Text(0).empty();
    if (!request.password.empty() || !hasPassword) StorePassword(call, request.password);
    // "Ivan" and "ivan" count as the same login, but a player may change the case of his own. A
    // refusal here also undoes the password stored just above, as both are in one transaction.
    if (call.db.Find("SELECT 1 FROM accounts WHERE lower(login) = lower(?) AND id != ?", login, call.me))
        throw Refuse("Логин занят — придумайте другой");
    call.db.Run("UPDATE accounts SET login = ? WHERE id = ?", login, call.me);
    Account(call, reply);
}

// ---- Logging in from another phone

// The login name, the account's number, a phone number, or a nick that only one player bears.
int64_t FindAccount(Call& call, const std::string& typed) {
    // The first match wins, so a login comes before the number of an account. Accounts with an
    // empty login are left out, or empty input would find one of them.
    if (auto row =
            call.db.Find("SELECT id FROM accounts WHERE lower(login) = lower(?) AND login != ''", typed))
        return row.Number(0);
    if (auto number = Strings::ToInt(typed))
        if (auto row = call.db.Find("SELECT id FROM accounts WHERE id = ?", *number)) return row.Number(0);
    if (auto row = call.db.Find("SELECT owner FROM sims WHERE number = ?", PhoneDigits(typed)))
        return row.Number(0);
    // The aggregate gives a row even when nobody matches, so the count decides. With two players
    // of the same nick the result is 0, as for an unknown name.
    auto row = call.db.Find("SELECT min(id), count(*) FROM accounts WHERE search = ? OR search = ? || ' '",
                            Strings::Lower(typed), Strings::Lower(typed));
    return row && row.Number(1) == 1 ? row.Number(0) : 0;
}

// From now on the account belongs to this phone. The phone that had it is told so at its next login, and an
// account that this phone had before stays reachable by its login.
void BindDevice(Call& call, int64_t account, const NLoginReq& request) {
    if (request.deviceId.size() < 8 || request.deviceId.size() > 200)
        throw Refuse("Не удалось определить устройство");
    std::string device = DeviceHash(request.deviceId);
    std::string before = call.db.Find("SELECT device FROM accounts WHERE id = ?", account).Text(0);
    // Comes before the early return, so that the note of a move is cleared even when the account
    // is already bound to this phone.
    call.db.Run("DELETE FROM moved_devices WHERE device = ?", device);
    if (before == device) return;
    if (!before.empty())
        call.db.Run("INSERT OR REPLACE INTO moved_devices(device, account) VALUES(?, ?)", before, account);
    // Must run before the next update: afterwards it would take the device from the new owner as
    // well.
    call.db.Run("UPDATE accounts SET device = NULL WHERE device = ?", device);
    call.db.Run("UPDATE accounts SET device = ?, hw = ?, drm = ? WHERE id = ?", device, request.hw,
                request.drm, account);
}

// The password is checked before anything is written. Without a session the tries are counted for
// each address, so guessing at many names uses up the same ten.
void Login(Call& call, const NLoginReq& request, NMeRes& reply) {
    constexpr auto no = "Неверный логин или пароль";
    call.Limit("login", 10, 300, "Слишком много попыток входа. Подождите несколько минут");
    int64_t account = FindAccount(call, Strings::Trim(request.login));
    // An unknown login takes as long as a wrong password: the answer tells nobody which names exist.
    static const std::string nobody = Passwords::Hash(Engine::Crypto::Guid());
    // An account without a password is compared with nobody's hash too, made from a random text,
    // so it cannot be entered this way.
    std::string hash =
        account ? call.db.Find("SELECT password FROM accounts WHERE id = ?", account).Text(0) : "";
    if (!Passwords::Matches(request.password, hash.empty() ? nobody : hash)) throw Refuse(no);
    FillOwn(call, account, reply);
    // A banned player gets his reply without a token, and neither the binding of the device nor
    // the phone in use changes.
    if (reply.banned) return;
    NEvt event;
    event.type = "relogin";
    // Only queued here; it goes out once the transaction is written.
    call.Push(account, event);
    BindDevice(call, account, request);
    reply.token = call.server.StartSession(account, request.ek, reply.sec);
    // Tells the phone that there is no cloud copy to fetch. The names and the region below are
    // filled in either case.
    reply.fresh = !call.db.Find("SELECT 1 FROM saves WHERE account = ?", account);
    auto names = call.db.Find("SELECT first, last, middle, region FROM accounts WHERE id = ?", account);
    reply.freshFirst = names.Text(0);
    reply.freshLast = names.Text(1);
    reply.freshMiddle = names.Text(2);
    reply.freshRegion = static_cast<int32_t>(names.Number(3));
}

// Names the accounts once played on a device, for players who forgot theirs. It opens none of them.
void Hint(Call& call, NHintRes& reply) {
    call.Limit("hint", 10, 60);
    std::string hw = call.Query("hw");
    // An id of another length gets an empty list instead of a refusal, and is never compared with
    // what accounts have stored.
    if (hw.size() != 32) return;
    for (auto row =
             call.db.Find("SELECT id, seen, first || ' ' || last, login, level, avatar, photo FROM accounts "
                          "WHERE hw = ? ORDER BY seen DESC LIMIT 10",
                          hw);
         row; row.Next()) {
        NHintAcc account;
        account.id = row.Number(0);
        account.lastSeen = row.Number(1);
        account.nick = row.Text(2);
        account.login = row.Text(3);
        account.level = static_cast<int32_t>(row.Number(4));
        account.avatar = static_cast<int32_t>(row.Number(5));
        account.photo = static_cast<int32_t>(row.Number(6));
        reply.accounts.push_back(std::move(account));
    }
}

// ---- The cloud copy

int32_t LevelIn(const std::string& blob) {
    auto packed = Engine::Crypto::FromBase64(blob);
    auto json = packed ? Engine::Crypto::Gunzip(*packed) : std::nullopt;
    if (!json) throw Refuse("Сохранение повреждено");
    Engine::Json::Document document(*json);
    bool registered = false;
    int32_t level = 0;
    if (!document.Ok() || !document.Root().Member("registered").To(registered) || !registered ||
        !document.Root().Member("level").To(level))
        throw Refuse("Сохранение повреждено");
    return level;
}

// Must run before the save is overwritten, since it copies the row that is still there. The new
// copy has the highest id and counts among the five, so a sixth pushes out the oldest.
void KeepOldCopy(Call& call) {
    call.db.Run(
        "INSERT INTO old_saves(account, at, level, data) SELECT account, at, level, data FROM saves WHERE "
        "account = ?",
        call.me);
    call.db.Run(
        "DELETE FROM old_saves WHERE account = ? AND id NOT IN "
        "(SELECT id FROM old_saves WHERE account = ? ORDER BY id DESC LIMIT ?)",
        call.me, call.me, CopiesKept);
}

// A phone that lost its game must not overwrite the copy of it: that takes the player's own word.
void Upload(Call& call, const NSaveReq& request, NSaveRes& reply) {
    int32_t level = LevelIn(request.data);
    auto stored = call.db.Find("SELECT level, at FROM saves WHERE account = ?", call.me);
    int64_t before = stored ? stored.Number(0) : 0, at = stored ? stored.Number(1) : 0;
    // One level less is let through: with 10 stored, 9 is accepted and 8 is behind. Stored levels
    // up to 2, or no save at all, never hold an upload back.
    bool behind = before > 2 && level < before - 1;
    // The refusal carries the stored level and its time in a form the phone can take apart, such
    // as "regress:10:" and the seconds. Sending again with reset set goes through.
    if (behind && !request.reset)
        throw Refuse("regress:" + std::to_string(before) + ":" + std::to_string(at));
    // Only a step back is worth a copy; ordinary uploads replace the save without one.
    if (behind) KeepOldCopy(call);
    call.db.Run("INSERT OR REPLACE INTO saves(account, at, level, data) VALUES(?, ?, ?, ?)", call.me,
                call.now, level, request.data);
    reply.serverAt = call.now;
}

void Download(Call& call, NSaveRes& reply) {
    auto row = call.db.Find("SELECT data, at FROM saves WHERE account = ?", call.me);
    // Without a copy the reply stays ok with empty data. The size further down is that of the
    // Base64 text, not of the unpacked game.
    if (!row) return;
    reply.data = row.Text(0);
    reply.serverAt = reply.at = row.Number(1);
    reply.size = static_cast<int32_t>(reply.data.size());
}

}  // namespace

// All but the two open routes need a session, and their functions rely on call.me being an
// account.
void AddSaveRoutes(Routes& routes) {
    routes.Get<NAccountRes>("/api/me/account", Account);
    routes.Post<NPassReq, NAccountRes>("/api/me/password", ChangePassword);
    routes.Post<NCredReq, NAccountRes>("/api/me/credentials", SetCredentials);
    routes.Post<NLoginReq, NMeRes>("/api/auth/login", Login, Routes::Access::Open);
    routes.Get<NHintRes>("/api/auth/hint", Hint, Routes::Access::Open);
    routes.Get<NSaveRes>("/api/save", Download);
    // The usual limit for a body applies, 512 KB with a session, so a save must fit into that as
    // Base64 within its JSON.
    routes.Post<NSaveReq, NSaveRes>("/api/save", Upload);
}

}  // namespace Server
