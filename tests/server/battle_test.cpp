// A battle of two clubs on the server: who may fight, what counts, and what its end brings to whom.
#include "Game/War/Battles.h"
#include "Game/War/Cities.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireWar.h"
#include "found_club.h"
#include "server/Features.h"

namespace {

// Five players: Anna and Vera are in the north club, Boris and Gleb in the south one, and Dina has
// none at first. Time is moved by restarting the server, and what the phones are told is then
// compared with the points, letters and treasuries.
class ClubBattle : public testing::Test {
  protected:
    std::string Found(FakePhone& who, FakePhone& member, const std::string& tag) {
        who.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
        const auto id = FoundClub(who, {.name = "Клуб " + tag, .tag = tag, .joinMode = 0}).club->id;
        EXPECT_TRUE(member.Post<NClubsRes>("/api/clubs/" + id + "/join", NClubReq()).ok);
        return id;
    }
    // Restarts the server with its clock moved on, so the phones have to log in anew. The real
    // pause after that lets the server's work of each second run once, as battles begin and end
    // there.
    void Pass(double seconds) {
        server.Restart(seconds);
        for (auto* phone : {&anna, &boris, &vera, &gleb, &dina}) phone->Login();
        usleep(1'200'000);  // the server's second
    }
    static NWarView View(FakePhone& who) { return who.Get<NWarView>("/api/war"); }
    static NWarRes Tap(FakePhone& who, int32_t n) { return who.Post<NWarRes>("/api/war/tap", NWarTapReq{n}); }
    static NWarRes Boost(FakePhone& who, int32_t kind, int64_t paid) {
        return who.Pay<NWarRes>("/api/war/boost", NWarBoostReq{kind}, paid);
    }
    static NWarRes Burn(FakePhone& who, int64_t car) {
        return who.Post<NWarRes>("/api/war/car", NWarCarReq{car, "А001АА", "77"});
    }
    // The car needs two rows, and the second refers to the first by LastId. Both go through one
    // connection, with nothing inserted between them, or the id would be another row's.
    void GiveCar(FakePhone& who, int64_t car, bool gold) {
        auto data = server.Data();
        data.Run("INSERT INTO cars(owner) VALUES(?)", who.id);
        data.Run("INSERT INTO cars_told VALUES(?, ?, ?, 7, 2012, 60, 0, ?)", who.id, car, data.LastId(),
                 gold);
    }
    // Counts just the letters about a victory, so that other money in the inbox doesn't spoil the
    // sum.
    static int64_t Won(FakePhone& who) {
        int64_t sum = 0;
        for (auto& item : who.Get<NInboxRes>("/api/inbox").items)
            if (item.title.starts_with("Война клубов: победа")) sum += item.amount;
        return sum;
    }

    // The order of these members matters: the phones need the server, and the clubs are founded
    // through the phones while the fixture is being built.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"}, gleb{server, "Глеб"},
        dina{server, "Дина"};
    std::string north = Found(anna, vera, "NORTH"), south = Found(boris, gleb, "SOUTH");
};

TEST_F(ClubBattle, IsWonByPointsAndPaysItsFighters) {
    Server::GiveOrder(server.Folder(), {"war", "10"});
    auto view = View(dina);
    EXPECT_EQ(view.phase, NWarView::Announced);
    EXPECT_EQ(view.mySide, 0);
    EXPECT_EQ(Tap(anna, 1).error, "Сейчас битвы нет");
    // Dina must join in a later second than that of the announcement, since this is what keeps her
    // out of the battle.
    usleep(1'100'000);
    EXPECT_TRUE(dina.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq()).ok);

    Pass(90);
    view = View(anna);
    ASSERT_EQ(view.phase, NWarView::Running);
    // Either club may be side a, so the test asks which one it is and derives the rest from that.
    const bool first = view.a.club == north;
    EXPECT_EQ(view.mySide, first ? 1 : 2);
    // A negative side marks a member who may not fight; 0, as above, is somebody without a club.
    EXPECT_LT(View(dina).mySide, 0);
    EXPECT_FALSE(Tap(dina, 1).ok) << "she came after the announcement";

