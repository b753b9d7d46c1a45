#include "Engine/Resources.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <set>
#include <vector>

#include "Engine/Audio.h"
#include "Engine/Files.h"
#include "Engine/Font.h"
#include "Engine/Log.h"
#include "Engine/Texture.h"

namespace Engine::Resources {
namespace {

namespace fs = std::filesystem;

std::mutex lock;
std::vector<std::string> folders;
std::set<std::string, std::less<>> missing;  // path and kind

// The folders "assets" beside the program and above it: the nearest holds what the build made.
std::vector<std::string> AssetFolders() {
    std::vector<std::string> found;
    std::error_code error;
    auto at = fs::read_symlink("/proc/self/exe", error).parent_path();
    for (int up = 0; up < 4 && !at.empty(); up++, at = at.parent_path())
        if (fs::is_directory(at / "assets", error)) found.push_back(at / "assets");
    return found;
}

std::vector<std::string> Folders() {
    std::lock_guard guard(lock);
    if (folders.empty()) folders = AssetFolders();
    return folders;
}

// Names may come from a server: they must not lead out of the folder.
bool Inside(std::string_view path) {
    return !path.empty() && path[0] != '/' && path.find("..") == path.npos && path.find('\0') == path.npos;
}

// The file of that name with one of the endings; "" when there is none.
std::string Find(std::string_view path, std::initializer_list<const char*> endings) {
    const auto key = std::string(path) + *endings.begin();
    {
        std::lock_guard guard(lock);
        if (missing.contains(key)) return "";
    }
    if (Inside(path))
        for (auto& folder : Folders())
            for (auto ending : endings)
                if (auto file = folder + "/" + std::string(path) + ending; Files::Exists(file)) return file;
    std::lock_guard guard(lock);
    missing.insert(key);
    return "";
}

// So much of a picture's file that it tells the size
std::string Head(const std::string& file) {
    std::string head(4096, '\0');
    std::ifstream stream(file, std::ios::binary);
    stream.read(head.data(), static_cast<std::streamsize>(head.size()));
    head.resize(static_cast<size_t>(stream.gcount()));
    return head;
}

// Font files of the system by name without ending.
const std::map<std::string, std::string, std::less<>>& SystemFonts() {
    static const auto fonts = [] {
        std::map<std::string, std::string, std::less<>> found;
        std::error_code error;
        for (auto root : {"/usr/share/fonts", "/usr/local/share/fonts"})
            for (fs::recursive_directory_iterator at(root, error), end; !error && at != end;
                 at.increment(error))
                if (auto ending = at->path().extension(); ending == ".ttf" || ending == ".otf")
                    found.emplace(at->path().stem(), at->path());
        return found;
    }();
    return fonts;
}

// Shared while somebody holds it.
template <class T, class Load>
std::shared_ptr<T> Shared(const std::string& file, Load load) {
    static std::map<std::string, std::weak_ptr<T>> held;
    if (file.empty()) return nullptr;
    auto& slot = held[file];
    auto it = slot.lock();
    if (!it) slot = it = load();
    return it;
}

}  // namespace

std::string PicturePath(std::string_view path) { return Find(path, {".png", ".jpg"}); }

std::shared_ptr<Texture> Picture(std::string_view path) {
    const auto file = PicturePath(path);
    return Shared<Texture>(file, [&] {
        constexpr Texture::Options options{.mipmaps = true};
        // A page may want many at once: it waits only until their sizes are read.
        if (auto size = Pictures::SizeOf(Head(file)))
            return Texture::Create(
                size->width, size->height,
                [file] { return Pictures::Decode(Files::Read(file).value_or("")).value_or(Pixels{}); },
                options);
        auto texture = Texture::Decode(Files::Read(file).value_or(""), options);
        if (!texture) Log::Warning("[Resources] not a picture: " + file);
        return texture;
    });
}

std::optional<std::string> TextFile(std::string_view path) {
    auto file = Find(path, {".txt", ".json", ".bytes"});
    return file.empty() ? std::nullopt : Files::Read(file);
}

std::shared_ptr<AudioClip> Sound(std::string_view path) {
    auto file = Find(path, {".ogg", ".wav"});
    return file.empty() ? nullptr : AudioClip::Open(file);
}

std::shared_ptr<Font> FontFile(std::string_view path) {
    auto file = Find(path, {".ttf", ".otf"});
    if (file.empty()) {
        auto found = SystemFonts().find(path.substr(path.rfind('/') + 1));
        if (found != SystemFonts().end()) file = found->second;
    }
    return Shared<Font>(file, [&] { return Font::Load(file); });
}

std::string VideoPath(std::string_view path) { return Find(path, {".mp4", ".webm"}); }

void SetFolder(const std::string& folder) {
    std::lock_guard guard(lock);
    folders.clear();
    if (!folder.empty()) folders.push_back(folder);
    missing.clear();
}

}  // namespace Engine::Resources
