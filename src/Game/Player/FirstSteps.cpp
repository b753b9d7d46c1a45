/*
 * Tells which first tasks a player has done. Each row of `steps` pairs a task with a test that
 * reads the player's record, a mark in the phone's preferences, or both; Mark sets such a mark and
 * Done runs the test. InLessons and Newcomer split registered players by `tutor`.
 */
#include "Game/Player/FirstSteps.h"

#include <algorithm>

#include "Engine/Prefs.h"
#include "Game/Model.h"

using Game::S;
using namespace Engine;

namespace Ideas {
namespace {

std::string KeyOf(const std::string& task) { return "start_" + task; }
bool Marked(const std::string& task) { return Prefs::Number(KeyOf(task)) == 1; }

struct Step {
    const char* task;
    bool (*done)();
};
const Step steps[] = {
    {"buy", [] { return S->statBought > 0; }},
    {"job", [] { return S->statJobs > 0; }},
    {"list",
     [] {
         return S->statSold > 0 || !S->netHeld.empty() ||  // players are offered it
                std::ranges::any_of(S->cars, [](auto& car) { return car->state == CarState::Listed; });
     }},
    {"register",
     [] {
         return Marked("register") || std::ranges::any_of(S->cars, [](auto& car) { return car->registered; });
     }},
    {"realty", [] { return Marked("realty") || !S->props.empty(); }},
    {"biz", [] { return Marked("biz"); }},
    {"chat", [] { return Marked("chat"); }},
};

}  // namespace

bool Done(const std::string& task) {
    const auto step = std::ranges::find(steps, task, &Step::task);
    // The tests read S without checking it, so S comes first. An unknown task is not done.
    return S && step != std::end(steps) && step->done();
}

void Mark(const std::string& task) {
    if (Marked(task)) return;
    Prefs::Set(KeyOf(task), 1);
    Prefs::SaveSoon();
}

void ForgetMarks() {
    // Goes by the table, so a mark for a task without a row would survive.
    for (auto& step : steps) Prefs::Delete(KeyOf(step.task));
}

bool Newcomer() { return S && S->registered && !InLessons() && S->level < 20; }

bool InLessons() { return S && S->registered && S->tutor > 0 && S->tutor < LessonsOver; }

}  // namespace Ideas
