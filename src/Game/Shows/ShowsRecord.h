// ShowsRecord: what the player's record keeps of broadcasts, frames and festive shows. Still empty.
#pragma once
#include "Engine/Json.h"

struct ShowsRecord {
    FIELDS()
};
