// The stock exchange: players list their companies, and trade, manage and fight over them.
//
// A company's shares never get lost. Each belongs to a player, or to the state (player 0), which inherits
// from those who leave the game; what `holdings` says of them all together is the number in `companies`.
// Whoever offers shares still holds them, but cannot offer or lose them twice.
#pragma once
#include "Net/Wire/WireStocks.h"
#include "server/Clubs/Clubs.h"
#include "server/Notes/Notes.h"

namespace Server {

bool ManagesCompany(Call& call, int64_t player);  // a listed one

namespace Exchange {

inline constexpr int64_t State = 0;               // the player who inherits
inline constexpr int64_t BoardFrom = 5;           // percent of the shares that give a seat
inline constexpr int64_t IncomeKept = 30;         // days
inline constexpr int64_t QuietAfterTrade = 3600;  // seconds until the price begins to move by itself

// Companies (Companies.cpp). FindCompany, AskedFor and Managed throw Refuse.
std::vector<NCompany> AllCompanies(Call& call);
NCompany FindCompany(Call& call, int64_t id);
NCompany AskedFor(Call& call);  // whose id stands in the route
NCompany Managed(Call& call);   // the same, if the one that asks manages it
// More than half of the shares give the management, else it is the founder's.
int64_t RightfulManager(Call& call, const NCompany& company);
// Whose business earns for it, and pays its dividends: the founder's, or when he has gone the manager's. 0 = nobody's
inline int64_t EarnerOf(const NCompany& company) {
    return company.founder > 0 ? company.founder : company.owner;
}
std::string NameOf(Call& call, int64_t player);
// What a share is worth to those who do not set the price themselves. The last trade says so, but one share
// is enough for it, and a business can be sold the day before: never less than the best income of a month
// makes it, nor more than three times that.
int64_t FairToHolders(Call& call, const NCompany& company);
// By the staff, by the rules of a listing (Listing.cpp); throws Refuse.
void RenameCompany(Call& call, int64_t company, const std::string& name, const std::string& ticker);
void DropCompanyLogo(Call& call, int64_t company);
void KeepIncomes(Call& call);                          // of all companies, for that
void EndCompany(Call& call, const NCompany& company);  // off the exchange, when its holders have been paid
inline void Note(Call& call, int64_t player, const std::string& title, const std::string& text) {
    NoteFor(call, player, AppId::Biz, title, text);
}

// Shares (Shares.cpp)
struct Holding {
    int64_t player = 0, qty = 0, offered = 0;
};
Holding HoldingOf(Call& call, int64_t company, int64_t player);
std::vector<Holding> Holders(Call& call, int64_t company, int most = -1);  // the largest first; -1 = all
void GiveShares(Call& call, int64_t company, int64_t player, int64_t qty);
void OfferShares(Call& call, int64_t company, int64_t player, int64_t qty, int64_t price);
int64_t Worth(int64_t shares, int64_t price);  // throws Refuse when that is no honest sum

// What a player holds and manages goes to the state (ExchangeFeature.cpp)
void Inherit(Call& call, int64_t player);

// Money (Dividends.cpp)
// To a player; what he has not taken yet grows. What the state is due goes into the exchange's till.
void PayOut(Call& call, int64_t player, const std::string& title, int64_t amount);
void PayDues(Call& call, const NCompany& company);       // dividends that were credited
int64_t Undivided(Call& call, const NCompany& company);  // what of them is no holder's whole rouble yet
// Another's business stands behind the company from now on, or nobody's: it hasn't promised any.
void EndDividends(Call& call, const NCompany& company);

// The board (Board.cpp)
std::vector<int64_t> Board(Call& call, const NCompany& company);
void FillBoard(Call& call, NCompany& company);

void AddListingRoutes(Routes& routes);
void AddTradeRoutes(Routes& routes);
void AddDividendRoutes(Routes& routes);
void AddBoardRoutes(Routes& routes);
void AddTakeoverRoutes(Routes& routes);

}  // namespace Exchange
}  // namespace Server
