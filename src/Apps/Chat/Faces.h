// Faces: what every list of people and chats in the messenger is made of.
//
//     Ui card = ui.In(Faces::Card(ui));
//     auto row = Faces::Row(card, 60);
//     Faces::Avatar(row, player, 42, ui.T.card);
//     Faces::Line(row, player.nick, 16, White, U::Wt::SemiBold, {.left = 66, .right = 14, .bottom = 1, .top = 22});
#pragma once
#include <string>

#include "Net/Wire/WirePlayers.h"
#include "UI/Ui.h"

namespace Faces {

ObjectRef Card(Ui& ui);  // its rows touch one another
ObjectRef Row(Ui& card, float height, Color color = Engine::Clear);
void Separator(ObjectArg row, float left);  // towards the next row

// The player's picture with the ring of his role, at the left of the row; a dot while he is online.
ObjectRef Avatar(ObjectArg row, const NPlayer& player, float size, Color card);
ObjectRef Holder(ObjectArg row, float size);  // the place for another picture there
void OnlineDot(ObjectArg avatar, float size, Color card);

// One line, cut off with "…". Heights are counted from the row's middle, upwards.
struct Place {
    float left = 0, right = 0, bottom = 0, top = 0;
};
Ref<Engine::Text> Line(ObjectArg row, const std::string& text, int size, Color color, U::Wt weight,
                       Place place, Align align = Align::UpperLeft);

std::string Name(const NPlayer& player);  // with his role
Color NameColor(const NPlayer& player);

}  // namespace Faces
