// How a request reaches the server and what its reply becomes. Whatever happens, the callback gets one reply.
#include <algorithm>
#include <map>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Engine/Task.h"
#include "Engine/Worker.h"
#include "Game/Model.h"
#include "Net/Link/Channels.h"
#include "Net/Link/ConnDiag.h"
#include "Net/Link/Link.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/ProblemReport.h"
#include "Net/Link/Runner.h"
#include "Net/Link/SameCache.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Sec.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Wire/WireChat.h"

using namespace Engine;

namespace Net {

namespace {

using Word = NRes::Word;
using ReplyPtr = std::shared_ptr<NRes>;

// Over a thin line much is on its way for long. As long as it comes it is waited for.
constexpr double Timeout = 300;
constexpr int Silence = 15, LoginSilence = 30;
constexpr size_t LargeBody = 16384;   // the system takes it at once, and goes on sending it in silence
constexpr size_t ReadAtOnce = 16384;  // larger replies are read by a worker
constexpr float ForgeryPause = 60;    // a reply that fails its check brings a new login, but not each time
constexpr auto NotRead = "Сервер вас не понял: у него старая версия или другой ключ";

int32_t fails = 0;  // requests in a row that found nobody
float forgedRelogin = -1000;

bool ForLogin(const std::string& path) {
    return path.starts_with("/api/auth/") || path == "/api/version" || path == "/api/support/report";
}
bool HoldsPassword(const std::string& path) {
    constexpr std::string_view routes[] = {"/api/auth/login",        "/api/me/password",
                                           "/api/me/credentials",    "/api/qel/login",
                                           "/api/qel/owner/account", "/api/qel/admin/player"};
    return std::ranges::count(routes, path.substr(0, path.find('?'))) > 0;
}
// A password, or the phone's own id
bool OpensAccount(const std::string& path) { return HoldsPassword(path) || path == "/api/auth/guest"; }

// Photos and voices: the body is no JSON, and takes its time.
bool CarriesBytes(const std::string& path) {
    return path.starts_with("/api/chat/photo?") || path.starts_with("/api/chat/voice?");
}

// Money and cars leave the phone, or come back, on the answer's word.
bool SettlesOperations(const RawRequest& r) { return !r.op.empty() || r.path == "/api/ops/check"; }

// Only the server can read such a request, and no answer to another one passes for its own. Photos and voices would be
// larger than the server takes them.
bool GoesLocked(const RawRequest& r, const std::string& base) {
    return !Trusted(base) && (OpensAccount(r.path) || (SettlesOperations(r) && !CarriesBytes(r.path)));
}

// A used line on which an answer gets lost is dialled anew by itself, and the server refuses the second request as a
// replay. Who asks once hears that the answer was lost, and finds out what became of it.
bool GoesOnce(const RawRequest& r) {
    return r.again || SettlesOperations(r) || OpensAccount(r.path) || r.path.starts_with("/api/call/") ||
           r.path.starts_with("/api/gcall/");
}

// A password never travels where others can read it.
std::string AddressFor(const std::string& path) {
    return HoldsPassword(path) && OnProd() && InTheOpen(Url()) ? ProdUrl() : Url();
}

// What the log may hold of a request.
std::string Named(const RawRequest& r) {
    return "[Net] " + r.method + " " + r.path.substr(0, r.path.find('?'));
}

// The server goes by the operation's number in the header. That isn't signed, so it also stands in the path, which is.
void AddNumber(RawRequest& r) {
    if (!r.op.empty()) r.path += (Strings::Contains(r.path, "?") ? "&x-op=" : "?x-op=") + r.op;
}

// One request on its way. The session and the channel may change before its reply is there.
struct Exchange {
    RawRequest request;
    std::string base, token, answerKey;
    bool login = false;
    bool locked = false;    // only the server can read it, and proves that by its answer
    std::string signature;  // of the request, which the answer's receipt names; "" = it comes without one
    std::string cacheKey;   // "" = its replies are not kept
    KnownReply known;       // the last one
    Http::CallPtr call;
    double sentAt = 0, tookSeconds = 0;
    int32_t sleeps = 0;  // of the machine, when it was sent

