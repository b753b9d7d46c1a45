// War: clubs fight for the cities of the country. Whoever holds a city has more income from it and tasks for
// his members there; any club may declare a war for it, and the next free window of the day decides.
//
//     Cities.cpp     who holds which city
//     Declared.cpp   wars that wait for their battle, and what comes back when there is none
//     Battles.cpp    when clubs fight, and what comes of it
//     Fighting.cpp   what their members do in a battle, and what its host says
//     WarView.cpp    battles, past ones too, as the phones see them
//     Territory.cpp  tasks in the cities
#pragma once
#include <optional>

#include "Game/War/Battles.h"
#include "Game/War/Cities.h"
#include "Net/Wire/WireWar.h"
#include "server/Clubs/Clubs.h"

namespace Server {

std::string CityName(int32_t city);
void NeedCity(int32_t city);  // throws Refuse when there is none with that number

// Cities ------------------------------------------------------------------------------------------------

int64_t HolderOf(Call& call, int32_t city);  // the club's id; 0 = the city is free
void TakeCity(Call& call, int32_t city, int64_t club);
void HoldCity(Call& call, int32_t city);  // its holder has beaten off an attack
std::vector<int32_t> CitiesOf(Call& call, int64_t club);
int32_t WarBonus(Call& call, int64_t club);  // percent of its members' income
void FillCities(Call& call, NWarView& view);

// Declared wars -----------------------------------------------------------------------------------------

struct DeclaredWar {
    int64_t id = 0, club = 0, player = 0, price = 0, at = 0;  // who attacks, who has paid, and when
    int32_t city = 0;
};
std::vector<DeclaredWar> WaitingWars(Call& call);  // the first one comes first
void Fought(Call& call, const DeclaredWar& war);   // its battle is announced: the money is spent
void RefundWars(Call& call);                       // that nobody has fought within a day
void FillDeclared(Call& call, NWarView& view);

// Tasks in the cities -----------------------------------------------------------------------------------

int64_t BestReward(int32_t city);  // of one task

// Battles -----------------------------------------------------------------------------------------------

// The clubs that this war may be fought against, as things stand: the city's holder, or all among which the lot picks
// one. Without any it takes no window from others.
std::vector<int64_t> OpponentsIn(Call& call, const DeclaredWar& war);
std::string WhyNoBattle(Call& call);  // in the next window, as things stand; "" = there will be one

// Everything that happens to a battle follows from its times, also on a server that was off meanwhile.
struct Battle {
    int64_t id = 0, declared = 0, start = 0, end = 0;  // whoever joins after `declared` only watches
    int32_t city = 0;
    bool over = false;   // settled: the winner has the city
    int32_t winner = 0;  // 1 side a, 2 side b, else a draw
    NWarSide a, b;       // as the clubs were when it was announced, with the scores of now
    int64_t moneyBurnt = 0, carsBurnt = 0;
    int32_t lead = 0;  // who was ahead when points were made last: 1 or 2
    int32_t said = 0;  // so many times the host has told how late it is
};
std::optional<Battle> LastBattle(Call& call);                      // announced, running or the last one
NWarSide SideOf(const Club& club);                                 // as battles and cards show a club
int32_t SideIn(Call& call, const Battle& battle, int64_t player);  // as NWarView::mySide
void FillBattle(Call& call, NWarView& view);
std::vector<NWarBoost> Boosts();
void HostSays(Call& call, int64_t war, const std::string& text);
void TellTheTime(Call& call, const Battle& battle);  // the host does
// Between two clubs drawn by lot, in a minute. Throws Refuse when there are no two that can fight.
std::string BattleNow(Call& call, int64_t minutes);
void Looks(Call& call);  // the one that asks follows the battle for a while, also as a spectator
void RunBattles(Call& call);
void MendWarTimes(Call& call);

// A card in the common chat and in those of both clubs; `kind` as in the messenger: 3 victory, 4 declared,
// else a battle
void TellOfWar(Call& call, int32_t kind, const NWarSide& first, const NWarSide& second,
               const std::string& title, const std::string& text);

}  // namespace Server
