// The show of a race: it looks contested, ends as the server has decided, and is the same on every phone.
#include "Apps/Race/RaceApp.h"
#include "Apps/Race/RacePath.h"
#include "Apps/Race/RaceRun.h"
#include "Apps/Race/RaceView.h"
#include "Engine/Strings.h"
#include "Game/Money/Payments.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Events.h"
#include "Start/Driver/Flaws.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

namespace {

// Checks the show of a race, from the bare calculation up to the screen. Room makes the server's
// answer from a list of times, with id 5 and a fixed seed, and a time of 0 means that no result is
// known for that racer. The first tests run RaceRun and RacePath without a phone. Those built on
// RaceShow open the race on a phone, feed it rooms and events by hand, and read what the player
// sees.
NRaceRoom Room(std::vector<float> times, int32_t track = 0) {
    NRaceRoom room{.id = 5, .bet = 333'333, .seed = 12345, .track = track, .status = NRaceRoom::Live};
    auto sorted = times;
    std::ranges::sort(sorted);
    for (size_t i = 0; i < times.size(); i++) {
        NRacer racer{.id = int64_t(i) + 1, .nick = "Гонщик " + std::to_string(i + 1), .car = "Lada"};
        racer.time = times[i];
        // The place is found in the sorted copy, while the racers keep the order of the list:
        // times 60 and 72 give places 1 and 2.
        if (times[i] > 0) racer.place = int32_t(std::ranges::upper_bound(sorted, times[i]) - sorted.begin());
        room.racers.push_back(racer);
    }
    return room;
}

// The racers' ids from the leader down, since Ranking itself gives indices into runners.
std::vector<int64_t> Order(const RaceRun& run, float t) {
    std::vector<int64_t> ids;
    for (size_t i : run.Ranking(t)) ids.push_back(run.runners[i].z.id);
    return ids;
}

TEST(RaceRuns, EndAsTheServerSays) {
    const RaceRun run(Room({90, 60, 72, 0}));
    // The fastest comes in after 28 s of show, whatever his real time. The 72 against 60 comes in
    // at 28 × 1.3 = 36.4, which is why the race is still on at 36 and over at 37.
    EXPECT_FLOAT_EQ(run.runners[1].fin, 28);
    EXPECT_FLOAT_EQ(run.runners[2].fin, 28 * 1.3f);  // gaps are shown up to a limit
    EXPECT_FALSE(run.Over(36));
    EXPECT_TRUE(run.Over(37));
    // Ids count from 1 in the order of the list, so 60, 72 and 90 seconds are ids 2, 3 and 1. Id 4
    // has no time: he stands last and does not keep the race from ending.
    EXPECT_EQ(Order(run, 40), (std::vector<int64_t>{2, 3, 1, 4}));
    EXPECT_FALSE(RaceRun::Decided(Room({0, 0})));
}

TEST(RaceRuns, AreContestedAndTheSameForAll) {
    int changes = 0;
    for (int64_t seed = 0; seed < 20; seed++) {
        auto room = Room({60, 61, 62, 63}, 1);
        room.seed = seed;
        // Two runs made separately from one room stand for two phones. They can agree at each
        // moment only if nothing but the room decides the course.
        const RaceRun run(room), other(room);
        auto before = Order(run, 5);
        std::vector<float> last(4);
        for (float t = 5; t < 80; t += 0.5f) {
            EXPECT_EQ(Order(run, t), Order(other, t));
            // Counts the moments at which the order differs from that of half a second before.
            // More than 40 over twenty races means more than two such changes a race on average.
            changes += Order(run, t) != before;
            before = Order(run, t);
            for (size_t i = 0; i < 4; i++) {
                const float way = run.Dist(run.runners[i], t);
                EXPECT_GE(way, last[i]) << "no car drives backwards";
                last[i] = way;
            }
        }
    }
    EXPECT_GT(changes, 40);
}

TEST(RacePaths, AreDrivenAtAnEvenPace) {
    // The range starts below zero, so a path must come back for such a number as well.
    for (int32_t track = -1; track <= 6; track++) {
        const RacePath& path = RacePath::Of(track);
        // The path is cut into 200 steps of equal share. Straight lines are measured, which are a
        // little shorter than the way around a bend, hence the allowance of 12%.
        const float step = path.len.back() / 200;
        for (int i = 0; i < 200; i++) {
            const Vec2 way = path.At(float(i + 1) / 200) - path.At(float(i) / 200);
            const float length = std::hypot(way.x, way.y);
            // The last step of a closed path, where it runs into its own start, is not measured.
            if (i < 199 || !path.closed) EXPECT_NEAR(length, step, step * 0.12f) << track << ' ' << i;
        }
        // Whole laps fall away on a closed path: 2.25 laps is the same place as a quarter of one.
        if (path.closed) EXPECT_EQ(path.At(2.25f), path.At(0.25f));
    }
}

class RaceShow : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
    }
};

