// The economy: how much money all players have, measured each hour, and marks on money that came in strange ways.
#include <algorithm>
#include <numeric>

#include "Net/Wire/WireOversight.h"
#include "server/Notes/Notes.h"
#include "server/Staff/Nicks.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

constexpr int64_t Hour = 3600, Week = 7 * SecondsOfDay, Kept = 90 * SecondsOfDay;
// The sum top10 covers the first Richest accounts, while the list of names is longer and stops at
// MostListed.
constexpr size_t Richest = 10, MostListed = 20;
constexpr int64_t HoursShown = 48, DaysShown = 60, FlagsShown = 300;
// Holds a whole NEcoStatsRes as JSON. Show and MeasureMoney both write it, and Show reads it.
constexpr auto Latest = "economy";   // the setting with the last look at all accounts
constexpr int64_t LooksRecent = 30;  // seconds; each look reads them all

struct Account {
    int64_t id = 0, money = 0, safe = 0, worth = 0;
    // Seen within the last week
    bool active = false;
};

// The order, most money first, is part of the result: Measure takes the richest, the median and
// the list of names by position. Bots are left out, so they count in no total or average.
std::vector<Account> Accounts(Call& call) {
    std::vector<Account> all;
    for (auto row = call.db.Find("SELECT id, money, safe, netWorth, seen > ? FROM accounts WHERE bot = 0",
                                 call.now - Week);
         row; row.Next())
        all.push_back({row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4) != 0});
    std::ranges::sort(all, std::greater(), &Account::money);
    return all;
}

// Without accounts the average is 0, which also avoids a division by zero.
int64_t Average(int64_t sum, size_t count) { return count ? sum / static_cast<int64_t>(count) : 0; }

NEcoStatsRes Measure(Call& call) {
    const auto all = Accounts(call);
    NEcoStatsRes now;
    now.cur.t = call.now;
    now.cur.players = static_cast<int32_t>(all.size());
    int64_t ofActive = 0;
    for (size_t i = 0; i < all.size(); i++) {
        now.cur.money = Sum(now.cur.money, all[i].money);
        now.cur.safe = Sum(now.cur.safe, all[i].safe);
        now.cur.worth = Sum(now.cur.worth, all[i].worth);
        // These are the richest only because Accounts has sorted by money. What lies in the safe
        // does not affect the order.
        if (i < Richest) now.cur.top10 = Sum(now.cur.top10, all[i].money);
        // Accounts not seen for a week stay in the totals above but out of the active count and
        // its average.
        if (!all[i].active) continue;
        now.cur.active++;
        ofActive = Sum(ofActive, all[i].money);
    }
    now.avg = Average(now.cur.money, all.size());
    now.avgActive = Average(ofActive, static_cast<size_t>(now.cur.active));
    // With an even number this is the lower of the two in the middle: of 900, 500, 300 and 100 it
    // takes index 2, which is 300.
    if (!all.empty()) now.median = all[all.size() / 2].money;
    Nicks nicks(call);
    for (size_t i = 0; i < std::min(all.size(), MostListed); i++)
        now.top.push_back({all[i].id, all[i].money, all[i].worth, nicks.Of(all[i].id)});
    return now;
}

// Goes by position: both queries that end here must select time, money, safe, worth, top10,
// players and active in this order, which is also that of the fields in NEcoPoint.
NEcoPoint Read(const Row& row) {
    auto small = [&](int column) { return static_cast<int32_t>(row.Number(column)); };
    return {row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4), small(5), small(6)};
}

// The newest ones that fit, the oldest of them first
std::vector<NEcoPoint> Points(Call& call, const char* which, int64_t most) {
    // The condition is put into the SQL as it stands, so it must be a fixed text from the code, as
    // in Show, and never something from a request.
    std::vector<NEcoPoint> points;
    for (auto row = call.db.Find(std::string("SELECT time, money, safe, worth, top10, players, active FROM "
                                             "economy WHERE ") +
                                     which + " ORDER BY time DESC LIMIT ?",
                                 most);
         row; row.Next())
        points.push_back(Read(row));
    // The query has to run from the newest backwards for LIMIT to keep the right ones, so the
    // order is turned round afterwards.
    std::ranges::reverse(points);
    return points;
}

