#include "Game/Time/Tick.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Log.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Save/Save.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/Daily.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Steps.h"
#include "Game/Time/TimeRepair.h"

namespace Game {

CatchUp catchUp;

namespace {

constexpr double TickEvery = 0.2;
constexpr int32_t ToldAfter = 3;  // game days: shorter absences need no summary

OfPlayer<double> lastRun;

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

// What he has won, sold and been given while he was away comes before the dues of these days, as if he had been there.
// True as long as the server may still bring it.
bool AwaitsInbox(double now, double sinceLastTick) {
    constexpr double longest = 10;
    if (std::abs(sinceLastTick) > longest) {  // he comes back just now
        OfflineSummary(now);                  // of his last absence, if he has left before it came
        catchUp = {.firstDay = S->lastDay + 1, .ended = now, .money = Money(), .dividends = DividendsDue()};
        Hooks::PollInbox();  // a machine that has slept would look there within a minute
    }
    return Hooks::InboxEmptied() < catchUp.ended && std::abs(now - catchUp.ended) < longest;
}

void LiveDays(int32_t today, double now) {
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

// All that has happened since the last tick
void LiveUntil(int32_t today, double now, bool absence) {
    struct CatchesUp {
        explicit CatchesUp(bool is) {
            catchUp.on = is;
            catchUp.owned = Money();
        }
        ~CatchesUp() { catchUp.on = catchUp.bankRests = false; }
    } bracket(absence);
    RunAll(Steps::BeforeCars(), now);
    Named("cars", [&] { MoveCars(now); });
    if (const int32_t missed = today - S->lastDay; missed > ToldAfter)
        catchUp.untold = std::min(missed, MaxCatchUpDays);
    LiveDays(today, now);
}

void RunTick() {
    if (!S || !S->registered || !Hooks::HasProfile()) return;
    if (std::exchange(saveSoon, false)) Save();

    const double now = Now();
    const double since = now - *lastRun;
    if (since >= 0 && since < TickEvery) return;  // a clock that went back runs at once
    if (!Hooks::Online()) return;                 // he could do nothing about what happens
    *lastRun = now;

    CheckTime(now);
    Migrate();
    const int32_t today = Day();
    const bool absence = WasAway();
    if (absence && AwaitsInbox(now, since)) return;
    LiveUntil(today, now, absence);
    RunAll(Steps::AfterDays(), now);
    S->lastTick = now;
}

}  // namespace

std::string MostCatchUp() {
    constexpr int64_t hours = MaxCatchUpDays * Data::GameDay / 3600;
    return Fmt::Plain(hours) + " " + Fmt::Plural(hours, "час", "часа", "часов");
}

bool WasAway() { return Day() - S->lastDay > 1; }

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
