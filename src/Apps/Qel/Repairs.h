// The owner's repairs that no button opens any more: what they mend was mended long ago.
#pragma once

namespace QelUi {

void StocksRestoreSheet();
void WorksRestoreSheet();
void VipRefundSheet();

}  // namespace QelUi
