// Roles: what the ranks of the staff are called on buttons, and what each adds to those below it. What a rank
// really may do is decided by the server (server/Staff/Rights.cpp).
#pragma once
#include <array>

#include "Net/Wire/WireStaff.h"  // StaffRankNames, DeputyName

namespace QelUi {

struct Role {
    const char *name, *shortName, *hint;
};
extern const std::array<Role, 7> Roles;  // by rank, 1 to 6; the owner has none
extern const Role Deputy;                // of the chief administrator: rank 6 with a mark of its own

}  // namespace QelUi
