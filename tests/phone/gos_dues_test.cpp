// Pages of the state's services about money: insurances, fines, the accountant, bankruptcy.
#include "Apps/Gos/GosApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Payments.h"
#include "Game/Time/GameClock.h"
#include "Net/Trade/Works.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

class StateDues : public PhoneInHand {
  protected:
    // The accountant would pay the dues before a test could look at them. Without cash, the
    // account alone decides what can be paid.
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->accountant = false;
        Game::S->cash = 0;
        Unlock();
    }
    // Returns a copy of the list with all cars in the garage; the cars themselves are shared with
    // the game.
    List<Car> AddCars(int count) {
        for (int i = 0; i < count; i++) AddCar();
        return Game::S->cars;
    }
    // The age is counted back from now in the game's seconds. 300 make a day, so the discount of
    // seven days is over at 2100.
    void AddFine(int64_t amount, double age) {
        auto fine =
            std::make_shared<Fine>(Fine{Game::NextId(), "Превышение скорости", amount, Game::Now() - age});
        Game::S->fines.push_back(fine);
    }
    void Rebuild() {
        Phone::I->RefreshNow();
        driver.Wait(0.3);
    }
};

TEST_F(StateDues, InsuranceStopsWhereTheMoneyEnds) {
    const auto cars = AddCars(5);
    // Enough for two policies and one rouble more. The cars are insured in their order, so the
    // third is where it stops, and the two before it keep their policies.
    Game::S->account = 2 * Game::PolicyCost(Game::OsagoCost(*cars[0]), 30) + 1;
    EXPECT_EQ(GosApp::InsureAll(cars, true, 30), "Оформлено 2 из 5: Недостаточно средств");
    EXPECT_TRUE(Game::OsagoOk(*cars[1]));
    EXPECT_FALSE(Game::OsagoOk(*cars[2]));
    Game::S->account = 10'000'000;
    EXPECT_EQ(GosApp::InsureAll(cars, true, 30), "");
    // A car has room for 360 days. The first two were insured already and were passed over, so
    // each of the five has 30 days and room for 330.
    for (auto& car : cars) EXPECT_EQ(Game::PolicyRoom(car->osagoUntil), 330) << "none is paid for twice";
}

TEST_F(StateDues, TheWholeGarageIsInsuredForATermOfOnesOwn) {
    AddCars(2);
    Game::S->account = 10'000'000;
    OpenPage(GosApp::InsureAllPage, AppId::Gos);
    driver.Tap("Свой срок — от 1 до 360 дней");
    driver.Wait(0.6);
    driver.Tap("4");
    driver.Tap("5");
    driver.Tap("Подтвердить");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Свой срок: 45 дн. · изменить"));
    // 45 days are charged at the plain rate; the longer term chosen next has a discount.
    EXPECT_FALSE(driver.Sees("скидка"));
    driver.Tap("180");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Полис на 180 игровых дней · скидка 10% к цене за 30 дней"));
    EXPECT_TRUE(driver.Sees("Когда машина продана, полис сгорает."));
    driver.Tap("ОСАГО и КАСКО на все");
    driver.Wait(3);
    EXPECT_TRUE(driver.Sees("Все машины застрахованы"));
    for (auto& car : Game::S->cars) EXPECT_TRUE(Game::OsagoOk(*car) && Game::KaskoOk(*car));
}

// Comprehensive cover costs more for a better car. If the price rises after it was told, nothing
// may be bought and nothing taken, whether the order came from this page or from the depots.
TEST_F(StateDues, AllPoliciesTogetherAreNoDearerThanToldEither) {
    auto car = AddCar({.model = 105});
    Game::S->account = 10'000'000;
    for (const bool ofTheDepots : {false, true}) {
        car->cond = 20;
        OpenPage(GosApp::InsureAllPage, AppId::Gos);
        // Taken while the car is still in a bad state, so it is the lower price that the player
        // has read.
        const int64_t told = Game::KaskoCost(*car);
        if (!ofTheDepots) driver.Tap("ОСАГО и КАСКО на все");
        driver.Wait(0.5);
        car->cond = 98;  // its repair ends while the insurers are at work, or just before the tap
        if (ofTheDepots) GosApp::KaskoForAll(Game::S->cars, told);
        driver.Wait(3);
        EXPECT_TRUE(driver.Sees("Сумма изменилась"));
        EXPECT_EQ(Game::S->account, 10'000'000);
        Phone::I->Back();
        driver.Wait(1);
    }
}

