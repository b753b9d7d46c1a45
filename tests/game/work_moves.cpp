// Moves of a random life: odd jobs, cars that are let, real estate.
#include "Game/Company/CarRent.h"
#include "Game/Company/RealEstate.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "random_life.h"

using namespace Game;

namespace {

bool Chance(double of) { return R.Sample() < of; }

Refusal LetACar() {
    static std::shared_ptr<Car> car;  // as the sheet holds it
    static std::vector<Renter> renters(1);
    if (Chance(0.9)) {
        car = Any(S->cars);
        if (RentCheck(*car).empty()) renters = GenRenters(*car);
    }
    return car ? StartRent(*car, Pick(renters)) : "refused";
}

Refusal BuyAHome() {
    static Listing offer;  // of a page that may be out of date
    const auto offers = Listings(R.Next(5), R.Next(4));
    if (!offers.empty() && Chance(0.9)) offer = Pick(offers);
    return Chance(0.5) ? BuyProp(offer) : BuyProp(offer, true, Pick(MortDowns()), R.Next(100));
}

Refusal LetAHome() {
    Any(S->props)->rented = Chance(0.7);
    return {};
}

const Moves work({
    {"take an odd job", [] { return StartJob(R.Next(17)); }},
    {"let a car", LetACar},
    {"buy a property", BuyAHome},
    {"let a property", LetAHome},
    {"sell a property", [] { return SellProp(*Any(S->props)); }},
});

}  // namespace
