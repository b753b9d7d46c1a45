// Web sockets, on Boost.Beast. Each has a network thread; the callers wait for what they asked of it.
#include <linux/sockios.h>
#include <sys/ioctl.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <chrono>
#include <future>
#include <list>
#include <mutex>
#include <thread>

#include "Engine/Http.h"

namespace Engine::Http {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using Tcp = asio::ip::tcp;
using Failure = beast::error_code;
using Time = std::chrono::steady_clock;  // the network's own time is always real

struct Address {
    std::string host, port, target;
    bool secure = false;
};

// None unless the scheme is ws or wss and there is a host. Behind the scheme, game:8080?a=1#b
// gives host game, port 8080 and target /?a=1.
std::optional<Address> Split(std::string_view url) {
    Address a;
    a.secure = url.starts_with("wss://");
    if (!a.secure && !url.starts_with("ws://")) return {};
    url.remove_prefix(a.secure ? 6 : 5);
    auto place = url.substr(0, url.find_first_of("/?#"));
    // Without a # the length is huge, and substr cuts it at the end.
    a.target = url.substr(place.size(), url.find('#') - place.size());
    if (!a.target.starts_with('/')) a.target = "/" + a.target;
    // An IPv6 address in brackets without a port ends in ]; its colons part no port. The brackets
    // come off below for the look-up, and Greet puts them back.
    auto colon = place.ends_with(']') ? place.npos : place.rfind(':');
    a.port = colon == place.npos ? (a.secure ? "443" : "80") : place.substr(colon + 1);
    a.host = place.substr(0, colon);
    if (a.host.starts_with('[') && a.host.ends_with(']')) a.host = a.host.substr(1, a.host.size() - 2);
    if (a.host.empty() || a.target.find_first_of(" \r\n") != a.target.npos) return {};
    return a;
}

// The connection below a web socket, plain or with TLS. One type for both: what lies above is compiled once.
class Wire {
  public:
    using executor_type = Tcp::socket::executor_type;
    using Done = std::function<void(Failure, size_t)>;

    explicit Wire(asio::io_context& io) : tcp(io) {}
    executor_type get_executor() { return tcp.get_executor(); }

    // Fills only the first buffer that has room. A short read is allowed here: Beast asks again
    // for the rest.
    template <class Buffers, class Handler>
    void async_read_some(const Buffers& to, Handler&& done) {
        asio::mutable_buffer first;
        for (auto at = asio::buffer_sequence_begin(to); !first.size() && at != asio::buffer_sequence_end(to);
             ++at)
            first = *at;
        Read(first, Shared(std::forward<Handler>(done)));
    }
    template <class Buffers, class Handler>
    void async_write_some(const Buffers& from, Handler&& done) {
        // out_ has to live until the write is done, so it is a member and serves one write at a
        // time. Of 100000 bytes at most 65536 go now; Beast calls again with what is left.
        out_.resize(std::min(beast::buffer_bytes(from), size_t{64} << 10));  // head and text in one packet
        asio::buffer_copy(asio::buffer(out_), from);
        Write(Shared(std::forward<Handler>(done)));
    }
    void Close() {
        Failure none;
        tcp.close(none);
    }

    Tcp::socket tcp;
    // Empty for a plain connection. It refers to tcp, so it is made only after Dial has put the
    // connected socket there.
    std::optional<asio::ssl::stream<Tcp::socket&>> tls;

  private:
    template <class Handler>
    static Done Shared(Handler&& done) {  // a function is copied, a handler cannot be
        auto held = std::make_shared<std::decay_t<Handler>>(std::forward<Handler>(done));
        return [held](Failure failure, size_t count) { (*held)(failure, count); };
    }
    void Read(asio::mutable_buffer to, Done done) {
        if (tls)
            tls->async_read_some(to, std::move(done));
        else
            tcp.async_read_some(to, std::move(done));
    }
    void Write(Done done) {
        if (tls)
            tls->async_write_some(asio::buffer(out_), std::move(done));
        else
            tcp.async_write_some(asio::buffer(out_), std::move(done));
    }
    std::string out_;
};

// What Beast asks of a connection. After the goodbyes nobody waits for the other side to hang up.
template <class Handler>
void async_teardown(beast::role_type, Wire& wire, Handler&& done) {
    // The handler is posted, not called: asio forbids running it inside the function that starts
    // the operation.
    wire.Close();
    asio::post(wire.get_executor(), beast::bind_front_handler(std::forward<Handler>(done), Failure()));
}
// Beast finds this by its name and calls it when its idle time-out gives up.
void beast_close_socket(Wire& wire) { wire.Close(); }

// One thread runs io_, and the sockets are touched only there. The public calls hand it their work
// through Wait or Post and block until it is done, so calling them on that thread would wait for
// ever; Cancel alone does not wait. Connect comes first, since Send and Receive fail while open_
// is false.
class BeastSocket : public Socket {
  public:
    explicit BeastSocket(double keepAlive) : keepAlive_(keepAlive), thread_([this] { io_.run(); }) {}

