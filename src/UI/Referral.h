// Referral: invitations. Each player has a code; who comes by it is rewarded, and so is he.
#pragma once
#include <cstdint>
#include <string>

namespace Referral {

void Sheet();
void CodeSheet(int64_t player, const std::string& nick);  // the staff gives a blogger a short code

}  // namespace Referral
