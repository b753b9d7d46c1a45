// Terms: the full-screen page with the user agreement, the game rules and the privacy policy. With an
// accept action it stays until the player accepts; without one it is there to be read.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "UI/U.h"

namespace Terms {

inline constexpr int32_t Version = 2;
inline constexpr std::string_view Updated = "14\u00A0ноября\u00A02026\u00A0г.";
inline constexpr std::string_view ContactEmail = "";  // of the support; "" = the store's page names it

// A line that begins with "#" is a heading, "{email}" stands for the contact.
extern const std::span<const std::string_view> Agreement, Privacy;

bool Accepted();  // the present version, on this device
bool Open();
void Show(ObjectArg layer, Action onAccept, bool canDecline = true, int startTab = -1);  // -1 = by itself
void Accept();  // remembers it, and tells the server
void Close();
void Rebuild();  // the open page anew, after the screen's bars have changed

void Install();  // connects it to the phone

}  // namespace Terms
