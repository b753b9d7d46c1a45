// The way of a new player: greeting, terms, the numbered steps, the licence.
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/FirstRun/Rules.h"
#include "UI/FirstRun/Steps.h"
#include "UI/Kit/SignaturePad.h"
#include "UI/Online/Community.h"
#include "phone_in_hand.h"

using Engine::Prefs::Number;
using Engine::Prefs::Set;

namespace {

// An empty phone. The terms are accepted already.
class FirstRun : public PhoneInHand {
  protected:
    // The answers are static and outlive a test, so they are emptied together with the stored mark
    // before the phone restarts. Otherwise a name or region from the test before would show up in
    // this one.
    void SetUp() override {
        PhoneInHand::SetUp();
        Onboarding::answers = {};
        Engine::Prefs::Delete("licence_shown");
        Game::ResetGame();
        Phone::I->Restart();
        driver.Wait(2);
    }
    // Jumps to the step without filling in the ones before it, then waits until the change of
    // pages is over. A page that reads an answer while it is being built needs that answer set
    // before this call.
    void GoTo(int step) {
        Onboarding::Go(step);
        driver.Wait(0.6);
    }
    // One stroke at fixed coordinates, so step 4 must be on the screen and its frame must lie
    // under them.
    void Sign() {
        driver.Swipe({100, 320}, {300, 280}, 0.2);
        driver.Wait(0.1);
    }
};

// Unlike FirstRun, it starts from an unlocked phone and leaves the game and the answers alone.
class TermsPage : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
    }
};

}  // namespace

// The whole way in one go: 0 greeting, 1 region, 2 names, 3 avatar, 4 signature, 5 the show, 6 the
// licence. The tests below jump into the middle of it with GoTo, so this is the one that proves
// that the steps lead into each other.
TEST_F(FirstRun, RegistersWhatWasEntered) {
    driver.TapName("Start");
    driver.Wait(0.6);
    EXPECT_EQ(Onboarding::Step(), 1);
    driver.Tap("Ленинградская область");
    driver.Tap("Продолжить");
    driver.Wait(0.6);
    // Spaces at the ends and small letters are here on purpose: the page has to trim the surname
    // and raise each of its words, while the name in capitals stays as it is.
    Onboarding::answers.last = " де ла круз ";
    Onboarding::answers.first = "МАКСИМ";
    driver.Tap("Продолжить");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("МАКСИМ Де Ла Круз"));
    driver.TapName("Style");  // the last one
    driver.Tap("Продолжить");
    driver.Wait(0.6);
    Sign();
    driver.Tap("Выпустить сертификат");
    // Step 5 ends by itself, so the test waits for the step and not for a fixed time. Without step
    // 6 there is no button to tap below, hence ASSERT.
    ASSERT_TRUE(driver.WaitFor([] { return Onboarding::Step() == 6; }, 4));
    driver.Wait(0.6);
    // Reaching the licence registers nobody yet. The account comes into being with the tap on its
    // button.
    EXPECT_FALSE(Game::S->registered);
    driver.Tap("Начать игру");
    driver.Wait(1);

    auto& s = *Game::S;
    EXPECT_TRUE(s.registered);
    // No middle name was entered, so nothing follows the last bar.
    EXPECT_EQ(s.lastName + "|" + s.firstName + "|" + s.middleName, "Де Ла Круз|МАКСИМ|");
    EXPECT_EQ(Game::Reg().name, "Ленинградская область");
    EXPECT_EQ(s.avatar, 11);
    EXPECT_EQ(s.account, 40000);
    EXPECT_EQ(s.cash, 15000);
    EXPECT_TRUE(SignaturePad::Decode(s.signature));
    EXPECT_FALSE(Phone::I->onboard->Find("Onboarding"));
    EXPECT_TRUE(driver.Sees("40 000 ₽"));
    Game::Load();  // it is on the disk
    // Read through Game::S again and not through s, because loading may put another object in its
    // place.
    EXPECT_TRUE(Game::S->registered);
}

