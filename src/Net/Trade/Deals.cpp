/*
 * Puts the player's cars on the marketplace, takes them off and pays for those of others. Listing
 * runs through the checks of WhyNotListed, then hands a written request to Offer, which sees to
 * the rest. Both ways of buying end in Buy, which takes the money first and sends a paid request.
 * The car itself is not made here: a successful purchase polls the inbox for it. Refusals found
 * before sending come back from ListOnline as its result, while the buying functions give theirs
 * to `done`.
 */
#include "Net/Trade/Deals.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Save/Save.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Sync/Inbox.h"

namespace NetGame {
namespace {

// `done` may be empty, as the header's defaults allow, and calling an empty std::function throws.
void Answer(const Done& done, const std::string& refusal) {
    if (done) done(refusal);
}

// Selling -------------------------------------------------------------------------------------------------

Game::Refusal WhyNotListed(const Car& car, int64_t price) {
    // The first reason found is the one shown; an empty text means that the car may be listed.
    if (auto offline = Net::NeedOnline(); !offline.empty()) return offline;
    if (car.state != CarState::Idle) return "Машина занята";
    if (Game::Pledged(car)) return "Машина в залоге у банка — продать нельзя до погашения кредита";
    if (car.stolen) return "Машина в угоне — такую на ReruDuvo не выставить";
    if (KeptPlateNoRoom(car))
        return "Резерв номеров полон (" + std::to_string(Game::PlateReserveMax) +
               ") — освободите место или продайте машину вместе с номерами";
    if (price < NListReq::Least) return "Укажите цену";
    return Selling(car.id);
}

}  // namespace

Game::Refusal ListOnline(const Car& car, int64_t price, const std::string& desc, Done done) {
    if (auto refusal = WhyNotListed(car, price); !refusal.empty()) return refusal;
    // The fields are filled by position, so their order must follow NListReq.
    NListReq r{car.model, car.year, car.color, car.mileage, car.pts, Game::S->region, car.cond, price};
    r.title = Game::CarName(car);
    // Number and region are joined by a space; an unregistered car sends no plate.
    if (car.registered) r.plate = car.plateNum + " " + car.plateReg;
    r.car = ForBuyer(car);
    r.desc = desc;
    r.cm = car.cm;
    Offer(car, "/api/market", Engine::Json::Write(r), 0, "", std::move(done));
    // Empty says only that the offer was handed on. How it ended, `done` hears.
    return "";
}

// `same` is taken when the request leaves. If another record has been loaded by the time of the
// answer, its cars are left alone, but the caller is still told.
void Unlist(int64_t listing, Done done) {
    Net::Post<NListingsRes>("/api/market/" + std::to_string(listing) + "/remove", NEmpty(),
                            [=, same = Game::SameRecord()](auto reply) {
                                if (same) Withdrawn(listing, *reply);
                                Answer(done, reply->error);
                            });
}

// Buying --------------------------------------------------------------------------------------------------

namespace {

// A negative model skips the question of a free place. Otherwise it is asked before the payment,
// so that a full garage costs nothing.
template <class Body>
void Buy(const std::string& path, const Body& body, int64_t price, const std::string& title, int32_t model,
         const Done& done) {
    if (model >= 0)
        if (auto refusal = Game::SlotError(model); !refusal.empty()) return Answer(done, refusal);
    if (!Game::Pay(price, "ReruDuvo: " + title))
        return Answer(done, "Не хватает денег — нужно " + Fmt::Rub(price));
    Net::PostPaid<NListingsRes>(path, body, price, "Возврат: сделка не состоялась",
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

}  // namespace NetGame
