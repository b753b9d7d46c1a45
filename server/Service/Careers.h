// Careers: what a player does in his service: shifts, tasks, promotions and the pay. The phone shows what
// stands here and decides nothing.
#pragma once
#include <array>

#include "Net/Wire/WireService.h"
#include "server/GameServer.h"
#include "server/Service/Services.h"

namespace Server::Service {

// A career goes on while the player is in no service: what he has earned there stays.
struct Career {
    int64_t player = 0;
    int32_t service = Nowhere, rank = 0;
    int64_t since = 0, gateAt = 0, payAt = 0;  // in the service; next promotion, next salary
    int32_t month = 0;                         // shifts since the last salary
    int32_t shifts = 0, thanks = 0;            // in all his life
    int32_t duty = -1;                         // the running shift, see DutyAt
    int64_t dutyFrom = 0, dutyTo = 0;
    std::array<int32_t, 3> done{};  // of the tasks of his rung

    bool Serves() const { return service != Nowhere; }
    bool OnDuty() const { return duty >= 0; }
    const Info& Place() const { return Of(service); }
};

Career CareerOf(Call& call, int64_t player);
void Keep(Call& call, const Career& career);

// Ranks and pay
std::string RankName(const Info& service, int32_t rank);  // "Сержант полиции"
int64_t PayOf(const Info& service, int32_t rank);         // for 30 game days
int64_t Prize(const Career& career);                      // of a task or an arrest

// A shift, or an arrest (no duty), counts. Pays what it completes and says so: "Задание «…» выполнено: …".
std::string Count(Call& call, Career& career, const Duty* duty, bool special);
void Pay(Call& call, int64_t player, int64_t amount, const std::string& what);

// Cases of the crime group (Cases.cpp)
bool SeesCases(const Career& career);
void OpenCase(Call& call, const Career& member, const Duty& duty);
void DropShiftCase(Call& call, const Career& member);  // of the shift that he breaks off
void LeaveCases(Call& call, int64_t player);           // who goes neither robs nor arrests
int64_t CaseInHand(Call& call, int64_t officer);       // 0 = none
void ShowCases(Call& call, const Career& career, NGsRes& reply);
void FreeCases(Call& call);  // of officers who make no arrest
void EndCases(Call& call);

void Show(Call& call, const Career& career, NGsRes& reply);
void PaySalaries(Call& call);
void MendCareerTimes(Call& call);
void AddCareerRoutes(Routes& routes);
void AddCaseRoutes(Routes& routes);
void AddPlateRoutes(Routes& routes);  // of the service

// By order of the staff, whatever it takes otherwise
void Appoint(Call& call, int64_t player, int32_t service, int32_t rank);

}  // namespace Server::Service
