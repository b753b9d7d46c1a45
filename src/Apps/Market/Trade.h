// Trade: what the pages of listings and deals share, and the parts of a listing's page.
#pragma once
#include <memory>
#include <string>

#include "Apps/Market/MarketOnline.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/ServerAction.h"

namespace MarketOnline {

enum ListingStatus : int32_t { OnSale, AwaitsPayment, Sold };
enum OfferStatus : int32_t { Waiting, Accepted, Declined, Paid };
std::string StatusText(int32_t offer);

int64_t MyId();  // 0 while the server has not said who the player is
std::string ConditionText(float condition);
std::string TitleText(int32_t pts);  // of the papers; a forged one looks genuine
Action ShowListing(const Ui& page, int64_t id);
void OpenDealChat(int64_t listing, int64_t buyer, const std::string& with);

// Offers, prices and the answers to them: `bargaining.Ask(route, request, Agreed("Отклонено", reload))`
extern ServerAction<NListingsRes> bargaining;
ServerAction<NListingsRes>::Told Agreed(const std::string& okText, Then done);  // tells him, then goes on

// The parts of a listing's page: the car, and what this player can do. `reload` loads it again.
using Listed = std::shared_ptr<NListingsRes>;  // has a listing in it
// car: the seller's own record of it, if it can be read
void Passport(Ui& ui, const NListing& listing, const Car* car, int64_t value);
void BuyerBlock(Ui& ui, const Listed& reply, const Then& reload);
void ConfirmOffer(const ListingPtr& listing, const NOffer& accepted, const Then& done);  // its buyer pays
void OwnerBlock(Ui& ui, const Listed& reply, const Then& reload);

}  // namespace MarketOnline
