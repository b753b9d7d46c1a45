// Prefs: settings by key, outside the player's record. Set keeps a value in memory;
// Save writes them all in one safe step, as does the end of the program.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Engine::Prefs {

std::string Text(std::string_view key, std::string_view fallback = "");
int32_t Number(std::string_view key, int32_t fallback = 0);
void Set(std::string_view key, std::string_view value);
void Set(std::string_view key, int32_t value);
bool Has(std::string_view key);
void Delete(std::string_view key);
bool Save();      // false: they are not on the disk; the next one tries again
void SaveSoon();  // on a worker: for what comes while the player looks on, and may be lost with the program
void Load();      // from the data folder; at start, and when that folder changed
// Those that `which` names, as the settings of another folder
bool CopyTo(const std::string& folder, const std::function<bool(std::string_view key)>& which);

}  // namespace Engine::Prefs
