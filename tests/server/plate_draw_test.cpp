// Plates drawn by chance, with the server that grants their numbers.
#include "Apps/Plates/PlatesApp.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Trade/PlateReg.h"
#include "fault_proxy.h"
#include "phone_here.h"

using PlateDraw = PhoneHere;

// Draws plates through the screen of the app and checks the player's record after it: the count of
// draws, the reserve and the money. Sees waits for what may come late, such as an answer of the
// server, while driver.Sees looks at the screen as it is now. The last test puts a proxy between
// phone and server to lose answers.
TEST_F(PlateDraw, TheDrumTurnsForOneDrawAtATime) {
    auto open = [&] {
        Phone::I->OpenApp(AppId::Plates);
        driver.Wait(1);
    };
    open();
    driver.TapName("Spin");
    EXPECT_TRUE(Sees("Барабан крутится…"));
    EXPECT_FALSE(driver.Sees("Крутить · "));
    // This tap falls into a turn that still runs; one draw and one plate below show that it
    // counted for nothing.
    driver.TapName("Spin");
    EXPECT_TRUE(Sees("Барыге · "));
    EXPECT_TRUE(driver.Sees("· в резерве"));
    EXPECT_EQ(Game::S->plateSpins, 1);
    ASSERT_EQ(Game::S->plates.size(), 1u);
    driver.Tap("Барыге · ");
    EXPECT_TRUE(Sees("Испытайте удачу"));
    EXPECT_TRUE(Game::S->plates.empty());

    driver.TapName("Spin");
    EXPECT_TRUE(Sees("Барабан крутится…"));
    Phone::I->GoHome();
    driver.Wait(0.5);
    open();
    EXPECT_TRUE(driver.Sees("Крутить · ")) << "nobody saw the end of it";
    EXPECT_EQ(Game::S->plates.size(), 1u);

    Game::S->plates.clear();
    Game::MarkChanged();
    EXPECT_TRUE(Soon([&] { return !driver.Sees("· в резерве"); }));
}

TEST_F(PlateDraw, NothingIsPaidWithoutRoomOrMoney) {
    Game::S->account = 9'999;
    Game::S->cash = 0;
    Phone::I->OpenApp(AppId::Plates);
    driver.Wait(1);
    driver.TapName("Spin");
    EXPECT_TRUE(Sees("Недостаточно средств"));

    // Now there is money enough, so only the full reserve can stop the draw.
    Game::S->account = 1'000'000;
    for (int i = 0; i < Game::PlateReserveMax; i++)
        Game::AddPlate({"А" + std::to_string(100 + i) + "ВС", "77"});
    Game::MarkChanged();
    EXPECT_TRUE(Sees("В резерве 100 номеров — продайте лишние"));
    driver.Tap("Резерв полон");
    EXPECT_TRUE(Sees("Резерв полон (100) — продайте или повесьте номер"));
    EXPECT_EQ(Game::S->plateSpins, 0);
    EXPECT_EQ(Game::S->account, 1'000'000);
}

class PlateDrawOnABadLine : public PhoneHere {
  protected:
    // SetUp asks for the address when the whole object is built, so this override is used and the
    // proxy already listens.
    std::string Url() override { return "http://127.0.0.1:" + line.Port(); }
    FaultProxy line{server.Port()};
};

TEST_F(PlateDrawOnABadLine, BringsThePlateThatTheServerKeepsForHim) {
    line.LoseAnswersTo("/api/plates/issue");
    Phone::I->OpenApp(AppId::Plates);
    driver.Wait(1);
    driver.TapName("Spin");
    ASSERT_TRUE(Soon([] { return Game::S->plates.size() == 1; }));
    const auto& plate = *Game::S->plates[0];
    // It must be the very plate registered at the server, not one that the phone made up when no
    // answer came.
    EXPECT_TRUE(
        server.Data().Find("SELECT 1 FROM plates WHERE key = ?", PlateReg::Key(plate.num, plate.reg)));
}
