// Group chats: who is in them, and who decides. What is said there are messages of the channel "grp:" and the
// group's id; the game itself tells there who came and went.
#include <algorithm>
#include <set>

#include "Engine/Strings.h"
#include "Net/Wire/WireGroups.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"
#include "server/Voice/Switchboard.h"

namespace Server {
namespace {

constexpr size_t MostMembers = 200;
constexpr int MostStrangers = 200, MostDrawn = 5;  // drawn into groups in DrawTime; the same one of them
constexpr double DrawTime = 3600;                  // seconds

std::string ChannelOf(int64_t group) { return "grp:" + std::to_string(group); }

// The owner first, then administrators, then the others. When the owner has left, or deleted his account, the
// next one in this order has taken his place.
struct Member {
    int64_t id = 0;
    bool admin = false;
};
std::vector<Member> MembersOf(Call& call, int64_t group) {
    std::vector<Member> members;
    for (auto row = call.db.Find("SELECT m.player, a.player NOT NULL AS admin FROM members m "
                                 "JOIN chat_groups g ON g.id = ? "
                                 "LEFT JOIN group_admins a ON a.grp = g.id AND a.player = m.player "
                                 "WHERE m.channel = ? ORDER BY m.player = g.owner DESC, admin DESC, m.player",
                                 group, ChannelOf(group));
         row; row.Next())
        members.push_back({row.Number(0), row.Number(1) != 0});
    if (!members.empty()) members[0].admin = false;  // he is more than that
    return members;
}

NGroupMember Describe(Call& call, const Member& member, const NGroupView& group) {
    const NPlayer player = Card(call, member.id);
    return {.id = player.id,
            .nick = player.nick,
            .avatar = player.avatar,
            .photo = player.photo,
            .level = player.level,
            .role = player.role,
            .online = player.online,
            .owner = player.id == group.owner,
            .admin = member.admin,
            .creator = player.id == group.creator};
}

void Show(Call& call, int64_t id, NGroupRes& reply) {
    const auto members = MembersOf(call, id);
    auto row = call.db.Find("SELECT creator, created, title, av FROM chat_groups WHERE id = ?", id);
    if (!row || members.empty()) throw Refuse(NGroupRes::Gone);
    auto group = std::make_shared<NGroupView>();
    group->id = id;
    group->owner = members[0].id;
    group->creator = row.Number(0);
    group->created = row.Number(1);
    group->title = row.Text(2);
    group->channel = ChannelOf(id);
    const auto talk = Voice::InGroup(call, id);
    group->call = talk.id;
    group->callCount = talk.count;
    group->av = static_cast<int32_t>(row.Number(3));
    for (auto& member : members) group->members.push_back(Describe(call, member, *group));
    reply.group = group;
}

// Rights --------------------------------------------------------------------------------------------------

enum Rank { None, Plain, Admin, Owner };

Rank RankOf(const std::vector<Member>& members, int64_t player) {
    auto found = std::ranges::find(members, player, &Member::id);
    if (found == members.end()) return None;
    return found == members.begin() ? Owner : found->admin ? Admin : Plain;
}

// The members of a group where the player may do what takes that rank.
std::vector<Member> Enter(Call& call, int64_t group, Rank needed) {
    auto members = MembersOf(call, group);
    const Rank mine = RankOf(members, call.me);
    if (mine == None) throw Refuse(NGroupRes::NotIn);
    if (mine < needed)
        throw Refuse(needed == Owner ? "Это может только владелец группы"
                                     : "Это могут владелец и администраторы группы");
    // Whoever took the place of a deleted owner keeps it, whom he may appoint or add.
    call.db.Run("UPDATE chat_groups SET owner = ? WHERE id = ? AND owner != ?", members[0].id, group,
                members[0].id);
    return members;
}

// The same for what changes the group: mostly a line in it tells everybody.
std::vector<Member> Change(Call& call, int64_t group, Rank needed) {
    call.Limit("group change", 10, 60);
    return Enter(call, group, needed);
}

// Somebody else who is in the group
Rank Other(Call& call, const std::vector<Member>& members, int64_t player) {
    const Rank rank = RankOf(members, player);
    if (rank == None || player == call.me) throw Refuse("Этого игрока нет в группе");
    return rank;
}

// What a group is made of ---------------------------------------------------------------------------------

// Whoever has done it needs no note about it.
void Tell(Call& call, int64_t group, const std::string& text) {
    Chat::Say(call, {.channel = ChannelOf(group), .text = text});
    for (auto& [accounts, event] : call.pushes) std::erase(accounts, call.me);
}

std::string ProperTitle(Call& call, const std::string& typed) {
    auto title = OneLine(typed);
    NeedOwnName(call, title);
    NeedLength("Название", title, NGroupReq::ShortestTitle, NGroupReq::LongestTitle);
    return title;
}

// Who may not write to a player may not draw him into a group either. One that he has left he does not want.
// Says whether the asker is a stranger to him.
bool NeedConsent(Call& call, int64_t group, int64_t player) {
    const auto [first, second] = std::minmax(call.me, player);
    const auto nick = Card(call, player).nick;
    try {
        Chat::NeedWrite(call, "dm:" + std::to_string(first) + ":" + std::to_string(second));
    } catch (const Refuse& why) {
        throw Refuse(nick + ": " + why.what());
    }
    // Whom he has once written to may answer him, and no more.
    const bool contactsOnly =
        call.db.Find("SELECT contactsOnly FROM accounts WHERE id = ?", player).Number(0) != 0;
    const bool left =
        bool(call.db.Find("SELECT 1 FROM group_left WHERE grp = ? AND player = ?", group, player));
    if (call.db.Find("SELECT 1 FROM social WHERE owner = ? AND other = ?", player, call.me)) return false;
    if (contactsOnly || left)
        throw Refuse(nick + (left ? ": игрок вышел из группы, вернуть могут только его контакты"
                                  : ": добавлять игрока в группы могут только его контакты"));
    return true;
}

// Each group rings their phones, and stands in their lists of chats. All are asked first: a refusal uses up nothing.
void LimitDraws(Call& call, const std::vector<int64_t>& strangers) {
    auto& limits = call.server.limits;
    const auto now = static_cast<double>(call.now);
    const auto by = " by " + std::to_string(call.me);
    auto limitOf = [&](int64_t player) { return "draws into groups " + std::to_string(player) + by; };
    for (int64_t player : strangers)
        if (limits.FreeAt(limitOf(player), MostDrawn, DrawTime, now) > now)
            throw Refuse(Card(call, player).nick + ": слишком много приглашений — попробуйте позже");
    if (!limits.Take("draws strangers into groups" + by, MostStrangers, DrawTime, now,
                     static_cast<double>(strangers.size())))
        throw Refuse("Слишком много приглашений — попробуйте позже");
    for (int64_t player : strangers) limits.Take(limitOf(player), MostDrawn, DrawTime, now);
}

// The names of those who are new
std::string Admit(Call& call, int64_t group, const std::vector<int64_t>& players) {
    std::vector<std::string> names;
    std::vector<int64_t> strangers;
    for (int64_t player : players) {
        if (Chat::Member(call, ChannelOf(group), player)) continue;
        if (NeedConsent(call, group, player)) strangers.push_back(player);
        call.db.Run("DELETE FROM group_left WHERE grp = ? AND player = ?", group, player);
        Chat::Join(call, ChannelOf(group), player);
        names.push_back(Card(call, player).nick);
    }
    if (MembersOf(call, group).size() > MostMembers)
        throw Refuse("В группе может быть до " + std::to_string(MostMembers) + " игроков");
    LimitDraws(call, strangers);
    return Engine::Strings::Join(names, ", ");
}

// Routes --------------------------------------------------------------------------------------------------

void Look(Call& call, NGroupRes& reply) {
    const int64_t id = Engine::Strings::ToInt(call.arg).value_or(0);
    Enter(call, id, Plain);
    Show(call, id, reply);
}

// The same wish again soon after: its first answer was lost on the way.
int64_t JustFounded(Call& call, const NGroupReq& request) {
    constexpr int64_t soon = 60;
    std::set<int64_t> wanted(request.ids.begin(), request.ids.end());
    wanted.insert(call.me);
    for (auto row =
             call.db.Find("SELECT id FROM chat_groups WHERE owner = ?1 AND creator = ?1 AND created > ?2 AND "
                          "title = ?3 AND av = ?4",
                          call.me, call.now - soon, ProperTitle(call, request.title), request.av);
         row; row.Next()) {
        std::set<int64_t> members;
        for (auto& member : MembersOf(call, row.Number(0))) members.insert(member.id);
        if (members == wanted) return row.Number(0);
    }
    return 0;
}

void Create(Call& call, const NGroupReq& request, NGroupRes& reply) {
    if (const int64_t known = JustFounded(call, request)) return Show(call, known, reply);
    call.Limit("group", 5, 60);
    if (request.ids.size() > MostMembers) throw Refuse("Слишком много игроков");
    call.db.Run("INSERT INTO chat_groups(owner, creator, created, title, av) VALUES(?, ?, ?, ?, ?)", call.me,
                call.me, call.now, ProperTitle(call, request.title), request.av);
    const int64_t id = call.db.LastId();
    Chat::Join(call, ChannelOf(id), call.me);
    Admit(call, id, request.ids);
    Tell(call, id, "Группа создана · " + Card(call, call.me).nick);
    Show(call, id, reply);
}

void Add(Call& call, const NGroupReq& request, NGroupRes& reply) {
    Change(call, request.id, Plain);
    if (request.ids.size() > MostMembers) throw Refuse("Слишком много игроков");
    const auto names = Admit(call, request.id, request.ids);
    if (!names.empty()) Tell(call, request.id, "Теперь в группе: " + names);
    Show(call, request.id, reply);
}

void Edit(Call& call, const NGroupReq& request, NGroupRes& reply) {
    Change(call, request.id, Admin);
    auto title = OneLine(request.title);
    const bool renamed =
        call.db.Find("SELECT title FROM chat_groups WHERE id = ?", request.id).Text(0) != title;
    if (renamed) title = ProperTitle(call, title);  // an old one may stay
    if (renamed) Staff::NeedVoice(call);
    call.db.Run("UPDATE chat_groups SET title = ?, av = ? WHERE id = ?", title, request.av, request.id);
    if (renamed) Tell(call, request.id, "Новое название группы: «" + title + "»");
    Show(call, request.id, reply);
}

void SetAdmin(Call& call, int64_t group, int64_t player, bool on) {
    call.db.Run(on ? "INSERT OR IGNORE INTO group_admins(grp, player) VALUES(?, ?)"
                   : "DELETE FROM group_admins WHERE grp = ? AND player = ?",
                group, player);
}

void ToggleAdmin(Call& call, const NGroupReq& request, NGroupRes& reply) {
    const Rank rank = Other(call, Change(call, request.id, Owner), request.who);
    SetAdmin(call, request.id, request.who, rank != Admin);
    Show(call, request.id, reply);
}

void GiveAway(Call& call, const NGroupReq& request, NGroupRes& reply) {
    Other(call, Change(call, request.id, Owner), request.who);
    call.db.Run("UPDATE chat_groups SET owner = ? WHERE id = ?", request.who, request.id);
    SetAdmin(call, request.id, request.who, false);
    SetAdmin(call, request.id, call.me, true);
    Tell(call, request.id, "Владелец группы — " + Card(call, request.who).nick);
    Show(call, request.id, reply);
}

void TakeOut(Call& call, int64_t group, int64_t player) {
    SetAdmin(call, group, player, false);
    Chat::Leave(call, ChannelOf(group), player);
    Tell(call, group, Card(call, player).nick + " больше не в группе");
}

void Kick(Call& call, const NGroupReq& request, NGroupRes& reply) {
    const auto members = Change(call, request.id, Admin);
    if (Other(call, members, request.who) >= RankOf(members, call.me))
        throw Refuse("Этого игрока может удалить только владелец группы");
    TakeOut(call, request.id, request.who);
    call.Push(request.who,
              {.type = "chat", .channel = ChannelOf(request.id)});  // his phone looks, and leaves
    Show(call, request.id, reply);
}

void Leave(Call& call, const NGroupReq& request, NGroupRes&) {
    const auto members = Enter(call, request.id, Plain);
    if (members.size() == 1) {  // nobody can ever come back
        Chat::EraseAll(call, ChannelOf(request.id));
        call.db.Run("DELETE FROM chat_groups WHERE id = ?", request.id);
        return Chat::Leave(call, ChannelOf(request.id), call.me);
    }
    TakeOut(call, request.id, call.me);
    call.db.Run("INSERT OR IGNORE INTO group_left(grp, player) VALUES(?, ?)", request.id, call.me);
    const int64_t owner = MembersOf(call, request.id)[0].id;  // for good: he may be added again
    call.db.Run("UPDATE chat_groups SET owner = ? WHERE id = ?", owner, request.id);
    SetAdmin(call, request.id, owner, false);
}

}  // namespace

void AddGroupRoutes(Routes& routes) {
    routes.Get<NGroupRes>("/api/groups/{}", Look);
    routes.Post<NGroupReq, NGroupRes>("/api/groups/create", Create);
    routes.Post<NGroupReq, NGroupRes>("/api/groups/add", Add);
    routes.Post<NGroupReq, NGroupRes>("/api/groups/edit", Edit);
    routes.Post<NGroupReq, NGroupRes>("/api/groups/admin", ToggleAdmin);
    routes.Post<NGroupReq, NGroupRes>("/api/groups/owner", GiveAway);
    routes.Post<NGroupReq, NGroupRes>("/api/groups/kick", Kick);
    routes.Post<NGroupReq, NGroupRes>("/api/groups/leave", Leave);
}

}  // namespace Server
