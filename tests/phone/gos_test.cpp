// The state services: cars get their plates, and plates are drawn.
#include "Apps/Gos/GosApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/CustomPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/SpecialPlates.h"
#include "Game/Player/FirstSteps.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Trade/Deals.h"
#include "UI/Cars/MetalPlate.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

// Works the state-services app by taps on visible text and checks what became of the cars, the
// plates and the account. SetUp leaves the phone unlocked with the app open; a test then adds
// cars, opens a page through Push and lets driver.Wait run the animations and timed steps. Results
// are read from Game::S, the state that pages and game rules share, and Paid turns the fall of the
// account into a number of fees. A few tests pass the pages by and call the plate and deal
// functions directly.
class StateServices : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        // Paid and the test of the closed procedure count from this same sum, so it can't be
        // changed here alone.
        Game::S->account = 1'000'000;
        Unlock();
        Phone::I->OpenApp(AppId::Gos);
        driver.Wait(0.8);
    }
    // How often that fee was paid. The bank gives one percent of it back.
    double Paid(int64_t fee) {
        // A fee of 1000 lowers the account by 990 once the bank has given back its percent, and
        // 990 / (0.99 · 1000) is 1; a second payment would make it 2. It holds only while no other
        // money has moved since SetUp.
        return static_cast<double>(1'000'000 - Game::S->account) / (0.99 * static_cast<double>(fee));
    }
    // The wait lets the new page settle before a test looks for its texts or taps them.
    void Push(const std::string& title, Ui::Build page) {
        Phone::I->View()->Push(title, std::move(page));
        driver.Wait(0.6);
    }
};

TEST_F(StateServices, ACarIsRegisteredSwappedAndTakenOff) {
    // The insurance runs out far in the future, so the page finds it valid.
    auto car = AddCar({.year = 2015, .osagoUntil = 4e9});
    Push("Регистрация ТС", GosApp::RegPage);
    EXPECT_TRUE(driver.Sees("ОСАГО действует"));
    driver.Tap("Новые номера");
    // The procedure takes time: after 1.5 s the car must still be unregistered, after 3.5 s in all
    // it must be done.
    driver.Wait(1.5);
    EXPECT_FALSE(car->registered) << "the steps are not over";
    driver.Wait(2);
    EXPECT_TRUE(driver.Sees("Машина поставлена на учёт"));
    ASSERT_TRUE(car->registered);
    EXPECT_NEAR(Paid(Game::FeeRegister), 1, 0.02);
    driver.Wait(5);
    EXPECT_NEAR(Paid(Game::FeeRegister), 1, 0.02) << "a finished sheet does nothing more";
    Phone::I->Back();
    driver.Wait(0.6);

    car->plateFresh = 0;
    Game::AddPlate({"М777ММ", "77"});
    const auto old = car->plateNum;
    // The plate was added past the interface, so the page is refreshed before its button is
    // tapped.
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    driver.Tap("Заменить номер · 850 ₽");
    driver.Wait(0.6);
    driver.Tap("Выбрать");
    driver.Wait(3.5);
    EXPECT_EQ(car->plateNum, "М777ММ");
    // A swap is an exchange: the chosen plate leaves the reserve and the car's old one takes its
    // place, so the size stays 1.
    ASSERT_EQ(Game::S->plates.size(), 1u);
    EXPECT_EQ(Game::S->plates[0]->num, old);
    Phone::I->Back();
    driver.Wait(0.6);
    driver.Tap("Снять с учёта");
    driver.Wait(0.6);
    // The count is that of the reserve before the car gives up its number; the swapped plate is
    // the 1, and afterwards there are 2.
    EXPECT_TRUE(driver.Sees("Номер уйдёт в ваш резерв (1/100)"));
    driver.Tap("Снять");
    driver.Wait(0.6);
    EXPECT_FALSE(car->registered);
    EXPECT_EQ(Game::S->plates.size(), 2u);
    EXPECT_TRUE(Ideas::Done("register")) << "a newcomer has done it, whatever became of the car";
}

TEST_F(StateServices, AProcedureClosedBeforeItsEndDoesNothing) {
    auto car = AddCar({.year = 2015, .osagoUntil = 4e9});
    Push("Регистрация ТС", GosApp::RegPage);
    driver.Tap("Новые номера");
    driver.Wait(1);
    Phone::I->Back();
    // Together with the second above this is 6 s, well beyond the 3.5 s a registration needs, so a
    // step still running behind the closed sheet would show in the car or in the account.
    driver.Wait(5);
    EXPECT_FALSE(car->registered);
    EXPECT_EQ(Game::S->account, 1'000'000);
}

