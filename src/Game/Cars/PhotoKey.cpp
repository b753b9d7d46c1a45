/*
 * Names photos by a 32-bit hash over the UTF-16 units of the model's name, so any change to this
 * arithmetic would lose the existing photos.
 */
#include "Game/Cars/PhotoKey.h"

#include <cstdio>

#include "Engine/Strings.h"

namespace CarPhotos {

std::string Hash(std::string_view text) {
    uint32_t hash = 23;
    for (char16_t unit : Engine::Strings::ToUnits(text)) hash = hash * 31 + unit;
    char digits[9];
    std::snprintf(digits, sizeof digits, "%08x", hash);
    return digits;
}

std::string KeyOf(std::string_view model) { return "c" + Hash(model); }

}  // namespace CarPhotos
