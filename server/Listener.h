// Listener: HTTP and web sockets on one port and one thread. It knows nothing of the game.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Server {

struct HttpRequest {
    std::string method;
    std::string target;                          // path and query exactly as sent
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
    std::string from;  // the address it came from; of IPv6 the network, since whoever has one has them all
    // What was worked out of it ahead of its turn (Listener::workAhead), and the seconds that took
    std::optional<std::string> ahead;
    double aheadTime = 0;
    std::string Header(const std::string& name) const {
        auto found = headers.find(name);
        return found == headers.end() ? "" : found->second;
    }
};

// Sound that is sent again and again, at the pace at which it is heard. All who hear it share its bytes.
struct Loop {
    std::shared_ptr<const std::string> bytes;
    double seconds = 0;  // that it lasts
};

struct HttpReply {
    int status = 200;
    std::map<std::string, std::string> headers;
    std::string body;
    bool afterDisk = false;  // it is sent when the disk has what was written
    Loop loop;               // instead of the body
};

// A phone has one socket of each kind. On that for events nothing is lost; on that for voice, which carries
// bytes, the oldest messages give way when the phone is slow: what comes late is of no use.
struct SocketKey {
    enum Kind : uint8_t { Events, Voice };
    Kind kind = Events;
    int64_t key = 0;
    auto operator<=>(const SocketKey&) const = default;
};

class Listener {
  public:
    std::function<HttpReply(const HttpRequest&)> onRequest;
    // What of a request takes long and needs nothing of the server's: all others wait only for what onRequest does. It
    // runs on another thread before that, and writes into the request; most requests have none.
    std::function<std::function<void()>(HttpRequest&)> workAhead;
    // Only the head of a request is there, and a large body is to follow: an answer refuses it unread. Of one
    // sender a few are read at a time.
    struct LargeBody {
        std::string sender;
        std::optional<HttpReply> refusal;
    };
    std::function<LargeBody(const HttpRequest& head, uint64_t bytes)> onLargeBody;
    static HttpReply TooLarge();  // the usual one
    // A socket asks to be opened: a key of 0 refuses it, else Push finds the socket by it.
    std::function<SocketKey(const HttpRequest&)> onSocket;
    std::function<void(const SocketKey&)> onSocketOpened, onSocketClosed;
    std::function<void(const SocketKey&, std::string_view message, bool binary)> onMessage;
    std::function<bool()> waitForDisk;  // runs aside

    Listener(const std::string& address, int port);  // port 0 = any free one; throws when it is taken
    ~Listener();
    int Port() const;
    void Run();   // until Stop
    void Stop();  // any thread

    // To the socket of that key: a new one ends the one before. One message may go to many: it is kept once.
    using Message = std::shared_ptr<const std::string>;
    void Push(const SocketKey& key, const Message& message);
    void Close(const SocketKey& key);  // when all that waits for it has been sent
    bool Connected(const SocketKey& key) const;
    std::vector<int64_t> Keys(SocketKey::Kind kind) const;  // of all sockets
    int Sockets(SocketKey::Kind kind) const;
    void Every(double seconds, std::function<void()> work);
    void EveryAside(double seconds,
                    std::function<void()> work);  // on another thread, which may take its time

  private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Server
