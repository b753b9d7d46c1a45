#include "UI/Kit/LazyRows.h"

#include <algorithm>

using namespace Engine;

constexpr float Ahead = 400;     // units above and below the screen; a fast finger stays behind them
constexpr size_t EachFrame = 1;  // of those that nobody sees yet

static Ref<Object> ViewportOf(const Object& object) {
    for (auto parent = object.Parent(); parent; parent = parent->Parent())
        if (auto scroll = parent->Get<ScrollView>()) return scroll->viewport;
    return {};
}

void LazyRows::Create(const Ui& ui, const std::vector<float>& heights, float spacing, Row build) {
    if (heights.empty()) return;
    auto box = U::New("Rows", ui.Root);
    auto rows = box->Add<LazyRows>();
    rows->made_.resize(heights.size());
    rows->tops_ = {0};
    for (float height : heights) rows->tops_.push_back(rows->tops_.back() + height + spacing);
    rows->make_ = [=, inside = ui.In(box), tops = rows->tops_](size_t i) {
        auto row = U::New("Row" + std::to_string(i), inside.Root);
        U::TopStrip(row, tops[i], heights[i]);
        U::VL(row, 0);
        Ui in = inside.In(row);
        build(in, i);
    };
    U::LE(box, rows->tops_.back() - spacing);
    // At once, not with the next frame: who rebuilds a page goes on with the movements of what was there.
    box->LayOutNow();
    rows->OnLaidOut();
}

void LazyRows::OnLaidOut() { Make(0, made_.size()); }
void LazyRows::OnUpdate() { Make(Ahead, EachFrame); }

// Those that are on the screen, or not farther from it than that
void LazyRows::Make(float beyond, size_t most) {
    auto viewport = ViewportOf(object());
    if (!viewport) return;
    const float passed = object().rect.PointIn(*viewport, {0, object().rect.Local().Top()}).y -
                         viewport->rect.Local().Top();  // of the list, above the viewport's edge
    const auto first = std::ranges::upper_bound(tops_, passed - beyond) - tops_.begin();
    const float end = passed + viewport->rect.Height() + beyond;
    for (auto i = static_cast<size_t>(std::max<ptrdiff_t>(1, first) - 1); i < made_.size() && tops_[i] < end;
         i++) {
        if (made_[i]) continue;
        if (most-- == 0) return;
        made_[i] = true;
        make_(i);
    }
}
