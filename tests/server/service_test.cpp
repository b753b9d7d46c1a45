// Careers in the services: what a shift, a promotion and a month bring, and who gets the loot of a case.
#include <algorithm>
#include <set>

#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePlates.h"
#include "Net/Wire/WireService.h"
#include "fake_phone.h"
#include "server/Service/Careers.h"
#include "soon.h"

namespace {

using namespace Server::Service;

// Tests the service rules on a running server, with fake phones that send the same requests as the
// game. Appoint puts a player into a service by order, Act and Take play his moves, and Set, Drive
// and EndAllCases shift times in the tables so that no test waits for a shift or a robbery.
// Results are read from the answers, from the inbox, where money arrives, and from the deeds that
// clubs count. Several tests send a request twice, because a phone repeats it when an answer is
// lost, and it must not count or pay again.
struct StateService : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    static NGsRes See(FakePhone& who) { return who.Get<NGsRes>("/api/gs"); }
    static NGsRes Act(FakePhone& who, const std::string& what, const NGsReq& request = {}) {
        return who.Post<NGsRes>("/api/gs/" + what, request);
    }
    static NGsRes Take(FakePhone& who, int64_t id) {
        return who.Post<NGsRes>("/api/gs/case/take", NGsCaseReq{id});
    }
    // An order skips the requirements that a join has to meet. Ranks in orders count from 1, while
    // NGsRes counts from 0: the default puts him on rank 0 of the state.
    void Appoint(FakePhone& who, const std::string& service, int32_t rank = 1) {
        Server::GiveOrder(server.Folder(), {"career", std::to_string(who.id), service, std::to_string(rank)});
    }
    // The text goes into the SQL as it stands, so it may hold several columns. Times are UTC
    // seconds, which makes 1 a moment long past.
    void Set(const std::string& members, FakePhone& who) {
        server.Data().Run("UPDATE careers SET " + members + " WHERE player = ?", who.id);
    }
    // What has been paid to him, by the end of the title
    int64_t Paid(FakePhone& who, const std::string& like = "%") {
        // The pattern follows the common start of the title. "премия%" finds every title that goes
        // on with that word, while a text without % must match to its end. Without any payment the
        // sum is 0.
        return server.Data()
            .Find("SELECT coalesce(sum(amount), 0) FROM inbox WHERE owner = ? AND title LIKE 'Служба: ' || ?",
                  who.id, like)
            .Number(0);
    }
    // His shifts, as clubs and the seasonal pass ask for them
    int64_t ForTasks(FakePhone& who) {
        return server.Data()
            .Find("SELECT sum(amount) FROM deeds WHERE player = ? AND kind = 'job'", who.id)
            .Number(0);
    }
    // A name that is not on offer gives an empty NGsDuty and no failed test, so callers have to
    // ask for a shift that his rank allows.
    NGsDuty DutyNamed(FakePhone& who, const std::string& name) {
        for (auto& duty : See(who).duties)
            if (duty.name == name) return duty;
        return {};
    }
    std::string Told(FakePhone& who) {  // the title of the next message that he reads
        // Events of type "career" only tell the phone to look again, so they are skipped. Call
        // Listen before the thing that causes the message.
        NEvt event;
        do event = who.Hear();
        while (event.type == "career");
        return event.title;
    }
    // As if the officers had driven out earlier
    void Drive(int64_t seconds) {
        // Calls add up: 140 and then 10 make an officer who left 150 seconds ago. Cases without an
        // officer keep their times.
        server.Data().Run("UPDATE service_cases SET copAt = copAt - ? WHERE officer > 0", seconds);
    }
    // Also lifts the wait after a robbery that was broken off, so a robber can start the next one
    // at once.
    void EndAllCases() { server.Data().Run("UPDATE service_cases SET until = 1"); }
    // Anna robs somebody.
    NGsCase Racket(const std::string& name = "Рэкет") {
        // The newest case comes first in the list, so index 0 is the robbery just begun, even when
        // older ones are still shown.
        EXPECT_TRUE(Act(anna, "duty", {.k = DutyNamed(anna, name).k}).ok);
        return See(anna).cases.at(0);
    }
};

