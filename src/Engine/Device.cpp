// The machine's facts. Those of its window are in Window.cpp.
#include "Engine/Device.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <langinfo.h>
#include <net/if.h>

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <string_view>

#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"

namespace Engine::Device {
namespace {

std::string ownClipboard;  // serves the game alone where the system has none

#ifdef DEBUG
bool development = true;
#else
bool development = false;
#endif

// The value of a line NAME="value" in a settings file of the system.
std::string Setting(const std::string& path, std::string_view name) {
    for (auto& line : Strings::Split(Files::Read(path, 64 << 10).value_or(""), "\n"))
        if (line.starts_with(name)) return Strings::Replace(line.substr(name.size()), "\"", "");
    return "";
}

bool HasDisplay() {
    auto driver = SDL_GetCurrentVideoDriver();
    return driver && std::string_view(driver) != "offscreen" && std::string_view(driver) != "dummy";
}

}  // namespace

int MemoryMb() { return SDL_GetSystemRAM(); }
std::string Platform() { return SDL_GetPlatform(); }

std::string System() {
    auto name = Setting("/etc/os-release", "PRETTY_NAME=");
    return name.empty() ? Platform() : name;
}

std::string Model() {
    auto name = Strings::Trim(Files::Read("/sys/class/dmi/id/product_name").value_or(""));
    return name.empty() ? Platform() : name;
}

Reach Reachability() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return Reach::None;
    auto reach = Reach::None;
    for (auto at = all; at; at = at->ifa_next) {
        bool up = (at->ifa_flags & IFF_RUNNING) && !(at->ifa_flags & IFF_LOOPBACK);
        int family = at->ifa_addr ? at->ifa_addr->sa_family : AF_UNSPEC;
        if (!up || (family != AF_INET && family != AF_INET6)) continue;
        std::string_view name = at->ifa_name;
        bool mobile = name.starts_with("ww") || name.starts_with("ppp") || name.starts_with("rmnet");
        reach = std::max(reach, mobile ? Reach::Mobile : Reach::Local);
    }
    freeifaddrs(all);
    return reach;
}

float Battery() {
    int percent = -1;
    SDL_GetPowerInfo(nullptr, &percent);
    return percent < 0 ? -1.0f : static_cast<float>(percent) / 100;
}

bool Charging() { return SDL_GetPowerInfo(nullptr, nullptr) == SDL_POWERSTATE_CHARGING; }

void Vibrate() {}  // no desktop machine can; a phone's port does it here

std::string Clipboard() {
    if (!HasDisplay()) return ownClipboard;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void SetClipboard(const std::string& text) {
    ownClipboard = text;
    if (HasDisplay()) SDL_SetClipboardText(text.c_str());
}

void UseUtf8() {
    setlocale(LC_CTYPE, "");
    const bool does = std::string_view(nl_langinfo(CODESET)) == "UTF-8";
    setlocale(LC_CTYPE, "C");  // SDL and the programs that are started beside the game go by the environment
    if (does) return;
    unsetenv("LC_ALL");
    setenv("LC_CTYPE", "C.UTF-8", 1);
}

void Tell(const std::string& title, const std::string& text) {
    Log::Warning(title + ": " + text);
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), nullptr);
}

bool OpenPage(const std::string& url) {
    if (!url.starts_with("https://") && !url.starts_with("http://")) return false;
    return HasDisplay() && SDL_OpenURL(url.c_str()) == 0;
}

std::string HardwareId() {
    constexpr size_t length = 32;  // anything else stands for "not known yet"
    static const std::string id = Strings::Trim(Files::Read("/etc/machine-id", 256).value_or(""));
    return id.size() == length ? id : "";
}
std::string DrmId() { return ""; }  // no desktop machine has one

bool DevelopmentBuild() { return development; }
void SetDevelopmentBuild(bool on) { development = on; }

}  // namespace Engine::Device
