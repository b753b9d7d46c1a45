// Http: requests and web sockets.
//
//     auto call = Http::Send({.method = "POST", .url = url, .body = json, .timeout = 15});
//     co_await Until(call);
//     if (call->Result() == Http::Outcome::Success) use(call->Body());
//
// Url, headers and body go out exactly as given. No redirects unless allowed.
#pragma once
#include <atomic>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine::Http {

using Headers = std::vector<std::pair<std::string, std::string>>;

// Dial one address, but send and check the name of another host.
struct CertificateRule {
    std::string connectTo;    // "203.0.113.5"; "" = ordinary name look-up
    std::string trustedRoot;  // PEM file that is trusted as well
};

struct Request {
    std::string method = "GET";
    std::string url;
    Headers headers;
    std::string body;
    std::string contentType;
    double timeout = 15;  // for the whole exchange
    int silence = 0;      // so many seconds without a byte end it earlier; 0: none do
    bool redirects = false;
    // A kept connection may turn out dead; the request then goes out again by itself, unless it is one that
    // must not.
    bool once = false;
    size_t limit = 32u << 20;  // a larger reply is a connection error
    CertificateRule certificate;
};

enum class Outcome {
    Running,
    Success,          // complete, status below 400
    ConnectionError,  // name, connect, TLS, time-out, or a body that broke off: the server's decision is unknown
    ErrorStatus,      // complete, 400 or above; headers and body are there
};

class Call {
  public:
    virtual ~Call() = default;  // drops the request when it still runs
    virtual bool Done() const = 0;
    virtual Outcome Result() const = 0;
    virtual int Status() const = 0;
    virtual const std::string& Body() const = 0;
    virtual std::string Header(std::string_view name) const = 0;  // "" when absent; any case
    virtual std::string Error() const = 0;                        // never holds the address
    virtual void Abort() = 0;
};
using CallPtr = std::shared_ptr<Call>;

CallPtr Send(Request request);              // any thread; it runs on a thread of its own kind
bool Idle();                                // no request runs
std::string Escape(std::string_view text);  // for a query
std::string Unescape(std::string_view text);
// A proxy named in the environment leads into the internet: it knows nothing of the servers on this very machine, and
// seldom of a friend's in the same house.
bool NeedsNoProxy(const std::string& url);

// For a thread of its own: every call waits. Cancel, from any thread, ends all waits at once.
class Socket {
  public:
    virtual ~Socket() = default;
    virtual bool Connect(const std::string& url, double timeout, const CertificateRule& certificate) = 0;
    virtual bool Send(std::string_view message, bool binary) = 0;  // safe beside a running Receive
    struct Message {
        std::string data;
        bool binary = false;
    };
    virtual std::optional<Message> Receive() = 0;  // nothing when closed or cancelled; at most 1 MB
    virtual size_t OnTheWay() = 0;                 // bytes sent that the other side has not got yet
    virtual bool Open() const = 0;
    virtual void Cancel() = 0;
    virtual std::string Error() const = 0;
};
std::unique_ptr<Socket> MakeSocket(double keepAliveSeconds);

// Diagnostics, for workers
std::vector<std::string> LookUp(const std::string& host);
std::optional<double> TimeToConnect(const std::string& host, int port, double timeout);  // ms

}  // namespace Engine::Http
