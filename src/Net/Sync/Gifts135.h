// Gifts135: the cars given away with update 1.3.5. The server is asked once for every record.
#pragma once

namespace Gifts135 {

void Tick();
void Give(bool silver, bool gold);
void Install();

}  // namespace Gifts135
