// Sessions: who asks, and whether nobody on the way has changed it.
//
// A login gives the phone a token, and both agree on a key: with it the phone signs its requests, and we our answers.
// What others must not read comes locked in a letter (NLocked), which only we can open.
#pragma once
#include <bitset>
#include <string>
#include <unordered_map>

#include "server/Database.h"
#include "server/KeyPair.h"
#include "server/Listener.h"

namespace Server {

struct Call;

struct Session {
    int64_t account = 0;
    std::string key, kid;   // empty: an unsigned session
    int64_t notBefore = 0;  // of signatures: which older ones have been used is not known
    int64_t askedAt = 0;    // the last time

    // Counters of signed requests: each is taken once. Requests run side by side and arrive out of order.
    bool Take(int64_t counter);

  private:
    static constexpr int64_t Window = 4096;
    int64_t highest_ = 0;
    std::bitset<Window> taken_;  // by counter modulo Window
};

class Sessions {
  public:
    Sessions(Database& db, const std::string& folder, int64_t started);
    std::string PublicKey() const { return keyPair_.Modulus(); }

    // Both fill call.secret, and throw Refuse.
    void OpenLetter(Call& call);
    void OpenLogin(Call& call);
    // Gives the token, which is shown once: only its hash is kept.
    std::string Start(const Call& call, int64_t account);
    void End(int64_t account);

    Session* Find(const std::string& token);
    bool Signed(const HttpRequest& request, Session& session, int64_t now) const;
    // It has lately; a line alone is open to whoever has heard the token.
    bool Asks(int64_t account, int64_t now) const;

  private:
    void UseUp(const std::string& key);

    Database& db_;
    KeyPair keyPair_;
    int64_t started_;                                    // Unix seconds, as all times here
    std::unordered_map<std::string, Session> sessions_;  // by hash of the token
};

}  // namespace Server
