// Charts::Sig: a short text that is the same for the same data, so that a chart's picture is found again.
#pragma once
#include <bit>
#include <cmath>
#include <cstdint>
#include <string>

#include "Engine/Types.h"

namespace Charts {

inline uint32_t Hash(float v) {
    if (std::isnan(v)) return 0x7F800000;  // every one of them alike
    return v == 0 ? 0 : std::bit_cast<uint32_t>(v);
}
inline uint32_t Hash(int32_t v) { return static_cast<uint32_t>(v); }
inline uint32_t Hash(const Engine::Color& c) {
    return ((Hash(c.r) * 31 + Hash(c.g)) * 31 + Hash(c.b)) * 31 + Hash(c.a);
}

template <class List>
std::string Sig(const List& list) {
    uint32_t h = 17;
    for (auto& value : list) h = h * 31 + Hash(value);
    return std::to_string(std::size(list)) + ":" + std::to_string(static_cast<int32_t>(h));
}

}  // namespace Charts
