// Accounts that the owner looks up, repairs and makes.
#include "Engine/Strings.h"
#include "Net/Sync/Logins.h"
#include "Net/Wire/WireStaffAccounts.h"
#include "server/Features.h"
#include "server/Money/Activity.h"
#include "server/Notes/Notes.h"
#include "server/Players/Passwords.h"
#include "server/Players/Players.h"
#include "server/Shows/GrantVip.h"
#include "server/Staff/PlayerCard.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

using Engine::Strings::Trim;

// Finds an account by what the owner typed, or changes one, and answers with what is stored. A GET
// goes to Look, a POST to Change, which hands on to Edit, Unbind or Create by the action asked
// for. Edit and Unbind first take a view through ViewToChange, which also checks the rank, and
// compare the request with it; then they write and read the account again with View. A password
// lies in one of two places, `password` for his own or `code` for a temporary one: setting one
// empties the other.
constexpr int64_t MadeShown = 100, MostVipDays = 36'500;
constexpr int64_t TemporaryLasts = 7 * SecondsOfDay;
constexpr size_t MadeUpLength = 10;  // of a password

// Looking -------------------------------------------------------------------------------------------------

NAccView View(Call& call, int64_t player) {
    const auto p = PlayerFor(call, player);
    if (!p) throw Refuse("Аккаунт не найден");
    // PlayerFor may still know a player whose row in accounts is gone: then `row` is empty and the
    // view is marked deleted, which Edit refuses.
    const auto row = call.db.Find(
        "SELECT first, last, device IS NOT NULL, madeBy, bot, (SELECT at FROM saves WHERE account = "
        "accounts.id) FROM accounts WHERE id = ?",
        player);
    // The numbers below are places in that SELECT, counted from 0: a column put in between would
    // shift all after it, so new ones go to the end.
    NAccView view{.id = player,
                  .created = p->created,
                  .lastSeen = p->lastSeen,
                  .saveAt = row.Number(5),
                  .vipUntil = p->vipUntil,
                  .tempUntil = p->tempUntil,
                  .madeBy = row.Number(3),
                  .level = p->level,
                  .region = p->region,
                  .devices = p->devices,
                  .staffRank = p->staffRole,
                  .nick = p->nick,
                  .first = row.Text(0),
                  .last = row.Text(1),
                  .middle = p->middle,
                  .login = p->login,
                  .appVer = p->appVer,
                  .banReason = p->banReason,
                  .passReset = p->tempUntil > call.now,
                  .bound = row.Number(2) != 0,
                  .banned = p->banned,
                  .online = p->online,
                  .zga = p->zga,
                  .bot = row.Number(4) != 0,
                  .deleted = !row};
    // A temporary password that still runs counts too, for Unbind goes by hasPass when it decides
    // whether he could get in again.
    view.hasPass = p->passState == 1 || view.passReset;
    if (p->staffRole) view.title = MemberOf(call, player).Title();
    if (view.madeBy) view.madeByNick = CardOrGone(call, view.madeBy).nick;
    // Only with a save is there money to show; a wallet of -500 is shown as 0.
    if (view.saveAt) view.saveMoney = std::max<int64_t>(0, p->wallet);
    return view;
}

void Look(Call& call, const Member&, NAccRes& reply) {
    const auto typed = Trim(call.Query("q"));
    if (typed.empty()) {
        for (auto row =
                 call.db.Find("SELECT id FROM accounts WHERE madeBy > 0 ORDER BY id DESC LIMIT ?", MadeShown);
             row; row.Next())
            reply.made.push_back(View(call, row.Number(0)));
        return;
    }
    // The order decides when a text fits several players: an id first, then a login, then a name.
    // So digits that are somebody's id open that account even if another has them as his login.
    // NOCASE ignores the case of Latin letters only.
    const int64_t id = Logins::IdTyped(typed);
    int64_t player = PlayerFor(call, id) ? id : 0;
    if (!player)
        player = call.db.Find("SELECT id FROM accounts WHERE login = ? COLLATE NOCASE AND login != ''", typed)
                     .Number(0);
    if (!player) player = PlayerNamed(call, typed);
    if (!player) throw Refuse("Аккаунт не найден");
    reply.acc = std::make_shared<NAccView>(View(call, player));
}

// Logins and passwords ------------------------------------------------------------------------------------

void SetLogin(Call& call, int64_t player, const std::string& login) {
    const auto own = call.db.Find("SELECT login FROM accounts WHERE id = ?", player).Text(0);
    if (auto why = Logins::Problem(login, own); !why.empty()) throw Refuse("Логин: " + why);
    // His own row is left out, so he may turn "Ivan" into "ivan"; for anybody else the two are the
    // same login and taken.
    if (call.db.Find("SELECT 1 FROM accounts WHERE login = ? COLLATE NOCASE AND id != ?", login, player))
        throw Refuse("Логин уже занят — придумайте другой");
    call.db.Run("UPDATE accounts SET login = ? WHERE id = ?", login, player);
}

