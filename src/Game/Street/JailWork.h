// JailWork: small jobs in jail. One goes on at a time, for as long as somebody calls Work; the pay goes to
// the account. What is done counts for the present term.
#pragma once
#include <string>
#include <vector>

#include "Core/Ic.h"
#include "Game/Model.h"

namespace Game::JailWork {

struct Job {
    std::string id, name, doing;
    int64_t pay = 0;
    float seconds = 0;
    Ic icon = Ic::Plus;
};
const std::vector<Job>& Jobs();

struct Term {
    double since = 0;  // GameState::jailFrom
    int32_t job = -1;  // row of Jobs, -1 for none
    float left = 0;    // seconds of it
    int32_t done = 0;
    int64_t earned = 0;
};
const Term& ThisTerm();

Refusal Start(int32_t job);
const Job* Work(float seconds);  // the job that this finished and paid, or none

}  // namespace Game::JailWork
