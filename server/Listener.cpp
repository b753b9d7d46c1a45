#include "server/Listener.h"

#include <linux/sockios.h>
#include <sys/ioctl.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <chrono>
#include <deque>
#include <utility>

#include "Engine/Log.h"
#include "Net/Wire/WireChat.h"

namespace Server {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
using Stream = beast::tcp_stream;
using WebSocket = beast::websocket::stream<Stream>;
constexpr auto Await = asio::use_awaitable;

constexpr uint64_t SmallBody = 64 << 10, MaxBody = 8u << 20;
constexpr size_t MaxWaiting = 1000;                             // messages for a phone that does not read
constexpr size_t MaxVoiceWaiting = 50;                          // a second of one who speaks
constexpr int MostVoiceOnTheWay = 4096;                         // bytes: another one
constexpr size_t LongestEvent = 64 << 10, LongestVoice = 4096;  // that we read
constexpr int MostFromOneHouse = 300;  // connections of one address; behind it may be many phones
constexpr int MostLargeBodies = 4;     // of one sender, under way
// Bytes of what phones of one address are still sending, and of answers that they haven't read yet
constexpr int MostUnderWay = 64 << 20;
// Whoever connects has to say something soon. A phone that has been served may be silent until it asks again.
constexpr auto SpeakTime = std::chrono::seconds(10), IdleTime = std::chrono::seconds(90);
// For each piece of a large body or of an answer. All of it may take long over a thin line.
constexpr auto LargeTime = std::chrono::seconds(NMsg::SentWithin);
constexpr auto DrainTime = std::chrono::seconds(2);
constexpr auto AcceptPause = std::chrono::milliseconds(100);
constexpr int LetInAtOnce = tcp::acceptor::max_listen_connections;  // as many as can wait at the door

std::string LowerCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

std::string Origin(const Stream& stream) {
    beast::error_code gone;
    const auto address = stream.socket().remote_endpoint(gone).address();
    if (!address.is_v6() || address.is_loopback()) return address.to_string();
    const auto six = address.to_v6();
    if (six.is_v4_mapped()) return asio::ip::make_address_v4(asio::ip::v4_mapped, six).to_string();
    return asio::ip::make_network_v6(six, 64).canonical().to_string();
}

HttpRequest Convert(http::request<http::string_body>& from, const Stream& stream) {
    HttpRequest request;
    request.from = Origin(stream);
    request.method = std::string(from.method_string());
    request.target = std::string(from.target());
    for (auto& field : from)
        request.headers[LowerCase(std::string(field.name_string()))] = std::string(field.value());
    request.body = std::move(from.body());
    return request;
}

HttpReply Complaint(http::status status, const std::string& text) {
    return {static_cast<int>(status), {}, R"({"ok":false,"error":")" + text + "\"}"};
}

// To what is no request that we read
HttpReply Complaint(const beast::error_code& why) {
    if (why == http::error::body_limit) return Listener::TooLarge();
    if (why == http::error::header_limit)
        return Complaint(http::status::request_header_fields_too_large, "Заголовки запроса слишком большие");
    return Complaint(http::status::bad_request, "Запрос не разобран");
}

bool IsHttpError(const beast::error_code& why) {
    return why.category() == make_error_code(http::error::bad_target).category() &&
           why != http::error::end_of_stream && why != http::error::partial_message;
}

struct Socket {
    Socket(Stream stream, SocketKey::Kind kind) : stream(std::move(stream)), kind(kind) {}
    WebSocket stream;
    const SocketKey::Kind kind;
    std::deque<Listener::Message> waiting;  // none: the end
    bool writing = false, over = false;     // over: nothing comes from the phone any more

    int OnTheWay() {  // bytes that the phone has not got yet
        int bytes = 0;
        if (!over) ioctl(beast::get_lowest_layer(stream).socket().native_handle(), SIOCOUTQ, &bytes);
        return bytes;
    }
    void Drop() {
        beast::error_code ignored;
        beast::get_lowest_layer(stream).socket().shutdown(tcp::socket::shutdown_both, ignored);
    }
};

}  // namespace

