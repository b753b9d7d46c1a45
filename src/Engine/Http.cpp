// Requests, on libcurl: one thread drives them all.
#include "Engine/Http.h"

#include <curl/curl.h>
#include <openssl/ssl.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <mutex>
#include <set>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Strings.h"

namespace Engine::Http {
namespace {

// Players read it.
const char* Reason(CURLcode result) {
    switch (result) {
        case CURLE_URL_MALFORMAT:
        case CURLE_UNSUPPORTED_PROTOCOL:
            return "Адрес написан с ошибкой";
        case CURLE_COULDNT_RESOLVE_HOST:
            return "Адрес сервера не найден";
        case CURLE_COULDNT_CONNECT:
            return "Соединение не установлено";
        case CURLE_OPERATION_TIMEDOUT:
            return "Время ожидания вышло";
        case CURLE_GOT_NOTHING:
        case CURLE_PARTIAL_FILE:
        case CURLE_RECV_ERROR:
        case CURLE_SEND_ERROR:
            return "Связь оборвалась";
        case CURLE_SSL_CONNECT_ERROR:
        case CURLE_PEER_FAILED_VERIFICATION:
            return "Защищённое соединение не удалось";
        default:
            return curl_easy_strerror(result);
    }
}

struct CurlFree {
    void operator()(CURL* it) const { curl_easy_cleanup(it); }
    void operator()(curl_slist* it) const { curl_slist_free_all(it); }
};

// One exchange. The network thread fills it; once the outcome is known, nobody changes it any more.
struct Exchange {
    explicit Exchange(Request r) : request(std::move(r)) { ++running; }
    // Counts from construction until End, so requests that still wait for the network thread are
    // included. Each exchange must therefore end exactly once, or Idle() gives a wrong answer.
    static inline std::atomic<int> running = 0;

    Request request;
    std::unique_ptr<CURL, CurlFree> curl;
    // curl keeps only pointers to these lists, so they have to live as long as the handle uses
    // them.
    std::unique_ptr<curl_slist, CurlFree> sent, dialed;
    std::atomic<bool> aborted = false;

    int status = 0;
    bool headed = false;  // the reply's headers came to their end
    std::string body, error;
    Headers headers;
    std::atomic<Outcome> outcome = Outcome::Running;

    // The order matters. The handle goes first, since its options point into this exchange. The
    // outcome is stored after all other results: its release pairs with the acquire in
    // CurlCall::Result, so a thread that sees the end also sees status, headers, body and error
    // complete.
    void End(Outcome result, std::string why = "") {
        curl.reset();
        error = std::move(why);
        outcome.store(result, std::memory_order_release);
        --running;
    }
};
using ExchangePtr = std::shared_ptr<Exchange>;

size_t TakeBody(char* bytes, size_t, size_t count, void* exchange) {
    auto& x = *static_cast<Exchange*>(exchange);
    // Checked before the append, so the body never grows past the limit: with a limit of 10 and 8
    // bytes held, a chunk of 2 is taken and a chunk of 3 is refused whole.
    if (x.body.size() + count > x.request.limit) return 0;  // ends the exchange with an error
    x.body.append(bytes, count);
    return count;
}

size_t TakeHeader(char* bytes, size_t, size_t count, void* exchange) {
    auto& x = *static_cast<Exchange*>(exchange);
    std::string_view line(bytes, count);
    if (line.starts_with("HTTP/")) x.headers.clear();  // of a redirect or an interim reply
    // Set anew at each line, so it is true only when the latest line was the blank one that closes
    // the headers. Finish relies on it.
    x.headed = line == "\r\n" || line == "\n";
    // Splits at the first colon only, so a value may hold colons itself. Lines without one, such
    // as the blank line, are not kept.
    if (auto colon = line.find(':'); colon != line.npos)
        x.headers.emplace_back(Strings::Trim(line.substr(0, colon)), Strings::Trim(line.substr(colon + 1)));
    return count;
}

// Beside the system's roots, not in their place.
CURLcode TrustRoot(CURL*, void* context, void* exchange) {
    auto& file = static_cast<Exchange*>(exchange)->request.certificate.trustedRoot;
    // A file that can't be loaded fails the connection; it doesn't go on with the system's roots
    // alone.
    return SSL_CTX_load_verify_file(static_cast<SSL_CTX*>(context), file.c_str()) == 1
               ? CURLE_OK
               : CURLE_SSL_CACERT_BADFILE;
}

// The length of 3 is given because the set holds a zero byte, at which a plain literal would end.
// Zero bytes are refused since curl gets these texts as C strings and would cut them there.
bool OneLine(std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) == text.npos; }

// False when a header would smuggle in others.
bool SetHeaders(Exchange& x) {
    auto add = [&](const std::string& line) {
        // The append returns the head of the list. Releasing the old pointer first keeps reset
        // from freeing the list that has just been extended.
        x.sent.reset(curl_slist_append(x.sent.release(), line.c_str()));
    };
    for (auto& [name, value] : x.request.headers) {
        if (!OneLine(name) || !OneLine(value)) return false;
        // curl's own notation: "Name;" sends a header without a value, whereas "Name:" would take
        // the header out.
        add(value.empty() ? name + ";" : name + ": " + value);
    }
    if (!OneLine(x.request.contentType)) return false;
    // With nothing after the colon curl sends no Content-Type at all, not even the form type that
    // it adds to a POST by itself.
    add("Content-Type:" + (x.request.contentType.empty() ? "" : " " + x.request.contentType));
    add("Expect:");  // a large body is sent without asking first
    return true;
}

void SetBody(CURL* curl, const Request& request) {
    const auto& method = request.method;
    if (method == "HEAD") {
        // Tells curl not to wait for a body, which a reply to HEAD announces but doesn't carry. A
        // body in the request is left out.
        curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    } else if (!request.body.empty() || method == "POST" || method == "PUT") {
        // The explicit size lets a body contain zero bytes. curl doesn't copy the bytes, so the
        // request's body must stay untouched until the handle is gone. An empty POST or PUT comes
        // here too, so that it states a length of 0.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.c_str());
        // POSTFIELDS alone would make every request a POST; this puts the real method in its
        // place.
        curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, method.c_str());
    } else {
        curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, method.c_str());
    }
}

