/*
 * Keeps premises in a database table and works out from stored moments what time has done to them.
 * ReadPremises turns rows into objects and runs Age on each, so FindPremises, OwnedBy and RentedBy
 * hand out income and leases as of call.now, while the table holds the older state until Save.
 * Age, EndLease and PayIncome change only the object in memory, yet the money they pass to Deliver
 * is sent at once, so a Save has to follow. Read, Save and the table definition depend on one
 * order of columns.
 */
#include "server/Estate/Premises.h"

#include <algorithm>

#include "server/Notes/Notes.h"

namespace Server {
namespace {

// A row of the table: its columns in their order
Premises Read(const Row& row) {
    int column = 0;
    auto number = [&](auto& field) {
        field = static_cast<std::remove_reference_t<decltype(field)>>(row.Number(column++));
    };
    auto text = [&](std::string& field) { field = row.Text(column++); };
    Premises p;
    // The comma operator runs these from left to right, which the running column number relies on.
    // The last column, area, is not read: Save derives it anew through AreaOf.
    number(p.id), number(p.owner), number(p.type), number(p.region), number(p.size), number(p.cls);
    number(p.extensions), text(p.name), text(p.address), number(p.created), number(p.readyAt);
    number(p.wornSince), number(p.income), number(p.salePrice), number(p.rentPrice), number(p.rentDays);
    number(p.offered);
    auto& lease = p.lease;
    number(lease.kind), number(lease.tenant), number(lease.from), number(lease.till), number(lease.rent);
    number(lease.daysEarned);
    return p;
}

int64_t IncomeOfDay(const Premises::Lease& lease) {
    // A firm's rent is cut to the owner's share here, day by day; rent from the state is his in
    // full.
    return lease.kind == NEstate::ToFirm ? OwnersShare(lease.rent) : lease.rent;
}

}  // namespace

void AddPremisesTable(Database& db) {
    db.Script(R"(
        -- No row is ever deleted: what players leave behind, or sell to the state, has the owner 0.
        CREATE TABLE IF NOT EXISTS premises(
            id INTEGER PRIMARY KEY, owner INTEGER NOT NULL, type INTEGER NOT NULL, region INTEGER NOT NULL,
            size INTEGER NOT NULL, cls INTEGER NOT NULL, extensions INTEGER NOT NULL, name TEXT NOT NULL,
            address TEXT NOT NULL, created INTEGER NOT NULL, readyAt INTEGER NOT NULL, wornSince INTEGER NOT NULL,
            income INTEGER NOT NULL, salePrice INTEGER NOT NULL, rentPrice INTEGER NOT NULL,
            rentDays INTEGER NOT NULL, offered INTEGER NOT NULL,
            lease INTEGER NOT NULL, tenant INTEGER NOT NULL, leaseFrom INTEGER NOT NULL, leaseTill INTEGER NOT NULL,
            leaseRent INTEGER NOT NULL, daysEarned INTEGER NOT NULL,
            area INTEGER NOT NULL);  -- by which the exchange is sorted
        CREATE INDEX IF NOT EXISTS premises_owner ON premises(owner);
        CREATE INDEX IF NOT EXISTS premises_tenant ON premises(tenant) WHERE tenant > 0;
        CREATE INDEX IF NOT EXISTS premises_sale ON premises(salePrice) WHERE salePrice > 0;
        CREATE INDEX IF NOT EXISTS premises_rent ON premises(rentPrice) WHERE rentPrice > 0;
    )");
}

std::vector<Premises> ReadPremises(Call& call, Row rows) {
    std::vector<Premises> all;
    for (; rows; rows.Next()) {
        all.push_back(Read(rows));
        Age(all.back(), call.now);
    }
    return all;
}

Premises FindPremises(Call& call, int64_t id) {
    const auto found = ReadPremises(call, call.db.Find("SELECT * FROM premises WHERE id = ?", id));
    if (found.empty()) throw Refuse("Объекта больше нет");
    return found[0];
}

std::vector<Premises> OwnedBy(Call& call, int64_t player) {
    return ReadPremises(call, call.db.Find("SELECT * FROM premises WHERE owner = ? ORDER BY id", player));
}

std::vector<Premises> RentedBy(Call& call, int64_t player) {
    auto all = ReadPremises(
        call, call.db.Find("SELECT * FROM premises WHERE tenant = ? AND tenant > 0 ORDER BY leaseFrom, id",
                           player));
    // The query goes by the stored tenant, but Age has just emptied the leases that ran out, so
    // their tenant is now 0.
    std::erase_if(all, [=](auto& premises) { return premises.lease.tenant != player; });  // it is over
    return all;
}

int64_t NextPremises(Call& call) {
    // The number is reserved by nothing: until the new premises are saved, a second call returns
    // the same one.
    return call.db.Find("SELECT coalesce(max(id), 0) + 1 FROM premises").Number(0);
}

void Save(Call& call, const Premises& p) {
    const auto& lease = p.lease;
    // The whole row is replaced, so an object read before another change would write the old
    // values back.
    call.db.Run(
        "INSERT OR REPLACE INTO premises "
        "VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        p.id, p.owner, p.type, p.region, p.size, p.cls, p.extensions, p.name, p.address, p.created, p.readyAt,
        p.wornSince, p.income, p.salePrice, p.rentPrice, p.rentDays, p.offered, lease.kind, lease.tenant,
        lease.from, lease.till, lease.rent, lease.daysEarned, AreaOf(p));
}

// Time -----------------------------------------------------------------------------------------------------

void Age(Premises& premises, int64_t now) {
    if (premises.readyAt <= now) premises.readyAt = 0;
    auto& lease = premises.lease;
    if (lease.kind == NEstate::Free) return;
    // Only full days count, and none after the end of the lease. The maximum keeps a clock that
    // runs behind from taking income back.
    const int64_t days = std::max(lease.daysEarned, (std::min(now, lease.till) - lease.from) / GameDay);
    // With 3 days earned and 5 full days gone, two days' income is added. Repeating this at the
    // same moment adds nothing.
    premises.income += IncomeOfDay(lease) * (days - lease.daysEarned);
    lease.daysEarned = days;
    // Comes last, since the final days must be credited before the lease is forgotten.
    if (now >= lease.till) lease = {};
}

int32_t Wear(const Premises& premises, int64_t now) {
    const int64_t days = (now - premises.wornSince) / GameDay;
    // One percent for every DaysPerWear full days. The lower bound covers a wornSince that lies
    // ahead of the clock.
    return static_cast<int32_t>(std::clamp<int64_t>(days / NEstate::DaysPerWear, 0, NEstate::MostWear));
}

// Money ----------------------------------------------------------------------------------------------------

int64_t OwnersShare(int64_t rent) { return rent * NEstate::LandlordGets / 100; }

int64_t PaidAhead(const Premises& premises, int64_t now) {
    const auto& lease = premises.lease;
    if (lease.kind != NEstate::ToFirm) return 0;
    // What is used up stays so, also while the clock is behind.
    const int64_t used = std::max(now, lease.from + lease.daysEarned * GameDay);
    // Counts parts of days too: 10 days at 1,000, ended after 3.5 days, leave 6,500.
    return lease.rent * std::max<int64_t>(0, lease.till - used) / GameDay;
}

void EndLease(Call& call, Premises& premises, int64_t back) {
    // Must be worked out before the next line empties the lease.
    const int64_t ahead = PaidAhead(premises, call.now);
    const auto lease = std::exchange(premises.lease, {});
    if (lease.kind != NEstate::ToFirm) return;
    const int64_t daysLeft = (lease.till - lease.from) / GameDay - lease.daysEarned;
    // What the tenant has used but the owner has not been credited with. In the same example, with
    // 3 days earned, 7 days or 7,000 are left; less 6,500 ahead, that is 500.
    const int64_t dayBegun = lease.rent * daysLeft - ahead;
    // The owner gets his usual share of the used part, but the unused part whole, less what goes
    // back. A `back` above PaidAhead would come out of his earlier income.
    premises.income += OwnersShare(dayBegun) + ahead - back;
    if (back > 0) Deliver(call, lease.tenant, "money", "Возврат за аренду: " + premises.name, back);
}

void PayIncome(Call& call, Premises& premises) {
    // Goes to whoever is the owner at this moment, so a sale has to call this before it changes
    // the owner.
    const int64_t income = std::exchange(premises.income, 0);
    if (income > 0) Deliver(call, premises.owner, "money", "Аренда: " + premises.name, income);
}

void Tell(Call& call, int64_t player, const std::string& what, const Premises& premises,
          const std::string& more) {
    if (player) NoteFor(call, player, AppId::Biz, what, "«" + premises.name + "»" + more);
}

}  // namespace Server
