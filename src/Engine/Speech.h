// Speech: the machine reads a line aloud, in Russian, with whatever voice it has installed.
//
//     if (Speech::Ready()) Speech::Say("Здорово!");   // cuts off what is being said
#pragma once
#include <string>

namespace Engine::Speech {

bool Ready();  // something that can speak is installed
void Say(const std::string& line);
void Stop();

}  // namespace Engine::Speech
