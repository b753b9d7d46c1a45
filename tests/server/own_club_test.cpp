// The own club in the player's phone, with a real server behind it and a friend who presides.
#include "Apps/ClubWar/ClubTerritory.h"
#include "Apps/Clubs/OwnClub.h"
#include "Game/Player/Registration.h"
#include "Net/Link/PaidOps.h"
#include "Start/Apps.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Ideas.h"
#include "found_club.h"
#include "mortals.h"
#include "phone_here.h"

namespace {

// Drives the club screens of a phone against a running server, and checks what the screen says,
// what Game::S holds and what the server tells Anna, the club's president. SetUp founds the club
// and brings the player in, so a test starts with a roster of two; Rank then changes his post, and
// OpenClub loads the screen afresh. The second half starts a server and a phone as named actors,
// lets the phone die at ever later steps of a deposit, and compares the treasury with the player's
// account once a phone has lived to the end.
class OwnClubHere : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="}).ok);
        auto founded = FoundClub(anna, NClubReq{.name = "Питерские", .tag = "SPB"});
        ASSERT_TRUE(founded.club) << founded.error;
        Net::Post<NClubsRes>("/api/clubs/" + founded.club->id + "/join", NClubReq());
        // The join is sent without waiting for its answer, so the roster is polled until the
        // server counts both members.
        ASSERT_TRUE(Soon([&] { return Club().roster.size() == 2; }));
    }
    NClub Club() {  // as the president sees it
        auto reply = anna.Get<NClubsRes>("/api/clubs");
        // Without a club in the reply this is a default one with an empty roster, so a caller that
        // polls can go on asking.
        return reply.club ? *reply.club : NClub();
    }
    NClubMember Member(int64_t id) {
        for (auto& member : Club().roster)
            if (member.id == id) return member;
        return {};
    }
    // Sent from Anna's phone, so the player's post can change even while one of his own sheets is
    // open.
    void Rank(int32_t rank) {
        ASSERT_TRUE(anna.Post<NClubsRes>("/api/clubs/rank", NClubReq{.player = player, .rank = rank}).ok);
    }
    void OpenClub(const std::string& section) {
        // Tests change the club behind the screen's back. What was loaded before is dropped first,
        // or the screen could show old figures.
        ClubsApp::clubs.Forget();
        ClubsApp::LoadClubs();
        Phone::I->OpenApp(AppId::Clubs);
        Phone::I->OpenTab(2);
        driver.Wait(0.6);  // the tab before it is gone
        ASSERT_TRUE(Sees("Питерские"));
        driver.Tap(section);
        driver.Wait(0.6);
    }
    void Enter(const std::string& digits) {  // into the open amount sheet
        // One key is tapped for each char, so the amount must be plain digits without spaces.
        for (char digit : digits) driver.Tap(std::string(1, digit));
        driver.Tap("Подтвердить");
        driver.Wait(0.6);
    }
};

}  // namespace

