/*
 * Keeps SDL's audio part running for the lifetime of an object, provided Allow(true) came before
 * its construction; otherwise the object stays false and its destructor does nothing. Start and
 * stop take one mutex, and the destructor undoes only a start that succeeded.
 */
#include "Engine/SoundSystem.h"

#include <SDL.h>
#include <dlfcn.h>

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

namespace Engine {
namespace {

std::mutex lock;
std::atomic<bool> allowed = false;

void Ignore(const char*, int, const char*, int, const char*, ...) {}

// The system's sound library fills the terminal with complaints on machines without a sound card.
void SilenceAlsa() {
    using Handler = void (*)(const char*, int, const char*, int, const char*, ...);
    using SetHandler = int (*)(Handler);
    static auto library = dlopen("libasound.so.2", RTLD_LAZY);
    auto set = library ? reinterpret_cast<SetHandler>(dlsym(library, "snd_lib_error_set_handler")) : nullptr;
    if (set) set(Ignore);
}

}  // namespace

SoundSystem::SoundSystem() {
    if (!allowed) return;
    std::lock_guard guard(lock);
    SilenceAlsa();
    there_ = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
}

SoundSystem::~SoundSystem() {
    if (!there_) return;
    std::lock_guard guard(lock);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    SDL_TLSCleanup();  // what SDL remembers of this thread
}

void SoundSystem::Allow(bool devices) { allowed = devices; }

bool SoundSystem::Ended(const std::function<bool()>& over) {
    constexpr std::chrono::milliseconds look{1}, longest{2000};
    // Asks before the first sleep, so a thread that is already over costs no wait. The limit
    // counts sleeps, not time: after 2000 of them one last no gives up.
    for (auto waited = look; !over(); waited += look) {
        if (waited > longest) return false;
        std::this_thread::sleep_for(look);
    }
    return true;
}

}  // namespace Engine
