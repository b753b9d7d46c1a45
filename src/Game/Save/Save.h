// Save: the player's record on the disk, as signed JSON, with a copy of the one before it.
//
// vendaro_save.json       the save
// vendaro_save.json.tmp   the next one while it is written; takes the save's place when it is whole
// vendaro_save.json.bak   the one before
// vendaro_save.broken-…   unreadable files and records that a switch of accounts put away, and
// vendaro_save.edited-…   files without the game's signature, and
// vendaro_save.deleted-…  those of accounts that the server deleted: of each kind the first and the last ones stay
#pragma once
#include <functional>
#include <string>

#include "Game/Model.h"

namespace Game {

// Keeps the record as it is now. The writing happens on a worker; saves reach the disk in their order.
void Save();
// The same; then, on the main thread, tells whether the record is on the disk.
void SaveThen(std::function<void(bool written)> then);
// The same, and waits until it is on the disk: for the moments after which the game may not go on. False: it isn't.
bool SaveNow();

void Load();       // the newest sound copy, or a fresh record; LoadFailed tells that there were only bad ones
void ResetGame();  // deletes the save for a new game
// The same, but the player's save goes under one of the names above, where nothing overwrites it.
void PutAside(const std::string& why);
// A copy of the save under such a name. False: there is no room for it.
bool KeepCopy(const std::string& why);

// Puts another record in the place of the save (one restored from the server) and loads it.
// False: it could not be written; all is as before.
bool ReplaceSave(const std::string& json);

std::string SavePath();

// A signed text ends with a member that no field has: {"version":4,…,"_pks":"1.…"}
enum class Signature { None, Good, Bad };
std::string Signed(const std::string& json);
Signature SignState(const std::string& text, std::string& unsignedText);

}  // namespace Game
