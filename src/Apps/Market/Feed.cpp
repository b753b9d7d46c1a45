#include "Apps/Market/MarketOnline.h"
#include "UI/ToCome.h"
namespace MarketOnline {
void Feed(Ui& ui) {
    Pending(ui);
    ToCome(ui, "Объявления");
}
void ModelPage(Ui& ui, int32_t) { ToCome(ui, "Модель"); }
}  // namespace MarketOnline
