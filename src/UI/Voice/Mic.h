// Mic: the player's voice at the rate of VoiceCodec, and what he is told when there is no microphone.
#pragma once
#include <functional>
#include <vector>

namespace Mic {

void WithPermission(std::function<void()> granted);  // a refusal is told, and nothing else happens

void Start();  // returns at once: the machine takes a moment
void Stop();
bool On();                          // started
bool Ready();                       // it hears
const char* Trouble();              // why it never will, until the next Start; none while there is hope
void Read(std::vector<float>& to);  // appends what came since the last time

}  // namespace Mic
