// Accounts that the owner makes and repairs.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void StaffAccounts() { ToCome("Аккаунты"); }
void EditAccount(int64_t) { ToCome("Аккаунт игрока"); }

}  // namespace QelUi
