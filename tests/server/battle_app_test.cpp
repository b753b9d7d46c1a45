// A battle of clubs, on the phone of one who fights in it.
#include "Apps/ClubWar/Arena.h"
#include "Apps/ClubWar/ClubWarApp.h"
#include "Apps/ClubWar/WarVictory.h"
#include "Engine/Files.h"
#include "Engine/Resources.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Net/Trade/WarNews.h"
#include "Net/Wire/WireWar.h"
#include "found_club.h"
#include "phone_here.h"
#include "source_file.h"

// Anna founds the Wolves, which the player joins, and Boris the Bears, which Vera joins. One of
// the clubs is given Kazan, a battle is ordered, and the war app opens while that battle is still
// to come.
class BattleOnPhone : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        DrawNoBattles(server);
        const auto wolves = Found(anna, "ВОЛКИ", "Ночные Волки", "#3B82F6");
        const auto bears = Found(boris, "БЕР", "Медведи", "#22C55E");
        vera.Post<NClubsRes>("/api/clubs/" + bears + "/join", NClubReq());
        bool joined = false;
        // The reply arrives by callback into a local variable, so SetUp has to wait for it before
        // it goes on. The war must be ordered after that: whoever joins once a battle is announced
        // may not fight in it.
        Net::Post<NClubsRes>("/api/clubs/" + wolves + "/join", NClubReq(),
                             [&](auto reply) { joined = reply->ok; });
        ASSERT_TRUE(Soon([&] { return joined; }));
        Order({"city", "Казань", defends ? wolves : bears});
        Order({"war", "10"});
        Phone::I->OpenApp(AppId::ClubWar);
    }
    std::string Found(FakePhone& who, const std::string& tag, const std::string& name,
                      const std::string& color) {
        who.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
        return FoundClub(who, {.name = name, .tag = tag, .color = color, .joinMode = 0}).club->id;
    }
    void Boost(FakePhone& who, int32_t kind, int64_t price) {
        EXPECT_TRUE(who.Pay<NWarRes>("/api/war/boost", NWarBoostReq{kind}, price).ok);
    }
    // The figure is pasted into the query because the name of a column can't be bound as a
    // parameter; pass it literals from the tests, such as "taps" or "pts".
    int64_t Fighter(const char* figure) {
        return server.Data()
            .Find(std::string("SELECT ") + figure + " FROM war_fighters WHERE player = ?", player)
            .Number(0);
    }
    // Members of the base are built first, so the server is running when these two phones are
    // made.
    FakePhone boris{server, "Борис"}, vera{server, "Вера"};
    bool defends = false;  // the player's club has the city
};

class DefenceOnPhone : public BattleOnPhone {
  protected:
    // Set in the constructor because SetUp, which runs after it, already chooses the owner of the
    // city by this flag.
    DefenceOnPhone() { defends = true; }
};

TEST_F(DefenceOnPhone, PromisesWhatKeepingACityPays) { EXPECT_TRUE(Sees("каждому бойцу 300 тыс")); }

TEST_F(BattleOnPhone, TapsBoostsAndACarCountAndAllSeeTheEnd) {
    ASSERT_TRUE(Sees("СКОРО"));
    EXPECT_TRUE(driver.Sees("ШТУРМ ГОРОДА"));
    EXPECT_TRUE(driver.Sees("ВАШ КЛУБ В БИТВЕ"));
    Shot("battle_soon");
    // A minute carries the phone from the announcement past the beginning.
    driver.Wait(60);
    ASSERT_TRUE(Sees("НАЖАТИЯ"));
    ASSERT_TRUE(Sees("Поехали!"));

    // Never fewer, whatever is under way
    int64_t most = 0;
    // Each tap is followed by 11 steps of 0.1 s. These 1.1 s keep within the one tap a second that
    // the server counts, so all 12 must be counted. The count is read at each step because a reply
    // from the server must not set it back for a moment.
    for (int tap = 0; tap < 12; tap++) {
        driver.TapName("TapWar");
        for (int part = 0; part < 11; part++) {
            driver.Wait(0.1);
            EXPECT_GE(WarNews::MyTaps(), most);
            most = WarNews::MyTaps();
        }
    }
    Shot("battle_taps");
    EXPECT_EQ(most, 12);
    ASSERT_TRUE(Soon([&] { return Fighter("taps") == 12; }));

    Boost(boris, 4, 50'000'000);
    // The Bears had no points before, so their score is what this boost brings: 9000.
    ASSERT_TRUE(Soon([] { return WarNews::View()->b.score == 9000; }));
    driver.Wait(0.3);
    if (auto* folder = std::getenv("SHOTS")) driver.Shot(std::string(folder) + "/battle_hit.png");

    const auto money = Game::Spendable();
    driver.Tap("Полная трибуна");
    driver.Wait(0.6);
    Shot("battle_boost");
    driver.Tap("Купить за");
    // 12 points of the taps and 700 of the boost for 5 million make 712.
    ASSERT_TRUE(Soon([&] { return Fighter("pts") == 712; }));
    EXPECT_EQ(Game::Spendable(), money - 5'000'000);
    EXPECT_TRUE(Sees("712"));

    const auto car = Game::NewCar(5, 2020, 1, 1000, 100);
    Game::S->cars.push_back(car);
    driver.Tap("В БОЙ");
    ASSERT_TRUE(Sees("Машина сгорит навсегда"));
    Shot("battle_cars");
    driver.Tap(Game::CarName(*car));
    driver.Wait(0.6);
    driver.Tap("В бой!");
    ASSERT_TRUE(Soon([&] { return !Game::CarById(car->id); }));
    // What a car brings depends on the car, so the test asks just for more than before.
    EXPECT_GT(Fighter("pts"), 712);
    EXPECT_TRUE(Game::S->offered.empty());
    Phone::I->Back();
    driver.Wait(1);
    driver.Swipe({200, 800}, {200, 200}, 0.3);
    Shot("battle_log");
    driver.Swipe({200, 800}, {200, 200}, 0.3);
    Shot("battle_tops");

    // With the seconds already spent since the beginning, this takes the battle past its ten
    // minutes.
    driver.Wait(550);
    ASSERT_TRUE(Sees("ПОБЕДА!"));
    driver.Wait(2);
    Shot("battle_victory");
    // The Bears had both the city and their 9000 points, so it is they who kept it; the player
    // sees their victory though his own club has lost.
    EXPECT_TRUE(driver.Sees("удержал Казань!"));
    driver.Tap("УРА!");
    driver.Wait(1);
    ASSERT_TRUE(Sees("СЛЕДУЮЩАЯ БИТВА"));
    EXPECT_FALSE(driver.Sees("ПОБЕДА!"));  // unless it is the card of the result, written smaller
    Shot("battle_over");
}

