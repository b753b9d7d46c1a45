// What the staff does for and against players: who may do what to whom, each measure once with its line in
// the journal, and orders that wait for phones that are off.
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireClubs.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePlayerCard.h"
#include "Net/Wire/WireWallet.h"
#include "staff_here.h"

namespace {

// Vera is the staff, Boris the one whom the measures concern, and Anna a player without office.
// Boris does not listen unless a test makes him, so orders pile up in his inbox, where the tests
// can read them.
class Measures : public testing::Test {
  protected:
    void SetUp() override {
        SignIn(server, vera, 6);
        // Two cars of one model that differ in id and year, so that a mix-up between them shows.
        const NGarage garage{
            .propList = {{.id = 4, .type = 1, .price = 900'000, .name = "Дом"}},
            .cars = {{.id = 8, .model = 7, .year = 2012}, {.id = 9, .model = 7, .year = 2015}},
            .account = 100'000};
        // The server knows a garage only from what the phone sends. Without this the card would
        // have nothing to apply the measures to.
        boris.Post("/api/me/snapshot",
                   NSnapReq{.level = 20, .docs = "=", .garage = Engine::Json::Write(garage)});
    }
    // Player 0 stands for Boris. Whatever the request itself names as its player is overwritten.
    NStaffPlayerRes Act(FakePhone& staff, NStaffPlayerReq request, int64_t player = 0) {
        request.player = player ? player : boris.id;
        return staff.Post<NStaffPlayerRes>("/api/qel/admin/player", request);
    }
    // Takes part of a nick or an id. It is escaped because Cyrillic letters and spaces cannot
    // stand in a query as they are.
    NStaffPlayerRes Look(const std::string& q) {
        return vera.Get<NStaffPlayerRes>("/api/qel/admin/player?q=" + Engine::Http::Escape(q));
    }
    std::string Orders() {  // that wait for his phone
        std::string all;
        // Items of the kind "admin" carry their act inside the payload, while others, such as
        // "money", are named by their kind alone. Reading does not take them out, so a test may
        // ask again.
        for (auto& item : boris.Get<NInboxRes>("/api/inbox").items)
            all += item.kind == "admin" ? Engine::Json::Read<NAdminCmd>(item.payload)->act + " "
                                        : item.kind + " ";
        return all;
    }
    // Counts the lines about Boris, whichever member of the staff caused them.
    int64_t Lines() {
        return server.Data().Find("SELECT count(*) FROM staff_journal WHERE whom = ?", boris.id).Number(0);
    }

    // Declared before the phones, so that it is there when they are made and goes only after them.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
};

}  // namespace

TEST_F(Measures, AreCarriedOutWithTheirReasonAndEndAtOnce) {
    const std::string why = "Нарушение п. 2.1";
    // The names of measures and orders differ in places: "compensate" reaches the phone as
    // "money", "giveplate" as "plate" and "nick" as "setnick".
    const NStaffPlayerReq all[] = {
        {.action = "takemoney", .reason = why, .amount = 5000},
        {.action = "givecar", .reason = why, .model = 7, .year = 2012, .color = 1},
        {.action = "jail", .reason = why, .minutes = 30},
        {.action = "compensate", .reason = why, .amount = 7000},
        {.car = 4, .action = "delprop", .reason = why},
        {.action = "giveplate", .title = "А777АА|77"},
        {.action = "nick", .title = "Игорь Новый", .middle = "", .mid = true},
    };
    for (auto& request : all)
        EXPECT_EQ(Act(vera, request).note, "Решение ждёт входа игрока") << request.action;
    EXPECT_EQ(Orders(), "takemoney givecar jail money delprop plate setnick ");
    EXPECT_EQ(Lines(), 7);
    // The new nick is found by its beginning and in small letters, although his phone has not
    // carried out anything yet.
    const auto card = *Look("игор").player;
    EXPECT_EQ(card.nick, "Игорь Новый");
    EXPECT_EQ(card.pendingCmds, 5);
    const auto garage = *Engine::Json::Read<NGarage>(card.garage);
    // 30 minutes are 1800 seconds; the bound leaves the test 100 of them to get here.
    EXPECT_GT(garage.jailLeft, 1700);
    EXPECT_TRUE(garage.propList.empty());
    // Two cars of his own and the gift behind them. The card shows the garage as it will be once
    // the waiting orders are done: the house is gone and the new car is marked as pending.
    ASSERT_EQ(garage.cars.size(), 3u);
    EXPECT_TRUE(garage.cars[2].pending);

    // Returns the error, which is empty when the message went through.
    auto chat = [&] {
        return boris.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Эй"}).error;
    };
    ASSERT_TRUE(Act(vera, {.action = "mute", .reason = why, .minutes = 30}).ok);
    EXPECT_TRUE(chat().starts_with("Чат ограничен администрацией до "));
    EXPECT_TRUE(boris.Post("/api/lots/1/comment").error.starts_with("Чат ограничен")) << "others read it too";
    ASSERT_TRUE(Act(vera, {.action = "unmute"}).ok);
    EXPECT_EQ(chat(), "");
    ASSERT_TRUE(Act(vera, {.action = "freeze", .reason = why}).ok);
    // The test has made neither an offer nor a club, so this refusal has to come before the routes
    // look for them.
    for (auto* deal : {"/api/notary", "/api/offers/1/pay", "/api/club/deposit"})
        EXPECT_EQ(boris.Post<NRes>(deal).error, "Сделки заморожены администрацией: " + why) << deal;
    ASSERT_TRUE(Act(vera, {.action = "unfreeze"}).ok);
    // The empty request may well be refused for another reason, so only the freeze is ruled out
    // here.
    EXPECT_NE(boris.Post<NRes>("/api/notary").error, "Сделки заморожены администрацией: " + why);
    ASSERT_TRUE(Act(vera, {.action = "ban", .reason = why, .minutes = 60}).ok);
    EXPECT_EQ(boris.Login().banReason, why);
    ASSERT_TRUE(Act(vera, {.action = "unban"}).ok);
    EXPECT_TRUE(boris.Login().ok);
}

TEST_F(Measures, KnowTheirLimits) {
    FakePhone dina(server, "Дина");
    SignIn(server, dina, 2);
    const std::string higher = "Это можно только с игроком ниже вас по должности", why = "Спам";
    // Each row names who tries what on whom, and the exact refusal. Dina stands at 2 and Vera at
    // 6, so some rows fail on rank, some on the limits of a rank and others on the request itself.
    const struct {
        FakePhone& staff;
        NStaffPlayerReq request;
        int64_t player;
        std::string refusal;
    } refused[] = {
        {dina, {.action = "zeromoney", .reason = why}, boris.id, "Недостаточно прав для этого действия"},
        {dina, {.action = "ban", .reason = why, .minutes = 0}, boris.id, "Ваш предел — бан на 1 сут."},
        {dina, {.action = "ban", .reason = "не", .minutes = 60}, boris.id, "Укажите причину"},
        {dina, {.action = "ban", .reason = why, .minutes = 60}, vera.id, higher},
        {dina, {.action = "compensate", .amount = 60'000}, boris.id, "Ваш предел — 50\u00A0000\u00A0₽"},
        {dina,
         {.action = "compensate", .amount = 5000},
         dina.id,
         "С самим собой это делает другой администратор"},
        {vera, {.action = "resetpass"}, vera.id, higher},
        {vera,
         {.car = 8, .action = "delcar", .reason = why, .model = 7, .year = 2015},
         boris.id,
         "Этой машины у игрока уже нет"},
        {vera, {.action = "giveplate", .title = "А777АА"}, boris.id, "Неверный номер"},
        {vera,
         {.action = "giveplate", .title = "A777AA|77"},
         boris.id,
         "Этот номер уже занят"},  // in Latin letters
        {vera,
         {.action = "giveplate", .title = "ПРИВЕТ!!!|77"},
         boris.id,
         "Номер: буква, три цифры, две буквы — например А777АА. Буквы только А В Е К М Н О Р С Т У Х"},
        {vera, {.action = "style", .title = "Админ"}, boris.id, "В префиксе нельзя упоминать роли"},
        {vera, {.action = "delete", .reason = why, .password = "не он"}, boris.id, "Неверный пароль QEL"},
        {vera, {.action = "fly"}, boris.id, "Такой меры нет"},
        {anna, {.action = "mute", .minutes = 30}, boris.id, "Войдите в панель: QEL → «Персонал»"},
    };
    // Takes the plate in Cyrillic letters. The row with the Latin ones has to run into it, since
    // the two look the same on a car.
    server.Data().Run("INSERT INTO plates(key, owner, until) VALUES('А777АА|77', ?, 0)", anna.id);
    const auto before = Lines();
    for (auto& [staff, request, player, refusal] : refused)
        EXPECT_EQ(Act(staff, request, player).error, refusal) << request.action;
    // A refused measure leaves neither a line in the journal nor an order for the phone.
    EXPECT_EQ(Lines(), before);
    EXPECT_EQ(Orders(), "");

    EXPECT_TRUE(Act(dina, {.action = "compensate", .amount = 5000}).ok);
    EXPECT_FALSE(Act(dina, {.action = "compensate", .amount = 5000}).ok) << "once a day";
    // Moves the clock on by a whole day. The second 5000 was refused although it is far below the
    // limit of 50 000, so it is the day that counts and not the sum.
    server.Restart(24 * 3600);
    // A restart ends her time in the staff panel, so she has to sign in again.
    SignIn(server, dina, 2);
    EXPECT_TRUE(Act(dina, {.action = "compensate", .amount = 5000}).ok);
}

TEST_F(Measures, FindTheCarAndNotItsPlace) {
    // Sent twice. Once car 8 is gone another car stands at index 0, and the second request must be
    // refused instead of taking that one.
    const NStaffPlayerReq first{
        .index = 0, .car = 8, .action = "delcar", .reason = "Обман", .model = 7, .year = 2012};
    EXPECT_TRUE(Act(vera, first).ok);
    EXPECT_FALSE(Act(vera, first).ok);
    // With car 8 gone, car 9 is no longer at index 1, but it is still found by its id.
    EXPECT_TRUE(
        Act(vera, {.index = 1, .car = 9, .action = "delcar", .reason = "Обман", .model = 7, .year = 2015})
            .ok);
    ASSERT_TRUE(Act(vera, {.action = "givecar", .reason = "Приз", .model = 7, .year = 2012}).ok);
    // Both of his own cars are on their way out, so the gift is the first one on the card.
    const auto gift = Engine::Json::Read<NGarage>(Look("борис").player->garage)->cars.at(0);
    // Taking back a gift that has not arrived removes its order. That is why only the two earlier
    // orders are left, with no third "delcar".
    EXPECT_TRUE(Act(vera, {.car = gift.id, .action = "delcar"}).ok) << "without a reason: it never came";
    EXPECT_EQ(Orders(), "delcar delcar ");
    // The newest order left is a "delcar". Its negated id is tried as the id of a waiting gift and
    // must not cancel that order.
    const int64_t other = server.Data().Find("SELECT max(id) FROM inbox WHERE kind = 'admin'").Number(0);
    EXPECT_FALSE(Act(vera, {.car = static_cast<int32_t>(-other), .action = "delcar"}).ok)
        << "that is no gift";
    EXPECT_EQ(Orders(), "delcar delcar ");
}

// His phone tells of its garage once a minute.
TEST_F(Measures, TakeNoCarThatIsOnSale) {
    // Tells the server of the car, so that it can be put up for sale. The garage from the snapshot
    // still lists it afterwards, so the refusal must come from the sale and not from the garage.
    boris.Post<NWalletRes>("/api/wallet/sync", NWalletReq{.cars = {{.id = 8, .m = 7, .y = 2012}}});
    const auto listed = boris.Post<NListingsRes>(
        "/api/market", NListReq{.price = 90'000, .car = R"({"id":8,"model":7,"year":2012,"cond":60})"});
    ASSERT_TRUE(listed.ok) << listed.error;
    const NStaffPlayerReq take{.car = 8, .action = "delcar", .reason = "Обман", .model = 7, .year = 2012};
    EXPECT_EQ(Act(vera, take).error, "Машина продаётся или уже продана — в гараже её нет");
    EXPECT_EQ(Orders(), "");
    // Once the listing is withdrawn, the very same request goes through.
    ASSERT_TRUE(boris.Post("/api/market/" + std::to_string(listed.listing->id) + "/remove").ok);
    EXPECT_TRUE(Act(vera, take).ok);
    EXPECT_EQ(Orders(), "delcar ");
}

// What decides about him comes with its reason, once, and under an app that he has not muted.
TEST_F(Measures, TellWhomTheyConcernWhy) {
    // He has to be listening before the first measure, as the loop below waits for an event after
    // each one.
    boris.Listen();
    // Gives him directly what founding a club asks for; the last measure needs a club to delete.
    server.Data().Run("UPDATE accounts SET bizForm = 3, level = 100 WHERE id = ?", boris.id);
    ASSERT_EQ(
        boris.Pay<NClubsRes>("/api/clubs", NClubReq{.name = "Вольные", .tag = "VOL"}, 100'000'000).error, "");
    SignIn(server, vera, 7);
    const std::string why = "Нарушение п. 2.1";
    const std::pair<NStaffPlayerReq, const char*> all[] = {
        {{.action = "vip7"}, "VIP-статус"},
        {{.action = "vipoff"}, "VIP-статус снят"},
        {{.action = "nick", .title = "Игорь Новый"}, "Ник изменён"},
        {{.action = "charityhide"}, "Топ меценатов"},
        {{.action = "delclub"}, "Клуб удалён администрацией"},
    };
    // Copied and not referenced, because each request gets its reason here.
    for (auto [request, title] : all) {
        request.reason = why;
        ASSERT_EQ(Act(vera, request).error, "") << request.action;
        NEvt told;
        // Passes over events of other types. An empty type means that nothing came, and it ends
        // the loop too, so a missing notice fails on the title below instead of hanging.
        do told = boris.Hear();
        while (!told.type.empty() && told.type != "notify");
        EXPECT_EQ(told.title, title);
        EXPECT_TRUE(Engine::Strings::Contains(told.text, why)) << told.text;
        EXPECT_TRUE(told.app == "Qel" || told.app == "Chat") << told.app;
    }
}

TEST_F(Measures, VipDaysWaitForWhoeverIsAway) {
    // The server's clock runs ahead after a restart with a shift, so that shift is taken off as
    // well as the present time. 86 400 seconds make a day. Without any VIP until is 0 and the
    // result is far below zero.
    const auto daysLeft = [&] {
        const auto until =
            server.Data().Find("SELECT vipUntil FROM accounts WHERE id = ?", boris.id).Number(0);
        return (double(until) - Engine::Clock::Utc() - server.ClockAhead()) / 86'400;
    };
    const auto comesBack = [&] {
        boris.Login();
        // The second snapshot shows that waiting days are added once and not with every report
        // from the phone.
        for (int again = 0; again < 2; again++)
            ASSERT_TRUE(boris.Post("/api/me/snapshot", NSnapReq{.level = 20, .docs = "=", .garage = "="}).ok);
    };
    EXPECT_EQ(Act(vera, {.action = "vip7"}).note, "Решение ждёт входа игрока");
    // Five days go by before he returns. Had the seven begun when they were given, only two would
    // be left.
    server.Restart(5 * 86'400.0);
    comesBack();
    EXPECT_NEAR(daysLeft(), 7, 0.01) << "all that he reads of";
    vera.Login();
    EnterPassword(vera);
    ASSERT_TRUE(Act(vera, {.action = "vip7"}).ok);
    // This order comes through the server's folder and not from the panel. It has to cancel the
    // days that still wait, not only those that already run.
    Server::GiveOrder(server.Folder(), {"vip", std::to_string(boris.id), "0"});
    comesBack();
    EXPECT_LT(daysLeft(), 0) << "taken back before he came";
}

// Nobody else knows that they are to be let go.
TEST_F(Measures, WhomSomebodyCalledInIsFreeWhenThatOneIsGone) {
    // The empty second entry is the place for Dina's id, which is known only once she has signed
    // in.
    const std::pair<const char*, std::vector<std::string>> ends[] = {{"dismissed", {"staff", "", "0"}},
                                                                     {"banned", {"ban", "", "60", "Спам"}},
                                                                     {"deleted", {"delete", ""}}};
    for (auto [what, order] : ends) {
        // A new Dina for each round, since the one before has been dismissed, banned or deleted.
        FakePhone dina(server, "Дина");
        SignIn(server, dina, 2);
        ASSERT_EQ(Act(dina, {.action = "summon", .reason = "Сделка"}).error, "");
        // Orders and summons take effect when the server's next second passes, so each one is
        // followed by this before anything is checked.
        server.PassSecond();
        ASSERT_EQ(boris.Get<NMeRes>("/api/me").summonedBy, dina.id);
        order[1] = std::to_string(dina.id);
        Server::GiveOrder(server.Folder(), order);
        server.PassSecond();
        EXPECT_EQ(boris.Get<NMeRes>("/api/me").summonedBy, 0) << what;
    }
    // This call comes from no player at all. The release of those whose caller is gone must not
    // mistake it for one.
    Server::GiveOrder(server.Folder(), {"summon", std::to_string(boris.id), "Сделка"});
    server.PassSecond();
    EXPECT_GT(boris.Get<NMeRes>("/api/me").summonedBy, 0) << "whoever runs the server is still there";
}

TEST_F(Measures, GiveAPasswordForOneLogin) {
    const auto reset = Act(vera, {.action = "resetpass"});
    ASSERT_TRUE(reset.note.starts_with("temp:"));
    // The card carries both terms, and the password just given has the later one.
    EXPECT_GT(reset.player->tempUntil, reset.player->recUntil);
    EXPECT_FALSE(boris.Post<NAccountRes>("/api/me/credentials", NCredReq{"thief", "another one"}).ok)
        << "whoever is on the account now may have stolen it";
    EXPECT_TRUE(boris.Get<NAccountRes>("/api/me/account").hasPassword) << "else his phone insists on one";
    const auto code = Act(vera, {.action = "recovery"});
    // The prefix has five characters, so substr(5) below leaves the code itself.
    ASSERT_TRUE(code.note.starts_with("code:"));
    EXPECT_GT(code.player->recUntil, reset.player->tempUntil);
    // The journal may say that a code was given, but must not hold the code, since others can read
    // it there.
    EXPECT_FALSE(server.Data().Find("SELECT 1 FROM staff_journal WHERE instr(text, ?)", code.note.substr(5)));
}

TEST_F(Measures, TheCardSaysWhenAPhoneHasToldNothing) {
    // An empty text means that no garage is known, which is not the same as a garage with nothing
    // in it.
    EXPECT_EQ(Look(std::to_string(anna.id)).player->garage, "");
    ASSERT_TRUE(Act(vera, {.action = "givecar", .reason = "Приз", .model = 7, .year = 2012}, anna.id).ok);
    EXPECT_NE(Look(std::to_string(anna.id)).player->garage, "") << "the car on its way can be taken back";
    EXPECT_FALSE(Look("").ok) << "nobody is called so";
}

TEST_F(Measures, ADeletedPlayerKeepsHisCardAndNoMessages) {
    // Anna's id stands first because a dialog is named with the smaller id in front, and her phone
    // was made before his.
    const auto letters = "dm:" + std::to_string(anna.id) + ":" + std::to_string(boris.id);
    const Engine::Pixels grey{8, 8, std::vector<uint8_t>(8 * 8 * 4, 200)};
    // The first message of the test, so it has the smallest id; the update below finds it by that
    // and makes it old.
    boris.Send("POST", "/api/chat/photo?channel=global", Engine::Pictures::EncodeJpeg(grey, 90));
    // Three texts in each of two channels: these are the six deletions that the loop further down
    // waits for.
    for (auto& channel : {std::string("global"), letters})
        for (int i = 0; i < 3; i++)
            boris.Post<NChatRes>("/api/chat", NChatReq{.channel = channel, .text = "Купи"});
    anna.Post<NChatRes>("/api/chat", NChatReq{.channel = letters, .text = "Отстань"});
    server.Data().Run("UPDATE messages SET time = time - 200000 WHERE id IN (SELECT min(id) FROM messages)");
    anna.Post("/api/chat/report", NReportReq{"global", "Другое", boris.id});
    anna.Listen();
    ASSERT_TRUE(Act(vera, {.action = "delete", .reason = "Бот-ферма", .password = StaffPassword}).ok);
    EXPECT_EQ(boris.Login().error, "deleted");
    EXPECT_EQ(Look(std::to_string(boris.id)).player->nick, "Удалённый игрок");
    // The card shows only the substitute name, while the journal keeps the name he had.
    EXPECT_EQ(Look(std::to_string(boris.id)).log.at(0).text, "Профиль удалён: Борис Орлов · Бот-ферма");
    // Other events are heard and not counted. If none comes any more the type is empty, and the
    // ASSERT ends the test instead of waiting for ever.
    for (int dropped = 0; dropped < 6;) {  // the photo is too old to be on a screen
        const auto told = anna.Hear();
        ASSERT_FALSE(told.type.empty());
        dropped += told.type == "chatdel";
    }
    // The rest of the deletion is done with the server's next second, so the table is read only
    // after it.
    server.PassSecond();
    EXPECT_EQ(
        server.Data()
            .Find("SELECT group_concat(channel || ' ' || sender) FROM (SELECT * FROM messages ORDER BY id)")
            .Text(0),
        "kept:global " + std::to_string(boris.id) + "," + letters + " " + std::to_string(anna.id))
        << "she has complained about the photo";
    // The photo is stored under "kept:global", out of the players' chat, but the staff finds it by
    // asking for "global".
    const auto chats = "/api/qel/admin/chats?channel=global&player=" + std::to_string(boris.id);
    EXPECT_EQ(vera.Get<NStaffChatsRes>(chats).messages.size(), 1u) << "where the staff still sees it";
    EXPECT_FALSE(server.Data().Find("SELECT 1 FROM silenced"));
}

TEST_F(Measures, LooksAtChatsAreWrittenDown) {
    boris.Post<NChatRes>("/api/chat",
                         NChatReq{.channel = "dm:" + std::to_string(anna.id) + ":" + std::to_string(boris.id),
                                  .text = "Верни деньги"});
    FakePhone dina(server, "Дина");
    SignIn(server, dina, 2);
    // Ends in the channel's name with no value, which asks for the list of his chats. With a
    // channel added it gives the messages of that one.
    const auto path = "/api/qel/admin/chats?player=" + std::to_string(boris.id) + "&channel=";
    // Dina's rank sees the chats only of players about whom there is a complaint; Vera's needs
    // none.
    EXPECT_FALSE(dina.Get<NStaffChatsRes>(path).ok) << "nobody has complained";
    const auto chats = vera.Get<NStaffChatsRes>(path).chats;
    ASSERT_EQ(chats.size(), 1u);
    EXPECT_EQ(chats[0].name, "Анна Орлов");
    const auto log = vera.Get<NStaffChatsRes>(path + Engine::Http::Escape(chats[0].channel));
    ASSERT_EQ(log.messages.size(), 1u);
    EXPECT_EQ(log.messages[0].text, "Верни деньги");
    // Dina's refused look and Vera's two requests come to one line in all.
    EXPECT_EQ(Lines(), 1);
    // "%3A" is a colon, already escaped here, so this asks for "dm:1:3".
    EXPECT_FALSE(vera.Get<NStaffChatsRes>(path + "dm%3A1%3A3").ok) << "he has not written there";
}

TEST_F(Measures, TheCardOfALargeGarageIsThereAtOnce) {
    NGarage garage;
    // The models repeat after 200, so each stands there twice with a different id and value: cars
    // 1 and 201 are both model 0.
    for (int32_t i = 0; i < 400; i++)
        garage.cars.push_back({.id = i + 1, .model = i % 200, .year = 2012, .value = i});
    boris.Post("/api/me/snapshot", NSnapReq{.level = 20, .docs = "=", .garage = Engine::Json::Write(garage)});
    // Starts at the largest value, so the first measurement replaces it. Only the quickest of the
    // ten looks is judged, and a single slow moment does not fail the test.
    int64_t best = INT64_MAX;  // of some: the machine may be busy
    for (int i = 0; i < 10; i++) {
        const int64_t begin = Engine::Clock::UtcMs();
        // Checked in every round, so that a quick answer without the cars cannot pass.
        EXPECT_EQ(Look("Борис").player->carsKnown, 400);
        best = std::min(best, Engine::Clock::UtcMs() - begin);
    }
    EXPECT_LT(best, 100);
}
