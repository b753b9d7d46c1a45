// GameServer: the local game server. It keeps accounts and what players share, makes every paid operation
// take effect once, and pushes live events. Rules that a phone decides for itself are not here.
//
// A feature brings its routes in a file of its own:
//
//     void AddSimRoutes(Routes& routes) {
//         routes.Post<NSimReq, NSimRes>("/api/sim/close", [](Call& call, const NSimReq& body, NSimRes& reply)
//         {
//             if (!Own(call, body.id)) throw Refuse("Это не ваш номер");
//             ...
//         });
//     }
//
// A POST runs in one transaction: after Refuse, or any other exception, nothing has changed and nothing is
// pushed. Paid operations are on the disk before they are answered; a route that hands out money or goods in
// another way asks for the same with Transaction::Safe.
#pragma once
#include <bitset>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <vector>

#include "Engine/Json.h"
#include "Net/Net.h"
#include "Net/WireChat.h"
#include "Net/WirePlayers.h"
#include "server/Database.h"
#include "server/Listener.h"
#include "server/RateLimits.h"

namespace Server {

constexpr int64_t MostMoney = 1'000'000'000'000'000;  // no honest sum comes near it
constexpr size_t LongestOperation = 40;  // of the ids of paid operations; the phones send 20 characters

class GameServer;

// The answer is no, with a sentence for the player or a code word.
struct Refuse : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// The same with status 404, for what is asked for by phones that show pictures.
struct NotFound : Refuse {
    using Refuse::Refuse;
};

// One request and all that its route may use.
struct Call {
    GameServer& server;
    Database& db;
    const HttpRequest& http;
    int64_t me = 0;    // the account that asks; 0 on open routes without a session
    std::string arg;   // what stands in place of {} in the route
    int64_t paid = 0;  // money the phone has taken for this, from "X-Paid"
    int64_t now = 0;   // server time, Unix seconds

    std::string Query(const std::string& name) const;
    int64_t QueryNumber(const std::string& name) const;
    bool FromThisMachine() const { return http.from.starts_with("127.") || http.from == "::1"; }
    // To phones that are connected, after the transaction has been written.
    void Push(int64_t account, NEvt event) { Push(std::vector{account}, std::move(event)); }
    void Push(std::vector<int64_t> accounts, NEvt event);
    // So many times in so many seconds, for each account (on open routes: for each address).
    void Limit(const std::string& what, int count, double seconds, const std::string& refusal = TooFast);
    static constexpr auto TooFast = "Не так быстро";  // the phones know this text and try again

    std::vector<std::pair<std::vector<int64_t>, NEvt>> pushes;
};

class Routes {
  public:
    using Handler = std::function<std::string(Call&, const std::string& body)>;  // gives the reply's JSON
    enum class Access { Session, Open };                                         // Open: without a login too

    template <class Res>
    void Get(const std::string& path, std::function<void(Call&, Res&)> run, Access access = Access::Session) {
        Add("GET", path, {access}, [run](Call& call, const std::string&) {
            Res reply;
            reply.ok = true;
            run(call, reply);
            return Engine::Json::Write(reply);
        });
    }
    template <class Req, class Res>
    void Post(const std::string& path, std::function<void(Call&, const Req&, Res&)> run,
              Access access = Access::Session, Transaction::Durability durability = Transaction::Fast) {
        Add("POST", path, {access, durability}, [run](Call& call, const std::string& body) {
            auto request = Engine::Json::Read<Req>(body);
            if (!request) throw Refuse("Запрос не разобран");
            Res reply;
            reply.ok = true;
            run(call, *request, reply);
            return Engine::Json::Write(reply);
        });
    }

    struct Terms {
        Access access = Access::Session;
        Transaction::Durability durability = Transaction::Fast;
    };
    // Bytes as they are, for everybody: pictures.
    void GetBytes(const std::string& path, std::function<std::string(Call&)> run) {
        Add("GET", path, Terms{Access::Open}, [run](Call& call, const std::string&) { return run(call); });
    }

    struct Route {
        std::string method, before, after;  // the path around {}; both parts literal
        bool hasArg = false;
        Terms terms;
        Handler handler;
    };
    const Route* Find(const std::string& method, const std::string& path, std::string& arg) const;

  private:
    void Add(const std::string& method, const std::string& path, const Terms& terms, Handler handler);
    std::unordered_map<std::string, Route> exact_;
    std::vector<Route> patterns_;
};

struct Session {
    int64_t account = 0;
    std::string key, kid;   // empty: an unsigned session
    int64_t notBefore = 0;  // of signatures: what was used before a restart is not known any more