    EXPECT_FALSE(Tap(anna, 1'000'000).ok);
    // A phone may claim many taps, but the server grants about one for each second of battle. Of
    // 500 claimed roughly half a minute after the start, 30 to 45 count; the next 500 find that
    // allowance spent and bring 2 at most. A claim of a million is refused altogether.
    const auto tapped = Tap(anna, 500);
    EXPECT_GE(tapped.pts, 30);
    EXPECT_LE(tapped.pts, 45) << "one a second since the beginning";
    EXPECT_LE(Tap(anna, 500).pts, 2);
    // The price of a boost has to be exact: kind 2 is refused for 1 rouble and brings 700 points
    // for 5 million.
    EXPECT_FALSE(Boost(vera, 2, 1).ok);
    EXPECT_EQ(Boost(vera, 2, 5'000'000).pts, 700);
    EXPECT_EQ(Boost(boris, 1, 1'000'000).pts, 120);

    GiveCar(gleb, 11, false);
    GiveCar(gleb, 12, true);
    EXPECT_EQ(Burn(anna, 11).error, "Машина не найдена") << "another player's";
    EXPECT_FALSE(Burn(gleb, 12).ok) << "a golden one";
    const int64_t burnt = Burn(gleb, 11).pts;
    EXPECT_GE(burnt, 10);
    EXPECT_FALSE(Burn(gleb, 11).ok) << "it has burnt";

    view = View(anna);
    const auto own = (first ? view.a : view.b), other = (first ? view.b : view.a);
    // Vera's boost and Anna's taps make up the north's score; the south has Boris's 120 and the
    // points of Gleb's car.
    EXPECT_EQ(own.score, 700 + view.myPts);
    EXPECT_EQ(other.score, 120 + burnt);
    // 5 million of Vera's and 1 million of Boris's; the refused rouble isn't counted.
    EXPECT_EQ(view.moneyBurnt, 6'000'000);
    EXPECT_EQ(view.carsBurnt, 1);
    // Vera leads with 700, as Anna has 47 at most.
    EXPECT_EQ(own.top.at(0).id, vera.id);
    EXPECT_FALSE(view.feed.empty());

    Pass(11 * 60);
    EXPECT_FALSE(Boost(boris, 5, 200'000'000).ok) << "it is over";
    view = View(boris);
    EXPECT_EQ(view.phase, NWarView::Over);
    EXPECT_EQ(view.winner, first ? 1 : 2);
    ASSERT_EQ(view.cities.size(), 1u);
    EXPECT_EQ(view.cities[0].club, north);
    EXPECT_EQ(view.history.at(0).winner, north);
    const auto& tier = War::TierOf(view.city);
    // The best fighter gets a fifth more: if each gets 300,000, she gets 360,000. Dina is in the
    // winning club but didn't fight, so she gets nothing, just like the losers.
    EXPECT_EQ(Won(vera), tier.each * 12 / 10) << "the best of them";
    EXPECT_EQ(Won(anna), tier.each);
    EXPECT_EQ(Won(dina) + Won(boris) + Won(gleb), 0);
    EXPECT_EQ(anna.Get<NClubsRes>("/api/clubs/" + north).club->treasury, tier.clubPrize);
}

// The server was off when it began; and a draw changes nothing.
TEST_F(ClubBattle, ADeclaredWarIsFoughtInTheNextWindow) {
    Server::GiveOrder(server.Folder(), {"city", "Казань", south});
    EXPECT_TRUE(anna.Pay<NWarRes>("/api/war/declare", NWarDeclareReq{6}, 5'000'000).ok);
    const auto before = View(anna);
    // The battle can't start before the time for its announcement has passed, so the window is
    // sought from that moment on. Going to 60 seconds before it shows the war announced but not
    // yet begun.
    const int64_t window = War::NextWindow(before.now + War::Announced);
    Pass(static_cast<double>(window - 60 - before.now));
    auto view = View(anna);
    EXPECT_EQ(view.phase, NWarView::Announced);
    EXPECT_EQ(view.start, window);
    // The club that declared the war is side a, and the owner of the city defends as side b.
    EXPECT_EQ(view.a.tag + ">" + view.b.tag, "NORTH>SOUTH");
    EXPECT_TRUE(view.b.defender);
    EXPECT_TRUE(view.queue.empty());
    // Covers the last minute, the whole battle and 10 seconds more. Nobody taps, so it ends 0 to 0
    // and the south keeps the city.
    Pass(60 + War::Length + 10);
    view = View(anna);
    EXPECT_EQ(view.phase, NWarView::Over);
    EXPECT_EQ(view.winner, 0);
    EXPECT_EQ(view.cities.at(0).club, south);
    // A day later there is still no letter that returns the 5 million Anna paid.
    Pass(24 * 3600);
    EXPECT_EQ(anna.Get<NInboxRes>("/api/inbox").items.size(), 0u) << "it has been fought: nothing comes back";
}

}  // namespace