    explicit Exchange(RawRequest r)
        : request(std::move(r)),
          base(AddressFor(request.path)),
          token(Token()),
          login(ForLogin(request.path)) {
        AddNumber(request);
        if (request.method == "GET" && SameCache(request.path)) cacheKey = request.type + "|" + request.path;
        if (GoesLocked(request, base)) Lock();
        if (!locked && (!token.empty() || request.path.starts_with("/api/auth/")))
            answerKey = Sec::AnswerKey(request.path);
    }
    bool OfThisSession() const { return token == Token(); }
    // A server without a key can only be told the phone's id as it is. A password never goes so.
    bool ShowsPassword() const { return HoldsPassword(request.path) && InTheOpen(base) && !locked; }

  private:
    // Whoever stands between could else read it, change it, or answer in the server's place.
    void Lock() {
        if (request.path.starts_with("/api/qel/")) return;  // the staff's: the answers hold passwords, too
        const auto letter = Sec::Lock(request.body, request.path, token);
        if (letter.text.empty()) return;
        locked = true;
        request.body = letter.text;
        answerKey = letter.answerKey;
    }
};

// Reading a reply ----------------------------------------------------------------------------------------

struct Reading {  // all that it takes, so that a worker can do it
    Http::CallPtr call;
    std::function<ReplyPtr(const std::string&)> read;
    Sec::Keys keys;
    bool mustBeSigned = false, locked = false;
    std::string signature;  // as in Exchange
    bool hashed = false;
    uint64_t known = 0;  // hash of the last body; the same is not read again
};
struct Parsed {
    ReplyPtr reply;  // none: see error
    std::string error;
    uint64_t hash = 0;
    bool same = false, proven = false, forged = false;
};

std::optional<std::string> Decode(const std::string& bytes) {
    const bool packed = bytes.size() >= 2 && bytes[0] == '\x1F' && bytes[1] == '\x8B';
    return packed ? Crypto::Gunzip(bytes) : bytes;
}

Parsed Forgery() { return {.error = "Ответ сервера не прошёл проверку подписи", .forged = true}; }

bool Genuine(const Reading& reading, const std::string& body) {
    const auto signature = reading.call->Header("X-Rsig");
    if (!Sec::Answer(reading.keys, reading.call->Header("X-Now"), body, signature, reading.mustBeSigned))
        return false;
    // Of a session that it doesn't know the server has no key to sign with, unless one came with the request.
    if (reading.signature.empty() || (body == Sec::Refusal && !reading.locked)) return true;
    return Sec::Answer(reading.keys, reading.signature, signature, reading.call->Header("X-Receipt"), true);
}

Parsed ParseBody(const Reading& reading) {
    Parsed parsed;
    const auto body = Decode(reading.call->Body());
    if (!body) return parsed.error = Unreadable, parsed;
    if (!reading.keys.empty()) {
        if (!Genuine(reading, *body)) return Forgery();
        parsed.proven = !reading.call->Header("X-Rsig").empty() && *body != Sec::Refusal;
    }
    if (reading.hashed) parsed.hash = Fnv(*body);
    parsed.same = reading.known && parsed.hash == reading.known;
    if (parsed.same) return parsed;
    parsed.reply = reading.read(*body);
    if (!parsed.reply) parsed.error = body->empty() || *body == "null" ? "Пустой ответ" : Unreadable;
    return parsed;
}

// The server's time ---------------------------------------------------------------------------------------
// Whoever stands between phone and server would like to set the phone's clock: the game's days would fly by. He can
// keep a signed reply for hours, unless that shows which request it answers. An older server's shows no more than that the
// phone's clock is behind, as after the machine's sleep.

bool Ahead(const Exchange& x) {
    return static_cast<double>(Strings::ToInt(x.call->Header("X-Now")).value_or(0)) / 1000 >
           ServerClock::Now();
}

bool TellsTime(const Exchange& x, const Parsed& parsed) {
    if (parsed.forged) return false;
    if (Trusted(x.base)) return true;
    if (parsed.proven) return x.locked || !x.signature.empty() || Ahead(x);
    // Who begins a game needs the time before his first login, and has nothing to lose yet.
    return Sec::ServerKey().empty() || !Game::S || !Game::S->registered;
}

void LearnTime(const Exchange& x, const Parsed& parsed) {
    if (TellsTime(x, parsed))
        ServerClock::FromHeaders(x.call->Header("X-Now"), x.call->Header("Date"), x.tookSeconds);
}

// What a reply changes beyond its callback -----------------------------------------------------------------

void ServerAnswered() {
    fails = 0;
    ChannelAnswered();
    if (!std::exchange(Up, true)) Changed();
}

void NobodyThere(const Exchange& x) {
    const auto why = Hide(x.call->Error());
    LastError = why;
    if (++fails > 1 && std::exchange(Up, false)) Changed();
    Schedule::ProbeIn(1);
    Log::Warning(Named(x.request) + " через " + ChannelName(Channel()) + ": " + why);
    if (x.base == Url()) ChannelFailed(why, x.login);
}

void LogInAnew(const Exchange& x) {
    if (!x.OfThisSession()) return;
    SetToken("");
    Me = nullptr;
    Login();
}

// The session need not have ended: see GoesOnce.
bool MayBeAReplay(const Exchange& x, const NRes& reply) {
    return !reply.ok && reply.error == NRes::NotLoggedIn && !GoesOnce(x.request) && x.OfThisSession();
}

void Forged(const Exchange& x) {
    const float now = Clock::Real();
    if (x.token.empty() || !x.OfThisSession() || now - forgedRelogin <= ForgeryPause) return;
    forgedRelogin = now;
    LogInAnew(x);
}

void SetMaintenance(bool on) {
    if (std::exchange(Maintenance, on) != on) Changed();
}

// The server's code words: what they change, and what the player reads instead.
void ObeyCodeWords(const Exchange& x, NRes& reply) {
    constexpr std::string_view closed = NRes::Maintenance;
    if (!reply.ok && reply.error.starts_with(closed)) {
        MaintenanceText = reply.error.substr(std::min(reply.error.size(), closed.size() + 1));
        reply.error = "На сервере технические работы";
        reply.word = Word::Door;
        SetMaintenance(true);
    } else if ((reply.ok || (x.call->Status() == 200 && reply.word != Word::Nobody)) &&
               x.request.path != "/api/support/report") {
        SetMaintenance(false);  // reports are taken during maintenance too
    }
    if (!reply.ok && reply.error == NRes::TooOld) {
        reply.error = "Требуется обновление игры";
        reply.word = Word::Door;
        if (!std::exchange(UpdateRequired, true)) {
            CheckVersion();
            Changed();
        }
    }
    // The letter was never opened. Its refusal has set the clock right, and the next one is in time.
    if (!reply.ok && reply.error == ServerClock::TooLate) reply.word = Word::Nobody;
    if (!reply.ok && reply.error == NRes::NotLoggedIn) {
        reply.error = "Сессия устарела — переподключаюсь";
        reply.word = Word::Door;
        LogInAnew(x);
    }
}

void KeepOutcome(const Exchange& x, const NRes& reply) {
    if (!x.login) return;
    const auto status = x.call->Status();
    const bool success = x.call->Result() == Http::Outcome::Success;
    const auto route = x.request.path.substr(0, x.request.path.find('?'));
    LastHttp = Strings::Replace(route, "/api/", "") + ": " +
               (success       ? reply.ok ? "ok" : reply.error
                : status == 0 ? Hide(x.call->Error())
                              : "HTTP " + std::to_string(status));
}

// The exchange -------------------------------------------------------------------------------------------

ReplyPtr Failure(const RawRequest& request, const std::string& error, Word word = Word::Nobody) {
    auto reply = request.make();
    reply->error = error;
    reply->word = word;
    return reply;
}

void Tell(const RawRequest& request, const ReplyPtr& reply) {
    if (request.done) Log::Guard("Net", [&] { request.done(reply); });
}

Http::Request Compose(const Exchange& x) {
    auto& r = x.request;
    auto http = Dress(r.method, r.path, r.body);
    http.headers.emplace_back("Accept-Encoding", "gzip");
    if (r.hasBody) http.contentType = "application/json; charset=utf-8";
    if (r.hasBody && CarriesBytes(r.path)) http.contentType = "application/octet-stream";
    if (r.body.size() > LargeBody) http.silence = NMsg::SentWithin;
    http.once = GoesOnce(r);
    if (!r.op.empty()) http.headers.emplace_back("X-Op", r.op);
    if (r.paid > 0) {
        http.headers.emplace_back("X-Paid", std::to_string(r.paid));
        http.headers.emplace_back("X-Cb", std::to_string(r.cashback));
        if (!r.recover.empty()) http.headers.emplace_back("X-Recover", Engine::Http::Escape(r.recover));
    }
    return http;
}

std::string SignatureOf(const Http::Request& http) {
    const auto header = std::ranges::find(http.headers, "X-Sig", [](auto& header) { return header.first; });
    return header == http.headers.end() ? "" : header->second;
}

Reading ToRead(const Exchange& x) {
    Reading reading{x.call, x.request.read,
                    x.locked ? Sec::Keys{x.answerKey} : Sec::AcceptedKeys(x.answerKey)};
    reading.mustBeSigned =
        x.locked || (!x.token.empty() && !x.request.path.starts_with("/api/auth/") && Sec::ServerSigns);
    reading.locked = x.locked;
    reading.signature = x.signature;
    reading.hashed = !x.cacheKey.empty();
    reading.known = x.known.hash;
    return reading;
}

// The reply that everybody gets, from what was read of a complete one.
ReplyPtr Accept(const Exchange& x, const Parsed& parsed) {
    if (parsed.forged && x.locked) return Failure(x.request, NotRead);
    if (parsed.forged) Forged(x);
    if (parsed.proven && x.request.path.starts_with("/api/auth/")) Sec::ServerSigns = true;
    auto reply = parsed.same ? x.known.reply : parsed.reply;
    if (!reply) return Failure(x.request, parsed.error);
    reply->word = Word::Route;
    reply->proven = parsed.proven || Trusted(x.base);
    reply->same = parsed.same;
    if (parsed.same) return reply;
    if (x.request.arrived) Log::Guard("Net", [&] { x.request.arrived(*reply); });
    if (parsed.hash && reply->ok) Remember(x.cacheKey, {parsed.hash, reply});
    return reply;
}

ReplyPtr Conclude(const Exchange& x, const Parsed& parsed) {
    const auto result = x.call->Result();
    if (result == Http::Outcome::ConnectionError) {
        NobodyThere(x);
        return Failure(x.request, NoLink);
    }
    ReplyPtr reply;
    if (result == Http::Outcome::Success) {
        LearnTime(x, parsed);
        reply = Accept(x, parsed);
    } else {
        const auto status = std::to_string(x.call->Status());
        LastError = "HTTP " + status;
        Log::Warning(Named(x.request) + " → HTTP " + status);
        reply = Failure(x.request, "Ошибка сервера (" + status + ")");
        reply->status = static_cast<int32_t>(x.call->Status());
    }
    ServerAnswered();
    return reply;
}

// Why a request is not even sent, or "".
std::string Refused(const Exchange& x) {
    if (x.ShowsPassword()) return "Пароль не отправлен: связь с этим сервером не защищена";
    return x.token.empty() && !x.login ? NotLoggedIn : "";
}

Task Talk(RawRequest request) {
    Exchange x(std::move(request));
    if (auto why = Refused(x); !why.empty()) {
        Tell(x.request, Failure(x.request, why, Word::Door));
        co_return;
    }
    // A question that the machine's sleep has cut off is asked anew. All else may have been done: whoever sent it
    // finds out.
    auto answered = [&x] {
        return x.call->Done() || (x.request.method == "GET" && x.sleeps != Clock::Sleeps());
    };
    do {
        x.sentAt = Clock::Monotonic();
        x.sleeps = Clock::Sleeps();
        auto http = Compose(x);
        if (Sec::ServerGivesReceipts) x.signature = SignatureOf(http);
        x.call = Http::Send(std::move(http));
        co_await NextFrame();  // however fast the server is: nobody expects its reply within the call
        co_await Until(answered);
    } while (!x.call->Done());
    x.tookSeconds = Clock::Monotonic() - x.sentAt;

    Parsed parsed;
    if (x.call->Result() == Http::Outcome::Success) {
        if (!x.cacheKey.empty()) x.known = Known(x.cacheKey);
        const auto reading = ToRead(x);
        if (x.call->Body().size() <= ReadAtOnce) {
            parsed = ParseBody(reading);
        } else {
            auto job = Worker::Start([reading] { return ParseBody(reading); });
            co_await Until(job);
            parsed = job.Failed() ? Parsed{.error = Unreadable} : job.Take();
        }
    }
    auto reply = Conclude(x, parsed);
    if (MayBeAReplay(x, *reply)) {
        if (x.request.method == "GET") {
            x.request.again = true;
            RunTask([request = std::move(x.request)]() mutable { return Talk(std::move(request)); });
            co_return;
        }
        RefreshMe();  // tells whether there still is a session
        reply = Failure(x.request, NoLink);
    }
    KeepOutcome(x, *reply);
    ObeyCodeWords(x, *reply);
    Tell(x.request, reply);
}

// GETs of the same thing at the same time are one request; all that wait get the one reply. What another
// session has asked for is not the same thing: it may have been another player's.
std::map<std::string, std::vector<std::function<void(ReplyPtr)>>> getWait;

bool JoinRunning(RawRequest& request) {
    const auto key = Token() + "|" + request.type + "|" + request.path;
    auto [waiting, first] = getWait.try_emplace(key);
    waiting->second.push_back(std::move(request.done));
    request.done = [key](ReplyPtr reply) {
        const auto node = getWait.extract(key);
        if (!node) return;  // the link has begun anew
        for (auto& done : node.mapped())
            if (done) Log::Guard("Net", [&] { done(reply); });
    };
    return !first;
}

}  // namespace

Http::Request Dress(const std::string& method, const std::string& path, std::string body) {
    const auto token = Token();
    auto place = Dial(AddressFor(path), path);
    Http::Request http{.method = method, .url = std::move(place.url), .body = std::move(body)};
    http.certificate = std::move(place.certificate);
    http.timeout = Timeout;
    http.silence = path.starts_with("/api/auth/") || path == "/api/support/report" ? LoginSilence : Silence;
    http.headers = {{"X-Version", Version}};
    if (!token.empty()) {
        http.headers.emplace_back("X-Token", token);
        Sec::Apply(http, path);
    }
    return http;
}

void Init() {
    if (NetRunner::I || !Started()) return;
    // What was under way ended with the last one, and that may have been another server's.
    Me = nullptr;
    VersionInfo = nullptr;
    World.clear();
    LastError.clear();
    Sec::Forget();
    Busy = Up = checkingVersion = checkingPaid = ConnDiag::Running = ProblemReport::sending = false;
    Maintenance = UpdateRequired = Moved = Banned = Frozen = false;
    ForgetChats();
    DropEvents();
    getWait.clear();
    Schedule::Begin();
    Begun();
    Object::Create("VendaroNet")->Add<NetRunner>();
}

void Send(RawRequest request) {
    if (!Started()) return Tell(request, Failure(request, NoLink, Word::Door));
    Init();  // before anybody waits: it forgets whoever does
    if (request.method == "GET" && JoinRunning(request)) return;
    RunTask([request = std::move(request)]() mutable { return Talk(std::move(request)); });
}

}  // namespace Net
