#include "server/Listener.h"

#include <algorithm>
#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <chrono>
#include <deque>

namespace Server {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
using Stream = beast::tcp_stream;
using WebSocket = beast::websocket::stream<Stream>;
constexpr auto Await = asio::use_awaitable;

constexpr uint64_t MaxBody = 8u << 20;
constexpr size_t MaxWaiting = 1000;  // messages for a phone that does not read
constexpr auto IdleTime = std::chrono::seconds(90);

std::string LowerCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

HttpRequest Convert(http::request<http::string_body>& from) {
    HttpRequest request;
    request.method = std::string(from.method_string());
    request.target = std::string(from.target());
    for (auto& field : from)
        request.headers[LowerCase(std::string(field.name_string()))] = std::string(field.value());
    request.body = std::move(from.body());
    return request;
}

struct Socket {
    explicit Socket(Stream stream) : stream(std::move(stream)) {}
    WebSocket stream;
    std::deque<std::string> waiting;
    bool writing = false;
};

}  // namespace

struct Listener::Impl {
    explicit Impl(Listener& owner) : owner(owner) {}
    Listener& owner;
    asio::io_context io{1};
    tcp::acceptor acceptor{io};
    std::map<int64_t, std::shared_ptr<Socket>> sockets;

    asio::awaitable<void> Accept() {
        while (true) {
            tcp::socket socket = co_await acceptor.async_accept(Await);
            socket.set_option(tcp::no_delay(true));
            asio::co_spawn(io, Serve(Stream(std::move(socket))), asio::detached);
        }
    }

    // One connection: requests one after another until the phone leaves or asks for a socket.
    asio::awaitable<void> Serve(Stream stream) {
        try {
            beast::flat_buffer buffer;
            while (true) {
                http::request_parser<http::string_body> parser;
                parser.body_limit(MaxBody);
                stream.expires_after(IdleTime);
                co_await http::async_read(stream, buffer, parser, Await);
                auto request = parser.release();
                if (beast::websocket::is_upgrade(request)) {
                    co_await ServeSocket(std::move(stream), std::move(request));
                    co_return;
                }
                bool keep = request.keep_alive();
                unsigned version = request.version();
                HttpReply reply = owner.onRequest(Convert(request));
                http::response<http::string_body> response(static_cast<http::status>(reply.status), version);
                for (auto& [name, value] : reply.headers) response.set(name, value);
                response.body() = std::move(reply.body);
                response.keep_alive(keep);
                response.prepare_payload();
                co_await http::async_write(stream, response, Await);
                if (!keep) break;
            }
            beast::error_code ignored;
            stream.socket().shutdown(tcp::socket::shutdown_send, ignored);
        } catch (const std::exception&) {
            // A phone that went away or sent no HTTP: its connection ends here.
        }
    }

    asio::awaitable<void> ServeSocket(Stream stream, http::request<http::string_body> request) {
        int64_t key = owner.onSocket ? owner.onSocket(Convert(request)) : 0;
        stream.expires_never();
        auto socket = std::make_shared<Socket>(std::move(stream));
        socket->stream.set_option(
            beast::websocket::stream_base::timeout::suggested(beast::role_type::server));
        socket->stream.read_message_max(64 << 10);
        co_await socket->stream.async_accept(request, Await);
        if (!key) {
            co_await socket->stream.async_close(beast::websocket::close_code::policy_error, Await);
            co_return;
        }
        sockets[key] = socket;
        try {
            beast::flat_buffer ignored;
            while (true) {
                co_await socket->stream.async_read(ignored, Await);
                ignored.clear();
            }
        } catch (const std::exception&) {
        }
        if (auto now = sockets.find(key); now != sockets.end() && now->second == socket) {
            sockets.erase(now);
            if (owner.onSocketClosed) owner.onSocketClosed(key);
        }
    }

    asio::awaitable<void> Write(std::shared_ptr<Socket> socket) {
        socket->writing = true;
        try {
            while (!socket->waiting.empty()) {
                std::string message = std::move(socket->waiting.front());
                socket->waiting.pop_front();
                co_await socket->stream.async_write(asio::buffer(message), Await);
            }
        } catch (const std::exception&) {
            socket->waiting.clear();
        }
        socket->writing = false;
    }

    asio::awaitable<void> Repeat(double seconds, std::function<void()> work) {
        asio::steady_timer timer(io);
        while (true) {
            timer.expires_after(std::chrono::microseconds(static_cast<int64_t>(seconds * 1e6)));
            co_await timer.async_wait(Await);
            work();
        }
    }
};

Listener::Listener(const std::string& address, int port) : impl_(std::make_unique<Impl>(*this)) {
    tcp::endpoint place(asio::ip::make_address(address), static_cast<uint16_t>(port));
    impl_->acceptor.open(place.protocol());
    impl_->acceptor.set_option(asio::socket_base::reuse_address(true));
    impl_->acceptor.bind(place);
    impl_->acceptor.listen();
    asio::co_spawn(impl_->io, impl_->Accept(), asio::detached);
}
Listener::~Listener() = default;

int Listener::Port() const { return impl_->acceptor.local_endpoint().port(); }
void Listener::Run() { impl_->io.run(); }
void Listener::Stop() { impl_->io.stop(); }

void Listener::Push(int64_t key, const std::string& message) {
    auto found = impl_->sockets.find(key);
    if (found == impl_->sockets.end()) return;
    auto socket = found->second;
    if (socket->waiting.size() >= MaxWaiting)
        return Close(key);  // it will come back and ask for what it missed
    socket->waiting.push_back(message);
    if (!socket->writing) asio::co_spawn(impl_->io, impl_->Write(socket), asio::detached);
}

void Listener::Close(int64_t key) {
    auto found = impl_->sockets.find(key);
    if (found == impl_->sockets.end()) return;
    beast::error_code ignored;
    beast::get_lowest_layer(found->second->stream).socket().shutdown(tcp::socket::shutdown_both, ignored);
}

bool Listener::Connected(int64_t key) const { return impl_->sockets.count(key) != 0; }
int Listener::Sockets() const { return static_cast<int>(impl_->sockets.size()); }
void Listener::Every(double seconds, std::function<void()> work) {
    asio::co_spawn(impl_->io, impl_->Repeat(seconds, std::move(work)), asio::detached);
}

}  // namespace Server
