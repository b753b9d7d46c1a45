/*
 * Turns a name and a style number into an avatar, built in layers from the background up: figure
 * or initials, sheen, ring and, for the player, the own photo. Styles 0 to 99 count as chosen; for
 * others the background is derived from the length of the name and the style.
 */
#include <cmath>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Widgets {

// Takes the first character of each part, parted by space, underscore or dot. "иван петров" gives
// "ИП"; "Max 7" gives "M", as a second part must begin with a letter; a name of separators alone
// gives "?".
std::string Initials(std::string_view name) {
    std::vector<std::string> firsts;  // of the parts of the name
    bool inside = false;
    for (auto& character : Strings::Graphemes(name)) {
        bool separator = character == " " || character == "_" || character == ".";
        if (!separator && !inside) firsts.push_back(character);
        inside = !separator;
    }
    if (firsts.empty()) return "?";
    bool second = firsts.size() > 1 && Strings::IsLetter(Strings::CodePoints(firsts[1]).front());
    return Strings::Upper(second ? firsts[0] + firsts[1] : firsts[0]);
}

std::string PlayerName() {
    return Game::S ? Strings::Trim(Game::S->firstName + " " + Game::S->lastName) : "";
}

static bool IsMe(int style, std::string_view name) {
    return Game::S && style == Game::S->avatar && name == PlayerName();
}

void AvatarInto(ObjectArg holder, int style, std::string_view name, float size, bool ring) {
    bool chosen = style >= 0 && style < 100;
    // Unsigned, so that a negative style wraps in a defined way: five letters with style -1 give
    // -2.
    auto derived = static_cast<uint32_t>(Strings::Length(name)) + 7u * static_cast<uint32_t>(style);
    int32_t background = chosen ? style : static_cast<int32_t>(derived);
    U::Stretch(U::Sprite(holder, Art::AvatarBg(background), {}, "Bg", false));
    // Even chosen styles show the figure; odd and derived ones show initials.
    if (chosen && style % 2 == 0) {
        U::Stretch(U::Sprite(holder, Art::Person(), White.WithAlpha(0.78f), "Person"));
    } else {
        auto text = U::TxtW(holder, Initials(name), static_cast<int>(std::nearbyint(size * 0.38f)), White,
                            Align::MiddleCenter, U::Wt::SemiBold);
        U::Stretch(text);
    }
    auto sheen = Art::CircleGradient(White.WithAlpha(0.18f), White.WithAlpha(0));
    U::Stretch(U::Sprite(holder, sheen, {}, "Sheen", false));
    if (ring)
        U::Stretch(U::Sprite(holder, Art::CircleBorder(), White.WithAlpha(0.9f), "Ring", false), -3, -3, -3,
                   -3);
    // Style and name must both match, since another person may have the same style.
    if (chosen && AvatarPhotos::Mine && IsMe(style, name))
        AvatarPhotos::Overlay(holder, AvatarPhotos::Mine, size);
}

}  // namespace Widgets
