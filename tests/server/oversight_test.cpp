// What the staff sees of players' money, names and phones, and how farms of accounts are found without ever
// accusing an honest player.
#include "Engine/Crypto.h"
#include "Engine/Texture.h"
#include "Net/Link/Session.h"
#include "Net/Trade/Notary.h"
#include "Net/Wire/WireCases.h"
#include "Net/Wire/WireClubs.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireIntel.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WireShows.h"
#include "Net/Wire/WireWallet.h"
#include "soon.h"
#include "staff_here.h"

namespace {

// Plays the server's clients with fake phones and checks what the staff learns from it: Vera is
// signed in with rank 7, Anna and Boris are players. Money moves by transfers, notary deals, cases
// and clubs; the tests then read the staff's routes or the server's tables. The server gathers
// suspicious accounts into cases, by itself after a while or at once when Decide sends "scan". A
// case waits for a decision unless mode 2 has been set, in which the server may block accounts on
// its own, so tests about blocking set the mode first.
class Oversight : public testing::Test {
  protected:
    void SetUp() override {
        SignIn(server, vera, 7);
        for (auto* phone : {&anna, &boris})
            phone->Post("/api/me/snapshot", NSnapReq{.level = 40, .docs = "=", .garage = "="});
    }
    void Transfer(FakePhone& from, FakePhone& to, int64_t amount) {
        EXPECT_EQ(from.Pay<NTransferRes>("/api/transfer", NTransferReq{.amount = amount, .to = to.id}, amount)
                      .error,
                  "");
    }
    // A car for far more than it is worth
    void Overpay(FakePhone& buyer, FakePhone& seller, int64_t price) {
        NNotaryReq request{.to = buyer.id, .price = price};
        request.car = NewCarJson();
        // The seller opens the deal and pays the notary's fee; the price moves only when the buyer
        // accepts below. A failed ASSERT leaves this helper but not the test.
        const auto made = seller.Pay<NNotaryRes>("/api/notary", request, NetGame::NotaryFee(price));
        ASSERT_TRUE(made.ok) << made.error;
        const auto signing = "/api/notary/" + std::to_string(made.deal->id) + "/accept";
        EXPECT_EQ(buyer.Pay<NRes>(signing, NEmpty(), price).error, "");
    }
    NNoteRes Decide(NIntelActReq request) { return vera.Post<NNoteRes>("/api/qel/intel/act", request); }
    NIntelRes Cases() { return vera.Get<NIntelRes>("/api/qel/intel?kind=&skip=0"); }
    void Move(FakePhone& phone, const std::string& hw) {  // to another machine
        // The server learns of the new machine from the login, so setting hw alone would change
        // nothing there.
        phone.hw = hw;
        ASSERT_TRUE(phone.Login().ok);
    }

    // Stands before the phones, which are built with it: members are constructed in this order and
    // destroyed in the reverse.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
};

}  // namespace

TEST_F(Oversight, AMessageReachesEverybodyOnce) {
    // Two letters between spaces are too little and are refused like an empty text.
    EXPECT_EQ(vera.Post<NBroadcastRes>("/api/qel/admin/broadcast", NBroadcastReq{"", " да "}).error,
              "Напишите текст");
    // Anna has no staff rights, so the same route refuses her.
    EXPECT_FALSE(anna.Post<NBroadcastRes>("/api/qel/admin/broadcast", NBroadcastReq{"", "Привет"}).ok);
    // She listens before the message is sent and hears it live; Boris does not and has to fetch
    // it.
    anna.Listen();
    const auto sent = vera.Post<NBroadcastRes>("/api/qel/admin/broadcast", NBroadcastReq{"Игра", "Привет"});
    ASSERT_EQ(sent.items.size(), 1u);
    EXPECT_EQ(sent.items[0].text, "Привет");
    EXPECT_EQ(anna.Hear().text, "Привет");
    // In the first round one message waits and is marked as seen; in the second none may be left.
    for (const size_t times : {1, 0}) {  // he was away
        const auto waiting = boris.Get<NBroadcastRes>("/api/broadcasts").items;
        ASSERT_EQ(waiting.size(), times);
        if (times) boris.Post("/api/broadcasts/seen", NSeenReq{waiting[0].id});
    }
}

