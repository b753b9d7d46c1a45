#include "server/Deals/CarNumbers.h"

#include <map>

#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Chance/Wheel.h"
#include "Game/Tables/Data.h"
#include "server/Brand/Brands.h"

namespace Server {
namespace {

int64_t NewNumber(Call& call, const NWCar& car) {
    call.db.Run(
        "INSERT INTO cars(owner, account, car, model, year, boughtAt, item) VALUES(?1, ?1, ?, ?, ?, ?, ?)",
        call.me, car.id, car.m, car.y, car.boughtAt, car.item);
    return call.db.LastId();
}

// The same when the phone asks again. What the server has delivered is known by the delivery, which may come
// twice. For the others ids do not do: an older copy of the record gives new cars those of others, and a car
// that comes back from a deal has a new one. Model, year and time of purchase tell them apart.
int64_t NumberGiven(Call& call, const NWCar& car) {
    if (car.item)
        return call.db
            .Find(
                "SELECT sn FROM cars WHERE account = ?1 AND item = ?2 UNION ALL "
                "SELECT deals.sn FROM inbox JOIN deals ON deals.id = refId "
                "WHERE inbox.id = ?2 AND owner = ?1 AND inbox.kind = 'car'",
                call.me, car.item)
            .Number(0);
    return call.db
        .Find(
            "SELECT sn FROM cars WHERE account = ?1 AND item = 0 AND model = ?2 AND year = ?3 AND "
            "boughtAt = ?4 AND car = ?5 UNION ALL "  // else one with another id
            "SELECT sn FROM cars WHERE account = ?1 AND item = 0 AND model = ?2 AND year = ?3 AND "
            "boughtAt = ?4 AND ?4 > 0",
            call.me, car.m, car.y, car.boughtAt, car.id)
        .Number(0);
}

bool SoldByMe(Call& call, int64_t sn) {
    return bool(call.db.Find("SELECT 1 FROM cars_sold WHERE sn = ? AND seller = ?", sn, call.me));
}

// The first servers gave some numbers twice.
bool OldNumber(Call& call, int64_t sn) {
    return sn <= Engine::Strings::ToInt(call.server.Setting("old_numbers")).value_or(0);
}

// Whose number it is in truth may be unknown, as when that player has left the server. The car is not to
// blame: it gets another one. That of nobody (0) is no such car: it was staked, burnt or sold to a stranger.
bool Doubtful(Call& call, int64_t sn) {
    return OldNumber(call, sn) ||
           !call.db.Find(
               "SELECT 1 FROM cars WHERE sn = ? AND owner IN (SELECT 0 UNION SELECT id FROM accounts)", sn);
}

// The number that a car got in place of one that a backup gives to its seller. Phones may not have heard of
// it.
int64_t NumberInstead(Call& call, int64_t sn) {
    return call.db
        .Find("SELECT sn FROM cars WHERE account = ?1 AND owner = ?1 AND was = ?2 AND was > 0", call.me, sn)
        .Number(0);
}

// 0: the car is another player's now.
int64_t NumberOf(Call& call, const NWCar& car) {
    const int64_t sn = car.sn > 0 ? car.sn : NumberGiven(call, car);
    const int64_t owner = call.db.Find("SELECT owner FROM cars WHERE sn = ?", sn).Number(0);
    if (owner == call.me) return sn;
    if (SoldByMe(call, sn) || !Doubtful(call, sn)) return NumberInstead(call, sn);
    if (!car.sn) return NewNumber(call, car);
    auto unnumbered = car;
    unnumbered.sn = 0;
    return NumberOf(call, unnumbered);
}

// The buyer's car, when a backup that was put back says that it is still its seller's. Or nobody's: one of the market's
// own buyers may have taken it since, from the seller's old listing. Once for each player after a start: whoever writes
// his records himself could else have each car again that he has sold.
int64_t LeaveToBuyer(Call& call, const NWCar& car) {
    const int64_t was = car.sn > 0 ? car.sn : NumberGiven(call, car);
    const int64_t sn = NewNumber(call, car);
    call.db.Run("UPDATE cars SET was = ? WHERE sn = ?", was, sn);
    call.db.Run("UPDATE accounts SET setBack = ? WHERE id = ?", call.now, call.me);
    return sn;
}

bool OnSale(Call& call, int64_t sn) {
    return bool(call.db.Find(
        "SELECT 1 FROM deals WHERE sn = ? AND sn > 0 AND (status = 0 OR (kind = 0 AND status = 1))", sn));
}

// Kept when the next report lacks it: what is about to be staked has left the record already.
void Remember(Call& call, const NWCar& car, int64_t sn) {
    constexpr int32_t design = -1;
    if (car.m != design && !IsModel(car.m)) return;
    call.db.Run(
        "INSERT INTO cars_told(player, car, sn, model, year, cond, pts, gold) VALUES(?, ?, ?, ?, ?, ?, ?, ?) "
        "ON CONFLICT DO UPDATE SET sn = excluded.sn, model = excluded.model, year = excluded.year, "
        "cond = excluded.cond, pts = excluded.pts, gold = excluded.gold WHERE (sn, model, year, cond, pts, "
        "gold) != (excluded.sn, excluded.model, excluded.year, excluded.cond, excluded.pts, excluded.gold)",
        call.me, car.id, sn, car.m, car.y, car.c, car.p, car.g);
}

}  // namespace

bool IsModel(int32_t number) {
    return Data::Has(Data::Cars(), number) && !Data::Cars()[static_cast<size_t>(number)].custom;
}

void NeedOwnCar(Call& call, Car& car) {
    const int32_t model = CustomCars::RowTold(car.cm, car.model);  // as the phone told it
    car.sn = NumberOf(
        call,
        {.id = car.id, .sn = car.sn, .m = model, .y = car.year, .boughtAt = car.boughtAt, .item = car.item});
    if (!car.sn) throw Refuse("Эта машина уже у другого владельца");
    if (OnSale(call, car.sn)) throw Refuse("Машина уже выставлена");
}

void HandOverNumber(Call& call, int64_t sn, int64_t from, int64_t to) {
    if (sn < 1) return;
    call.db.Run("UPDATE cars SET owner = ? WHERE sn = ?", to, sn);
    call.db.Run("DELETE FROM cars_sold WHERE sn = ? AND seller = ?", sn, to);
    call.db.Run("INSERT OR IGNORE INTO cars_sold(sn, seller) VALUES(?, ?)", sn, from);
}

NWCar OwnCar(Call& call, int64_t car) {
    const auto told = call.db.Find(
        "SELECT cars.sn, told.model, told.year, cond, pts, gold FROM cars_told AS told JOIN cars "
        "USING(sn) WHERE player = ?1 AND told.car = ?2 AND owner = ?1",
        call.me, car);
    if (!told || OnSale(call, told.Number(0))) return {};
    auto number = [&](int column) { return static_cast<int32_t>(told.Number(column)); };
    return {.id = car,
            .sn = told.Number(0),
            .m = number(1),
            .y = number(2),
            .c = number(3),
            .p = number(4),
            .g = number(5) != 0};
}

bool LeftGarage(Call& call, int64_t player, int64_t car) {
    const auto told = call.db.Find(
        "SELECT sn, owner FROM cars_told JOIN cars USING(sn) WHERE player = ? AND cars_told.car = ?", player,
        car);
    return told && (told.Number(1) != player || OnSale(call, told.Number(0)));
}

int64_t WorthOfOwn(Call& call, const NWCar& car, const std::string& design) {
    const bool brands = car.m < 0 && !design.empty() && IsDesign(call, design);
    const int64_t worth = Game::UpgMarket(brands ? CustomCars::Index(design) : car.m, car.y, car.c, car.p);
    if (!car.sn || worth < 1) throw Refuse("Машина не найдена");
    return worth;
}

void LookAtCars(Call& call, const std::vector<NWCar>& cars, bool forgotten, NWalletRes& reply) {
    const bool helped =
        call.db.Find("SELECT setBack FROM accounts WHERE id = ?", call.me).Number(0) >= call.server.Started();
    std::map<int64_t, int64_t> seen;  // numbers, and the cars that have them
    for (auto& car : cars) {
        int64_t sn = NumberOf(call, car);
        if (!sn && forgotten && !helped) sn = LeaveToBuyer(call, car);
        if (const auto same = seen.find(sn); sn && same != seen.end()) {
            // Either two that were bought in the same moment, or one that was sold and bought back: an older
            // copy of the record still has it as it was before.
            if (OldNumber(call, sn) || (!car.sn && !car.item))
                sn = NewNumber(call, car);
            else
                reply.drop.push_back(same->second);
        }
        seen[sn] = car.id;
        if (!sn) {
            reply.drop.push_back(car.id);
            continue;
        }
        Remember(call, car, sn);
        if (sn != car.sn) {
            reply.snIds.push_back(car.id);
            reply.sns.push_back(sn);
        }
    }
}

}  // namespace Server
