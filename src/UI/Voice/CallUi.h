// CallUi: a call between two players. There is one at a time, of whatever kind (GroupCallUi.h).
//
//     CallUi::Call(player.id, player.nick, player.photo);
#pragma once
#include <cstdint>
#include <string>

#include "UI/Voice/Rings.h"

namespace CallUi {

void Install();
void Call(int64_t to, const std::string& nick, int32_t photo);  // tells the player why it cannot

bool Live();  // also while it rings
bool Talking();
bool MicOpen();  // the other one may hear the player
bool Covers();   // its card lies over the phone
void Shrink();   // the card makes way, as soon as the player has answered
RingTone Tone();
void Tick(float dt);

}  // namespace CallUi
