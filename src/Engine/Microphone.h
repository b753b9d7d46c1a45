// Microphone: what is said to the machine, one channel.
//
//     Microphone::Open(48000);                 // returns at once: a thread opens the device
//     ... every frame: Microphone::Take(samples);  // appends what came since, at Microphone::Rate()
//     Microphone::Close();
//
// A sound file may speak in its place, for scripts and tests.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace Engine::Microphone {

enum class Permission { Granted, Denied, DeniedForGood };
void Ask(std::function<void(Permission)> answer);  // this system asks nobody

enum class State { Closed, Opening, Open, Missing, Busy };
State Now();
void Open(int wantedRate);
void Close();
int Rate();                         // the device may have its own
void Take(std::vector<float>& to);  // what nobody takes for two seconds is gone

// The file is heard from its beginning, over and over, now and each time the microphone opens; "" = the
// machine's own again. False: it cannot be read.
bool Speak(const std::string& file);

void Finish();  // for App: closed, and no thread of it runs any more

}  // namespace Engine::Microphone
