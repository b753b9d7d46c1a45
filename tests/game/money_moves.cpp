// Moves of a random life: money, documents, plates, and the gifts of fortune that make them possible.
#include "Game/Cars/CarState.h"
#include "Game/Cars/GoldCars.h"
#include "Game/Hooks.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Cards.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "random_life.h"

using namespace Game;

namespace {

// Each call uses up one sample of the shared generator R, so an added, removed or reordered call
// changes every later draw of a life replayed from the same seed.
bool Chance(double of) { return R.Sample() < of; }
// A text only when it was refused: these answer with true or false, or with nothing.
Refusal Unless(bool done) { return done ? "" : "refused"; }

// Puts a car into the garage without a purchase, so no purse or ledger line changes. The drawn
// model also indexes Data::Cars(), whose row gives the year. The gold flag has to be set before
// GoldUpgrade is handed the car.
void FindCar() {
    auto car = std::make_shared<Car>();
    car->id = NextId();
    car->model = R.Next(200);
    car->year = Data::Cars()[car->model].y1;
    car->region = Location();
    car->cond = static_cast<float>(R.Next(101));
    // Zero comes up in about 70 % of the cars: 60 % from the first draw, and a quarter of the
    // other 40 % from R.Next(4). The values 1 to 3 get about 10 % each.
    car->pts = Chance(0.6) ? 0 : R.Next(4);
    car->stolen = Chance(0.2);
    car->gold = Chance(0.1);
    GoldUpgrade(*car);  // as every car that arrives
    // Zero means no policy, and RegisterCar refuses such a car. A policy of 50000 can also run out
    // during the moves, since a night may pass 86400 at once.
    car->osagoUntil = Chance(0.8) ? Now() + 50000 : 0;
    S->cars.push_back(car);
}

void FindHome() {
    auto prop = std::make_shared<Prop>();
    prop->id = NextId();
    prop->type = R.Next(8);
    prop->region = R.Next(100);
    S->props.push_back(prop);
}

// The fine is dated up to 2999 back from now, so that fines of different ages stand side by side
// when the move that pays them picks one.
void CommitOffence() {
    const auto& [what, amount] = Pick(Data::FineTypes());
    S->fines.push_back(std::make_shared<Fine>(Fine{NextId(), what, amount, Now() - R.Next(3000), ""}));
}

void SendCarOut() {
    // Pick needs something to pick from; without a car the move does nothing.
    if (S->cars.empty()) return;
    auto& car = *Pick(S->cars);
    car.state = static_cast<CarState>(R.Next(4));
    // The offer holds the car's id and not a pointer, so it may outlive the car when another move
    // removes that. The state above is drawn independently of the offer, so the two need not
    // agree.
    S->offers.push_back(std::make_shared<SaleOffer>(
        SaleOffer{.id = NextId(), .carId = car.id, .expires = Now() + 100, .stage = R.Next(3)}));
    if (Chance(0.2)) S->travelCar = car.id;
}

// Raises cash and dirtyCash by the same loot, because the dirty money is a part of the cash and
// must not exceed it. The loot is at least 1, so no empty line enters the ledger.
void RobSomebody() {
    const int64_t loot = 1 + R.Next(600'000);
    S->cash += loot;
    S->dirtyCash += loot;
    AddTxn("Темка", loot, true);
    AddHeat(5);
}

// A request that offers the car to other players begins, or is answered.
void OfferCar() { SetOffered(Any(S->cars)->id, Chance(0.4)); }

// Null stands for no pledge when Borrow hands the result to TakeLoan.
std::shared_ptr<Car> MaybeCar(double chance) { return Chance(chance) ? Any(S->cars) : nullptr; }
std::shared_ptr<Prop> MaybeHome(double chance) { return Chance(chance) ? Any(S->props) : nullptr; }

Refusal Borrow() {
    const bool micro = Chance(0.3);
    // Three times in ten the sum is exactly the limit of the chosen kind of loan, an edge that
    // random sums would seldom hit.
    const int64_t sum = Chance(0.7) ? AnySum() : micro ? MicroMax() : MaxLoan();
    return TakeLoan(sum, 1 + R.Next(60), micro, MaybeCar(0.4), MaybeHome(0.2));
}

Refusal EndDepositEarly() {
    auto deposit = Any(S->deposits);
    // Noted before the deposit is closed, while its figures still stand. Without a payout product
    // the interest already paid is lost, but no more than the deposit itself: 300 paid on 10000
    // gives 300, 12000 paid on 10000 gives 10000.
    if (!DepositProducts()[static_cast<size_t>(deposit->product)].payout)
        forfeited = std::min(deposit->paid, deposit->amount);
    return CloseDeposit(*deposit);
}

Refusal Register() {
    // Null asks RegisterCar for a new number. The shared pointer stays in this function, so the
    // plate lives through the call even if it leaves the reserve there.
    auto plate = Chance(0.4) ? Any(S->plates) : nullptr;
    return RegisterCar(*Any(S->cars), plate.get());
}

Refusal SellToStranger() {
    // Static, so the buyers of an earlier call are still there in the next one. The list starts
    // with one default offer because Pick below must not meet an empty list.
    static List<PlateOffer> buyers{std::make_shared<PlateOffer>()};  // as on a sheet that is still open
    auto plate = Any(S->plates);
    // For a plate that is no longer held the old buyers stay, and SellPlate is tried with a plate
    // and an offer that don't belong together.
    if (Has(S->plates, *plate)) buyers = PlateBuyers(*plate);
    bool cheated = false;
    return SellPlate(*plate, *Pick(buyers), cheated);
}

// Being cheated is no refusal: BuyPlate still answers with an empty text and tells of it through
// the flag, which is dropped here.
Refusal BuyFromStranger() {
    bool cheated = false;
    return BuyPlate(*Any(S->black), cheated);
}

Refusal GoBankrupt() {
    BankruptPlan plan;
    return DeclareBankruptcy(plan);
}

// Makes a move that can't be refused out of any callable. The comma runs it, drops its result,
// which may be void, and answers with an empty text. The callable is copied into the closure,
// since the lambdas passed in are temporaries.
template <class Fate>
std::function<Refusal()> Always(Fate fate) {
    return [fate] { return fate(), ""; };
}
// Adapts functions that return success and write the reason into an argument. The reason is passed
// on only after a failure, so a text left behind by a success can't look like a refusal.
template <class Draw>
std::function<Refusal()> Drawn(Draw draw) {
    return [draw] {
        Refusal why;
        return draw(why) ? "" : why;
    };
}

// What befalls the player without his paying. The VIP entry draws once and captures the result, so
// the hook gives the same answer until the move comes again; a draw inside the hook would change
// between two questions of one tick.
const Moves fortune({
    {"a moment passes", Always([] { PassTime(1); })},
    {"a day passes", Always([] { PassTime(300); })},
    {"weeks pass", Always([] { PassTime(300.0 * R.Next(40)); })},
    {"a night passes", Always([] { PassTime(Chance(0.2) ? 86400 : 1); })},
    {"VIP comes or goes", Always([] { Hooks::IsVip = [vip = Chance(0.2)] { return vip; }; })},
    {"gain experience", Always([] { AddXp(R.Next(20000)); })},
    {"gain the bank's trust", Always([] { ChangeScore(R.Next(500)); })},
    {"find a car", Always(FindCar)},
    {"find a home", Always(FindHome)},
    {"commit an offence", Always(CommitOffence)},
    {"send a car out", Always(SendCarOut)},
    {"rob somebody", Always(RobSomebody)},
    {"offer a car", Always(OfferCar)},
    {"owe tax for a car", Always([] { Any(S->cars)->taxDebt += R.Next(30000); })},
    {"owe as a company", Always([] { S->bizArrears += R.Next(300000); })},
    {"hire or dismiss the accountant", Always([] { S->accountant = Chance(0.3); })},
    {"lose a car", [] { return Unless(RemoveCar(*Any(S->cars))); }},
    {"be detained", Always([] { Chance(0.02) ? Detain("Погоня") : void(); })},
});

// Sums are drawn without regard to what the player has, so refusals are as much a part of these
// moves as successes. The title decides how a payment counts: "ReruDuvo: Lada" is a transfer to a
// player, "Покупка" is not.
const Moves money({
    {"earn", [] { return Unless(Earn(5 * AnySum(), "Зарплата") > 0); }},
    {"pay", [] { return Unless(Pay(AnySum(), Chance(0.3) ? "ReruDuvo: Lada" : "Покупка")); }},
    {"spend everything", Always([] { Chance(0.1) && Pay(Spendable(), "Покупка"); })},
    {"be debited", [] { return Unless(AutoDebit(AnySum(), "Платёж")); }},
    {"borrow", Borrow},
    {"repay a loan", [] { return RepayLoan(*Any(S->loans), AnySum(), Chance(0.4)); }},
    {"open a card", [] { return OpenCard(R.Next(3)); }},
    {"close the credit card", CloseCreditCard},
    {"repay the credit card", [] { return RepayCard(AnySum()); }},
    {"put cash on the account", [] { return Deposit(AnySum()); }, true},
    {"withdraw cash", [] { return Withdraw(AnySum()); }},
    {"save", [] { return ToSavings(AnySum(), Chance(0.6)); }},
    {"open a deposit", [] { return OpenDeposit(R.Next(4), AnySum()); }},
    {"end a deposit early", EndDepositEarly},
    {"put into the safe", [] { return SafePut(Chance(0.2) ? S->cash : AnySum()); }},
    {"take from the safe", [] { return SafeTake(Chance(0.2) ? S->safe : AnySum()); }},
    {"pay a fine", [] { return PayFine(*Any(S->fines)); }},
    {"pay a car's tax", [] { return PayTax(*Any(S->cars)); }},
    {"pay the company's arrears", PayBizArrears},
    {"go bankrupt", GoBankrupt},
});

// The last move draws twice from the same reserve, so one plate may stand in the list twice and
// must still be paid for once.
const Moves plates({
    {"register a car", Register, true},
    {"deregister a car", [] { return Deregister(*Any(S->cars)); }},
    {"swap plates", [] { return SwapPlate(*Any(S->cars), *Any(S->plates)); }},
    {"roll a plate", Drawn(RollPlate)},
    {"spin for a plate", Drawn(SpinPlate)},
    {"buy a plate", BuyFromStranger},
    {"sell a plate", SellToStranger},
    {"sell a plate at once", Always([] { SellPlateInstant(*Any(S->plates)); })},
    {"sell plates at once", Always([] { SellPlatesInstant({Any(S->plates), Any(S->plates)}); })},
});

}  // namespace
