// GameServer: the local game server. It keeps accounts and what players share, makes every paid operation
// take effect once, and pushes live events. Rules that a phone decides for itself are not here.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "Net/Wire/WireChat.h"
#include "Net/Wire/WirePlayers.h"
#include "server/Database.h"
#include "server/FolderLock.h"
#include "server/Listener.h"
#include "server/RateLimits.h"
#include "server/Routes.h"
#include "server/Sessions.h"

namespace Server {

struct Feature;

struct Options {
    std::string folder;
    std::string address = "127.0.0.1";
    int port = 5080;
    double clockAhead = 0;                    // seconds, for tests
    double processorTime = 1;                 // seconds of it that an account may use in ten
    std::function<void(Routes&)> moreRoutes;  // of a test
    // The same: what the server does by itself each so many seconds; a test may leave it out.
    std::function<void(double seconds, const std::function<void()>& work)> regularly;
};

class GameServer {
  public:
    explicit GameServer(const Options& options);
    ~GameServer();
    int Port() const { return listener_.Port(); }
    void Run() { listener_.Run(); }
    void Stop() { listener_.Stop(); }

    int64_t NowMs() const;
    int64_t Started() const { return started_; }                     // Unix seconds
    std::string PublicKey() const { return sessions_.PublicKey(); }  // which the phones need
    std::string Setting(const std::string& key, const std::string& fallback = "");
    void SetSetting(const std::string& key, const std::string& value);

    // The clock was ahead, and is right again: after the present work all features do what they have to then, see
    // clockSetBack.
    void GoOnFromNow() { clockSetBack_ = true; }

    // Throws Refuse while the game is closed to all but the staff.
    void NeedOpen(int64_t player);

    std::string StartSession(const Call& call, int64_t account, int32_t& sec);
    void EndSessions(int64_t account);  // its socket too, after what has been pushed already

    bool Online(int64_t account) const { return listener_.Connected({SocketKey::Events, account}); }
    bool Asks(int64_t account) const { return sessions_.Asks(account, NowMs() / 1000); }
    int OnlineCount() const { return listener_.Sockets(SocketKey::Events); }
    std::vector<int64_t> OnlineAccounts() const { return listener_.Keys(SocketKey::Events); }
    void Push(const std::vector<int64_t>& accounts, const NEvt& event);
    void Disconnect(int64_t account);

    // The line for voices, open while a phone needs it: bytes go out as they are.
    bool VoiceLine(int64_t account) const { return listener_.Connected({SocketKey::Voice, account}); }
    void PushVoice(int64_t account, const Listener::Message& bytes) {
        listener_.Push({SocketKey::Voice, account}, bytes);
    }

    // What a feature keeps in memory as long as this server runs: one T, made when it is first asked for.
    template <class T>
    T& Kept() {
        auto& thing = kept_[typeid(T)];
        if (!thing) thing = std::make_shared<T>();
        return *static_cast<T*>(thing.get());
    }

  private:
    FolderLock folder_;

  public:
    Database db;
    RateLimits limits;

  private:
    Database keeper_;  // of the thread that brings the database's log into its tables
    HttpReply Answer(const HttpRequest& request);
    bool TakesUsForASite(const HttpRequest& request) const;
    std::function<void()> WorkAhead(HttpRequest& request);
    Listener::LargeBody ForLargeBody(const HttpRequest& head, uint64_t bytes);
    void SendPushes(Call& call);
    void TakeOrders();
    std::string Obey(const std::string& order);               // the outcome, for whoever gave it
    void Work(const std::function<void(Call&)>& run);         // what no phone asked for, in one transaction
    void WorkOrThrow(const std::function<void(Call&)>& run);  // the same; by itself Work logs what goes wrong
    void WorkThrough(std::vector<void (*)(Call&)> Feature::* steps);
    void WorkThrough(std::vector<void (*)(Call&, int64_t)> Feature::* steps, int64_t player);
    std::string Decide(Call& call, const std::string& path, Session* session, bool stale);
    bool TooOld(const Call& call, const std::string& path);      // the phone's version
    std::string Handle(Call& call, const Routes::Route& route);  // unless a feature forbids it
    std::string RunRoute(Call& call, const Routes::Route& route);
    std::string RunOnce(Call& call, const Routes::Route& route, const std::string& operation);
    static int64_t CostOf(const Call& call);
    bool HasTime(int64_t account);
    void NeedTime(const Call& call);
    void PayTime(const Call& call, double began);

    Options options_;
    int64_t started_;
    bool clockSetBack_ = false;
    Sessions sessions_;
    Listener listener_;
    Routes routes_;
    std::unordered_map<std::type_index, std::shared_ptr<void>> kept_;
};

// What the shell tells the running server: {"ban", "5", "60", "Спам"}
std::string CarryOut(Call& call, const std::vector<std::string>& words);  // throws Refuse
std::string GiveOrder(const std::string& folder, const std::vector<std::string>& words);
std::string OrderHelp();

}  // namespace Server
