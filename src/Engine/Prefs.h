// Prefs: settings by key, outside the player's record. Set keeps a value in memory;
// Save writes them all in one safe step, as does the end of the program.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine::Prefs {

std::string Text(std::string_view key, std::string_view fallback = "");
int32_t Number(std::string_view key, int32_t fallback = 0);
void Set(std::string_view key, std::string_view value);
void Set(std::string_view key, int32_t value);
// What a server has told, for the next start. All settings are written each time: longer than any such thing ever is,
// it is not kept.
void SetTold(std::string_view key, std::string_view value);
bool Has(std::string_view key);
void Delete(std::string_view key);
bool Save();      // false: they are not on the disk; the next one tries again
void SaveSoon();  // on a worker: for what comes while the player looks on, and may be lost with the program
void Load();      // from the data folder; at start, and when that folder changed

}  // namespace Engine::Prefs
