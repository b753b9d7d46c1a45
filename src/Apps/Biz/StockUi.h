// StockUi: the stock exchange, a tab of "Моё дело". What it shows, the server decides: the app asks for it,
// sends the player's orders, and pays for them beforehand.
//
// Files: StockList the tab; StockPage a company; StockListing how one comes here; StockTrades its shares,
// StockOwner and StockBrand what its manager does with it; StockParts what they all use.
#pragma once
#include "Net/Wire/WireStocks.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"

namespace StockUi {

using CompanyPtr = std::shared_ptr<NCompany>;  // as the page showed it that opened a sheet

// Pages
void Tab(Ui& ui);
void CompanyPage(Ui& ui, int64_t company);
void ListingPage(Ui& ui);
void OpenCompany(int64_t company);  // from anywhere

// Shares
void BuySheet(const CompanyPtr& company, const NStockOrder& offer);
void SellSheet(const CompanyPtr& company);
void StaffButton(Ui& ui, const CompanyPtr& company);  // for the game's staff only
void TakeBack(const CompanyPtr& company, const NStockOrder& offer);

// Of its manager
void PolicySheet(const CompanyPtr& company);
void EmissionSheet(const CompanyPtr& company);
void BuyBackSheet(const CompanyPtr& company);
void DividendSheet(const CompanyPtr& company);
void AskToBuyOut(const CompanyPtr& company);
void AskToLiquidate(const CompanyPtr& company);
void AdvertSheet(const CompanyPtr& company);
void BrandSheet(const CompanyPtr& company);

// What they all use -----------------------------------------------------------------------------------------

inline constexpr Color Up = U::Hex("#4ADE80"), Down = U::Hex("#F87171"), Gold = U::Hex("#FBBF24");

extern Answer<NStocksRes> stocks;     // all companies
extern Answer<NStocksRes> companies;  // each on its own page
std::string RouteOf(int64_t company);
void Reload();  // something has changed there

bool Me(int64_t player);                // it is the one who plays here
float Change(const NCompany& company);  // of the price in a day, as a fraction
Color ChangeColor(const NCompany& company);
std::string ChangeText(const NCompany& company);  // "+5,2%"
std::string Policy(const NCompany& company);      // "20%" of the profit
Color ColorOf(const NCompany& company);
void Badge(const Ui& ui, const NCompany& company, float size);
struct Field {
    const char *caption, *hint;
    int digits = 9;
    Ic icon = Ic::Chart;
};
void NumberField(Ui& ui, const Field& field, int64_t value, std::function<void(int64_t)> changed);

inline constexpr auto MajorityRules =
    "У кого больше половины акций, тот управляет компанией и её дивидендами.";
std::string Takes(int64_t sum);  // what he pays, and from where when his account holds less

// What the player asks the server to do, one thing at a time
extern ServerAction<> asking;
using Done = ServerAction<>::Told;

}  // namespace StockUi