    ~BeastSocket() override {
        Cancel();
        io_.stop();  // the timers of the keep-alive would hold it for long
        thread_.join();
    }

    bool Connect(const std::string& url, double timeout, const CertificateRule& rule) override {
        auto address = Split(url);
        if (!address) return Fail("not a valid address");
        const auto deadline = Time::now() + std::chrono::milliseconds(static_cast<int64_t>(timeout * 1000));
        // connectTo changes only where we dial; certificate and greeting still go by the host of
        // the address.
        auto places =
            Resolve(rule.connectTo.empty() ? address->host : rule.connectTo, address->port, deadline);
        if (places.empty()) return Fail("no such host");
        // On time-out the connection closes under whatever step is waiting.
        asio::steady_timer timer(io_, deadline);
        // The timer lives on this stack but is used on the network thread. Both posts wait, so it
        // is cancelled there before it goes out of scope.
        Post([&] {
            timer.async_wait([this](Failure stopped) {
                if (stopped) return;
                late_ = true;
                CloseAll();
            });
        });
        bool connected = Check(Dial(places)) && (!address->secure || Check(Secure(*address, rule))) &&
                         Check(Greet(*address));
        Post([&] { timer.cancel(); });
        open_ = connected && !cancelled_;
        return open_;
    }

    bool Send(std::string_view message, bool binary) override {
        // Beast allows one write at a time, and binary() must hold for the message that follows
        // it.
        std::lock_guard one(sending_);
        return open_ && Check(Wait([&](auto done) {
                   ws_.binary(binary);
                   ws_.async_write(asio::buffer(message.data(), message.size()), std::move(done));
               }));
    }

    // Blocks until a whole message is there; none when the connection ended or failed. Only one
    // thread may be in here, as Beast allows a single read and no lock guards it. Pings and pongs
    // are also dealt with inside a read.
    std::optional<Message> Receive() override {
        Message message;
        auto buffer = asio::dynamic_buffer(message.data);
        if (!open_ || !Check(Wait([&](auto done) { ws_.async_read(buffer, std::move(done)); }))) return {};
        message.binary = ws_.got_binary();
        return message;
    }

    // Bytes that the kernel holds because the other side has not acknowledged them yet, counted
    // after TLS.
    size_t OnTheWay() override {
        int bytes = 0;  // stays so when it is closed
        Post([&] { ioctl(Line().tcp.native_handle(), SIOCOUTQ, &bytes); });
        return static_cast<size_t>(bytes);
    }

    bool Open() const override { return open_; }

    void Cancel() override {
        cancelled_ = true;
        open_ = false;
        // Closing ends the operations under way with an error, which wakes whoever waits in
        // Connect, Send or Receive.
        asio::post(io_, [this] { CloseAll(); });
    }

    std::string Error() const override {
        std::lock_guard guard(errorLock_);
        return error_;
    }

  private:
    using Places = std::vector<Tcp::endpoint>;

    Wire& Line() { return ws_.next_layer(); }

