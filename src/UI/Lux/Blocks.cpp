// Headings, values and tiles.
#include <map>
#include <utility>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "UI/Lux.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"

using namespace Engine;

namespace Lux {

// The right end of the title row holds either a link or a live text: when action is given, right
// is not used at all.
void Header(Ui ui, string_view kicker, string_view title, Color kickerColor,
            std::function<std::string()> right, string_view action, Action onAction) {
    auto head = U::New("Head", ui.Root);
    U::VL(head, 2, 4, 4, 12, 2);
    if (!kicker.empty()) T(head, Track(kicker), 9, kickerColor, Align::LowerLeft, U::Wt::SemiBold);
    auto row = U::New("Row", head);
    U::HL(row, 8, 0, 0, 0, 0, Align::LowerLeft);
    U::LE(T(row, title, 19, White, Align::LowerLeft, U::Wt::Bold), {.w = 0, .flexW = 1});
    if (!action.empty()) {
        auto link = T(row, action, 13, kickerColor, Align::LowerRight, U::Wt::SemiBold);
        U::LE(link, {.flexW = 0});
        U::Link(link, std::move(onAction));
    } else if (right) {
        // right is called once before it is moved into the Live callback; after the move it could
        // not be called here.
        auto text = T(row, right(), 11, Dim, Align::LowerRight, U::Wt::Medium);
        U::LE(text, {.flexW = 0});
        ui.Live([text, right = std::move(right)] { text->SetText(right()); }, 1);
    }
}

// Values

void KV(const Ui& ui, string_view k, string_view v, MaybeColor vc, int size) {
    auto row = U::New("KV", ui.Root);
    U::HL(row, 8);
    U::LE(row, static_cast<float>(size) + 8);
    // The name starts from width 0 and takes what is left, while the value keeps its own width on
    // one line; so a long name gives way to the value.
    U::LE(T(row, k, size, Dim), {.w = 0, .flexW = 1});
    auto value = T(row, v, size, vc.value_or(White), Align::MiddleRight, U::Wt::SemiBold);
    value->SetWrap(false);
    U::LE(value, {.flexW = 0});
}

Ref<Text> Figure(const Ui& ui, string_view caption, string_view value, Color vc, int size) {
    T(ui.Root, Track(caption), 9, Dim, Align::MiddleCenter, U::Wt::SemiBold);
    auto text = T(ui.Root, value, size, vc, Align::MiddleCenter, U::Wt::Bold);
    // A long value shrinks down to size 14 within a fixed height, 38 for size 30, so what stands
    // below does not shift.
    text->SetBestFit(14, size);
    U::LE(text, static_cast<float>(size) + 8);
    return text;
}

void Count(Ref<Text> t, const std::string& key, int64_t v, std::function<std::string(int64_t)> fmt) {
    static Game::OfPlayer<std::map<std::string, int64_t>> counted;  // what the player saw last
    if (!fmt) fmt = Fmt::Num;
    // A key not seen before starts at 0, so its first number rolls up from there. The new value is
    // stored at once, even without a text: if the screen is rebuilt during a roll, from equals v
    // and the final number stands there immediately.
    int64_t from = std::exchange((*counted)[key], v);
    if (!t) return;
    t->SetText(fmt(from));
    if (from == v) return;
    auto roll = [=](float e) {
        // From 100 to 200, halfway through the time the easing gives 0.875, and the text shows
        // 187.
        float way = static_cast<float>(v - from) * Clamp01(Ease::OutCubic(e));
        if (t) t->SetText(fmt(static_cast<int64_t>(static_cast<float>(from) + way)));
    };
    // The end writes v itself, since a float cannot hold every large integer: 16777217 would show
    // as 16777216. The text may be gone by then, so both lambdas check it.
    Phone::I->Tween(0.8f, roll, [=] {
        if (t) t->SetText(fmt(v));
    });
}

// Tiles

// "Петропавловск-Камчатский" is parted behind its dash; on one line it would be too small to read.
static std::string InTwoLines(string_view name) {
    constexpr int oneLine = 16;  // letters
    const size_t dash = name.find('-');
    // Only a name of more than 16 letters is parted, at its first dash: the example has 24, while
    // "Ростов-на-Дону" has 14 and stays whole. The dash is a single byte that is never part of
    // another UTF-8 letter, so the cut cannot split one.
    if (dash == string_view::npos || Strings::Length(std::string(name)) <= oneLine) return std::string(name);
    return std::string(name.substr(0, dash + 1)) + "\n" + std::string(name.substr(dash + 1));
}

void StatTile(ObjectArg p, const LuxMetal& m, string_view k, string_view v, Color vc, float h) {
    auto stat = U::New("Stat", p);
    U::LE(stat, {.h = h, .flexW = 1});
    auto frame = Framed(stat, m, 14, m.inTop, Bottom, 0.85f);
    U::Stretch(frame.rim);
    U::VL(frame.face, 2, 6, 6, 8, 8, Align::MiddleCenter);
    T(frame.face, Track(k), 7, m.mid.WithAlpha(0.9f), Align::MiddleCenter, U::Wt::SemiBold);
    auto place = U::New("Value", frame.face);
    U::LE(place, 20);  // a long one shrinks, and leaves the caption where its neighbours' are
    const auto lines = InTwoLines(v);
    auto value = T(place, lines, 16, vc, Align::MiddleCenter, U::Wt::Bold);
    // Two lines need more than the 20 units of the place, so the text reaches 9 beyond it. The
    // place itself keeps its height, and the caption does not move.
    U::Stretch(value, 0, 0, 0, lines == v ? 0 : -9);
    value->SetWrap(false);
    value->SetBestFit(7, 16);
}

void Stats(const Ui& ui, const LuxMetal& m, const std::vector<Stat>& items) {
    auto row = U::New("Stats", ui.Root);
    U::HL(row, 8, 0, 0, 0, 0, Align::MiddleCenter, true);
    // The same height as is passed to each tile. Without items an empty row of 64 remains.
    U::LE(row, 64);
    for (auto& item : items) StatTile(row, m, item.caption, item.value, item.color, 64);
}

Ref<Image> Tile(ObjectArg p, const LuxMetal& m, Ic icon, string_view title, string_view sub, Color subColor,
                Action a, Color top, Color bottom, const LuxMetal* emblem, MaybeColor iconColor) {
    auto tile = Metal(p, m, 18, "Tile");
    tile->SetColor({0.82f, 0.82f, 0.84f, 1});
    auto face = Grad(tile, top, bottom, 17, "In");
    U::Stretch(face, 1.2f, 1.2f, 1.2f, 1.2f);
    U::VL(face, 4, 14, 14, 14, 12);

    const LuxMetal& e = emblem ? *emblem : m;
    auto glow = U::Sprite(face, Art::Glow(), e.mid.WithAlpha(0.1f), "Glow", false);
    // The face lays out its children in a column; the glow has to stay out of it, or it would push
    // the texts down.
    U::NoLayout(glow);
    U::Place(glow, 1, 1, 30, 30, 160, 160);
    // The holder takes the emblem's turn in the column, so that the emblem can keep its 40 by 40
    // at the left instead of being sized by the layout.
    auto holder = U::New("Em", face);
    U::LE(holder, {.h = 40, .minH = 40});
    U::Place(Emblem(holder, e, icon, 40, 1, iconColor), 0, 0.5f, 0, 0, 40, 40);

    auto name = T(face, title, 15, White, Align::MiddleLeft, U::Wt::SemiBold);
    name->SetCutOff(true);
    name->SetBestFit(11, 15);
    U::LE(name, {.h = 20, .minH = 20});
    auto more = T(face, sub, 12, subColor, Align::UpperLeft);
    more->SetCutOff(true);
    more->SetBestFit(10, 12);
    U::LE(more, {.h = 30, .minH = 16});

    // Without an action the tile is only for show and does not react to presses.
    if (a) U::Pressable(tile, std::move(a), 0.97f);
    return tile;
}

}  // namespace Lux
