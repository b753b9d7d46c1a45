/*
 * Turns a number and region into display text or a lookup key, without checking that they form a
 * real plate.
 */
#include "Game/Plates.h"

#include "Engine/Strings.h"

namespace Plates {

std::string Pretty(const std::string& number, const std::string& region) {
    using Engine::Strings::Part;
    if (Engine::Strings::Length(number) < 6) return number + " " + region;
    // А123ВС with 77 gives "А 123 ВС  77".
    return Part(number, 0, 1) + " " + Part(number, 1, 3) + " " + Part(number, 4, 2) + "  " + region;
}

std::string Key(const std::string& number, const std::string& region) {
    using namespace Engine::Strings;
    return Upper(Trim(number)) + "|" + Trim(region);
}

}  // namespace Plates
