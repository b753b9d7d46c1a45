// Contacts, blocked players, and the list of conversations.
#include <algorithm>

#include "Engine/Strings.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"
#include "server/Voice/Switchboard.h"

namespace Server {
namespace {

// Serves a player's contacts and blocked players, his privacy switch and his list of
// conversations. The lists of people have one reader, which answers the plain question and also
// runs after a change, so the phone gets the whole new state back. Conversations come from one
// query that finds the last message that counts in each channel; a row of it then becomes an entry
// according to the kind of channel. Clearing the deals deletes no message: it moves a mark on the
// membership, and the query passes over what lies before that mark.
constexpr int MostKnown = 500, MostDialogs = 200;

void Known(Call& call, NSocialRes& reply) {
    for (auto row = call.db.Find("SELECT other, blocked FROM social WHERE owner = ?", call.me); row;
         row.Next())
        (row.Number(1) ? reply.blocked : reply.contacts).push_back(Card(call, row.Number(0)));
    for (auto row = call.db.Find("SELECT other FROM blocked_gone WHERE owner = ?", call.me); row;
         row.Next()) {
        reply.blocked.push_back(CardOrGone(call, row.Number(0)));
        // The id is taken from the row, whatever the card holds: unblock has to send back the very
        // number that stands in blocked_gone, or its DELETE finds nothing.
        reply.blocked.back().id = row.Number(0);
    }
    // Goes over pointers, since a braced list of the vectors themselves would hold copies and
    // leave the reply unsorted.
    for (auto* list : {&reply.contacts, &reply.blocked})
        std::ranges::sort(
            *list, [](auto& a, auto& b) { return Engine::Strings::CompareRussian(a.nick, b.nick) < 0; });
    reply.contactsOnly =
        call.db.Find("SELECT contactsOnly FROM accounts WHERE id = ?", call.me).Number(0) != 0;
}

void Remember(Call& call, int64_t player, bool blocked) {
    if (player == call.me) throw Refuse("Это вы");
    NeedPlayer(call, player);
    // The player himself is left out of the count, so a full list still lets an entry turn from
    // contact to blocked or back: of 500 entries the others are 499. Somebody new meets 500 and is
    // refused.
    auto others =
        call.db.Find("SELECT count(*) FROM social WHERE owner = ? AND other != ?", call.me, player).Number(0);
    if (others >= MostKnown) throw Refuse("Список полон — удалите кого-нибудь");
    call.db.Run("INSERT OR REPLACE INTO social(owner, other, blocked) VALUES(?, ?, ?)", call.me, player,
                blocked);
}

void Change(Call& call, const NSocialReq& request, NSocialRes& reply) {
    if (request.action == "add")
        Remember(call, request.player, false);
    else if (request.action == "block")
        Remember(call, request.player, true);
    else if (request.action == "unblock" &&
             call.db.Run("DELETE FROM blocked_gone WHERE owner = ? AND other = ?", call.me, request.player))
        ;
    else if (request.action == "remove" || request.action == "unblock")
        call.db.Run("DELETE FROM social WHERE owner = ? AND other = ? AND blocked = ?", call.me,
                    request.player, request.action == "unblock");
    else if (request.action == "privacy")
        call.db.Run("UPDATE accounts SET contactsOnly = ? WHERE id = ?", request.on, call.me);
    else
        throw Refuse("Неизвестное действие");
    Known(call, reply);
}

void DescribeGroup(Call& call, NDialog& dialog) {
    // SQLite joins the text before it compares, so the group with id 12 is found by the channel
    // "grp:12".
    auto group = call.db.Find("SELECT title, av, id FROM chat_groups WHERE 'grp:' || id = ?", dialog.channel);
    dialog.grp = true;
    dialog.nick = group.Text(0);
    dialog.gav = static_cast<int32_t>(group.Number(1));
    dialog.members = static_cast<int32_t>(Chat::Readers(call, dialog.channel).size());
    dialog.call = Voice::InGroup(call, group.Number(2)).id;
}

NDialog Describe(Call& call, const std::string& channel, const NMsg& last) {
    NDialog dialog;
    dialog.channel = channel;
    dialog.last = last.text;
    dialog.time = last.time;
    if (channel.starts_with("qel:")) {
        // The first insider is the player whose room it is. He sees the staff's name on it, the
        // staff see his.
        const int64_t player = Chat::Insiders(call, channel)[0];
        dialog.nick = player == call.me ? "Администрация QEL" : "QEL · " + CardOrGone(call, player).nick;
    }
    if (channel.starts_with("grp:")) DescribeGroup(call, dialog);
    const int64_t other = Chat::Partner(call, channel);
    // Without a partner the name set above stays. Otherwise the other one's card fills the entry.
    if (!other) return dialog;
    const auto partner = CardOrGone(call, other);
    dialog.nick = partner.nick;
    dialog.with = partner.id;
    dialog.avatar = partner.avatar;
    dialog.photo = partner.photo;
    dialog.role = partner.role;
    dialog.online = partner.online;
    dialog.seen = partner.lastSeen;
    return dialog;
}

// A talk of two is in the list while something is said there, a group as long as the player is in it. What
// somebody says whom he has blocked doesn't count, nor for a seller what the system tells of his own deeds.
// Who is signed in as one of the staff also finds the players' rooms where he has written. MATERIALIZED: else the last
// message of each talk is looked for twice.
void Dialogs(Call& call, NDialogsRes& reply) {
    // A bare ? takes the number after the highest one so far: ?1 is the player, the next is this
    // flag, the last is the limit, so a new parameter must keep to that order. A group where no
    // message counts has NULL as its last, which SQLite sorts lowest: it stands at the end, is cut
    // off first by the limit, and is described with an empty message.
    const bool staff = Staff::SignedIn(call).rank > 0;
    for (auto row =
             call.db.Find("WITH talks AS MATERIALIZED (SELECT channel, (SELECT id FROM messages WHERE "
                          "messages.channel = members.channel AND id > cleared AND NOT EXISTS(SELECT 1 FROM "
                          "social WHERE owner = ?1 AND other = sender AND blocked) AND NOT EXISTS(SELECT 1 "
                          "FROM blocked_gone WHERE owner = ?1 AND other = sender) AND (sender != 0 OR "
                          "members.channel NOT LIKE 'deal:%' OR members.channel LIKE '%:' || player) "
                          "ORDER BY id DESC LIMIT 1) AS last FROM members WHERE player = ?1 AND "
                          "(substr(channel, 1, instr(channel, ':')) IN ('dm:', 'deal:', 'grp:') OR "
                          "channel = 'qel:' || player OR (? AND channel LIKE 'qel:%'))) "
                          "SELECT channel, last FROM talks WHERE last NOT NULL OR channel LIKE 'grp:%' "
                          "ORDER BY last DESC LIMIT ?",
                          call.me, staff, MostDialogs);
         row; row.Next())
        reply.dialogs.push_back(
            Describe(call, row.Text(0), row.Number(1) ? Chat::Find(call, row.Number(1)) : NMsg()));
}

// Talks about deals leave the player's list, until somebody writes there again.
void ClearDeals(Call& call, const NEmpty&, NCountRes& reply) {
    // The mark becomes the newest id of all messages: if that is 900, message 901 brings its talk
    // back. Talks with nothing newer than their mark are left out, so that the reply doesn't count
    // those cleared before.
    reply.count = static_cast<int32_t>(call.db.Run(
        "UPDATE members SET cleared = (SELECT max(id) FROM messages) WHERE player = ? AND channel "
        "LIKE 'deal:%' AND EXISTS (SELECT 1 FROM messages WHERE messages.channel = members.channel "
        "AND id > cleared)",
        call.me));
}

}  // namespace

void AddSocialRoutes(Routes& routes) {
    routes.Get<NSocialRes>("/api/social", Known);
    routes.Post<NSocialReq, NSocialRes>("/api/social", Change);
    routes.Get<NDialogsRes>("/api/dialogs", Dialogs);
    routes.Post<NEmpty, NCountRes>("/api/chat/cleardeals", ClearDeals);
}

}  // namespace Server
