// MusicRecord: what the player's record keeps of the music he has chosen. Still empty.
#pragma once
#include "Engine/Json.h"

struct MusicRecord {
    FIELDS()
};
