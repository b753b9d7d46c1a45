/*
 * Asks for the text's width, rounded up, plus 18; height stays untouched.
 */
#include "UI/Kit/ChipFit.h"

#include <cmath>

Engine::SizeRequest ChipFit::RequestSize(int axis) {
    if (axis != 0 || !text) return {};
    float width = std::ceil(text->PreferredWidth()) + 18;
    return {.min = width, .preferred = width, .flexible = 0, .priority = 1};
}
