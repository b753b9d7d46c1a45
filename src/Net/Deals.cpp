#include "Net/Deals.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "Engine/Strings.h"
#include "Game/CarFacts.h"
#include "Game/CarPlates.h"
#include "Game/Data.h"
#include "Game/Fmt.h"
#include "Game/GameClock.h"
#include "Game/Life.h"
#include "Game/Loans.h"
#include "Game/Payments.h"
#include "Game/RuleTables.h"
#include "Game/Save.h"
#include "Net/CloudSave.h"
#include "Net/Inbox.h"
#include "Net/Link.h"
#include "Net/PaidOps.h"
#include "Net/Session.h"
#include "UI/Phone.h"

namespace NetGame {
namespace {

constexpr int64_t LeastPrice = 1000;
constexpr int32_t BackFromDeal = 8;  // Car::src
const std::string OfferPrefix = "offer:";
const std::string RefundTitle = "Возврат: сделка не состоялась";

void Answer(const Done& done, const std::string& refusal) {
    if (done) done(refusal);
}

void Unregister(Car& car) {
    car.registered = false;
    car.plateNum.clear();
    car.plateReg.clear();
    car.plateFresh = 0;
}

}  // namespace

// Offering ------------------------------------------------------------------------------------------------

bool KeptPlateNoRoom(const Car& car) {
    return car.registered && !car.plateNum.empty() && car.keepPlate && !Game::PlateFresh(car) &&
           Game::ReserveFull();
}

Game::Refusal Selling(int32_t carId) {
    const auto car = Game::CarById(carId);
    if (!car) return "Машина уже выставлена";
    return Game::Offered(*car) ? Game::OfferedWhy : "";
}

namespace {

Game::Refusal WhyNotListed(const Car& car, int64_t price) {
    if (auto offline = Net::NeedOnline(); !offline.empty()) return offline;
    if (car.state != static_cast<int32_t>(CarState::Idle)) return "Машина занята";
    if (Game::Pledged(car)) return "Машина в залоге у банка — продать нельзя до погашения кредита";
    if (car.stolen) return "Машина в угоне — такую на ReruDuvo не выставить";
    if (KeptPlateNoRoom(car))
        return "Резерв номеров полон (" + std::to_string(Game::PlateReserveMax) +
               ") — освободите место или продайте машину вместе с номерами";
    if (price < LeastPrice) return "Укажите цену";
    return Selling(car.id);
}

OwnDeal Seen(const NListing& listing) {
    return {listing.id,      listing.price, listing.title, listing.color,
            listing.mileage, listing.pts,   listing.cond,  listing.status != 2};
}

}  // namespace

Game::Refusal ListOnline(const Car& car, int64_t price, const std::string& desc, Done done) {
    if (auto refusal = WhyNotListed(car, price); !refusal.empty()) return refusal;
    NListReq r{car.model, car.year, car.color, car.mileage, car.pts, Game::S->region, car.cond, price};
    r.title = Game::CarName(car);
    if (car.registered) r.plate = car.plateNum + " " + car.plateReg;
    r.car = Engine::Json::Write(car);
    r.desc = desc;
    r.cm = car.cm;
    auto deal = [](const NListingsRes& reply) {
        return reply.listing ? std::optional(Seen(*reply.listing)) : std::nullopt;
    };
    Offer<NListingsRes>(car, "/api/market", r, 0, "", deal, std::move(done));
    return "";
}

std::string OfferKey(int32_t carId) { return OfferPrefix + std::to_string(carId); }

void OfferAnswered(int32_t carId, const NRes& reply, const std::optional<OwnDeal>& deal) {
    if (deal)
        HoldCar(carId, deal->id, deal->title, deal->price);
    else if (reply.ok)
        LoadDeals();
    else if (reply.word != NRes::Word::Nobody)  // else it may exist all the same
        Game::SetOffered(carId, false);
    Game::MarkChanged();
}

// Held cars -----------------------------------------------------------------------------------------------

std::shared_ptr<NetHeld> HeldFor(int64_t deal) {
    for (auto& held : Game::S->netHeld)
        if (held->listing == deal) return held;
    return nullptr;
}

void HoldCar(int32_t carId, int64_t deal, const std::string& title, int64_t price) {
    const auto car = Game::CarById(carId);
    if (!car) return;
    auto held = std::make_shared<NetHeld>();
    if (car->keepPlate && !Game::PlateFresh(*car) && !Game::ReserveFull() && Game::PlateToReserve(*car)) {
        held->keptNum = car->plateNum;
        held->keptReg = car->plateReg;
        Unregister(*car);
    }
    Game::HandOverCar(*car);
    held->listing = deal;
    held->car = Engine::Json::Write(*car);
    held->title = title;
    held->price = price;
    held->since = Game::Now();
    Game::S->netHeld.push_back(held);
    Game::Save();
    CloudSave::Soon();
    Game::MarkChanged();
}

namespace {

// Takes a plate out of the reserve; false when it is not there any more.
bool FromReserve(const std::string& num, const std::string& reg) {
    return !num.empty() && std::erase_if(Game::S->plates, [&](auto& plate) {
                               return plate->num == num && plate->reg == reg;
                           }) > 0;
}

// The plate that it left with, unless that has gone elsewhere meanwhile.
void PlateOfReturned(Car& car, const NetHeld& held) {
    if (!car.registered || car.plateNum.empty() ||
        (!FromReserve(car.plateNum, car.plateReg) && Game::HasPlate(car.plateNum, car.plateReg)))
        Unregister(car);
    if (car.registered || !FromReserve(held.keptNum, held.keptReg)) return;
    car.registered = true;
    car.plateNum = held.keptNum;
    car.plateReg = held.keptReg;
}

void TellIfNoRoom(const Car& car) {
    const int32_t heavy = Game::HeavyCount(), places = Game::DepotSlots();
    if (Game::M(car).kind == CarModel::Ordinary || heavy <= places) return;
    const auto all = std::to_string(places);
    Game::Notify(
        AppId::Logistic, "Техника вернулась на базу",
        Engine::Strings::Format("{0}: на базах нет свободного места ({1} из {2}), поэтому работают не "
                                "больше {3} машин. Продайте лишнюю технику или купите базу.",
                                {Game::CarName(car), std::to_string(heavy), all, all}));
}

}  // namespace

void ReturnHeld(int64_t deal) {
    const auto held = HeldFor(deal);
    if (!held) return;
    const auto car = Load(held->car);
    if (!car) return CarUnreadable(held->title, deal);  // the entry stays: a newer version may read it
    PlateOfReturned(*car, *held);
    car->id = Game::NextId();
    car->state = static_cast<int32_t>(CarState::Idle);
    car->src = BackFromDeal;
    Game::S->cars.push_back(car);
    EndHeld(deal);
    TellIfNoRoom(*car);
    Game::Save();
    CloudSave::Soon();
    Game::MarkChanged();
}

void AskReturnHeld(int64_t deal) {
    Net::Get<NHeldRes>(
        "/api/deals/held/" + std::to_string(deal), [deal, same = Game::SameRecord()](auto reply) {
            if (!same) return;
            auto refuse = [](const std::string& why) { Phone::I->Res(Engine::Strings::Literal(why)); };
            if (!reply->ok) return refuse(reply->error.empty() ? Net::NoLink : reply->error);
            if (reply->state == "open" || reply->state == "sold") return refuse(reply->text);
            ReturnHeld(deal);
            Phone::I->Res("", "Машина в гараже");
        });
}

void Withdrawn(int64_t deal, const NRes& reply) {
    if (reply.ok) ReturnHeld(deal);
    if (reply.word == NRes::Word::Nobody) LoadDeals();  // it may have been withdrawn all the same
}

void Unlist(int64_t listing, Done done) {
    Net::Post<NListingsRes>("/api/market/" + std::to_string(listing) + "/remove", NEmpty(),
                            [=, same = Game::SameRecord()](auto reply) {
                                if (same) Withdrawn(listing, *reply);
                                Answer(done, reply->error);
                            });
}

// Buying --------------------------------------------------------------------------------------------------

namespace {

template <class Body>
void Buy(const std::string& path, const Body& body, int64_t price, const std::string& title, int32_t model,
         const Done& done) {
    if (model >= 0)
        if (auto refusal = Game::SlotError(model); !refusal.empty()) return Answer(done, refusal);
    if (!Game::Pay(price, "ReruDuvo: " + title))
        return Answer(done, "Не хватает денег — нужно " + Fmt::Rub(price));
    Net::PostPaid<NListingsRes>(path, body, price, RefundTitle,
                                Net::Callback<NListingsRes>([done](auto reply) {
                                    if (reply->ok) {
                                        Game::Save();
                                        PollInbox();
                                    } else {
                                        Game::MarkChanged();
                                    }
                                    Answer(done, reply->error);
                                }));
}

}  // namespace

void BuyNow(const NListing& listing, int64_t price, Done done) {
    Buy("/api/market/" + std::to_string(listing.id) + "/buy", NOfferReq{.price = price}, price, listing.title,
        listing.model, done);
}

void PayOffer(const NOffer& offer, const std::string& title, int32_t model, Done done) {
    Buy("/api/offers/" + std::to_string(offer.id) + "/pay", NEmpty(), offer.price, title, model, done);
}

// The own deals, as the server knows them
// --------------------------------------------------------------------

namespace {

int32_t asked = 0, seen = 0;  // how often somebody wanted to know, and which of these times has been answered
bool looking = false;
std::set<int64_t> over;  // deals that have ended for this phone: an old answer may still show them open

// Nothing about a car changes while it is offered.
bool Fits(const Car& car, const OwnDeal& deal) {
    return Game::CarName(car) == deal.title && car.color == deal.color && car.mileage == deal.mileage &&
           car.pts == deal.pts && std::abs(car.cond - deal.cond) < 0.01f;
}

std::shared_ptr<Car> CarOf(const OwnDeal& deal) {
    std::shared_ptr<Car> found;
    for (auto& car : Game::S->cars) {
        if (!Fits(*car, deal)) continue;
        if (Game::Offered(*car)) return car;
        if (deal.open && !found) found = car;
    }
    return found;
}

// Offered cars whose offer has reached the server or never will: the deals show which.
std::vector<int32_t> Decided() {
    auto cars = Game::S->offered;
    std::erase_if(cars, [](int32_t id) { return Net::OutcomeOpen(OfferKey(id)); });
    return cars;
}

std::vector<OwnDeal> AllOf(const NListingsRes& market, const NNotaryRes& notary) {
    std::vector<OwnDeal> deals;
    for (auto* list : {&market.listings, &market.deals})
        for (auto& listing : *list)
            if (listing.seller == Net::Me->id) deals.push_back(Seen(listing));
    for (auto& c : notary.outgoing)
        if (c.status <= 1)  // waiting or signed
            deals.push_back({c.id, c.price, c.title, c.color, c.mileage, c.pts, c.cond, c.status == 0});
    std::ranges::sort(deals, std::greater(), &OwnDeal::id);  // the newest is the one just made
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

void TakeDeals(const std::vector<OwnDeal>& deals, const std::vector<int32_t>& decided) {
    SeeDeals(deals);
    for (auto& held : Game::S->netHeld)
        if (!std::ranges::count(deals, held->listing, &OwnDeal::id)) ReturnIfOver(held->listing);
    if (decided.empty()) return;
    for (int32_t id : decided) Game::SetOffered(id, false);
    Game::Save();
    Game::MarkChanged();
    PollInbox();  // what waited for this
}

}  // namespace

std::shared_ptr<NetHeld> EndHeld(int64_t deal) {
    over.insert(deal);
    const auto held = HeldFor(deal);
    if (held) Game::Remove(Game::S->netHeld, *held);
    return held;
}

void SeeDeals(const std::vector<OwnDeal>& deals) {
    for (auto& deal : deals) {
        if (HeldFor(deal.id) || over.contains(deal.id)) continue;
        if (auto car = CarOf(deal)) HoldCar(car->id, deal.id, deal.title, deal.price);
    }
}

void LoadDeals() {
    asked++;
    LookAtDeals();
}

void LookAtDeals() {
    if (looking || seen == asked || !CloudSave::MaySync()) return;
    looking = true;
    auto end = [answers = asked](bool answered) {
        looking = false;
        if (!answered) return;
        seen = answers;
        LookAtDeals();
    };
    // Asked for in its own name: the answer to somebody else's earlier question could be older than a deal.
    Net::Get<NListingsRes>("/api/market/mine?held",
                           [end, decided = Decided(), same = Game::SameRecord()](auto market) {
                               if (!market->ok || !same) return end(false);
                               Net::Get<NNotaryRes>("/api/notary?held", [=](auto notary) {
                                   const bool whole = notary->ok && same && Net::Me;
                                   if (whole) TakeDeals(AllOf(*market, *notary), decided);
                                   end(whole);
                               });
                           });
}

void InstallDeals() {
    Net::LoggedIn.Add(LoadDeals);
    Net::Recover.Add([](const std::string& key) {
        if (key.starts_with(OfferPrefix)) LoadDeals();
    });
    Net::Undone.Add([](const std::string& key) {
        for (int32_t id : std::vector(Game::S->offered))
            if (key == OfferKey(id)) Game::SetOffered(id, false);
    });
    Net::Begun.Add([] { looking = false; });
}

}  // namespace NetGame