struct Listener::Impl {
    explicit Impl(Listener& owner) : owner(owner) {}
    Listener& owner;
    std::map<std::string, int> houses;   // connections by the address they come from
    std::map<std::string, int> senders;  // large bodies under way
    std::map<std::string, int> unsent;   // their bytes, by address
    std::map<std::string, int> unread;   // bytes of answers under way, by address
    asio::io_context io{1};              // its end ends those that are left, so it goes before their count
    asio::thread_pool aside{4};          // for what takes long; those that ask go on being served here
    tcp::acceptor acceptor{io};
    std::map<SocketKey, std::shared_ptr<Socket>> sockets;

    // All who wait are let in at once: one at a time, each behind all requests, thousands would give up after a restart.
    // Then those who are in have their turn, however many go on coming. A phone that left already, or too many at once,
    // end nothing: the next ones are served again.
    asio::awaitable<void> Accept() {
        asio::steady_timer pause(io);
        acceptor.non_blocking(true);
        for (int letIn = 0;;) {
            beast::error_code why;
            tcp::socket socket = acceptor.accept(why);
            if (why == asio::error::would_block) {
                co_await acceptor.async_wait(tcp::acceptor::wait_read, asio::redirect_error(Await, why));
            } else if (why) {
                pause.expires_after(AcceptPause);
                co_await pause.async_wait(Await);
            } else {
                socket.set_option(tcp::no_delay(true), why);
                asio::co_spawn(io, Serve(Stream(std::move(socket))), asio::detached);
                letIn = (letIn + 1) % LetInAtOnce;
                if (!letIn) co_await asio::post(io, Await);
            }
        }
    }

    // Something of somebody's is counted as long as this lives.
    struct Counted {
        Counted(std::map<std::string, int>& all, const std::string& whose, int much = 1)
            : all(all), own(all.try_emplace(whose).first), much(much) {
            own->second += much;
        }
        ~Counted() {
            own->second -= much;
            if (own->second == 0) all.erase(own);
        }
        Counted(const Counted&) = delete;
        std::map<std::string, int>& all;
        std::map<std::string, int>::iterator own;
        const int much;  // never 0: whoever counts something keeps its place
    };
    // This machine itself may play with as many phones as it can carry.
    static bool TooMany(const Counted& visit) {
        const auto& [house, connections] = *visit.own;
        const bool here = house.starts_with("127.") || house == "::1";
        return !here && connections > MostFromOneHouse;
    }

    // Who asks for much and reads nothing would fill the memory, as would who begins many large requests.
    static bool TooMuch(const std::map<std::string, int>& underWay, const std::string& house) {
        const auto held = underWay.find(house);
        return held != underWay.end() && held->second > MostUnderWay;
    }

