// The clubs' war between its battles: who may declare one, what becomes of the money, and the tasks in the
// cities of a club.
#include <algorithm>

#include "Game/Chance/Wheel.h"
#include "Game/War/Battles.h"
#include "Game/War/Cities.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireWallet.h"
#include "Net/Wire/WireWar.h"
#include "found_club.h"
#include "server/Features.h"
#include "server/Notes/Notes.h"
#include "staff_here.h"

namespace {

// Plays clubs on phones against a running server, to check who may declare a war, when it is
// fought and who is paid. A war moves from a declaration to a queue, to an announced and then a
// running battle, and ends in a city changing hands or staying and in sums in the inbox. Tests
// move the server's clock by restarting it, after which the phones log in again before they ask
// anything. Cities are handed out by orders in the server's folder or are won in battle. Phones
// and the server share one database, which some tests read or change directly.
constexpr int64_t Price = 5'000'000, Day = 24 * 3600;
// Indices of cities, which run from 0 to 127. Small is one whose task pays 16,000 and which has a
// single task, so the sums in the tests stay easy to follow.
constexpr int32_t Rostov = 5, Kazan = 6, Small = 92;

class ClubWar : public testing::Test {
  protected:
    // The body runs after all members below are ready, so both clubs already exist when the draws
    // are stopped.
    ClubWar() { DrawNoBattles(server); }
    // Tells the server of a level 30 player first and founds the club after that. ASSERT cannot be
    // used in a function that returns a value, so a failure is recorded and the test goes on with
    // an empty id.
    std::string Found(FakePhone& who, const std::string& tag) {
        who.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
        const auto reply = FoundClub(who, {.name = "Клуб " + tag, .tag = tag, .joinMode = 0});
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.club ? reply.club->id : "";
    }
    static NWarView View(FakePhone& who) { return who.Get<NWarView>("/api/war"); }
    static NTerrRes Tasks(FakePhone& who) { return who.Get<NTerrRes>("/api/territory"); }
    // Returns the error alone, so an empty string means that the war was accepted. The paid sum is
    // what the phone claims to have paid, and may differ from the price on purpose. Passing the
    // same op twice repeats one request; the default makes a new one each time.
    static std::string Declare(FakePhone& who, int32_t city, int64_t paid = Price,
                               const std::string& op = FakePhone::NewOp()) {
        return who.Pay<NWarRes>("/api/war/declare", NWarDeclareReq{city}, paid, op).error;
    }
    // Acts past the rules of war: no battle, no price. The club "0" leaves the city with nobody.
    void GiveCity(int32_t city, const std::string& club) {
        Server::GiveOrder(server.Folder(), {"city", std::to_string(city), club});
    }
    static NTerrRes Start(FakePhone& who, int32_t city, int32_t task) {
        return who.Post<NTerrRes>("/api/territory/start", NTerrStartReq{city, task});
    }
    // What waits for him: "money 5000000, club 16000"
    std::string Inbox(FakePhone& who) {
        // A second passes on the server first, so that what it pays by the second is in the list.
        // Items stay there after they are read, so comparing the whole string also shows that
        // nothing came twice.
        server.PassSecond();
        std::string all;
        for (auto& item : who.Get<NInboxRes>("/api/inbox").items)
            all += (all.empty() ? "" : ", ") + item.kind + " " + std::to_string(item.amount);
        return all;
    }

