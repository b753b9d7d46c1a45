// App windows, sheets, alerts, and when they are rebuilt.
#include <set>

#include "Engine/Random.h"
#include "Engine/ScrollView.h"
#include "UI/Phone/IosSheet.h"
#include "phone_in_hand.h"

using AppWindow = PhoneInHand;
using Sheets = PhoneInHand;
using Rebuilding = PhoneInHand;

// Plays with the phone's windows through taps, swipes, keys and waits, then looks at what the
// screen shows. Pages and sheets are given as functions that build their content and may run again
// at any change, so the tests keep counters and typed text outside them. Many tests set such a
// counter to zero after the opening and then watch when the next build comes. The waits are part
// of the checks: they let a slide, a glide or a pause run out, and where they are short or absent
// the moment in between is meant. Taps by position count from the top of the screen.
TEST_F(AppWindow, ShowsWhatABrokenPageBuiltAndGoesOn) {
    Unlock();
    OpenPage([](Ui& ui) {
        ui.Label("Первая строка");
        throw std::runtime_error("нет данных");
    });
    EXPECT_TRUE(driver.Sees("Первая строка"));
    EXPECT_TRUE(driver.Sees("Ошибка интерфейса: нет данных"));
    driver.Tap("Гараж");  // back
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Первая строка"));
    EXPECT_TRUE(driver.Sees("Домой"));
}

TEST_F(AppWindow, NamesTheWayBackWhenItIsShort) {
    Unlock();
    OpenPage([](Ui& ui) { ui.Push("Двенадцать б", [](Ui&) {}); });
    auto push = [&](const char* title) {
        Phone::I->View()->Push(title, [](Ui&) {});
        driver.Wait(0.5);
    };
    push("Ровно двенад");  // twelve letters
    // Twelve letters still fit as the name of the way back; with thirteen the general word
    // replaces them. Letters must be counted and not bytes, since the twelve above, a space among
    // them, take 23 bytes in UTF-8.
    push("Ровно тринадц");
    EXPECT_TRUE(driver.Sees("Ровно двенад"));
    push("Дальше");
    EXPECT_TRUE(driver.Sees("Назад"));
}

TEST_F(AppWindow, KeepsItsPlaceThroughARebuild) {
    Unlock();
    // Shared with the page, which reads the number afresh at each build, so the test can shorten
    // the list later.
    auto rows = std::make_shared<int>(60);
    OpenPage([rows](Ui& ui) {
        for (int i = 0; i < *rows; ++i) ui.Label("Строка " + std::to_string(i));
    });
    driver.Swipe({200, 800}, {200, 300}, 0.3);
    driver.Wait(2);
    // The row's parent is the content that scrolls. Its y is 0 at the top and grows as the page is
    // moved down.
    auto content = [] { return ScreenReader::FindText("Строка 5")->Parent()->rect.Position().y; };
    float before = content();
    ASSERT_GT(before, 100);
    Phone::I->RefreshNow();
    driver.Wait(1);
    EXPECT_NEAR(content(), before, 1);
    Phone::I->RefreshNow();
    // There is no wait after the refresh, so the wheel turns while the rebuilt page is still
    // holding its old place. The player's move has to win, or the page would spring back.
    driver.Do("wheel 200 500 3");  // the player is quicker than the page
    const float scrolled = content();
    ASSERT_LT(scrolled, before - 50);
    driver.Wait(1);
    EXPECT_NEAR(content(), scrolled, 1);
    *rows = 6;  // now everything fits: back to the top
    Phone::I->RefreshNow();
    driver.Wait(1);
    EXPECT_NEAR(content(), 0, 1);
}

TEST_F(AppWindow, LetsBarsGoOnFromWhereTheyStood) {
    Unlock();
    auto part = std::make_shared<float>(0.5f);
    OpenPage([part](Ui& ui) { ui.Bar(*part, Engine::White); });
    driver.Wait(2);
    // The right anchor of the fill is the share that is shown, from 0 to 1.
    auto shown = [] { return Phone::I->View()->root->FindDeep("Fill")->rect.AnchorMax().x; };
    EXPECT_NEAR(shown(), 0.5f, 0.01f);
    *part = 1;
    Phone::I->RefreshNow();
    // Right after the rebuild the new bar still stands at the half its predecessor showed; it
    // reaches the full value with time.
    EXPECT_NEAR(shown(), 0.5f, 0.01f);
    driver.Wait(2);
    EXPECT_NEAR(shown(), 1, 0.01f);
}

