// VoiceNet: the line to the voice relay, and voice messages.
//
// The line is open while a call runs or the cell in jail is listened to, and a few seconds longer. What the
// others say goes into Voices on the line's own thread: a page that takes long to build makes nobody stutter.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Voice/VoiceMixer.h"
#include "Net/Wire/WireChat.h"

namespace VoiceNet {

VoiceMixer& Voices();  // of the others, in calls and in the cell

// The relay
void Tick(float dt, bool inCall);  // every frame
bool Up();                         // connected
void SendPacket(std::string_view packet);
void End();    // for good, before the program ends
bool Quiet();  // no line, and no thread of one

// The cell in jail: whoever calls ListenJail every frame hears it.
void ListenJail();
bool WantJail();
bool JailOn();  // the relay knows it

// A voice message: its samples, ready to be heard; none when it cannot be had. The last ones are remembered.
using Samples = std::shared_ptr<const std::vector<float>>;
void Load(int64_t id, std::function<void(Samples)> done);

}  // namespace VoiceNet
