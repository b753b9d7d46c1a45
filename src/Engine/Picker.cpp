// The file chooser is the desktop's own (zenity or kdialog), run as a program beside the game.
#include "Engine/Picker.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <deque>
#include <filesystem>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"

namespace Engine::Picker {
namespace {

using Choice = std::vector<std::string>;  // empty = cancelled
using Command = std::vector<std::string>;

// Cameras and old players write them in capitals, and the choosers tell those apart.
const std::string Pictures = "*.jpg *.jpeg *.png *.JPG *.JPEG *.PNG",
                  Sounds = "*.mp3 *.ogg *.wav *.MP3 *.OGG *.WAV";

// Guards offered, which scripts fill and choosers empty.
std::mutex lock;
std::deque<std::string> offered;

// Nothing at all means that no offer waits and a person must be asked; an empty Choice means that
// the script offered "" and so plays a cancel.
std::optional<Choice> Offered() {
    std::lock_guard guard(lock);
    if (offered.empty()) return {};
    auto file = std::move(offered.front());
    offered.pop_front();
    return file.empty() ? Choice{} : Choice{std::move(file)};
}

// What the program printed; "" when the player cancelled.
std::string Run(const Command& command) {
    int ends[2];
    // Close-on-exec keeps both ends out of the started program, except for the copy that dup2
    // makes as its standard output, which doesn't inherit the flag.
    if (pipe2(ends, O_CLOEXEC) != 0) return {};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    std::vector<char*> arguments;
    for (auto& part : command) arguments.push_back(const_cast<char*>(part.c_str()));
    arguments.push_back(nullptr);
    pid_t child;
    bool started = posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    // Our copy of the writing end must go before the reading starts, or read would wait for an end
    // of output that never comes.
    close(ends[1]);
    std::string output;
    char piece[4096];
    // Reads to the end before waiting for the child: a child with more output than the pipe holds
    // would block, and waitpid with it.
    for (ssize_t got; started && (got = read(ends[0], piece, sizeof piece)) > 0;)
        output.append(piece, size_t(got));
    close(ends[0]);
    int status = -1;
    return started && waitpid(child, &status, 0) == child && status == 0 ? output : "";
}

bool Installed(const std::string& program) {
    auto path = getenv("PATH");
    for (auto& folder : Strings::Split(path ? path : "", ":"))
        if (access((folder + "/" + program).c_str(), X_OK) == 0) return true;
    return false;
}

// One file for each line; the empty piece after the final newline is dropped, so "/a.png\n" gives
// one file and no output gives a cancel.
Choice Ask(const Command& chooser) {
    Choice files;
    for (auto& line : Strings::Split(Run(chooser), "\n"))
        if (!line.empty()) files.push_back(line);
    return files;
}

// Offered choices answer at once; a person's take their time on a thread of their own. False when there is
// nobody to ask.
bool Choose(const std::vector<Command>& choosers, std::function<void(const Choice&)> finish) {
    // An offer needs neither a display nor an installed chooser, and finish has run by the time
    // Choose returns.
    if (auto choice = Offered()) return finish(*choice), true;
    if (!getenv("DISPLAY") && !getenv("WAYLAND_DISPLAY")) return false;
    for (auto& chooser : choosers) {
        if (!Installed(chooser[0])) continue;
        // The thread outlives this call, so it holds its own copy of the chooser. Moving finish
        // out is fine inside the loop because the return below ends it.
        std::thread([chooser, finish = std::move(finish)] {
            Log::Guard("picker", [&] { finish(Ask(chooser)); });
        }).detach();
        return true;
    }
    return false;
}

}  // namespace

bool Picture(const std::string& path) {
    const std::vector<Command> choosers = {
        {"zenity", "--file-selection", "--title=Выберите фото",
         "--file-filter=Фото (JPG, PNG) | " + Pictures},
        {"kdialog", "--title", "Выберите фото", "--getopenfilename", ".", Pictures}};
    return Choose(choosers, [path](const Choice& files) {
        const bool chosen = !files.empty();
        // The copy comes before the marker: whoever polls and sees ".done" must find the copying
        // over.
        if (chosen) Files::Copy(files[0], path);
        Files::Write(path + (chosen ? ".done" : ".cancel"), "");
    });
}

bool Music(const std::string& folder) {
    // The newline separator makes zenity print one file per line, as kdialog does with
    // --separate-output, so Ask can read both.
    const std::vector<Command> choosers = {{"zenity", "--file-selection", "--multiple", "--separator=\n",
                                            "--title=Выберите музыку", "--file-filter=Музыка | " + Sounds},
                                           {"kdialog", "--title", "Выберите музыку", "--multiple",
                                            "--separate-output", "--getopenfilename", ".", Sounds}};
    return Choose(choosers, [folder](const Choice& files) {
        std::string list;
        // For "/m/a.ogg" the line is "/m/a.ogg", a tab, "a.ogg".
        for (auto& file : files) list += file + "\t" + std::filesystem::path(file).filename().string() + "\n";
        // With nothing chosen no list is written; a list that can't be written also ends in
        // "cancel".
        bool done = !files.empty() && Files::Write(folder + "/list.txt", list);
        Files::Write(folder + (done ? "/done" : "/cancel"), "");
    });
}

// Offers are used up in the order they came, one for each call of Picture or Music, whichever
// comes first.
void Offer(std::string file) {
    std::lock_guard guard(lock);
    offered.push_back(std::move(file));
}

}  // namespace Engine::Picker