// The present one opens the account once more; then he has to think of another.
void EndPassword(Call& call, int64_t player) {
    // SQLite takes the values on the right from the row as it was, so `code` gets the old hash
    // though `password` is emptied in the same statement. Without a password of his own no row
    // changes, and that is refused. The 2 sets this apart from the 1 that SetPassword writes.
    if (!call.db.Run("UPDATE accounts SET code = password, codeUntil = ?, codeTemporary = 2, codeDevice = "
                     "'', password = '' WHERE id = ? AND password != ''",
                     call.now + TemporaryLasts, player))
        throw Refuse("У аккаунта нет своего пароля — задайте временный");
}

void SetPassword(Call& call, int64_t player, const std::string& password, bool temporary) {
    const auto length = Engine::Strings::Length(password);
    if (length < Logins::ShortestPassword || length > Logins::LongestPassword)
        throw Refuse("Пароль — от 6 до 40 символов");
    const auto hash = Passwords::Hash(password);
    // Both places are written at once, so no former password of either sort stays behind. A
    // temporary one gives an empty `password`, codeUntil seven days from now and codeTemporary =
    // 1; his own gives an empty `code` and two zeros.
    call.db.Run(
        "UPDATE accounts SET password = ?, code = ?, codeUntil = ?, codeTemporary = ?, codeDevice = '' WHERE "
        "id = ?",
        temporary ? "" : hash, temporary ? hash : "", temporary ? call.now + TemporaryLasts : 0, temporary,
        player);
}

// Changes -------------------------------------------------------------------------------------------------

// Another owner's account is nobody's but his.
NAccView ViewToChange(Call& call, const Member& staff, int64_t player) {
    // Nobody ranks above himself, so his own account goes without the check.
    if (player != staff.id) staff.NeedAbove(call, player);
    return View(call, player);
}

// What is different now, for the player and the journal
struct Changes {
    // Grows like "логин ivan, VIP на 30 дн."; still empty at the end, it tells Edit that nothing
    // was changed.
    std::string text;
    void Add(const std::string& change) { text += (text.empty() ? "" : ", ") + change; }
};

void ChangeName(Call& call, const NAccReq& request, const NAccView& before, Changes& changes) {
    const auto nick = OneLine(request.nick), middle = Trim(request.middle);
    if (nick == before.nick && middle == before.middle) return;
    // Only the first space divides: "Анна де Вилль" becomes "Анна" and "де Вилль", and a nick of
    // one word leaves the last name empty.
    const auto space = nick.find(' ');
    const auto names = RenamePlayer(call, before.id, nick.substr(0, space),
                                    space == nick.npos ? "" : nick.substr(space + 1), middle);
    // The phone and the journal get the names that RenamePlayer gave back, not those that were
    // typed. For the phone they are three parts with bars between, even if one is empty.
    Deliver(call, before.id, "admin", "", 0,
            Engine::Json::Write(
                NAdminCmd{.act = "setnick", .text = names.first + "|" + names.last + "|" + names.middle}));
    changes.Add("ник «" + Trim(names.first + " " + names.last) + "»");
}

void ChangeVip(Call& call, const NAccReq& request, const NAccView& before, Changes& changes) {
    // Below zero = leave VIP as it is, 0 = end it, more = so many days from now.
    if (request.vipDays < 0) return;
    if (request.vipDays > MostVipDays) throw Refuse("VIP — не больше 100 лет");
    // DropWaitingVip stands first so that it runs whatever number is asked for: days still waiting
    // would come on top of the new ones later. There is nothing to do only if none waited, 0 is
    // asked for and his VIP has already run out.
    if (!DropWaitingVip(call, before.id) && !request.vipDays && before.vipUntil <= call.now) return;
    // Set, not added as in GrantVip: with 10 days left, 30 given here end in 30 days, not in 40.
    call.db.Run("UPDATE accounts SET vipUntil = ? WHERE id = ?",
                request.vipDays ? call.now + request.vipDays * SecondsOfDay : 0, before.id);
    changes.Add(request.vipDays ? "VIP на " + std::to_string(request.vipDays) + " дн." : "VIP снят");
}

