// Players to each other: profiles, rankings, phone numbers, money.
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "fake_phone.h"
#include "stranger.h"

namespace {

// Builds a phone's report with one car for each entry of models, so a repeated model means two
// such cars. The account always holds 123, which lets a test see that others are not shown it.
NSnapReq Snapshot(int32_t level, int64_t netWorth, const std::vector<int32_t>& models) {
    NGarage garage;
    for (int32_t model : models) garage.cars.push_back({.model = model});
    garage.account = 123;
    return {.level = level,
            .netWorth = netWorth,
            .docs = R"({"last":"Орлов"})",
            .garage = Engine::Json::Write(garage)};
}

}  // namespace

TEST(Players, AreShownToOthersAsTheirPhonesTell) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис"), vera(server, "Вера");
    ASSERT_TRUE(anna.Post("/api/me/snapshot", Snapshot(20, 5'000'000, {1, 1, 7})).ok);
    // Models -4 and 1 << 30 are in no table. The report is accepted all the same, and the counts
    // below must not stumble over them.
    ASSERT_TRUE(boris.Post("/api/me/snapshot", Snapshot(30, 1'000'000, {7, -4, 1 << 30})).ok);
    // "=" stands for "as in the last report": level and net worth change, while the papers and the
    // three cars must stay.
    NSnapReq same{.level = 21, .netWorth = 5'000'001, .docs = "=", .garage = "="};
    ASSERT_TRUE(anna.Post("/api/me/snapshot", same).ok);

    auto profile = boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id));
    ASSERT_TRUE(profile.player);
    EXPECT_EQ(profile.player->nick, "Анна Орлов");
    EXPECT_EQ(profile.player->level, 21);
    EXPECT_EQ(profile.player->docs, R"({"last":"Орлов"})");
    auto garage = Engine::Json::Read<NGarage>(profile.player->garage);
    EXPECT_EQ(garage->cars.size(), 3u);
    EXPECT_EQ(garage->account, 0);  // what a player has on his account is his own business
    EXPECT_EQ(boris.Get<NPlayerRes>("/api/players/77").error, "Игрок не найден");

    EXPECT_TRUE(profile.listings.empty());
    // The offer carries only a model and a year, so the title checked below is made by the server
    // from its own tables.
    const NListReq offer{.price = 90'000, .car = R"({"model":3,"year":2010})"};
    ASSERT_TRUE(anna.Post<NListingsRes>("/api/market", offer).ok);
    profile = boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id));
    ASSERT_EQ(profile.listings.size(), 1u);
    EXPECT_TRUE(profile.listings[0].title.starts_with("ВАЗ-2107"));

    const int64_t now = Engine::Clock::UtcMs() / 1000;
    // The two lines differ in nothing but the time, so the time has to be part of what tells one
    // line from another.
    const NEventsReq lines{
        {{.time = now, .amount = 700, .text = "Смена"}, {.time = now + 1, .amount = 700, .text = "Смена"}}};
    // The same lines are sent twice, as after a lost answer. The journal must hold two of them,
    // not four.
    for (int again = 0; again < 2; again++) EXPECT_TRUE(anna.Post("/api/me/events", lines).ok);
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM journal WHERE kind = 'game'").Number(0), 2);

    auto counts = anna.Get<NCarCounts>("/api/cars/counts").counts;
    // Owners are counted, not cars: Anna has two of model 1 and counts once, and model 7 is hers
    // and Boris's.
    EXPECT_EQ(counts[1], 1);
    EXPECT_EQ(counts[7], 2);

    // Returns Boris's place by net worth. Anna has 5'000'001 against his 1'000'000, so he is
    // second while she is ranked and first while her ban hides her.
    const auto ban = [&](int64_t until) {
        server.Data().Run("UPDATE accounts SET bannedUntil = ? WHERE id = ?", until, anna.id);
        return boris.Get<NTopRes>("/api/top?by=networth").myRank;
    };
    EXPECT_EQ(ban(0), 1) << "for ever";
    EXPECT_EQ(ban(int64_t(1) << 40), 1);
    EXPECT_EQ(ban(1), 2) << "it is over";
    // The last call left a ban that ended long ago, so Anna is back in the ranking here.
    auto top = boris.Get<NTopRes>("/api/top?by=networth");
    EXPECT_EQ(top.players[0].id, anna.id);
    EXPECT_EQ(top.myRank, 2);
    // By level the order turns round: 30 for Boris, 21 for Anna.
    EXPECT_EQ(boris.Get<NTopRes>("/api/top?by=level").myRank, 1);

    // Gives the id if exactly one player is found, otherwise the number found with a minus sign:
    // -3 means three, 0 means none.
    auto find = [&](const std::string& text) {
        auto found = vera.Get<NSearchRes>("/api/players/search?q=" + Engine::Http::Escape(text));
        return found.players.size() == 1 ? found.players[0].id : -int64_t(found.players.size());
    };
    EXPECT_EQ(find("анн"), anna.id);
    // Case and outer spaces do not matter, and the beginning of a word is enough.
    EXPECT_EQ(find(" БОРИС орл "), boris.id);
    EXPECT_EQ(find(std::to_string(vera.id)), vera.id);
    EXPECT_EQ(find("орлов"), -3);
    // The sign must be taken literally. As a wildcard of LIKE it would match all three players and
    // give -3.
    EXPECT_EQ(find("%"), 0);
}