// A letter rises at the start and after a space, a hyphen or a bracket, but not after an
// apostrophe. Letters that are capital already stay so, outer spaces go, and a name of spaces
// alone becomes empty. Signs that are no letters pass unchanged.
TEST_F(FirstRun, TakesNamesAsTheyAreWritten) {
    struct Case {
        const char *typed, *name;
    };
    for (auto [typed, name] :
         {Case{"иван", "Иван"}, Case{"салтыков-щедрин", "Салтыков-Щедрин"},
          Case{"  анна мария ", "Анна Мария"}, Case{"МАКСИМ", "МАКСИМ"}, Case{"д'артаньян", "Д'артаньян"},
          Case{"(олег", "(Олег"}, Case{"ёж", "Ёж"}, Case{"   ", ""}, Case{"<b>", "<B>"}, Case{"😀", "😀"}})
        EXPECT_EQ(Onboarding::CapName(typed), name);
}

// A surname of one letter is refused and one of two is enough; a first name of spaces counts as
// empty. Text that looks like markup is a name like any other.
TEST_F(FirstRun, AsksForSurnameAndFirstName) {
    struct Case {
        const char *last, *first;
        bool passes;
    };
    for (auto [last, first, passes] :
         {Case{"", "", false}, Case{"Ю", "Иван", false}, Case{"Иванов", "  ", false}, Case{"ли", "ян", true},
          Case{"<size=90>", "</color>", true}}) {
        // Called for each case, since one that passed has left the page for step 3.
        GoTo(2);
        Onboarding::answers.last = last;
        Onboarding::answers.first = first;
        driver.Tap("Продолжить");
        driver.Wait(0.3);
        EXPECT_EQ(Onboarding::Step(), passes ? 3 : 2) << last;
        EXPECT_EQ(driver.Sees("Укажите фамилию и имя"), !passes) << last;
        // Gives the hint time to go away. The cases that pass check that it is not seen, and one
        // left over from the case before would fail them.
        driver.Wait(3);
    }
    EXPECT_TRUE(driver.Sees("</Color> <Size=90>"));  // shown as typed

    GoTo(2);
    driver.Tap("Заполнить случайно");
    driver.Wait(0.1);
    EXPECT_TRUE(driver.Sees(Onboarding::answers.middle));
    driver.Tap("Продолжить");
    driver.Wait(0.1);
    EXPECT_EQ(Onboarding::Step(), 3);
}

// A code must match as a whole: 77 finds Moscow, 7 finds nothing. Names match by a part and in
// either case of letters, and a city leads to its region.
TEST_F(FirstRun, FindsRegionsByNameCityAndCode) {
    struct Case {
        const char *search, *found, *hidden;
    };
    for (auto [search, found, hidden] :
         {Case{"77", "Москва", "Московская область"}, Case{"мОСк", "Московская область", "Санкт-Петербург"},
          Case{"подольск", "Московская область", "Санкт-Петербург"}, Case{"7", "Ничего не найдено", "Москва"},
          Case{"нигде", "Ничего не найдено", "Москва"}}) {
        // Set before the step is opened, so that the page is built with the search already in it.
        Onboarding::answers.search = search;
        GoTo(1);
        EXPECT_TRUE(driver.Sees(found)) << search;
        EXPECT_FALSE(driver.Sees(hidden)) << search;
    }
    driver.TapName("ClearHit");
    driver.Wait(0.1);
    EXPECT_TRUE(driver.Sees("Санкт-Петербург"));
    // The search for "подольск" left a single region, which was thereby chosen. The two searches
    // after it found nothing and must not have touched that choice, nor does clearing the field.
    EXPECT_EQ(Game::RegionOf(Onboarding::answers.region).name, "Московская область")
        << "the only one he found";
    EXPECT_TRUE(driver.Sees("Продолжить · " + Game::RegionOf(Onboarding::answers.region).city));
}

