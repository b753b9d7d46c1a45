// LabelFit: a button's label in one line, in smaller letters where it is long. A whole sentence, as a refusal
// that stands on the button, may take two.
#pragma once
#include <string_view>

#include "Engine/Text.h"

void FitLabel(const Engine::Ref<Engine::Text>& label, std::string_view text, int size);
