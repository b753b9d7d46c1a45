// Figures of the whole project. Days are summed up once; only the last two are counted when the owner looks.
#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WireCabinet.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

// Gathers the figures of the project into one reply: online by the hour, thirty days of Moscow,
// how many newcomers return, and the present state of players and world. Stats runs the steps in a
// fixed order, because FillToday reads the first entry that FillDays made and FillNewcomers writes
// into those entries by their age. SumUpDays stores finished days in stats_days, one per call;
// FillDays reads them there and counts only today and yesterday from play_days. Days are numbered
// by Moscow's midnight, while hours are counted from the epoch.
constexpr int64_t Hour = 3600, DaysShown = 30, HoursShown = 48;

int32_t Count(Call& call, std::string_view sql) { return static_cast<int32_t>(call.db.Find(sql).Number(0)); }
// Adding half of the whole rounds to the nearest: 2 of 3 is (200 + 1) / 3 = 67. With nothing to
// divide by the result is -1, which keeps "no data" apart from a true 0 percent.
int32_t Percent(int64_t part, int64_t whole) {
    return whole ? static_cast<int32_t>((part * 100 + whole / 2) / whole) : -1;
}

// Online --------------------------------------------------------------------------------------------------

int64_t LengthOf(const Call& call, int64_t begins, int64_t length) {  // as much of it as has passed
    // Fifteen minutes into an hour this is 900, so the average covers only the time that has
    // passed. The lower bound of 1 keeps AverageX10 from dividing by zero at the very start.
    return std::clamp<int64_t>(call.now - begins, 1, length);
}
// Tenths of a player: 5400 seconds played within an hour of 3600 give 15, that is 1.5 players on
// average.
int32_t AverageX10(int64_t seconds, int64_t length) { return static_cast<int32_t>(seconds * 10 / length); }
int32_t MinuteOfDay(int64_t time) { return static_cast<int32_t>((time - MidnightInMoscow(time)) / 60); }

// With the present hour numbered 1000 this takes 953 to 1000, so the running hour is one of the
// 48. An hour without a row is simply absent from the reply.
void FillHours(Call& call, NStatsRes& reply) {
    for (auto row = call.db.Find("SELECT hour, peak, seconds FROM online_hours WHERE hour > ? ORDER BY hour",
                                 call.now / Hour - HoursShown);
         row; row.Next())
        reply.hours.push_back({row.Number(0), static_cast<int32_t>(row.Number(1)),
                               AverageX10(row.Number(2), LengthOf(call, row.Number(0) * Hour, Hour))});
    // Looks through all recorded hours, not just those shown; of equal peaks the earliest wins.
    const auto record =
        call.db.Find("SELECT peak, peakAt FROM online_hours ORDER BY peak DESC, hour LIMIT 1");
    reply.recordPeak = static_cast<int32_t>(record.Number(0));
    reply.recordAt = record.Number(1);
    reply.statsSince = call.db.Find("SELECT min(hour) FROM online_hours").Number(0) * Hour;
}

void FillPeak(Call& call, NStatsDay& day) {
    // Moscow is a whole number of hours ahead of UTC, so its midnight falls on the edge of an hour
    // and the day is exactly the hours first to first + 23.
    const int64_t midnight = day.day * SecondsOfDay - MoscowAhead, first = midnight / Hour;
    const auto row = call.db.Find(
        "SELECT peak, peakAt, (SELECT sum(seconds) FROM online_hours WHERE hour BETWEEN ?1 AND "
        "?1 + 23) FROM online_hours WHERE hour BETWEEN ?1 AND ?1 + 23 ORDER BY peak DESC LIMIT 1",
        first);
    // No hour was recorded on that day; its peak and average stay as they were.
    if (!row) return;
    day.peak = static_cast<int32_t>(row.Number(0));
    day.peakMin = row.Number(1) ? MinuteOfDay(row.Number(1)) : 0;
    day.avgX10 = AverageX10(row.Number(2), LengthOf(call, midnight, SecondsOfDay));
}