// The licence is the one step that survives a restart. Going back from it gives that up, and the
// next start is at the greeting again.
TEST_F(FirstRun, FindsTheLicenceAgainWhenItWasClosedThere) {
    Onboarding::answers.last = "Громов";
    GoTo(6);
    // Emptied in memory, so the surname checked below can only have come back from what was
    // stored.
    Onboarding::answers = {};
    Phone::I->Restart();
    driver.Wait(1);
    EXPECT_EQ(Onboarding::Step(), 6);
    EXPECT_EQ(Onboarding::answers.last, "Громов");
    driver.Tap("Назад");
    Phone::I->Restart();
    driver.Wait(1);
    EXPECT_EQ(Onboarding::Step(), 0);
}

TEST_F(FirstRun, SkipsNoStepWhenTappedTwice) {
    GoTo(1);
    // Step 2 lets nobody through without both names, and two letters are just enough.
    Onboarding::answers.last = Onboarding::answers.first = "Ян";
    for (int step : {2, 3, 4}) {
        // A swipe that ends where it began is a tap. The point is that of the button at the foot
        // of these pages, and the second tap falls into the change that the first one started:
        // from step 1 the pair must lead to 2 and not to 3.
        for (int tap = 0; tap < 2; ++tap) driver.Swipe({215, 880}, {215, 880}, 0.05);
        driver.Wait(0.6);
        EXPECT_EQ(Onboarding::Step(), step);
    }
}

TEST_F(FirstRun, GoesBackAtAnyMoment) {
    GoTo(4);
    Sign();
    driver.Tap("Выпустить сертификат");
    driver.Wait(2.3);  // the show is over, and the licence is about to come
    ASSERT_EQ(Onboarding::Step(), 5);
    driver.Tap("Назад");
    EXPECT_EQ(Onboarding::Step(), 4);
    // Going back has wiped the signature, so this tap is refused and the step remains 4.
    driver.Tap("Выпустить сертификат");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Распишитесь в рамке"));  // the paper is empty again
    // With this, 3.6 seconds have passed since the show began (2.3 + 0.3 + 1), enough for its end
    // to strike if leaving the page had not stopped it.
    driver.Wait(1);
    EXPECT_EQ(Onboarding::Step(), 4);  // the end of the abandoned show moves nothing

    GoTo(6);
    driver.Key(Engine::Key::Escape);
    EXPECT_EQ(Onboarding::Step(), 5);
    ASSERT_TRUE(driver.WaitFor([] { return Onboarding::Step() == 6; }, 4));  // it plays anew
    // No waiting between the keys: at step 5 the show is running again and would carry the player
    // forward to 6.
    for (int step = 5; step >= 0; --step) {
        driver.Key(Engine::Key::Escape);
        EXPECT_EQ(Onboarding::Step(), step);
    }
    // From the greeting there is nowhere to go back to, and the key must not close the first run.
    driver.Key(Engine::Key::Escape);
    EXPECT_TRUE(Phone::I->onboard->Find("Onboarding"));
}

TEST_F(FirstRun, GivesWayToAnAccountThatWasRestored) {
    // Registers behind the back of the open first run, as a restored account would. The restart
    // then has to see that there is nobody to greet.
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    Phone::I->Restart();
    driver.Wait(0.5);
    EXPECT_FALSE(Phone::I->onboard->Find("Onboarding"));
    driver.Key(Engine::Key::Escape);  // leads nowhere into the first run
    EXPECT_TRUE(driver.Sees("40 000 ₽"));
}

TEST_F(FirstRun, StaysBetweenTheBarsOfEveryScreen) {
    // The first size comes again at the end, so that the tests after this one find the usual
    // window.
    for (auto [width, height] : {std::pair{1080, 2400}, {1280, 800}, {1080, 1920}, {1080, 2400}}) {
        Engine::App::Resize(width, height);
        driver.Wait(0.2);
        auto safe = Named("Safe")->rect.WorldBounds(), start = Named("Start")->rect.WorldBounds();
        // The greeting changes its language by itself, so whichever of the four is on the screen
        // will do.
        EXPECT_TRUE(driver.Sees("Привет") || driver.Sees("Салам") || driver.Sees("Сәлем") ||
                    driver.Sees("Здравствуй"));
        EXPECT_GT(start.y, safe.y);
        // Bars are measured in the phone's own units and bounds in those of the world. The share
        // of the height that the bars leave turns one into the other: if they took 5 units of 100,
        // Safe would be 95% of the screen's height.
        EXPECT_NEAR(safe.h,
                    Phone::I->screen->rect.WorldBounds().h *
                        (1 - (Phone::I->StatusH + Phone::I->BottomSafe) / Phone::I->screen->rect.Height()),
                    1);
    }
}

