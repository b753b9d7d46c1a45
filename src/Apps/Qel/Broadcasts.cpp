// Messages of the administration to everybody.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void BroadcastSheet() { ToCome("Пуш всем"); }

}  // namespace QelUi
