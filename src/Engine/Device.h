// Device: facts about the machine and the few things it does for the game. What a machine lacks is
// answered with "unknown" or done quietly not at all.
#pragma once
#include <cstdint>
#include <string>

#include "Engine/Event.h"
#include "Engine/Types.h"

namespace Engine::Device {

// The window's facts
Vec2 ScreenPixels();
Box SafeArea();                           // in pixels, free of notches and system bars
float Dpi();                              // 0 = unknown
float RefreshRate();                      // 60 when unknown
void SetTargetRate(int framesPerSecond);  // -1 = the display's own
int TargetRate();
void SetVerticalSync(bool on);
void KeepAwake(bool on);
float KeyboardHeight();  // of the system's on-screen keyboard in pixels, a guess where it is not told; 0 = not up

// The machine's
int MemoryMb();
std::string Model();
std::string System();
std::string Platform();
enum class Reach { None, Mobile, Local };
Reach Reachability();
float Battery();  // 0..1, negative = unknown
bool Charging();
void Vibrate();
std::string Clipboard();
void SetClipboard(const std::string& text);
// Before all else: where the system's language has no Russian letters ("C"), its windows and choosers leave them out.
void UseUtf8();
void Tell(const std::string& title, const std::string& text);  // a box of the system's, also without a window
bool OpenPage(const std::string& url);                         // in the system's browser; https and http only

// What tells this machine from others, whoever plays on it; "" when there is none. It leaves it only as a hash.
std::string HardwareId();
std::string DrmId();

bool DevelopmentBuild();            // scripts may change the player record, the game trusts unsigned saves
void SetDevelopmentBuild(bool on);  // a tool for development says so itself; true in a debug build

}  // namespace Engine::Device
