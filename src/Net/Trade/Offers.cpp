// How a car or a plate is offered to other players exactly once.
#include <algorithm>
#include <set>

#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Save/Save.h"
#include "Net/Link/PaidOps.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Trade/PlateReg.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireWar.h"

namespace NetGame {
namespace {

// What the server says to an offer, whichever way it was made
struct OfferRes : NRes {
    std::shared_ptr<NListing> listing;
    std::shared_ptr<NNotary> deal;
    std::shared_ptr<NPLot> lot;
    std::vector<NPlateLot> mine;
    FIELDS_OF(NRes, listing, deal, lot, mine)
};

using Word = NRes::Word;

const std::string SellRoute = "/api/rynok/sell?plate=";  // and which, as long as it is in no other place

const std::string BattleRoute = "/api/war/car";  // which does not come back

constexpr int64_t LotOver = -1;  // instead of its number, when the market shows it no more

std::set<std::string> asking;  // operations whose answer is asked for again

std::shared_ptr<Offering> OfferingBy(const std::string& op) {
    for (auto& offering : Game::S->offered)
        if (offering->op == op) return offering;
    return nullptr;
}

// One on the market is remembered: a server that is set back to a backup may know nothing of its lot.
void PlateAnswered(const Offering& offering, bool onSale, const std::vector<NPlateLot>& ownLots) {
    const auto plate = *OfferedPlate(offering);
    if (!onSale && !Game::HasPlate(plate.num, plate.reg)) Game::AddPlate(plate);
    int64_t onMarket = offering.lot;  // of an answer that was long or is old only a yes is left
    for (auto& lot : ownLots)
        if (!onMarket && lot.status == NPlateLot::OnSale && lot.num == plate.num && lot.reg == plate.reg)
            onMarket = lot.id;
    if (onSale && onMarket && onMarket != LotOver)
        Game::S->plateLots.push_back(
            std::make_shared<Offering>(Offering{0, offering.op, offering.path, onMarket}));
    std::erase_if(Game::S->offered, [&](auto& one) { return one->op == offering.op; });
    Game::Save();
    Game::MarkChanged();
}
void Answered(const std::string& op, const NRynokRes& reply) {
    if (const auto offering = OfferingBy(op)) PlateAnswered(*offering, reply.ok, reply.mine);
}

// Sent into a battle: burnt, or still in the garage
void BattleAnswered(int32_t id, bool burnt) {
    const auto car = Game::CarById(id);
    Game::SetOffered(id, false);
    if (burnt && car && Game::RemoveCar(*car))
        Game::AddTxn("Война клубов: " + Game::CarName(*car) + " сгорела в бою", 0, false);
    Game::Save();
    Game::MarkChanged();
}
void Answered(const std::string& op, const NWarRes& reply) {
    if (const auto offering = OfferingBy(op)) BattleAnswered(offering->car, reply.ok);
}

void Answered(const std::string& op, const OfferRes& reply) {
    const auto offering = OfferingBy(op);
    if (!offering) return;
    if (offering->path == BattleRoute) return BattleAnswered(offering->car, reply.ok);
    if (OfferedPlate(*offering)) return PlateAnswered(*offering, reply.ok, reply.mine);
    if (reply.ok && reply.listing) {
        HoldCar(offering->car, reply.listing->id, reply.listing->title, reply.listing->price);
    } else if (reply.ok && reply.deal) {
        HoldCar(offering->car, reply.deal->id, reply.deal->title, reply.deal->price);
    } else if (reply.ok && reply.lot) {
        HoldCar(offering->car, reply.lot->id, reply.lot->title, reply.lot->start);
    } else {
        Game::SetOffered(offering->car, false);
        const auto car = Game::CarById(offering->car);
        if (!reply.ok && car && Game::PlateFresh(*car)) car->keepPlate = true;  // promised to nobody now
        if (reply.ok) LoadDeals();  // of an answer as old as that only this is left
        Game::Save();
    }
    Game::MarkChanged();
}

// `least`: whose word settles it. Turned away at the door, a first offer was not made; of an earlier one that
// says nothing.
template <class Res>
Net::RawRequest Request(const std::string& op, const std::string& path, const std::string& body, Word least,
                        Net::Callback<Res> done) {
    auto answered = [=, same = Game::SameRecord()](Net::Reply<Res> reply) {
        asking.erase(op);
        if (same && reply->word >= least) Answered(op, *reply);
        done(reply);
    };
    auto r = Net::MakeRequest<Res>("POST", path, Net::Callback<Res>(answered));
    r.body = body;
    r.hasBody = r.goods = true;
    r.op = op;
    return r;
}

// The player's record knows of the offer before the server does.
void SendSaved(const Net::RawRequest& r, const std::string& unsaved) {
    asking.insert(r.op);
    Game::SaveThen([=, same = Game::SameRecord()](bool written) {
        if (same && written) return Net::SendPaid(r, 0, "", "");
        auto reply = r.make();
        reply->error = "Не удалось сохранить игру — " + unsaved + ". Проверьте место на диске";
        reply->word = Word::Door;
        r.done(reply);
    });
}

}  // namespace

bool KeptPlateNoRoom(const Car& car) {
    return car.registered && !car.plateNum.empty() && car.keepPlate && !Game::PlateFresh(car) &&
           Game::ReserveFull();
}

std::string ForBuyer(const Car& car) {
    Car offered = car;
    if (Game::PlateFresh(car)) offered.keepPlate = false;
    return Engine::Json::Write(offered);
}

Game::Refusal Selling(int32_t carId) {
    const auto car = Game::CarById(carId);
    if (!car) return "Машина уже выставлена";
    return Game::Offered(*car) ? Game::OfferedWhy : "";
}

void Offer(const Car& car, const std::string& path, const std::string& request, int64_t fee,
           const std::string& refundTitle, Done done) {
    const auto op = Net::NewOperation();
    // ForBuyer promised it: it goes with the car also if the answer comes when it is fresh no more.
    if (const auto own = Game::CarById(car.id); own && Game::PlateFresh(*own)) own->keepPlate = false;
    Game::SetOffered(car.id, true);
    *Game::S->offered.back() = {car.id, op, path};
    auto r = Request<OfferRes>(op, path, request, Word::Door, [op, done](auto reply) {
        if (OfferingBy(op)) PollInbox();  // no answer came: it is asked for now
        if (done) done(reply->error);
    });
    fee > 0 ? Net::SendPaid(std::move(r), fee, refundTitle, "") : SendSaved(r, "машина не выставлена");
}

void SendToBattle(const Car& car, Net::Callback<NWarRes> done) {
    const auto op = Net::NewOperation();
    NWarCarReq request{.car = car.id, .cm = car.cm};
    if (car.registered) request.plate = car.plateNum, request.reg = car.plateReg;
    Game::SetOffered(car.id, true);
    *Game::S->offered.back() = {car.id, op, BattleRoute};
    auto r =
        Request<NWarRes>(op, BattleRoute, Engine::Json::Write(request), Word::Door, [op, done](auto reply) {
            if (OfferingBy(op)) PollInbox();  // no answer came: it is asked for now
            done(reply);
        });
    SendSaved(r, "машина не отправлена");
}

std::optional<Game::PlateNumber> OfferedPlate(const Offering& offering) {
    if (!offering.path.starts_with(SellRoute)) return {};
    const auto parts =
        Engine::Strings::Split(Engine::Http::Unescape(offering.path.substr(SellRoute.size())), "|");
    return Game::PlateNumber{parts.front(), parts.back()};
}

void SellPlate(const Plate& plate, int64_t price, Net::Callback<NRynokRes> done) {
    const NPlateSellReq wish{plate.num, plate.reg, price};
    const auto found = std::ranges::find_if(
        Game::S->plates, [&](auto& one) { return one->num == wish.num && one->reg == wish.reg; });
    if (found == Game::S->plates.end()) {
        auto refusal = std::make_shared<NRynokRes>();
        refusal->error = "Этого номера больше нет в резерве";
        return done(refusal);
    }
    const std::string op = Net::NewOperation(),
                      path = SellRoute + Engine::Http::Escape(wish.num + "|" + wish.reg);
    Game::S->plates.erase(found);
    Game::S->offered.push_back(std::make_shared<Offering>(Offering{0, op, path}));
    asking.insert(op);  // nobody asks for its answer before it has been sent
    const auto request =
        Request<NRynokRes>(op, path, Engine::Json::Write(wish), Word::Door, [op, done](auto reply) {
            if (OfferingBy(op)) PollInbox();
            done(reply);
        });
    PlateReg::ReportThen([request] { SendSaved(request, "номер не выставлен"); });
}

// An empty request under the old id: the server repeats what it said, or refuses this one and with it the
// offer.
void SettleOffers() {
    for (auto& offering : List<Offering>(Game::S->offered)) {
        if (offering->op.empty() || Net::UnderWay(offering->op) || !asking.insert(offering->op).second)
            continue;
        Net::Send(
            Request<OfferRes>(offering->op, offering->path, "{}", Word::Route, [op = offering->op](auto) {
                if (!OfferingBy(op)) PollInbox();  // what waited for this can come now
            }));
    }
}

bool OfferingPlate() {
    return std::ranges::any_of(Game::S->offered, [](auto& one) { return !one->lot && OfferedPlate(*one); });
}

// That a lot is missing on the market doesn't tell whether it has ended or was forgotten. What the server says of
// the offer does.
void AskForPlateLots() {
    if (!Game::S || Game::S->plateLots.empty()) return;
    auto ask = [lots = Game::S->plateLots, same = Game::SameRecord()](const Net::Reply<NRynokRes>& market) {
        if (!same) return;
        for (auto& lot : lots) {
            if (!std::erase(Game::S->plateLots, lot)) continue;  // it has ended meanwhile
            const bool shown = std::ranges::any_of(market->mine, [&](auto& one) {
                return one.id == lot->lot && one.status == NPlateLot::OnSale;
            });
            if (market->ok && !shown) lot->lot = LotOver;
            Game::S->offered.push_back(lot);
        }
        PollInbox();
    };
    Net::Get<NRynokRes>("/api/rynok?held", Net::Callback<NRynokRes>(ask));
}

void EndPlateLot(int64_t lot) {
    for (auto* lots : {&Game::S->plateLots, &Game::S->offered})
        std::erase_if(*lots, [=](auto& offering) { return offering->lot == lot && lot > 0; });
}

void ForgetAsked() { asking.clear(); }

}  // namespace NetGame
