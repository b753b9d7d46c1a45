/*
 * Builds the parts that the administration's pages are made of, as small trees of objects under a
 * parent that the caller passes in. Glass is the ground for GlassBox and Seg, and ToolGroup stands
 * on GlassBox; Shade gives the aurora button and the segment pill one gradient. What is tapped is
 * handed back through the actions given by the caller. The one thing kept between calls is
 * segPrev, through which a segment control drawn anew can glide from its former selection.
 */
#include "Apps/Qel/Kit.h"

#include <algorithm>
#include <map>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/VGradient.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Lux/LuxGrad.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"

using namespace Engine;

namespace QelUi {

// Panels ------------------------------------------------------------------------------------------------

Ref<Image> Glass(ObjectArg p, float radius, MaybeColor tint, float mix, std::string_view name) {
    auto glass = U::Img(p, White, radius, name);
    // The tint touches only the top of the gradient; the bottom stays GBot. At GlassBox's mix of
    // 0.12 the top is 88% GTop and 12% tint.
    VGradient::On(glass, tint ? Lerp(GTop, *tint, std::clamp(mix, 0.0f, 1.0f)) : GTop, GBot);
    Ui::Border(glass, radius, 0.085f);
    auto edge = U::Img(glass, U::A(White, 0.09f), 0, "Edge");
    // GlassBox puts a vertical layout on this same object, which would otherwise take the edge for
    // a row of content. The strip is one unit high and drawn in by the radius on both sides, so it
    // stays clear of the rounded corners.
    U::NoLayout(edge);
    U::TopStrip(edge, 0, 1, radius, radius);
    return glass;
}

Ui GlassBox(const Ui& ui, float pad, float spacing, float radius, MaybeColor tint, std::string_view name) {
    auto box = Glass(ui.Root, radius, tint, 0.12f, name);
    U::VL(box, spacing, pad, pad, pad, pad);
    return ui.In(box);
}

namespace {

// A light whose own point (ax, ay) lies on that of its parent, `out` beyond it
ObjectRef Light(ObjectArg p, Color color, float ax, float ay, Vec2 size, Vec2 out) {
    auto light = U::Sprite(p, Art::Glow(), color, "Aura", false);
    U::NoLayout(light);
    // The sign of the push follows the side: beyond 0.5 it goes in the positive direction,
    // otherwise in the negative. With ax = 1 and out.x = 130 the light moves by +130, with ax = 0
    // by -130, so both stick out of the box.
    U::Place(light, ax, ay, ax > 0.5f ? out.x : -out.x, ay > 0.5f ? out.y : -out.y, size.x, size.y);
    // Going first among the siblings puts the light behind the content, even when the content was
    // added before it.
    light->object().MoveToFirst();
    return &light->object();
}

}  // namespace

void Aura(const Ui& box, Color a, Color b, float ax, float ay) {
    // The lights reach past the edges of the box, and the mask cuts them off there.
    box.Root->Add<Mask>();
    // The second light takes the opposite corner: for (1, 1) it sits at (0, 0). Only the first
    // one, placed below, breathes.
    Light(box.Root, b, 1 - ax, 1 - ay, {320, 260}, {130, 140});
    auto first = Light(box.Root, a, ax, ay, {380, 300}, {130, 130});
    first->Add<LuxBreath>()->amount = 0.05f;
}

// Captions and buttons -----------------------------------------------------------------------------------

ObjectRef Cap(Ui& ui, std::string_view caption, std::string_view note) {
    auto row = U::New("Cap", ui.Root);
    U::LE(row, 28);
    U::HL(row, 8, 4, 4, 8, 0);
    auto tick = U::Img(row, White, 1.5f, "Tick");
    U::LE(tick, 14, 3);
    VGradient::On(tick, Au1, Au3);
    auto text = Lux::T(row, Lux::Track(caption), 10, Mut, Align::MiddleLeft, U::Wt::SemiBold);
    // The caption takes all the width that is left, which pushes the note to the right end.
    U::LE(text, {.flexW = 1});
    if (!note.empty()) Lux::T(row, note, 12, Au2, Align::MiddleRight, U::Wt::Medium)->SetWrap(false);
    return row;
}

namespace {

void Shade(Ref<Graphic> graphic) {
    const Color colors[] = {Au1, Au3};
    const float at[] = {0, 1};
    LuxGrad::On(graphic, true, colors, at);
}

}  // namespace

void AuroraButton(Ui& ui, std::string_view text, MaybeIcon icon, Action action, float h) {
    auto pill = U::Img(ui.Root, White, h / 2, "Aurora");
    U::LE(pill, h);
    Shade(pill);
    // The glow and the sweep are larger than the pill or move across it, so they are clipped to
    // its shape.
    pill->object().Add<Mask>();
    auto glow = U::Sprite(pill, Art::Glow(), U::A(White, 0.22f), "Glow", false);
    U::Place(glow, 0.5f, 1, 0, 40, 260, 110);
    U::Stretch(U::New("Sweep", pill))->Add<LuxShine>()->period = 5;
    auto row = U::Stretch(U::New("Content", pill));
    U::HL(row, 8, 0, 0, 0, 0, Align::MiddleCenter);
    if (icon) U::LE(U::Sprite(row, Icons::Get(*icon), White), 18, 18);
    U::TxtW(row, text, 16, White, Align::MiddleCenter, U::Wt::SemiBold)->SetWrap(false);
    U::Pressable(pill, std::move(action), 0.96f);
}

// The segment control ------------------------------------------------------------------------------------

namespace {

// Entries are never removed, so controls that share a key glide from each other's selection.
std::map<std::string, int> segPrev;  // what was drawn last, by key

// Works in shares of the parent's width, so `part` may lie between two segments while the pill
// glides: part 1.5 of 4 spans 0.375 to 0.625. `parts` must not be zero, which Seg sees to.
void PlacePill(ObjectArg pill, float part, size_t parts) {
    const auto share = 1 / static_cast<float>(parts);
    Lux::Abs(pill, part * share, 0, (part + 1) * share, 1, 0, 0, 0, 0);
}

void SegLabel(ObjectArg track, const std::string& label, size_t i, size_t parts, bool on, Action pick) {
    auto cell = U::New("Part", track);
    PlacePill(cell, static_cast<float>(i), parts);
    auto text =
        U::TxtW(cell, label, 13, on ? White : Mut, Align::MiddleCenter, on ? U::Wt::SemiBold : U::Wt::Medium);
    U::Stretch(text, 4, 0, 4, 0);
    text->SetBestFit(9, 13);
    // The chosen segment gets no click, so `pick` is called only for a change.
    if (!on) U::Clickable(cell, std::move(pick), false);
}

}  // namespace

void Seg(Ui& ui, const std::vector<std::string>& labels, int selected, std::function<void(int)> pick, float h,
         const std::string& key) {
    auto track = Glass(ui.Root, h / 2, {}, 0, "Seg");
    U::LE(track, h);
    // The inset of 4 on each side leaves h - 8 for the pill, hence its radius below: h = 40 gives
    // a pill 32 high with radius 16.
    auto area = U::Stretch(U::New("Area", track), 4, 4, 4, 4);
    const size_t parts = std::max<size_t>(1, labels.size());
    // Made before the labels, so that they are drawn over it.
    auto pill = U::Img(area, White, (h - 8) / 2, "Pill");
    Shade(pill);

    const auto last = segPrev.find(key);
    // The number of labels may have shrunk since the last drawing. A remembered 3 is no longer
    // valid with 3 parts, and the pill then starts at `selected` without gliding.
    const bool known = last != segPrev.end() && last->second >= 0 && last->second < static_cast<int>(parts);
    const int from = known ? last->second : selected;
    // Stored only after `from` has been read; the other way round there would be nothing to glide
    // from.
    segPrev[key] = selected;
    PlacePill(pill, static_cast<float>(from), parts);
    if (from != selected)
        Phone::I->Tween(0.3f, [=](float t) {
            // The page can be built anew within the 0.3 seconds, so the pill is checked at each
            // step. Everything is captured by value because Seg has long returned. Halfway from 0
            // to 2 the easing gives 0.875, so the pill is at 1.75.
            if (pill)
                PlacePill(pill, Lerp(float(from), float(selected), Ease::OutCubic(std::clamp(t, 0.0f, 1.0f))),
                          parts);
        });
    for (size_t i = 0; i < labels.size(); i++)
        SegLabel(area, labels[i], i, parts, static_cast<int>(i) == selected,
                 [=] { pick(static_cast<int>(i)); });
}

// Tools --------------------------------------------------------------------------------------------------

namespace {

void Badge(ObjectArg square, int32_t count) {
    const auto text = count < 100 ? std::to_string(count) : "99+";
    // Wide enough for the digits but never narrower than its height: "5" gives 15 and is raised to
    // 18, "42" gives 22, "99+" gives 29.
    const float width = std::max(18.0f, 7 * static_cast<float>(text.size()) + 8);
    auto pill = U::Img(square, Signal::Red, 9, "Badge");
    U::Place(pill, 1, 1, 8, 7, width, 18);
    Ui::Border(pill, 9, 0.35f);
    U::Stretch(U::TxtW(pill, text, 10, White, Align::MiddleCenter, U::Wt::Bold));
    pill->object().Add<LuxPulse>()->amount = 0.06f;
}

void ToolTile(ObjectArg grid, const Tool& tool) {
    auto cell = U::New("Tool", grid);
    auto glow = U::Sprite(cell, Art::Glow(), U::A(tool.color, 0.2f), "Glow", false);
    U::Place(glow, 0.5f, 1, 0, 14, 96, 96);
    auto square = U::Img(cell, White, 17, "Square");
    U::Place(square, 0.5f, 1, 0, -4, 56, 56);
    // Both ends come from the tool's one colour, lightened by 22% at the top and darkened by 38%
    // at the bottom.
    VGradient::On(square, Lerp(tool.color, White, 0.22f), Lerp(tool.color, Black, 0.38f));
    Ui::Border(square, 17, 0.22f);
    U::Place(U::Img(square, U::A(White, 0.1f), 15, "Gloss"), 0.5f, 1, 0, -2, 52, 26);
    U::Place(U::Sprite(square, Icons::Get(tool.icon), White), 0.5f, 0.5f, 0, 0, 26, 26);
    auto label =
        U::TxtW(cell, tool.label, 11, U::A(White, 0.9f), Align::MiddleCenter, U::Wt::Medium, "Label");
    // The square starts 4 below the top and is 56 high, so it ends at 60. The label takes 64 to
    // 94, within the 98 that ToolGroup's grid gives a cell.
    U::TopStrip(label, 64, 30);
    label->SetBestFit(9, 11);
    label->SetLineSpacing(0.95f);
    if (tool.badge > 0) Badge(square, tool.badge);
    U::Pressable(cell, tool.action, 0.92f);
}

}  // namespace

void ToolGroup(Ui& ui, std::string_view title, const std::vector<Tool>& tools) {
    if (tools.empty()) return;
    Ui box = GlassBox(ui, 14, 8, 24, {}, "Tools");
    Ui head = box.In(box.Row(20));
    U::LE(U::TxtW(head.Root, title, 14, White, Align::MiddleLeft, U::Wt::SemiBold), {.flexW = 1});
    U::TxtW(head.Root, std::to_string(tools.size()), 12, Faint, Align::MiddleRight, U::Wt::Medium);
    auto grid = box.Grid(4, 98, 4);
    for (auto& tool : tools) ToolTile(grid, tool);
}

void Notice(Ui& box, Ic icon, Color color, std::string_view title, std::string_view sub, Action tap) {
    Ui row = box.In(box.Row(44, 12));
    auto tile = U::Img(row.Root, U::A(color, 0.16f), 12, "Tile");
    U::LE(tile, 38, 38);
    Ui::Border(tile, 12, 0.12f);
    U::Place(U::Sprite(tile, Icons::Get(icon), color), 0.5f, 0.5f, 0, 0, 18, 18);
    auto column = U::New("Texts", row.Root);
    U::LE(column, {.flexW = 1});
    U::VL(column, 2, 0, 0, 0, 0, Align::MiddleLeft);
    U::LE(Ellipsis::Line(column, title, 15, White, U::Wt::SemiBold), 20);
    U::LE(Ellipsis::Line(column, sub, 12, Mut, U::Wt::Regular), 16);
    // Without an action the notice is plain text: no chevron and no reaction to touch.
    if (!tap) return;
    U::LE(U::Sprite(row.Root, Icons::Get(Ic::ChevronR), Faint), 14, 14);
    U::Pressable(row.Root, std::move(tap), 0.98f);
}

void Cell(Ui& row, std::string_view label, int64_t value, Color color, Action tap) {
    auto cell = U::New("Cell", row.Root);
    // A base width of zero with equal flex makes the cells of a row equally wide, whatever their
    // labels and numbers.
    U::LE(cell, {.h = 46, .w = 0, .flexW = 1});
    auto head = U::TopStrip(U::New("Head", cell), 0, 14);
    U::HL(head, 5, 0, 0, 0, 0, Align::MiddleCenter);
    U::LE(U::Img(head, color, 3, "Dot"), 6, 6);
    Lux::T(head, Lux::Track(label), 8, U::A(Lerp(color, White, 0.35f), 0.9f), Align::MiddleLeft,
           U::Wt::SemiBold)
        ->SetWrap(false);
    auto number = U::TxtW(cell, "", 20, White, Align::MiddleCenter, U::Wt::Bold, "Value");
    U::TopStrip(number, 18, 24);
    // The text was created empty because the count fills it in. The key comes from the label
    // alone, so cells with the same label share it, on whatever page they are.
    Lux::Count(number, "qel.cell." + std::string(label), value, Grouped);
    U::Pressable(cell, std::move(tap), 0.95f);
}

void VSep(Ui& row) {
    auto place = U::New("Sep", row.Root);
    U::LE(place, {.h = 30, .w = 1, .minW = 1});
    // The line covers the middle 70% of the height, 21 of 30.
    Lux::Abs(U::Img(place, U::A(White, 0.08f)), 0, 0.15f, 1, 0.85f, 0, 0, 0, 0);
}

// Makes `why` literal itself, so it takes the server's words raw. Its signature lets it serve
// directly as the `refusal` of an Answer.
void Refused(Ui& ui, const std::string& why) { ui.Empty(Ic::Warn, "Ошибка", Strings::Literal(why)); }

// Title and message go in as they are, so a caller that puts a nick into them must make it literal
// first. `ok` is tied to the second button alone.
void Confirm(const std::string& title, const std::string& message, Action ok) {
    Phone::I->Alert(title, message,
                    {{"Отмена", {}, Btn::Ghost}, {"Подтвердить", std::move(ok), Btn::Danger}});
}

}  // namespace QelUi
