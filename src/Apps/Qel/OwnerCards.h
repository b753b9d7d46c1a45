// What the owner's cabinet is made of, and shares.
#pragma once
#include "Net/Wire/WireCabinet.h"
#include "UI/Online/Answer.h"

namespace QelUi {

extern Answer<NOwnerRes> cabinet;

void VersionCard(Ui& ui, const NOwnerRes& owner);
void Gift10kCard(Ui& ui);
void AskToDelete(const NOwnerClub& club);

}  // namespace QelUi
