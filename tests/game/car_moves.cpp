// Moves of a random life: cars are bought, worked on, sold, insured and got rid of.
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/Garage.h"
#include "Game/Cars/GoldCars.h"
#include "Game/Cars/Odometer.h"
#include "Game/Cars/Tuning.h"
#include "Game/Cars/Workshop.h"
#include "Game/Player/DrivingSchool.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Auction.h"
#include "Game/Trade/BlackCars.h"
#include "Game/Trade/BuyerChat.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Import.h"
#include "Game/Trade/Lots.h"
#include "Game/Trade/Selling.h"
#include "Game/Trade/Showroom.h"
#include "random_life.h"

using namespace Game;

namespace {

bool Chance(double of) { return R.Sample() < of; }
// The static pointer keeps the car alive even when a move takes it out of the garage. The
// reference holds only until the next call, which draws another car and may free this one, so a
// move should call it once.
Car& AnyCar() {
    static std::shared_ptr<Car> held;  // as a screen holds it
    return *(held = Any(S->cars));
}

// One time in five the lot is bought outright. Of the other tries, seven in ten bid the least
// allowed, and the rest a random sum that the game may have to refuse.
Refusal BidForSomething() {
    auto lot = Any(S->lots);
    return Chance(0.2) ? BuyNow(*lot) : Bid(*lot, Chance(0.7) ? MinBid(*lot) : AnySum());
}

void NewLot() {
    if (S->lots.size() < 5) S->lots.push_back(GenLot(Now(), 300, true, Chance(0.2)));
}

// The lot leaves the list before it is won; the local pointer keeps it alive for WinLot.
Refusal EndAuction() {
    if (S->lots.empty()) return "refused";
    auto lot = S->lots.front();
    S->lots.erase(S->lots.begin());
    if (lot->playerLeads) WinLot(*lot, true);
    return {};
}

Refusal TalkToBuyer() {
    auto offer = Any(S->offers);
    auto car = Any(S->cars);
    // Mostly the buyer is paired with the car he asked about. Otherwise, or when that car is gone,
    // a random one stays, so the game also meets pairs that do not match.
    if (auto own = CarById(offer->carId); own && Chance(0.9)) car = own;
    switch (R.Next(4)) {
        case 0:
            return Meet(*offer, *car);
        case 1:
            return InspectionAnswer(*offer, *car, Chance(0.5));
        case 2:
            BlockBuyer(*offer);
            return {};
        default:
            Reply(*offer, *car, Phrase(R.Next(6)), AnySum());
            return {};
    }
}

Refusal BuyStolen() {
    static std::vector<BlackCar> seen = BlackCars();  // the list of a screen that may be out of date
    // The old list is kept about seven times in ten, so the chosen car may already be sold or
    // replaced. BuyBlackCar has to cope with such an offer.
    if (seen.empty() || Chance(0.3)) seen = BlackCars();
    return seen.empty() ? "refused" : BuyBlackCar(Pick(seen));
}

Refusal BuyNew() {
    const int32_t model = Pick(ShowroomModels());
    return BuyShowroom(model, R.Range(OldestShowroomYear(model), NewestYear(model) + 1), R.Next(13));
}

Import::Offer Abroad() {
    // The list of a screen that may be out of date
    static std::vector<Import::Offer> seen = Import::Offers(0);
    auto now = Import::Offers(R.Next(4));
    // An empty new list never replaces the old one, so Pick keeps what it had to choose from.
    if (!now.empty() && Chance(0.7)) seen = now;
    return Pick(seen);
}

// A running exam is answered to its end within one move and then dismissed. Without one, the move
// starts a course, or the exam if a course is already chosen.
Refusal Study() {
    using namespace DrivingSchool;
    while (auto exam = CurrentExam()) {
        if (exam->Over()) return Dismiss(), "";
        const int32_t right = exam->questions[exam->step].right;  // the questions differ in every life
        // One answer in five is right + 1, which is certainly wrong, so exams can be failed as
        // well as passed.
        Answer(Chance(0.8) ? right : right + 1);
    }
    if (S->schoolCat.empty()) return Start(Pick(Courses()));
    return StartExam();
}

// Turns an action that cannot be refused into a move that reports success. The action is copied
// into the result, because the move is called long after this function has returned.
template <class Do>
std::function<Refusal()> Always(Do act) {
    return [act] { return act(), ""; };
}

// Each move has a name and a function that returns a refusal, empty on success. The draws and the
// look into the tables stand inside the functions, so they happen when a move is made and not
// while this list is built at program start.
const Moves cars({
    {"a lot appears", Always(NewLot)},
    {"bid for a lot", BidForSomething},
    {"an auction ends", EndAuction},
    {"enlarge the garage", UpgradeGarage},
    {"buy a tool", [] { return BuyTool(R.Next(8)); }},
    {"fit an extra", [] { return InstallMod(AnyCar(), R.Next(12)); }},
    {"work on a car", [] { return StartOp(AnyCar(), Pick(Data::Ops())); }},
    {"take a car to the service station", [] { return StartSto(AnyCar(), Pick(Data::Sto())); }},
    {"buy tuning equipment", [] { return BuyTuneTool(R.Next(6)); }},
    {"tune a car", [] { return Tune(AnyCar(), R.Next(6)); }},
    {"turn the odometer back", [] { return Rollback(AnyCar(), R.Next(200'000)); }},
    {"insure a car", [] { return BuyOsago(AnyCar(), R.Next(400)); }},
    {"insure a car fully", [] { return BuyKasko(AnyCar(), R.Next(400)); }},
    {"lose a title", Always([] { AnyCar().pts = Car::NoTitle; })},
    {"replace a title", [] { return PtsDuplicate(AnyCar()); }},
    {"forge a title", [] { return ForgePts(AnyCar()); }},
    {"list a car",
     [] {
         // Drawn once and kept, since a second AnyCar would give the price of another car.
         auto& car = AnyCar();
         return ListCar(car, Chance(0.9) ? Value(car) : AnySum());
     }},
    {"end a listing", Always([] { Unlist(AnyCar()); })},
    {"talk to a buyer", TalkToBuyer, true},
    {"sell to the state", [] { return Dump(AnyCar(), Chance(0.5)); }},
    {"take a car apart", [] { return Chance(0.3) ? Chop(AnyCar()) : "refused"; }},
    {"buy a stolen car", BuyStolen},
    {"buy a new car", BuyNew},
    {"buy a report from abroad", [] { return Import::BuyReport(Abroad()); }},
    {"buy a car abroad", [] { return Import::Buy(Abroad(), R.Next(2)); }},
    {"hurry a car from abroad", Always([] { Import::Skip(*Any(S->imports), 600); })},
    {"clear customs", [] { return Import::Clear(*Any(S->imports), Chance(0.5)); }},
    {"get a gold car", Always([] { Chance(0.1) ? GrantGold(Pick(GoldCars())) : void(); })},
    {"study", Study, true},
});

}  // namespace
