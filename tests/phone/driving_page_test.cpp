// The driving school, from enrolling to the licence.
#include "Game/Hooks.h"
#include "Game/Player/DrivingSchool.h"
#include "Game/Time/GameClock.h"
#include "UI/Cars/DrivingPage.h"
#include "phone_in_hand.h"

namespace {

// Takes a player through the driving school with a server clock that the tests push forward. Pass
// moves that clock and lets the page catch up, and Sit answers the exam with a chosen number of
// mistakes. The page and the exam are reached through DrivingSchool, which is dismissed before the
// phone is put away.
class DrivingPage : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Hooks::ServerNow = [this] { return serverNow() + ahead; };
        Game::S->account = 500'000;
        Game::S->level = 9;
        Unlock();
        DrivingSchool::Open();
        driver.Wait(0.6);
    }
    void TearDown() override {
        DrivingSchool::Dismiss();
        // The replaced hook refers to this fixture, so it must be gone before the fixture is.
        Hooks::ServerNow = serverNow;
        PhoneInHand::TearDown();
    }
    void Tap(const std::string& text) {
        driver.Tap(text);
        driver.Wait(0.6);
    }
    void Pass(double seconds) {
        ahead += seconds;
        driver.Wait(2);
    }
    // Through all questions, `wrong` of them wrongly.
    void Sit(int wrong) {
        while (auto exam = DrivingSchool::CurrentExam()) {
            if (exam->Over()) return;
            const auto question = exam->questions[exam->step];
            // The first `wrong` questions get the option after the right one, wrapping round:
            // right 2 becomes (2 + 1) % 3 = 0. The count falls with each question, and the rest
            // are answered correctly.
            Tap(question.opts[size_t(wrong-- > 0 ? (question.right + 1) % 3 : question.right)]);
        }
    }
    // Filled when the fixture is made, which is before SetUp replaces the hook, so it keeps the
    // earlier clock.
    std::function<double()> serverNow = Hooks::ServerNow;
    double ahead = 0;
};

TEST_F(DrivingPage, FromEnrollingToTheLicence) {
    EXPECT_TRUE(driver.Sees("Нужен 10 уровень"));
    Tap("Записаться");
    EXPECT_TRUE(driver.Sees("Теория и вождение · осталось"));
    Pass(600);
    Tap("Сдать экзамен");
    // One mistake in three questions already fails the exam.
    Sit(1);
    EXPECT_TRUE(driver.Sees("Не сдан: 2 из 3. Нужно ответить верно на все вопросы"));
    Tap("Понятно");
    EXPECT_TRUE(driver.Sees("Пересдача через"));
    Pass(180);
    Tap("Пересдать экзамен");
    Sit(0);
    EXPECT_TRUE(driver.Sees("Экзамен сдан! Категория C — ваша"));
    Tap("Понятно");
    EXPECT_TRUE(driver.Sees("Категория C · открыта"));
    EXPECT_TRUE(driver.Sees("B, B1, M, C"));
}

TEST_F(DrivingPage, ADoubleTapAnswersNoQuestionUnseen) {
    Tap("Записаться");
    Pass(600);
    TapTwice("Сдать экзамен");
    const auto exam = DrivingSchool::CurrentExam();
    ASSERT_TRUE(exam);
    // The second tap falls on the exam that has just opened and must not count as an answer.
    EXPECT_EQ(exam->step, 0);
    TapTwice(exam->questions[0].opts[1]);
    // One step, not two: the next question must not be answered by the same double tap.
    EXPECT_EQ(exam->step, 1);
}

}  // namespace
