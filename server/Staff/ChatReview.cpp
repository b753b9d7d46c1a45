// What a player has written in chats. Each look at one is written down.
#include "Engine/Strings.h"
#include "Game/Tables/Data.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/PlayerCard.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

// MostMessages limits each half of the query in ShowMessages by itself, so up to 400 messages can
// come back.
constexpr int64_t MostChats = 100, MostMessages = 200;

// Without the right to it, only when somebody else has complained about the player. Nobody reads the letters of
// his superiors.
void NeedCause(Call& call, const Member& staff, int64_t player) {
    // Whoever looks at himself skips the comparison of ranks, but still needs the right or a
    // complaint.
    if (player != staff.id) staff.NeedAbove(call, player);
    // A complaint that the staff member wrote himself gives no access. The test for target > 0
    // keeps tickets about nobody from counting when the player number is 0.
    if (!staff.Can("chats") &&
        !call.db.Find("SELECT 1 FROM tickets WHERE target = ? AND target > 0 AND player != ?", player,
                      staff.id))
        throw Refuse("Переписки доступны, только если на игрока есть жалоба");
}

// HasReviewed searches the journal for exactly this ending, so a change of its form makes entries
// already written unfindable. The opening bracket matters: "(club:7)" is not the end of a text
// with "(club:17)".
std::string InBrackets(const std::string& channel) { return " (" + channel + ")"; }

// "" of a talk between two
std::string NameOf(const std::string& channel) {
    constexpr std::pair<std::string_view, const char*> names[] = {{"global", "Общий чат"},
                                                                  {"region:", "Чат региона"},
                                                                  {"club:", "Чат клуба"},
                                                                  {"jail", "СИЗО"},
                                                                  {"deal:", "Сделка"},
                                                                  {"grp:", "Группа"},
                                                                  {"qel:", "Беседа с администрацией"}};
    // No beginning in the list is the start of another one, so their order does not matter. A new
    // entry that breaks this must stand before the shorter one.
    for (auto& [begins, name] : names)
        if (channel.starts_with(begins)) return name;
    return "";
}

// A talk without a fixed name is called after the first insider who is not the player. If there is
// none, the bare channel has to do.
std::string NameOf(Call& call, const std::string& channel, int64_t player) {
    if (auto name = NameOf(channel); !name.empty()) return name;
    for (int64_t other : Chat::Insiders(call, channel))
        if (other != player) return CardOrGone(call, other).nick;
    return channel;
}

void ListChats(Call& call, int64_t player, NStaffChatsRes& reply) {
    // Messages under "kept:" belong to the talk they were written in: 3 in "club:7" and 2 in
    // "kept:club:7" make one line with 5.
    for (auto row =
             call.db.Find("SELECT replace(channel, 'kept:', '') AS talk, count(*), max(time) FROM messages "
                          "WHERE sender = ? GROUP BY talk ORDER BY max(time) DESC LIMIT ?",
                          player, MostChats);
         row; row.Next())
        reply.chats.push_back({row.Text(0), NameOf(call, row.Text(0), player),
                               static_cast<int32_t>(row.Number(1)), row.Number(2)});
}

// The newest messages, and what of his photos and voices waits for the staff: however much was written since.
void ShowMessages(Call& call, int64_t player, const std::string& channel, NStaffChatsRes& reply) {
    // Each half sits in its own subquery because SQLite applies ORDER BY and LIMIT after a UNION
    // to the whole. UNION without ALL drops a reported message that is also among the newest. The
    // text built here uses ?1 to ?3; the fourth bound value is for the condition in
    // Chat::Reported.
    static const auto shown =
        "SELECT id, sender, body FROM (SELECT * FROM messages WHERE channel = ?1 ORDER BY id DESC LIMIT ?2) "
        "UNION SELECT id, sender, body FROM (SELECT * FROM messages WHERE sender = ?3 AND (channel = "
        "'kept:' || ?1 OR (channel = ?1 AND " +
        Chat::Reported + ")) ORDER BY id DESC LIMIT ?2) ORDER BY id";
    for (auto row = call.db.Find(shown, channel, MostMessages, player, call.now - Chat::KeptFor); row;
         row.Next()) {
        // A body that cannot be read becomes an empty message instead of ending the list. Id and
        // sender come from the columns, whatever the body says.
        auto message = Engine::Json::Read<NMsg>(row.Text(2)).value_or(NMsg());
        message.id = row.Number(0);
        message.from = row.Number(1);
        if (message.from) message.nick = CardOrGone(call, message.from).nick;
        reply.messages.push_back(std::move(message));
    }
}

