// What the files of this folder hand to StaffFeature.cpp.
#pragma once
#include <chrono>

#include "server/Features.h"
#include "server/Staff/Staff.h"

namespace Server {

std::vector<Order> StaffOrders();       // what the shell may tell the server (Orders.cpp)
void AddRequestRoutes(Routes& routes);  // reports of problems, complaints from the chat

// The phones ask for their version at once, and so learn what is new.
void AskForVersions(Call& call);
void CloseGame(Call& call, const std::string& why);  // to all but the staff
void OpenGame(Call& call);
void FillVersion(Call& call, NVersionRes& reply);  // as "/api/version" tells it

// He begins anew: what he has offered to others and what he has bid goes with all the rest.
void WipePlayer(Call& call, int64_t player, const std::string& why);

namespace Staff {

void NeedVersion(const std::string& text);  // "1.2.0", or "" for none

// What is to be done to thousands of players, in each second a part of it: others wait meanwhile. `next`
// returns whether there was something left.
template <class Next>
void WorkAWhile(Next next) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(20);
    while (std::chrono::steady_clock::now() < end && next()) continue;
}

void AddPayTable(Database& db);
void PayStaff(Call& call);  // for the days that are over
void AddStatsTables(Database& db);
void SumUpDays(Call& call);  // for the project's figures
void AddRepairTables(Database& db);
void RefundSome(Call& call);  // each second
void AddWipeTable(Database& db);
void WipeSome(Call& call);  // each second
void WipeWhoComes(Call& call, int64_t player);
void AddActivityTables(Database& db);
void AddEconomyTables(Database& db);
void MeasureMoney(Call& call);     // each hour
int32_t Suspicious24(Call& call);  // transfers of the last day that somebody should look at

void SilenceSome(Call& call);  // each second
void RefuseFrozen(Call& call, const std::string& path);
std::vector<Order> SignInOrders();
void AddSignInRoutes(Routes& routes);
void AddTicketRoutes(Routes& routes);  // what players write to the staff, and to each other in the forum

// The staff's own
void AddTicketDesk(Desk& desk);
void AddPlayerListRoutes(Desk& desk);
void AddPlayerCardRoutes(Desk& desk);
void AddMeasures(Desk& desk);
void AddChatReview(Desk& desk);
void AddSaveCopies(Desk& desk);
void AddBroadcasts(Desk& desk);
void AddNamedThings(Desk& desk);
void AddAudit(Desk& desk);
void AddActivityLog(Desk& desk);
void AddEconomy(Desk& desk);
void AddMoneyFlows(Desk& desk);
void AddIntelligence(Desk& desk);

// The owner's, mostly
void AddPayRoutes(Desk& desk);
void AddRosterRoutes(Desk& desk);
void AddOwnerPage(Desk& desk);
void AddStatsRoutes(Desk& desk);
void AddHealthRoutes(Desk& desk);
void AddRepairs(Desk& desk);
void AddWipe(Desk& desk);
void AddAccountDesk(Desk& desk);

}  // namespace Staff
}  // namespace Server
