// Deals: cars that are offered by one player to others. Listings, notary contracts and lots of the live
// auction share one table, so that a deal's id says which it is.
#pragma once
#include "Game/Records.h"
#include "server/Players/Players.h"

namespace Server {

enum class DealKind : int32_t { Listing, Contract, LiveLot };

// The state of a deal, as phones know it. Listings: Open, Reserved (an accepted offer waits for its payment),
// Sold, Withdrawn. Contracts: Open, then as named in the notary's app. Live lots: Open, Hammered, NoBids, Withdrawn.
namespace DealState {
inline constexpr int32_t Open = 0, Reserved = 1, Sold = 2, Withdrawn = 3;
inline constexpr int32_t Signed = 1, Declined = 2, Cancelled = 3, Expired = 4;
inline constexpr int32_t Hammered = 1, NoBids = 2;
}  // namespace DealState

inline constexpr double FewTime = 600;  // seconds in which one player may fill few lines on others' screens:
inline constexpr int MostAdverts = 5;   // for his listings; further ones go to the top without the chat
inline constexpr int MostNewLots = 5;   // of the live auction
inline constexpr int MostNewContracts = 20;  // for others to sign

struct Deal {
    int64_t id = 0;
    DealKind kind = DealKind::Listing;
    int32_t status = 0;
    int64_t seller = 0, buyer = 0, price = 0, dealPrice = 0, fee = 0, created = 0, closed = 0;
    int32_t region = 0, model = 0, year = 0, color = 0, mileage = 0, pts = 0, views = 0;
    float cond = 0;
    int64_t bumped = 0;
    std::string title, plate, car, text, cm;
    int64_t sn = 0;        // the car's serial number
    std::string stranger;  // one of the market's own buyers has it
};

int64_t AddDeal(Call& call, const Deal& deal);
Deal FindDeal(Call& call, DealKind kind, int64_t id);  // throws Refuse when there is none
std::vector<Deal> FindDeals(Call& call, Row ids);
// For whoever reads many at once: these columns stand first, and the car, which may be large, is not among
// them.
#define DEAL_COLUMNS                                                                                    \
    "d.id, d.kind, d.status, d.seller, d.buyer, d.price, d.dealPrice, d.fee, d.created, d.closed, "     \
    "d.region, "                                                                                        \
    "d.model, d.year, d.color, d.mileage, d.pts, d.views, d.cond, d.bumped, d.title, d.plate, d.text, " \
    "d.cm, d.sn, d.stranger"
inline constexpr int DealColumns = 25;
Deal ReadDeal(const Row& row);
Deal AskedFor(Call& call, DealKind kind);  // by the request's path

// The marketplace
NListing ShownListing(Call& call, const Deal& deal);
std::vector<NListing> OpenListings(Call& call, int64_t seller);
int64_t PriceFor(Call& call, const Deal& deal, int64_t buyer);  // the seller may have set him one of his own
std::vector<NReview> ReviewsOf(Call& call, int64_t player);
void AddMarketPages(Routes& routes);

// The car and the money change hands: both sides find theirs in the inbox.
void Conclude(Call& call, const Deal& deal, int64_t buyer, int64_t price, int32_t status);
void Close(Call& call, const Deal& deal, int32_t status);
void GiveBack(Call& call, const Deal& deal, int32_t status, const std::string& why);  // to the seller
// Says something to those who talk about a listing, or to one of its buyers. False: there is no such talk.
bool TellTalks(Call& call, const Deal& deal, const std::string& text, int64_t buyer = 0);
void EndDealsOf(Call& call, int64_t seller);       // whose cars are gone
void GiveBackOffered(Call& call, int64_t seller);  // whose deals are frozen

// The market's own buyers (Buyers.cpp)
void ExpectBuyers(Call& call, int64_t listing);
void NoticeNewPrice(Call& call, int64_t listing);

void TellOfSale(Call& call, const std::string& title, int64_t price);  // everybody, when it was a dear one
void AddHeldRoute(Routes& routes);
void ReturnStake(Call& call, const Deal& lot);  // to whoever leads in the live auction
void DropBids(Call& call, int64_t player);      // whose money is gone with all the rest
void ReturnBids(Call& call, int64_t player);    // whose deals are frozen
// Puts a car of the one that asks into the deal. What others are told of it is read from the car itself.
Car Describe(Call& call, Deal& deal, const std::string& carJson);
int32_t TitleAsSeen(int32_t pts);    // a forged one passes for genuine
int64_t Worth(Call& call, Car car);  // on the market, where the one that asks lives
void NeedSanePrice(Call& call, const Car& car, int64_t price);  // of a listing; throws Refuse

}  // namespace Server