    // The order of these members matters: phones need a running server, and clubs are founded
    // through the phones. They are destroyed in reverse, so the server outlives its phones. Vera
    // begins without a club.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
    std::string north = Found(anna, "NORTH"), south = Found(boris, "SOUTH");
};

TEST_F(ClubWar, AnEmptyServerTellsWhenTheNextBattleIs) {
    const auto view = View(vera);
    EXPECT_GT(view.next, view.now);
    // Eighteen hours is the wait from 20:00 to 14:00 of the next day, the longest step that
    // NextWindow makes in the last test here.
    EXPECT_LE(view.next, view.now + 18 * 3600);
    EXPECT_EQ(view.phase, 0);
    EXPECT_TRUE(view.cities.empty() && view.history.empty());
    EXPECT_FALSE(view.canDeclare);
    // One entry for each city from 0 to 127; 128 is the first index that a declaration refuses.
    EXPECT_EQ(view.cityTier.size(), 128u);
    EXPECT_EQ(view.cityReward[0], 212'000);
    EXPECT_EQ(view.cityReward[Small], 16'000);
}

// nextWhy is empty only when some battle is possible. The test walks through both ways to get
// there: a city with a holder, who may defend it alone, or two clubs with two players each. A
// declared war on a free city is not enough.
TEST_F(ClubWar, WhereNobodyCanFightItSaysWhatABattleTakes) {
    EXPECT_NE(View(vera).nextWhy, "") << "two clubs, each of one player";
    EXPECT_EQ(Declare(anna, Kazan), "");
    EXPECT_NE(View(vera).nextWhy, "") << "nobody holds the city";
    GiveCity(Kazan, south);
    EXPECT_EQ(View(vera).nextWhy, "") << "its holder fights alone if he must";
    GiveCity(Kazan, "0");
    FakePhone gleb(server, "Глеб");
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    // North has two players now, but south still has one, so there is no pair for a free city
    // until Gleb joins.
    EXPECT_NE(View(vera).nextWhy, "");
    gleb.Post<NClubsRes>("/api/clubs/" + south + "/join", NClubReq());
    EXPECT_EQ(View(vera).nextWhy, "");
}

// Each refusal has its own cause: rank, price, an unknown city, a city of one's own, a city
// already under a war, and a club already challenged today. South holds two cities so that the
// last two can be told apart.
TEST_F(ClubWar, AWarIsDeclaredOnceAndByThoseWhoMay) {
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    GiveCity(Kazan, south);
    GiveCity(Rostov, south);
    GiveCity(7, north);
    EXPECT_EQ(Declare(vera, Kazan), "Объявляют президент и вице-президент клуба");
    EXPECT_EQ(Declare(anna, Kazan, 1), "Цена изменилась — откройте ещё раз");
    EXPECT_EQ(Declare(anna, 128), "Такого города нет");
    EXPECT_EQ(Declare(anna, 7), "Этот город уже держит ваш клуб");
    // The op is kept to send the very same request twice. With a new op the second one is refused,
    // because Kazan has its war by then.
    const auto op = FakePhone::NewOp();
    EXPECT_EQ(Declare(anna, Kazan, Price, op), "");
    EXPECT_EQ(Declare(anna, Kazan, Price, op), "") << "the same again, after a lost answer";
    EXPECT_EQ(Declare(anna, Kazan), "За этот город уже объявлена война");
    EXPECT_EQ(Declare(anna, Rostov), "Этому клубу вы сегодня уже объявляли войну");

    const auto view = View(boris);
    ASSERT_EQ(view.queue.size(), 1u);
    EXPECT_EQ(view.queue[0].tag + ">" + view.queue[0].defTag, "NORTH>SOUTH");
    // Neither the refusals nor the repeated request count towards the day's declarations.
    EXPECT_EQ(View(anna).declaresToday, 1);
    const auto chat = vera.Get<NChatRes>("/api/chat?channel=club:" + north).messages;
    ASSERT_FALSE(chat.empty());
    EXPECT_EQ(chat.back().ck, "war");
}

// Money comes back in two ways: at once when the club that declared is dissolved, or after a day
// in which no battle could be fought. The second restart would show a repayment that is made again
// on each start.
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

// Nobody else has two members: for a free city there is no opponent.
TEST_F(ClubWar, AWarThatNobodyCanFightTakesNoWindowFromOthers) {
    // Returns the note and not the error, since the note tells whether the war got a window or
    // waits for an opponent.
    const auto declare = [](FakePhone& who, int32_t city) {
        return who.Pay<NWarRes>("/api/war/declare", NWarDeclareReq{city}, Price).note;
    };
    // Four wars on free cities, none with an opponent. Had they taken windows, the two wars below
    // would be put off to later ones.
    for (int32_t city : {Rostov, Kazan, 7, 8})
        EXPECT_TRUE(declare(anna, city).ends_with("Соперника пока нет"));
    GiveCity(Small, north);
    GiveCity(9, south);
    // A battle needs its time of announcement before it, so the search starts that much later than
    // now. If that moment were noon, Boris would get 14:00 and Anna 18:00.
    int64_t window = View(anna).now + War::Announced;
    for (auto& [who, city] : {std::pair{&boris, Small}, {&anna, 9}}) {
        // NextWindow gives a window strictly later than its argument, so feeding it the last
        // result steps to the following one.
        window = War::NextWindow(window);
        const auto note = declare(*who, city);
        EXPECT_TRUE(note.ends_with(Server::When(window))) << note;
    }
}

TEST_F(ClubWar, ATaskIsPaidWhenItsTimeIsOver) {
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    EXPECT_EQ(Start(vera, Small, 0).error, "Этот город больше не у вашего клуба");
    GiveCity(Small, north);
    // City 0 has six tasks and Small one, which makes the total of 7 below.
    GiveCity(0, north);
    auto shown = Tasks(vera);
    EXPECT_EQ(shown.total, 7);
    EXPECT_EQ(shown.ready, 7);
    EXPECT_EQ(shown.bonus, 10);

    // Tasks are numbered from 0, so 1 is already too many for a city with one task.
    EXPECT_EQ(Start(vera, Small, 1).error, "Такого задания нет");
    shown = Start(vera, Small, 0);
    EXPECT_EQ(shown.run.reward, 16'000);
    EXPECT_EQ(shown.ready, 6);
    EXPECT_FALSE(Start(vera, 0, 0).ok) << "one at a time";
    // Cancelling gives the task back without the wait of 24 hours that follows a finished one, so
    // it can be started again at once.
    EXPECT_EQ(vera.Post<NTerrRes>("/api/territory/cancel").ready, 7);
    EXPECT_TRUE(Start(vera, Small, 0).ok) << "at once after it was cancelled";
    // Anna takes the same task that Vera is running: players do not take tasks from each other.
    EXPECT_TRUE(Start(anna, Small, 0).ok);
    EXPECT_TRUE(Start(boris, Small, 0).error != "");

    // What counts is that the club held the city at the start. Both runs are under way, so both
    // are paid although the city is lost before they end.
    GiveCity(Small, south);  // lost meanwhile
    server.Restart(11 * 60);
    for (auto* phone : {&anna, &vera}) phone->Login();
    EXPECT_EQ(Inbox(vera), "club 16000");
    EXPECT_EQ(Inbox(anna), "club 16000");
    // A tenth of each reward goes to the club besides what the player gets: 1,600 for Vera's
    // 16,000 and 1,600 for Anna's.
    EXPECT_EQ(anna.Get<NClubsRes>("/api/clubs/" + north).club->treasury, 3200);
    // The city is returned so that the refusal can only come from the wait of 24 hours and not
    // from the lost city.
    GiveCity(Small, north);
    EXPECT_EQ(Start(vera, Small, 0).error, "Это задание можно взять раз в 24 часа");
}

// A battle of two clubs with two players each, and a spectator
class ClubBattle : public ClubWar {
  protected:
    // The base class has founded the clubs by now. Vera and Gleb bring each to two players, enough
    // to fight for a free city, and Dasha stays out of both so that she sees a battle as a
    // stranger does.
    ClubBattle() {
        vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
        gleb.Post<NClubsRes>("/api/clubs/" + south + "/join", NClubReq());
    }
    // Restarts the server with its clock moved on, then logs in the five phones of this fixture. A
    // phone that a test makes for itself has to log in on its own afterwards.
    void Pass(double seconds) {
        server.Restart(seconds);
        for (auto* phone : {&anna, &boris, &vera, &gleb, &dasha}) phone->Login();
    }
    // Returns with the battle already running for a while, so that taps have had time to add up.
    // Pass(600) after it therefore goes beyond the end of a battle of ten minutes.
    void Begin(const std::string& minutes = "10") {
        Server::GiveOrder(server.Folder(), {"war", minutes});
        EXPECT_EQ(View(dasha).phase, NWarView::Announced);
        Pass(61 + 100);
        EXPECT_EQ(View(dasha).phase, NWarView::Running);
    }
    // Which club is side a and which is side b is not fixed, so the score is found by the club's
    // id. A club that fights on neither side would get b's score.
    static int64_t Score(const NWarView& view, const std::string& club) {
        return view.a.club == club ? view.a.score : view.b.score;
    }
    // Taps cost nothing, hence the paid sum of 0. The op still matters: it lets a batch be sent
    // again without being counted again.
    static NWarRes Tap(FakePhone& who, int32_t n, const std::string& op = FakePhone::NewOp()) {
        return who.Pay<NWarRes>("/api/war/tap", NWarTapReq{n}, 0, op);
    }
    // Kind 1 costs 1,000,000 and gives 120 points, kind 2 costs 5,000,000 and gives 700. Any other
    // paid sum is refused.
    static NWarRes Boost(FakePhone& who, int32_t kind, int64_t paid) {
        return who.Pay<NWarRes>("/api/war/boost", NWarBoostReq{kind}, paid);
    }
    // The region is fixed at 77, so a plate such as А777АА is looked up as "А777АА|77" in the
    // table of plates.
    static NWarRes Burn(FakePhone& who, int64_t car, const std::string& plate = "",
                        const std::string& op = FakePhone::NewOp()) {
        return who.Pay<NWarRes>("/api/war/car", NWarCarReq{.car = car, .plate = plate, .reg = "77"}, 0, op);
    }
    FakePhone gleb{server, "Глеб"}, dasha{server, "Даша"};
};

TEST_F(ClubBattle, TapsCountOnceAndOneASecond) {
    EXPECT_EQ(Tap(anna, 1).error, "Сейчас битвы нет");
    Begin();
    const auto op = FakePhone::NewOp();
    EXPECT_EQ(Tap(anna, 30, op).pts, 30);
    EXPECT_EQ(Tap(anna, 30, op).pts, 30) << "the same batch again";
    EXPECT_EQ(View(anna).myTaps, 30);
    // None of these three may change the score: a batch too large, an empty one, and one from a
    // player without a club.
    EXPECT_FALSE(Tap(anna, 1'000'000).ok);
    EXPECT_FALSE(Tap(anna, 0).ok);
    EXPECT_FALSE(Tap(dasha, 1).ok);
    // Taps are allowed at one a second, with at most a minute saved up. Of 60 Anna has used 30, so
    // about 30 are left; the bound of 40 leaves ten seconds for a slow test.
    EXPECT_LE(Tap(anna, 1000).pts, 40) << "a minute's worth at most, of which half is counted already";
    FakePhone late(server, "Поздний");
    late.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    // Whoever joins after the battle began has no side in it, which a negative mySide tells.
    EXPECT_LT(View(late).mySide, 0);
    EXPECT_FALSE(Tap(late, 1).ok);
    // North's score is made of Anna's taps alone, so the refused batches and the latecomer have
    // added nothing.
    EXPECT_EQ(Score(View(dasha), north), View(anna).myTaps);
}

TEST_F(ClubBattle, CarsBurnOnceForWhatTheyAreWorth) {
    NWalletReq report;
    // Four equal cars, except that the last one is Gold. Equal value lets the effect of a plate be
    // read from the points.
    for (int64_t car : {1, 2, 3, 4})
        report.cars.push_back({.id = car, .m = 5, .y = 2020, .c = 100, .g = car == 4});
    EXPECT_TRUE(anna.Post<NWalletRes>("/api/wallet/sync", report).ok);
    // Anna owns the first plate and Boris the second. Only one's own plate multiplies the points
    // and is used up.
    server.Data().Run("INSERT INTO plates(key, owner, until) VALUES('А777АА|77', ?, 0), ('В777ВВ|77', ?, 0)",
                      anna.id, boris.id);
    Begin();
    const auto op = FakePhone::NewOp();
    const int64_t plain = Burn(anna, 1, "В777ВВ", op).pts;
    EXPECT_EQ(plain, War::CarPts(Game::UpgMarket(5, 2020, 100, 0), 0)) << "another player's plate";
    EXPECT_EQ(Burn(anna, 1, "В777ВВ", op).pts, plain) << "the same again";
    EXPECT_EQ(Burn(anna, 1).error, "Машина не найдена");
    // Her own plate triples the points. The 3 points of slack are for rounding, since the plain
    // value was rounded before it is multiplied here.
    EXPECT_GE(Burn(anna, 2, "А777АА").pts, 3 * plain - 3);
    EXPECT_EQ(Burn(boris, 3).error, "Машина не найдена") << "another player's";
    EXPECT_EQ(Burn(anna, 4).error, "Машины Gold в бой не идут");
    // The repeated request and the three refusals burn nothing.
    EXPECT_EQ(View(dasha).carsBurnt, 2);
    EXPECT_FALSE(server.Data().Find("SELECT 1 FROM plates WHERE key = 'А777АА|77'"));
    EXPECT_TRUE(server.Data().Find("SELECT 1 FROM plates WHERE key = 'В777ВВ|77'"));
    // The phone still reports all four cars, and the server answers which ones to drop. A report
    // from a phone thus cannot bring a burnt car back.
    EXPECT_EQ(anna.Post<NWalletRes>("/api/wallet/sync", report).drop, (std::vector<int64_t>{1, 2}));
}

TEST_F(ClubBattle, TheWinnerGetsTheCityAndItsFightersMoney) {
    GiveCity(Small, south);
    Begin();
    EXPECT_EQ(View(anna).city, Small);
    EXPECT_EQ(Boost(anna, 1, 1).error, "Цена изменилась — откройте ещё раз");
    // North ends with 700 + 5 = 705 points against 120 of south.
    EXPECT_EQ(Boost(anna, 2, 5'000'000).pts, 700);
    EXPECT_EQ(Tap(vera, 5).pts, 5);
    EXPECT_EQ(Boost(boris, 1, 1'000'000).pts, 120);
    // Leaves room for only 5 more in the treasury. A larger sum would not fit, and the fighters
    // must get their money all the same.
    server.Data().Run("UPDATE clubs SET treasury = ? WHERE id = ?", Server::MostMoney - 5, north);
    anna.Listen();
    Pass(600);
    EXPECT_EQ(Boost(anna, 1, 1'000'000).error, "Сейчас битвы нет");
    // Anna gets a fifth more than Vera's 120,000. Boris, who fought for the losing side, gets
    // nothing.
    EXPECT_EQ(Inbox(anna), "money 144000");
    EXPECT_EQ(Inbox(vera), "money 120000");
    EXPECT_EQ(Inbox(boris), "");
    const auto view = View(dasha);
    EXPECT_EQ(view.phase, NWarView::Over);
    ASSERT_EQ(view.cities.size(), 1u);
    EXPECT_EQ(view.cities[0].club, north);
    ASSERT_EQ(view.history.size(), 1u);
    EXPECT_EQ(view.history[0].winner, north);
    // 5,000,000 of Anna's and 1,000,000 of Boris's boosts. The one refused for its price is not in
    // it.
    EXPECT_EQ(view.moneyBurnt, 6'000'000);
    const auto chat = vera.Get<NChatRes>("/api/chat?channel=global").messages;
    ASSERT_GE(chat.size(), 2u);
    EXPECT_EQ(chat.back().cc, 3);
    Pass(10);
    EXPECT_EQ(Inbox(anna), "money 144000") << "paid once";
}

TEST_F(ClubBattle, WhoKeepsHisCityGetsHalfAndADrawChangesNothing) {
    GiveCity(Small, south);
    Begin();
    EXPECT_EQ(Boost(boris, 1, 1'000'000).pts, 120);
    Pass(600);
    // Half of the 144,000 that Anna gets for taking the same city in the test above.
    EXPECT_EQ(Inbox(boris), "money 72000");
    EXPECT_EQ(View(dasha).cities[0].held, 1);
    EXPECT_EQ(vera.Get<NChatRes>("/api/chat?channel=global").messages.back().cs, "Счёт 120 : 0");
    EXPECT_EQ(server.Data().Find("SELECT xp FROM clubs WHERE id = ?", south).Number(0),
              War::TierOf(Small).clubXp / 2);
    Begin();
    EXPECT_EQ(Boost(boris, 1, 1'000'000).pts, 120);
    // Both clubs have 120 points now. A draw pays nobody, so the inbox still shows only the first
    // battle, and the holder stays.
    EXPECT_EQ(Boost(anna, 1, 1'000'000).pts, 120);
    Pass(600);
    EXPECT_EQ(Inbox(boris), "money 72000");
    EXPECT_EQ(View(dasha).cities[0].club, south);
    // The history begins with the latest battle, and a draw has an empty winner.
    EXPECT_EQ(View(dasha).history[0].winner, "");
    EXPECT_EQ(vera.Get<NChatRes>("/api/chat?channel=global").messages.back().cc, 5) << "leads to the map";
}

// Two hundred phones send their taps every other second.
TEST_F(ClubBattle, EveryTapOfACrowdCounts) {
    constexpr size_t phones = 200, batches = 3;
    std::vector<std::unique_ptr<FakePhone>> crowd;
    for (size_t i = 0; i < phones; i++) {
        crowd.push_back(std::make_unique<FakePhone>(server, "Игрок " + std::to_string(i)));
        // Members go straight into the table instead of through 200 requests, even ones to north
        // and odd ones to south. They must be there before the battle begins, since latecomers
        // have no side.
        server.Data().Run("INSERT INTO club_members(player, club, rank, joined) VALUES(?, ?, 1, 1)",
                          crowd[i]->id, i % 2 ? north : south);
    }
    Begin();
    for (auto& phone : crowd) phone->Login();  // time has passed for the server
    std::vector<std::thread> threads;
    for (size_t i = 0; i < phones; i++)
        threads.emplace_back([&, i] {
            // Each phone starts 10 ms after the one before, so 200 phones fill the two seconds
            // between batches and the load is even.
            usleep(useconds_t(i * 10'000));
            // Two taps every two seconds keep within one tap a second, so no batch is cut short.
            for (size_t batch = 0; batch < batches; batch++, usleep(2'000'000)) {
                // The op is made outside the retry loop. A batch whose answer was lost is sent
                // again with the same op and counts once.
                const auto op = FakePhone::NewOp();
                NWarRes reply;
                do reply = Tap(*crowd[i], 2, op);  // a busy machine may answer too late
                while (reply.error.starts_with("HTTP 0"));
                EXPECT_EQ(reply.pts, 2) << reply.error;
            }
        });
    for (auto& thread : threads) thread.join();
    // 200 phones with 3 batches of 2 taps make 1,200 points, over both sides together.
    EXPECT_EQ(View(dasha).a.score + View(dasha).b.score, int64_t(2 * batches * phones));
}

TEST_F(ClubBattle, TheOwnerStartsOneAtOnce) {
    const auto start = [&] { return dasha.Post<NRes>("/api/qel/owner/war/test", WarTestReq{10}).error; };
    // Level 6 is refused and 7 is accepted, so the rank is checked on the server itself.
    SignIn(server, dasha, 6);
    EXPECT_NE(start(), "");
    SignIn(server, dasha, 7);
    EXPECT_EQ(start(), "");
    const auto view = View(dasha);
    EXPECT_EQ(view.phase, NWarView::Announced);
    EXPECT_EQ(view.end - view.start, 600);
    EXPECT_EQ(start(), "Битва уже объявлена или идёт");
}

TEST_F(ClubBattle, ADeclaredWarIsFoughtInItsWindow) {
    GiveCity(Small, south);
    // The same reckoning as the server's: the first window that leaves time for the announcement.
    const int64_t begins = War::NextWindow(View(anna).now + War::Announced);
    EXPECT_EQ(Declare(anna, Small), "");
    DrawNoBattles(server, begins);
    // Goes to two seconds after the announcement is due, which is War::Announced before the battle
    // begins. The next Pass then lands two seconds after its start.
    Pass(double(begins - View(anna).now) - War::Announced + 2);
    server.PassSecond();
    auto view = View(anna);
    EXPECT_EQ(view.phase, NWarView::Announced);
    EXPECT_EQ(view.start, begins);
    EXPECT_EQ(view.a.club, north);
    EXPECT_TRUE(view.b.defender);
    EXPECT_TRUE(view.queue.empty());
    Pass(War::Announced);
    EXPECT_EQ(View(anna).phase, NWarView::Running);
    EXPECT_EQ(Boost(anna, 1, 1'000'000).pts, 120);
    // The defender disappears long before the battle's end, so the result comes from that and not
    // from the clock.
    boris.Post("/api/clubs/dissolve");
    server.PassSecond();
    EXPECT_EQ(View(anna).winner, 1) << "a club that is gone has lost";
    EXPECT_EQ(View(anna).cities[0].club, north);
}

TEST_F(ClubWar, WhoLeavesHisClubIsNotPaid) {
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    GiveCity(Kazan, north);
    EXPECT_TRUE(Start(vera, Kazan, 0).ok);
    vera.Post("/api/clubs/leave");
    // Coming back to the same club does not revive the task: leaving has ended it for good, though
    // eleven minutes would have been enough to be paid.
    vera.Post<NClubsRes>("/api/clubs/" + north + "/join", NClubReq());
    server.Restart(11 * 60);
    vera.Login();
    EXPECT_EQ(Inbox(vera), "");
    EXPECT_LT(Tasks(vera).run.city, 0);
}

TEST(War, KnowsItsCitiesAndWindows) {
    // Indices just outside 0 to 127 get a default of 50,000 instead of reading past the table.
    EXPECT_EQ(War::PopOf(-1), 50'000);
    EXPECT_EQ(War::PopOf(128), 50'000);
    const struct {
        int32_t city, tasks;
    } cities[] = {{0, 6}, {49, 1}, {96, 2}, {45, 3}, {1, 3}, {50, 5}};
    for (auto& c : cities) EXPECT_EQ(War::TasksOf(c.city), c.tasks) << c.city;
    const struct {
        int64_t people;
        // Thousands are cut off and never shown as less than 1: 999,999 stays "999 тыс.". Millions
        // are rounded to one digit, so 1,250,000 becomes "1,3 млн".
        const char* text;
    } texts[] = {{0, "1 тыс."},
                 {999'999, "999 тыс."},
                 {1'000'000, "1 млн"},
                 {1'250'000, "1,3 млн"},
                 {13'100'000, "13,1 млн"}};
    for (auto& t : texts) EXPECT_EQ(War::PopText(t.people), t.text);
    EXPECT_EQ(War::Accusative("Москва"), "Москву");
    EXPECT_EQ(War::Accusative("Казань"), "Казань");

    constexpr int64_t noon = 1'798'102'800;  // 12:00 in Moscow
    EXPECT_EQ(War::NextWindow(noon) - noon, 2 * 3600);
    // Asked at exactly 14:00, it gives 18:00: a window that begins now is no longer the next one.
    // From 20:00 it goes to 14:00 of the next day.
    EXPECT_EQ(War::NextWindow(noon + 2 * 3600) - noon, 6 * 3600);
    EXPECT_EQ(War::NextWindow(noon + 8 * 3600) - noon, 26 * 3600);

    EXPECT_EQ(War::CarPts(35'000, 0), 10);
    EXPECT_EQ(War::CarPts(1'000'000, 4), 300);
}

}  // namespace
