// The staff's list of players.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void Players(Ui& ui) { ToCome(ui, "Список игроков"); }

}  // namespace QelUi
