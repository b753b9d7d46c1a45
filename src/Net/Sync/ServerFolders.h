// ServerFolders: on each server the player has a game of its own, and each game has a folder of its own: his record,
// settings, photos, the id by which that server knows his phone. While he plays on one, no other is open: nothing that
// its host says can reach them.
//
//     Files::Home()/               his first game, and what is his wherever he plays, like music
//     Files::Home()/guest/ID/      each other one
//     Files::Home()/servers.json   the servers that he knows, the last one first
//
// Which server this is, is decided before anything is read: by the key that he was given for it. Without one the phone
// asks the server itself and believes it: what it sends there is locked with that key, so whoever names another one's can't
// read it. Those of this machine are also known by their data: they take turns at one address, and only its users run them.
//
// Whose game he plays there is decided in two steps. First a folder is opened. Which servers have let him in so far?
//
//     this one             he finds the game that he has there
//     only others          he brings a copy of his present game
//     none                 he brings his first game itself
//
// His present game is the one that he has played last at this address, else the last one anywhere: Server::turn and
// Server::inVain tell. Until a server lets it in, the copy has no GameState::server, and each try makes it anew.
//
// Then he logs in, and the server names his account. Whose is the game in the folder?
//
//                          as a rule                     where that is unclear
//     this account's       this game                     this game
//     nobody's yet         this game                     the copy, else this game
//     another account's    the copy, else this game      the copy, else a new game
//     outdated             the copy, else this game      the copy, else this game
//
// "The copy" is the account's game as the server keeps it, "else" is for when it keeps none. These notes tell the phone:
//
//     whose it is          GameState::player; where that is 0, the setting vendaro_save_player
//     outdated             one of those two is -1: the account may have a game of its own, or one that is further;
//                          or GameState::server names other data than the server has: it has begun anew
//     unclear              the setting vendaro_switch is there: a login by password was cut off;
//                          or GameState::device is not this phone's id: the file comes from another phone
//
// A login by password always brings the account's own game: the copy, else a new one. When a copy can't be opened, he is
// asked for such a login. Server::old and the setting device_before help to find a server, or the account there, again.
#pragma once
#include <string>
#include <vector>

#include "Engine/Json.h"
#include "Net/Wire/WirePlayers.h"

struct GameState;

namespace ServerFolders {

// From now on Files::Data() is the folder for this server. False: there is no room for a copy of his present game, and the
// last one stays open.
bool Open(const std::string& address, const std::string& key);       // "" = he names none this time
std::string LastAddress();                                           // where he played last
void GoTo(const std::string& address, const std::string& key = "");  // the same while he plays

// What the server at his address says of itself while he plays. If that is another one, the game goes over to its folder:
// this one was off as the game began, or they have taken turns since.
void Heard(const NVersionRes& says);
// On this machine a login may reach the other one before that: it doesn't count.
bool Replaced(const NMeRes& login);
// It has let him in: what he has there is his present game from now on.
void LetIn();

// GameState::server: "ID:DATA", the data by the name that the server has for them (NMeRes::world). "" = none has let him in.
std::string ThisServer();
std::string DataIn(const std::string& server);

struct Server {
    std::string folder;  // within Files::Home(); "" = that one itself
    std::string key;     // what opens his account is locked with it; "" = it has told none yet
    std::string told;    // that one's fingerprint, if it is only the server's word: he was never given it
    std::string data;    // the name of its data, if it lies on this machine
    std::vector<std::string> addresses;  // where he has found it, the last one first
    std::string old;                     // not met since OldGames has found his game there: GameState::server
    std::vector<std::string> inVain;     // those where it hasn't let him in: he may mix up the keys
    int32_t turn = 0;                    // the higher, the later it has let him in
    FIELDS(folder, key, told, data, addresses, old, inVain, turn)
};

// A new folder with this game, and with what goes along to each server. It is there whole, or not at all.
bool Make(const std::string& folder, const GameState& game);

}  // namespace ServerFolders
