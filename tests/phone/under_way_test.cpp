// Whoever waits for an answer sees it, wherever he asked, and sees that it has come.
#include "UI/Online/UnderWay.h"
#include "phone_in_hand.h"

namespace {

using Waiting = PhoneInHand;

TEST_F(Waiting, IsSeenOnThePageAndOnItsSheetUntilItEnds) {
    Unlock();
    UnderWay sending;
    auto build = [&](const std::string& where) {
        return
            [&sending, where](Ui& ui) { ui.Button(where + (sending ? ": отправляем…" : ": отправить"), {}); };
    };
    OpenPage(build("Страница"));
    Phone::I->Sheet("Лист", build("Лист"));
    driver.Wait(0.6);
    const auto sees = [&](const std::string& state) {
        driver.Wait(0.9);  // it is no player who asks: what has just been built has its time first
        return driver.Sees("Страница: " + state) && driver.Sees("Лист: " + state);
    };
    ASSERT_TRUE(sees("отправить"));
    const std::function<void(std::function<void()>&)> ends[] = {
        [](auto& answer) { answer(); }, [](auto& answer) { answer = {}; }};  // dropped
    for (auto& end : ends) {
        std::function<void()> answer = sending.Until([] {});
        EXPECT_TRUE(sees("отправляем…"));
        driver.Wait(5);
        end(answer);
        EXPECT_TRUE(sees("отправить"));
    }
}

TEST_F(Waiting, IsOverBeforeTheSecondHalfOfADoubleTapWhichBeginsNothingNew) {
    Unlock();
    UnderWay sending;
    int sent = 0;
    OpenPage([&](Ui& ui) {
        ui.Button("Отправить", [&] {
            if (sending.MustWait()) return;
            sent++;
            sending.Until([] {})();
        });
    });
    TapTwice("Отправить", 0.1);
    EXPECT_EQ(sent, 1);
    driver.Wait(0.3);
    TapTwice("Отправить", 0.4);
    EXPECT_EQ(sent, 3) << "who goes on means it";
}

}  // namespace