void SetCertificate(CURL* curl, Exchange& x) {
    auto& rule = x.request.certificate;
    if (!rule.connectTo.empty()) {
        // A colon means an IPv6 address, which needs brackets to keep its colons apart from the
        // separators. The empty fields in front match any host and port, the one at the end keeps
        // the port: ::1 becomes "::[::1]:".
        bool six = rule.connectTo.find(':') != std::string::npos;
        auto dial = "::" + (six ? "[" + rule.connectTo + "]" : rule.connectTo) + ":";
        x.dialed.reset(curl_slist_append(nullptr, dial.c_str()));
        curl_easy_setopt(curl, CURLOPT_CONNECT_TO, x.dialed.get());
    }
    if (!rule.trustedRoot.empty()) {
        curl_easy_setopt(curl, CURLOPT_SSL_CTX_FUNCTION, TrustRoot);
        curl_easy_setopt(curl, CURLOPT_SSL_CTX_DATA, &x);
    }
}

// After a sleep of the machine the other side may have given up those that lie open, and nobody has told.
bool DistrustsOpenConnections() {                         // asked by the network thread alone
    constexpr auto keptIdle = std::chrono::seconds(120);  // by curl
    static int32_t sleeps = 0;
    static std::chrono::steady_clock::time_point until;
    const auto now = std::chrono::steady_clock::now();
    if (std::exchange(sleeps, Clock::Sleeps()) != sleeps) until = now + keptIdle;
    return now < until;
}

// It goes by the mean of the last five seconds: what has just been sent isn't silence for as long.
long SilenceFor(const Request& request) {
    constexpr int mean = 5;
    // A silence of 20 becomes 15 when there is a body, and one of 3 becomes 1, because 0 would
    // switch the check off. A silence of 0 stays 0 for that very purpose.
    return request.body.empty() || !request.silence ? request.silence : std::max(1, request.silence - mean);
}

