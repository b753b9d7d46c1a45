// The player's own deals, as the server knows them, against the cars that are here.
#include <algorithm>
#include <cmath>
#include <set>

#include "Game/Cars/CarFacts.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Missing.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireInbox.h"

namespace NetGame {
namespace {

int32_t asked = 0, seen = 0;  // how often somebody wanted to know, and which of these times has been answered
bool looking = false;
std::set<int64_t> over;  // deals that have ended for this phone: an old answer may still show them open

bool SameModel(const Car& one, const Car& other) {
    return one.cm == other.cm && (!one.cm.empty() || one.model == other.model);
}

// The very car, or where an older server tells too little of a contract, one that looks like it.
bool Fits(const Car& car, const OwnDeal& deal) {
    if (auto offered = Engine::Json::Read<Car>(deal.car))
        return car.sn && offered->sn ? car.sn == offered->sn
                                     : car.boughtAt == offered->boughtAt && SameModel(car, *offered) &&
                                           (car.boughtAt > 0 || car.id == offered->id);
    return Game::CarName(car) == deal.title && car.color == deal.color && car.mileage == deal.mileage &&
           car.pts == deal.pts && std::abs(car.cond - deal.cond) < 0.01f;
}

std::vector<OwnDeal> OpenOnes(const NListingsRes& market, const NNotaryRes& notary,
                              const NPLotsRes& auction) {
    std::vector<OwnDeal> deals;
    const auto end = [](const std::string& app, int64_t deal, const std::string& deed) {
        return "/api/" + app + "/" + std::to_string(deal) + "/" + deed;
    };
    for (auto& l : market.listings)
        if (l.seller == Net::Me->id && l.status < 2)
            deals.push_back({l.id, l.price, l.title, end("market", l.id, "remove"), l.car});
    for (auto& c : notary.outgoing)
        if (c.status == 0)
            deals.push_back({c.id, c.price, c.title, end("notary", c.id, "cancel"), c.car, c.color, c.mileage,
                             c.pts, c.cond});
    for (auto& l : auction.lots)
        if (l.seller == Net::Me->id && l.status == NPLot::Running)
            deals.push_back({l.id, l.start, l.title, end("pauction", l.id, "cancel"), l.car});
    return deals;
}

// The deal has ended and the word of it was lost on the way.
void ReturnIfOver(int64_t deal) {
    Net::Get<NHeldRes>("/api/deals/held/" + std::to_string(deal),
                       [deal, same = Game::SameRecord()](auto reply) {
                           if (reply->ok && same && reply->state != "open" && reply->state != "sold")
                               ReturnHeld(deal);
                       });
}

}  // namespace

std::shared_ptr<NetHeld> EndHeld(int64_t deal) {
    over.insert(deal);
    const auto held = HeldFor(deal);
    if (held) Game::Remove(Game::S->netHeld, *held);
    return held;
}

void SeeDeals(const std::vector<OwnDeal>& open) {
    if (!Game::S->offered.empty())
        return LoadDeals();  // one of them may be that car's: its answer comes first
    for (auto& deal : open) {
        if (HeldFor(deal.id) || over.contains(deal.id)) continue;
        const auto& cars = Game::S->cars;
        const auto car = std::ranges::find_if(cars, [&](auto& car) { return Fits(*car, deal); });
        if (car != cars.end()) HoldCar((*car)->id, deal.id, deal.title, deal.price);
    }
}

void LoadDeals() { asked++; }

// Its car is neither held nor here: it has been sold, and the server knows nothing of that, since it was set back to
// a backup. Nobody shall buy the car again. What an older copy of the record lacks comes first.
static void EndForgotten(const std::vector<OwnDeal>& open) {
    for (auto& deal : open) {
        if (HeldFor(deal.id)) continue;
        if (!Missing::Told() || !Game::S->offered.empty()) return LoadDeals();
        Net::Post<NRes>(deal.end, NEmpty(), [](auto) {});
    }
}

static void Compare(const std::vector<OwnDeal>& open) {
    SeeDeals(open);
    EndForgotten(open);
    for (auto& held : List<NetHeld>(Game::S->netHeld))  // an answer may be there at once, and end one
        if (!std::ranges::count(open, held->listing, &OwnDeal::id)) ReturnIfOver(held->listing);
}

void LookAtDeals() {
    if (looking || seen == asked || !CloudSave::MaySync()) return;
    looking = true;
    auto end = [answers = asked](bool answered) {
        looking = false;
        if (answered) seen = answers;
    };
    // Asked for in its own name: the answer to somebody else's earlier question could be older than a deal. The server
    // leaves out what isn't needed here.
    Net::Get<NListingsRes>("/api/market/mine?held", [end, same = Game::SameRecord()](auto market) {
        if (!market->ok || !same) return end(false);
        Net::Get<NNotaryRes>("/api/notary?held", [=](auto notary) {
            if (!notary->ok || !same) return end(false);
            Net::Get<NPLotsRes>("/api/pauction?held", [=](auto auction) {
                const bool whole = auction->ok && same && Net::Me;
                end(whole);
                if (whole) Compare(OpenOnes(*market, *notary, *auction));
            });
        });
    });
}

void InstallDeals() {
    Net::LoggedIn.Add(LoadDeals);
    Net::LoggedIn.Add(AskForPlateLots);
    Net::On("_up", [](auto&) { LoadDeals(), AskForPlateLots(); });  // by a server that may have been set back
    Net::Begun.Add([] {
        looking = false;
        over.clear();
        ForgetAsked();
    });
}

}  // namespace NetGame
