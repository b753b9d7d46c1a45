/*
 * Turns time in the game into pay and keeps the ledger of it. PayStaff goes through the days that
 * are over and not yet paid, and PayDayOf writes one positive row to staff_pay for a member who
 * earned something; MarkPaid writes a negative row when the owner has paid. A balance is therefore
 * a sum over that table and is not stored anywhere. PayOn decides the amount, both for the ledger
 * and for the estimate of the current day. Days are numbered by Moscow's calendar and amounts are
 * in kopecks, except in the rates and the staff journal, which use roubles.
 */
#include "server/Staff/Pay.h"

#include <algorithm>
#include <chrono>

#include "Engine/Strings.h"
#include "Net/Wire/WireRoster.h"
#include "server/Players/Players.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

constexpr int64_t Hour = 3600, Rouble = 100;  // kopecks
constexpr int64_t PayDay = 25;                // of the month, for the one before
constexpr int64_t LongestPause = 60;          // days that the server may have been off
constexpr int64_t HistoryShown = 40;
constexpr auto PaidUntil = "staff_paid_day";
constexpr auto PayNote = "Выплата — 25-го числа за прошлый месяц.";

// One step of the pay scale: at least so many hours in a day bring this pay, in roubles. PayOn
// turns it into kopecks.
struct Rate {
    int32_t group;  // the lowest rank in it
    int64_t hours, pay;
};
// PayOn takes the first row that fits, so within a group more hours must stand before fewer. With
// {6, 1, 500} in front, a three-hour day would bring 500 instead of 2 500.
constexpr Rate rates[] = {{6, 3, 2'500}, {6, 2, 1'500}, {6, 1, 500}, {2, 2, 300}};  // the best first

// The calendar date in Moscow, not in UTC, since the day number is already Moscow's. TimeOf goes
// the other way, from a Moscow date to the moment of its midnight.
std::chrono::year_month_day DateOf(int64_t time) {
    return std::chrono::sys_days{std::chrono::days{MoscowDay(time)}};
}
int64_t TimeOf(std::chrono::sys_days day) {
    return day.time_since_epoch().count() * SecondsOfDay - MoscowAhead;
}

// The 25th itself still gives this month's pay day; from the 26th on it is next month's. Adding
// months to a year_month carries the year: 26 December 2025 gives 25 January 2026.
int64_t NextPayDay(int64_t time) {
    using namespace std::chrono;
    const auto today = DateOf(time);
    const auto month = today.year() / today.month() + months{unsigned(today.day()) > PayDay ? 1 : 0};
    return TimeOf(sys_days{month / day{PayDay}});
}
// Always the 25th of the following month, whatever the day: what is earned on 3 March or on 30
// March is due on 25 April.
int64_t PayDayOfMonth(int64_t time) {  // of what is earned in it
    using namespace std::chrono;
    const auto today = DateOf(time);
    return TimeOf(sys_days{(today.year() / today.month() + months{1}) / day{PayDay}});
}

std::string MonthName(int64_t time) {
    constexpr const char* names[] = {"январь", "февраль", "март",     "апрель",  "май",    "июнь",
                                     "июль",   "август",  "сентябрь", "октябрь", "ноябрь", "декабрь"};
    return names[unsigned(DateOf(time).month()) - 1];
}

// Ranks 2 to 5 share one scale and rank 6 has its own. The result must match Rate::group, or PayOn
// finds no rate.
int32_t GroupOf(int32_t rank) { return rank >= Owner ? 0 : rank == 6 ? 6 : rank >= 2 ? 2 : 0; }  // 0 = unpaid

