// The local game server: server --data DIR [--port 5080] [--address 127.0.0.1] [--clock SECONDS|steps[@TIME]]
// With more words it gives an order to the server that runs on that folder and prints the answer.
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <cstdio>
#include <exception>
#include <string>
#include <thread>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/SharedClock.h"
#include "Engine/Strings.h"
#include "server/GameServer.h"

namespace {

constexpr auto Usage =
    "server --data DIR [--port 5080] [--address 127.0.0.1] [--clock SECONDS]\n"
    "       --clock steps: time passes as the driver's script says; for tests, never where players meet\n"
    "       --clock steps@1794373200: the same, beginning at that moment (Unix seconds)\n"
    "       --processor 1: seconds of it that one player's requests may use in ten\n"
    "server --data DIR ORDER, to the one that runs there (PLAYER: the ID on his home screen):\n";

struct Wish {
    Server::Options options;
    std::vector<std::string> order;  // none: be the server
    double steppedFrom = 0;          // 0 = time passes by itself, not as a driver on this machine says
    bool understood = true;
};

Wish Read(const std::vector<std::string>& arguments) {
    Wish wish;
    size_t i = 0;
    for (; i + 1 < arguments.size() && arguments[i].starts_with("--"); i += 2) {
        const auto &name = arguments[i], &value = arguments[i + 1];
        if (name == "--data")
            wish.options.folder = value;
        else if (name == "--port")
            wish.options.port = static_cast<int>(Engine::Strings::ToInt(value).value_or(-1));
        else if (name == "--address")
            wish.options.address = value;
        else if (name == "--processor")
            wish.options.processorTime = Engine::Strings::ToDouble(value).value_or(-1);
        else if (name == "--clock" && value == "steps")
            wish.steppedFrom = Engine::Clock::Utc();
        else if (name == "--clock" && value.starts_with("steps@"))
            wish.steppedFrom = Engine::Strings::ToDouble(value.substr(6)).value_or(0);
        else if (name == "--clock")
            wish.options.clockAhead = Engine::Strings::ToDouble(value).value_or(0);
        else
            wish.understood = false;
    }
    wish.order.assign(arguments.begin() + static_cast<ptrdiff_t>(i), arguments.end());
    if (wish.options.folder.empty() || wish.options.port < 0 || wish.options.processorTime <= 0)
        wish.understood = false;
    return wish;
}

// Every phone holds a line open, and a shell allows for 1,024 files.
void AllowManyConnections() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace

int main(int count, char** values) try {
    const auto [options, order, steppedFrom, understood] = Read({values + 1, values + count});
    if (!understood) {
        std::printf("%s%s", Usage, Server::OrderHelp().c_str());
        return 2;
    }
    if (!order.empty()) {
        std::puts(Server::GiveOrder(options.folder, order).c_str());
        return 0;
    }
    // Waited for by a thread of its own: a signal's handler may do next to nothing.
    sigset_t ends;
    sigemptyset(&ends);
    for (int signal : {SIGINT, SIGTERM}) sigaddset(&ends, signal);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    AllowManyConnections();
    umask(077);  // what players trust to the server is read by its owner only
    Engine::Files::MakeFolder(options.folder);
    // A driver finds the clock beside the public key. Where players meet there must be none.
    const std::string clock = options.folder + "/clock";
    if (steppedFrom <= 0)
        Engine::Files::Remove(clock);
    else if (!Engine::Clock::Share(clock, steppedFrom))
        throw std::runtime_error("cannot keep the time in " + clock);
    Server::GameServer server(options);
    // The phones need the public key: whoever starts them hands it over from this file.
    Engine::Files::WriteSafely(options.folder + "/public.key", server.PublicKey());
    std::jthread waiting([&](const std::stop_token& over) {
        constexpr timespec second{1, 0};
        while (!over.stop_requested())
            if (sigtimedwait(&ends, nullptr, &second) > 0) return server.Stop();
    });
    std::printf("The game server listens on %s:%d\n", options.address.c_str(), server.Port());
    std::fflush(stdout);
    server.Run();
} catch (const std::exception& error) {
    std::fprintf(stderr, "The game server cannot run: %s\n", error.what());
    return 1;
}