TEST_F(StateService, AShiftCountsOnceAndNotBeforeItsEnd) {
    ASSERT_TRUE(Act(anna, "join", {.f = Army}).ok);
    EXPECT_FALSE(Act(anna, "duty", {.k = 7}).ok) << "there is no such shift";
    EXPECT_FALSE(Act(anna, "duty", {.k = 10}).ok) << "it is for officers";
    auto state = Act(anna, "duty", {.k = 0});
    ASSERT_EQ(state.duty, 0);
    EXPECT_GE(state.dutyAt - state.dutyFrom, 120);
    EXPECT_FALSE(Act(anna, "duty", {.k = 1}).ok);

    // With two seconds left the shift must still be refused, and the refusal must not use it up:
    // it is finished below.
    Set("dutyTo = " + std::to_string(Engine::Clock::UtcMs() / 1000 + 2), anna);
    EXPECT_TRUE(Act(anna, "finish").error.starts_with("Смена ещё идёт"));
    EXPECT_EQ(See(anna).shifts, 0);
    Set("dutyTo = 1", anna);
    EXPECT_FALSE(Act(anna, "finish").news.empty());
    const auto again = Act(anna, "finish");
    // The repeated request succeeds, but without news. News marks the one answer in which the
    // shift was really counted.
    EXPECT_TRUE(again.ok) << "the first answer may have been lost";
    EXPECT_TRUE(again.news.empty());
    EXPECT_EQ(again.month, 1);
    EXPECT_EQ(again.tasks.at(0).have, 1);
    EXPECT_EQ(ForTasks(anna), 1);

    Act(anna, "duty", {.k = 0});
    EXPECT_EQ(Act(anna, "cancel").duty, -1);
    // After a cancel there is nothing to finish: the request is answered, but the count stays at
    // the one shift done before.
    EXPECT_EQ(Act(anna, "finish").shifts, 1);
    EXPECT_EQ(ForTasks(anna), 1);
}

// From the bottom to the top alone on the server: every rung's tasks can be done, and each pays once.
TEST_F(StateService, EveryLadderCanBeClimbedAlone) {
    for (auto& service : All()) {
        FakePhone climber(server, service.key);
        Appoint(climber, service.key);
        // Does one shift of the kind that the task's text names. The quotation marks belong to the
        // search, so a name that is only part of a longer one does not match. A failed ASSERT
        // leaves just this lambda, not the test.
        const auto work = [&](const std::string& asked) {  // the shift that a task names
            const auto duties = See(climber).duties;
            const auto duty = std::ranges::find_if(
                duties, [&](auto& duty) { return asked.find("«" + duty.name + "»") != std::string::npos; });
            ASSERT_NE(duty, duties.end()) << asked;
            ASSERT_TRUE(Act(climber, "duty", {.k = duty->k}).ok);
            Set("dutyTo = 1", climber);
            ASSERT_TRUE(Act(climber, "finish").ok);
            // Shifts of the crime group may open robberies; these are ended so that none is in the
            // way of the next shift.
            EndAllCases();
        };
        int64_t prizes = 0;
        auto state = See(climber);
        // Each successful promotion must lead exactly one rung up, which the comparison with the
        // loop's own count proves.
        for (int32_t rank = 0; !state.top; rank++) {
            ASSERT_EQ(state.rank, rank) << service.key;
            for (auto& task : state.tasks) prizes += task.prize;
            // The first task counts every shift, so it starts two short, and the others one short
            // each. With needs of 10, 4 and 3 the counters start at 8, 3 and 2; the first shift
            // makes them 9, 4 and 2, the second 10, 4 and 3.
            const auto need = [&](size_t i, int32_t less) {
                return std::to_string(state.tasks[i].need - less);
            };
            Set("gateAt = 1, done0 = " + need(0, 2) + ", done1 = " + need(1, 1) + ", done2 = " + need(2, 1),
                climber);
            work(state.tasks[1].text);
            EXPECT_FALSE(Act(climber, "promote").ok) << "one task is left";
            work(state.tasks[2].text);
            // Both sides are sums over all rungs so far, so a prize paid twice or left out on a
            // lower rung would show here too.
            EXPECT_EQ(Paid(climber, "премия%"), prizes) << state.rankName;
            state = Act(climber, "promote");
            ASSERT_TRUE(state.ok) << state.error;
            // The tasks of the new rung are filled at once, so only the time gate can refuse the
            // second request. The next round sets counters and gate anew.
            Set("done0 = 99, done1 = 99, done2 = 99", climber);
            EXPECT_FALSE(Act(climber, "promote").ok) << "asked for twice";
        }
        EXPECT_EQ(state.rank, state.ranks - 1);
        // Clubs and the seasonal pass must have been told of exactly as many shifts as the career
        // itself counts.
        EXPECT_EQ(ForTasks(climber), state.shifts) << service.key;
        EXPECT_FALSE(See(climber).canPromote);
    }
}

