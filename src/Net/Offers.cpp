// How a car is offered to other players exactly once.
#include <algorithm>
#include <set>

#include "Game/CarFacts.h"
#include "Game/CarPlates.h"
#include "Game/Save.h"
#include "Net/CloudSave.h"
#include "Net/Deals.h"
#include "Net/Inbox.h"
#include "Net/PaidOps.h"
#include "Net/WireAuction.h"

namespace NetGame {
namespace {

// What the server says to an offer, whichever way it was made
struct OfferRes : NRes {
    std::shared_ptr<NListing> listing;
    std::shared_ptr<NNotary> deal;
    std::shared_ptr<NPLot> lot;
    FIELDS_OF(NRes, listing, deal, lot)
};

using Word = NRes::Word;

std::set<std::string> asking;  // operations whose answer is asked for again

std::shared_ptr<Offering> OfferingBy(const std::string& op) {
    for (auto& offering : Game::S->offered)
        if (offering->op == op) return offering;
    return nullptr;
}

void Answered(const std::string& op, const OfferRes& reply) {
    const auto offering = OfferingBy(op);
    if (!offering) return;
    if (reply.ok && reply.listing) {
        HoldCar(offering->car, reply.listing->id, reply.listing->title, reply.listing->price);
    } else if (reply.ok && reply.deal) {
        HoldCar(offering->car, reply.deal->id, reply.deal->title, reply.deal->price);
    } else if (reply.ok && reply.lot) {
        HoldCar(offering->car, reply.lot->id, reply.lot->title, reply.lot->start);
    } else {
        Game::SetOffered(offering->car, false);
        if (reply.ok) LoadDeals();  // of an answer as old as that only this is left
        Game::Save();
    }
    Game::MarkChanged();
}

// `least`: whose word settles it. Turned away at the door, a first offer was not made; of an earlier one that
// says nothing.
Net::RawRequest Request(const std::string& op, const std::string& path, const std::string& body, Word least,
                        Done done) {
    auto answered = [=, same = Game::SameRecord()](Net::Reply<OfferRes> reply) {
        asking.erase(op);
        if (same && reply->word >= least) Answered(op, *reply);
        if (done) done(reply->error);
    };
    auto r = Net::MakeRequest<OfferRes>("POST", path, Net::Callback<OfferRes>(answered));
    r.body = body;
    r.hasBody = true;
    r.op = op;
    return r;
}

}  // namespace

bool KeptPlateNoRoom(const Car& car) {
    return car.registered && !car.plateNum.empty() && car.keepPlate && !Game::PlateFresh(car) &&
           Game::ReserveFull();
}

Game::Refusal Selling(int32_t carId) {
    const auto car = Game::CarById(carId);
    if (!car) return "Машина уже выставлена";
    return Game::Offered(*car) ? Game::OfferedWhy : "";
}

void Offer(const Car& car, const std::string& path, const std::string& request, int64_t fee,
           const std::string& refundTitle, Done done) {
    const auto op = Net::NewOperation();
    Game::SetOffered(car.id, true);
    *Game::S->offered.back() = {car.id, op, path};
    auto r = Request(op, path, request, Word::Door, [op, done](const std::string& refusal) {
        if (OfferingBy(op)) PollInbox();  // no answer came: it is asked for now
        if (done) done(refusal);
    });
    if (fee > 0) return Net::SendPaid(std::move(r), fee, refundTitle, "");
    asking.insert(op);
    Game::SaveThen([=, id = car.id, same = Game::SameRecord()](bool written) {
        if (same && written) return Net::SendPaid(r, 0, "", "");
        asking.erase(op);
        if (same) Game::SetOffered(id, false);
        if (done) done("Не удалось сохранить игру — машина не выставлена. Проверьте место на диске");
    });
}

// An empty request under the old id: the server repeats what it said, or refuses this one and with it the
// offer.
void SettleOffers() {
    for (auto& offering : List<Offering>(Game::S->offered)) {
        if (offering->op.empty() || Net::UnderWay(offering->op) || !asking.insert(offering->op).second)
            continue;
        Net::Send(Request(offering->op, offering->path, "{}", Word::Route, [op = offering->op](auto&) {
            if (!OfferingBy(op)) PollInbox();  // what waited for this can come now
        }));
    }
}

void ForgetAsked() { asking.clear(); }

}  // namespace NetGame
