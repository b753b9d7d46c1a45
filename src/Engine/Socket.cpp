// Web sockets, on Boost.Beast. Each has a network thread; the callers wait for what they asked of it.
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <chrono>
#include <future>
#include <mutex>
#include <thread>

#include "Engine/Http.h"

namespace Engine::Http {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using Tcp = beast::tcp_stream;
using Tls = beast::ssl_stream<Tcp>;
using Failure = beast::error_code;
using Time = std::chrono::steady_clock;  // the network's own time is always real

struct Address {
    std::string host, port, target;
    bool secure = false;
};

std::optional<Address> Split(std::string_view url) {
    Address a;
    a.secure = url.starts_with("wss://");
    if (!a.secure && !url.starts_with("ws://")) return {};
    url.remove_prefix(a.secure ? 6 : 5);
    auto place = url.substr(0, url.find_first_of("/?#"));
    a.target = url.substr(place.size(), url.find('#') - place.size());
    if (!a.target.starts_with('/')) a.target = "/" + a.target;
    auto colon = place.ends_with(']') ? place.npos : place.rfind(':');
    a.port = colon == place.npos ? (a.secure ? "443" : "80") : place.substr(colon + 1);
    a.host = place.substr(0, colon);
    if (a.host.starts_with('[') && a.host.ends_with(']')) a.host = a.host.substr(1, a.host.size() - 2);
    if (a.host.empty() || a.target.find_first_of(" \r\n") != a.target.npos) return {};
    return a;
}

class BeastSocket : public Socket {
  public:
    explicit BeastSocket(double keepAlive) : keepAlive_(keepAlive), thread_([this] { io_.run(); }) {}

    ~BeastSocket() override {
        Cancel();
        work_.reset();
        thread_.join();
    }

    bool Connect(const std::string& url, double timeout, const CertificateRule& rule) override {
        auto address = Split(url);
        if (!address) return Fail("not a valid address");
        const auto deadline = Time::now() + std::chrono::milliseconds(static_cast<int64_t>(timeout * 1000));
        auto places =
            Resolve(rule.connectTo.empty() ? address->host : rule.connectTo, address->port, deadline);
        if (places.empty()) return Fail("no such host");
        // On time-out the connection closes under whatever step is waiting.
        asio::steady_timer timer(io_, deadline);
        Post([&] {
            timer.async_wait([this](Failure stopped) {
                if (stopped) return;
                late_ = true;
                Close();
            });
        });
        bool connected =
            address->secure ? ConnectTls(*address, places, rule) : ConnectPlain(*address, places);
        Post([&] { timer.cancel(); });
        open_ = connected && !cancelled_;
        return open_;
    }

    bool Send(std::string_view message, bool binary) override {
        std::lock_guard one(sending_);
        if (!open_) return false;
        auto write = [&](auto& ws) {
            return Wait([&](auto done) {
                ws.binary(binary);
                ws.async_write(asio::buffer(message.data(), message.size()), std::move(done));
            });
        };
        return Check(tls_ ? write(*tls_) : write(*plain_));
    }

    std::optional<Message> Receive() override {
        if (!open_) return {};
        Message message;
        auto buffer = asio::dynamic_buffer(message.data);
        auto read = [&](auto& ws) {
            auto failure = Wait([&](auto done) { ws.async_read(buffer, std::move(done)); });
            message.binary = !failure && ws.got_binary();
            return failure;
        };
        if (!Check(tls_ ? read(*tls_) : read(*plain_))) return {};
        return message;
    }

    bool Open() const override { return open_; }

    void Cancel() override {
        cancelled_ = true;
        open_ = false;
        asio::post(io_, [this] { Close(); });
    }

    std::string Error() const override {
        std::lock_guard guard(errorLock_);
        return error_;
    }

  private:
    using Places = std::vector<asio::ip::tcp::endpoint>;

