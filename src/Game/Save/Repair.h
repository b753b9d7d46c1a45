// Repair: brings a record that was just loaded up to today's layout and rules. A current one stays as it is.
#pragma once

namespace Game {

void FixNulls();   // the whole repair, on the current record
void FixNextId();  // the next id is above all that are in use

}  // namespace Game
