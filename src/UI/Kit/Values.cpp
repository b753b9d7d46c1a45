/*
 * Builds the parts of a page that show values: pairs of key and value, bars, rings, tiles, small
 * charts and timelines. What changes later takes one of two paths. Live hangs a Ticker on a child
 * of its own, which runs an action such as rewriting a text; Bar and Ring return their fill, to
 * which SetBar and SetRing give a new target for SmoothFill to reach. Stagger has to come after
 * the children are made, as it delays those it finds.
 */
#include <algorithm>

#include "Core/Art.h"
#include "Core/Icons.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "UI/Kit/Ticker.h"
#include "UI/Lux.h"
#include "UI/Motion/Motion.h"
#include "UI/Ui.h"

using namespace Engine;

// Keys and values

void Ui::KV(Text k, Text v, MaybeColor vc, int size) {
    Color color = vc.value_or(T.text);
    // Size times the number of characters stands in for the width: at size 15, 40 characters make
    // 600 and stay on one line, 41 make 615 and are stacked.
    if (size * (Strings::Length(k) + Strings::Length(v)) > 600) {  // too long for one line
        auto column = U::New("KV", Root);
        U::VL(column, 2);
        U::TxtW(column, k, size, T.sub, Align::UpperLeft, U::Wt::Regular);
        U::TxtW(column, v, size, color, Align::UpperLeft, U::Wt::SemiBold);
        return;
    }
    auto row = Row(-1, 8);
    In(row).FlexText(k, size, T.sub);
    // The value keeps its natural width, and the key takes the rest.
    U::LE(U::TxtW(row, v, size, color, Align::MiddleRight, U::Wt::SemiBold), {.flexW = 0});
}

Ui::Str Ui::KVLive(Text k, std::function<std::string()> v, MaybeColor vc) {
    auto row = Row(-1, 8);
    In(row).FlexText(k, 15, T.sub);
    // Asked once here, so the right text stands there before the first tick. This has to precede
    // the move of v below.
    auto text = U::TxtW(row, v(), 15, vc.value_or(T.text), Align::MiddleRight, U::Wt::SemiBold);
    U::LE(text, {.flexW = 0});
    Live([text, v = std::move(v)] { text->SetText(v()); });
    return text;
}

void Ui::Live(Action a, float interval) {
    auto live = U::New("Live", Root);
    // An object for each action, so one Root can hold several. It has no height and the layout
    // ignores it; Stagger knows it by this name.
    U::LE(live, 0)->SetIgnore(true);
    live->Add<Ticker>()->Set(interval, std::move(a));
}

// Bars and rings

ObjectRef Ui::Bar(float v, Color c, float h, MaybeColor bg) {
    auto track = U::Img(Root, bg.value_or(White.WithAlpha(0.08f)), h / 2, "Bar");
    U::LE(track, h);
    auto fill = U::Img(track, c, h / 2, "Fill");
    // Begins as a sliver, from which SmoothFill brings it to the target.
    fill->object().rect.SetAnchors({0, 0}, {0.0001f, 1});
    fill->object().rect.SetOffsets({0, 0}, {0, 0});
    fill->object().Add<SmoothFill>()->target = Clamp01(v);
    return &fill->object();
}

void Ui::SetBar(ObjectRef fill, float v) {
    if (!fill) return;
    // With SmoothFill only the target changes; a fill without it jumps to the value at once.
    if (auto smooth = fill->Get<SmoothFill>()) {
        smooth->target = Clamp01(v);
        return;
    }
    fill->rect.SetAnchors({0, 0}, {std::max(Clamp01(v), 0.0001f), 1});
    fill->rect.SetOffsets({0, 0}, {0, 0});
}

Ref<Image> Ui::Ring(float v, Color c, float size, ObjectArg parent) {
    auto ring = U::New("Ring", parent ? parent : ObjectArg(Root));
    // Inside a given parent the ring is centred at its size; otherwise it claims a square in
    // Root's layout.
    if (parent)
        U::Place(ring, 0.5f, 0.5f, 0, 0, size, size);
    else
        U::LE(ring, {.h = size, .w = size, .flexW = 0, .minH = size});
    U::Stretch(U::Sprite(ring, Art::RingThick(), White.WithAlpha(0.08f), "Back", false));
    auto fill = U::Sprite(ring, Art::RingThick(), c, "Fill", false);
    U::Stretch(fill);
    fill->SetMode(Image::Mode::FilledRing);
    fill->SetAmount(0);
    auto smooth = fill->object().Add<SmoothFill>();
    smooth->radial = true;
    smooth->target = Clamp01(v);
    return fill;
}

void Ui::SetRing(Ref<Image> fill, float v) {
    if (!fill) return;
    if (auto smooth = fill->object().Get<SmoothFill>())
        smooth->target = Clamp01(v);
    else
        fill->SetAmount(v);
}

// Statistics

static void CornerGlow(ObjectArg tile, Color c) {
    auto glow = U::Sprite(tile, Art::Glow(), c, "Glow", false);
    // Moved 30 units out of the top right corner, so the caller's Mask has to cut off what sticks
    // out.
    U::Place(glow, 1, 1, 30, 30, 110, 110);
    // Otherwise the column that Stat lays over the plain panel would line the glow up with its
    // texts.
    U::NoLayout(glow);
}

