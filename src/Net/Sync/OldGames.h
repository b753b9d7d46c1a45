// OldGames: until each server had a folder (ServerFolders), all games of a player lay in one: the last one as the save,
// the others beside it as "vendaro_save.left-…". At the first start they move into folders of their own.
//
// When nobody comes from such a version any more, this can go, with GameState::server's old forms and Server::old.
#pragma once
#include <string>
#include <vector>

#include "Net/Sync/ServerFolders.h"

namespace OldGames {

// The servers that the games in Files::Home() belong to, the last one first. False: there is no room for their folders.
bool Take(std::vector<ServerFolders::Server>& servers);
bool Is(const std::string& old,
        const ServerFolders::Server& here);  // `old`: GameState::server as one of them has it

// The oldest versions told each server the same id of the phone. One of this machine may still know him by it: nobody
// else hears it there.
void MayKnowHim(GameState& game);
inline constexpr std::string_view OneId = "device_before";  // that setting goes along

}  // namespace OldGames
