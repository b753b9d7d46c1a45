// The roster: who belongs to the staff, how long each was in the game, and what each has done.
#include <algorithm>
#include <tuple>

#include "Net/Wire/WireRoster.h"
#include "Net/Wire/WireTickets.h"
#include "server/Players/Players.h"
#include "server/Staff/Pay.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

constexpr int32_t Chief = 6;             // rank
constexpr int64_t Week = 7, Month = 30;  // days
constexpr int64_t NicksShown = 8, MovesShown = 15, FeedShown = 30, DaysShown = 14, TicketsShown = 10;
using Tickets::Complaint, Tickets::InWork;

// The text holds the table and the condition and becomes part of the SQL as it stands. Callers
// build it from fixed words and hand over what varies as values, in the order of the question
// marks.
template <class... Values>
int32_t Count(Call& call, const std::string& what, const Values&... values) {
    return static_cast<int32_t>(call.db.Find("SELECT count(*) FROM " + what, values...).Number(0));
}

// Since that many days ago, the present one counts as the first
int64_t DaysAgo(const Call& call, int64_t days) {
    // With 1 this is the midnight that began today, with 7 the one six days earlier. A week thus
    // has six full days and the part of today that is over.
    return MidnightInMoscow(call.now) - (days - 1) * SecondsOfDay;
}

// One member ----------------------------------------------------------------------------------------------

void FillTime(Call& call, NStRow& row) {
    // These are numbers of days in Moscow, not seconds as from DaysAgo; the two must not be mixed
    // in one condition.
    const int64_t today = MoscowDay(call.now);
    row.playToday = PlayedOn(call, row.id, today, today);
    row.playYday = PlayedOn(call, row.id, today - 1, today - 1);
    // Both ends belong to the span, hence the + 1: when today is day 100, a week goes from 94 to
    // 100. The count of days below says "day > 93" and so covers the same seven.
    row.play7 = PlayedOn(call, row.id, today - Week + 1, today);
    row.play30 = PlayedOn(call, row.id, today - Month + 1, today);
    row.days7 = Count(call, "play_days WHERE player = ? AND day > ? AND seconds > 0", row.id, today - Week);
}

void FillPay(Call& call, NStRow& row) {
    const auto balance = BalanceOf(call, row.id);
    row.balanceK = balance.all;
    row.monthK = balance.ofMonth;
    row.payableK = balance.payable;
    row.paidK = balance.paid;
    row.paidAt = balance.paidAt;
    // Today's pay is not booked yet, so it is worked out from the day as it stands and can still
    // change until midnight.
    row.estimateK = PayOn(call, row.id, MoscowDay(call.now));
    // Of the seven that are over: today is paid at midnight.
    row.payDays7 = Count(call, "staff_pay WHERE player = ? AND amount > 0 AND day >= ?", row.id,
                         MoscowDay(call.now) - Week);
}

void FillTickets(Call& call, NStRow& row) {
    row.tickToday = static_cast<int32_t>(ClosedSince(call, row.id, DaysAgo(call, 1)));
    row.tick7 = static_cast<int32_t>(ClosedSince(call, row.id, DaysAgo(call, Week)));
    // MonthBegins gives a day, while ClosedSince wants a moment: the day is turned into seconds,
    // then moved back by what Moscow is ahead, to land on midnight there.
    row.tickMonth =
        static_cast<int32_t>(ClosedSince(call, row.id, MonthBegins(call.now) * SecondsOfDay - MoscowAhead));
    row.tickAll = static_cast<int32_t>(ClosedSince(call, row.id, 0));
    row.inWork = Count(call, "tickets WHERE status = ? AND assignee = ?", InWork, row.id);
    // One condition serves both counts of complaints: a start of 0 takes in all that he ever
    // settled, the other start only the last thirty days.
    const std::string settled = "tickets WHERE doneBy = ? AND doneBy > 0 AND doneAt >= ? AND category = ?";
    row.compDone = Count(call, settled, row.id, 0, Complaint);
    row.compDone30 = Count(call, settled, row.id, DaysAgo(call, Month), Complaint);
    row.compOn = Count(call, "tickets WHERE target = ? AND target > 0", row.id);
    // Tickets that wait have status 0 and those in work InWork, so "up to InWork" means not
    // settled yet.
    row.compOnOpen = Count(call, "tickets WHERE target = ? AND target > 0 AND status <= ?", row.id, InWork);
    // The wait runs from the opening of a ticket to its reply, in seconds. Without any reply avg
    // gives NULL, which ifnull turns into 0; the count beside it tells that case from an instant
    // answer.
    const auto first = call.db.Find(
        "SELECT count(*), ifnull(avg(repliedAt - created), 0) FROM tickets WHERE repliedBy = ? AND repliedBy "
        "> 0 AND repliedAt >= ?",
        row.id, DaysAgo(call, Month));
    row.replies = static_cast<int32_t>(first.Number(0));
    row.replySec = first.Number(1);
}