TEST_F(Oversight, LargeTransfersStandOut) {
    Transfer(anna, boris, 6'000'000);
    Transfer(boris, anna, 3'000'000);
    // Each 3,000,000 is unremarkable, but this one brings Boris's sum for the day to 6,000,000. So
    // two of the three rows are suspicious: the first and the last.
    Transfer(boris, anna, 3'000'000);  // the sum of a day counts too
    const auto audit = vera.Get<NAuditRes>("/api/qel/admin/audit?q=&kind=money");
    ASSERT_EQ(audit.rows.size(), 3u);
    EXPECT_EQ(audit.suspicious24, 2);
    EXPECT_EQ(vera.Get<NQelMeRes>("/api/qel/me").alerts, 2);
    EXPECT_EQ(std::ranges::count_if(audit.rows, &NAuditRow::suspicious), 2);
    // Both have sent 6,000,000 and received 6,000,000, so the same numbers hold for either of
    // them, with the other as the one partner.
    for (auto* phone : {&anna, &boris}) {
        const auto money = vera.Get<NMoneyRes>("/api/qel/admin/money?player=" + std::to_string(phone->id));
        EXPECT_EQ(money.rows.size(), 3u);
        EXPECT_EQ(money.sentAll, 6'000'000);
        EXPECT_EQ(money.got24, 6'000'000);
        ASSERT_EQ(money.parts.size(), 1u);
        EXPECT_FALSE(money.parts[0].sameDevice) << "this machine is everybody's";
    }
    EXPECT_TRUE(vera.Get<NAuditRes>("/api/qel/admin/audit?q=nobody&kind=").rows.empty());
    // The name is typed in small letters and still finds the three transfers. Cyrillic has to be
    // escaped to go into a URL.
    EXPECT_EQ(
        vera.Get<NAuditRes>("/api/qel/admin/audit?q=" + Engine::Http::Escape("анна") + "&kind=").rows.size(),
        3u);
}

TEST_F(Oversight, EveryLineOfTheLogIsFound) {
    const int64_t now = Engine::Clock::UtcMs() / 1000;  // old lines are forgotten
    const NEventsReq lines{{{.time = now, .amount = -700, .text = "Тюнинг (Спойлер)"},
                            {.time = now, .amount = 900, .text = "Таксопарк: 3 поездки"},
                            {.time = now, .amount = 800, .text = "Продажа хлама"}}};
    ASSERT_TRUE(anna.Post("/api/me/events", lines).ok);
    server.Restart(0, [&] {  // whoever ended it while it filled the index
        // An FTS5 command that empties the index and leaves the journal alone. The searches below
        // find the older lines only if the server fills the index again when it starts.
        server.Data().Run("INSERT INTO journal_words(journal_words) VALUES('delete-all')");
    });
    // 1,500 lines with the same word make three full pages for the paging below.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1500) "
        "INSERT INTO journal(account, time, amount, text) SELECT 1000, unixepoch(), i, 'Заправка' FROM n");
    auto look = [&](const std::string& words, const std::string& more = "") {
        return vera.Get<NActivityRes>("/api/qel/admin/activity?player=0&q=" + Engine::Http::Escape(words) +
                                      more);
    };
    const auto spoiler = look("СПОЙЛ");
    ASSERT_EQ(spoiler.rows.size(), 1u);
    EXPECT_EQ(spoiler.rows[0].nick, "Анна Орлов");
    // A quotation mark has a meaning of its own in an FTS5 query. Here it must be taken as plain
    // text, which matches nothing.
    EXPECT_EQ(look("по\"й").rows.size(), 0u);
    EXPECT_GE(look("анна").rows.size(), 4u);  // by her name
    const auto other =
        vera.Get<NActivityRes>("/api/qel/admin/activity?kind=other&q=&player=" + std::to_string(anna.id));
    EXPECT_EQ(other.rows.size(), 2u) << "taxis drive by themselves";

    size_t found = 0;
    // Goes from newer to older lines: a page holds at most 500, and the id of its last row is
    // where the next one starts. A total of exactly 1,500 shows that no line was skipped or given
    // twice at the borders.
    for (std::string before;;) {
        const auto page = look("заправ", before);
        found += page.rows.size();
        if (!page.more) break;
        ASSERT_EQ(page.rows.size(), 500u);
        before = "&before=" + std::to_string(page.rows.back().id);
    }
    EXPECT_EQ(found, 1500u);
    // Deleting from the journal must take the words out of the index too, or the search would
    // still find them.
    server.Data().Run("DELETE FROM journal WHERE text = 'Заправка'");
    EXPECT_TRUE(look("заправ").rows.empty());
}

