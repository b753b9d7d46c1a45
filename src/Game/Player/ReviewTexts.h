// The texts that Reviews.h picks from.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "Game/Player/Reviews.h"

namespace Reviews {

using Texts = std::vector<std::string>;
enum Tone { GoodTone, NeutralTone, BadTone };
using Pool = std::array<Texts, 3>;  // by Tone

const Pool& Pools(ReviewKind kind);
const Texts& BadTrue();   // onlookers at a lot: the car is bad,
const Texts& GoodTrue();  // the car is good,
const Texts& Neutral();   // and neither

}  // namespace Reviews
