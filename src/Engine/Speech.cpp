// The voice is a program of the system (speech-dispatcher's or espeak-ng), run beside the game for each line.
#include "Engine/Speech.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <vector>

#include "Engine/Strings.h"

namespace Engine::Speech {
namespace {

using Command = std::vector<std::string>;

// The line comes last. A low voice: an old mechanic speaks. `quiet` ends what another program says for this
// one.
struct Voice {
    Command say, quiet;
};
const Voice voices[] = {
    {{"spd-say", "-C", "-l", "ru", "-t", "male1", "-p", "-30", "--"}, {"spd-say", "-C"}},
    {{"espeak-ng", "-v", "ru", "-p", "28", "-s", "150", "--"}, {}},
};

bool Installed(const std::string& program) {
    const char* path = getenv("PATH");
    for (auto& folder : Strings::Split(path ? path : "", ":"))
        if (access((folder + "/" + program).c_str(), X_OK) == 0) return true;
    return false;
}

const Voice* Found() {
    static const Voice* const found = [] {
        for (auto& voice : voices)
            if (Installed(voice.say[0])) return &voice;
        return static_cast<const Voice*>(nullptr);
    }();
    return found;
}

std::vector<pid_t> running;

void Run(const Command& command) {
    std::vector<char*> arguments;
    for (auto& part : command) arguments.push_back(const_cast<char*>(part.c_str()));
    arguments.push_back(nullptr);
    pid_t child;
    if (posix_spawnp(&child, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0)
        running.push_back(child);
}

// A program that has ended stays known to the system until somebody has asked for it.
void EndAll() {
    for (const pid_t child : running) kill(child, SIGTERM);
    for (const pid_t child : running) waitpid(child, nullptr, 0);
    running.clear();
}

}  // namespace

bool Ready() { return Found() != nullptr; }

void Say(const std::string& line) {
    if (!Ready()) return;
    EndAll();
    auto command = Found()->say;
    command.push_back(line);
    Run(command);
}

void Stop() {
    if (running.empty()) return;
    EndAll();
    if (!Found()->quiet.empty()) Run(Found()->quiet);
}

}  // namespace Engine::Speech
