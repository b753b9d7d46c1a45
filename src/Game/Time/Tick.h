// The model moves on by ticks: the phone calls Tick once a frame.
#pragma once
#include "Game/Model.h"

namespace Game {

// At most every 0.2 s of server time, for a registered player whom the server knows: mends the record after a
// jump of the clock, moves the cars and all else, then lives through the game days that passed (Steps.h).
// A step that throws ends the tick; the exception goes on to the caller after the tick's closing steps.
void Tick();

// An absence of more than a day, lived through in one tick: the daily rules go easy on the player.
struct CatchUp {
    bool on = false;       // its days are being lived
    int32_t lastDay = 0;   // of those that are lived
    bool taxDone = false;  // the transport tax was charged
    int32_t bizDays = 0;   // business days so far
    int64_t money = 0;     // Money() before it
    // What its summary waits for; see OfflineSummary
    int32_t untold = 0;  // days; 0 when none is due
    double ended = 0;
    SameRecord same;
};
extern CatchUp catchUp;

inline constexpr int32_t MaxCatchUpDays = 200;  // those beyond are skipped

}  // namespace Game
