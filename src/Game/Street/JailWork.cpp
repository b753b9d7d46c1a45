/*
 * Runs the jobs of a prisoner as a countdown kept in one Term. Start puts a job and its seconds
 * there, repeated calls of Work count them down, and the call that reaches zero pays. Each of them
 * gets the Term through Current, which begins a new one when the jail term has changed.
 */
#include "Game/Street/JailWork.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Strings.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"

namespace Game::JailWork {
namespace {

constexpr float LongestStep = 1;  // seconds; a phone that slept has not worked

OfPlayer<Term> term;

// A start time more than a second away from the stored one means another jail term: the running
// job, the count and the earnings are all dropped.
Term& Current() {
    if (std::abs(S->jailFrom - term->since) > 1) *term = {.since = S->jailFrom};
    return *term;
}

}  // namespace

const std::vector<Job>& Jobs() {
    static const std::vector<Job> rows = {
        {"floor", "Мойка полов", "Моете полы", 250, 30, Ic::Hand},
        {"wc", "Чистка туалетов", "Чистите туалеты", 350, 40, Ic::Spark},
    };
    return rows;
}

const Term& ThisTerm() { return Current(); }

Refusal Start(int32_t job) {
    auto& work = Current();
    if (work.job == job) {
        // Rounded up, so that 0.2 s left reads as 1 and not as 0.
        const auto left = static_cast<int32_t>(std::ceil(work.left));
        return "Уже работаете — осталось " + std::to_string(left) + " с";
    }
    if (work.job >= 0) return "Сначала закончите: " + Engine::Strings::Lower(Data::At(Jobs(), work.job).name);
    work.job = job;
    work.left = Data::At(Jobs(), job).seconds;
    return {};
}

const Job* Work(float seconds) {
    auto& work = Current();
    if (work.job < 0) return nullptr;
    // A call counts for one second at most, so the 30 seconds of the floor job need at least 30
    // calls, however long the pauses between them.
    work.left -= std::min(seconds, LongestStep);
    if (work.left > 0) return nullptr;
    // The job is cleared before the jail check: one that runs out after release ends without pay
    // and does not block the next Start.
    const auto& job = Data::At(Jobs(), std::exchange(work.job, -1));
    if (!Jailed()) return nullptr;
    S->account += job.pay;
    AddTxn("Работа в СИЗО: " + Engine::Strings::Lower(job.name), job.pay, false);
    work.done++;
    work.earned += job.pay;
    MoneyMoved();
    return &job;
}

}  // namespace Game::JailWork
