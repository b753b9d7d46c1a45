// Clock: all the time that the game may ask for, and its formats.
// When time is stepped by hand (tests, scripts), everything here follows the step.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine::Clock {

double Now();        // seconds since the start, constant within a frame
float Delta();       // true length of the last frame in seconds, never capped
float Real();        // seconds since the process started, running on while paused
int32_t Frame();     // number of the frame
double Monotonic();  // fine steps, for round trips
int64_t UtcMs();     // the device's own clock
double Utc();        // the same in seconds
int32_t Sleeps();    // how often the machine has slept: a connection from before may be dead without a word

// A moment (UTC seconds) as local time in one of the forms
// "yyyyMMdd-HHmmss" "dd.MM.yyyy" "dd.MM.yyyy HH:mm" "dd.MM HH:mm" "dd.MM.yy · HH:mm" "HH:mm" "HH:mm:ss" ...
// yyyy, yy, MM, dd, HH, mm and ss are replaced, everything else stays.
std::string Format(double utc, std::string_view form);

struct Date {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0;
    int weekday = 4;  // Sunday = 0
};
Date Local(double utc);
Date Universal(double utc);
double FromLocal(const Date& date);
std::string MonthName(int month, bool genitive);  // "январь", "января"
std::string MonthShort(int month);                // "янв.", as in "5 янв."
int ZoneOffsetMinutes();

void NextFrame();  // real time: the frame loop calls it once, first of all

// Stepped time: from the call on, time moves only by Step, a frame each.
void UseSteps(double startUtc);
void Step(float seconds);
void Sleep(double seconds);  // the machine sleeps: only the device's own clock runs on
bool Stepped();  // then whoever gets something from another thread waits for it, so that all runs repeat

}  // namespace Engine::Clock