    // One connection: requests one after another until the phone leaves or asks for a socket.
    asio::awaitable<void> Serve(Stream stream) {
        const Counted visit(houses, Origin(stream));
        if (TooMany(visit)) co_return;
        beast::flat_buffer buffer;
        beast::error_code why;
        try {
            stream.expires_after(SpeakTime);
            while (true) {
                std::optional<Counted> upload, body, answer;
                auto patience = SpeakTime;
                http::request_parser<http::string_body> parser;
                parser.body_limit(MaxBody);
                co_await http::async_read_header(stream, buffer, parser, asio::redirect_error(Await, why));
                if (!why && parser.content_length().value_or(0) > SmallBody) {
                    auto large = owner.onLargeBody(Convert(parser.get(), stream), *parser.content_length());
                    if (large.refusal) co_return co_await TurnAway(stream, std::move(*large.refusal));
                    const auto others = senders.find(large.sender);
                    const bool many = others != senders.end() && others->second >= MostLargeBodies;
                    if (many || TooMuch(unsent, visit.own->first))
                        co_return co_await TurnAway(
                            stream, Complaint(http::status::too_many_requests, "Слишком много запросов"));
                    upload.emplace(senders, large.sender);
                    body.emplace(unsent, visit.own->first, static_cast<int>(*parser.content_length()));
                    patience = LargeTime;
                } else {
                    parser.body_limit(SmallBody);  // whatever comes without telling its length
                }
                parser.eager(true);
                while (!why && !parser.is_done()) {
                    stream.expires_after(patience);
                    co_await http::async_read_some(stream, buffer, parser, asio::redirect_error(Await, why));
                }
                if (why) break;
                auto request = parser.release();
                if (beast::websocket::is_upgrade(request)) {
                    co_await ServeSocket(std::move(stream), std::move(request));
                    co_return;
                }
                bool keep = request.keep_alive();
                unsigned version = request.version();
                auto asked = Convert(request, stream);
                auto reply = Complaint(http::status::too_many_requests, "Слишком много запросов");
                if (!TooMuch(unread, asked.from)) {
                    if (auto ahead = owner.workAhead(asked)) co_await Aside(std::move(ahead));
                    reply = owner.onRequest(asked);
                }
                answer.emplace(unread, asked.from, static_cast<int>(reply.body.size()) + 1);
                if (reply.afterDisk) co_await WaitForDisk(reply);
                stream.expires_after(LargeTime);
                if (reply.loop.bytes) co_return co_await Broadcast(stream, std::move(reply.loop));
                co_await Reply(stream, std::move(reply), version, keep);
                if (!keep) break;
                asked = {};  // a phone may be silent for long now
                upload.reset();
                body.reset();
                answer.reset();
                co_await Rest(stream, buffer, why);
                if (why) break;
            }
            if (IsHttpError(why)) co_await TurnAway(stream, Complaint(why));
            stream.socket().shutdown(tcp::socket::shutdown_send, why);
        } catch (const std::exception&) {
            // A phone that went away: its connection ends here.
        }
    }

    asio::awaitable<void> Aside(std::function<void()> work) {
        asio::steady_timer done(io, asio::steady_timer::time_point::max());
        beast::error_code cancelled;
        asio::post(aside, [this, &done, work = std::move(work)] {
            Engine::Log::Guard("[Server] aside", work);
            asio::post(io, [&done] { done.cancel(); });
        });
        co_await done.async_wait(asio::redirect_error(Await, cancelled));
    }

    // All answers that wait for the disk at the same time: it is asked once for them, else a crowd that pays
    // would wait in a line.
    struct Wave {
        explicit Wave(asio::io_context& io) : done(io, asio::steady_timer::time_point::max()) {}
        asio::steady_timer done;
        int waiting = 0;
        std::atomic<bool> there = false;
    };
    std::shared_ptr<Wave> nextWave = std::make_shared<Wave>(io);
    bool writingWaves = false;

    // Who comes while the disk is being asked has written too late for that: he waits for the next time.
    asio::awaitable<void> WaitForDisk(HttpReply& reply) {
        const auto wave = nextWave;
        wave->waiting++;
        if (!writingWaves) asio::co_spawn(io, WriteWaves(), asio::detached);
        writingWaves = true;
        beast::error_code cancelled;
        co_await wave->done.async_wait(asio::redirect_error(Await, cancelled));
        if (!wave->there)
            reply = Complaint(http::status::internal_server_error, "Ошибка сервера. Попробуйте ещё раз");
    }

    asio::awaitable<void> WriteWaves() {
        while (nextWave->waiting) {
            const auto wave = std::exchange(nextWave, std::make_shared<Wave>(io));
            std::function<void()> wait = [this, wave] { wave->there = owner.waitForDisk(); };
            co_await Aside(std::move(wait));
            wave->done.cancel();
        }
        writingWaves = false;
    }

