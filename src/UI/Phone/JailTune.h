// JailTune: sixteen bars in A minor for plucked strings and a reed, composed and played in code.
#pragma once
#include <vector>

namespace JailTune {

inline constexpr int Rate = 22050;
// One channel; loops without a seam. About a second of work: for workers.
std::vector<float> Render(int rate);

}  // namespace JailTune