void Edit(Call& call, const Member& staff, const NAccReq& request, NAccRes& reply) {
    const auto before = ViewToChange(call, staff, request.player);
    if (before.bot || before.deleted) throw Refuse("Этот аккаунт не меняется");
    Changes changes;
    ChangeName(call, request, before, changes);
    if (const auto login = Trim(request.login); login != before.login) {
        SetLogin(call, before.id, login);
        changes.Add("логин " + login);
    }
    // With a new password `temp` only says of which sort it is. Without one it ends the present
    // password, but not twice: after the first time `password` is empty and EndPassword would
    // refuse the whole edit. The changes name only the fact, not the password itself.
    if (!request.password.empty()) {
        SetPassword(call, before.id, request.password, request.temp);
        changes.Add(request.temp ? "временный пароль" : "пароль");
    } else if (request.temp && !before.passReset) {
        EndPassword(call, before.id);
        changes.Add("пароль нужно сменить при входе");
    }
    ChangeVip(call, request, before, changes);
    if (changes.text.empty()) {
        reply.note = "Ничего не изменилось";
    } else {
        // The reason goes into the staff's log alone; the player's note and his activity tell what
        // is new without it.
        const auto reason = OneLine(request.reason), why = reason.empty() ? "" : " · " + reason;
        NoteFor(call, before.id, AppId::Qel, "Аккаунт изменён администрацией", "Новое: " + changes.text);
        NoteActivity(call, before.id, "account", 0, "Администрация: " + changes.text);
        call.Push(before.id, NEvt{.type = "relogin"});
        staff.Log(call, {"account", before.id, "Аккаунт: " + changes.text + why});
    }
    reply.acc = std::make_shared<NAccView>(View(call, before.id));
}

// Nobody is locked out: without a login and a password there would be no way back.
void Unbind(Call& call, const Member& staff, const NAccReq& request, NAccRes& reply) {
    const auto before = ViewToChange(call, staff, request.player);
    if (before.login.empty() || !before.hasPass)
        throw Refuse("Сначала задайте логин и пароль — иначе в аккаунт не войти");
    if (!before.bound) throw Refuse("Аккаунт не привязан к телефону");
    // Has to come before the device is cleared: afterwards there would be only NULL to copy.
    call.db.Run(
        "INSERT OR REPLACE INTO moved_devices(device, account) SELECT device, id FROM accounts WHERE id = ?",
        before.id);
    call.db.Run("UPDATE accounts SET device = NULL WHERE id = ?", before.id);
    SendAway(call, before.id);
    NoteActivity(call, before.id, "account", 0, "Администрация: телефон отвязан");
    const auto why = OneLine(request.reason);
    staff.Log(call, {"account", before.id, "Телефон отвязан" + (why.empty() ? "" : " · " + why)});
    reply.note = "Телефон отвязан";
    reply.acc = std::make_shared<NAccView>(View(call, before.id));
}

void Create(Call& call, const Member& staff, const NAccReq& request, NAccRes& reply) {
    if (request.role < 0 || request.role > 6) throw Refuse("Такой должности нет");
    // A bare account comes first, since all the steps below need its id. LastId is read at once,
    // before any other insert can change it.
    call.db.Run("INSERT INTO accounts(created, madeBy) VALUES(?, ?)", call.now, staff.id);
    const int64_t player = call.db.LastId();
    const auto names = RenamePlayer(call, player, request.first, request.last, Trim(request.middle));
    // Judged by what RenamePlayer made of the name, so it can only be checked after that call.
    if (names.last.empty()) throw Refuse("В фамилии должны быть буквы");
    reply.login = Trim(request.login);
    // Sent back in clear, for only the hash is stored: this reply is where the owner learns a
    // made-up one. Its 10 characters are within what SetPassword allows.
    reply.password = request.password.empty() ? Passwords::Readable(MadeUpLength) : request.password;
    SetLogin(call, player, reply.login);
    SetPassword(call, player, reply.password, request.temp);
    GiveFirstSim(call, player);
    const auto why = OneLine(request.reason);
    staff.Log(call, {"account", player, "Создан аккаунт " + reply.login + (why.empty() ? "" : " · " + why)});
    // 0 = no post. `zga` counts only with role 6, for Appoint drops it with any other. It comes
    // before View, so that the reply already has his rank and title.
    if (request.role) Appoint(call, player, request.role, request.zga, staff.id);
    reply.note = names.first + " " + names.last + " · ID " + std::to_string(player);
    reply.acc = std::make_shared<NAccView>(View(call, player));
}

void Change(Call& call, const Member& staff, const NAccReq& request, NAccRes& reply) {
    if (request.action == "edit") return Edit(call, staff, request, reply);
    if (request.action == "unbind") return Unbind(call, staff, request, reply);
    if (request.action == "create") return Create(call, staff, request, reply);
    throw Refuse("Такого действия нет");
}

}  // namespace

void AddAccountDesk(Desk& desk) {
    desk.Get<NAccRes>("/api/qel/owner/account", Owner, Look);
    desk.Post<NAccReq, NAccRes>("/api/qel/owner/account", Owner, Change);
}

}  // namespace Server::Staff
