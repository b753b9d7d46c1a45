// The vehicle title, the insurances and the right to drive; what the state and the black market pay.
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Cars/GoldCars.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Life.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/BlackCars.h"
#include "Game/Trade/Buyout.h"
#include "world.h"

using namespace Game;

namespace {

// Every test starts with one car of model 93 in full condition and enough on the account that a
// lack of money shows up only where a test asks for it.
class PapersTest : public World {
  protected:
    PapersTest() {
        S->notify138 = true;
        S->cards.clear();
        S->account = 50'000'000;
        car = AddCar(93);
        car->cond = 100;
    }
    std::shared_ptr<Car> car;
};

TEST_F(PapersTest, WhatACarIsWorth) {
    const double fair = double(GoodPrice(car->model, car->year));
    car->registered = car->kit = true;
    // Registration, the kit and full condition together raise the fair price by 12 and then 3
    // percent, rounded to whole thousands.
    EXPECT_EQ(Value(*car), Data::RoundTo(int64_t(fair * 1.12 * 1.03), 1000));
    const int64_t clean = Value(*car);
    car->modsValue = 50'000;
    EXPECT_EQ(Value(*car), clean + 50'000);
    // Extras add their full value, but a negative sum counts as nothing and never lowers the
    // price.
    car->modsValue = -50'000;
    EXPECT_EQ(Value(*car), clean);
    // A forged title does not show in the value; only a missing one does.
    car->pts = Car::Forged;
    EXPECT_EQ(Value(*car), clean);
    car->pts = Car::NoTitle;
    car->registered = false;
    // Without title and registration about 60 percent is left: 0.96 * 0.62 = 0.5952. The margin of
    // 1000 covers the rounding.
    EXPECT_NEAR(double(Value(*car)), double(clean) * 0.96 * 0.62, 1000);
    S->region = 50;  // a car without a region of its own stands at home
    EXPECT_NE(Value(*car), clean);

    EXPECT_EQ(Serial(*car), "№CN — после сверки с сервером");
    car->sn = 42;
    // The number is filled up to seven digits, and a longer one is not cut.
    EXPECT_EQ(Serial(*car), "№CN-0000042");
    car->sn = 123'456'789;
    EXPECT_EQ(Serial(*car), "№CN-123456789");
    car->state = CarState::Line;
    // The part before the colon chooses the table and the number after it the entry, counted from
    // 0. A job without a text gets the general name.
    for (auto [job, name] : {std::pair("bus:1", Data::BusRoutes()[1].name.c_str()),
                             {"cargo:0", Data::CargoShifts()[0].first.c_str()},
                             {"trip", "Рейс Москва → Москва"},
                             {"", "В работе"}}) {
        car->job = job;
        EXPECT_EQ(StateName(*car), name);
    }
}

TEST_F(PapersTest, ATitleIsReplacedOrForged) {
    EXPECT_EQ(PtsDuplicate(*car), "ПТС уже есть");
    EXPECT_EQ(ForgePts(*car), "У машины уже есть ПТС");
    car->pts = Car::NoTitle;
    car->stolen = true;
    EXPECT_EQ(PtsDuplicate(*car), "Отказ: автомобиль числится в розыске");
    int64_t purchases = 0;  // on the black market, for a task of the pass
    // The old hook is kept and put back below, since this one refers to a local counter.
    const auto stat = std::exchange(Hooks::Stat, [&](auto& kind, int64_t amount) {
        if (kind == "street") purchases += amount;
    });
    // The forger takes a stolen car that the state has just refused; he only needs the title to be
    // missing.
    EXPECT_EQ(ForgePts(*car), "");
    Hooks::Stat = stat;
    EXPECT_EQ(purchases, 1);
    EXPECT_EQ(car->pts, Car::Forged);
    EXPECT_EQ(S->heat, 6);
    car->pts = Car::NoTitle;
    car->stolen = false;
    // Exactly the price of a duplicate, so the account must end at zero.
    S->account = 6000;
    S->cash = 0;
    EXPECT_EQ(PtsDuplicate(*car), "");
    EXPECT_EQ(S->account, 0);
    EXPECT_EQ(car->pts, Car::Duplicate);
}

TEST_F(PapersTest, LongerCoverIsCheaperAndEndsWithinAYear) {
    // The prices fit 3540 for 30 days, rounded to hundreds and at least 100. From 90 days on a
    // discount applies, which makes 90 days cheaper than 89.
    for (auto [days, price] : {std::pair(0, 100), {30, 3500}, {89, 10'500}, {90, 10'100}, {360, 36'100}})
        EXPECT_EQ(PolicyCost(3540, days), price) << days;
    EXPECT_EQ(PolicyAddCost(3540, now + 1, 360), 36'100) << "359 days have a lower discount than 360";

    car->osagoUntil = now - 5000;  // what ran out does not count
    EXPECT_EQ(BuyOsago(*car, 300), "");
    // A game day lasts 300 seconds. The cover starts now, not at the old end, which has passed.
    EXPECT_EQ(car->osagoUntil, now + 300 * 300);
    EXPECT_EQ(S->txns[0]->title, "ОСАГО: " + M(*car).name + " · 300 дн.");
    EXPECT_EQ(BuyOsago(*car, 360), "");
    // 300 days are left and 360 are bought, but the end is held at 360 days from now instead of
    // 660.
    EXPECT_EQ(car->osagoUntil, now + 360 * 300);
    // Half a day later 359 and a half days are left. That still counts as a full 360, so not even
    // one more day can be added.
    now += 150;
    EXPECT_EQ(BuyOsago(*car, 1),
              "ОСАГО уже оплачено на 360 дней вперёд — продлить можно, когда срок станет короче");
    EXPECT_EQ(BuyKasko(*car, 30), "");
    EXPECT_EQ(S->txns[0]->title, "КАСКО: " + M(*car).name);
    EXPECT_TRUE(KaskoOk(*car));
}

// All the obstacles but the missing registration and insurance are set up first, and then they are
// removed one by one. This also fixes the order in which UseCheck names them.
TEST_F(PapersTest, TheRightToDrive) {
    auto fine = std::make_shared<Fine>();
    fine->amount = 3000;
    fine->issued = now;  // half is enough
    fine->plate = Plates::Pretty("А123ВС", "77");
    S->fines.push_back(fine);
    car->plateNum = "А123ВС";
    car->plateReg = "77";
    car->taxDebt = 10;
    EXPECT_EQ(UseCheck(*car), "Без учёта и номеров ездить нельзя — поставьте на учёт в Госслуге");
    car->registered = true;
    EXPECT_EQ(UseCheck(*car), "Нет действующего ОСАГО (Мои документы)");
    car->osagoUntil = now + 1;
    EXPECT_EQ(UseCheck(*car), "Долг по налогу " + Fmt::Rub(10) + " — оплатите в «Моих документах»");
    car->taxDebt = 0;
    EXPECT_EQ(UseCheck(*car), "Неоплаченные штрафы " + Fmt::Rub(1500) + " — оплатите в «Госслуге»");
    S->fines.clear();
    EXPECT_EQ(UseCheck(*car), "");
}

TEST_F(PapersTest, TheStateBuysForAShareOfTheValue) {
    const auto rounded = [](double sum) { return Data::RoundTo(int64_t(sum), 1000); };
    const double value = double(Value(*car));
    EXPECT_EQ(DumpPrice(*car), rounded(value * 0.75));
    vip = true;
    EXPECT_EQ(DumpPrice(*car), rounded(value * 0.85));
    EXPECT_EQ(BuyoutPct(), "85%");
    car->defects = "Новая, от дилера";
    // A car new from the dealer brings only half, even for a VIP.
    EXPECT_EQ(DumpPrice(*car), rounded(value * 0.5));
    car->paid = 60'000;
    // What was paid sets a limit too: half of 60'000, however much the car is worth.
    EXPECT_EQ(DumpPrice(*car), 30'000);

    auto truck = AddCar(72);
    truck->paid = 200'000;
    truck->invested = 10'000;
    // Here the limit is 90 percent of all that was spent: (200'000 + 10'000) * 0.9.
    EXPECT_EQ(DumpPrice(*truck), 189'000);
    EXPECT_TRUE(CostCapped(*truck));
    // Of one bought from a player the price is two friends' word, also once it was on offer and came back.
    truck->fairCost = 100'000;
    for (auto from : {Car::FromServer, Car::BackFromDeal}) {
        truck->src = from;
        // The fair cost takes the place of the price paid: (100'000 + 10'000) * 0.9.
        EXPECT_EQ(DumpPrice(*truck), 99'000);
    }
    // One bought new may have been cheap elsewhere.
    auto fresh = AddCar();
    const int64_t full = DumpPrice(*fresh);
    fresh->newCost = full * 2;
    // A limit above the usual price changes nothing; the lower of the two is paid. With 50'000 and
    // 10'000 invested it becomes 60'000 * 0.9 = 54'000.
    EXPECT_EQ(DumpPrice(*fresh), full);
    fresh->newCost = 50'000;
    fresh->invested = 10'000;
    EXPECT_EQ(DumpPrice(*fresh), 54'000);

    // From here each new obstacle is added on top of the old ones and must be named before them:
    // wanted, pledged, rented out, and at last the player in jail.
    car->stolen = true;
    EXPECT_EQ(Dump(*car, false),
              "Угнанную — на разборку (Чёрный рынок) или легализовать в «Темках» → «Отмыв»");
    auto loan = std::make_shared<Loan>();
    loan->pledgeCar = car->id;
    S->loans.push_back(loan);
    EXPECT_EQ(Dump(*car, false), "Машина в залоге у банка");
    EXPECT_EQ(Chop(*car), "Машина в залоге у банка");
    car->state = CarState::Rent;
    // The name of the renter is put into the genitive. The pairs cover men and women, endings in a
    // hard and a soft letter, and a foreign first name that stays as it is.
    for (auto [renter, of] : {std::pair("Павел Соловьёв", "Павла Соловьёва"),
                              {"Илья Никитин", "Ильи Никитина"},
                              {"Сергей Орлов", "Сергея Орлова"},
                              {"Ольга Фёдорова", "Ольги Фёдоровой"},
                              {"Ирина Никитина", "Ирины Никитиной"},
                              {"Duvaz Волков", "Duvaz Волкова"}}) {
        car->renter = renter;
        EXPECT_EQ(Dump(*car, false), std::string("Машина занята: В аренде у ") + of);
    }
    S->jailUntil = now + 5;
    EXPECT_EQ(Dump(*car, false), "Вы в СИЗО");
    now += 6;
    S->loans.clear();
    car->state = CarState::Idle;
    // Asked before the sale, as the car is gone afterwards.
    const int64_t price = ChopPrice(*car);
    EXPECT_EQ(Chop(*car), "");
    EXPECT_EQ(S->cash, 15'000 + price);
    // The whole price of the parts is dirty money; the 15'000 the player already had stays out of
    // it.
    EXPECT_EQ(S->dirtyCash, price);
    EXPECT_EQ(Dump(*car, false), "Машина уже продана");
    EXPECT_EQ(Chop(*car), NoCar);
}

TEST_F(PapersTest, TheBlackMarketGetsNewCarsEveryThreeDays) {
    S->cars.clear();
    S->garage = 5;
    // The offers hold for three days, and this is the first of them. Two days later the list is
    // still the same, and the day after that it changes.
    now = S->startTime + 2 * 300;  // the third day
    const auto ids = [] {
        std::vector<std::pair<int32_t, int64_t>> ids;
        for (auto& offer : BlackCars()) ids.emplace_back(offer.id, offer.price);
        return ids;
    };
    const auto today = ids();
    ASSERT_EQ(today.size(), 6u);
    now += 2 * 300;
    EXPECT_EQ(ids(), today);
    const auto offer = BlackCars()[2];
    // The price is between 40 and 65 percent of the value, with 5000 to spare for rounding.
    EXPECT_GT(offer.price, offer.value * 4 / 10);
    EXPECT_LT(offer.price, offer.value * 65 / 100 + 5000);
    EXPECT_EQ(BuyBlackCar(offer),
              "Только наличными: нужно " + Fmt::Rub(offer.price) + " — снимите в банкомате");
    // All the cash is dirty, and the dealer takes it; the 10 left over stay dirty.
    S->cash = S->dirtyCash = offer.price + 10;
    EXPECT_EQ(BuyBlackCar(offer), "");
    EXPECT_EQ(S->dirtyCash, 10);
    // The offer is an old copy, as on a screen that was not refreshed, and must not sell the same
    // car twice.
    EXPECT_EQ(BuyBlackCar(offer), "Машину уже увезли");
    EXPECT_EQ(ids().size(), 5u);
    const auto& car = *S->cars[0];
    EXPECT_TRUE(car.stolen && car.pts == Car::Forged && car.realMileage >= car.mileage + 20'000);
    EXPECT_TRUE(car.defects.ends_with("\nУгнана, документы поддельные"));
    EXPECT_EQ(LegalFee(car), offer.legal);
    // The fee is the one named in the offer before the purchase, so exactly that much is enough.
    S->cash = offer.legal;
    EXPECT_EQ(Legalize(car), "");
    EXPECT_EQ(S->cash, 0);
    EXPECT_EQ(Value(car), offer.value) << "what the dealer has promised";
    now += 300;
    // The car bought from the old list leaves no gap in the new one.
    EXPECT_EQ(ids().size(), 6u);
    EXPECT_NE(ids(), today);
}

TEST_F(PapersTest, GoldCarsComeWithTheirPapers) {
    for (auto& offer : GoldCars()) {
        SCOPED_TRACE(offer.sku);
        GrantGold(offer);
        auto& car = *S->cars.back();
        EXPECT_EQ(M(car).name, offer.model + " Gold Edition");
        EXPECT_GE(Plates::Tier(Plates::Score(car.plateNum, car.plateReg)), 3);
        // An empty answer means the car comes registered and insured, ready to drive.
        EXPECT_EQ(UseCheck(car), "");
        EXPECT_FALSE(GoldUpgrade(car));
        // With the ordinary model put back, GoldUpgrade must find the gold one again. A car that
        // already has the gold model is left alone.
        car.model = ModelByName(offer.model);
        EXPECT_TRUE(GoldUpgrade(car));
        EXPECT_EQ(M(car).name, offer.model + " Gold Edition");
    }
    // An ordinary car that was never gold must not become one.
    EXPECT_FALSE(GoldUpgrade(*car));
}

}  // namespace
