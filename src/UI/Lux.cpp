/*
 * Builds the basic pieces of the metal skin and the switch whose plate slides. Metal and Grad lay
 * a gradient over a white image; Emblem sets one inside the other and puts an icon on top, and
 * SegmentsAnim nests them in the same way. In the switch a tap goes to Pick, which recolours the
 * labels, moves the plate and calls onPick once the slide is over. The cells and the running slide
 * share one Sliding through a shared_ptr, so it outlives the call that built it.
 */
#include "UI/Lux.h"

#include "Core/Icons.h"
#include "Engine/Strings.h"
#include "UI/Ease.h"
#include "UI/LuxGrad.h"
#include "UI/Phone.h"

using namespace Engine;

// stops is declared before lo, mid, hi and top, so it is filled first and these four can copy its
// entries. Moving it below them in the struct would make them read an array that is not set yet.
LuxMetal::LuxMetal(std::string_view lo, std::string_view mid, std::string_view hi, std::string_view top,
                   std::string_view inTop, std::string_view ink)
    : stops{U::Hex(lo), U::Hex(mid), U::Hex(hi), U::Hex(top)},
      lo(stops[0]),
      mid(stops[1]),
      hi(stops[2]),
      top(stops[3]),
      inTop(U::Hex(inTop)),
      ink(U::Hex(ink)) {}

const LuxMetal LuxMetal::Gold{"#7A5A24", "#D9B46A", "#F4DFA4", "#FFF5DA", "#1B150B", "#17120A"};
const LuxMetal LuxMetal::Platinum{"#5F6671", "#BFC6D0", "#F2F4F8", "#FFFFFF", "#15181E", "#17120A"};
const LuxMetal LuxMetal::Chrome{"#33414F", "#93AABF", "#E2EEF7", "#FFFFFF", "#0F151B", "#17120A"};
const LuxMetal LuxMetal::Copper{"#6B3416", "#C27238", "#F0B27C", "#FFE4C6", "#1C120B", "#17120A"};
// The one preset with white ink; text on the other solid metals is nearly black.
const LuxMetal LuxMetal::Crimson{"#4A0A12", "#B8233A", "#FF7A8A", "#FFE0E5", "#1A0609", "#FFFFFF"};
const LuxMetal LuxMetal::Gunmetal{"#1F2228", "#5C6370", "#AEB5C1", "#E6E9EF", "#0E1013", "#17120A"};
const LuxMetal LuxMetal::Acid{"#26400D", "#7DBE2A", "#CFF57A", "#F4FFDC", "#0E1607", "#17120A"};
const LuxMetal LuxMetal::Sapphire{"#1D3A66", "#5E95D6", "#BFDBFF", "#F2F8FF", "#0B1424", "#08111F"};
const LuxMetal LuxMetal::Taxi{"#5C4500", "#E3B800", "#FFE45C", "#FFF8CF", "#1A1500", "#141000"};
const LuxMetal LuxMetal::Champagne{"#5E5038", "#C8B38A", "#EFE3C6", "#FFFBEF", "#17140E", "#17120A"};
const LuxMetal LuxMetal::Emerald{"#0D3B28", "#2FA36F", "#9BEFC4", "#E6FFF2", "#07150F", "#03140B"};
const LuxMetal LuxMetal::Teal{"#0B3C3A", "#2BB3A8", "#9CF2E8", "#E8FFFC", "#061614", "#031412"};
const LuxMetal LuxMetal::Amethyst{"#33205E", "#8A66D9", "#D6C6FF", "#F6F1FF", "#120B22", "#120A24"};
const LuxMetal LuxMetal::Ember{"#5A2205", "#E06A12", "#FFB25C", "#FFE6C7", "#1C0D04", "#1C0D04"};

