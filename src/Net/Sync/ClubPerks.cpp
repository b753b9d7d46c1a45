#include "Net/Sync/ClubPerks.h"

#include "Engine/Json.h"
#include "Engine/Prefs.h"
#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Net/Link/Session.h"

namespace NetGame {
namespace {

constexpr auto Key = "club_perks";

// Kept for the next start: what the cars have earned meanwhile is paid before the club has answered.
struct Kept {
    std::string club;
    NClubPerks perks;
    FIELDS(club, perks)
};

void Keep(const Kept& known) {
    const auto text = Engine::Json::Write(known);
    if (text == Engine::Prefs::Text(Key)) return;
    Engine::Prefs::Set(Key, text);
    Engine::Prefs::SaveSoon();
    Game::MarkChanged();  // the service station's prices stand on its page
}

// Whoever plays here now may be in another club, or in none any more.
void Recall() {
    const auto kept = Engine::Json::Read<Kept>(Engine::Prefs::Text(Key));
    Perks = kept && Net::Me && Net::Me->clubId == kept->club ? kept->perks : NClubPerks();
}

}  // namespace

void SetClub(const NClub* club) {
    Perks = club && !club->id.empty() ? club->perks : NClubPerks();
    Keep({club ? club->id : "", Perks});
}

// He may have been taken out meanwhile, and then sees the club as any visitor does.
void RefreshPerks() {
    if (!Net::Me || Net::Me->clubId.empty()) return SetClub(nullptr);
    Net::Get<NClubsRes>("/api/clubs/" + Net::Me->clubId, [same = Game::SameRecord()](auto reply) {
        if (!reply->ok || !same) return;
        SetClub(reply->club && reply->club->myRank >= 0 ? reply->club.get() : nullptr);
    });
}

void InstallPerks() {
    Net::LoggedIn.Add(Recall);
    Hooks::ClubXpBonus = [] { return Perks.xp; };
    Hooks::ClubSlots = [] { return Perks.slots; };
    Hooks::ClubRepairs = [] { return Perks.sto; };
    Hooks::ClubTaxi = [] { return Perks.taxi; };
    Hooks::ClubJobPay = [] { return Perks.job + Perks.war; };
    Hooks::ClubWar = [] { return Perks.war; };
}

}  // namespace NetGame
