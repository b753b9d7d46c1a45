// What the VIP page promises.
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "UI/Shows/VipUi.h"
#include "phone_in_hand.h"

using VipPage = PhoneInHand;

// Checks that VipUi::WouldSave tells apart what is still owed in fines and car tax, as debt, and
// what past transactions have already cost, as spent.
TEST_F(VipPage, CountsOnlyWhatAVipIsSpared) {
    Game::S->fines = {std::make_shared<Fine>(Fine{.amount = 3000, .issued = Game::Now()})};  // half is due
    Game::S->cars = {Game::NewCar(0, 2020, 0, 20'000, 95)};
    Game::S->cars[0]->taxDebt = 700;
    Game::S->txns.clear();
    for (auto& [title, amount] : std::initializer_list<std::pair<const char*, int64_t>>{
             {"Штраф ГИБДД: скорость", -10},
             {"Транспортный налог за 30 дней (1 машина)", -20},
             {"ОСАГО: Lada Niva", -40},
             {"КАСКО: угон", 5000},  // an income
             {"Штрафстоянка: Lada Niva", -5000},
             {"Погашение задолженности бизнеса (взносы, штрафы ФНС)", -90'000}})
        Game::S->txns.push_back(std::make_shared<Txn>(Txn{title, amount, Game::Now(), false}));
    // The fine of 3000 counts with the half that is due now, 1500, and the car adds its 700 of
    // unpaid tax.
    EXPECT_EQ(VipUi::WouldSave().debt, 1500 + 700);
    // The fine, the transport tax and the first insurance count, with their signs turned. The last
    // two titles also contain the word for a fine, so a loose search for it would wrongly add 5000
    // and 90'000.
    EXPECT_EQ(VipUi::WouldSave().spent, 10 + 20 + 40);
}