void FillDeeds(Call& call, NStRow& row) {
    const std::string deeds = "staff_journal WHERE staff = ? AND time >= ?";
    // This one slides with the clock, while the others start at a midnight: at 10:00 it reaches
    // back to 10:00 yesterday. It may therefore hold deeds of yesterday evening that a count for
    // today would not.
    row.acts24 = Count(call, deeds, row.id, call.now - SecondsOfDay);
    row.acts7 = Count(call, deeds, row.id, DaysAgo(call, Week));
    row.acts30 = Count(call, deeds, row.id, DaysAgo(call, Month));
    row.punish7 = Count(call, deeds + " AND kind = ?", row.id, DaysAgo(call, Week), KindOf("ban"));
}

// Works for players outside the staff too, as ShowMember may ask for one who has left: their rank
// is 0, the title says so and the date of the post is left at 0. Their old tickets, pay and deeds
// are still counted.
NStRow RowOf(Call& call, int64_t player) {
    const auto card = CardOrGone(call, player);
    const auto member = MemberOf(call, player);
    const auto post = call.db.Find("SELECT staffSince, postSince FROM accounts WHERE id = ?", player);
    NStRow row{.id = player,
               .lastSeen = card.lastSeen,
               .since = post.Number(0),
               .roleAt = member.rank ? post.Number(1) : 0,
               .nick = card.nick,
               .title = member.rank ? member.Title() : "не в составе",
               .zga = member.deputy,
               .online = card.online,
               .rank = member.rank,
               .avatar = card.avatar,
               .photo = card.photo};
    FillTime(call, row);
    FillPay(call, row);
    FillTickets(call, row);
    FillDeeds(call, row);
    return row;
}

// Moves and deeds -----------------------------------------------------------------------------------------

// The deputy stands below the chief administrator whose rank he has.
int64_t Height(const Member& member) { return member.rank * 2 + (member.rank == Chief && !member.deputy); }

// Reads the columns by position, in the order in which Moves selects them; a change there has to
// be made here too. A move by nobody has 0 in the third column and gets an empty nick.
NStMove MoveOf(Call& call, const Row& row) {
    // These two stand for posts, not for people: the id stays 0, and only rank and deputy matter
    // for the titles and for Height.
    const Member from{0, static_cast<int32_t>(row.Number(3)), row.Number(4) != 0},
        to{0, static_cast<int32_t>(row.Number(5)), row.Number(6) != 0};
    NStMove move{.time = row.Number(0),
                 .target = row.Number(1),
                 .by = row.Number(2),
                 .nick = CardOrGone(call, row.Number(1)).nick,
                 .byNick = row.Number(2) ? CardOrGone(call, row.Number(2)).nick : "",
                 .from = from.rank ? from.Title() : "",
                 .to = to.rank ? to.Title() : "не в составе"};
    // Leaving and joining are tested before heights are compared, since rank 0 is no post. By
    // Height a chief is 13, his deputy 12 and rank 5 is 10, so deputy to chief counts as a rise
    // though both have rank 6.
    std::tie(move.dir, move.kind) = !to.rank                    ? std::pair(-2, "Снятие с должности")
                                    : !from.rank                ? std::pair(0, "Назначение")
                                    : Height(to) > Height(from) ? std::pair(1, "Повышение")
                                                                : std::pair(-1, "Понижение");
    return move;
}

// The limit is the last question mark, so the values of the condition go before it. A condition of
// "1" holds for every row and gives the moves of the whole staff.
template <class... Values>
std::vector<NStMove> Moves(Call& call, const std::string& condition, const Values&... values) {
    std::vector<NStMove> moves;
    for (auto row = call.db.Find("SELECT time, player, by, fromRank, fromDeputy, toRank, toDeputy FROM "
                                 "staff_moves WHERE " +
                                     condition + " ORDER BY id DESC LIMIT ?",
                                 values..., MovesShown);
         row; row.Next())
        moves.push_back(MoveOf(call, row));
    return moves;
}

