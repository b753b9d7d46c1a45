// Switchboard: who talks to whom now, and who hears whom. It lives in the server's memory: a restart ends all
// calls, and the phones learn that when they ask.
#pragma once
#include <map>
#include <unordered_map>

#include "Net/Wire/WireCalls.h"
#include "server/GameServer.h"

namespace Server::Voice {

struct Guest {
    int64_t player = 0;
    bool joined = false;  // else his phone rings
    int64_t since = 0;    // when it began to, or he joined
    int64_t seen = 0;     // when his phone was last heard of
    NEvt ring = {};       // what made it ring
};

// Between two, or in a group
struct Talk {
    int64_t id = 0, group = 0;  // group 0: between two
    int64_t owner = 0;          // who called
    int64_t since = 0;          // when two began to talk; 0 = it rings. In a group: when it was started
    std::vector<Guest> guests;

    Guest* Find(int64_t player);
    int64_t Other(int64_t player) const;  // of two
    std::vector<int64_t> Joined() const;
};

Guest Present(Call& call, int64_t player);            // who talks
Guest Called(Call& call, int64_t player, NEvt ring);  // whose phone rings from now on

class Switchboard {
  public:
    Talk& Open(Call& call, int64_t group);  // its id is above all earlier ones
    Talk* Find(int64_t id);
    Talk* OfGroup(int64_t group);
    Talk* With(int64_t player);  // where he talks or is called
    void Close(int64_t id) { talks_.erase(id); }
    std::vector<int64_t> Ids() const;

    // The cell in jail: whoever asked to hear it, as long as he sits
    void ListenToCell(int64_t player, bool on);
    std::map<int64_t, bool> cell;  // by player: whether he sits

    std::vector<int64_t> Hearers(int64_t speaker);

  private:
    std::map<int64_t, Talk> talks_;
};

inline Switchboard& Board(Call& call) { return call.server.Kept<Switchboard>(); }

// For the routes of both kinds of calls
void NeedPhone(Call& call);  // throws Refuse in custody, where it is taken away
bool Jailed(Call& call, int64_t player);
void LeaveOthers(Call& call, int64_t but = 0);  // whoever begins or joins a call has left the one before

// A player is out: he hung up, declined, was not there or is no longer allowed. `why` is told to the others.
void Part(Call& call, Talk& talk, int64_t player, const std::string& why = "");
void PartTwo(Call& call, Talk& talk, int64_t player, const std::string& why);    // PairCalls.cpp
void PartGroup(Call& call, Talk& talk, int64_t player, const std::string& why);  // GroupCalls.cpp

// The call of a group, for lists of chats
struct GroupNow {
    int64_t id = 0;
    int32_t count = 0;  // who talk
};
GroupNow InGroup(Call& call, int64_t group);

}  // namespace Server::Voice
