#include "Net/Sync/ClubPerks.h"

#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Net/Link/Session.h"

namespace NetGame {

void SetClub(const NClub* club) { Perks = club && !club->id.empty() ? club->perks : NClubPerks(); }

// He may have been taken out meanwhile, and then sees the club as any visitor does.
void RefreshPerks() {
    if (!Net::Me || Net::Me->clubId.empty()) return SetClub(nullptr);
    Net::Get<NClubsRes>("/api/clubs/" + Net::Me->clubId, [same = Game::SameRecord()](auto reply) {
        if (!reply->ok || !same) return;
        SetClub(reply->club && reply->club->myRank >= 0 ? reply->club.get() : nullptr);
    });
}

void InstallPerks() {
    Hooks::ClubXpBonus = [] { return Perks.xp; };
    Hooks::ClubSlots = [] { return Perks.slots; };
    Hooks::ClubRepairs = [] { return Perks.sto; };
    Hooks::ClubTaxi = [] { return Perks.taxi; };
    Hooks::ClubJobPay = [] { return Perks.job + Perks.war; };
    Hooks::ClubWar = [] { return Perks.war; };
}

}  // namespace NetGame
