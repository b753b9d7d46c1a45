// What a player reads of his own workshop before he pays for work there.
#include "Apps/Garage/GarageApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/Workshop.h"
#include "Game/Company/CarRent.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Selling.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

// Compares what the workshop page tells the owner with what the game then really does. Show opens
// the page for a car that AddCar has put into the garage. The tests look for the warning and then
// run the work or the lease through the game's own functions to see that the warning holds.
class OwnWorkshop : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->account = 10'000'000;
        Game::S->tools = {7};
        Unlock();
    }
    void Show(const Car& car) {
        // The page keeps the car's id and not a reference, because it is built later than this
        // call and finds the car by itself.
        OpenPage([id = car.id](Ui& ui) { GarageApp::WorkPage(ui, id); });
    }
};

TEST_F(OwnWorkshop, TellsWhichCarsSellForNoMoreAfterChipTuning) {
    constexpr int32_t usedToo = 20;
    // The first case gets the warning, and each of the others changes one thing that takes it
    // away: a higher stage, a poor condition, or a car that is not a dealer's.
    struct {
        bool dealer;
        float cond;
        int32_t stage;
        bool told;
    } const cases[] = {
        {true, 95, 0, true}, {true, 95, 3, false}, {true, 30, 0, false}, {false, 95, 0, false}};
    for (auto& c : cases) {
        auto car = AddCar({.model = usedToo, .cond = c.cond, .stage = c.stage});
        car->dealer = c.dealer;
        // Both sums are taken before any work, since the price after tuning has to be measured
        // against them.
        const auto most = Game::Buyers::Limit(*car), before = Game::Brings(*car);
        Show(*car);
        const bool told = driver.Sees("И с прошивкой рынок даст не больше");
        EXPECT_EQ(told, c.told) << c.dealer << " " << c.cond << " " << c.stage;
        if (!c.told) continue;
        // Sums are formatted with non-breaking spaces, while the text read from the screen has
        // plain ones.
        EXPECT_TRUE(driver.Sees(Engine::Strings::Replace(Fmt::Rub(most), Fmt::NB, " ")));
        // Now the advice is put to the test: the tuning is done, the stage rises from 0 to 1, and
        // the car still brings what it brought before.
        EXPECT_EQ(Game::StartOp(*car, Data::Ops().back()), "");
        Game::FinishWork(*car);
        EXPECT_EQ(car->stage, 1);
        EXPECT_EQ(Game::Brings(*car), before);
    }
}

// Else its owner waits for the next 10 000 km, which never come.
TEST_F(OwnWorkshop, TellsThatACarThatIsLetDrivesNoKilometres) {
    auto car = AddCar({.mileage = 90'000, .cond = 50});
    Game::S->tools = {0};
    EXPECT_EQ(Game::StartOp(*car, Data::Ops()[1]), "");
    Game::FinishWork(*car);
    // The same work is refused straight after it was done. The text of the refusal is kept to
    // compare with the one after the lease.
    const auto refusal = Game::OpRepeat(*car, Data::Ops()[1]);
    car->renterRating = 5;  // who brings it back
    car->rentPerMin = 1000;
    // A lease of 3600 × 24 seconds, a whole day, is finished at once. Had it added kilometres, the
    // refusal below would read differently.
    car->busyUntil = car->rentStart + 3600 * 24;
    Game::FinishRent(*car);
    EXPECT_EQ(Game::OpRepeat(*car, Data::Ops()[1]), refusal);
    Show(*car);
    EXPECT_TRUE(driver.Sees("Ремонт в своём гараже"));
    EXPECT_TRUE(driver.Sees("В аренде пробег не растёт"));
}
