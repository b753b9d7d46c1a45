// Line: white text, as the phone's own screens write it.
#pragma once
#include <string_view>

#include "UI/U.h"

inline Ref<Engine::Text> Line(ObjectArg parent, std::string_view text, int size, U::Wt weight, float alpha,
                              Engine::Align align = Engine::Align::MiddleLeft) {
    return U::TxtW(parent, text, size, U::A(Engine::White, alpha), align, weight);
}
