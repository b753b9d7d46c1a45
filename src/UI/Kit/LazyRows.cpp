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
    if (count == 0) return;
    auto box = U::New("Rows", ui.Root);
    auto rows = box->Add<LazyRows>();
    rows->pitch_ = height + spacing;
    rows->made_.resize(count);
    rows->make_ = [=, inside = ui.In(box)](size_t i) {
        auto row = U::New("Row" + std::to_string(i), inside.Root);
        U::TopStrip(row, static_cast<float>(i) * (height + spacing), height);
        U::VL(row, 0);
        Ui in = inside.In(row);
        build(in, i);
    };
    U::LE(box, static_cast<float>(count) * (height + spacing) - spacing);
    // At once, not with the next frame: who rebuilds a page goes on with the movements of what was there.
    box->LayOutNow();
    rows->OnLaidOut();
}

void LazyRows::OnLaidOut() {
    auto viewport = ViewportOf(object());
    if (!viewport) return;
    const float passed = object().rect.PointIn(*viewport, {0, object().rect.Local().Top()}).y -
                         viewport->rect.Local().Top();  // of the list, above the viewport's edge
    const float last = static_cast<float>(made_.size());
    const auto row = [&](float depth) { return static_cast<size_t>(std::clamp(depth / pitch_, 0.0f, last)); };
    const size_t end = std::min(made_.size(), row(passed + viewport->rect.Height() + Ahead) + 1);
    for (size_t i = row(passed - Ahead); i < end; i++) {
        if (made_[i]) continue;
        made_[i] = true;
        make_(i);
    }
}