// One account is used from two devices in turn, told apart by hw. A login from the second is
// refused only while the first is really in use, which takes more than an open line.
TEST(Players, PlayOnOneOfTwoPhonesWithTheSameBackup) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    const std::string old(32, 'a'), fresh(32, 'b');
    anna.hw = old;
    EXPECT_TRUE(anna.Login().ok);
    // Here the old device only listens and asks for nothing with its session, so the new one still
    // gets in.
    anna.Listen();
    anna.hw = fresh;
    EXPECT_TRUE(anna.Login().ok) << "whoever has heard her token can hold a line open";
    anna.hw = old;
    EXPECT_TRUE(anna.Login().ok);
    anna.Listen();
    // This request is what differs from the first round: with it and the open line the old device
    // counts as in use, and the next login from the new one is refused.
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
    anna.hw = fresh;
    EXPECT_EQ(anna.Login().error, "moved");
    anna.hw = old;
    EXPECT_TRUE(anna.Login().ok);  // its socket ends with the session before
    anna.hw = fresh;
    EXPECT_TRUE(anna.Login().ok) << "the other one is not in use";
}

TEST(Players, HaveOneOrTwoNumbers) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    auto first = anna.Get<NMeRes>("/api/me").sims;
    ASSERT_EQ(first.size(), 1u);
    EXPECT_TRUE(first[0].primary);
    EXPECT_TRUE(first[0].number.size() == 11 && first[0].number.starts_with("70"));
    // A number may be dialled with 8 in place of its leading 7 and leads to the same holder.
    auto holder = boris.Get<NPhoneRes>("/api/phone/8" + first[0].number.substr(1));
    EXPECT_EQ(holder.id, anna.id);

    const NSimReq issue{.op = "DER Ozover"};
    EXPECT_FALSE(anna.Post<NSimRes>("/api/sim/issue", issue).ok);
    // The price is 500: one less is refused just as no payment is.
    EXPECT_FALSE(anna.Pay<NSimRes>("/api/sim/issue", issue, 499).ok);
    auto second = anna.Pay<NSimRes>("/api/sim/issue", issue, 500);
    ASSERT_EQ(second.sims.size(), 2u);
    EXPECT_EQ(anna.Pay<NSimRes>("/api/sim/issue", issue, 500).error, "Не больше двух номеров");
    // A number can be closed by its own holder only; Boris names the right id and is still
    // refused.
    EXPECT_FALSE(boris.Post<NSimRes>("/api/sim/close", NSimReq{.id = second.sim->id}).ok);
    auto changed = anna.Post<NSimRes>("/api/sim/primary", NSimReq{.id = second.sim->id}).sims;
    EXPECT_TRUE(!changed[0].primary && changed[1].primary);
    // The number being closed is the primary one, so the mark has to pass to the one that remains.
    // A player is never left without a primary number.
    auto left = anna.Post<NSimRes>("/api/sim/close", NSimReq{.id = second.sim->id}).sims;
    ASSERT_EQ(left.size(), 1u);
    EXPECT_TRUE(left[0].primary);
    // The last number cannot be closed.
    EXPECT_FALSE(anna.Post<NSimRes>("/api/sim/close", NSimReq{.id = left[0].id}).ok);
    EXPECT_EQ(boris.Get<NPhoneRes>("/api/phone/" + second.sim->number).error, "Номер не найден");
}