TEST_F(StateDues, AFineIsHalfForSevenDays) {
    Game::S->account = 10'000;
    // Half of 1001 is 500, without the odd rouble. The second fine is just too old for a discount
    // and is shown in full.
    AddFine(1001, 100);
    AddFine(3000, 2100);
    OpenPage(GosApp::FinesPage, AppId::Gos);
    EXPECT_TRUE(driver.Sees("500 ₽"));
    EXPECT_TRUE(driver.Sees("скидка 50% · было 1 001 ₽"));
    EXPECT_FALSE(driver.Sees("было 3 000 ₽"));
    Game::S->fines.pop_back();
    Rebuild();
    // Its age is now over 2100, but the page still shows the half. The first tap must take
    // nothing, since the sum is no longer the one that was read; the second pays the new one.
    Game::S->fines[0]->issued -= 2000;  // its discount ends while he looks at the page
    driver.Tap("Оплатить");
    driver.Wait(0.4);
    EXPECT_EQ(Game::S->account, 10'000);
    driver.Tap("Оплатить");
    driver.Wait(0.4);
    // The full 1001 leaves 8999. Half of it would have left 9500, which this would not let pass.
    EXPECT_LT(Game::S->account, 9500);
    EXPECT_TRUE(driver.Sees("Штрафов нет"));
}

TEST_F(StateDues, TheAccountantTellsWhatHePaid) {
    Game::S->account = 1000;
    AddFine(12'000, 9000);
    // A record has three parts: when, what and how much. One without them is left out, while one
    // whose numbers cannot be read still shows what it was for.
    Game::S->accLog = {"1000|штраф|300", "испорчено", "x|налог|y"};
    OpenPage(GosApp::AccountantCard, AppId::Gos);
    EXPECT_TRUE(driver.Sees("Выключен · оплата раз в игровой день"));
    EXPECT_TRUE(driver.Sees("· налог"));
    EXPECT_FALSE(driver.Sees("испорчено"));
    // The account has 1000, there is no cash, and the fine is too old for a discount: nothing is
    // paid.
    driver.Tap("Оплатить всё сейчас");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Недостаточно средств: нужно 12 000 ₽"));
    Game::S->account = 20'000;
    driver.Tap("Оплатить всё сейчас");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Оплачено 12 000 ₽"));
    EXPECT_TRUE(driver.Sees("Оплачено 1 раз на"));
    EXPECT_FALSE(driver.Sees("Оплатить всё сейчас"));
}

TEST_F(StateDues, WhoPaysAllByHandReadsWhatHisCreditCardLends) {
    Game::S->account = 1000;
    Game::S->cash = 50'000;  // which the accountant would take
    // Still within its discount, so 6000 is due. The account has 1000, and the other 5000 must
    // come from elsewhere.
    AddFine(12'000, 100);
    OpenPage(GosApp::AccountantCard, AppId::Gos);
    EXPECT_TRUE(driver.Sees("На счёте не хватит — уйдут 5 000 ₽ наличными."));
    // With a credit card, the missing sum is borrowed and the cash stays untouched. The text must
    // change with it, before he pays.
    Game::S->cards.push_back(
        std::make_shared<BankCard>(BankCard{.type = BankCard::Credit, .limit = 100'000}));
    Rebuild();
    EXPECT_TRUE(driver.Sees("уйдут 5 000 ₽ с кредитной карты"));
    driver.Tap("Оплатить всё сейчас");
    driver.Wait(0.3);
    EXPECT_EQ(Game::CreditCard()->debt, 5000);
    EXPECT_EQ(Game::S->cash, 50'000);
}

TEST_F(StateDues, AVipReadsThatHisBusinessPaysNoTax) {
    Game::S->bizForm = Game::SoleTrader;
    // The rate stands on both pages, and they have to agree. The hook takes a copy of vip, because
    // it may be asked after the loop's own variable is gone.
    for (auto* page : {GosApp::BizPage, GosApp::BizTaxPage})
        for (const bool vip : {false, true}) {
            Replace(Hooks::IsVip, [=] { return vip; });
            OpenPage(page, AppId::Gos);
            EXPECT_TRUE(driver.Sees(vip ? "0% с выручки" : "6% с выручки"));
        }
}

TEST_F(StateDues, WhatABusinessPaysEachDayIncludesItsOffices) {
    Game::S->account = 1'000'000;
    Game::S->bizForm = Game::LimitedCompany;
    Game::RB(0).office = Game::RB(1).office = true;
    // The day is really charged, and the pages are measured by what has gone. A cost that BizDay
    // takes and a page forgets would show up here.
    const int64_t before = Game::Money();
    Game::BizDay();
    const auto paid = Engine::Strings::Replace(Fmt::Rub(before - Game::Money()), Fmt::NB, " ");
    for (auto* page : {GosApp::BizPage, GosApp::BizTaxPage}) {
        OpenPage(page, AppId::Gos);
        EXPECT_TRUE(driver.Sees(paid + " в игровой день")) << paid;
    }
}

TEST_F(StateDues, WhoeverFoundsACompanyReadsWhatTheTaxOfficeFines) {
    Game::S->bizForm = Game::SoleTrader;
    // Both revenues count: 30 + 20 million make 50, and 1% of that is 500 000. A VIP owes no such
    // tax and must not be warned.
    Game::S->bizRevTaxi = 30'000'000;
    Game::S->bizRevLog = 20'000'000;
    for (const bool vip : {false, true}) {
        Replace(Hooks::IsVip, [=] { return vip; });
        OpenPage(GosApp::BizPage, AppId::Gos);
        EXPECT_EQ(driver.Sees("штраф 1% всей выручки такси и логистики, сейчас 500 000 ₽."), !vip);
    }
}

TEST_F(StateDues, WhoeverClosesHisCompanyReadsOfTheDepositsThatHeLoses) {
    Game::S->bizForm = Game::LimitedCompany;
    auto told = std::make_shared<NWorksRes>();
    told->ok = true;
    told->mine.resize(3);
    // Plants 0 and 2 have an order and 1 has none, so the sum must skip the gap: 2 × 150 000 = 300
    // 000.
    for (const size_t plant : {0, 2})
        told->mine[plant].tender =
            std::make_shared<NSupplyTender>(NSupplyTender{.id = 1, .deposit = 150'000});
    for (const bool orders : {true, false}) {
        Works::Heard(told);
        OpenPage(GosApp::BizPage, AppId::Gos);
        driver.Tap("Закрыть ООО");
        driver.Wait(0.6);
        EXPECT_EQ(driver.Sees("Госзаказы сорвутся, залог 300 000 ₽ не вернётся."), orders);
        driver.Tap("Отмена");
        driver.Wait(0.6);
        // Empties the same answer that the next round hands over again, this time without orders
        // and so without a warning.
        told->mine.clear();
    }
}

TEST_F(StateDues, BankruptcyIsDeclaredWhenItIsNeeded) {
    Game::S->account = 0;
    OpenPage(GosApp::BankruptPage, AppId::Gos);
    EXPECT_TRUE(driver.Sees("Сейчас нельзя"));
    EXPECT_TRUE(driver.Sees("без машины"));
    auto loan = [](const char* name, double taken) {
        auto made = std::make_shared<Loan>();
        made->id = Game::NextId();
        made->name = name;
        made->remaining = 400'000;
        made->taken = taken;
        // Nothing is pledged for it, neither a car nor a property.
        made->pledgeCar = made->pledgeProp = -1;
        Game::S->loans.push_back(made);
    };
    // The first was taken long ago, the second only just, and the page must tell the fresh one
    // apart.
    loan("Старый кредит", 1);
    loan("Свежий кредит", Game::Now() - 600);
    Rebuild();
    EXPECT_TRUE(driver.Sees("взят меньше суток назад"));
    driver.Tap("Подать заявление о банкротстве");
    driver.Wait(0.5);
    driver.Tap("Признать банкротом");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Суд не ответил"));
    EXPECT_FALSE(Game::Bankrupt()) << "only the server knows all that he owns";
    // The court does not answer in this test, so the declaration is made directly, with an empty
    // plan, to see the page that follows it.
    Game::BankruptPlan plan;
    EXPECT_EQ(Game::DeclareBankruptcy(plan), "");
    Rebuild();
    EXPECT_TRUE(driver.Sees("Вы признаны банкротом"));
    EXPECT_FALSE(driver.Sees("Кредиторы"));
    // One of the two loans outlives the bankruptcy.
    EXPECT_EQ(Game::S->loans.size(), 1u);
}
