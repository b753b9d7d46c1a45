// The settings on a phone without a server.
#include "Apps/Settings/SettingsApp.h"
#include "Core/Walls.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Player/Possessions.h"
#include "Game/Tables/Data.h"
#include "Game/Transport/Travel.h"
#include "Net/Trade/Deals.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

// Opens the settings with no server behind them and reads what the rows, pages and sheets say.
// SetUp leaves the app open, Open pushes a further page onto its view, and SeesAll checks the
// texts. Several tests change Game::S directly and then compare the words on the screen with what
// the game's own functions compute.
class SettingsOffline : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
        Phone::I->OpenApp(AppId::Settings);
        driver.Wait(0.8);
    }
    void Open(const std::string& title, Ui::Build page) {
        Phone::I->View()->Push(title, std::move(page));
        driver.Wait(0.6);
    }
    // Stops at the first text that is missing and reports it by name; the comma then makes the
    // return value false.
    bool SeesAll(std::initializer_list<const char*> texts) {
        for (auto* text : texts)
            if (!driver.Sees(text)) return ADD_FAILURE() << text, false;
        return true;
    }
};

TEST_F(SettingsOffline, RowsTellWhatTheirPagesHold) {
    EXPECT_TRUE(
        SeesAll({"Орлов Максим Игоревич", "Нет связи с сервером", "Нет сим-карты", "Vendaro_5G", "Волны"}));
    Game::S->airplane = true;
    Game::S->wallpaper = Art::CustomWall;
    Phone::I->RefreshNow();
    driver.Wait(0.2);
    // Airplane mode only hides the connection: the row says it is off, while the player's own
    // choice stays stored.
    EXPECT_TRUE(Game::S->wifi);
    EXPECT_TRUE(SeesAll({"Выкл.", "Своё фото"}));
}

TEST_F(SettingsOffline, TheGuideTellsWhatAShiftBrings) {
    Open("Как играть", SettingsApp::Guide);
    const auto& first = Data::Jobs().front();
    // The guide quotes the pay of the first job after tax, so a change to that row or to the tax
    // changes the text below.
    EXPECT_EQ(first.pay - Game::JobTax(first.pay), 235);
    EXPECT_TRUE(SeesAll({"Подработка платит от 235 ₽ за 10 секунд"}));
}

TEST_F(SettingsOffline, WhatNeedsTheServerSaysSo) {
    Open("Онлайн", SettingsApp::Online);
    EXPECT_TRUE(SeesAll({"Нет связи", "Переподключиться"}));
    EXPECT_FALSE(driver.Sees("Удалить аккаунт"));

    SettingsApp::NickSheet();
    driver.Wait(0.3);
    EXPECT_TRUE(SeesAll({"Смена ника работает онлайн"}));
    Open("Оформление ника", SettingsApp::NickStyle);
    EXPECT_TRUE(SeesAll({"Нужен интернет"}));

    SettingsApp::DeleteEverything();
    // Two confirmations come one after the other, and each needs a moment to appear before it can
    // be tapped.
    for (auto* button : {"Продолжить", "Удалить навсегда"}) {
        driver.Wait(0.5);
        driver.Tap(button);
    }
    driver.Wait(0.3);
    EXPECT_TRUE(SeesAll({"Удаление требует подключения к серверу"}));
    EXPECT_TRUE(Game::S->registered);
}

TEST_F(SettingsOffline, ASignatureIsMoreThanADot) {
    SettingsApp::SignSheet();
    driver.Wait(0.8);
    // Looked up anew at each call, so it turns null once the sheet has gone.
    auto box = [&] { return Named("Pad"); };
    ASSERT_TRUE(box());
    driver.Swipe({100, 720}, {300, 700}, 0.3);
    driver.Tap("Стереть");
    driver.Wait(0.2);
    driver.Tap("Сохранить");
    driver.Wait(0.2);
    EXPECT_TRUE(SeesAll({"Распишитесь размашистее"}));
    EXPECT_EQ(Game::S->signature, "");
    // The same stroke as before is now accepted, so the refusal came from the erased pad and not
    // from the stroke's size.
    driver.Swipe({100, 720}, {300, 700}, 0.3);
    driver.Tap("Сохранить");
    driver.Wait(0.8);
    EXPECT_FALSE(box());
    EXPECT_NE(Game::S->signature, "");
}

TEST_F(SettingsOffline, WhoMovesIsToldHowManyCarsStay) {
    const int32_t home = Game::S->region;
    AddCar({.region = home});
    AddCar({.state = CarState::Rent, .busyUntil = 4e9, .region = home});
    // Of the two held cars only the one at home counts. With the rented one that makes 2; the free
    // car moves along.
    for (const int32_t region : {home, home + 1})
        NetGame::HoldCar(AddCar({.region = region})->id, region + 1, "Lada", 90'000);
    SettingsApp::HomeCity();
    driver.Wait(1);
    driver.Tap("Абакан");
    driver.Wait(0.6);
    EXPECT_TRUE(SeesAll({"останутся машины, которые сданы, на линии или продаются: 2."}));
}

TEST_F(SettingsOffline, WhoMovesToWhereCarsAreCheaperReadsWhatHisLose) {
    constexpr int32_t abakan = 82;
    const int32_t home = Game::S->region;
    AddCar({.model = 7, .region = home});
    AddCar({.region = home});
    AddCar({.state = CarState::Rent, .busyUntil = 4e9, .region = home});  // stays where it is
    // Clearing cityAt lets one move follow another at once. The ASSERT leaves only this lambda,
    // not the test.
    const auto move = [](int32_t region) {
        Game::S->cityAt = 0;
        ASSERT_EQ(Game::ChangeCity(region), "");
    };
    const int64_t before = Game::CarsValue();
    move(abakan);
    // The loss is measured by really moving, then undone by moving home, so that the sheet's
    // forecast can be compared with it.
    const int64_t lost = before - Game::CarsValue();
    move(home);
    Game::S->cityAt = 0;
    SettingsApp::HomeCity();
    driver.Wait(1);
    driver.Tap("Абакан");
    driver.Wait(0.6);
    EXPECT_GT(lost, 0);
    // The formatted sum has non-breaking spaces, which are turned into plain ones to match the
    // text on the screen.
    EXPECT_TRUE(driver.Sees("подешевеют на " + Engine::Strings::Replace(Fmt::Rub(lost), Fmt::NB, " ") + " "));
}
