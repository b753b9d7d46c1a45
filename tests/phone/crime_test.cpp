// A thief's way: from the tool to a car with clean papers.
#include "Apps/Black/BlackApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Player/Life.h"
#include "Game/Street/Crimes.h"
#include "Game/Time/GameClock.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

namespace {

// Follows a thief through the pages for deeds, gear, laundering and forged papers. SetUp gives him
// cash, an account and level 5, and opens the deeds page. Tests then either tap their way through
// or change Game::S and open one page directly. What a page says before a deed is compared with
// what the state holds afterwards, so the warnings and the results have to agree.
class Thief : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
        Game::S->level = 5;
        Game::S->cash = 60'000;
        Game::S->account = 9'000'000;
        Phone::I->OpenApp(AppId::Crime);
        driver.Wait(1);
    }
    // The deed is over, and begins anew until nobody has noticed him.
    static void BeLucky() {
        // A deed runs while crime is not negative. Clearing the chase and the heat and moving its
        // end to now lets one tick decide it, and the loop goes on until a tick leaves no deed
        // running.
        while (Game::S->crime >= 0) {
            Game::S->chaseAt = 0;
            Game::S->heat = 0;
            Game::S->crimeUntil = Game::Now();
            Game::TickCrime(Game::Now());
        }
        Game::S->notes.clear();
    }
    void Tap(const std::string& text) {
        driver.Tap(text);
        driver.Wait(0.6);
    }
};

TEST_F(Thief, ReadsBeforeAForgeryWhatElseThePoliceTake) {
    // One car lacks its title and another is stolen, and he owns a tool. The warning must
    // therefore name cars and gear, but neither black cash nor a company, as he has none.
    AddCar({.pts = Car::NoTitle});
    AddCar()->stolen = true;
    Game::S->crimeTools = {0};
    OpenPage(BlackApp::Docs, AppId::Black);
    EXPECT_TRUE(driver.Sees("Деньги грязные, розыск вырастет")) << "of a car that is taken apart";
    Tap("Сделать ПТС · ");
    EXPECT_TRUE(driver.Sees("потеряете: машины в угоне и с поддельными документами, снаряжение."));
}

TEST_F(Thief, ReadsWhatTheStateTakesForATitleThatWasLost) {
    auto car = AddCar({.pts = Car::NoTitle});
    for (const bool stolen : {false, true}) {
        car->stolen = stolen;  // nobody gets a duplicate for that
        OpenPage(BlackApp::Docs, AppId::Black);
        EXPECT_TRUE(driver.Sees("Сделать ПТС · "));
        // The duplicate and its price must both be there for a car that is not stolen. Once it is,
        // they may not appear together, while forging stays on offer in both rounds.
        EXPECT_EQ(driver.Sees("Дубликат в «Моих документах»") && driver.Sees("6 000 ₽"), !stolen);
    }
}

TEST_F(Thief, ReadsBeforeHeBuysAStolenCarWhatElseThePoliceTake) {
    Game::S->cash = 1'000'000'000;
    // One rouble of black cash is enough to be named among the losses.
    Game::S->dirtyCash = 1;
    Game::S->bizForm = Game::SoleTrader;
    Game::S->bizName = "ИП Орлов М.И.";
    OpenPage(BlackApp::Cars, AppId::Black);
    Tap("Купить за наличные");
    EXPECT_TRUE(driver.Sees("потеряете: чёрные наличные, ИП Орлов М.И."));
    // The company's name already ends with a full stop, and the sentence must not add another.
    EXPECT_FALSE(driver.Sees("М.И.."));
}

