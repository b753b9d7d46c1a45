/*
 * Checks when a player may be declared bankrupt, what the court takes and writes off, and what the
 * player is left with. BankruptCheck answers with a refusal, or with an empty text when the court
 * agrees. PlanBankruptcy works out the plan, and DeclareBankruptcy carries it out on the shared
 * state S and hands the plan back. The tests fill S with debts, goods and payments, move the clock
 * through now, and compare sums that are worked out by hand.
 */
#include "Game/Money/Bankruptcy.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Money/Titles.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Trade/Import.h"
#include "world.h"

using namespace Game;

namespace {

class BankruptcyTest : public World {
  protected:
    // An empty history and no money on the account or in cash mean that the sums expected below
    // come from what each test adds itself.
    BankruptcyTest() {
        S->txns.clear();
        S->account = S->cash = 0;
    }
    // The default age of 86400 seconds is exactly one day, the youngest a loan can be and still be
    // written off. A pledge of -1 stands for no pledge.
    std::shared_ptr<Loan> Owe(int64_t sum, double age = 86400) {
        auto loan = std::make_shared<Loan>();
        loan->id = NextId();
        loan->remaining = sum;
        loan->taken = now - age;
        loan->pledgeCar = loan->pledgeProp = -1;
        S->loans.push_back(loan);
        return loan;
    }
    // Tries the models from 0 upwards and takes each one that is too cheap out of the garage
    // again, so one car is left over. Only a model of that value ends the loop, so ask for a sum
    // that some model reaches.
    std::shared_ptr<Car> AddCarWorth(int64_t atLeast) {
        for (int32_t model = 0;; model++) {
            auto car = AddCar(model);
            if (Value(*car) >= atLeast) return car;
            S->cars.pop_back();
        }
    }
};

TEST_F(BankruptcyTest, TheCourtRefusesWhoCanPayOrHides) {
    EXPECT_EQ(BankruptCheck(), "Долгов меньше " + Fmt::Rub(300'000) + " — банкротство не нужно");
    Owe(400'000);
    S->account = 500'000;
    EXPECT_EQ(BankruptCheck(),
              "Денег хватает, чтобы закрыть долги: на счетах и в сейфе " + Fmt::Rub(500'000));
    S->account = 0;
    EXPECT_EQ(BankruptCheck(), "");
    // Exactly 100'000 given away within the hour is still accepted; the gift of 1 below tips it
    // over.
    AddTxn("Перевод игроку ID 7", -100'000, false);
    // The transfer also counts against the loan, and at 100'000 the loan could no longer be
    // written off. Setting it back leaves the sum of the last hour as the only thing under test.
    S->loans[0]->sentAway = 0;
    EXPECT_EQ(BankruptCheck(), "");
    AddTxn("Подарок", -1, false);
    EXPECT_EQ(BankruptCheck(), "Суд откажет: за последний час вы отдали другим игрокам " + Fmt::Rub(100'001) +
                                   " (сокрытие имущества)");
    for (int i = 0; i < 100; i++) AddTxn("Снятие", -1, false);
    EXPECT_TRUE(BankruptCheck().starts_with("Суд откажет")) << "he has hidden it behind small payments";
    // The hour is over at exactly 3600 seconds, and the same payments no longer count.
    now += 3600;
    EXPECT_EQ(BankruptCheck(), "");
    S->netHeld.push_back(std::make_shared<NetHeld>());
    EXPECT_TRUE(BankruptCheck().starts_with("Сначала снимите машины"));
    S->netHeld.clear();
    for (auto* plates : {&S->plateLots, &S->offered}) {  // the server may not have answered yet
        plates->push_back(std::make_shared<Offering>());
        EXPECT_TRUE(BankruptCheck().starts_with("Сначала снимите номера"));
        plates->clear();
    }
    S->travelUntil = now + 10;
    EXPECT_EQ(BankruptCheck(), "Вы в дороге");
}

// A market purchase counts as money sent away as soon as it is paid. When it is refused and the
// money returns, GiveBack has to take it off the loan and out of the sum of the last hour.
TEST_F(BankruptcyTest, APurchaseThatWasRefusedIsNoMoneySentAway) {
    const auto loan = Owe(400'000);
    S->account = 180'000;
    ASSERT_TRUE(Pay(150'000, "Рынок: Lada"));
    OpenPayment payment{.title = "Возврат", .amount = 150'000};
    TakePurses(payment);
    now += 5;
    ASSERT_TRUE(Pay(30'000, "Рынок: Lada"));  // this one is carried out
    EXPECT_EQ(loan->sentAway, 180'000);
    now += 5;
    const auto later = Owe(1, 0);
    later->sentAway = 10;
    // The payment goes through JSON first, so all that GiveBack needs must survive being saved.
    // 180'000 less the returned 150'000 leaves the 30'000 that was really spent.
    GiveBack(*Engine::Json::Read<OpenPayment>(Engine::Json::Write(payment)));
    EXPECT_EQ(loan->sentAway, 30'000);
    EXPECT_EQ(later->sentAway, 10) << "it came after the payment";
    S->account = 0;
    EXPECT_EQ(BankruptCheck(), "");
    // 30'000 from the purchase that went through and 80'000 now make 110'000. With the refused
    // 150'000 still counted it would be 260'000.
    AddTxn("Подарок", -80'000, false);
    loan->sentAway = 0;
    EXPECT_TRUE(BankruptCheck().find(Fmt::Rub(110'000)) != std::string::npos) << BankruptCheck();
}

TEST_F(BankruptcyTest, FreshDebtsAndThoseSentAwayStay) {
    // One second short of a day, so the whole 500'000 stays and nothing can be written off.
    auto fresh = Owe(500'000, 86399);
    EXPECT_EQ(BankruptCheck(),
              "Списать можно только " + Fmt::Rub(0) +
                  ". Кредиты, взятые меньше суток назад или после переводов другим игрокам (" +
                  Fmt::Rub(500'000) + "), суд не списывает");
    auto sent = Owe(200'000), old = Owe(400'000);
    // The limit for one loan: with 100'000 sent away since it was taken it stays, with 99'999 it
    // goes.
    sent->sentAway = 100'000;
    old->sentAway = 99'999;
    auto car = AddCar();
    // The pledge belongs to a loan that stays, so the car must stay with the player too.
    fresh->pledgeCar = car->id;
    auto card = std::make_shared<BankCard>();
    card->type = BankCard::Credit;
    card->debt = 1000;
    S->cards.push_back(card);
    S->cardP2P = 1;

    BankruptPlan plan;
    EXPECT_EQ(DeclareBankruptcy(plan), "");
    EXPECT_EQ(S->loans, (List<Loan>{fresh, sent}));
    EXPECT_EQ(S->cars, List<Car>{car});
    EXPECT_EQ(fresh->pledgeCar, car->id);
    // 500'000 fresh, 200'000 after transfers and 1'000 on the card.
    EXPECT_EQ(plan.kept, 701'000);
    EXPECT_TRUE(Has(S->cards, *card));
    EXPECT_EQ(LastNote(), "Вы признаны банкротом: Списано " + Fmt::Rub(400'000) + ". Не списано " +
                              Fmt::Rub(701'000) +
                              " — их нужно погасить. Кредиты и бизнес недоступны 24:00:00.");
}

TEST_F(BankruptcyTest, DepotsGoToTheCreditorsToo) {
    Owe(300'000);
    S->depots = {0};
    S->depotPaid = {10'000'000};
    BankruptPlan plan;
    EXPECT_EQ(DeclareBankruptcy(plan), "");
    // A depot brings 60 percent of what was paid for it. 300'000 of that covers the debt, and the
    // other 5'700'000 goes back to the account.
    EXPECT_EQ(plan.Sold(), 6'000'000);
    EXPECT_TRUE(S->depots.empty() && S->depotPaid.empty());
    EXPECT_EQ(S->account, 5'700'000);
}

TEST_F(BankruptcyTest, AModestCarIsKeptAndTheRestOfTheMoneyComesBack) {
    Owe(300'000);
    auto modest = AddCar(), gold = AddCar(), dear = AddCarWorth(3'000'000);
    gold->gold = true;
    gold->cond = 0;
    dear->registered = gold->registered = true;
    dear->plateNum = "А001АА";
    gold->plateNum = "А777АА";
    gold->plateFresh = static_cast<int64_t>(now) + 1;  // it could not be taken off either
    dear->plateReg = gold->plateReg = "77";
    AddPlate({"В123ОР", "50"});
    S->savings = 1000;
    S->safe = 500;
    S->bizForm = 3;
    S->bizName = "ООО";
    std::string released;
    // The hook is shared by the tests and holds a reference to the local text, so it is replaced
    // below before that text is gone.
    Hooks::ReleasePlates = [&](auto& plates) {
        for (auto& plate : plates) released += plate.num + ";";
    };
    // Worked out before the court changes anything. Savings and safe give the 1500, each sold car
    // 60 percent of its value, and the plate of the dear car half of its own.
    const int64_t assets =
        1500 + Value(*gold) * 6 / 10 + Value(*dear) * 6 / 10 + 36'000 + Plates::Value("А001АА", "77") / 2;

    BankruptPlan plan;
    EXPECT_EQ(DeclareBankruptcy(plan), "");
    EXPECT_EQ(plan.keepCar, modest);
    EXPECT_EQ(S->cars, List<Car>{modest});
    EXPECT_EQ(plan.Assets(), assets);
    EXPECT_EQ(Money(), assets - 300'000);
    EXPECT_EQ(S->bizForm, 0);
    EXPECT_EQ(S->score, 1);
    // Plates on the sold cars go first, in garage order, then the loose one.
    EXPECT_EQ(released, "А777АА;А001АА;В123ОР;");
    EXPECT_TRUE(S->plates.empty());
    Hooks::ReleasePlates = [](auto&) {};

    EXPECT_EQ(BankruptCheck(), "Вы уже признаны банкротом");
    // A day after the verdict the bankruptcy itself is over, but 144 hours remain, so a second one
    // is possible seven days after the first.
    now += 86400;
    EXPECT_EQ(BankruptCheck(), "Повторно — не раньше чем через 144:00:00");
}

// What would come back after the court: he waits for its end.
TEST_F(BankruptcyTest, TheCourtWaitsForWhatIsStillOpen) {
    Owe(400'000);
    S->bets.push_back(std::make_shared<Bet>());
    S->govJobs.push_back(std::make_shared<GovJob>());
    EXPECT_EQ(BankruptCheck(), "Сначала дождитесь исхода ставок на спорт");
    // One assignment ends the bet and turns the contract into a running one, so the next refusal
    // is about the contract.
    S->bets[0]->settled = S->govJobs[0]->taken = true;
    EXPECT_EQ(BankruptCheck(), "Сначала дождитесь сдачи госконтрактов");
    S->govJobs.clear();
    EXPECT_EQ(BankruptCheck(), "");
}

TEST_F(BankruptcyTest, FrozenMoneyAndCarsOnTheirWayGoToTheCreditors) {
    Owe(400'000);
    S->frozenCash = S->frozenDirty = 100'000;
    S->frozenUntil = now + 100;
    // The frozen dirty money is part of the frozen cash; added up, the two would wrongly give
    // 200'000.
    EXPECT_EQ(PlanBankruptcy().liquid, 100'000);
    for (const int32_t stage : {Import::OnTheWay, Import::AtCustoms, Import::Cleared})
        S->imports.push_back(
            std::make_shared<ImportOrder>(ImportOrder{.stage = stage, .lot = 90'000, .ship = 10'000}));
    for (const bool won : {true, false})
        S->boxes.push_back(std::make_shared<CargoBox>(CargoBox{.current = 50'000, .won = won}));
    BankruptPlan plan;
    EXPECT_EQ(DeclareBankruptcy(plan), "");
    // The two cars still on their way cost 100'000 each with shipping and bring 60 percent; the
    // box that was won brings 60 percent of 50'000.
    EXPECT_EQ(plan.Sold(), 60'000 + 60'000 + 30'000);
    // 100'000 of frozen cash and 150'000 from the sales pay 250'000 of the 400'000.
    EXPECT_EQ(plan.WrittenOff(), 150'000);
    EXPECT_EQ(Money(), 0);
    EXPECT_EQ(S->imports.size(), 1u) << "the car is in the garage: only its story is here";
    EXPECT_EQ(S->boxes.size(), 1u) << "somebody else's auction";
}

// Only the plate changes between the two plans, so the value of the plate must count when the
// court decides whether a car is modest.
TEST_F(BankruptcyTest, ADearPlateMakesAModestCarDear) {
    auto car = AddCar();
    car->registered = true;
    car->plateNum = "Х391КТ";
    car->plateReg = "50";
    EXPECT_EQ(PlanBankruptcy().keepCar, car);
    car->plateNum = "А777АА";
    car->plateReg = "777";
    EXPECT_EQ(PlanBankruptcy().keepCar, nullptr);
}

TEST_F(BankruptcyTest, NobodyHidesAPaymentBehindAName) {
    // Each title carries a name that ends like a payout of one's own loan, or reads like another
    // kind of payment. The beginning of the title has to decide, not its end.
    for (auto* title : {"Аренда помещения: Склад: выдача", "Покупка недвижимости: Склад: выдача",
                        "Перевод игроку Анна: выдача", "Дивиденды ROGA: 7 ₽ на акцию"})
        EXPECT_TRUE(P2POut(title)) << title;
    EXPECT_TRUE(TitleIs(Title::OwnMoney, "Кредит под залог: Lada Vesta: выдача"));
}

TEST_F(BankruptcyTest, NoCarIsKeptWhenAllAreDear) {
    AddCarWorth(1'600'000);
    EXPECT_EQ(PlanBankruptcy().keepCar, nullptr);
    EXPECT_EQ(PlanBankruptcy().sellCars.size(), 1u);
    const int64_t sold = PlanBankruptcy().Sold();
    EXPECT_GT(sold, 0);
    AddCarWorth(1'600'000)->stolen = true;
    EXPECT_EQ(PlanBankruptcy().Sold(), sold) << "no court sells a wanted car";
}

}  // namespace
