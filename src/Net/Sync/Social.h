// Social: the player's contacts and those he blocked, and small facts about players that many screens ask
// for.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "Net/Wire/WireChat.h"

namespace Net {

inline std::shared_ptr<NSocialRes> Social;  // as last received; none until then
void LoadSocial(Callback<NSocialRes> done = {});
void ForgetSocial();  // they were another account's
bool IsContact(int64_t player);
bool IsBlocked(int64_t player);
void SetContactsOnly(bool on, std::function<void()> done = {});  // who may write to the player
// "add", "remove", "block" or "unblock"; tells the player how it went, `okText` when it went well.
void SocialAction(const std::string& action, int64_t player, const std::string& okText,
                  std::function<void()> done = {});

bool IsVip();
bool HasSim();
const NSim* PrimarySim();         // none without a SIM card
int32_t CarCount(int32_t model);  // how many players own it; -1 = not known yet

}  // namespace Net
