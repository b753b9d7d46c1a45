// The model moves on by ticks: the phone calls Tick once a frame.
//
// What an absence costs: at the bank its first day, which would have come within five minutes, and as many of the next
// ones as its own incomes pay; for a company every day. Both for PaidDays at most. The transport tax falls due once, and
// there are no new fines. While something covers the game (no line, maintenance) he is away, too: the tick waits.
#pragma once
#include "Game/Model.h"

namespace Game {

// At most every 0.2 s of server time, for a registered player whom the server knows: mends the record after a
// jump of the clock, moves the cars and all else, then lives through the game days that passed (Steps.h).
// A step that throws ends the tick; the exception goes on to the caller after the tick's closing steps.
void Tick();

bool WasAway();  // an absence, more than a game day, is still to be lived through

// One tick does that.
struct CatchUp {
    bool on = false;         // in that tick, until the last day was lived
    int32_t firstDay = 0;    // that he has missed
    double ended = 0;        // when he came back
    int64_t money = 0;       // Money() then
    int64_t dividends = 0;   // of it what his shareholders were still to get
    int64_t owned = 0;       // and with what the server had for him: the bank leaves him that
    bool bankRests = false;  // on the present day: loans, credit card and pledged homes stand still
    bool taxDone = false;    // the transport tax was charged
    int32_t untold = 0;      // days that its summary will tell of; 0 when none is due
    SameRecord same;
};
extern CatchUp catchUp;

inline constexpr int32_t MaxCatchUpDays = 200;  // those beyond are skipped
std::string MostCatchUp();                      // so many real hours: "16 часов"
inline constexpr int32_t PaidDays = 24;  // of an absence: so long cars and lines earn, and dues fall due
inline bool PaidDay() { return !catchUp.on || S->lastDay < catchUp.firstDay + PaidDays; }

}  // namespace Game
