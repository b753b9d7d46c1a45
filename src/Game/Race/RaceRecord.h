// RaceRecord: what the player's record keeps of his races. Still empty.
#pragma once
#include "Engine/Json.h"

struct RaceRecord {
    FIELDS()
};
