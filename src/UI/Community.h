// Community: the game's two places outside, a community page and a messenger channel. Their addresses are
// settings of the build: "vk_url" and "tg_url".
#pragma once
#include "UI/Ui.h"

namespace Community {

void OpenVk();
void OpenTelegram();
ObjectRef Row(ObjectArg parent, float height);  // both, as two pills
void Section(Ui& ui);                           // both, with a word on each

}  // namespace Community
