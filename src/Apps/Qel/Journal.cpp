// The journal: transfers between players, what the staff has done, and all that players did.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void Journal(Ui& ui) { ToCome(ui, "Журнал"); }

void ShowJournal(int32_t) {}
void ActivitySheet(int64_t, const std::string&) { ToCome("Действия игрока"); }
void AuditSheet(const std::string&, const std::string&) { ToCome("Передачи игрока"); }

}  // namespace QelUi
