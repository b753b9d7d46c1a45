// Figures of the whole project.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void StatsPage(Ui& ui) { ToCome(ui, "Статистика проекта"); }

}  // namespace QelUi
