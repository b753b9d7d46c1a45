// Races between players: stakes, starts, results and what becomes of the money.
#include "Game/Player/FirstSteps.h"
#include "Game/Race/Tracks.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Events.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Wire/WirePlayerCard.h"
#include "Net/Wire/WireRace.h"
#include "Net/Wire/WireWallet.h"
#include "phone_here.h"
#include "soon.h"
#include "staff_here.h"

namespace {

// Two models from the game's table, far enough apart for Strong to beat Weak in these tests. All
// three players own both.
constexpr int32_t Weak = 5, Strong = 136;
constexpr int64_t Stake = 100'000;

// Three players with the same two cars and the short cuts to race them: Anna opens, the others
// join, and Got reads from the database what each has been sent. Time passes only through Later.
struct Races : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};

    // The server lets a player race only with a car he has reported, so each phone reports both
    // models before a test begins.
    void SetUp() override {
        for (auto* phone : {&anna, &boris, &vera}) {
            NWalletReq report;
            report.cars = {{.id = 1, .m = Weak, .y = 2005, .c = 100},
                           {.id = 2, .m = Strong, .y = 2006, .c = 100}};
            ASSERT_TRUE(phone->Post<NWalletRes>("/api/wallet/sync", report).ok);
        }
    }
    // Takes the figures from the game's own table, so the car is an honest one unless a test
    // changes it.
    static std::shared_ptr<NRacer> Car(int32_t model) {
        auto car = std::make_shared<NRacer>();
        const Perf perf = Game::BasePerf(model);
        car->car = "Машина " + std::to_string(model);
        car->model = model;
        car->hp = perf.hp, car->accel = perf.accel, car->top = perf.top, car->handling = perf.handling;
        return car;
    }
    // Anna is always the host and drives the weak car. The title is untidy on purpose: outer
    // spaces must go and the line break must become a space.
    NRaceRes Open(int32_t seats = 2, int64_t stake = Stake) {
        NRaceReq request{.max = seats, .bet = stake, .title = "  Ночь\n<b> "};
        request.car = Car(Weak);
        return anna.Pay<NRaceRes>("/api/races", request, stake);
    }
    static std::string Route(int64_t room, const char* what) {
        return "/api/races/" + std::to_string(room) + "/" + what;
    }
    // paid is separate from the stake so that paying too little can be tried.
    NRaceRes Join(FakePhone& who, int64_t room, const std::shared_ptr<NRacer>& car, int64_t paid = Stake) {
        NRaceReq request;
        request.car = car;
        return who.Pay<NRaceRes>(Route(room, "join"), request, paid);
    }
    // Adds up all that has come under this title, so a payment made twice shows as a double sum.
    // Without any item it gives 0, not null.
    int64_t Got(const FakePhone& who, const std::string& title) {
        return server.Data()
            .Find("SELECT coalesce(sum(amount), 0) FROM inbox WHERE owner = ? AND title = ?", who.id, title)
            .Number(0);
    }
    // The clock moves by restarting the server, so whatever is due afterwards must have survived
    // in its database.
    void Later(int64_t seconds) { server.Restart(double(seconds)); }
};