void Ui::Stat(Ic icon, Text title, Text value, Color color, std::function<std::string()> live) {
    ObjectRef tile;
    if (T.lux) {
        auto frame = Lux::Metal(Root, *T.lux, 16, "Stat");
        frame->SetColor({0.78f, 0.78f, 0.82f, 1});
        // The fill lies 1.2 inside the frame, which shows as a thin rim; its radius is 16 less
        // that 1.2, so the curves run parallel.
        auto fill = Lux::Grad(frame, T.luxTop, T.luxBottom, 14.8f, "Fill");
        U::Stretch(fill, 1.2f, 1.2f, 1.2f, 1.2f);
        U::NoLayout(fill);
        fill->object().Add<Mask>();
        CornerGlow(fill, color.WithAlpha(0.2f));
        // The texts go into the frame and not into the masked fill, and are added later, so they
        // lie above it.
        tile = &frame->object();
    } else {
        auto panel = U::Img(Root, Lerp(T.card, color, 0.07f), 16, "Stat");
        Border(panel, 16, 0.07f);
        panel->object().Add<Mask>();
        CornerGlow(panel, color.WithAlpha(0.22f));
        tile = &panel->object();
    }
    U::VL(tile, 3, 12, 10, 10, 10);

    auto head = U::New("Head", tile);
    U::HL(head, 6);
    U::LE(head, 18);
    if (T.lux) {
        Lux::EmblemLE(head, *T.lux, icon, 18, 1, Lerp(color, White, 0.3f));
        auto text = U::TxtW(head, Lux::Track(title), 8, T.lux->hi.WithAlpha(0.75f), Align::MiddleLeft,
                            U::Wt::SemiBold);
        text->SetWrap(false);
        text->SetBestFit(6, 8);
        U::LE(text, {.w = 0, .flexW = 1, .minW = 0});
    } else {
        auto badge = U::Img(head, color.WithAlpha(0.18f), 9, "Ic");
        U::LE(badge, {.h = 18, .w = 18, .flexW = 0});
        U::Stretch(U::Sprite(badge, Icons::Get(icon), Lerp(color, White, 0.35f)), 3.5f, 3.5f, 3.5f, 3.5f);
        auto text = U::TxtW(head, title, 11, T.sub, Align::MiddleLeft, U::Wt::Medium);
        text->SetWrap(false);
        text->SetBestFit(8, 11);
        U::LE(text, {.w = 0, .flexW = 1, .minW = 0});
    }

    auto text = U::TxtW(tile, value, 19, T.lux ? White : T.text, Align::MiddleLeft, U::Wt::Bold);
    text->SetCutOff(true);
    text->SetBestFit(9, 19);  // two small lines for "Петропавловск-Камчатский"
    U::LE(text, 24);
    // The given value is shown first; from the next frame on live decides the text.
    if (live) In(tile).Live([text, live = std::move(live)] { text->SetText(live()); });
}

void Ui::MiniBars(const std::vector<float>& values, Color c, float h,
                  const std::vector<std::string>& labels) {
    auto row = Row(h, 6, Align::LowerCenter, true);
    // Above zero, so that values which are all 0 can still be divided by it.
    float most = 0.0001f;
    for (float v : values) most = std::max(most, v);
    for (size_t i = 0; i < values.size(); i++) {
        auto column = U::New("Col", row);
        U::VL(column, 2, 0, 0, 0, 0, Align::LowerCenter);
        U::LE(column, {.h = h, .flexW = 1});
        auto holder = U::New("Bh", column);
        // Leaves 16 of the height for the gap and the label below.
        U::LE(holder, h - 16);
        // The last bar stands out in full colour, those before it are dimmed.
        auto bar = U::Img(holder, c.WithAlpha(i + 1 == values.size() ? 1 : 0.45f), 4, "B");
        // Height is the share of the largest value: 30 beside 120 fills a quarter. At least 0.04
        // keeps a bar for 0 visible.
        bar->object().rect.SetAnchors({0.18f, 0}, {0.82f, std::max(values[i] / most, 0.04f)});
        bar->object().rect.SetOffsets({0, 0}, {0, 0});
        // There may be fewer labels than values; the remaining bars go without.
        if (i >= labels.size()) continue;
        auto label = U::TxtW(column, labels[i], 10, T.sub2, Align::LowerCenter, U::Wt::Medium);
        label->SetWrap(false);  // wider than a bar of many
        U::LE(label, {.w = 0});
    }
}

void Ui::Timeline(const std::vector<std::string>& steps, int current, MaybeColor color) {
    Color x = color.value_or(T.accent);
    for (int i = 0; i < static_cast<int>(steps.size()); i++) {
        // With current at 1 of three steps, step 0 has a check, step 1 pulses and step 2 is dim. A
        // current equal to the number of steps checks them all.
        bool done = i < current, now = i == current;
        Ui row = In(Row(28, 12));
        auto dot = U::Img(row.Root, done ? x : now ? x.WithAlpha(0.25f) : White.WithAlpha(0.08f), 9, "Dot");
        U::LE(dot, {.h = 18, .w = 18, .flexW = 0});
        if (done) U::Stretch(U::Sprite(dot, Icons::Get(Ic::Check)), 3, 3, 3, 3);
        if (now) {
            auto centre = U::Img(dot, x, 5, "P");
            U::Place(centre, 0.5f, 0.5f, 0, 0, 8, 8);
            centre->object().Add<Pulse>();
        }
        row.FlexText(steps[static_cast<size_t>(i)], 14, i > current ? T.sub2 : T.text,
                     now ? FontStyle::Bold : FontStyle::Normal);
    }
}

// The headline of an app's first page stood there already while the app opened.
void Ui::Stagger(ObjectArg root, float step) {
    // Counts only children that get an Appear, so skipped ones leave no pause. Delays stop growing
    // at 0.4: with a step of 0.05 the ninth child and all later ones appear together.
    int count = 0;
    for (auto& child : root->Children())
        if (child->ActiveSelf() && child->Name() != "Live" && child->Name() != "Headline")
            child->Add<Appear>()->delay = std::min(static_cast<float>(count++) * step, 0.4f);
}
