// Widgets that need the phone: those that move, and the sheet that asks for an amount.
#include "UI/Kit/ListenSoon.h"
#include "UI/Widgets.h"
#include "phone_in_hand.h"

using Widget = PhoneInHand;

// Works widgets on a whole phone, the way a player would: a test unlocks it, opens a page or a
// sheet, taps by name or by visible text, and waits while things move. Then it compares what the
// callback was told with what the screen shows. The waits matter, since positions and reports are
// right only after a slide has ended. The tests of the amount sheet share a fixture that opens the
// sheet, types on it and keeps the confirmed sum.
TEST_F(Widget, ASwitchReportsWhatItShows) {
    Unlock();
    std::vector<bool> told;
    OpenPage([&](Ui& ui) { ui.Toggle(true, [&](bool on) { told.push_back(on); }); });
    driver.TapName("Toggle");
    driver.Wait(0.5);
    EXPECT_EQ(told, std::vector<bool>{false});
    EXPECT_EQ(Named("Knob")->rect.Position().x, -10);
    driver.TapName("Toggle");
    driver.TapName("Toggle");  // before the first has slid over
    driver.Wait(0.5);
    // The last two taps turn the switch on and off again before either is reported, so both
    // reports give the state it ends in, and true is never told.
    EXPECT_EQ(told, (std::vector<bool>{false, false, false}));
}

TEST_F(Widget, SegmentsSlideToTheTappedItem) {
    Unlock();
    int picked = -1;
    OpenPage([&](Ui& ui) { ui.Segments({"День", "Ночь"}, 0, [&](int i) { picked = i; }); });
    driver.Tap("Ночь");
    driver.Wait(0.4);
    EXPECT_EQ(picked, 1);
    // The second of two items begins at half the width. The comparison is exact, so the slide has
    // to be over within the 0.4 s.
    EXPECT_EQ(Named("Indicator")->rect.AnchorMin().x, 0.5f);
}

// A quick answer of the server comes within the moment that began with the tap.
TEST_F(Widget, APageMadeDeafAgainIsSoForAWholeMoment) {
    Engine::Ref<Engine::Button> button;
    OpenPage([&](Ui& ui) { button = ui.Button("Купить", [] {}); });
    ListenSoon(button, 0.28f);
    driver.Wait(0.25);
    // The second call starts the moment anew. At 0.5 s the first one, due at 0.28, would be over,
    // but the new one lasts until 0.53.
    ListenSoon(button, 0.28f);
    driver.Wait(0.25);
    EXPECT_FALSE(button->Listens());
    driver.Wait(0.25);
    EXPECT_TRUE(button->Listens());
}

class AmountSheet : public PhoneInHand {
  protected:
    // Passes the maximum before the minimum, as the sheet takes them, and waits for the sheet to
    // arrive before anything is tapped.
    void Ask(int64_t max, int64_t min) {
        Unlock();
        Widgets::AmountSheet("Перевод", "", max, min, [this](int64_t sum) { given = sum; });
        driver.Wait(0.6);
    }
    void Press(std::initializer_list<const char*> keys) {
        for (auto key : keys) driver.Tap(key);
        driver.Wait(1);
    }
    // Stays -1 until the sheet confirms a sum, which shows that a refusal called nothing.
    int64_t given = -1;
};

TEST_F(AmountSheet, TakesWhatIsTyped) {
    Ask(50'000, 100);
    // Zeros typed before the first digit count for nothing, so these keys make 12 000.
    Press({"0", "000", "1", "2", "000"});
    EXPECT_TRUE(driver.Sees("12 000 ₽"));
    Phone::I->RebuildAll();  // something else on the phone changed: the sum stays
    driver.Wait(0.1);
    EXPECT_TRUE(driver.Sees("12 000 ₽"));
    driver.Tap("Подтвердить");
    EXPECT_EQ(given, 12'000);
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
}

TEST_F(AmountSheet, LosesNoDigitToTheAnswerToAnotherDeed) {
    Ask(9'000'000'000, 1);
    const auto canvas = U::RootCanvas(Phone::I);
    // The place of the key is found once, in pixels, and turned into canvas units. The taps below
    // then hit the same spot whatever the message does to the screen; their y is counted from the
    // opposite edge.
    const auto key = ScreenReader::PixelOf(*ScreenReader::FindText("5")) * (1 / canvas->ScaleFactor());
    for (int i = 0; i < 9; i++) {
        if (i == 4) Phone::I->Res("", "Машина в гараже");
        driver.Tap(Engine::Vec2{key.x, canvas->Size().y - key.y});
    }
    driver.Tap("Подтвердить");
    EXPECT_EQ(given, 555'555'555);
}

TEST_F(AmountSheet, RefusesWhatIsOutOfReach) {
    Ask(999, 100);
    auto refuses = [&](const char* why) {
        driver.Tap("Подтвердить");
        driver.Wait(0.3);
        EXPECT_TRUE(driver.Sees(why)) << why;
        EXPECT_EQ(given, -1);
        driver.Wait(3);
    };
    refuses("Введите сумму");
    Press({"7"});
    refuses("Меньше минимума 100 ₽");
    // The 7 is still there, so this makes 7000, above the 999 available.
    Press({"000"});
    refuses("Больше доступного");
    Press({"50%"});
    driver.Tap("Подтвердить");
    // Half of 999 is 499.5, rounded down; the share replaces the 7000 typed before.
    EXPECT_EQ(given, 499);
}

TEST_F(AmountSheet, TellsWhatItLeadsToAsItIsNow) {
    Unlock();
    given = 2;  // the odds
    Widgets::AmountSheet("Купон", "", 999, 1, {}, nullptr, "",
                         [this](int64_t stake) { return "Выигрыш " + std::to_string(given * stake); });
    driver.Wait(0.6);
    Press({"7"});
    EXPECT_TRUE(driver.Sees("Выигрыш 14"));
    // No key is pressed after this, so the sheet has to ask for the line again by itself to arrive
    // at 3 * 7 = 21.
    given = 3;
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Выигрыш 21"));
}

TEST_F(AmountSheet, CountsToTheLastRoubleOfTheLargestFortune) {
    Ask(INT64_MAX, 0);
    Press({"25%"});
    driver.Tap("Подтвердить");
    // Multiplying by 25 before dividing would overflow here, and a floating-point number would
    // lose the last digits; the share must equal the whole-number division.
    EXPECT_EQ(given, INT64_MAX / 4);
}