TEST_F(AppWindow, OpensAPageOnceForTwoQuickTaps) {
    Unlock();
    OpenPage(
        [](Ui& ui) { ui.Button("Вперёд", [ui] { ui.Push("Ещё", [](Ui& next) { next.Label("Конец"); }); }); });
    driver.Tap("Вперёд");
    driver.Tap(Engine::Vec2{100, 160});  // its left end, which the page that slides in hasn't reached yet
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Конец"));
    // A single Back must uncover the button. If both taps had pushed a page, the second would
    // still cover it.
    Phone::I->Back();
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Вперёд"));
}

TEST_F(AppWindow, GoesBackWhileAPageStillSlidesIn) {
    Unlock();
    OpenPage([](Ui& ui) { ui.Label("Ниже"); });
    // Different moments of the slide, from its first instant onwards.
    for (double after : {0.02, 0.1, 0.25}) {
        SCOPED_TRACE(after);
        Phone::I->View()->Push("Выше", [](Ui&) {});
        driver.Wait(after);
        Phone::I->Back();
        // Looks again and again while the upper page leaves, so that even a brief gap without the
        // lower one is noticed.
        for (int i = 0; i < 40; ++i) {
            driver.Wait(0);
            ASSERT_TRUE(driver.Sees("Ниже"));
        }
        EXPECT_FALSE(Named("Shade"));
    }
}

// Whoever taps, swipes and goes back in any moment finds everything in its place again.
TEST_F(AppWindow, APageClosesItselfNotTheOneAboveIt) {
    Unlock();
    // Kept outside the page, so it can be called while another page lies above.
    Action closeLower;
    OpenPage([&](Ui& ui) {
        ui.Label("Нижняя");
        closeLower = ui.Close;
    });
    Phone::I->View()->Push("Верхняя", [](Ui& ui) { ui.Label("Сверху"); });
    driver.Wait(0.6);
    closeLower();  // a late answer, say
    // A second call must do nothing more; in particular it mustn't take the page above.
    closeLower();
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Сверху"));
    // The lower page went while it was covered, so this Back leads past it to the app's own first
    // page, and the app stays open.
    Phone::I->Back();
    driver.Wait(0.6);
    EXPECT_FALSE(driver.Sees("Сверху"));
    EXPECT_FALSE(driver.Sees("Нижняя"));
    EXPECT_EQ(Phone::CurrentApp(), AppId::Garage);
}

TEST_F(AppWindow, StandsStraightAfterHastyFingers) {
    Unlock();
    // A fixed seed gives the same fingers in each run, so a failure can be repeated.
    Engine::Random random(4);
    auto anywhere = [&] { return Engine::Vec2{random.Range(5.0f, 425.0f), random.Range(5.0f, 925.0f)}; };
    for (int round = 0; round < 12; ++round) {
        for (int i = 0; i < 100; ++i) {
            // Of the ten numbers six are taps, two the back key, one a swipe and one a pause, so
            // most steps fall into an animation that is still running.
            int what = random.Next(10);
            if (what < 6)
                driver.Tap(anywhere());
            else if (what < 8)
                driver.Key(Engine::Key::Escape);
            else if (what < 9)
                driver.Swipe(anywhere(), anywhere(), 0.1);
            else
                driver.Wait(random.Range(0.0f, 0.4f));
        }
        // Lets everything that was begun come to its end; the checks below hold for a phone at
        // rest.
        driver.Wait(2);
        EXPECT_LE(Phone::I->apps->ChildCount(), 1u);
        auto view = Phone::I->View();
        // The home screen is active exactly when no app is open.
        EXPECT_NE(Phone::I->home->Active(), view != nullptr);
        if (!view) continue;
        EXPECT_EQ(view->root->rect.Scale().x, 1);
        EXPECT_EQ(view->root->rect.Position(), Engine::Vec2());
        auto& pages = view->root->Find("Pages")->Children();
        auto shown = [](auto& page) { return page->ActiveSelf() && page->rect.Position() == Engine::Vec2(); };
        // Exactly one page is active and in place: none would leave an empty app, two would lie
        // over each other.
        EXPECT_EQ(std::count_if(pages.begin(), pages.end(), shown), 1);
        EXPECT_FALSE(Named("Shade"));
    }
}

