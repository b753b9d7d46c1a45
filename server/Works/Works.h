// Works: businesses that players own and others work in.
//
// A worker's shift brings its business revenue and uses up supplies; his salary comes out of the till, and
// goes to his inbox in the same step. A plant's shifts make goods instead: other players' shops buy them as
// their supplies, the state takes them by orders, or at a lower price at any time.
//
//     Firm firm = OwnFirm(call, id);   // throws Refuse when it is another's
//     firm.till += 1000;
//     Keep(call, firm);                // nothing has changed before
//
// Goods are counted in roubles at the state's price, supplies in points (WorkTypes.h). Files:
//     WorkTypes.cpp  which kinds of businesses there are
//     Firms.cpp      one business: its revenue, supplies and end
//     Shifts.cpp     who works, and what comes of it
//     Plants.cpp     goods, and orders of the state
//     Owners.cpp     what an owner may do
//     WorkDays.cpp   what happens by itself: accountants, bots, the end of a day
//     WorkPages.cpp  what the phones see
#pragma once
#include <functional>
#include <optional>

#include "server/Players/Players.h"
#include "server/Works/WorkTypes.h"

namespace Server {

struct WorkDay {
    int64_t revenue = 0, paid = 0, supplies = 0;
    int32_t players = 0, bots = 0;  // shifts
    FIELDS(revenue, paid, supplies, players, bots)
};

struct Firm {
    int64_t id = 0, owner = 0;
    int32_t type = 0, level = 1, region = 0;
    std::string name, about;
    int64_t created = 0;
    bool open = true;
    std::vector<int64_t> salaries;  // by position

    int64_t till = 0, invested = 0;
    int32_t supplies = 0;
    bool toldEmpty = false;                   // its owner knows that it works without supplies
    bool autoSupply = false, autoOn = false;  // orders supplies by itself
    bool accountant = false, accountantOn = false;
    int64_t keep = 0;          // what the accountant leaves in the till
    int64_t accountantAt = 0;  // when he looks next

    // Since it was opened
    int64_t shifts = 0, revenue = 0, paid = 0, paidOut = 0;
    // Days of work
    int64_t day = 0;  // MoscowDay of today
    WorkDay today, last;
    int64_t realAt = 0;                  // the last shift of a player
    int32_t lossDays = 0, idleDays = 0;  // in a row: at a loss, without players
    int32_t workersWeek = 0;

    int32_t stars = 0, reviews = 0;
    int32_t logo = 0, logos = 0;
    int64_t bumpedAt = 0;

    int64_t supplier = 0, bought = 0;  // a shop's plant, and for how much it has bought there
    // A plant's
    int32_t discount = 0;  // for shops, percent
    int64_t stock = 0, made = 0, soldToShops = 0, soldToState = 0, ordersWon = 0;

    FIELDS(type, level, region, name, about, created, open, salaries, till, invested, supplies, toldEmpty,
           autoSupply, autoOn, accountant, accountantOn, keep, accountantAt, shifts, revenue, paid, paidOut,
           day, today, last, realAt, lossDays, idleDays, workersWeek, stars, reviews, logo, logos, bumpedAt,
           supplier, bought, discount, stock, made, soldToShops, soldToState, ordersWon)

    const WorkType& Type() const { return TypeOfWork(type); }
};

// One business
std::optional<Firm> FindFirm(Call& call, int64_t id);
Firm NeedFirm(Call& call, int64_t id);  // both throw Refuse
Firm OwnFirm(Call& call, int64_t id);
std::vector<Firm> FirmsOf(Call& call, int64_t owner);
Firm OpenFirm(Call& call, int64_t owner, const WorkType& type, const std::string& name,
              const std::string& about);
void Keep(Call& call, const Firm& firm);
std::string ProperFirmName(Call& call, const std::string& typed);  // throws Refuse when it is none
void DropFirmLogo(Call& call, Firm firm);
// It ends: its workers are paid, its stock is sold. Returns what its owner is due: so many percent of what he
// has put into it, and the till.
int64_t EndFirm(Call& call, Firm firm, int32_t percent);
int64_t SellFirm(Call& call,
                 const Firm& firm);  // its end; the owner gets half of what he has put in, and the till
constexpr int32_t SoldByOwner = 50, SoldForDebts = 40;  // percent
bool IsVip(Call& call, int64_t player);
int64_t OrderingPrice(const Firm& firm);  // of supplies that are ordered by themselves
int64_t AccountantPrice(const Firm& firm);
constexpr int64_t AccountantEvery = 30 * 60;  // seconds

int64_t RevenueOfShift(Call& call, const Firm& firm, size_t position, bool supplied = true);
int64_t SuppliesOfOneShift(const Firm& firm);  // in roubles, of those that are there
// Supplies come from the chosen plant as long as it has goods, else from the state.
int64_t TakeSupplies(Call& call, Firm& firm, int32_t points);  // returns what the caller has to pay
// From the till, if it does that by itself and they run out; also from an empty one, as a plant's always is.
void OrderSupplies(Call& call, Firm& firm);

// Shifts (Shifts.cpp)
constexpr int32_t ShiftsADay = 60, ShiftsForPromotion = 25;
// What a shift does to the books, and to the list of the staff (workers below 0 are bots)
void Work(Call& call, Firm& firm, size_t position, int64_t salary, bool bot);
void Employ(Call& call, Firm& firm, int64_t worker, size_t position, int64_t salary);
void CountWorkers(Call& call, Firm& firm);  // players of the last week
void PayShifts(Call& call, Firm& firm);     // all that run in it now
// After a shift: when its supplies have run out, its owner hears so once.
void TellOfSupplies(Call& call, Firm& firm);
// What a worker gets: the game itself adds half as much again for a VIP.
int64_t PayOfShift(Call& call, int64_t player, int64_t salary);
int64_t ShiftsOn(Call& call, int64_t firm, int64_t player, size_t position);
int64_t ShiftsToday(Call& call, int64_t player);
std::string BotName(int64_t worker);
constexpr int32_t Bots = 12;

// Plants (Plants.cpp)
using Game::Firms::StatePays;
void Store(Call& call, Firm& plant, int64_t goods);
void SellToState(Firm& plant, int64_t goods);
std::shared_ptr<NSupplyTender> OrderOf(Call& call, int64_t plant);  // that it has taken
void FailOrder(Call& call, Firm& plant, const NSupplyTender& order);
int64_t RestsUntil(Call& call, int64_t plant);  // it can take no other order before; 0: it can now

// Pages (WorkPages.cpp)
void ShowOwn(Call& call, NWorksRes& reply);  // a part of every answer
void ShowFirm(Call& call, const Firm& firm, NWorksRes& reply);

void AddShiftRoutes(Routes& routes);
void AddPlantRoutes(Routes& routes);
void AddOwnerRoutes(Routes& routes);
void AddWorkPageRoutes(Routes& routes);

}  // namespace Server
