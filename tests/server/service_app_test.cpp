// The service on the player's phone, with a real server and the crime group beside it. With SHOTS=DIR in the
// environment it leaves pictures there.
#include "Apps/Gos/GosApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Plates/Plates.h"
#include "Game/Plates/SpecialPlates.h"
#include "Net/Link/PaidOps.h"
#include "Net/Wire/WireService.h"
#include "UI/Phone/AppView.h"
#include "game/add_car.h"
#include "phone_here.h"

namespace {

// Drives the real phone UI against a running server, from taking up a service to arrests,
// promotions and service plates. Serve appoints the player by a server order and opens the Career
// app; the tests then tap and read the screen as a player would. Instead of waiting out shifts and
// arrests, they rewrite times and counters in the server's tables, so what the screen shows next
// has to come from the server. Anna is a second player who plays the robber where an officer needs
// one.
class ServiceApp : public PhoneHere {
  protected:
    void Serve(const std::string& service, int rank) {
        Order({"career", std::to_string(player), service, std::to_string(rank)});
        Phone::I->OpenApp(AppId::Career);
        driver.Wait(1);
    }
    // There is no WHERE, so this changes the career of everybody on the server; use it only while
    // the player is the only one who serves.
    void Change(const std::string& members) { server.Data().Run("UPDATE careers SET " + members); }
};

TEST_F(ServiceApp, ARacketShowsAtOnceAndCanBeStopped) {
    Serve("mvd", 3);
    ASSERT_TRUE(Sees("Сейчас тихо"));
    Order({"career", std::to_string(anna.id), "opg", "1"});
    // The clock starts before Anna's robbery, so the limit below covers the whole way from her
    // request to the button on this screen.
    const double before = Engine::Clock::Now();
    ASSERT_TRUE(anna.Post<NGsRes>("/api/gs/duty", NGsReq{.k = 2}).ok);
    ASSERT_TRUE(Sees("Выехать"));
    EXPECT_LT(Engine::Clock::Now() - before, 8) << "long before it would have looked again";
    driver.Tap("Выехать");
    ASSERT_TRUE(Sees("Задержание идёт…"));
    // A tap during the arrest must not spoil it: the same case still has to be there to finish
    // below.
    driver.Tap("Задержание идёт…");
    Shot("service_arrest");
    server.Data().Run("UPDATE service_cases SET copAt = copAt - 90");
    Phone::I->GoHome();
    driver.Wait(12);
    Phone::I->OpenApp(AppId::Career);
    ASSERT_TRUE(Sees("Завершить задержание"));
    driver.Tap("Завершить задержание");
    ASSERT_TRUE(Sees("ушли в вещдоки"));
    driver.Tap("Отлично");
    // The prize comes through the inbox and not with the answer to the tap, so the line in the
    // account may appear a little later.
    EXPECT_TRUE(Soon([] {
        return std::ranges::any_of(Game::S->txns,
                                   [](auto& line) { return line->title == "Служба: премия за задержание"; });
    }));
}

TEST_F(ServiceApp, AnOfficerReadsHowLongTheRobbersWillBeThere) {
    Serve("mvd", 3);
    Order({"career", std::to_string(anna.id), "opg", "1"});
    ASSERT_TRUE(anna.Post<NGsRes>("/api/gs/duty", NGsReq{.k = 2}).ok);
    ASSERT_TRUE(Sees("Выехать"));
    driver.Tap("Выехать");
    ASSERT_TRUE(Sees("На завершение — минута"));
    // Leaves exactly 20 seconds between the earliest end of the arrest and the end of the robbery:
    // an officer who drove out at 1000 may finish from 1000 + ArrestTime, and the gang is gone at
    // 1020 + ArrestTime.
    server.Data().Run("UPDATE service_cases SET until = copAt + ? + 20", NGsCase::ArrestTime);
    EXPECT_TRUE(Sees("На завершение — 20 сек: потом бригада уйдёт с деньгами."));
    Shot("service_late");
}

TEST_F(ServiceApp, WhoeverGoesReadsWhatHeLoses) {
    Serve("army", 3);
    ASSERT_TRUE(Sees("Наряд по роте"));
    driver.Tap("Наряд по роте");
    ASSERT_TRUE(Sees("Смена идёт…"));
    driver.Tap("Уволиться со службы");
    EXPECT_TRUE(Sees("Начатая смена не засчитается."));
    EXPECT_TRUE(driver.Sees("Срок до повышения начнётся заново."));
    Shot("service_goes");
    // He stays, so the next order moves him straight from a running army shift into the crime
    // group.
    driver.Tap("Остаться");

    Serve("opg", 1);
    ASSERT_TRUE(Sees("Рэкет"));
    driver.Tap("Рэкет");
    ASSERT_TRUE(Sees("дело горячее"));
    driver.Tap("Уволиться со службы");
    EXPECT_TRUE(Sees("Начатые дела сорвутся, куша не будет."));
    driver.Tap("Уволиться");
    // Quitting has to close the robbery on the server too, not just leave the screen. Breaking off
    // the shift, in the next test, ends in the same status.
    EXPECT_TRUE(
        Soon([&] { return bool(server.Data().Find("SELECT 1 FROM service_cases WHERE status = 3")); }));
}

TEST_F(ServiceApp, WhoeverBreaksOffARobberyReadsThatTheLootIsLost) {
    Serve("opg", 1);
    // The lookout shift opens no robbery, so its dialog must not speak of loot. The robbery comes
    // last, and its row is the one that the query after the loop looks for.
    for (const bool robbery : {false, true}) {
        const std::string shift = robbery ? "Рэкет" : "На стрёме";
        ASSERT_TRUE(Sees(shift));
        driver.Tap(shift);
        ASSERT_TRUE(Sees("Смена идёт…"));
        driver.Tap("Прервать смену");
        ASSERT_TRUE(Sees("Смена не будет засчитана"));
        // Compares both ways: the line must be there for a robbery and must be missing otherwise.
        // The check before it has already waited for the dialog, so a missing line means
        // something.
        EXPECT_EQ(driver.Sees("Куша не будет."), robbery);
        Shot("service_breaks_off");
        driver.Tap("Прервать");
        driver.Wait(0.6);
    }
    EXPECT_TRUE(
        Soon([&] { return bool(server.Data().Find("SELECT 1 FROM service_cases WHERE status = 3")); }));
}

TEST_F(ServiceApp, ARiseAsksOnceAndIsCelebrated) {
    Serve("army", 3);
    ASSERT_TRUE(Sees("Рапорт пока нельзя подать"));
    EXPECT_EQ(Phone::I->AppOf(AppId::Career)->Badge(), 0);
    // Counters of 99 fulfil all three tasks, and a gateAt of 1 lies far in the past, so neither
    // work nor time stands in the way of the promotion.
    Change("done0 = 99, done1 = 99, done2 = 99, gateAt = 1");
    ASSERT_TRUE(Sees("Подать рапорт на присвоение звания"));
    EXPECT_EQ(Phone::I->AppOf(AppId::Career)->Badge(), 1);
    driver.Tap("Подать рапорт на присвоение звания");
    ASSERT_TRUE(Sees("Служу Отечеству!"));
    EXPECT_TRUE(driver.Sees("Старший сержант"));
    Shot("service_rise");
    driver.Tap("Служу Отечеству!");
}

// One plate for a player: while nobody knows what became of his last purchase, he cannot buy another.
TEST_F(ServiceApp, AnOpenPurchaseIsWaitedFor) {
    Serve("mvd", 3);
    const auto car = AddCar({.year = 2015});
    car->registered = true;
    car->plateNum = "А777АА";
    car->plateReg = "77";
    Net::checkingPaid = true;  // the server has not answered yet
    // The open purchase is noted in two places, in the game state and in the saved list, under the
    // same op. Its recover key names car 999 and not the car added above.
    Game::S->paidOps = {"open"};
    Engine::Prefs::Set(
        "vendaro_paid_pending",
        R"({"items":[{"op":"open","title":"Возврат","recover":"gsplate:999:1","amount":50000}]})");
    Phone::I->OpenApp(AppId::Gos);
    driver.Wait(1);
    Phone::I->View()->Push("Особые номера", GosApp::SpecialPage);
    const std::string buy = "Оформить на машину";
    ASSERT_TRUE(Sees(buy));
    driver.Tap(buy);
    EXPECT_TRUE(Sees("Прошлая покупка номера ещё проверяется"));
    Shot("service_plate_waits");

    // Now the check may get its answer. Only when paidOps is empty does the same button lead on to
    // the choice of a car.
    Net::checkingPaid = false;
    Net::CheckPaid();
    ASSERT_TRUE(Soon([] { return Game::S->paidOps.empty(); }));
    driver.Tap(buy);
    ASSERT_TRUE(Sees("Выберите машину"));
    // The list shows plates in their pretty form, so the test has to build the text to tap in the
    // same way.
    driver.Tap(Plates::Pretty(car->plateNum, car->plateReg));
    EXPECT_TRUE(Soon([&] { return Game::PlateKindOf(*car) == Game::PolicePlate; }));

    // Who leaves gives it back at once.
    Phone::I->OpenApp(AppId::Career);
    ASSERT_TRUE(Sees("Уволиться со службы"));
    driver.Tap("Уволиться со службы");
    ASSERT_TRUE(Sees("расчёта не будет"));
    EXPECT_TRUE(driver.Sees("станет обычным, новый стоит 50 000 ₽"));
    Shot("service_leave");
    // Even with messages from Gos muted, the player has to read that his paid plate is gone.
    Game::S->muted = {int32_t(AppId::Gos)};
    driver.Tap("Уволиться");
    EXPECT_TRUE(Soon([&] { return Game::PlateKindOf(*car) == Game::PlainPlate; }));
    EXPECT_TRUE(Sees("Служебный номер сдан")) << "it cost him 50,000";
}

// The fee left, the server agreed, and its answer was lost: the car gets its blue plate all the same.
TEST_F(ServiceApp, ALostAnswerCostsNoPlate) {
    Serve("mvd", 3);
    const auto car = AddCar({.year = 2015});
    car->registered = true;
    car->plateNum = "А777АА";
    car->plateReg = "77";
    // The key holds the car's id and the kind of plate, which is all that is needed to deliver the
    // purchase again.
    Net::Recover("gsplate:" + std::to_string(car->id) + ":1");
    EXPECT_EQ(Game::PlateKindOf(*car), Game::PolicePlate);
    // A key for a car that he does not own, and one without any id, must change nothing: the plate
    // given above stays.
    Net::Recover("gsplate:999999:1");
    Net::Recover("gsplate:");
    EXPECT_EQ(Game::PlateKindOf(*car), Game::PolicePlate);
}

}  // namespace
