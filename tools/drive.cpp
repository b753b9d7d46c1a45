// drive: plays the game from a text script, without a person and without a screen.
//
//     drive [--data DIR] [--server URL --server-key FILE] [--size 1080x2400] [--safe-bottom PX] [--fresh]
//     [--live] [SCRIPT]
//
// The script comes from the file or from standard input, a command a line. A failing command ends the program
// with code 1 and a picture, failure.png. Without --fresh a new folder gets a registered player.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Log.h"
#include "Engine/SharedClock.h"
#include "Engine/Strings.h"
#include "Start/Driver/Driver.h"
#include "Start/Driver/Flaws.h"
#include "Start/Launch.h"

namespace {

struct Options {
    bool live = false, fresh = false;
    bool temporary = false;  // the folder goes with the program
    size_t from = 0;         // line at which a restarted program goes on
    double time = 0;         // and its clock
    std::string script = "-";
};

Options Read(const std::vector<std::string>& arguments) {
    Options options;
    for (auto& a : arguments) {
        if (a == "--live")
            options.live = true;
        else if (a == "--fresh")
            options.fresh = true;
        else if (a == "--temporary")
            options.temporary = true;
        else if (a.starts_with("--from="))
            options.from = std::stoul(a.substr(7));
        else if (a.starts_with("--time="))
            options.time = std::stod(a.substr(7));
        else if (a != "-" && a.starts_with("-")) {
            std::fprintf(stderr,
                         "drive [--data DIR] [--server URL --server-key FILE] [--size WxH] [--safe-bottom "
                         "PX] [--fresh] [--live] [SCRIPT]\n%s",
                         Driver::Commands());
            std::exit(a == "--help" ? 0 : 2);
        } else
            options.script = a;
    }
    return options;
}

std::vector<std::string> Lines(std::istream& in) {
    std::vector<std::string> lines;
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    return lines;
}

// The phones of other players lie in the folder of the first one.
constexpr std::string_view Others = "/phones/";
std::string FirstPhone(const std::string& data) { return data.substr(0, data.find(Others)); }

// Becomes the same program anew, at the given line: nothing but the folder outlives it.
[[noreturn]] void Again(char* program, const Launch& launch, const Options& options,
                        const std::string& script, size_t line) {
    auto size = std::to_string(launch.engine.width) + "x" + std::to_string(launch.engine.height);
    std::vector<std::string> words{program,
                                   "--data",
                                   launch.data,
                                   "--size",
                                   size,
                                   "--safe-top",
                                   std::to_string(static_cast<int>(launch.engine.safe.top)),
                                   "--safe-bottom",
                                   std::to_string(static_cast<int>(launch.engine.safe.bottom)),
                                   "--from=" + std::to_string(line),
                                   "--time=" + std::to_string(Engine::Clock::Utc())};
    if (!launch.server.empty()) words.insert(words.end(), {"--server", launch.server});
    if (!launch.serverKey.empty()) words.insert(words.end(), {"--server-key", launch.serverKey});
    if (options.live) words.push_back("--live");
    if (options.fresh) words.push_back("--fresh");
    if (options.temporary) words.push_back("--temporary");
    words.push_back(script);
    std::vector<char*> values;
    for (auto& word : words) values.push_back(word.data());
    values.push_back(nullptr);
    std::fflush(nullptr);
    execv("/proc/self/exe", values.data());
    std::perror("restart");
    std::_Exit(1);
}

}  // namespace

int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    Launch launch = Launch::From(arguments);
    Options options = Read(arguments);
    launch.engine.screen = false;
    launch.engine.stepped = true;
    launch.engine.audio = options.live;
    launch.player = !options.fresh;

    std::ifstream file(options.script);
    if (options.script != "-" && !file) {
        std::fprintf(stderr, "cannot read %s\n", options.script.c_str());
        return 2;
    }
    auto lines = Lines(options.script == "-" ? std::cin : file);

    namespace fs = std::filesystem;
    if (launch.data.empty()) {
        char folder[] = "/tmp/drive-XXXXXX";
        if (!mkdtemp(folder)) return 1;
        launch.data = folder;
        options.temporary = true;
    }
    // A script from standard input is needed again after a restart.
    if (options.script == "-") {
        fs::create_directories(launch.data);
        options.script = launch.data + "/script.txt";
        std::ofstream copy(options.script);
        for (auto& line : lines) copy << line << "\n";
    }

    Engine::Log::SetQuiet(true);
    Engine::Device::SetDevelopmentBuild(true);
    if (options.time > 0) Engine::Clock::UseSteps(options.time);
    // A server that was started for a script follows its time.
    if (!launch.serverKey.empty()) Engine::Clock::Share(fs::path(launch.serverKey).replace_filename("clock"));
    if (!launch.Start()) return 1;

    Driver driver;
    driver.live = options.live;
    size_t line = options.from;
    driver.restart = [&](bool goodbye) {
        if (goodbye) Engine::App::Stop();
        options.fresh = true;  // as a player starts it
        Again(values[0], launch, options, options.script, line + 1);
    };
    driver.otherPhone = [&](const std::string& name) {
        Engine::App::Stop();
        launch.data = FirstPhone(launch.data) + (name.empty() ? "" : std::string(Others) + name);
        options.fresh = false;
        Again(values[0], launch, options, options.script, line + 1);
    };
    int result = 0;
    try {
        driver.Wait(0.1);
        for (; line < lines.size(); ++line) driver.Do(lines[line]);
    } catch (const std::exception& e) {
        std::fprintf(stderr, "line %zu: %s\n    %s\n", line + 1,
                     lines[std::min(line, lines.size() - 1)].c_str(), e.what());
        result = 1;
        try {
            driver.Shot("failure.png");
            std::fprintf(stderr, "the screen: failure.png\n");
        } catch (const std::exception&) {
        }
    }
    if (Flaws::told && !result) result = 1;
    Engine::App::Stop();
    if (options.temporary) fs::remove_all(FirstPhone(launch.data));
    return result;
}