// The last paid post that he had on a day, and how long he was in the game while he had one
struct Worked {
    int32_t rank = 0;
    int64_t seconds = 0;
};
// Rebuilds the day from the rank moves since it began, cutting it into stretches at each move and
// adding up those in a paid rank. Example: rank 3 until 3 600 seconds played, then rank 6, with 10
// 800 at the end of the day. The stretches are 3 600 and 7 200, so the result is rank 6 with 10
// 800 seconds, which pays the three-hour rate.
Worked WorkedOn(Call& call, int64_t player, int64_t day) {
    const int64_t begins = day * SecondsOfDay - MoscowAhead, ends = begins + SecondsOfDay;
    const auto present = MemberOf(call, player).rank;
    int32_t rank = -1;  // until the first of these moves
    int64_t since = 0;  // seconds that he had played by then
    Worked worked;
    // Closes the stretch that began at since. An unpaid stretch leaves worked.rank alone, so
    // someone dismissed during the day is still paid by the post he had.
    auto until = [&](int64_t played) {
        if (!GroupOf(rank)) return;
        worked.rank = rank;
        worked.seconds += std::max<int64_t>(0, played - since);
    };
    for (auto row = call.db.Find(
             "SELECT time, fromRank, toRank, played FROM staff_moves WHERE player = ? AND time >= ? "
             "ORDER BY id",
             player, begins);
         row; row.Next()) {
        // The rank before the first move is the one that he began the day with. This must come
        // before the break: a move made after the day still tells which rank he had during it.
        if (rank < 0) rank = static_cast<int32_t>(row.Number(1));
        if (row.Number(0) >= ends) break;  // the server was off for days
        until(row.Number(3));
        rank = static_cast<int32_t>(row.Number(2));
        since = row.Number(3);
    }
    // No moves since the day began, so the present rank held for all of it.
    if (rank < 0) rank = present;
    until(PlayedOn(call, player, day, day));
    return worked;
}

// Every member for that day, once
void PayDayOf(Call& call, int64_t day) {
    // Ranks at the time of the run are not enough: who was dismissed during that day or after it
    // is found through his moves. PayOn then decides whether he earned anything.
    const int64_t begins = day * SecondsOfDay - MoscowAhead;
    const auto players = call.db.Numbers(
        "SELECT id FROM accounts WHERE rank BETWEEN 2 AND 6 OR id IN (SELECT player FROM "
        "staff_moves WHERE time >= ?)",
        begins);
    for (int64_t player : players) {
        const int64_t seconds = PlayedOn(call, player, day, day), pay = PayOn(call, player, day);
        // The unique index staff_pay_once makes INSERT OR IGNORE skip a day already in the ledger,
        // so running the same day again adds no money. Tickets closed that day are those closed
        // since its beginning less those closed since its end.
        if (pay > 0)
            call.db.Run(
                "INSERT OR IGNORE INTO staff_pay(player, day, time, amount, seconds, tickets) "
                "VALUES(?, ?, ?, ?, ?, ?)",
                player, day, call.now, pay, seconds,
                ClosedSince(call, player, begins) - ClosedSince(call, player, begins + SecondsOfDay));
    }
}

void FillHistory(Call& call, NSalaryRes& reply) {
    for (auto row = call.db.Find("SELECT day, tickets, amount, seconds FROM staff_pay WHERE player = ? "
                                 "ORDER BY id DESC LIMIT ?",
                                 call.me, HistoryShown);
         row; row.Next())
        reply.hist.push_back(
            {row.Number(0), static_cast<int32_t>(row.Number(1)), row.Number(2), row.Number(3)});
}

// Who has left may still have something to get.
void FillStaff(Call& call, NSalaryRes& reply) {
    // Former members stay listed while the sum of their rows is above zero, and drop out once they
    // are paid in full.
    const auto players = call.db.Numbers(
        "SELECT id FROM accounts WHERE rank BETWEEN 1 AND 6 OR id IN (SELECT player FROM staff_pay "
        "GROUP BY player HAVING sum(amount) > 0) ORDER BY rank DESC, id");
    const int64_t today = MoscowDay(call.now);
    for (int64_t player : players) {
        const auto member = MemberOf(call, player);
        const auto balance = BalanceOf(call, player);
        const int64_t seconds = PlayedOn(call, player, today, today);
        reply.staff.push_back(
            {.id = player,
             .nick = Card(call, player).nick,
             .role = member.rank ? member.Title() : "не в составе",
             .rank = member.rank,
             .todayTickets = static_cast<int32_t>(ClosedSince(call, player, MidnightInMoscow(call.now))),
             .monthTickets = static_cast<int32_t>(
                 ClosedSince(call, player, MonthBegins(call.now) * SecondsOfDay - MoscowAhead)),
             .balanceK = balance.all,
             .estimateK = PayOn(call, player, today),
             .paidK = balance.paid,
             .paidAt = balance.paidAt,
             .payableK = balance.payable,
             .monthK = balance.ofMonth,
             .playTodaySec = seconds,
             .online = call.server.Online(player)});
    }
}

