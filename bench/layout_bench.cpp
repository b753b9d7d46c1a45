// What the scene costs the main thread: making objects, laying out a page, an idle frame.
#include <benchmark/benchmark.h>

#include "Engine/Button.h"
#include "Engine/Layout.h"
#include "Engine/Object.h"
#include "bench_stage.h"

using namespace Engine;

namespace {

Ref<Object> Screen() {
    static const Ref<Object> screen = OpenScreen("layout_bench");
    return screen;
}

// Stands in for a text: breaks at the width that it is given.
struct Words : Component {
    // Asks for a width of 300, and for a height of 18, or 36 when it was given less than 300. The
    // height depends on the present width, so the layout must settle the width before it asks for
    // the other axis.
    SizeRequest RequestSize(int axis) override {
        return {0, axis == 0 ? 300.0f : 18 * (object().rect.Width() < 300 ? 2.0f : 1.0f), -1};
    }
};

// 100 cards of seven objects: a row with a picture, two texts in a column, a value and a button.
Ref<Object> Page() {
    auto page = Object::Create("Page", Screen());
    // The anchors span the parent's width, so moving an offset later makes the page narrower or
    // wider. LayOut700Anew relies on this.
    page->rect.SetAnchors({0, 1}, {1, 1});
    page->rect.SetPivot({0.5f, 1});
    page->Add<LineGroup>()->SetExpand(true, false);
    page->Add<SizeFitter>();
    for (int i = 0; i < 100; i++) {
        auto card = Object::Create("Card", page);
        auto row = card->Add<LineGroup>();
        row->SetVertical(false);
        row->SetPadding({14, 14, 10, 10});
        row->SetSpacing(10);
        card->Add<Button>();
        Object::Create("Icon", card)->Add<LayoutElement>()->SetPreferred({34, 34});
        auto lines = Object::Create("Lines", card);
        lines->Add<LineGroup>()->SetExpand(true, false);
        // The column of texts takes the width that the others in the row leave, so a change of the
        // page's width reaches the texts.
        lines->Add<LayoutElement>()->SetFlexibleWidth(1);
        Object::Create("Title", lines)->Add<Words>();
        Object::Create("Sub", lines)->Add<Words>();
        Object::Create("Value", card)->Add<Words>();
        Object::Create("Arrow", card)->Add<LayoutElement>()->SetPreferred({12, 12});
    }
    return page;
}

void MakeObjectWithThreeComponents(benchmark::State& state) {
    auto parent = Object::Create("Parent", Screen());
    for (auto _ : state) {
        auto object = Object::Create("Object", parent);
        object->Add<Words>();
        object->Add<LayoutElement>();
        object->Add<Button>();
        // Up to 999 children the loop just goes on. At 1000 they are cleared with the timer
        // paused, so the parent's size stays bounded and the removal isn't counted.
        if (parent->ChildCount() < 1000) continue;
        state.PauseTiming();
        parent->ClearChildren();
        App::Step(0.01f);
        state.ResumeTiming();
    }
    parent->Destroy();
}
BENCHMARK(MakeObjectWithThreeComponents);

void FindAComponent(benchmark::State& state) {
    auto object = Object::Create("Object", Screen());
    object->Add<Words>();
    object->Add<LayoutElement>();
    object->Add<Button>();
    // The button was added last, so a search in the order of adding passes the two others first.
    for (auto _ : state) benchmark::DoNotOptimize(object->Get<Button>());
    object->Destroy();
}
BENCHMARK(FindAComponent);

void BuildAndLayOut700(benchmark::State& state) {
    for (auto _ : state) {
        auto page = Page();
        page->LayOutNow();
        state.PauseTiming();
        page->Destroy();
        // The step lets the engine finish what it leaves to the next frame after a destruction,
        // still outside the timing.
        App::Step(0.01f);
        state.ResumeTiming();
    }
}
BENCHMARK(BuildAndLayOut700)->Unit(benchmark::kMillisecond);

void LayOut700Anew(benchmark::State& state) {
    auto page = Page();
    float width = 0;
    for (auto _ : state) {
        page->rect.SetOffsets({width, 0}, {0, 0});
        // Alternates between 0 and 60, so each pass meets a width other than the last. With all
        // 300 texts marked as well, the layout has real work to do.
        width = 60 - width;
        for (auto& words : page->GetInside<Words>()) words->object().MarkLayout();
        page->LayOutNow();
    }
    page->Destroy();
}
BENCHMARK(LayOut700Anew)->Unit(benchmark::kMillisecond);

void OneTextOf700Changes(benchmark::State& state) {
    auto page = Page();
    // The page is laid out in full beforehand, so that the loop measures only what a single marked
    // text in the middle card brings about.
    page->LayOutNow();
    auto text = page->Child(50)->FindDeep("Sub");
    for (auto _ : state) {
        text->MarkLayout();
        page->LayOutNow();
    }
    page->Destroy();
}
BENCHMARK(OneTextOf700Changes)->Unit(benchmark::kMicrosecond);

void IdleFrameWith700(benchmark::State& state) {
    auto page = Page();
    // The first frames still carry the work of a new page, so three pass before the idle ones are
    // timed.
    for (int i = 0; i < 3; i++) App::Step(0.01f);
    for (auto _ : state) App::Step(0.01f);
    page->Destroy();
}
BENCHMARK(IdleFrameWith700)->Unit(benchmark::kMicrosecond);

}  // namespace