TEST_F(OwnClubHere, TakesAndPaysMoney) {
    Rank(OwnClub::Treasurer);
    OpenClub("Общак");
    driver.Tap("Внести");
    driver.Wait(0.6);
    Enter("400000");  // less than a task of the day may reward
    EXPECT_TRUE(Sees("Внесено 400 000 ₽"));
    EXPECT_EQ(Game::S->account, 9'600'000);
    EXPECT_EQ(Club().treasury, 400'000);
    Shot("treasury");

    driver.Tap("Выплатить");
    driver.Wait(0.6);
    driver.Tap("Анна Орлов");
    driver.Tap("Ввести сумму");
    driver.Wait(0.6);
    Enter("300000");
    EXPECT_TRUE(Sees("Выплачено 300 000 ₽"));
    EXPECT_FALSE(driver.Sees("Выплата из общака"));
    // 400 000 paid in less 300 000 paid out. The payout went to Anna, so his own account stays at
    // 9 600 000 below.
    EXPECT_EQ(Club().treasury, 100'000);
    EXPECT_EQ(Member(anna.id).earned, 300'000);
    EXPECT_EQ(Game::S->account, 9'600'000);
}

TEST_F(OwnClubHere, ReturnsWhatTheServerDoesNotTake) {
    OpenClub("Общак");
    driver.Tap("Внести");
    driver.Wait(0.6);
    // He is put out after the sheet has opened and before he confirms, so the screen still offers
    // a deposit that the server will refuse.
    Rank(OwnClub::Out);
    Enter("2000000");
    // The account must come back to the full 10 000 000, and the return must be the newest entry
    // in his list, at index 0.
    ASSERT_TRUE(Soon([] { return Game::S->account == 10'000'000; }));
    EXPECT_EQ(Game::S->txns.at(0)->title, "Возврат взноса");
    EXPECT_EQ(Club().treasury, 0);
    EXPECT_TRUE(Sees("Вы не в клубе"));
}

TEST_F(OwnClubHere, ARefusalShowsTheClubAsItIs) {
    OpenClub("Обзор");
    ASSERT_TRUE(driver.Sees("Бонус 25"));
    // Posted without a callback, so the screen does not learn of it and keeps offering the bonus.
    Net::Post<NClubsRes>("/api/club/bonus", NEmpty());  // his tap, whose answer was lost
    driver.Wait(0.5);
    driver.Tap("Бонус 25");
    EXPECT_TRUE(Sees("Бонус завтра"));
}

TEST_F(OwnClubHere, UnderArrestRewardsAreWhatTheBailiffsLeave) {
    Game::S->loans = {
        std::make_shared<Loan>(Loan{.remaining = 900'000, .overdue = 900'000, .overdueDays = 9})};
    Game::S->arrested = true;
    OpenClub("Обзор");
    // Half of the 25 thousand that the button offers a player who is not under arrest.
    EXPECT_TRUE(driver.Sees("Бонус 12,5 тыс"));
    EXPECT_TRUE(driver.Sees("вам +25 тыс"));
    Order({"city", "Казань", Club().id});
    ClubTerritory::Sheet(6);
    EXPECT_TRUE(Sees("10 мин · +21 тыс"));
    Ideas::StartSheet();
    EXPECT_TRUE(Sees("· +2 500 ₽"));
}

TEST_F(OwnClubHere, WhoeverDissolvesItReadsWhatHeWillGet) {
    Rank(OwnClub::President);
    // The club has earned most of it. He has taken more than he had paid in, she less.
    server.Data().Run("UPDATE clubs SET treasury = 900000");
    server.Data().Run("UPDATE club_members SET deposited = 50000, earned = iif(player = ?, 60000, 40000)",
                      player);
    OpenClub("Обзор");
    driver.Tap("Распустить клуб");
    driver.Wait(0.6);
    // A share follows what a member paid in beyond what he took, and never falls below zero. His
    // 50 000 - 60 000 counts as 0, hers is 50 000 - 40 000 = 10 000, so the whole treasury would
    // be hers.
    EXPECT_TRUE(driver.Sees("Вам достанется 0 ₽."));
    driver.Tap("Отмена");

    server.Data().Run("UPDATE club_members SET earned = 20000 WHERE player = ?", player);
    OpenClub("Обзор");
    driver.Tap("Распустить клуб");
    driver.Wait(0.6);
    // Now he is 50 000 - 20 000 = 30 000 ahead and she still 10 000, so he gets 30 000 / 40 000 of
    // 900 000, which is 675 000.
    EXPECT_TRUE(driver.Sees("Вам достанется 675 000 ₽."));
    Shot("dissolve");
    const int64_t before = Game::S->account;
    driver.Tap("Распустить");
    driver.Wait(0.6);
    driver.Tap("Да, распустить");
    EXPECT_TRUE(Soon([&] { return Game::S->account == before + 675'000; }));
}

// Both requests are made before an answer can arrive, and the second must be dropped along with
// its callback.
TEST_F(OwnClubHere, ADoubleTapAsksOnce) {
    int32_t answers = 0;
    for (int i = 0; i < 2; i++) OwnClub::asking.Ask("/api/club/bonus", NEmpty(), [&](auto&) { answers++; });
    EXPECT_TRUE(Soon([&] { return answers > 0; }));
    // A second answer would come a little after the first, so it is given time before counting.
    driver.Wait(1);
    EXPECT_EQ(answers, 1);
}

// A phone that dies while money is on its way to the treasury --------------------------------------------

namespace {

constexpr int64_t StartMoney = 1'000'000'000;

// Money may still be under way in either place: among the operations kept in the player's state,
// or among those the network layer has pending. Both must be empty before the sums can be
// compared.
bool Settled() { return Net::Ready() && Game::S->paidOps.empty() && Net::PaidPending().empty(); }

// The last word is the step on the disk at which this phone dies. It settles what the one before it has left
// open, joins the club, if it is in none, and pays in.
int Payer(const Words& words) {
    if (!SwitchOn(words, [] {
            Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
            Game::S->tutor = 99;
            // The test subtracts the treasury from StartMoney after many runs of the same phone,
            // so this sum must be given once and not at each start.
            Game::S->account = StartMoney;
            Game::SaveNow();
        }))
        return 1;
    Terms::Accept();
    WhatsNew::MarkSeen();
    StartPhone();
    const int64_t step = *Engine::Strings::ToInt(words[3]);
    // Seconds for the answer to a request, which may be lost with an old session
    constexpr float patience = 5;
    float askAgain = 0;
    bool paid = false;
    while (Alive() && !(paid && Settled())) {
        Live();
        // What an earlier death left open is finished first. Otherwise two deposits would overlap,
        // and the step would no longer point into the new one.
        if (!Settled()) continue;
        const auto club = ClubsApp::Mine();
        if (!club && Engine::Clock::Real() >= askAgain) {
            askAgain = Engine::Clock::Real() + patience;
            Net::Post<NClubsRes>("/api/clubs/1/join", NClubReq(),
                                 Net::Callback<NClubsRes>([](auto) { ClubsApp::LoadClubs(); }));
        } else if (club && !std::exchange(paid, true)) {
            // Set just before the deposit, so that the steps are counted from it and not from the
            // start of the phone or the joining.
            DieAt(step);
            // The amount differs from run to run, 1001 at step 1 and 1005 at step 5, so a payment
            // lost or made twice changes the sum.
            OwnClub::Deposit(*club, 1000 + step);
        }
    }
    return SwitchOff(paid && Settled());
}
// Registered while the program's globals are set up. The names must match those that Treasury
// hands to Mortals.
const bool payerKnown = Actors::Add("payer", Payer);
const bool clubServerKnown = Actors::Add("club server", [](const Words& words) { return Serve(words, {}); });

class Treasury : public Mortals {
  protected:
    Treasury() : Mortals("club server", "payer") {}
};

}  // namespace

TEST_F(Treasury, HoldsWhatThePlayerPaidThoughHisPhoneDies) {
    FaultProxy line(port);
    Server::Database db(serverFolder + "/server.db");
    // The club needs id 1, because the payer joins it by that number.
    db.Run(
        "INSERT INTO clubs(id, name, tag, about, color, joinMode, minLevel, region, created, dayEnds) "
        "VALUES(1, 'Питерские', 'SPB', '', '', 0, 0, 0, 0, 0)");
    // Exit code 9 is a phone that died at its step; the same phone then starts again with a step 4
    // higher: 1, 5, 9, 13. Once the step lies beyond the last one of the deposit, the phone lives
    // and returns 0.
    int step = 1, end;
    while ((end = TakePhone("phone", line, {std::to_string(step)})->Wait()) == 9) step += 4;
    ASSERT_EQ(end, 0) << Complaints();
    // At least the runs at 1, 5 and 9 must have died, or the deposit was hardly interrupted at
    // all.
    EXPECT_GT(step, 10);
    const int64_t treasury = db.Find("SELECT treasury FROM clubs").Number(0);
    EXPECT_GT(treasury, 0);
    // What left the account is exactly what reached the treasury, over all the runs together.
    EXPECT_EQ(RecordOf("phone").account, StartMoney - treasury);
}
