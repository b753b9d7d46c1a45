// Actors: parts of a test that run as programs of their own, so that they can be killed at any moment.
//
//     int Buyer(const std::vector<std::string>& words) { ... }
//     const bool known = Actors::Add("buyer", Buyer);
//     ...
//     Actor buyer("buyer", {folder, port}, folder + "/buyer.log");
//     EXPECT_TRUE(buyer.Kill());   // it was alive until now
#pragma once
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <map>
#include <string>
#include <vector>

namespace Actors {

using Part = int (*)(const std::vector<std::string>& words);
inline std::map<std::string, Part>& All() {
    static std::map<std::string, Part> parts;
    return parts;
}
inline bool Add(const std::string& name, Part part) { return All().emplace(name, part).second; }

}  // namespace Actors

class Actor {
  public:
    Actor(const std::string& part, std::vector<std::string> words, const std::string& log) {
        words.insert(words.begin(), {"/proc/self/exe", "--act", part});
        std::vector<char*> values;
        for (auto& word : words) values.push_back(word.data());
        values.push_back(nullptr);
        pid_ = fork();
        if (pid_) return;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        dup2(open(log.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600), STDERR_FILENO);
        execv(values[0], values.data());
        _exit(127);
    }
    ~Actor() { Kill(); }
    Actor(const Actor&) = delete;
    bool Kill() {  // false when it had ended by itself; the reason is printed
        int state = 0;
        const pid_t ended = pid_ > 0 ? waitpid(pid_, &state, WNOHANG) : 0;
        if (ended > 0)
            std::fprintf(stderr, "an actor ended by itself: %s %d\n", WIFSIGNALED(state) ? "signal" : "code",
                         WIFSIGNALED(state) ? WTERMSIG(state) : WEXITSTATUS(state));
        if (pid_ <= 0 || ended != 0) return pid_ = 0, false;
        kill(pid_, SIGKILL);
        Wait();
        return true;
    }
    int Wait() {  // its exit code; -1 when it was killed
        int state = 0;
        waitpid(pid_, &state, 0);
        pid_ = 0;
        return WIFEXITED(state) ? WEXITSTATUS(state) : -1;
    }

  private:
    pid_t pid_ = 0;
};
