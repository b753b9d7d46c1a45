// SharedClock: one clock for several programs on this machine, kept in a file. The step of one moves the time of
// all, also of those whose own time is not stepped: a server follows the script that plays a phone.
#pragma once
#include <string>

namespace Engine::Clock {

// From now on. Without `create` the file must be there. False: it cannot be used.
bool Share(const std::string& file, bool create);
bool Shared();

}  // namespace Engine::Clock