// Unlike Moves, this adds neither order nor limit: the caller writes both into the text, which
// lets ShowMember turn pages with OFFSET.
template <class... Values>
std::vector<NStLog> Deeds(Call& call, const std::string& which, const Values&... values) {
    std::vector<NStLog> deeds;
    for (auto row = call.db.Find("SELECT time, staff, whom, text, kind FROM staff_journal WHERE " + which,
                                 values...);
         row; row.Next())
        deeds.push_back({row.Number(0), row.Number(1), row.Number(2), CardOrGone(call, row.Number(1)).nick,
                         row.Text(3), row.Text(4)});
    return deeds;
}

// All of them ---------------------------------------------------------------------------------------------

void AddPosts(NStStatsRes& reply) {
    // Their order here is the order in the reply. Rank 6 appears twice, as the chief and the
    // deputy are separate posts; a post that nobody holds is still listed, with a count of 0.
    const std::pair<int32_t, bool> posts[] = {{6, false}, {6, true},  {5, false}, {4, false},
                                              {3, false}, {2, false}, {1, false}};
    for (auto [rank, deputy] : posts) {
        NStRole post{.rank = rank, .zga = deputy, .title = Member{0, rank, deputy}.Title()};
        for (auto& row : reply.rows) {
            if (row.rank != rank || row.zga != deputy) continue;
            // The count goes on after the list of nicks is full: eleven members give a count of 11
            // and eight nicks, the first ones in the order of the rows.
            if (post.count++ < NicksShown) post.nicks.push_back(row.nick);
            post.online += row.online;
        }
        reply.roles.push_back(std::move(post));
    }
}

// Adds up what RowOf put into the rows, so the rows must be complete before this is called.
// Nothing is read from the database again.
void AddSums(NStStatsRes& reply) {
    for (auto& row : reply.rows) {
        reply.balanceK += row.balanceK;
        reply.monthK += row.monthK;
        reply.payableK += row.payableK;
        reply.todayK += row.estimateK;
        reply.paidK += row.paidK;
        reply.online += row.online;
    }
    reply.total = static_cast<int32_t>(reply.rows.size());
}

void Stats(Call& call, const Member&, NStStatsRes& reply) {
    reply.now = call.now;
    // The owner, rank 7, is left out of the rows and thereby out of the posts and sums. The order
    // by rank and id also decides whose nicks AddPosts shows.
    const auto players =
        call.db.Numbers("SELECT id FROM accounts WHERE rank BETWEEN 1 AND 6 ORDER BY rank DESC, id");
    for (int64_t player : players) reply.rows.push_back(RowOf(call, player));
    AddPosts(reply);
    AddSums(reply);
    reply.waiting = Count(call, "tickets WHERE status = 0");
    reply.inWork = Count(call, "tickets WHERE status = ?", InWork);
    reply.compOpen = Count(call, "tickets WHERE status <= ? AND category = ?", InWork, Complaint);
    reply.comp7 = Count(call, "tickets WHERE category = ? AND created >= ?", Complaint, DaysAgo(call, Week));
    const std::string done = "tickets WHERE doneBy > 0 AND doneAt >= ?";
    reply.solvedToday = Count(call, done, DaysAgo(call, 1));
    reply.solved7 = Count(call, done, DaysAgo(call, Week));
    // The mean is taken over all replies, not over the means of the members: one reply after 100
    // seconds and three after 20 give 40, where the mean of two members' means would be 60.
    reply.avgReplySec = call.db
                            .Find(
                                "SELECT ifnull(avg(repliedAt - created), 0) FROM tickets WHERE repliedBy > "
                                "0 AND repliedAt >= ?",
                                DaysAgo(call, Month))
                            .Number(0);
    // Entries without a member behind them have no positive id in staff and are kept out of these
    // sums, as they are out of the feed.
    const std::string deeds = "staff_journal WHERE staff > 0 AND time >= ?";
    reply.acts24 = Count(call, deeds, call.now - SecondsOfDay);
    reply.acts7 = Count(call, deeds, DaysAgo(call, Week));
    reply.moves = Moves(call, "1");
    reply.feed = Deeds(call, "staff > 0 ORDER BY id DESC LIMIT ?", FeedShown);
}