// The member's own salary page. Time and estimate come from play_days, so a part of the running
// session not yet counted there is missing from both. The list of all staff is added for the owner
// alone.
void Show(Call& call, const Member& staff, NSalaryRes& reply) {
    const int64_t today = MoscowDay(call.now);
    const auto balance = BalanceOf(call, staff.id);
    reply.now = call.now;
    reply.balanceK = balance.all;
    reply.monthK = balance.ofMonth;
    reply.payableK = balance.payable;
    reply.paidK = balance.paid;
    reply.paidAt = balance.paidAt;
    reply.payAt = NextPayDay(call.now);
    reply.monthPayAt = PayDayOfMonth(call.now);
    reply.playTodaySec = PlayedOn(call, staff.id, today, today);
    reply.estimateK = PayOn(call, staff.id, today);
    reply.todayTickets = static_cast<int32_t>(ClosedSince(call, staff.id, MidnightInMoscow(call.now)));
    reply.monthTickets =
        static_cast<int32_t>(ClosedSince(call, staff.id, MonthBegins(call.now) * SecondsOfDay - MoscowAhead));
    reply.rank = staff.rank;
    reply.role = staff.Title();
    reply.rule = PayRule(staff);
    reply.payNote = PayNote;
    reply.monthName = MonthName(call.now);
    FillHistory(call, reply);
    if (staff.rank == Owner) FillStaff(call, reply);
}

// Takes what the owner saw when he paid: midnight may have added something since.
void MarkPaid(Call& call, const Member& staff, const NSalaryResetReq& request, NRes&) {
    const auto balance = BalanceOf(call, request.player);
    // Pays no more than the balance allows: all of it, or just what was earned before this month.
    // If the owner saw 50 000 kopecks and the balance has grown to 80 000, 50 000 is taken and 30
    // 000 stays.
    const int64_t amount = std::min(request.amountK, request.all ? balance.all : balance.payable);
    if (amount < 1) throw Refuse("Выплачивать нечего");
    // A payment is a negative row. The unique index covers positive amounts, so several payments
    // on one day are possible. The journal gets whole roubles, while the ledger keeps the kopecks.
    call.db.Run("INSERT INTO staff_pay(player, day, time, amount) VALUES(?, ?, ?, ?)", request.player,
                MoscowDay(call.now), call.now, -amount);
    staff.Log(call, {"salary", request.player, "Выплачена зарплата", amount / Rouble});
}

}  // namespace

// Takes the best step that the day's paid time reaches. Rank 6 with 9 000 seconds misses three
// hours (10 800) but has two (7 200): 1 500 roubles, or 150 000 kopecks. Below the lowest step the
// day brings 0.
int64_t PayOn(Call& call, int64_t player, int64_t day) {
    const auto worked = WorkedOn(call, player, day);
    for (auto& rate : rates)
        if (rate.group == GroupOf(worked.rank) && worked.seconds >= rate.hours * Hour)
            return rate.pay * Rouble;
    return 0;
}

// The words repeat the numbers in rates by hand, so a change there has to be made here too.
std::string PayRule(const Member& member) {
    if (member.rank >= Owner) return "";
    if (member.rank == 6)
        return "500 ₽ за день с часом в игре, 1 500 ₽ с 2 часами, 2 500 ₽ с 3 часами и больше";
    return member.rank >= 2 ? "300 ₽ за день с 2 часами в игре и больше" : "0 ₽ — модераторам не платят";
}

