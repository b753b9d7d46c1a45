// One business: how it is kept, what a shift brings, where its supplies come from, and its end.
#include <algorithm>

#include "server/Estate/Estate.h"
#include "server/Works/Works.h"

namespace Server {
namespace {

constexpr int32_t RevenueShare = 125;   // percent of the usual salary
constexpr int32_t WithoutSupplies = 3;  // so many times less
constexpr int32_t LowSupplies = 100;    // when the business orders them by itself

// The id and owner columns win over whatever the body says of them, so a firm handed to another
// owner by its column alone is read correctly.
Firm Read(const Row& row) {  // id, owner, body
    auto firm = Engine::Json::Read<Firm>(row.Text(2)).value();
    firm.id = row.Number(0);
    firm.owner = row.Number(1);
    const auto& type = firm.Type();  // which may have got more positions since
    // The salaries need an entry for each position, because SetSalary reaches them by index. New
    // positions start at the usual pay.
    for (size_t i = firm.salaries.size(); i < type.positions.size(); i++)
        firm.salaries.push_back(type.Usual(i));
    return firm;
}

Game::Firms::Supplies Reckon(const Firm& firm, const std::optional<Firm>& plant, int32_t points) {
    return Game::Firms::PriceOfSupplies(firm.Type().SupplyPrice(), points, plant ? plant->stock : 0,
                                        plant ? plant->discount : 0);
}

// A supplier of 0 means none. A plant that has since closed also gives nothing, and Reckon then
// counts on no goods and no discount.
std::optional<Firm> PlantOf(Call& call, const Firm& firm) {
    return firm.supplier ? FindFirm(call, firm.supplier) : std::nullopt;
}

}  // namespace

// What comes back is a copy of the row. Changes to it last only if the caller passes it to Keep.
std::optional<Firm> FindFirm(Call& call, int64_t id) {
    auto row = call.db.Find("SELECT id, owner, body FROM works WHERE id = ?", id);
    return row ? std::optional(Read(row)) : std::nullopt;
}

Firm NeedFirm(Call& call, int64_t id) {
    auto firm = FindFirm(call, id);
    if (!firm) throw Refuse("Этого бизнеса больше нет");
    return *std::move(firm);
}

Firm OwnFirm(Call& call, int64_t id) {
    auto firm = NeedFirm(call, id);
    if (firm.owner != call.me) throw Refuse("Это не ваш бизнес");
    return firm;
}

std::vector<Firm> FirmsOf(Call& call, int64_t owner) {
    std::vector<Firm> firms;
    for (auto row = call.db.Find("SELECT id, owner, body FROM works WHERE owner = ? ORDER BY id", owner); row;
         row.Next())
        firms.push_back(Read(row));
    return firms;
}

// Takes no money: the caller must have checked the payment. The price goes into `invested`, of
// which EndFirm later pays a share.
Firm OpenFirm(Call& call, int64_t owner, const WorkType& type, const std::string& name,
              const std::string& about) {
    Firm firm{
        .owner = owner, .type = type.id, .region = Card(call, owner).region, .name = name, .about = about};
    firm.created = call.now;
    firm.day = MoscowDay(call.now);
    firm.idleDays = -1;  // the first day is no whole one
    firm.invested = type.Price();
    for (size_t i = 0; i < type.positions.size(); i++) firm.salaries.push_back(type.Usual(i));
    // This insert serves to get an id. Keep updates by that id and fills in the body and the
    // remaining columns.
    call.db.Run("INSERT INTO works(owner, type, day, body) VALUES(?, ?, ?, '')", owner, type.id, firm.day);
    firm.id = call.db.LastId();
    Keep(call, firm);
    return firm;
}

// The columns repeat parts of the body so that queries can filter and sort by them, as the list of
// suppliers does by `busy`. An accountant who is absent or switched off gets INT64_MAX, a time
// that never comes due, while the body keeps the real one. The owner is not written here.
void Keep(Call& call, const Firm& firm) {
    const int32_t busy = firm.today.players + firm.last.players;
    call.db.Run(
        "UPDATE works SET open = ?, day = ?, realAt = ?, bumpedAt = ?, busy = ?, supplier = ?, "
        "accountantAt = ?, body = ? WHERE id = ?",
        firm.open, firm.day, firm.realAt, firm.bumpedAt, busy, firm.supplier,
        firm.accountant && firm.accountantOn ? firm.accountantAt : INT64_MAX, Engine::Json::Write(firm),
        firm.id);
}

// Works on its own copy and returns the sum without paying it. The open order and the stock are
// settled before the sum is reckoned, since both add to the till. A till in debt counts as 0:
// 1,000,000 invested at 50 percent with a till of -200 gives 500,000.
int64_t EndFirm(Call& call, Firm firm, int32_t percent) {
    firm.autoOn = false;  // nothing is bought for it any more
    PayShifts(call, firm);
    if (auto order = OrderOf(call, firm.id)) FailOrder(call, firm, *order);
    SellToState(firm, firm.stock);
    call.db.Run("DELETE FROM works WHERE id = ?", firm.id);
    return firm.invested * percent / 100 + std::max<int64_t>(0, firm.till);
}

int64_t OrderingPrice(const Firm& firm) { return firm.Type().Price() * 3 / 10; }
int64_t AccountantPrice(const Firm& firm) { return firm.Type().Price() * 4 / 10; }

bool IsVip(Call& call, int64_t player) {
    return bool(call.db.Find("SELECT 1 FROM accounts WHERE id = ? AND vipUntil > ?", player, call.now));
}

// Each division rounds down, in this order. A usual salary of 1,000, with RevenueAt giving 100 and
// a bonus of 10, brings 1,250, then 1,375, and without supplies 458.
int64_t RevenueOfShift(Call& call, const Firm& firm, size_t position, bool supplied) {
    const int64_t usual =
        firm.Type().Usual(position) * RevenueShare / 100 * Game::Firms::RevenueAt(firm.level) / 100;
    return usual * (100 + EstateBonus(call, firm.owner)) / 100 / (supplied ? 1 : WithoutSupplies);
}

int64_t SuppliesOfOneShift(const Firm& firm) {
    return firm.Type().SupplyPrice() * std::min(firm.supplies, SuppliesOfShift) / FullStock;
}

// Adds the points and returns their price, which the caller must charge: OrderSupplies to the
// till, the owner's own purchase to his payment. The plant is saved here, the firm is not.
int64_t TakeSupplies(Call& call, Firm& firm, int32_t points) {
    auto plant = PlantOf(call, firm);
    const auto purchase = Reckon(firm, plant, points);
    if (purchase.goods > 0) {
        plant->stock -= purchase.goods;
        plant->till += purchase.toPlant;
        plant->soldToShops += purchase.toPlant;
        Keep(call, *plant);
        firm.bought += purchase.toPlant;
    }
    firm.supplies += points;
    return purchase.price;
}

// Fills up to FullStock once fewer than 100 points are left. The till is not checked first, so it
// may fall below zero.
void OrderSupplies(Call& call, Firm& firm) {
    if (!firm.autoSupply || !firm.autoOn || firm.supplies >= LowSupplies) return;
    firm.till -= TakeSupplies(call, firm, FullStock - firm.supplies);
}

}  // namespace Server