TEST_F(StateService, SalaryComesOnceForAMonthWithWork) {
    Appoint(anna, "med");
    const int64_t pay = See(anna).pay;
    // However long ago the pay day was, the next one has to end up in the future.
    Set("payAt = 1000", anna);  // for years nobody looked
    const auto moved = [&] { return See(anna).payAt > Engine::Clock::UtcMs() / 1000; };
    ASSERT_TRUE(Soon(moved));
    EXPECT_EQ(Paid(anna), 0) << "without a shift there is none";
    // Two shifts and a pay day many months back still bring one salary: it is not paid per shift,
    // nor for each month missed.
    Set("month = 2, payAt = 1000", anna);
    ASSERT_TRUE(Soon(moved));
    EXPECT_EQ(Paid(anna), pay);
    EXPECT_EQ(See(anna).month, 0);

    // Who leaves is paid for the days since then.
    Set("month = 1, payAt = " + std::to_string(Engine::Clock::UtcMs() / 1000 + 4500), anna);
    EXPECT_TRUE(Act(anna, "leave").ok);
    EXPECT_TRUE(Act(anna, "leave").ok) << "the first answer may have been lost";
    // The pay day is 4500 seconds away and half the salary is due, so a month here lasts 9000
    // seconds. The tolerance of 1% of the salary allows for about 90 seconds between setting the
    // time and leaving.
    EXPECT_NEAR(static_cast<double>(Paid(anna, "расчёт%")), static_cast<double>(pay) / 2, pay * 0.01);
}

TEST_F(StateService, WhoGoesByOrderIsPaidForHisDays) {
    // Dismissal and a move to another service must both settle the old account.
    for (const std::string to : {"none", "army"}) {
        Appoint(anna, "med", 8);
        // The second round starts with the payment of the first in the inbox, so only the
        // difference counts.
        const double pay = static_cast<double>(See(anna).pay), before = static_cast<double>(Paid(anna));
        Set("month = 1, payAt = " + std::to_string(Engine::Clock::UtcMs() / 1000 + 4500), anna);
        Appoint(anna, to);
        EXPECT_NEAR(static_cast<double>(Paid(anna)) - before, pay / 2, pay * 0.01) << to;
    }
}

TEST_F(StateService, TheBookRemembersAndRanksComeBack) {
    // A newcomer is refused by the police; after the army the same request goes through.
    EXPECT_TRUE(Act(anna, "join", {.f = Police}).error.starts_with("Требования не выполнены"));
    Appoint(anna, "army", 4);
    auto police = Act(anna, "join", {.f = Police});
    EXPECT_EQ(police.rankName, "Рядовой полиции");
    EXPECT_EQ(Act(anna, "join", {.f = Police}).book.size(), 2u) << "asked again";
    const auto back = Act(anna, "join", {.f = Army});
    // He comes back as a sergeant and does not start again at the bottom.
    EXPECT_EQ(back.rankName, "Сержант");
    // The book has a line for each term, army, police and army again, and none for the repeated
    // request.
    EXPECT_EQ(back.book.size(), 3u);
    EXPECT_EQ(back.book[0].e, 3);
    EXPECT_EQ(back.facs.at(Police).best, 0);
    // Only those who serve now are counted, so her earlier term in the army does not make it two.
    EXPECT_EQ(back.facs[Army].members, 1);

    const auto card = *boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player;
    EXPECT_EQ(card.gsN, "Сержант");
    EXPECT_EQ(card.gsK, "army");
    EXPECT_EQ(card.gsB.size(), 3u);
    anna.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Здравия желаю"});
    EXPECT_EQ(boris.Get<NChatRes>("/api/chat?channel=global").messages.back().gs, "Сержант");
    Act(anna, "leave");
    EXPECT_EQ(boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player->gsN, "");
}

