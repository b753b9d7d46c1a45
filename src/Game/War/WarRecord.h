// WarRecord: what the player's record keeps of the clubs' war. Still empty.
#pragma once
#include "Engine/Json.h"

struct WarRecord {
    FIELDS()
};
