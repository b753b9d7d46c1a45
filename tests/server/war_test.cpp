// The clubs' war between its battles: who may declare one, what becomes of the money, and the tasks in the
// cities of a club.
#include "Game/War/Battles.h"
#include "Game/War/Cities.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireWar.h"
#include "found_club.h"
#include "server/Features.h"

namespace {

constexpr int64_t Price = 5'000'000, Day = 24 * 3600;
constexpr int32_t Rostov = 5, Kazan = 6, Small = 92;

class ClubWar : public testing::Test {
  protected:
    std::string Found(FakePhone& who, const std::string& tag) {
        who.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
        const auto reply = FoundClub(who, {.name = "Клуб " + tag, .tag = tag, .joinMode = 0});
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.club ? reply.club->id : "";
    }
    static NWarView View(FakePhone& who) { return who.Get<NWarView>("/api/war"); }
    static NTerrRes Tasks(FakePhone& who) { return who.Get<NTerrRes>("/api/territory"); }
    static std::string Declare(FakePhone& who, int32_t city, int64_t paid = Price,
                               const std::string& op = FakePhone::NewOp()) {
        return who.Pay<NWarRes>("/api/war/declare", NWarDeclareReq{city}, paid, op).error;
    }
    void GiveCity(int32_t city, const std::string& club) {
        Server::GiveOrder(server.Folder(), {"city", std::to_string(city), club});
    }
    static NTerrRes Start(FakePhone& who, int32_t city, int32_t task) {
        return who.Post<NTerrRes>("/api/territory/start", NTerrStartReq{city, task});
    }
    // What waits for him: "money 5000000, club 16000"
    static std::string Inbox(FakePhone& who) {
        usleep(1'200'000);  // the server's second
        std::string all;
        for (auto& item : who.Get<NInboxRes>("/api/inbox").items)
            all += (all.empty() ? "" : ", ") + item.kind + " " + std::to_string(item.amount);
        return all;
    }

    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
    std::string north = Found(anna, "NORTH"), south = Found(boris, "SOUTH");
};

TEST_F(ClubWar, AnEmptyServerTellsWhenTheNextBattleIs) {
    const auto view = View(vera);
    EXPECT_GT(view.next, view.now);
    EXPECT_LE(view.next, view.now + 18 * 3600);
    EXPECT_EQ(view.phase, 0);
    EXPECT_TRUE(view.cities.empty() && view.history.empty());
    EXPECT_FALSE(view.canDeclare);
    EXPECT_EQ(view.cityTier.size(), 128u);
    EXPECT_EQ(view.cityReward[0], 212'000);
    EXPECT_EQ(view.cityReward[Small], 16'000);
}

TEST_F(ClubWar, AWarIsDeclaredOnceAndByThoseWhoMay) {
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    GiveCity(Kazan, south);
    GiveCity(Rostov, south);
    GiveCity(7, north);
    EXPECT_EQ(Declare(vera, Kazan), "Объявляют президент и вице-президент клуба");
    EXPECT_EQ(Declare(anna, Kazan, 1), "Цена изменилась — откройте ещё раз");
    EXPECT_EQ(Declare(anna, 128), "Такого города нет");
    EXPECT_EQ(Declare(anna, 7), "Этот город уже держит ваш клуб");
    const auto op = FakePhone::NewOp();
    EXPECT_EQ(Declare(anna, Kazan, Price, op), "");
    EXPECT_EQ(Declare(anna, Kazan, Price, op), "") << "the same again, after a lost answer";
    EXPECT_EQ(Declare(anna, Kazan), "За этот город уже объявлена война");
    EXPECT_EQ(Declare(anna, Rostov), "Этому клубу вы сегодня уже объявляли войну");

    const auto view = View(boris);
    ASSERT_EQ(view.queue.size(), 1u);
    EXPECT_EQ(view.queue[0].tag + ">" + view.queue[0].defTag, "NORTH>SOUTH");
    EXPECT_EQ(View(anna).declaresToday, 1);
    const auto chat = vera.Get<NChatRes>("/api/chat?channel=club:" + north).messages;
    ASSERT_FALSE(chat.empty());
    EXPECT_EQ(chat.back().ck, "war");
}

TEST_F(ClubWar, AWarWithoutABattleIsPaidBackOnce) {
    EXPECT_EQ(Declare(anna, Kazan), "");
    EXPECT_EQ(Declare(boris, Rostov), "");
    EXPECT_EQ(Inbox(anna), "");
    boris.Post("/api/clubs/dissolve");
    EXPECT_EQ(Inbox(boris), "money 5000000") << "his club is gone";
    server.Restart(Day);
    anna.Login();
    boris.Login();
    EXPECT_EQ(Inbox(anna), "money 5000000");
    server.Restart(Day);
    anna.Login();
    boris.Login();
    EXPECT_EQ(Inbox(anna), "money 5000000");
    EXPECT_EQ(Inbox(boris), "money 5000000");
    EXPECT_TRUE(View(anna).queue.empty());
}

TEST_F(ClubWar, ATaskIsPaidWhenItsTimeIsOver) {
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    EXPECT_EQ(Start(vera, Small, 0).error, "Этот город больше не у вашего клуба");
    GiveCity(Small, north);
    GiveCity(0, north);
    auto shown = Tasks(vera);
    EXPECT_EQ(shown.total, 7);
    EXPECT_EQ(shown.ready, 7);
    EXPECT_EQ(shown.bonus, 10);

    EXPECT_EQ(Start(vera, Small, 1).error, "Такого задания нет");
    shown = Start(vera, Small, 0);
    EXPECT_EQ(shown.run.reward, 16'000);
    EXPECT_EQ(shown.ready, 6);
    EXPECT_FALSE(Start(vera, 0, 0).ok) << "one at a time";
    EXPECT_EQ(vera.Post<NTerrRes>("/api/territory/cancel").ready, 7);
    EXPECT_TRUE(Start(vera, Small, 0).ok) << "at once after it was cancelled";
    EXPECT_TRUE(Start(anna, Small, 0).ok);
    EXPECT_TRUE(Start(boris, Small, 0).error != "");

    GiveCity(Small, south);  // lost meanwhile
    server.Restart(11 * 60);
    for (auto* phone : {&anna, &vera}) phone->Login();
    EXPECT_EQ(Inbox(vera), "club 16000");
    EXPECT_EQ(Inbox(anna), "club 16000");
    EXPECT_EQ(anna.Get<NClubsRes>("/api/clubs/" + north).club->treasury, 3200);
    GiveCity(Small, north);
    EXPECT_EQ(Start(vera, Small, 0).error, "Это задание можно взять раз в 24 часа");
}

TEST_F(ClubWar, WhoLeavesHisClubIsNotPaid) {
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    GiveCity(Kazan, north);
    EXPECT_TRUE(Start(vera, Kazan, 0).ok);
    vera.Post("/api/clubs/leave");
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    server.Restart(11 * 60);
    vera.Login();
    EXPECT_EQ(Inbox(vera), "");
    EXPECT_LT(Tasks(vera).run.city, 0);
}

TEST(War, KnowsItsCitiesAndWindows) {
    EXPECT_EQ(War::PopOf(-1), 50'000);
    EXPECT_EQ(War::PopOf(128), 50'000);
    const struct { int32_t city, tasks; } cities[] = {{0, 6}, {49, 1}, {96, 2}, {45, 3}, {1, 3}, {50, 5}};
    for (auto& c : cities) EXPECT_EQ(War::TasksOf(c.city), c.tasks) << c.city;
    const struct {
        int64_t people;
        const char* text;
    } texts[] = {{0, "1 тыс."},
                 {999'999, "999 тыс."},
                 {1'000'000, "1 млн"},
                 {1'250'000, "1,3 млн"},
                 {13'100'000, "13,1 млн"}};
    for (auto& t : texts) EXPECT_EQ(War::PopText(t.people), t.text);

    constexpr int64_t noon = 1'798'102'800;  // 12:00 in Moscow
    EXPECT_EQ(War::NextWindow(noon) - noon, 2 * 3600);
    EXPECT_EQ(War::NextWindow(noon + 2 * 3600) - noon, 6 * 3600);
    EXPECT_EQ(War::NextWindow(noon + 8 * 3600) - noon, 26 * 3600);

    EXPECT_EQ(War::CarPts(35'000, 0), 10);
    EXPECT_EQ(War::CarPts(1'000'000, 4), 300);
}

}  // namespace