// The last one before that time, unless the server was off for long then
NEcoPoint Before(Call& call, int64_t time) {
    // For 12:00 it takes the newest measurement between 06:00 and 12:30. The extra half hour lets
    // one slightly after the wanted time count, as they are about an hour apart.
    constexpr int64_t longest = 6 * Hour;
    return Read(
        call.db.Find("SELECT time, money, safe, worth, top10, players, active FROM economy WHERE time "
                     "BETWEEN ? AND ? ORDER BY time DESC LIMIT 1",
                     time - longest, time + Hour / 2));
}

void Show(Call& call, const Member&, NEcoStatsRes& reply) {
    const auto known = Engine::Json::Read<NEcoStatsRes>(call.server.Setting(Latest));
    // A look that MeasureMoney has stored serves as well as one from here. One with no players is
    // never reused, so an empty result is measured again on the next request.
    const bool recent = known && known->cur.players > 0 && call.now - known->cur.t < LooksRecent;
    reply = recent ? *known : Measure(call);
    // Stored before the fields below are filled: the comparisons and the points are read anew for
    // each request, even when the look itself is reused.
    if (!recent) call.server.SetSetting(Latest, Engine::Json::Write(reply));
    reply.ok = true;
    reply.now = call.now;
    // Counted back from the time of the look and not from now, so that both ends of the difference
    // fit together.
    const auto day = Before(call, reply.cur.t - SecondsOfDay), week = Before(call, reply.cur.t - Week);
    reply.money24 = day.money;
    reply.worth24 = day.worth;
    reply.money7 = week.money;
    reply.worth7 = week.worth;
    // "1" is true for every row, so this takes the last 48 measurements; the next line takes only
    // those marked as the last of their day.
    reply.hours = Points(call, "1", HoursShown);
    reply.days = Points(call, "lastOfDay", DaysShown);
}

// Marks ---------------------------------------------------------------------------------------------------

void ShowFlags(Call& call, const Member&, NEcoRes& reply) {
    Nicks nicks(call);
    // With "all" set, the first half of the condition is true for every row; otherwise only open
    // marks are listed.
    for (auto row = call.db.Find("SELECT id, player, time, amount, what, kind, resolvedBy, resolved FROM "
                                 "eco_flags WHERE ? OR resolved = 0 ORDER BY id DESC LIMIT ?",
                                 call.QueryNumber("all") != 0, FlagsShown);
         row; row.Next())
        reply.flags.push_back({.id = row.Number(0),
                               .player = row.Number(1),
                               .time = row.Number(2),
                               .amount = row.Number(3),
                               .nick = nicks.Of(row.Number(1)),
                               .what = row.Text(4),
                               .kind = row.Text(5),
                               .resolvedBy = row.Number(6) ? nicks.Of(row.Number(6)) : "",
                               .resolved = row.Number(7) != 0});
}

