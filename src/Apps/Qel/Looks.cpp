/*
 * Defines the three sheet themes, which differ only in the first two colours given to Theme::Make.
 */
#include "Apps/Qel/Looks.h"

namespace QelUi {

const Theme th = Theme::Make("#8B9CFF", "#1A1D2E", "#06070B", "#05060A", "#10121A"),
            StaffTheme = Theme::Make("#818CF8", "#191B2E", "#06070B", "#05060A", "#10121A"),
            AccountsTheme = Theme::Make("#34D399", "#0F2A22", "#06070B", "#05060A", "#10121A");

}  // namespace QelUi