// One of them, closely ------------------------------------------------------------------------------------

void AddDays(Call& call, const Member& member, NStMemberRes& reply) {
    const int64_t today = MoscowDay(call.now);
    for (int64_t day = today; day > today - DaysShown; day--) {
        // A day's tickets are a difference: nine closed since this midnight and six since the next
        // one leave three for the day. For today the next midnight is still to come, so nothing is
        // taken off.
        const int64_t begins = day * SecondsOfDay - MoscowAhead;
        NStDay shown{.day = day,
                     .playSec = PlayedOn(call, member.id, day, day),
                     .tickets = static_cast<int32_t>(ClosedSince(call, member.id, begins) -
                                                     ClosedSince(call, member.id, begins + SecondsOfDay)),
                     .today = day == today};
        // Days that are over show what was booked, or 0 where no row was written; only today needs
        // the estimate.
        shown.amountK =
            shown.today
                ? PayOn(call, member.id, day)
                : call.db
                      .Find("SELECT amount FROM staff_pay WHERE player = ? AND day = ? AND amount > 0",
                            member.id, day)
                      .Number(0);
        reply.days.push_back(shown);
    }
}

// The condition must name the player as ?1, because the limit is bound as ?2. Tickets touched last
// come first.
std::vector<NStTicket> TicketsOf(Call& call, const std::string& whose, int64_t player) {
    std::vector<NStTicket> tickets;
    for (auto row = call.db.Find("SELECT id, updated, title, player, category, status FROM tickets WHERE " +
                                     whose + " ORDER BY updated DESC LIMIT ?2",
                                 player, TicketsShown);
         row; row.Next())
        tickets.push_back({row.Number(0), row.Number(1), row.Text(2), CardOrGone(call, row.Number(3)).nick,
                           static_cast<int32_t>(row.Number(4)), static_cast<int32_t>(row.Number(5))});
    return tickets;
}

void ShowMember(Call& call, const Member&, NStMemberRes& reply) {
    // A negative skip is raised to 0, so the offset and the sum for "more" start from the first
    // entry at the earliest.
    const int64_t player = call.QueryNumber("id"), skip = std::max<int64_t>(0, call.QueryNumber("skip"));
    NeedPlayer(call, player);
    const auto member = MemberOf(call, player);
    reply.row = RowOf(call, player);
    reply.staffNow = member.rank > 0;
    reply.rule = member.rank ? PayRule(member) : "";
    AddDays(call, member, reply);
    // A comparison is 1 or 0 in SQL, so its sum counts the rows of the last week among those of
    // the month: five deeds of a kind, two of them recent, give 2 and 5. The values follow the
    // order of the marks: week, player, month. The 3 in ORDER BY is the third column, the count
    // for the month.
    for (auto row =
             call.db.Find("SELECT kind, sum(time >= ?), count(*) FROM staff_journal WHERE staff = ? AND "
                          "time >= ? GROUP BY kind ORDER BY 3 DESC",
                          DaysAgo(call, Week), player, DaysAgo(call, Month));
         row; row.Next())
        reply.kinds.push_back(
            {row.Text(0), static_cast<int32_t>(row.Number(1)), static_cast<int32_t>(row.Number(2))});
    reply.moves = Moves(call, "player = ?", player);
    reply.tickets = TicketsOf(call, "doneBy = ?1 AND doneBy > 0", player);
    reply.complaints = TicketsOf(call, "target = ?1 AND target > 0", player);
    reply.logTotal = Count(call, "staff_journal WHERE staff = ?", player);
    reply.log = Deeds(call, "staff = ? ORDER BY id DESC LIMIT ? OFFSET ?", player, StaffLogPage, skip);
    // True while entries are left after this page. The total is counted without a limit for that
    // reason; skip moves only the log, and the rest of the reply is the same on each page.
    reply.more = skip + StaffLogPage < reply.logTotal;
}

}  // namespace

void AddRosterRoutes(Desk& desk) {
    desk.Get<NStStatsRes>("/api/qel/staff/stats", Chief, Stats);
    desk.Get<NStMemberRes>("/api/qel/staff/member", Chief, ShowMember);
}

}  // namespace Server::Staff
