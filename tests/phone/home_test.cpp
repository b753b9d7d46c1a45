// The lock screen, the home screen and the way into every app.
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Places.h"
#include "phone_in_hand.h"

using LockScreen = PhoneInHand;
using HomeScreen = PhoneInHand;

TEST_F(LockScreen, FollowsTheFingerAndOpensOnlyAfterAFullSwipe) {
    // The swipe falls short, so the screen must slide back to 0 and stay locked.
    driver.Swipe({200, 700}, {200, 600}, 0.3);  // 100 units
    driver.Wait(0.5);
    EXPECT_TRUE(Phone::I->IsLocked());
    EXPECT_EQ(Phone::I->lock->rect.Position().y, 0);
    driver.Swipe({200, 500}, {200, 700}, 0.3);  // downwards it does not move
    EXPECT_EQ(Phone::I->lock->rect.Position().y, 0);
    // 140 units upwards open it where 100 did not, so the threshold lies between the two.
    driver.Swipe({200, 700}, {200, 560}, 0.3);
    driver.Wait(0.6);
    EXPECT_FALSE(Phone::I->IsLocked());
}

TEST_F(LockScreen, OpensOnceHoweverOftenItIsTapped) {
    int opened = 0;
    Replace(PhoneHooks::AfterUnlock, [&] { ++opened; });
    // No wait stands between the taps, so the later ones come while the first unlock is still
    // under way.
    for (int i = 0; i < 4; ++i) driver.Tap(Engine::Vec2{200, 500});
    driver.Wait(1);
    EXPECT_EQ(opened, 1);
    // A home screen set up twice would show as a second active widget among its children.
    int banks = 0;
    for (auto& child : Phone::I->home->Children())
        banks += child->Name() == "BankWidget" && child->ActiveSelf();
    EXPECT_EQ(banks, 1);
}

TEST_F(LockScreen, ShowsTheNewestNotesAndCountsTheRest) {
    // Notes 0 to 6 make seven: the newest three, 6, 5 and 4, are shown, and the other four are
    // only counted.
    for (int i = 0; i < 7; ++i) Game::Notify(AppId::Market, "Заметка " + std::to_string(i), "Текст");
    // Without previews the text of a note gives way to a general word. The lock screen is shown
    // anew afterwards so that it takes up the setting.
    Game::S->previews = false;
    Phone::I->ShowLock();
    driver.Wait(0.1);
    EXPECT_TRUE(driver.Sees("Заметка 6"));
    EXPECT_TRUE(driver.Sees("Заметка 4"));
    EXPECT_FALSE(driver.Sees("Заметка 3"));
    EXPECT_TRUE(driver.Sees("Ещё 4 уведомления"));
    EXPECT_FALSE(driver.Sees("Текст"));
    EXPECT_TRUE(driver.Sees("Уведомление"));
}

// After an absence the server pays seconds later.
TEST_F(LockScreen, ItsWidgetsGoOn) {
    // The account changes without any call to the phone, so the widget has to notice it by itself
    // within the wait.
    Game::S->account = 7'000'000;
    driver.Wait(1.5);
    EXPECT_TRUE(driver.Sees("7 млн ₽"));
}

TEST_F(LockScreen, SpellsTheDate) {
    // Weekdays count from 0 for Sunday, while months and days count from 1.
    EXPECT_EQ(Phone::RusDate({.year = 2024, .month = 1, .day = 1, .weekday = 0}), "Воскресенье, 1 января");
    EXPECT_EQ(Phone::RusDate({.year = 2025, .month = 3, .day = 3, .weekday = 1}), "Понедельник, 3 марта");
}

