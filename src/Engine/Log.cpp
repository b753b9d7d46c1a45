/*
 * Writes log lines to stderr with the time and a mark for their level, then hands them to the one
 * registered listener, on the thread that logged them. The four level functions meet in Tell,
 * which prints before it calls the listener, so a listener that throws cannot swallow the line.
 * Guard turns exceptions into such lines.
 */
#include "Engine/Log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>

#include "Engine/Clock.h"

namespace Engine::Log {
namespace {

std::atomic<bool> quiet = false;
std::mutex listenerLock;
std::shared_ptr<const Listener> listener;
thread_local bool listening = false;  // the listener of this thread is at work

// The calls that led here, innermost first, one a line.
std::string Stack() {
    constexpr int most = 32, own = 1;  // this function itself
    void* frames[most];
    int count = backtrace(frames, most);
    std::string text;
    for (int i = own; i < count; i++) {
        Dl_info info;
        if (!dladdr(frames[i], &info)) continue;
        int status = -1;
        // Status stays -1 without a symbol and is not 0 for a name that can't be demangled. The
        // text then falls back to the raw symbol, or to the path of the binary.
        char* plain =
            info.dli_sname ? abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status) : nullptr;
        char place[64];
        auto base = info.dli_sname ? info.dli_saddr : info.dli_fbase;
        auto offset = static_cast<char*>(frames[i]) - static_cast<char*>(base);
        std::snprintf(place, sizeof place, "+0x%zx\n", static_cast<size_t>(offset));
        text += "  at ";
        text += status == 0 ? plain : info.dli_sname ? info.dli_sname : info.dli_fname;
        text += place;
        std::free(plain);
    }
    return text;
}

void Print(Level level, const std::string& message, const std::string& stack) {
    if (quiet && level == Level::Info) return;
    // Indexed by Level, so the order must follow the enum.
    static const char* const marks[] = {"", "warning: ", "error: ", "exception: "};
    const auto time = Clock::Format(Clock::Utc(), "yyyy-MM-dd HH:mm:ss ");
    auto line = time + marks[static_cast<int>(level)] + message + "\n" + stack;
    std::fwrite(line.data(), 1, line.size(), stderr);  // one call, so that threads do not mix their lines
}

void Tell(Level level, const std::string& message, const std::string& stack = "") {
    Print(level, message, stack);
    if (listening) return;
    std::shared_ptr<const Listener> listen;
    {
        // Only the pointer is copied under the lock: the listener may call Listen without a
        // deadlock, and one replaced meanwhile lives until its call is done.
        std::lock_guard lock(listenerLock);
        listen = listener;
    }
    if (!listen || !*listen) return;
    listening = true;
    try {
        (*listen)(level, message, stack);
    } catch (...) {
        Print(Level::Error, "[Log] the listener failed", "");
    }
    listening = false;
}

}  // namespace

void Info(std::string_view line) { Tell(Level::Info, std::string(line)); }
void Warning(std::string_view line) { Tell(Level::Warning, std::string(line)); }
void Error(std::string_view line) { Tell(Level::Error, std::string(line)); }

void Exception(std::string_view where, std::string_view what) {
    Tell(Level::Exception, "[" + std::string(where) + "] " + std::string(what), Stack());
}

void Listen(Listener listen) {
    std::lock_guard lock(listenerLock);
    // An empty function is stored too; Tell then has nothing to call.
    listener = std::make_shared<const Listener>(std::move(listen));
}

bool Guard(std::string_view where, const std::function<void()>& run) {
    try {
        run();
        return true;
    } catch (const std::exception& e) {
        // The stack is already unwound to here, so the logged calls lead to this guard, not to the
        // throw.
        Exception(where, e.what());
    } catch (...) {
        Exception(where, "unknown exception");
    }
    return false;
}

void SetQuiet(bool on) { quiet = on; }

}  // namespace Engine::Log
