// Lists that change by themselves while a finger is on its way.
#include "Apps/Bank/BankApp.h"
#include "Apps/Gos/GosApp.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/ListenSoon.h"
#include "phone_in_hand.h"

namespace {

// Its page is built from ids, so a test changes ids, calls RefreshNow and gets other rows in the
// same place. What the buttons were told is kept in taken and filtered, which the tests compare
// after each press.
class ListInHand : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
    }
    void Show() {
        OpenPage([this](Ui& ui) {
            ui.Button("Фильтр", [this] { filtered++; });
            for (int id : ids) {
                Ui card = ui.In(ui.Card());
                // The name carries the id, so a request keeps its name through a rebuild even when
                // it comes to lie elsewhere.
                card.Root->SetName("Request" + std::to_string(id));
                // The id is captured by value, because the loop is long over when the tap comes.
                card.Button("Принять " + std::to_string(id), [this, id] { taken.push_back(id); });
            }
        });
    }
    // Where something lies now, in units from the upper left corner: a thumb aims at that.
    static Engine::Vec2 PlaceOf(Engine::Object& what) {
        // Pixels are divided by the canvas scale to get units, and y is turned round because it is
        // counted from below there. On a canvas 900 units high, a middle at y 700 becomes 200 from
        // the top.
        const auto canvas = U::RootCanvas(Phone::I);
        const auto middle = ScreenReader::PixelOf(what) * (1 / canvas->ScaleFactor());
        return {middle.x, canvas->Size().y - middle.y};
    }
    // The text has to be on the page at this moment, as the result of the search is dereferenced
    // at once.
    static Engine::Vec2 PlaceOf(const std::string& text) { return PlaceOf(*ScreenReader::FindText(text)); }
    void Down(Engine::Vec2 place) {
        driver.Do("down " + std::to_string(place.x) + " " + std::to_string(place.y));
    }
    // Takes a place and not a text, so the finger comes down where something used to lie, whatever
    // lies there now. Tests that need a longer hold use Down and lift the finger themselves.
    void Press(Engine::Vec2 place) {
        Down(place);
        driver.Wait(0.12);
        driver.Do("up");
    }

    std::vector<int> ids{1, 2, 3}, taken;
    int filtered = 0;
};

}  // namespace

TEST_F(ListInHand, WhatHasMovedUpTakesNoTapThatWasMeantForAnother) {
    Show();
    // Each round starts from three rows that have lain still for a second. Then row 1 goes, row 2
    // moves up into its place, and the finger lands there up to 0.4 seconds later without effect.
    for (const double late : {0.05, 0.15, 0.3, 0.4}) {
        ids = {1, 2, 3};
        Phone::I->RefreshNow();
        driver.Wait(1);
        // Both places are read before the list changes, as a player aims at what he still sees.
        const auto first = PlaceOf("Принять 1"), filter = PlaceOf("Фильтр");
        ids = {2, 3};
        Phone::I->RefreshNow();
        driver.Wait(late);
        Press(first);
        EXPECT_EQ(taken, std::vector<int>{}) << late;
        Phone::I->RefreshNow();  // something else has changed: that does not wake it
        driver.Wait(0.02);
        const int before = filtered;
        // The filter button stands above the cards, so losing a row does not shift it and it has
        // to answer at once.
        Press(filter);
        EXPECT_EQ(filtered, before + 1) << "what lies above has not moved";
        driver.Wait(0.6);
        // The same place answers after the pause, and now it belongs to request 2.
        Press(first);
        EXPECT_EQ(taken, std::vector<int>{2});
        taken.clear();
    }
}

TEST_F(ListInHand, WhatHasNotMovedListensAtOnce) {
    Show();
    const auto first = PlaceOf("Принять 1");
    // The new row comes at the end, so those before it keep their places and need no pause.
    ids = {1, 2, 3, 4};
    Phone::I->RefreshNow();
    driver.Wait(0.05);
    Press(first);
    EXPECT_EQ(taken, std::vector<int>{1});

    // Far down the list holds its place while others come above.
    for (int id = 5; id < 30; id++) ids.push_back(id);
    Phone::I->RefreshNow();
    driver.Wait(1);
    driver.Swipe({200, 800}, {200, 300}, 0.3);
    driver.Wait(3);
    // Looks for the first request that lies at 400 units or lower. A number above 4 means that
    // requests 2 to 4 have gone up past that height, so there are rows above the one to be
    // pressed.
    int read = 2;
    while (PlaceOf("Принять " + std::to_string(read)).y < 400) read++;
    ASSERT_GT(read, 4);
    const auto place = PlaceOf("Принять " + std::to_string(read));
    // Request 0 comes in above everything. The place was read before that, so the press hits the
    // same request only if the list makes up for the added height.
    ids.insert(ids.begin(), 0);
    Phone::I->RefreshNow();
    driver.Wait(0.05);
    Press(place);
    // The 1 is still there from the first half of the test.
    EXPECT_EQ(taken, (std::vector<int>{1, read}));
}

