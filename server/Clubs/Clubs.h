// Clubs: players with a common treasury. What members do in the game raises their club's level, and with it
// what the club gives to each of them.
#pragma once
#include <array>
#include <optional>

#include "Game/Tables/DataRules.h"
#include "Net/Wire/WireClubs.h"
#include "server/Players/Players.h"

namespace Server {

namespace ClubRank {
inline constexpr int32_t None = -1, Newcomer = 0, Member = 1, Treasurer = 2, Vice = 3, President = 4;
}

namespace JoinMode {
inline constexpr int32_t Open = 0, ByRequest = 1, Closed = 2;
}

using Data::GameDay;

struct Club {
    int64_t id = 0, treasury = 0, xp = 0, created = 0;
    int32_t level = 1, joinMode = 0, minLevel = 0, region = 0, logo = 0, members = 0;
    std::string name, tag, about, color;
    std::array<int64_t, 5> salaries{};  // by rank, each game day
    double boost = 1;                   // of the businesses' income, for a while
    std::string boostText;
    int64_t boostUntil = 0;
};

// Both throw Refuse: there is none, or he may not.
Club FindClub(Call& call, int64_t id);
Club OwnClub(Call& call, int32_t leastRank = ClubRank::Newcomer);
int64_t ClubOf(Call& call, int64_t player);  // 0 = in none
int32_t RankOf(Call& call, int64_t player);
std::string ClubRankName(int32_t rank);
void NeedMember(Call& call, int64_t club, int64_t player);  // throws Refuse
// Of the one that asks; throws Refuse. We hear of a new level with his phone's next report.
void NeedLevel(Call& call, int32_t level, const std::string& what);

void AddClubXp(Call& call, int64_t club, int64_t xp);       // a new level may come with it
void ChangeTreasury(Call& call, int64_t club, int64_t by);  // throws Refuse when it would fall below 0
// Two leaders may pay for the next level at once: throws Refuse when it costs another sum than was read.
void NeedSameCost(int64_t cost, int64_t read);
// A player gets money of the treasury: for the staff's log, and whoever has paid it in gives it to him. Comes
// before the treasury changes.
void NotePayout(Call& call, const Club& club, int64_t player, int64_t amount, const std::string& text);
// The second half of that alone: each who has paid it in is told to `note`.
void GiveFromPaidIn(Call& call, int64_t club, int64_t player, int64_t amount,
                    void (*note)(Call&, int64_t giver, int64_t taker, int64_t worth));
void LogOfClub(Call& call, int64_t club, const std::string& kind, const std::string& text);
void ShowClub(Call& call, const Club& club, NClubsRes& reply);  // as the one that asks may see it
// To a member, or to all from a rank on.
void NoteOfClub(Call& call, int64_t player, const std::string& title, const std::string& text);
void NoteToRanks(Call& call, int64_t club, int32_t leastRank, const std::string& title,
                 const std::string& text);

// Levels (ClubLevels.cpp)
int64_t ClubXpOf(int32_t level);  // with which it begins
int32_t ClubPlaces(int32_t level);
int64_t ClubLevelPrice(int32_t level);  // of the next one, from the treasury; 0 at the highest
NClubPerks PerksOfLevel(int32_t level);

// Members (ClubMembers.cpp)
void EnterClub(Call& call, const Club& club, int64_t player, int32_t rank);
// Its money is shared out. The staff says why it ends a club; "" = no reason was given.
void EndClub(Call& call, const Club& club, const std::optional<std::string>& byStaff = {});
// The one that asks leaves his club, or the game: throws Refuse when he may not choose who follows him.
void NeedMayLeaveClub(Call& call);
// For good, with all that belongs to it; when he was the last one, the club ends.
void LeaveClub(Call& call, int64_t player);

// ---- What a club earns and owns

// The bonus of the day too
void FillTasks(Call& call, const Club& club, NClub& shown);
// A player did something that may count for tasks of his club. See Count of Season/Count.h, which alone calls
// it.
void CountForClub(Call& call, int64_t player, const std::string& kind, int64_t amount);

// Businesses, by their type (ClubBusinesses.cpp)
void FillBusinesses(Call& call, const Club& club, NClub& shown);
NClubPerks PerksOfBusinesses(Call& call, int64_t club);
std::string BusinessName(int32_t type);
int64_t BusinessIncome(int32_t type, int32_t level);  // a game day's

// By the staff. Both by the rules of founding; throws Refuse.
void RenameClub(Call& call, int64_t club, const std::string& name, const std::string& tag, bool dropAbout);
void DropClubLogo(Call& call, int64_t club);

void AddClubMemberRoutes(Routes& routes);   // who is in one, and who decides
void AddClubProfileRoutes(Routes& routes);  // founding, settings, levels
void AddClubMoneyRoutes(Routes& routes);    // treasury
void AddClubBusinessRoutes(Routes& routes);
void AddClubTaskRoutes(Routes& routes);  // the bonus of the day, adverts

}  // namespace Server
