// The owner's tools for thousands of players at once: amnesty, wiping the inactive, paying back corrections.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void AmnestySheet() { ToCome("Амнистия"); }
void WipeSheet() { ToCome("Обнуление неактивных"); }
void CorrRefundSheet() { ToCome("Возврат корректировок"); }

}  // namespace QelUi
