// The game: a phone in a window.
//
//     game [--data DIR] [--server URL] [--server-key FILE] [--photos URL] [--size 450x976] [--headless]
#include <cstdio>

#include "Start/Launch.h"

int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    Launch launch = Launch::From(arguments);
    if (!arguments.empty()) {
        std::fprintf(stderr, "Unknown option: %s\n", arguments[0].c_str());
        return 2;
    }
    launch.online = launch.intro = true;
    if (!launch.Start()) return 1;
    Engine::App::Run();
    Engine::App::Stop();
}
