// Net: requests to the game server. Screens take Answer and ServerAction (UI/Online/), which stand on it.
//
//     Net::Get<NListingsRes>("/api/market?page=1", [=](auto reply) {
//         if (!reply->ok) return Phone::I->Toast(reply->error, true);
//         Show(reply->listings);
//     });
//
// The callback runs on the main thread, exactly once, always with a reply; a failure is a reply whose ok is
// false and whose error is a text for the player. A request refused before sending answers inside the call.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <typeinfo>

#include "Engine/Event.h"
#include "Engine/Json.h"

struct NRes {
    bool ok = false;
    std::string error;
    bool same = false;  // set here, whatever was sent: the body equals the one of last time
    FIELDS(ok, error, same)

    // Refusals that phones understand, as the server words them. Those of one feature stand in its replies' records.
    static constexpr auto TooFast = "Не так быстро";
    static constexpr auto NotLoggedIn = "auth";
    static constexpr auto TooOld = "update";
    static constexpr auto Maintenance = "maintenance";  // and why: "maintenance:Переезд"

    // Whose word the reply is; set here, never sent.
    enum class Word : uint8_t {
        Nobody,  // no answer, or none that can be trusted: what became of the request is unknown
        Door,    // turned away before the route: not logged in, maintenance, an old version
        Route,   // the route's own answer
    };
    Word word = Word::Nobody;
    bool proven = false;  // the server wrote it, nobody on the way
    int32_t status = 0;   // of an HTTP error; 0 = there was none. Set here, never sent

    // Somebody on the way refused the request, as one with such a status will again.
    bool TurnedAway() const { return status / 100 == 4 && status != 408 && status != 429; }
    // The line, or the server, is in trouble: the same may go well later.
    bool Trouble() const { return word == Word::Nobody && !TurnedAway(); }
};
struct NEmpty {
    FIELDS()
};

namespace Net {

template <class T>
using Reply = std::shared_ptr<T>;
template <class T>
using Callback = std::function<void(Reply<T>)>;

// The untyped request behind the templates: T's reading is handed over as a function, which may run on a
// worker.
struct RawRequest {
    std::string method, path, body;
    bool hasBody = false;
    bool again = false;              // asked before, and not answered: it may have been carried out
    std::string op;                  // id of a paid operation,
    int64_t paid = 0, cashback = 0;  // the money taken for it and what came back of that
    std::string recover;             // by which the app restores what it brings
    bool goods = false;              // a car or a plate leaves with it: the record's copy knows of it first
    std::string type;                // name of the reply's type
    std::function<std::shared_ptr<NRes>(const std::string& json)> read;  // none for broken text
    std::function<std::shared_ptr<NRes>()> make;
    std::function<void(NRes&)> arrived;  // once, on the main thread, before anybody sees the reply
    std::function<void(std::shared_ptr<NRes>)> done;
};
void Send(RawRequest request);
// The money comes back with refundTitle when the server refuses.
void SendPaid(RawRequest request, int64_t refund, const std::string& refundTitle, const std::string& recover);

template <class T>
RawRequest MakeRequest(const char* method, const std::string& path, Callback<T> callback) {
    RawRequest r;
    r.method = method;
    r.path = path;
    r.type = typeid(T).name();
    r.make = [] { return std::make_shared<T>(); };
    r.read = [](const std::string& json) -> std::shared_ptr<NRes> {
        auto value = Engine::Json::Read<T>(json);
        return value ? std::make_shared<T>(std::move(*value)) : nullptr;
    };
    if constexpr (requires(T reply) { reply.Arrived(); })
        r.arrived = [](NRes& reply) { static_cast<T&>(reply).Arrived(); };
    if (callback) r.done = [callback](auto reply) { callback(std::static_pointer_cast<T>(reply)); };
    return r;
}

template <class T>
void Get(const std::string& path, Callback<T> callback) {
    Send(MakeRequest<T>("GET", path, std::move(callback)));
}
template <class T, class Body = NEmpty>
void Post(const std::string& path, const Body& body, Callback<T> callback = {}) {
    auto r = MakeRequest<T>("POST", path, std::move(callback));
    r.body = Engine::Json::Write(body);
    r.hasBody = true;
    Send(std::move(r));
}
// For money that the caller has just taken, in the same step and without a save in between (see PaidOps.h).
// A reply whose word is Nobody's leaves the outcome open.
template <class T, class Body = NEmpty>
void PostPaid(const std::string& path, const Body& body, int64_t refund, const std::string& refundTitle,
              Callback<T> callback = {}, const std::string& recover = "") {
    auto r = MakeRequest<T>("POST", path, std::move(callback));
    r.body = Engine::Json::Write(body);
    r.hasBody = true;
    SendPaid(std::move(r), refund, refundTitle, recover);
}

// Stores the reply in the caller's cache; false only when nothing changed since last time.
template <class T>
bool Fresh(Reply<T>& cache, const Reply<T>& reply) {
    bool unchanged = reply && reply->same && reply == cache;
    cache = reply;
    return !unchanged;
}

extern Engine::Event<> Changed;  // the connection state shown to the player

// Once at the program's start, before the phone exists. Without it the game plays alone: the model keeps
// its own time and every request fails at once.
void Start();
void Init();  // the object that carries requests, live events and periodic work, when it does not exist yet
extern Engine::Event<> Begun;  // it was made: what was under way before has ended without an answer
bool Ready();                  // connected, logged in, with a session
std::string NeedOnline();      // empty, or why there is no server now

}  // namespace Net
