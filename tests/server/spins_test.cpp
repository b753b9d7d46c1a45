// Hundreds of spins of the wheel of chance over a bad line, while the phone and the server die at any moment.
// Each has exactly the outcome that the server has decided.
#include "Game/Chance/Spins.h"

#include <set>

#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Player/Registration.h"
#include "Game/Tables/Data.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Trade/Wheel.h"
#include "mortals.h"

using namespace Engine;

namespace {

// Plays a wheel of chance in a phone process against a server process, kills both at random
// moments and then compares the phone's saved record with the server's database. The phone sends
// its spins through a FaultProxy, and the server is reopened after each kill. A last phone in
// "leave" mode places no stakes and only lives on until nothing is open, since the books can be
// compared only then. Money, cars and plates must agree, so a stake taken twice or a prize lost
// shows up as a difference.
constexpr int64_t StartMoney = 1'000'000'000, StartCash = 15'000, Bonus = 40'000;
constexpr int FirstCars = 60, Spins = 300;

int Casino(const Words& words) { return Serve(words, {}); }
// Registers the actor during static initialisation, under the name that SpinsInTrouble hands to
// Mortals.
const bool casinoKnown = Actors::Add("casino", Casino);

// Gives a different plate to each first car: А100ВЕ for car 0, А159ВЕ for car 59. The final check
// finds them again by this name.
std::string PlateOf(int car) { return "А" + std::to_string(100 + car) + "ВЕ"; }

// Sets the account to a fixed sum instead of adding to it, because the final check counts from
// StartMoney. It saves at once, so that a phone killed early has this beginning on disk.
void Begin() {
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    auto& s = *Game::S;
    s.account = StartMoney;
    s.level = 40;
    s.cards.clear();
    for (int i = 0; i < FirstCars; i++) {
        auto car = Game::NewFactoryCar(i, 2020, 0);
        car->registered = true;
        car->plateNum = PlateOf(i);
        car->plateReg = "77";
        s.cars.push_back(car);
    }
    Game::SaveNow();
}

// The stake may be turned down, and then there is nothing to send. The reply is ignored here and
// in SpinCars because the outcome is judged later from the saved record and the books.
void SpinMoney() {
    const float mult = Game::R.Pick(std::vector(Game::Mults.begin(), Game::Mults.end()));
    const auto spin = Game::StakeMoney(Game::R.Range(1000, 900'000), mult);
    if (!spin) return;
    spin->seen = Game::MoneyChance(mult, false);
    NetGame::SendSpin(*spin, false, [](auto&) {});
}

void SpinCars() {
    auto cars = Game::SpinCars();
    // The limit is drawn anew on each pass: three cars stay if 3 is drawn, and otherwise one more
    // goes. A single car is never removed, so the list is empty only if there was none to stake.
    while (cars.size() > size_t(Game::R.Range(1, 3)))
        cars.erase(cars.begin() + Game::R.Next(int32_t(cars.size())));
    int64_t value = 0;
    for (auto& car : cars) value += Game::UpgValue(*car);
    // Next(2) is 0 or 1, so about half of these stakes add no money to the cars.
    const int64_t top = Game::R.Next(2) * Game::R.Range(1000, 90'000);
    const auto targets = Game::SpinTargets(value + top);
    if (cars.empty() || targets.empty()) return;
    const auto spin = Game::StakeCars(cars, targets[0], top);
    spin->seen = Game::CarChance(value, top, Game::TargetValue(targets[0]), false);
    NetGame::SendSpin(*spin, false, [](auto&) {});
}

// Nothing may be waiting in either direction. Comparing the books earlier would count stakes whose
// outcome the phone has not yet received.
bool AllSettled() {
    const auto& s = *Game::S;
    return CloudSave::MaySync() && s.spins.empty() && s.paidOps.empty() && s.inboxPending.empty() &&
           s.walletOps.empty();
}

int Gambler(const Words& words) {
    const bool leaves = words[3] == "leave";
    if (!SwitchOn(words, Begin)) return 1;
    while (Alive() && !(leaves && AllSettled())) {
        Live();
        // A new stake waits while four spins are open, and otherwise comes on about one turn in
        // four. Of these, about three in four are for money.
        if (leaves || !CloudSave::MaySync() || Game::S->spins.size() > 3 || Game::R.Next(4)) continue;
        Game::R.Next(4) ? SpinMoney() : SpinCars();
    }
    return SwitchOff(AllSettled());
}
const bool gamblerKnown = Actors::Add("gambler", Gambler);

class SpinsInTrouble : public Mortals {
  protected:
    SpinsInTrouble() : Mortals("casino", "gambler") {}
    // Sends the phone through the faulty line instead of straight to the server. The word given
    // becomes words[3] in Gambler.
    ActorPtr TakePhone(const std::string& how) { return Mortals::TakePhone("phone", line, {how}); }

    FaultProxy line{port};
};

}  // namespace

TEST_F(SpinsInTrouble, HaveOneOutcomeEach) {
    // The first phone sets itself up and settles while the line still has no faults.
    ASSERT_EQ(TakePhone("leave")->Wait(), 0) << Complaints();
    Server::Database db(serverFolder + "/server.db");
    auto number = [&](const std::string& query) { return db.Find("SELECT " + query).Number(0); };
    Random chance(11);
    line.faults = 15;
    int phones = 0, servers = 0;
    int64_t spins = 0;
    while (spins < Spins || phones < 20) {
        auto phone = TakePhone("spin");
        usleep(Life(chance, spins));
        // In about one round in four the server dies first, while the phone is still running, and
        // gets up to 0.3 seconds after it is reopened.
        if (chance.Next(4) == 0) {
            ASSERT_TRUE(server->Kill());
            servers++;
            server = OpenServer();
            usleep(useconds_t(chance.Range(0, 300'000)));
        }
        ASSERT_TRUE(phone->Kill()) << Complaints();
        phones++;
        // Counts only spins that the server has applied, so stakes lost with a killed phone do not
        // bring the end nearer.
        spins = number("count(*) FROM operations WHERE applied = 1");
    }
    line.faults = 0;
    ASSERT_EQ(TakePhone("leave")->Wait(), 0) << "not settled\n" << Complaints();

    const auto record = RecordOf("phone");
    // A payload with model -1 is a prize in money; the other spin prizes are cars.
    const std::string money = "payload LIKE '%\"model\":-1,%'";
    // The phone's money must be the sum of the server's ledger plus a constant: 1,000,000,000 +
    // 15,000 - 40,000 = 999,975,000.
    EXPECT_EQ(Game::Money(record), StartMoney + StartCash - Bonus + number("sum(amount) FROM ledger"));
    EXPECT_EQ(number("sum(amount) FROM ledger WHERE title LIKE '%Divazida%'"),
              number("sum(amount) FROM inbox WHERE kind = 'spin' AND " + money) -
                  number("sum(cost) FROM operations"));
    const int64_t won = number("count(*) FROM inbox WHERE kind = 'spin' AND NOT " + money),
                  burnt = number("count(*) FROM cars WHERE owner = 0");
    EXPECT_EQ(int64_t(record.cars.size()), FirstCars + won - burnt);
    // Makes sure that enough cars were staked and lost for the count above to mean something.
    EXPECT_GT(burnt, 10);
    // A multiset, so that a plate held twice is noticed as well as a lost one. Each first plate
    // must exist once, loose or on a registered car, even if its first car has burnt.
    std::multiset<std::string> plates;
    for (auto& plate : record.plates) plates.insert(plate->num);
    for (auto& car : record.cars)
        if (car->registered) plates.insert(car->plateNum);
    for (int i = 0; i < FirstCars; i++) EXPECT_EQ(plates.count(PlateOf(i)), 1u) << PlateOf(i);
    std::printf("%lld spins, %lld cars won and %lld burnt, %d phones and %d servers killed, %d faults\n",
                (long long)spins, (long long)won, (long long)burnt, phones, servers, line.done.load());
}
