// MarketOnline: what the screens of the marketplace share: their look, what the server last answered, and the
// way from one screen to another.
//
// Other apps come here by Links::OpenListing and Links::SellCar (UI/Links.h).
//
// What the server last told is kept in Answers (UI/Online/Answer.h). Whoever changes something there calls
// Invalidate(), or Expire of the one list that is old now.
//
// Listings are handed on as ListingPtr, which keeps the reply alive that they came in. Everything written by
// people (titles, nicks, descriptions, errors) goes through Strings::Literal where it is shown.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Apps/Market/MFilter.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireMarket.h"
#include "UI/Lux.h"
#include "UI/Online/Answer.h"
#include "UI/Phone/IosSheet.h"

namespace MarketOnline {

using ListingPtr = std::shared_ptr<NListing>;

// Look ----------------------------------------------------------------------------------------------------

extern const Theme Th;                          // of all pages and sheets
inline const LuxMetal& M = LuxMetal::Sapphire;  // of boxes, chips, segments and emblems
// Faces of boxes and tiles
inline constexpr Color CardTop = U::Hex("#101A2B"), CardBottom = U::Hex("#060A12");
inline constexpr Color Ice = U::Hex("#A9CFFF");     // kickers, glow of heroes
inline constexpr Color Online = U::Hex("#7FE0A8");  // a seller is online; lowest prices
inline constexpr Color Rose = U::Hex("#FF8FA3");    // favourites
inline constexpr Color GoldHi = U::Hex("#F4DFA4");  // prices of VIP listings; highest prices
inline constexpr Color HitC = U::Hex("#FFB25C");    // prices of hits
inline constexpr Color Green = Signal::Green, Amber = Signal::Amber, Red = Signal::Red;

// A block of a page, and what stands there instead of an empty list
Lux::RimUi Box(const Ui& ui, int pad = 14, float spacing = 8, const LuxMetal& metal = M);
void Empty(Ui& ui, Ic icon, const std::string& title, const std::string& text);

// Names ---------------------------------------------------------------------------------------------------

using Names = std::vector<std::string>;
extern const Names ColorNames;  // by NListing::color
extern const Names Bodies;      // by CarModel::body
extern const Names Origins;     // by CarModel::origin
extern const Names Kinds;       // by CarModel::kind
extern const Names Cats;        // the feed's categories

const std::string& NameAt(const Names& names, int32_t index);  // of the nearest there is
std::string ModelName(int32_t model);                          // "Автомобиль" for one that nobody knows

// What the server last answered ---------------------------------------------------------------------------

extern Answer<NListingsRes> feed;      // what is on sale; asked by FeedRoute
extern Answer<NListingsRes> mine;      // the player's own trade
extern Answer<NListingsRes> listings;  // one of all, by its route
extern Answer<NDialogsRes> deals;      // his conversations
extern Answer<NHistoryRes> history;    // his deals that are over

void Invalidate();  // all are to be asked for again

// The feed ------------------------------------------------------------------------------------------------

// What it shows
enum Sort : int32_t { Top = 0, Cheap = 1, Dear = 2, New = 3, Favourites = 4 };  // as the server knows them
struct Choice {
    int32_t area = 0;  // 0 all of Russia, 1 the player's home region
    int32_t sort = Top;
    int32_t cat = 0;     // index of Cats
    std::string search;  // as typed
    MFilter filter;
};
inline Game::OfPlayer<Choice> choice;

void Feed(Ui& ui);                      // the tab "Объявления"
void ModelPage(Ui& ui, int32_t model);  // everybody who sells this model

// Opens the app on one listing. Pages that can be the first to be built call Pending, which shows it.
void Open(int64_t listing);
void Pending(Ui& ui);

// On the photo of a car, the parent of what Ui::Photo returns ---------------------------------------------

bool Hit(const NListing& listing);             // its seller has lately put it above the others
void HitBadge(ObjectArg holder, float y = 8);  // at the upper left, y below the edge
void VipBadge(ObjectArg holder, float y = 8);
void NewBadge(ObjectArg holder, float y = 8);
void OnlineBadge(ObjectArg holder, bool compact);
void CountBadge(ObjectArg holder, int32_t count);
void FavButton(ObjectArg holder, ListingPtr listing, float size);  // marks it as a favourite

// One listing (its page and every step of a deal) ---------------------------------------------------------

void ListingPage(Ui& ui, int64_t id);  // for Ui::Push("Объявление", …)
using Then = std::function<void()>;    // what follows a success, if anything
void ConfirmBuy(const NListing& listing, int64_t price, bool sellerOnline, Then done = {});
// A price for this buyer alone
void PriceSheet(const NListing& listing, int64_t buyer, const std::string& nick, Then done = {});
// about: "продавце" or "покупателе"
void ReviewSheet(const NListing& deal, int64_t to, const std::string& about);

// The player's own trade ----------------------------------------------------------------------------------

void Mine(Ui& ui);                    // the tab "Мои"
void Deals(Ui& ui);                   // the tab "Сообщения"
void HistoryPage(Ui& ui);             // for Ui::Push("История сделок", …)
int64_t Price(const NListing& deal);  // what was paid, or is asked

// In the talk about a listing (DealBar.cpp)
void DealBar();                           // loads and draws the bar under its header
std::vector<IosSheet::Item> DealItems();  // first in its menu

void PickCar();  // a sheet of the cars that can be sold
void SellSheet(const std::shared_ptr<Car>& car);
void EditSheet(const ListingPtr& listing);

std::shared_ptr<Car> CarOf(int64_t listing);  // of his own; none when it is not known here

// "Оценка рынка": what the car brings here. Commercial vehicles go to players alone, at their value.
int64_t Estimate(const Car& car);

// What becomes of a car that is on sale, at that price. The market's own buyers leave it alone while one player has
// a lower price of his own.
struct PriceHint {
    std::string text;
    Engine::Color color;
};
PriceHint HintFor(int64_t listing, const Car& car, int64_t price);

}  // namespace MarketOnline
