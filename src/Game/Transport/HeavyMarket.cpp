/*
 * Sells heavy vehicles, new from the factory or used. The used offers are not stored: UsedOffers
 * draws them from a seed made of the model and the three-day period, so each call in that time
 * gives the same ones. BuyHeavy notes the id of a used one in S->boughtListings, and OfferSold
 * finds it there.
 */
#include "Game/Transport/HeavyMarket.h"

#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Company/Forms.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int32_t Offers = 3, DaysOnOffer = 3;
constexpr int32_t NewMileage = 15;
// Model 12, period 345 and offer 2 give 100,000,000 + 12,000,000 + 3452 = 112,003,452. A model row
// above 2046 could exceed int32_t.
constexpr int32_t FirstId = 100'000'000, IdsOfModel = 1'000'000;  // property and stolen cars have lower ones

const CarModel& Row(int32_t model) { return Data::At(Data::Cars(), model); }

int64_t Rounded(float price) { return Data::RoundTo(static_cast<int64_t>(price), 10'000); }

std::string Defects(float cond) {
    if (cond >= 85) return "Без существенных замечаний";
    return cond >= 60 ? "Требуется ТО" : "Изношена ходовая\nТребуется ТО";
}

Refusal PlaceWhy() {
    if (HeavyCount() < DepotSlots()) return {};
    return DepotSlots() > 0 ? "Нет свободных мест на базах" : "Нужна база для техники (вкладка «Базы»)";
}

}  // namespace

int64_t HeavyNewPrice(int32_t model) {
    return Rounded(Reg().coef * static_cast<float>(Row(model).p1) * 1.06f);
}

// It sets no id, and OfferSold looks up only ids above 0, so a new vehicle can be bought again and
// again.
UsedOffer NewHeavy(int32_t model) {
    return {.model = model,
            .year = Row(model).y1,
            .mileage = NewMileage,
            .cond = 100,
            .price = HeavyNewPrice(model)};
}

std::vector<UsedOffer> UsedOffers(int32_t model) {
    const auto& row = Row(model);
    const auto period = static_cast<uint32_t>(Day() / DaysOnOffer);
    // The region is not in the seed: elsewhere the same vehicles are on offer, only at other
    // prices. Unsigned arithmetic makes the overflow well defined.
    Engine::Random chance(static_cast<int32_t>(static_cast<uint32_t>(model) * 977 + period * 31));  // wraps
    std::vector<UsedOffer> offers;
    for (uint32_t i = 0; i < Offers; i++) {
        UsedOffer offer{.model = model};
        // The order of the draws is part of the result: one more or one moved changes the offers
        // now on show.
        offer.year = chance.Range(row.y0, row.y1);
        // From 40 up to 90 percent.
        offer.cond = static_cast<float>(chance.Sample()) * 50 + 40;
        offer.price =
            Rounded(Reg().coef * static_cast<float>(row.PriceFor(offer.year)) * Data::CondFactor(offer.cond));
        offer.id = FirstId + model * IdsOfModel + static_cast<int32_t>((period * 10 + i) % IdsOfModel);
        // Four years old means some 243,000 to 563,000 km; one of this year has 3000.
        offer.mileage = chance.Range(60'000, 140'000) * (Data::ThisYear - offer.year) + 3000;
        offer.seller = Engine::Strings::Replace(chance.Pick(Data::Employers()), "ООО ", "");
        offer.rating = static_cast<float>(std::nearbyint((chance.Sample() * 1.6 + 3.4) * 100) / 100);
        offers.push_back(offer);
    }
    return offers;
}

bool OfferSold(const UsedOffer& offer) {
    return offer.id > 0 && std::ranges::count(S->boughtListings, offer.id) > 0;
}

Refusal BuyHeavy(const UsedOffer& offer) {
    if (S->bizForm < LimitedCompany)
        return "Коммерческий транспорт оформляется на ООО — зарегистрируйте в Госслуге";
    // Like the other refusals it comes before Pay, as nothing after the payment can undo it.
    if (auto why = PlaceWhy(); !why.empty()) return why;
    if (OfferSold(offer)) return "Уже продано";
    if (!Pay(offer.price, "VerozIvov: " + Row(offer.model).name)) return "Недостаточно средств";

    const int32_t paint = R.Next(static_cast<int32_t>(Art::CarColorHex.size()));
    auto car = NewCar(offer.model, offer.year, paint, offer.mileage, offer.cond);
    // Plate, registration and insurance come with the purchase, so the vehicle needs no further
    // papers before work.
    const auto plate = TakePlate("reg", GenFairPlate);
    car->paid = offer.price;
    car->registered = true;
    car->plateNum = plate.num;
    car->plateReg = plate.reg;
    car->region = S->region;
    car->osagoUntil = Now() + DaysToSec(PolicyDays);
    car->defects = Defects(offer.cond);
    car->src = Car::FromGame;
    S->cars.push_back(car);
    S->statBought++;
    // Without this the same offer would appear unsold until its period ends.
    if (offer.id > 0) S->boughtListings.push_back(offer.id);
    AddXp(25);
    Notify(AppId::VodivOvod, "Техника куплена", CarName(*car) + " на базе. Учёт и ОСАГО оформлены дилером.");
    MarkChanged();
    return {};
}

}  // namespace Game
