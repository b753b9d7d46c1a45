// What the administration tells everybody, and what players wear around their avatars.
#include "Net/Link/Events.h"
#include "Net/Wire/WireShows.h"
#include "UI/Chat/TgChat.h"
#include "UI/Shows/Broadcasts.h"
#include "UI/Shows/Fest.h"
#include "phone_here.h"

// Follows announcements, festive gifts and summonses from the server to the player's screen, and
// the phone's report of what was seen back to the server. Some are given as orders, which reach a
// phone that is listening; others are written straight into the tables, so that the phone has to
// find them by asking. Pending shows what the server still keeps for another phone. The last tests
// leave the broadcasts and check who may wear which frame and how numbers are written.
class Broadcasting : public PhoneHere {
  protected:
    size_t Pending(FakePhone& phone, const char* route = "/api/broadcasts") {
        return phone.Get<NBroadcastRes>(route).items.size();
    }
};

TEST_F(Broadcasting, ReachesEverybodyOnceAndOneAfterTheOther) {
    Order({"broadcast", "Первое", "Для всех"});
    // The player's id as the last word makes it his alone; the first order has none and goes to
    // all.
    Order({"broadcast", "Второе", "Только вам", std::to_string(player)});
    ASSERT_TRUE(Sees("Для всех"));
    // It has been sent already, but waits until the first is closed.
    EXPECT_FALSE(driver.Sees("Только вам"));
    driver.Tap("Понятно");
    ASSERT_TRUE(Sees("ЛИЧНО ВАМ · АДМИНИСТРАЦИЯ QEL"));
    driver.Tap("Прочитал(а)");
    driver.Wait(1);
    EXPECT_FALSE(driver.Sees("Только вам"));

    EXPECT_EQ(Pending(anna), 1u) << "the other player reads only what is for all";
    const auto id = anna.Get<NBroadcastRes>("/api/broadcasts").items[0].id;
    // The report names the id, and that is what empties her list.
    anna.Post<NRes>("/api/broadcasts/seen", NSeenReq{id});
    EXPECT_EQ(Pending(anna), 0u);
    FakePhone late(server, "Вера");
    EXPECT_EQ(Pending(late), 0u) << "it was sent before she played";
}

TEST_F(Broadcasting, ThatWaitedTogetherLeadFromOneToTheNext) {
    for (auto record : {R"({"title":"Раз"})", R"({"title":"Два"})"})
        server.Data().Run(
            "INSERT INTO broadcasts(time, by, target, fest, record) "
            "SELECT created + 1, 0, 0, 0, ? FROM accounts WHERE id = ?",
            record, player);
    Broadcasts::Fetch();
    // While another one waits, the button leads on to it; only the last says "Понятно".
    ASSERT_TRUE(Sees("Далее"));
    EXPECT_TRUE(driver.Sees("Раз"));
    driver.Tap("Далее");
    ASSERT_TRUE(Sees("Понятно"));
    EXPECT_TRUE(driver.Sees("Два"));
}

TEST_F(Broadcasting, IsNotShownAgainWhenItsReportWasLost) {
    Order({"broadcast", "Первое", "Для всех"});
    ASSERT_TRUE(Sees("Понятно"));
    driver.Tap("Понятно");
    const auto reported = [&] {
        return bool(server.Data().Find("SELECT 1 FROM broadcasts_seen WHERE player = ?", player));
    };
    // The first report has to be in before the table is emptied. Coming later, it would put the
    // row back, and the check below would hold without a second report.
    ASSERT_TRUE(Soon(reported));
    server.Data().Run("DELETE FROM broadcasts_seen");
    Game::recordNumber++;  // what only the program remembers is forgotten, as after its end
    Broadcasts::Fetch();
    EXPECT_TRUE(Soon(reported)) << "it is told once more";
    driver.Wait(1);
    // Server and program have both forgotten, so only what is kept with the game can tell the
    // phone that this was read.
    EXPECT_FALSE(driver.Sees("Для всех"));
}

TEST_F(Broadcasting, AMessageOfAnyLengthKeepsItsButtonInReach) {
    std::string text;
    for (int line = 0; line < 100; line++) text += "да\n";
    Order({"broadcast", "Длинное", text, std::to_string(player)});
    ASSERT_TRUE(Sees("Прочитал(а)"));
    Shot("long");
    driver.Tap("Прочитал(а)");
    driver.Wait(1);
    EXPECT_FALSE(driver.Sees("Длинное"));
}

