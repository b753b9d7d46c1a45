// A device whose clock was wrong leaves moments in the record that lie in the future. They are set right
// once the server's time is known.
#pragma once

namespace Game {

void CheckTime(double now);      // repairs when it is due: once after the start, and after every jump
void FixTimeTravel(double now);  // the repair itself

}  // namespace Game