    // Until the first bytes of the next request are there.
    static asio::awaitable<void> Rest(Stream& stream, beast::flat_buffer& buffer, beast::error_code& why) {
        constexpr size_t usual = 4096;
        if (buffer.size() == 0) {
            stream.expires_after(IdleTime);
            const auto space = buffer.prepare(usual);
            buffer.commit(co_await stream.async_read_some(space, asio::redirect_error(Await, why)));
        }
        stream.expires_after(SpeakTime);
    }

    static asio::awaitable<void> Reply(Stream& stream, HttpReply reply, unsigned version, bool keep) {
        http::response<http::string_body> response(static_cast<http::status>(reply.status), version);
        for (auto& [name, value] : reply.headers) response.set(name, value);
        response.body() = std::move(reply.body);
        response.keep_alive(keep);
        response.prepare_payload();
        http::response_serializer<http::string_body> rest(response);
        while (!rest.is_done()) {
            stream.expires_after(LargeTime);
            co_await http::async_write_some(stream, rest, Await);
        }
    }

    // Like a radio station: until the listener goes, a few seconds ahead of what he hears. Loud music takes more bytes
    // than soft: a loop may be up to four seconds behind where its even pace would have it.
    asio::awaitable<void> Broadcast(Stream& stream, Loop loop) {
        constexpr double ahead = 5, step = 0.25;
        const std::string head = "HTTP/1.1 200 OK\r\nContent-Type: audio/ogg\r\nConnection: close\r\n\r\n";
        co_await asio::async_write(stream, asio::buffer(head), Await);
        asio::steady_timer pause(io);
        const auto& bytes = *loop.bytes;
        const double perSecond = static_cast<double>(bytes.size()) / loop.seconds;
        const auto begun = std::chrono::steady_clock::now();
        for (double sent = 0;;) {
            const double heard =
                std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
            const auto at = static_cast<size_t>(std::fmod(sent, static_cast<double>(bytes.size())));
            if (sent / perSecond > heard + ahead) {
                pause.expires_after(std::chrono::milliseconds(static_cast<int>(step * 1000)));
                co_await pause.async_wait(Await);
                continue;
            }
            const size_t part = std::min(static_cast<size_t>(perSecond * step) + 1, bytes.size() - at);
            stream.expires_after(LargeTime);
            co_await asio::async_write(stream, asio::buffer(&bytes[at], part), Await);
            sent += static_cast<double>(part);
        }
    }

    // What still comes of the request is read and dropped for a moment: a connection closed over unread bytes
    // would take the answer with it.
    static asio::awaitable<void> TurnAway(Stream& stream, HttpReply reply) {
        beast::error_code ignored;
        co_await Reply(stream, std::move(reply), 11, false);
        stream.expires_after(DrainTime);
        stream.socket().shutdown(tcp::socket::shutdown_send, ignored);
        std::array<char, 64 << 10> dropped;
        while (co_await stream.async_read_some(asio::buffer(dropped), Await)) {
        }
    }

    asio::awaitable<void> ServeSocket(Stream stream, http::request<http::string_body> request) {
        const SocketKey key = owner.onSocket ? owner.onSocket(Convert(request, stream)) : SocketKey();
        if (!key.key) {
            HttpReply refusal;
            refusal.status = 403;
            co_await Reply(stream, std::move(refusal), request.version(), false);
            co_return;
        }
        stream.expires_never();
        auto socket = std::make_shared<Socket>(std::move(stream), key.kind);
        auto times = beast::websocket::stream_base::timeout::suggested(beast::role_type::server);
        times.idle_timeout = IdleTime;  // phones say something every 20 s
        socket->stream.set_option(times);
        const bool voice = key.kind == SocketKey::Voice;
        socket->stream.read_message_max(voice ? LongestVoice : LongestEvent);
        socket->stream.binary(voice);
        // Known from before the phone hears that it is connected: no event falls between.
        socket->writing = true;
        auto& place = sockets[key];
        if (place) place->Drop();  // a phone has one; whoever opens more holds up nobody but himself
        place = socket;
        if (owner.onSocketOpened) owner.onSocketOpened(key);
        try {
            co_await socket->stream.async_accept(request, Await);
            asio::co_spawn(io, Write(socket), asio::detached);
            beast::flat_buffer said;
            while (true) {
                co_await socket->stream.async_read(said, Await);
                const std::string_view message(static_cast<const char*>(said.data().data()), said.size());
                const bool binary = socket->stream.got_binary();
                auto now = sockets.find(key);
                if (owner.onMessage && now != sockets.end() && now->second == socket)
                    Engine::Log::Guard("[Server] message", [&] { owner.onMessage(key, message, binary); });
                said.clear();
            }
        } catch (const std::exception&) {
            // Gone, for whatever reason.
        }
        socket->over = true;
        if (auto now = sockets.find(key); now != sockets.end() && now->second == socket) {
            sockets.erase(now);
            if (owner.onSocketClosed) owner.onSocketClosed(key);
        }
    }

