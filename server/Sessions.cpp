#include "server/Sessions.h"

#include <algorithm>

#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/Link/Sec.h"
#include "Net/Link/ServerClock.h"
#include "Net/Wire/WireAccount.h"
#include "server/Routes.h"

namespace Server {
namespace {

constexpr size_t KeySize = 32;
constexpr int64_t OldestSignature = 600;  // seconds
constexpr int64_t ClockSlack = 5;         // how far a phone's idea of our time may lag
constexpr int64_t Lately = 120;           // seconds; phones ask each half a minute

std::string KeyId(const std::string& key) { return key.empty() ? "" : Sec::Kid(key); }
std::string HashOf(const std::string& token) { return Engine::Crypto::Hex(Engine::Crypto::Sha256(token)); }

struct KeyOffer {  // what all logins have in common
    std::string ek;
    FIELDS(ek)
};

// The number by which an operation happens once isn't signed, but it also stands in the address, which is. That can be
// written in many ways: only the text that was signed tells for sure. Older phones name none there.
bool NumberHolds(const HttpRequest& request) {
    const std::string name = "x-op=", number = request.Header("x-op");
    return std::ranges::none_of(
        Engine::Strings::Split(Sec::CanonQuery(request.target), "&"),
        [&](auto& item) { return item.starts_with(name) && item.substr(name.size()) != number; });
}

}  // namespace

bool Session::Take(int64_t counter) {
    if (counter < 1 || counter <= highest_ - Window) return false;
    if (counter - highest_ >= Window) {
        taken_.reset();
        highest_ = counter;
    }
    while (highest_ < counter) taken_[static_cast<size_t>(++highest_ % Window)] = false;
    if (taken_[static_cast<size_t>(counter % Window)]) return false;
    taken_[static_cast<size_t>(counter % Window)] = true;
    return true;
}

Sessions::Sessions(Database& db, const std::string& folder, int64_t started)
    : db_(db), keyPair_(db, folder), started_(started) {}

// Its key also signs the answer: nobody else can, and no answer to anything else passes for this one. It serves once
// (UseUp), and one that somebody has held back on the way is too late at some time.
void Sessions::OpenLetter(Call& call) {
    const auto letter = Engine::Json::Read<NLocked>(call.http.body).value_or(NLocked());
    const auto locked = Engine::Crypto::FromBase64(letter.locked).value_or("");
    const auto secret = keyPair_.Decrypt(letter.key), key = secret.substr(0, KeySize);
    const auto use = Sec::UseOf(call.http.target, call.http.Header("x-token"), letter.at);
    call.secret.text = Engine::Crypto::Unlock(locked, key, use);
    if (!call.secret.text) throw Refuse("Запрос зашифрован не для этого сервера");
    UseUp(key);  // also one that comes too early: whoever has heard it would send it again in time
    call.secret.answerKey = Sec::AnswerKeyOf(key);
    call.secret.device = secret.substr(KeySize);
    if (letter.at < call.now - OldestSignature || letter.at > call.now + OldestSignature)
        throw Refuse(ServerClock::TooLate);
}

// Without a key that we can read the phone's session goes unsigned.
void Sessions::OpenLogin(Call& call) {
    const auto offer = Engine::Json::Read<KeyOffer>(call.Text());
    const std::string secret = offer ? keyPair_.Decrypt(offer->ek) : "";
    if (secret.size() < KeySize) return;
    call.secret.loginKey = secret.substr(0, KeySize);
    call.secret.device = secret.substr(KeySize);
    UseUp(call.secret.loginKey);
    // Only now: signed with the player's key, a refusal would pass for the answer to something else.
    if (!call.secret.text) call.secret.answerKey = call.secret.loginKey;
}

// Phones make a new key for each login and each letter. Whoever has heard one could else send it again: that would end
// the player's session, and in the new one all that he has signed would count once more.
void Sessions::UseUp(const std::string& key) {
    const auto hash = Engine::Crypto::Hex(Engine::Crypto::Sha256(key).substr(0, 8));
    if (!db_.Run("INSERT OR IGNORE INTO used_keys VALUES(?)", hash)) throw Refuse(ServerClock::TooLate);
}

std::string Sessions::Start(const Call& call, int64_t account) {
    Session session;
    session.account = account;
    session.key = call.secret.loginKey;
    session.kid = KeyId(session.key);
    session.notBefore = call.now - ClockSlack;  // the key may be an old one that a backup doesn't know
    const auto token = Engine::Crypto::Hex(Engine::Crypto::RandomBytes(24)), hash = HashOf(token);
    db_.Run("INSERT INTO sessions(token, account, key, since) VALUES(?, ?, ?, ?)", hash, account, session.key,
            call.now);
    db_.Run("UPDATE accounts SET visit = visit + 1 WHERE id = ?", account);
    sessions_[hash] = std::move(session);
    return token;
}

void Sessions::End(int64_t account) {
    std::erase_if(sessions_, [=](auto& entry) { return entry.second.account == account; });
    db_.Run("DELETE FROM sessions WHERE account = ?", account);
}

Session* Sessions::Find(const std::string& token) {
    if (token.empty()) return nullptr;
    const auto hash = HashOf(token);
    if (auto known = sessions_.find(hash); known != sessions_.end()) return &known->second;
    auto row = db_.Find("SELECT account, key FROM sessions WHERE token = ?", hash);
    if (!row) return nullptr;
    Session session;
    session.account = row.Number(0);
    session.key = row.Text(1);
    session.kid = KeyId(session.key);
    session.notBefore = started_ - ClockSlack;
    return &(sessions_[hash] = std::move(session));
}

// "1.kid.ts.n.mac"; an old signature is refused, one from the future is a phone whose clock runs ahead.
bool Sessions::Signed(const HttpRequest& request, Session& session, int64_t now) const {
    auto parts = Engine::Strings::Split(request.Header("x-sig"), ".");
    if (parts.size() != 5 || parts[0] != "1" || parts[1] != session.kid) return false;
    auto ts = Engine::Strings::ToInt(parts[2]), n = Engine::Strings::ToInt(parts[3]);
    if (!ts || !n || *ts < std::max(session.notBefore, now - OldestSignature)) return false;
    std::string expected =
        Sec::Sign(session.key, session.kid, request.method, request.target, *ts, *n, request.body);
    return Engine::Crypto::SameSecret(expected, request.Header("x-sig")) && session.Take(*n) &&
           NumberHolds(request);
}

bool Sessions::Asks(int64_t account, int64_t now) const {
    return std::ranges::any_of(sessions_, [=](auto& entry) {
        return entry.second.account == account && entry.second.askedAt > now - Lately;
    });
}

}  // namespace Server