    // Counters of signed requests: each is taken once. Requests run side by side and arrive out of order.
    bool Take(int64_t counter);

  private:
    static constexpr int64_t Window = 4096;
    int64_t highest_ = 0;
    std::bitset<Window> taken_;  // by counter modulo Window
};

struct Options {
    std::string folder;
    std::string address = "127.0.0.1";
    int port = 5080;
    double clockAhead = 0;                    // seconds, for tests
    std::function<void(Routes&)> moreRoutes;  // of a test
};

class GameServer {
  public:
    explicit GameServer(const Options& options);
    ~GameServer();
    int Port() const { return listener_.Port(); }
    void Run() { listener_.Run(); }
    void Stop() { listener_.Stop(); }

    int64_t NowMs() const;
    std::string PublicKey() const;  // the RSA modulus in Base64, which the phones need
    std::string Setting(const std::string& key, const std::string& fallback = "");
    void SetSetting(const std::string& key, const std::string& value);

    // Sessions. A token is shown once, in the reply to a login; only its hash is kept.
    std::string StartSession(int64_t account, int32_t& sec);
    void EndSessions(int64_t account);  // its socket too, after what has been pushed already
    Session* FindSession(const std::string& token);

    bool Online(int64_t account) const { return listener_.Connected(account); }
    int OnlineCount() const { return listener_.Sockets(); }
    std::vector<int64_t> OnlineAccounts() const { return listener_.Keys(); }
    void Push(const std::vector<int64_t>& accounts, const NEvt& event);
    void Disconnect(int64_t account) { listener_.Close(account); }

    Database db;
    RateLimits limits;

  private:
    HttpReply Answer(const HttpRequest& request);
    void SendPushes(Call& call);
    void TakeOrders();
    std::string Obey(const std::string& order);               // the outcome, for whoever gave it
    void Work(const std::function<void(Call&)>& run);         // what no phone asked for, in one transaction
    void WorkOrThrow(const std::function<void(Call&)>& run);  // the same; by itself Work logs what goes wrong
    std::string Decide(Call& call, const std::string& path, Session* session, bool stale);
    void CheckVersion(const Call& call, const std::string& path);
    std::string RunRoute(Call& call, const Routes::Route& route);
    std::string RunOnce(Call& call, const Routes::Route& route, const std::string& operation);
    bool SignatureHolds(const HttpRequest& request, Session& session) const;
    std::string KeyOfLogin(const std::string& body) const;

    Options options_;
    int64_t started_;
    Listener listener_;
    Routes routes_;
    std::unordered_map<std::string, Session> sessions_;  // by hash of the token
    struct KeyPair;
    std::unique_ptr<KeyPair> keyPair_;
    std::string loginKey_;  // of the login being answered: its reply is signed with it, a refusal too
};

void CleanUp(Database& db, int64_t now);
// What the shell tells the running server: {"ban", "5", "60", "Спам"}. Both throw Refuse.
std::string CarryOut(Call& call, const std::vector<std::string>& words);
std::string GiveOrder(const std::string& folder, const std::vector<std::string>& words);
std::string OrderHelp();

// Puts an item into an account's inbox and tells its phone. This is how money and cars reach a player.
int64_t Deliver(Call& call, int64_t account, const std::string& kind, const std::string& title,
                int64_t amount, const std::string& payload = "", int64_t refId = 0);

void AddServiceRoutes(Routes& routes);  // version, status, operations, reports
void AddAccountRoutes(Routes& routes);  // logins, the own card, snapshots
void AddInboxRoutes(Routes& routes);
void AddPlayerRoutes(Routes& routes);    // profiles, search, rankings
void AddSimRoutes(Routes& routes);       // SIM cards and phone numbers
void AddTransferRoutes(Routes& routes);  // money between players
void AddChatRoutes(Routes& routes);
void AddSocialRoutes(Routes& routes);   // contacts, blocked players, dialogs
void AddRequestRoutes(Routes& routes);  // what players tell the staff
void AddSaveRoutes(Routes& routes);     // copies of the players' records
void AddLoginRoutes(Routes& routes);    // logins with a password
void AddWalletRoutes(Routes& routes);   // the ledger of the players' money
void AddPhotoRoutes(Routes& routes);
void AddPlateRoutes(Routes& routes);   // the registry of plates
void AddLotRoutes(Routes& routes);     // the state's auctions,
void TickLots(Call& call);             // which run by themselves
void AddMarketRoutes(Routes& routes);  // cars from player to player: listings,
void SellTooMany(Call& call);          // of which nobody keeps more than he may,
void AddNotaryRoutes(Routes& routes);  // and contracts,
void EndContracts(Call& call);         // some of which nobody signs

}  // namespace Server