// The battle must begin on the screen even while a touch is held: the finger goes down before the
// start and is lifted after the phase has changed.
TEST_F(BattleOnPhone, BeginsAlsoUnderAFinger) {
    ASSERT_TRUE(Sees("СКОРО"));
    driver.Do("down 200 500");
    driver.Wait(60);
    ASSERT_TRUE(Soon([] { return WarNews::View()->phase == NWarView::Running; }));
    driver.Do("up");
    EXPECT_TRUE(Sees("НАЖАТИЯ"));
}

TEST_F(BattleOnPhone, ItsMusicGivesWay) {
    // Builds with sanitizers have no music of their own.
    const auto assets = Engine::Files::Data() + "/assets";
    // The test brings its own sound: a tone is written under the name of the battle's music, and
    // the resources are read from that folder until the last line of the test.
    Engine::Files::MakeFolder(assets + "/VendaroAudio");
    Engine::Files::Write(assets + "/VendaroAudio/war_main.ogg",
                         *Engine::Files::Read(SourceFile("tests/engine/fixtures/tone.ogg")));
    Engine::Resources::SetFolder(assets);
    ASSERT_TRUE(Sees("СКОРО"));
    // Two seconds pass before the question, so that music has time to start or to fall silent
    // after each change.
    const auto plays = [&] {
        driver.Wait(2);
        return Arena::music.Playing();
    };
    EXPECT_TRUE(plays());
    // Three things must silence it one after another: a sheet above the page, the setting and
    // another tab. After the first two are undone it has to play again, which shows that it was
    // paused and not lost.
    auto sheet = Phone::I->Sheet("Лист", [](Ui& ui) { ui.Sub("…"); });
    EXPECT_FALSE(plays());
    sheet->Close();
    EXPECT_TRUE(plays());
    Engine::Prefs::Set("war_music", 0);  // as the settings do
    EXPECT_FALSE(plays());
    Engine::Prefs::Set("war_music", 1);
    EXPECT_TRUE(plays());
    Phone::I->OpenTab(ClubWarApp::MapsTab);
    EXPECT_FALSE(plays());
    Engine::Resources::SetFolder("");
}

// The card is shown directly, without a battle: 100 to 100 with no winner named. The Bears are
// marked as the defender, so the city stays theirs and no prize for a treasury is mentioned.
TEST_F(BattleOnPhone, ADrawIsCalm) {
    NWarEnd end{.id = 7, .city = "Казань"};
    end.a = {.tag = "ВОЛКИ", .color = "#3B82F6", .score = 100};
    end.b = {.tag = "БЕР", .color = "#22C55E", .score = 100, .defender = true};
    WarVictory::Show(end);
    driver.Wait(3);
    EXPECT_TRUE(driver.Sees("НИЧЬЯ"));
    EXPECT_TRUE(driver.Sees("Казань остаётся у хозяина"));
    EXPECT_FALSE(driver.Sees("Общак"));
    Shot("battle_draw");
    // Nobody taps the card; after 26 seconds in all it must have gone by itself.
    driver.Wait(23);
    EXPECT_FALSE(driver.Sees("НИЧЬЯ"));
}
