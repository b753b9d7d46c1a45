// Treasury: what becomes of a club's money when the club ends. The phone tells it before, the server does it.
#pragma once
#include <cstdint>
#include <vector>

namespace Game {

// Each member's part, in proportion to what he has paid in and not got back: who only sent his money round through the
// treasury has no claim to that of the others. To the first one, the president, falls what cannot be divided, and
// everything when no money of members is left in it.
std::vector<int64_t> ShareOut(int64_t treasury, const std::vector<int64_t>& paidIn);

}  // namespace Game