TEST_F(AppWindow, NamesThePageAfterTheSelectedTab) {
    Unlock();
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(0.6);
    auto title = [] { return Phone::I->AppOf(AppId::Garage)->PageTitle(); };
    EXPECT_EQ(title(), "Гараж");
    driver.Tap("Мастерская");
    EXPECT_EQ(title(), "Мастерская");
    Phone::I->OpenTab(0);
}

TEST_F(AppWindow, BeginsATabAtItsTop) {
    Unlock();
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(0.6);
    driver.Tap("Мастерская");
    driver.Wait(1);
    driver.Swipe({200, 800}, {200, 400}, 0.3);
    driver.Wait(2);
    auto scrolled = [&] { return Named("Headline")->Parent()->rect.Position().y; };
    ASSERT_GT(scrolled(), 100);
    Phone::I->RefreshNow();  // keeps the place for a while
    // The place that the refresh keeps belongs to the old tab. Carried over, it would open the new
    // one somewhere in its middle.
    Phone::I->OpenTab(1);
    driver.Wait(1);
    EXPECT_NEAR(scrolled(), 0, 1);
    Phone::I->OpenTab(0);
}

// When the open app is rebuilt: at once after a touch, else at a distance.
TEST_F(Rebuilding, FollowsTheModelAtAMeasuredPace) {
    Unlock();
    int builds = 0;
    OpenPage([&](Ui&) { ++builds; });
    driver.Wait(5);  // the last touch is long ago
    builds = 0;
    // Two changes before the next frame make one build.
    Game::MarkChanged();
    Game::MarkChanged();
    driver.Wait(0.1);
    EXPECT_EQ(builds, 1);
    // A change soon after a build has to wait its turn: nothing yet after 0.3 seconds, done by
    // 0.9.
    Game::MarkChanged();
    driver.Wait(0.3);
    EXPECT_EQ(builds, 1);
    driver.Wait(0.6);
    EXPECT_EQ(builds, 2);
    // A touch lifts that wait, so the player sees the result of his tap within 0.05 seconds.
    driver.Tap(Engine::Vec2{200, 500});
    Game::MarkChanged();
    driver.Wait(0.05);
    EXPECT_EQ(builds, 3);
    // A change in the background has more patience: no build for 2.5 seconds even after a touch,
    // and one by 3.5.
    Game::BgChanged();
    driver.Wait(2.5);
    EXPECT_EQ(builds, 3);
    driver.Wait(1);
    EXPECT_EQ(builds, 4);
}

TEST_F(Rebuilding, HappensOnceAFrame) {
    Unlock();
    int builds = 0;
    OpenPage([&](Ui&) { ++builds; });
    driver.Wait(5);
    builds = 0;
    Phone::I->RefreshNow();
    // The first call has built the page at once, without a wait; the second in the same frame is
    // dropped.
    Phone::I->RefreshNow();
    EXPECT_EQ(builds, 1);
}

TEST_F(AppWindow, ItsBarShieldsWhatHasSlidBehindIt) {
    Unlock();
    int pressed = 0;
    // High enough to lie under all three places tapped below once the page has been scrolled.
    OpenPage([&](Ui& ui) { ui.Button("Ставка", [&] { ++pressed; }, {.h = 2000}); });
    driver.Do("wheel 200 500 -10");
    for (Engine::Vec2 place : {Engine::Vec2{350, 20}, {230, 70}, {230, 500}}) {  // battery, title, page
        // Stands before the tap, so the second and third rounds check that the taps on the bar
        // pressed nothing.
        EXPECT_EQ(pressed, 0);
        driver.Wait(1);
        driver.Tap(place);
    }
    EXPECT_EQ(pressed, 1);
    const auto y = [&] { return Named("Content")->rect.Position().y; };
    const float before = y();
    driver.Swipe({230, 70}, {230, 370}, 0.3);  // from there the page moves all the same
    EXPECT_LT(y(), before - 200);
}

