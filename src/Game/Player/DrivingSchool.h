// DrivingSchool: everybody may drive cars; lorries, buses and articulated lorries take a course and an exam.
// A course runs in real time; then come three questions, all to be answered right. Page:
// UI/Cars/DrivingPage.h.
#pragma once
#include <array>
#include <vector>

#include "Game/Model.h"

namespace DrivingSchool {

struct Course {
    std::string cat, name, what;  // what the category allows to drive
    int32_t level = 0;            // of the player
    int64_t price = 0;
    int32_t minutes = 0;
    std::string need;  // a category that must come first
};
const std::vector<Course>& Courses();
const Course* Of(const std::string& cat);

bool Has(const std::string& cat);          // "B" and none at all: everybody
std::string All();                         // "B, B1, M, C"
int32_t JobsFrom(const std::string& cat);  // the level from which somebody pays for driving with it
Game::Refusal CanStart(const Course& course);
Game::Refusal Start(const Course& course);

// The exam for the running course. It is not saved: who leaves the game begins it anew.
struct Q {
    std::string cat;  // empty: for any
    std::string text;
    std::array<std::string, 3> opts;
    int32_t right = 0;
};
struct Exam {
    std::vector<Q> questions;
    std::string cat;
    size_t step = 0;  // of the present question; past the last one when it is over
    size_t right = 0;

    bool Over() const { return step >= questions.size(); }
    bool Passed() const { return Over() && right == questions.size(); }
};
const Exam* CurrentExam();  // none until it begins, and after Dismiss
Game::Refusal StartExam();  // a retake costs RetakeFee
void Answer(int32_t pick);
void Dismiss();  // the exam that is over

inline constexpr int64_t RetakeFee = 15000;
inline constexpr int32_t RetakeMinutes = 3;

}  // namespace DrivingSchool
