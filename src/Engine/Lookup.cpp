// The diagnostics of Http: does a name exist, does an address answer.
#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <memory>

#include "Engine/Http.h"

namespace Engine::Http {
namespace {

struct AddressFree {
    void operator()(addrinfo* it) const { freeaddrinfo(it); }
};
using Addresses = std::unique_ptr<addrinfo, AddressFree>;

// Null when the name does not resolve; the loops of both callers then run zero times.
Addresses Resolve(const std::string& host, const char* port) {
    addrinfo wish{}, *found = nullptr;
    // Without one socket type the resolver may list an address once for each type.
    wish.ai_socktype = SOCK_STREAM;
    return Addresses(getaddrinfo(host.c_str(), port, &wish, &found) == 0 ? found : nullptr);
}

bool Connects(const addrinfo& to, int timeoutMs) {
    int fd = socket(to.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (fd < 0) return false;
    bool open = connect(fd, to.ai_addr, to.ai_addrlen) == 0;
    if (!open && errno == EINPROGRESS) {
        pollfd wait{fd, POLLOUT, 0};
        int error = 0;
        socklen_t size = sizeof error;
        // A socket also turns writable when the attempt has failed, so SO_ERROR must tell the two
        // apart. A poll that gives 0 ran out of time.
        open = poll(&wait, 1, timeoutMs) == 1 && getsockopt(fd, SOL_SOCKET, SO_ERROR, &error, &size) == 0 &&
               !error;
    }
    close(fd);
    return open;
}

}  // namespace

std::vector<std::string> LookUp(const std::string& host) {
    std::vector<std::string> texts;
    auto all = Resolve(host, nullptr);
    for (auto at = all.get(); at; at = at->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(at->ai_addr, at->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) != 0)
            continue;
        if (std::find(texts.begin(), texts.end(), text) == texts.end()) texts.emplace_back(text);
    }
    return texts;
}

std::optional<double> TimeToConnect(const std::string& host, int port, double timeout) {
    using Clock = std::chrono::steady_clock;  // the network's own time is always real
    auto all = Resolve(host, std::to_string(port).c_str());
    // The clock starts once the name is resolved: neither the timeout nor the result counts the
    // lookup.
    const auto start = Clock::now();
    auto passed = [&] { return std::chrono::duration<double, std::milli>(Clock::now() - start).count(); };
    for (auto at = all.get(); at && passed() < timeout * 1000; at = at->ai_next) {
        auto began = passed();
        // All addresses share one timeout, but the result is the time of the one that answered, in
        // milliseconds. With a timeout of 2 seconds, if the first refuses after 300 ms, the second
        // may take 1700; if it answers in 40, the result is 40.
        if (Connects(*at, static_cast<int>(timeout * 1000 - began))) return passed() - began;
    }
    return {};
}

}  // namespace Engine::Http
