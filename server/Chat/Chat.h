// Chat: messages in channels, and who may read and write them.
//
//     "global", "news", "jail", "region:5"        open to all, or to those whom they concern
//     "dm:3:8", "qel:8"                           two players; one and the staff that is signed in
//     "deal:41:8"                                 the seller of listing 41 and the buyer 8
//     "grp:12", "club:7"                          their members, see Join
//     "kept:global", "kept:dm:3:8"                nobody: deleted there after a complaint, the staff may look at it
//
// Everything that puts a line into a chat does it through Say; the phones hear of it at once.
#pragma once
#include "server/GameServer.h"

namespace Server::Chat {

bool MayRead(Call& call, const std::string& channel);
bool Hidden(Call& call, const std::string& channel);    // "kept:…": for all but the staff there is nothing
void NeedRead(Call& call, const std::string& channel);  // both throw Refuse
void NeedWrite(Call& call, const std::string& channel);
bool Blocked(Call& call, int64_t by, int64_t whom);  // has that player blocked the other?
bool Blocked(Call& call, int64_t by);                // … the one that asks?
void NeedNotBlocked(Call& call, int64_t by);  // throws Refuse when that player has blocked the one that asks
std::vector<int64_t> Readers(Call& call, const std::string& channel);  // whose phones hear of a message
int64_t Partner(Call& call, const std::string& channel);  // the other one of two; 0 where there is none
std::vector<int64_t> Insiders(Call& call, const std::string& channel);  // whom a private channel is named for

// The market tells who sells; 0 = there is no such listing.
inline std::function<int64_t(Call&, int64_t listing)> SellerOf = [](auto&, auto) { return int64_t(0); };
// Whether the one that asks may need its seller: the car is still to be had, or he has bought it.
inline std::function<bool(Call&, int64_t listing)> ConcernsAsker = [](auto&, auto) { return false; };

// Membership of clubs and groups. The features behind them keep it up to date.
void Join(Call& call, const std::string& channel, int64_t player);
void Leave(Call& call, const std::string& channel, int64_t player);
inline std::function<void(Call&, const std::string& channel, int64_t player)> Left = [](auto&, auto&, auto) {
};
bool Member(Call& call, const std::string& channel, int64_t player);

void LimitUploads(Call& call, const std::string& bytes);  // photos and voices fill the disk; throws Refuse
void Quote(Call& call, NMsg& message, int64_t id);        // answers that one, if it is still there

// Stores and pushes a message. `from` 0 is the game itself. Rights are checked by the caller.
NMsg Say(Call& call, NMsg message);
NMsg Find(Call& call, int64_t id);              // throws Refuse
void Replace(Call& call, const NMsg& message);  // after an edit; pushes it
void Remove(Call& call, const NMsg& message);   // and tells the phones
void Erase(Call& call, int64_t id);             // without a word to them
void EraseAll(Call& call, const std::string& channel);

constexpr int64_t KeptFor = 3 * SecondsOfDay;  // letters, and photos where not everybody reads

// A complaint takes along what was written, not what was shown or said: photos and voices of whom it is about wait
// for the staff as long, those of that talk and those that all could see. In SQL, about a row of `messages`; the
// parameter is the time since when complaints count.
inline const std::string Reported =
    "((body ->> 'pi' > 0 OR body ->> 'vo' > 0) AND EXISTS(SELECT 1 FROM tickets JOIN requests USING(id) WHERE "
    "target > 0 AND target = sender AND requests.time >= max(messages.time, ?) AND (requests.channel = "
    "messages.channel OR messages.channel = 'global' OR messages.channel LIKE 'region:%')))";

// Messages of a channel as the player sees it, oldest first.
struct Page {
    std::vector<NMsg> messages;
    bool more = false;
};
Page Newest(Call& call, const std::string& channel, int64_t after = 0, int64_t before = 0);

}  // namespace Server::Chat
