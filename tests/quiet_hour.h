// The hour at which all tests take place: eight in the morning of a Wednesday in Moscow. For hours no club is
// drawn for a battle and no day, month or season ends, so every run is like the one before.
//
//     TEST_TIME=1798750500 ./test server    at another moment, in Unix seconds: five to midnight at New Year
#pragma once
#include <cstdlib>

#include "Engine/Clock.h"

inline const double QuietHour = [] {
    const char* wanted = std::getenv("TEST_TIME");
    return wanted ? std::atof(wanted) : 1'794'373'200;
}();

// Added to the machine's clock it is that hour. Those that a program starts later have the same one.
inline const double ToQuietHour = QuietHour - Engine::Clock::Utc();
