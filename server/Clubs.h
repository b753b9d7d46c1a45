// Clubs: players with a common treasury. What members do in the game raises their club's level, and with it
// what the club gives to each of them.
#pragma once
#include <array>

#include "Net/WireClubs.h"
#include "server/Players.h"

namespace Server {

namespace ClubRank {
inline constexpr int32_t None = -1, Newcomer = 0, Member = 1, Treasurer = 2, Vice = 3, President = 4;
}

struct Club {
    int64_t id = 0, treasury = 0, xp = 0, created = 0;
    int32_t level = 1, joinMode = 0, minLevel = 0, region = 0, logo = 0;
    std::string name, tag, about, color;
    std::array<int64_t, 5> salaries{};  // by rank, each game day
    double boost = 1;                   // of the businesses' income, for a while
    std::string boostText;
    int64_t boostUntil = 0;
};

// Of one's own club. Both throw Refuse: there is none, or he may not.
Club FindClub(Call& call, int64_t id);
Club OwnClub(Call& call, int32_t leastRank = ClubRank::Newcomer);
int64_t ClubOf(Call& call, int64_t player);  // 0 = in none
int32_t RankOf(Call& call, int64_t player);
void NeedMember(Call& call, int64_t club, int64_t player);  // throws Refuse

void AddClubXp(Call& call, int64_t club, int64_t xp);       // a new level may come with it
void ChangeTreasury(Call& call, int64_t club, int64_t by);  // throws Refuse when it would fall below 0
void LogOfClub(Call& call, int64_t club, const std::string& kind, const std::string& text);
void ShowClub(Call& call, const Club& club, NClubsRes& reply);  // as the one that asks may see it

// ---- What a club earns and owns (ClubMoney.cpp, ClubTasks.cpp)

void FillBusinesses(Call& call, const Club& club, NClub& shown);
void FillTasks(Call& call, const Club& club, NClub& shown);  // and the bonus of the day
NClubPerks PerksOfBusinesses(Call& call, int64_t club);
// A member did something that his phone reports: "sale", "buy", "taxi", "earn", "job", "box", "deposit".
void CountForClub(Call& call, int64_t player, const std::string& kind, int64_t amount);
void EndClubDays(Call& call);  // incomes and salaries, every game day

void AddClubRoutes(Routes& routes);       // members and ranks
void AddClubMoneyRoutes(Routes& routes);  // treasury, businesses
void AddClubTaskRoutes(Routes& routes);   // the bonus of the day, adverts

}  // namespace Server