TEST_F(HomeScreen, OpensEveryAppFromItsPlaceAndComesBack) {
    Unlock();
    // A set, so an app that stands in two places counts once and the size tells how many apps can
    // be reached.
    std::set<AppId> places{Dock.begin(), Dock.end()};
    // Negative entries of the grid are not apps and are skipped; what lies in the folders is added
    // separately.
    for (int32_t entry : HomeGrid)
        if (entry >= 0) places.insert(static_cast<AppId>(entry));
    for (auto& folder : Folders()) places.insert(folder.apps.begin(), folder.apps.end());
    EXPECT_EQ(places.size(), AppCount - 1u);  // all but the logistics, which live in another app
    for (int32_t i = 0; i < AppCount; ++i) {
        auto id = static_cast<AppId>(i);
        SCOPED_TRACE(AppName(id));
        Phone::I->OpenApp(id);
        driver.Wait(0.6);
        // Logistics has no screen of its own: opening it leads to VodivOvod, whose title is then
        // expected.
        auto expected = id == AppId::Logistic ? AppId::VodivOvod : id;
        ASSERT_EQ(Phone::CurrentApp(), expected);
        EXPECT_TRUE(driver.Sees(Phone::I->AppOf(expected)->Title()));
        EXPECT_FALSE(driver.Sees("Ошибка интерфейса"));
        EXPECT_FALSE(Phone::I->home->Active());  // it costs nothing now
        // Leaves the app again, as the next round has to start from the home screen.
        driver.Key(Engine::Key::Escape);
        driver.Wait(0.5);
        ASSERT_FALSE(Phone::CurrentApp());
        EXPECT_TRUE(Phone::I->home->Active());
    }
}

TEST_F(HomeScreen, FoldersOpenCloseAndLeadToTheirApps) {
    Unlock();
    // While the folder is closed, IconOf answers with a Box, and once it is open with the app's
    // own Glyph. Code that takes a position from it gets a different object before and after the
    // opening.
    EXPECT_EQ(Phone::I->IconOf(AppId::Safe)->Name(), "Box");
    driver.Tap("Сервисы");
    driver.Wait(0.5);
    EXPECT_EQ(Named("Panel")->rect.Height(), 456);
    EXPECT_EQ(Phone::I->IconOf(AppId::Safe)->Name(), "Glyph");
    driver.Tap("Сервисы");  // the title lies on the dim ground: it closes
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Сейф"));
    driver.Tap("Улица");
    driver.Wait(0.5);
    // With a folder open and no app, Escape closes the folder.
    driver.Key(Engine::Key::Escape);
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Темки"));
    EXPECT_FALSE(Phone::CurrentApp());
    driver.Tap("Улица");
    driver.Wait(0.5);
    driver.Tap("Темки");
    driver.Wait(0.6);
    EXPECT_EQ(Phone::CurrentApp(), AppId::Crime);
    Phone::I->GoHome();
    driver.Wait(0.5);
    driver.Tap("Улица");
    // No wait since the tap, so the app arrives while the folder is still opening; the folder must
    // be gone at once and not stay above the app.
    Phone::I->OpenApp(AppId::Bank);  // from a banner
    EXPECT_FALSE(Named("FolderOpen"));
}

TEST_F(HomeScreen, AnIconListensWithItsNameAndItsBadge) {
    Unlock();
    int icons = 0;
    // Asks what a tap on the middle of a name or badge would hit. The target must belong to the
    // picture, or else a tap there would not open the app.
    const auto check = [&](Engine::Object& icon) {
        const auto picture = icon.Find("Glyph") ? icon.Find("Glyph") : icon.Find("Box");
        for (auto& part : icon.Children()) {
            if (part->Name() != "Text" && part->Name() != "Badge") continue;
            const auto target = Engine::Input::TargetAt(ScreenReader::PixelOf(*part));
            EXPECT_TRUE(target && target->IsInside(*picture)) << icon.Name() << " " << part->Name();
            icons++;
        }
    };
    for (auto& icon : Named("Page0")->Children()) check(*icon);
    for (auto& icon : Named("Dock")->Children())
        if (icon->Name().starts_with("Icon_")) check(*icon);
    // Counts the parts checked, not the icons, and so proves that the loops found something: 2 ·
    // 16 + 4 = 36.
    EXPECT_EQ(icons, 2 * 16 + 4);
    TapTwice("Телега");
    EXPECT_EQ(Phone::CurrentApp(), AppId::Chat);
}

