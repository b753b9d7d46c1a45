// JailTune: sixteen bars in A minor for plucked strings and a reed, composed and played in code.
#pragma once
#include <string_view>
#include <vector>

namespace JailTune {

inline constexpr int Rate = 22050;
std::vector<float> Render(
    int rate);                     // one channel; loops without a seam. About a second of work: for workers
double Hz(std::string_view note);  // "A4" = 440

}  // namespace JailTune
