// What businesses do by themselves, with all phones off: accountants pay out, bots take shifts beside the
// players, and at midnight a day of work ends. After a time without a server everything is done once.
#include <algorithm>

#include "Engine/Random.h"
#include "Game/Fmt.h"
#include "server/Notes/Notes.h"
#include "server/Works/Works.h"

namespace Server {
namespace {

constexpr int64_t BotsStayFor = 3600;  // seconds after the last player's shift
constexpr int64_t IncomeTax = 15;      // percent
constexpr int32_t DaysUntilSold = 7, DaysUntilWarned = 5, MostAtOnce = 100;

void PayOut(Call& call, Firm& firm) {
    const int64_t forSupplies = firm.autoSupply && firm.autoOn ? firm.Type().SupplyPrice() : 0;
    const int64_t profit = firm.till - (firm.keep > 0 ? firm.keep : forSupplies);
    if (profit < 1) return;
    const int64_t income = IsVip(call, firm.owner) ? profit : profit - profit * IncomeTax / 100;
    firm.till -= profit;
    firm.paidOut += income;
    DeliverMore(call, firm.owner, "Выручка: " + firm.name, income, firm.id);
}

std::string Why(int32_t days, bool loss) {
    return std::to_string(days) + (loss ? " дней подряд в убытке" : " дней без живых работников");
}

void SellForDebts(Call& call, const Firm& firm) {
    const bool loss = firm.lossDays >= firm.idleDays;
    const int64_t sum = EndFirm(call, firm, SoldForDebts);
    Deliver(call, firm.owner, "money", "Продажа бизнеса: " + firm.name, sum, "", firm.id);
    NoteFor(call, firm.owner, AppId::Biz, "Бизнес продан системой",
            "«" + firm.name + "»: " + Why(loss ? firm.lossDays : firm.idleDays, loss) + " · +" +
                Fmt::Rub(sum) + " на счёт");
}

void Warn(Call& call, const Firm& firm, bool loss) {
    const int64_t sale = MidnightInMoscow(call.now) + (DaysUntilSold - DaysUntilWarned) * SecondsOfDay;
    NoteFor(call, firm.owner, AppId::Biz, "Бизнес продадут " + When(sale),
            "«" + firm.name + "»: " + Why(DaysUntilWarned, loss) +
                (!loss && !firm.open               ? ". Откройте набор сотрудников"
                 : !loss                           ? ". Поднимите зарплаты или дайте рекламу"
                 : firm.supplies < SuppliesOfShift ? ". Пополните запасы"
                                                   : ". Снизьте зарплаты или прокачайте бизнес"));
}

void EndDay(Call& call, Firm& firm) {
    const auto& day = firm.today;
    const int32_t losses = firm.lossDays, idle = firm.idleDays;
    if (day.players + day.bots > 0) {
        firm.lossDays = day.revenue < day.paid + day.supplies ? firm.lossDays + 1 : 0;
        firm.last = day;
    }
    firm.idleDays = day.players > 0 ? 0 : firm.idleDays + 1;
    firm.today = {};
    firm.day = MoscowDay(call.now);
    CountWorkers(call, firm);
    if (std::max(firm.lossDays, firm.idleDays) >= DaysUntilSold) return SellForDebts(call, firm);
    // Each of the two leads to the sale by itself, and stands still while the other one grows.
    if (firm.lossDays == DaysUntilWarned && losses < DaysUntilWarned)
        Warn(call, firm, true);
    else if (firm.idleDays == DaysUntilWarned && idle < DaysUntilWarned)
        Warn(call, firm, false);
    Keep(call, firm);
}

void SendBot(Call& call, Firm& firm) {
    if (firm.today.bots >= firm.today.players) return;
    auto& random = Engine::Random::Shared();
    const auto position = static_cast<size_t>(random.Next(static_cast<int32_t>(firm.salaries.size())));
    const int64_t salary = firm.salaries[position];
    Work(call, firm, position, salary, true);
    Employ(call, firm, -1 - random.Next(Bots), position, salary);
    TellOfSupplies(call, firm);
    Keep(call, firm);
}

}  // namespace

// Some each second: at midnight nobody's phone waits for the books of all.
void EndWorkDays(Call& call) {
    for (int64_t id :
         call.db.Numbers("SELECT id FROM works WHERE day < ? LIMIT ?", MoscowDay(call.now), MostAtOnce)) {
        auto firm = NeedFirm(call, id);
        EndDay(call, firm);
    }
}

void PayAccountants(Call& call) {
    for (int64_t id : call.db.Numbers("SELECT id FROM works WHERE accountantAt <= ?", call.now)) {
        auto firm = NeedFirm(call, id);
        PayOut(call, firm);
        firm.accountantAt = call.now + AccountantEvery;
        Keep(call, firm);
    }
}

// After a clock that was ahead: nobody waits until it has caught up.
void MendWorkTimes(Call& call) {
    call.db.Run("UPDATE work_shifts SET ends = ends - start + ?1, start = ?1 WHERE start > ?1", call.now);
    const int64_t latest = call.now + AccountantEvery;
    const auto ahead = call.db.Numbers(
        "SELECT id FROM works WHERE max(realAt, bumpedAt) > ?1 OR (accountantAt > ?2 AND accountantAt < ?3)",
        call.now, latest, INT64_MAX);  // without an accountant it is that
    for (const int64_t id : ahead) {
        auto firm = NeedFirm(call, id);
        firm.realAt = std::min(firm.realAt, call.now);
        firm.bumpedAt = std::min(firm.bumpedAt, call.now);
        firm.accountantAt = std::min(firm.accountantAt, latest);
        Keep(call, firm);
    }
}

void SendBots(Call& call) {
    for (int64_t id :
         call.db.Numbers("SELECT id FROM works WHERE open = 1 AND realAt > ?", call.now - BotsStayFor)) {
        auto firm = NeedFirm(call, id);
        SendBot(call, firm);
    }
}

}  // namespace Server
