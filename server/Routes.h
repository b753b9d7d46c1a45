// Routes: the functions that answer the phones' requests, and what each finds in a request.
//
// A feature brings its routes in a file of its own:
//
//     void AddSimRoutes(Routes& routes) {
//         routes.Post<NSimReq, NSimRes>("/api/sim/close", [](Call& call, const NSimReq& body, NSimRes& reply) {
//             if (!Own(call, body.id)) throw Refuse("Это не ваш номер");
//             ...
//         });
//     }
//
// A request runs in one transaction: after Refuse, or any other exception, nothing has changed and nothing is
// pushed. Paid operations are on the disk before they are answered; a route that hands out money or goods in
// another way, or takes back what others rely on, asks for the same with Transaction::Safe.
//
// A phone takes the money before it asks. The route says what it costs; money that no route asked for is
// refused, and goes back.
//
//     call.Costs(NSimReq::Price);
#pragma once
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <vector>

#include "Engine/Json.h"
#include "Game/Money/Econ.h"
#include "Game/Time/Moscow.h"
#include "Net/Link/Net.h"
#include "Net/Wire/WireChat.h"
#include "server/Database.h"
#include "server/Listener.h"
#include "server/Sample.h"

namespace Server {

using Econ::MostMoney;
constexpr size_t LongestOperation = 40;  // of the ids of paid operations; the phones send 20 characters

using Game::MidnightInMoscow, Game::MoscowAhead, Game::MoscowDay, Game::MoscowWeek, Game::SecondsOfDay;

class GameServer;

// The answer is no, with a sentence for the player or a code word.
struct Refuse : std::runtime_error {
    using std::runtime_error::runtime_error;
    Refuse(const std::string& why, std::string answer) : runtime_error(why), answer(std::move(answer)) {}
    std::string answer;  // the reply's JSON, when it tells more than why
    int status = 200;    // of HTTP: the phones read the sentence
};

// The same for pictures and voices, where a sentence would be taken for one.
struct NotFound : Refuse {
    explicit NotFound(const std::string& why) : Refuse(why) { status = 404; }
};
struct Forbidden : Refuse {
    explicit Forbidden(const std::string& why) : Refuse(why) { status = 403; }
};
struct WrongPrice : Refuse {
    explicit WrongPrice(int64_t price) : Refuse("Цена изменилась — откройте ещё раз"), price(price) {}
    int64_t price;  // the right one
};
// To phones this is as good as no answer: what became of the request they find out later.
struct TooManyRequests : Refuse {
    TooManyRequests() : Refuse("Слишком много запросов") { status = 429; }
};

// What a request has told to us alone, see Sessions.h
struct Secret {
    std::optional<std::string> text;  // its own, when it came locked
    std::string answerKey;            // our answer is signed with it, a refusal too
    std::string loginKey;             // of the session that begins
    std::string device;               // an older phone's id, when it came locked in with a key
};

// One request and all that its route may use.
struct Call {
    Call(GameServer& server, const HttpRequest& http);

    GameServer& server;
    Database& db;
    const HttpRequest& http;
    int64_t me = 0;          // the account that asks; 0 on open routes without a session
    std::string arg;         // what stands in place of {} in the route
    int64_t now = 0;         // server time, Unix seconds
    bool afterDisk = false;  // the answer is given when all that was written is on the disk
    Loop loop;               // the answer, when it is sound without an end
    std::string zipped;      // the answer once more, where a route keeps it ready for many
    Secret secret;

    const std::string& Text() const { return secret.text ? *secret.text : http.body; }
    std::string Query(const std::string& name) const;
    int64_t QueryNumber(const std::string& name) const;
    bool FromThisMachine() const { return http.from.starts_with("127.") || http.from == "::1"; }
    void Costs(int64_t price);  // throws Refuse when another sum was paid
    int64_t Paid();             // for the few whose price may differ from it
    // To phones that are connected, after the transaction has been written.
    void Push(int64_t account, NEvt event) { Push(std::vector{account}, std::move(event)); }
    void Push(std::vector<int64_t> accounts, NEvt event);
    // So many times in so many seconds, for each account (on open routes: for each address). `cost`: bytes,
    // or whatever else is counted.
    void Limit(const std::string& what, int count, double seconds, const std::string& refusal = NRes::TooFast,
               double cost = 1);
    bool Within(const std::string& what, int count, double seconds,
                double cost = 1);  // false: it is too much