TEST_F(Races, TheWinnerTakesTheBankWhenTheShowIsOver) {
    const auto room = Open().room;
    ASSERT_TRUE(room);
    EXPECT_EQ(room->title, "Ночь <b>");
    const auto joined = Join(boris, room->id, Car(Strong));
    ASSERT_TRUE(joined.ok) << joined.error;
    ASSERT_EQ(joined.room->status, NRaceRoom::Live);  // the last seat was taken
    const auto seen = vera.Get<NRaceRes>("/api/races").rooms.at(0);
    // The result is settled at the start and is the same for everybody who looks.
    EXPECT_EQ(seen.racers.at(0).time, joined.room->racers.at(0).time);
    EXPECT_EQ(seen.racers.at(1).place, 1);
    EXPECT_EQ(seen.racers.at(1).hp, 0) << "the others' secret";
    EXPECT_GT(boris.Get<NRaceRes>("/api/races").rooms.at(0).racers.at(1).hp, 0);
    // The result is known by now, but the money waits until the race has been shown.
    EXPECT_EQ(Got(boris, "Заезд: выигрыш"), 0);

    Later(60);
    // 85 % of the bank of two stakes: 200'000 * 0.85 = 170'000.
    EXPECT_TRUE(Soon([&] { return Got(boris, "Заезд: выигрыш") == 170'000; }));
    EXPECT_EQ(Got(anna, "Заезд: выигрыш"), 0);
    Later(60);
    server.PassSecond();
    EXPECT_EQ(Got(boris, "Заезд: выигрыш"), 170'000) << "once, whatever happens to the server";
    EXPECT_EQ(anna.Get<NRaceRes>("/api/races").rooms.at(0).status, NRaceRoom::Finished);
    // Vera only looked on, so the finished race is gone from her list, while Anna, who took part,
    // still has it.
    EXPECT_TRUE(vera.Get<NRaceRes>("/api/races").rooms.empty());
    anna.Listen();  // his phone was off
    EXPECT_EQ(anna.Hear().title, "Заезд завершён");
}

using OtherPhone = PhoneHere;

TEST_F(OtherPhone, IsInvitedToARaceUnlessItsPlayerStillLearns) {
    // Anna needs a reported car here too, as this test does not go through the set-up of Races.
    ASSERT_TRUE(anna.Post<NWalletRes>("/api/wallet/sync",
                                      NWalletReq{.cars = {{.id = 1, .m = Weak, .y = 2005, .c = 100}}})
                    .ok);
    const auto open = [&] {
        NRaceReq request{.max = 2, .bet = Stake};
        request.car = Races::Car(Weak);
        const auto opened = anna.Pay<NRaceRes>("/api/races", request, Stake);
        EXPECT_TRUE(opened.ok) << opened.error;
        return opened.room->id;
    };
    // The invitation comes over the live connection; without waiting for it the first one could be
    // missed.
    ASSERT_TRUE(Soon(Net::Realtime));
    static int heard = 0;  // outlives this test, as the listener does
    Net::On("race", [](auto&) { heard++; });
    // Compared with a count taken beforehand, because the static counter need not be zero if the
    // test runs again.
    const int before = heard;
    Game::S->tutor = 3;
    const auto first = open();
    ASSERT_TRUE(Soon([=] { return heard > before; }));
    // The message has arrived, and the pause gives a notice time to appear. Only then does its
    // absence mean anything.
    driver.Wait(1);
    EXPECT_FALSE(driver.Sees("Вас зовут на заезд"));
    // A host can have one race at a time, so the first has to go before the second is opened.
    ASSERT_TRUE(anna.Post<NRaceRes>(Races::Route(first, "leave")).ok);
    Game::S->tutor = Ideas::LessonsOver;
    open();
    EXPECT_TRUE(Sees("Вас зовут на заезд"));
    Shot("invited");
}

TEST_F(Races, WhoKeepsLosingToTheSameOneIsSeen) {
    auto given = [&] {
        return server.Data()
            .Find("SELECT ifnull(sum(worth), 0) FROM given WHERE giver = ? AND taker = ?", anna.id, boris.id)
            .Number(0);
    };
    // The first loss is not counted, and each further one adds Anna's stake of 2'000'000: hence 0,
    // then 2'000'000, then 4'000'000.
    for (const int64_t seen : {0, 2'000'000, 4'000'000}) {
        ASSERT_TRUE(Join(boris, Open(2, 2'000'000).room->id, Car(Strong), 2'000'000).ok);
        Later(60);
        // The race must be over before the sum is read and before Anna can open the next one.
        ASSERT_TRUE(Soon([&] { return !server.Data().Find("SELECT 1 FROM races WHERE status < 2"); }));
        EXPECT_EQ(given(), seen);
    }
}

TEST_F(Races, StakesReturnFromALobbyThatNeverStarts) {
    constexpr auto Refund = "Возврат: ставка на заезд";
    // With three seats the race does not start by itself when the second player joins.
    const int64_t first = Open(3).room->id;
    EXPECT_FALSE(Open().ok) << "one at a time";
    ASSERT_TRUE(Join(boris, first, Car(Weak)).ok);
    EXPECT_FALSE(Join(boris, first, Car(Weak)).ok);
    anna.Listen();
    EXPECT_TRUE(boris.Post<NRaceRes>(Route(first, "leave"), NEmpty()).ok);
    EXPECT_EQ(anna.Hear().type, "raceleave") << "her page shows it at once";
    // Leaving a second time is refused, and the check below shows that the stake has come back
    // once only.
    EXPECT_FALSE(boris.Post<NRaceRes>(Route(first, "leave"), NEmpty()).ok);
    EXPECT_EQ(Got(boris, Refund), Stake);

    ASSERT_TRUE(Join(vera, first, Car(Weak)).ok);
    // Only the host may start the race.
    EXPECT_FALSE(vera.Post<NRaceRes>(Route(first, "start"), NEmpty()).ok);
    ASSERT_TRUE(anna.Post<NRaceRes>(Route(first, "leave"), NEmpty()).ok);  // the host: nobody races
    EXPECT_EQ(Got(vera, Refund), Stake);
    EXPECT_EQ(Got(anna, Refund), Stake);

    ASSERT_TRUE(Open().ok);
    Later(3700);
    // Twice the stake, because the refund from the first lobby is still in the inbox and is
    // counted again.
    EXPECT_TRUE(Soon([&] { return Got(anna, Refund) == 2 * Stake; }));
    EXPECT_TRUE(anna.Get<NRaceRes>("/api/races").rooms.empty());
}

// His friend could win what is frozen.
TEST_F(Races, WhoseDealsAreFrozenStandsAtNoStart) {
    constexpr auto Refund = "Возврат: ставка на заезд";
    const int64_t room = Open(3).room->id;
    ASSERT_TRUE(Join(boris, room, Car(Weak)).ok);
    SignIn(server, vera, 6);
    // Returns the error of the staff's measure, empty on success. A freeze must take the player
    // out of a lobby and give the stake back at the same moment.
    const auto freeze = [&](int64_t whom) {
        const NStaffPlayerReq request{.player = whom, .action = "freeze", .reason = "Проверка"};
        return vera.Post("/api/qel/admin/player", request).error;
    };
    EXPECT_EQ(freeze(boris.id), "");
    EXPECT_EQ(Got(boris, Refund), Stake);
    EXPECT_EQ(anna.Get<NRaceRes>("/api/races").rooms.at(0).racers.size(), 1u);
    // Anna is the host, so her freeze ends the whole lobby, while Boris's only freed his seat.
    EXPECT_EQ(freeze(anna.id), "");
    EXPECT_EQ(Got(anna, Refund), Stake);
    EXPECT_TRUE(vera.Get<NRaceRes>("/api/races").rooms.empty());
}

TEST_F(Races, WhoHasBlockedTheHostIsNotInvited) {
    ASSERT_TRUE(boris.Post<NSocialRes>("/api/social", NSocialReq{.action = "block", .player = anna.id}).ok);
    for (auto* phone : {&boris, &vera}) phone->Listen();
    ASSERT_TRUE(Open().ok);
    EXPECT_EQ(vera.Hear().type, "race");
    // This message is sent after the invitation would have been. If it is the first that Boris
    // hears, no invitation came, and there is no need to wait for silence.
    Server::GiveOrder(server.Folder(), {"push", std::to_string(boris.id), "end"});
    EXPECT_EQ(boris.Hear().type, "end");
}

// Her stake comes back each time.
TEST_F(Races, WhoOpensOneAfterTheOtherRingsNobodysPhoneForLong) {
    boris.Listen();
    for (int i = 0; i < 8; i++) {
        const auto open = Open();
        ASSERT_TRUE(open.ok) << open.error;
        ASSERT_TRUE(anna.Post<NRaceRes>(Route(open.room->id, "leave"), NEmpty()).ok);
    }
    // The closing message ends the counting loop below, which would otherwise wait for an
    // invitation that does not come.
    Server::GiveOrder(server.Folder(), {"push", std::to_string(boris.id), "end"});
    int invited = 0;
    while (boris.Hear().type == "race") invited++;
    // Eight races were opened, but only the first five invitations went out.
    EXPECT_EQ(invited, 5);
}

// His stake comes back each time, and a full lobby rings for nothing.
TEST_F(Races, WhoComesAndGoesRingsTheHostOnce) {
    // Three seats, so that Anna and one visitor never fill the lobby and start the race.
    const int64_t room = Open(3).room->id;
    anna.Listen();
    const auto comeAndGo = [&](FakePhone& who) {
        for (int i = 0; i < 5; i++) {
            ASSERT_TRUE(Join(who, room, Car(Weak)).ok);
            ASSERT_TRUE(who.Post<NRaceRes>(Route(room, "leave"), NEmpty()).ok);
        }
    };
    comeAndGo(boris);
    EXPECT_EQ(anna.Hear().type, "racejoin");
    // Five visits make ten messages. Only the first arrival rings; the five departures and the
    // other four arrivals come as the quiet kind, which makes nine.
    for (int i = 0; i < 9; i++) EXPECT_EQ(anna.Hear().type, "raceleave") << "her page shows it at once";
    anna.Post<NRes>("/api/social", NSocialReq{.action = "block", .player = vera.id});
    comeAndGo(vera);
    // From a blocked player even the first arrival is quiet, so all ten are of that kind.
    for (int i = 0; i < 10; i++)
        EXPECT_EQ(anna.Hear().type, "raceleave") << "from her she wants to hear nothing";
}

TEST_F(Races, NobodyRacesWithWhatHeDoesNotHave) {
    const int64_t room = Open(4).room->id;
    EXPECT_FALSE(Join(boris, room, Car(Strong + 1)).ok) << "not his";
    NWalletReq report;  // it says what it likes
    report.cars = {{.id = 3, .m = 100'000, .y = 2005, .c = 100}, {.id = 4, .m = -5, .y = 2005, .c = 100}};
    ASSERT_TRUE(boris.Post<NWalletRes>("/api/wallet/sync", report).ok);
    // The first two have just been reported but exist in no table, and -1 is neither reported nor
    // real. A report alone does not make a car fit to race.
    for (int32_t nowhere : {100'000, -5, -1}) EXPECT_FALSE(Join(boris, room, Car(nowhere)).ok) << nowhere;
    EXPECT_FALSE(Join(boris, room, nullptr).ok);
    EXPECT_FALSE(Join(boris, room, Car(Weak), 10).ok);
    auto broken = Car(Weak);
    broken->top = 0;
    EXPECT_FALSE(Join(boris, room, broken).ok);

    auto rocket = Car(Weak);
    // The car is Boris's own, but its figures are impossible. It may race, with each figure cut to
    // the best that this model can reach; for accel less is better, hence the tiny value.
    rocket->hp = rocket->top = rocket->handling = 1e9f;
    rocket->accel = 0.001f;
    ASSERT_TRUE(Join(boris, room, rocket).ok);
    const auto taken = boris.Get<NRaceRes>("/api/races").rooms.at(0).racers.at(1);
    const Perf best = Race::BestOf(Weak);
    EXPECT_EQ(taken.accel, best.accel);
    EXPECT_EQ(taken.top, best.top);
    EXPECT_EQ(taken.handling, best.handling);

    // One bet is just too small, the other so large that the bank times 85 would overflow 64 bits.
    // Both are paid in full, so it is the bet itself that is refused.
    for (int64_t bet : {int64_t{9'999}, int64_t{1} << 60}) {
        NRaceReq request{.max = 2, .bet = bet};
        request.car = Car(Weak);
        EXPECT_FALSE(vera.Pay<NRaceRes>("/api/races", request, bet).ok);
    }
}

}  // namespace