TEST_F(TermsPage, ComesToPlayersWhoHaveNotAcceptedTheNewOnes) {
    // Version 1 is accepted and 2 is current, so the page must open by itself over the phone in
    // use.
    Set("vendaro_terms", 1);
    driver.Wait(0.6);
    ASSERT_TRUE(Terms::Open());
    EXPECT_TRUE(driver.Sees("В версии 1.2.8 появились Правила игры"));
    driver.Tap("Не принимаю");
    driver.Wait(0.4);
    driver.Tap("Понятно");
    // Accepting takes two steps, the button and then a question. Cancelling the question keeps the
    // page open and the stored version at 1.
    driver.Tap("Принимаю");
    driver.Wait(0.4);
    driver.Tap("Отмена");
    driver.Wait(0.1);
    EXPECT_TRUE(Terms::Open());
    EXPECT_EQ(Number("vendaro_terms"), 1);
    driver.Tap("Принимаю");
    driver.Wait(0.4);
    // Answers the question that the tap before has opened; only now is version 2 stored.
    driver.Tap("Принимаю");
    driver.Wait(0.4);
    EXPECT_FALSE(Terms::Open());
    EXPECT_EQ(Number("vendaro_terms"), 2);
    EXPECT_TRUE(driver.Sees("Спасибо! Приятной игры"));
}

TEST_F(TermsPage, IsThereToBeRead) {
    struct Case {
        int tab;
        const char* title;
    };
    for (auto [tab, title] : {Case{-1, "Пользовательское соглашение"}, Case{1, "Правила игры"},
                              Case{5, "Политика конфиденциальности"}}) {
        // Shown again without closing the page of the case before. A single tap on the button at
        // the end must still leave none open.
        Terms::Show(Phone::I->onboard, {}, true, tab);
        driver.Wait(0.4);
        EXPECT_TRUE(driver.Sees(title));
        EXPECT_TRUE(driver.Sees("Вы приняли условия · версия 2"));
        EXPECT_FALSE(Named("Accept"));
        // The text holds a placeholder for the address, which must have been filled in before it
        // is shown.
        EXPECT_FALSE(driver.Sees("{email}"));
    }
    Engine::App::Resize(1280, 800);  // other bars: built anew, on the same tab
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Политика конфиденциальности"));
    Engine::App::Resize(1080, 2400);
    driver.Wait(0.5);
    driver.Tap("Готово");
    driver.Wait(0.1);
    EXPECT_FALSE(Terms::Open());
}

TEST_F(PhoneInHand, ShowsTheCommunities) {
    Unlock();
    OpenPage(Community::Card);
    EXPECT_TRUE(driver.Sees("Новости, конкурсы и обсуждения"));
    driver.Tap("Telegram");
    driver.Wait(0.4);
    EXPECT_TRUE(driver.Sees("Сообщество «Telegram» ещё не открыто"));  // no address is set
}

TEST(RulesOfTheGame, NameWhatCanBePunished) {
    auto& presets = Rules::Presets();
    // The number and both ends of the list are fixed here, so a preset that is added or moved has
    // to be entered in this test too.
    ASSERT_EQ(presets.size(), 24u);
    EXPECT_EQ(presets.front().tag, "Оскорбления");
    EXPECT_EQ(presets.back().code, "6.2");
    for (auto& section : Rules::All)
        for (auto& item : section.items) {
            // Holds both ways: a rule with sev 0 has neither penalty nor tag, and a rule with any
            // other must have both.
            EXPECT_EQ(item.penalty.empty(), item.sev == 0) << item.code;
            EXPECT_EQ(item.tag.empty(), item.sev == 0) << item.code;
        }
    EXPECT_EQ(Rules::Reason("2.9", "Недопустимый ник / название"),
              "Нарушение п. 2.9 Правил игры: недопустимый ник / название");
}
