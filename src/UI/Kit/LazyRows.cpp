#include "UI/Kit/LazyRows.h"

#include <algorithm>

using namespace Engine;

constexpr float Ahead = 400;  // units above and below the screen; a fast finger stays behind them

static Ref<Object> ViewportOf(const Object& object) {
    for (auto parent = object.Parent(); parent; parent = parent->Parent())
        if (auto scroll = parent->Get<ScrollView>()) return scroll->viewport;
    return {};
}

void LazyRows::Create(const Ui& ui, size_t count, float height, float spacing, Row build) {
    Create(ui, std::vector(count, height), spacing, std::move(build));
}

void LazyRows::Create(const Ui& ui, const std::vector<float>& heights, float spacing, Row build) {
    if (heights.empty()) return;
    auto box = U::New("Rows", ui.Root);
    auto rows = box->Add<LazyRows>();
    rows->made_.resize(heights.size());
    rows->tops_ = {0};
    for (float height : heights) rows->tops_.push_back(rows->tops_.back() + height + spacing);
    rows->make_ = [=, tops = rows->tops_, inside = ui.In(box)](size_t i) {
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

void LazyRows::OnLaidOut() {
    auto viewport = ViewportOf(object());
    if (!viewport) return;
    const float passed = object().rect.PointIn(*viewport, {0, object().rect.Local().Top()}).y -
                         viewport->rect.Local().Top();  // of the list, above the viewport's edge
    const float from = passed - Ahead, to = passed + viewport->rect.Height() + Ahead;
    for (size_t i = 0; i < made_.size() && tops_[i] < to; i++) {
        if (made_[i] || tops_[i + 1] < from) continue;
        made_[i] = true;
        make_(i);
    }
}
