// What the staff knows of a player, and what it may do for or against him.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void PlayerCard(const std::string&) { ToCome("Карточка игрока"); }

}  // namespace QelUi
