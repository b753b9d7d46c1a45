/*
 * Reads, writes and tidies files, and knows the folders in which they lie; trouble with the disk
 * comes back as a return value or goes to the log. A safe write fills a file beside the target,
 * flushes it and renames it over the target, so that a failure before the rename leaves the old
 * content. The folders are chosen by SetFolders, or on first use if nobody called it, and SetGame
 * then moves Data below Home. Occupy holds a lock on the home folder, so that two processes can
 * notice each other.
 */
#include "Engine/Files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <thread>

#include "Engine/Log.h"

namespace Engine::Files {
namespace {

// Guards the folders and the hook. It must not be held while MakeFolder, Remove or the like run:
// they lock it again in Allowed, and a std::mutex cannot be locked twice by one thread.
std::mutex settings;
std::string homeFolder, dataFolder, cacheFolder;
std::function<bool(std::string_view, const std::string&)> faultHook;

// Asked before every step that changes the disk: a test may let it fail.
bool Allowed(std::string_view step, const std::string& path) {
    // The hook is copied and called without the lock, so it may use these functions itself.
    std::unique_lock lock(settings);
    auto ask = faultHook;
    lock.unlock();
    return !ask || ask(step, path);
}

// A relative path in the environment is ignored. With the variable unset and HOME=/home/me, data
// goes below /home/me/.local/share; without either, the user's number keeps the folders in /tmp
// apart.
std::string Usual(const char* variable, const char* belowHome) {
    if (auto folder = std::getenv(variable); folder && folder[0] == '/')
        return std::string(folder) + "/vendaro-auto";
    if (auto home = std::getenv("HOME"); home && home[0] == '/')
        return std::string(home) + belowHome + "/vendaro-auto";
    return "/tmp/vendaro-auto-" + std::to_string(getuid());
}

// An open file that closes itself; Close tells whether that went well.
class Handle {
  public:
    Handle(const std::string& path, int flags) : fd_(open(path.c_str(), flags | O_CLOEXEC, 0600)) {}
    ~Handle() { Close(); }
    Handle(const Handle&) = delete;
    Handle& operator=(const Handle&) = delete;
    explicit operator bool() const { return fd_ >= 0; }
    int Number() const { return fd_; }
    bool Close() {
        // The number is forgotten first: the destructor closes again after Finish, and by then the
        // system may have given the same number to another file.
        int fd = fd_;
        fd_ = -1;
        return fd < 0 || close(fd) == 0;
    }

    // Up to count bytes; -1 on an error.
    ssize_t Read(char* to, size_t count) {
        ssize_t got;
        do got = read(fd_, to, count);
        while (got < 0 && errno == EINTR);
        return got;
    }
    bool Write(std::string_view bytes) {
        while (!bytes.empty()) {
            // write may take fewer bytes than offered, so the rest is offered again.
            ssize_t put = write(fd_, bytes.data(), bytes.size());
            if (put < 0 && errno == EINTR) continue;
            if (put <= 0) return false;
            bytes.remove_prefix(static_cast<size_t>(put));
        }
        return true;
    }

  private:
    int fd_;
};

constexpr size_t Chunk = 64 << 10;

// A new file that is filled piece by piece and is on the disk when Finish says so.
class Output {
  public:
    // Permission is asked before opening, since O_TRUNC empties an existing file at once.
    explicit Output(const std::string& path)
        : path_(path),
          file_(Allowed("create", path) ? Handle(path, O_WRONLY | O_CREAT | O_TRUNC) : Handle("", 0)) {
        ok_ = file_ && fchmod(file_.Number(), 0600) == 0;  // an older file may have been open to others
    }
    // 150 KiB go out as 64, 64 and 22, with the hook asked before each. After a failure nothing
    // more is written, and Finish reports it.
    void Add(std::string_view bytes) {
        for (; ok_ && !bytes.empty(); bytes.remove_prefix(std::min(bytes.size(), Chunk)))
            ok_ = Allowed("write", path_) && file_.Write(bytes.substr(0, Chunk));
    }
    bool Finish() {
        ok_ = ok_ && Allowed("flush", path_) && fsync(file_.Number()) == 0;
        // Close stands first so that it runs even after a failure.
        return file_.Close() && ok_;
    }

