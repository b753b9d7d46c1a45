/*
 * Keeps the settings as strings in one map in memory, with a JSON file in the data folder as their
 * lasting copy. The first access reads the file, and later reads and changes touch only the map. A
 * change raises a flag, and Save copies the map under one lock and writes it under another, so
 * readers never wait for the disk.
 */
#include "Engine/Prefs.h"

#include <map>
#include <mutex>
#include <utility>

#include "Engine/Files.h"
#include "Engine/Json.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"

namespace Engine::Prefs {
namespace {

struct Entry {
    std::string key, value;
    FIELDS(key, value)
};
struct Store {
    std::vector<Entry> prefs;
    FIELDS(prefs)
};

std::mutex diskLock;  // taken before the other one
std::mutex lock;
std::map<std::string, std::string, std::less<>> values;
bool changed = false, loaded = false;

std::string PathIn(const std::string& folder) { return folder + "/prefs.json"; }
std::string Path() { return PathIn(Files::Data()); }
std::string PathBefore() { return Path() + ".bak"; }

void LoadLocked() {
    values.clear();
    changed = false;
    loaded = true;
    // The first file that can be read wins, so the backup serves when the current file is missing
    // or was just set aside. With neither, the map stays empty and still counts as loaded.
    for (auto& path : {Path(), PathBefore()}) {
        if (!Files::Exists(path)) continue;
        if (auto store = Json::Read<Store>(Files::Read(path).value_or(""))) {
            for (auto& entry : store->prefs) values[entry.key] = entry.value;
            return;
        }
        Log::Warning("[Prefs] the settings are unreadable and were set aside");
        Files::Rename(path, path + ".broken");
    }
}

// The settings, read on first use.
auto& Values() {
    if (!loaded) LoadLocked();
    return values;
}

}  // namespace

std::string Text(std::string_view key, std::string_view fallback) {
    std::lock_guard guard(lock);
    auto found = Values().find(key);
    return found == values.end() ? std::string(fallback) : found->second;
}

int32_t Number(std::string_view key, int32_t fallback) {
    auto number = Strings::ToInt(Text(key));
    // A stored 3000000000 does not fit into 32 bits and gives the fallback, not a wrapped number.
    return number && *number >= INT32_MIN && *number <= INT32_MAX ? static_cast<int32_t>(*number) : fallback;
}

void Set(std::string_view key, std::string_view value) {
    std::lock_guard guard(lock);
    auto [entry, fresh] = Values().try_emplace(std::string(key));
    // A new key counts as a change even when its value is empty, which the comparison alone would
    // miss.
    if (!fresh && entry->second == value) return;
    entry->second = value;
    changed = true;
}
void Set(std::string_view key, int32_t value) { Set(key, std::to_string(value)); }

bool Has(std::string_view key) {
    std::lock_guard guard(lock);
    return Values().contains(key);
}

void Delete(std::string_view key) {
    std::lock_guard guard(lock);
    auto found = Values().find(key);
    if (found == values.end()) return;
    values.erase(found);
    changed = true;
}

// The disk takes its time; meanwhile others read and change the settings.
bool Save() {
    std::lock_guard oneAtATime(diskLock);
    Store store;
    {
        std::lock_guard guard(lock);
        // The flag falls under the same lock as the copy, so a Set during the write raises it
        // again for the next Save.
        if (!std::exchange(changed, false)) return true;
        for (auto& [key, value] : values) store.prefs.push_back({key, value});
    }
    // Those before stay beside them: without any this installation would be a stranger to the server.
    if (Files::Exists(Path())) Files::Rename(Path(), PathBefore());
    if (Files::WriteSafely(Path(), Json::Write(store))) return true;
    Log::Warning("[Prefs] the settings could not be saved");
    std::lock_guard guard(lock);
    // The previous settings now lie in the backup. The next Save finds no current file to rename
    // and so leaves that backup alone.
    changed = true;
    return false;
}

void SaveSoon() { Worker::Start(Save); }

bool CopyTo(const std::string& folder, const std::function<bool(std::string_view key)>& which) {
    Store store;
    {
        std::lock_guard guard(lock);
        // The callback runs with the lock held, and the mutex is not recursive: it must not call
        // Text, Has or Set.
        for (auto& [key, value] : Values())
            if (which(key)) store.prefs.push_back({key, value});
    }
    return Files::WriteSafely(PathIn(folder), Json::Write(store));
}

void Load() {
    // Waiting for the disk lock keeps a reload from falling between the rename and the write in
    // Save. Changes not yet saved are dropped.
    std::scoped_lock guards(diskLock, lock);
    LoadLocked();
}

}  // namespace Engine::Prefs
