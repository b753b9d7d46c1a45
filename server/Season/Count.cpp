/*
 * Turns what a player does into progress for club tasks and the seasonal pass, up to a daily limit
 * for each kind. Count is the centre: it takes the limit from the table of deeds, subtracts what
 * the database holds for today, passes the rest to CountForClub and CountForPass and adds it to
 * the day's row. CountLine gets there from the text of a journal line. CountFeature supplies the
 * table and the clearing of old days.
 */
#include "server/Season/Count.h"

#include <algorithm>

#include "Game/Fmt.h"
#include "server/Clubs/Clubs.h"
#include "server/Features.h"
#include "server/Season/Pass.h"

namespace Server {
namespace {

constexpr int64_t KeptDays = 400;  // longer than any season

struct Deed {
    std::string_view kind;
    int64_t mostADay;
};
constexpr Deed deeds[] = {
    {"sale", 20},
    {"buy", 20},
    {"earn", 50'000'000},
    {"deposit", 50'000'000},
    {"box", 20},
    {"job", 60},
    {"taxi", 40},
    // of the pass alone
    {"bet", 30},
    {"spin", 30},
    {"bid", 50},
    {"lot", 20},
    {"deal", 20},
    {"plate", 20},
    {"share", 30},
    {"business", 20},
    {"crime", 30},
    {"street", 30},
    {"gift", 1},
};

// How the lines begin that phones write into their journal
struct Line {
    std::string_view begins, kind;
    bool spent = false;  // only a purchase counts: loot and sales have the same beginnings
};
// The first match wins, so the longer "Аукцион: ставка" has to stand before "Аукцион: ". Its empty
// kind is not among the deeds, has limit 0 and so counts nothing.
constexpr Line lines[] = {
    {"Ставка: ", "bet"},
    {"Аукцион: ставка", ""},  // the server knows its own auction
    {"Аукцион: ", "lot", true},
    {"Контейнер ", "lot"},
    {"Производство:", "business"},
    {"Строительство:", "business"},
    {"Стройка: ", "business"},
    {"Госконтракт: материалы", "business"},
    {"Покупка бизнеса:", "business"},
    {"Открытие бизнеса", "business"},
    {"Открытие офиса:", "business"},
    {"Темка: ", "crime"},
    {"Наличные: ", "street", true},
    {"Разборка: ", "street", true},
    {"Чёрный рынок: ", "street", true},
};

void Tables(Database& db) {
    db.Script(R"(
        -- what counts for tasks, by each day
        CREATE TABLE IF NOT EXISTS deeds(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, kind TEXT NOT NULL, day INTEGER NOT NULL,
            amount INTEGER NOT NULL, PRIMARY KEY(player, kind, day)) WITHOUT ROWID;
    )");
}

}  // namespace

int64_t MostADay(std::string_view kind) {
    const auto deed = std::ranges::find(deeds, kind, &Deed::kind);
    return deed == std::end(deeds) ? 0 : deed->mostADay;
}

std::string LimitOfDay(std::string_view kind, int64_t goal) {
    const int64_t most = MostADay(kind);
    // A goal of 30 sales gives "20", a goal of 20 gives nothing.
    if (goal <= most) return "";
    return kind == "earn" || kind == "deposit" ? Fmt::Short(most) : std::to_string(most);
}

int64_t DoneSince(Call& call, int64_t player, std::string_view kind, int64_t day, int64_t until) {
    return call.db
        .Find(
            "SELECT coalesce(sum(amount), 0) FROM deeds WHERE player = ? AND kind = ? AND day >= ? AND day < ?",
            player, kind, day, until)
        .Number(0);
}

void Count(Call& call, int64_t player, const std::string& kind, int64_t amount) {
    const int64_t today = MoscowDay(call.now);
    // With 49,900,000 earned today and 300,000 more reported, 100,000 count. An unknown kind has
    // limit 0 and ends at the next line.
    const int64_t counted = std::min(amount, MostADay(kind) - DoneSince(call, player, kind, today));
    if (counted < 1) return;
    CountForClub(call, player, kind, counted);
    CountForPass(call, player, kind, counted);
    // Selecting from accounts inserts nothing for a player who is gone, where plain values would
    // break the reference.
    call.db.Run(
        "INSERT INTO deeds SELECT id, ?2, ?3, ?4 FROM accounts WHERE id = ?1 "
        "ON CONFLICT DO UPDATE SET amount = amount + excluded.amount",
        player, kind, today, counted);
}

void CountLine(Call& call, std::string_view line, int64_t amount) {
    constexpr std::string_view cash = "[нал] ";
    if (line.starts_with(cash)) line.remove_prefix(cash.size());
    const auto known = std::ranges::find_if(lines, [&](auto& row) { return line.starts_with(row.begins); });
    // A negative amount is money spent. The line counts as one deed whatever the sum.
    if (known != std::end(lines) && (amount < 0 || !known->spent))
        Count(call, call.me, std::string(known->kind));
}

Feature CountFeature() {
    return {.tables = Tables, .cleanUp = {[](Database& db, int64_t now) {
                                  db.Run("DELETE FROM deeds WHERE day < ?", MoscowDay(now) - KeptDays);
                              }}};
}

}  // namespace Server