void Review(Call& call, const Member& staff, NStaffChatsRes& reply) {
    const int64_t player = call.QueryNumber("player");
    const auto channel = call.Query("channel");
    NeedCause(call, staff, player);
    if (channel.empty()) return ListChats(call, player, reply);
    // The channel is expected without "kept:", since the queries add it themselves. The second
    // name in the IN lets the chat open even when all that the player wrote there has been kept
    // aside.
    if (channel.starts_with("kept:") ||
        !call.db.Find("SELECT 1 FROM messages WHERE sender = ?1 AND channel IN (?2, 'kept:' || ?2)", player,
                      channel))
        throw Refuse("Игрок не писал в этом чате");
    // The messages of the others are shown too, so a rank above the player alone is not enough.
    for (const int64_t other : Chat::Insiders(call, channel))
        if (other != staff.id) staff.NeedAbove(call, other);
    // The action "chats" and the channel at the very end are what HasReviewed looks for.
    staff.Log(call, {"chats", player,
                     "Просмотр переписки: " + NameOf(call, channel, player) + InBrackets(channel)});
    ShowMessages(call, player, channel, reply);
}

}  // namespace

// What a group, a club or a region is called
static std::string Called(Call& call, const std::string& channel) {
    const auto parts = Engine::Strings::Split(channel, ":");
    // "grp:12" gives 12; a channel without exactly one colon, or with no number after it, gives
    // -1.
    const int64_t id = parts.size() == 2 ? Engine::Strings::ToInt(parts[1]).value_or(-1) : -1;
    if (parts[0] == "grp") return call.db.Find("SELECT title FROM chat_groups WHERE id = ?", id).Text(0);
    if (parts[0] == "club") return call.db.Find("SELECT name FROM clubs WHERE id = ?", id).Text(0);
    return parts[0] == "region" ? Data::At(Data::Regions(), id).name : "";
}

std::string TalkOf(Call& call, const std::string& channel) {
    std::string whose = Called(call, channel);
    for (const int64_t player : Chat::Insiders(call, channel))
        whose += (whose.empty() ? "" : " и ") + CardOrGone(call, player).nick;
    const auto name = NameOf(channel);
    // The colon appears only between two parts that both exist: "Чат клуба: " and the club's name,
    // but bare nicks for a talk between two.
    return name + (name.empty() || whose.empty() ? "" : ": ") + whose;
}

bool HasReviewed(Call& call, const std::string& channel) {
    constexpr int32_t leastRank = 3;  // of who may hear voices
    constexpr int64_t lasts = SecondsOfDay;
    if (SignedIn(call).rank < leastRank) return false;
    // Review writes the channel without "kept:", so it has to go here as well or a kept message
    // would never match.
    const auto end = InBrackets(Engine::Strings::Replace(channel, "kept:", ""));
    return bool(
        call.db.Find("SELECT 1 FROM staff_journal WHERE staff = ?1 AND time > ?2 AND action = 'chats' AND "
                     "substr(text, -length(?3)) = ?3",
                     call.me, call.now - lasts, end));
}

void AddChatReview(Desk& desk) { desk.Get<NStaffChatsRes>("/api/qel/admin/chats", 1, Review); }

}  // namespace Server::Staff