// Whatever a tap opens, beneath the finger lies a button that sells something for good.
TEST_F(AppWindow, ADoubleTapPressesNothingInWhatItHasOpened) {
    Unlock();
    const auto tapTwice = [&](Engine::Vec2 place, double apart) {
        driver.Tap(place);
        driver.Wait(apart);
        driver.Tap(place);
        driver.Wait(0.6);
    };
    int sold = 0;
    const auto sell = [&](Ui& ui) {
        // Closes its window after selling, so that the opener lies under the finger again for the
        // next round.
        ui.Button("Продать", [&sold, close = ui.Close] { ++sold, close(); });
        ui.Space(400);
    };
    const std::pair<const char*, Action> windows[] = {
        {"a sheet", [&] { Phone::I->Sheet("Лист", sell); }},
        {"a page", [&] { Phone::I->View()->Push("Страница", sell); }},
        {"an alert", [&] { Phone::I->Alert("Вопрос", "", {{"Продать", [&] { ++sold; }}}); }},
        {"a menu", [&] { IosSheet::Actions("", "", {{"Продать", [&] { ++sold; }}}); }},
    };
    for (auto& [what, open] : windows) {
        int opened = 0;
        OpenPage([&](Ui& ui) {
            auto count = [&] { ++opened, open(); };
            // So high that the spot of the selling button falls on it: one place opens the window
            // and then sells in it.
            ui.Button("Открыть", count, {.h = 700});
        });
        // Opened directly this first time, just to learn where the selling button comes to lie.
        open();
        driver.Wait(1);
        const auto canvas = U::RootCanvas(Phone::I);
        // PixelOf gives screen pixels counted from below. Divided by the scale they become canvas
        // units, and y is turned over because the driver counts from above.
        const auto middle =
            ScreenReader::PixelOf(*ScreenReader::FindText("Продать")) * (1 / canvas->ScaleFactor());
        const Engine::Vec2 place{middle.x, canvas->Size().y - middle.y};
        driver.Tap("Продать");
        // exchange reads the counter and sets it back for the next check in one step.
        EXPECT_EQ(std::exchange(sold, 0), 1) << what;
        driver.Wait(1);
        for (double apart : {0.1, 0.25, 0.4}) {
            SCOPED_TRACE(what + std::string(" ") + std::to_string(apart));
            // The first tap opens the window and the second lands on its selling button, where it
            // must not count.
            tapTwice(place, apart);
            EXPECT_EQ(sold, 0);
            ASSERT_EQ(std::exchange(opened, 0), 1);
            // Now the first tap sells and closes the window, and the second falls on the opener
            // beneath, which must not open it again.
            tapTwice(place, apart);  // what lies below it isn't meant either
            EXPECT_EQ(std::exchange(sold, 0), 1);
            EXPECT_EQ(std::exchange(opened, 0), 0);
            driver.Wait(0.5);
        }
    }
}

// A filter leaves so little that the page comes down.
TEST_F(AppWindow, ADoubleTapOnAFilterPressesNothingAboveIt) {
    Unlock();
    // few is the selected segment and also decides the number of rows: 40 for the first, 1 for the
    // second.
    int sold = 0, picked = 0, few = 0;
    OpenPage([&](Ui& ui) {
        // Two high buttons above the filter. When the rows shrink to one, the page can't stay
        // scrolled, and a button comes down under the finger.
        for (int i = 0; i < 2; i++) ui.Button("Продать", [&] { sold++; }, {.h = 330});
        ui.Segments({"Все", "Мои"}, few, [&, again = ui.Refresh](int i) { few = i, picked++, again(); });
        for (int i = 0; i < (few ? 1 : 40); i++) ui.Label("Строка");
    });
    for (double apart : {0.25, 0.35, 0.45}) {
        few = picked = 0;
        // few was changed behind the page's back, so the long list has to be built again before
        // the swipe.
        Phone::I->RebuildAll();
        driver.Wait(0.5);
        driver.Swipe({215, 800}, {215, 450}, 1);
        driver.Wait(1);
        const auto canvas = U::RootCanvas(Phone::I);
        const auto middle =
            ScreenReader::PixelOf(*ScreenReader::FindText("Мои")) * (1 / canvas->ScaleFactor());
        const Engine::Vec2 place{middle.x, canvas->Size().y - middle.y};
        for (int i = 0; i < 2; i++, driver.Wait(apart)) driver.Tap(place);
        EXPECT_EQ(picked, 1);
        EXPECT_EQ(sold, 0) << apart;
        driver.Wait(1);
        // The same place once more after a pause. That it sells now proves that a button did lie
        // under the ignored tap.
        driver.Tap(place);
        EXPECT_EQ(std::exchange(sold, 0), 1) << "later it is meant";
    }
}