// On the 15th this is today's day number less 14, on the 1st today itself.
int64_t MonthBegins(int64_t time) {
    const auto today = DateOf(time);
    return MoscowDay(time) - (unsigned(today.day()) - 1);
}

// Payments are taken to cover the oldest earnings first. With 500 000 kopecks from before, 150 000
// of this month and 600 000 paid, 50 000 is left; ofMonth is capped to that and payable is 0.
// Without the cap payable would go below zero. A paidAt of 0 means that nothing was paid yet.
Balance BalanceOf(Call& call, int64_t player) {
    const auto row = call.db.Find(
        "SELECT ifnull(sum(amount), 0), ifnull(sum(iif(amount > 0 AND day >= ?, amount, 0)), 0), "
        "ifnull(sum(iif(amount < 0, -amount, 0)), 0), ifnull(max(iif(amount < 0, time, 0)), 0) "
        "FROM staff_pay WHERE player = ?",
        MonthBegins(call.now), player);
    Balance balance{.all = row.Number(0), .paid = row.Number(2), .paidAt = row.Number(3)};
    balance.ofMonth = std::min(balance.all, row.Number(1));
    balance.payable = balance.all - balance.ofMonth;
    return balance;
}

int64_t PlayedOn(Call& call, int64_t player, int64_t firstDay, int64_t lastDay) {
    return call.db
        .Find("SELECT ifnull(sum(seconds), 0) FROM play_days WHERE player = ? AND day BETWEEN ? AND ?",
              player, firstDay, lastDay)
        .Number(0);
}

// Adds the part of the running session that play_days does not have yet. It starts at the last
// count or at midnight, whichever is later, so that yesterday's minutes stay out of today.
int64_t PlayedToday(Call& call, int64_t player) {
    const int64_t today = MoscowDay(call.now);
    return PlayedOn(call, player, today, today) +
           call.db
               .Find("SELECT ? - max(counted, ?) FROM here WHERE player = ? AND online = 1", call.now,
                     MidnightInMoscow(call.now), player)
               .Number(0);
}

// Has no upper end; for a span, take the difference of two calls, as PayDayOf does.
int64_t ClosedSince(Call& call, int64_t player, int64_t time) {
    return call.db
        .Find("SELECT count(*) FROM tickets WHERE doneBy = ? AND doneBy > 0 AND doneAt >= ?", player, time)
        .Number(0);
}

void AddPayTable(Database& db) {
    db.Script(R"(
        -- kopecks that members of the staff have earned on a day, and with a minus what was paid out
        CREATE TABLE IF NOT EXISTS staff_pay(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL, day INTEGER NOT NULL,
            time INTEGER NOT NULL, amount INTEGER NOT NULL, seconds INTEGER NOT NULL DEFAULT 0,
            tickets INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS staff_pay_player ON staff_pay(player);
        CREATE UNIQUE INDEX IF NOT EXISTS staff_pay_once ON staff_pay(player, day) WHERE amount > 0;
    )");
}

// Catches up on days missed: with day 100 paid and yesterday being 103, it pays 101 to 103. After
// a very long pause it starts no earlier than 60 days before yesterday. On the first run the
// setting is empty, so nothing is paid backwards and yesterday becomes the mark. The mark is
// written after the loop; a run broken off is repeated, and the ledger ignores the days it already
// has.
void PayStaff(Call& call) {
    const int64_t yesterday = MoscowDay(call.now) - 1;
    const int64_t paid = Engine::Strings::ToInt(call.server.Setting(PaidUntil)).value_or(yesterday);
    for (int64_t day = std::max(paid + 1, yesterday - LongestPause); day <= yesterday; day++)
        PayDayOf(call, day);
    if (paid != yesterday || call.server.Setting(PaidUntil).empty())
        call.server.SetSetting(PaidUntil, std::to_string(yesterday));
}

void AddPayRoutes(Desk& desk) {
    desk.Get<NSalaryRes>("/api/qel/salary", 1, Show);
    desk.Post<NSalaryResetReq, NRes>("/api/qel/owner/salary/reset", Owner, MarkPaid);
}

}  // namespace Server::Staff
