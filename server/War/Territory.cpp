// Tasks in the cities: a member of the club that holds one works there for some minutes and is paid when they
// are over, whether his game is open or not. Each task can be taken once in a day, one at a time.
//
// A run belongs to its member (the table says so): who leaves the club, in whatever way, has none any more. A
// city that is lost meanwhile takes nothing from him.
#include <algorithm>
#include <array>
#include <cmath>

#include "server/Features.h"
#include "server/War/War.h"

namespace Server {
namespace {

// Lets a member start a timed task in a city that his club holds, and pays him and his club once
// the time is up. Start writes two rows: the run in terr_runs, and one in terr_taken that blocks
// the same task for a day and later records the pay. PayRuns looks each second for runs that have
// ended and hands them to Pay, which removes the run before paying. Cancel pays a run that is
// already over, and otherwise takes back both rows.
constexpr int64_t Again = SecondsOfDay;
// Pay and Shown use the same percentage for the club's XP.
constexpr int64_t ClubPart = 10;  // percent of the reward, for the treasury

// What there is to do. A city with so many tasks has one of each of the first lengths; the cities take turns
// with the two of a length. The reward grows with the city, from the smallest town's to the capital's.
struct Task {
    const char *name, *about, *icon;
    int32_t minutes;
    int64_t least, most;
    int32_t xp;
};
constexpr int32_t Kinds = 2;
// The outer index is the task number kept in terr_runs and terr_taken, so moving a row would turn
// stored runs into other tasks. There must be at least as many rows as the largest War::TasksOf.
constexpr std::array<std::array<Task, Kinds>, 6> tasks{{
    {{{"Охрана авторынка", "Присмотрите за рядами, пока идёт торговля", "shield", 10, 16'000, 56'000, 20},
      {"Встреча покупателей", "Покажите машины клуба гостям города", "hand", 10, 16'000, 56'000, 20}}},
    {{{"Перегон партии", "Доставьте машины со склада на площадку", "car", 15, 22'000, 78'000, 30},
      {"Дежурство таксистов", "Закройте смену такси в часы пик", "taxi", 15, 22'000, 78'000, 30}}},
    {{{"Разгрузка контейнера", "Примите запчасти и разложите по полкам", "cargo", 20, 28'000, 98'000, 40},
      {"Выездной ремонт", "Почините машины, которые встали в пути", "wrench", 20, 28'000, 98'000, 40}}},
    {{{"Сопровождение фуры", "Проведите груз через город без задержек", "truck", 30, 38'000, 134'000, 60},
      {"Инкассация точек", "Соберите выручку с точек клуба", "cash", 30, 38'000, 134'000, 60}}},
    {{{"Ночные гонки", "Выставьте экипаж клуба на ночной заезд", "bolt", 45, 50'000, 176'000, 80},
      {"Эвакуация машин", "Освободите центр к городскому празднику", "truck", 45, 50'000, 176'000, 80}}},
    {{{"Парад клуба", "Проведите колонну клуба по главной улице", "flag", 60, 60'000, 212'000, 100},
      {"Выставка тюнинга", "Соберите лучшие машины клуба на площади", "car", 60, 60'000, 212'000, 100}}},
}};

// An even city number takes the first of the two, an odd one the second. `at` throws for a task
// outside the table; a negative number becomes a huge index and throws too.
const Task& TaskOf(int32_t city, int32_t task) {
    return tasks.at(static_cast<size_t>(task)).at(static_cast<size_t>(city % Kinds));
}

// Towns differ a thousandfold in size: each doubling of the people adds the same.
int64_t RewardOf(int32_t city, const Task& task) {
    // A town of 30 000 is one doubling above the smallest: log 2 / log 873 is about 0.10. For a
    // task from 16 000 to 56 000 that makes about 20 100, rounded to 20 000.
    constexpr double smallest = 15'000, largest = 13'100'000;
    const double size =
        std::log(static_cast<double>(War::PopOf(city)) / smallest) / std::log(largest / smallest);
    // The clamp gives a city outside the two sizes the least or the most, where lerp alone would
    // go beyond them.
    const double reward = std::lerp(static_cast<double>(task.least), static_cast<double>(task.most),
                                    std::clamp(size, 0.0, 1.0));
    return std::llround(reward / 1000) * 1000;
}

// The player is the key of the table, so he has one run at most. The reward is fixed at the start
// and stored; the XP is not, and comes from the task list when it is paid.
struct Run {
    int64_t player = 0, club = 0, start = 0, ends = 0, reward = 0;
    int32_t city = 0, task = 0;
};
// Columns are read by position and must keep the order of RUNS below. All rows are copied out
// first, so Pay can delete from the table while PayRuns goes through the list.
std::vector<Run> FindRuns(Row row) {
    std::vector<Run> runs;
    for (; row; row.Next())
        runs.push_back({row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4),
                        static_cast<int32_t>(row.Number(5)), static_cast<int32_t>(row.Number(6))});
    return runs;
}
#define RUNS "SELECT player, club, start, ends, reward, city, task FROM terr_runs "

std::optional<Run> RunOf(Call& call, int64_t player) {
    const auto runs = FindRuns(call.db.Find(RUNS "WHERE player = ?", player));
    return runs.empty() ? std::nullopt : std::optional(runs[0]);
}

void Pay(Call& call, const Run& run) {
    const auto& task = TaskOf(run.city, run.task);
    // Everything needed is in `run`, so the row can go first. Once it is gone, PayRuns does not
    // find it again and cannot pay twice.
    call.db.Run("DELETE FROM terr_runs WHERE player = ?", run.player);
    // Show adds up `paid` for the earnings of the day, so the amount has to be noted here.
    call.db.Run("UPDATE terr_taken SET paid = ? WHERE player = ? AND city = ? AND task = ?", run.reward,
                run.player, run.city, run.task);
    const auto city = CityName(run.city);
    Deliver(call, run.player, "club", "Территория: " + city, run.reward,
            std::string(task.name) + " · xp:" + std::to_string(task.xp));
    // A reward of 20 000 brings the club 2 000, but only 500 when that is all the treasury has
    // left below MostMoney. The member's own pay is not touched by this.
    const int64_t room = MostMoney - FindClub(call, run.club).treasury;
    ChangeTreasury(call, run.club,
                   std::min(room, run.reward * ClubPart / 100));  // a full one takes what fits
    // The XP values in the list are multiples of ten, so the tenth comes out whole. A task with
    // less than 10 would bring the club nothing.
    AddClubXp(call, run.club, task.xp * ClubPart / 100);
}

// After a clock that was ahead: nobody works, or waits for the next task, until it has caught up.
void MendRuns(Call& call) {
    // SQL reckons the right-hand sides from the old row, so `ends - start` is still the full
    // length. A run from 1000 to 1600 becomes 400 to 1000 when the clock is back at 400.
    call.db.Run("UPDATE terr_runs SET ends = ends - start + ?1, start = ?1 WHERE start > ?1", call.now);
    // The wait then counts a full day from now instead of from a time still to come.
    call.db.Run("UPDATE terr_taken SET time = ?1 WHERE time > ?1", call.now);
}

void PayRuns(Call& call) {
    for (auto& run : FindRuns(call.db.Find(RUNS "WHERE ends <= ?", call.now))) Pay(call, run);
}
#undef RUNS

// What the phones see ---------------------------------------------------------------------------------------

NTerrRun Shown(const Run& run) {
    const auto& task = TaskOf(run.city, run.task);
    // `clubXp` has to be reckoned as in Pay, or the phone would promise another share than the
    // club gets.
    return {.city = run.city,
            .task = run.task,
            .xp = task.xp,
            .clubXp = task.xp * static_cast<int32_t>(ClubPart) / 100,
            .start = run.start,
            .end = run.ends,
            .reward = run.reward,
            .club = std::to_string(run.club),
            .name = task.name};
}

NTerrCity ShowCity(Call& call, int32_t city, const std::optional<Run>& run) {
    const auto& tier = War::TierOf(city);
    NTerrCity shown{
        .city = city, .bonus = tier.bonus, .pop = War::PopOf(city), .tierName = std::string(tier.name)};
    for (int32_t i = 0; i < War::TasksOf(city); i++) {
        const auto& task = TaskOf(city, i);
        const auto taken = call.db.Find(
            "SELECT time FROM terr_taken WHERE player = ? AND city = ? AND task = ?", call.me, city, i);
        shown.tasks.push_back({.task = i,
                               .minutes = task.minutes,
                               .xp = task.xp,
                               .name = task.name,
                               .desc = task.about,
                               .icon = task.icon,
                               .reward = RewardOf(city, task),
                               .readyAt = taken ? taken.Number(0) + Again : 0,
                               .running = run && run->city == city && run->task == i});
        // A task without a row has `readyAt` 0 and counts at once. One that is running was marked
        // as taken when it began, so it waits like the others.
        if (shown.tasks.back().readyAt <= call.now) shown.ready++;
    }
    return shown;
}

void Show(Call& call, NTerrRes& reply) {
    reply.now = call.now;
    // `paid` is 0 until Pay fills it in, so a running task adds nothing to the sum.
    const auto lately =
        call.db.Find("SELECT count(*), coalesce(sum(paid), 0) FROM terr_taken WHERE player = ? AND time > ?",
                     call.me, call.now - SecondsOfDay);
    reply.doneDay = static_cast<int32_t>(lately.Number(0));
    reply.earnedDay = lately.Number(1);
    const int64_t id = ClubOf(call, call.me);
    // Whoever has no club still gets the figures of his day, which are filled in above.
    if (!id) return;
    const Club club = FindClub(call, id);
    reply.inClub = true;
    reply.club = std::to_string(id);
    reply.tag = club.tag;
    reply.name = club.name;
    reply.color = club.color;
    reply.logo = club.logo;
    reply.bonus = WarBonus(call, id);
    const auto run = RunOf(call, call.me);
    if (run) reply.run = Shown(*run);
    for (const int32_t city : CitiesOf(call, id)) {
        reply.cities.push_back(ShowCity(call, city, run));
        reply.ready += reply.cities.back().ready;
        reply.total += War::TasksOf(city);
    }
}

void Start(Call& call, const NTerrStartReq& request, NTerrRes& reply) {
    const Club club = OwnClub(call);
    const int32_t city = request.city;
    NeedCity(city);
    if (HolderOf(call, city) != club.id) throw Refuse("Этот город больше не у вашего клуба");
    // Checked against this city and not the whole list: a task number that TaskOf knows may still
    // be one that the city does not offer.
    if (request.task < 0 || request.task >= War::TasksOf(city)) throw Refuse("Такого задания нет");
    // The key of terr_runs allows one run for each player, so without this check the insert below
    // would fail instead of naming the task that is in the way.
    if (const auto run = RunOf(call, call.me))
        throw Refuse(std::string("Сначала закончите «") + TaskOf(run->city, run->task).name + "»");
    // The day counts from the start of the task, not from its end. Exactly 24 hours later it is
    // free again, the same second in which ShowCity calls it ready.
    if (call.db.Find("SELECT 1 FROM terr_taken WHERE player = ? AND city = ? AND task = ? AND time > ?",
                     call.me, city, request.task, call.now - Again))
        throw Refuse("Это задание можно взять раз в 24 часа");
    const auto& task = TaskOf(city, request.task);
    // An older row for the same task may still be there. Replacing it also puts `paid` back to 0.
    call.db.Run("INSERT OR REPLACE INTO terr_taken(player, city, task, time) VALUES(?, ?, ?, ?)", call.me,
                city, request.task, call.now);
    call.db.Run(
        "INSERT INTO terr_runs(player, club, city, task, start, ends, reward) VALUES(?, ?, ?, ?, ?, ?, ?)",
        call.me, club.id, city, request.task, call.now, call.now + task.minutes * 60, RewardOf(city, task));
    Show(call, reply);
}

// Who takes it back when it is over has worked.
void Cancel(Call& call, const NEmpty&, NTerrRes& reply) {
    const auto run = RunOf(call, call.me);
    if (!run) throw Refuse("Сейчас у вас нет задания");
    // A run may be over and not yet paid when the request arrives; it is then paid as PayRuns
    // would do it. Before its end both rows go, so nothing is paid and the same task can be
    // started again at once.
    if (run->ends <= call.now) {
        Pay(call, *run);
    } else {
        call.db.Run("DELETE FROM terr_runs WHERE player = ?", call.me);
        call.db.Run("DELETE FROM terr_taken WHERE player = ? AND city = ? AND task = ?", call.me, run->city,
                    run->task);
    }
    Show(call, reply);
}

void AddRoutes(Routes& routes) {
    routes.Get<NTerrRes>("/api/territory", Show);
    routes.Post<NTerrStartReq, NTerrRes>("/api/territory/start", Start);
    routes.Post<NEmpty, NTerrRes>("/api/territory/cancel", Cancel, Routes::Access::Session,
                                  Transaction::Safe);
}

void Tables(Database& db) {
    // A run hangs on the membership and goes with it. What was taken hangs on the account, so
    // changing clubs does not shorten the wait for a task.
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS terr_runs(
            player INTEGER PRIMARY KEY REFERENCES club_members ON DELETE CASCADE, club INTEGER NOT NULL,
            city INTEGER NOT NULL, task INTEGER NOT NULL, start INTEGER NOT NULL, ends INTEGER NOT NULL,
            reward INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS terr_runs_ends ON terr_runs(ends);
        CREATE TABLE IF NOT EXISTS terr_taken(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, city INTEGER NOT NULL,
            task INTEGER NOT NULL, time INTEGER NOT NULL, paid INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY(player, city, task)) WITHOUT ROWID;
    )");
}

// Older rows neither block a task in Start nor count in the day that Show adds up. This holds as
// long as `Again` is no shorter than that day.
void CleanUp(Database& db, int64_t now) { db.Run("DELETE FROM terr_taken WHERE time < ?", now - Again); }

}  // namespace

// The last task that the city offers pays best, because the rewards in the list rise from row to
// row. For a city without tasks the index would be -1, and `at` would throw.
int64_t BestReward(int32_t city) { return RewardOf(city, TaskOf(city, War::TasksOf(city) - 1)); }

Feature TerritoryFeature() {
    return {.tables = Tables,
            .routes = {AddRoutes},
            .eachSecond = {PayRuns},
            .clockSetBack = {MendRuns},
            .cleanUp = {CleanUp}};
}

}  // namespace Server
