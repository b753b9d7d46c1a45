// The owner's cabinet.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void Owner(Ui& ui) { ToCome(ui, "Кабинет владельца"); }

}  // namespace QelUi
