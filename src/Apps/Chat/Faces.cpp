/*
 * Builds the parts that rows of people share: a card, rows inside it, separators, round pictures
 * and single lines of text. A caller makes the card, adds rows to it and hangs a picture and lines
 * on each row. Nothing is kept between calls; what a row shows comes from its arguments.
 */
#include "Apps/Chat/Faces.h"

#include "Engine/Strings.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Lux.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Shows/FrameArt.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Faces {

static constexpr float Rounding = 16;

ObjectRef Card(Ui& ui) { return ui.Card(0, 0, ui.T.card, Rounding, false); }

ObjectRef Row(Ui& card, float height, Color color) {
    ObjectRef row = ObjectArg(U::Img(card.Root, color, Rounding, "Row")).Get();
    U::LE(row, {.h = height, .minH = height});
    return row;
}

void Separator(ObjectArg row, float left) {
    U::BottomStrip(U::Img(row, U::A(White, 0.06f), 0, "Sep"), 0, 1, left);
}

ObjectRef Holder(ObjectArg row, float size) {
    return U::Place(U::New("Ava", row), 0, 0.5f, 12, 0, size, size);
}

// The rim has the card's colour and the green disc is inset by 3 on each side, so size 14 leaves a
// dot 8 wide.
void OnlineDot(ObjectArg avatar, float size, Color card) {
    auto rim = U::Place(U::Img(avatar, card, size / 2, "On"), 1, 0, 1, -1, size, size);
    U::Stretch(U::Img(rim, NetUi::Green, size / 2 - 2, "Dot"), 3, 3, 3, 3);
}

ObjectRef Avatar(ObjectArg row, const NPlayer& player, float size, Color card) {
    auto avatar = Holder(row, size);
    Widgets::AvatarInto(avatar, player.avatar, player.nick, size);
    NetUi::PhotoFor(avatar, player.id, size, player.photo);
    Frames::Decorate(avatar, player.role, NickLook::Pos(player.sr, player.sl), player.fr, size, false);
    if (player.online) OnlineDot(avatar, size > 50 ? 16 : 14, card);
    return avatar;
}

// Both anchors lie at half the row's height, so bottom 1 and top 22 give a strip 21 high just
// above the middle. The text goes through Strings::Literal here, so callers pass the raw nick.
Ref<Text> Line(ObjectArg row, const std::string& text, int size, Color color, U::Wt weight, Place place,
               Align align) {
    auto line = Ellipsis::Line(row, Strings::Literal(text), size, color, weight, align);
    Lux::Abs(line, 0, 0.5f, 1, 0.5f, place.left, place.bottom, -place.right, place.top);
    return line;
}

std::string Name(const NPlayer& player) {
    return player.nick + (player.role == 2 ? " · администрация" : player.role == 1 ? " · VIP" : "");
}

Color NameColor(const NPlayer& player) {
    return player.role <= 0 ? White : NickLook::RoleColor(player.role, player.id);
}

}  // namespace Faces
