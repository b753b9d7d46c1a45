// Files: bytes on disk. Paths are UTF-8. Everything here answers "no" instead of throwing.
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine::Files {

using Bytes = std::string;  // any bytes

std::string Home();   // the folder that lasts: what the player has in all his games, like music
std::string Data();   // the present game's, within it or the same: save, settings, photos
std::string Cache();  // the folder that the system may empty
void SetFolders(std::string home, std::string cache);  // Data() is the same for now
void SetGame(const std::string& folder);               // Data() is this one within Home()

std::optional<Bytes> Read(const std::string& path,
                          size_t limit = SIZE_MAX);  // nothing when missing or larger
bool Exists(const std::string& path);
int64_t Size(const std::string& path);                        // -1 when missing
bool Remove(const std::string& path);                         // true when nothing is left there
bool Rename(const std::string& from, const std::string& to);  // replaces the target in one step
bool Copy(const std::string& from, const std::string& to);    // whole and on disk, or false and no new file
bool MakeFolder(const std::string& path);
bool RemoveFolder(const std::string& path);  // with all that it holds
// Two programs that save into one folder would undo each other's work: the first keeps Home() to itself until it
// ends, however that happens. Waits a few seconds for one that is just ending; false when it stays taken.
bool Occupy(double patience = 5);
std::vector<std::string> List(const std::string& folder);  // names, sorted
// Of the files whose names begin so, when there are more: the oldest and the newest stay, half of each. The newest
// does however large it is, the others as long as they have room together (in bytes).
void KeepFew(const std::string& folder, std::string_view begin, size_t most, int64_t room);

// Writes, checks, flushes to the disk and closes. The file is readable by its owner only.
bool Write(const std::string& path, std::string_view bytes);
// The same into a file beside it, then one rename: whatever happens, the path holds the old or the new bytes.
bool WriteSafely(const std::string& path, std::string_view bytes);

// For tests: called before every step that changes the disk, with its name; false makes that step fail.
void SetFault(std::function<bool(std::string_view step, const std::string& path)> fault);

}  // namespace Engine::Files
