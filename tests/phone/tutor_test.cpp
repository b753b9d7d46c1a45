// The mentor: what he waits for, where he goes back to, what is closed meanwhile, and what he makes of a
// record that no game has written.
#include "Engine/Strings.h"
#include "Game/Cars/Workshop.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Session.h"
#include "Net/Trade/NetTrade.h"
#include "UI/Ideas.h"
#include "UI/Tutor/Finders.h"
#include "UI/Tutor/Mentor.h"
#include "UI/Tutor/RuzuVoice.h"
#include "UI/Tutor/State.h"
#include "phone_in_hand.h"

namespace {

// Starts the lessons on a fresh phone. The tests then write into the game's record and watch which
// line the mentor says and which object he points at.
struct TutorTest : PhoneInHand {
    void SetUp() override {
        PhoneInHand::SetUp();
        Net::Sims = {{.number = "70190583597"}};  // the bank wants one
        Tutor::Begin();
        Unlock();
        driver.Wait(1);
    }
    void TearDown() override {
        // The list of numbers is global and would otherwise reach the next test.
        Net::Sims.clear();
        PhoneInHand::TearDown();
    }
    // Writes the step into the record as if it had been loaded, then leaves the mentor a second to
    // notice it.
    void Step(int32_t number) {
        Game::S->tutor = number;
        driver.Wait(1);
    }
    // Compares only the beginning, so the rest of a line can be reworded freely.
    bool Says(const std::string& words) { return Mentor::Line().starts_with(words); }
    // The first tap completes the line that is still being typed, the second goes on to the next.
    void TapNext() {
        driver.TapName("Next");
        driver.TapName("Next");
        driver.Wait(0.1);
    }
};

TEST_F(TutorTest, FirstTapFinishesTheLineTheSecondGoesOn) {
    EXPECT_TRUE(Says("Здорово!"));
    driver.TapName("Next");
    EXPECT_TRUE(Says("Здорово!"));
    driver.TapName("Next");
    EXPECT_TRUE(Says("Весь бизнес"));
    // The second line is on the card here, so one round leads to the third and the other past it
    // into step 2.
    TapNext();
    TapNext();
    EXPECT_EQ(Game::S->tutor, 2) << "the last line of a step without a task ends it";
}

TEST_F(TutorTest, LeadsBackWhoLeavesInTheMiddle) {
    Step(2);
    EXPECT_TRUE(Says("Начнём с денег"));
    Phone::I->OpenApp(AppId::Bank);
    driver.Wait(1);
    EXPECT_TRUE(Says("Сверху — ваш счёт"));
    driver.Tap("Внести");
    driver.Wait(1);
    EXPECT_TRUE(Says("Сумму можно набрать"));
    // Each place has its own line: the home screen, the bank's page and the sheet. Going back one
    // place must bring back the line of that place, not go on from where he left.
    Phone::I->Back();  // closes the sheet
    driver.Wait(3);
    EXPECT_TRUE(Says("Сверху — ваш счёт"));
    Phone::I->GoHome();
    driver.Wait(1.5);
    EXPECT_TRUE(Says("Начнём с денег"));
}

TEST_F(TutorTest, ASheetThatWasClosedAfterMaxBeginsAnew) {
    Step(2);
    Phone::I->OpenApp(AppId::Bank);
    driver.Wait(1);
    // The second round shows that the tap on the maximum is forgotten with the closed sheet. If it
    // were kept, the mentor would ask for the green button before a sum had been chosen.
    for (int times = 0; times < 2; times++) {
        driver.Tap("Внести");
        driver.Wait(1);
        EXPECT_TRUE(Says("Сумму можно набрать"));
        driver.Tap("Макс");
        driver.Wait(1);
        EXPECT_TRUE(Says("Теперь зелёная кнопка"));
        Phone::I->Back();  // closes the sheet
        driver.Wait(3);
        EXPECT_TRUE(Says("Сверху — ваш счёт"));
    }
}

// Without its text's number: "Активные · 1"
TEST_F(TutorTest, LightsTheChoiceThatShowsWhatAFilterHides) {
    // The mentor may be pointing at nothing, so that is asked first. Only the beginning of the
    // first text is compared, because a count may follow it.
    const auto asksFor = [](const std::string& text) {
        if (!Mentor::Asks()) return false;
        const auto texts = Mentor::Asks()->GetInside<Engine::Text>();
        return !texts.empty() && texts[0]->GetText().starts_with(text);
    };
    auto lot = std::make_shared<Lot>();
    lot->id = 7;
    lot->tutor = true;
    lot->startPrice = lot->current = 5000;
    // So far ahead that the lot cannot end during the test.
    lot->endTime = 1e12;
    Game::S->lots = {lot};
    Game::S->account = 10'000;
    Step(4);
    Phone::I->OpenApp(AppId::Auction);
    driver.Wait(1);
    // The list of finished lots hides the one he needs, so the mentor must first point to the
    // filter that brings it back.
    driver.Tap("Завершённые");
    driver.Wait(4);
    EXPECT_TRUE(asksFor("Активные"));
    driver.Tap("Активные");
    driver.Wait(2);
    EXPECT_TRUE(asksFor("Участвовать в торгах"));

    auto car = std::make_shared<Car>();
    car->id = 5;
    Game::S->cars = {car};
    // Lets the record agree with the car that was put into the garage, before the same check is
    // made on the garage's filter.
    Game::S->statBought = 1;
    Step(6);
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(1);
    TapNext();
    driver.Tap("Коллекция");
    driver.Wait(4);
    EXPECT_TRUE(asksFor("Все"));
}

TEST_F(TutorTest, EveryLineIsWholeOnHisCard) {
    for (auto& step : Tutor::Steps)
        for (auto& beat : step.beats) {
            Mentor::Show(beat.say, {});
            // The height is measured on the whole line, not on the part typed so far.
            Mentor::FinishTyping();
            driver.Wait(0.05);
            for (auto& text : Named("Ruzu")->GetInside<Engine::Text>())
                if (text->GetText() == beat.say) {
                    EXPECT_LE(text->PreferredHeight(), text->object().rect.Height()) << beat.say;
                }
        }
}

TEST_F(TutorTest, ShowsTheWayToWhoHasStrayed) {
    auto asksFor = [](const std::string& name) { return Mentor::Asks() && Mentor::Asks()->Name() == name; };
    Step(3);
    Phone::I->OpenApp(AppId::Jobs);
    driver.Wait(1);
    driver.Tap("Резюме");
    driver.Wait(4);
    EXPECT_TRUE(asksFor("Tab"));
    driver.Tap("Поиск");
    driver.Wait(2);
    EXPECT_FALSE(asksFor("Tab"));

    // Completes the task of step 3 while the jobs app is still open, so the way to the next place
    // begins with the back button.
    Game::S->statJobs = 1;  // and on to the auction, home first
    driver.Wait(2);
    EXPECT_TRUE(asksFor("Back"));
    Phone::I->ShowBanner(AppId::Jobs, "Смена окончена", "");
    driver.Wait(1);
    // He must not point at something that is covered; once the banner has gone he points at it
    // again without help.
    EXPECT_FALSE(Mentor::Asks()) << "the banner lies over it";
    driver.Wait(2);
    EXPECT_TRUE(asksFor("Back")) << "and makes way";
}

// Else he would take a page that brings news for one that was left, and begin his line again.
TEST_F(TutorTest, FindsAtOnceWhatAPageHasBuiltAnew) {
    auto car = std::make_shared<Car>();
    car->id = 5;
    Game::S->cars = {car};
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(1);
    const auto bay = Tutor::Named("Bay5");
    ASSERT_TRUE(bay);
    Phone::I->RefreshNow();
    // The refresh has destroyed the old object, and the handle to it turns false. A new search
    // 0.03 seconds later must already find its successor.
    driver.Wait(0.03);
    ASSERT_FALSE(bay) << "it is another page now";
    EXPECT_TRUE(Tutor::Named("Bay5"));
}

TEST_F(TutorTest, WhatConcernsOthersIsClosedUntilHeIsDone) {
    Phone::I->OpenApp(AppId::Chat);
    driver.Wait(0.6);
    EXPECT_FALSE(Phone::CurrentApp());
    EXPECT_TRUE(driver.Sees("Откроется после обучения"));
    EXPECT_TRUE(driver.Sees("План"));
    // Skipping takes two taps, one on the offer and one to confirm it.
    driver.Tap("Я уже играл");
    driver.Wait(0.6);
    driver.Tap("Пропустить");
    driver.Wait(1);
    EXPECT_EQ(Game::S->tutor, Tutor::Done);
    EXPECT_EQ(Game::S->tutorMarks.find("reward"), std::string::npos) << "who skips it gets nothing";
    EXPECT_FALSE(Named("Ruzu"));
    EXPECT_EQ(Game::S->notes.at(0)->title, Ideas::StartTitle) << "his next goal";
    Phone::I->OpenApp(AppId::Chat);
    driver.Wait(0.6);
    EXPECT_EQ(Phone::CurrentApp(), AppId::Chat);
}

TEST_F(TutorTest, TheRewardIsOwedUntilTheServerHasPaid) {
    Step(10);
    // Reaching level 3 completes step 10 and with it the lessons.
    Game::S->level = 3;
    driver.Wait(1);
    EXPECT_EQ(Game::S->tutor, Tutor::Done);
    // The marks are names between bars. This one stays in the record as a debt, because no server
    // has confirmed the payment.
    EXPECT_EQ(Game::S->tutorMarks, "|reward|") << "there is no server here";
    EXPECT_TRUE(driver.Sees("Обучение пройдено!"));
}

TEST_F(TutorTest, BearsAnyRecord) {
    // Numbers below, at and far beyond the range of steps, the last close to the limit of 32 bits.
    // None may start a lesson or keep an app closed.
    for (const int32_t step : {-5, 0, 99, 2'000'000'000}) {
        Step(step);
        EXPECT_FALSE(Tutor::Active()) << step;
        EXPECT_FALSE(Tutor::Blocks(AppId::Chat)) << step;
    }
    Step(11);
    EXPECT_TRUE(Says("Последнее задание"));
    // About a million bars with no name between them. Marking must throw this filling away, and
    // the same mark set twice is kept once.
    Game::S->tutorMarks.assign(1 << 20, '|');
    Step(2);
    Tutor::Mark("deposit");
    Tutor::Mark("deposit");
    EXPECT_EQ(Game::S->tutorMarks, "|deposit|");
}

TEST_F(TutorTest, ACarThatCannotBeRepairedIsNoDeadEnd) {
    auto car = std::make_shared<Car>();
    car->year = 2015;
    car->cond = 70;
    Game::S->cars = {car};
    Game::S->account = 10'000'000;
    Step(5);
    // At 70 with plenty of money a repair is possible, so the step waits for it.
    EXPECT_EQ(Game::S->tutor, 5);
    // The first round has a car at 99, above the 98 that the best repair reaches. The second has a
    // car worth repairing but only 100 to pay with. Both must pass on to step 6 without praise.
    for (const bool tooGood : {true, false}) {
        Game::S->tutor = 5;
        car->cond = tooGood ? 99 : 70;
        Game::S->account = tooGood ? 10'000'000 : 100;
        Game::S->cash = 0;
        driver.Wait(1);
        EXPECT_EQ(Game::S->tutor, 6) << tooGood;
        EXPECT_FALSE(driver.Sees("Шаг выполнен")) << "nothing was repaired";
    }
}

TEST_F(TutorTest, PointsToARepairThatPays) {
    auto car = std::make_shared<Car>();
    car->year = 2015;
    Game::S->cars = {car};
    Step(5);
    Phone::I->OpenApp(AppId::Sto);
    driver.Wait(1);
    driver.Tap("Выбрать ремонт");
    struct Case {
        float cond;
        int64_t money;
        size_t repair;
    };
    // At 40 the first repair is advised. At 69 it would add a single point, up to 70, so the
    // second is better, unless 3000 is all he has and the money decides.
    for (const auto& [cond, money, repair] : {Case{40, 1'000'000, 0}, {69, 1'000'000, 1}, {69, 3'000, 0}}) {
        car->cond = cond;
        Game::S->account = money;
        Game::S->cash = 0;
        Phone::I->RefreshNow();
        driver.Wait(5);
        ASSERT_TRUE(Mentor::Asks()) << cond;
        // The button's text holds the price, and that tells which repair he points at.
        EXPECT_EQ(Mentor::Asks()->GetInside<Engine::Text>().at(0)->GetText(),
                  "Ремонт · " + Fmt::Rub(Game::StoCost(*car, Data::Sto()[repair])))
            << cond << " " << money;
    }
    EXPECT_TRUE(Engine::Strings::Contains(Mentor::Line(), "окупится при продаже на ReruDuvoе"))
        << "the state, which he meets next, may pay less";
}

TEST_F(TutorTest, WhoCannotPayTheFirstBidIsSentToWork) {
    auto lot = std::make_shared<Lot>();
    lot->tutor = true;
    lot->startPrice = 5000;
    lot->endTime = 1e12;
    Game::S->lots = {lot};
    // Account and cash are both emptied, so that neither can pay for the bid.
    Game::S->account = Game::S->cash = 0;
    Step(4);
    EXPECT_TRUE(Says("На первую ставку денег пока не хватает"));
    // Exactly the starting price is enough.
    Game::S->account = 5000;
    driver.Wait(1);
    EXPECT_TRUE(Says("Теперь самое интересное"));
}

// After a long sleep of the machine the server has forgotten the lot, and the car still lies in the inbox.
TEST_F(TutorTest, ACarOnItsWayIsNotWonAgain) {
    auto lot = std::make_shared<Lot>();
    lot->id = 7;
    lot->tutor = lot->playerLeads = true;
    lot->leader = "Вы";
    lot->endTime = Game::Now();
    Game::S->lots = {lot};
    // The hook is kept and put back at the end, as it is shared with other tests.
    const auto emptied = std::exchange(Hooks::InboxEmptied, [] { return 0.0; });
    // The server names no cars. The inbox was last emptied at time 0, before the lot ended, so the
    // car may still be in it and the lot must stay.
    NetTrade::SyncCars({});
    EXPECT_EQ(Game::S->lots.size(), 1u);
    // Now the inbox counts as emptied after the lot's end. A car would have arrived by then, so
    // the lot is dropped.
    Hooks::InboxEmptied = [] { return Game::Now() + 60; };
    NetTrade::SyncCars({});
    EXPECT_TRUE(Game::S->lots.empty()) << "it brought no car";
    Hooks::InboxEmptied = emptied;
}

TEST_F(TutorTest, ShowsTheWayOutOfAWrongFolder) {
    Step(4);
    driver.Tap("Сервисы");
    // He points at the title of the opened folder, and the tap on it must close the folder.
    ASSERT_TRUE(driver.WaitFor([] { return Mentor::Asks() && Mentor::Asks()->Name() == "Title"; }));
    driver.TapName("Title");
    driver.Wait(1);
    EXPECT_FALSE(Phone::I->overlay->Find("FolderOpen"));
}

TEST_F(TutorTest, ACarOfferedToPlayersIsSoldForHim) {
    Step(6);
    driver.Wait(2);
    // Two seconds without a sale show that the step does not end by itself.
    EXPECT_EQ(Game::S->tutor, 6);
    Game::S->netHeld.push_back(std::make_shared<NetHeld>());  // the server holds it until somebody buys
    EXPECT_TRUE(driver.WaitFor([] { return Game::S->tutor == 7; }));
}

TEST_F(TutorTest, HeIsReadWithoutSigns) {
    // Quotation marks and the picture are dropped, the cross between numbers becomes a word, the
    // dot a comma and the currency sign a word. Spaces left over are kept.
    EXPECT_EQ(RuzuVoice::Clean("«Ремонт» 2×2 · 5 ₽ 🚗"), "Ремонт 2 в 2 ,  5  рублей ");
    RuzuVoice::Speak("Да");
    EXPECT_TRUE(RuzuVoice::Talking());
    // A word this short must be over within 1.3 seconds.
    driver.Wait(1.3);
    EXPECT_FALSE(RuzuVoice::Talking());
}

}  // namespace