TEST_F(RaceShow, WhoComesLateSeesTheSameMoment) {
    auto room = Room({60, 60.1f}, 3);
    // The race began half a minute ago, so the show has to open in the middle and not at the
    // lamps.
    room.startAt = int64_t(Game::Now()) - 30;
    RaceView::Watch(room, true);
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("В ЭФИРЕ"));
    EXPECT_TRUE(driver.Sees("круг 1/2") || driver.Sees("круг 2/2"));
    EXPECT_TRUE(RaceView::Shows(5));
    driver.Wait(40);
    // A tenth of a second between the two makes it a photo finish. Two stakes of 333,333 are
    // 666,666, and the winner gets 85% of that, some 566 thousand.
    EXPECT_TRUE(driver.Sees("Фотофиниш! Победитель — Гонщик 1 на Lada. Приз 566"));
    EXPECT_TRUE(driver.Sees("ФИНИШ"));
    driver.Tap("Готово");
    driver.Wait(0.5);
    EXPECT_FALSE(RaceView::Shows(5));
}

TEST_F(RaceShow, EightFitOnTheScreen) {
    auto room = Room({60, 61, 62, 63, 64, 65, 66, 67}, 4);
    // Long names and a long car, eight times over, are the hardest case for the layout.
    for (auto& racer : room.racers)
        racer.nick = "Константин Преображенский", racer.car = "Mercedes-Maybach S680 2024";
    RaceView::Watch(room, false);
    // The waits add up, so the screen is looked over after 3, 15 and 125 seconds: early on, under
    // way, and long after the finish.
    for (double seconds : {3, 12, 110}) {
        driver.Wait(seconds);
        EXPECT_EQ(Engine::Strings::Join(Flaws::Find(), "\n"), "");
    }
}

TEST_F(RaceShow, AReplayBeginsWithTheLamps) {
    RaceView::Watch(Room({60, 72}), false);
    driver.Wait(1.2);
    EXPECT_TRUE(driver.Sees("Прогрев шин… моторы ревут"));
    driver.Wait(5);
    EXPECT_TRUE(driver.Sees("Огни погасли — старт!"));
    EXPECT_TRUE(driver.Sees("ПОВТОР"));
    // A room without results cannot be shown. Asking for it must leave the replay that is already
    // running in place.
    RaceView::Watch(Room({0, 0}), false);  // nothing is decided
    EXPECT_TRUE(driver.Sees("ПОВТОР"));
}