TEST_F(StateService, AnArrestOrTheLootNeverBoth) {
    FakePhone vera(server, "Вера");
    Appoint(anna, "opg", 5);
    Appoint(boris, "mvd", 3);
    Appoint(vera, "fsb");
    EXPECT_TRUE(See(boris).cases.empty());
    // She has to be listening before the robbery starts, or the first event could be missed.
    boris.Listen();
    const auto racket = Racket();
    EXPECT_EQ(boris.Hear().type, "career") << "who looks sees it at once,";
    EXPECT_EQ(boris.Hear().app, "Career") << "and all are told";
    EXPECT_EQ(See(boris).cases.at(0).nick, "Анна Орлов");

    EXPECT_FALSE(Take(anna, racket.id).ok) << "she does not serve the law";
    ASSERT_TRUE(Take(boris, racket.id).ok);
    EXPECT_EQ(Take(vera, racket.id).error, "Это дело уже ведёт другой сотрудник");
    // An officer on his way to a case counts as busy and cannot start an ordinary shift beside it.
    EXPECT_FALSE(Act(boris, "duty", {.k = 0}).ok) << "he is out";
    EXPECT_TRUE(Act(boris, "case/finish").error.starts_with("Задержание ещё идёт"));
    EXPECT_TRUE(Act(vera, "case/finish").news.empty()) << "it is another's case";
    // Ninety seconds are enough for the arrest, so the same request that was refused above now
    // succeeds.
    Drive(90);
    EXPECT_FALSE(Act(boris, "case/finish").news.empty());
    const int64_t prize = Paid(boris);
    EXPECT_GT(prize, 0);
    EXPECT_TRUE(Act(boris, "case/finish").ok);
    EXPECT_EQ(Paid(boris), prize);
    // An arrest counts as a shift, for the career and for the clubs alike, and the repeated
    // request adds no second one.
    EXPECT_EQ(See(boris).shifts, 1);
    EXPECT_EQ(ForTasks(boris), 1);
    EndAllCases();

    // The next one: the officer is there in time, but does not finish.
    Set("dutyTo = 1", anna);
    // Her robbery ended in an arrest, but her shift still has to be closed before she can begin
    // another.
    Act(anna, "finish");
    const auto raid = Racket("Рейдерский захват");
    ASSERT_TRUE(Take(vera, raid.id).ok);
    vera.Listen();
    // The arrest itself has lasted long enough, but the robbery ends at this very second. That
    // isolates the rule that the end of the robbery decides, not the officer's progress.
    server.Data().Run("UPDATE service_cases SET copAt = copAt - 90, until = ? WHERE id = ?",
                      Engine::Clock::UtcMs() / 1000, raid.id);
    EXPECT_TRUE(Act(vera, "case/finish").news.empty()) << "too late";
    // The server settles an expired case by itself a moment later, so the test has to wait for it.
    ASSERT_TRUE(Soon([&] { return See(anna).cases.at(0).status == NGsCase::Got; }));
    EXPECT_EQ(Paid(anna, "куш%"), raid.loot);
    EXPECT_EQ(Paid(vera), 0);
    EXPECT_EQ(Told(vera), "Не успели: бригада ушла с деньгами");
    // The lost case must also set the officer free, or he could take no other work.
    EXPECT_EQ(See(vera).caseId, 0);
    EXPECT_EQ(See(anna).cases.at(1).status, NGsCase::Busted);
}

TEST_F(StateService, NoCaseHangsOnWhoLeaves) {
    Appoint(anna, "opg");
    Appoint(boris, "mvd");
    auto racket = Racket();
    Take(boris, racket.id);
    // When the officer quits, the robbery goes on and is free for others to take.
    Act(boris, "leave");
    EXPECT_FALSE(See(anna).cases.at(0).taken);
    Act(anna, "cancel");
    EXPECT_EQ(See(anna).cases.at(0).status, NGsCase::Dropped);

    Appoint(boris, "mvd");
    // She has just broken off a robbery and would have to wait before the next; this takes the
    // wait away.
    EndAllCases();
    racket = Racket();
    ASSERT_TRUE(Take(boris, racket.id).ok);
    // Deleting the account must let go of the case just as leaving the service does, first on the
    // officer's side and then on the robber's.
    boris.Post("/api/me/delete");
    EXPECT_FALSE(See(anna).cases.at(0).taken);
    anna.Post("/api/me/delete");
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM service_cases WHERE status = 0").Number(0), 0);
}

