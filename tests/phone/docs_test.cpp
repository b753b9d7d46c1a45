// The documents wallet.
#include "Apps/Docs/DocsApp.h"
#include "Apps/Gos/GosApp.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Time/GameClock.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

// Opens the wallet and the papers of single cars, and compares what they say with the car's own
// record. Cars are added with the wanted title, policy or debt, a sheet is opened over them, and
// some are changed while it is open. The accountant is dismissed in SetUp, so that taxes are not
// settled behind the test.
class Documents : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->account = 10'000'000;
        Game::S->accountant = false;
        Unlock();
    }
    void Open() {
        Phone::I->OpenApp(AppId::Docs);
        driver.Wait(0.8);
    }
    void OpenPapers(const std::shared_ptr<Car>& car) {
        DocsApp::CarDocsSheet(car);
        driver.Wait(0.8);
    }
    auto Code() { return Named("QR")->Get<Engine::Image>()->GetSprite(); }
};

TEST_F(Documents, TheCodeIsAnotherOneEveryHalfMinute) {
    DocsApp::Present("Электронная подпись", DocsApp::LicenseSeed());
    driver.Wait(1);  // it is open
    // Starts just after a new half minute. At 0.6 seconds 29.4 remain, shown rounded up as 30.
    // After 28 more 1.4 remain, shown as 2, and another 2 seconds cross into the next code.
    ASSERT_TRUE(driver.WaitFor([] { return std::abs(std::fmod(Game::Now(), 30) - 0.6) < 0.1; }, 40));
    EXPECT_TRUE(driver.Sees("Обновится через 30 сек"));
    const auto code = Code();  // kept, so that the next one cannot take its address
    driver.Wait(28);
    EXPECT_EQ(Code(), code);
    EXPECT_TRUE(driver.Sees("Обновится через 2 сек"));
    driver.Wait(2);
    EXPECT_NE(Code(), code);
}

TEST_F(Documents, ShowWhatACarLacks) {
    auto whole = AddCar({.pts = Car::Duplicate}), stolen = AddCar({.pts = Car::NoTitle}),
         lost = AddCar({.pts = Car::NoTitle});
    stolen->stolen = true;
    // A game day lasts 300 seconds, so this is 40 days.
    whole->osagoUntil = Game::Now() + 300 * 40;
    Open();
    EXPECT_TRUE(driver.Sees("ПТС дубл."));
    EXPECT_TRUE(driver.Sees("ОСАГО · 40 игровых дней"));

    OpenPapers(stolen);
    EXPECT_TRUE(driver.Sees("дубликат не выдадут"));
    EXPECT_FALSE(driver.Sees("Получить дубликат"));
    EXPECT_TRUE(driver.Sees("Сначала нужен ПТС")) << "before he insures it for nothing";
    driver.Tap("Сдать на разборку · +");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("В угоне · и с ПТС не продать")) << "on the tab where it is done";

    OpenPapers(lost);
    driver.Tap("Получить дубликат · 6 000 ₽");
    driver.Wait(0.6);
    EXPECT_EQ(lost->pts, Car::Duplicate);
    EXPECT_TRUE(driver.Sees("ПАСПОРТ ТРАНСПОРТНОГО СРЕДСТВА"));
    // The test still holds the car, but the garage does not, and the open sheet has to notice that
    // by itself.
    Game::Remove(Game::S->cars, *lost);  // sold meanwhile
    Phone::I->RebuildAll();
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Машины больше нет"));
}

TEST_F(Documents, APolicyIsProlongedAsFarAsItMayBe) {
    auto car = AddCar();
    // One second short of 320 days counts as 320. With 360 as the limit 40 remain, though 90 are
    // asked for below.
    car->osagoUntil = Game::Now() + 300 * 320 - 1;
    // Already beyond the limit, so nothing can be added and the page names 360 days.
    car->kaskoUntil = Game::Now() + 300 * 365;
    GosApp::nextPolicy->days = 90;
    OpenPapers(car);
    EXPECT_TRUE(driver.Sees("сейчас можно добавить 40 дней"));
    EXPECT_TRUE(driver.Sees("КАСКО оплачено на 360 дней вперёд"));
    driver.Tap("Продлить · 40 дн.");
    driver.Wait(1);
    // The policy is issued at the end of the steps, so the room is unchanged while they run.
    EXPECT_EQ(Game::PolicyRoom(car->osagoUntil), 40) << "the steps are not over";
    driver.Wait(2);
    EXPECT_TRUE(driver.Sees("Полис ОСАГО оформлен"));
    EXPECT_EQ(Game::PolicyRoom(car->osagoUntil), 0);
}

TEST_F(Documents, APolicyIsNoDearerThanItsButtonSays) {
    auto car = AddCar({.model = 105, .cond = 20});
    OpenPapers(car);
    // The sheet was drawn for a car in poor condition. The first tap must refuse the changed price
    // and the second accept it, which is the order of the two answers below.
    car->cond = 98;  // its repair has ended
    for (auto* answer : {"Сумма изменилась", "Полис КАСКО оформлен"}) {
        driver.Tap("Оформить · 30 дн.");  // the last one
        driver.Wait(3);
        EXPECT_TRUE(driver.Sees(answer));
        Phone::I->Back();
        driver.Wait(1);
    }
}

TEST_F(Documents, TaxesArePaidWholeOrNotAtAll) {
    auto one = AddCar(), other = AddCar();
    one->taxDebt = 1;
    other->taxDebt = 60'000;
    // One rouble short of 60 001. The small debt could be paid alone, yet both must stay as they
    // are.
    Game::S->account = 60'000;
    Game::S->cash = 0;
    Open();
    driver.Tap("Оплатить все налоги");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Недостаточно средств"));
    EXPECT_EQ(one->taxDebt + other->taxDebt, 60'001);
    Game::S->account = 60'001;
    driver.Tap("Оплатить все налоги");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Налоги оплачены"));
    EXPECT_EQ(one->taxDebt + other->taxDebt, 0);
}
