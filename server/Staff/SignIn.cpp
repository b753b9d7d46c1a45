// Signing in: who belongs to the staff also needs its password, which all its members share. A session lasts
// for a working day, on the phone where it was opened.
#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "server/Features.h"
#include "server/Players/Passwords.h"
#include "server/Staff/Staff.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

constexpr int64_t SessionLasts = 12 * 3600, LockLasts = 15 * 60;  // seconds
constexpr int64_t MostErrors = 5;
// The setting is read by SignIn, by StaffPasswordIs and by Seal, so writing it changes who can
// enter and also ends the sessions that exist.
constexpr auto PasswordSetting = "staff_password";  // its hash

// What a session hangs on: the phone that the account is on, the account's password and the staff's. When one
// of them changes, the session is over.
std::string Seal(Call& call, int64_t player) {
    const auto row = call.db.Find("SELECT device, hw, password FROM accounts WHERE id = ?", player);
    // The line breaks keep the fields apart: without them "ab" and "c" would give the same seal as
    // "a" and "bc". Since the staff's hash is part of it, a new password ends all sessions without
    // a change to their rows.
    return Engine::Crypto::Hex(Engine::Crypto::Sha256(row.Text(0) + "\n" + row.Text(1) + "\n" + row.Text(2) +
                                                      "\n" + call.server.Setting(PasswordSetting)));
}

void Introduce(Call& call, const Member& staff, NQelMeRes& reply) {
    reply.staff = staff.Level();
    // Asked of the account and not of the session: a member who has not signed in has rank 0 in
    // staff but is appointed, so the phone can tell him from an ordinary player. For the latter
    // the reply ends below.
    reply.appointed = MemberOf(call, call.me).rank > 0;
    if (!staff.rank) return;
    reply.until = call.db.Find("SELECT until FROM staff_sessions WHERE player = ?", staff.id).Number(0);
    reply.role = staff.Title();
    reply.alerts = staff.Can("logs") ? Suspicious24(call) : 0;
    reply.rank = staff.rank;
    reply.can = staff.Rights();
    reply.compMax = staff.Limits().compensation;
    reply.takeMax = staff.Limits().writeOff;
    reply.banMax = staff.Limits().banMinutes;
}

void Me(Call& call, NQelMeRes& reply) { Introduce(call, SignedIn(call), reply); }

std::string Locked(int64_t seconds) {
    // Rounded up to whole minutes, so that the wait is never told too short: 60 seconds give 1, 61
    // give 2.
    return "Слишком много ошибок: вход откроется через " + std::to_string((seconds + 59) / 60) + " мин.";
}

// Says no without throwing: an error has to stay counted.
void SayNo(NQelMeRes& reply, const std::string& why) {
    reply.ok = false;
    reply.error = why;
}

void CountError(Call& call, int64_t errors, NQelMeRes& reply) {
    // The number includes the present error. The fourth leaves one attempt; the fifth locks for 15
    // minutes and stores 0 errors, so that counting starts afresh after the lock.
    const int64_t lock = errors < MostErrors ? 0 : call.now + LockLasts;
    call.db.Run("INSERT OR REPLACE INTO staff_errors(player, errors, last, lockedUntil) VALUES(?, ?, ?, ?)",
                call.me, lock ? 0 : errors, call.now, lock);
    SayNo(reply, lock ? Locked(LockLasts)
                      : "Неверный пароль. Осталось попыток: " + std::to_string(MostErrors - errors));
}

// Whoever has no rank is told the same as with a wrong password, and waits as long for it.
void SignIn(Call& call, const NQelLoginReq& request, NQelMeRes& reply) {
    if (request.password.empty()) throw Refuse("Введите пароль");
    const auto known =
        call.db.Find("SELECT errors, last, lockedUntil FROM staff_errors WHERE player = ?", call.me);
    // Comes before the password is looked at: during a lock even the right one is refused, and the
    // attempt does not prolong the wait. Throwing is fine here, as nothing has been written yet.
    if (known.Number(2) > call.now) throw Refuse(Locked(known.Number(2) - call.now));
    // Errors fade when the last one is 15 minutes old: three from twenty minutes ago count as
    // none, while three from ten minutes ago make the next one the fourth.
    const int64_t errors = known.Number(1) > call.now - LockLasts ? known.Number(0) : 0;

    // The hash of a random text that nobody is told, made once per run. It stands in for a
    // password where the player has no rank or the staff has none set, so the same comparison is
    // made and fails.
    static const auto nobody = Passwords::Hash(Engine::Crypto::Guid());
    const auto staff = MemberOf(call, call.me);
    const auto hash = call.server.Setting(PasswordSetting, nobody);
    if (!Passwords::Matches(request.password, staff.rank ? hash : nobody))
        return CountError(call, errors + 1, reply);

    call.db.Run("DELETE FROM staff_errors WHERE player = ?", call.me);
    // The session has to be stored before Introduce, which reads its end from this table. The seal
    // is taken now and compared with a new one at each later call.
    call.db.Run("INSERT OR REPLACE INTO staff_sessions(player, seal, until) VALUES(?, ?, ?)", call.me,
                Seal(call, call.me), call.now + SessionLasts);
    Introduce(call, staff, reply);
}

