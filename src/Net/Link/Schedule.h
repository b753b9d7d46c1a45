// Schedule: all recurring work that talks to the server, in one place and one order. Features give their
// steps here; a step that nobody has given does nothing.
//
//     Schedule::Wallet = [](float dt) { ... };      // every frame, when its turn has come
//     Schedule::PollInbox = [] { NetGame::PollInbox(); };
#pragma once
#include <functional>

namespace Schedule {

using Step = std::function<void(float dt)>;
using Action = std::function<void()>;
inline void Nothing() {}
inline void Idle(float) {}

// Every frame, in this order. The first one runs for anybody, the next for a registered player,
inline Step CloudSave = Idle;
inline Step AccountGate = Idle, AdminRoom = Idle, Stocks = Idle, Wallet = Idle, Works = Idle, Gifts = Idle,
            ChatOutbox = Idle;
// the last ones for one who is logged in.
inline Step Trade = Idle, PlateRegistry = Idle;

// Now and then
inline std::function<bool()> WorksLoaded = [] { return true; };
inline Action LoadWorks = Nothing;
inline Action RefreshPerks = Nothing;  // of the club
inline Action Snapshot = Nothing;      // what others may see of the player; also when the game is paused
inline Action PollInbox = Nothing;     // also when the server says that there is something
inline Action FlushStats = Nothing;
inline Action TutorReward = Nothing;   // also after each login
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
