// ServerClock: the game's only "now". It learns server time from the headers of replies (Envelope.cpp: of which) and
// then runs on a timer that the device's clock cannot move; before the first reply it is the device's clock plus what
// was learned last time. Readings are safe on any thread.
#pragma once
#include <string>

#include "Engine/Event.h"

namespace ServerClock {

void Init();  // at the program's start: forgets what it knew, but for the offset kept in the settings

double Now();      // Unix seconds
bool Synced();     // a reply has set the clock since the start
double SignNow();  // for signatures: never behind the server, whatever the device's clock says

// The server opens no letter of another time (Sec::Lock), and says so.
constexpr auto TooLate = "Запрос опоздал — попробуйте ещё раз";

// What a reply tells: its "X-Now" (milliseconds) or else its "Date", and how long the exchange took.
void FromHeaders(const std::string& xNow, const std::string& date, double roundTrip);
void Sync(double serverSeconds, double roundTrip, bool precise);

// The clock was set for the first time, or moved by more than a minute: by so many seconds. Main thread.
extern Engine::Event<double> Jumped;

}  // namespace ServerClock