TEST_F(Broadcasting, AFestiveGiftIsThereOnceAndBeforeTheShowTellsOfIt) {
    const int64_t before = Game::S->account;
    const size_t cars = Game::S->cars.size();
    // 2 to the power of 40 lies far ahead, so Anna is banned while the gift is given out.
    server.Data().Run("UPDATE accounts SET bannedUntil = 1 << 40 WHERE id = ?", anna.id);
    Order({"fest", R"({"year":2027,"theme":"ny","gift":"Машина","amount":500000,"title":"С праздником"})",
           "6"});
    EmptyInbox();
    // The gift is in the account before the show is tapped away, so the show only tells of it.
    EXPECT_EQ(Game::S->account, before + 500'000);
    EXPECT_EQ(Game::S->cars.size(), cars + 1);
    ASSERT_TRUE(Sees("С Новым годом! 🎄"));
    driver.Wait(3);
    driver.Tap("С Новым годом! 🎄");
    driver.Wait(1);
    EXPECT_FALSE(driver.Sees("С Новым годом! 🎄"));
    EXPECT_TRUE(Soon(
        [&] { return bool(server.Data().Find("SELECT 1 FROM broadcasts_seen WHERE player = ?", player)); }));
    // Whose ban ends is told of it too, and has it.
    server.Data().Run("UPDATE accounts SET bannedUntil = 1 WHERE id = ?", anna.id);
    EXPECT_EQ(Pending(anna, "/api/fest"), 1u);
    // The sum would be a million if the gift had been put into her inbox twice.
    EXPECT_EQ(server.Data().Find("SELECT sum(amount) FROM inbox WHERE owner = ?", anna.id).Number(0),
              500'000);
}

TEST_F(Broadcasting, HoldsAPlayerUntilHeIsReleased) {
    const auto room = "qel:" + std::to_string(player);
    Order({"summon", std::to_string(player), "Сделка"});
    ASSERT_TRUE(Soon([&] { return TgChat::Shows(room); }));
    EXPECT_TRUE(driver.Sees("Тема: Сделка"));
    TgChat::Close();
    // Another chat is opened in place of the room, and the summons has to bring the room back.
    TgChat::Open("global", "Общий чат");
    EXPECT_TRUE(Soon([&] { return TgChat::Shows(room); })) << "nothing else takes its place";
    Order({"release", std::to_string(player), "всё ясно"});
    EXPECT_TRUE(Sees("отпустил вас: всё ясно"));
    EXPECT_FALSE(TgChat::IsOpen());
}

TEST_F(Broadcasting, WhatWasSaidWhileTheLineWasDownIsHeardWhenItIsBack) {
    const auto id = std::to_string(player);
    Order({"summon", id, "Сделка"});
    ASSERT_TRUE(Soon([&] { return TgChat::Shows("qel:" + id); }));
    // From here to "_up" the release and the announcement are only rows in tables. No event tells
    // of them, so the phone must ask for both once the line is back.
    Net::Handle({.type = "_down"});
    server.Data().Run("UPDATE accounts SET summonedBy = 0 WHERE id = ?", player);
    server.Data().Run(
        "INSERT INTO broadcasts(time, by, target, fest, record) SELECT created + 1, 0, 0, 0, "
        "'{\"title\":\"Важное\"}' FROM accounts WHERE id = ?",
        player);
    Net::Handle({.type = "_up"});
    EXPECT_TRUE(Soon([] { return !TgChat::IsOpen(); })) << "he is free, and his phone lets him go";
    EXPECT_TRUE(Sees("Важное"));
}

TEST(Frames, TheGoldenOneGoesWithTheStatus) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    anna.Listen();
    // Boris asks, because what matters is the frame others see.
    const auto wears = [&] {
        return boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player->fr;
    };
    const auto wear = [&](const char* id) {
        return anna.Post<NFramesRes>("/api/frames/select", NFrameReq{id}).ok;
    };
    // She has neither the status nor that rank of frame yet, so both are refused, while "f07" is
    // open to her.
    EXPECT_FALSE(wear("vip"));
    EXPECT_FALSE(wear("r6"));
    EXPECT_TRUE(wear("f07"));
    EXPECT_EQ(wears(), "f07");
    Server::GiveOrder(server.Folder(), {"vip", std::to_string(anna.id), "1"});
    EXPECT_TRUE(wear("vip"));
    EXPECT_EQ(wears(), "vip");
    Server::GiveOrder(server.Folder(), {"vip", std::to_string(anna.id), "0"});
    // Losing the status takes the golden frame off and leaves an empty value. "none" below is
    // different: she has chosen it.
    EXPECT_EQ(wears(), "");
    EXPECT_TRUE(wear("none"));
    EXPECT_EQ(wears(), "none");
}

TEST(Fest, WritesNumbersInGroups) {
    EXPECT_EQ(Fest::Group(999), "999");
    EXPECT_EQ(Fest::Group(1'234'567), "1 234 567");
    // The minus is the typographic sign, not a hyphen, and takes no part in the grouping.
    EXPECT_EQ(Fest::Group(-1000), "−1 000");
}
