/*
 * Gathers what the staff see of one player. Card turns the typed text into an id with PlayerMeant,
 * lets PlayerFor build the record, then adds tickets and history. PlayerFor fills a single
 * NStaffPlayer in passes, and FillVisits adds to a total that FillAccount has set, so their order
 * matters. A deleted player gets a short record from gone_players. The garage is stored as JSON in
 * papers: GarageOf reads it with the present state added, ChangeGarage edits just what is stored.
 */
#include "server/Staff/PlayerCard.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Net/Sync/Logins.h"
#include "server/Clubs/Clubs.h"
#include "server/Staff/Pay.h"
#include "server/Staff/StaffFeature.h"
#include "server/Staff/Tickets.h"
#include "server/Works/Works.h"

namespace Server::Staff {
namespace {

// The length applies to the journal and to the deals separately, so a history may have up to 400
// entries.
constexpr int64_t LogLength = 200, CarDays = 14;

// Gives the first column of the first row, with the player as the query's one parameter.
// FillCounts also reads a plain level with it.
int64_t Count(Call& call, const char* sql, int64_t player) { return call.db.Find(sql, player).Number(0); }

// A car on its way to him, which the staff may still take back
void AddGifts(Call& call, int64_t player, NGarage& garage) {
    // The LIKE only narrows the search; a payload that cannot be read as a command is skipped. A
    // gift has no car id yet, so it gets its inbox row's with a minus: message 37 becomes car -37,
    // marked as pending.
    for (auto row =
             call.db.Find("SELECT id, payload FROM inbox WHERE owner = ? AND claimed = 0 AND kind = 'admin' "
                          "AND payload LIKE '%\"givecar\"%'",
                          player);
         row; row.Next())
        if (const auto gift = Engine::Json::Read<NAdminCmd>(row.Text(1)))
            garage.cars.push_back({.id = -row.Number(0),
                                   .pending = true,
                                   .model = gift->model,
                                   .year = gift->year,
                                   .color = gift->color});
}

// Columns are read by position, so a new one belongs at the end of the SELECT, or the numbers
// after it shift. Time, reason and wallet are set under conditions and otherwise keep their
// defaults.
void FillAccount(Call& call, NStaffPlayer& p) {
    const auto row = call.db.Find(
        "SELECT middle, created, muteUntil, bannedUntil, banReason, frozen, frozenWhy, summonedBy, "
        "summonWhy, login, password != '', code != '', codeUntil, codeTemporary, codeDevice, money, "
        "walletTag, appVersion, charityHide, safe, saveConflictAt, jailUntil, played FROM accounts "
        "WHERE id = ?",
        p.id);
    p.middle = row.Text(0);
    p.created = row.Number(1);
    p.muteUntil = row.Number(2);
    // 0 is a ban without end, a later time one that still runs. When it is over, neither its end
    // nor its reason is shown.
    const int64_t until = row.Number(3);
    p.banned = until == 0 || until > call.now;
    if (p.banned) {
        p.banUntil = until;
        p.banReason = row.Text(4);
    }
    p.frozen = row.Number(5) != 0;
    p.frozenWhy = row.Text(6);
    p.summonedBy = row.Number(7);
    p.summonWhy = row.Text(8);
    p.login = row.Text(9);
    // 1 means that a password is set. Without one, 2 means that a device is recorded with the
    // code, and 0 that there is none.
    p.passState = row.Number(10) ? 1 : row.Text(14).empty() ? 0 : 2;
    // One column holds the end of either kind of code, and codeTemporary picks the field that gets
    // it. Without a code both fields stay as they were.
    if (row.Number(11)) (row.Number(13) ? p.tempUntil : p.recUntil) = row.Number(12);
    if (row.Number(16)) p.wallet = row.Number(15);
    p.appVer = row.Text(17);
    p.charityHide = row.Number(18) != 0;
    p.safe = row.Number(19);
    p.saveConflictAt = row.Number(20);
    p.playSec = row.Number(22);
}

void FillVisits(Call& call, NStaffPlayer& p) {
    p.playToday =
        call.db.Find("SELECT seconds FROM play_days WHERE player = ? AND day = ?", p.id, MoscowDay(call.now))
            .Number(0);
    // A row here means that he is in the game now. The stored total reaches up to counted, so just
    // the rest is added. With since 1 000, counted 1 600 and now 1 660, the session is 660 seconds
    // and playSec grows by 60; adding the session would count 600 twice.
    const auto here = call.db.Find("SELECT since, counted FROM here WHERE player = ? AND online = 1", p.id);
    if (!here) return;
    p.session = call.now - here.Number(0);
    p.playSec += call.now - here.Number(1);
    p.playToday += call.now - here.Number(1);
}

void FillBelongings(Call& call, NStaffPlayer& p) {
    const auto garage = GarageOf(call, p.id);
    // Tells a garage reported as empty from one never reported. In the second case p.garage stays
    // unset, unless a gift is on its way or he is in jail.
    const bool told = call.db.Find("SELECT garage != '' FROM papers WHERE account = ?", p.id).Number(0) != 0;
    if (told || !garage.cars.empty() || garage.jailLeft > 0)  // else his phone has said nothing yet
        p.garage = Engine::Json::Write(garage);
    // Cars still in the inbox are in the garage text but not in the count or the value, as he does
    // not have them yet.
    for (auto& car : garage.cars)
        if (!car.pending) p.carsKnown++, p.carsValue += car.value;
    for (auto& prop : garage.propList) p.propsKnown++, p.propsValue += prop.price;
    p.plates = static_cast<int32_t>(Count(call, "SELECT count(*) FROM plates WHERE owner = ?", p.id));
    p.platesProtected =
        static_cast<int32_t>(Count(call, "SELECT count(*) FROM plates WHERE owner = ? AND bought", p.id));
    for (auto& firm : FirmsOf(call, p.id)) p.works.push_back({firm.id, firm.name});
    // 0 means no club, and the club fields then keep their defaults.
    if (const int64_t club = ClubOf(call, p.id)) {
        p.clubId = std::to_string(club);
        p.club = FindClub(call, club).name;
        p.clubRank = RankOf(call, p.id);
        p.clubRole = ClubRankName(p.clubRank);
    }
}

void FillCounts(Call& call, NStaffPlayer& p) {
    p.devices = static_cast<int32_t>(
        Count(call, "SELECT count(*) FROM phones_used WHERE player = ? AND kind = 'phone'", p.id));
    p.tickets = static_cast<int32_t>(Count(call, "SELECT count(*) FROM tickets WHERE player = ?", p.id));
    p.complaints = static_cast<int32_t>(
        Count(call, "SELECT count(*) FROM tickets WHERE target = ? AND target > 0", p.id));
    // Unresolved marks of every kind are counted, but only those of kind hold add up to the held
    // money: holds of 500 and 200 beside one other mark give 3 flags and 700.
    const auto marks = call.db.Find(
        "SELECT count(*), ifnull(sum(iif(kind = 'hold', amount, 0)), 0) FROM eco_flags WHERE player = ? AND "
        "resolved = 0",
        p.id);
    p.flags = static_cast<int32_t>(marks.Number(0));
    p.walletHold = marks.Number(1);
    p.salK = BalanceOf(call, p.id).all;
    p.pendingCmds = static_cast<int32_t>(
        Count(call, "SELECT count(*) FROM inbox WHERE owner = ? AND claimed = 0 AND kind = 'admin'", p.id));
    p.saveLevel = static_cast<int32_t>(Count(call, "SELECT level FROM saves WHERE account = ?", p.id));
    p.lastTitle =
        call.db.Find("SELECT text FROM journal WHERE account = ? ORDER BY time DESC LIMIT 1", p.id).Text(0);
}

// Null here means that the id is in neither table, which PlayerFor passes on to its callers.
std::shared_ptr<NStaffPlayer> Gone(Call& call, int64_t player) {
    const auto row = call.db.Find("SELECT created, time FROM gone_players WHERE id = ?", player);
    if (!row) return nullptr;
    auto gone = std::make_shared<NStaffPlayer>();
    gone->id = player;
    gone->nick = GonePlayer;
    gone->created = row.Number(0);
    gone->lastSeen = row.Number(1);
    return gone;
}

// Journal entries come first and the deals after them, each list with the newest on top. A deal of
// kind 0 counts at status 2, other kinds at status 1, and it needs a buyer or a stranger's name.
// The price shown is the one agreed on, or the asking price where that is 0.
void AddLog(Call& call, int64_t player, std::vector<NStaffLog>& log) {
    // The LEFT JOIN keeps entries whose author has no account: the server's own, with staff 0, and
    // those of deleted members.
    for (auto row =
             call.db.Find("SELECT time, staff, trim(first || ' ' || last), text FROM staff_journal LEFT JOIN "
                          "accounts ON accounts.id = staff WHERE whom = ? ORDER BY staff_journal.id DESC "
                          "LIMIT ?",
                          player, LogLength);
         row; row.Next())
        log.push_back({row.Number(0), row.Number(1), player,
                       row.Number(1) ? row.Text(2) : std::string("Сервер"), row.Text(3)});
    // Cars that went from player to player, or to the market's buyers
    for (auto row = call.db.Find(
             "SELECT closed, seller, title, dealPrice, price, buyer FROM deals WHERE closed > ?2 AND "
             "(seller = ?1 OR buyer = ?1) AND status = 1 + (kind = 0) AND (buyer > 0 OR stranger != '') "
             "ORDER BY closed DESC LIMIT ?3",
             player, call.now - CarDays * SecondsOfDay, LogLength);
         row; row.Next())
        log.push_back({row.Number(0), 0, player, CarHistory,
                       (row.Number(1) != player ? "Получена: "
                        : row.Number(5)         ? "Отдана: "
                                                : "Продана покупателю рынка: ") +
                           row.Text(2) + " · " +
                           std::to_string(row.Number(3) ? row.Number(3) : row.Number(4)) + " ₽"});
}

void Card(Call& call, const Member&, NStaffPlayerRes& reply) {
    // Empty text gives 0 and skips the lookup, so it ends in the same refusal as an unknown
    // player.
    const int64_t player = PlayerMeant(call, call.Query("q"));
    if (player) reply.player = PlayerFor(call, player);
    if (!reply.player) throw Refuse("Игрок не найден");
    // Both the tickets that he wrote and the complaints about him.
    reply.tickets = ListTickets(call, "player = ?1 OR (target = ?1 AND target > 0)", "id DESC", player);
    for (auto& ticket : reply.tickets) ticket.meta.clear();
    AddLog(call, player, reply.log);
}

}  // namespace

// Goes from exact to loose and stops at the first match: id, login, nick, the id of a deleted
// player, then free search. A number that is nobody's id may still be someone's login or nick.
// Moving the search up would let a similar name win over an exact one.
int64_t PlayerMeant(Call& call, const std::string& typed) {
    const auto text = Engine::Strings::Trim(typed);
    if (text.empty()) return 0;
    // PlayerFor serves as the test of existence and also knows deleted players, so their plain ids
    // work too.
    if (const auto id = Engine::Strings::ToInt(text); id && PlayerFor(call, *id)) return *id;
    // NOCASE folds ASCII letters only; other letters have to match exactly.
    if (auto row = call.db.Find("SELECT id FROM accounts WHERE login = ? COLLATE NOCASE", text))
        return row.Number(0);
    if (const int64_t player = PlayerNamed(call, text)) return player;
    if (const int64_t id = Logins::IdTyped(text); PlayerFor(call, id)) return id;  // deleted
    // Of several matches, the one seen most recently wins.
    return call.db.Find("SELECT id FROM accounts WHERE found(?, search) ORDER BY seen DESC LIMIT 1", text)
        .Number(0);
}

// Missing or unreadable JSON gives an empty garage. The result holds pending gifts with negative
// ids, so it is for showing and must not be written back to papers.
NGarage GarageOf(Call& call, int64_t player) {
    auto garage = Engine::Json::Read<NGarage>(
                      call.db.Find("SELECT garage FROM papers WHERE account = ?", player).Text(0))
                      .value_or(NGarage());
    // What his phone said has gone on since.
    const int64_t jailed = call.db.Find("SELECT jailUntil FROM accounts WHERE id = ?", player).Number(0);
    // Counted from the account and not taken from the stored garage: a term until 1 000 leaves 60
    // at 940 and 0 at 1 100.
    garage.jailLeft = std::max<int64_t>(0, jailed - call.now);
    AddGifts(call, player, garage);
    return garage;
}

// Reads the stored garage itself instead of calling GarageOf, or pending gifts would be saved as
// cars he owns. If nothing readable is stored, change is not called and nothing is written.
void ChangeGarage(Call& call, int64_t player, const std::function<void(NGarage&)>& change) {
    auto garage = Engine::Json::Read<NGarage>(
        call.db.Find("SELECT garage FROM papers WHERE account = ?", player).Text(0));
    if (!garage) return;
    change(*garage);
    call.db.Run("UPDATE papers SET garage = ? WHERE account = ?", Engine::Json::Write(*garage), player);
}

// Returns null for an id that is known neither as an account nor as a deleted player; callers have
// to test for it.
std::shared_ptr<NStaffPlayer> PlayerFor(Call& call, int64_t player) {
    if (!call.db.Find("SELECT 1 FROM accounts WHERE id = ?", player)) return Gone(call, player);
    // Needs its namespace: the route handler Card in this namespace hides the function of the same
    // name outside it.
    const auto card = Server::Card(call, player);
    const auto member = MemberOf(call, player);
    auto p = std::make_shared<NStaffPlayer>();
    p->id = player;
    p->nick = card.nick;
    p->name = card.name;
    p->avatar = card.avatar;
    p->photo = card.photo;
    p->level = card.level;
    p->region = card.region;
    p->netWorth = card.netWorth;
    p->deals = card.deals;
    p->vipUntil = card.vipUntil;
    p->lastSeen = card.lastSeen;
    p->online = card.online;
    p->nickColor = card.nc;
    p->prefix = card.px;
    p->prefixColor = card.pc;
    p->staff = member.Level();
    p->staffRole = member.rank;
    p->zga = member.deputy;
    p->phone = MainNumber(call, player);
    // FillAccount has to come before FillVisits: it assigns playSec, and would overwrite the
    // running session's seconds if it came later.
    FillAccount(call, *p);
    FillVisits(call, *p);
    FillBelongings(call, *p);
    FillCounts(call, *p);
    return p;
}

void AddPlayerCardRoutes(Desk& desk) { desk.Get<NStaffPlayerRes>("/api/qel/admin/player", 1, Card); }

}  // namespace Server::Staff
