// What phones are shown of premises: those of the player, new ones on offer, and the exchange.
#include <algorithm>

#include "Game/Company/Forms.h"
#include "Game/Tables/Data.h"
#include "server/Estate/Estate.h"
#include "server/Estate/Premises.h"

namespace Server {
namespace {

// Builds the pages about premises that phones see. Own answers with the player's estate through
// ShowEstate, which Act also uses for its replies; Market answers with one page of the exchange.
// Both turn stored premises into what is sent with Shown, which adds derived values and, for the
// owner alone, his income and prices. New buildings on offer are not stored anywhere: OffersIn
// works them out for one region on each request.
constexpr int32_t PageLength = 100;
constexpr const char* TheState = "Государство";

// Player 0 is the state, which has no card to look up.
std::string NickOf(Call& call, int64_t player) { return player ? CardOrGone(call, player).nick : TheState; }

// What only the owner needs: his income, and what he can do with it
void ShowToOwner(Call& call, const Premises& premises, NEstate& shown) {
    shown.accrued = premises.income;
    // Built on shown.value, so Shown must set the value before it calls this.
    shown.sellState = StatePrice(shown.value);
    shown.repairCost = UpgradePrice(premises, NEstateReq::Repair, call.now);
    shown.classCost = UpgradePrice(premises, NEstateReq::Class, call.now);
    shown.areaCost = UpgradePrice(premises, NEstateReq::Area, call.now);
    const auto rents = Rents(premises, call.now);
    shown.rentMin = rents.least;
    shown.rentMax = rents.most;
    // The rents go in the order of LeaseTerms, which ShowEstate sends as reply.terms: the phone
    // matches the two by place.
    for (int32_t term = 0; term < std::ssize(LeaseTerms()); term++)
        shown.stateRent.push_back(StateRent(premises, term, call.now));
}

NEstate Shown(Call& call, const Premises& premises) {
    const auto& lease = premises.lease;
    NEstate shown{.id = premises.id, .owner = premises.owner, .created = premises.created};
    shown.readyAt = premises.readyAt;
    shown.value = Appraisal(premises, call.now);
    shown.salePrice = premises.salePrice;
    shown.rentPrice = premises.rentPrice;
    shown.rentDays = premises.rentDays;
    // The same rule as in the acts: a price of 0 means there is no offer.
    shown.forSale = premises.salePrice > 0;
    shown.forRent = premises.rentPrice > 0;
    shown.type = premises.type;
    shown.typeName = BuildingTypes()[static_cast<size_t>(premises.type)].name;
    shown.region = premises.region;
    shown.city = Data::At(Data::Regions(), premises.region).city;
    shown.address = premises.address;
    shown.name = premises.name;
    shown.cls = premises.cls;
    shown.className = ClassName(premises.cls);
    shown.size = premises.size;
    shown.ext = premises.extensions;
    shown.area = AreaOf(premises);
    shown.wear = Wear(premises, call.now);
    shown.bonus = BonusOf(premises);
    shown.ownerNick = NickOf(call, premises.owner);
    shown.lease = lease.kind;
    shown.leaseFrom = lease.from;
    shown.leaseTill = lease.till;
    shown.leaseRent = lease.rent;
    // Under a state lease there is no tenant to name, so both fields are left unset.
    if (lease.kind == NEstate::ToFirm) {
        shown.tenant = lease.tenant;
        shown.tenantNick = NickOf(call, lease.tenant);
    }
    shown.mine = premises.owner == call.me;
    shown.tenantMe = lease.tenant == call.me;
    if (shown.mine) ShowToOwner(call, premises, shown);
    return shown;
}

std::vector<NEstate> Shown(Call& call, const std::vector<Premises>& all) {
    std::vector<NEstate> shown;
    for (auto& premises : all) shown.push_back(Shown(call, premises));
    return shown;
}

// Lists each combination of type, size and class; 4 types, 3 sizes and 3 classes would give 36
// offers. One Premises that is never saved serves all of them, its own fields being the loop
// counters. Its wornSince is now, so the prices are those of an unworn building. The rent shown is
// for the first term of LeaseTerms.
std::vector<NEstateOffer> OffersIn(int32_t region, int64_t now) {
    std::vector<NEstateOffer> offers;
    Premises fresh{.region = region, .wornSince = now};
    for (fresh.type = 0; fresh.type < std::ssize(BuildingTypes()); fresh.type++)
        for (fresh.size = 0; fresh.size < SizeCount; fresh.size++)
            for (fresh.cls = 0; fresh.cls < ClassCount; fresh.cls++)
                offers.push_back({.type = fresh.type,
                                  .size = fresh.size,
                                  .cls = fresh.cls,
                                  .area = AreaOf(fresh),
                                  .days = DaysToBuild(fresh.size),
                                  .bonus = BonusOf(fresh),
                                  .price = PriceOfNew(fresh),
                                  .build = PriceToBuild(fresh),
                                  .rent = StateRent(fresh, 0, now)});
    return offers;
}

void Own(Call& call, NEstateRes& reply) {
    const auto region = call.Query("region");
    // A missing region becomes -1, which ShowEstate replaces with the region of the player's
    // account. It must not become 0, as that is a region of its own.
    ShowEstate(call, region.empty() ? -1 : static_cast<int32_t>(call.QueryNumber("region")), reply);
}

// ?1: the region, ?2: the building type; -1 for all
#define PAGE(price, order)                \
    "SELECT * FROM premises WHERE " price \
    " > 0 AND (?1 < 0 OR region = ?1) AND (?2 < 0 OR type = ?2) ORDER BY " order ", id DESC LIMIT ?3"
// The four orders are newest, cheapest, dearest and largest. Their places are the values of "sort"
// in Market, so they cannot be moved without changing the phones.
#define PAGES(price) \
    {PAGE(price, "offered DESC"), PAGE(price, price), PAGE(price, price " DESC"), PAGE(price, "area DESC")}
constexpr const char* pages[2][4] = {PAGES("salePrice"), PAGES("rentPrice")};  // by NEstateReq::Offer
#undef PAGES
#undef PAGE

void Market(Call& call, NEstateRes& reply) {
    // Gives the row of pages: 1 for rent, and 0, for sale, with any other mode.
    const auto rent = static_cast<size_t>(call.QueryNumber("mode") == NEstateReq::Rent);
    // Keeps the index inside the four orders: a sort of 9 becomes 3, and -1 becomes 0.
    const auto order = static_cast<size_t>(std::clamp<int64_t>(call.QueryNumber("sort"), 0, 3));
    // Region 0 and type 0 are real ones, so a missing filter has to be -1, which the query reads
    // as all.
    const int64_t region = call.Query("region").empty() ? -1 : call.QueryNumber("region");
    const int64_t type = call.Query("type").empty() ? -1 : call.QueryNumber("type");
    reply.now = call.now;
    reply.market =
        Shown(call, ReadPremises(call, call.db.Find(pages[rent][order], region, type, PageLength)));
}

}  // namespace

// Compares by order: a business form counts as a firm from SoleTrader upwards, so the order of the
// forms matters.
bool HasFirm(Call& call, int64_t player) {
    return call.db.Find("SELECT bizForm FROM accounts WHERE id = ?", player).Number(0) >= Game::SoleTrader;
}

void ShowEstate(Call& call, int32_t region, NEstateRes& reply) {
    // A region outside the table is replaced by that of the account, which is clamped in turn so
    // that the offers always get a valid one. With 10 regions, a stored 12 would become 9.
    if (!Data::Has(Data::Regions(), region))
        region = static_cast<int32_t>(
            std::clamp<int64_t>(call.db.Find("SELECT region FROM accounts WHERE id = ?", call.me).Number(0),
                                0, std::ssize(Data::Regions()) - 1));
    reply.now = call.now;
    reply.firm = HasFirm(call, call.me);
    reply.region = region;
    reply.bonus = EstateBonus(call, call.me);
    reply.maxOwn = MostOwned;
    reply.maxLease = MostRented;
    reply.types = BuildingTypes();
    // Only the offers depend on the region; the player's own and rented premises below come from
    // all regions.
    reply.offers = OffersIn(region, call.now);
    reply.terms = LeaseTerms();
    reply.mine = Shown(call, OwnedBy(call, call.me));
    reply.leased = Shown(call, RentedBy(call, call.me));
}

void AddEstatePages(Routes& routes) {
    routes.Get<NEstateRes>("/api/estate", Own);
    routes.Get<NEstateRes>("/api/estate/market", Market);
}

}  // namespace Server
