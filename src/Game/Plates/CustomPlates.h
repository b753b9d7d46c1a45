// Numbers that players make up themselves. The server says whether one is free, and sells it.
#pragma once
#include <cstdint>
#include <string>

namespace Plates {

std::string NormNum(const std::string& typed);  // Latin letters become the Cyrillic ones of the same shape
bool IsPlate(const std::string& num, const std::string& reg);  // whether there are plates like this
std::string CustomError(const std::string& num, const std::string& reg);  // why no plate looks like this
int64_t CustomPrice(const std::string& num, const std::string& reg);      // more than dealers ever pay for it

}  // namespace Plates