// A stake that is taken back comes to the account: from elsewhere it would come out clean.
TEST_F(RaceShow, StakesComeFromTheAccountAlone) {
    Game::S->account = 50'000;
    Game::S->cash = 1'000'000;
    EXPECT_EQ(Game::AccountRefuses(50'000, "мало"), "");
    // One rouble more than the account holds is refused, although the cash would cover it many
    // times over.
    EXPECT_EQ(Game::AccountRefuses(50'001, "мало"), "мало");
    Game::S->arrested = true;
    // The account has enough for this sum, so the refusal comes from the arrest alone and says so.
    EXPECT_EQ(Game::AccountRefuses(10'000, "мало"), "Счёт арестован ФССП");
}

TEST_F(RaceShow, AStartFindsWhoIsElsewhere) {
    NRaceRes told;
    told.rooms = {Room({60, 72})};
    told.rooms[0].startAt = int64_t(Game::Now());
    // The event's refId matches the id that Room gives, so the announcement and the room in the
    // answer belong together.
    Net::Handle({.type = "racestart", .title = "Заезд начинается", .app = "Race", .refId = 5});
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Ваш заезд стартует"));
    RaceApp::WatchRoom(told.rooms[0]);  // his own request has filled it
    // The same answer is delivered three times: while he is elsewhere, inside the race app, and
    // after he has put the show away. It may open the show just the second time.
    RaceApp::races.arrived(told);
    EXPECT_FALSE(RaceView::Shows(5)) << "he does something else";
    Phone::I->OpenApp(AppId::Race);
    driver.Wait(0.6);
    RaceApp::races.arrived(told);
    EXPECT_TRUE(RaceView::Shows(5));
    driver.Tap("Свернуть");
    driver.Wait(0.3);
    RaceApp::races.arrived(told);
    EXPECT_FALSE(RaceView::Shows(5)) << "once is enough";
}

TEST_F(RaceShow, AnInvitationLeadsIntoItsRoom) {
    // The invitation names room 7 and comes from "Анна". The note opened below carries no room
    // number, so the room has to be found again from the title and text.
    Net::Handle({.type = "race", .title = "Вас зовут на заезд", .text = "Анна", .app = "Race", .refId = 7});
    for (const bool known : {true, false}) {
        // The app is left on another tab first, so that tab 0 further down shows that the note has
        // really led there.
        Phone::I->OpenApp(AppId::Race, 2);
        driver.Wait(0.6);
        Phone::I->GoHome();
        driver.Wait(0.6);
        // "Анна" matches the invitation and leads into the room. Nobody called "Борис" has sent
        // one, so the player ends up in the lobby.
        Phone::I->AppOf(AppId::Race)->OpenNote("Вас зовут на заезд", known ? "Анна" : "Борис");
        driver.Wait(1);
        EXPECT_EQ(Phone::CurrentApp(), AppId::Race);
        EXPECT_EQ(Phone::I->OpenedApp()->Tab, 0);
        EXPECT_NE(driver.Sees("Домой"), known) << "from the room the way back leads to the lobby";
        Phone::I->GoHome();
        driver.Wait(0.6);
    }
}

TEST_F(RaceShow, TheFirstRacerSeesWhatHeCanWin) {
    auto room = Room({0});
    room.status = NRaceRoom::Lobby;
    room.bet = 100'000;
    auto told = std::make_shared<NRaceRes>();
    told->ok = true;
    told->rooms = {room};
    RaceApp::races.Take(told);
    Phone::I->OpenApp(AppId::Race);
    driver.Wait(0.6);
    Phone::I->View()->Push("Заезд", [](Ui& ui) { RaceApp::RoomPage(ui, 5); });
    driver.Wait(0.6);
    // With one racer inside, the least he can win comes from a race of two: 2 × 100,000 less 15%
    // is 170,000.
    EXPECT_TRUE(driver.Sees("от 170 тыс ₽"));
}

// The tuning shop is one tap away from the list where he then waits.
TEST_F(RaceShow, WhoChoosesHisCarReadsThatLaterTuningDoesNotCount) {
    // Without a car there would be nothing to choose, and the money is there to cover the stake.
    AddCar();
    Game::S->account = 1'000'000;
    Phone::I->OpenApp(AppId::Race, 1);
    driver.Wait(0.6);
    driver.Tap("Выбрать машину и создать");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Тюнинг — до входа"));
}

TEST_F(RaceShow, WhatAStakeComesToFollowsIt) {
    Phone::I->OpenApp(AppId::Race, 1);
    driver.Wait(1);
    ASSERT_TRUE(driver.Sees("Банк при полном составе"));
    driver.Tap("100 000");
    // Six backspaces for the six digits of 100 000: the space between them is not a character to
    // delete.
    for (int i = 0; i < 6; i++) driver.Do("key backspace");
    driver.Type("10000000");
    // The sum must follow while he is still typing, before the entry is confirmed: 4 × 10,000,000
    // for a full race. After "Готово" it must still be the same.
    EXPECT_TRUE(driver.Sees("40 000 000 ₽"));
    driver.Tap("Готово");
    EXPECT_TRUE(driver.Sees("40 000 000 ₽"));
}

}  // namespace
