// OldGames: until each server had a folder (ServerFolders), all games of a player lay in one: the last one as the save,
// the others beside it as "vendaro_save.left-…". At the first start they move into folders of their own.
//
// When nobody comes from such a version any more, all but the ids can go, with GameState::server's old forms and Server::old.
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

// A server may know the phone by another id than it is told now: earlier versions told several servers the same one, and a
// server that has another key is told another. This setting keeps such ids, the last one first.
inline constexpr std::string_view IdsBefore = "device_before";
void NoteId(const std::string& id);
std::vector<std::string> SealedIds();  // NGuestReq::idsBefore
// For the copy of a game that he brings to a server where he may have an account by such an id
void ExpectAccount(GameState& game, const ServerFolders::Server& here);

}  // namespace OldGames
