// Saves: copies of the players' records, which only their phones change.
#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Net/Sync/CloudCopy.h"
#include "server/Money/Missing.h"
#include "server/Players/Players.h"
#include "server/Players/SaveHead.h"

namespace Server {
namespace {

constexpr int CopiesKept = 5;        // of those that were replaced
constexpr int CopiesApart = 240;     // seconds between the newest of them
constexpr int MostBytes = 16 << 20;  // of a player's replaced copies
constexpr int32_t Lead = 2;          // levels by which a copy must be ahead to be protected

struct Thing {
    FIELDS()
};
struct Deposit {
    int64_t amount = 0;
    FIELDS(amount)
};
struct Record {  // of all that is in it
    bool registered = false;
    int32_t level = 0;
    int64_t account = 0, cash = 0, savings = 0;
    std::vector<Deposit> deposits;
    std::vector<Thing> cars, props;
    FIELDS(registered, level, account, cash, savings, deposits, cars, props)
};

// Unpacking and reading a large record takes longer than all the rest, so it is done ahead of the others who wait.
std::string HeadOf(const std::string& body) {
    const auto request = Engine::Json::Read<NSaveReq>(body);
    const auto head = request ? ReadHead(request->data) : std::nullopt;
    return head ? Engine::Json::Write(*head) : "";
}

// The newest stay, some minutes apart, since phones may send one every ten seconds; and those that were furthest
// ahead: what a player gives up to begin anew. So that the staff can go back further, the last one of every three
// hours stays for a day, and of each day for a week. So does each that it has gone back from.
void ForgetOlder(Call& call, int64_t account) {
    call.db.Run("DELETE FROM saves_undone WHERE at < ?", call.now - 7 * SecondsOfDay);
    call.db.Run(
        "DELETE FROM old_saves WHERE account = ?1 AND id NOT IN (SELECT copy FROM saves_undone) AND id NOT IN "
        "(SELECT id FROM (SELECT id, max(at) AS last FROM old_saves WHERE account = ?1 GROUP BY at / ?5 "
        "ORDER BY last DESC LIMIT ?2)) AND id NOT IN "
        "(SELECT id FROM old_saves WHERE account = ?1 ORDER BY level DESC, at DESC, id DESC LIMIT ?2) AND id "
        "NOT IN (SELECT id FROM (SELECT id, max(at) FROM old_saves WHERE account = ?1 AND at > ?3 - 86400 "
        "GROUP BY at / 10800)) AND id NOT IN (SELECT id FROM (SELECT id, max(at) FROM old_saves "
        "WHERE account = ?1 AND at > ?3 - 7 * 86400 GROUP BY (at + ?4) / 86400))",
        account, CopiesKept, call.now, MoscowAhead, CopiesApart);
    // The one of the highest level counts first, then what the staff has gone back from, then the newest.
    call.db.Run(
        "DELETE FROM old_saves WHERE id IN (SELECT id FROM (SELECT id, total(length(data)) OVER (ORDER BY id = "
        "(SELECT id FROM old_saves WHERE account = ?1 ORDER BY level DESC, at DESC, id DESC LIMIT 1) DESC, "
        "id IN (SELECT copy FROM saves_undone) DESC, at DESC, id DESC) AS bytes FROM old_saves "
        "WHERE account = ?1) WHERE bytes > ?2)",
        account, MostBytes);
}

struct Copy {
    int64_t at = 0;
    int32_t level = 0;
    std::string data, head;
};

void SetAside(Call& call, int64_t account, const Copy& copy) {
    call.db.Run("INSERT INTO old_saves(account, at, level, data, head) VALUES(?, ?, ?, ?, ?)", account,
                copy.at, copy.level, copy.data, copy.head);
    ForgetOlder(call, account);
}

// The copy goes aside, another one takes its place.
void Replace(Call& call, int64_t account, const Copy& copy, bool byStaff = false) {
    const bool kept = call.db.Run(
                          "INSERT INTO old_saves(account, at, level, data, head) "
                          "SELECT account, at, level, data, head FROM saves WHERE account = ?",
                          account) > 0;
    if (kept && byStaff)
        call.db.Run("INSERT INTO saves_undone(copy, at) VALUES(?, ?)", call.db.LastId(), call.now);
    if (kept) ForgetOlder(call, account);
    call.db.Run("INSERT OR REPLACE INTO saves(account, at, level, data, head) VALUES(?, ?, ?, ?, ?)", account,
                copy.at, copy.level, copy.data, copy.head);
}

// A phone that lost its game must not overwrite the copy of it: that takes the player's own word.
void Store(Call& call, const NSaveReq& request, NSaveRes& reply) {
    call.Limit("save", 30, 60);
    if (!call.http.ahead) throw Refuse(NRes::TooFast);
    const auto head = Engine::Json::Read<SaveHead>(*call.http.ahead);
    if (!head || !head->registered) throw Refuse("Сохранение повреждено");
    // The staff has given back a copy of which this phone does not know yet.
    if (request.from < call.db.Find("SELECT restored FROM accounts WHERE id = ?", call.me).Number(0))
        throw Refuse(NSaveRes::Restored);
    auto row = call.db.Find("SELECT at, level FROM saves WHERE account = ?", call.me);
    const int64_t before = row.Number(0), level = row.Number(1), at = std::min(request.at, call.now);
    if (row && !request.reset && level >= head->level + Lead) {  // no exception: the staff is to see it
        call.db.Run("UPDATE accounts SET saveConflictAt = ? WHERE id = ?", call.now, call.me);
        reply.ok = false;
        reply.error = NSaveRes::Regress + std::to_string(level) + ":" + std::to_string(before);
        return;
    }
    reply.serverAt = call.now;
    // An upload that was overtaken on its way does not hide the newer one. A clock that was set back hides
    // nothing.
    const bool overtaken = row && at < before && before <= call.now;
    reply.aside = overtaken;
    const Copy copy{at, head->level, request.data, *call.http.ahead};
    overtaken ? SetAside(call, call.me, copy) : Replace(call, call.me, copy);
}

void HandOut(Call& call, NSaveRes& reply) {
    auto row = call.db.Find("SELECT data, at FROM saves WHERE account = ?", call.me);
    reply.data = row.Text(0);
    reply.serverAt = reply.at = row.Number(1);
    reply.size = static_cast<int32_t>(reply.data.size());
}

}  // namespace

std::optional<SaveHead> ReadHead(const std::string& packed) {
    const auto json = CloudSave::Unpack(packed);
    const auto record = json ? Engine::Json::Read<Record>(*json) : std::nullopt;
    if (!record) return {};
    SaveHead head{record->registered, record->level};
    auto add = [&](int64_t sum) {  // anything may stand there
        head.money = std::min(head.money + std::clamp<int64_t>(sum, 0, MostMoney), MostMoney);
    };
    for (const int64_t sum : {record->account, record->cash, record->savings}) add(sum);
    for (auto& deposit : record->deposits) add(deposit.amount);
    head.cars = static_cast<int32_t>(record->cars.size());
    head.props = static_cast<int32_t>(record->props.size());
    return head;
}

bool HasSave(Call& call, int64_t account) {
    return bool(call.db.Find("SELECT 1 FROM saves WHERE account = ?", account));
}

std::string OldSaves(Call& call, int64_t account) {
    std::string list;
    for (auto row =
             call.db.Find("SELECT id, at, level FROM old_saves WHERE account = ? ORDER BY at", account);
         row; row.Next())
        list += "copy " + row.Text(0) + ": " +
                Engine::Clock::Format(static_cast<double>(row.Number(1)), "dd.MM.yyyy HH:mm") + ", level " +
                row.Text(2) + "\n";
    return list.empty() ? "There are no older copies" : list;
}

// Also where his phone has not heard of it yet. What waited for him when he was wiped waits again, unless the copy
// is newer.
static void UndoWhatStaffTook(Call& call, int64_t account, int64_t copyAt) {
    call.db.Run("UPDATE inbox SET claimed = 0 WHERE owner = ? AND claimed < 0 AND -claimed >= ?", account,
                copyAt);
    call.db.Run("DELETE FROM inbox WHERE owner = ? AND claimed = 0 AND " TAKEN_BY_STAFF, account);
    call.db.Run("DELETE FROM wipes_due WHERE player = ?", account);
}

// The copy may be from before he was called so. Names that the staff gave him earlier don't come again after this
// one, and until his phone has it, it does not bring back the copy's.
static void KeepName(Call& call, int64_t account) {
    call.db.Run(
        "DELETE FROM inbox WHERE owner = ? AND kind = 'admin' AND payload LIKE '%\"act\":\"setnick\"%'",
        account);
    call.db.Run("UPDATE accounts SET renamed = ? WHERE id = ?", call.now, account);
    const auto name =
        call.db.Find("SELECT first || '|' || last || '|' || middle FROM accounts WHERE id = ?", account);
    Deliver(call, account, "admin", "", 0,
            Engine::Json::Write(NAdminCmd{.act = "setnick", .text = name.Text(0)}));
}

void RestoreSave(Call& call, int64_t account, int64_t copy) {
    auto row = call.db.Find("SELECT level, data, head, at FROM old_saves WHERE account = ? AND id = ?",
                            account, copy);
    if (!row) throw Refuse("No such copy");
    const int64_t at = call.now + 1;  // later than what his phone has sent in this very second
    Replace(call, account, {at, static_cast<int32_t>(row.Number(0)), row.Text(1), row.Text(2)}, true);
    call.db.Run("UPDATE accounts SET restored = ? WHERE id = ?", at, account);
    UndoWhatStaffTook(call, account, row.Number(3));
    KeepName(call, account);
    call.Push(account, NEvt{.type = "restore"});
}

void FillAccount(Call& call, NAccountRes& reply) {
    reply.login = call.db.Find("SELECT login FROM accounts WHERE id = ?", call.me).Text(0);
    reply.hasPassword = !PasswordOf(call, call.me).empty();
    auto save = call.db.Find("SELECT at, level, length(data) FROM saves WHERE account = ?", call.me);
    reply.saveAt = save.Number(0);
    reply.saveLevel = static_cast<int32_t>(save.Number(1));
    reply.saveSize = static_cast<int32_t>(save.Number(2));
}

void AddSaveRoutes(Routes& routes) {
    routes.Post<NSaveReq, NSaveRes>("/api/save", Store, Routes::Access::Session, Transaction::Safe, 4 << 20)
        .ahead = HeadOf;
    routes.Get<NSaveRes>("/api/save", HandOut);
    routes.Get<NAccountRes>("/api/me/account", FillAccount);
}

}  // namespace Server