    // Name look-up cannot be interrupted, so it gets a thread that may outlive the wait for it.
    Places Resolve(const std::string& host, const std::string& port, Time::time_point deadline) {
        auto answer = std::make_shared<std::promise<Places>>();
        auto places = answer->get_future();
        std::thread([answer, host, port] {
            asio::io_context io;
            Failure none;
            Places found;
            for (auto& entry : asio::ip::tcp::resolver(io).resolve(host, port, none)) found.push_back(entry);
            answer->set_value(std::move(found));
        }).detach();
        while (places.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
            if (cancelled_ || Time::now() > deadline) return {};
        return places.get();
    }

    bool ConnectPlain(const Address& address, const Places& places) {
        Post([&] { plain_ = std::make_unique<websocket::stream<Tcp>>(io_); });
        return Check(Dial(*plain_, places)) && Check(Greet(*plain_, address));
    }

    bool ConnectTls(const Address& address, const Places& places, const CertificateRule& rule) {
        context_.set_verify_mode(asio::ssl::verify_peer);
        Failure failure;
        context_.set_default_verify_paths(failure);
        if (!rule.trustedRoot.empty()) context_.load_verify_file(rule.trustedRoot, failure);
        if (failure) return Check(failure);
        Post([&] { tls_ = std::make_unique<websocket::stream<Tls>>(io_, context_); });
        auto& secure = tls_->next_layer();
        SSL_set_tlsext_host_name(secure.native_handle(), address.host.c_str());
        secure.set_verify_callback(asio::ssl::host_name_verification(address.host));
        return Check(Dial(*tls_, places)) && Check(Wait([&](auto done) {
                   secure.async_handshake(asio::ssl::stream_base::client, std::move(done));
               })) &&
               Check(Greet(*tls_, address));
    }

    template <class Stream>
    Failure Dial(Stream& ws, const Places& places) {
        return Wait([&](auto done) {
            if (cancelled_) return done(asio::error::operation_aborted, asio::ip::tcp::endpoint());
            beast::get_lowest_layer(ws).async_connect(places, std::move(done));
        });
    }

    template <class Stream>
    Failure Greet(Stream& ws, const Address& address) {
        constexpr size_t largest = 1 << 20;
        ws.read_message_max(largest);
        websocket::stream_base::timeout times{};
        times.handshake_timeout = websocket::stream_base::none();  // Connect has its own
        // After half of this without a word from the other side a ping goes out, after all of it we give up.
        times.idle_timeout =
            std::chrono::milliseconds(static_cast<int64_t>(std::max(keepAlive_, 0.1) * 2000));
        times.keep_alive_pings = true;
        ws.set_option(times);
        bool usual = address.port == (address.secure ? "443" : "80");
        auto host = address.host.find(':') == address.host.npos ? address.host : "[" + address.host + "]";
        if (!usual) host += ":" + address.port;
        return Wait([&](auto done) { ws.async_handshake(host, address.target, std::move(done)); });
    }

    // Starts an operation on the network thread and waits for its end.
    template <class Start>
    Failure Wait(Start start) {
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

    // On the network thread: ends everything that is under way.
    void Close() {
        if (plain_) beast::get_lowest_layer(*plain_).close();
        if (tls_) beast::get_lowest_layer(*tls_).close();
    }

    bool Check(Failure failure) { return !failure || Fail(failure.message()); }
    bool Fail(const std::string& why) {
        open_ = false;
        std::lock_guard guard(errorLock_);
        if (error_.empty()) error_ = cancelled_ ? "cancelled" : late_ ? "timed out" : why;
        return false;
    }

    const double keepAlive_;
    asio::io_context io_{1};
    asio::executor_work_guard<asio::io_context::executor_type> work_ = asio::make_work_guard(io_);
    asio::ssl::context context_{asio::ssl::context::tls_client};
    std::unique_ptr<websocket::stream<Tcp>> plain_;
    std::unique_ptr<websocket::stream<Tls>> tls_;
    std::atomic<bool> open_ = false, cancelled_ = false, late_ = false;
    std::mutex sending_;
    mutable std::mutex errorLock_;
    std::string error_;
    std::thread thread_;
};

}  // namespace

std::unique_ptr<Socket> MakeSocket(double keepAliveSeconds) {
    return std::make_unique<BeastSocket>(keepAliveSeconds);
}

}  // namespace Engine::Http