TEST_F(ListInHand, WhatThePlayerHasChosenListensAtOnce) {
    int filter = 0;
    OpenPage([&](Ui& ui) {
        // The refresh function is copied into the handler, which runs after the builder has
        // returned. The filter is a local of the test, taken by reference, so each rebuild reads
        // the latest choice.
        ui.Segments({"Все", "Чётные"}, filter, [&, refresh = ui.Refresh](int picked) {
            filter = picked;
            refresh();
        });
        for (int id : ids) {
            // With the second segment picked, odd ids are left out: of 1, 2 and 3 only 2 remains,
            // and it moves up to where 1 was.
            if (filter && id % 2) continue;
            Ui card = ui.In(ui.Card());
            card.Root->SetName("Request" + std::to_string(id));
            card.Button("Принять " + std::to_string(id), [this, id] { taken.push_back(id); });
        }
    });
    const auto first = PlaceOf("Принять 1");
    Press(PlaceOf("Чётные"));
    // A quarter of a second is less than the 0.4 after which a row that moved by itself is still
    // deaf in the first test. The press below can therefore count only because the player caused
    // the change.
    driver.Wait(0.25);  // the plate has slid there
    ASSERT_FALSE(driver.Sees("Принять 1"));
    Press(first);
    EXPECT_EQ(taken, std::vector<int>{2});
}

TEST_F(ListInHand, WhatShinesAndWandersIsNoRow) {
    int tapped = 0;
    float place = 0;
    OpenPage([&](Ui& ui) {
        auto card = U::Img(ui.Root, Engine::Black, 0, "Card");
        U::LE(card, 60);
        // Each build puts the glow 30 units further on, while the button below keeps its place. If
        // the glow were taken for a row that moved, the button would miss presses that come 0.02
        // seconds after a refresh.
        place += 30;
        U::Place(U::Img(card, Engine::White, 0, "Glow2"), 0, 1, 30, -place, 40, 20);
        ui.Button("Дальше", [&] { tapped++; });
    });
    for (int i = 1; i <= 5; i++) {
        Phone::I->RefreshNow();
        driver.Wait(0.02);
        Press(PlaceOf("Дальше"));
        EXPECT_EQ(tapped, i);
    }
}

TEST_F(ListInHand, APressCountsAsThePageListenedWhenItBegan) {
    Show();
    const auto first = PlaceOf("Принять 1");
    Down(first);
    // The page is told to wait while the finger is already down. The press began before that, so
    // lifting the finger 0.1 seconds later still counts.
    ListenSoon(Phone::I->apps, 0.28f);
    driver.Wait(0.1);
    driver.Do("up");
    EXPECT_EQ(taken, std::vector<int>{1});
    driver.Wait(0.2);
    // This press begins 0.2 seconds after the lift and ends at 0.5. By then the page may listen
    // again, but the press began too early and is lost.
    Down(first);  // what it lies on was built anew when the finger lifted
    driver.Wait(0.3);
    driver.Do("up");
    EXPECT_EQ(taken, std::vector<int>{1});
    driver.Wait(0.1);
    Press(first);
    EXPECT_EQ(taken, (std::vector<int>{1, 1}));
}

TEST_F(ListInHand, AFineThatIsGoneDoesNotLetTheNextOneBePaid) {
    Game::S->account = 1'000'000;
    // With an accountant the fines would not wait for the player.
    Game::S->accountant = false;
    for (int32_t id : {1, 2, 3})
        Game::S->fines.push_back(std::make_shared<Fine>(Fine{id, "Превышение скорости", 500, Game::Now()}));
    OpenPage(GosApp::FinesPage, AppId::Gos);
    // The place of the first fine's button is kept, and after the erase the second fine's button
    // comes to lie there.
    const auto pay = PlaceOf(Named("Fine1")->GetInside<Engine::Button>().front()->object());
    Game::S->fines.erase(Game::S->fines.begin());
    Phone::I->RefreshNow();
    driver.Wait(0.1);
    Press(pay);
    // Two fines are left because the list itself lost one; a third missing one would mean that the
    // early press had paid.
    EXPECT_EQ(Game::S->fines.size(), 2u);
    driver.Wait(0.6);
    Press(pay);
    EXPECT_EQ(Game::S->fines.size(), 1u);
}

TEST_F(ListInHand, TheBanksHistoryStaysWhereOneReads) {
    // Row i is i minutes old, so the history runs from the newest to the oldest and row 25 lies
    // well down the list.
    for (int i = 0; i < 50; i++)
        Game::S->txns.push_back(
            std::make_shared<Txn>(Txn{"Строка " + std::to_string(i), -100, Game::Now() - 60 * i}));
    OpenPage(BankApp::HistoryPage, AppId::Bank);
    driver.Swipe({200, 800}, {200, 200}, 0.3);
    driver.Swipe({200, 800}, {200, 200}, 0.3);
    driver.Wait(3);
    const auto read = PlaceOf("Строка 25");
    // The new entry goes to the front, where the newest belongs, and so adds height above the row
    // that is being read.
    Game::S->txns.insert(Game::S->txns.begin(), std::make_shared<Txn>(Txn{"Новая", 100, Game::Now()}));
    Phone::I->RefreshNow();
    driver.Wait(0.6);
    EXPECT_NEAR(PlaceOf("Строка 25").y, read.y, 1);
}