namespace Lux {

// Primitives

Ref<Image> Grad(ObjectArg p, Color top, Color bottom, float radius, std::string_view name) {
    auto face = U::Img(p, White, std::max(radius, 1.0f), name);
    // The colours run from the lower edge to the upper, as in LuxMetal::stops, so bottom comes
    // first here.
    LuxGrad::On(face, false, std::array{bottom, top});
    return face;
}

Ref<Image> Metal(ObjectArg p, const LuxMetal& m, float radius, std::string_view name, bool horizontal) {
    auto metal = U::Img(p, White, radius, name);
    LuxGrad::On(metal, horizontal, m.stops, LuxMetal::At);
    return metal;
}

Ref<Image> Hairline(ObjectArg p, const LuxMetal& m, float radius, float inset, float alpha) {
    auto line = U::Sprite(p, Art::RoundBorder(), m.hi.WithAlpha(alpha), "Hair", false);
    line->SetMode(Image::Mode::Sliced);
    // The smaller the radius, the larger the multiplier, which shrinks the sliced corners to fit.
    // A radius below 1 counts as 1, so 0 never gets into the division.
    line->SetMultiplier(Art::RoundPx / std::max(radius, 1.0f));
    U::Stretch(line, inset, inset, inset, inset);
    U::NoLayout(line);
    return line;
}

// At size 40 the rim has radius 20 and the core, inset by 1.5, has 18.5, so the rim is equally
// thick all round; the icon is 17.2 wide. A dim below 1 darkens the rim and makes the default icon
// colour more transparent, but a given iconColor is used as it is.
Ref<Image> Emblem(ObjectArg p, const LuxMetal& m, Ic icon, float size, float dim, MaybeColor iconColor) {
    auto emblem = Metal(p, m, size / 2, "Emblem");
    if (dim < 1) emblem->SetColor({dim, dim, dim, 1});
    auto core = Grad(emblem, U::Hex("#1A1C22"), U::Hex("#08090C"), size / 2 - 1.5f, "Core");
    U::Stretch(core, 1.5f, 1.5f, 1.5f, 1.5f);
    auto picture = U::Sprite(emblem, Icons::Get(icon), iconColor.value_or(m.hi.WithAlpha(dim)), "I");
    U::Place(picture, 0.5f, 0.5f, 0, 0, 0.43f * size, 0.43f * size);
    return emblem;
}

Ref<Image> EmblemLE(ObjectArg p, const LuxMetal& m, Ic icon, float size, float dim, MaybeColor iconColor) {
    auto emblem = Emblem(p, m, icon, size, dim, iconColor);
    U::LE(emblem, {.h = size, .w = size, .flexW = 0});
    return emblem;
}

// r and t are offsets from the right and upper anchors, so a gap on those sides is negative: 3, 3,
// -3, -3 leaves 3 units all round.
void Abs(ObjectArg rt, float ax0, float ay0, float ax1, float ay1, float l, float b, float r, float t) {
    rt->rect.SetAnchors({ax0, ay0}, {ax1, ay1});
    rt->rect.SetOffsets({l, b}, {r, t});
}

std::string Track(std::string_view s) {
    std::string spaced;
    // Goes by code points, since a Cyrillic letter takes several bytes that a space must not part.
    // "ab c" becomes "A B    C": four spaces between words against one between letters.
    for (char32_t c : Strings::CodePoints(Strings::Upper(s))) {
        if (!spaced.empty()) spaced += ' ';
        spaced += c == ' ' ? "  " : Strings::FromCodePoint(c);
    }
    return spaced;
}

// Segments whose metal plate slides to the picked one. It serves one pick: the caller rebuilds the screen.

namespace {

struct Sliding {
    ObjectRef plate;
    std::vector<Ref<Text>> labels;
    Color ink;
    int selected;
    bool busy = false;

    // left is a fraction of the width. With four items the plate is 0.25 wide, and the third place
    // starts at 0.5.
    void PlacePlate(float left) const {
        float share = 1 / static_cast<float>(std::max<size_t>(labels.size(), 1));
        Abs(plate, left, 0, left + share, 1, 3, 3, -3, -3);
    }
};

constexpr Color Dim{1, 1, 1, 0.5f};

void Pick(const std::shared_ptr<Sliding>& s, int k, const std::function<void(int)>& onPick) {
    if (s->busy || k == s->selected || !s->plate) return;
    // Stays set: further taps are ignored until the screen is rebuilt with a new Sliding.
    s->busy = true;
    // The plate is hidden while nothing is selected; it then slides in from the first place.
    s->plate->Get<Image>()->SetEnabled(true);
    float from = s->plate->rect.AnchorMin().x;
    float to = static_cast<float>(k) / static_cast<float>(s->labels.size());
    for (size_t i = 0; i < s->labels.size(); i++)
        s->labels[i]->SetColor(static_cast<int>(i) == k ? s->ink : Dim);
    auto slide = [=](float t) {
        if (s->plate) s->PlacePlate(Lerp(from, to, Ease::OutCubic(t)));
    };
    // Both lambdas hold copies of what they use, onPick included, because the rebuild may destroy
    // the cell that was tapped.
    Phone::I->Tween(0.22f, slide, [=] { onPick(k); });
}

}  // namespace

void SegmentsAnim(Ui& ui, const std::vector<std::string>& items, int selected, const LuxMetal& m,
                  std::function<void(int)> onPick, float h) {
    auto rim = Metal(ui.Root, m, 13, "Seg");
    U::LE(rim, h);
    rim->SetColor({0.7f, 0.7f, 0.72f, 1});
    auto inside = Grad(rim, U::Hex("#13151C"), U::Hex("#08090C"), 12, "In");
    U::Stretch(inside, 1, 1, 1, 1);

    auto plate = Metal(inside, m, 10, "Plate");
    U::NoLayout(plate);
    plate->SetEnabled(selected >= 0);
    auto state =
        std::make_shared<Sliding>(Sliding{.plate = &plate->object(), .ink = m.ink, .selected = selected});

    auto row = U::New("Row", inside);
    U::Stretch(row, 3, 3, 3, 3);
    U::HL(row, 0, 0, 0, 0, 0, Align::MiddleCenter, true);
    for (int k = 0; k < static_cast<int>(items.size()); k++) {
        bool on = k == selected;
        auto cell = U::Img(row, Engine::Clear, 10, "Cell");
        U::LE(cell, {.h = h - 6, .flexW = 1});
        auto label = U::TxtW(cell, items[static_cast<size_t>(k)], 13, on ? m.ink : Dim, Align::MiddleCenter,
                             on ? U::Wt::Bold : U::Wt::Medium);
        label->SetBestFit(9, 13);
        U::Stretch(label, 2, 0, 2, 0);
        state->labels.push_back(label);
        U::Clickable(
            cell, [=] { Pick(state, k, onPick); }, false);
    }
    // Has to follow the loop: PlacePlate takes the plate's width from the number of labels, and
    // with none yet it would span the whole switch. A selection of -1 puts the hidden plate at the
    // first place.
    state->PlacePlate(static_cast<float>(std::max(selected, 0)) /
                      static_cast<float>(std::max<size_t>(items.size(), 1)));
}

}  // namespace Lux