// Days ----------------------------------------------------------------------------------------------------

void FillVisits(Call& call, NStatsDay& day) {
    const auto row = call.db.Find(
        "SELECT count(*), ifnull(sum(visits), 0), ifnull(sum(seconds), 0) FROM play_days WHERE day = ?",
        day.day);
    day.dau = static_cast<int32_t>(row.Number(0));
    day.sessions = static_cast<int32_t>(row.Number(1));
    day.playSec = row.Number(2);
}

// Makes exactly DaysShown entries, today first, with no gaps, so that an entry's index is its age
// in days. FillNewcomers relies on this.
void FillDays(Call& call, NStatsRes& reply) {
    const int64_t today = MoscowDay(call.now);
    for (int64_t number = today; number > today - DaysShown; number--) {
        NStatsDay day{.day = number};
        // A stored sum is preferred. An older day that SumUpDays has not reached is not counted
        // here and keeps its initial figures, apart from the peak.
        if (const auto sum =
                call.db.Find("SELECT players, visits, seconds, back FROM stats_days WHERE day = ?", number)) {
            day.dau = static_cast<int32_t>(sum.Number(0));
            day.sessions = static_cast<int32_t>(sum.Number(1));
            day.playSec = sum.Number(2);
            day.d1 = static_cast<int32_t>(sum.Number(3));
        } else if (number >= today - 1) {
            FillVisits(call, day);
        }
        FillPeak(call, day);
        reply.days.push_back(day);
    }
}

void FillToday(NStatsRes& reply) {
    const auto& day = reply.days.front();
    reply.peakToday = day.peak;
    reply.peakTodayMin = day.peakMin;
    reply.avgTodayX10 = day.avgX10;
    reply.dauToday = day.dau;
    reply.sessionsToday = day.sessions;
    reply.playToday = day.playSec;
    // max keeps a day without sessions from dividing by zero. With 7200 seconds, 4 sessions and 2
    // players, a session lasts 1800 seconds and a player stays 3600.
    reply.avgSessionSec = static_cast<int32_t>(day.playSec / std::max(1, day.sessions));
    reply.avgPlayPerDauSec = static_cast<int32_t>(day.playSec / std::max(1, day.dau));
}

// Newcomers -----------------------------------------------------------------------------------------------

// By the day they came, how many were seen again so many days later, or after that
struct Group {
    int64_t size = 0, after1 = 0, after7 = 0, after30 = 0;
};

void FillNewcomers(Call& call, NStatsRes& reply) {
    const int64_t today = MoscowDay(call.now);
    // Totals over the cohorts old enough for each figure; younger ones would pull the percentage
    // down before their players had a chance to return.
    Group all1, all7, all30;
    auto add = [](Group& all, const Group& one) {
        all.size += one.size;
        all.after1 += one.after1;
        all.after7 += one.after7;
        all.after30 += one.after30;
    };
    // Only the last visit is known, so a player last seen 30 days after coming counts as returned
    // after 1 and 7 days too. The lower bound lets in ages 0 to 30, and the cohort aged 30 is the
    // only one ret30 can rest on.
    for (auto row = call.db.Find(
             "SELECT came, count(*), sum(last > came), sum(last >= came + 7), sum(last >= came + 30) FROM "
             "(SELECT (created + ?1) / ?2 AS came, (seen + ?1) / ?2 AS last FROM accounts WHERE created >= "
             "?3 AND bot = 0) GROUP BY came ORDER BY came DESC",
             MoscowAhead, SecondsOfDay, (today - DaysShown) * SecondsOfDay - MoscowAhead);
         row; row.Next()) {
        const Group group{row.Number(1), row.Number(2), row.Number(3), row.Number(4)};
        const int64_t day = row.Number(0), age = today - day;
        NStatsCohort cohort{.day = day, .size = static_cast<int32_t>(group.size)};
        // The comma puts both steps under the one condition. A cohort ten days old gets ret1 and
        // ret7 and leaves ret30 untouched.
        if (age >= 1) add(all1, group), cohort.ret1 = Percent(group.after1, group.size);
        if (age >= 7) add(all7, group), cohort.ret7 = Percent(group.after7, group.size);
        if (age >= 30) add(all30, group), cohort.ret30 = Percent(group.after30, group.size);
        reply.cohorts.push_back(cohort);
        // The cohort aged 30 has no entry in days, and a creation time ahead of the clock would
        // give a negative age; both would index outside the vector.
        if (age >= 0 && age < DaysShown) {
            reply.days[static_cast<size_t>(age)].newPlayers = cohort.size;
            reply.new30 += cohort.size;
            if (age < 7) reply.new7 += cohort.size;
            if (age == 0) reply.newToday = cohort.size;
        }
    }
    // Cohorts are pooled, not averaged: 10 of 100 and 5 of 10 make 15 of 110, so 14 percent and
    // not 30.
    reply.ret1 = Percent(all1.after1, all1.size);
    reply.ret7 = Percent(all7.after7, all7.size);
    reply.ret30 = Percent(all30.after30, all30.size);
    reply.ret1Base = static_cast<int32_t>(all1.size);
    reply.ret7Base = static_cast<int32_t>(all7.size);
    reply.ret30Base = static_cast<int32_t>(all30.size);
}

