// What clubs earn and own: no rouble is made or lost between members, treasury and businesses.
#include <algorithm>
#include <numeric>

#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireWorks.h"
#include "UI/Chat/TgChat.h"
#include "found_club.h"
#include "phone_here.h"

namespace {

// Seconds in a game day. EndDays counts back in these, so it has to equal the length that the
// server uses.
constexpr int64_t GameDay = 300;

// Each test starts with a club founded by Anna, which Boris has joined with the lowest rank. The
// server is declared first because the phones are built with it, and members are destroyed in
// reverse order, so it also outlives them.
struct ClubMoney : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};
    std::string club;

    void SetUp() override {
        anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
        auto founded = FoundClub(anna, NClubReq{.name = "Вольные", .tag = "VOL"});
        ASSERT_TRUE(founded.club) << founded.error;
        club = founded.club->id;
        ASSERT_EQ(boris.Post<NClubsRes>("/api/clubs/" + club + "/join", NClubReq()).error, "");
        // 1 << 40 seconds lie more than 34,000 years ahead, so no game day ends by itself and
        // changes the sums that a test compares.
        Sql("UPDATE clubs SET dayEnds = 1 << 40");  // until a test wants it
    }
    void Sql(const std::string& change) { server.Data().Run(change); }
    // Replaces the treasury instead of adding to it, and no member is credited with the money.
    void Fill(int64_t money) { Sql("UPDATE clubs SET treasury = " + std::to_string(money)); }
    // The club as this player sees it: tasks and the bonus differ from one member to another. The
    // player must be able to see it, since the result is dereferenced unchecked.
    NClub Seen(FakePhone& who) { return *who.Get<NClubsRes>("/api/clubs/" + club).club; }
    // The player must be in the roster: the result of the search is dereferenced without a look at
    // the end.
    static NClubMember In(const NClub& club, const FakePhone& who) {
        return *std::ranges::find(club.roster, who.id, &NClubMember::id);
    }
    static std::vector<NInbox> Inbox(FakePhone& who) { return who.Get<NInboxRes>("/api/inbox").items; }
    static int64_t Received(FakePhone& who) {
        // The start value sets the type of the sum. With a plain 0 accumulate would keep it in an
        // int.
        const auto items = Inbox(who);
        return std::accumulate(items.begin(), items.end(), int64_t(0),
                               [](int64_t sum, auto& item) { return sum + item.amount; });
    }
    // Each call makes a new operation by default. Passing the same op again plays a phone that
    // repeats a payment because it got no answer.
    static std::string Deposit(FakePhone& who, int64_t amount, const std::string& op = FakePhone::NewOp()) {
        return who.Pay<NClubsRes>("/api/club/deposit", NMoneyReq{amount}, amount, op).error;
    }
    // No price is given, so the check against a price that has changed is left to the one test
    // that sends it.
    static std::string Trade(FakePhone& who, int32_t type, const std::string& action) {
        return who.Post<NClubsRes>("/api/club/biz", NBizReq{type, action}).error;
    }
    // Anna gives the rank as founder, and a refusal fails the test at once, so a test that expects
    // one sends the request itself.
    void SetRank(FakePhone& who, int32_t rank) {
        EXPECT_EQ(anna.Post<NClubsRes>("/api/clubs/rank", NClubReq{.player = who.id, .rank = rank}).error,
                  "");
    }
    // The present game day ended so many days ago: the server makes up for it.
    void EndDays(int64_t days) {
        Sql("UPDATE clubs SET boost = 1");  // fortune has no say here
        Sql("UPDATE club_biz SET idleUntil = 0");
        const int64_t now = Engine::Clock::UtcMs() / 1000;
        // Half a day is left on both sides so that a slow run ends neither more nor fewer days.
        // For 3 days the ends lie 750, 450 and 150 seconds back, and the next is 150 ahead. This
        // is written last, because the server may start counting as soon as it sees it.
        Sql("UPDATE clubs SET dayEnds = " + std::to_string(now - (days - 1) * GameDay - GameDay / 2));
        // Waits until the server has caught up, for at most 6000 looks of 10 ms, about a minute.
        // If that is not enough it simply returns, and the checks of the test fail.
        for (int i = 0; i < 6000 && server.Data().Find("SELECT 1 FROM clubs WHERE dayEnds < ?", now); i++)
            usleep(10'000);
    }
    // Tells the server of something done on the phone, with its amount. The server accepts any
    // kind, even one it does not know, so no error is expected.
    void Report(FakePhone& who, const std::string& kind, int64_t amount) {
        EXPECT_EQ(who.Post("/api/event", NEventReq{kind, amount}).error, "");
    }
};

}  // namespace

