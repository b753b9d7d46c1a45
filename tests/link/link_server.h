// LinkServer: a game server that a test scripts. It knows the envelope (keys, signatures, HTTP) and nothing
// of the game: what a route answers, and what goes wrong on the way, the test says.
#pragma once
#include <gtest/gtest.h>
#include <openssl/encoder.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

#include <atomic>
#include <condition_variable>
#include <map>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/Link/Sec.h"
#include "Net/Wire/WireAccount.h"
#include "engine/tiny_server.h"

// Each connection runs through Serve, which reads a request, records it, opens a sealed body, asks
// the route for a Reply, signs that and writes it. lock_ is held from the recording to the
// signing, so routes run one at a time and may use key, login and logins. A login sets key, which
// signs what follows unless the Reply names another or the request was a letter with a secret of
// its own. Seen returns requests as they came, still sealed.
class LinkServer {
  public:
    struct Request {
        std::string method, path, body;
        std::map<std::string, std::string> headers;  // names in lower case
        std::string Header(const std::string& name) const {
            auto found = headers.find(name);
            return found == headers.end() ? "" : found->second;
        }
    };
    struct Reply {
        std::string body = R"({"ok":true,"error":""})";
        int status = 200;
        // Lost closes the line without a byte. Cut leaves off the last three: of the default body
        // Content-Length promises 22 and 19 arrive.
        enum { Whole, Lost, Cut } fate = Whole;  // what the phone gets of it
        bool sign = true;
        bool receipt = true;  // else it was the answer to another request
        std::string now;      // "X-Now"; "" = as the phone's clock
        bool packed = false;
        std::string key;  // that signs it; "" = the letter's or the session's
    };

    // What a route answers, by its path without the query; "*" for all others. It may change at any time:
    //     server.routes["/api/x"] = [](auto&) { return Reply{}; };
    class Routes {
      public:
        using Route = std::function<Reply(const Request&)>;
        // Stands between operator[] and the map so that an assignment takes the lock. A plain
        // reference would let a test write a route while a server thread calls it.
        struct Place {
            Routes& all;
            std::string path;
            void operator=(Route route) {
                std::lock_guard lock(all.lock_);
                // Swapped, so the old route and its captures die with the parameter, after the
                // lock has been released.
                all.byPath_[path].swap(route);
            }
        };
        Place operator[](const std::string& path) { return {*this, path}; }
        Reply Answer(const Request& r) {
            // Held while the route runs, so a route must not assign to routes itself: the mutex
            // isn't recursive.
            std::lock_guard lock(lock_);
            auto route = byPath_.find(r.path.substr(0, r.path.find('?')));
            return (route == byPath_.end() ? byPath_["*"] : route->second)(r);
        }

      private:
        std::mutex lock_;
        std::map<std::string, Route> byPath_;
    } routes;

    LinkServer() : tiny_([this](Connection& line) { Serve(line); }) {
        // Answer falls back to "*" without a check, so it has to be there from the start. The
        // other three are enough for a phone to log in unscripted.
        routes["*"] = [](auto&) { return Reply(); };
        routes["/api/version"] = [](auto&) {
            return Reply{R"({"ok":true,"latest":"9.9","available":true})"};
        };
        routes["/api/auth/guest"] = [this](auto& r) { return LogIn(r); };
        routes["/api/me"] = [](auto&) { return Reply{R"({"ok":true,"player":{"id":12}})"}; };
    }
    std::string Url() const { return tiny_.At(""); }

    // Thread-safe looks at what came
    std::vector<Request> Seen(const std::string& path) {
        // Serve holds this lock while a route runs, so a route that called Seen would wait for
        // itself.
        std::lock_guard lock(lock_);
        std::vector<Request> found;
        for (auto& r : seen_)
            if (r.path.substr(0, r.path.find('?')) == path) found.push_back(r);
        return found;
    }

    Reply LogIn(const Request& r) {
        Reply reply;
        // Kept after opening, so a test can compare what the letter held with the sealed body in
        // Seen.
        login = r.body;
        // 6 is the length of "ek":" with its quotes; the key then runs to the next quote, as
        // Base64 needs no escapes.
        auto at = login.find(R"("ek":")") + 6;
        // If nothing can be decrypted, the key is empty: the answer says "sec":0, and Serve leaves
        // it unsigned unless another key applies.
        key = Decrypt(login.substr(at, login.find('"', at) - at));
        reply.body = R"({"ok":true,"token":"T)" + std::to_string(++logins) + R"(","sec":)" +
                     (key.empty() ? "0" : "1") + R"(,"receipts":)" + (receipts ? "true" : "false") +
                     R"(,"player":{"id":12,"nick":"Орлов"},"sims":[{"id":3,"number":"79001234567"}]})";
        return reply;
    }
    std::string key, login;  // of the session, and the request that began it
    int logins = 0;
    std::atomic<bool> receipts = true;  // older servers give none

