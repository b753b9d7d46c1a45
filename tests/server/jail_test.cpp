// Jail with others in it: who is listed, who may write there, and what a phone may tell.
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Net/Wire/WireJail.h"
#include "UI/Chat/TgChat.h"
#include "phone_here.h"

namespace {

// Plays a shared jail on a running server, with the real game as one inmate and anna, a phone that
// only sends requests, as another. Tell reports until when she sits and why; Inmates asks for the
// list as she gets it, which leaves herself out. What the game does reaches the server a little
// later, so the tests wait for it with Soon.
class JailTogether : public PhoneHere {
  protected:
    int64_t Now() { return static_cast<int64_t>(Game::Now()); }
    std::vector<NInmate> Inmates() { return anna.Get<NJailRes>("/api/jail").inmates; }
    bool Tell(int64_t until, const std::string& why) {
        return anna.Post<NRes>("/api/jail/state", NJailReq{until, why}).ok;
    }
};

TEST_F(JailTogether, InmatesSeeAndWriteToEachOther) {
    EXPECT_FALSE(anna.Post<NChatRes>("/api/chat", NChatReq{.channel = "jail", .text = "Я свободна"}).ok);
    ASSERT_TRUE(Tell(Now() + 1200, "Обнести ларёк"));
    EXPECT_TRUE(anna.Post<NChatRes>("/api/chat", NChatReq{.channel = "jail", .text = "Есть кто живой?"}).ok);

    Game::Jail(60, "Слить бензин");
    ASSERT_TRUE(Sees("Сокамерники · 1"));
    EXPECT_TRUE(driver.Sees("Анна"));
    Shot("jail");
    ASSERT_TRUE(Soon([&] { return Inmates().size() == 1; }));
    EXPECT_EQ(Inmates()[0].id, player);
    EXPECT_EQ(Inmates()[0].why, "Слить бензин");
    driver.Tap("Тюремный чат");
    EXPECT_TRUE(Sees("Есть кто живой?"));
    Shot("jail_chat");
    TgChat::Open("global", "Общий чат");  // as from the profile of another inmate
    EXPECT_EQ(TgChat::Channel(), "jail");

    // The term now ended a second ago, so the game itself has to let him out and the server has to
    // hear of it.
    Game::S->jailUntil = Game::Now() - 1;
    EXPECT_TRUE(Soon([&] { return Inmates().empty(); }));
    EXPECT_FALSE(driver.Sees("Есть кто живой?"));  // the chat closed with the cell
    // A late report about his garage does not lock him up again.
    NGarage garage;
    garage.jailLeft = 3000;
    Net::Post<NRes>("/api/me/snapshot", NSnapReq{.docs = "=", .garage = Engine::Json::Write(garage)},
                    [](auto) {});
    // Nothing is supposed to happen, so there is no condition to wait for: the second gives the
    // report time to arrive.
    driver.Wait(1);
    EXPECT_TRUE(Inmates().empty());
}

TEST_F(JailTogether, WhatAPhoneTellsIsCut) {
    FakePhone boris(server, "Борис");
    const auto tell = [&](int64_t until, const std::string& why) {
        EXPECT_TRUE(boris.Post<NRes>("/api/jail/state", NJailReq{until, why}).ok);
        return Inmates();
    };
    // Some 31 years, a line break and over 10,000 bytes in one report. It is accepted, but cut.
    const auto listed = tell(Now() + 1'000'000'000, "Два\nряда" + std::string(10'000, 'x'));
    ASSERT_EQ(listed.size(), 1u);
    // Seven days at most; the 5 seconds allow for the time between the two readings of the clock.
    EXPECT_LE(listed[0].until, Now() + 7 * 86400 + 5);
    EXPECT_LE(listed[0].why.size(), 90u);
    EXPECT_EQ(listed[0].why.find('\n'), std::string::npos);
    // An end in the past takes him off the list.
    EXPECT_TRUE(tell(-5, "x").empty());
}

}  // namespace
