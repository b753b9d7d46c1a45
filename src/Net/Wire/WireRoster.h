// What is exchanged with the game server about its staff: pay, posts and what each member has done. Field
// names and order are the wire format; times are Unix seconds of server time, durations are seconds, days
// (of Moscow) are numbered since 1970. Names that end in K are kopecks.
#pragma once
#include "Net/Link/Net.h"

// Pay ------------------------------------------------------------------------------------------------------

struct NSalRow {
    int64_t day = 0;
    int32_t tickets = 0;
    int64_t amountK = 0;  // below 0: paid out
    int64_t playSec = 0;
    std::string note;
    FIELDS(day, tickets, amountK, playSec, note)
};
struct NSalStaff {
    int64_t id = 0;
    std::string nick, role;
    int32_t rank = 0, todayTickets = 0, monthTickets = 0;
    int64_t balanceK = 0, estimateK = 0, paidK = 0, paidAt = 0, payableK = 0, monthK = 0, playTodaySec = 0;
    bool online = false;
    FIELDS(id, nick, role, rank, todayTickets, monthTickets, balanceK, estimateK, paidK, paidAt, payableK,
           monthK, playTodaySec, online)
};
struct NSalaryRes : NRes {
    int64_t balanceK = 0;
    int64_t estimateK = 0;  // what today will add
    int64_t paidK = 0, paidAt = 0;
    int64_t now = 0, revenueToday = 0;
    int64_t payableK = 0;  // of past months
    int64_t monthK = 0;    // of this one
    int64_t payAt = 0, monthPayAt = 0;
    int64_t playTodaySec = 0;
    int32_t todayTickets = 0, monthTickets = 0, rank = 0;
    std::string role, rule, payNote, monthName;
    std::vector<NSalRow> hist;
    std::vector<NSalStaff> staff;  // for the owner
    FIELDS_OF(NRes, balanceK, estimateK, paidK, paidAt, now, revenueToday, payableK, monthK, payAt,
              monthPayAt, playTodaySec, todayTickets, monthTickets, rank, role, rule, payNote, monthName,
              hist, staff)
};
struct NSalaryResetReq {
    int64_t player = 0;
    bool all = false;     // this month's too
    int64_t amountK = 0;  // what was paid: more may have come in since
    FIELDS(player, all, amountK)
};

// Posts and deeds ------------------------------------------------------------------------------------------

struct NStRole {
    int32_t rank = 0, count = 0, online = 0;
    bool zga = false;
    std::string title;
    std::vector<std::string> nicks;  // not of all, when there are many
    FIELDS(rank, count, online, zga, title, nicks)
};
struct NStRow {
    int64_t id = 0, lastSeen = 0;
    int64_t since = 0, roleAt = 0;  // of the staff, in the present post; 0 = not given
    int64_t playToday = 0, playYday = 0, play7 = 0, play30 = 0;
    int64_t balanceK = 0, monthK = 0, payableK = 0, paidK = 0, paidAt = 0, estimateK = 0;
    int64_t replySec = 0;  // the mean time to the first answer
    std::string nick, title;
    bool zga = false, online = false;
    int32_t rank = 0, avatar = 0, photo = 0;
    int32_t days7 = 0, payDays7 = 0;  // of the last seven: in the game, with pay
    int32_t tickToday = 0, tick7 = 0, tickMonth = 0, tickAll = 0, inWork = 0;
    int32_t compDone = 0, compDone30 = 0;  // complaints settled
    int32_t compOn = 0, compOnOpen = 0;    // about this member
    int32_t acts24 = 0, acts7 = 0, acts30 = 0, punish7 = 0;
    int32_t replies = 0;  // behind replySec
    FIELDS(id, lastSeen, since, roleAt, playToday, playYday, play7, play30, balanceK, monthK, payableK, paidK,
           paidAt, estimateK, replySec, nick, title, zga, online, rank, avatar, photo, days7, payDays7,
           tickToday, tick7, tickMonth, tickAll, inWork, compDone, compDone30, compOn, compOnOpen, acts24,
           acts7, acts30, punish7, replies)
};
struct NStMove {
    int64_t time = 0, target = 0, by = 0;
    std::string nick, byNick, from, to, kind;
    int32_t dir = 0;  // -2 dismissed, -1 down, 0 appointed, 1 up
    FIELDS(time, target, by, nick, byNick, from, to, kind, dir)
};
struct NStLog {
    int64_t time = 0, staff = 0, target = 0;
    std::string nick, text, kind;
    FIELDS(time, staff, target, nick, text, kind)
};
struct NStStatsRes : NRes {
    int64_t now = 0, balanceK = 0, monthK = 0, payableK = 0, todayK = 0, paidK = 0, avgReplySec = 0;
    int32_t total = 0, online = 0, waiting = 0, inWork = 0, compOpen = 0, comp7 = 0, solvedToday = 0,
            solved7 = 0, acts24 = 0, acts7 = 0;
    std::vector<NStRole> roles;
    std::vector<NStRow> rows;
    std::vector<NStMove> moves;
    std::vector<NStLog> feed;
    FIELDS_OF(NRes, now, balanceK, monthK, payableK, todayK, paidK, avgReplySec, total, online, waiting,
              inWork, compOpen, comp7, solvedToday, solved7, acts24, acts7, roles, rows, moves, feed)
};

// One member -----------------------------------------------------------------------------------------------

struct NStDay {
    int64_t day = 0, playSec = 0, amountK = 0;
    int32_t tickets = 0;
    std::string note;
    bool today = false;
    FIELDS(day, playSec, amountK, tickets, note, today)
};
struct NStTicket {
    int64_t id = 0, time = 0;
    std::string title, who;
    int32_t category = 0, status = 0;
    FIELDS(id, time, title, who, category, status)
};
struct NStKind {
    std::string kind;
    int32_t d7 = 0, d30 = 0;
    FIELDS(kind, d7, d30)
};
struct NStMemberRes : NRes {
    NStRow row;
    std::string rule;
    bool staffNow = false, more = false;
    int32_t logTotal = 0;
    std::vector<NStDay> days;
    std::vector<NStKind> kinds;
    std::vector<NStMove> moves;
    std::vector<NStTicket> tickets, complaints;
    std::vector<NStLog> log;
    FIELDS_OF(NRes, row, rule, staffNow, more, logTotal, days, kinds, moves, tickets, complaints, log)
};
constexpr int32_t StaffLogPage = 50;