// Only the first decision counts, whoever else has the mark on his screen.
void Settle(Call& call, const Member& staff, const NRes&, NRes&) {
    const auto flag = call.db.Find("SELECT player, amount, kind FROM eco_flags WHERE id = ?", call.arg);
    if (!flag) throw Refuse("Отметка не найдена");
    const int64_t player = flag.Number(0), amount = flag.Number(1);
    // Paying is possible only for a mark of the kind "hold". For other kinds the parameter "pay"
    // is ignored and the mark is merely closed.
    const bool held = flag.Text(2) == "hold", pay = held && call.QueryNumber("pay") == 1;
    // Asked before the UPDATE, so that a refusal leaves the mark open for somebody else.
    if (pay) staff.NeedOther(player);
    // The condition resolved = 0 decides between two people who settle at once: the second changes
    // no row and is refused before Deliver. The payment must stay below this, or the income could
    // be paid twice.
    if (!call.db.Run("UPDATE eco_flags SET resolved = 1, resolvedBy = ? WHERE id = ? AND resolved = 0",
                     staff.id, call.arg))
        throw Refuse("Отметка уже закрыта");
    if (pay) Deliver(call, player, "money", "Удержанный доход выплачен", amount);
    if (held && !pay)
        NoteFor(call, player, AppId::Bank, "Удержанный доход", "Администрация решила его не выплачивать");
    staff.Log(call, {pay ? "refund" : "eco", player,
                     pay    ? "Выплачен удержанный доход"
                     : held ? "Удержанный доход не выплачен"
                            : "Отметка экономики проверена",
                     held ? amount : 0});
}

}  // namespace

// Only writes the mark down and moves no money. The kind 'hold' is what later lets Settle pay the
// amount out.
void NoteHeldIncome(Call& call, int64_t player, int64_t amount, const std::string& why) {
    call.db.Run("INSERT INTO eco_flags(player, time, amount, kind, what) VALUES(?, ?, ?, 'hold', ?)", player,
                call.now, amount, why.empty() ? std::string("Доход на проверке") : why);
}

void AddEconomyTables(Database& db) {
    // A new row starts with lastOfDay = 1, since at that moment it is the last of its day;
    // MeasureMoney takes the mark from the earlier ones.
    db.Script(R"(
        -- all players together; one of each hour, the last one of a day (of Moscow) is marked
        CREATE TABLE IF NOT EXISTS economy(
            time INTEGER PRIMARY KEY, money INTEGER NOT NULL, safe INTEGER NOT NULL, worth INTEGER NOT NULL,
            top10 INTEGER NOT NULL, players INTEGER NOT NULL, active INTEGER NOT NULL,
            lastOfDay INTEGER NOT NULL DEFAULT 1);
        CREATE TABLE IF NOT EXISTS eco_flags(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL, time INTEGER NOT NULL,
            amount INTEGER NOT NULL, kind TEXT NOT NULL, what TEXT NOT NULL,
            resolved INTEGER NOT NULL DEFAULT 0, resolvedBy INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS eco_flags_player ON eco_flags(player);
    )");
}

void MeasureMoney(Call& call) {
    const int64_t last = call.db.Find("SELECT max(time) FROM economy").Number(0);
    // Compares hours of the clock, not sixty minutes: after a measurement at 10:05 a call at 10:59
    // does nothing, and one at 11:00 measures again. It may therefore be called as often as one
    // likes.
    if (last / Hour == call.now / Hour) return;
    const auto now = Measure(call);
    const auto& p = now.cur;
    // Must come before the INSERT, or the new row would lose its mark too. Yesterday's last row
    // lies before midnight and keeps its own.
    call.db.Run("UPDATE economy SET lastOfDay = 0 WHERE time >= ?", MidnightInMoscow(call.now));
    call.db.Run(
        "INSERT OR REPLACE INTO economy(time, money, safe, worth, top10, players, active) "
        "VALUES(?, ?, ?, ?, ?, ?, ?)",
        p.t, p.money, p.safe, p.worth, p.top10, p.players, p.active);
    call.db.Run("DELETE FROM economy WHERE time < ?", call.now - Kept);
    // Saves Show from reading all accounts again if somebody looks within the next LooksRecent
    // seconds.
    call.server.SetSetting(Latest, Engine::Json::Write(now));
}

void AddEconomy(Desk& desk) {
    desk.Get<NEcoStatsRes>("/api/qel/admin/economy", "logs", Show);
    desk.Get<NEcoRes>("/api/qel/admin/eco", "logs", ShowFlags);
    desk.Post<NRes, NRes>("/api/qel/admin/eco/{}", "logs", Settle);
}

}  // namespace Server::Staff
