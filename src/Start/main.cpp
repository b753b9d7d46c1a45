// The game: a phone in a window.
#include <cstdio>

#include "Start/Launch.h"

constexpr auto Usage =
    "game [--data DIR] [--server URL] [--server-key FILE] [--photos URL] [--size 450x976] [--headless]\n"
    "     --data: another folder is another player\n"
    "     --server: where he plays from now on; without it, where he played last\n"
    "     --server-key: a copy of that server's public.key, from whoever runs it; once is enough\n"
    "     --photos: the encyclopedia that shows photos of cars\n"
    "     --size: the window's, in pixels; --headless: no window\n";

// Launch::From takes the options it knows out of the list, so whatever is left is either a request
// for help or a mistake. Only the first leftover decides: "--headless --help" still prints the
// help and returns 0.
int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    Launch launch = Launch::From(arguments);
    if (!arguments.empty()) {
        const bool asked = arguments[0] == "--help";
        if (!asked) std::fprintf(stderr, "Unknown option: %s\n", arguments[0].c_str());
        std::fputs(Usage, asked ? stdout : stderr);
        return asked ? 0 : 2;
    }
    // No option sets these two. The player flag stays false, so nobody is registered automatically
    // here.
    launch.online = launch.intro = true;
    if (!launch.Start()) return 1;
    Engine::App::Run();
    Engine::App::Stop();
}