TEST_F(StateServices, TheDrumsStopAtTheDrawnPlate) {
    AddCar({.year = 2015});
    Push("Номерные знаки", GosApp::RollPage);
    EXPECT_TRUE(driver.Sees("Испытайте удачу"));
    // The label is given without its price, so the test doesn't depend on the fee.
    driver.Tap("Получить номер · ");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Барабан крутится…"));
    driver.Tap("Получить номер · ");  // not while they turn
    driver.Wait(7);
    ASSERT_EQ(Game::S->plates.size(), 1u);
    // One fee and one plate after two taps: the tap made while the drums turned was neither
    // charged nor queued.
    EXPECT_NEAR(Paid(Game::FeeRoll), 1, 0.02);
    EXPECT_TRUE(driver.Sees("· резерв 1/100"));

    // Begins at 1 because the drawn plate already holds a place: 99 more, from 101 to 199, fill
    // the reserve of 100.
    for (int i = 1; i < Game::PlateReserveMax; i++)
        Game::AddPlate({"А" + std::to_string(100 + i) + "ВС", "77"});
    driver.Tap("Получить номер · ");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("В резерве максимум 100 номеров"));
    // Still one fee, so a roll refused for want of room costs nothing.
    EXPECT_NEAR(Paid(Game::FeeRoll), 1, 0.02);
}

TEST_F(StateServices, ADrawnPlateBringsWhatIsToldOfIt) {
    AddCar({.year = 2015});
    Push("Номерные знаки", GosApp::RollPage);
    driver.Tap("Получить номер · ");
    driver.Wait(7);
    ASSERT_EQ(Game::S->plates.size(), 1u);
    // Taken after the draw, so that the fee stays out of the difference and only the sale is
    // measured.
    const int64_t before = Game::S->account;
    Game::SellPlateInstant(*Game::S->plates[0]);
    // The sum is spelled as the page spells it, but with Fmt::NB turned into plain spaces for the
    // search.
    const auto paid = Engine::Strings::Replace(Fmt::Rub(Game::S->account - before), Fmt::NB, " ");
    EXPECT_TRUE(driver.Sees("На чёрном рынке дадут от " + paid)) << paid;
}

TEST_F(StateServices, ARollEndsOnceWithEveryCharacterInPlace) {
    Ref<PlateView> plate;
    int ended = 0;
    Push("Проба", [&](Ui& ui) { plate = GosApp::BigPlate(ui, 80, "А000АА", "77", 300); });
    // Joins the characters on the plate in the order of its objects, leaving out the fixed RUS, so
    // that a character in the wrong place changes the string.
    auto shown = [&] {
        std::string all;
        for (auto& text : plate->object().GetInside<Engine::Text>())
            if (text->object().Name() == "Text" && text->GetText() != "RUS") all += text->GetText();
        return all;
    };
    struct Case {
        const char *num, *reg;
        int tier;
        double seconds;
        const char* shown;
    };
    // The short number shows the padding: К1 is filled with four spaces up to six places, and the
    // region follows. The case of tier 9 is given 6 s to come to rest, the others 3 s.
    for (auto& c : {Case{"В123СЕ", "799", 0, 3, "В123СЕ799"}, Case{"М777ММ", "77", 9, 6, "М777ММ77"},
                    Case{"К1", "05", -1, 3, "К1    05"}}) {
        // Adds 100 instead of 1, so a single call from a replaced roll would make the final count
        // 103 and not 3.
        plate->Roll("Х999ХХ", "99", 4, [&] { ended += 100; });  // replaced: it never ends
        driver.Wait(0.4);
        plate->Roll(c.num, c.reg, c.tier, [&] { ended++; });
        EXPECT_TRUE(plate->Rolling());
        driver.Wait(c.seconds);
        EXPECT_FALSE(plate->Rolling());
        EXPECT_EQ(shown(), c.shown);
    }
    EXPECT_EQ(ended, 3);
}

