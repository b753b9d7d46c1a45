// The clubs' war on a phone: what another club does shows at once, and a task in a city is paid once.
#include "Apps/ClubWar/ClubTerritory.h"
#include "Apps/ClubWar/ClubWarApp.h"
#include "Game/War/Cities.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ClubPerks.h"
#include "Net/Trade/WarNews.h"
#include "UI/Online/MoscowTime.h"
#include "found_club.h"
#include "phone_here.h"

namespace {

// The player's own phone runs the app against a live server, while the fake phone anna leads a
// rival club founded in SetUp. The tests open a screen of the clubs' war, change something from
// outside through anna, a staff order or the database, and wait until WarNews and the screen show
// it. Those that need a club of their own call Join first, which puts the player into anna's.
class WarOnPhone : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        // Sent before the founding, so that the server knows her as a player of level 30 when she
        // asks for a club. With joinMode 0 the club takes Join's request without anyone's
        // approval.
        anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
        club = FoundClub(anna, {.name = "Северные", .tag = "NORTH", .joinMode = 0}).club->id;
    }
    void Join() {
        Net::Post<NClubsRes>("/api/clubs/" + club + "/join", NClubReq());
        // The answer to the post is not awaited here. The phone's own record is refreshed until it
        // names the club, as the screens go by that record.
        ASSERT_TRUE(Soon([&] {
            Net::RefreshMe();
            return Net::Me && Net::Me->clubId == club;
        }));
    }
    std::string club;
};

TEST_F(WarOnPhone, ShowsWhatOthersDeclareAtOnce) {
    Phone::I->OpenApp(AppId::ClubWar, ClubWarApp::MapsTab);
    ASSERT_TRUE(Sees("0 из 128 захвачено"));
    ASSERT_TRUE(Sees("Все города пока свободны"));
    // City 6 is Казань, as the checks below show. The test asks for no reload after this, so the
    // open app has to learn of it by itself.
    EXPECT_EQ(anna.Pay<NWarRes>("/api/war/declare", NWarDeclareReq{6}, 5'000'000).error, "");
    EXPECT_TRUE(Soon([] { return WarNews::View() && WarNews::View()->queue.size() == 1; }));
    EXPECT_TRUE(Sees("[NORTH] → Казань"));
    EXPECT_TRUE(Sees("ЦЕЛЬ [NORTH]"));
}

// Nobody could fight at the hour that the page counts down to.
TEST_F(WarOnPhone, CountsDownToTheNextWindowWhenOnePasses) {
    Phone::I->OpenApp(AppId::ClubWar, ClubWarApp::BattleTab);
    // Reads the view anew at each call, so the second use below expects the new hour and not the
    // one that has passed.
    const auto begins = [] { return "в " + QelUi::MskAt(WarNews::View()->next, "HH:mm") + " по Москве"; };
    ASSERT_TRUE(Soon([] { return WarNews::View(); }));
    const int64_t passes = WarNews::View()->next;
    ASSERT_TRUE(Sees(begins()));
    EXPECT_TRUE(driver.Sees("Для битвы нужны два клуба хотя бы по 2 игрока"));
    // Brings the server a minute past the window. If the window was 1200 seconds away by the
    // server's own clock, that is 1260.
    server.Restart(static_cast<double>(passes - WarNews::View()->now + 60));
    ASSERT_TRUE(Soon([=] { return WarNews::View()->next > passes; }));
    EXPECT_TRUE(Sees(begins()));
}

TEST_F(WarOnPhone, PromisesNoMoreIncomeThanAClubCanHave) {
    Join();
    // Chosen so that the bonuses add up to one below the most a club can have.
    for (int32_t city : {0, 2, 6, 7, 8}) Order({"city", std::to_string(city), club});
    WarNews::Load(true);
    ASSERT_TRUE(Soon([] { return WarNews::View() && WarNews::View()->bonus == War::MostBonus - 1; }));
    EXPECT_EQ(ClubWarApp::GainOf(0), 8) << "its own";
    constexpr int32_t million = 13;
    EXPECT_EQ(ClubWarApp::BonusOf(million), 5);
    // The city is worth 5, but only 1 is left up to the limit, so the sheet must promise 1.
    ClubWarApp::CitySheet(million);
    EXPECT_TRUE(Sees("+1%"));
}

TEST_F(WarOnPhone, PaysATaskOnceAndItsClubsBonus) {
    Join();
    Order({"city", "Казань", club});
    ClubTerritory::Sheet(6);
    ASSERT_TRUE(Sees("Охрана авторынка"));
    driver.Tap("Начать");
    EXPECT_FALSE(driver.Sees("Начать")) << "a second tap finds nothing to begin";
    ASSERT_TRUE(Sees("Осталось"));
    // Collects the amounts of all ledger lines for this city's tasks, so a double payment shows as
    // a second entry.
    auto paid = [] {
        std::vector<int64_t> sums;
        for (auto& line : Game::S->txns)
            if (line->title.starts_with("Территория: Казань")) sums.push_back(line->amount);
        return sums;
    };
    // An end at second 1 is long past, so the server takes the task for finished without the wait.
    server.Data().Run("UPDATE terr_runs SET ends = 1");
    EXPECT_TRUE(Soon([&] { return !paid().empty(); }));
    // Gives a second payment the time to turn up before the lines are counted.
    driver.Wait(2);
    EXPECT_EQ(paid().size(), 1u);
    NetGame::RefreshPerks();
    EXPECT_TRUE(Soon([] { return NetGame::Perks.war == 5; }));
}

}  // namespace