TEST(Players, SendEachOtherMoneyWithinLimits) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    boris.Listen();
    // amount and paid are separate so that a payment which does not match can be tried. Each call
    // gets a new op unless one is passed, and passing the same op again makes the call a repeat of
    // the first.
    auto send = [&](int64_t amount, int64_t paid, int64_t to, const std::string& op = FakePhone::NewOp()) {
        return anna.Pay<NTransferRes>(
            "/api/transfer", NTransferReq{.comment = "За колёса", .amount = amount, .to = to}, paid, op);
    };
    // The level is taken from the last report: 14 is one short of what a transfer needs, 15 is
    // enough.
    anna.Post("/api/me/snapshot", Snapshot(14, 0, {}));
    EXPECT_EQ(send(1000, 1000, boris.id).error, "Переводы — с 15 уровня. У вас 14");
    anna.Post("/api/me/snapshot", Snapshot(15, 0, {}));
    // Each row breaks one rule: under the smallest sum of 100, paid less than is sent, one over
    // the largest sum, sent to oneself, sent to an id that nobody has.
    struct {
        int64_t amount, paid, to;
        const char* why;
    } refused[] = {{99, 99, boris.id, "Минимальный"},
                   {1000, 500, boris.id, "Цена изменилась"},
                   {15'000'001, 15'000'001, boris.id, "За один перевод"},
                   {1000, 1000, anna.id, "самому себе"},
                   {1000, 1000, 99, "не найден"}};
    for (auto& bad : refused)
        EXPECT_NE(send(bad.amount, bad.paid, bad.to).error.find(bad.why), std::string::npos) << bad.why;

    // The same op twice is one transfer. Both calls give the same answer, yet Boris's inbox below
    // holds a single item and each history a single line.
    const std::string op = FakePhone::NewOp();
    EXPECT_EQ(send(15'000'000, 15'000'000, boris.id, op).toName, "Борис Орлов");
    EXPECT_EQ(send(15'000'000, 15'000'000, boris.id, op).toName, "Борис Орлов");
    EXPECT_EQ(boris.Hear().type, "inbox");
    auto inbox = boris.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(inbox.size(), 1u);
    EXPECT_EQ(inbox[0].kind + "|" + inbox[0].title + "|" + inbox[0].payload,
              "money|Перевод от Анна Орлов|За колёса");
    EXPECT_EQ(inbox[0].amount, 15'000'000);
    // A claim whose answer was lost is made again and brings the same item.
    const NClaimReq claim{.ids = {inbox[0].id}}, again{.retry = {inbox[0].id}};
    // The first request claims by ids, the second asks again through retry for what has been
    // claimed already. Both must bring the item with its full sum.
    for (auto& request : {claim, again}) {
        auto claimed = boris.Post<NInboxRes>("/api/inbox/claim", request).items;
        ASSERT_EQ(claimed.size(), 1u);
        EXPECT_EQ(claimed[0].amount, 15'000'000);
    }
    // Anna names an item that is not hers. She gets an empty list, not the item.
    EXPECT_TRUE(anna.Post<NInboxRes>("/api/inbox/claim", claim).items.empty());
    EXPECT_TRUE(boris.Get<NInboxRes>("/api/inbox").items.empty());

    // The refused transfers and the repeated one have left no line in either history.
    for (auto* phone : {&anna, &boris}) {
        auto history = phone->Get<NTransfersRes>("/api/transfers");
        ASSERT_EQ(history.transfers.size(), 1u);
        EXPECT_EQ(history.me, phone->id);
    }
    // A block stops the sender's words but not the money: the comment is emptied both in the inbox
    // and in Boris's history.
    ASSERT_TRUE(boris.Post<NSocialRes>("/api/social", NSocialReq{.action = "block", .player = anna.id}).ok);
    EXPECT_TRUE(send(100, 100, boris.id).ok);
    inbox = boris.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(inbox.size(), 1u) << "the money comes";
    EXPECT_EQ(inbox[0].payload, "") << "and no word of hers";
    EXPECT_EQ(boris.Get<NTransfersRes>("/api/transfers").transfers.at(0).comment, "");

    // Two transfers have gone through so far, the large one and the one after the block.
    // Twenty-three more make the day's 25; refusals and the repeat have not counted.
    for (int i = 2; i < 25; i++) EXPECT_TRUE(send(100, 100, boris.id).ok);
    EXPECT_EQ(anna.Get<NTransferLimits>("/api/transfer/limits").left, 0);
    EXPECT_FALSE(send(100, 100, boris.id).ok);
    // The restart also moves the server's clock on by a day, which gives all 25 back.
    server.Restart(24 * 3600);
    EXPECT_EQ(anna.Get<NTransferLimits>("/api/transfer/limits").left, 25);
}

