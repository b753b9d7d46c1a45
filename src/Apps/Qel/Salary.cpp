// What the staff is paid.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void SalaryCard(Ui& ui) { ToCome(ui, "Зарплата персонала"); }

}  // namespace QelUi
