// Raids: who draws the police's attention is searched now and then. What they find leads to jail.
#pragma once

namespace Game {

void TickRaids(double now);

}  // namespace Game