// Sets up the handle on the network thread. curl receives raw pointers to the exchange, so it must
// stay at its address until End. False means that nothing may be sent; the handle, if there is
// one, is then freed by Exchange::End.
bool Prepare(Exchange& x) {
    x.curl.reset(curl_easy_init());
    CURL* curl = x.curl.get();
    if (!curl || !OneLine(x.request.url) || !OneLine(x.request.method) || !SetHeaders(x)) return false;
    // The cap of a million seconds keeps the product at 1e9, which fits a 32-bit long. The floor
    // of 1 is there because curl takes 0 as no time limit.
    const long ms = std::max(1L, static_cast<long>(std::min(x.request.timeout, 1e6) * 1000));
    curl_easy_setopt(curl, CURLOPT_URL, x.request.url.c_str());
    // Keeps curl from folding "/../" and "/./" in the path, so that the address goes out as given.
    curl_easy_setopt(curl, CURLOPT_PATH_AS_IS, 1L);
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, x.request.redirects ? 1L : 0L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    // curl repeats a request by itself when a reused connection turns out dead. A new connection
    // for those marked once avoids that.
    const bool fresh = DistrustsOpenConnections() || x.request.once;
    curl_easy_setopt(curl, CURLOPT_FRESH_CONNECT, fresh ? 1L : 0L);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // nobody waits for a name server that is silent
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, ms);
    // With a silence of 4 and a timeout of 15, connecting may take 4000 ms and the whole exchange
    // 15000 ms.
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, x.request.silence ? x.request.silence * 1000L : ms);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, SilenceFor(x.request));
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, x.sent.get());
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, TakeBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &x);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, TakeHeader);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &x);
    // Lets Collect find the exchange again from the handle alone.
    curl_easy_setopt(curl, CURLOPT_PRIVATE, &x);
    // An empty proxy, unlike none set, also overrides the one from the environment.
    if (NeedsNoProxy(x.request.url)) curl_easy_setopt(curl, CURLOPT_PROXY, "");
    SetBody(curl, x.request);
    SetCertificate(curl, x);
    return true;
}

// Owns the network thread. Other threads touch only added_ (under the lock), the atomic flags and
// the wake-up, the one call on a multi handle that curl allows from elsewhere. running_ belongs to
// the network thread and keeps each exchange alive while curl holds pointers into it, even if the
// caller has dropped its call.
class Loop {
  public:
    Loop() {
        std::signal(SIGPIPE, SIG_IGN);  // a connection closed by the other side is no reason to die
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi_ = curl_multi_init();
        thread_ = std::thread([this] { Run(); });
    }
    ~Loop() {
        // Set before the wake-up, or the thread could find it still false and sleep on. The join
        // comes before the cleanup because Run uses multi_ to its end.
        ending_ = true;
        Wake();
        thread_.join();
        curl_multi_cleanup(multi_);
    }

    void Add(ExchangePtr x) {
        {
            std::lock_guard lock(lock_);
            added_.push_back(std::move(x));
        }
        // A wake-up outside a poll isn't lost: curl lets the next poll return at once.
        Wake();
    }
    void Wake() { curl_multi_wakeup(multi_); }

  private:
    // Each round takes in new requests, lets curl move its data, hands out what is finished, drops
    // what was aborted and then sleeps until a socket, a timer of curl's or a wake-up needs it.
    void Run() {
        while (!ending_) {
            Begin();
            int running = 0;
            curl_multi_perform(multi_, &running);
            Collect();
            DropAborted();
            constexpr int longest = 60000;  // new requests, aborts and the end wake it
            curl_multi_poll(multi_, nullptr, 0, longest, nullptr);
        }
        while (!running_.empty()) End(*running_.begin(), Outcome::ConnectionError, "the program ends");
    }

    void Begin() {
        std::vector<ExchangePtr> added;
        {
            std::lock_guard lock(lock_);
            // Swapped out so that the lock is held only briefly; senders needn't wait while the
            // requests are prepared.
            added.swap(added_);
        }
        for (auto& x : added) {
            // A request that fails here never joined multi_ or running_, so it is ended directly
            // and not through Loop::End.
            if (Prepare(*x) && curl_multi_add_handle(multi_, x->curl.get()) == CURLM_OK)
                running_.insert(x);
            else
                x->End(Outcome::ConnectionError, "not a valid request");
        }
    }

    void Collect() {
        int left;
        while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            Exchange* x = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &x);
            // The message is invalid once its handle leaves multi_, which happens inside Finish.
            // That is why the result is passed by value and the message isn't used afterwards.
            Finish(*x, message->data.result);
        }
    }

    void Finish(Exchange& x, CURLcode result) {
        long status = 0;
        // Read now, because End frees the handle.
        curl_easy_getinfo(x.curl.get(), CURLINFO_RESPONSE_CODE, &status);
        auto held = std::find_if(running_.begin(), running_.end(), [&](auto& r) { return r.get() == &x; });
        // curl can report success although the connection closed before the headers were complete;
        // that counts as broken off.
        if (result == CURLE_OK && !x.headed) result = CURLE_PARTIAL_FILE;
        if (result != CURLE_OK) {  // a reply that broke off says nothing of the server's decision
            x.body.clear();
            return End(*held, Outcome::ConnectionError, Reason(result));
        }
        x.status = static_cast<int>(status);
        // 399 is still a success and 400 is not. A redirect that isn't followed, such as 302, is
        // therefore a success as well.
        End(*held, status < 400 ? Outcome::Success : Outcome::ErrorStatus, "");
    }

    void DropAborted() {
        // A copy, since End erases from running_ and would invalidate the loop's iterator.
        auto all = running_;
        for (auto& x : all)
            if (x->aborted) End(x, Outcome::ConnectionError, "aborted");
    }

    // The pointer is taken by value: callers pass an element of running_, and the erase would
    // otherwise destroy it, and perhaps the exchange, before x->End.
    void End(ExchangePtr x, Outcome outcome, const char* why) {
        curl_multi_remove_handle(multi_, x->curl.get());
        running_.erase(x);
        x->End(outcome, why);
    }

    CURLM* multi_;
    std::set<ExchangePtr> running_;
    std::mutex lock_;
    std::vector<ExchangePtr> added_;
    std::atomic<bool> ending_ = false;
    std::thread thread_;
};

