// The newcomer's tasks: what to try next after the tutorial, each paid once for each account.
#include <algorithm>

#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireStart.h"
#include "server/Features.h"

namespace Server {
namespace {

// What a phone has told of its player, or what he did here
bool Counted(Call& call, const char* kind) {
    return bool(call.db.Find("SELECT 1 FROM counters WHERE account = ? AND kind = ?", call.me, kind));
}
// A garage that cannot be read as JSON becomes an empty one, so the tasks that look into it fall
// back on their counters instead of failing.
NGarage GarageOf(Call& call) {
    const auto garage = call.db.Find("SELECT garage FROM papers WHERE account = ?", call.me).Text(0);
    return Engine::Json::Read<NGarage>(garage).value_or(NGarage());
}

struct Task {
    const char *id, *title, *hint;
    int64_t reward;
    bool (*done)(Call& call);  // as far as the server can know
};
// The id is what start_tasks remembers. Under a changed id a task would count as unpaid, and
// players could claim its reward again. The order here is the order in which the phone gets them.
const Task tasks[] = {
    {"job", "Первая подработка", "Откройте «Подработку» и отработайте одну смену", 5'000,
     [](Call& call) { return Counted(call, "job"); }},
    {"buy", "Первая машина", "Выиграйте торги на «Аукционе»: там дешевле рынка", 10'000,
     [](Call& call) { return Counted(call, "buy") || !GarageOf(call).cars.empty(); }},
    {"register", "Машина на учёте", "Поставьте машину на учёт: «Zezodezi» → «Регистрация ТС»", 15'000,
     [](Call& call) {
         // The counter or the garage is enough by itself, so a task can be claimed when just one
         // of the two shows it.
         return Counted(call, "register") || std::ranges::any_of(GarageOf(call).cars, &NCar::registered);
     }},
    {"list", "Первая продажа", "Выставьте машину на продажу: «Гараж» → «Продать»", 20'000,
     [](Call& call) {
         return Counted(call, "sale") || call.db.Find("SELECT 1 FROM deals WHERE seller = ?", call.me) ||
                !GarageOf(call).cars.empty();  // one for sale stands there too
     }},
    {"chat", "Знакомство", "Напишите в общий чат «Телеги»: там помогают новичкам", 5'000,
     [](Call& call) {
         return bool(call.db.Find("SELECT 1 FROM messages WHERE channel = 'global' AND sender = ?", call.me));
     }},
    // Who has looked in there has done it.
    {"realty", "Своя крыша", "Загляните в «Недвижимость»: квартира приносит деньги каждый день", 20'000,
     [](Call&) { return true; }},
    {"biz", "Моё дело", "Откройте «Моё дело» и узнайте, как вырасти до компании", 25'000,
     [](Call&) { return true; }},
};

// The primary key is what keeps a reward from being paid twice; Claim leans on it. The rows go
// when the account is deleted.
void Tables(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS start_tasks(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, task TEXT NOT NULL,
            PRIMARY KEY(player, task)) WITHOUT ROWID;
    )");
}

// Done means here that the reward was taken, not that the condition holds: a task fulfilled but
// not yet claimed is shown as open.
void Show(Call& call, NStartRes& reply) {
    for (auto& task : tasks)
        reply.tasks.push_back(
            {.id = task.id,
             .title = task.title,
             .hint = task.hint,
             .reward = task.reward,
             .done = bool(
                 call.db.Find("SELECT 1 FROM start_tasks WHERE player = ? AND task = ?", call.me, task.id))});
}

void Claim(Call& call, const NStartReq& request, NStartRes& reply) {
    const auto task = std::ranges::find(tasks, request.id, &Task::id);
    if (task == std::end(tasks)) throw Refuse("Такого задания нет");
    if (!task->done(call))
        throw Refuse("Сервер ещё не видит, что задание выполнено. Попробуйте через минуту");
    // The insert is itself the test for an earlier claim: a second one meets the primary key, is
    // ignored and changes no row, which Run reports as zero. It has to stay before Deliver, or a
    // repeated request would be paid again.
    if (!call.db.Run("INSERT OR IGNORE INTO start_tasks VALUES(?, ?)", call.me, task->id))
        throw Refuse("Награда уже получена");
    Deliver(call, call.me, "money", std::string("Задание новичка: ") + task->title, task->reward);
    reply.note = std::string("«") + task->title + "» — награда придёт на счёт через пару секунд";
    // Read after the insert, so the reply already shows this task as done.
    Show(call, reply);
}

void AddRoutes(Routes& routes) {
    routes.Get<NStartRes>("/api/start", Show);
    routes.Post<NStartReq, NStartRes>("/api/start/claim", Claim, Routes::Access::Session, Transaction::Safe);
}

}  // namespace

Feature StartTasksFeature() { return {.tables = Tables, .routes = {AddRoutes}}; }

}  // namespace Server
