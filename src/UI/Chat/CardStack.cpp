/*
 * Builds cards for the message list from the top down. The constructor makes row and card with a
 * provisional height, each piece then goes in at the running offset y_ and moves it on, and End
 * must come last to give both their real size. The free functions are the decorations such cards
 * share.
 */
#include "UI/Chat/CardStack.h"

#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/VGradient.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Ui.h"

using namespace Engine;

namespace TgChat {

// The radius goes to face and frame alike, so that the border follows the corners. The height of
// 100 only holds until End.
CardStack::CardStack(const char* name, float share, const Look& look)
    : row(U::New(name, win.content)), width_(std::min(share * RoomW(), 320.0f)), above_(look.above) {
    auto face = U::Img(row, White, look.radius, std::string(name) + "Card");
    VGradient::On(face, look.top, look.bottom);
    Frame(face, look.radius, look.border);
    card = U::Place(face, 0.5f, 1, 0, -above_, width_, 100);
}

ObjectRef CardStack::Block(const char* name, float height, float gap) {
    auto block = U::TopStrip(U::New(name, card), y_, height, Pad, Pad);
    y_ += height + gap;
    return block;
}

void CardStack::Words(const std::string& text, int size, Color color, U::Wt weight, int lines, float gap,
                      Align align) {
    // Returns before y_ moves, so an empty text leaves no gap behind either.
    if (Strings::Trim(text).empty()) return;
    auto words = U::TxtW(card, "", size, color, align, weight);
    words->SetTags(false);
    words->SetCutOff(true);
    words->SetText(text);
    // Allows 1.32 times the size for a line: three lines at size 15 may take 59.4, and what goes
    // beyond is cut off.
    const float most = static_cast<float>(size * lines) * 1.32f;
    const float height = std::min(TextMeasure::Height(text, words->Style(), Inner()), most) + 2;
    U::TopStrip(words, y_, height, Pad, Pad);
    y_ += height + gap;
}

void CardStack::Time(ObjectArg where, int64_t time, Color color) {
    auto text = U::TxtW(where, Clock::Format(static_cast<double>(time), "HH:mm"), 11, color,
                        Align::MiddleRight, U::Wt::Regular, "Time");
    U::Place(text, 1, 1, 0, 0, 46, 16);
}

// One block 20 high gives 12 + 20 + 12 = 44 for the card and, with 6 above and 8 below, 58 for the
// row.
void CardStack::End(float below) {
    U::Place(card, 0.5f, 1, 0, -above_, width_, Height());
    const float whole = above_ + Height() + below;
    U::LE(row, {.h = whole, .minH = whole});
}

void Frame(ObjectArg tile, float radius, Color color) {
    Ui::Border(tile, radius, 1);
    // Ui::Border leaves a child named Border in the tile; it is recoloured here, so it has to be
    // made first.
    tile->Find("Border")->Get<Graphic>()->SetColor(color);
}

ObjectRef Glow(ObjectArg parent, Color color, float alpha, Vec2 size, float down) {
    auto glow = U::Sprite(parent, Art::Glow(), U::A(color, alpha), "Glow", false);
    return U::Place(glow, 0.5f, 1, 0, down, size.x, size.y);
}

Ref<Engine::Text> Line(ObjectArg parent, const std::string& text, int size, Color color, U::Wt weight) {
    // Literal keeps signs in a player's text from being read as tags.
    return Ellipsis::Line(parent, Strings::Literal(text), size, color, weight);
}

void ClubPicture(ObjectArg tile, const std::string& id, int32_t version, float size) {
    // The same share of the size as the tile's radius in ClubLogo, so the corners coincide.
    AvatarPhotos::LogoInto(tile, "club", id, version, 0.28f * size);
}

// As the clubs app draws them, but opaque: a ring may lie behind.
void ClubLogo(ObjectArg holder, const std::string& id, const std::string& tag, int32_t version, float size) {
    const float radius = 0.28f * size;
    auto tile = U::Img(holder, Lerp(U::Hex("#15171C"), ClubGold, 0.18f), radius, "Logo");
    U::Place(tile, 0, 1, 0, 0, size, size);
    Ui::Border(tile, radius, 0.15f);
    // Tags of four letters or more start smaller: at size 50 the letters are 13 high instead of
    // 16.
    const float letter = (Strings::Length(tag) < 4 ? 0.32f : 0.26f) * size;
    auto letters = U::TxtW(tile, Strings::Literal(tag), static_cast<int>(std::nearbyint(letter)), ClubGold,
                           Align::MiddleCenter, U::Wt::Bold);
    letters->SetWrap(false);
    letters->SetBestFit(8, static_cast<int>(letter));
    U::Stretch(letters, 4, 4, 4, 4);
    // Comes last so that the picture covers the letters.
    ClubPicture(tile, id, version, size);
}

}  // namespace TgChat