TEST_F(HomeScreen, BadgesCountWhatWaits) {
    Unlock();
    auto& s = *Game::S;
    s.unseenBank = 2;
    auto loan = std::make_shared<Loan>();
    loan->overdue = 1000;
    loan->overdueDays = 5;
    s.loans = {loan};
    s.arrested = true;
    // Stands at the edge: one more makes 100, which BadgeCount returns in full while the screen
    // shows 99+.
    s.unseenGos = 99;
    s.fines.push_back(std::make_shared<Fine>());
    auto insured = std::make_shared<Car>(), uninsured = std::make_shared<Car>();
    insured->osagoUntil = 1e12;
    uninsured->taxDebt = 500;
    s.cars = {insured, uninsured};
    // The overdue loan and the arrest together add only 1 to the two unseen entries.
    EXPECT_EQ(Phone::BadgeCount(AppId::Bank), 3);
    // Here too the fine and the tax debt together add 1 to the 99.
    EXPECT_EQ(Phone::BadgeCount(AppId::Gos), 100);
    // Of the two cars only the one without insurance counts.
    EXPECT_EQ(Phone::BadgeCount(AppId::Docs), 1);
    EXPECT_EQ(Phone::BadgeCount(AppId::Taxi), 0);
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("99+"));
    EXPECT_TRUE(driver.Sees("Счёт арестован"));
    // The state is changed directly again, and the warning has to leave the home screen without a
    // refresh from the test.
    s.loans.clear();
    s.arrested = false;
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Счёт арестован"));
    Phone::I->OpenApp(AppId::Gos);
    // Opening the app marks its entries as seen.
    EXPECT_EQ(s.unseenGos, 0);
}

TEST_F(HomeScreen, NamesOfUnknownAppsAreHarmless) {
    EXPECT_EQ(AppTitle(AppId::Qel), "QEL");
    // The first value past the end and the one before the start both fall back to the settings'
    // title, so a bad number from outside the enum still gives a text.
    EXPECT_EQ(AppTitle(static_cast<AppId>(AppCount)), "Настройки");
    EXPECT_EQ(AppTitle(static_cast<AppId>(-1)), "Настройки");
}

TEST_F(HomeScreen, FitsEveryScreen) {
    struct Case {
        int width, height;
        bool framed;
    };
    Unlock();
    driver.Wait(1);
    // The two sizes with a frame are wide for their height, 1600x2560 and 1280x800; the tall ones,
    // down to 1080x2170, fill the screen. The first size comes again at the end, to check the way
    // back from the smallest.
    for (auto [width, height, framed] : {Case{1080, 2400, false},
                                         {1600, 2560, true},
                                         {1280, 800, true},
                                         {1080, 2170, false},
                                         {450, 976, false},
                                         {1080, 2400, false}}) {
        SCOPED_TRACE(std::to_string(width) + "x" + std::to_string(height));
        Engine::App::Resize(width, height);
        driver.Wait(0.2);
        EXPECT_EQ(Phone::I->Framed(), framed);
        // A change of size may leave the phone locked, and the home screen has to be open to be
        // measured.
        if (Phone::I->IsLocked()) Unlock();
        auto dock = Named("Dock")->rect.WorldBounds(), search = Named("Search")->rect.WorldBounds();
        auto lowest = Named("Folder_Бизнес")->rect.WorldBounds(),
             screen = Phone::I->screen->rect.WorldBounds();
        // World y grows upwards, so y is the lower edge and Top() the upper one. From top to
        // bottom come the last folder, the search and the dock, with one unit of tolerance for the
        // folder.
        EXPECT_GE(lowest.y, search.Top() - 1);
        EXPECT_GE(search.y, dock.Top());
        EXPECT_GE(dock.x, screen.x);
        EXPECT_LE(dock.Right(), screen.Right());
        EXPECT_GE(dock.y, screen.y);
    }
}
