#include "server/GameServer.h"

#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Http.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Net/Sec.h"
#include "server/KeyPair.h"
#include "server/Schema.h"

namespace Server {
namespace {

constexpr int64_t OldestSignature = 600;  // seconds; one from the future is a phone whose clock runs ahead
constexpr int64_t CounterWindow = 4096;   // requests run side by side and arrive out of order
constexpr size_t ZipFrom = 600;           // bytes

std::string Refusal(const std::string& why) {
    NRes reply;
    reply.error = why;
    return R"({"ok":false,"error":)" + Engine::Json::Write(reply.error) + "}";
}

std::string PathOf(const std::string& target) { return target.substr(0, target.find('?')); }

}  // namespace

std::string Call::Query(const std::string& name) const {
    size_t at = http.target.find('?');
    if (at == std::string::npos) return "";
    for (auto& item : Engine::Strings::Split(http.target.substr(at + 1), "&"))
        if (item.rfind(name + "=", 0) == 0)
            return Engine::Http::Unescape(Engine::Strings::Replace(item.substr(name.size() + 1), "+", " "));
    return "";
}

int64_t Call::QueryNumber(const std::string& name) const {
    return Engine::Strings::ToInt(Query(name)).value_or(0);
}
void Call::Push(int64_t account, NEvt event) { pushes.emplace_back(account, std::move(event)); }

void Routes::Add(const std::string& method, const std::string& path, Access access, Handler handler) {
    size_t hole = path.find("{}");
    Route route{method, path.substr(0, hole), "", hole != std::string::npos, access, std::move(handler)};
    if (!route.hasArg) {
        exact_[method + path] = std::move(route);
    } else {
        route.after = path.substr(hole + 2);
        patterns_.push_back(std::move(route));
    }
}

const Routes::Route* Routes::Find(const std::string& method, const std::string& path,
                                  std::string& arg) const {
    if (auto found = exact_.find(method + path); found != exact_.end()) return &found->second;
    for (auto& route : patterns_) {
        size_t fixed = route.before.size() + route.after.size();
        if (route.method != method || path.size() <= fixed ||
            path.compare(0, route.before.size(), route.before) ||
            path.compare(path.size() - route.after.size(), std::string::npos, route.after))
            continue;
        arg = Engine::Http::Unescape(path.substr(route.before.size(), path.size() - fixed));
        if (arg.find('/') == std::string::npos) return &route;
    }
    return nullptr;
}

GameServer::GameServer(const Options& options)
    : db(options.folder + "/server.db"), options_(options), listener_(options.address, options.port) {
    CreateTables(db);
    keyPair_ = std::make_unique<KeyPair>(options.folder);
    AddServiceRoutes(routes_);
    AddAccountRoutes(routes_);
    AddInboxRoutes(routes_);
    if (options.moreRoutes) options.moreRoutes(routes_);
    listener_.onRequest = [this](const HttpRequest& request) { return Answer(request); };
    listener_.onSocket = [this](const HttpRequest& request) {
        Call call{*this, db, request};
        Session* session = FindSession(call.Query("token"));
        return session ? session->account : 0;
    };
}
GameServer::~GameServer() = default;

int64_t GameServer::NowMs() const {
    return Engine::Clock::UtcMs() + static_cast<int64_t>(std::llround(options_.clockAhead * 1000));
}

std::string GameServer::PublicKey() const { return keyPair_->Modulus(); }

std::string GameServer::Setting(const std::string& key, const std::string& fallback) {
    auto row = db.Find("SELECT value FROM settings WHERE key = ?", key);
    return row ? row.Text(0) : fallback;
}
void GameServer::SetSetting(const std::string& key, const std::string& value) {
    db.Run("INSERT OR REPLACE INTO settings(key, value) VALUES(?, ?)", key, value);
}

// ---- Sessions

std::string GameServer::StartSession(int64_t account, const std::string& encryptedKey, int32_t& sec) {
    EndSessions(account);
    Session session;
    session.account = account;
    session.key = keyPair_->Decrypt(encryptedKey);
    if (session.key.size() != 32) session.key.clear();
    sec = session.key.empty() ? 0 : 1;
    if (sec) session.kid = Engine::Crypto::Hex(Engine::Crypto::Sha256(session.key)).substr(0, 8);
    std::string token = Engine::Crypto::Hex(Engine::Crypto::RandomBytes(24));
    std::string hash = Engine::Crypto::Hex(Engine::Crypto::Sha256(token));
    db.Run("INSERT INTO sessions(token, account, key, since) VALUES(?, ?, ?, ?)", hash, account, session.key,
           NowMs() / 1000);
    newestKey_ = session.key;
    sessions_[hash] = std::move(session);
    return token;
}

void GameServer::EndSessions(int64_t account) {
    std::erase_if(sessions_, [=](auto& entry) { return entry.second.account == account; });
    db.Run("DELETE FROM sessions WHERE account = ?", account);
}

Session* GameServer::FindSession(const std::string& token) {
    if (token.empty()) return nullptr;
    std::string hash = Engine::Crypto::Hex(Engine::Crypto::Sha256(token));
    if (auto known = sessions_.find(hash); known != sessions_.end()) return &known->second;
    auto row = db.Find("SELECT account, key FROM sessions WHERE token = ?", hash);
    if (!row) return nullptr;
    Session session;
    session.account = row.Number(0);
    session.key = row.Text(1);
    if (!session.key.empty())
        session.kid = Engine::Crypto::Hex(Engine::Crypto::Sha256(session.key)).substr(0, 8);
    return &(sessions_[hash] = std::move(session));
}

// ---- One request, in the order: session, signature, known operation, maintenance, version, route

HttpReply GameServer::Answer(const HttpRequest& request) {
    HttpReply reply;
    Call call{*this, db, request};
    call.now = NowMs() / 1000;
    std::string token = request.Header("x-token"), path = PathOf(request.target), key;
    newestKey_.clear();
    Session* session = FindSession(token);
    if (session) key = session->key;
    try {
        reply.body = Decide(call, path, session, token);
    } catch (const Refuse& refusal) {
        reply.body = Refusal(refusal.what());
    } catch (const std::exception& error) {
        Engine::Log::Exception("[Server] " + request.method + " " + path, error.what());
        reply.body = Refusal("Ошибка сервера. Попробуйте ещё раз");
        reply.status = 500;
    }
    if (!newestKey_.empty()) key = newestKey_;
    for (auto& [account, event] : call.pushes) Push(account, event);

    std::string now = std::to_string(NowMs());
    reply.headers["X-Now"] = now;
    reply.headers["Content-Type"] = "application/json; charset=utf-8";
    if (!key.empty()) {
        std::string message = "R\n" + now + "\n" + Engine::Crypto::Hex(Engine::Crypto::Sha256(reply.body));
        reply.headers["X-Rsig"] = Engine::Crypto::Hex(Engine::Crypto::HmacSha256(key, message));
    }
    if (reply.body.size() > ZipFrom && request.Header("accept-encoding").find("gzip") != std::string::npos) {
        reply.body = Engine::Crypto::Gzip(reply.body);
        reply.headers["Content-Encoding"] = "gzip";
    }
    return reply;
}

std::string GameServer::Decide(Call& call, const std::string& path, Session* session,
                               const std::string& token) {
    const Routes::Route* route = routes_.Find(call.http.method, path, call.arg);
    bool open = route && route->access == Routes::Access::Open;
    if (!session && (!open || !token.empty())) throw Refuse("auth");
    if (session) {
        bool login = path.rfind("/api/auth/", 0) == 0;  // logins are never signed
        if (!login && !session->key.empty() && !SignatureHolds(call.http, *session)) throw Refuse("auth");
        call.me = session->account;
    }
    std::string operation = call.http.Header("x-op");
    if (call.me && !operation.empty()) {
        auto known =
            db.Find("SELECT answer FROM operations WHERE account = ? AND op = ?", call.me, operation);
        if (known) return known.Text(0);
    }
    if (auto note = Setting("maintenance"); !note.empty()) throw Refuse("maintenance:" + note);
    if (path != "/api/version" && !path.ends_with("/status"))
        if (auto least = Setting("min_version");
            !least.empty() && VersionOrder(call.http.Header("x-version"), least) < 0)
            throw Refuse("update");
    if (!route) throw Refuse("Эта возможность сервера ещё не готова");
    call.paid = Engine::Strings::ToInt(call.http.Header("x-paid")).value_or(0);
    if (call.me && !operation.empty()) return RunOnce(call, *route, operation);
    return RunRoute(call, *route);
}

std::string GameServer::RunRoute(Call& call, const Routes::Route& route) {
    if (route.method == "GET") return route.handler(call, call.http.body);
    Transaction all(db);
    std::string answer = route.handler(call, call.http.body);
    all.Commit();
    return answer;
}

// The answer of a paid operation is kept together with its effect: a repeat gets the same answer, and no
// effect.
std::string GameServer::RunOnce(Call& call, const Routes::Route& route, const std::string& operation) {
    constexpr auto keep = "INSERT INTO operations(account, op, answer, applied, time) VALUES(?, ?, ?, ?, ?)";
    try {
        Transaction all(db);
        std::string answer = route.handler(call, call.http.body);
        db.Run(keep, call.me, operation, answer, 1, call.now);
        all.Commit();
        return answer;
    } catch (const Refuse& refusal) {
        call.pushes.clear();
        std::string answer = Refusal(refusal.what());
        db.Run(keep, call.me, operation, answer, 0, call.now);
        return answer;
    }
}

// "1.kid.ts.n.mac": each counter is taken once; an old signature is refused.
bool GameServer::SignatureHolds(const HttpRequest& request, Session& session) const {
    auto parts = Engine::Strings::Split(request.Header("x-sig"), ".");
    if (parts.size() != 5 || parts[0] != "1" || parts[1] != session.kid) return false;
    auto ts = Engine::Strings::ToInt(parts[2]), n = Engine::Strings::ToInt(parts[3]);
    if (!ts || !n || *ts < NowMs() / 1000 - OldestSignature) return false;
    std::string expected =
        Sec::Sign(session.key, session.kid, request.method, request.target, *ts, *n, request.body);
    if (!Engine::Crypto::SameSecret(expected, request.Header("x-sig"))) return false;
    if (*n <= session.highest - CounterWindow || !session.seen.insert(*n).second) return false;
    session.highest = std::max(session.highest, *n);
    if (session.seen.size() > 2 * CounterWindow)
        std::erase_if(session.seen, [&](int64_t old) { return old <= session.highest - CounterWindow; });
    return true;
}

void GameServer::Push(int64_t account, const NEvt& event) {
    listener_.Push(account, Engine::Json::Write(event));
}

}  // namespace Server
