// FakePhone: a player without a game: it logs in and signs like a phone, and says whatever a test wants.
//
//     RunningServer server;
//     FakePhone anna(server, "Анна"), boris(server, "Борис");
//     boris.Listen();
//     auto reply = anna.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Привет"});
//     EXPECT_EQ(boris.Hear().msg->text, "Привет");
#pragma once
#include <gtest/gtest.h>

#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <future>
#include <mutex>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Http.h"
#include "Net/Link/Sec.h"
#include "free_port.h"
#include "server/GameServer.h"

class RunningServer {
  public:
    // Sanitizers make all slower: only whoever tests that limit has a small one.
    explicit RunningServer(double clockAhead = 0, std::function<void(Server::Routes&)> moreRoutes = {},
                           double processorTime = 1000) {
        char name[] = "/tmp/server_test_XXXXXX";
        options_.folder = mkdtemp(name);
        options_.port = door_.port;
        options_.clockAhead = clockAhead;
        options_.processorTime = processorTime;
        options_.moreRoutes = std::move(moreRoutes);
        options_.regularly = [this](double seconds, auto& work) {
            if (!resting) work();
            if (seconds == 1) seconds_++;
        };
        Start();
    }
    ~RunningServer() {
        Stop();
        std::filesystem::remove_all(options_.folder);
    }
    void Restart(double clockAhead = 0, const std::function<void()>& meanwhile = [] {}) {
        options_.clockAhead += clockAhead;
        Stop();
        meanwhile();
        Start();
    }
    std::string Url() const { return "http://127.0.0.1:" + std::to_string(server_->Port()); }
    int Port() const { return server_->Port(); }
    const std::string& Folder() const { return options_.folder; }
    std::string PublicKey() const { return server_->PublicKey(); }
    // The data, for a look or a change from outside
    Server::Database Data() const { return Server::Database(options_.folder + "/server.db"); }
    double ClockAhead() const { return options_.clockAhead; }
    // Until it has done once more what it does by itself each second. That takes longer on a busy machine.
    void PassSecond() {
        for (const int until = seconds_ + 2; seconds_ < until;) usleep(1000);  // one may be under way
    }
    std::atomic<bool> resting = false;  // it does nothing by itself
    double Busy() {  // seconds that it has worked: on a busy machine that says more than the clock
        clockid_t clock;
        timespec time{};
        pthread_getcpuclockid(serving_.native_handle(), &clock);
        clock_gettime(clock, &time);
        return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    }

  private:
    void Start() {
        // Not here: this thread may have a player.
        server_ = std::async(std::launch::async, [this] {
                      return std::make_unique<Server::GameServer>(options_);
                  }).get();
        serving_ = std::thread([this] { server_->Run(); });
    }
    void Stop() {
        server_->Stop();
        serving_.join();
        server_.reset();
    }
    const FreePort door_;
    std::atomic<int> seconds_ = 0;
    Server::Options options_;
    std::unique_ptr<Server::GameServer> server_;
    std::thread serving_;
};

// A car that nobody has offered yet, as a phone writes it: with `more` members
inline std::string NewCarJson(int32_t model = 7, const std::string& more = "") {
    static std::atomic<int32_t> id = 100;
    return R"({"id":)" + std::to_string(++id) + R"(,"year":2012,"cond":60,"mileage":50000,"model":)" +
           std::to_string(model) + more + "}";
}

class FakePhone {
  public:
    FakePhone(RunningServer& server, const std::string& name) : server_(server), name_(name) { Login(); }
    ~FakePhone() { HangUp(); }

    NMeRes Login() {
        key_ = Engine::Crypto::RandomBytes(32);
        std::string lockedIn;
        token_.clear();
        NGuestReq request{.hw = hw, .firstName = name_, .lastName = "Орлов", .terms = 2};
        (inTheOpen ? lockedIn : request.deviceId) = device_;
        const auto secret = Engine::Crypto::RsaOaep(key_ + lockedIn, server_.PublicKey(), "AQAB");
        request.ek = Engine::Crypto::Base64(*secret);
        auto call = Send("POST", "/api/auth/guest", Engine::Json::Write(request));
        EXPECT_TRUE(SignedByServer(*call)) << "refusals too";
        auto reply = Read<NMeRes>(call);
        EXPECT_EQ(reply.sec, reply.ok ? 1 : 0);
        token_ = reply.token;
        counter_ = 0;
        if (reply.player) id = reply.player->id;
        return reply;
    }