    // Name look-up cannot be interrupted, so it gets a thread that may outlive the wait for it.
    Places Resolve(const std::string& host, const std::string& port, Time::time_point deadline) {
        // Shared with the thread, which takes copies of everything else too: it may finish after
        // this call, or even this socket, is gone.
        auto answer = std::make_shared<std::promise<Places>>();
        auto places = answer->get_future();
        std::thread([answer, host, port] {
            asio::io_context io;
            Failure none;
            Places found;
            for (auto& entry : Tcp::resolver(io).resolve(host, port, none)) found.push_back(entry);
            answer->set_value(std::move(found));
        }).detach();
        // Looks up every 20 ms, so that Cancel and the deadline are noticed while the look-up
        // hangs.
        while (places.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
            if (cancelled_ || Time::now() > deadline) return {};
        return places.get();
    }

    // All places of a name at once, and the first that answers counts: one may lead nowhere, like an IPv6 address that no
    // router lets through, and the other one may be slow.
    Failure Dial(const Places& places) {
        // Needs at least one place, or done would never be called.
        return Wait([&](auto done) {
            // CloseAll may have run already and would not close sockets made after it.
            if (cancelled_ || late_) return done(asio::error::operation_aborted);
            pending_ = places.size();
            for (auto& place : places) {
                // A list, because the handlers keep references to its elements while it grows.
                auto& attempt = attempts_.emplace_back(io_);
                attempt.async_connect(place, [this, &attempt, done](Failure failure) {
                    // The first to connect moves into the wire, and clearing the list closes the
                    // others. Their handlers still come, find the list empty and only count down.
                    if (!failure && !attempts_.empty()) {
                        Line().tcp = std::move(attempt);
                        attempts_.clear();
                    }
                    // Only the last handler reports, as the promise takes one result. With three
                    // places and the second connecting, pending_ goes 3, 2, 1, 0, and the open
                    // socket then counts as success despite the aborted others.
                    if (--pending_ == 0) done(Line().tcp.is_open() ? Failure() : failure);
                });
            }
        });
    }

    void CloseAll() {
        attempts_.clear();
        Line().Close();
    }

    Failure Secure(const Address& address, const CertificateRule& rule) {
        Failure failure;
        context_.set_verify_mode(asio::ssl::verify_peer);
        context_.set_default_verify_paths(failure);
        // Comes on top of the system's roots and does not replace them. All this precedes the
        // stream, which takes its settings from the context when it is made.
        if (!rule.trustedRoot.empty()) context_.load_verify_file(rule.trustedRoot, failure);
        if (failure) return failure;
        return Wait([&](auto done) {
            auto& tls = Line().tls.emplace(Line().tcp, context_);
            // Names the host in the first TLS message, so that a server with several names can
            // choose the certificate.
            SSL_set_tlsext_host_name(tls.native_handle(), address.host.c_str());
            tls.set_verify_callback(asio::ssl::host_name_verification(address.host));
            tls.async_handshake(asio::ssl::stream_base::client, std::move(done));
        });
    }

    Failure Greet(const Address& address) {
        // In bytes; a longer message fails the read.
        constexpr size_t largest = 1 << 20;
        const bool usual = address.port == (address.secure ? "443" : "80");
        auto host = address.host.find(':') == address.host.npos ? address.host : "[" + address.host + "]";
        // The port is named only when it is not the usual one: game:8080, but plain game for wss
        // on 443.
        if (!usual) host += ":" + address.port;
        auto failure = Wait([&](auto done) {
            Failure none;
            // Small messages leave at once and do not wait to be gathered into bigger packets.
            Line().tcp.set_option(Tcp::no_delay(true), none);
            ws_.read_message_max(largest);
            ws_.auto_fragment(false);
            ws_.async_handshake(host, address.target, std::move(done));
        });
        // Only now, since the timer in Connect watches over the handshake.
        if (!failure) Post([&] { ws_.set_option(Times()); });
        return failure;
    }

    websocket::stream_base::timeout Times() const {
        // After half the idle time without a word from the other side a ping goes out, after all of it we
        // give up.
        const auto idle = std::chrono::milliseconds(static_cast<int64_t>(std::max(keepAlive_, 0.1) * 2000));
        return {websocket::stream_base::none(), idle, true};
    }

    // Starts an operation on the network thread and waits for its end.
    template <class Start>
    Failure Wait(Start start) {
        // The start function must call done exactly once: without it the caller blocks for ever,
        // and a second call throws. Since the caller stays here until then, lambdas may capture
        // its locals by reference.
        auto end = std::make_shared<std::promise<Failure>>();
        asio::post(io_, [end, start = std::move(start)] {
            start([end](Failure failure, auto&&...) { end->set_value(failure); });
        });
        return end->get_future().get();
    }
    template <class Run>
    void Post(Run run) {
        Wait([&](auto done) {
            run();
            done(Failure());
        });
    }

    bool Check(Failure failure) { return !failure || Fail(failure.message()); }
    // Keeps the first reason, as later errors only follow from the closing. Cancel and time-out go
    // before the message, which would merely tell of a closed socket. Returns false so that
    // callers can pass it on.
    bool Fail(const std::string& why) {
        open_ = false;
        std::lock_guard guard(errorLock_);
        if (error_.empty()) error_ = cancelled_ ? "cancelled" : late_ ? "timed out" : why;
        return false;
    }

    const double keepAlive_;
    asio::io_context io_{1};
    // Keeps run() from returning while there is nothing to do.
    asio::executor_work_guard<asio::io_context::executor_type> work_ = asio::make_work_guard(io_);
    asio::ssl::context context_{asio::ssl::context::tls_client};
    // The false leaves compression out.
    websocket::stream<Wire, false> ws_{io_};
    std::list<Tcp::socket> attempts_;  // to reach it, until one has
    size_t pending_ = 0;
    std::atomic<bool> open_ = false, cancelled_ = false, late_ = false;
    std::mutex sending_;
    mutable std::mutex errorLock_;
    std::string error_;
    // Stays the last member: it starts in the constructor and uses those above at once.
    std::thread thread_;
};

}  // namespace

std::unique_ptr<Socket> MakeSocket(double keepAliveSeconds) {
    return std::make_unique<BeastSocket>(keepAliveSeconds);
}

}  // namespace Engine::Http
