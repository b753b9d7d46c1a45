// Where cars and plates are bought from the game: the showroom, the black market, and markets abroad.
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Import.h"
#include "Game/Trade/Showroom.h"
#include "phone_in_hand.h"

namespace {

// Buys and sells cars, plates and containers as an impatient player would, often tapping twice
// where one tap is meant. SetUp gives money enough for the offers and takes away the bank cards,
// so that a shortage or a credit card is there only when a test adds it. Most tests open a tab,
// act on a button by its text, and count what Game::S holds afterwards. Many prices come from the
// same game functions the pages show, with their no-break spaces made plain by Plain.
class Dealers : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
        Game::S->account = 900'000'000;
        Game::S->cash = 50'000'000;
        Game::S->garage = 5;
        Game::S->cards.clear();
    }
    void TearDown() override {
        // A test here sets this hook directly, so it is put back by hand. Otherwise the tests that
        // follow would run as VIP.
        Hooks::IsVip = [] { return false; };
        PhoneInHand::TearDown();
    }
    void Open(AppId app, int tab = 0) {
        Phone::I->OpenApp(app);
        driver.Wait(0.8);
        Phone::I->OpenTab(tab);
        driver.Wait(0.8);
    }
    static std::string Plain(const std::string& text) { return Engine::Strings::Replace(text, Fmt::NB, " "); }
    void Tap(const std::string& text) {
        driver.Tap(Plain(text));
        driver.Wait(0.6);
    }
    void TapTwice(const std::string& text) {
        // The first press finds its button by text, and its place is read while the pointer is
        // still down. The second tap goes to that same place without searching again, so it hits
        // whatever has moved there meanwhile, just as a finger would.
        driver.Do("down \"" + Plain(text) + "\"");
        driver.Wait(0.05);
        Engine::Vec2 place;
        Engine::Input::PointerPressed(&place);
        driver.Do("up");
        // Up, down, up: the first state parts the two taps, and the other two are the second tap.
        for (bool down : {false, true, false}) {
            Engine::Input::FeedPointer(0, place, down);
            driver.Wait(0.05);
        }
        driver.Wait(0.8);
    }
};

TEST_F(Dealers, AModelIsFoundByMakeClassAndNameAndBoughtAsVip) {
    Open(AppId::Showroom);
    const auto all = "В наличии · " + std::to_string(Game::ShowroomModels().size());
    EXPECT_TRUE(driver.Sees(all));
    EXPECT_LT(Named("Rows")->ChildCount(), 12u) << "rows far from the screen are not made";
    // A lone bracket and a long row of emoji are searches that match no model. The page must say
    // so, and clearing the field must bring back the full count.
    for (auto* odd : {"[", "🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗🚗"}) {
        Tap("Марка или модель");
        driver.Type(odd);
        driver.Key(Engine::Key::Enter);
        driver.Wait(0.6);
        EXPECT_TRUE(driver.Sees("Ничего не нашлось"));
        driver.TapName("ClearHit");
        driver.Wait(0.6);
        EXPECT_TRUE(driver.Sees(all));
    }
    Tap("BMW");
    Tap("Премиум");
    EXPECT_FALSE(driver.Sees("Motax Grizlik 200"));
    // Both filters are lifted again, as the make and the class would each keep this motorcycle out
    // of the list.
    Tap("Все марки");
    Tap("Все");
    Tap("Motax Grizlik 200");
    EXPECT_TRUE(driver.Sees("НДС 22%"));
    Hooks::IsVip = [] { return true; };
    // The hook changes without the page knowing, so the note about VIP appears only after a
    // refresh.
    Phone::I->RefreshNow();
    driver.Wait(0.2);
    EXPECT_TRUE(driver.Sees("НДС 22% · VIP не платит"));
    TapTwice("Купить за ");
    Tap("Купить");
    EXPECT_TRUE(driver.Sees("Ключи ваши!"));
    // The double tap opens one question, and one confirmation buys exactly one car.
    EXPECT_EQ(Game::S->cars.size(), 1u);
    Open(AppId::Garage);
    EXPECT_TRUE(driver.Sees("Motax Grizlik 200"));
}

TEST_F(Dealers, TheSecondTapOfADoubleOneSellsNoOtherPlate) {
    for (auto* num : {"А777АА", "О001ОО", "К512ЕН", "Т481ОМ"})
        Game::S->plates.push_back(std::make_shared<Plate>(Plate{Game::NextId(), num, "77"}));
    Open(AppId::Black, 2);
    TapTwice("Барыге · " + Fmt::Short(Game::PlateInstant(*Game::S->plates[0])));  // the next takes its place
    EXPECT_EQ(Game::S->plates.size(), 3u);
    Tap("Барыге · ");
    EXPECT_EQ(Game::S->plates.size(), 2u);
    TapTwice("Все барыге разом");
    Tap("Сдать все");
    EXPECT_TRUE(driver.Sees("Номеров в резерве нет"));
}

