/*
 * Runs the careers of players in the services: joining, shifts, tasks, promotion and salaries. A
 * handler loads a Career with CareerOf, changes it in memory, stores it with Keep and answers
 * through Show; a change that Keep does not follow is lost. Finished duties raise counters in
 * Count, and these together with a waiting time open the way to Promote. What a rung asks and pays
 * is computed from its rank and the tables of the service, not stored with the player. The best
 * rank in each service is kept apart, so that it outlasts leaving.
 */
#include "server/Service/Careers.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "server/Notes/Notes.h"
#include "server/Season/Count.h"
#include "server/Service/BookOfService.h"

using Engine::Strings::Format;

namespace Server::Service {
namespace {

// Both are spans in the unit of call.now, to which they are added.
constexpr int64_t Month = NGsRes::PayDays * Data::GameDay, Gate = NGsRes::MonthsOnARung * Month;
// The number of a duty is its stage times ten plus its place, so 23 is place 3 of stage 2. A stage
// can therefore hold ten duties at most; an eleventh would take the first number of the next
// stage.
constexpr int32_t StageStep = 10;  // of the numbers of duties

// Stored as numbers in service_book and sent to the phones as such, so a new event goes at the end
// and the others keep their places.
enum Event : int32_t { Joined, Promoted, Left, Transferred, Restored };

// Duties are known to the phones by stage and place: a shift goes on though its player has risen meanwhile.
int32_t StageOf(const Info& service, int32_t rank) {
    // Climbs while the next stage begins at or below the rank, which needs the stages in rising
    // order of from. With stages from 0, 4 and 9, rank 5 gives stage 1. Ranks beyond the last
    // beginning stay in the last stage.
    int32_t stage = 0;
    while (stage + 1 < static_cast<int32_t>(service.stages.size()) &&
           rank >= service.stages[static_cast<size_t>(stage) + 1].from)
        stage++;
    return stage;
}
const Stage& StageAt(const Info& service, int32_t number) {
    return service.stages.at(static_cast<size_t>(number));
}
// Returns null for a number that names no duty, because the number may come from a request or from
// an older record. The test for negative numbers is needed: -10 would otherwise pass the
// comparison as stage -1 and make StageAt throw.
const Duty* DutyAt(const Info& service, int32_t number) {
    if (number < 0 || number / StageStep >= static_cast<int32_t>(service.stages.size())) return nullptr;
    const auto& duties = StageAt(service, number / StageStep).duties;
    const auto row = static_cast<size_t>(number % StageStep);
    return row < duties.size() ? &duties[row] : nullptr;
}

// The index of the highest rung, not the number of rungs: that is one more.
int32_t TopOf(const Info& service) { return static_cast<int32_t>(service.rungs.size()) - 1; }

// Tasks ----------------------------------------------------------------------------------------------------

// Each rung asks for duties of any kind, for one kind of them, and for special ones; more from rung to rung.
struct Tasks {
    // These point into the table of the service itself, and Count compares addresses to see
    // whether a duty is the wanted kind; a copy of a duty would not match.
    const Duty *kind = nullptr, *special = nullptr;
    // The order is any duty, the one kind, special duties. Career's done, the texts in ShowTasks
    // and the arrays in Count follow the same order.
    std::array<int32_t, 3> need{};
};

// Worked out anew at each call, so a change to the tables or to these numbers also changes what
// players already on a rung have to do.
Tasks TasksOf(const Info& service, int32_t rank) {
    Tasks tasks;
    std::vector<const Duty*> usual;
    // Each stage needs at least one usual duty, or the remainder below would divide by zero, and a
    // special one, since ShowTasks and Count use that pointer unchecked. Of several special duties
    // the last is taken.
    for (auto& duty : StageAt(service, StageOf(service, rank)).duties)
        duty.special ? void(tasks.special = &duty) : usual.push_back(&duty);
    // The wanted kind changes from rung to rung: with three usual duties, rank 4 asks for the one
    // at index 1.
    tasks.kind = usual[static_cast<size_t>(rank) % usual.size()];
    // Grows evenly from the lowest rung to the last one below the top, rounding down. With top
    // rank 10, rank 5 needs 3 + 9 * 5 / 9 = 8 duties and rank 9 needs all 12. The max keeps a
    // service of two rungs from dividing by zero.
    const auto grown = [&](int32_t first, int32_t last) {
        return first + (last - first) * rank / std::max(1, TopOf(service) - 1);
    };
    tasks.need = {grown(3, 12), grown(1, 5), grown(1, 4)};
    return tasks;
}

bool TasksDone(const Career& career) {
    const auto need = TasksOf(career.Place(), career.rank).need;
    // Compares place by place and holds when each counter has reached its need; counters may stand
    // above it.
    return std::ranges::equal(career.done, need, std::greater_equal());
}

void ShowTasks(const Career& career, NGsRes& reply) {
    const auto& service = career.Place();
    const auto tasks = TasksOf(service, career.rank);
    const auto quoted = [](const char* word, const Duty& duty) {
        return word + std::string(" «") + duty.name + "»";
    };
    const std::pair<const char*, std::string> texts[] = {
        {StageAt(service, StageOf(service, career.rank)).goal, service.words.anyDuty},
        {tasks.kind->goal, quoted(service.words.duty, *tasks.kind)},
        {tasks.special->goal, quoted(service.words.order, *tasks.special)}};
    for (size_t i = 0; i < tasks.need.size(); i++) {
        // Counters go on rising after a task is done, so they are capped for display: 5 of 3 is
        // shown as 3 of 3. The comparison for done relies on that cap.
        const int32_t have = std::min(career.done[i], tasks.need[i]);
        reply.tasks.push_back({.title = texts[i].first,
                               .text = texts[i].second,
                               .have = have,
                               .need = tasks.need[i],
                               .prize = Prize(career),
                               .done = have == tasks.need[i]});
    }
}

// The book -------------------------------------------------------------------------------------------------

void Write(Call& call, const Career& career, Event event, const std::string& text) {
    call.db.Run("INSERT INTO service_book(player, time, service, event, text) VALUES(?, ?, ?, ?, ?)",
                career.player, call.now, career.service, event, text);
}

// Names the rank that the career holds at this moment, so callers set the new rank first, by Begin
// or Stand.
std::string Said(const Career& career, const char* phrase) {
    return Format(phrase, {RankName(career.Place(), career.rank)});
}

// Coming and going -----------------------------------------------------------------------------------------

// The highest rank that he ever had there; -1 = he never was
int32_t BestRank(Call& call, int64_t player, int32_t service) {
    const auto row =
        call.db.Find("SELECT rank FROM service_ranks WHERE player = ? AND service = ?", player, service);
    return row ? static_cast<int32_t>(row.Number(0)) : -1;
}

// Who has served there may always come back.
bool Meets(Call& call, int64_t player, int32_t service) {
    // Any one of three is enough: the service asks for none before it, the player once reached the
    // needed rank in the one it names, or he has been in this one. A rank reached earlier counts
    // even after he has left.
    const auto& needs = Of(service).needs;
    return needs.service == Nowhere || BestRank(call, player, needs.service) >= needs.rank ||
           BestRank(call, player, service) >= 0;
}

// For the days since the last salary, when he has worked on any of them.
void Settle(Call& call, const Career& career) {
    // The field month counts shifts since the last payday, not time; without a shift nothing is
    // owed.
    if (career.month < 1) return;
    // The current pay month began one Month before payAt. A quarter of it served gives a quarter
    // of the pay. The clamp keeps a payday that has not been handled yet from giving more than one
    // full month. Multiplying before dividing matters, as the share alone would round down to 0.
    const int64_t served = std::clamp<int64_t>(call.now - (career.payAt - Month), 0, Month);
    Pay(call, career.player, PayOf(career.Place(), career.rank) * served / Month,
        std::string("расчёт · ") + career.Place().name);
}

// Has to run while the career still names the old service, because Keep files the rank and task
// counters under the service it finds there.
void StopWork(Call& call, Career& career) {
    LeaveCases(call, career.player);
    career.duty = -1;
    Keep(call, career);  // for the day he comes back
}

// A rung asks for time and tasks. Those that he did when he stood here before are done, and paid.
void Stand(Call& call, Career& career, int32_t rank) {
    // Callers store the result with Keep. The waiting time starts afresh even for someone who
    // returns to this rank.
    career.rank = rank;
    career.gateAt = call.now + Gate;
    // service_ranks holds one row for each service, that of the best rank, so counters come back
    // only when he stands on that very rank. Elsewhere they start from zero. A restored counter
    // already at its need brings no second bonus, since Count pays only at the moment of reaching
    // it.
    const auto before = call.db.Find(
        "SELECT done0, done1, done2 FROM service_ranks WHERE player = ? AND service = ? AND rank = ?",
        career.player, career.service, rank);
    for (int i = 0; i < 3; i++)
        career.done.at(static_cast<size_t>(i)) = before ? static_cast<int32_t>(before.Number(i)) : 0;
}

// Starts the clocks of rank and salary together. The totals of shifts and thanks are left alone,
// so they run on across services.
void Begin(Call& call, Career& career, int32_t service, int32_t rank) {
    career.service = service;
    Stand(call, career, rank);
    career.since = call.now;
    career.payAt = call.now + Month;
    career.month = 0;
    career.duty = -1;
}

void Join(Call& call, const NGsReq& request, NGsRes& reply) {
    auto career = CareerOf(call, call.me);
    if (request.f < 0 || request.f >= static_cast<int32_t>(All().size())) throw Refuse("Такой службы нет");
    const auto& service = Of(request.f);
    if (career.service == request.f) return Show(call, career, reply);  // he asks again: the answer was lost
    if (!Meets(call, call.me, request.f))
        throw Refuse(std::string("Требования не выполнены: ") + service.needs.text);

    // Taken before Begin puts the new service in place; afterwards the old name could no longer be
    // had from the career. An empty text later means that he came from no service.
    const std::string from = career.Serves() ? career.Place().words.outOf : "";
    // Settling needs the old rank, month and payday, which Begin overwrites.
    if (career.Serves()) {
        Settle(call, career);
        StopWork(call, career);
    }
    const int32_t best = BestRank(call, call.me, request.f);
    // Someone new has -1 and starts at rank 0; someone who returns gets his highest rank back.
    Begin(call, career, request.f, std::max(0, best));
    const std::string rank = RankName(service, career.rank),
                      restored = (service.levels ? "прежняя должность" : "прежнее звание");
    // A move from another service is written as a transfer even when an old rank is restored; the
    // text then says so. Restored stands for those who come back from no service.
    if (!from.empty())
        Write(call, career, Transferred,
              "Перевод " + from + " " + service.words.into + ", " +
                  (best >= 0 ? restored : std::string(service.levels ? "должность" : "звание")) + " «" +
                  rank + "»");
    else if (best >= 0)
        Write(call, career, Restored,
              std::string("Возвращение ") + service.words.into + ", " + restored + " «" + rank + "»");
    else
        Write(call, career, Joined, Said(career, service.words.inBook));
    Keep(call, career);

    reply.newsTitle = best >= 0 ? "С возвращением!" : "";
    reply.news = best >= 0 ? "За вами сохранили " + std::string(service.levels ? "должность" : "звание") +
                                 " «" + rank + "»."
                           : Said(career, service.words.joined);
    Show(call, career, reply);
}

// Asked twice, the second request finds him out of service and just shows the state.
void Leave(Call& call, const NGsReq&, NGsRes& reply) {
    auto career = CareerOf(call, call.me);
    if (career.Serves()) {
        Settle(call, career);
        StopWork(call, career);
        Write(call, career, Left,
              std::string("Уход ") + career.Place().words.outOf + " по собственному желанию, «" +
                  RankName(career.Place(), career.rank) + "»");
        // Cleared only after the book entry, which still needs the old service and rank. The Keep
        // that follows stores him as serving nowhere and empties the post beside his nick;
        // StopWork has already filed his rank.
        career.service = Nowhere;
        Keep(call, career);
    }
    Show(call, career, reply);
}

// Shifts ---------------------------------------------------------------------------------------------------

void Start(Call& call, const NGsReq& request, NGsRes& reply) {
    auto career = CareerOf(call, call.me);
    if (!career.Serves()) throw Refuse("Сначала поступите на службу");
    // The same request again is answered with the running shift, whose times are not touched.
    if (career.duty == request.k && career.OnDuty()) return Show(call, career, reply);
    if (career.OnDuty()) throw Refuse("Сначала закончите начатую смену");
    if (CaseInHand(call, call.me)) throw Refuse("Сначала завершите выезд");
    const auto* duty = DutyAt(career.Place(), request.k);
    // DutyAt accepts the duties of all stages, so the stage is compared as well: at stage 1 only
    // the numbers from 10 to 19 can pass.
    if (!duty || request.k / StageStep != StageOf(career.Place(), career.rank))
        throw Refuse("Такой смены для вас нет");
    career.duty = request.k;
    career.dutyFrom = call.now;
    career.dutyTo = call.now + duty->seconds;
    Keep(call, career);
    if (duty->crime != Crime::None) OpenCase(call, career, *duty);
    Show(call, career, reply);
}

void Finish(Call& call, const NGsReq&, NGsRes& reply) {
    auto career = CareerOf(call, call.me);
    if (!career.OnDuty()) return Show(call, career, reply);  // he asks again: the answer was lost
    if (call.now < career.dutyTo)
        throw Refuse("Смена ещё идёт: осталось " + Fmt::Timer(static_cast<double>(career.dutyTo - call.now)));
    const auto* duty = DutyAt(career.Place(), career.duty);
    career.duty = -1;
    // The running duty is looked up again by its number. If the table no longer has it, the shift
    // simply ends without being counted.
    if (duty) {
        // Count changes the career in memory and may pay a bonus; the Keep below stores both the
        // counters and the end of the shift.
        const auto paid = Count(call, career, duty, duty->special);
        reply.newsTitle = career.Place().words.dutyOver;
        reply.news = std::string("«") + duty->name + "» — засчитано. " +
                     (paid.empty() ? "В этом месяце смен: " + std::to_string(career.month) + "." : paid);
    }
    Keep(call, career);
    Show(call, career, reply);
}

// Nothing is counted for a shift given up. The case is dropped while the career still names the
// duty, and only then is the duty cleared.
void Cancel(Call& call, const NGsReq&, NGsRes& reply) {
    auto career = CareerOf(call, call.me);
    if (career.OnDuty()) {
        DropShiftCase(call, career);
        career.duty = -1;
        Keep(call, career);
    }
    Show(call, career, reply);
}

// The order of the tests matters: Place is asked for only when he serves, and the tasks only below
// the top rung, the range for which TasksOf grows its numbers.
bool MayRise(const Career& career, int64_t now) {
    return career.Serves() && career.rank < TopOf(career.Place()) && now >= career.gateAt &&
           TasksDone(career);
}

void Promote(Call& call, const NGsReq&, NGsRes& reply) {
    auto career = CareerOf(call, call.me);
    // MayRise covers this case and the next as well; they stand apart to give their own refusals.
    if (!career.Serves()) throw Refuse("Сначала поступите на службу");
    if (career.rank >= TopOf(career.Place())) throw Refuse("Выше подниматься некуда");
    if (!MayRise(career, call.now)) throw Refuse("Рапорт пока нельзя подать");
    // Raises the rank and starts a new waiting time, so the same request sent again finds gateAt
    // in the future and is refused instead of lifting him two rungs.
    Stand(call, career, career.rank + 1);
    Keep(call, career);
    Write(call, career, Promoted, Said(career, career.Place().words.risenInBook));
    reply.newsTitle = career.Place().words.promotion;
    reply.news = career.Place().words.promoted;
    Show(call, career, reply);
}

// What the phone shows -------------------------------------------------------------------------------------

// Where there is little room: beside his nick, in his profile, on the exchange
std::string ShortRank(const Info& service, int32_t rank) {
    return service.rungs.at(static_cast<size_t>(rank)).name + std::string(service.badgeEnd);
}

void ShowServices(Call& call, const Career& career, NGsRes& reply) {
    // Starts at zero for each service because the grouped query returns no row for one without
    // members.
    std::vector<int32_t> members(All().size());
    for (auto row = call.db.Find("SELECT service, count(*) FROM careers WHERE service >= 0 GROUP BY service");
         row; row.Next())
        members.at(static_cast<size_t>(row.Number(0))) = static_cast<int32_t>(row.Number(1));
    for (size_t i = 0; i < All().size(); i++) {
        const auto& service = All()[i];
        // The index in All is the number of the service everywhere: in the records, in this reply
        // and in what Join receives.
        const auto id = static_cast<int32_t>(i);
        reply.facs.push_back({.id = id,
                              .members = members[i],
                              .ranks = TopOf(service) + 1,
                              .best = BestRank(call, career.player, id),
                              .key = service.key,
                              .name = service.name,
                              .tag = service.tag,
                              .full = service.full,
                              .text = service.text,
                              .req = service.needs.text,
                              .first = ShortRank(service, 0),
                              .top = ShortRank(service, TopOf(service)),
                              .payFrom = PayOf(service, 0),
                              .payTo = PayOf(service, TopOf(service)),
                              .can = Meets(call, career.player, id),
                              .here = career.service == id,
                              .levels = service.levels});
    }
}

void ShowDuties(const Career& career, NGsRes& reply) {
    const auto& service = career.Place();
    // During a shift the list is that of the stage in which the shift began. Duty 13 is still
    // shown from stage 1, at place 3, after a rise into stage 2.
    const int32_t stage = career.OnDuty() ? career.duty / StageStep : StageOf(service, career.rank);
    int32_t number = stage * StageStep;
    for (auto& duty : StageAt(service, stage).duties)
        reply.duties.push_back({number++, duty.seconds, duty.name, duty.text, duty.special});
    if (!career.OnDuty()) return;
    // Here goes the place within the list just sent, while the entries of the list carry full
    // numbers.
    reply.duty = career.duty % StageStep;
    reply.dutyFrom = career.dutyFrom;
    reply.dutyAt = career.dutyTo;
}

void ShowWayUp(const Career& career, int64_t now, NGsRes& reply) {
    const auto& service = career.Place();
    for (int32_t rank = 0; rank <= TopOf(service); rank++) {
        const auto& rung = service.rungs[static_cast<size_t>(rank)];
        reply.ladder.push_back({RankName(service, rank), rung.post, rung.insignia, PayOf(service, rank)});
    }
    reply.top = career.rank == TopOf(service);
    // On the top rung there is no next one, so index rank + 1 below would lie outside the ladder.
    if (reply.top) return;
    const auto& next = reply.ladder[static_cast<size_t>(career.rank) + 1];
    reply.nextName = next.name;
    reply.nextPay = next.pay;
    reply.gateAt = career.gateAt;
    reply.canPromote = MayRise(career, now);
    ShowTasks(career, reply);
    // Counts what ShowTasks has just put into the reply, so it has to come after it.
    const auto left = std::ranges::count(reply.tasks, false, &NGsTask::done);
    if (left > 0)
        reply.why = "Осталось выполнить " + std::to_string(left) + " " +
                    Fmt::Plural(left, "задание", "задания", "заданий");
    else if (!reply.canPromote)
        reply.why = "Задания выполнены — дождитесь срока выслуги";
}

}  // namespace

// Ranks and pay --------------------------------------------------------------------------------------------

std::string RankName(const Info& service, int32_t rank) {
    return service.rungs.at(static_cast<size_t>(rank)).name + std::string(service.rankEnd);
}

// Each rung pays so many times more than the one below.
int64_t PayOf(const Info& service, int32_t rank) {
    // Grows by a constant factor and is rounded to thousands. From 50 000 to 200 000 over three
    // rungs the middle one pays 50 000 * 4^(1/2) = 100 000. A service needs at least two rungs, as
    // the rank is divided by the index of the top one.
    constexpr double step = 1000;
    const auto from = static_cast<double>(service.payFrom), to = static_cast<double>(service.payTo);
    return static_cast<int64_t>(std::round(from * std::pow(to / from, double(rank) / TopOf(service)) / step) *
                                step);
}

// A twentieth of the monthly pay: 5 000 for a pay of 100 000.
int64_t Prize(const Career& career) { return PayOf(career.Place(), career.rank) / 20; }

void Pay(Call& call, int64_t player, int64_t amount, const std::string& what) {
    // Settle can come to zero after a very short stay, and then nothing is delivered.
    if (amount > 0) Deliver(call, player, "money", "Служба: " + what, amount);
}

// Works on the career in memory, so the caller has to Keep it. Returns what was said of finished
// tasks, or an empty text when none was finished by this duty.
std::string Count(Call& call, Career& career, const Duty* duty, bool special) {
    career.month++;
    career.shifts++;
    Server::Count(call, career.player, "job");
    // On the top rung shifts still count towards the salary and the total, but there are no tasks
    // left.
    if (career.rank == TopOf(career.Place())) return "";
    const auto tasks = TasksOf(career.Place(), career.rank);
    // One duty can serve two tasks. A special one raises the first and third counters but never
    // the second, whose kind is chosen from the usual duties.
    const bool counts[] = {true, duty == tasks.kind, special};
    const char* titles[] = {StageAt(career.Place(), StageOf(career.Place(), career.rank)).goal,
                            tasks.kind->goal, tasks.special->goal};
    std::string told;
    for (size_t i = 0; i < career.done.size(); i++) {
        // The counter rises only where the duty counts, and the bonus falls due at the exact
        // moment of equality. With a need of 3 the third duty pays; the fourth makes it 4 and pays
        // nothing.
        if (!counts[i] || ++career.done[i] != tasks.need[i]) continue;
        Pay(call, career.player, Prize(career), std::string("премия · ") + titles[i]);
        told += (told.empty() ? "" : " ") + std::string("Задание «") + titles[i] + "» выполнено: премия " +
                Fmt::Short(Prize(career)) + ".";
    }
    // Thanks are given once for each rung: the text is filled only when a task was finished just
    // now, so later duties do not add more.
    if (!told.empty() && TasksDone(career)) career.thanks++;
    return told;
}

// Once for each month in which he has worked, however long nobody looked.
void PaySalaries(Call& call) {
    // The players are gathered first, and their records are then changed one by one.
    const auto due =
        call.db.Numbers("SELECT player FROM careers WHERE service >= 0 AND payAt <= ?", call.now);
    for (const int64_t player : due) {
        auto career = CareerOf(call, player);
        const auto& service = career.Place();
        // A payday without a shift since the last one brings neither money nor a note, but still
        // moves on.
        if (career.month > 0) {
            const int64_t pay = PayOf(service, career.rank);
            Pay(call, player, pay, std::string(service.words.salary) + " · " + service.name);
            NoteFor(call, player, AppId::Career, std::string("Служба: ") + service.words.salary,
                    "+" + Fmt::Rub(pay) + " · " + RankName(service, career.rank));
        }
        career.month = 0;
        // Moves payday by whole months to the first one after now, keeping its rhythm. With a
        // Month of 30, payday 100 and now 170, it gets (70 / 30 + 1) * 30 = 90 more and stands at
        // 190.
        career.payAt += ((call.now - career.payAt) / Month + 1) * Month;
        Keep(call, career);
    }
}

// After a clock that was ahead: what began then begins now. A shift and its case go together.
void MendCareerTimes(Call& call) {
    // The right-hand sides all see the old values, so dutyTo is moved by the old dutyFrom. At now
    // 100 a shift from 160 to 190 becomes one from 100 to 130 and keeps its length. Paydays and
    // waiting times are cut to the longest they could be if they began now.
    call.db.Run(
        "UPDATE careers SET since = min(since, ?1), payAt = min(payAt, ?2), gateAt = min(gateAt, ?3), "
        "dutyTo = dutyTo - max(0, dutyFrom - ?1), dutyFrom = min(dutyFrom, ?1) "
        "WHERE payAt > ?2 OR gateAt > ?3 OR dutyFrom > ?1",
        call.now, call.now + Month, call.now + Gate);
    // Moves the end of a case by as much as its beginning, the same way as for shifts, so that the
    // time left for it stays the same.
    call.db.Run(
        "UPDATE service_cases SET until = until - max(0, at - ?1), at = min(at, ?1), copAt = min(copAt, ?1) "
        "WHERE at > ?1 OR copAt > ?1",
        call.now);
}

// The record -----------------------------------------------------------------------------------------------

Career CareerOf(Call& call, int64_t player) {
    Career career{.player = player};
    const auto row = call.db.Find(
        "SELECT service, rank, since, gateAt, payAt, month, shifts, thanks, duty, dutyFrom, dutyTo, done0, "
        "done1, done2 FROM careers WHERE player = ?",
        player);
    // A player without a record gets a Career as its defaults make it, with his number set, so
    // callers need not treat him apart.
    if (!row) return career;
    int column = 0;
    // Reads the next column at each call, so the members below have to stand in the order of the
    // SELECT. They are split into several lists because one braced list can hold pointers to one
    // type only.
    const auto next = [&](auto& member) {
        member = static_cast<std::remove_reference_t<decltype(member)>>(row.Number(column++));
    };
    for (auto* member : {&career.service, &career.rank}) next(*member);
    for (auto* member : {&career.since, &career.gateAt, &career.payAt}) next(*member);
    for (auto* member : {&career.month, &career.shifts, &career.thanks, &career.duty}) next(*member);
    for (auto* member : {&career.dutyFrom, &career.dutyTo}) next(*member);
    for (auto& member : career.done) next(member);
    return career;
}

// With it what others see of him, so that nobody has to look it up for each of his messages
void Keep(Call& call, const Career& c) {
    // Replaces the whole row, so the career given here must have been loaded in full by CareerOf;
    // any field left at its default would overwrite the stored one.
    call.db.Run(
        "INSERT OR REPLACE INTO careers(player, service, rank, since, gateAt, payAt, month, shifts, thanks, "
        "duty, dutyFrom, dutyTo, done0, done1, done2) VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        c.player, c.service, c.rank, c.since, c.gateAt, c.payAt, c.month, c.shifts, c.thanks, c.duty,
        c.dutyFrom, c.dutyTo, c.done[0], c.done[1], c.done[2]);
    call.db.Run("UPDATE accounts SET post = ?, postKey = ? WHERE id = ?",
                c.Serves() ? ShortRank(c.Place(), c.rank) : "", c.Serves() ? c.Place().key : "", c.player);
    // The row is changed only by an equal or higher rank. Someone with best rank 5 who is
    // appointed to 3 keeps 5 on file and gets it back on his next return. At an equal rank the
    // task counters are brought up to date.
    if (c.Serves())
        call.db.Run(
            "INSERT INTO service_ranks(player, service, rank, done0, done1, done2) VALUES(?, ?, ?, ?, ?, ?) "
            "ON CONFLICT DO UPDATE SET rank = excluded.rank, done0 = excluded.done0, done1 = excluded.done1, "
            "done2 = excluded.done2 WHERE excluded.rank >= rank",
            c.player, c.service, c.rank, c.done[0], c.done[1], c.done[2]);
}

std::vector<NGsBook> BookOf(Call& call, int64_t player, int most) {
    std::vector<NGsBook> book;
    // Sorted by id rather than time, so the order is that of writing even if the clock was set
    // back.
    for (auto row = call.db.Find("SELECT time, service, event, text FROM service_book WHERE player = ? "
                                 "ORDER BY id DESC LIMIT ?",
                                 player, most);
         row; row.Next())
        book.push_back({row.Number(0), static_cast<int32_t>(row.Number(1)),
                        static_cast<int32_t>(row.Number(2)), row.Text(3)});
    return book;
}

void Show(Call& call, const Career& career, NGsRes& reply) {
    ShowServices(call, career, reply);
    reply.book = BookOf(call, career.player, NGsRes::BookLength);
    reply.thanks = career.thanks;
    reply.shifts = career.shifts;
    // Everything below needs a service to look into. Others get the list of services, the book and
    // their totals.
    if (!career.Serves()) return;

    const auto& service = career.Place();
    const auto& rung = service.rungs.at(static_cast<size_t>(career.rank));
    reply.fac = career.service;
    reply.rank = career.rank;
    reply.ranks = TopOf(service) + 1;
    reply.key = service.key;
    reply.facName = service.name;
    reply.facFull = service.full;
    reply.rankName = RankName(service, career.rank);
    reply.rankSub = rung.post;
    reply.ins = rung.insignia;
    reply.pill = StageAt(service, StageOf(service, career.rank)).name;
    reply.pay = PayOf(service, career.rank);
    reply.payAt = career.payAt;
    reply.since = career.since;
    reply.month = career.month;
    reply.levels = service.levels;
    ShowDuties(career, reply);
    ShowWayUp(career, call.now, reply);
    ShowCases(call, career, reply);
}

void AddCareerRoutes(Routes& routes) {
    routes.Get<NGsRes>("/api/gs",
                       [](Call& call, NGsRes& reply) { Show(call, CareerOf(call, call.me), reply); });
    // What pays is on the disk before the phone hears of it.
    const auto post = [&](const char* path, void (*run)(Call&, const NGsReq&, NGsRes&),
                          Transaction::Durability durability) {
        routes.Post<NGsReq, NGsRes>(path, run, Routes::Access::Session, durability);
    };
    // Joining and leaving can pay too: both settle the old service.
    post("/api/gs/join", Join, Transaction::Safe);
    post("/api/gs/leave", Leave, Transaction::Safe);
    post("/api/gs/duty", Start, Transaction::Fast);
    post("/api/gs/finish", Finish, Transaction::Safe);
    post("/api/gs/cancel", Cancel, Transaction::Fast);
    post("/api/gs/promote", Promote, Transaction::Fast);
}

// Unlike Join it asks neither for the needs of the service nor for the best rank he had there; the
// given rank holds as it is. It also takes the service he is already in, which restarts his
// waiting time and payday.
void Appoint(Call& call, int64_t player, int32_t service, int32_t rank) {
    auto career = CareerOf(call, player);
    if (career.Serves()) {
        Settle(call, career);
        StopWork(call, career);
    }
    // Dismissal writes nothing into the book. StopWork has filed the rank by now, so he may come
    // back to it.
    if (service == Nowhere) {
        career.service = Nowhere;
        return Keep(call, career);
    }
    if (rank < 0 || rank > TopOf(Of(service))) throw Refuse("That service has no such rank");
    Begin(call, career, service, rank);
    Write(call, career, Joined, Said(career, career.Place().words.inBook));
    Keep(call, career);
}

}  // namespace Server::Service
