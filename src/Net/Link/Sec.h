// Sec: how the server and the game prove to each other who speaks. Every login brings a fresh key, sent to
// the server under its public key; from then on requests carry "X-Sig" and replies "X-Rsig".
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Http.h"

namespace Sec {

// The server's public key: a 2048-bit RSA modulus in Base64. A setting ("server_key"); without it sessions go
// unsigned.
std::string ServerKey();
// The key in a text, in the one form that all compare; "" = there is no whole one. A messenger may have wrapped it.
std::string ServerKeyIn(std::string_view text);

// The first key takes long, since the cryptography sets itself up. That happens beside the game.
void Prepare();

// A login: NewKey goes into the request ("" when there can be none), LoggedIn gets what the reply says of the session.
std::string NewKey();
// An NLocked that only the server can read, only now, and only as this request of this session: whoever has heard it
// could else send it elsewhere or later, and learn from the answers. Both "" without the server's key.
struct Letter {
    std::string text, answerKey;  // the true answer is signed with it
};
Letter Lock(std::string_view body, std::string_view path, std::string_view token);
std::string UseOf(std::string_view path, std::string_view token, int64_t at);
std::string AnswerKeyOf(std::string_view letterKey);
void LoggedIn(int32_t sec, bool receipts);
void Forget();
bool On();  // this session is signed

// Adds "X-Sig" to a request that is complete but for it; never to those of logins.
void Apply(Engine::Http::Request& request, std::string_view path);

// Replies. Keys are gathered on the main thread; the check itself runs on any.
using Keys = std::vector<std::string>;
std::string AnswerKey(std::string_view path);  // fixed when the request goes out: the reply is signed with it
Keys AcceptedKeys(const std::string& answerKey);  // that one first, and those of other logins around it
// No keys: nothing to check. `must`: an unsigned reply is refused.
bool Answer(const Keys& keys, std::string_view xnow, std::string_view body, std::string_view rsig, bool must);
extern bool ServerSigns;  // it has signed a login's reply, so it signs everything

// By its signature an answer fits any request of the session: who stands between could keep it for another one. So
// "X-Receipt" signs that signature together with the request's. Older servers give none, and say so by their login.
extern bool ServerGivesReceipts;

// The server's word that it does not know the session. It cannot sign that, so it passes unsigned.
constexpr std::string_view Refusal = R"({"ok":false,"error":"auth"})";

// The parts, for the server, which checks the same
std::string Kid(std::string_view key);           // the key's id
std::string Fingerprint(std::string_view text);  // begins with it; long enough that no other key has the same
std::string CanonQuery(std::string_view pathAndQuery);  // "b=2&a=1&a=3&&c" gives "a=1,3&b=2&c="
std::string Canon(std::string_view method, std::string_view pathAndQuery, int64_t ts, int64_t n,
                  std::string_view body);
std::string Sign(std::string_view key, std::string_view kid, std::string_view method,
                 std::string_view pathAndQuery, int64_t ts, int64_t n, std::string_view body);
std::string SignAnswer(std::string_view key, std::string_view xnow, std::string_view body);

// A phone's id opens its account, and the server keeps only this hash of it. A sealed id can be read by one server alone, and
// only if it has the hash already: nobody else can log in with it. Before it stand the hash's first digits, to look it up by.
std::string DeviceHash(std::string_view id);
inline constexpr size_t HashDigits = 4;
std::string SealId(std::string_view id, std::string_view serverKey);
bool IsSealed(std::string_view sealed, std::string_view hash, std::string_view serverKey);

bool SelfTest(std::string& sig, std::string& ek);  // against fixed values

}  // namespace Sec