TEST_F(Dealers, UnderArrestAPlateIsOfferedForWhatTheBailiffsLeave) {
    for (auto* num : {"О001ОО", "К512ЕН"})
        Game::S->plates.push_back(std::make_shared<Plate>(Plate{Game::NextId(), num, "77"}));
    Game::S->arrested = true;
    // The debt is far above what the plates bring, so half of each payment is withheld rather than
    // the debt settled. Rounding favours the player: of 5 roubles 5 / 2 = 2 are taken and 3
    // remain.
    Game::S->loans.push_back(std::make_shared<Loan>(Loan{.overdue = 90'000'000}));
    const int64_t dear = Game::PlateInstant(*Game::S->plates[0]),
                  both = dear + Game::PlateInstant(*Game::S->plates[1]);
    Open(AppId::Black, 2);
    // The sum for both is halved once, as a whole. Halving each plate and adding the results could
    // differ by a rouble.
    EXPECT_TRUE(driver.Sees(Plain("Все барыге разом · 2 · " + Fmt::Short(both - both / 2))));
    Tap("Все барыге разом");
    EXPECT_TRUE(driver.Sees(Plain("После приставов останется " + Fmt::Rub(both - both / 2))));
    Tap("Отмена");
    const int64_t cash = Game::S->cash;
    Tap("Барыге · " + Fmt::Short(dear - dear / 2));
    EXPECT_EQ(Game::S->cash, cash + dear - dear / 2);
}

TEST_F(Dealers, AContainerTellsHowOftenItHoldsNoCar) {
    const CargoBox box{.id = 5, .origin = 2, .start = 300'000, .current = 300'000, .ends = Game::Now() + 300};
    Game::S->boxes.push_back(std::make_shared<CargoBox>(box));
    Open(AppId::Containers);
    EXPECT_TRUE(driver.Sees("мото 92%"));
}

TEST_F(Dealers, WhoBidsOnAContainerReadsWhatAWinTakesFromHisCreditCard) {
    const CargoBox box{.id = 5,
                       .origin = 2,
                       .start = 300'000,
                       .current = 300'000,
                       .step = 10'000,
                       .ends = Game::Now() + 300};
    Game::S->boxes.push_back(std::make_shared<CargoBox>(box));
    Open(AppId::Containers);
    // His own money still covers the bid, so the card is not mentioned.
    EXPECT_FALSE(driver.Sees("с кредитной карты"));
    Game::S->account = 100'000;
    Game::S->cards.push_back(
        std::make_shared<BankCard>(BankCard{.type = BankCard::Credit, .limit = 1'000'000}));
    Phone::I->RefreshNow();
    driver.Wait(0.6);
    // The next bid is 300 000 plus the step of 10 000. His account holds 100 000 of these 310 000,
    // and the remaining 210 000 would be credit.
    EXPECT_TRUE(driver.Sees(Plain("уйдут 210 000 ₽ с кредитной карты")));
}

TEST_F(Dealers, AStolenCarCostsCashAndIsChoppedAlone) {
    Open(AppId::Black, 1);
    for (size_t bought = 1; bought < 4; bought++) {
        TapTwice("Купить за наличные");
        Tap("Купить");
        // Checked in every round, so a double tap that bought two cars would be caught at once.
        ASSERT_EQ(Game::S->cars.size(), bought);
    }
    Open(AppId::Black, 4);
    TapTwice("Сдать на разборку");
    // One of the three is gone. The second tap lands where the next car may have moved up, and
    // must not chop that one too.
    EXPECT_EQ(Game::S->cars.size(), 2u);
    Game::S->cash = 0;
    Open(AppId::Black, 1);
    EXPECT_TRUE(driver.Sees("Не хватает наличных"));
}

TEST_F(Dealers, ABoughtPlateRollsOnceAndIsInTheReserveBefore) {
    Open(AppId::Black);
    while (Game::S->plates.empty()) {  // some sellers cheat
        // Ends the test when the offers run out, as the loop would otherwise tap for a plate that
        // is not there.
        ASSERT_FALSE(Game::S->black.empty());
        Tap("Забрать");
        driver.Tap("Купить ");
        driver.Wait(0.6);
        driver.Tap("Перевести");
        // A shorter wait than elsewhere, so that the rolling can still be seen.
        driver.Wait(0.2);
    }
    EXPECT_TRUE(driver.Sees("Выбиваем номер…"));
    EXPECT_TRUE(driver.WaitFor([&] { return driver.Sees("уже в резерве"); }, 12));
    Phone::I->RebuildAll();
    // Much shorter than a roll. If rebuilding the page started it over, the final text would not
    // be back yet.
    driver.Wait(0.1);
    EXPECT_TRUE(driver.Sees("уже в резерве"));
    Tap("В резерв");
}

TEST_F(Dealers, ACarFromAbroadIsBoughtAndClearedAlone) {
    Open(AppId::Import);
    Tap("Отчёт VIN");
    EXPECT_TRUE(driver.Sees("Состояние (отчёт)"));
    for (int i = 0; i < 2; i++) {
        Tap("Купить");
        Tap("Купить · ");
    }
    ASSERT_EQ(Game::S->imports.size(), 2u);
    // Both orders are made to arrive now, and the tick below takes notice of it. Without that,
    // customs would have nothing to clear.
    for (auto& order : Game::S->imports) order->arriveAt = Game::Now();
    Import::Tick(Game::Now());
    Phone::I->OpenTab(1);
    driver.Wait(0.6);
    Tap("«Решить» · ");
    EXPECT_TRUE(driver.Sees(Plain("тогда штраф " + Fmt::Rub(Import::BribeFine(*Game::S->imports[0])))));
    Tap("Отмена");
    TapTwice("Растаможить · " + Fmt::Short(Import::CustomsTotal(*Game::S->imports[1])));  // the upper one
    // The double tap clears one car, and the other waits for its own tap.
    EXPECT_EQ(Game::S->cars.size(), 1u);
    Tap("Растаможить · ");
    EXPECT_EQ(Game::S->cars.size(), 2u);
}

}  // namespace