// The keyboard comes up over it.
TEST_F(AppWindow, AFieldThatIsTappedTwiceStaysEmpty) {
    Unlock();
    std::string typed;
    OpenPage([&](Ui& ui) {
        // Pushes the field down to where the keyboard will appear.
        ui.Space(550);
        ui.Input("Поиск", typed, [&](const std::string& text) { typed = text; });
    });
    driver.Tap("Поиск");
    driver.Wait(0.25);
    // This tap falls on a key that has just come up under the finger and must not type. The next
    // one at the same place does.
    driver.Tap(Engine::Vec2{215, 740});
    EXPECT_EQ(typed, "");
    driver.Tap(Engine::Vec2{215, 740});
    EXPECT_NE(typed, "") << "the first letter";
}

TEST_F(Sheets, ListenAtOnceElsewhere) {
    Unlock();
    int taps = 0;
    OpenPage([&](Ui& ui) {
        ui.Button("Открыть", [&] {
            Phone::I->Sheet("Лист", [&](Ui& sheet) {
                for (int i = 0; i < 12; ++i) sheet.Button("Ещё", [&] { ++taps; });
            });
        });
    });
    driver.Tap("Открыть");
    driver.Wait(0.3);
    // These taps come soon after the opening but at a place of their own, so none may be taken for
    // the second half of the tap that opened the sheet.
    for (int i = 0; i < 4; ++i) driver.Tap(Engine::Vec2{215, 700});
    EXPECT_EQ(taps, 4);
}

TEST_F(Sheets, AreAsHighAsTheirContent) {
    Unlock();
    auto height = [&](int rows) {
        auto sheet = Phone::I->Sheet("Проба", [=](Ui& ui) {
            for (int i = 0; i < rows; ++i) ui.Label("Строка");
        });
        driver.Wait(0.6);
        float result = Named("Sheet")->rect.Height();
        sheet->Close(true);
        return result;
    };
    // A single row gets the least height of 220, a dozen make the sheet grow, and two hundred stop
    // at nine tenths of the overlay and have to scroll.
    EXPECT_EQ(height(1), 220);
    EXPECT_GT(height(12), 300);
    EXPECT_NEAR(height(200), 0.9f * Phone::I->overlay->rect.Height(), 1);
}

TEST_F(Sheets, CloseByEveryWayUnlessLocked) {
    Unlock();
    auto open = [] { return Phone::I->Sheet("Проба", [](Ui& ui) { ui.Label("Внутри"); }); };
    auto locked = open()->Lock();
    driver.Wait(0.6);
    // Neither a tap beside the sheet nor Back may close it while it is locked. After Unlock the
    // same tap does.
    driver.Tap(Engine::Vec2{200, 100});
    Phone::I->Back();
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Внутри"));
    locked->Unlock();
    driver.Tap(Engine::Vec2{200, 100});
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Внутри"));
    // The handle outlives its sheet and reports that it is gone, so late code can ask before using
    // it.
    EXPECT_TRUE(locked->Dead());

    open();
    driver.Wait(0.6);
    driver.TapName("Close");
    driver.Wait(0.5);
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
    // The first round opens the bank from the home screen, the second finds it already open. Both
    // must clear away the sheet and the menu above it.
    for (auto* place : {"elsewhere", "in the open app"}) {
        SCOPED_TRACE(place);
        open();
        IosSheet::Actions("", "", {{"Ответить", {}}});
        driver.Wait(0.6);
        Phone::I->OpenApp(AppId::Bank);
        driver.Wait(0.6);
        EXPECT_TRUE(Phone::I->OpenSheets().empty());
        EXPECT_FALSE(driver.Sees("Ответить"));
    }
}

TEST_F(Sheets, AlertsAskAndActOnce) {
    Unlock();
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(0.6);
    int sold = 0;
    Phone::I->Alert("Продать?", "", {{"Отмена", {}, Btn::Ghost}, {"Продать", [&] { ++sold; }, Btn::Danger}});
    driver.Wait(0.5);
    driver.Tap(Engine::Vec2{200, 100});  // beside it: nothing
    Phone::I->Back();
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Продать?"));
    EXPECT_TRUE(Phone::I->OpenedApp());
    driver.Tap("Продать");
    // Comes while the alert is still leaving, and must not sell a second time.
    driver.Tap(Engine::Vec2{290, 500});
    driver.Wait(0.5);
    EXPECT_EQ(sold, 1);
    EXPECT_FALSE(driver.Sees("Продать?"));
}