TEST(Players, LeaveWithAllThatIsTheirs) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    // Outer spaces and angle brackets are taken out and the rest is kept, so the tag leaves its
    // letter behind in the name.
    ASSERT_TRUE(anna.Post("/api/me/nick", NNickReq{.first = " Ан<b>на ", .last = "Римская-Корсакова"}).ok);
    EXPECT_EQ(anna.Get<NMeRes>("/api/me").player->nick, "Анbна Римская-Корсакова");
    // Neither does her phone's report get around the day, nor is it refused for that.
    NSnapReq report{.netWorth = INT64_MAX};
    report.docs = Engine::Json::Write(NDocs{.last = "Другая", .first = "Анна"});
    report.garage = "=";
    EXPECT_TRUE(anna.Post("/api/me/snapshot", report).ok);
    EXPECT_EQ(anna.Login().player->nick, "Анbна Римская-Корсакова");
    // A sum beyond belief is not refused but cut down to the most that the server accepts.
    EXPECT_EQ(anna.Login().player->netWorth, Server::MostMoney);
    EXPECT_FALSE(anna.Post("/api/me/nick", NNickReq{.first = "123", .last = "Б"}).ok);
    ASSERT_TRUE(anna.Post("/api/me/delete").ok);
    // The session ends with the account, so the old token opens nothing.
    EXPECT_EQ(anna.Get<NRes>("/api/me").error, "auth");
    EXPECT_NE(anna.Login().player->id, anna.id - 1);
    // The login after the deletion has opened a new account with a number of its own. That is the
    // one left; the deleted account's number has gone with it.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM sims").Number(0), 1);
}

TEST(Players, HaveNamesThatFitTheirField) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    // With one letter more than fits, the name is accepted and cut to exactly LongestName letters.
    const std::string full(NNickReq::LongestName, 'b');
    ASSERT_TRUE(anna.Post("/api/me/nick", NNickReq{.first = "Анна", .last = full + "b"}).ok);
    EXPECT_EQ(anna.Get<NMeRes>("/api/me").player->nick, "Анна " + full);
}

