// Stranger: a bare connection to the server, from whatever address of this machine.
#pragma once
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>

class Stranger {
  public:
    explicit Stranger(int port, const std::string& from = "127.0.0.1")
        : line_(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in own{.sin_family = AF_INET},
            door{.sin_family = AF_INET, .sin_port = htons(uint16_t(port))};
        inet_pton(AF_INET, from.c_str(), &own.sin_addr);
        door.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        bind(line_, reinterpret_cast<sockaddr*>(&own), sizeof own);
        connect(line_, reinterpret_cast<sockaddr*>(&door), sizeof door);
    }
    ~Stranger() { close(line_); }
    Stranger(const Stranger&) = delete;

    void Say(const std::string& text) const { send(line_, text.data(), text.size(), MSG_NOSIGNAL); }
    void Post(const std::string& path, const std::string& body) const {
        Say("POST " + path + " HTTP/1.1\r\nHost: x\r\nContent-Length: " + std::to_string(body.size()) +
            "\r\n\r\n" + body);
    }
    // What comes next; "" when the server has hung up, "…" when nothing has come within that time.
    std::string Hear(double seconds) const {
        pollfd event{line_, POLLIN, 0};
        if (poll(&event, 1, int(seconds * 1000)) < 1) return "…";
        char text[4096];
        const auto size = recv(line_, text, sizeof text, 0);
        return size > 0 ? std::string(text, size_t(size)) : "";
    }

    // An address of this machine by which others reach it; "" when it has none.
    static std::string OwnAddress() {
        ifaddrs* all = nullptr;
        if (getifaddrs(&all)) return "";
        std::string found;
        for (auto* one = all; one; one = one->ifa_next) {
            if (!one->ifa_addr || one->ifa_addr->sa_family != AF_INET || one->ifa_flags & IFF_LOOPBACK)
                continue;
            char text[INET_ADDRSTRLEN] = "";
            inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in*>(one->ifa_addr)->sin_addr, text, sizeof text);
            found = text;
        }
        freeifaddrs(all);
        return found;
    }

  private:
    int line_;
};