TEST_F(Sheets, AToastStaysUntilItIsRead) {
    Unlock();
    // The longer the text, the longer it stays: the short one is still there after 2 seconds and
    // gone by 3.5, the long one is there after 7 and gone by 8.5.
    for (auto& [text, seconds] : {std::pair("Сохранено", 2.0),
                                  std::pair("Нет связи с сервером. Операция будет проверена, когда связь "
                                            "появится — если она не прошла, деньги вернутся автоматически",
                                            7.0)}) {
        Phone::I->Toast(text);
        driver.Wait(seconds);
        EXPECT_TRUE(driver.Sees(text));
        driver.Wait(1.5);
        EXPECT_FALSE(driver.Sees(text));
    }
}

TEST_F(Sheets, OnlyAnotherToastEndsOneEarly) {
    Unlock();
    Phone::I->Toast("Сохраняем…");
    driver.Wait(0.5);
    Phone::I->Toast("Уже занято", true);
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Сохраняем…"));
    EXPECT_TRUE(driver.Sees("Уже занято"));
    // An alert takes the screen but leaves the toast in place; only the newer toast above replaced
    // an older one.
    Phone::I->Alert("Готово", "");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Уже занято"));
}

TEST_F(Sheets, ActionsRunAfterTheChoice) {
    Unlock();
    std::string done;
    auto ask = [&] {
        IosSheet::Actions("Сообщение", "",
                          {{"Ответить", [&] { done += "r"; }}, {"Удалить", [&] { done += "d"; }, true}});
        driver.Wait(0.5);
    };
    ask();
    driver.Tap("Отмена");
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Ответить"));
    ask();
    driver.Tap("Удалить");
    driver.Wait(0.5);
    // Cancelling has added nothing, and the choice has run its own action once.
    EXPECT_EQ(done, "d");
}

TEST_F(Sheets, ALongPressIsNoTap) {
    Unlock();
    std::string log;
    OpenPage([&](Ui& ui) {
        auto row = ui.Card();
        ui.In(row).Label("Держи");
        // Guard takes both actions and gives back the one for the tap, which it holds back after a
        // long press.
        U::Clickable(row, LongPress::Guard(row, [&] { log += "tap "; }, [&] { log += "long "; }));
    });
    driver.Do("hold \"Держи\" 0.4");
    // 0.4 seconds is still a tap and 0.6 a long press. Letting go after the long one must not add
    // a tap to the log.
    driver.Do("hold \"Держи\" 0.6");
    driver.Tap("Держи");
    EXPECT_EQ(log, "tap long tap ");
}

TEST_F(Rebuilding, LetsAFlickOfASheetRunOut) {
    Unlock();
    int builds = 0;
    const auto open = [&] {
        auto sheet = Phone::I->Sheet("Список", [&](Ui& ui) {
            ++builds;
            for (int i = 0; i < 200; ++i) ui.Label("Строка " + std::to_string(i));
        });
        driver.Wait(0.6);
        // A swipe this quick leaves the list gliding when the rebuild is asked for below.
        driver.Swipe({200, 800}, {200, 400}, 0.1);
        builds = 0;
        sheet->Rebuild();  // the server has answered
        return sheet;
    };
    auto content = [] { return ScreenReader::FindText("Строка 5")->Parent()->rect.Position().y; };
    auto sheet = open();
    const float before = content();
    driver.Wait(0.3);
    EXPECT_GT(content(), before + 100) << "it goes on";
    // The rebuild waits until the list has come to rest, as new rows would stop it halfway; then
    // it happens once.
    EXPECT_EQ(builds, 0);
    driver.Wait(3);
    EXPECT_EQ(builds, 1);
    sheet->Close();
    driver.Wait(0.5);

    // Closed with a rebuild still waiting, which has to be dropped along with the sheet.
    open()->Close();
    driver.Wait(3);
    EXPECT_EQ(builds, 0) << "nobody sees it any more";
}

