/*
 * Checks how fines, the transport tax and the company's arrears arise and how they are paid: by
 * the player, by the automatic payment or by the accountant. The debts lie in S->fines, in taxDebt
 * of a car and in S->bizArrears. What cannot be paid when it falls due stays there until one of
 * the three ways settles it. Money starts at zero, so a test grants just what its payments need.
 */
#include "Game/Money/Dues.h"

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

class DuesTest : public World {
  protected:
    DuesTest() {
        S->txns.clear();
        S->notes.clear();
        S->cards.clear();
        S->account = S->cash = 0;
    }
    // The age is in seconds. The default of 5000 is past the discount, so such a fine costs its
    // full amount.
    std::shared_ptr<Fine> AddFine(int64_t amount, double age = 5000, const char* plate = "") {
        S->fines.push_back(std::make_shared<Fine>(Fine{NextId(), "Превышение", amount, now - age, plate}));
        return S->fines.back();
    }
    std::shared_ptr<Car> AddRegistered() {
        auto car = AddCar();
        car->registered = true;
        car->plateNum = "А123ВС";
        car->plateReg = "77";
        return car;
    }
};

// A week is seven days of 300 seconds: at 2099 the fine of 1001 still costs 500, at 2100 the other
// costs all its 1500.
TEST_F(DuesTest, AFineCostsHalfForAWeek) {
    auto early = AddFine(1001, 2099, " А 123 ВС  77 "), late = AddFine(1500, 2100);
    S->account = 2000;
    EXPECT_EQ(DuesNow(), 2000);
    EXPECT_EQ(PayFine(*early), "");
    EXPECT_EQ(S->txns[0]->title, "Штраф ГИБДД: Превышение · А 123 ВС  77 (скидка 50%)");
    EXPECT_EQ(S->account, 1500);
    EXPECT_EQ(PayFine(*early), "Нет задолженности");
    EXPECT_EQ(PayFine(*late), "");
    EXPECT_EQ(S->txns[0]->title, "Штраф ГИБДД: Превышение");
    EXPECT_EQ(S->account, 0);
}

// The fine of 3000 comes first but must not block the one of 500 behind it. Later 2 * 10 + 2 * 100
// = 220 are paid, and a run that can pay nothing sends no note.
TEST_F(DuesTest, WhatCannotBePaidIsSkipped) {
    AddFine(3000, 9000);
    AddFine(500);
    S->account = 1000;
    AutoPayDues();
    EXPECT_EQ(S->fines.size(), 1u);
    EXPECT_EQ(LastNote(), "Автоплатёж Госслуги: Оплачено: 1 штраф — " + Fmt::Rub(500));

    AddFine(10), AddFine(10);
    for (int i = 0; i < 2; i++) AddRegistered()->taxDebt = 100;
    AutoPayDues();
    EXPECT_EQ(LastNote(), "Автоплатёж Госслуги: Оплачено: 2 штрафа и налог за 2 машины — " + Fmt::Rub(220));
    EXPECT_EQ(S->txns[0]->title, "Транспортный налог: " + M(*S->cars[0]).name + " · А 123 ВС  77");
    AutoPayDues();
    EXPECT_EQ(S->notes.size(), 2u);
}

TEST_F(DuesTest, TheAccountantPaysTheCompanyToo) {
    AddFine(500);
    S->bizArrears = 2000;
    S->account = 10000;
    // One entry more than the log keeps: the new one goes to the front and the oldest fall off,
    // down to 30.
    for (int i = 0; i < 31; i++) S->accLog.push_back("");
    EXPECT_EQ(AccountantRun(), 2500);
    EXPECT_EQ(S->accLog[0], "1800000000|1 штраф, долг бизнеса|2500");
    EXPECT_EQ(S->accLog.size(), 30u);
    EXPECT_EQ(AccountantRun(), 0);
    EXPECT_EQ(S->accOps, 1);
    EXPECT_EQ(S->accPaid, 2500);
}

// Dues that arise by themselves become debts instead of using the credit card, and so does a plain
// AccountantRun(). With true the player orders the run himself, and the card may pay.
TEST_F(DuesTest, OnlyThePlayerHimselfPaysByCreditCard) {
    const auto card = std::make_shared<BankCard>();
    card->type = BankCard::Credit;
    card->limit = 1'000'000;
    S->cards.push_back(card);
    S->bizForm = SoleTrader;
    BizDay();
    EXPECT_GT(S->bizArrears, 0);
    AddRegistered();
    S->lastDay = 30;
    TransportTax();
    EXPECT_GT(S->cars[0]->taxDebt, 0);
    S->bizForm = LimitedCompany;
    RB(0).office = true;
    RB(0).lobby = 100;
    // Events come by chance, so this goes on until the tax inspection has happened.
    for (S->bizLog.clear(); !Engine::Strings::Contains(S->bizLog, "Проверка ФНС");) BizEvent();
    EXPECT_GT(S->bizArrears, 20'000);
    EXPECT_EQ(card->debt, 0);
    AddFine(500);
    EXPECT_EQ(AccountantRun(), 0);
    EXPECT_GT(AccountantRun(true), 500);
    EXPECT_GT(card->debt, 500);
    EXPECT_TRUE(S->fines.empty());
    EXPECT_EQ(S->bizArrears, 0);
}

TEST_F(DuesTest, TheTransportTaxIsDueEveryThirtiethDay) {
    auto car = AddRegistered(), other = AddRegistered();
    AddCar();  // not registered
    const int64_t tax = std::max<int64_t>(1, Data::TaxPerYear(M(*car), Value(*car)));
    S->account = 2 * tax;
    S->lastDay = 29;
    TransportTax();
    EXPECT_EQ(S->account, 2 * tax);
    S->lastDay = 30;
    TransportTax();
    // A second call on the same day must not charge again; the one transaction covers both cars.
    TransportTax();
    EXPECT_EQ(S->account, 0);
    EXPECT_EQ(S->txns[0]->title, "Транспортный налог за 30 дней (2 машины)");
    EXPECT_EQ(S->txns.size(), 1u);

    S->lastDay = 60;
    TransportTax();
    EXPECT_EQ(car->taxDebt, tax);
    EXPECT_EQ(TotalTaxDebt(), 2 * tax);
    EXPECT_EQ(PayTax(*other), "Недостаточно средств");
    S->account = tax;
    EXPECT_EQ(PayTax(*other), "");
    EXPECT_EQ(PayTax(*other), "Нет задолженности");
    // The pointer keeps the sold car alive with its debt, but PayTax looks for it among the
    // player's cars.
    Remove(S->cars, *car);
    EXPECT_EQ(PayTax(*car), "Машины больше нет");
}

// The absence passes days 30, 60 and 90, yet one tax is taken and the last of these days is
// remembered.
TEST_F(DuesTest, ALongAbsenceIsTaxedOnce) {
    AddRegistered();
    S->account = 1'000'000;
    now += 95 * 300;
    Tick();
    auto taxes = [](auto& txn) { return txn->title.starts_with("Транспортный налог"); };
    EXPECT_EQ(std::ranges::count_if(S->txns, taxes), 1);
    EXPECT_EQ(S->taxDay, 90);
}

}  // namespace
