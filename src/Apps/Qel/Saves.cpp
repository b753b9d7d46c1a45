// Copies of players' games, and new passwords for those who have lost theirs.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void ResetByLoginSheet() { ToCome("Сброс пароля"); }

}  // namespace QelUi
