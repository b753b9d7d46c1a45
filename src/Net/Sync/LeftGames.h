// LeftGames: each server has its own game of the player. When he comes to another one, the game that he leaves waits on
// this phone until he is back: its last minutes may be nowhere else.
//
// A server is known by its data, wherever it is reached. To one that has no game of his yet he brings a copy of the
// present one; from then on each goes its own way.
#pragma once
#include <optional>
#include <string>

#include "Net/Wire/WireAccount.h"

namespace LeftGames {

std::string ThisServer();  // as GameState::server has it
bool Elsewhere();          // the record on this phone was last played on another server
bool Keep();               // that game; false: there is no room for it
// The one that has waited here for this server. None if the server's copy is from after he left: it went on elsewhere.
std::optional<NSaveRes> Waiting(int64_t copyAt);
std::string Device();           // the phone's id with which he last played on this server; "" = no game tells
void CameBack(int64_t player);  // his game here is the save again: none waits any longer

}  // namespace LeftGames
