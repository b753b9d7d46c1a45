// Hooks: what the model needs from the layers above it. They register themselves at start; without them
// every hook has a harmless answer, so the whole model runs and is tested alone.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Engine/Clock.h"

struct Car;

namespace Hooks {

// The server link
inline std::function<double()> ServerNow = [] { return Engine::Clock::Utc(); };  // Unix seconds
inline std::function<bool()> ClockSynced = [] { return true; };
inline std::function<bool()> HasProfile = [] { return true; };  // the server has sent the own player card
inline std::function<bool()> Online = [] { return true; };      // connected, and nothing covers the game
inline std::function<bool()> IsVip = [] { return false; };
inline std::function<bool()> DevMode = [] { return false; };
inline std::function<int32_t()> LevelConfirmed = [] { return 0; };  // by the server; 0 = unknown

// Accounts and synchronisation
// To the server's ledger, and to the public feed
inline std::function<void(const std::string& title, int64_t amount)> RecordMoney = [](auto&, auto) {};
inline std::function<void(const std::string& text, int64_t amount)> Activity = [](auto&, auto) {};
// A container that was worth many times its price: everybody is to hear of it.
inline std::function<void(const Car& car, const std::string& origin)> Jackpot = [](auto&, auto&) {};
// "earn", "buy", "sale", ...
inline std::function<void(const std::string& kind, int64_t amount)> Stat = [](auto&, auto) {};
inline std::function<void()> Snapshot = [] {};  // the player's card on the server is out of date
inline std::function<int32_t()> ClubXpBonus = [] { return 0; };  // percent
inline std::function<int32_t()> ClubSlots = [] { return 0; };    // garage places
inline std::function<int32_t()> ClubRepairs = [] { return 0; };  // percent off at the service station
inline std::function<int32_t()> ClubJobPay = [] { return 0; };   // percent on odd jobs
inline std::function<int32_t()> ClubTaxi = [] { return 0; };     // percent on taxi fares
inline std::function<bool()> OnShift = [] { return false; };  // works in another player's business just now
// Percent more business income, for the cities that his club holds
inline std::function<int32_t()> ClubWar = [] { return 0; };
// What shareholders are due
inline std::function<int64_t(int64_t net)> DividendShare = [](auto) { return 0; };
inline std::function<bool()> DividendsKnown = [] { return true; };  // of all that he has earned so far
// Businesses that other players run for him, as far as known
inline std::function<int32_t()> OwnBusinesses = [] { return 0; };
inline std::function<void()> PollInbox = [] {};
// The store-rating reward: claim it, or only tell the server that it was given. The answer comes later.
struct RateReply {
    bool ok = false, already = false;
    int64_t amount = 0;
};
inline std::function<void(bool claim, std::function<void(RateReply)> answer)> ReportRating =
    [](bool, auto answer) { answer({}); };
// The record's copy on the server, with which another phone begins. It follows every few minutes, and sooner after
inline std::function<void()> UploadSoon = [] {};     // a large payment, a bet: within seconds
inline std::function<void()> UploadOutcome = [] {};  // what luck has decided: within 10 s, but not more often
inline std::function<void()> UploadNews = [] {};     // a note: within a minute, but not more often
// Is what NextId has numbered so in it?
inline std::function<bool(int32_t id)> InCopy = [](auto) { return true; };
// Server time since when all that the server had for the player is here
inline std::function<double()> InboxEmptied = [] { return ServerNow(); };

// The auctions that all players share: 0 the state's cars, 1 sea containers
inline std::function<std::string()> NeedOnline = [] { return ""; };  // empty, or why nothing can be sent now
inline std::function<void(int32_t lot, int32_t kind, int64_t amount)> Bid = [](auto, auto, auto) {};
inline std::function<void(int32_t lot, int32_t kind)> BuyNow = [](auto, auto) {};

// The registry of plates: every number exists once in the whole game
struct PlateNumber {
    std::string num, reg;
};
// Another player has it.
inline std::function<bool(const std::string& num, const std::string& reg)> PlateTaken = [](auto&, auto&) {
    return false;
};
// The number that the registry granted for "reg", "roll" or "spin"; empty when there is none.
inline std::function<PlateNumber(const std::string& kind)> GrantedPlate = [](auto&) { return PlateNumber{}; };
// They are free for everybody again.
inline std::function<void(const std::vector<PlateNumber>&)> ReleasePlates = [](auto&) {};

inline std::function<void(const std::string& why)> Warn = [](auto&) {};  // the player, whatever he looks at

// First run
inline std::function<void()> BeginTutorial = [] {};
inline std::function<void(const std::string& key)> TutorialMark = [](auto&) {};
inline std::function<bool()> QuickRepair = [] { return false; };  // the tutorial waits for the first repair

}  // namespace Hooks
