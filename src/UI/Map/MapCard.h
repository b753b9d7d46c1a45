// MapCard: the rounded card in which every map stands, and the name over it.
#pragma once
#include <string_view>

#include "UI/Ui.h"

namespace MapCard {

Ref<Engine::Image> Create(const Ui& ui, float height, Color ground);  // cuts what lies on it to its shape
void Shade(ObjectArg card, float from, float to, float top,
           float bottom);                            // black, between two heights from 0 to 1
void Title(ObjectArg card, std::string_view title);  // nothing when it is empty

}  // namespace MapCard
