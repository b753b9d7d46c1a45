// News: "Доска происшествий", where the game itself tells of what happens in town. Everybody reads it, so
// there is a line a minute at most, and what happens in between is not told.
//
//     if (!Staff::Muted(call)) Chat::TellTown(call, "Анна Орлова открывает марку «Волга»");  // a name of her own
#pragma once
#include "server/Routes.h"

namespace Server::Chat {

void TellTown(Call& call, const std::string& what);

}  // namespace Server::Chat
