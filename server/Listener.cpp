#include "server/Listener.h"

#include <algorithm>
#include <array>
#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <chrono>
#include <deque>

#include "Engine/Log.h"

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
constexpr auto DrainTime = std::chrono::seconds(2);
constexpr auto AcceptPause = std::chrono::milliseconds(100);

std::string LowerCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

HttpRequest Convert(http::request<http::string_body>& from, const Stream& stream) {
    HttpRequest request;
    beast::error_code gone;
    request.from = stream.socket().remote_endpoint(gone).address().to_string();
    request.method = std::string(from.method_string());
    request.target = std::string(from.target());
    for (auto& field : from)
        request.headers[LowerCase(std::string(field.name_string()))] = std::string(field.value());
    request.body = std::move(from.body());
    return request;
}

// What is no request that we read: its status and what the phone is told.
std::pair<http::status, std::string> Complaint(const beast::error_code& why) {
    if (why == http::error::body_limit) return {http::status::payload_too_large, "Запрос слишком большой"};
    if (why == http::error::header_limit)
        return {http::status::request_header_fields_too_large, "Заголовки запроса слишком большие"};
    return {http::status::bad_request, "Запрос не разобран"};
}

bool IsHttpError(const beast::error_code& why) {
    return why.category() == make_error_code(http::error::bad_target).category() &&
           why != http::error::end_of_stream && why != http::error::partial_message;
}

struct Socket {
    explicit Socket(Stream stream) : stream(std::move(stream)) {}
    WebSocket stream;
    std::deque<Listener::Message> waiting;  // none: the end
    bool writing = false;

    void Drop() {
        beast::error_code ignored;
        beast::get_lowest_layer(stream).socket().shutdown(tcp::socket::shutdown_both, ignored);
    }
};

}  // namespace

struct Listener::Impl {
    explicit Impl(Listener& owner) : owner(owner) {}
    Listener& owner;
    asio::io_context io{1};
    tcp::acceptor acceptor{io};
    std::map<int64_t, std::shared_ptr<Socket>> sockets;

