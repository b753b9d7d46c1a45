// Two hundred phones on one server: they log in, ask for news every second or so and talk in the common chat,
// which the server pushes to all of them.
#include <benchmark/benchmark.h>

#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <filesystem>
#include <set>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Log.h"
#include "Engine/Random.h"
#include "Net/Link/Sec.h"
#include "server/GameServer.h"

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
constexpr auto Await = asio::use_awaitable;

constexpr int Phones = 200;
constexpr double LoginTime = 5, TalkTime = 10, Rest = 1;  // seconds

double Seconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

struct Crowd {
    asio::io_context io;
    tcp::endpoint server;
    std::string publicKey;
    std::vector<double> times;  // of all answers, ms
    std::set<int64_t> said;     // messages written while everybody listened
    int failures = 0;
};

class FakePlayer {
  public:
    FakePlayer(Crowd& crowd, int number) : crowd_(crowd), number_(number), chance_(number) {}

    asio::awaitable<void> Live() {
        co_await Wait(chance_.Sample() * LoginTime);
        co_await line_.async_connect(crowd_.server, Await);
        line_.set_option(tcp::no_delay(true));
        co_await Login();
        asio::co_spawn(crowd_.io, Listen(), asio::detached);
        co_await Wait(LoginTime + Rest - (Seconds() - born_));  // until everybody is there
        while (Seconds() - born_ < LoginTime + Rest + TalkTime) {
            co_await Wait(0.5 + chance_.Sample());
            if (chance_.Next(10) == 0) {
                co_await Talk();
            } else {
                std::string path = "/api/inbox";
                if (chance_.Next(2)) path = "/api/chat?channel=global&after=" + std::to_string(last_);
                co_await Ask("GET", path);
            }
        }
        co_await Wait(Rest);
        if (events_) co_await events_->async_close(beast::websocket::close_code::normal, Await);
    }

    std::set<int64_t> heard;

  private:
    asio::awaitable<void> Wait(double seconds) {
        asio::steady_timer timer(crowd_.io);
        timer.expires_after(std::chrono::microseconds(int64_t(std::max(0.0, seconds) * 1e6)));
        co_await timer.async_wait(Await);
    }

    // The compiler at hand destroys temporaries of an awaited call twice when they are chosen in it.
    asio::awaitable<std::string> Ask(std::string method, std::string path, std::string body = "") {
        http::request<http::string_body> request(http::string_to_verb(method), path, 11);
        request.set(http::field::host, "localhost");
        request.set("X-Version", "1.0");
        if (!token_.empty()) {
            request.set("X-Token", token_);
            request.set("X-Sig", Sec::Sign(key_, Sec::Kid(key_), method, path, Engine::Clock::UtcMs() / 1000,
                                           ++counter_, body));
        }
        request.body() = body;
        request.prepare_payload();
        const double sent = Seconds();
        co_await http::async_write(line_, request, Await);
        http::response<http::string_body> reply;
        co_await http::async_read(line_, buffer_, reply, Await);
        crowd_.times.push_back((Seconds() - sent) * 1000);
        if (!reply.body().starts_with(R"({"ok":true)")) crowd_.failures++;
        co_return reply.body();
    }

    asio::awaitable<void> Login() {
        key_ = Engine::Crypto::RandomBytes(32);
        NGuestReq request{
            .deviceId = Engine::Crypto::Guid(), .firstName = "Игрок", .lastName = std::to_string(number_)};
        request.ek = Engine::Crypto::Base64(*Engine::Crypto::RsaOaep(key_, crowd_.publicKey, "AQAB"));
        auto reply =
            Engine::Json::Read<NMeRes>(co_await Ask("POST", "/api/auth/guest", Engine::Json::Write(request)));
        token_ = reply->token;
    }

    asio::awaitable<void> Talk() {
        NChatReq request{.channel = "global",
                         .text = "Продаю машину, недорого",
                         .lid = Engine::Crypto::Guid().substr(0, 16)};
        auto reply =
            Engine::Json::Read<NChatRes>(co_await Ask("POST", "/api/chat", Engine::Json::Write(request)));
        for (auto& message : reply->messages) crowd_.said.insert(message.id);
    }

    asio::awaitable<void> Listen() {
        try {
            events_.emplace(crowd_.io);
            co_await beast::get_lowest_layer(*events_).async_connect(crowd_.server, Await);
            co_await events_->async_handshake("localhost", "/ws?token=" + token_, Await);
            while (true) {
                beast::flat_buffer buffer;
                co_await events_->async_read(buffer, Await);
                auto event = Engine::Json::Read<NEvt>(beast::buffers_to_string(buffer.data()));
                if (!event || !event->msg) continue;
                heard.insert(event->msg->id);
                last_ = event->msg->id;
            }
        } catch (const std::exception&) {
            // Closed at the end.
        }
    }

    Crowd& crowd_;
    int number_;
    Engine::Random chance_;
    const double born_ = Seconds();
    tcp::socket line_{crowd_.io};
    beast::flat_buffer buffer_;
    std::optional<beast::websocket::stream<tcp::socket>> events_;
    std::string key_, token_;
    int64_t counter_ = 0, last_ = 0;
};

void TwoHundredPhones(benchmark::State& state) {
    Engine::Log::SetQuiet(true);
    char name[] = "/tmp/server_bench_XXXXXX";
    const std::string folder = mkdtemp(name);
    for (auto _ : state) {
        Server::Options options;
        options.folder = folder;
        options.port = 0;
        Server::GameServer server(options);
        std::thread serving([&] { server.Run(); });

        Crowd crowd;
        crowd.server = {asio::ip::address_v4::loopback(), uint16_t(server.Port())};
        crowd.publicKey = server.PublicKey();
        std::vector<std::unique_ptr<FakePlayer>> players;
        for (int i = 0; i < Phones; i++) {
            players.push_back(std::make_unique<FakePlayer>(crowd, i));
            asio::co_spawn(crowd.io, players.back()->Live(), [](std::exception_ptr e) {
                if (e) std::rethrow_exception(e);
            });
        }
        crowd.io.run();
        server.Stop();
        serving.join();

        int64_t lost = 0;
        for (auto& player : players)
            for (int64_t message : crowd.said) lost += !player->heard.contains(message);
        std::ranges::sort(crowd.times);
        auto of100 = [&](size_t part) { return crowd.times[crowd.times.size() * part / 100]; };
        state.counters["answers"] = double(crowd.times.size());
        state.counters["refused"] = crowd.failures;
        state.counters["half_ms"] = of100(50);
        state.counters["99of100_ms"] = of100(99);
        state.counters["pushes"] = double(crowd.said.size() * players.size());
        state.counters["lost"] = double(lost);
        if (lost) state.SkipWithError("pushes were lost");
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(TwoHundredPhones)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
