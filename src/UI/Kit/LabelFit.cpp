/*
 * Text longer than 34 wraps and gets a bound of 3/5 of the size, other text 3/4: for 20, 12 or 15.
 */
#include "UI/Kit/LabelFit.h"

#include "Engine/Strings.h"

void FitLabel(const Engine::Ref<Engine::Text>& label, std::string_view text, int size) {
    constexpr int sentence = 34;
    const bool isLong = Engine::Strings::Length(std::string(text)) > sentence;
    label->SetWrap(isLong);
    label->SetBestFit(isLong ? size * 3 / 5 : size * 3 / 4, size);
}
