// Community: the way to the game's communities outside it. Their addresses are the settings "community_vk"
// and "community_tg"; where one is empty, it is not open yet, and the player is told so.
//
//     Community::Row(ui.Root, 40);
#pragma once
#include "UI/Ui.h"

namespace Community {

void Card(Ui& ui);                         // a part of a page
ObjectRef Row(ObjectArg parent, float h);  // two pills for other screens
void VisitVk();
void VisitTg();

}  // namespace Community
