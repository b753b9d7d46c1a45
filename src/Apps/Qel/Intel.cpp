// Intelligence: farms of accounts, and players with several.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void Intelligence() { ToCome("Разведка"); }

int32_t IntelWaiting() { return 0; }

}  // namespace QelUi
