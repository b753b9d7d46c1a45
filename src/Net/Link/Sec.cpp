/*
 * Signs requests to the server and checks the signatures of its answers with a key agreed at
 * login. NewKey makes that key and returns it encrypted for the server; LoggedIn turns it from
 * pending into current and keeps the one before, since late replies may still carry it. Apply then
 * numbers and signs each request outside the login routes, and Answer tests a reply against the
 * keys from AcceptedKeys. Lock stands apart from the session: it encrypts a single body under a
 * key used once.
 */
#include "Net/Link/Sec.h"

#include <algorithm>

#include "Engine/Crypto.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Net/Link/ServerClock.h"
#include "Net/Wire/WireAccount.h"

namespace Crypto = Engine::Crypto;
namespace Strings = Engine::Strings;
using std::string;
using std::string_view;

namespace Sec {

bool ServerSigns = false, ServerGivesReceipts = false;

namespace {

constexpr string_view Exponent = "AQAB";

string key;      // of this session; "" = none
string pending;  // of the login under way
string prevKey;  // of the session before
string kid;
int64_t seq = 0;  // signed requests of this session

bool ForLogin(string_view path) { return path.starts_with("/api/auth/"); }

// Plus signs become blanks before the escapes are undone, else an escaped plus would be lost too:
// "a+b%2Bc" gives "a b+c".
string Decoded(string_view text) { return Engine::Http::Unescape(Strings::Replace(text, "+", " ")); }

}  // namespace

string ServerKey() { return Engine::Prefs::Text("server_key"); }

string ServerKeyIn(string_view text) {
    constexpr size_t whole = 2048 / 8;
    constexpr string_view mark = "\uFEFF";  // some editors begin a file with it
    if (text.starts_with(mark)) text.remove_prefix(mark.size());
    if (text.size() > 2 * whole) return "";  // blanks may stand in it
    const auto modulus = Crypto::FromBase64(text);
    // 256 bytes make 344 characters of Base64, so the limit of 512 leaves room for blanks.
    // Encoding anew gives one spelling of the key, however it was written.
    return modulus && modulus->size() == whole ? Crypto::Base64(*modulus) : "";
}

void Prepare() {
    // The key is read before the worker starts, so the worker itself doesn't touch the settings.
    Engine::Worker::Start([server = ServerKey()] {
        return Crypto::RsaOaep(Crypto::RandomBytes(32), server, Exponent).has_value();
    });
}

string NewKey() {
    pending.clear();
    string encrypted;
    Engine::Log::Guard("sec", [&] {
        auto fresh = Crypto::RandomBytes(32);
        auto secret = Crypto::RsaOaep(fresh, ServerKey(), Exponent);
        if (!secret) return Engine::Log::Warning("sec: the server's public key is missing or broken");
        encrypted = Crypto::Base64(*secret);
        // Set last, so a pending key exists only if its encrypted form is returned. After a
        // failure both are empty.
        pending = fresh;
    });
    return encrypted;
}

string UseOf(string_view path, string_view token, int64_t at) {
    // The time travels openly in NLocked; path and token don't, so the receiver must take them
    // from the request itself.
    return Strings::Join({string(path), string(token), std::to_string(at)}, "\n");
}

// Another key than the letter's: whoever sends that one along with a login of his own gets an answer signed with it.
string AnswerKeyOf(string_view letterKey) { return Crypto::Sha256(letterKey); }

Letter Lock(string_view body, string_view path, string_view token) {
    const auto once = Crypto::RandomBytes(32);
    const auto secret = Crypto::RsaOaep(once, ServerKey(), Exponent);
    // Without a usable server key the letter is empty, and the caller must look for that.
    if (!secret) return {};
    const auto at = static_cast<int64_t>(ServerClock::Now());
    const auto text = Crypto::Lock(body, once, UseOf(path, token, at));
    const NLocked locked{Crypto::Base64(text), at, Crypto::Base64(*secret)};
    return {Engine::Json::Write(locked), AnswerKeyOf(once)};
}

void LoggedIn(int32_t sec, bool receipts) {
    // Must come before the key is replaced. A session without a key leaves the older prevKey in
    // place.
    if (!key.empty()) prevKey = key;
    key = sec == 1 ? pending : "";
    pending.clear();
    // Numbers belong to a key: the first request signed with the new one is number 1 again.
    seq = 0;
    kid = key.empty() ? "" : Kid(key);
    if (key.empty()) ServerSigns = false;
    ServerGivesReceipts = receipts && !key.empty();
}

void Forget() {
    key = pending = prevKey = kid = "";
    seq = 0;
    ServerSigns = ServerGivesReceipts = false;
}

bool On() { return !key.empty(); }

void Apply(Engine::Http::Request& request, string_view path) {
    if (key.empty() || path.empty() || ForLogin(path)) return;
    const auto ts = static_cast<int64_t>(ServerClock::SignNow());
    // The signature covers method, path and body as they are now, so nothing may change them
    // afterwards. Requests left unsigned above use up no number.
    request.headers.emplace_back("X-Sig", Sign(key, kid, request.method, path, ts, ++seq, request.body));
}

// A login's answer is signed with the key that this login brings, which isn't current until
// LoggedIn.
string AnswerKey(string_view path) { return ForLogin(path) ? pending : key; }

// Replies to requests sent before a login still carry the old key, or already the new one.
Keys AcceptedKeys(const string& answerKey) {
    // With no key there is nothing to check against, and Answer accepts an empty list.
    if (answerKey.empty()) return {};
    Keys keys{answerKey};
    for (auto& other : {key, prevKey, pending})
        if (!other.empty()) keys.push_back(other);
    return keys;
}

bool Answer(const Keys& keys, string_view xnow, string_view body, string_view rsig, bool must) {
    if (keys.empty()) return true;
    // An unsigned reply passes unless the caller insists on a signature; the fixed Refusal text
    // passes even then, and also with a signature that fits no key.
    if (rsig.empty()) return !must || body == Refusal;
    const auto claimed = Strings::Lower(Strings::Trim(rsig));
    for (auto& candidate : keys)
        if (Crypto::SameSecret(SignAnswer(candidate, xnow, body), claimed)) return true;
    return body == Refusal;
}

string Fingerprint(string_view text) { return Crypto::Hex(Crypto::Sha256(text)).substr(0, 32); }
// The first 8 digits of the fingerprint, such as f02ae380 for the key in SelfTest.
string Kid(string_view k) { return Fingerprint(k).substr(0, 8); }

string DeviceHash(string_view id) { return Crypto::Hex(Crypto::Sha256("device:" + string(id))); }

// The result is the first HashDigits characters of the hash, then the locked id in Base64.
// IsSealed relies on this layout.
string SealId(string_view id, string_view serverKey) {
    const auto hash = DeviceHash(id);
    const auto locked = Crypto::Lock(id, Crypto::HmacSha256(hash, serverKey), "device");
    return hash.substr(0, HashDigits) + Crypto::Base64(locked);
}

bool IsSealed(string_view sealed, string_view hash, string_view serverKey) {
    // `sealed` must have at least HashDigits characters, or substr throws. Broken Base64 counts as
    // an empty text.
    const auto locked = Crypto::FromBase64(sealed.substr(HashDigits)).value_or("");
    const auto id = Crypto::Unlock(locked, Crypto::HmacSha256(hash, serverKey), "device");
    return id && DeviceHash(*id) == hash;  // who has stolen the hash alone can't seal it
}

string CanonQuery(string_view pathAndQuery) {
    // Without a question mark both positions end at the size, and the query is empty.
    const auto mark = std::min(pathAndQuery.find('?'), pathAndQuery.size());
    const auto query = pathAndQuery.substr(std::min(mark + 1, pathAndQuery.size()));
    std::vector<std::pair<string, string>> pairs;
    for (auto& item : Strings::Split(query, "&")) {
        if (item.empty()) continue;
        const auto equals = std::min(item.find('='), item.size());
        auto name = Decoded(item.substr(0, equals));
        auto value = Decoded(item.substr(std::min(equals + 1, item.size())));
        // Names are compared after decoding, and repeated ones are joined in the order they came:
        // "b=2&a=1&b=3" gives "a=1&b=2,3".
        auto same = std::ranges::find(pairs, name, [](auto& pair) { return pair.first; });
        if (same != pairs.end())
            same->second += "," + value;
        else
            pairs.emplace_back(std::move(name), std::move(value));
    }
    std::ranges::sort(pairs, {}, [](auto& pair) { return pair.first; });
    std::vector<string> items;
    for (auto& [name, value] : pairs) items.push_back(name + "=" + value);
    return Strings::Join(items, "&");
}

// Both sides must build this text byte for byte. An empty body still adds its hash, so there are
// always six parts.
string Canon(string_view method, string_view pathAndQuery, int64_t ts, int64_t n, string_view body) {
    const auto path = pathAndQuery.substr(0, pathAndQuery.find('?'));
    return Strings::Join({Strings::Upper(method), Engine::Http::Unescape(path), CanonQuery(pathAndQuery),
                          std::to_string(ts), std::to_string(n), Crypto::Hex(Crypto::Sha256(body))},
                         "\n");
}

string Sign(string_view k, string_view id, string_view method, string_view pathAndQuery, int64_t ts,
            int64_t n, string_view body) {
    // Time and number stand in the open for the server to read, and under the HMAC so that they
    // can't be altered.
    return Strings::Join({"1", string(id), std::to_string(ts), std::to_string(n),
                          Crypto::Hex(Crypto::HmacSha256(k, Canon(method, pathAndQuery, ts, n, body)))},
                         ".");
}

string SignAnswer(string_view k, string_view xnow, string_view body) {
    // The leading "R" line keeps answers apart from requests, whose text starts with the method.
    return Crypto::Hex(
        Crypto::HmacSha256(k, "R\n" + string(xnow) + "\n" + Crypto::Hex(Crypto::Sha256(body))));
}

bool SelfTest(string& sig, string& ek) {
    const string testKey = "0123456789abcdef0123456789ABCDEF";
    const string_view body = R"({"price":1500})", answer = R"({"ok":true,"error":""})";
    const string_view now = "1750000000000";
    sig = Sign(testKey, Kid(testKey), "POST", "/api/market/7/buy?b=2&a=1", 1750000000, 1, body);
    auto secret = Crypto::RsaOaep(testKey, ServerKey(), Exponent);
    // OAEP is randomized, so this value differs at each call and is handed out instead of
    // compared. A missing key shows here but doesn't fail the test.
    ek = secret ? Crypto::Base64(*secret) : "ERR no public key";
    const string_view expected =
        "1.f02ae380.1750000000.1."
        "10a3431dc18258faee571339b3d52f4085770c4802c8d743c07518e9b6de544d";
    const string_view expectedAnswer = "91385e5e9464d5fadcf2660cfcad303760583b70308436706fd2df86131d0cec";
    // The last condition uses the right signature with another body, which must be refused.
    return sig == expected && Answer({testKey}, now, answer, expectedAnswer, true) &&
           !Answer({testKey}, now, body, expectedAnswer, true);
}

}  // namespace Sec
