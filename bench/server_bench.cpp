// Many phones on one server, as players meet them: two thousand that lie on a table and ask by themselves,
// and two hundred that talk in the common chat, which the server pushes to all of them. All measure how long
// their answers take; among the two thousand is one greedy player, who asks for the heaviest without pause.
// Then single requests that are as heavy as one may be: everybody else waits while they last.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <cmath>
#include <filesystem>
#include <set>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Log.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/GameState.h"
#include "Net/Link/Sec.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireLots.h"
#include "Net/Wire/WireOversight.h"
#include "Net/Wire/WireWallet.h"
#include "room.h"
#include "tests/server/fake_phone.h"
#include "tests/server/heavy_requests.h"
#include "tests/server/old_town.h"
#include "tests/server/staff_here.h"

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
constexpr auto Await = asio::use_awaitable;

double Seconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// What a phone asks by itself while nobody touches it, and each how many seconds: src/Net/Link/Schedule.cpp and the
// features in src/Net/Features.cpp. Only its record it sends as often as that of a busy player with a large fleet, of
// which notes tell each minute. The state's auctions come first, by their kind; then new lots for them, which a phone
// puts up only where it has seen fewer than there should be.
struct Habit {
    double each;
    std::string method, path, body;
};
constexpr size_t Auctions = 2, EnoughLots[] = {10, 6};
const std::vector<Habit>& HabitsOnATable() {
    static const auto habits = [] {
        GameState record;
        record.registered = true;
        for (int i = 0; i < 40; i++) record.cars.push_back(std::make_shared<Car>());
        for (int i = 0; i < 200; i++)
            record.txns.push_back(std::make_shared<Txn>(Txn{"Таксопарк: 5 поездок", 900}));
        NWalletReq wallet{.money = 900'000};
        for (int i = 1; i <= 10; i++) wallet.cars.push_back({.id = i, .m = 7, .y = 2012, .c = 60});
        using Engine::Json::Write;
        return std::vector<Habit>{
            {20, "GET", "/api/lots?kind=0", ""},
            {25, "GET", "/api/lots?kind=1", ""},
            {30, "POST", "/api/lots/spawn", ""},  // CarFor
            {20, "POST", "/api/lots/spawn",
             Write(NSpawnReq{.kind = 1, .secret = Write(CargoBox()), .duration = 90})},
            {30, "GET", "/api/status", ""},
            {60, "GET", "/api/inbox", ""},
            {300, "GET", "/api/version", ""},
            {60, "POST", "/api/me/snapshot", Write(NSnapReq{.level = 5, .docs = "=", .garage = "="})},
            {30, "POST", "/api/wallet/sync", Write(wallet)},
            {20, "POST", "/api/event", R"({"kind":"taxi","amount":5400})"},
            {60, "POST", "/api/save", Write(NSaveReq{.data = CloudSave::Pack(Write(record)), .at = 1})},
        };
    }();
    return habits;
}

// Each proposes another model, for the auction takes few of the same.
std::string CarFor(int player) {
    const Lot car{.model = 7 + player % 7};
    return Engine::Json::Write(NSpawnReq{.secret = Engine::Json::Write(car)});
}

struct Plan {
    int phones;
    double login, life;  // seconds: within which they come, and how long all are there
    bool talk, greedy = false, search = false;
};

// Phones that share a thread of this program
struct Crowd {
    const Plan& plan;
    tcp::endpoint server;
    std::string publicKey;
    asio::io_context io{1};
    std::vector<double> times;  // of all answers while everybody is there, ms
    std::set<int64_t> said;     // messages written while everybody listened
    int failures = 0;
    bool greedy = false;  // the one player whose answers nobody counts
    double born = Seconds();

    bool Everybody() const { return Seconds() - born > plan.login + 1; }
};

class FakePlayer {
  public:
    FakePlayer(Crowd& crowd, int number) : crowd_(crowd), number_(number), chance_(number) {}

    asio::awaitable<void> Live() {
        const auto& plan = crowd_.plan;
        co_await Wait(chance_.Sample() * plan.login);
        co_await line_.async_connect(crowd_.server, Await);
        line_.set_option(tcp::no_delay(true));
        co_await Login();
        asio::co_spawn(crowd_.io, Listen(), asio::detached);
        const double end = crowd_.born + plan.login + 1 + plan.life;
        if (crowd_.greedy)
            while (Seconds() < end) co_await Ask("GET", "/api/market?sort=0&take=1000");
        else if (plan.talk)
            co_await Chat(end);
        else
            co_await LieOnTheTable(end);
        co_await Wait(end + 1 - Seconds());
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
        request.set(http::field::accept_encoding, "gzip");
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
        if (crowd_.Everybody()) crowd_.times.push_back((Seconds() - sent) * 1000);
        std::string answer = reply.body();
        if (answer.starts_with('\x1F')) answer = Engine::Crypto::Gunzip(answer).value_or("");
        const bool late = path == "/api/lots/spawn";  // another phone was faster
        if (!answer.starts_with(R"({"ok":true)") && !late) crowd_.failures++;
        co_return answer;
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

    asio::awaitable<void> LieOnTheTable(double end) {
        const auto& habits = HabitsOnATable();
        for (auto& habit : habits) next_.push_back(Seconds() + chance_.Sample() * habit.each);
        while (Seconds() < end) {
            const auto soonest = std::ranges::min_element(next_);
            if (*soonest > Seconds()) {
                co_await Wait(std::min(*soonest - Seconds(), 0.2));  // an event may change its mind
                continue;
            }
            const auto which = size_t(soonest - next_.begin());
            const auto& habit = habits[which];
            *soonest = Seconds() + habit.each;
            if (habit.path == "/api/lots/spawn" && running_[which - Auctions] >= EnoughLots[which - Auctions])
                continue;
            const std::string body = which == Auctions ? CarFor(number_) : habit.body;
            const std::string answer = co_await Ask(habit.method, habit.path, body);
            if (which < Auctions)
                running_[which] = Engine::Strings::Split(answer, "\"finished\":false").size() - 1;
        }
    }
    void HearOfLot(const NEvt& event) {
        if (next_.empty()) return;
        auto& look = next_[event.app == "Containers"];
        look = std::min(look, Seconds() + chance_.Range(0.4f, 8.0f));
    }

    asio::awaitable<void> Chat(double end) {
        co_await Wait(crowd_.born + crowd_.plan.login + 1 - Seconds());  // until everybody is there
        while (Seconds() < end) {
            co_await Wait(0.5 + chance_.Sample());
            if (chance_.Next(10) == 0) {
                co_await Talk();
            } else {
                std::string path = "/api/inbox";
                if (chance_.Next(2)) path = "/api/chat?channel=global&after=" + std::to_string(last_);
                co_await Ask("GET", path);
            }
        }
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
                if (event && event->type == "lot") HearOfLot(*event);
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
    tcp::socket line_{crowd_.io};
    beast::flat_buffer buffer_;
    std::optional<beast::websocket::stream<tcp::socket>> events_;
    std::string key_, token_;
    int64_t counter_ = 0, last_ = 0;
    std::vector<double> next_;  // when each of the habits is due
    size_t running_[Auctions] = {EnoughLots[0], EnoughLots[1]};
};

// A server in a town where much has happened already
struct Town : RunningServer {
    Town() : RunningServer(0, {}, Server::Options().processorTime) {
        Engine::Log::SetQuiet(true);
        rlimit files{};
        getrlimit(RLIMIT_NOFILE, &files);
        files.rlim_cur = files.rlim_max;
        setrlimit(RLIMIT_NOFILE, &files);
        auto data = Data();
        FillOldTown(data, Engine::Clock::UtcMs() / 1000);
    }
};

// Of a million lines of the players' log, one of the staff looks for words that many of them have in part.
class Searcher {
  public:
    explicit Searcher(Town& town) : vera_(town, "Вера") {
        auto data = town.Data();
        data.Run(
            "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1000000) INSERT INTO "
            "journal(account, time, amount, text) SELECT i % 5000 + 1000001, unixepoch(), 5, CASE i % 4 WHEN 0 THEN 'Таксопарк: ' "
            "|| (i % 997) || ' поездок' WHEN 1 THEN 'Продажа: Lada Granta ' || (i % 997) || ' → Анна Орлов' WHEN 2 THEN "
            "'Смена в автомойке, оплата ' || (i % 997) || ' ₽' ELSE 'Запчасти: двигатель ' || (i % 997) END FROM n");
        data.Find("PRAGMA wal_checkpoint(TRUNCATE)");  // else the server has it to do, which no player sees
        SignIn(town, vera_, 7);
        for (int i = 0; i < 4; i++) {  // the first one reads from the disk
            const double before = town.Busy();
            Search();
            if (i) work = std::max(work, (town.Busy() - before) * 1000);
        }
        searching_ = std::jthread([this](std::stop_token end) {
            while (!end.stop_requested()) {
                Search();
                std::this_thread::sleep_for(std::chrono::seconds(1));
            }
        });
    }
    double work = 0;  // ms of the server's time that two of them take

  private:
    void Search() {
        for (auto* words : {"Lada Granta 77 → Анна Орлов", "Смена в автомойке, оплата 777 ₽"}) {
            const auto path = "/api/qel/admin/activity?player=0&kind=&q=" + Engine::Http::Escape(words);
            if (vera_.Get<NActivityRes>(path).rows.size() < 100) std::abort();
        }
    }
    FakePhone vera_;
    std::jthread searching_;
};

const double MostWait = 20 * Room(), MostWork = 50 * Room();  // ms: for 99 of 100 answers, and of any request

void Phones(benchmark::State& state, const Plan& plan) {
    constexpr int streets = 4;
    for (auto _ : state) {
        Town town;
        std::optional<Searcher> searcher;
        if (plan.search) searcher.emplace(town);
        std::vector<std::unique_ptr<Crowd>> crowds;
        std::vector<std::unique_ptr<FakePlayer>> players;
        for (int i = 0; i < streets; i++) {
            tcp::endpoint door(asio::ip::address_v4::loopback(), uint16_t(town.Port()));
            crowds.emplace_back(new Crowd{plan, door, town.PublicKey()});
        }
        for (int i = 0; i < plan.phones; i++) {
            auto& crowd = *crowds[size_t(i % streets)];
            players.push_back(std::make_unique<FakePlayer>(crowd, i));
            asio::co_spawn(crowd.io, players.back()->Live(), [](std::exception_ptr e) {
                if (e) std::rethrow_exception(e);
            });
        }
        Crowd alone{plan, crowds[0]->server, crowds[0]->publicKey};
        alone.greedy = true;
        FakePlayer greedy(alone, plan.phones);
        if (plan.greedy) asio::co_spawn(alone.io, greedy.Live(), asio::detached);
        std::vector<std::jthread> threads;
        for (auto& crowd : crowds) threads.emplace_back([&crowd] { crowd->io.run(); });
        threads.emplace_back([&] { alone.io.run(); });
        threads.clear();

        std::vector<double> times;
        std::set<int64_t> said;
        int failures = 0;
        for (auto& crowd : crowds) {
            times.insert(times.end(), crowd->times.begin(), crowd->times.end());
            said.merge(crowd->said);
            failures += crowd->failures;
        }
        int64_t lost = 0;
        for (auto& player : players)
            for (int64_t message : said) lost += !player->heard.contains(message);
        std::ranges::sort(times);
        auto of1000 = [&](size_t part) { return times[(times.size() - 1) * part / 1000]; };
        state.counters["answers"] = double(times.size());
        state.counters["busy_%"] = town.Busy() / (plan.login + plan.life) * 100;
        state.counters["refused"] = failures;
        state.counters["half_ms"] = of1000(500);
        state.counters["99of100_ms"] = of1000(990);
        state.counters["longest_ms"] = of1000(1000);
        if (searcher) state.counters["search_ms"] = searcher->work / 2;
        state.counters["pushes"] = double(said.size() * players.size());
        state.counters["lost"] = double(lost);
        if (lost) state.SkipWithError("pushes were lost");
        if (of1000(990) > MostWait)
            state.SkipWithError(("99 of 100 answers took " + std::to_string(of1000(990)) +
                                 " ms, half of them " + std::to_string(of1000(500)) + ", server busy for " +
                                 std::to_string(std::lround(state.counters["busy_%"])) + " %")
                                    .c_str());
        players.clear();
    }
}
BENCHMARK_CAPTURE(Phones, TwoThousandOnATable, Plan{2000, 20, 40, false, true})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Phones, TwoHundredInTheChat, Plan{200, 5, 10, true})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

BENCHMARK_CAPTURE(Phones, TwoHundredWhileTheStaffSearches, Plan{200, 5, 10, true, false, true})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

// What the server does by itself, in each second, and the part of it that the market's own buyers take.
void Regular(benchmark::State& state) {
    const double MostForBuyers = 5 * Room();  // ms
    for (auto _ : state) {
        Town town;
        auto busy = [&](int seconds) {
            const double before = town.Busy();
            std::this_thread::sleep_for(std::chrono::seconds(seconds));
            return (town.Busy() - before) / seconds * 1000;
        };
        // First all of them come to know the prices, as they do of a listing that is new.
        Server::Database data(town.Folder() + "/server.db");
        data.Run("UPDATE listing_looks SET next = 0");
        while (data.Find("SELECT 1 FROM listing_looks WHERE next = 0")) busy(1);
        const double all = busy(20);
        data.Run("DELETE FROM listing_looks");
        const double buyers = all - busy(20);
        state.counters["all_ms"] = all;
        state.counters["buyers_ms"] = buyers;
        if (buyers > MostForBuyers) state.SkipWithError("the buyers of 10,000 listings take too long");
    }
}
BENCHMARK(Regular)->Iterations(1)->Unit(benchmark::kSecond);

// One phone asks for the heaviest there is: all others wait so long.
void Heavy(benchmark::State& state, const HeavyRequest& request) {
    Engine::Log::SetQuiet(true);
    static RunningServer server;
    static const bool old = [] {
        auto data = server.Data();
        FillOldTown(data, Engine::Clock::UtcMs() / 1000);
        return true;
    }();
    static FakePhone anna(server, "Анна");
    anna.Send(request.method, request.path, request.body);  // the first one reads from the disk
    double longest = 0;
    for (auto _ : state) {
        const double before = server.Busy();
        const auto reply = anna.Send(request.method, request.path, request.body);
        longest = std::max(longest, server.Busy() - before);
        if (old && reply->Body().starts_with(R"({"ok":true)") != request.answered)
            state.SkipWithError(reply->Body().substr(0, 200).c_str());
    }
    state.counters["longest_ms"] = longest * 1000;
    if (longest * 1000 > MostWork)
        state.SkipWithError(("others wait for " + std::to_string(longest * 1000) + " ms").c_str());
}

// The same for what the staff asks for, and for its work on thousands of players. Each is asked for once:
// some is done then.
void HeavyStaff(benchmark::State& state) {
    for (auto _ : state) {
        RunningServer server;
        auto data = server.Data();
        const int64_t now = Engine::Clock::UtcMs() / 1000;
        FillOldTown(data, now);
        FillStaffDesk(data, now);
        FakePhone vera(server, "Вера");
        SignIn(server, vera, 7);
        for (auto& request : HeavyOwnerRequests()) {
            const double before = server.Busy();
            vera.Send(request.method, request.path, request.body);
            const double took = (server.Busy() - before) * 1000;
            state.counters[request.name] = took;
            if (took > MostWork)
                state.SkipWithError(
                    (request.name + ": others wait for " + std::to_string(took) + " ms").c_str());
        }
    }
}
BENCHMARK(HeavyStaff)->Iterations(1)->Unit(benchmark::kSecond);

const bool registered = [] {
    for (auto& request : HeavyRequests(Engine::Clock::UtcMs() / 1000))
        benchmark::RegisterBenchmark(("Heavy/" + request.name).c_str(), Heavy, request)
            ->Iterations(5)
            ->MeasureProcessCPUTime()  // on a busy machine that says more than the clock
            ->Unit(benchmark::kMillisecond);
    return true;
}();

}  // namespace
