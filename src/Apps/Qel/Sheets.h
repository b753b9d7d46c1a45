// Sheets: the pages of the administration, and what each opens. A tool has its place in the hub (Tools.cpp, Hub.cpp),
// its records in src/Net/Wire, and its routes, each with its right, in server/Staff (Staff.h shows how).
// On the phone QelUi::Can("logs") and QelUi::Rank() say what is shown (UI/Online/StaffRights.h); Kit.h has
// the looks. A tile's badge and its condition stand in its row of Tools.cpp.
//
// What pages show they get through an Answer (UI/Online/Answer.h), never by keeping replies in statics:
// another player may log in on this phone. A button beside a text field first closes the keyboard
// (IosKeyboard::Close), or nothing is built anew.
#pragma once
#include <cstdint>
#include <string>

#include "UI/Ui.h"

namespace QelUi {

// Sections of the hub
void Queue(Ui& ui);    // Queue.cpp
void Players(Ui& ui);  // Players.cpp
void Journal(Ui& ui);  // Journal.cpp
void Owner(Ui& ui);    // Cabinet.cpp

// Parts of the hub
void SalaryCard(Ui& ui);    // Salary.cpp
void StaffPay(Ui& ui);      // the same of everybody, for the owner
void StatsSummary(Ui& ui);  // Stats.cpp
int32_t IntelWaiting();     // Intel.cpp: cases that wait for a decision

// A player; `query` is his id, nick or number
void PlayerCard(const std::string& query);  // PlayerCard.cpp

// What a player's card leads to
void ActivitySheet(int64_t player, const std::string& nick);         // Activity.cpp: all that he did
void AuditSheet(const std::string& query, const std::string& nick);  // Journal.cpp: what he gave and got
void MoneySheet(int64_t player, const std::string& nick);            // MoneyMarks.cpp
void EditAccount(int64_t player);                                    // Accounts.cpp
void StaffMember(int64_t player);                                    // Member.cpp

// Tools that open sheets
void BroadcastSheet();                      // Broadcasts.cpp
void StaffRoster();                         // Roster.cpp
void EconomySheet();                        // Economy.cpp
void EcoSheet();                            // MoneyMarks.cpp; no button opens it
void ResetByLoginSheet();                   // Saves.cpp
void NamesSheet(const std::string& query);  // Names.cpp
void Intelligence();                        // Intel.cpp
void MaintenanceSheet();                    // Server.cpp
void ServerSheet();
void StatsPage(Ui& ui);  // Stats.cpp
void StaffAccounts();    // Accounts.cpp
void AmnestySheet();     // Repairs.cpp
void WipeSheet();
void CorrRefundSheet();

// The journal, opened at a kind of entries: 0 all, 3 what the staff has done
void ShowJournal(int32_t kind);

}  // namespace QelUi
