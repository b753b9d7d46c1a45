// CasesRecord: what the player's record keeps of his cases. Still empty.
#pragma once
#include "Engine/Json.h"

struct CasesRecord {
    FIELDS()
};