    // The modulus alone, without the exponent. Padding on the left keeps it at 256 bytes even if
    // the number begins with zeros.
    static std::string PublicKey() {
        // Null makes OpenSSL allocate the number, which is then ours to free.
        BIGNUM* n = nullptr;
        EVP_PKEY_get_bn_param(Pair(), "n", &n);
        std::string bytes(256, '\0');
        BN_bn2binpad(n, reinterpret_cast<unsigned char*>(bytes.data()), 256);
        BN_free(n);
        return Engine::Crypto::Base64(bytes);
    }

  private:
    static EVP_PKEY* Pair() {
        // Made once, since generating it is slow. All servers in the process share it, so
        // PublicKey holds for each of them.
        static EVP_PKEY* pair = EVP_RSA_gen(2048);
        return pair;
    }
    static std::string Decrypt(const std::string& base64) {
        auto secret = Engine::Crypto::FromBase64(base64).value_or("");
        // What a 2048-bit key encrypts is exactly 256 bytes long; anything else gives "", as does
        // wrong padding below.
        if (secret.size() != 256) return "";
        std::string plain(256, '\0');
        // Goes in as the room in the buffer and comes out as the length of the text: 32 for a
        // letter's secret.
        size_t size = plain.size();
        EVP_PKEY_CTX* lock = EVP_PKEY_CTX_new(Pair(), nullptr);
        EVP_PKEY_decrypt_init(lock);
        EVP_PKEY_CTX_set_rsa_padding(lock, RSA_PKCS1_OAEP_PADDING);
        int good = EVP_PKEY_decrypt(lock, reinterpret_cast<unsigned char*>(plain.data()), &size,
                                    reinterpret_cast<const unsigned char*>(secret.data()), secret.size());
        EVP_PKEY_CTX_free(lock);
        return good > 0 ? plain.substr(0, size) : "";
    }

    static std::string Open(const Request& r, std::string& answerKey) {
        const auto letter = Engine::Json::Read<NLocked>(r.body).value();
        const auto secret = Decrypt(letter.key), once = secret.substr(0, 32);
        EXPECT_EQ(secret.size(), 32u)
            << "with the phone's id in it whoever holds the letter back opens the account";
        // Derived from the letter's own secret, so an answer signed with it shows that the signer
        // could open the letter.
        answerKey = Sec::AnswerKeyOf(once);
        return Engine::Crypto::Unlock(Engine::Crypto::FromBase64(letter.locked).value(), once,
                                      Sec::UseOf(r.path, r.Header("x-token"), letter.at))
            .value_or("");
    }

    static bool Read(Connection& line, Request& r) {
        auto lines = Engine::Strings::Split(line.ReadHead(), "\r\n");
        auto first = Engine::Strings::Split(lines[0], " ");
        if (first.size() < 3) return false;
        r.method = first[0];
        r.path = first[1];
        // The request line is among these, too, but has no ": " and falls through. Names are
        // lowered here because Header looks them up as given.
        for (auto& header : lines)
            if (auto colon = header.find(": "); colon != header.npos)
                r.headers[Engine::Strings::Lower(header.substr(0, colon))] = header.substr(colon + 2);
        r.body =
            line.Read(static_cast<size_t>(Engine::Strings::ToInt(r.Header("content-length")).value_or(0)));
        return true;
    }

    void Serve(Connection& line) {
        for (Request r; Read(line, r); r = {}) {
            std::unique_lock lock(lock_);
            seen_.push_back(r);
            std::string letterKey;
            if (r.body.starts_with(NLocked::Begin)) r.body = Open(r, letterKey);
            auto reply = routes.Answer(r);
            if (reply.fate == Reply::Lost) return;
            // Filled in before signing, because the signature covers the time as well as the body.
            if (reply.now.empty()) reply.now = std::to_string(Engine::Clock::UtcMs());
            // Packing changes only what is sent: the signature below is made over the plain body,
            // while Content-Length counts the packed one.
            auto body = reply.packed ? Engine::Crypto::Gzip(reply.body) : reply.body;
            auto text = "HTTP/1.1 " + std::to_string(reply.status) + " X\r\nX-Now: " + reply.now +
                        "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n";
            // Chosen after the route has run, so a login that came unsealed is signed with the key
            // it has just brought.
            const auto& signer = !reply.key.empty() ? reply.key : !letterKey.empty() ? letterKey : key;
            if (reply.sign && !signer.empty()) {
                const auto signature = Sec::SignAnswer(signer, reply.now, reply.body);
                text += "X-Rsig: " + signature + "\r\n";
                // Signs the request's own signature together with the answer's, which ties this
                // answer to that one request.
                if (receipts && reply.receipt)
                    text += "X-Receipt: " + Sec::SignAnswer(signer, r.Header("x-sig"), signature) + "\r\n";
            }
            text += "\r\n" + body;
            // Released before writing, so a phone that reads slowly doesn't hold up the other
            // connections.
            lock.unlock();
            line.Write(reply.fate == Reply::Cut ? text.substr(0, text.size() - 3) : text);
            if (reply.fate == Reply::Cut) return;
        }
    }

    std::mutex lock_;  // one request at a time
    std::vector<Request> seen_;
    TinyServer tiny_;  // last: it uses all the others
};
