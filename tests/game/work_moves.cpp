// Moves of a random life: odd jobs, real estate.
#include "Game/Company/RealEstate.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "random_life.h"

using namespace Game;

namespace {

bool Chance(double of) { return R.Sample() < of; }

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
    {"buy a property", BuyAHome},
    {"let a property", LetAHome},
    {"sell a property", [] { return SellProp(*Any(S->props)); }},
});

}  // namespace