TEST(Players, AreNotTakenForTheStaff) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    const auto before = anna.Get<NMeRes>("/api/me").player->nick;
    // Returns the error, which is empty on success. Refused attempts do not use up the day's
    // renaming, or the later change to "Анна Келдыш" would fail.
    auto rename = [&](const std::string& first, const std::string& last) {
        return anna.Post("/api/me/nick", NNickReq{.first = first, .last = last}).error;
    };
    const std::string refusal = "Так называется только администрация";
    EXPECT_EQ(rename("Администрация", "QEL"), refusal);
    EXPECT_EQ(rename("QEL", "Aдминиcтpация"), refusal) << "with Latin letters";
    // First and last name are checked as one word, without the hyphen, so splitting the title
    // between them does not help.
    EXPECT_EQ(rename("Ад-", "министрация"), refusal);
    for (auto* post : {"Администратор", "Модератор", "Админ", "Admin"})
        EXPECT_EQ(rename("Старший", post), refusal) << post;
    // The same name coming in through the papers is passed over in silence: the report succeeds
    // and the old name stays.
    const NDocs papers{.last = "QEL", .first = "Поддержка"};
    EXPECT_TRUE(
        anna.Post("/api/me/snapshot", NSnapReq{.docs = Engine::Json::Write(papers), .garage = "="}).ok);
    EXPECT_EQ(anna.Get<NMeRes>("/api/me").player->nick, before);
    FakePhone impostor(server, "Администрация");  // is let in, without the name
    EXPECT_EQ(impostor.Get<NMeRes>("/api/me").player->nick, "Игрок " + std::to_string(impostor.id));
    EXPECT_EQ(rename("Анна", "Келдыш"), "");
    // Both names hold "админ" across the space, as in "Влад Минин", but are ordinary words and
    // must not be refused for that. Some other error is expected, since a renaming has already
    // been made.
    for (auto* name : {"Влад Минин", "Сад министра"})
        EXPECT_NE(rename(name, "Келдыш"), refusal) << "only that he has been renamed today";
    // Once the player is on the staff, the name that was refused before is allowed.
    Server::GiveOrder(server.Folder(), {"staff", std::to_string(impostor.id)});
    EXPECT_EQ(impostor.Post("/api/me/nick", NNickReq{.first = "Администрация", .last = "QEL"}).error, "");
}

TEST(Players, WhoseNameIsObsceneMayChooseAnotherAtOnce) {
    RunningServer server;
    FakePhone rude(server, "Мудак");
    rude.Login();  // his phone goes on telling the old one
    const auto orders = rude.Get<NInboxRes>("/api/inbox").items;
    ASSERT_EQ(orders.size(), 1u) << "once";
    // The phone gets an order to change the name on its side too, or it would go on reporting the
    // old one.
    EXPECT_NE(orders[0].payload.find("\"setnick\",\"text\":\"Игрок|"), std::string::npos);
    EXPECT_EQ(rude.Get<NMeRes>("/api/me").player->nick, "Игрок " + std::to_string(rude.id));
    const NDocs papers{.last = "Орлов", .first = "Мудак"};
    rude.Post("/api/me/snapshot", NSnapReq{.docs = Engine::Json::Write(papers), .garage = "="});
    FakePhone anna(server, "Анна");
    const auto profile = "/api/players/" + std::to_string(rude.id);
    EXPECT_EQ(anna.Get<NPlayerRes>(profile).player->docs, "") << "his papers name him too";
    // He himself still gets his papers; they are emptied only for others.
    EXPECT_NE(rude.Get<NPlayerRes>(profile).player->docs, "");
    // The name given by the server does not count as his renaming for the day, so he can choose at
    // once.
    EXPECT_EQ(rude.Post("/api/me/nick", NNickReq{.first = "Борис", .last = "Орлов"}).error, "");
    EXPECT_EQ(rude.Get<NMeRes>("/api/me").player->nick, "Борис Орлов");
}

// Failed logins are counted by the address they come from. Too many from one address must not keep
// the owner, who knows the password, from logging in at another.
TEST(Players, AreNotLockedOutByStrangers) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    ASSERT_TRUE(anna.Post("/api/me/credentials", NCredReq{"anna_77", "кот-и-пёс"}).ok);
    // Sends the login from the given local address and reads the raw answer, whose body begins
    // after the first blank line. min keeps substr within the answer: if it is empty, find gives
    // npos, npos + 4 wraps to 3, and min makes that 0.
    auto logIn = [&](const std::string& from, const std::string& password) {
        const Stranger phone(server.Port(), from);
        phone.Post("/api/auth/login",
                   Engine::Json::Write(NLoginReq{"anna_77", password, "0123456789abcdef"}));
        const auto answer = phone.Hear(60);
        return *Engine::Json::Read<NRes>(answer.substr(std::min(answer.find("\r\n\r\n") + 4, answer.size())));
    };
    NRes last;
    // Only the last of the eleven answers is kept, and by then the limit must have been reached.
    for (int i = 0; i < 11; i++) last = logIn("127.0.0.2", "угадал?");
    EXPECT_TRUE(last.error.starts_with("Слишком много попыток")) << last.error;
    EXPECT_TRUE(logIn("127.0.0.3", "кот-и-пёс").ok);
}
