#include "Game/Time/Tick.h"

#include <algorithm>
#include <utility>

#include "Engine/Log.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Save/Save.h"
#include "Game/Time/Daily.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Steps.h"
#include "Game/Time/TimeRepair.h"

namespace Game {

CatchUp catchUp;

namespace {

constexpr double TickEvery = 0.2;
constexpr int32_t SummaryAfterDays = 3;

double lastRun = 0;

// Runs a step; if it throws, the log says which one it was.
template <class Run>
void Named(const char* name, Run run) {
    try {
        run();
    } catch (...) {
        Engine::Log::Error(std::string("[Tick] failed: ") + name);
        throw;
    }
}

void RunAll(const std::vector<Steps::Step>& steps, double now) {
    for (auto& step : steps) Named(step.name, [&] { step.run(now); });
}

void Migrate() {
    for (auto& migration : Steps::Migrations())
        if (!(*S.*migration.done)) Named(migration.name, migration.run);
}

// Before anything that the absence has brought is paid
void NoteAbsence(int32_t today) {
    const int32_t missed = today - S->lastDay, lived = std::min(missed, MaxCatchUpDays);
    if (missed <= 1) return;
    catchUp = {.lastDay = S->lastDay + lived, .money = Money(), .ended = Now()};
    if (missed > SummaryAfterDays) catchUp.untold = lived;
}

void LiveDays(int32_t today, double now) {
    struct Absence {
        explicit Absence(bool is) { catchUp.on = is; }
        ~Absence() { catchUp.on = false; }
    } absence(today - S->lastDay > 1);
    for (int32_t days = 0; S->lastDay < today; days++) {
        if (days == MaxCatchUpDays) {
            S->lastDay = today;
            return;
        }
        S->lastDay++;  // first: a day that fails is not lived again
        RunAll(Steps::EachDay(), now);
        MarkChanged();
    }
}

void MoveCars(double now) {
    const auto cars = S->cars;  // a step may remove cars
    for (size_t i = 0; i < cars.size(); i++) {
        Car& car = *cars[i];
        for (auto& step : Steps::ForCars()) {
            if (step.state != car.state) continue;
            const bool still = (i < S->cars.size() && S->cars[i] == cars[i]) || Has(S->cars, car);
            if (still && (!step.whenDue || now >= car.busyUntil)) step.run(car, now);
            break;
        }
    }
}

void RunTick() {
    if (!S || !S->registered || !Hooks::HasProfile()) return;
    if (std::exchange(saveSoon, false)) Save();

    const double now = Now();
    const double since = now - lastRun;
    if (since >= 0 && since < TickEvery) return;  // a clock that went back runs at once
    lastRun = now;

    CheckTime(now);
    Migrate();
    const int32_t today = Day();
    NoteAbsence(today);
    RunAll(Steps::BeforeCars(), now);
    Named("cars", [&] { MoveCars(now); });
    LiveDays(today, now);
    RunAll(Steps::AfterDays(), now);
    S->lastTick = now;
}

}  // namespace

void Tick() {
    struct Bracket {
        Bracket() { BeginTick(); }
        ~Bracket() {
            if (S && S->registered)
                for (auto& step : Steps::Closing()) Engine::Log::Guard(step.name, [&] { step.run(Now()); });
            EndTick();
        }
    } bracket;
    RunTick();
}

}  // namespace Game
