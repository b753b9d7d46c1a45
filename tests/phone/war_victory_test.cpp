// The end of a clubs' battle over the whole phone. With SHOTS=DIR in the environment it leaves pictures of
// its stages there.
#include "Apps/ClubWar/ClubWarApp.h"
#include "Apps/ClubWar/WarVictory.h"
#include "Engine/Json.h"
#include "Net/Link/Events.h"
#include "phone_in_hand.h"

namespace {

// Checks the show that ends a clubs' battle by handing the phone the same kind of event the server
// sends and reading the screen. End makes a battle between two fixed clubs, where winner 1 is the
// first, 2 the second and 0 a draw; Push writes it as JSON and passes it to Net::Handle. Shots
// lets nine seconds go by, so the late stages are on the screen when the texts are looked for. The
// colours of the two clubs are checked apart, without a phone.
class Victory : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
    }
    static NWarEnd End(int64_t id, int32_t winner) {
        NWarEnd end{.id = id, .city = "Нижний Новгород", .winner = winner};
        end.a = {
            .club = "a", .name = "Северные Волки", .tag = "NORTH", .color = "#3B82F6", .score = 1'284'350};
        end.b = {.club = "b", .name = "Медведи", .tag = "БЕР", .color = "#22C55E", .score = 984'120};
        end.tier = "Город-миллионник";
        end.bonus = 5;
        end.clubPrize = 15'000'000;
        end.eachPrize = 600'000;
        return end;
    }
    static void Push(const NWarEnd& end) {
        Net::Handle({.type = "warend", .text = Engine::Json::Write(end), .refId = end.id});
    }
    void Shots(const std::string& name) {
        const auto* folder = std::getenv("SHOTS");
        double at = 0;
        // Moments counted from the call, so the wait is the difference: 0.25, then 0.45, then 0.5.
        // The time passes whether or not pictures are taken. The one at 1.2 seconds gets the
        // ending _12.
        for (double then : {0.25, 0.7, 1.2, 3.0, 9.0}) {
            driver.Wait(then - at);
            at = then;
            if (folder)
                driver.Shot(std::string(folder) + "/" + name + "_" + std::to_string(int(10 * at)) + ".png");
        }
    }
};

TEST_F(Victory, TellsWhoHasWonWhatAndIsShownOnce) {
    // The broken message has the same id as the whole one below, which must still be shown: a
    // battle that couldn't be read doesn't count as seen.
    Net::Handle({.type = "warend", .text = "{\"id\":", .refId = 1});
    driver.Wait(0.5);
    EXPECT_FALSE(Stage::Top()) << "half a message";

    Push(End(1, 1));
    Shots("won");
    for (auto text : {"ПОБЕДА!", "ВОЙНА КЛУБОВ · НИЖНИЙ НОВГОРОД", "[NORTH] Северные Волки",
                      "захватил Нижний Новгород!", "Город-миллионник: участники клуба получают +5% к доходу"})
        EXPECT_TRUE(driver.Sees(text)) << text;
    EXPECT_TRUE(Named("Salute"));
    EXPECT_FALSE(driver.Sees("удержание"));
    driver.Tap("УРА!");
    driver.Wait(0.5);
    EXPECT_FALSE(Stage::Top());
    Push(End(1, 1));
    driver.Wait(0.5);
    EXPECT_FALSE(Stage::Top()) << "the same battle again";
}

TEST_F(Victory, OfADefenderBringsHalf) {
    auto end = End(2, 2);
    end.kept = end.b.defender = true;
    // Without a bonus of its own the city's tier isn't named; the general line about 3% for each
    // city stands there instead.
    end.bonus = 0;
    Push(end);
    Shots("kept");
    // The prize of 600'000 for each fighter is halved for holding the city, hence 300 thousand.
    for (auto text : {"[БЕР] Медведи", "удержал Нижний Новгород!", "бойцу +300 тыс ₽ (удержание — половина)",
                      "Участники клуба получают +3% к доходу за каждый город"})
        EXPECT_TRUE(driver.Sees(text)) << text;
    // With the nine seconds of Shots, the show has had 26 to end without a touch.
    driver.Wait(17);
    EXPECT_FALSE(Stage::Top()) << "it ends by itself";
}

// Gold is also what a club has that chose none.
TEST(BattleColors, TellTheTwoClubsApart) {
    using App = ClubWarApp;
    // The second club keeps its colour if it differs from the first one's. If they match it turns
    // blue, or gold when blue is the colour they share. An empty colour counts as gold, so it
    // clashes with #D4A017, and capitals make no difference.
    const struct {
        const char *a, *b;
        Color second;
    } cases[] = {
        {"#EF4444", "#F97316", U::Hex("#F97316")},
        {"", "", App::Blue},
        {"#EF4444", "#EF4444", App::Blue},
        {"", "#D4A017", App::Blue},
        {"#d4a017", "#D4A017", App::Blue},
        {"#3B82F6", "#3B82F6", App::Gold},
        {"#3B82F6", "", App::Gold},
    };
    for (auto& [a, b, second] : cases)
        EXPECT_EQ(App::ColB({.color = a}, {.color = b}), second) << a << " and " << b;
}

TEST_F(Victory, IsNobodysInADraw) {
    Push(End(3, 0));
    driver.Wait(1);
    // Back during the show doesn't close it: the texts below are still found nine seconds later.
    // The next Back does.
    Phone::I->Back();
    Shots("draw");
    for (auto text : {"НИЧЬЯ", "[NORTH] и [БЕР]", "Нижний Новгород остаётся свободным", "Ждём реванша"})
        EXPECT_TRUE(driver.Sees(text)) << text;
    for (auto text : {"доходу", "Общак"}) EXPECT_FALSE(driver.Sees(text)) << text;
    EXPECT_FALSE(Named("Salute"));
    Phone::I->Back();
    driver.Wait(0.5);
    EXPECT_FALSE(Stage::Top());

    // In a draw the city stays with the side that defended it; without a defender, as above, it
    // stays free.
    auto held = End(4, 0);
    held.a.defender = true;
    Push(held);
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Нижний Новгород остаётся у хозяина"));
}

}  // namespace
