// The market's own buyers: whoever plays alone, or with a few friends, sells his cars all the same. From time
// to time somebody looks at a listing, and takes the car when its price is right (Game/Trade/Buyers.h).
#include "Game/Trade/Buyers.h"

#include <algorithm>

#include "Engine/Random.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Player/Reviews.h"
#include "Net/Sync/Inbox.h"
#include "server/Deals/Deals.h"
#include "server/Money/Activity.h"
#include "server/Notes/Notes.h"
#include "server/Season/Count.h"

namespace Server {
namespace {

constexpr int MostLooks = 200;  // in a second; all others on the server wait meanwhile
constexpr double Women = 0.25;
// Nobody pays the price of most listings. Until it changes they are looked at only now and then, for what they are
// worth may grow, by premises for selling cars.
constexpr int64_t TooDearWait = 900;  // seconds
constexpr int64_t LongestWait = 14 * SecondsOfDay;

Engine::Random& Luck() { return Engine::Random::Shared(); }

bool HasShowroom(Call& call, int64_t player, int32_t region) {
    return bool(call.db.Find("SELECT 1 FROM showrooms WHERE player = ? AND region = ?", player, region));
}

// What a look needs of a listing, without the rest of its row: there are many looks, and few buy.
struct Offered {
    int64_t id = 0, seller = 0, price = 0;
    bool reserved = false;
    std::shared_ptr<Car> car;  // none: it is gone, or nobody here wants such
};

Offered ReadOffered(Call& call, int64_t listing) {
    const auto row =
        call.db.Find("SELECT seller, price, status, region, car FROM deals WHERE id = ? AND status <= ?",
                     listing, DealState::Reserved);
    Offered offered{listing, row.Number(0), row.Number(1), row.Number(2) == DealState::Reserved,
                    NetGame::Load(row.Text(4))};
    if (offered.car && !Game::Buyers::Want(*offered.car)) offered.car = nullptr;
    if (offered.car && offered.car->region < 0) offered.car->region = static_cast<int32_t>(row.Number(3));
    return offered;
}

// A price for one player, or an offer that is accepted already, is between those two.
bool Promised(Call& call, const Offered& offered) {
    return offered.reserved ||
           call.db.Find("SELECT 1 FROM personal_prices WHERE listing = ? LIMIT 1", offered.id);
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
    Deliver(call, deal.seller, "sale", deal.title + NInbox::OfMarket, price, buyer, deal.id);
    NoteActivity(call, deal.seller, "market", price, "Продажа: " + deal.title + " → " + buyer);
    // He sees a person, as in any other sale
    Count(call, deal.seller, "deal");
    call.db.Run("UPDATE accounts SET deals = deals + 1 WHERE id = ?", deal.seller);
    TellOfSale(call, deal.title, price);
}

void Forget(Call& call, int64_t listing) {
    call.db.Run("DELETE FROM listing_looks WHERE listing = ?", listing);
}

// `first`: nobody looks yet, it only begins to wait.
void Look(Call& call, int64_t listing, bool first) {
    const auto offered = ReadOffered(call, listing);
    if (!offered.car) return Forget(call, listing);
    const auto& car = *offered.car;
    const int64_t worth = Game::Buyers::Worth(car, HasShowroom(call, offered.seller, car.region),
                                              static_cast<double>(call.now));
    const bool tooDear = offered.price > Game::Buyers::Most(car, worth);
    if (!first && !tooDear && !Promised(call, offered) &&
        Luck().Sample() < Game::Buyers::Chance(offered.price, worth)) {
        Take(call, FindDeal(call, DealKind::Listing, listing), car);
        return Forget(call, listing);
    }
    const auto wait = static_cast<int64_t>(Game::Buyers::NextLook(worth, Luck()));
    call.db.Run("UPDATE listing_looks SET next = ?, tooDear = ?, since = ? WHERE listing = ?",
                call.now + (tooDear ? std::max(wait, TooDearWait) : wait), tooDear, call.now, listing);
}

}  // namespace

// At 0 it is only worked out when the first one comes: a car that is offered anew waits anew.
void ExpectBuyers(Call& call, int64_t listing) {
    call.db.Run("INSERT INTO listing_looks(listing, next) VALUES(?, 0)", listing);
}

void NoticeNewPrice(Call& call, int64_t listing) {
    call.db.Run("UPDATE listing_looks SET next = 0, tooDear = 0 WHERE listing = ? AND tooDear = 1", listing);
}

// After a clock that was ahead. Whoever began to wait before goes on: for the dearest cars that takes days. An older
// server has not written down when it was.
void MendLooks(Call& call) {
    call.db.Run("UPDATE listing_looks SET next = 0 WHERE since > ?1 OR next > ?1 + ?2", call.now,
                LongestWait);
}

void LookAtListings(Call& call) {
    std::vector<std::pair<int64_t, bool>> due;
    for (auto row =
             call.db.Find("SELECT listing, next = 0 FROM listing_looks WHERE next <= ? ORDER BY next LIMIT ?",
                          call.now, MostLooks);
         row; row.Next())
        due.emplace_back(row.Number(0), row.Number(1) != 0);
    for (const auto& [listing, first] : due) Look(call, listing, first);
}

}  // namespace Server