Loop& TheLoop() {
    static Loop loop;
    return loop;
}

// The caller's side of an exchange. An abort counts here at once, while the network thread may
// still be writing; from then on Known() is false and the shared results are no longer read.
// aborted_ is a plain bool, so one thread at a time may use a call.
class CurlCall : public Call {
  public:
    explicit CurlCall(ExchangePtr x) : x_(std::move(x)) {}
    ~CurlCall() override { Abort(); }
    bool Done() const override { return Result() != Outcome::Running; }
    Outcome Result() const override {
        return aborted_ ? Outcome::ConnectionError : x_->outcome.load(std::memory_order_acquire);
    }
    int Status() const override { return Known() ? x_->status : 0; }
    const std::string& Body() const override { return Known() ? x_->body : nothing_; }
    std::string Header(std::string_view name) const override {
        // With several headers of one name, the first is returned.
        if (Known())
            for (auto& [header, value] : x_->headers)
                if (Strings::Lower(header) == Strings::Lower(name)) return value;
        return "";
    }
    std::string Error() const override { return aborted_ ? "aborted" : Known() ? x_->error : ""; }
    void Abort() override {
        // After the end an abort changes nothing, so a finished reply stays readable.
        if (Done()) return;
        aborted_ = true;
        x_->aborted = true;
        TheLoop().Wake();
    }

  private:
    bool Known() const { return !aborted_ && Done(); }
    ExchangePtr x_;
    bool aborted_ = false;
    const std::string nothing_;
};

}  // namespace

// Returns at once. An invalid request isn't reported here but ends later as a ConnectionError.
CallPtr Send(Request request) {
    auto exchange = std::make_shared<Exchange>(std::move(request));
    TheLoop().Add(exchange);
    return std::make_shared<CurlCall>(exchange);
}

bool Idle() { return Exchange::running == 0; }

bool NeedsNoProxy(const std::string& url) {
    // Judges by the text of the address without a name look-up. In the 172 range, 16 to 31 match
    // and 32 doesn't.
    constexpr auto near =
        R"(^https?://(localhost|127\.|0\.0\.0\.0|10\.\d|192\.168\.|169\.254\.|172\.(1[6-9]|2\d|3[01])\.|\[(::1|f[cde])))";
    return !Strings::Match(url, near).empty();
}

std::string Escape(std::string_view text) {
    std::string out;
    // Unsigned, because a negative char would give a negative index from the shift. A space
    // becomes %20, and the two UTF-8 bytes of "й" become %D0%B9.
    for (unsigned char c : text) {
        bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
                     c == '_' || c == '.' || c == '~';
        if (plain)
            out += static_cast<char>(c);
        else
            out += '%', out += "0123456789ABCDEF"[c >> 4], out += "0123456789ABCDEF"[c & 15];
    }
    return out;
}

std::string Unescape(std::string_view text) {
    auto digit = [&](size_t at) {
        auto found = at < text.size() ? std::string_view("0123456789abcdef0123456789ABCDEF").find(text[at])
                                      : text.npos;
        // The table lists the digits twice, in both cases of letters: "A" stands at 26, and 26 %
        // 16 is 10. Past the end of the text the answer is -1.
        return found == text.npos ? -1 : static_cast<int>(found % 16);
    };
    std::string out;
    for (size_t i = 0; i < text.size(); i++) {
        // Only a percent sign with two hex digits is decoded: "%41" gives 4 * 16 + 1 = 65, an "A",
        // while "100%" and "%zz" stay as they are.
        bool escaped = text[i] == '%' && digit(i + 1) >= 0 && digit(i + 2) >= 0;
        out += escaped ? static_cast<char>(digit(i + 1) * 16 + digit(i + 2)) : text[i];
        if (escaped) i += 2;
    }
    return out;
}

}  // namespace Engine::Http
