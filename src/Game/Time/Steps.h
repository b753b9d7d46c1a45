// Steps: everything that happens by itself, in its order. The tick (Tick.h) works through these tables.
// A rule that lets something happen adds its row at its place in Steps.cpp; what is not built is not there.
#pragma once
#include <vector>

#include "Game/Model.h"

namespace Game::Steps {

struct Step {
    const char* name;  // for the log, when it fails
    void (*run)(double now);
};

// Runs once in the life of a record: until the rule has set the flag.
struct Migration {
    const char* name;
    bool GameState::* done;
    void (*run)();
};

struct CarStep {
    CarState state;
    bool whenDue;  // only once Car::busyUntil has passed; else on every tick
    void (*run)(Car& car, double now);
};

const std::vector<Migration>& Migrations();
const std::vector<Step>& BeforeCars();
const std::vector<CarStep>& ForCars();  // a car's state picks its step
// Once for every game day that passed. What came in meanwhile is there by then: it pays what these days cost.
const std::vector<Step>& EachDay();
const std::vector<Step>& AfterDays();
const std::vector<Step>& Closing();  // ends every tick, even one that failed or came too early

}  // namespace Game::Steps
