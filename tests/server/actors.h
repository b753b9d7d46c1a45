// Actors: parts of a test that run as programs of their own, so that they can be killed at any moment.
//
//     int Buyer(const std::vector<std::string>& words) { ... }
//     const bool known = Actors::Add("buyer", Buyer);
//     ...
//     Actor buyer("buyer", {folder, port}, folder + "/buyer.log");
//     EXPECT_TRUE(buyer.Kill());   // it was alive until now
//
// Loading this large program takes most of a second, hundreds of times in a test. So main() begins by leaving
// a copy of it behind that has done nothing yet, the wings; every actor is a copy of that copy.
#pragma once
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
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

// The line to the wings.
inline int& Wings() {
    static int line = -1;
    return line;
}
// In a fresh copy: becomes the actor whose call this is, the log, the part and its words, each ending with a
// zero.
[[noreturn]] inline void Enter(const std::string& call, pid_t caller) {
    while (getppid() == caller) usleep(100);  // it leaves, and the test takes the actor over
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    std::vector<std::string> words;
    for (size_t from = 0; from < call.size(); from += words.back().size() + 1)
        words.push_back(call.c_str() + from);
    dup2(open(words[0].c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600), STDERR_FILENO);
    const pid_t me = getpid();
    send(Wings(), &me, sizeof(me), 0);
    std::exit(All().at(words[1])({words.begin() + 2, words.end()}));
}
// Before main() does anything else.
inline void OpenWings() {
    int line[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, line)) std::abort();
    prctl(PR_SET_CHILD_SUBREAPER, 1);  // whoever enters becomes a child of the test
    const bool onStage = fork();
    Wings() = line[onStage ? 0 : 1];
    close(line[onStage ? 1 : 0]);
    if (onStage) return;
    // _Fork() spares each copy the locks of a whole allocator; there is one thread here, which holds none.
    char call[4096];
    for (ssize_t length; (length = recv(Wings(), call, sizeof(call), 0)) > 0;) {
        const pid_t caller = _Fork();
        if (caller) {
            waitpid(caller, nullptr, 0);
        } else {
            const pid_t me = getpid();
            if (_Fork()) _exit(0);
            Enter(std::string(call, size_t(length)), me);
        }
    }
    _exit(0);
}

}  // namespace Actors

class Actor {
  public:
    Actor(const std::string& part, const std::vector<std::string>& words, const std::string& log) {
        std::string call = log + '\0' + part + '\0';
        for (const auto& word : words) call += word + '\0';
        send(Actors::Wings(), call.data(), call.size(), 0);
        if (recv(Actors::Wings(), &pid_, sizeof(pid_), 0) != sizeof(pid_)) std::abort();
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