TEST(CustomPlates, AreReadAsTheyAreMeant) {
    // Spaces go, at the ends and in the middle, and small letters become capitals.
    EXPECT_EQ(Plates::NormNum(" a777 aa "), "А777АА");
    struct Case {
        const char *num, *reg, *why;
    };
    // An empty reason means that the plate is accepted. Regions of two and three digits pass; one
    // digit, four digits, a letter or 00 do not.
    for (auto& c : {Case{"А777АА", "77", ""}, Case{"А777АА", "777", ""}, Case{"А000АА", "77", "Цифры 000"},
                    Case{"Б777АА", "77", "Номер: буква"}, Case{"А77АА", "77", "Номер: буква"},
                    Case{"А777АА", "7", "Код региона"}, Case{"А777АА", "00", "Код региона"},
                    Case{"А777АА", "7777", "Код региона"}, Case{"А777АА", "7а", "Код региона"}}) {
        const auto why = Plates::CustomError(c.num, c.reg);
        // Every string starts with an empty one, so accepted plates need the separate check that
        // no reason came back.
        EXPECT_TRUE(std::string_view(c.why).empty() ? why.empty() : why.starts_with(c.why)) << c.num << c.reg;
    }
}

TEST_F(StateServices, SpecialColoursGoWithTheirReason) {
    auto car = AddCar({.year = 2015, .osagoUntil = 4e9}), other = AddCar({.year = 2015, .osagoUntil = 4e9});
    Game::RegisterCar(*car);
    Game::RegisterCar(*other);
    Game::SetPlateKind(*car, Game::PolicePlate);
    Game::SetPlateKind(*other, Game::TaxiPlate);
    Push("Особые номера", GosApp::SpecialPage);
    EXPECT_TRUE(driver.Sees("Сдать служебный номер"));
    Game::SetPlateKind(*other, Game::TaxiPlate);  // the game looks at them by itself now and then
    // Leaves only the notes of the next call to be counted, one for each of the two cars.
    Game::S->notes.clear();
    Game::FixSpecial(Game::ArmyPlate);
    EXPECT_EQ(car->plateKind, 0);
    EXPECT_EQ(other->plateKind, 0) << "there is no taxi park";
    EXPECT_EQ(Game::S->notes.size(), 2u);
    // Both cars are plain by now, so a second pass finds nothing to take and adds no note.
    Game::FixSpecial(Game::ArmyPlate);
    EXPECT_EQ(Game::S->notes.size(), 2u) << "told once";
}

TEST_F(StateServices, AColourComesBackWithItsCarWhileNoOtherHasItsPlace) {
    const struct {
        int32_t kind, most;
    } colours[] = {{Game::PolicePlate, 1}, {Game::TaxiPlate, Game::YellowMax}};
    for (auto& colour : colours) {
        SCOPED_TRACE(colour.kind);
        // The cars of the former colour must not take up places in this round.
        Game::S->cars.clear();
        auto add = [&] {
            auto car = AddCar({.year = 2015, .osagoUntil = 4e9});
            EXPECT_EQ(Game::RegisterCar(*car), "");
            Game::SetPlateKind(*car, colour.kind);
            return car->id;
        };
        // A car goes on its deal before the next is added, which frees its place; so two cars can
        // get the police colour in turn though the limit is 1.
        for (int64_t deal : {1, 2}) NetGame::HoldCar(add(), deal, "Lada", 90'000);
        // Fills all places but one: none for police, YellowMax - 1 for taxis. The first car to
        // come back takes the last place with its colour, and the second returns plain.
        for (int32_t i = 1; i < colour.most; i++) add();
        for (int64_t deal : {1, 2}) {
            NetGame::ReturnHeld(deal);
            EXPECT_EQ(Game::PlateKindOf(*Game::S->cars.back()), deal == 1 ? colour.kind : Game::PlainPlate);
        }
    }
}

TEST_F(StateServices, ADoubleTapGivesOnePlateBack) {
    constexpr int32_t taxiPark = 2;
    const auto& types = Data::Props();
    // A property's type is its index in the table, so the taxi park is looked up by its effect and
    // turned into an index.
    const auto park = std::ranges::find(types, taxiPark, &PropType::effect);
    Game::S->props.push_back(
        std::make_shared<Prop>(Prop{.type = static_cast<int32_t>(park - types.begin())}));
    for (int i = 0; i < 3; i++) {
        auto car = AddCar({.year = 2015, .osagoUntil = 4e9});
        Game::RegisterCar(*car);
        Game::SetPlateKind(*car, Game::TaxiPlate);
    }
    Push("Особые номера", GosApp::SpecialPage);
    // With three taxis listed, a second tap could land on the next car's button once the list has
    // moved up; only one plate may go, so 2 remain.
    TapTwice("Сдать");
    EXPECT_EQ(Game::YellowPlates(), 2);
}
