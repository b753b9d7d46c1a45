// Schedule: what the link does again and again, and what it asks of others. What recurs by itself is a row in
// Net/Features.cpp. Here are the steps that somebody gives who may not be known there, or who is called
// out of turn too; one that nobody has given does nothing.
//
//     Schedule::PollInbox = [] { NetGame::PollInbox(); };
#pragma once
#include <functional>

namespace Schedule {

using Step = std::function<void(float dt)>;
using Action = std::function<void()>;
inline void Nothing() {}
inline void Idle(float) {}

// Every frame, for a registered player: the screens' part
inline Step AccountGate = Idle, AdminRoom = Idle, ChatOutbox = Idle;

// Now and then
inline Action Snapshot = Nothing;   // what others may see of the player; also when the game is paused
inline Action PollInbox = Nothing;  // also when the server says that there is something
inline Action FlushStats = Nothing;
inline Action TutorReward = Nothing;  // also after each login
inline std::function<bool()> StatsUrgent = [] { return false; };

// When the game is paused, resumed or left
inline Action UploadSave = Nothing, KeepEvents = Nothing, ForgetKeptEvents = Nothing;

// For the link itself
void Begin();  // all waits start anew
void CheckVersionIn(float seconds);
void ProbeIn(float seconds);
void PollInboxWithin(float seconds);

}  // namespace Schedule

namespace Net {

void Tick(float dt);             // every frame
inline int32_t OnlineCount = 0;  // players on the server, as last reported

}  // namespace Net