// Two friends could rob and arrest without end.
TEST_F(StateService, WhoBreaksOffWaitsBeforeHeRobsAgain) {
    Appoint(anna, "opg");
    Appoint(boris, "mvd");
    Racket();
    // The numbers are taken while the shifts are on offer, so the refusals below come from the
    // wait and not from an unknown shift.
    const int32_t racket = DutyNamed(anna, "Рэкет").k, raid = DutyNamed(anna, "Рейдерский захват").k;
    Act(anna, "cancel");
    // He listens only after the first robbery is over, so silence at the end proves that the
    // refused attempts alerted nobody.
    boris.Listen();
    EXPECT_TRUE(Act(anna, "duty", {.k = racket}).error.starts_with("После прошлого дела"));
    // Leaving and joining again must not wipe out the wait, and neither does choosing another kind
    // of robbery.
    Act(anna, "leave");
    Act(anna, "join", {.f = Gang});
    EXPECT_FALSE(Act(anna, "duty", {.k = raid}).ok);
    EXPECT_EQ(See(anna).duty, -1);
    EXPECT_TRUE(boris.Silent());
    EXPECT_TRUE(Act(anna, "duty", {.k = 0}).ok) << "other work is there for her";
    Act(anna, "cancel");
    // The wait ends with the shift she broke off, not with the case: here until is still 300
    // seconds away, and she may already rob again.
    server.Data().Run("UPDATE service_cases SET until = ?", Engine::Clock::UtcMs() / 1000 + 300);
    EXPECT_TRUE(Act(anna, "duty", {.k = racket}).ok) << "that shift would be over now";
}

TEST_F(StateService, ATaskPaysOnceThoughHeLeaves) {
    Appoint(anna, "army", 2);
    const auto work = [&] {
        Act(anna, "duty", {.k = 0});
        Set("dutyTo = 1", anna);
        return Act(anna, "finish");
    };
    const auto task = See(anna).tasks.at(0);
    // One shift short, so the next one fulfils the task and pays the prize.
    Set("done0 = " + std::to_string(task.need - 1), anna);
    work();
    ASSERT_EQ(Paid(anna, "премия%"), task.prize);
    Act(anna, "leave");
    EXPECT_TRUE(Act(anna, "join", {.f = Army}).tasks.at(0).done);
    Act(anna, "join", {.f = Health});
    Act(anna, "join", {.f = Army});
    // She works the full need once more after two returns. Had leaving cleared the memory of the
    // prize, it would be paid again here.
    for (int i = 0; i < task.need; i++) work();
    // The whole title is given without %, because other tasks may well have been paid during these
    // shifts.
    EXPECT_EQ(Paid(anna, "премия · " + task.title), task.prize);
}

TEST_F(StateService, ARobberWhoRunsCanStillBeCaught) {
    Appoint(anna, "opg");
    Appoint(boris, "mvd");
    ASSERT_TRUE(Take(boris, Racket().id).ok);
    EXPECT_EQ(Act(anna, "cancel").cases.at(0).status, NGsCase::Dropped) << "for her it is over";
    // Even leaving the crime group does not save her, since the officer had taken the case before
    // she ran.
    Act(anna, "leave");
    Drive(90);
    EXPECT_FALSE(Act(boris, "case/finish").news.empty());
    EXPECT_GT(Paid(boris, "премия за задержание"), 0);

    // The officer is late, and nobody is there any more.
    EndAllCases();
    Appoint(anna, "opg");
    ASSERT_TRUE(Take(boris, Racket().id).ok);
    Act(anna, "cancel");
    boris.Listen();
    // He let the time for the arrest go by. As the robbers have gone too, he is told so, and the
    // case is not handed on to others.
    Drive(150);
    EXPECT_EQ(Told(boris), "Бригада свернула дело");
    EXPECT_TRUE(See(boris).cases.empty());
    EXPECT_EQ(Paid(anna), 0);
}

