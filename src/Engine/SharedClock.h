// SharedClock: one clock for several programs on this machine, kept in a file. The step of one moves the time of
// all, also of those whose own time is not stepped: a server follows the script that plays a phone.
#pragma once
#include <string>

namespace Engine::Clock {

// From now on. `begin`: the time (UTC seconds) with which it is made, if need be; 0 = the file must be there.
// False: it cannot be used.
bool Share(const std::string& file, double begin = 0);
bool Shared();

}  // namespace Engine::Clock