// Players and their world ---------------------------------------------------------------------------------

// Since a week ago, the most frequent first
std::vector<NStatsKV> PlayersBy(Call& call, const std::string& column) {
    std::vector<NStatsKV> parts;
    // The column is pasted into the SQL, so callers must pass a name fixed in code. GROUP BY 1 and
    // ORDER BY 2 mean the first and second result columns.
    for (auto row = call.db.Find("SELECT " + column +
                                     ", count(*) FROM accounts WHERE seen > ? AND bot = 0 "
                                     "GROUP BY 1 ORDER BY 2 DESC",
                                 call.now - 7 * SecondsOfDay);
         row; row.Next())
        parts.push_back({row.Text(0), static_cast<int32_t>(row.Number(1))});
    return parts;
}

// Players live in cities; those of one region count together, under the largest.
std::vector<NStatsKV> PlayersByRegion(Call& call) {
    std::vector<NStatsKV> regions;
    std::map<std::string, size_t> known;  // by name
    for (auto& city : PlayersBy(call, "region")) {
        const auto index = Engine::Strings::ToInt(city.k).value_or(-1);
        // What is not a number, or lies outside the table, is kept under its own text as if it
        // were a region.
        const auto name = Data::Has(Data::Regions(), index) ? Data::At(Data::Regions(), index).name : city.k;
        // The value is the index the region will have once pushed. Cities arrive largest first, so
        // the first of a region gives it its key and later ones only add their players.
        const auto [region, isNew] = known.try_emplace(name, regions.size());
        isNew ? regions.push_back(city) : void(regions[region->second].v += city.v);
    }
    // Adding up can upset the order: cities of 50, 40 and 30 players, the last two of one region,
    // become 50 and 70.
    std::ranges::stable_sort(regions, std::greater(), &NStatsKV::v);
    return regions;
}

void FillPlayers(Call& call, NStatsRes& reply) {
    reply.players = Count(call, "SELECT count(*) FROM accounts WHERE bot = 0");
    reply.bots = Count(call, "SELECT count(*) FROM accounts WHERE bot = 1");
    reply.online = Count(call, "SELECT count(*) FROM here WHERE online = 1");
    // One pass over the last 30 days gives all three figures, the narrower ones as sums within it.
    // These windows roll back from the present moment, so dau can differ from dauToday, which
    // starts at midnight.
    const auto row = call.db.Find(
        "SELECT ifnull(sum(seen > ?1 - ?2), 0), ifnull(sum(seen > ?1 - 7 * ?2), 0), count(*) FROM accounts "
        "WHERE seen > ?1 - 30 * ?2 AND bot = 0",
        call.now, SecondsOfDay);
    reply.dau = static_cast<int32_t>(row.Number(0));
    reply.wau = static_cast<int32_t>(row.Number(1));
    reply.mau = static_cast<int32_t>(row.Number(2));
    reply.versions = PlayersBy(call, "appVersion");
    reply.regions = PlayersByRegion(call);
}

