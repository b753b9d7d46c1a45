// The journal: transfers between players, what the staff has done, and all that players did.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void Journal(Ui& ui) { ToCome(ui, "Журнал"); }

void ShowJournal(int32_t) {}

}  // namespace QelUi