// A repeated payment counts once, separate ones add up, and whatever is refused leaves the
// treasury alone.
TEST_F(ClubMoney, WhatIsPaidInIsInTheTreasuryOnce) {
    const auto op = FakePhone::NewOp();
    for (int times = 0; times < 3; times++)
        EXPECT_EQ(Deposit(boris, 250'000, op), "");  // the answer was lost
    EXPECT_EQ(Deposit(boris, 50'000), "");
    auto seen = Seen(boris);
    EXPECT_EQ(seen.treasury, 300'000);
    EXPECT_EQ(In(seen, boris).deposited, 300'000);
    // At one point for each 100,000, rounding every deposit by itself would give 2 and 0; the
    // total of 300,000 gives 3.
    EXPECT_EQ(In(seen, boris).contribution, 3) << "small sums count together";

    // One rouble below the least sum and one above the greatest.
    EXPECT_NE(Deposit(boris, 999), "");
    EXPECT_NE(Deposit(boris, 1'000'000'001), "");
    // The request names 5000 but 4000 is paid, so the server must compare the two.
    EXPECT_NE(boris.Pay<NClubsRes>("/api/club/deposit", NMoneyReq{5000}, 4000).error, "");
    EXPECT_NE(boris.Post<NClubsRes>("/api/club/deposit", NMoneyReq{5000}).error, "") << "nothing was taken";
    FakePhone vera(server, "Вера");
    EXPECT_NE(Deposit(vera, 5000), "") << "she is in no club";
    // None of the refused deposits has left a trace.
    EXPECT_EQ(Seen(anna).treasury, 300'000);
}

TEST_F(ClubMoney, PaymentsGoFromTheTreasuryToMembersOnly) {
    ASSERT_EQ(Deposit(anna, 100'000), "");
    FakePhone vera(server, "Вера");
    // The note has spaces at its ends and a line break inside. It should arrive trimmed and on one
    // line, which is checked in the letter below.
    auto pay = [](FakePhone& who, const FakePhone& to, int64_t amount) {
        return who.Post<NClubsRes>("/api/club/pay", NMoneyReq{amount, to.id, " на\nбензин "}).error;
    };
    EXPECT_NE(pay(boris, boris, 5000), "") << "a newcomer";
    SetRank(boris, 2);
    EXPECT_NE(pay(boris, vera, 5000), "");
    // One rouble more than the treasury holds.
    EXPECT_NE(pay(boris, anna, 100'001), "");
    // A negative payment would otherwise take money from the member.
    EXPECT_NE(pay(boris, anna, -5000), "");
    EXPECT_EQ(pay(boris, anna, 40'000), "");
    EXPECT_EQ(Seen(anna).treasury, 60'000);
    EXPECT_EQ(In(Seen(anna), anna).earned, 40'000);
    const auto items = Inbox(anna);
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].kind, "money");
    EXPECT_EQ(items[0].title, "Перевод от клуба [VOL]");  // the phone tells of transfers
    EXPECT_EQ(items[0].payload, "на бензин");
    EXPECT_EQ(items[0].amount, 40'000);

    ASSERT_TRUE(anna.Post<NSocialRes>("/api/social", NSocialReq{.action = "block", .player = boris.id}).ok);
    // The payment itself still goes through; the block takes away just the note.
    EXPECT_EQ(pay(boris, anna, 5000), "");
    EXPECT_EQ(Inbox(anna).back().payload, "") << "no word of whom she has blocked";
}

// A frozen founder could pass the treasury on by promoting somebody, leaving or deleting her
// account. Each way is closed while another member could get the money.
TEST_F(ClubMoney, WhoseDealsAreFrozenGivesNobodyTheTreasury) {
    ASSERT_EQ(Deposit(anna, 100'000), "");
    Sql("UPDATE accounts SET frozen = 1, frozenWhy = 'Проверка' WHERE id = " + std::to_string(anna.id));
    const std::string why = "Сделки заморожены администрацией: Проверка";
    for (const int32_t rank : {2, 3, 4})  // all of them may pay it out
        EXPECT_EQ(anna.Post<NClubsRes>("/api/clubs/rank", NClubReq{.player = boris.id, .rank = rank}).error,
                  why);
    EXPECT_EQ(anna.Post("/api/clubs/leave").error, why);
    EXPECT_EQ(anna.Post("/api/me/delete").error, why);
    EXPECT_EQ(Seen(anna).treasury, 100'000) << "she is still signed in";
    // Rank 1 may not pay from the treasury, so this change is allowed even now.
    SetRank(boris, 1);
    EXPECT_EQ(boris.Post("/api/clubs/leave").error, "");
    // With Boris gone she is the last member, so leaving hands the money to nobody else and is no
    // longer refused.
    EXPECT_EQ(anna.Post("/api/clubs/leave").error, "") << "all of it comes back to her";
    EXPECT_EQ(Received(anna), 100'000);
}

// Buying and improving take the exact price from the treasury, and are refused without the money,
// the rank, the level or the business itself.
TEST_F(ClubMoney, BusinessesAreBoughtAndImprovedFromTheTreasury) {
    const auto wash = Seen(anna).biz.at(0), parking = Seen(anna).biz.at(1);
    EXPECT_EQ(Seen(anna).biz.size(), 14u);
    EXPECT_NE(Trade(anna, 0, "buy"), "") << "no money";
    Fill(1'000'000'000);
    EXPECT_NE(Trade(boris, 0, "buy"), "") << "a newcomer";
    // Types run from 0 to 13, so -1 and 14 lie just outside, and 13 is the last one, too high for
    // a new club.
    for (int32_t type : {-1, 14, 13}) EXPECT_NE(Trade(anna, type, "buy"), "") << "none, or not at this level";
    EXPECT_NE(Trade(anna, 0, "upgrade"), "");
    EXPECT_EQ(Trade(anna, 0, "buy"), "");
    EXPECT_NE(Trade(anna, 0, "buy"), "");
    EXPECT_EQ(Seen(anna).treasury, 1'000'000'000 - wash.cost);
    // Read before the upgrade, because the price changes with the level. It is used again below as
    // a price that is out of date.
    const auto cost = Seen(anna).biz.at(0).upgradeCost;
    EXPECT_EQ(Trade(anna, 0, "upgrade"), "");
    EXPECT_EQ(Seen(anna).treasury, 1'000'000'000 - wash.cost - cost);
    EXPECT_EQ(Seen(anna).biz.at(0).income, 2 * wash.income);
    // The third field is the price that the player saw. It no longer holds, so the server refuses
    // instead of taking more than was shown.
    EXPECT_EQ(anna.Post<NClubsRes>("/api/club/biz", NBizReq{0, "upgrade", cost}).error, Game::SumChanged)
        << "the next level is dearer";
    while (Trade(anna, 0, "upgrade").empty()) continue;
    // The loop above ends at the first refusal of whatever kind, so this makes sure that it was
    // the highest level and not an empty treasury.
    EXPECT_EQ(Seen(anna).biz.at(0).level, wash.maxLevel);

    Sql("UPDATE clubs SET level = 3");
    const int32_t places = Seen(anna).perks.slots;
    // The parking adds one place for a member, so the limit is read just before it is bought.
    EXPECT_EQ(Trade(anna, parking.type, "buy"), "");
    EXPECT_EQ(Seen(boris).perks.slots, places + 1);
}

// Each day adds the income and takes the salaries with their tax, and the letters and the log
// gather what repeats instead of growing each day.
TEST_F(ClubMoney, EachGameDayBringsIncomeAndPaysSalaries) {
    // Exactly the price of the first business, so the treasury is empty after the purchase and the
    // sums below start from zero.
    Fill(12'000'000);
    ASSERT_EQ(Trade(anna, 0, "buy"), "");
    const int64_t income = Seen(anna).biz.at(0).income;
    // One salary for each rank, lowest first. The last is the founder's, so Anna gets 2000 a day
    // and Boris nothing.
    NSalaryReq salaries{{0, 0, 0, 0, 2000}};
    EXPECT_NE(boris.Post<NClubsRes>("/api/club/salaries", salaries).error, "");
    EXPECT_NE(anna.Post<NClubsRes>("/api/club/salaries", NSalaryReq{{33'001}}).error, "");
    EXPECT_NE(anna.Post<NClubsRes>("/api/club/salaries", NSalaryReq{{-1}}).error, "");
    ASSERT_EQ(anna.Post<NClubsRes>("/api/club/salaries", salaries).error, "");

    EndDays(1);
    // The tax is 13% of the salary, 260 of 2000, and the treasury pays it on top.
    int64_t treasury = income - 2000 - 260;  // and the tax
    EXPECT_EQ(Seen(anna).treasury, treasury);
    EXPECT_EQ(Seen(anna).biz.at(0).earned, income);

    Sql("UPDATE accounts SET vipUntil = 1 << 40 WHERE id = " + std::to_string(anna.id));
    EndDays(3);
    // With VIP there is no tax, so each of the three days leaves the income less 2000.
    treasury += 3 * (income - 2000);
    EXPECT_EQ(Seen(anna).treasury, treasury);
    const auto items = Inbox(anna);
    ASSERT_EQ(items.size(), 1u) << "what she has not taken yet grows";
    EXPECT_EQ(items[0].title, "Зарплата в клубе [VOL]");  // no note each time, and no shift worked
    // One untaxed letter holds all four days, 8000, though the tax was due on the first.
    EXPECT_EQ(items[0].amount, 4 * 2000);
    EXPECT_EQ(In(Seen(anna), anna).earned, 4 * 2000);
    EXPECT_TRUE(Inbox(boris).empty());

    anna.Post<NInboxRes>("/api/inbox/claim", NClaimReq{.ids = {items[0].id}});
    EndDays(1);
    EXPECT_EQ(Received(anna), 2000) << "what she has taken stays as it was";

    int lines = 0;
    // Both kinds are counted as 0 or 1. Five days have passed by now, yet a line of each kind is
    // enough for them.
    for (auto& line : Seen(anna).log) lines += line.kind == "day" || line.kind == "salary";
    EXPECT_EQ(lines, 2) << "one a day for each";
}

// Two salaries of 10,000 make 20,000 a day. From 50,000 two days are paid, which leaves 10,000.
// That would do for one member, so on the other three days nobody is paid.
TEST_F(ClubMoney, SalariesArePaidToAllOrToNobody) {
    ASSERT_EQ(Deposit(anna, 50'000), "");
    Sql("UPDATE accounts SET vipUntil = 1 << 40");
    ASSERT_EQ(anna.Post<NClubsRes>("/api/club/salaries", NSalaryReq{{10'000, 0, 0, 0, 10'000}}).error, "");
    EndDays(5);
    EXPECT_EQ(Seen(anna).treasury, 10'000) << "enough for one of them only";
    EXPECT_EQ(Received(anna), 20'000);
    EXPECT_EQ(Received(boris), 20'000);
    const auto log = Seen(anna).log;
    // The three days without pay share one line of the log that tells their number.
    EXPECT_TRUE(
        std::ranges::any_of(log, [](auto& line) { return line.text.find(": 3 раза") != line.text.npos; }));

    ASSERT_EQ(anna.Post("/api/clubs/dissolve").error, "");
    server.PassSecond();
    // Each has had 20,000 in salaries, and the last 10,000 is divided when the club is dissolved.
    EXPECT_EQ(Received(anna) + Received(boris), 50'000) << "all of it is with them again";
}

// Of 5000 missed days 200 are made up for, which is 60,000 seconds. The treasury was emptied by
// the purchase, so it holds just their income.
TEST_F(ClubMoney, ALongTimeWithoutAServerCountsLikeOneWithoutAPhone) {
    Fill(12'000'000);
    ASSERT_EQ(Trade(anna, 0, "buy"), "");
    EndDays(5000);
    EXPECT_EQ(Seen(anna).treasury, 200 * Seen(anna).biz.at(0).income);
}

// Reports come from the phone and may claim anything. Progress stops at the goal, the reward comes
// once a day, and the club gains little from inflated numbers.
TEST_F(ClubMoney, ATaskIsPaidOnceHoweverMuchIsReported) {
    auto task = [&](const std::string& kind) {
        for (auto& own : Seen(boris).mine)
            if (own.kind == kind) return own;
        return NClubTask();
    };
    // His tasks change from day to day; whatever they are, he does more than enough of everything.
    const auto tasks = Seen(boris).mine;
    ASSERT_EQ(tasks.size(), 3u);
    ASSERT_EQ(Deposit(boris, 10'000'000), "");
    // Read after the deposit, so the difference below shows what the reports alone have brought.
    const int64_t before = Seen(boris).treasury;
    for (int times = 0; times < 3; times++)
        for (auto kind : {"sale", "buy", "taxi", "earn", "job", "box", "deposit", "nonsense"})
            Report(boris, kind, 900'000'000'000);
    int64_t pay = 0;
    for (auto& own : tasks) {
        EXPECT_TRUE(task(own.kind).done) << own.title;
        EXPECT_EQ(task(own.kind).progress, own.goal);
        pay += own.pay;
    }
    EXPECT_EQ(Received(boris), pay);
    EXPECT_EQ(Inbox(boris).size(), 3u);
    EXPECT_EQ(Inbox(boris)[0].kind, "club");
    EXPECT_NE(Inbox(boris)[0].payload.find(" · xp:"), std::string::npos);
    EXPECT_LT(Seen(boris).treasury - before, 3'000'000) << "a forged report is worth little";

    // In another club he does not get it again.
    EXPECT_EQ(boris.Post("/api/clubs/leave").error, "");
    EXPECT_EQ(boris.Post<NClubsRes>("/api/clubs/" + club + "/join", NClubReq()).error, "");
    // The goals are reached again exactly after leaving and joining. The deeds of the day belong
    // to the player and not to the membership, so there is no second reward.
    for (auto& own : tasks) Report(boris, own.kind, own.goal);
    EXPECT_EQ(Received(boris), pay);
}

// Reports of both members add to one progress, and reaching the goal gives the club experience and
// money.
TEST_F(ClubMoney, TheClubsTasksCountWhatAllDoTogether) {
    const auto daily = Seen(anna).daily;
    ASSERT_EQ(daily.size(), 3u);
    // Refers to the copy taken at the start, so the goal and the rewards stay fixed while Seen
    // fetches newer states.
    const auto& sales = daily[1];  // of cars, sold or bought
    const auto xp = Seen(anna).xp;
    Report(anna, sales.kind, 1);
    Report(boris, sales.kind, 1);
    EXPECT_EQ(Seen(anna).daily[1].progress, 2);
    EXPECT_FALSE(Seen(anna).daily[1].done);
    Report(boris, sales.kind, sales.goal);
    EXPECT_TRUE(Seen(anna).daily[1].done);
    // At least, not exactly: the same reports may serve the other tasks too.
    EXPECT_GE(Seen(anna).xp, xp + sales.reward);
    EXPECT_GE(Seen(anna).treasury, sales.clubPay);
}

// Money counts for the task of earning when its letter is claimed, and the title of the letter
// decides whether it was earned.
TEST_F(ClubMoney, WhatBusinessesBuyersAndEmployersPayIsEarnedToo) {
    const auto earned = [&] {
        const auto tasks = Seen(boris).tasks;
        return std::ranges::find(tasks, "earn", &NClubTask::kind)->progress;
    };
    // Claims the same letters twice. The second time must neither fail nor count them again.
    const auto claim = [&] {
        NClaimReq all;
        for (auto& item : Inbox(boris)) all.ids.push_back(item.id);
        for (int times = 0; times < 2; times++)  // the answer was lost
            EXPECT_EQ(boris.Post<NInboxRes>("/api/inbox/claim", all).error, "");
    };
    Server::GiveOrder(server.Folder(), {"business", std::to_string(boris.id), "2"});
    Sql("UPDATE works SET body = json_set(body, '$.till', 300000)");
    const auto work = server.Data().Find("SELECT id FROM works").Text(0);
    ASSERT_EQ(boris.Post<NWorksRes>("/api/works/" + work + "/manage?a=collect", NWorkReq()).error, "");
    // Collecting the till merely puts the money into a letter. Nothing is counted until that is
    // claimed.
    EXPECT_EQ(earned(), 0);
    claim();
    EXPECT_EQ(earned(), 300'000);

    for (auto* title : {"Зарплата: Кофейня — Бариста", "Служба: оклад · Армия", "Продажа: машины «Волга»",
                        "Аренда: Склад №1", "Перевод от Анна Орлов", "Зарплата в клубе [VOL]"})
        Sql("INSERT INTO inbox(owner, time, amount, refId, kind, title, payload) VALUES(" +
            std::to_string(boris.id) + ", 1, 100000, 0, 'money', '" + title + "', '')");
    claim();
    // Six letters of 100,000 came, and four count: wages, service pay, a sale and rent. With the
    // 300,000 from before that makes 700,000.
    EXPECT_EQ(earned(), 700'000) << "what players give each other is not earned";
}

// The goal is 100 million, but one member counts for at most half of it in a day, so a rich one
// can't finish it alone.
TEST_F(ClubMoney, ATaskSaysHowMuchOfEachMemberCountsADay) {
    const auto paidIn = [&] {
        const auto tasks = Seen(boris).tasks;
        return *std::ranges::find(tasks, "deposit", &NClubTask::kind);
    };
    EXPECT_EQ(paidIn().title,
              "Внести в общак 100 млн ₽\n(каждый — до " + Fmt::Short(50'000'000) + " в день)");
    ASSERT_EQ(Deposit(boris, 100'000'000), "");
    // All 100 million go into the treasury, but half of them count here. Anna's 50 million then
    // complete the task.
    EXPECT_EQ(paidIn().progress, 50'000'000);
    ASSERT_EQ(Deposit(anna, 50'000'000), "");
    EXPECT_TRUE(paidIn().done);
    // The club's daily tasks have no such limit, so their titles may not speak of one.
    for (auto& task : Seen(boris).daily) EXPECT_EQ(task.title.find("каждый"), task.title.npos) << task.title;
}

// Each member has a bonus of their own, and neither asking twice nor joining again brings another
// the same day.
TEST_F(ClubMoney, TheBonusOfTheDayComesOnceADay) {
    const auto seen = Seen(boris);
    EXPECT_TRUE(seen.bonusReady);
    EXPECT_EQ(boris.Post<NClubsRes>("/api/club/bonus").error, "");
    EXPECT_NE(boris.Post<NClubsRes>("/api/club/bonus").error, "");
    EXPECT_FALSE(Seen(boris).bonusReady);
    EXPECT_TRUE(Seen(anna).bonusReady);
    EXPECT_EQ(boris.Post("/api/clubs/leave").error, "");
    EXPECT_EQ(boris.Post<NClubsRes>("/api/clubs/" + club + "/join", NClubReq()).error, "");
    EXPECT_NE(boris.Post<NClubsRes>("/api/club/bonus").error, "");
    EXPECT_EQ(Received(boris), seen.bonusAmount);
    // Moves what was done today to yesterday, which is how the test gets to the next day without
    // waiting.
    Sql("UPDATE club_deeds SET day = day - 1");
    EXPECT_EQ(boris.Post<NClubsRes>("/api/club/bonus").error, "");
}

TEST_F(ClubMoney, AnAdvertStandsInTwoChatsAndNotTooOften) {
    EXPECT_EQ(boris.Post<NClubsRes>("/api/club/bump").error, "");
    EXPECT_NE(anna.Post<NClubsRes>("/api/club/bump").error, "") << "for the whole club";
    for (auto channel : {"global", "region:0"}) {
        const auto messages = anna.Get<NChatRes>("/api/chat?channel=" + std::string(channel)).messages;
        // Exactly one message in each chat: Anna's refused attempt has added none.
        ASSERT_EQ(messages.size(), 1u) << channel;
        EXPECT_EQ(messages[0].ck, "club");
        EXPECT_EQ(messages[0].cid, club);
        EXPECT_EQ(messages[0].ct, "[VOL] Вольные");
    }
}

// The chat is closed before the base fixture takes down what it runs on. TearDown also runs when
// an assertion has ended the test early, so the next one doesn't find it open.
class ClubAdvert : public PhoneHere {
  protected:
    void TearDown() override {
        TgChat::Close(true);
        PhoneHere::TearDown();
    }
};

// The whole way on the phone's screen: the advert stands in the common chat, its button asks for
// confirmation, and that makes the player a member.
TEST_F(ClubAdvert, LeadsIntoTheClub) {
    anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="});
    const NClubReq request{
        .name = "Вольные", .tag = "VOL", .desc = "Покупаем и продаём вместе", .minLevel = 5};
    const auto club = FoundClub(anna, request).club;
    ASSERT_TRUE(club);
    server.Data().Run("UPDATE clubs SET level = 6");
    ASSERT_EQ(anna.Post<NClubsRes>("/api/club/bump").error, "");
    TgChat::Open("global", "Общий чат");
    ASSERT_TRUE(Sees("[VOL] Вольные"));
    Shot("club_advert");
    driver.Tap("Вступить");
    ASSERT_TRUE(Sees("Вступить в клуб?"));
    // Both buttons have the same caption. The pause lets the question appear fully, so the second
    // tap reaches its button and not the one in the advert.
    driver.Wait(0.5);
    driver.Tap("Вступить");
    // The server is asked instead of the screen: founder and newcomer make two. The request takes
    // a moment, hence the waiting.
    EXPECT_TRUE(Soon([&] { return anna.Get<NClubsRes>("/api/clubs/" + club->id).club->members == 2; }));
}
