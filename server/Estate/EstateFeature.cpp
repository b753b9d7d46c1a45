// Estate: premises of players' firms, and what becomes of them when time passes or a player goes.
#include <algorithm>

#include "server/Estate/Estate.h"
#include "server/Estate/Premises.h"
#include "server/Features.h"

namespace Server {
namespace {

void Tables(Database& db) {
    AddPremisesTable(db);
    db.Script(R"(
        -- what players have paid for premises
        CREATE TABLE IF NOT EXISTS estate_payments(
            id INTEGER PRIMARY KEY, player INTEGER NOT NULL, premises INTEGER NOT NULL, act TEXT NOT NULL,
            amount INTEGER NOT NULL, time INTEGER NOT NULL);
    )");
}

// His buildings go to the state. Their tenants have paid and stay until their term is over.
void Leave(Call& call, int64_t player) {
    for (auto& premises : RentedBy(call, player)) {
        EndLease(call, premises, PaidAhead(premises, call.now) / 2);
        Save(call, premises);
        Tell(call, premises.owner, "Арендатор расторг договор", premises, " · объект снова свободен");
    }
    for (auto& premises : OwnedBy(call, player)) {
        if (premises.lease.kind == NEstate::ToState) premises.lease = {};
        premises.owner = premises.income = premises.salePrice = premises.rentPrice = 0;
        Save(call, premises);
    }
}

void TakeBack(Call& call, int64_t owner) {
    call.db.Run("UPDATE premises SET salePrice = 0, rentPrice = 0, rentDays = 0 WHERE owner = ?", owner);
}

// After a clock that was ahead: what began then begins now. Days whose rent is in the owner's income are over.
void MendTimes(Call& call) {
    call.db.Run(
        "UPDATE premises SET leaseTill = leaseTill - leaseFrom + ?1 - daysEarned * ?2, "
        "leaseFrom = ?1 - daysEarned * ?2 WHERE leaseFrom > ?1",
        call.now, GameDay);
    call.db.Run(
        "UPDATE premises SET readyAt = readyAt - created + ?1, wornSince = readyAt - created + ?1, "
        "created = ?1 WHERE readyAt > 0 AND created > ?1",
        call.now);
}

}  // namespace

// Whoever looks at premises sees them as they stand now. Here it is written down, and those hear of it whom
// it concerns.
void EndWhatIsOver(Call& call) {
    struct Over {
        int64_t id, tenant;
        bool built;
    };
    std::vector<Over> all;
    for (auto row =
             call.db.Find("SELECT id, tenant, readyAt > 0 FROM premises WHERE readyAt BETWEEN 1 AND ?1 OR "
                          "leaseTill BETWEEN 1 AND ?1",
                          call.now);
         row; row.Next())
        all.push_back({row.Number(0), row.Number(1), row.Number(2) != 0});
    for (auto& over : all) {
        const auto premises = FindPremises(call, over.id);
        Save(call, premises);
        Tell(call, premises.owner, over.built ? "Стройка завершена" : "Договор аренды закончился", premises);
        Tell(call, over.tenant, "Аренда помещения закончилась", premises);
    }
}

int32_t EstateBonus(Call& call, int64_t player) {
    int32_t bonus = 0;
    for (auto& premises : OwnedBy(call, player))
        if (!premises.readyAt && premises.lease.kind == NEstate::Free) bonus += BonusOf(premises);
    for (auto& premises : RentedBy(call, player)) bonus += BonusOf(premises);
    return std::min(bonus, NEstate::MostBonus);
}

Feature EstateFeature() {
    return {
        .tables = Tables,
        .routes = {AddEstatePages, AddEstateActs},
        .eachMinute = {EndWhatIsOver},
        .clockSetBack = {MendTimes},
        .leaves = {Leave},
        .losesAll = {Leave},
        .frozen = {TakeBack},
    };
}

}  // namespace Server
