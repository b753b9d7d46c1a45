// Shifts: a worker takes one, and when its time is over its business earns and he is paid, in one step. His
// phone says when; what no phone finishes is settled after an hour.
#include <algorithm>
#include <array>

#include "Engine/Strings.h"
#include "server/Clubs/Clubs.h"
#include "server/Notes/Notes.h"
#include "server/Works/Works.h"

namespace Server {
namespace {

// Carries a shift from its start to its pay. Start writes a row with the end time and salary of
// that moment; FinishOwn, Cancel, PayShifts and SettleShifts end it through Pay, which books the
// work on the firm, counts it for the worker, deletes the row and delivers the money. Bots have no
// row: they enter at Work and Employ. Work, Employ and TellOfSupplies change the caller's Firm in
// memory, so the caller has to Keep it afterwards, as Finish does.
constexpr int64_t ClockSlack = 2, SettledAfter = 3600, Week = 7 * SecondsOfDay;  // seconds

constexpr std::array<const char*, Bots> botNames{"Алексей К.", "Мария С.", "Дмитрий П.", "Ольга В.",
                                                 "Сергей Н.",  "Анна Б.",  "Иван Т.",    "Елена Р.",
                                                 "Никита Л.",  "Юлия М.",  "Павел Г.",   "Дарья Ф."};

// pay is the salary agreed at the start, before any VIP share.
struct Shift {
    int64_t id = 0, player = 0, firm = 0, ends = 0, pay = 0;
    size_t position = 0;
};
// Goes by column number: the order in SHIFTS, here and in Shift has to stay the same.
Shift Read(const Row& row) {
    return {row.Number(0), row.Number(1), row.Number(2),
            row.Number(3), row.Number(4), static_cast<size_t>(row.Number(5))};
}
#define SHIFTS "SELECT id, player, work, ends, pay, pos FROM work_shifts "

// Two sums are at work: for a salary of 1000 the firm is charged 1000, while a VIP receives 1500.
// The extra never touches the till.
int64_t Pay(Call& call, Firm& firm, const Shift& shift) {
    const auto& type = firm.Type();
    const int64_t pay = PayOfShift(call, shift.player, shift.pay);
    Work(call, firm, shift.position, shift.pay, false);
    // The end of the shift, not the moment of payment: one settled hours late must not look recent
    // to SendBots. The max keeps an older shift from setting it back.
    firm.realAt = std::max(firm.realAt, shift.ends);
    Employ(call, firm, shift.player, shift.position, pay);
    // One row serves all days: after 8 shifts yesterday the count restarts at 0 and becomes 1. The
    // day is that of payment, not of the start.
    call.db.Run(
        "INSERT INTO work_days VALUES(?1, ?2, 1) ON CONFLICT DO UPDATE SET "
        "shifts = iif(day = ?2, shifts, 0) + 1, day = ?2",
        shift.player, MoscowDay(call.now));
    // With the row gone, a repeated request finds no shift and is not paid twice.
    call.db.Run("DELETE FROM work_shifts WHERE id = ?", shift.id);
    Deliver(call, shift.player, "money",
            "Зарплата: " + firm.name + " — " + type.positions.at(shift.position).name, pay, type.name,
            firm.id);
    return pay;
}

// TellOfSupplies comes before Keep because it sets toldEmpty on the firm.
int64_t Finish(Call& call, const Shift& shift) {
    auto firm = NeedFirm(call, shift.firm);
    const int64_t pay = Pay(call, firm, shift);
    TellOfSupplies(call, firm);
    Keep(call, firm);
    return pay;
}

void NeedPromotion(Call& call, const Firm& firm, size_t position) {
    // Position 0 is tested first, as position - 1 would wrap around there. Only shifts in the
    // position just below, in this same firm, count.
    if (position == 0 || ShiftsOn(call, firm.id, call.me, position - 1) >= ShiftsForPromotion) return;
    throw Refuse("Сначала отработайте " + std::to_string(ShiftsForPromotion) + " смен на «" +
                 firm.Type().positions.at(position - 1).name + "»");
}

// Routes --------------------------------------------------------------------------------------------------

void Start(Call& call, const NWorkReq& request, NWorksRes& reply) {
    const auto firm = NeedFirm(call, Engine::Strings::ToInt(call.arg).value_or(0));
    const auto& type = firm.Type();
    if (firm.owner == call.me) throw Refuse("В своём бизнесе работают другие");
    if (call.db.Find("SELECT 1 FROM work_shifts WHERE player = ?", call.me)) throw Refuse("Вы уже на смене");
    if (!firm.open) throw Refuse("Работодатель закрыл приём сотрудников");
    const auto position = static_cast<size_t>(request.pos);
    if (request.pos < 0 || position >= type.positions.size()) throw Refuse("Такой должности нет");
    // If the phone showed 900 and the salary is now 800, he is refused; if it is 1000, he starts
    // and gets the 1000.
    if (request.salary > firm.salaries.at(position))  // an older phone names none
        throw Refuse("Работодатель снизил зарплату — проверьте ещё раз");
    NeedLevel(call, LevelOfPosition(position), "На эту должность берут");
    NeedPromotion(call, firm, position);
    if (ShiftsToday(call, call.me) >= ShiftsADay)
        throw Refuse("Сегодня вы отработали все " + std::to_string(ShiftsADay) +
                     " смен. Новые — после 00:00 МСК");
    // End and pay are fixed here, so a salary changed during the shift does not touch it.
    call.db.Run("INSERT INTO work_shifts(player, work, pos, start, ends, pay) VALUES(?, ?, ?, ?, ?, ?)",
                call.me, firm.id, request.pos, call.now, call.now + type.secs, firm.salaries.at(position));
    ShowOwn(call, reply);
}

void FinishOwn(Call& call, const NEmpty&, NWorksRes& reply) {
    const auto row = call.db.Find(SHIFTS "WHERE player = ?", call.me);
    if (!row) throw Refuse(NWorksRes::NoShift);
    const auto shift = Read(row);
    // With an end at 1000, a call at 998 passes and one at 997 does not.
    if (shift.ends > call.now + ClockSlack) throw Refuse("Смена ещё идёт");
    reply.paidOut = Finish(call, shift);
    ShowOwn(call, reply);
}

// Who leaves when it is over has worked: his phone was late to say so.
void Cancel(Call& call, const NEmpty&, NWorksRes& reply) {
    // After Finish the row is already gone and the DELETE below finds nothing. A shift still
    // running is just dropped: no pay, no count for the day.
    if (const auto row = call.db.Find(SHIFTS "WHERE player = ?", call.me))
        if (const auto shift = Read(row); shift.ends <= call.now + ClockSlack)
            reply.paidOut = Finish(call, shift);
    call.db.Run("DELETE FROM work_shifts WHERE player = ?", call.me);
    ShowOwn(call, reply);
}

// Reads all rows before the first is paid, since Pay deletes from the table being read.
std::vector<Shift> FindShifts(Row row) {
    std::vector<Shift> shifts;
    for (; row; row.Next()) shifts.push_back(Read(row));
    return shifts;
}

}  // namespace

void Work(Call& call, Firm& firm, size_t position, int64_t salary, bool bot) {
    // Asked before supplies are taken: a stock of exactly SuppliesOfShift still counts as enough.
    const int64_t revenue = RevenueOfShift(call, firm, position, firm.supplies >= SuppliesOfShift);
    // A smaller rest is used up whole, so supplies never fall below zero here.
    const int32_t used = std::min(firm.supplies, SuppliesOfShift);
    firm.supplies -= used;
    firm.shifts++;
    firm.revenue += revenue;
    firm.paid += salary;
    firm.today.revenue += revenue;
    firm.today.paid += salary;
    firm.today.supplies += firm.Type().SupplyPrice() * used / FullStock;
    (bot ? firm.today.bots : firm.today.players)++;

    // A plant pays the salary from its till too, but its revenue becomes goods instead of money.
    firm.till -= salary;
    if (firm.Type().plant)
        Store(call, firm, revenue * 100 / StatePays);
    else
        firm.till += revenue;
    OrderSupplies(call, firm);
}

// One note for each time supplies run out: toldEmpty holds back the next until a call finds enough
// again.
void TellOfSupplies(Call& call, Firm& firm) {
    const bool empty = firm.supplies < SuppliesOfShift;
    if (empty && !firm.toldEmpty)
        NoteFor(call, firm.owner, AppId::Biz, "Бизнес без запасов",
                "«" + firm.name + "»: выручка падает в три раза. Пополните запасы");
    firm.toldEmpty = empty;
}

void Employ(Call& call, Firm& firm, int64_t worker, size_t position, int64_t salary) {
    call.db.Run(
        "INSERT INTO work_staff VALUES(?1, ?2, ?3, 1, ?4, ?5) ON CONFLICT DO UPDATE SET "
        "shifts = shifts + 1, earned = earned + ?4, last = ?5",
        firm.id, worker, position, salary, call.now);
    CountWorkers(call, firm);
}

// A worker has a row for each position, hence DISTINCT; bots have negative ids and are left out.
void CountWorkers(Call& call, Firm& firm) {
    firm.workersWeek = static_cast<int32_t>(
        call.db
            .Find("SELECT count(DISTINCT player) FROM work_staff WHERE work = ? AND player > 0 AND last > ?",
                  firm.id, call.now - Week)
            .Number(0));
}

// VIP is looked up at payment, not at the start. Halves are dropped: 1001 becomes 1501.
int64_t PayOfShift(Call& call, int64_t player, int64_t salary) {
    return IsVip(call, player) ? salary * 3 / 2 : salary;
}

int64_t ShiftsToday(Call& call, int64_t player) {
    return call.db
        .Find("SELECT shifts FROM work_days WHERE player = ? AND day = ?", player, MoscowDay(call.now))
        .Number(0);
}

// Takes a bot's negative id: -1 is the first name, -2 the second.
std::string BotName(int64_t worker) { return botNames.at(static_cast<size_t>(-worker - 1) % Bots); }

int64_t ShiftsOn(Call& call, int64_t firm, int64_t player, size_t position) {
    return call.db
        .Find("SELECT shifts FROM work_staff WHERE work = ? AND player = ? AND pos = ?", firm, player,
              position)
        .Number(0);
}

// Pays every shift of the firm in full, also those not yet over. Works on the caller's firm and
// leaves Keep to him.
void PayShifts(Call& call, Firm& firm) {
    for (auto& shift : FindShifts(call.db.Find(SHIFTS "WHERE work = ?", firm.id))) Pay(call, firm, shift);
}

void SettleShifts(Call& call) {
    // Finish loads the firm anew each time, so two shifts of one firm add up instead of
    // overwriting each other.
    for (auto& shift : FindShifts(call.db.Find(SHIFTS "WHERE ends < ?", call.now - SettledAfter)))
        Finish(call, shift);
}
#undef SHIFTS

void AddShiftRoutes(Routes& routes) {
    routes.Post<NEmpty, NWorksRes>("/api/works/shift/finish", FinishOwn, Routes::Access::Session,
                                   Transaction::Safe);
    routes.Post<NEmpty, NWorksRes>("/api/works/shift/cancel", Cancel, Routes::Access::Session,
                                   Transaction::Safe);
    routes.Post<NWorkReq, NWorksRes>("/api/works/{}/shift", Start);
}

}  // namespace Server
