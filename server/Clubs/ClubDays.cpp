// The game days of clubs: at the end of each, the businesses' income comes in and the salaries go out.
#include <algorithm>

#include "Engine/Random.h"
#include "Game/Fmt.h"
#include "Game/Money/Econ.h"
#include "server/Clubs/Clubs.h"
#include "server/Staff/Intelligence.h"

namespace Server {
namespace {

// After a time without a server a club is in the same position as a player's own businesses after one without
// his phone: so many days are made up for, earlier ones never were.
constexpr int64_t MostDaysAtOnce = 200;

// Turns of fortune, about one in a real day. They change the income of all businesses for a while.
constexpr int32_t DaysBetweenTurns = 250;
struct Turn {
    double boost;
    int64_t minutes;
    const char* text;
};
constexpr Turn turns[] = {
    {1.5, 60, "Сезон ремонта: доход +50%"},
    {1.25, 120, "Праздники в городе: доход +25%"},
    {0.75, 60, "Гололёд на дорогах: доход −25%"},
};
constexpr int64_t RepairTime = 30 * 60;  // of a business that breaks down

struct Business {
    int32_t type = 0;
    int64_t income = 0, idleUntil = 0, earned = 0;
};
std::vector<Business> BusinessesOf(Call& call, int64_t club) {
    std::vector<Business> all;
    for (auto row = call.db.Find("SELECT type, level, idleUntil FROM club_biz WHERE club = ?", club); row;
         row.Next()) {
        const auto type = static_cast<int32_t>(row.Number(0));
        all.push_back({type, BusinessIncome(type, static_cast<int32_t>(row.Number(1))), row.Number(2)});
    }
    return all;
}

struct Worker {
    int64_t player = 0, salary = 0;
};
std::vector<Worker> WorkersOf(Call& call, const Club& club) {
    std::vector<Worker> all;
    for (auto row = call.db.Find("SELECT player, rank FROM club_members WHERE club = ?", club.id); row;
         row.Next())
        if (const int64_t salary = club.salaries.at(static_cast<size_t>(row.Number(1))); salary > 0)
            all.push_back({row.Number(0), salary});
    return all;
}

bool OwnerIsVip(Call& call, int64_t club) {
    return static_cast<bool>(
        call.db.Find("SELECT 1 FROM club_members JOIN accounts ON accounts.id = player "
                     "WHERE club = ? AND club_members.rank = ? AND vipUntil > ?",
                     club, ClubRank::President, call.now));
}

// One line of the journal sums up a kind of movement over a real day, and moves to the top with each game
// day.
void LogSum(Call& call, int64_t club, const std::string& kind, int64_t amount,
            const std::function<std::string(int64_t sum)>& text) {
    if (amount < 1) return;
    const int64_t today = MoscowDay(call.now);
    auto before = call.db.Find("SELECT amount, line FROM club_sums WHERE club = ? AND kind = ? AND day = ?",
                               club, kind, today);
    const int64_t sum = before.Number(0) + amount;
    call.db.Run("DELETE FROM club_log WHERE id = ?", before.Number(1));
    LogOfClub(call, club, kind == "day" ? "day" : "salary", text(sum));
    call.db.Run(
        "INSERT OR REPLACE INTO club_sums(club, kind, day, amount, line) "
        "SELECT ?1, ?2, ?3, ?4, max(id) FROM club_log WHERE club = ?1",
        club, kind, today, sum);
}

struct Books {
    int64_t income = 0, wages = 0, paidDays = 0, missedDays = 0;
};

// The days one after another: a salary is paid when the money was there at that time.
Books Reckon(const Club& club, std::vector<Business>& businesses, int64_t wagesOfDay, int64_t firstEnds,
             int64_t days) {
    Books books;
    for (int64_t day = 0; day < days; day++) {
        const int64_t time = firstEnds + day * GameDay;
        for (auto& business : businesses) {
            if (time < business.idleUntil) continue;
            const double boost = time <= club.boostUntil ? club.boost : 1;
            const auto income = static_cast<int64_t>(static_cast<double>(business.income) * boost);
            business.earned += income;
            books.income += income;
        }
        if (wagesOfDay < 1) continue;
        if (club.treasury + books.income - books.wages >= wagesOfDay)
            books.wages += wagesOfDay, books.paidDays++;
        else
            books.missedDays++;
    }
    return books;
}

// What the businesses didn't earn in these days comes from what members have paid in.
void PaySalary(Call& call, const Club& club, const Worker& worker, const Books& books) {
    const int64_t pay = worker.salary * books.paidDays;
    const double earned = std::min(1.0, static_cast<double>(books.income) / static_cast<double>(books.wages));
    GiveFromPaidIn(call, club.id, worker.player,
                   static_cast<int64_t>(static_cast<double>(pay) * (1 - earned)),
                   Intelligence::NoteMoreGiven);
    call.db.Run("UPDATE club_members SET earned = earned + ? WHERE player = ?", pay, worker.player);
    DeliverMore(call, worker.player, "Зарплата в клубе [" + club.tag + "]", pay, club.id);
}

void BreakDown(Call& call, const Club& club, const Business& business) {
    call.db.Run("UPDATE club_biz SET idleUntil = ? WHERE club = ? AND type = ?", call.now + RepairTime,
                club.id, business.type);
    LogOfClub(call, club.id, "event", "«" + BusinessName(business.type) + "»: поломка, полчаса на ремонт");
}

void TurnFortune(Call& call, const Club& club, const std::vector<Business>& businesses) {
    auto& random = Engine::Random::Shared();
    if (businesses.empty() || club.boostUntil > call.now || random.Next(DaysBetweenTurns)) return;
    const auto which = static_cast<size_t>(random.Next(static_cast<int32_t>(std::size(turns)) + 1));
    if (which == std::size(turns)) return BreakDown(call, club, random.Pick(businesses));
    const auto& turn = turns[which];
    call.db.Run("UPDATE clubs SET boost = ?, boostText = ?, boostUntil = ? WHERE id = ?", turn.boost,
                turn.text, call.now + turn.minutes * 60, club.id);
    LogOfClub(call, club.id, "event", turn.text);
}

void EndDays(Call& call, const Club& club, int64_t firstEnds) {
    const int64_t over = (call.now - firstEnds) / GameDay + 1, days = std::min(over, MostDaysAtOnce);
    call.db.Run("UPDATE clubs SET dayEnds = ? WHERE id = ?", firstEnds + over * GameDay, club.id);

    auto businesses = BusinessesOf(call, club.id);
    const auto workers = WorkersOf(call, club);
    const bool taxed = !OwnerIsVip(call, club.id);
    int64_t wages = 0;  // with the tax, unless the president is VIP
    for (auto& worker : workers) wages += worker.salary + (taxed ? worker.salary * Econ::Ndfl / 100 : 0);
    const auto books = Reckon(club, businesses, wages, firstEnds + (over - days) * GameDay, days);

    for (auto& worker : workers)
        if (books.paidDays) PaySalary(call, club, worker, books);
    ChangeTreasury(call, club.id, std::min(books.income - books.wages, MostMoney - club.treasury));
    for (auto& business : businesses)
        call.db.Run("UPDATE club_biz SET earned = earned + ? WHERE club = ? AND type = ?", business.earned,
                    club.id, business.type);

    LogSum(call, club.id, "day", books.income,
           [](int64_t sum) { return "Доход бизнесов за сутки: " + Fmt::Rub(sum); });
    LogSum(call, club.id, "salary", books.wages, [=](int64_t sum) {
        return (taxed ? "Зарплаты и налог " + std::to_string(Econ::Ndfl) + "% за сутки: "
                      : "Зарплаты за сутки: ") +
               Fmt::Rub(sum);
    });
    LogSum(call, club.id, "unpaid", books.missedDays, [](int64_t sum) {
        return "Зарплаты пропущены, в общаке мало денег: " + std::to_string(sum) + " " +
               Fmt::Plural(sum, "раз", "раза", "раз") + " за сутки";
    });
    TurnFortune(call, club, businesses);
}

}  // namespace

void MendClubDays(Call& call) {
    const int64_t latest = call.now + GameDay;
    call.db.Run("UPDATE clubs SET dayEnds = ?1 WHERE dayEnds > ?1", latest);
    // Who came later than a battle was announced only watches it.
    call.db.Run("UPDATE club_members SET joined = ?1 WHERE joined > ?1", call.now);
}

void EndClubDays(Call& call) {
    std::vector<std::pair<int64_t, int64_t>> due;
    for (auto row = call.db.Find("SELECT id, dayEnds FROM clubs WHERE dayEnds <= ?", call.now); row;
         row.Next())
        due.emplace_back(row.Number(0), row.Number(1));
    for (auto [club, dayEnds] : due) EndDays(call, FindClub(call, club), dayEnds);
}

}  // namespace Server
