// The owner's cabinet: how the project stands, the versions of the game, the gift to all, the clubs.
#include <utility>

#include "Engine/Strings.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Versions.h"
#include "Net/Wire/WireCabinet.h"
#include "Net/Wire/WireOwner.h"
#include "server/Chat/Chat.h"
#include "server/Clubs/Clubs.h"
#include "server/Players/DeliverToMany.h"
#include "server/Players/Players.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

using Engine::Strings::Trim;

// Caps on the rows in one owner reply: past them, older journal entries and the clubs last by
// level are left out.
constexpr int64_t LogShown = 60, ClubsShown = 500;

// Lists ranks 1 to 6, the highest first, so the owner himself is not among them. The names and
// online state come from each account's card, not from this query.
void AddAdmins(Call& call, NOwnerRes& reply) {
    for (auto row = call.db.Find("SELECT id FROM accounts WHERE rank BETWEEN 1 AND 6 ORDER BY rank DESC, id");
         row; row.Next()) {
        const auto card = Server::Card(call, row.Number(0));
        NStaffPlayer admin;
        admin.id = card.id;
        admin.nick = card.nick;
        admin.online = card.online;
        admin.lastSeen = card.lastSeen;
        reply.admins.push_back(std::move(admin));
    }
}

void AddClubs(Call& call, NOwnerRes& reply) {
    // Members and president come from subqueries rather than a join, so a club without either
    // still gets its row. The fields below follow the struct's order, as designated initializers
    // must, which is why the column numbers jump: members is column 5, level 3.
    for (auto row =
             call.db.Find("SELECT id, name, tag, level, treasury, (SELECT count(*) FROM club_members WHERE "
                          "club = clubs.id), (SELECT player FROM club_members WHERE club = clubs.id "
                          "AND rank = ?) FROM clubs ORDER BY level DESC, id LIMIT ?",
                          ClubRank::President, ClubsShown);
         row; row.Next())
        reply.clubs.push_back({.id = row.Text(0),
                               .name = row.Text(1),
                               .tag = row.Text(2),
                               .ownerNick = CardOrGone(call, row.Number(6)).nick,
                               .members = static_cast<int32_t>(row.Number(5)),
                               .level = static_cast<int32_t>(row.Number(3)),
                               .treasury = row.Number(4),
                               .owner = row.Number(6)});
}

// Answers the whole cabinet at once: version settings, staff, clubs, the newest journal entries,
// ticket counts and player totals. A journal entry with staff 0 was made by the server itself and
// gets its name instead of a card.
void ShowOwner(Call& call, const Member&, NOwnerRes& reply) {
    reply.minVersion = call.server.Setting("min_version");
    reply.latestVersion = call.server.Setting("latest_version");
    reply.storeUrl = call.server.Setting("store_url");
    reply.updateNotes = call.server.Setting("version_notes");
    AddAdmins(call, reply);
    AddClubs(call, reply);
    for (auto row = call.db.Find("SELECT time, staff, whom, text FROM staff_journal ORDER BY id DESC LIMIT ?",
                                 LogShown);
         row; row.Next())
        reply.log.push_back({row.Number(0), row.Number(1), row.Number(2),
                             row.Number(1) ? CardOrGone(call, row.Number(1)).nick : std::string("Сервер"),
                             row.Text(3)});
    // The cast to size_t makes a negative status huge, so one comparison drops statuses outside
    // counts on either side. A status without tickets yields no row and keeps its initial count.
    for (auto row = call.db.Find("SELECT status, count(*) FROM tickets GROUP BY status"); row; row.Next())
        if (const auto status = static_cast<size_t>(row.Number(0)); status < reply.counts.size())
            reply.counts[status] = static_cast<int32_t>(row.Number(1));
    // A bannedUntil of 0 is a ban without end, and a time still ahead is a running one; a time
    // already past is not counted. sum() over no rows is NULL, hence the ifnull. Bots are in
    // neither number.
    const auto row = call.db.Find(
        "SELECT count(*), ifnull(sum(bannedUntil = 0 OR bannedUntil > ?), 0) FROM accounts WHERE bot = 0",
        call.now);
    reply.players = static_cast<int32_t>(row.Number(0));
    reply.banned = static_cast<int32_t>(row.Number(1));
    reply.online = call.server.OnlineCount();
}

// Versions ------------------------------------------------------------------------------------------------

// The owner's own build has to get in.
void SetVersions(Call& call, const Member& staff, const NVersionReq& request, NVersionRes& reply) {
    // Everything is checked before the first setting is written, so a refusal leaves the old
    // versions in force. Both fields may be empty; an empty minimum is logged as any version.
    const auto least = Trim(request.min), latest = Trim(request.latest);
    NeedVersion(least);
    NeedVersion(latest);
    if (const auto own = call.http.Header("x-version"); Net::CompareVersions(own, least) < 0)
        throw Refuse("Ваша сборка — " + own + ": с минимальной версией " + least + " не войдёте и вы");
    // The texts are trimmed and cut here, before storing, so the settings hold the bounded form:
    // 200 for the address, 500 for the notes.
    const std::pair<const char*, std::string> settings[] = {
        {"min_version", least},
        {"latest_version", latest},
        {"store_url", Engine::Strings::Cut(Trim(request.url), 200)},
        {"version_notes", Engine::Strings::Cut(Trim(request.notes), 500)}};
    for (auto& [key, value] : settings) call.server.SetSetting(key, value);
    AskForVersions(call);
    staff.Log(call,
              {"version", 0, "Версии: от " + (least.empty() ? "любой" : least) + ", последняя " + latest});
    FillVersion(call, reply);
}

