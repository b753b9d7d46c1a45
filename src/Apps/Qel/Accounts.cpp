// Accounts that the owner makes and repairs.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void StaffAccounts() { ToCome("Аккаунты"); }

}  // namespace QelUi
