// Selection: the player ticks messages one by one, and deletes them together.
#pragma once
#include <cstdint>
#include <set>
#include <string>

namespace TgChat {

void StartPick(int64_t id);  // with this message ticked
void TogglePick(int64_t id);
void EndPick();

void Forget(const std::string& channel, const std::set<int64_t>& ids);  // the server has deleted them

}  // namespace TgChat