// The gift to all -----------------------------------------------------------------------------------------

constexpr int32_t SilverCar = 241, GoldCar = 242;  // rows of Data::Cars
// Empty means that the gift has not been given. Once written, it is both the lock that GiveGift
// tests and the record that ShowGift reads.
constexpr auto GiftSetting = "gift10k";            // when, and how many of each: "1767225600 93 7"

// Answers in one of two forms: after the gift, when it was given and how many cars of each kind
// went out; before it, how many would get one.
void ShowGift(Call& call, const Member&, NGift10kRes& reply) {
    const auto given = Engine::Strings::Split(call.server.Setting(GiftSetting), " ");
    if (given.size() == 3) {
        // A part that is no number counts as 0. The sample above gives at = 1767225600, silver =
        // 93 and gold = 7.
        auto number = [&](size_t i) { return Engine::Strings::ToInt(given[i]).value_or(0); };
        reply.done = true;
        reply.at = number(0);
        reply.silver = static_cast<int32_t>(number(1));
        reply.gold = static_cast<int32_t>(number(2));
        return;
    }
    // A forecast by the same test that GiveGift uses: of 100 players with 7 VIPs, 7 would get the
    // gold car and the other 93 the silver one.
    const auto row =
        call.db.Find("SELECT count(*), ifnull(sum(vipUntil > ?), 0) FROM accounts WHERE bot = 0", call.now);
    reply.players = static_cast<int32_t>(row.Number(0));
    reply.vip = static_cast<int32_t>(row.Number(1));
}

// Here whom is a piece of SQL, not a value: it must be a comparison operator, and text from a
// request must not reach it. The car's year is y1 of its row in Data::Cars. Returns the count that
// GiveGift records.
int64_t GiveToAll(Call& call, int32_t model, const std::string& whom) {
    const auto car = Engine::Json::Write(NBpPay{.model = model, .year = Data::At(Data::Cars(), model).y1});
    return DeliverToMany(call, "bot = 0 AND vipUntil " + whom + " ?1",
                         {.kind = "giftcar", .title = "Нас 10 000!", .payload = car});
}

// The two deliveries use opposite comparisons, so no player gets both cars; a VIP term that ends
// exactly now counts as over and brings silver. The closing ShowGift reads the setting just
// written, so the reply already shows the gift as done.
void GiveGift(Call& call, const Member& staff, const NRes&, NGift10kRes& reply) {
    if (!call.server.Setting(GiftSetting).empty()) throw Refuse("Подарок уже выдан");
    const int64_t silver = GiveToAll(call, SilverCar, "<="), gold = GiveToAll(call, GoldCar, ">");
    // ShowGift needs exactly three parts with single spaces between them. In another form it would
    // show the gift as not given, while GiveGift would still refuse to repeat it.
    call.server.SetSetting(
        GiftSetting, std::to_string(call.now) + " " + std::to_string(silver) + " " + std::to_string(gold));
    NMsg words;
    words.channel = "global";
    words.text = "Нас 10 000! Каждому игроку — лимитированная BMW 3 серии. Машина ждёт во входящих.";
    Chat::Say(call, words);
    staff.Log(call, {"givecar", 0,
                     "Подарок «Нас 10 000!»: серебряных " + std::to_string(silver) + ", золотых " +
                         std::to_string(gold)});
    ShowGift(call, staff, reply);
}

// Clubs ---------------------------------------------------------------------------------------------------

// Its treasury burns: that is what the owner was told.
void DeleteClub(Call& call, const Member& staff, const NOwnerClubReq& request, NRes&) {
    auto club = FindClub(call, Engine::Strings::ToInt(request.id).value_or(0));
    const auto why = Engine::Strings::Cut(OneLine(request.reason), 200);
    // Emptied before EndClub, which therefore gets a club with nothing in its treasury; the old
    // sum is kept for the journal. An id that is no number was looked up as 0.
    const int64_t burnt = std::exchange(club.treasury, 0);
    EndClub(call, club, why);
    staff.Log(call,
              {"delclub", 0, "Удалён клуб «" + club.name + "»" + (why.empty() ? "" : " · " + why), burnt});
}

}  // namespace

// Throws unless the text is empty or consists of parts of one to six digits with dots between:
// 1.2.0 passes, 1.x and 1234567 do not.
void NeedVersion(const std::string& text) {
    // Empty text gets an empty list instead of going through Split, so the loop has nothing to
    // refuse.
    for (auto& part : text.empty() ? std::vector<std::string>() : Engine::Strings::Split(text, "."))
        if (part.empty() || part.size() > 6 || part.find_first_not_of("0123456789") != part.npos)
            throw Refuse("Версия — числа через точку, например 1.2.0");
}

void AddOwnerPage(Desk& desk) {
    desk.Get<NOwnerRes>("/api/qel/owner", Owner, ShowOwner);
    desk.Post<NVersionReq, NVersionRes>("/api/qel/owner/version", Owner, SetVersions);
    desk.Get<NGift10kRes>("/api/qel/owner/gift10k", Owner, ShowGift);
    desk.Post<NRes, NGift10kRes>("/api/qel/owner/gift10k", Owner, GiveGift);
    desk.Post<NOwnerClubReq, NRes>("/api/qel/owner/club", Owner, DeleteClub);
}

}  // namespace Server::Staff
