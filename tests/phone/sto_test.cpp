// The service station.
#include "Apps/Sto/StoApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/Workshop.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Selling.h"
#include "Net/Sync/ClubPerks.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

// The account is filled so that a lack of money does not decide what these tests see.
class ServiceStation : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->account = 10'000'000;
        Unlock();
    }
};

TEST_F(ServiceStation, OffersWhatHelps) {
    Phone::I->OpenApp(AppId::Sto);
    driver.Wait(0.8);
    EXPECT_TRUE(driver.Sees("Нет машин"));
    EXPECT_TRUE(driver.Sees("—"));
    auto car = AddCar({.cond = 95});
    Phone::I->RefreshNow();
    driver.Tap("Выбрать ремонт");
    driver.Wait(0.6);
    // At 95 a repair that ends at 70 or 88 would add nothing, so only the step to 98 is offered.
    // At 65, further down, the lower two help as well and the refusal has to vanish.
    EXPECT_TRUE(driver.Sees("Не требуется — состояние уже выше"));
    EXPECT_TRUE(driver.Sees("95% → 98%"));
    // The condition is written straight into the car, so the page has to be refreshed before it
    // can show it.
    car->cond = 65;
    Phone::I->RefreshNow();
    driver.Wait(0.2);
    EXPECT_TRUE(driver.Sees("65% → 70%"));
    EXPECT_TRUE(driver.Sees("65% → 88%"));
    EXPECT_FALSE(driver.Sees("Не требуется"));
    car->modsValue = 500'000;  // what was put into a car stays in it
    Phone::I->RefreshNow();
    driver.Wait(0.2);
    // A minus sign would mean that some repair is shown as a loss.
    EXPECT_FALSE(driver.Sees("−"));
}

// The state pays for a lorry by what it has cost, and that includes its repairs.
TEST_F(ServiceStation, PromisesWhatARepairReallyAdds) {
    for (const int32_t model : {0, 72}) {
        // Two equal cars: one is really repaired, the other only has its page opened. The
        // difference in what they bring is the gain that the page must have promised. Model 72 is
        // the lorry, model 0 an ordinary car.
        auto car = AddCar({.model = model, .cond = 30, .paid = 150'000}), repaired = AddCar(*car);
        const auto& service = Data::Sto()[1];
        // An empty string means that the work was accepted. FinishWork then ends it without
        // waiting for the time to pass.
        EXPECT_EQ(Game::StartSto(*repaired, service), "");
        Game::FinishWork(*repaired);
        OpenPage([id = car->id](Ui& ui) { StoApp::CarPage(ui, id); }, AppId::Sto);
        const auto gain = Fmt::RubSigned(Game::Brings(*repaired) - Game::Brings(*car));
        // Fmt puts no-break spaces into its numbers, while the driver is asked with plain ones.
        EXPECT_TRUE(driver.Sees(Engine::Strings::Replace(gain, Fmt::NB, " "))) << gain;
    }
}

TEST_F(ServiceStation, TellsWhoHasADepotThatItMendsForNothing) {
    constexpr int32_t lorry = 72;
    // Each call sets the depots, adds a fresh car and opens its page. The hint needs both a lorry
    // and a depot, so leaving out either one must silence it.
    const auto told = [&](int32_t model, std::vector<int32_t> depots) {
        Game::S->depots = std::move(depots);
        OpenPage([id = AddCar({.model = model})->id](Ui& ui) { StoApp::CarPage(ui, id); }, AppId::Sto);
        return driver.Sees("чинят бесплатно, как только её состояние ниже 80%");
    };
    EXPECT_TRUE(told(lorry, {0}));
    EXPECT_FALSE(told(lorry, {}));
    EXPECT_FALSE(told(0, {0}));
}

TEST_F(ServiceStation, FollowsTheClubsDiscount) {
    NetGame::InstallPerks();
    auto car = AddCar({.cond = 60});
    OpenPage([id = car->id](Ui& ui) { StoApp::CarPage(ui, id); }, AppId::Sto);
    NClub club{.id = "1"};
    club.perks.sto = 20;
    // The club comes after the page was opened and no refresh is called, so the page has to notice
    // the new price by itself. The expected price is worked out after this line and thus includes
    // the discount.
    NetGame::SetClub(&club);
    const auto price = Engine::Strings::Replace(Fmt::Rub(Game::StoCost(*car, Data::Sto()[2])), Fmt::NB, " ");
    EXPECT_TRUE(driver.WaitFor([&] { return driver.Sees("Ремонт · " + price); }));
    Replace(Hooks::ClubRepairs, [] { return 0; });  // it ends, and he is quicker than the page
    // The button still shows the discounted price when the discount is gone. The first tap must
    // start no work and tell of the change; the second accepts the new price.
    driver.Tap("Ремонт · " + price);
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Сумма изменилась"));
    EXPECT_EQ(car->state, CarState::Idle);
    driver.Tap("Ремонт · ");
    driver.Wait(0.5);
    EXPECT_EQ(car->state, CarState::Sto);
    // The club is a local of this test, so it is withdrawn before it goes out of scope.
    NetGame::SetClub(nullptr);
}

TEST_F(ServiceStation, KeepsACarUntilItIsReady) {
    // The second car stays unrepaired, which gives the first page one car at work and one that
    // asks for repair.
    auto car = AddCar({.cond = 40}), other = AddCar({.cond = 20});
    Phone::I->OpenApp(AppId::Sto);
    driver.Wait(0.8);
    // Pushed onto the open app, so there is a first page to return to once the repair has begun.
    Phone::I->View()->Push("Ремонт", [id = car->id](Ui& ui) { StoApp::CarPage(ui, id); });
    driver.Wait(0.6);
    driver.Tap("Ремонт · ");  // the thorough one
    driver.Wait(1);
    EXPECT_EQ(car->state, CarState::Sto);
    EXPECT_TRUE(driver.Sees("1 в работе")) << "back on the first page";
    EXPECT_TRUE(driver.Sees("1 просит ремонта"));
    EXPECT_TRUE(driver.Sees("Полное восстановление · осталось"));
    car->jobStart -= 1e6;  // almost ready
    // The start goes back by 1e6 seconds and the end is set 1e6 + 5 after it, which is five
    // seconds after the real start. The waits below carry the clock past that.
    car->busyUntil = car->jobStart + 1e6 + 5;
    driver.Wait(0.5);
    Phone::I->RefreshNow();
    driver.Wait(8);
    EXPECT_EQ(car->cond, 98);
    EXPECT_FALSE(driver.Sees("осталось"));
}
