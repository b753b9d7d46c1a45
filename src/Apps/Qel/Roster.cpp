// The staff itself: who, how long in the game, what done.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void StaffRoster() { ToCome("Персонал"); }

}  // namespace QelUi
