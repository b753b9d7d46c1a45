// Odd jobs: who may take which, and what they bring.
#include "Game/Fmt.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Player/Arrest.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

class OddJobsTest : public World {
  protected:
    // The hooks are global and outlive the fixture; left as a test set them, they would bring a
    // bonus or an employer's shift into the next one.
    ~OddJobsTest() override {
        Hooks::ClubJobPay = [] { return 0; };
        Hooks::OnShift = [] { return false; };
    }
    // Works the shift to its end; what it brought.
    int64_t Work(int32_t index) {
        // Setting the clock exactly to jobEnd makes the next Tick the one that pays, so the
        // difference is the net pay of one shift.
        const int64_t before = S->account;
        EXPECT_EQ(StartJob(index), "");
        now = S->jobEnd;
        Tick();
        return S->account - before;
    }
};

TEST_F(OddJobsTest, ThePayOfAShift) {
    EXPECT_EQ(Work(0), 235);  // 270 less 13 %
    EXPECT_EQ(S->txns[0]->title, "Подработка: Раздача листовок (НДФЛ 13% −" + Fmt::Short(35) + ")");
    // An entry holds the job's index, the net pay and the time of the payment.
    EXPECT_EQ(S->jobHistory[0], "0|235|" + std::to_string(static_cast<int64_t>(now)));
    EXPECT_EQ(S->statJobs, 1);
    EXPECT_EQ(S->xp, 8);

    Hooks::ClubJobPay = [] { return 15; };
    // The club adds 15 %: 270 becomes 310.5, cut to 310, and 13 % of that is 40.
    EXPECT_EQ(Work(0), 310 - 40);
    Hooks::ClubJobPay = [] { return 0; };
    vip = true;
    // VIP brings 270 × 1.5 = 405, and no tax is taken.
    EXPECT_EQ(Work(0), 405);
    EXPECT_EQ(S->txns[0]->title, "Подработка: Раздача листовок (VIP +50%)");

    // The history is full at 60, so a new entry at the front has to push out the oldest.
    S->jobHistory.assign(60, "0|1|1");
    Work(0);
    EXPECT_EQ(S->jobHistory.size(), 60u);
    EXPECT_NE(S->jobHistory[0], "0|1|1");
}

// Ending the shift sets the job to -1, so the second Tick finds nothing left to pay.
TEST_F(OddJobsTest, AJobThatEndedWhileThePhoneWasOffPaysOnce) {
    EXPECT_EQ(StartJob(0), "");
    now += 100'000;
    const int64_t jobs = S->statJobs;
    Tick();
    now += 1;
    Tick();
    EXPECT_EQ(S->statJobs, jobs + 1);
    EXPECT_EQ(S->job, -1);
}

TEST_F(OddJobsTest, WhyAJobIsRefused) {
    const std::string gone = "Эта подработка больше недоступна — смотрите вакансии игроков";
    S->level = 30;
    // Besides withdrawn jobs these are indexes below and far beyond the table, which must be
    // refused before anything is looked up.
    for (int32_t index : {-1, 2, 5, 9, 16, 1'000'000}) EXPECT_EQ(StartJob(index), gone) << index;
    EXPECT_EQ(StartJob(12), "Нужны права категории D — автошкола в «Госслуге»");
    S->licCats = "D";
    S->level = 9;
    EXPECT_EQ(StartJob(12), "Нужен уровень 10");
    S->travelUntil = now + 5;
    EXPECT_EQ(StartJob(0), "Вы в дороге — подработка недоступна");
    // The journey is still on, so this answer shows that custody is checked before travel.
    S->jailUntil = now + 5;
    EXPECT_EQ(StartJob(0), "Вы под стражей");
    S->travelUntil = S->jailUntil = 0;
    Hooks::OnShift = [] { return true; };
    EXPECT_EQ(StartJob(0), "Вы на смене у работодателя — дождитесь окончания");
    Hooks::OnShift = [] { return false; };
    EXPECT_EQ(S->job, -1);
    EXPECT_EQ(StartJob(0), "");
    EXPECT_EQ(StartJob(0), "Вы уже на подработке");

    // Detain drops the running job, so the later Tick has no shift to pay or to write down.
    Detain("Погоня");
    now += 60;
    Tick();
    EXPECT_EQ(S->statJobs, 0);  // the police ended the shift
    EXPECT_TRUE(S->jobHistory.empty());
}

}  // namespace
