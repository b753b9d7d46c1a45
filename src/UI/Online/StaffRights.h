// StaffRights: what this player may do as a member of the game's staff. Screens only show or hide their tools
// by it; the server decides.
//
//     if (QelUi::Can("delstock")) ui.Button("Удалить с биржи", …);
//
// The rights by rank are listed in server/Staff/Rights.cpp.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Game/OfPlayer.h"
#include "Net/Wire/WireStaff.h"

namespace QelUi {

struct Identity {
    int32_t staff = 0;  // 0 not signed in, 1 a member of the staff, 2 the owner
    int32_t alerts = 0;
    int32_t rank = 0;
    std::string role;
    double meAt = -99;  // Clock::Now of the last question
    std::vector<std::string> can;
    int64_t compMax = 0, takeMax = 0, banMax = 0;  // below 1: the server named no limit
    bool leaving = false;                          // signed out here, which the server does not know yet
};
extern Game::OfPlayer<Identity> identity;

int32_t Rank();  // 1 moderator to 7 owner; 0 = not signed in
bool Can(std::string_view action);

void SetMe(const NQelMeRes& me);
void LoadMe(bool force);  // asks the server, at most twice a minute unless forced
void SignOut();           // at once here; the server is told until it has answered
void Reload();            // the administration app's page anew, when it is on the screen

}  // namespace QelUi
