// The picture of a group: a disc in one of ten colours, with one of fourteen glyphs or its initials.
#include <algorithm>
#include <array>
#include <cmath>

#include "Apps/Chat/TgGroups.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Records.h"
#include "UI/Kit/Ticker.h"
#include "UI/Lux.h"

using namespace Engine;

namespace TgGroups {
namespace {

// The index of a colour is part of the av number that is sent to the server, so moving an entry
// would repaint groups that already use it.
constexpr std::array Colors{U::Hex("#3390EC"), U::Hex("#22C55E"), U::Hex("#F59E0B"), U::Hex("#EF4444"),
                            U::Hex("#A855F7"), U::Hex("#EC4899"), U::Hex("#14B8A6"), U::Hex("#F97316"),
                            U::Hex("#64748B"), U::Hex("#EAB308")};
// Entry 0 only holds the place: Glyph draws the initials for 0 and does not look it up. The index
// has to fit in two decimal digits of av.
constexpr std::array Glyphs{Ic::Text,  Ic::Users,  Ic::Car,    Ic::Fire, Ic::Star,
                            Ic::Heart, Ic::Trophy, Ic::Gift,   Ic::Bolt, Ic::Wrench,
                            Ic::Globe, Ic::Taxi,   Ic::Shield, Ic::Cash, Ic::Garage};

// Splits av into hundreds for the colour and the rest for the glyph: 304 is colour 3, #EF4444,
// with glyph 4, Ic::Star. Both are clamped, so 1599 becomes colour 9 with glyph 14, a negative
// number gives 0, and the array lookups stay in range.
struct Look {
    int32_t color, glyph;
    explicit Look(int32_t av)
        : color(std::clamp(av / 100, 0, static_cast<int32_t>(Colors.size()) - 1)),
          glyph(std::clamp(av % 100, 0, static_cast<int32_t>(Glyphs.size()) - 1)) {}
    Color Paint() const { return Colors[static_cast<size_t>(color)]; }
};

void Glyph(ObjectArg face, int32_t glyph, const std::string& title, int size, float inset) {
    if (glyph == 0)
        U::Stretch(U::TxtW(face, Letters(title), size, White, Align::MiddleCenter, U::Wt::Bold, "L"));
    else
        U::Stretch(U::Sprite(face, Icons::Get(Glyphs[static_cast<size_t>(glyph)]), White, "Ic"), inset, inset,
                   inset, inset);
}

void Preview(Ui& ui, int32_t av, const std::string& title) {
    ui.Space(4);  // the glow is larger than its row, and the sheet ends above it
    auto row = ui.Row(100, 0, Align::MiddleCenter);
    auto preview = U::New("Preview", row);
    U::LE(preview, {.h = 96, .w = 96, .flexW = 0});
    const Color color = Look(av).Paint();
    // Made before the disc, which then covers it: 112 against 96 leaves a rim of 8 all round.
    auto glow = U::Place(U::Img(preview, color, 56, "Glow"), 0.5f, 0.5f, 0, 0, 112, 112);
    AvatarInto(preview, av, title, 96);
    // Each tick moves the alpha between 0.06 and 0.26. The image is tested every time because the
    // callback keeps a handle to it, not the object's life.
    preview->Add<Ticker>()->Set(0.05f, [color, image = glow->Get<Image>()] {
        if (image)
            image->SetColor(U::A(color, 0.16f + 0.1f * static_cast<float>(std::sin(3 * Clock::Real()))));
    });
}

}  // namespace

// Takes the first character of up to two words, with "-" and "_" counted as spaces: "night-city
// 24" gives "NC". A word that starts with neither a letter nor a digit is skipped whole. It works
// on code points, so a Cyrillic letter is not cut in half, and "Г" stands in when nothing is left.
std::string Letters(const std::string& title) {
    std::string letters;
    int words = 0;
    for (auto& word : Strings::Split(Strings::Replace(Strings::Replace(title, "-", " "), "_", " "), " ")) {
        const auto points = Strings::CodePoints(word);
        if (points.empty() || !(Strings::IsLetter(points[0]) || Strings::IsDigit(points[0]))) continue;
        letters += Strings::Upper(Strings::FromCodePoint(points[0]));
        if (++words == 2) break;
    }
    return letters.empty() ? "Г" : letters;
}

void AvatarInto(ObjectArg holder, int32_t av, const std::string& title, float size) {
    const Look look(av);
    auto disc = Lux::Grad(holder, Lerp(look.Paint(), White, 0.18f), Lerp(look.Paint(), Black, 0.32f),
                          size / 2, "GAva");
    U::Stretch(disc);
    // Letters and inset follow the size: at 96 the text is 36 and the glyph is inset by 24.
    Glyph(disc, look.glyph, title, static_cast<int>(std::nearbyint(size * 0.38f)), size * 0.25f);
}

// Keeps no state of its own: a tap hands the complete new av to set, and the caller stores it and
// redraws.
void AvatarPicker(Ui& ui, int32_t av, const std::string& typed, const std::function<void(int32_t)>& set) {
    const Look look(av);
    const std::string title = typed.empty() ? "Группа" : typed;
    Preview(ui, av, title);

    ui.Caption("Цвет");
    auto colors = ui.Row(34, 6, Align::MiddleCenter);
    for (int32_t k = 0; k < static_cast<int32_t>(Colors.size()); k++) {
        auto dot = U::Img(colors, k == look.color ? White : Clear, 16, "Dot");
        U::LE(dot, {.h = 32, .w = 32, .flexW = 0});
        U::Stretch(U::Img(dot, Colors[static_cast<size_t>(k)], 13, "F"), 3, 3, 3, 3);
        // Changes the hundreds and keeps the glyph: from 304, colour 7 gives 704. The glyph tiles
        // below do the reverse, so glyph 2 gives 302.
        U::Clickable(dot, [=] { set(look.glyph + k * 100); });
    }

    ui.Caption("Значок");
    auto glyphs = ui.Grid(8, 38, 6);
    for (int32_t k = 0; k < static_cast<int32_t>(Glyphs.size()); k++) {
        auto tile = U::Img(glyphs, k == look.glyph ? U::A(look.Paint(), 0.9f) : U::A(White, 0.07f), 12, "G");
        Glyph(tile, k, title, 14, 9);
        U::Clickable(tile, [=] { set(k + look.color * 100); });
    }
}

}  // namespace TgGroups
