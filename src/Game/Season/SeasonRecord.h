// SeasonRecord: what the player's record keeps of the season: pass, tasks, statistics. Still empty.
#pragma once
#include "Engine/Json.h"

struct SeasonRecord {
    FIELDS()
};