  private:
    const std::string path_;
    Handle file_;
    bool ok_ = false;
};

// A rename is on the disk only when its folder is.
void FlushFolderOf(const std::string& path) {
    auto slash = path.rfind('/');
    Handle folder(slash == path.npos ? "." : path.substr(0, slash + 1), O_RDONLY | O_DIRECTORY);
    if (folder) fsync(folder.Number());
}

std::string Beside(const std::string& path) { return path + ".tmp"; }

// The last step of a safe write: the finished file beside the path takes its place.
bool TakePlace(const std::string& path, bool finished) {
    // Both names lie in the same folder, where a rename replaces the target in one step: others
    // find the old file or the new one, not half of one.
    if (finished && Rename(Beside(path), path)) return true;
    Remove(Beside(path));
    return false;
}

}  // namespace

void SetFolders(std::string data, std::string cache) {
    if (data.empty()) data = Usual("XDG_DATA_HOME", "/.local/share");
    if (cache.empty()) cache = Usual("XDG_CACHE_HOME", "/.cache");
    for (auto& folder : {data, cache})
        if (!MakeFolder(folder)) Log::Error("[Files] cannot make the folder " + folder);
    std::lock_guard lock(settings);
    // Data falls back to the home folder here, so SetGame has to come after SetFolders.
    homeFolder = dataFolder = std::move(data);
    cacheFolder = std::move(cache);
}

namespace {
// The parameter refers to the global itself, so the second look sees what SetFolders has just
// stored.
std::string Folder(const std::string& folder) {
    {
        std::lock_guard lock(settings);
        if (!folder.empty()) return folder;
    }
    SetFolders("", "");
    std::lock_guard lock(settings);
    return folder;
}
}  // namespace

std::string Home() { return Folder(homeFolder); }
void SetGame(const std::string& folder) {
    // Home takes the lock itself, so the path is put together before locking.
    auto whole = folder.empty() ? Home() : Home() + "/" + folder;
    if (!MakeFolder(whole)) Log::Error("[Files] cannot make the folder " + whole);
    std::lock_guard lock(settings);
    dataFolder = std::move(whole);
}
std::string Data() { return Folder(dataFolder); }
std::string Cache() { return Folder(cacheFolder); }

std::optional<Bytes> Read(const std::string& path, size_t limit) {
    Handle file(path, O_RDONLY);
    struct stat facts;
    // Nothing comes back for a folder, a device or a file above the limit; an empty file gives
    // empty Bytes instead.
    if (!file || fstat(file.Number(), &facts) != 0 || !S_ISREG(facts.st_mode)) return {};
    if (static_cast<uint64_t>(facts.st_size) > limit) return {};
    Bytes bytes(static_cast<size_t>(facts.st_size), '\0');
    size_t filled = 0;
    while (filled < bytes.size()) {
        ssize_t got = file.Read(bytes.data() + filled, bytes.size() - filled);
        if (got < 0) return {};
        if (got == 0) break;  // it became shorter meanwhile
        filled += static_cast<size_t>(got);
    }
    bytes.resize(filled);
    return bytes;
}

bool Exists(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

int64_t Size(const std::string& path) {
    struct stat facts;
    return stat(path.c_str(), &facts) == 0 && S_ISREG(facts.st_mode) ? facts.st_size : -1;
}

bool Remove(const std::string& path) {
    // A file that is already gone counts as removed.
    return Allowed("remove", path) && (std::remove(path.c_str()) == 0 || errno == ENOENT);
}

bool Rename(const std::string& from, const std::string& to) {
    if (!Allowed("rename", to) || std::rename(from.c_str(), to.c_str()) != 0) return false;
    FlushFolderOf(to);
    return true;
}

bool Copy(const std::string& from, const std::string& to) {
    Handle source(from, O_RDONLY);
    struct stat facts;
    if (!source || fstat(source.Number(), &facts) != 0 || !S_ISREG(facts.st_mode)) return false;
    Output copy(Beside(to));
    std::string piece(Chunk, '\0');
    ssize_t got;
    while ((got = source.Read(piece.data(), piece.size())) > 0)
        copy.Add({piece.data(), static_cast<size_t>(got)});
    bool finished = copy.Finish();
    // The loop ends with 0 at the end of the source and with -1 on an error; a copy cut short by
    // an error must not take the place.
    return TakePlace(to, finished && got == 0);
}

bool MakeFolder(const std::string& path) {
    if (!Allowed("folder", path)) return false;
    std::error_code error;
    if (std::filesystem::is_directory(path, error)) return true;
    std::filesystem::create_directories(path, error);
    if (error) return false;
    // Only a folder made here is closed to others; one that existed keeps its rights.
    chmod(path.c_str(), 0700);
    return true;
}

bool RemoveFolder(const std::string& path) {
    std::error_code error;
    if (!Allowed("remove", path)) return false;
    std::filesystem::remove_all(path, error);
    return !error;
}

std::vector<std::string> List(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code error;
    // A folder that is missing or cannot be read gives an empty list.
    for (std::filesystem::directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
        names.push_back(at->path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

void KeepFew(const std::string& folder, std::string_view begin, size_t most, int64_t room) {
    std::vector<std::pair<std::filesystem::file_time_type, std::string>> found;
    for (auto& name : List(folder)) {
        std::error_code error;
        if (!name.starts_with(begin)) continue;
        found.emplace_back(std::filesystem::last_write_time(folder + "/" + name, error), name);
    }
    std::ranges::sort(found);
    // In turns from both ends: the newest, the oldest, the second newest …
    size_t kept = 0;
    for (size_t i = 0; i < found.size(); i++) {
        // With five files from old to new, 0 to 4, the order is 4, 0, 3, 1, 2.
        const auto path = folder + "/" + found[i % 2 ? i / 2 : found.size() - 1 - i / 2].second;
        // The newest counts as 0 bytes, so that it does not fail for its size. One that is too
        // large is removed, and a smaller one after it may still fit.
        const int64_t size = i == 0 ? 0 : Size(path);
        if (kept < most && size <= room)
            kept++, room -= size;
        else
            Remove(path);
    }
}

bool Occupy(double patience) {
    static std::string occupied;
    // Static, because the lock lasts as long as the file is open. Opening it for another folder
    // closes the old one and gives up that lock.
    static std::optional<Handle> lock;
    const auto folder = Home();
    if (lock && occupied == folder) return true;
    if (!MakeFolder(folder)) return true;  // nothing can be saved there anyway
    lock.emplace(folder + "/occupied", O_RDWR | O_CREAT);
    occupied = folder;
    // Tries at once, then every 50 ms; a patience of 0 means a single try.
    for (; flock(lock->Number(), LOCK_EX | LOCK_NB) != 0; patience -= 0.05) {
        if (errno != EWOULDBLOCK) return true;  // a file system without locks
        if (patience <= 0) {
            // Without this the next call would take the open file for a lock it holds.
            lock.reset();
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}

bool Write(const std::string& path, std::string_view bytes) {
    Output file(path);
    file.Add(bytes);
    // Writes straight into the path, so a failure can leave part of a file there; WriteSafely aims
    // this at the file beside it.
    return file.Finish() && Size(path) == static_cast<int64_t>(bytes.size());
}

bool WriteSafely(const std::string& path, std::string_view bytes) {
    return TakePlace(path, Write(Beside(path), bytes));
}

void SetFault(std::function<bool(std::string_view step, const std::string& path)> fault) {
    std::lock_guard lock(settings);
    faultHook = std::move(fault);
}

}  // namespace Engine::Files
