// Intelligence: finds farms of accounts that feed one player, and players with several accounts.
//
// What counts is what somebody gave away: a transfer, a gift, a car sold far from its worth, races lost on
// purpose, money that went through a club's treasury, also as a salary. Who gives is looked at within a
// second, and again every ten minutes, for phones and addresses may turn up later. Two accounts are only
// linked by evidence (Evidence.h): giving alone accuses nobody.
//
// What it finds are cases. In mode 1, which a fresh server has, the staff decides on each; in mode 2 it
// blocks by itself. Nobody of the staff is ever blocked, and no phone that one of them uses.
#pragma once
#include <vector>

#include "Net/Wire/WireIntel.h"
#include "server/Routes.h"

namespace Server::Intelligence {

void NoteGift(Call& call, int64_t giver, int64_t taker, int64_t worth);
// For small sums that go on and on: they add up to one gift a day.
void NoteMoreGiven(Call& call, int64_t giver, int64_t taker, int64_t worth);
// What is given away with a thing of that worth at that price; 0: the price is not far from it
int64_t GiftIn(int64_t price, int64_t worth);

// Inside of this folder ------------------------------------------------------------------------------------

namespace Mode {
inline constexpr int32_t Off = 0, Observes = 1, Blocks = 2;
}
int32_t ModeNow(Call& call);

// Detection (Detection.cpp)
void LookAtNew(Call& call);     // each second
void LookAgain(Call& call);     // each minute
int32_t LookAtAll(Call& call);  // returns how many cases are new

// Cases (Intelligence.cpp)
struct Suspect {
    int64_t player = 0;
    const char* role = "";
    bool blocked = false;  // where intelligence blocks by itself
};
struct Finding {
    std::string kind;  // "farm" or "twink"
    int64_t main = 0;  // to whom everything went
    std::string title;
    std::vector<std::string> evidence;
    std::vector<Suspect> suspects;
};
void Keep(Call& call,
          const Finding& finding);         // as a case of its own, or in the open one about the same player
int32_t BlockAll(Call& call, int64_t id);  // with their phones; returns how many accounts
int32_t Lift(Call& call, int64_t id, int64_t by);
NIntelCase Shown(Call& call, int64_t id);  // without its accounts
std::vector<NIntelMember> MembersOf(Call& call, int64_t id);

void AddTables(Database& db);
void CleanUp(Database& db, int64_t now);

}  // namespace Server::Intelligence
