/*
 * Rebuilds the black market's offers on each call from a seed of region and delivery period, so
 * the same list comes back until one of them changes. What was bought is remembered by id in
 * S->boughtListings, which filters the list and blocks a second purchase. BuyBlackCar makes its
 * checks first, then takes the cash and adds the car.
 */
#include "Game/Trade/BlackCars.h"

#include <algorithm>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Lots.h"

namespace Game {
namespace {

constexpr int32_t Offers = 6, DaysOnOffer = 3, FirstId = 800'000;
constexpr int32_t FromYear = 2008, ToYear = 2025;

std::vector<int32_t> Wanted() {
    std::vector<int32_t> models;
    for (size_t i = 0; i < Data::Cars().size(); i++) {
        const auto& model = Data::Cars()[i];
        if (model.kind == CarModel::Ordinary && model.excl == 0 && model.cls >= CarModel::Comfort &&
            model.y1 >= FromYear)
            models.push_back(static_cast<int32_t>(i));
    }
    return models;
}

// `share`: of what such a car costs with its own papers
void Reckon(BlackCar& offer, double share) {
    // One temporary car is valued in steps, and their order matters: the price is reckoned before
    // the car is marked stolen, the legal fee after that, the later value with the duplicate
    // title.
    Car car;
    car.model = offer.model;
    car.year = offer.year;
    car.cond = offer.cond;
    offer.price = Data::RoundTo(static_cast<int64_t>(share * static_cast<double>(Value(car))), 10'000);
    car.stolen = true;
    offer.legal = LegalFee(car);
    car.pts = Car::Duplicate;  // which he gets for that
    offer.value = Value(car);
}

bool Bought(int32_t id) { return std::ranges::count(S->boughtListings, id) > 0; }

// Each draw moves the generator on, so adding, dropping or reordering one changes the rest of the
// delivery.
BlackCar MakeOffer(Engine::Random& r, const std::vector<int32_t>& models) {
    BlackCar offer;
    offer.model = r.Pick(models);
    const auto& model = Data::Cars()[static_cast<size_t>(offer.model)];
    offer.year = r.Range(std::max(model.y0, FromYear), std::min(model.y1, ToYear) + 1);
    offer.color = r.Next(10);
    offer.mileage = r.Range(20, 160) * 1000;
    offer.cond = static_cast<float>(55 + 40 * r.Sample());
    Reckon(offer, 0.42 + 0.18 * r.Sample());
    offer.seller = r.Pick(Data::Nicks());
    return offer;
}

std::shared_ptr<Car> StolenCar(const BlackCar& offer) {
    auto car = NewCar(offer.model, offer.year, offer.color, offer.mileage, offer.cond);
    car->paid = offer.price;
    // Drawn from the global R at the purchase, not from the offer's seed.
    car->realMileage += R.Range(20, 120) * 1000;
    car->pts = Car::Forged;
    car->region = S->region;
    car->stolen = true;
    car->defects = GenDefects(offer.cond) + StolenRemark;
    car->src = Car::FromGame;
    return car;
}

}  // namespace

std::vector<BlackCar> BlackCars() {
    const int32_t delivery = Day() / DaysOnOffer;
    // Unsigned, because overflow then wraps instead of being undefined.
    const auto seed = static_cast<uint32_t>(S->region) * 131 + static_cast<uint32_t>(delivery) * 7907 + 17;
    Engine::Random r(static_cast<int32_t>(seed));
    const auto models = Wanted();
    std::vector<BlackCar> offers;
    for (int32_t i = 0; i < Offers; i++) {
        // Made even if already bought: its draws must still be used up, or the offers after it
        // would change.
        auto offer = MakeOffer(r, models);
        // Ten ids for each delivery, of which six are used: delivery 12, offer 3 is 800 123.
        offer.id = delivery * 10 + i + FirstId;
        if (!Bought(offer.id)) offers.push_back(offer);
    }
    return offers;
}

Refusal BuyBlackCar(const BlackCar& offer) {
    if (Bought(offer.id)) return "Машину уже увезли";
    if (auto why = SlotError(offer.model); !why.empty()) return why;
    if (S->cash < offer.price)
        return "Только наличными: нужно " + Fmt::Rub(offer.price) + " — снимите в банкомате";

    SpendCash(offer.price);
    AddTxn("Чёрный рынок: " + Data::At(Data::Cars(), offer.model).name, -offer.price, true);
    S->boughtListings.push_back(offer.id);
    S->cars.push_back(StolenCar(offer));
    S->statBought++;
    AddHeat(6);
    MoneyMoved();
    return {};
}

}  // namespace Game
