// The state of the server, and closing it for maintenance.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void MaintenanceSheet() { ToCome("Техработы"); }
void ServerSheet() { ToCome("Состояние сервера"); }

}  // namespace QelUi
