// The market's own buyers: whoever plays alone, or with a few friends, sells his cars all the same. From time
// to time somebody looks at a listing, and takes the car when its price is right (Game/Trade/Buyers.h).
#include "Game/Trade/Buyers.h"

#include "Engine/Random.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Player/Reviews.h"
#include "Net/Sync/Inbox.h"
#include "server/Chat/News.h"
#include "server/Deals/Deals.h"
#include "server/Notes/Notes.h"

namespace Server {
namespace {

constexpr int MostLooks = 200;  // in a second; all others on the server wait meanwhile
constexpr double Women = 0.25;

Engine::Random& Luck() { return Engine::Random::Shared(); }

bool HasShowroom(Call& call, int64_t player, int32_t region) {
    return bool(call.db.Find("SELECT 1 FROM showrooms WHERE player = ? AND region = ?", player, region));
}

// A price for one player, or an offer that is accepted already, is between those two.
bool Promised(Call& call, const Deal& deal) {
    return deal.status != DealState::Open ||
           call.db.Find("SELECT 1 FROM personal_prices WHERE listing = ? LIMIT 1", deal.id);
}

// What the buyer pays in the end
int64_t Inspect(Call& call, const Deal& deal, const Car& car, const std::string& buyer) {
    if (car.odoCut <= 0 || Luck().Sample() >= Game::Buyers::Suspicious) return deal.price;
    const int64_t cut = Game::Buyers::CutFor(deal.price);
    NoteFor(call, deal.seller, AppId::Market, "Пробег вскрылся",
            buyer + " пробил историю " + Game::CarName(car) + ": скручено " + Fmt::Km(car.odoCut) +
                " — минус " + Fmt::Rub(cut));
    return deal.price - cut;
}

void Take(Call& call, const Deal& deal, const Car& car) {
    const auto buyer = Reviews::PersonName(Luck(), Luck().Sample() < Women);
    const int64_t price = Inspect(call, deal, car, buyer);
    Close(call, deal, DealState::Sold);
    call.db.Run("UPDATE deals SET dealPrice = ?, stranger = ? WHERE id = ?", price, buyer, deal.id);
    HandOverCar(call, deal.car, deal.seller, 0);
    Deliver(call, deal.seller, "sale", deal.title, price, buyer, deal.id);
    TellOfSale(call, deal.title, price);
}

void Look(Call& call, int64_t listing) {
    const auto deal = FindDeal(call, DealKind::Listing, listing);
    const auto car = deal.status <= DealState::Reserved ? NetGame::Load(deal.car) : nullptr;
    if (!car || !Game::Buyers::Want(*car)) {
        call.db.Run("DELETE FROM listing_looks WHERE listing = ?", listing);
        return;
    }
    if (car->region < 0) car->region = deal.region;
    const int64_t worth =
        Game::Buyers::Worth(*car, HasShowroom(call, deal.seller, car->region), static_cast<double>(call.now));
    const bool first =
        call.db.Find("SELECT next FROM listing_looks WHERE listing = ?", listing).Number(0) == 0;
    call.db.Run("UPDATE listing_looks SET next = ? WHERE listing = ?",
                call.now + static_cast<int64_t>(Game::Buyers::NextLook(worth, Luck())), listing);
    if (first || Promised(call, deal) || deal.price > Game::Buyers::Most(*car, worth)) return;
    if (Luck().Sample() < Game::Buyers::Chance(deal.price, worth)) Take(call, deal, *car);
}

}  // namespace

// At 0 it is only worked out when the first one comes: a car that is offered anew waits anew.
void ExpectBuyers(Call& call, int64_t listing) {
    call.db.Run("INSERT INTO listing_looks(listing, next) VALUES(?, 0)", listing);
}

void LookAtListings(Call& call) {
    std::vector<int64_t> due;
    for (auto row = call.db.Find("SELECT listing FROM listing_looks WHERE next <= ? ORDER BY next LIMIT ?",
                                 call.now, MostLooks);
         row; row.Next())
        due.push_back(row.Number(0));
    for (const int64_t listing : due) Look(call, listing);
}

}  // namespace Server
