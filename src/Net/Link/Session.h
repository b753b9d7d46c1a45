// Session: who the player is to the server. A registered player is logged in by himself, without a password:
// the installation is known by a random id that only it holds.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Event.h"
#include "Net/Wire/WirePlayers.h"

namespace Net {

// What the server last said of the player
inline std::shared_ptr<NPlayer> Me;  // the own card; none = not logged in
inline std::vector<NSim> Sims;
inline std::string World;  // which data the server has (NMeRes::world), known after a login
inline int32_t LvOk = 0;   // the level it confirms; 0 = unknown
inline bool Frozen = false;
inline std::string FrozenWhy;
inline int64_t SummonedBy = 0;  // held in the administration room; 0 = not
inline std::string SummonNick, SummonWhy;

// Why there is no session
inline bool Moved = false;  // the account was opened on another phone
inline bool Banned = false;
inline int64_t BanUntil = 0;
inline int64_t BanSkew = 0;  // the server's time minus ours when it told of the ban
inline std::string BanReason;
int64_t BanLeft();  // seconds; -1 = no end

inline bool Busy = false;  // a login is under way
inline float busySince = 0;
inline int32_t LoginTries = 0;
inline int64_t HereSince = 0;  // the last login, server time

void Login();
// For a phone without a record, which is not logged in: a session in which the copy of it can be fetched.
void LoginForCopy(std::function<void(const std::string& error)> done);
void Reconnect();
void GiveUpLogin();  // when it takes too long
void DropLogin();    // the one under way no longer counts: its key is about to be another's
void RefreshMe(std::function<void()> done = {});
void TermsAccepted(int32_t version);
void DeleteAccount(std::function<void(const std::string& error)> done);
void ForgetAccount();  // this phone no longer has one
void SetBan(const NMeRes& reply);

// After every login: what belongs to the account loads itself anew.
extern Engine::Event<> LoggedIn;
extern Engine::Event<> PlayerLeft;    // somebody else plays on this phone from now on, or nobody
extern Engine::Event<> PhotoRemoved;  // the player's, by the administration

std::string Token();
void SetToken(const std::string& token);
bool IsStaffRole();
std::string DeviceId();  // the installation's secret: neither shown nor logged whole
std::string Hw();        // hashes of the device's own ids, "" when it has none
std::string Drm();

}  // namespace Net