TEST_F(Oversight, TheEconomyIsTheSumOfWhatPhonesReport) {
    anna.Post<NWalletRes>("/api/wallet/sync", NWalletReq{.money = 700'000});
    boris.Post<NWalletRes>("/api/wallet/sync", NWalletReq{.money = 300'000});
    // Throws away what has been reckoned so far, so that the next request has to count the money
    // anew.
    server.Data().Run("DELETE FROM economy");
    server.Data().Run("DELETE FROM settings WHERE key = 'economy'");
    const auto now = vera.Get<NEcoStatsRes>("/api/qel/admin/economy");
    EXPECT_EQ(now.cur.money, 1'000'000);
    EXPECT_EQ(now.median, 300'000);
    EXPECT_EQ(now.top.at(0).nick, "Анна Орлов");

    // 10,000 accounts with 10^15 each make 10^19, more than the 9.22 * 10^18 that fit into 64
    // bits. The sum has to stop at MostSum instead of overflowing.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 10000) INSERT INTO "
        "accounts(created, money) SELECT 0, 1000000000000000 FROM n");
    server.Data().Run("DELETE FROM settings WHERE key = 'economy'");
    EXPECT_EQ(vera.Get<NEcoStatsRes>("/api/qel/admin/economy").cur.money, Server::MostSum)
        << "phones may lie";

    server.Data().Run(
        "INSERT INTO eco_flags(player, time, amount, kind, what) VALUES(?, 1, 5000, 'hold', 'Доход')",
        anna.id);
    ASSERT_EQ(vera.Get<NEcoRes>("/api/qel/admin/eco?all=0").flags.size(), 1u);
    // The flag just inserted is the first in its table, hence number 1. Paying it closes it, so
    // the second request is refused, and the inbox holds 5,000 and not 10,000.
    EXPECT_EQ(vera.Post<NRes>("/api/qel/admin/eco/1?pay=1", NRes()).error, "");
    EXPECT_EQ(vera.Post<NRes>("/api/qel/admin/eco/1?pay=1", NRes()).error, "Отметка уже закрыта");
    EXPECT_EQ(server.Data()
                  .Find("SELECT sum(amount) FROM inbox WHERE owner = ? AND kind = 'money'", anna.id)
                  .Number(0),
              5000);
}

TEST_F(Oversight, NamesAndPicturesAreModerated) {
    server.Data().Run("UPDATE accounts SET bizForm = 3, level = 100 WHERE id = ?", anna.id);
    const NClubReq club{.name = "Плохие слова", .tag = "ПЛОХО", .desc = "Реклама"};
    ASSERT_EQ(anna.Pay<NClubsRes>("/api/clubs", club, 100'000'000).error, "");
    auto list = [&](const std::string& kind, const std::string& query) {
        return vera.Get<NNamedRes>("/api/qel/admin/named?skip=0&kind=" + kind +
                                   "&q=" + Engine::Http::Escape(query));
    };
    // Typed in capitals, the words still find the club. With # the query is the owner's number, so
    // Boris's finds nothing.
    ASSERT_EQ(list("club", "ПЛОХИЕ").total, 1);
    ASSERT_EQ(list("club", "#" + std::to_string(anna.id)).total, 1);
    EXPECT_EQ(list("club", "#" + std::to_string(boris.id)).total, 0);
    // Nothing of these kinds has been made, so the test asks only that the lists can be fetched.
    for (auto* kind : {"stock", "work", "brand", "photo"}) EXPECT_TRUE(list(kind, "").ok) << kind;
    NNamedReq rename{.kind = "club", .id = list("club", "").list[0].id, .name = "Добрые", .tag = "ДОБРО"};
    auto send = [&](const char* what, const NNamedReq& request) {
        return vera.Post<NNoteRes>(std::string("/api/qel/admin/") + what, request).error;
    };
    // A change needs a reason; without one the request is refused, and the same request passes
    // once it has one.
    EXPECT_EQ(send("rename", rename), "Укажите причину");
    rename.reason = "Оскорбления";
    rename.clearDesc = true;
    EXPECT_EQ(send("rename", rename), "");
    const auto seen = boris.Get<NClubsRes>("/api/clubs");
    ASSERT_EQ(seen.clubs.size(), 1u);
    // Joined into one string, the three show at once that name and tag are new and the description
    // is empty.
    EXPECT_EQ(seen.clubs[0].name + seen.clubs[0].tag + seen.clubs[0].desc, "ДобрыеДОБРО");

    const NPhotoReq photo{Engine::Crypto::Base64(
        Engine::Pictures::EncodeJpeg(Engine::Pixels{8, 8, std::vector<uint8_t>(8 * 8 * 4, 200)}, 90))};
    ASSERT_EQ(anna.Post<NMeRes>("/api/me/photo", photo).error, "");
    const NNamedReq picture{.kind = "photo", .id = std::to_string(anna.id), .reason = "Непристойно"};
    EXPECT_EQ(send("delphoto", picture), "");
    EXPECT_EQ(boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player->photo, 0);
    // The same picture is sent again: the server remembers what was deleted and refuses it, not
    // just clearing the profile once.
    EXPECT_EQ(anna.Post<NMeRes>("/api/me/photo", photo).error, "Это фото удалено администрацией");
}

TEST_F(Oversight, AFarmIsFoundBlockedAndForgiven) {
    std::vector<std::unique_ptr<FakePhone>> bots;
    // Twelve accounts on one machine each buy a car from Anna at far too high a price, which marks
    // her as the one they work for.
    for (int i = 0; i < 12; i++) {
        bots.push_back(std::make_unique<FakePhone>(server, "Бот"));
        Move(*bots.back(), "farm");
        Overpay(*bots.back(), anna, 2'000'000);
    }
    // Thirteen are the twelve bots and Anna. all is tested first, so cases[0] is read only when
    // there is a case.
    ASSERT_TRUE(Soon([&] { return Cases().all == 1 && Cases().cases[0].members == 13; }));
    auto found = Cases().cases[0];
    EXPECT_EQ(found.kind, "farm");
    EXPECT_EQ(found.status, "review") << "a fresh server only observes";
    EXPECT_EQ(found.main, anna.id);
    // While a case is under review nobody is blocked yet.
    EXPECT_TRUE(bots[0]->Login().ok);

    EXPECT_EQ(Decide({.id = found.id, .act = "ban"}).error, "");
    EXPECT_FALSE(bots[0]->Login().ok);
    EXPECT_FALSE(anna.Login().ok);
    EXPECT_TRUE(boris.Login().ok);
    // This account has paid nobody and is in no case; the machine alone keeps it out.
    FakePhone another(server, "Новый");
    another.hw = "farm";
    EXPECT_FALSE(another.Login().ok) << "the phone is shut too";
    const auto member = vera.Get<NIntelCaseRes>("/api/qel/intel/case?id=" + std::to_string(found.id)).c;
    EXPECT_EQ(member.bannedN, 13);
    EXPECT_TRUE(member.list.at(0).main && member.list.at(0).banned);

    EXPECT_EQ(Decide({.id = found.id, .act = "lift"}).note, "Блокировки сняты: 13 аккаунтов");
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM accounts WHERE bannedUntil < -1").Number(0), 13)
        << "they could not come until now";
    for (auto& bot : bots) EXPECT_TRUE(bot->Login().ok);
    EXPECT_TRUE(anna.Login().ok);
    EXPECT_TRUE(another.Login().ok);
    // The old deals are still in the database, so a new search sees them again and must not make a
    // second case of them.
    Decide({.act = "scan"});
    EXPECT_EQ(Cases().all, 1) << "what was before is forgiven";
}

// Four made-up accounts send a stranger millions: they are blocked, about him people decide.
TEST_F(Oversight, NobodyIsBannedForWhatStrangersSendHim) {
    // From here on the server may decide by itself, without the staff.
    ASSERT_EQ(Decide({.act = "mode", .mode = 2}).error, "");
    std::vector<std::unique_ptr<FakePhone>> bots;
    auto feed = [&](FakePhone& taker, const std::string& hw) {
        server.resting = true;  // else it may block their machine before the last has paid
        for (int i = 0; i < 4; i++) {
            bots.push_back(std::make_unique<FakePhone>(server, "Бот"));
            Move(*bots.back(), hw);
            Overpay(*bots.back(), taker, 2'000'000);
        }
        server.resting = false;
    };
    // Waits for a case with this receiver as its main account and at least four members blocked,
    // then returns its status. If none comes in time the status stays empty and the comparison
    // fails.
    auto decided = [&](FakePhone& taker) {  // what has become of the case about him
        std::string status;
        Soon([&] {
            for (auto& c : Cases().cases)
                if (c.main == taker.id && c.bannedN >= 4) status = c.status;
            return !status.empty();
        });
        return status;
    };
    feed(anna, "farm");
    // The bots are blocked, but nothing except their money ties Anna to them, so her own part is
    // left for review.
    EXPECT_EQ(decided(anna), "review");
    EXPECT_TRUE(anna.Login().ok);
    EXPECT_FALSE(bots[0]->Login().ok);

    // The difference from Anna: Boris uses the same machine as the bots that pay him. That ties
    // him to them, and he is blocked as well.
    Move(boris, "his own farm");
    feed(boris, "his own farm");
    EXPECT_EQ(decided(boris), "ban");
    EXPECT_FALSE(boris.Login().ok);
}

// A couple shares one address; a third account there makes it a crowd. Even then nobody can frame the receiver.
TEST_F(Oversight, AnAddressAloneSpeaksOnlyAgainstTheGiver) {
    ASSERT_EQ(Decide({.act = "mode", .mode = 2}).error, "");
    FakePhone dina(server, "Дина");
    // Writes the shared address straight into the table, with the same moment as first and last
    // use, because the fake phones really run on one machine.
    auto live = [&](FakePhone& phone) {
        server.Data().Run("INSERT INTO phones_used VALUES(?1, 'address', '95.24.1.2', ?2, ?2)", phone.id,
                          Engine::Clock::UtcMs() / 1000);
    };
    live(anna);
    live(boris);
    Transfer(anna, boris, 100'000);
    // Two accounts at one address with a transfer between them are not enough for a case.
    Decide({.act = "scan"});
    EXPECT_EQ(Cases().all, 0);
    live(dina);
    Decide({.act = "scan"});
    ASSERT_EQ(Cases().all, 1);
    EXPECT_EQ(Cases().cases[0].kind, "twink");
    EXPECT_EQ(Cases().cases[0].status, "ban");
    // Anna gave and is blocked. Boris received, which he could not prevent, and stays free.
    EXPECT_FALSE(anna.Login().ok);
    EXPECT_TRUE(boris.Login().ok);
    const auto links = vera.Get<NIntelPlayerRes>("/api/qel/intel/player?q=" + std::to_string(boris.id));
    // The two links of Boris are Anna and Dina, who share his address.
    ASSERT_EQ(links.links.size(), 2u);
    EXPECT_EQ(links.links[0].how, "IP");
    // The staff sees just the first half of the address.
    EXPECT_EQ(links.ips.back(), "95.24.*.*");
}

// Not only transfers bring money to others.
TEST_F(Oversight, MoneyIsSeenOnEveryRoad) {
    // Sums what one has given another by any road. The sum of no rows is null in SQL, and ifnull
    // turns it into 0.
    auto given = [&](FakePhone& from, FakePhone& to) {
        return server.Data()
            .Find("SELECT ifnull(sum(worth), 0) FROM given WHERE giver = ? AND taker = ?", from.id, to.id)
            .Number(0);
    };
    // A case for far more than it is worth
    Server::GiveOrder(server.Folder(), {"cases", std::to_string(anna.id), "2"});
    for (const int64_t price : {int64_t{2'000'000}, int64_t{900'000'000}}) {
        const NCaseReq offer{.id = "qel26", .price = price};
        const auto lots = anna.Post<NCasesRes>("/api/cases/sell", offer).myLots;
        ASSERT_EQ(lots.size(), 1u);
        ASSERT_EQ(
            boris.Pay<NCasesRes>("/api/cases/buy", NCaseReq{.lot = lots[0].id, .price = price}, price).error,
            "");
        // The buyer is the giver, since he overpays. At 2,000,000 nothing is recorded yet; at
        // 900,000,000 the excess is.
        EXPECT_EQ(given(boris, anna) > 0, price > 100'000'000);
    }
    EXPECT_EQ(given(anna, boris), 0);

    // Through a club's treasury: his own money comes back first, what was spent is gone.
    FakePhone dina(server, "Дина");
    server.Data().Run("UPDATE accounts SET bizForm = 3, level = 100");
    const auto club =
        anna.Pay<NClubsRes>("/api/clubs", NClubReq{.name = "Вольные", .tag = "VOL"}, 100'000'000).club;
    ASSERT_TRUE(club);
    auto deposit = [](FakePhone& who, int64_t amount) {
        return who.Pay<NClubsRes>("/api/club/deposit", NMoneyReq{amount}, amount).error;
    };
    for (auto* phone : {&vera, &dina}) {
        ASSERT_EQ(phone->Post<NClubsRes>("/api/clubs/" + club->id + "/join", NClubReq()).error, "");
        ASSERT_EQ(deposit(*phone, 10'000'000), "");
    }
    // The treasury now holds 10,000,000 each from Vera and Dina and 5,000,000 of Anna's own.
    ASSERT_EQ(deposit(anna, 5'000'000), "");
    auto takes = [&](int64_t amount) {
        return anna.Post<NClubsRes>("/api/club/pay", NMoneyReq{amount, anna.id}).error;
    };
    // Of these 12,000,000 the first 5,000,000 are Anna's own, so 7,000,000 count as given by the
    // two others together.
    ASSERT_EQ(takes(12'000'000), "");
    EXPECT_EQ(given(vera, anna) + given(dina, anna), 7'000'000);
    ASSERT_EQ(dina.Post<NClubsRes>("/api/clubs/leave").error, "");
    // Takes the remaining 13,000,000 after Dina has left. Together with the 7,000,000 that makes
    // 20,000,000, exactly what the two had paid in.
    ASSERT_EQ(takes(13'000'000), "");
    EXPECT_EQ(given(vera, anna), 10'000'000);
    EXPECT_EQ(given(dina, anna), 10'000'000) << "each rouble once, also when she has left";

    // As a salary: the club earns nothing
    ASSERT_EQ(deposit(vera, 100'000), "");
    // Sets the salary of the last of five ranks, which is Anna's as head of the club. The treasury
    // holds Vera's money alone, so each salary comes from her.
    ASSERT_EQ(anna.Post<NClubsRes>("/api/club/salaries", NSalaryReq{{0, 0, 0, 0, 10'000}}).error, "");
    const auto gifts = [&] { return server.Data().Find("SELECT count(*) FROM given").Number(0); };
    const int64_t before = gifts();
    for (int day = 0; day < 3; day++) {
        // Moves the end of the club's day nearer, so that the next second of the server closes the
        // day and pays the salaries.
        server.Data().Run("UPDATE clubs SET dayEnds = dayEnds - 300");
        server.PassSecond();
    }
    // Three days at 10,000 are added to the 10,000,000 from before. The number of rows stays the
    // same, so they went into the row that exists for this pair.
    EXPECT_EQ(given(vera, anna), 10'030'000);
    EXPECT_EQ(gifts(), before) << "one a day";

    const auto lines =
        vera.Get<NAuditRes>("/api/qel/admin/audit?kind=club&q=" + std::to_string(dina.id)).rows;
    // The payment stands in the middle whether the list runs forwards or backwards.
    ASSERT_EQ(lines.size(), 3u) << "she came, paid and left";
    EXPECT_EQ(lines[1].amount, 10'000'000);
}

TEST_F(Oversight, ASearchGoesOnWhereItStopped) {
    // The one match is older than the 45,000 lines added next, so a search from the newest line
    // meets it last.
    server.Data().Run(
        "INSERT INTO journal(account, time, amount, text) VALUES(1000, unixepoch(), 5, 'BMW M5')");
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 45000) "
        "INSERT INTO journal(account, time, amount, text) SELECT 1000, unixepoch(), i, 'Заправка' FROM n");
    std::string before;
    size_t found = 0;
    // One request looks through a limited stretch of the journal, so a page may be empty while
    // more is set. That is why the search goes on from next and not from the last row found; three
    // requests cover the 45,001 lines.
    for (int pages = 1;; pages++) {
        const auto page = vera.Get<NActivityRes>("/api/qel/admin/activity?player=0&q=m5" + before);
        found += page.rows.size();
        if (!page.more) {
            EXPECT_EQ(pages, 3);
            break;
        }
        ASSERT_GT(page.next, 0);
        ASSERT_GT(page.nextAt, 0);
        before = "&before=" + std::to_string(page.next);
    }
    EXPECT_EQ(found, 1u);
}

TEST_F(Oversight, TheInnocentAreNeverAccused) {
    ASSERT_EQ(Decide({.act = "mode", .mode = 2}).error, "");
    // Empty where the machine has no such id; then the phones stay as they are.
    const auto here = Net::Hw();
    for (auto* phone : {&anna, &boris})
        if (!here.empty()) Move(*phone, here);  // as real players on the server's own machine
    // Large sums go both ways between two accounts on one machine. It is the server's own, so it
    // must not count as a sign that they belong together.
    Transfer(anna, boris, 6'000'000);
    Overpay(boris, anna, 9'000'000);
    // Newcomers from everywhere who buy from the same player
    std::vector<std::unique_ptr<FakePhone>> buyers;
    // Each buyer has a machine of his own. They share the seller and nothing else, which must not
    // make them a farm.
    for (int i = 0; i < 5; i++) {
        buyers.push_back(std::make_unique<FakePhone>(server, "Новичок"));
        Move(*buyers.back(), "phone " + std::to_string(i));
        Overpay(*buyers.back(), boris, 2'000'000);
    }
    Decide({.act = "scan"});
    EXPECT_EQ(Cases().all, 0);

    // A member of the staff has a second account on his phone: that is blocked, he and his phone are not.
    Move(vera, "phone of Vera");
    // Move has logged her in anew, so she signs in as staff again before Cases needs her rights.
    SignIn(server, vera, 7);
    Move(*buyers[0], "phone of Vera");
    Overpay(*buyers[0], vera, 2'000'000);
    // One case: the buyer who now shares Vera's phone and has overpaid her. He is blocked, and
    // Boris, from whom he bought earlier, is not drawn in.
    ASSERT_TRUE(Soon([&] { return Cases().all == 1; }));
    EXPECT_FALSE(buyers[0]->Login().ok);
    EXPECT_TRUE(vera.Login().ok);
    EXPECT_TRUE(boris.Login().ok);
}