TEST_F(StateService, NobodyShieldsACase) {
    FakePhone vera(server, "Вера");
    Appoint(anna, "opg");
    Appoint(boris, "mvd");
    Appoint(vera, "fsb");
    const auto racket = Racket();
    ASSERT_TRUE(Take(boris, racket.id).ok);
    boris.Listen();
    // After 140 seconds the case is still his, but at 150 it is free again: an officer who takes
    // it and does nothing cannot protect the robbers.
    Drive(140);
    EXPECT_FALSE(Take(vera, racket.id).ok) << "he may be about to arrest";
    Drive(10);
    EXPECT_EQ(Told(boris), "Не успели: дело передано другим");
    EXPECT_FALSE(Take(boris, racket.id).ok) << "he had his turn";
    EXPECT_TRUE(Take(vera, racket.id).ok);
    EXPECT_EQ(See(anna).cases.at(0).copFac, "ФСБ");
    // Each officer gets one turn per case. When she gives it up, neither she nor the one before
    // her can take it again, so two friends cannot pass it back and forth.
    Act(vera, "case/drop");
    EXPECT_FALSE(Take(boris, racket.id).ok) << "nor by turns";
    EXPECT_FALSE(Take(vera, racket.id).ok);
}

// Beside a nick stands the rank alone, and has to tell the service too.
TEST(ServiceTables, NoTwoServicesShareARank) {
    std::set<std::string> ranks;
    for (auto& service : All())
        for (auto& rung : service.rungs)
            EXPECT_TRUE(ranks.insert(rung.name + std::string(service.badgeEnd)).second) << rung.name;
}

TEST_F(StateService, PlatesGoWithTheRank) {
    // The second argument of the lambda is the sum paid, so one request can be tried with the
    // right price and with a wrong one.
    const auto buy = [&](int64_t paid) { return anna.Pay<NGsPlateRes>("/api/gs/plate", NRes(), paid); };
    EXPECT_FALSE(buy(50'000).ok);
    Appoint(anna, "mvd", 2);
    EXPECT_FALSE(buy(50'000).ok);
    EXPECT_EQ(anna.Get<NGsPlateRes>("/api/gs/plate").need,
              "У вас «Младший сержант полиции», нужно звание «Сержант полиции».");
    Appoint(anna, "mvd", 3);
    // Her rank is high enough now, so it is the wrong sum alone that is refused.
    EXPECT_FALSE(buy(1).ok);
    EXPECT_EQ(buy(50'000).kind, 1);
}

TEST_F(StateService, AnswersQuicklyAmongAThousand) {
    Appoint(anna, "mvd", 5);
    Appoint(boris, "opg", 5);
    {
        // The block closes this connection and its transaction before measuring starts. One
        // transaction for all rows keeps the filling fast and shows the server all thousand
        // players at once.
        auto data = server.Data();
        Server::Transaction all(data);
        for (int i = 0; i < 1000; i++) {
            // The helper table is created once with Boris's account in it. Each round gives that
            // row a new id and device and copies it back, so the test need not know the other
            // columns of an account.
            data.Run("CREATE TEMP TABLE IF NOT EXISTS one AS SELECT * FROM accounts WHERE id = ?", boris.id);
            data.Run("UPDATE one SET id = ?, device = ?", 1000 + i, std::to_string(i));
            data.Run("INSERT INTO accounts SELECT * FROM one");
            data.Run(
                "INSERT INTO careers SELECT ?, service, rank, since, gateAt, payAt, month, shifts, thanks, "
                "duty, dutyFrom, dutyTo, done0, done1, done2 FROM careers WHERE player = ?",
                1000 + i, boris.id);
            // Each copy gets an open robbery that ends at 2 to the power of 40 seconds, so none
            // expires while Anna's view is measured.
            data.Run(
                "INSERT INTO service_cases(at, until, loot, kind, member, target, city) VALUES(1, ?, 1, 0, "
                "?, '', '')",
                int64_t{1} << 40, 1000 + i);
        }
        all.Commit();
    }
    // The first look may have more to do than later ones, so it stays out of the measurement.
    See(anna);
    constexpr int looks = 50;
    const double before = server.Busy();
    for (int i = 0; i < looks; i++) See(anna);
    // Busy counts seconds of work, so this is milliseconds per look: 0.05 seconds for 50 looks
    // make 1.
    const double work = 1000 * (server.Busy() - before) / looks;
    // The thousand copies and Boris himself. This proves that the measured answers really had the
    // crowd to deal with.
    EXPECT_EQ(See(anna).facs.at(Gang).members, 1001);
    EXPECT_LT(work, 50) << "about 1 ms without sanitizers";
}

}  // namespace
