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
// Whether the server here is the one that `old` names: GameState::server as one of those games has it. The oldest have so
// few digits of a key that anybody can find another one with them: elsewhere they say nothing.
bool Is(const std::string& old, const ServerFolders::Server& here);

// Some told several servers one id of the phone: all, or those at one address. A server that is new to the present version
// may still know him by it.
inline constexpr std::string_view IdsBefore =
    "device_before";  // the setting that keeps them, the last one first
void NoteId();        // that of the open game may be such a one
void MayKnowHim(GameState& game, const ServerFolders::Server& here);  // `game` is what he brings there
std::vector<std::string> SealedIds();                                 // NGuestReq::idsBefore

}  // namespace OldGames
