// A club's sign: its tag in its colour, under the picture that it may have.
#include <cmath>

#include "Apps/Clubs/ClubsApp.h"
#include "Engine/Strings.h"
#include "UI/Chat/CardStack.h"

using namespace Engine;

Color ClubsApp::ClubColor(const NClub* club) {
    return club && !club->color.empty() ? U::Hex(club->color) : Gold;
}

void ClubsApp::Logo(const Ui& ui, const NClub& club, float size) {
    const Color color = ClubColor(&club);
    // Tags of four characters or more start from a smaller letter. At size 48 a tag of three gets
    // 0.32 * 48 = 15.36, so 15, and one of five gets 0.26 * 48 = 12.48, so 12.
    const float radius = 0.28f * size, letter = Strings::Length(club.tag) < 4 ? 0.32f : 0.26f;
    auto tile = U::Img(ui.Root, color.WithAlpha(0.18f), radius, "Logo");
    U::LE(tile, {.h = size, .w = size, .flexW = 0});
    Ui::Border(tile, radius, 0.15f);
    const auto height = static_cast<int>(std::nearbyint(letter * size));
    auto tag = U::TxtW(tile, Strings::Literal(club.tag), height, color, Align::MiddleCenter, U::Wt::Bold);
    // Without wrapping the tag stays on one line, and a wide one has to shrink to fit.
    tag->SetWrap(false);
    tag->SetBestFit(8, height);  // "ЩЩЩЩЩ"
    U::Stretch(tag, 3, 0, 3, 0);
    TgChat::ClubPicture(tile, club.id, club.logo, size);
}
