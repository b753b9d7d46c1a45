// FreePort: one that nobody else gets, also while the server that works there is being started again.
#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

class FreePort {
  public:
    FreePort() : keeper_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        // Shared with a server, but with no other program that asks for a free one
        const int yes = 1;
        setsockopt(keeper_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(keeper_, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(keeper_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
    }
    ~FreePort() { close(keeper_); }
    FreePort(const FreePort&) = delete;

    int port = 0;

  private:
    const int keeper_;
};
