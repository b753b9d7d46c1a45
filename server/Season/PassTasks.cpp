// The tasks of the pass: five of the day, five of the week, ten of the season. A task has no state of its
// own: it is done when what was counted since its time began reaches its goal, and that happens once.
#include <algorithm>

#include "Game/Chance/Spins.h"
#include "server/Season/Count.h"
#include "server/Season/Pass.h"

namespace Server {
namespace {

enum Span { OfDay, OfWeek, OfSeason };
constexpr int32_t Points[] = {60, 250, 500};

struct Task {
    Span span;
    int32_t group;  // each day and week has one task of every group, they take turns; a season has all
    const char *cat, *kind;
    int64_t goal;
    const char* title;
};
// In the order in which players read them: first what one can do alone and with little money.
constexpr Task tasks[] = {
    {OfDay, 2, "Deruvuzi", "job", 5, "Отработайте 5 смен — клубу они тоже в зачёт"},
    {OfDay, 0, "Ставки", "bet", 3, "Сделайте 3 ставки на матчи"},
    {OfDay, 0, "Divazida", "spin", 3, "Испытайте удачу в Divazida 3 раза"},
    {OfDay, 1, "Торги", "lot", 1, "Выиграйте лот на «Аукционе» или контейнер"},
    {OfDay, 1, "ReruDuvo", "deal", 1, "Купите или продайте машину на «ReruDuvo»"},
    {OfDay, 2, "Бизнес", "earn", 500'000, "Заработайте 500 000 ₽"},
    {OfDay, 3, "Темки", "crime", 2, "Проверните 2 темки"},
    {OfDay, 3, "Рынок", "plate", 1, "Купите или продайте номер на «Рынке»"},
    {OfDay, 4, "Подарки", "gift", 1, "Подарите подарок дня"},
    {OfDay, 4, "Биржа", "share", 1, "Купите или продайте акции на «Бирже»"},

    {OfWeek, 2, "Deruvuzi", "taxi", 25, "Выполните 25 заказов такси — клубу они тоже в зачёт"},
    {OfWeek, 0, "Ставки", "bet", 15, "Сделайте 15 ставок на матчи"},
    {OfWeek, 0, "Divazida", "spin", 15, "Испытайте удачу в Divazida 15 раз"},
    {OfWeek, 3, "Темки", "street", 4, "Проверните 4 покупки на чёрном рынке"},
    {OfWeek, 1, "Торги", "bid", 10, "Сделайте 10 ставок в «Аукционе Live»"},
    {OfWeek, 1, "ReruDuvo", "deal", 4, "Проведите 4 сделки на «ReruDuvo»"},
    {OfWeek, 2, "Бизнес", "business", 3, "Вложитесь в бизнес 3 раза: офис, производство, стройка"},
    {OfWeek, 3, "Рынок", "plate", 3, "Проведите 3 сделки на «Рынке» номеров"},
    {OfWeek, 4, "Подарки", "gift", 4, "Сделайте 4 подарка за неделю"},
    {OfWeek, 4, "Биржа", "share", 5, "Проведите 5 сделок с акциями"},

    {OfSeason, 0, "Ставки", "bet", 100, "Сделайте 100 ставок на матчи"},
    {OfSeason, 1, "Divazida", "spin", 60, "Испытайте удачу в Divazida 60 раз"},
    {OfSeason, 2, "Торги", "lot", 40, "Выиграйте 40 лотов и контейнеров"},
    {OfSeason, 3, "Deruvuzi", "earn", 100'000'000, "Заработайте 100 млн ₽ — клубу они тоже в зачёт"},
    {OfSeason, 4, "Бизнес", "business", 15, "Вложитесь в бизнес 15 раз"},
    {OfSeason, 5, "Биржа", "share", 25, "Проведите 25 сделок с акциями"},
    {OfSeason, 6, "ReruDuvo", "deal", 20, "Проведите 20 сделок на «ReruDuvo»"},
    {OfSeason, 7, "Рынок", "plate", 12, "Проведите 12 сделок на «Рынке» номеров"},
    {OfSeason, 8, "Темки", "crime", 60, "Проверните 60 темок"},
    {OfSeason, 9, "Подарки", "gift", 15, "Сделайте 15 подарков"},
};

int64_t TurnOf(Span span, int64_t now) {
    return span == OfDay ? MoscowDay(now) : span == OfWeek ? MoscowWeek(now) : 0;
}

// Where a task has a partner, the partner stands in for it until the player's level allows it.
bool Open(const Task& task, int32_t level) {
    return task.span == OfSeason || task.kind != std::string_view("spin") || level >= Game::SpinLevel;
}

// The groups do not change in step: each day holds something for a beginner.
std::vector<const Task*> Chosen(Call& call, int64_t player, int64_t now) {
    const auto level =
        static_cast<int32_t>(call.db.Find("SELECT level FROM accounts WHERE id = ?", player).Number(0));
    std::vector<const Task*> chosen;
    for (auto& task : tasks) {
        const auto takesTurns = [&](const Task& other) {
            return other.span == task.span && other.group == task.group && Open(other, level);
        };
        if (!takesTurns(task)) continue;
        const auto size = std::ranges::count_if(tasks, takesTurns);
        const auto place = std::count_if(std::begin(tasks), &task, takesTurns);
        if ((TurnOf(task.span, now) + task.group) % size == place) chosen.push_back(&task);
    }
    return chosen;
}

// Nobody can give a second gift on one day.
std::string TitleOf(const Task& task) {
    const auto limit = LimitOfDay(task.kind, task.goal);
    return task.title + (limit.empty() || limit == "1" ? "" : " (до " + limit + " в день)");
}

// The first day whose deeds count: none from before the season
int64_t Since(Span span, int64_t now) {
    const int64_t season = MoscowDay(PassSeasonAt(now).begins);
    const int64_t monday = MoscowWeek(now) * 7 - 3;
    return std::max(season, span == OfDay ? MoscowDay(now) : span == OfWeek ? monday : season);
}

}  // namespace

// When the season is over they stand as they did at its end: nothing counts any more.
std::vector<NBpTask> PassTasksOf(Call& call, int64_t player) {
    std::vector<NBpTask> shown;
    const int64_t ends = PassSeasonAt(call.now).ends, moment = std::min(call.now, ends - 1);
    for (auto* task : Chosen(call, player, moment)) {
        const int64_t done = DoneSince(call, player, task->kind, Since(task->span, moment), MoscowDay(ends));
        shown.push_back({.id = std::string(task->kind) + std::to_string(task->span),
                         .title = TitleOf(*task),
                         .cat = task->cat,
                         .span = task->span,
                         .xp = Points[task->span],
                         .goal = task->goal,
                         .prog = std::min(done, task->goal),
                         .done = done >= task->goal});
    }
    return shown;
}

void CountForPass(Call& call, int64_t player, const std::string& kind, int64_t amount) {
    if (PassSeasonAt(call.now).Over(call.now)) return;
    for (auto* task : Chosen(call, player, call.now)) {
        if (task->kind != kind) continue;
        const int64_t before = DoneSince(call, player, kind, Since(task->span, call.now));
        if (before < task->goal && before + amount >= task->goal)
            AddPassPoints(call, player, Points[task->span]);
    }
}

}  // namespace Server
