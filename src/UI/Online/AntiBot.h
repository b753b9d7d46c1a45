// AntiBot: after a long run of plate draws the server may want to know that a person is playing. The player
// types a code; the draw that had to wait goes on.
#pragma once
#include <functional>
#include <string>

namespace AntiBot {

// The server's refusal of a draw: "captcha", or "blocked:" and until when. `retry` asks for the draw again.
void OnIssue(const std::string& error, std::function<void()> retry);

bool Blocked();       // no draws now
std::string Until();  // "31.12 23:59"
void ShowBlock();     // tells the player why

}  // namespace AntiBot
