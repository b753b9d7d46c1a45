// Spoil: a text as a bad line or a bad phone would deliver it.
#pragma once
#include <string>

#include "Engine/Random.h"

// A few letters changed, cut out or doubled.
inline std::string Spoil(std::string text, Engine::Random& chance) {
    static const std::string letters = "\"{}[]:,0129-e.\\ntfu\x01\xd0\xff";
    for (int32_t i = chance.Next(4); i >= 0 && !text.empty(); i--) {
        const auto at = static_cast<size_t>(chance.Next(static_cast<int32_t>(text.size())));
        switch (chance.Next(3)) {
            case 0:
                text[at] = letters[static_cast<size_t>(chance.Next(static_cast<int32_t>(letters.size())))];
                break;
            case 1:
                text.erase(at, static_cast<size_t>(chance.Range(1, 9)));
                break;
            default:
                text.insert(at, text.substr(at / 2, 20));
        }
    }
    return text;
}