    // A phone that left already, or too many at once, end nothing: the next ones are served again.
    asio::awaitable<void> Accept() {
        asio::steady_timer pause(io);
        while (true) {
            beast::error_code why;
            tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(Await, why));
            if (why) {
                pause.expires_after(AcceptPause);
                co_await pause.async_wait(Await);
                continue;
            }
            socket.set_option(tcp::no_delay(true), why);
            asio::co_spawn(io, Serve(Stream(std::move(socket))), asio::detached);
        }
    }

    // One connection: requests one after another until the phone leaves or asks for a socket.
    asio::awaitable<void> Serve(Stream stream) {
        beast::flat_buffer buffer;
        beast::error_code why;
        try {
            while (true) {
                http::request_parser<http::string_body> parser;
                parser.body_limit(MaxBody);
                stream.expires_after(IdleTime);
                co_await http::async_read(stream, buffer, parser, asio::redirect_error(Await, why));
                if (why) break;
                auto request = parser.release();
                if (beast::websocket::is_upgrade(request)) {
                    co_await ServeSocket(std::move(stream), std::move(request));
                    co_return;
                }
                bool keep = request.keep_alive();
                unsigned version = request.version();
                co_await Reply(stream, owner.onRequest(Convert(request, stream)), version, keep);
                if (!keep) break;
            }
            if (IsHttpError(why)) co_await Refuse(stream, why);
            stream.socket().shutdown(tcp::socket::shutdown_send, why);
        } catch (const std::exception&) {
            // A phone that went away: its connection ends here.
        }
    }

    static asio::awaitable<void> Reply(Stream& stream, HttpReply reply, unsigned version, bool keep) {
        http::response<http::string_body> response(static_cast<http::status>(reply.status), version);
        for (auto& [name, value] : reply.headers) response.set(name, value);
        response.body() = std::move(reply.body);
        response.keep_alive(keep);
        response.prepare_payload();
        co_await http::async_write(stream, response, Await);
    }

    // The rest of a request that is too large is read and dropped for a moment: a connection closed over
    // unread bytes would take the answer with it.
    static asio::awaitable<void> Refuse(Stream& stream, beast::error_code why) {
        auto [status, text] = Complaint(why);
        HttpReply reply{static_cast<int>(status), {}, R"({"ok":false,"error":")" + text + "\"}"};
        stream.expires_after(DrainTime);
        co_await Reply(stream, std::move(reply), 11, false);
        stream.socket().shutdown(tcp::socket::shutdown_send, why);
        std::array<char, 64 << 10> dropped;
        while (co_await stream.async_read_some(asio::buffer(dropped), Await)) {
        }
    }

    asio::awaitable<void> ServeSocket(Stream stream, http::request<http::string_body> request) {
        int64_t key = owner.onSocket ? owner.onSocket(Convert(request, stream)) : 0;
        if (!key) {
            HttpReply refusal;
            refusal.status = 403;
            co_await Reply(stream, std::move(refusal), request.version(), false);
            co_return;
        }
        stream.expires_never();
        auto socket = std::make_shared<Socket>(std::move(stream));
        auto times = beast::websocket::stream_base::timeout::suggested(beast::role_type::server);
        times.idle_timeout = IdleTime;  // phones say something every 20 s
        socket->stream.set_option(times);
        socket->stream.read_message_max(64 << 10);
        // Known from before the phone hears that it is connected: no event falls between.
        socket->writing = true;
        sockets[key] = socket;
        try {
            co_await socket->stream.async_accept(request, Await);
            asio::co_spawn(io, Write(socket), asio::detached);
            beast::flat_buffer ignored;
            while (true) {
                co_await socket->stream.async_read(ignored, Await);
                ignored.clear();
            }
        } catch (const std::exception&) {
            // Gone, for whatever reason.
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
                auto message = std::move(socket->waiting.front());
                socket->waiting.pop_front();
                if (!message) {
                    co_await socket->stream.async_close(beast::websocket::close_code::normal, Await);
                    break;
                }
                co_await socket->stream.async_write(asio::buffer(*message), Await);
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
            Engine::Log::Guard("[Server] regular work", work);
        }
    }
};

Listener::Listener(const std::string& address, int port) : impl_(std::make_unique<Impl>(*this)) {
    try {
        tcp::endpoint place(asio::ip::make_address(address), static_cast<uint16_t>(port));
        impl_->acceptor.open(place.protocol());
        impl_->acceptor.set_option(asio::socket_base::reuse_address(true));
        impl_->acceptor.bind(place);
        impl_->acceptor.listen();
    } catch (const boost::system::system_error& error) {
        throw std::runtime_error(address + ":" + std::to_string(port) + ": " + error.code().message());
    }
    asio::co_spawn(impl_->io, impl_->Accept(), asio::detached);
}
Listener::~Listener() = default;

int Listener::Port() const { return impl_->acceptor.local_endpoint().port(); }
void Listener::Run() { impl_->io.run(); }
void Listener::Stop() { impl_->io.stop(); }

void Listener::Push(int64_t key, const Message& message) {
    auto found = impl_->sockets.find(key);
    if (found == impl_->sockets.end()) return;
    auto socket = found->second;
    if (socket->waiting.size() >= MaxWaiting)
        return socket->Drop();  // it will come back and ask for what it missed
    socket->waiting.push_back(message);
    if (!socket->writing) asio::co_spawn(impl_->io, impl_->Write(socket), asio::detached);
}

void Listener::Close(int64_t key) {
    Push(key, nullptr);
    impl_->sockets.erase(key);
}

bool Listener::Connected(int64_t key) const { return impl_->sockets.count(key) != 0; }
std::vector<int64_t> Listener::Keys() const {
    std::vector<int64_t> keys;
    for (auto& entry : impl_->sockets) keys.push_back(entry.first);
    return keys;
}
int Listener::Sockets() const { return static_cast<int>(impl_->sockets.size()); }
void Listener::Every(double seconds, std::function<void()> work) {
    asio::co_spawn(impl_->io, impl_->Repeat(seconds, std::move(work)), asio::detached);
}

}  // namespace Server
