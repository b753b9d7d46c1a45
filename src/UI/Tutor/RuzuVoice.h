// RuzuVoice: the mentor reads his lines aloud. Without a Russian voice on this machine, or when the player
// has switched him off, he is silent; his mouth moves all the same.
#pragma once
#include <string>

namespace RuzuVoice {

bool On();
void SetOn(bool on);
void Speak(const std::string& line);  // cuts off the line before
bool Talking();                       // as long as the line is likely to be heard
void Stop();
std::string Clean(const std::string& line);  // without what a voice reads badly

}  // namespace RuzuVoice
