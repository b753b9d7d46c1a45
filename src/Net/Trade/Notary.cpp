/*
 * Draws up, accepts and ends contracts that hand a car to one chosen player. Creating one runs the
 * checks before the fee is taken, then leaves marking the car as offered and sending the request
 * to Offer. Accepting takes the price first and polls the inbox once the server agrees. The
 * caller's callback receives the reason for a refusal.
 */
#include "Net/Trade/Notary.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Sync/Inbox.h"

namespace NetGame {
namespace {

constexpr int64_t GiftFee = 3000, LeastFee = 1500;

std::string RouteOf(const NNotary& contract, const std::string& action) {
    return "/api/notary/" + std::to_string(contract.id) + "/" + action;
}

// The whole car travels as the text from ForBuyer, which clears keepPlate for a fresh plate; the
// other details stand beside it as plain fields.
NNotaryReq Contract(const Car& car, int64_t to, const std::string& phone, int64_t price,
                    const std::string& comment) {
    NNotaryReq r{.to = to, .price = price, .phone = phone};
    r.title = Game::CarName(car);
    r.car = ForBuyer(car);
    r.comment = comment;
    r.model = car.model;
    r.year = car.year;
    r.color = car.color;
    r.mileage = car.mileage;
    r.pts = car.pts;
    r.cond = car.cond;
    return r;
}

}  // namespace

// One percent, but at least 1500: a price of 100000 gives 1000 and so costs 1500, while 500000
// costs 5000. A price below 1 is a gift at the flat fee.
int64_t NotaryFee(int64_t price) { return price < 1 ? GiftFee : std::max(LeastFee, price / 100); }

// Returns the first objection found; an empty string means there is none.
Game::Refusal NotaryCheck(const Car& car) {
    if (car.state != CarState::Idle) return "Машина занята: " + Game::StateName(car);
    if (Game::Pledged(car)) return "Машина в залоге у банка";
    if (car.stolen) return "Нотариус не заверит сделку с угнанной машиной";
    return car.pts == Car::Forged ? "Нотариус заметил поддельный ПТС" : "";
}

// Not among the checks: what happens to its plate is chosen after the car.
static Game::Refusal PlateCheck(const Car& car) {
    // Stops only a car whose plate is to be kept while the reserve is full.
    if (!KeptPlateNoRoom(car)) return "";
    return "Резерв номеров полон (" + std::to_string(Game::PlateReserveMax) +
           ") — освободите место или передайте машину вместе с номерами";
}

void NotaryCreate(const Car& car, int64_t to, const std::string& phone, int64_t price,
                  const std::string& comment, Done done) {
    // All four are evaluated, and the first that isn't empty is reported. This comes before Pay,
    // so a refusal costs nothing.
    for (auto& refusal : {Net::NeedOnline(), NotaryCheck(car), PlateCheck(car), Selling(car.id)})
        if (!refusal.empty()) return done(refusal);
    const int64_t fee = NotaryFee(price);
    if (!Game::Pay(fee, price > 0 ? "Нотариус: договор купли-продажи" : "Нотариус: договор дарения"))
        return done("Не хватает на услуги нотариуса: " + Fmt::Rub(fee));
    // The fee is at least 1500, so Offer takes its paid branch, which carries the fee and the
    // refund's title.
    Offer(car, "/api/notary", Engine::Json::Write(Contract(car, to, phone, price, comment)), fee,
          "Возврат: услуги нотариуса", std::move(done));
}

void NotaryAccept(const NNotary& contract, Done done) {
    // A negative price is treated as 0: nothing is taken from the player.
    const int64_t price = std::max<int64_t>(0, contract.price);
    if (price > 0 && !Game::Pay(price, "Нотариус: " + contract.title))
        return done("Не хватает денег — нужно " + Fmt::Rub(price));
    Net::PostPaid<NNotaryRes>(RouteOf(contract, "accept"), NEmpty(), price, "Возврат: договор не подписан",
                              Net::Callback<NNotaryRes>([done](auto reply) {
                                  reply->ok ? PollInbox() : Game::MarkChanged();
                                  done(reply->error);
                              }));
}

void NotaryAct(const NNotary& contract, const std::string& action, Done done) {
    // The id is copied because the contract is only a reference and may be gone when the reply
    // comes. `done` is called even if the record has changed; Withdrawn is not.
    Net::Post<NNotaryRes>(RouteOf(contract, action), NEmpty(),
                          [=, id = contract.id, same = Game::SameRecord()](auto reply) {
                              if (action == "cancel" && same) Withdrawn(id, *reply);
                              done(reply->error);
                          });
}

}  // namespace NetGame