    // What is too much for a thin line waits here, where the oldest gives way. The machine itself would keep half a minute
    // of speech, and the phone would hear the others later and later.
    asio::awaitable<void> VoiceTaken(Socket& socket) {
        asio::steady_timer pause(io);
        while (socket.OnTheWay() > MostVoiceOnTheWay) {
            pause.expires_after(std::chrono::milliseconds(20));
            co_await pause.async_wait(Await);
        }
    }

    asio::awaitable<void> Write(std::shared_ptr<Socket> socket) {
        socket->writing = true;
        try {
            while (!socket->waiting.empty()) {
                if (socket->kind == SocketKey::Voice) co_await VoiceTaken(*socket);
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

    asio::awaitable<void> RepeatAside(double seconds, std::function<void()> work) {
        asio::steady_timer timer(io);
        while (true) {
            timer.expires_after(std::chrono::microseconds(static_cast<int64_t>(seconds * 1e6)));
            co_await timer.async_wait(Await);
            co_await Aside(work);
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

HttpReply Listener::TooLarge() {
    return Complaint(http::status::payload_too_large, "Запрос слишком большой");
}
int Listener::Port() const { return impl_->acceptor.local_endpoint().port(); }
void Listener::Run() { impl_->io.run(); }
void Listener::Stop() { impl_->io.stop(); }

void Listener::Push(const SocketKey& key, const Message& message) {
    auto found = impl_->sockets.find(key);
    if (found == impl_->sockets.end()) return;
    auto socket = found->second;
    if (socket->kind == SocketKey::Voice && socket->waiting.size() >= MaxVoiceWaiting)
        socket->waiting.pop_front();
    if (socket->waiting.size() >= MaxWaiting)
        return socket->Drop();  // it will come back and ask for what it missed
    socket->waiting.push_back(message);
    if (!socket->writing) asio::co_spawn(impl_->io, impl_->Write(socket), asio::detached);
}

void Listener::Close(const SocketKey& key) {
    Push(key, nullptr);
    impl_->sockets.erase(key);
}

bool Listener::Connected(const SocketKey& key) const { return impl_->sockets.count(key) != 0; }
std::vector<int64_t> Listener::Keys(SocketKey::Kind kind) const {
    std::vector<int64_t> keys;
    for (auto& entry : impl_->sockets)
        if (entry.first.kind == kind) keys.push_back(entry.first.key);
    return keys;
}
// Often asked, with thousands there. Those for voices are few, and stand last.
int Listener::Sockets(SocketKey::Kind kind) const {
    const auto& all = impl_->sockets;
    const auto voices = static_cast<size_t>(std::distance(all.lower_bound({SocketKey::Voice, 0}), all.end()));
    return static_cast<int>(kind == SocketKey::Voice ? voices : all.size() - voices);
}
void Listener::EveryAside(double seconds, std::function<void()> work) {
    asio::co_spawn(impl_->io, impl_->RepeatAside(seconds, std::move(work)), asio::detached);
}
void Listener::Every(double seconds, std::function<void()> work) {
    asio::co_spawn(impl_->io, impl_->Repeat(seconds, std::move(work)), asio::detached);
}

}  // namespace Server
