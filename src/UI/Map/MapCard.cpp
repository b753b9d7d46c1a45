/*
 * Builds the rounded, touchable card that masks a map to its shape, and hangs decoration on it:
 * vertical fades to black, and a dark pill that holds a name and a pulsing dot.
 */
#include "UI/Map/MapCard.h"

#include "Core/Art.h"
#include "UI/Motion/Motion.h"

using namespace Engine;

Ref<Image> MapCard::Create(const Ui& ui, float height, Color ground) {
    auto card = U::Img(ui.Root, ground, 24, "Map");
    U::LE(card, height);
    card->SetTouchable(true);
    card->object().Add<Mask>();
    U::Isolate(card);
    return card;
}

void MapCard::Shade(ObjectArg card, float from, float to, float top, float bottom) {
    auto shade =
        U::Sprite(card, Art::Gradient(Black.WithAlpha(top), Black.WithAlpha(bottom)), {}, "Shade", false);
    shade->object().rect.SetAnchors({0, from}, {1, to});
    shade->object().rect.SetOffsets({0, 0}, {0, 0});
}

void MapCard::Title(ObjectArg card, std::string_view title) {
    if (title.empty()) return;
    auto pill = U::Img(card, Black.WithAlpha(0.6f), 13, "Title");
    auto text = U::TxtW(pill, title, 12, White, Align::MiddleLeft, U::Wt::SemiBold);
    text->SetWrap(false);
    // The pill follows the text: 24 units to its left, where the dot has its place, and 12 to its
    // right, which makes 36.
    U::Place(pill, 0, 1, 12, -12, text->PreferredWidth() + 36, 26);
    U::Stretch(text, 24, 0, 0, 0);
    auto dot = U::Img(pill, U::Hex("#22C55E"), 4, "Dot");
    U::Place(dot, 0, 0.5f, 10, 0, 8, 8);
    dot->object().Add<Pulse>();
}