    template <class Res>
    Res Get(const std::string& path) {
        return Read<Res>(Send("GET", path, ""));
    }
    template <class Res = NRes, class Body = NEmpty>
    Res Post(const std::string& path, const Body& body = {}) {
        return Read<Res>(Send("POST", path, Engine::Json::Write(body)));
    }
    // With money taken for it; `op` again is the same operation again.
    template <class Res, class Body>
    Res Pay(const std::string& path, const Body& body, int64_t paid, const std::string& op = NewOp()) {
        return Read<Res>(Send("POST", path, Engine::Json::Write(body),
                              {{"X-Op", op}, {"X-Paid", std::to_string(paid)}, {"X-Cb", "0"}}));
    }
    static std::string NewOp() { return Engine::Crypto::Guid().substr(0, 20); }

    Engine::Http::CallPtr Send(const std::string& method, const std::string& path, const std::string& body,
                               Engine::Http::Headers headers = {}) {
        // On a busy machine an answer may take long, most of all when hundreds of phones ask.
        Engine::Http::Request request{
            .method = method, .url = server_.Url() + path, .headers = headers, .timeout = 300};
        request.body = body;
        if (version != "") request.headers.emplace_back("X-Version", version);
        if (!token_.empty()) {
            request.headers.emplace_back("X-Token", token_);
            request.headers.emplace_back(
                "X-Sig", Sec::Sign(key_, Sec::Kid(key_), method, path,
                                   Engine::Clock::UtcMs() / 1000 + int64_t(server_.ClockAhead()) + clockError,
                                   repeatCounter ? counter_ : ++counter_, body));
        }
        said = request;
        return Ask(request);
    }
    static Engine::Http::CallPtr Ask(const Engine::Http::Request& request) {
        auto call = Engine::Http::Send(request);
        // Ever longer: hundreds that look all the time would keep the whole machine busy.
        for (useconds_t pause = 50; !call->Done(); pause = std::min(pause * 5 / 4, 5000u)) usleep(pause);
        return call;
    }
    bool SignedByServer(const Engine::Http::Call& call) const {
        return call.Header("X-Rsig") == Sec::SignAnswer(key_, call.Header("X-Now"), call.Body());
    }

    // Live events
    void Listen() {
        HangUp();
        socket_ = Engine::Http::MakeSocket(20);
        auto url = "ws" + server_.Url().substr(4) + "/ws?token=" + token_;
        ASSERT_TRUE(socket_->Connect(url, 5, {}));
        listening_ = std::thread([this] {
            while (auto message = socket_->Receive()) {
                auto event = Engine::Json::Read<NEvt>(message->data).value_or(NEvt());
                if (event.type == "lot") continue;  // the state's auctions never rest
                std::lock_guard lock(guard_);
                heard_.push_back(std::move(event));
                more_.notify_one();
            }
        });
    }
    void HangUp() {
        if (!socket_) return;
        socket_->Cancel();
        listening_.join();
        socket_.reset();
    }
    NEvt Hear() {  // the next one; an empty one when there is none
        std::unique_lock lock(guard_);
        if (!more_.wait_for(lock, std::chrono::seconds(60), [&] { return !heard_.empty(); })) return {};
        NEvt event = heard_.front();
        heard_.erase(heard_.begin());
        return event;
    }
    bool Silent() {
        std::unique_lock lock(guard_);
        return !more_.wait_for(lock, std::chrono::milliseconds(50), [&] { return !heard_.empty(); });
    }

    const std::string& Token() const { return token_; }

    int64_t id = 0;
    std::string hw;          // what tells its machine from others
    bool inTheOpen = false;  // others can read what it sends
    int64_t clockError = 0;  // seconds
    bool repeatCounter = false;
    std::string version = "1.0";
    Engine::Http::Request said;  // the last thing, as others on its network hear it

  private:
    template <class Res>
    Res Read(const Engine::Http::CallPtr& call) {
        auto reply = Engine::Json::Read<Res>(call->Body());
        if (reply) return *reply;
        Res none;
        none.error = "HTTP " + std::to_string(call->Status()) + " " + call->Error();
        return none;
    }

    RunningServer& server_;
    std::string name_, device_ = Engine::Crypto::Guid(), key_, token_;
    int64_t counter_ = 0;
    std::unique_ptr<Engine::Http::Socket> socket_;
    std::thread listening_;
    std::mutex guard_;
    std::condition_variable more_;
    std::vector<NEvt> heard_;
};
