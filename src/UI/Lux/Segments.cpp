/*
 * Builds rows of choices in which one item stands out in metal. Segments draws the picked cell as
 * metal and calls back at once. SegmentsAnim lays a single plate under clear cells; a tap goes to
 * Pick, which recolours the labels, slides the plate and calls back when it arrives. The cells
 * share one Sliding, so a tap on any of them knows about a slide under way.
 */
#include "UI/Kit/OneSize.h"
#include "UI/Kit/SteadyRows.h"
#include "UI/Lux.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"

using namespace Engine;

namespace Lux {
namespace {

// A rim around a dark face.
Ref<Image> AddFace(const Ui& ui, const LuxMetal& m, float h, Color rim, Color top, Color bottom) {
    auto seg = Metal(ui.Root, m, 13, "Seg");
    U::LE(seg, h);
    seg->SetColor(rim);
    auto face = Grad(seg, top, bottom, 12, "In");
    U::Stretch(face, 1, 1, 1, 1);
    return face;
}

ObjectRef AddRow(ObjectArg face, float spacing, float side) {
    auto row = U::Stretch(U::New("Row", face), side, 3, side, 3);
    U::HL(row, spacing, 0, 0, 0, 0, Align::MiddleCenter, true);
    return row;
}

Ref<Text> AddLabel(ObjectArg cell, string_view item, const LuxMetal& m, bool on) {
    auto label = T(cell, item, 13, on ? m.ink : Dim, Align::MiddleCenter, on ? U::Wt::Bold : U::Wt::Medium);
    U::Stretch(label);
    return label;
}

}  // namespace

void Segments(const Ui& ui, const std::vector<std::string>& items, int selected, const LuxMetal& m,
              OnPick onPick) {
    auto face = AddFace(ui, m, 40, {0.75f, 0.75f, 0.75f, 1}, U::Hex("#14161B"), U::Hex("#09090C"));
    auto row = AddRow(face, 2, 3);
    for (int i = 0; i < static_cast<int>(items.size()); i++) {
        bool on = i == selected;
        // An unpicked cell still gets an image, a clear one, so that its whole area can be tapped.
        auto cell = on ? Metal(row, m, 10, "On") : U::Img(row, Engine::Clear, 10, "Off");
        U::LE(cell, {.h = 32, .flexW = 1});
        AddLabel(cell, items[static_cast<size_t>(i)], m, on);
        // The picked item is not left out: tapping it calls onPick again, whereas Pick ignores it.
        U::Clickable(cell, [=] {
            ListenAtOnce();
            onPick(i);
        });
    }
}

// With a plate that slides to the picked item

namespace {

// Held by shared pointer in every cell's handler and in the running slide, so it lasts as long as
// one of them.
struct Sliding {
    Ref<Image> plate;
    std::vector<Ref<Text>> labels;
    Color ink;
    int selected;
    bool busy = false;

    // A share of the row's width, with at least 1 as divisor for a row without items. Of four
    // items the third has its plate from 0.5 to 0.75.
    float Share() const { return 1 / static_cast<float>(std::max<size_t>(labels.size(), 1)); }
    void PlacePlate(float left) const { Abs(plate, left, 0, left + Share(), 1, 3, 3, -3, -3); }
};

// Serves one pick: the caller rebuilds the screen.
void Pick(const std::shared_ptr<Sliding>& s, int k, const OnPick& onPick) {
    if (s->busy || k == s->selected || !s->plate) return;
    // Never set back: later taps on this row do nothing, and a rebuilt one starts with a state of
    // its own.
    s->busy = true;
    // With nothing selected the plate was hidden at the first cell, and slides from there.
    s->plate->SetEnabled(true);
    for (size_t i = 0; i < s->labels.size(); i++)
        s->labels[i]->SetColor(static_cast<int>(i) == k ? s->ink : Dim);
    float from = s->plate->object().rect.AnchorMin().x, to = static_cast<float>(k) * s->Share();
    // Copies the shared pointer and the callback, which came as references and must outlast this
    // call. The plate is checked at every step because it may be gone before the slide ends.
    auto slide = [=](float t) {
        if (s->plate) s->PlacePlate(Lerp(from, to, Ease::OutCubic(t)));
    };
    Phone::I->Tween(0.22f, slide, [=] {
        ListenAtOnce();
        onPick(k);
    });
}

}  // namespace

void SegmentsAnim(const Ui& ui, const std::vector<std::string>& items, int selected, const LuxMetal& m,
                  OnPick onPick, float h) {
    auto face = AddFace(ui, m, h, {0.7f, 0.7f, 0.72f, 1}, U::Hex("#13151C"), U::Hex("#08090C"));
    auto plate = Metal(face, m, 10, "Plate");
    U::NoLayout(plate);
    plate->SetEnabled(selected >= 0);
    auto state = std::make_shared<Sliding>(Sliding{.plate = plate, .ink = m.ink, .selected = selected});

    auto row = AddRow(face, 0, 0);  // as wide as the face: the plate lies around the middle of each label
    for (int k = 0; k < static_cast<int>(items.size()); k++) {
        auto cell = U::Img(row, Engine::Clear, 10, "Cell");
        // The row is inset by 3 above and below, hence 6 less than the face.
        U::LE(cell, {.h = h - 6, .flexW = 1});
        auto label = AddLabel(cell, items[static_cast<size_t>(k)], m, k == selected);
        U::Stretch(label, 7, 0, 7, 0);  // the plate is a little narrower than its cell
        OneSize::Share(row, label, 9, 13);
        state->labels.push_back(label);
        U::Clickable(cell, [=] { Pick(state, k, onPick); }, false);
    }
    // Must follow the loop, since the share depends on how many labels there are. A negative
    // selection counts as the first cell.
    state->PlacePlate(static_cast<float>(std::max(selected, 0)) * state->Share());
}

}  // namespace Lux
