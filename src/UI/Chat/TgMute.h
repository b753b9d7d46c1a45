// TgMute: players whose messages this one does not want to see in shared chats, and those who write without a
// note on the screen. Each account on the device has its own lists.
//
//     if (TgMute::HiddenIn(channel, message.from)) continue;
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Net/Wire/WireChat.h"
#include "UI/Phone/IosSheet.h"

namespace TgMute {

bool Muted(int64_t player);
bool Silent(int64_t player);
void SetMuted(int64_t player, bool on, const std::string& nick);  // both tell the player
void SetSilent(int64_t player, bool on, const std::string& nick, bool toast = true);
bool HiddenIn(const std::string& channel, int64_t from);  // never where two talk in private

// The last message there that this player sees; none when none is known.
std::shared_ptr<NMsg> Newest(const std::string& channel);

// For the list of them all
std::vector<int64_t> Marked();  // the muted ones first
std::string NickOf(int64_t player);

// The two switches as items of a menu about that player; none about oneself.
void AddItems(std::vector<IosSheet::Item>& items, int64_t player, const std::string& nick);

}  // namespace TgMute

// TgPins: the chats that stand at the top of the list, newest first.
namespace TgPins {

constexpr size_t Max = 10;
const std::vector<std::string>& All();
bool Has(const std::string& channel);
bool Set(const std::string& channel, bool on);  // false when there is no room for one more

}  // namespace TgPins