    std::vector<std::pair<std::vector<int64_t>, NEvt>> pushes;

  private:
    friend GameServer;
    int64_t paid_ = 0;          // money the phone has taken for this, from "X-Paid"
    bool askedForPay_ = false;  // the route knows of it
};

class Routes {
  public:
    struct Route;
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
    Route& Post(const std::string& path, std::function<void(Call&, const Req&, Res&)> run,
                Access access = Access::Session, Transaction::Durability durability = Transaction::Fast,
                size_t largest = 0) {
        const Terms terms{access, durability, largest ? largest : UsualBody(access)};
        auto& route = Add("POST", path, terms, [run](Call& call, const std::string& body) {
            auto request = Engine::Json::Read<Req>(body);
            if (!request) throw Refuse("Запрос не разобран");
            Res reply;
            reply.ok = true;
            run(call, *request, reply);
            return Engine::Json::Write(reply);
        });
        route.sample = Sample<Req>;
        return route;
    }

    // All wait while one request is read: a route that takes larger bodies than others says so.
    static constexpr size_t UsualBody(Access access) { return (access == Access::Open ? 64 : 512) << 10; }
    struct Terms {
        Access access = Access::Session;
        Transaction::Durability durability = Transaction::Fast;
        size_t largest = UsualBody(Access::Open);  // bytes of a request's body
    };
    // Bytes as they are: pictures, voices. Those that are Open are for everybody who guesses their number.
    void GetBytes(const std::string& path, std::function<std::string(Call&)> run,
                  Access access = Access::Open) {
        Add("GET", path, Terms{access}, [run](Call& call, const std::string&) { return run(call); });
    }
    // What belongs to them stands in the query. The answer waits for the disk: the phone lets go of them
    // then.
    template <class Res>
    void PostBytes(const std::string& path, std::function<void(Call&, const std::string& bytes, Res&)> run,
                   size_t largest) {
        const Terms terms{Access::Session, Transaction::Safe, largest};
        Add("POST", path, terms, [run](Call& call, const std::string& bytes) {
            Res reply;
            reply.ok = true;
            run(call, bytes, reply);
            return Engine::Json::Write(reply);
        });
    }

    struct Route {
        std::string method, before, after;  // the path around {}; both parts literal
        bool hasArg = false;
        Terms terms;
        Handler handler;
        // Works on a request's body before the route runs, on another thread; the route finds the outcome in
        // call.http.ahead, or nothing when whoever asks has used up his processor time.
        std::string (*ahead)(const std::string& body) = nullptr;
        std::string (*sample)() = nullptr;  // what a request's body may hold; none for looks
    };
    const Route* Find(const std::string& method, const std::string& path, std::string& arg) const;
    void ForEach(const std::function<void(Route&)>& visit);  // for tests

  private:
    Route& Add(const std::string& method, const std::string& path, const Terms& terms, Handler handler);
    std::unordered_map<std::string, Route> exact_;
    std::vector<Route> patterns_;
};

// Puts an item into an account's inbox and tells its phone. This is how money and cars reach a player.
// The kind says what the phone does with it: "money" pays the amount; a feature's own kind does what it has
// told NetGame::OnItem, and one that it does not know yet waits for its update.
int64_t Deliver(Call& call, int64_t account, const std::string& kind, const std::string& title,
                int64_t amount, const std::string& payload = "", int64_t refId = 0);
// Money that comes again and again: what waits there already grows, so that nobody finds a hundred items in
// the morning.
void DeliverMore(Call& call, int64_t account, const std::string& title, int64_t amount, int64_t refId);
// The same for what the answer under way hands over to the asker itself: the item comes only if his record
// loses it. Returns its id, which the answer tells.
int64_t Handed(Call& call, const std::string& kind, const std::string& title, int64_t amount,
               const std::string& payload);

}  // namespace Server
