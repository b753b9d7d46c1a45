// Premises: one building, or a part of one, that belongs to a player's firm or to the state.
//
// Time needs no work: what a building has earned, how worn it is and whether its lease is over follows from
// the moments that are written down. Whoever finds one finds it as it stands now; whoever changes it saves
// it.
//
//     auto premises = FindPremises(call, id);
//     premises.name = "Склад у порта";
//     Save(call, premises);
#pragma once
#include "Net/Wire/WireEstate.h"
#include "server/Clubs/Clubs.h"  // GameDay

namespace Server {

struct Premises {
    int64_t id = 0, owner = 0;  // 0: the state has it
    int32_t type = 0, region = 0, size = 0, cls = 0, extensions = 0;
    std::string name, address;
    int64_t created = 0, readyAt = 0;  // 0: it is built
    int64_t wornSince = 0;             // it was as new then
    int64_t income = 0;                // waits for the owner

    // What other firms are offered, 0 = nothing
    int64_t salePrice = 0, rentPrice = 0, offered = 0;  // and since when
    int32_t rentDays = 0;

    // A tenant has paid for the whole term; the owner gets his share of it day by day. The state pays the
    // owner each day.
    struct Lease {
        int32_t kind = NEstate::Free;
        int64_t tenant = 0, from = 0, till = 0, rent = 0;
        int64_t daysEarned = 0;  // whose rent is in `income`
    } lease;
};

// Keeping them (Premises.cpp)
void AddPremisesTable(Database& db);
Premises FindPremises(Call& call, int64_t id);             // throws Refuse when there are none
std::vector<Premises> ReadPremises(Call& call, Row rows);  // of "SELECT * FROM premises", as they stand now
int64_t NextPremises(Call& call);                          // an id for new ones
void Save(Call& call, const Premises& premises);           // also new ones
std::vector<Premises> OwnedBy(Call& call, int64_t player);
std::vector<Premises> RentedBy(Call& call, int64_t player);

// What time does to them
void EndWhatIsOver(Call& call);  // leases and construction: written down, and told to those whom it concerns
void Age(Premises& premises, int64_t now);
int32_t Wear(const Premises& premises, int64_t now);  // percent
int64_t OwnersShare(int64_t rent);                    // of what a firm pays
// Before its time is over: the tenant gets `back` of the money for the days to come, the owner all the rest.
int64_t PaidAhead(const Premises& premises, int64_t now);
void EndLease(Call& call, Premises& premises, int64_t back);
void PayIncome(Call& call, Premises& premises);  // what waits for the owner goes to him

// A note about them; nobody hears one for the player 0
void Tell(Call& call, int64_t player, const std::string& what, const Premises& premises,
          const std::string& more = "");

// What they are and cost (Prices.cpp)
inline constexpr int32_t MostOwned = 8, MostRented = 3;
inline constexpr int32_t SizeCount = 3, ClassCount = 4;
const std::vector<NEstateType>& BuildingTypes();
const std::vector<int32_t>& LeaseTerms();  // in game days
std::string ClassName(int32_t cls);
int32_t AreaOf(const Premises& premises);
int32_t BonusOf(const Premises& premises);
int32_t DaysToBuild(int32_t size);
int64_t PriceOfNew(const Premises& premises);
int64_t PriceToBuild(const Premises& premises);
int64_t Appraisal(const Premises& premises, int64_t now);
int64_t StatePrice(int64_t appraisal);
int64_t StateRent(const Premises& premises, int32_t term,
                  int64_t now);  // a day's; `term` is a row of LeaseTerms
struct Range {
    int64_t least, most;
    bool Has(int64_t value) const { return value >= least && value <= most; }
};
Range SalePrices(const Premises& premises, int64_t now);
Range Rents(const Premises& premises, int64_t now);
int64_t UpgradePrice(const Premises& premises, int32_t upgrade, int64_t now);  // 0: there is nothing to do

// What phones are shown (Pages.cpp)
bool HasFirm(Call& call, int64_t player);
void ShowEstate(Call& call, int32_t region, NEstateRes& reply);
void AddEstatePages(Routes& routes);
void AddEstateActs(Routes& routes);  // Acts.cpp

}  // namespace Server