// Nothing is rebuilt under a player who types; a sheet that asked twice is rebuilt once afterwards.
TEST_F(Rebuilding, WaitsForTheEndOfTyping) {
    Unlock();
    int builds = 0;
    std::string typed;
    auto sheet = Phone::I->Sheet("Имя", [&](Ui& ui) {
        ++builds;
        ui.Input("Как вас зовут?", typed, [&](const std::string& text) { typed = text; });
    });
    driver.Wait(0.6);
    builds = 0;
    driver.Tap("Как вас зовут?");
    driver.Do("type \"Ольга!\"");
    driver.Do("key backspace");
    EXPECT_EQ(typed, "Ольга");
    // Both requests come while the field has the keyboard. They are remembered as one and carried
    // out when typing ends.
    sheet->Rebuild();
    sheet->Rebuild();
    driver.Wait(1);
    EXPECT_EQ(builds, 0);
    driver.Tap("Готово");
    driver.Wait(0.1);
    EXPECT_EQ(builds, 1);
}

TEST_F(Rebuilding, WaitsForTheFinger) {
    Unlock();
    int taps = 0;
    OpenPage([&](Ui& ui) { ui.Button("Купить", [&] { ++taps; }); });
    for (int i = 0; i < 5; ++i) {
        // The finger stays down for a tenth of a second while a rebuild is due. A button replaced
        // in between would never get the release, and the tap would be lost.
        driver.Do("down \"Купить\"");
        Game::MarkChanged();  // the list came from the server just now
        driver.Wait(0.1);
        driver.Do("up");
        driver.Wait(0.5);
    }
    EXPECT_EQ(taps, 5);
}

TEST_F(Rebuilding, LetsAPageGlideToItsEnd) {
    Unlock();
    int builds = 0;
    OpenPage([&](Ui& ui) {
        ++builds;
        for (int i = 0; i < 200; ++i) ui.Label("Строка " + std::to_string(i));
    });
    auto place = [] { return ScreenReader::FindText("Строка 5")->Parent()->rect.Position().y; };
    driver.Swipe({200, 800}, {200, 300}, 0.1);
    builds = 0;
    // Taken as the finger lifts, with the page still in full glide. The change that follows may
    // neither stop it nor build before it rests.
    const float atOnce = place();
    Game::MarkChanged();
    driver.Wait(0.5);
    EXPECT_GT(place(), atOnce + 300);
    EXPECT_EQ(builds, 0);
    driver.Wait(3);
    EXPECT_EQ(builds, 1);
}

// The server often answers while the page still fades in.
TEST_F(Rebuilding, DoesNotCutAPagesEntranceShort) {
    Unlock();
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(0.6);
    Phone::I->View()->Push("Проба", [](Ui& ui) {
        for (int i = 0; i < 12; ++i) ui.Label("Строка " + std::to_string(i));
    });
    driver.Wait(0.3);
    auto seen = [] { return ScreenReader::FindText("Строка 4")->Get<Engine::Group>()->Alpha(); };
    const float before = seen();
    // Makes sure that the row was caught in the middle of its fade; fully visible, it would prove
    // nothing.
    ASSERT_LT(before, 0.9f);
    Phone::I->RefreshNow();
    // The rebuilt row goes on from the opacity of the old one, neither starting again from nothing
    // nor jumping to full.
    EXPECT_NEAR(seen(), before, 0.1f);
    driver.Wait(1);
    EXPECT_EQ(seen(), 1);
}

TEST_F(AppWindow, ACarouselStaysWhereItsPlayerLeftIt) {
    ObjectRef strip;
    Action refresh;
    OpenPage([&](Ui& ui) {
        refresh = ui.Refresh;
        // Assigned again at each build, so the checks below look at the strip that is on the
        // screen now.
        strip = ui.Carousel(100);
        for (int i = 0; i < 9; i++) U::LE(U::New("Item", strip), 100, 100);
    });
    driver.Wait(0.2);
    // Sets the speed directly in place of a swipe; a negative x carries the strip to the left.
    strip->Parent()->Parent()->Get<Engine::ScrollView>()->velocity = {-900, 0};
    driver.Wait(1);
    const float left = strip->rect.Position().x;
    ASSERT_LT(left, -20);
    refresh();
    driver.Wait(0.3);
    EXPECT_NEAR(strip->rect.Position().x, left, 1);

    // A newly registered player begins at the start of the strip: the kept place belonged to the
    // one before.
    Game::Register("Котова", "Анна", "Олеговна", 0, 0, "");
    refresh();
    driver.Wait(0.3);
    EXPECT_NEAR(strip->rect.Position().x, 0, 1);
}
