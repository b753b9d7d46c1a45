#include "server/GameServer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Http.h"
#include "Engine/Log.h"
#include "Engine/SharedClock.h"
#include "Engine/Strings.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Versions.h"
#include "Net/Wire/WireAccount.h"
#include "server/Features.h"

namespace Server {
namespace {

constexpr size_t ZipFrom = 600;       // bytes
constexpr int BurstOfRequests = 300;  // of one account, or of strangers from one address, in BurstTime
constexpr double BurstTime = 10;
constexpr auto ProcessorTime = "processor ";
// Operations are kept for long, and so they have a limit of their own. Nobody pays for more in a minute.
constexpr int MostOperations = 120;
constexpr double OperationTime = 60;
constexpr size_t LongestRecover = 1000;                   // bytes; a brand's own car needs 193
constexpr size_t LongestKept = 64 << 10;                  // bytes of their answers
constexpr int MostKept = 500;                             // of an account
constexpr int64_t OutcomeLasts = 60;                      // seconds, in the database
constexpr double LookForOrders = 0.3, CleanEvery = 3600;  // seconds

std::string Refusal(const std::string& why) {
    return R"({"ok":false,"error":)" + Engine::Json::Write(why) + "}";
}

std::string HttpDate(int64_t unix) {  // "Tue, 15 Nov 1994 08:12:31 GMT", in any language of the machine
    const auto time = static_cast<time_t>(unix);
    tm date{};
    gmtime_r(&time, &date);
    constexpr const char* days[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    constexpr const char* months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                      "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    char text[40];
    std::snprintf(text, sizeof text, "%s, %02d %s %d %02d:%02d:%02d GMT", days[date.tm_wday], date.tm_mday,
                  months[date.tm_mon], date.tm_year + 1900, date.tm_hour, date.tm_min, date.tm_sec);
    return text;
}

std::string Refusal(const Refuse& refusal) {
    return refusal.answer.empty() ? Refusal(std::string(refusal.what())) : refusal.answer;
}

// Of this thread, in seconds: on a busy machine the clock would blame players for what others do.
double ThreadTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

HttpReply NoSite() {
    return {404,
            {{"Content-Type", "text/plain; charset=utf-8"}},
            "Это сервер игры «Вендаро Авто». Чтобы играть на нём, запустите игру с этим адресом.\n"};
}

std::string PathOf(const std::string& target) { return target.substr(0, target.find('?')); }

// Where a driver steps the time, as much of it may pass in a moment as otherwise in hours.
void EveryOnClock(Listener& listener, double seconds, std::function<void()> work) {
    if (!Engine::Clock::Shared()) return listener.Every(seconds, std::move(work));
    constexpr double look = 0.005;
    const auto length = static_cast<int64_t>(seconds * 1000);
    listener.Every(look, [length, next = Engine::Clock::UtcMs() + length, work = std::move(work)]() mutable {
        if (Engine::Clock::UtcMs() < next) return;
        next = Engine::Clock::UtcMs() + length;
        work();
    });
}

}  // namespace

GameServer::GameServer(const Options& options)
    : folder_(options.folder),
      db(options.folder + "/server.db"),
      keeper_(options.folder + "/server.db"),
      options_(options),
      started_(NowMs() / 1000),
      sessions_(db, options.folder, started_),
      listener_(options.address, options.port) {
    for (auto& feature : Features())
        if (feature.tables) feature.tables(db);
    for (auto& feature : Features())
        for (auto add : feature.routes) add(routes_);
    if (options.moreRoutes) options.moreRoutes(routes_);
    const auto regularly = [this](double seconds, auto steps) {
        EveryOnClock(listener_, seconds, [=, this] {
            const auto work = [=, this] { WorkThrough(steps); };
            options_.regularly ? options_.regularly(seconds, work) : work();
        });
    };
    regularly(1, &Feature::eachSecond);
    WorkThrough(&Feature::eachMinute);
    regularly(60, &Feature::eachMinute);
    listener_.onRequest = [this](const HttpRequest& request) { return Answer(request); };
    listener_.workAhead = [this](HttpRequest& request) { return WorkAhead(request); };
    listener_.onLargeBody = [this](auto& head, auto bytes) { return ForLargeBody(head, bytes); };
    listener_.onSocket = [this](const HttpRequest& request) {
        Call call(*this, request);
        const auto path = PathOf(request.target);
        Session* session = path == "/ws" || path == "/vws" ? sessions_.Find(call.Query("token")) : nullptr;
        return SocketKey{path == "/vws" ? SocketKey::Voice : SocketKey::Events,
                         session ? session->account : 0};
    };
    listener_.onSocketOpened = [this](const SocketKey& key) {
        if (key.kind == SocketKey::Events) WorkThrough(&Feature::comes, key.key);
    };
    listener_.onSocketClosed = [this](const SocketKey& key) {
        if (key.kind != SocketKey::Events) return;
        WorkThrough(&Feature::goes, key.key);
        db.Run("UPDATE accounts SET seen = ? WHERE id = ?", NowMs() / 1000, key.key);
    };
    listener_.onMessage = [this](const SocketKey& key, std::string_view message, bool binary) {
        if (key.kind != SocketKey::Voice) return;  // over the other one phones only listen
        for (auto& feature : Features())
            if (feature.hears) feature.hears(*this, key.key, message, binary);
    };
    listener_.waitForDisk = [this] { return db.Flush(); };
    // Both wait for the disk, and need not do so here. Only when the log grows all the same its writer helps.
    db.Script("PRAGMA wal_autocheckpoint = 20000");  // pages
    listener_.EveryAside(1, [this] { keeper_.Script("PRAGMA wal_checkpoint(PASSIVE)"); });
    listener_.Every(LookForOrders, [this] { TakeOrders(); });
    EveryOnClock(listener_, CleanEvery, [this] { CleanAll(db, NowMs() / 1000); });
}
GameServer::~GameServer() = default;

int64_t GameServer::NowMs() const {
    return Engine::Clock::UtcMs() + static_cast<int64_t>(std::llround(options_.clockAhead * 1000));
}

std::string GameServer::Setting(const std::string& key, const std::string& fallback) {
    auto row = db.Find("SELECT value FROM settings WHERE key = ?", key);
    return row ? row.Text(0) : fallback;
}
void GameServer::SetSetting(const std::string& key, const std::string& value) {
    db.Run("INSERT OR REPLACE INTO settings(key, value) VALUES(?, ?)", key, value);
}

// ---- One request, in the order: session, signature, known operation, maintenance, version, route

// A browser, or a scanner, to which every answer but a 404 is a page that it has found. Phones tell their version.
bool GameServer::TakesUsForASite(const HttpRequest& request) const {
    std::string arg;
    return request.Header("x-version").empty() && !routes_.Find(request.method, PathOf(request.target), arg);
}

// A phone whose session we do not know learns that in the same words as with any other request.
Listener::LargeBody GameServer::ForLargeBody(const HttpRequest& head, uint64_t bytes) {
    if (TakesUsForASite(head)) return {"", NoSite()};
    std::string arg;
    const auto* route = routes_.Find(head.method, PathOf(head.target), arg);
    const bool open = route && route->terms.access == Routes::Access::Open;
    const auto* session = sessions_.Find(head.Header("x-token"));
    if (!open && !session) return {"", HttpReply{200, {}, std::string(Sec::Refusal)}};
    if (!route || bytes > route->terms.largest) return {"", Listener::TooLarge()};
    // The signature comes with the body: whoever has only heard a player's token must take no place of his.
    return {session ? std::to_string(session->account) + " " + head.from : head.from, {}};
}

// Only for who is known and has processor time left, and locks nothing: the answer refuses all others anyway.
std::function<void()> GameServer::WorkAhead(HttpRequest& request) {
    std::string arg;
    const auto* route = routes_.Find(request.method, PathOf(request.target), arg);
    const bool works = route && route->ahead && !request.body.starts_with(NLocked::Begin);
    const auto* session = works ? sessions_.Find(request.Header("x-token")) : nullptr;
    if (!session || !HasTime(session->account)) return {};
    return [&request, work = route->ahead] {
        const double began = ThreadTime();
        request.ahead = work(request.body);
        request.aheadTime = ThreadTime() - began;
    };
}

void GameServer::WorkOrThrow(const std::function<void(Call&)>& run) {
    static const HttpRequest nobody;
    Call call(*this, nobody);
    Transaction all(db);
    run(call);
    all.Commit();
    SendPushes(call);
}

void GameServer::Work(const std::function<void(Call&)>& run) {
    Engine::Log::Guard("[Server]", [&] { WorkOrThrow(run); });
}

void GameServer::WorkThrough(std::vector<void (*)(Call&)> Feature::* steps) {
    for (auto& feature : Features())
        for (auto step : feature.*steps) Work(step);
    if (std::exchange(clockSetBack_, false)) WorkThrough(&Feature::clockSetBack);
}

void GameServer::WorkThrough(std::vector<void (*)(Call&, int64_t)> Feature::* steps, int64_t player) {
    for (auto& feature : Features())
        for (auto step : feature.*steps) Work([=](Call& call) { step(call, player); });
}

std::string GameServer::StartSession(const Call& call, int64_t account, int32_t& sec) {
    EndSessions(account);
    sec = call.secret.loginKey.empty() ? 0 : 1;
    return sessions_.Start(call, account);
}

void GameServer::EndSessions(int64_t account) {
    sessions_.End(account);
    Disconnect(account);
}

void GameServer::Disconnect(int64_t account) {
    for (auto kind : {SocketKey::Events, SocketKey::Voice}) listener_.Close({kind, account});
}

void GameServer::NeedOpen(int64_t player) {
    const auto note = db.Find("SELECT value FROM settings WHERE key = 'maintenance'");
    if (note && !db.Find("SELECT 1 FROM accounts WHERE id = ? AND role = 2", player))
        throw Refuse(NRes::Maintenance + std::string(":") + note.Text(0));
}

HttpReply GameServer::Answer(const HttpRequest& request) {
    if (TakesUsForASite(request)) return NoSite();
    const double began = ThreadTime() - request.aheadTime;
    HttpReply reply;
    Call call(*this, request);
    std::string path = PathOf(request.target), token = request.Header("x-token");
    auto& key = call.secret.answerKey;
    const bool login = path.starts_with("/api/auth/"), locked = request.body.starts_with(NLocked::Begin);
    try {
        // Everybody waits while a key is read: that has its limit before the request itself is looked at.
        if ((login || locked) && !call.FromThisMachine()) call.Limit("keys", BurstOfRequests, BurstTime);
        if (locked) sessions_.OpenLetter(call);
        if (login) {  // it does not depend on the session before it
            token.clear();
            sessions_.OpenLogin(call);
        }
        Session* session = sessions_.Find(token);
        if (session && !locked) key = session->key;
        reply.body = Decide(call, path, session, !session && !token.empty());
    } catch (const Refuse& refusal) {
        call.pushes.clear();
        call.zipped.clear();
        reply.body = Refusal(refusal);
        reply.status = refusal.status;
    } catch (const std::exception& error) {
        call.pushes.clear();
        call.zipped.clear();
        Engine::Log::Exception("[Server] " + request.method + " " + path, error.what());
        reply.body = Refusal("Ошибка сервера. Попробуйте ещё раз");
        reply.status = 500;
    }
    SendPushes(call);
    reply.afterDisk = call.afterDisk;
    reply.loop = call.loop;
    if (reply.loop.bytes) return reply;

    std::string now = std::to_string(NowMs());
    reply.headers["X-Now"] = now;
    reply.headers["Date"] = HttpDate(NowMs() / 1000);
    reply.headers["Content-Type"] = "application/json; charset=utf-8";
    if (!key.empty()) {
        const auto signature = reply.headers["X-Rsig"] = Sec::SignAnswer(key, now, reply.body);
        reply.headers["X-Receipt"] = Sec::SignAnswer(key, request.Header("x-sig"), signature);
    }
    if (reply.body.size() > ZipFrom && request.Header("accept-encoding").find("gzip") != std::string::npos) {
        reply.body = call.zipped.empty() ? Engine::Crypto::Gzip(reply.body) : call.zipped;
        reply.headers["Content-Encoding"] = "gzip";
    }
    PayTime(call, began);
    return reply;
}

// All wait while one request is worked on. Whoever asks for the heaviest without pause waits, too.
bool GameServer::HasTime(int64_t account) {
    const double now = static_cast<double>(NowMs()) / 1000;
    return limits.Has(ProcessorTime + std::to_string(account), options_.processorTime, BurstTime, now);
}
void GameServer::NeedTime(const Call& call) {
    if (call.me && !HasTime(call.me)) throw Refuse(NRes::TooFast);
}
void GameServer::PayTime(const Call& call, double began) {
    const double now = static_cast<double>(NowMs()) / 1000;
    if (call.me)
        limits.Pay(ProcessorTime + std::to_string(call.me), ThreadTime() - began, options_.processorTime,
                   BurstTime, now);
}

// `stale`: the phone believes in a session that we do not know.
std::string GameServer::Decide(Call& call, const std::string& path, Session* session, bool stale) {
    const Routes::Route* route = routes_.Find(call.http.method, path, call.arg);
    bool open = route && route->terms.access == Routes::Access::Open;
    if (stale || (!session && !open)) throw Refuse(NRes::NotLoggedIn);
    if (session) {
        if (!session->key.empty() && !sessions_.Signed(call.http, *session, call.now))
            throw Refuse(NRes::NotLoggedIn);
        call.me = session->account;
        session->askedAt = call.now;
    }
    // A look changes nothing and needs no number; its answer would only fill the disk.
    std::string operation = call.me && call.http.method == "POST" ? call.http.Header("x-op") : "";
    if (!operation.empty()) {
        // Refusals are kept, since the phone takes its money back on hearing one. This is none.
        if (!call.Within("requests", BurstOfRequests, BurstTime)) throw TooManyRequests();
        auto known =
            db.Find("SELECT answer FROM operations WHERE account = ? AND op = ?", call.me, operation);
        call.afterDisk = bool(known);
        if (known) return known.Text(0).empty() ? R"({"ok":true})" : known.Text(0);
    }
    // Logins ask themselves, when they know who it is.
    const bool tooOld = TooOld(call, path);
    if (tooOld || !path.starts_with("/api/auth/")) NeedOpen(call.me);
    if (tooOld) throw Refuse(NRes::TooOld);
    if (!route) throw Refuse("Эта возможность сервера ещё не готова");
    if (!operation.empty()) {  // money counts only where it counts once
        const auto told = Engine::Strings::ToInt(call.http.Header("x-paid")).value_or(0);
        call.paid_ = std::clamp<int64_t>(told, 0, MostMoney);
        return RunOnce(call, *route, operation);
    }
    if (call.me || !call.FromThisMachine()) call.Limit("requests", BurstOfRequests, BurstTime);
    NeedTime(call);
    return RunRoute(call, *route);
}

// Who asks only whether the server is there tells no version.
bool GameServer::TooOld(const Call& call, const std::string& path) {
    std::string version = call.http.Header("x-version"), least = Setting("min_version");
    return path != "/api/version" && !version.empty() && Net::CompareVersions(version, least) < 0;
}

std::string GameServer::Handle(Call& call, const Routes::Route& route) {
    if (call.me && route.method == "POST")
        for (auto& feature : Features())
            for (auto allow : feature.allows) allow(call, PathOf(call.http.target));
    auto answer = route.handler(call, call.Text());
    if (call.paid_ && !call.askedForPay_) {
        Engine::Log::Error("[Server] " + PathOf(call.http.target) +
                           " was paid for, and never asks for money");
        throw Refuse("За это не платят");
    }
    return answer;
}

// Looks have a transaction as well: the many small queries of one would else lock and unlock the file each.
std::string GameServer::RunRoute(Call& call, const Routes::Route& route) {
    Transaction all(db);
    std::string answer = Handle(call, route);
    all.Commit();
    call.afterDisk = route.terms.durability == Transaction::Safe;
    return answer;
}

// What a payment cost its player: the phones credit up to 3 % of it at once.
int64_t GameServer::CostOf(const Call& call) {
    if (call.paid_ < 1) return 0;
    const int64_t cashback = Engine::Strings::ToInt(call.http.Header("x-cb")).value_or(0);
    return call.paid_ - std::clamp<int64_t>(cashback, 0, call.paid_ / 100 * 3 + 3);
}

// Of older operations it is only known that they were applied. Refusals stay whole, for an empty answer means
// yes.
static void ForgetOldAnswers(Database& db, int64_t account) {
    constexpr auto answered = "FROM operations WHERE account = ? AND applied = 1 AND answer != '' ";
    static const auto oldest = std::string("SELECT time ") + answered + "ORDER BY time DESC LIMIT 1 OFFSET ?";
    if (const auto row = db.Find(oldest, account, MostKept))
        db.Run(
            "UPDATE operations SET answer = '' WHERE account = ? AND applied = 1 AND answer != '' AND time < "
            "?",
            account, row.Number(0));
}

// The answer of a paid operation is kept together with its effect: a repeat gets the same answer, and no
// effect. Both are on the disk before the phone hears of them. Refusals are kept too, for an earlier attempt
// may still be on its way when the phone has taken its money back.
std::string GameServer::RunOnce(Call& call, const Routes::Route& route, const std::string& operation) {
    if (operation.size() > LongestOperation) throw Refuse("Неверный номер операции");
    const auto recover = Engine::Http::Unescape(call.http.Header("x-recover"));
    if (recover.size() > LongestRecover) throw Refuse("Запрос слишком большой");
    call.afterDisk = true;
    auto keep = [&](const std::string& answer, bool applied) {
        const bool brief = applied && answer.size() > LongestKept;  // "" stands for a plain yes
        db.Run(
            "INSERT INTO operations(account, op, answer, applied, time, cost, recover, seq, visit) SELECT "
            "?1, ?, ?, ?, ?, ?, ?, ifnull(seq, 0), ifnull(visit, 0) FROM (SELECT 1) "
            "LEFT JOIN accounts ON id = ?1",
            call.me, operation, brief ? "" : answer, applied, call.now, applied ? CostOf(call) : 0,
            applied ? recover : "");
        return answer;
    };
    try {
        call.Limit("operations", MostOperations, OperationTime);
        NeedTime(call);
        Transaction all(db);
        std::string answer = keep(Handle(call, route), true);
        ForgetOldAnswers(db, call.me);
        all.Commit();
        return answer;
    } catch (const Refuse& refusal) {
        call.pushes.clear();
        return keep(Refusal(refusal), false);
    }
}

void GameServer::SendPushes(Call& call) {
    for (auto& [accounts, event] : call.pushes) Push(accounts, event);
    call.pushes.clear();
}

void GameServer::TakeOrders() {
    struct Order {
        int64_t id;
        std::string words;
    };
    // An outcome may be a secret. Who asked for it reads it at once, or has gone.
    db.Run("DELETE FROM orders WHERE outcome NOT NULL AND obeyed < ?", NowMs() / 1000 - OutcomeLasts);
    std::vector<Order> orders;
    for (auto row = db.Find("SELECT id, words FROM orders WHERE outcome IS NULL"); row; row.Next())
        orders.push_back({row.Number(0), row.Text(1)});
    for (auto& order : orders)
        db.Run("UPDATE orders SET outcome = ?, obeyed = ? WHERE id = ?", Obey(order.words), NowMs() / 1000,
               order.id);
}

std::string GameServer::Obey(const std::string& order) {
    std::string outcome;
    try {
        const auto words = Engine::Json::Read<std::vector<std::string>>(order).value();
        WorkOrThrow([&](Call& call) { outcome = CarryOut(call, words); });
    } catch (const std::exception& error) {
        outcome = error.what();
    }
    return outcome;
}

void GameServer::Push(const std::vector<int64_t>& accounts, const NEvt& event) {
    auto message = std::make_shared<const std::string>(Engine::Json::Write(event));
    for (int64_t account : accounts) listener_.Push({SocketKey::Events, account}, message);
}

}  // namespace Server