void FillWorld(Call& call, NStatsRes& reply) {
    reply.listings = Count(call, "SELECT count(*) FROM deals WHERE kind = 0 AND status = 0");
    reply.businesses = Count(call, "SELECT count(*) FROM works");
    reply.clubs = Count(call, "SELECT count(*) FROM clubs");
    reply.companies = Count(call, "SELECT count(*) FROM companies");
    reply.vip = static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM accounts WHERE vipUntil > ? AND vipUntil > 0", call.now)
            .Number(0));
    // The second condition follows from the first, but repeats the WHERE of the partial index
    // accounts_jailed, which lets SQLite use that index.
    reply.jailed = static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM accounts WHERE jailUntil > ? AND jailUntil > 0", call.now)
            .Number(0));
}

void Stats(Call& call, const Member&, NStatsRes& reply) {
    reply.now = call.now;
    reply.today = MoscowDay(call.now);
    FillHours(call, reply);
    FillDays(call, reply);
    FillToday(reply);
    FillNewcomers(call, reply);
    FillPlayers(call, reply);
    FillWorld(call, reply);
}

}  // namespace

// accounts_stats begins with seen for the counts of recent players, accounts_created with created
// for the cohorts. Both also carry the other columns those queries read, so a column added to such
// a query belongs in its index too.
void AddStatsTables(Database& db) {
    db.Script(R"(
        -- days (of Moscow) that are over; back: percent of the newcomers who were there on the next day, -1 = none
        CREATE TABLE IF NOT EXISTS stats_days(
            day INTEGER PRIMARY KEY, players INTEGER NOT NULL, visits INTEGER NOT NULL, seconds INTEGER NOT NULL,
            back INTEGER NOT NULL DEFAULT -1);
        -- what the figures need of an account: the rows themselves are wide
        CREATE INDEX IF NOT EXISTS accounts_stats ON accounts(seen, bot, created, appVersion, region);
        CREATE INDEX IF NOT EXISTS accounts_created ON accounts(created, seen, bot);
        CREATE INDEX IF NOT EXISTS accounts_jailed ON accounts(jailUntil) WHERE jailUntil > 0;
    )");
}

// A day is final when the next one is over too: only then it is known who came back. One at a time.
void SumUpDays(Call& call) {
    // If today is day 100, the last final day is 98, since its next day, 99, is over. FillDays
    // counts 99 and 100 itself, so the two limits must change together.
    const int64_t last = MoscowDay(call.now) - 2;
    for (int64_t number = last; number > last - DaysShown; number--) {
        if (call.db.Find("SELECT 1 FROM stats_days WHERE day = ?", number)) continue;
        NStatsDay day{.day = number};
        FillVisits(call, day);
        const int64_t midnight = number * SecondsOfDay - MoscowAhead;
        // The left join keeps newcomers who did not play on the next day: 40 who came and 10 with
        // a row for that day give 25 percent. BETWEEN includes both ends, hence the -1.
        const auto row = call.db.Find(
            "SELECT count(*), count(play_days.player) FROM accounts LEFT JOIN play_days ON player = id AND "
            "day = ? WHERE created BETWEEN ? AND ? AND bot = 0",
            number + 1, midnight, midnight + SecondsOfDay - 1);
        const bool counted = day.dau > 0;  // else nobody kept account then
        // A day on which nobody played is stored too; otherwise each call would find it missing
        // again and never get to older days.
        call.db.Run("INSERT INTO stats_days(day, players, visits, seconds, back) VALUES(?, ?, ?, ?, ?)",
                    number, day.dau, day.sessions, day.playSec,
                    counted ? Percent(row.Number(1), row.Number(0)) : -1);
        return;
    }
}

void AddStatsRoutes(Desk& desk) { desk.Get<NStatsRes>("/api/qel/owner/stats", Owner, Stats); }

}  // namespace Server::Staff