TEST_F(Thief, StealsACarAndMakesItHisOwn) {
    EXPECT_TRUE(driver.Sees("Нужно: Набор отмычек"));
    EXPECT_TRUE(driver.Sees("Риск 84%")) << "of the dearest car, with the attention that this deed draws";
    Tap("Снаряга");
    Tap("14 тыс ₽");
    EXPECT_TRUE(driver.Sees("Куплено: Набор отмычек"));
    // 60 000 less the 14 000 for the lockpicks.
    EXPECT_EQ(Game::S->cash, 46'000);
    Tap("Дела");
    Tap("На дело");
    ASSERT_EQ(Game::S->crime, 4);
    EXPECT_TRUE(driver.Sees("На деле: Угнать машину со двора"));
    BeLucky();
    ASSERT_EQ(Game::S->cars.size(), 1u);
    EXPECT_TRUE(driver.WaitFor([&] { return driver.Sees("Следующее дело через"); }, 4));

    Tap("Отмыв");
    EXPECT_TRUE(driver.Sees("В угоне · стоит"));
    EXPECT_TRUE(driver.Sees("не меньше 50 000 ₽"));
    // An old car in poor condition is worth little, so the lowest fee applies. That is the 50 000
    // the page has just announced.
    EXPECT_EQ(Game::LegalFee(Car{.year = 2000, .cond = 1, .pts = Car::Forged}), 50'000);
    Tap("Легализовать · ");
    EXPECT_TRUE(driver.Sees("Легализовать?"));
    // Keeps the texts of the question, which is gone by the time the car's new value can be worked
    // out.
    const auto question = ScreenReader::Look();
    Tap("Легализовать");
    EXPECT_TRUE(driver.Sees("Машина легализована"));
    EXPECT_FALSE(Game::S->cars[0]->stolen);
    // The value is written with no-break spaces and the screen texts are read with plain ones, so
    // they are made alike before the search.
    const auto worth = Engine::Strings::Replace(Fmt::Rub(Game::Value(*Game::S->cars[0])), Fmt::NB, " ");
    EXPECT_TRUE(std::ranges::any_of(question, [&](auto& item) {
        return Engine::Strings::Contains(item.text, "будет стоить " + worth);
    })) << worth;
    EXPECT_TRUE(driver.Sees("Таких машин нет."));
    Tap("Журнал");
    EXPECT_TRUE(driver.Sees("1 зап."));
    EXPECT_TRUE(driver.Sees("Угнать машину со двора"));
}

TEST_F(Thief, WhoseVipStatusEndsPaysNoHigherCommissionThanHeHasRead) {
    Game::S->cash = Game::S->dirtyCash = 1'000'000;
    Replace(Hooks::IsVip, [] { return true; });
    Tap("Отмыв");
    Hooks::IsVip = [] { return false; };  // he is quicker than the page
    // A VIP gives up 25 %, others 30 %. The button promised 750 000, so the tap must change
    // nothing, and the next one is made on a button that says 700 000.
    Tap("Отмыть всё · 1 млн ₽ → 750 тыс ₽");
    EXPECT_TRUE(driver.Sees("Сумма изменилась"));
    EXPECT_EQ(Game::S->cash, 1'000'000);
    Tap("Отмыть всё · 1 млн ₽ → 700 тыс ₽");
    EXPECT_EQ(Game::S->cash, 700'000);
}

TEST_F(Thief, ReadsWhatADeedBringsAndCostsHim) {
    const auto sees = [&](const char* text) {
        // The state is changed behind the page, which has to be drawn anew before its text means
        // anything.
        Phone::I->RefreshNow();
        driver.Wait(0.3);
        return driver.Sees(text);
    };
    EXPECT_TRUE(sees("растеряете 15% наличной добычи"));
    EXPECT_TRUE(sees("−120 к кредитному рейтингу"));
    EXPECT_TRUE(sees("Машина"));
    while (Game::FreeSlots() > 0) AddCar({});
    // With no slot left in the garage a stolen car cannot be kept, so the deed promises its parts
    // instead.
    EXPECT_FALSE(sees("Машина"));
    EXPECT_TRUE(sees("Гараж полон — на разборку"));
    Replace(Hooks::IsVip, [] { return true; });
    EXPECT_TRUE(sees("У VIP ничего не изымают"));
    EXPECT_FALSE(sees("кредитному рейтингу"));
}

}  // namespace