void SignOut(Call& call, const NEmpty&, NRes&) {
    call.db.Run("DELETE FROM staff_sessions WHERE player = ?", call.me);
}

// Only the hash is kept. The plain text goes back to whoever gave the order, and cannot be had
// again afterwards.
std::string SetPassword(Call& call, const std::string& password) {
    call.server.SetSetting(PasswordSetting, Passwords::Hash(password));
    return "The staff signs in with this password, which is not shown again: " + password;
}
// The first member needs one. Whoever runs the server sees it here and tells it to the staff.
std::string FirstPassword(Call& call) {
    return call.server.Setting(PasswordSetting).empty() ? "\n" + SetPassword(call, Passwords::Readable(12))
                                                        : "";
}

std::string OrderStaff(Call& call, const Words& words) {
    const int64_t player = Number(words, 1);
    const auto rank = words.size() > 2 ? Number(words, 2) : 1;
    // Checked before the number is narrowed to 32 bits and handed on. A missing rank has become 1
    // by then, and 0 passes because it dismisses.
    if (rank < 0 || rank > Owner) throw Refuse("Ranks go from 1 to 7; 0 dismisses");
    Appoint(call, player, static_cast<int32_t>(rank), false, 0);
    if (!rank) return "The player does not belong to the staff any more";
    return "The player belongs to the staff: " + MemberOf(call, player).Title() + FirstPassword(call);
}

std::string OrderOwner(Call& call, const Words& words) {
    Appoint(call, Number(words, 1), Owner, false, 0);
    return "The player owns the game" + FirstPassword(call);
}

// Whoever was signed in is not any more.
std::string OrderPassword(Call& call, const Words& words) {
    const auto wanted = Text(words, 1);
    if (wanted != "new" && Engine::Strings::Length(wanted) < 8) throw Refuse("At least eight characters");
    return SetPassword(call, wanted == "new" ? Passwords::Readable(12) : wanted);
}

}  // namespace

bool StaffPasswordIs(Call& call, const std::string& typed) {
    return Passwords::Matches(typed, call.server.Setting(PasswordSetting));
}

// The seal is worked out anew and the rank read from the account each time, so a change of rank
// works at once within a running session. When the session fails, the id stays but the rank is 0,
// which Need takes as not signed in.
static Member IfSignedIn(Call& call, int64_t player) {
    const auto session =
        call.db.Find("SELECT seal FROM staff_sessions WHERE player = ? AND until > ?", player, call.now);
    return session && session.Text(0) == Seal(call, player) ? MemberOf(call, player) : Member{player};
}

Member SignedIn(Call& call) { return IfSignedIn(call, call.me); }

std::vector<int64_t> AllSignedIn(Call& call) {
    auto players = call.db.Numbers("SELECT player FROM staff_sessions WHERE until > ?", call.now);
    // A session that has not run out may still have a broken seal or belong to somebody dismissed;
    // the full check drops those.
    std::erase_if(players, [&](int64_t player) { return !IfSignedIn(call, player).rank; });
    return players;
}

std::vector<Order> SignInOrders() {
    return {
        {"staff", "PLAYER [RANK] (1 moderator to 6 chief administrator; 0: not any more)", 1, OrderStaff},
        {"owner", "PLAYER", 1, OrderOwner},
        {"staffpassword", "new | PASSWORD", 1, OrderPassword},
    };
}

// These hang on the ordinary routes, as they must also answer members who have not signed in yet:
// Me then replies with rank 0 instead of a refusal.
void AddSignInRoutes(Routes& routes) {
    routes.Get<NQelMeRes>("/api/qel/me", Me);
    routes.Post<NQelLoginReq, NQelMeRes>("/api/qel/login", SignIn, Routes::Access::Session,
                                         Transaction::Safe);
    routes.Post<NEmpty, NRes>("/api/qel/logout", SignOut, Routes::Access::Session, Transaction::Safe);
}

}  // namespace Server::Staff
