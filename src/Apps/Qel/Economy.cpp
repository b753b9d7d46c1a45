// How much money the players have, and where some of it is suspicious.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void EconomySheet() { ToCome("Экономика сервера"); }
void MoneySheet(int64_t, const std::string&) { ToCome("Деньги игрока"); }

}  // namespace QelUi
