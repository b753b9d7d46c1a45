// What a club earns and owns comes with its treasury; until then it has nothing.
#include "server/Clubs.h"

namespace Server {

void FillBusinesses(Call&, const Club&, NClub&) {}
void FillTasks(Call&, const Club&, NClub&) {}
NClubPerks PerksOfBusinesses(Call&, int64_t) { return {}; }

}  // namespace Server
