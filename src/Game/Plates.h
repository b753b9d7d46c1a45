// Plates: licence-plate numbers. A number is a letter, three digits and two letters: "А123ВС".
#pragma once
#include <string>

namespace Plates {

std::string Pretty(const std::string& number, const std::string& region);  // as on the metal
std::string Key(const std::string& number, const std::string& region);     // in the registry of plates

}  // namespace Plates
