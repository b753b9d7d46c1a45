// InventoryRecord: what the player's record keeps of his inventory, beside its stacks. Still empty.
#pragma once
#include "Engine/Json.h"

struct InventoryRecord {
    FIELDS()
};
