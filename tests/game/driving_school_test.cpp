/*
 * Takes the player through a driving course: conditions and payment, the wait for its end, the
 * exam, a paid retake after a failure, and the new category. The order is Start, then StartExam
 * once S->schoolEnd has come, Answer for the questions, and Dismiss to close the exam. The course
 * and the categories are kept in S, while the running exam is reached through CurrentExam().
 */
#include "Game/Player/DrivingSchool.h"
#include "world.h"

using namespace Game;
using namespace DrivingSchool;

namespace {

class SchoolTest : public World {
  protected:
    SchoolTest() {
        S->account = 1'000'000;
        // Without cards the fees come from the account, so its balance shows them exactly.
        S->cards.clear();
    }
    // Closes an exam that a test has left open, so that it doesn't stand in the way of the next
    // one.
    ~SchoolTest() override { Dismiss(); }

    // Answers all questions, `wrong` of them wrongly.
    static void Sit(int wrong) {
        while (CurrentExam() && !CurrentExam()->Over()) {
            const int32_t right = CurrentExam()->questions[CurrentExam()->step].right;
            // The neighbour of the right answer is a wrong one, and the remainder keeps it within
            // the three: after 2 comes 0.
            Answer(wrong-- > 0 ? (right + 1) % 3 : right);
        }
    }
};

TEST_F(SchoolTest, ACourseHasItsConditions) {
    EXPECT_TRUE(Has("") && Has("B") && !Has("C"));
    EXPECT_EQ(All(), "B, B1, M");
    const auto &c = *Of("C"), &ce = *Of("CE");
    S->level = 14;
    // At level 14 he lacks both the level and category C; the level is named first.
    EXPECT_EQ(CanStart(ce), "Нужен 15 уровень");
    S->level = 15;
    EXPECT_EQ(CanStart(ce), "Сначала получите категорию C");
    S->jailUntil = now + 1;
    EXPECT_EQ(CanStart(c), "Вы под стражей");
    S->jailUntil = 0;
    EXPECT_EQ(Start(c), "");
    EXPECT_EQ(S->account, 880'000);
    EXPECT_EQ(S->schoolEnd, now + 600);
    EXPECT_EQ(Start(c), "Сначала закончите обучение на категорию C");
    S->licCats = "C,CE";
    EXPECT_EQ(CanStart(c), "Категория уже открыта");
    EXPECT_EQ(All(), "B, B1, M, C, CE");
}

TEST_F(SchoolTest, OneWrongAnswerFailsTheExam) {
    S->level = 20;
    Start(*Of("D"));
    EXPECT_NE(StartExam(), "");  // the course still runs
    now = S->schoolEnd;
    EXPECT_EQ(StartExam(), "");
    // The course cost 150'000 and the first exam is free. The retake costs 15'000, and the refused
    // second tap must not charge it again.
    EXPECT_EQ(S->account, 850'000);
    Sit(1);
    EXPECT_TRUE(CurrentExam()->Over() && !CurrentExam()->Passed());
    EXPECT_FALSE(Has("D"));
    Dismiss();
    now += 179;
    EXPECT_NE(StartExam(), "");
    now += 1;
    EXPECT_EQ(StartExam(), "");
    EXPECT_NE(StartExam(), "");  // a second tap on the button
    EXPECT_EQ(S->account, 835'000);
    Sit(0);
    EXPECT_TRUE(CurrentExam()->Passed());
    EXPECT_EQ(S->licCats, "D");
    EXPECT_TRUE(S->schoolCat.empty());
    EXPECT_TRUE(LastNote().starts_with("Права категории D: "));
}

// The fee buys a finished retake, not a start: three exams closed midway cost one fee. A second
// failure makes the next fee due.
TEST_F(SchoolTest, ARetakeIsPaidForOnce) {
    S->schoolCat = "C";
    StartExam();
    Sit(1);
    Dismiss();
    now += RetakeMinutes * 60;
    for (int calls = 0; calls < 3; calls++) {
        EXPECT_EQ(StartExam(), "");
        EXPECT_EQ(S->account, 1'000'000 - RetakeFee);
        Dismiss();  // a phone call has ended the game: the exam is not saved
    }
    EXPECT_EQ(StartExam(), "");
    Sit(1);
    Dismiss();
    now += RetakeMinutes * 60;
    EXPECT_EQ(StartExam(), "");
    EXPECT_EQ(S->account, 1'000'000 - 2 * RetakeFee);
}

TEST_F(SchoolTest, NoJobsArePromisedBeforeTheirLevel) {
    for (const int32_t level : {19, 20}) {
        S->level = level;
        S->licCats = "C";
        S->schoolCat = "CE";
        ASSERT_EQ(StartExam(), "");
        Sit(0);
        EXPECT_EQ(LastNote().ends_with("Вакансии с ней — с 20 уровня."), level < 20);
        Dismiss();
    }
}

// Questions are drawn at random, hence 200 exams, spread over the first three courses.
TEST_F(SchoolTest, TwoOfThreeQuestionsAreAboutTheCategory) {
    for (int i = 0; i < 200; i++) {
        S->schoolCat = Courses()[size_t(i) % 3].cat;
        ASSERT_EQ(StartExam(), "");
        const auto& questions = CurrentExam()->questions;
        EXPECT_EQ(questions.size(), 3u);
        EXPECT_EQ(std::ranges::count(questions, S->schoolCat, &Q::cat), 2);
        Dismiss();
    }
}

}  // namespace
