// Sync: joins the player's record with the server. Every part of it takes its place in the schedule
// (Schedule.h) and answers the hooks of the model (Game/Hooks.h).
#pragma once

namespace Net {

void InstallSync();  // at the program's start

}  // namespace Net
