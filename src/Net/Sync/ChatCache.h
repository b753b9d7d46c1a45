// ChatCache: the messages that the player has seen, by channel, for as long as the program runs. The
// messenger draws from here and loads pages into it; pushed messages arrive by themselves. That is no Answer,
// as pages have it (UI/Online/Answer.h), which keeps one reply as the server last told it: a channel grows at
// both ends, message by message, and is read by notes and badges too.
//
// Channels are texts: "global", "news", "jail", and "region:", "club:", "deal:", "grp:", "qel:" or "dm:" with
// an id.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "Game/Records.h"
#include "Net/Wire/WireChat.h"

namespace Net {

using ChatList = std::shared_ptr<List<NMsg>>;  // by id, rising

inline std::map<std::string, ChatList> Chat;
inline std::map<std::string, bool> ChatMore;      // the server has older messages
inline int32_t ChatEdits = 0;                     // edits and deletions in all channels
ChatList CachedChat(const std::string& channel);  // none when nothing of it was seen

bool AddMsg(const std::shared_ptr<NMsg>& message);  // false: known already, deleted, or from a blocked player
bool DropMsg(const std::string& channel, int64_t id);  // it was deleted for all; false: it wasn't known
void ChangeMsg(const NMsg& now);                       // edited, or somebody has reacted to it
void LoadChat(const std::string& channel, std::function<void()> done = {});
// Nobody tells what was changed or deleted while there was no live line, or no game: the next LoadChat of each
// channel looks, and what the notes tell of is looked for at once.
void DoubtChats();
// `done` gets the number of messages that came, 0 when there are none to ask for, -1 when it failed.
void LoadOlder(const std::string& channel, std::function<void(int32_t)> done);
bool ChatLoaded(const std::string& channel);  // from its newest page on, not only what was pushed
void RemoveFrom(int64_t player);              // in every channel
void DropChat(const std::string& channel);    // the player has cleared it, or left
void ForgetChats();

bool PrivateCh(const std::string& channel);  // of certain players only
// What the system tells in a talk about the player's own car: a new price, a sale. For him that is no news.
bool OwnDeed(const NMsg& message);
// The newest message that is news: with it the server's list of talks is compared, which knows none of those deeds.
std::shared_ptr<NMsg> NewestNews(const std::string& channel);  // none: nothing of the kind was seen
std::string DmChannel(int64_t other);
void MarkEdit(const std::string& channel);
int32_t EditsIn(const std::string& channel);

}  // namespace Net
