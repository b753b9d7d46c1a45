/*
 * Share collects the lines, and OnLaidOut gives them the largest common size at which each fits
 * its own width. The search is repeated when the number of living lines or the list's width has
 * changed.
 */
#include "UI/Kit/OneSize.h"

#include <algorithm>

using namespace Engine;

void OneSize::Share(ObjectArg list, Ref<Text> line, int min, int max) {
    auto shared = list->GetOrAdd<OneSize>();
    shared->min_ = min;
    shared->max_ = max;
    shared->lines_.push_back(line);
    line->SetWrap(false);
    line->SetSize(max);
}

void OneSize::OnLaidOut() {
    std::erase_if(lines_, [](auto& line) { return !line; });
    const float width = object().rect.Width();
    if (lines_.size() == known_ && width == width_) return;
    known_ = lines_.size();
    width_ = width;
    auto fits = [this](int size) {
        return std::ranges::all_of(lines_, [=](auto& line) {
            TextStyle style = line->Style();
            style.size = size;
            // Half a unit of tolerance: 100.4 still fits into 100.
            return TextMeasure::Width(line->GetText(), style) <= line->object().rect.Width() + 0.5f;
        });
    };
    // Goes down one by one from the largest; the smallest is taken even if it does not fit.
    int size = max_;
    while (size > min_ && !fits(size)) size--;
    for (auto& line : lines_) line->SetSize(size);
}
